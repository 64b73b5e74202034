/**
 * What a merge of two products leaves behind: the plan that is written, and the record from which it can be undone.
 * The record is stored in the trash, so its fields keep their names and shapes. Of a collection in which nothing had
 * to be rewritten it holds nothing.
 */
import type { Books } from '@/core/books'
import type { MenuEntry } from '@/core/catalogue/menu'
import type { Product } from '@/core/catalogue/product'
import type { Recipe, RecipeLine } from '@/core/catalogue/recipes'
import type { CounterOrder } from '@/core/food/order'
import type { PurchaseItem } from '@/core/purchases/purchase'
import type { Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { isEqual } from '@/core/records/unchanged'
import type { Pricing } from '@/core/sales/customerPrices'
import type { InvoiceLine } from '@/core/sales/invoice'
import type { RecurringLine } from '@/core/sales/recurring'
import type { StockMove } from '@/core/stock/stockMove'
import type { CostAnchor } from '@/core/stock/valuation'
import type { IsoDay, IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import type { Quantity } from '@/core/values/units'

/** Beside the catalogue and the documents, all that may name a product, in the order in which it is rewritten. */
export const MERGE_MODULE_COLLECTIONS = [
  'batches',
  'serialUnits',
  'styles',
  'promotions',
  'priceLists',
  'vanLoads',
  'menu',
  'modifierGroups',
  'purchaseReturns',
  'siteIssues',
  'workOrders',
  'documents',
] as const

export type MergeModule = (typeof MERGE_MODULE_COLLECTIONS)[number]

/** The catalogue with the stock of now. The open orders and the settings are no part of the books, and are laid beside them. */
export type MergeBooks = Books &
  Pick<Pricing, 'settings'> & {
    readonly orders?: Rows<CounterOrder>
  }

/** The places in a record's list at which the other product was named. */
type Places<Name extends string> = { readonly id: RecordId } & { readonly [List in Name]: readonly number[] }

/** What a price list says of one product: of its own unit, and of its packs by their names. */
export type ProductPrices = {
  readonly price?: MoneyAmount
  readonly packs?: Readonly<Record<string, MoneyAmount>>
}

/** The other product's prices on a list. */
export type PriceNote = ProductPrices & {
  readonly id: RecordId
  /** The kept product had no price of its own, and took this one. */
  readonly priceMoved?: boolean
  /** The packs whose price the kept product took. In older merges, one that is the other's unit took `price`. */
  readonly packsMoved?: readonly string[]
  /** All that the list says of the kept product since. Older merges tell it by what moved. */
  readonly given?: ProductPrices
}

export type VanNote = {
  readonly id: RecordId
  readonly load?: Quantity
  readonly back?: Quantity
  /** What the van had of the kept product before, if any. */
  readonly keepLoad?: Quantity
  readonly keepBack?: Quantity
}

/** `keepToo` says that the record named the kept product as well, so that the other was only taken out. */
type ListNote = { readonly id: RecordId; readonly keepToo: boolean }

export type ModuleNotes = {
  readonly batches?: readonly RecordId[]
  readonly serialUnits?: readonly RecordId[]
  readonly styles?: readonly Places<'cells'>[]
  readonly promotions?: readonly ListNote[]
  readonly priceLists?: readonly PriceNote[]
  readonly vanLoads?: readonly VanNote[]
  /** The dropped product's own row of the menu; `menuMoved` says that the kept one got a copy of it. */
  readonly menuRow?: MenuEntry
  readonly menuMoved?: boolean
  readonly menuSizes?: readonly Places<'at'>[]
  readonly modifierGroups?: readonly Places<'options' | 'omits'>[]
  readonly purchaseReturns?: readonly Places<'lines'>[]
  readonly siteIssues?: readonly Places<'lines'>[]
  readonly workOrders?: readonly Places<'lines'>[]
  readonly documents?: readonly ListNote[]
}

/** An ingredient that a sold dish used: its line, and its place among what that line used. */
export type UsePlace = { readonly line: number; readonly use: number }

export type DocumentNotes = {
  readonly moves: readonly RecordId[]
  readonly invoices: readonly (Places<'lines'> & { readonly uses: readonly UsePlace[] })[]
  readonly purchases: readonly Places<'lines'>[]
  readonly recurring: readonly Places<'lines'>[]
  /** Their recipes' lines as they were. */
  readonly recipes: readonly { readonly id: RecordId; readonly lines: readonly RecipeLine[] }[]
}

/** Null stands for a field that was absent. */
type Fields = { readonly [Field in keyof Product]?: Product[Field] | null }

export type MergeRecord = DocumentNotes &
  ModuleNotes & {
    readonly into: RecordId
    readonly intoName: string
    readonly mergedOn: IsoDay
    readonly mergedAt: IsoTime
    readonly mergeId: RecordId
    /** The goods on papers say themselves whose they were. Of older merges, only the noted places tell. */
    readonly isMarked?: true
    readonly keepBefore: Fields
    readonly keepSet: Fields
    readonly keepAnchor: CostAnchor
    readonly dropAnchor: CostAnchor
    /** What its moves alone said that each product cost. Older merges have none. */
    readonly keepReplayed?: MoneyAmount
    readonly dropReplayed?: MoneyAmount
    readonly resetMoves: readonly RecordId[]
    /** By which one product had from the other what it had oversold, until both were one. */
    readonly handedOver?: readonly StockMove[]
    /** What those cost then that had taken them, by their moves. */
    readonly costsThen?: Readonly<Record<RecordId, MoneyAmount>>
    /** What goods had cost until then that were counted, written off or sent to a site, by their moves. */
    readonly costsBefore?: Readonly<Record<RecordId, MoneyAmount>>
    /** The one that nobody had counted until this merge, as it was. */
    readonly uncounted?: Product
    /** Its moves from when somebody had counted it earlier. Older merges don't tell. */
    readonly countedEarlier?: readonly RecordId[]
    /** What its sales had cost that was not its cost any more. Older merges don't tell. */
    readonly soldAt?: Readonly<Record<RecordId, MoneyAmount>>
  }

/** An empty double leaves the goods of the other as they were. */
export const hadGoods = ({ moves, resetMoves, dropAnchor }: MergeRecord) =>
  moves.length + resetMoves.length > 0 || dropAnchor.qty !== 0

export type MergedProduct = { readonly product: Product; readonly merge: MergeRecord }

/** The fields to replace; one without a value is deleted. */
export type ReferencePatch = { readonly coll: MergeModule; readonly id: RecordId; readonly patch: object }

export type ModuleWrites = {
  readonly patches: readonly ReferencePatch[]
  /** A whole row of the menu to write, and the id of one to delete. */
  readonly menuPut?: MenuEntry
  readonly menuRemove?: RecordId
}

/** Lists are written whole, as the database cannot change one line of them. */
export type ReferenceWrites = ModuleWrites & {
  readonly moves: readonly RecordId[]
  readonly invoices: readonly { readonly id: RecordId; readonly items: readonly InvoiceLine[] }[]
  readonly purchases: readonly { readonly id: RecordId; readonly items: readonly PurchaseItem[] }[]
  readonly recurring: readonly { readonly id: RecordId; readonly lines: readonly RecurringLine[] }[]
  readonly recipes: readonly { readonly id: RecordId; readonly recipe: Recipe }[]
}

type ProductWrites = {
  /** Never the stock, to which `stockBy` is added. A field without a value is deleted. */
  readonly keepPatch: Partial<Product>
  readonly stockBy: Quantity
  readonly recipeCosts: readonly { readonly id: RecordId; readonly costPrice: MoneyAmount }[]
}

export type MergePlan = ReferenceWrites &
  ProductWrites & {
    readonly keep: Product
    readonly drop: Product
    readonly resetMoves: readonly StockMove[]
    /** Tells what the goods of one cost where nobody knew. */
    readonly told?: StockMove
    readonly payload: { readonly kind: 'product' } & MergedProduct
    readonly stockAfter: Quantity
    readonly costAfter: MoneyAmount
  }

export type UnmergePlan = ReferenceWrites &
  ProductWrites & {
    readonly drop: Product
    readonly keepId: RecordId
    readonly removeMoves: readonly RecordId[]
    /** The moves that typed a cost, or goods at one, and what that has made of the kept product's goods. */
    readonly revalued: readonly Pick<StockMove, 'id' | 'revaluedBy' | 'ofOpening'>[]
  }

/** `isEqual` for what a merge has noted, where null stands for an absent value. */
export const isSameStored = (a: unknown = null, b: unknown = null): boolean => isEqual(a, b)
