/** A payout of the bank or of a delivery app: money that was on the way and has arrived, less a fee. */
import { perList } from '@/core/records/lists'
import type { RecordId, StoredRecord } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'

export type CardSettlement = StoredRecord & {
  readonly date: IsoDay
  /** The face value of the payments it covers. What landed is this less the fee. */
  readonly gross: MoneyAmount
  readonly fee: MoneyAmount
  /** The payment method by which the money landed. */
  readonly method: string
  readonly bankAccountId?: RecordId
  readonly paymentIds?: readonly RecordId[]
  /** The delivery app's method id; absent for card money. */
  readonly rail?: string
}

/** The payments that some payout covers. */
export const settledPaymentIds = perList(
  (settlements: readonly CardSettlement[]): ReadonlySet<RecordId> =>
    new Set(settlements.flatMap((settlement) => settlement.paymentIds ?? [])),
)
