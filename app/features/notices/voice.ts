/** Plays the requested voice clips one after the other. A clip that can't be played gets one more try, with the next request. */
export function voiceQueue(play: (clip: number) => Promise<void>) {
  const queue: { clip: number; failed: boolean }[] = []
  let playing = false

  async function next() {
    const head = queue[0]
    if (playing || !head) return
    playing = true
    try {
      await play(head.clip)
      queue.shift()
    } catch (error) {
      console.warn(`voice clip ${head.clip}: ${String(error)}`)
      playing = false
      if (!head.failed) {
        head.failed = true
        return
      }
      queue.shift()
    }
    playing = false
    return next()
  }

  return (clip: number) => {
    queue.push({ clip, failed: false })
    void next()
  }
}
