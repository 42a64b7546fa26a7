import { onShow, usePage } from '@/frame'

/**
 * Runs `renew` at every show of the page, and once a minute while it stays in front: a new day may have begun, and
 * nothing announces it.
 */
export function onNewDay(renew: () => void) {
  const { active, every } = usePage()
  onShow(renew)
  every(60_000, () => active.value && renew())
}
