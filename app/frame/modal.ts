/** What a dialog says, and what its buttons are called. */
export interface Modal {
  title?: string
  content?: string
  /** Whom or what the question is about, where its text doesn't say so. */
  about?: string
  confirmText?: string
  /**
   * Replaces `confirmText` where the user hasn't expected the question, and a hurried yes costs money or data. The button
   * that stands out is then the other one.
   */
  nevertheless?: string
  cancelText?: string
  showCancel?: boolean
}
