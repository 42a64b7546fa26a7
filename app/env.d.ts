/// <reference types="vite/client" />

declare const __APP_VERSION__: string

interface ImportMetaEnv {
  readonly VITE_API_URL?: string
  readonly VITE_WS_URL?: string
  readonly VITE_PUSH_URL?: string
  readonly VITE_SIGN_SECRET?: string
  readonly VITE_AGREEMENT_URL?: string
  readonly VITE_MERCHANT_URL?: string
  readonly VITE_VOICE_URL?: string
  readonly VITE_APP_STORE_ID?: string
  readonly VITE_SERVICE_PHONE?: string
  readonly VITE_CHAT_APP_ID?: string
  readonly VITE_CHAT_APP_LINK?: string
  readonly VITE_SERVICE_CHAT_ID?: string
  readonly VITE_SERVICE_CHAT_URL?: string
  readonly VITE_INVITATION_PICTURE?: string
  readonly VITE_INVITATION_PROGRAM_ID?: string
  readonly VITE_INVITATION_URL?: string
}

/** Icons that are handed on, with the weights in which they are drawn: see `scripts/icons.ts`. */
declare module '@phosphor-icons/vue?*' {
  export * from '@phosphor-icons/vue'
}
