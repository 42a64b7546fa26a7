/** The settings of the build. */
const settings = import.meta.env
const absolute = (address: string, base: string) => new URL(address, base).href.replace(/\/$/, '')

/** Address of the backend's API; if it isn't set, the host that serves the app. */
export const url_config = absolute(settings.VITE_API_URL || '/', location.origin)
/** An address without a host refers to the API's host, because no host serves the app on a phone. */
const onApiHost = (setting: string | undefined, path = '/') => absolute(setting || path, url_config)

/** Address of the backend's live links. */
export const ws_config = onApiHost(settings.VITE_WS_URL).replace(/^http/, 'ws')
/** Address of the sockets that bring push messages; empty where the backend has none. */
export const push_config = settings.VITE_PUSH_URL
  ? onApiHost(settings.VITE_PUSH_URL).replace(/^http/, 'ws')
  : ''
/** The secret that signs every request, as agreed with the backend. */
export const signSecret: string = settings.VITE_SIGN_SECRET ?? ''
/** Host of the user agreement and the privacy policy. */
export const agreementUrl = onApiHost(settings.VITE_AGREEMENT_URL, '/agreement')
/** The in-app web page shows this if it is given no usable address. */
export const merchantUrl = onApiHost(settings.VITE_MERCHANT_URL, '/merchant')
/** Host of the voice clips. */
export const voiceUrl = onApiHost(settings.VITE_VOICE_URL)
/** The app's page in the App Store; empty where its id isn't set. */
export const appStoreUrl = settings.VITE_APP_STORE_ID
  ? `https://apps.apple.com/app/id${settings.VITE_APP_STORE_ID}`
  : ''
/** The maker's after-sales number. */
export const servicePhone: string = settings.VITE_SERVICE_PHONE ?? ''
/** The maker's customer service in the chat app: its enterprise id and its link. */
export const serviceChat = {
  corpId: settings.VITE_SERVICE_CHAT_ID ?? '',
  url: settings.VITE_SERVICE_CHAT_URL ?? '',
}
/** This app's id and link, as registered with the chat app: see `ChatApp`. */
export const chatApp = { id: settings.VITE_CHAT_APP_ID ?? '', link: settings.VITE_CHAT_APP_LINK ?? '' }
/** What an invitation's card shows and opens: the owners' mini-program, or on the web the app itself. */
export const invitation = {
  picture: settings.VITE_INVITATION_PICTURE ?? '',
  miniProgramId: settings.VITE_INVITATION_PROGRAM_ID ?? '',
  url: onApiHost(settings.VITE_INVITATION_URL),
}
export const appVersion = __APP_VERSION__
