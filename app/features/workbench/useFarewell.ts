import { msg, onBack, usePage } from '@/frame'

const READING = 1000

/**
 * For a page whose work is done: it says so, and after a moment goes its way, which a way back takes at once. Where the
 * user has gone on to another page meanwhile, it only closes.
 */
export function useFarewell(leave: () => void, close?: () => void) {
  const page = usePage()
  let callOff: (() => void) | undefined

  onBack(() => {
    if (!callOff) return false
    callOff()
    leave()
    return true
  })

  return (text: string) => {
    msg(text)
    callOff = page.later(READING, () => (page.active.value ? leave() : (close ?? page.closePage)()))
  }
}
