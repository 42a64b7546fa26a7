import { onPullDown, usePage } from '@/frame'

const INDICATOR = 500

/** For a page whose parts each show their own loading state: the pull-down indicator stays only for a moment. */
export function onBriefPullDown(reload: () => unknown) {
  const page = usePage()
  onPullDown(() => {
    reload()
    return page.pause(INDICATOR)
  })
}
