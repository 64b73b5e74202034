/** A run over many documents goes on past one that fails: how long it waits for each, and what it reports. */
import type { TrashItem } from '@/core/trash/trashItem'

export type RefusedItem = { readonly item: TrashItem; readonly message: string }

export type TrashRunResult = {
  readonly done: readonly TrashItem[]
  readonly refused: readonly RefusedItem[]
  /** What did not come back with its document, or is in the books twice by now, each in a sentence. */
  readonly notes?: readonly string[]
}

/** How long a run waits for the store to show one document's change, before it goes on regardless. */
export const STORE_WAIT_MS = 4_000
