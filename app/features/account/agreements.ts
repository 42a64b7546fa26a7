/*
 * Opens the user agreement and the privacy policy in the web view page, told apart by the path
 * after `#/`.
 */
import { agreementUrl } from '@/common/config'
import { openPage } from '@/frame'

const show = (path: string, title: string) =>
  openPage('pages/webview/webview', { url: `${agreementUrl}/#/${path}`, title })

export const userAgreement = () => show('userAgreement', '用户协议')
export const privacyAgreement = () => show('privacyAgreement', '隐私政策')
