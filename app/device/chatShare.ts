import { CapacitorWechat } from '@capgo/capacitor-wechat'
import type { Device, ShareCard } from './index'

/** How the chat app knows this one: the id that it has given, and the web address that leads back here on an iPhone. */
export interface ChatApp {
  id: string
  link: string
}

/** Sends cards by the chat app itself. Where this app isn't registered there, the phone's own way has to do. */
export function chatShare({ id, link }: ChatApp, otherwise: Device['share']): Device['share'] {
  if (!id || !link) return otherwise
  let newest: ShareCard
  return async (card) => {
    newest = card
    await CapacitorWechat.initialize({ appId: id, universalLink: link })
    if (!(await CapacitorWechat.isInstalled()).installed) return 'unavailable'
    const { title, miniProgram } = card
    // An iPhone takes an empty address for that of a file.
    const imageUrl = card.picture || undefined
    try {
      await CapacitorWechat.share(
        miniProgram.id
          ? {
              scene: 0,
              type: 'miniprogram',
              title,
              imageUrl,
              miniProgramUsername: miniProgram.id,
              miniProgramPath: miniProgram.path,
              miniProgramWebPageUrl: card.link,
            }
          : { scene: 0, type: 'link', title, link: card.link, thumbUrl: imageUrl },
      )
    } catch (error) {
      // Given up, or replaced by a later one: the chat app doesn't always say what became of a card.
      if (card === newest && !/cancell?ed/i.test((error as Error).message)) throw error
    }
    return 'done'
  }
}
