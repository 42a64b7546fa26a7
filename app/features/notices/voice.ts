/**
 * Plays the requested voice clips one after the other. If one can't be played, it gets a second try when the next clip
 * is requested.
 */
export function voiceQueue(play: (clip: number) => Promise<void>) {
  const queue: { clip: number; failed: boolean }[] = []
  let playing = false

  async function next() {
    const head = queue[0]
    if (playing || !head) return
    playing = true
    const failed = await play(head.clip).then(
      () => false,
      (error) => {
        console.warn(`voice clip ${head.clip}: ${String(error)}`)
        return true
      },
    )
    playing = false
    if (failed && !head.failed) return void (head.failed = true)
    queue.shift()
    return next()
  }

  return (clip: number) => {
    queue.push({ clip, failed: false })
    void next()
  }
}
