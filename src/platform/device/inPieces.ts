import { now } from './clock'
import { nextTask } from './nextTask'

/** Well within the time in which a tap is felt to be answered at once. */
export const LONGEST_PIECE_MS = 12

/** Runs long work that pauses now and then (`Pieces`), and lets taps and drawing in between. */
export async function inPieces<Result>(work: Generator<undefined, Result>): Promise<Result> {
  let since = now()
  let step = work.next()
  while (!step.done) {
    if (now() - since >= LONGEST_PIECE_MS) {
      await nextTask()
      since = now()
    }
    step = work.next()
  }
  return step.value
}
