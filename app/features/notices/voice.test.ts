import { expect, it } from 'vitest'
import { voiceQueue } from './voice'

it('plays one clip at a time, gives a failed one another try with the next request, then drops it', async () => {
  const played: number[] = []
  let finish: (failed?: boolean) => void = () => {}
  const speak = voiceQueue((clip) => {
    played.push(clip)
    return new Promise(
      (resolve, reject) => (finish = (failed) => (failed ? reject(new Error('no network')) : resolve())),
    )
  })
  const settle = async (failed = false) => {
    finish(failed)
    await new Promise((resolve) => setTimeout(resolve))
  }

  speak(1)
  speak(2)
  expect(played).toEqual([1])
  await settle()
  expect(played).toEqual([1, 2])
  await settle(true)
  speak(3)
  expect(played).toEqual([1, 2, 2])
  await settle(true)
  expect(played).toEqual([1, 2, 2, 3])
})
