/** The blocks that single areas of the app keep in the business's settings. */
import type { WrittenOpening } from '@/core/money/openingBalances'
import type { RecordId } from '@/core/records/record'
import type { IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import type { Paper } from './documentDesign'

/** A coloured label for sales documents. `color` is the id of a tag colour. */
export type SaleTag = { readonly id: RecordId; readonly name: string; readonly color: string }

/** Above each limit a cashier needs an approval. An absent limit has its default; 0 switches it off. */
export type TillRules = {
  readonly requireShift?: boolean
  readonly voidApprovalOver?: MoneyAmount
  readonly discountApprovalPct?: number
  readonly priceCutApprovalPct?: number
  readonly shortfallApprovalOver?: MoneyAmount
}

export type DeliveryZone = { readonly id: string; readonly name: string; readonly fee: MoneyAmount }

export type KitchenStation = {
  readonly id: string
  readonly name: string
  /** The categories whose dishes it makes. */
  readonly categoryIds: readonly RecordId[]
  /** The device that prints its tickets. */
  readonly printer?: { readonly device?: string }
  /** False leaves it off the kitchen screen. */
  readonly screen?: boolean
  readonly paper?: Paper
}

export type RestaurantSettings = {
  readonly zones?: readonly DeliveryZone[]
  readonly stations?: readonly KitchenStation[]
}

export type MigrationStep = 'start' | 'products' | 'customers' | 'suppliers' | 'money' | 'priorSales'

/** One run that turned imported invoices without lines into prior sales. */
export type MigrationRepair = {
  readonly batch: RecordId
  /** Where the invoices that it deleted lie. */
  readonly trashGroup: RecordId
  readonly at: IsoTime
  readonly invoices: number
}

/** A move from older books. */
export type MigrationRecord = {
  /** Every record that the move writes carries it in its import mark. */
  readonly batch: RecordId
  readonly startedAt: IsoTime
  /** The opening balances as they stood before the move. */
  readonly openingPrior: WrittenOpening | null
  /** When each step was done; empty text where it was undone. */
  readonly done: { readonly [Step in MigrationStep]?: IsoTime }
  /** The value of stock that the move last wrote. */
  readonly stockSet?: MoneyAmount
  readonly repairs?: readonly MigrationRepair[]
  /** How many invoices wanted repair when the user last waved the offer away. */
  readonly repairDismissed?: number
}
