import type { Notice } from './index'

const SHOWN_FOR = 6000

/** Stands in for the phone's notification area: notices slide in on top of the screen and can be tapped. */
export function noticeArea() {
  const area = document.createElement('div')
  area.className = 'notice-area'
  area.setAttribute('aria-live', 'polite')
  document.body.append(area)
  const listeners = new Set<(payload: unknown) => void>()

  return {
    show({ title, content, payload }: Notice) {
      const notice = document.createElement('button')
      notice.type = 'button'
      const heading = document.createElement('b')
      heading.textContent = title
      const text = document.createElement('span')
      text.textContent = content
      notice.append(heading, text)
      notice.onclick = () => {
        notice.remove()
        listeners.forEach((tapped) => tapped(payload))
      }
      area.append(notice)
      setTimeout(() => notice.remove(), SHOWN_FOR)
    },
    onTap: (listener: (payload: unknown) => void) => void listeners.add(listener),
    clear: () => area.replaceChildren(),
  }
}
