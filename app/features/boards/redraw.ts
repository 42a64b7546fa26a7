import { onScopeDispose } from 'vue'

/**
 * Tiles that wait to be drawn anew: a few with each frame of the screen, so that it never stands still. Those with news
 * come before those whose minutes have merely gone on; `draw` gets the latest news, or none for these.
 */
export function useRedraw<News>(draw: (id: string, news?: News) => void, atATime = 2) {
  const changed = new Map<string, News>()
  const aged = new Set<string>()
  let request: number | undefined
  const soon = () => (request ??= requestAnimationFrame(drawSome))
  onScopeDispose(() => request && cancelAnimationFrame(request))

  function drawSome() {
    request = undefined
    for (const id of [...changed.keys(), ...aged].slice(0, atATime)) {
      const news = changed.get(id)
      drop(id)
      draw(id, news)
    }
    if (changed.size || aged.size) soon()
  }

  /** For a tile that a load has brought. A hidden phone draws nothing, so what waits may be far older. */
  function drop(id: string) {
    changed.delete(id)
    aged.delete(id)
  }

  return {
    change(id: string, news: News) {
      changed.set(id, news)
      soon()
    },
    age(id: string) {
      aged.add(id)
      soon()
    },
    drop,
  }
}
