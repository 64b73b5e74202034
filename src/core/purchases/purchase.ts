/** A supplier's bill for goods, and goods sent back to him. Amounts are in the home currency unless said. */
import type { RecordId, StoredRecord } from '@/core/records/record'
import { isEqual } from '@/core/records/unchanged'
import type { MergedLine } from '@/core/stock/merge/mergedLine'
import type { SoldUnitRef } from '@/core/stock/serials'
import type { IsoDay, IsoTime } from '@/core/values/days'
import { lineTotal, type MoneyAmount, priceWithin } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import type { UnitName } from '@/core/values/units'

/** What a line bought and a line sent back have in common. */
type GoodsLine = MergedLine & {
  /** Absent on a line that was typed freely. */
  readonly productId?: RecordId
  readonly name: string
  /** In the product's base unit, also when the line was entered in packs. */
  readonly qty: number
  readonly packUnit?: string
  readonly packQty?: number
  readonly batchId?: RecordId
}

export type PurchaseItem = GoodsLine & {
  /** In the bill's currency. */
  readonly unitCost: MoneyAmount
  /** With its share of the extras. */
  readonly landedUnitCost: MoneyAmount
  readonly batchCode?: string
  readonly expiresAt?: IsoDay
  /** Goods that keep for good. The next bill that brings them asks for no day either. */
  readonly neverExpires?: boolean
  /** The devices whose numbers were typed on this line. Absent on older bills. */
  readonly unitIds?: readonly RecordId[]
  /** Added to an older bill, in the unit of that day: its goods had been counted in another since. */
  readonly addedAt?: IsoTime
  /** The bill was typed late: the count of that moment had found these goods on the shelf. */
  readonly foundAt?: IsoTime
}

/** Carriage, customs and the like. They raise the cost of the goods, not what the supplier is owed. */
export type PurchaseExtra = {
  readonly label: string
  /** In the currency that `rate` is the rate of: the bill's, or the home currency at 1. */
  readonly amount: MoneyAmount
  readonly rate: number
}

/** Money that left a drawer after the bill was written. */
export type PaidLater = {
  readonly at: IsoTime
  /** The user whose drawer it came out of. */
  readonly by: string
  readonly amount: MoneyAmount
  /** Absent where it went the bill's own way: on the first money of all, and on older payments. */
  readonly method?: string
  readonly bankAccountId?: RecordId
}

/** What goods that had been sold are known to have cost since their bill was corrected. */
export type SoldCost = {
  readonly invoiceId: RecordId
  readonly productId: RecordId
  /** Only of goods that were this product at first. Absent for any that are one with them since. */
  readonly firstId?: RecordId
  /** Only on lines that sold them in this pack, or in none: beside a box that turned out to hold more, a piece costs something else. */
  readonly packUnit?: UnitName | null
  /** Of a return, those of its lines that brought back these goods. None is any. */
  readonly places?: readonly number[]
  readonly from: MoneyAmount
  readonly to: MoneyAmount
}

/** The costs at which sales have taken some goods since a day. They are few, however many sales there are. */
export type AwaitedCosts = {
  readonly productId: RecordId
  readonly since: IsoDay
  readonly costs: readonly MoneyAmount[]
}

/** What goods seemed to cost until their bill was corrected. */
export type MistypedCost = {
  readonly productId: RecordId
  readonly cost: MoneyAmount
  readonly correctedAt: IsoTime
}

/** What sales have yet to learn from the correction of a purchase, or from its deletion. */
export type CostCorrection = {
  readonly date: IsoDay
  readonly createdAt?: IsoTime
  /** Kept for a while, for sales that were made without a line and come in later. */
  readonly mistypedCosts?: readonly MistypedCost[]
}

