import { CapacitorWechat } from '@capgo/capacitor-wechat'
import type { Device, ShareCard } from './index'

/** This app's registration with the chat app: its id, and the web address by which an iPhone returns here. */
export interface ChatApp {
  id: string
  link: string
}

/** Shares cards by the chat app. If this app isn't registered there, uses `otherwise`. */
export function chatShare({ id, link }: ChatApp, otherwise: Device['share']): Device['share'] {
  if (!id || !link) return otherwise
  let newest: ShareCard
  return async (card) => {
    newest = card
    await CapacitorWechat.initialize({ appId: id, universalLink: link })
    if (!(await CapacitorWechat.isInstalled()).installed) return 'unavailable'
    const { title, picture, miniProgram } = card
    try {
      await CapacitorWechat.share(
        // The chat app takes no mini-program without a picture.
        miniProgram.id && picture
          ? {
              scene: 0,
              type: 'miniprogram',
              title,
              imageUrl: picture,
              miniProgramUsername: miniProgram.id,
              miniProgramPath: miniProgram.path,
              miniProgramWebPageUrl: card.link,
            }
          : // An iPhone would take an empty address for a file's.
            { scene: 0, type: 'link', title, link: card.link, thumbUrl: picture || undefined },
      )
    } catch (error) {
      // No failure: the user cancelled, or shared another card meanwhile. The chat app doesn't always report how a
      // card ended.
      if (card === newest && !/cancell?ed/i.test((error as Error).message)) throw error
    }
    return 'done'
  }
}
