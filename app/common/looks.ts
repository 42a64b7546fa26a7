import { NoAnswer } from './request'

/* How reads cope with a weak line: some wait, some try again, and some are left alone. */

/**
 * Reads, and once more if that is refused or takes longer than `patience`; a lost reply has been asked for again already.
 * Resolves with nothing if nothing could be read.
 */
export async function readTwice<Now>(read: () => Promise<Now>, patience: number): Promise<Now | undefined> {
  const first = read()
  const late = new Promise<never>((_, reject) => setTimeout(reject, patience))
  return Promise.race([first, late]).catch((failure: unknown) =>
    failure instanceof NoAnswer ? undefined : Promise.any([first, read()]).catch(() => undefined),
  )
}

/** A look that hangs for so many milliseconds counts as lost. */
const PATIENCE = 3000
export const inBackground = <Now>(look: () => Promise<Now>) => readTwice(look, PATIENCE)

/** For what a tap needn't wait for: resolves with nothing if it takes longer than `ms`. */
export const soon = <Now>(look: Promise<Now>, ms = 500) =>
  Promise.race([look, new Promise<undefined>((resolve) => setTimeout(resolve, ms))])

/**
 * A look is good for this many milliseconds, so that the sending right after it needn't read again. Nobody can answer a
 * question in that time.
 */
const FRESH = 200

/**
 * Reads only if the last look isn't fresh: one that has just begun, has just brought its reply, or was just `given`.
 * Without that, a tap that acts at once would wait for two equal replies.
 */
export function freshly<Now>(read: () => Promise<Now>): (given?: Promise<Now>) => Promise<Now> {
  let last: { reply: Promise<Now>; at: number } | undefined
  return (given) => {
    if (!given && last && performance.now() - last.at < FRESH) return last.reply
    const look = { reply: given ?? read(), at: performance.now() }
    last = look
    look.reply.then(
      () => (look.at = performance.now()),
      () => last === look && (last = undefined),
    )
    return look.reply
  }
}
