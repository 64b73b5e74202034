/** The trail: what was deleted, by whom and when. Its entries are never edited. */
import type { CollectionName } from '@/core/books'
import type { Expense } from '@/core/expenses/expense'
import type { SupplierRecord } from '@/core/parties/parties'
import type { PartyEntry } from '@/core/parties/partyEntry'
import type { CostCorrection, Purchase } from '@/core/purchases/purchase'
import { compareText } from '@/core/values/arabicText'
import type { IsoTime } from '@/core/values/days'
import { groupedBy, NO_ROWS, type Rows } from './lists'
import type { RecordId, StoredRecord } from './record'

export type TrailEntry = StoredRecord & {
  readonly action: 'delete'
  readonly at: IsoTime
  /** Whoever was signed in: the database takes a trace under no other name. */
  readonly by: string
  readonly byName?: string
  /** Where the deleted record stood. */
  readonly coll: CollectionName
  readonly docId: RecordId
  /** What the activity feed called the record at the moment it was deleted. */
  readonly label: string
  /** Of goods that came or went: what had been sold by then did not cost what it said. */
  readonly correction?: CostCorrection
  /** Of a purchase: what it said, for when it is typed anew. */
  readonly purchase?: Purchase
  /** Of a supplier: who he was. */
  readonly supplier?: SupplierRecord
  /** Of a supplier: the expenses that no longer name him, recurring ones too, each with the field that did. */
  readonly untied?: readonly SupplierTie[]
  /** Of a supplier: what stood on his account. It comes back with him. */
  readonly entries?: readonly PartyEntry[]
  /** Of a product that was merged: the one that stayed. */
  readonly mergedInto?: RecordId
  /** Of a product: those that had been merged into it, as far as whoever deleted it knew. */
  readonly mergedIds?: readonly RecordId[]
}

export type SupplierTie = Pick<Expense, 'id' | 'supplierId' | 'paidToSupplierId'>

export const trailByCollection = groupedBy(({ coll }: TrailEntry) => coll)

/**
 * How an expense named its supplier until he was deleted; nothing once he is back, since the trail forgets him then. An expense
 * that was edited since is what that edit made of it.
 */
export function tieBeforeDeletion(
  { id, updatedAt }: Expense,
  trail: Rows<TrailEntry>,
): Omit<SupplierTie, 'id'> | undefined {
  for (const { at, untied = NO_ROWS } of trailByCollection(trail).get('suppliers') ?? NO_ROWS) {
    const found = untied.find((tie) => tie.id === id)
    if (!found || compareText(updatedAt, at) >= 0) continue
    const { id: _, ...tie } = found
    return tie
  }
  return undefined
}
