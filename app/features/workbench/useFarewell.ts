import { msg, onBack, usePage } from '@/frame'

const READING = 1000

/**
 * For a page whose work is done. The returned function shows a toast, and a moment later calls `leave`; if the user
 * goes back before that, at once. If they have opened another page meanwhile, this page only closes, by `close`.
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
