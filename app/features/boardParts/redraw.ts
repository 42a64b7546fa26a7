import { onScopeDispose } from 'vue'

/**
 * Redraws tiles a few at a time, one batch per frame, so that the screen never freezes. Tiles with new data come
 * first, then those whose minutes have merely passed. `draw` gets the latest data, or `undefined` for the latter.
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

  /**
   * Call this for a tile that has just been loaded. A hidden phone draws nothing, so the waiting data may be much
   * older.
   */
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