export type Purchase = StoredRecord &
  CostCorrection & {
    /** The business's own number for the purchase. */
    readonly serial?: number
    /** The letter of the member who gave out its number; none for the owner's. It is part of that number. */
    readonly series?: string
    /** Absent for goods bought without a supplier's account. */
    readonly supplierId?: RecordId
    readonly supplierName?: string
    /** The supplier's own number for the bill. */
    readonly supplierRef?: string
    readonly note?: string

    readonly currency: string
    /** Home units for one unit of the bill's currency. */
    readonly rate: number
    readonly rateSource?: string

    readonly items: readonly PurchaseItem[]
    readonly extras?: readonly PurchaseExtra[]
    /** What the supplier bills. */
    readonly goodsTotal: MoneyAmount
    readonly extrasTotal: MoneyAmount
    /** Goods and extras together. */
    readonly total: MoneyAmount
    /** The goods in the bill's currency. */
    readonly owedForeign: MoneyAmount

    /** On the bill itself. Payments on the supplier's account are expenses. */
    readonly paid: MoneyAmount
    /** The same payment in the bill's currency, when that is a foreign one. */
    readonly paidForeign?: MoneyAmount
    /** How its first money was paid. */
    readonly method?: string
    readonly bankAccountId?: RecordId
    /** The user whose drawer the cash came out of that was paid at once, where that is not the writer. */
    readonly drawerOf?: string
    /** The parts of `paid` that edits have added, the oldest first. Absent on older bills. */
    readonly paidLater?: readonly PaidLater[]
    /** The same of `extrasTotal`. */
    readonly extrasLater?: readonly PaidLater[]

    /** Of one that was typed anew: the deleted bill in whose place it stands, and whose payments it has taken over. */
    readonly inPlaceOf?: RecordId

    readonly projectId?: RecordId
    /** Bought for the project but kept in the store, to be issued to the site later. */
    readonly toStore?: boolean
    /** They wait for a device that knows the sales as they are now. Older purchases name each sale. */
    readonly soldCosts?: readonly (AwaitedCosts | SoldCost)[]
    /** The same for goods that nobody counts: what it had told of them until it was corrected without a line. */
    readonly hadTold?: readonly MistypedCost[]
  }

/** All that a form of the purchase shows, and would write back. */
const SHOWN = [
  ...(['date', 'supplierId', 'supplierRef', 'currency', 'rate', 'rateSource', 'items', 'extras'] as const),
  ...(['paid', 'paidForeign', 'method', 'bankAccountId', 'drawerOf', 'projectId', 'toStore'] as const),
]

export function isPurchaseChanged(opened: Purchase, stored: Purchase): boolean {
  return SHOWN.some((field) => !isEqual(opened[field], stored[field]))
}

/** The price of one unit in the currency of the bill that told it. */
export type ToldPrice = Pick<Purchase, 'currency'> & {
  readonly purchaseId: RecordId
  /** Its place among the lines of that bill. Absent where it has no such line, or none any more, and on returns that knew only the price. */
  readonly line?: number
  readonly unitCost: MoneyAmount
  /** That of the bill then. Older returns name none. */
  readonly rate?: Purchase['rate']
}

export type PurchaseReturnItem = GoodsLine & {
  readonly unitCost: MoneyAmount
  /** Where a bill has told the price. So it follows that bill, once its price or its rate is put right. */
  readonly told?: ToldPrice
  /** No bill had told it then, so it stays whatever bills say later. Absent with `told`, and on older returns. */
  readonly isAgreed?: boolean
  /** What its bill had told until it was deleted. So it follows that bill again, or the one typed anew for it. */
  readonly ofDeleted?: Pick<PurchaseReturnItem, 'unitCost' | 'told'>
  /** The numbered devices among them, which leave the register. */
  readonly units?: readonly SoldUnitRef[]
}

/** Nobody edits it. Only the bill that told its prices may change them, and take it along to another supplier. */
export type PurchaseReturn = StoredRecord & {
  readonly date: IsoDay
  readonly supplierId: RecordId
  readonly supplierName: string
  readonly items: readonly PurchaseReturnItem[]
  readonly total: MoneyAmount
  /** The entry that lowers what the supplier is owed. */
  readonly entryId: RecordId
  readonly purchaseId?: RecordId
  readonly reason?: string
  readonly note?: string
}

/** Goods that go back at a price. Their unit cost is what comes back for one, so that his account and the shelf agree. */
export function creditedAt<Item extends Pick<PurchaseReturnItem, 'qty'>>(
  unitPrice: MoneyAmount,
  item: Item,
  decimals: number,
): Item & Pick<PurchaseReturnItem, 'unitCost'> {
  const { qty } = item
  return { ...item, unitCost: priceWithin(lineTotal(unitPrice, qty, decimals), { unitPrice, qty }) }
}

/** What comes back for them all. */
export const totalSentBack = (items: readonly PurchaseReturnItem[]): MoneyAmount =>
  sumOf(items, ({ unitCost, qty }) => lineTotal(unitCost, qty))
