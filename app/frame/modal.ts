/** A question, or a piece of news, in a dialog. */
export interface Modal {
  title?: string
  content?: string
  confirmText?: string
  cancelText?: string
  showCancel?: boolean
}
