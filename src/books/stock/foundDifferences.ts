/**
 * Differences that somebody had found on a shelf before a paper from then was put right. His goods may not have moved now, or they
 * have, and he writes that on the old paper. Until he says so, they have.
 */
import type { RecordId } from '@/core/records/record'
import type { Difference } from '@/core/stock/foundGoods'
import type { IsoTime } from '@/core/values/days'

export type FoundDifference = Difference & {
  readonly productId: RecordId
  /** When he had looked there. */
  readonly foundAt: IsoTime
  /** The moves that tell of the difference. */
  readonly moveIds: readonly RecordId[]
}

type Ask = (found: readonly FoundDifference[]) => void

let ask: Ask | undefined

/** Gives what ends it. */
export function onFoundDifferences(callback: Ask): () => void {
  ask = callback
  return () => {
    if (ask === callback) ask = undefined
  }
}

export function askOfFound(found: readonly FoundDifference[]): void {
  ask?.(found)
}

/** For work that moves no goods, and knows the answer: gives what would have been asked. Call it in a turn, where nobody else asks. */
export async function foundBy(work: () => Promise<unknown>): Promise<readonly FoundDifference[]> {
  const others = ask
  const found: FoundDifference[] = []
  ask = (differences) => found.push(...differences)
  try {
    await work()
  } finally {
    ask = others
  }
  return found
}
