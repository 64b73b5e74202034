import { now } from './clock'
import { nextTask } from './nextTask'

/** Well within the time in which a tap is felt to be answered at once. */
const LONGEST_PIECE_MS = 8

/** Gives what a long loop awaits before each step: it lets taps and drawing in when the last pause is long ago. */
export function startPausing(): () => Promise<void> {
  let since = now()
  return async () => {
    if (now() - since < LONGEST_PIECE_MS) return
    await nextTask()
    since = now()
  }
}

/** Runs long work that pauses now and then (`Pieces`). */
export async function inPieces<Result>(work: Generator<undefined, Result>): Promise<Result> {
  const pause = startPausing()
  let step = work.next()
  while (!step.done) {
    await pause()
    step = work.next()
  }
  return step.value
}
