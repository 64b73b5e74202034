/** A shift: one cashier's hold of the cash drawer, or a sales rep's handover of the cash he collected. */
import type { StoredRecord } from '@/core/records/record'
import type { IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'

export type Shift = StoredRecord & {
  readonly openedAt: IsoTime
  /** The user id of the cashier or rep. */
  readonly openedBy: string
  readonly openedByName?: string
  /** The cash in the drawer at the start. */
  readonly float: MoneyAmount
  readonly note?: string
  /** How often the drawer was opened by hand. */
  readonly drawerOpens?: number
  /** Absent while the shift is open, and so are the three figures below. */
  readonly closedAt?: IsoTime
  readonly counted?: MoneyAmount
  /** By the books of the close, and less what was given back by then for corrections in earlier shifts. */
  readonly expected?: MoneyAmount
  /** What the books alone expected by then. Absent where others shared the drawer, and it was counted without a line. */
  readonly booked?: MoneyAmount
  /** Counted less expected: below zero, cash is missing. */
  readonly variance?: MoneyAmount
  /** Not always the cashier: a manager closes what he left open. Absent on shifts closed before there was this field. */
  readonly closedBy?: string
  readonly closedByName?: string
  /**
   * Where the books of that time are corrected, the journal takes what this explains off `variance`, which is that of
   * the close. Absent on what was closed or handed over before there was this field.
   */
  readonly followsBooks?: boolean
  /** A rep's handover, which is written already closed. */
  readonly repCash?: boolean
  /** Whose cash went through the drawer as well while it was open, as whoever counted it has said. */
  readonly sharedWith?: readonly string[]
  /** In whose drawer the cash of a handover counts from then on. Absent on handovers from before there was this field. */
  readonly drawerOf?: string
  /** A rep closed his own till drawer, and its cash stayed there. */
  readonly leftInShop?: boolean
  /**
   * Of a rep's handover, and of a till drawer of his whose cash stayed in the shop: the journal entries that were counted. What
   * he took before, but sent later, he may still owe. Without a list, all that he had taken until then was counted.
   */
  readonly countedEntries?: readonly string[]
}

export const shiftTitle = ({ repCash }: Pick<Shift, 'repCash'>) => (repCash ? 'تسليم نقدية المندوب' : 'وردية')

export const shiftLabel = (shift: Pick<Shift, 'openedByName' | 'repCash'>) =>
  `${shiftTitle(shift)} ${shift.openedByName ?? ''}`.trim()

/** Of a closed till drawer. Whoever counts it himself may carry its cash with him. */
export const staysInShop = ({ openedBy, closedBy = openedBy, leftInShop, repCash }: Shift) =>
  !repCash && (leftInShop || closedBy !== openedBy)
