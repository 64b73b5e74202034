/**
 * Differences that somebody had found on a shelf before a paper from then was put right. His goods may not have moved now, or they
 * have, and he writes that on the old paper. Until he says so, they have.
 */
import type { RecordId } from '@/core/records/record'
import type { IsoTime } from '@/core/values/days'
import type { Quantity } from '@/core/values/units'

export type FoundDifference = {
  readonly productId: RecordId
  /** How many more the shelf has by that paper. */
  readonly gain: Quantity
  /** When he had looked there. */
  readonly foundAt: IsoTime
  /** The moves that tell of the difference. */
  readonly moveIds: readonly RecordId[]
  /** The paper was only typed now, for an earlier day, or the goods were only added to it. */
  readonly isNew?: boolean
  /** It was written as of today: it may tell of now. */
  readonly isOfNow?: boolean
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
