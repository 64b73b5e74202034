/** Money moved from one of the business's own money accounts to another. */
import type { RecordId, StoredRecord } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'

export type MoneyTransfer = StoredRecord & {
  readonly date: IsoDay
  /** An account id of the chart, as is `to`: "cash", "bank", "bank:…" or "money:…". */
  readonly from: string
  readonly to: string
  readonly amount: MoneyAmount
  readonly note?: string
  /** The user whose drawer the cash came out of, or went into, where that is not the writer. */
  readonly drawerOf?: string
  /** The staff custody that it feeds or empties. */
  readonly custodyId?: RecordId
  readonly custodyHolder?: string
  readonly payoutNumber?: number
  /** The letter of the member who gave out its number; none for the owner's. It is part of that number. */
  readonly series?: string
}
