/** The sale that is being rung up at the till. */
import type { ChoiceOption } from '@/core/food/dishChoice'
import type { ComboPart, OrderChannel } from '@/core/food/kitchen'
import type { RecordId } from '@/core/records/record'
import { type Discount, NO_DISCOUNT } from '@/core/sales/invoice'
import type { SoldUnitRef } from '@/core/stock/serials'
import type { IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'

export type CartLine = {
  readonly key: string
  /** Absent for goods that were only named. */
  readonly productId?: RecordId
  readonly name: string
  /** In packs when the line sells packs, else in the product's unit. Always above zero. */
  readonly qty: number
  /** Since when the goods were counted in that unit, as the till knew them. */
  readonly unitSince?: IsoTime
  /** Price and cost are for one of what `qty` counts. */
  readonly unitPrice: MoneyAmount
  readonly cost: MoneyAmount
  /** Priced by hand: nothing is merged into the line, and nothing prices it anew. */
  readonly priceTouched?: true
  readonly pack?: { readonly unit: string; readonly per: number }
  readonly batchId?: RecordId
  /** Numbered devices: `qty` is how many. */
  readonly units?: readonly SoldUnitRef[]
  readonly options?: readonly ChoiceOption[]
  readonly note?: string
  readonly station?: string
  /** What the kitchen makes of a combined dish. */
  readonly parts?: readonly ComboPart[]
  /** The dish on the menu, when the line sells one of its sizes. */
  readonly baseId?: RecordId
  /** What the product of an add-on costs. */
  readonly addCosts?: Readonly<Record<RecordId, MoneyAmount>>
}

/** Where a delivery goes, as it was typed. */
export type DeliveryForm = {
  /** The bill's customer when the form was filled in. */
  readonly openedFor?: RecordId
  /** The known customer that it is for. */
  readonly customerId?: RecordId
  readonly name: string
  readonly phone: string
  readonly address: string
  readonly landmark: string
  readonly zoneId?: string
  readonly fee: string
  readonly note: string
}

export type TillCart = {
  /** The id of the sale that it becomes, made with the first line. An id that was sold is never sold again. */
  readonly id?: RecordId
  /** When it was changed last. Carts of an older app do not know. */
  readonly changedAt?: IsoTime
  readonly lines: readonly CartLine[]
  readonly discount: Discount
  readonly customerId?: RecordId
  readonly customerName?: string
  readonly channel?: OrderChannel
  /** The payment method of the delivery app that brought the order, and the app's own number for it. */
  readonly app?: string
  readonly appRef?: string
  readonly wholesale?: boolean
  /** Kept with the bill: he who is on the phone remembers a drink, and need not say again where he lives. */
  readonly delivery?: DeliveryForm
}

export const EMPTY_CART: TillCart = { lines: [], discount: NO_DISCOUNT }
