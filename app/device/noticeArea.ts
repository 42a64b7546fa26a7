import type { Notice } from './index'

const SHOWN_FOR = 6000

/**
 * A browser has no notification area for the app: notices slide in at the top of the page instead, and can be tapped.
 */
export function noticeArea() {
  const area = document.createElement('div')
  area.className = 'notice-area'
  area.setAttribute('aria-live', 'polite')
  document.body.append(area)
  const listeners = new Set<(notice: Notice) => void>()

  return {
    show(notice: Notice) {
      const button = document.createElement('button')
      button.type = 'button'
      const heading = document.createElement('b')
      heading.textContent = notice.title
      const text = document.createElement('span')
      text.textContent = notice.content
      button.append(heading, text)
      button.onclick = () => {
        button.remove()
        listeners.forEach((tapped) => tapped(notice))
      }
      area.append(button)
      setTimeout(() => button.remove(), SHOWN_FOR)
    },
    onTap: (listener: (notice: Notice) => void) => void listeners.add(listener),
    clear: () => area.replaceChildren(),
  }
}
