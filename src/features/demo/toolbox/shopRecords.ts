/** What a kit tells the shop kit. Money is in dinars unless it is said to be a `MoneyAmount`. */
import type { Product } from '@/core/catalogue/product'
import type { RecordId } from '@/core/records/record'
import type { Discount } from '@/core/sales/invoice'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'

type Writable<Fields> = { -readonly [Field in keyof Fields]: Fields[Field] }

/** A product while its history is being replayed. */
export type ShelfProduct = Writable<Product>

type KeptByTheKit = 'stock' | 'usageCount' | 'lastUsedAt' | 'costAnchor' | 'trackStock'

export type NewProduct = Omit<Product, KeptByTheKit> & { readonly trackStock?: boolean }

type GoodsSpec = {
  readonly productId: RecordId
  /** In packs where one is named, else in the product's own unit. */
  readonly qty: number
  readonly pack?: string
}

export type PurchaseSpec = {
  readonly id: RecordId
  readonly date: IsoDay
  readonly hour?: number
  readonly supplierId: RecordId
  readonly lines: readonly (GoodsSpec & {
    /** Of one base unit. */
    readonly unitCost: number
    readonly code?: string
    readonly expiresAt?: IsoDay
    /** The devices of the line, by one number or two. */
    readonly units?: readonly (readonly [serial: string, serial2?: string])[]
  })[]
  readonly paid: 'all' | number
  readonly method?: string
  readonly supplierRef?: string
  readonly note?: string
}

export type SaleLineSpec = Omit<GoodsSpec, 'productId'> & {
  /** Absent for a service. */
  readonly productId?: RecordId
  readonly name?: string
  /** Of one unit or one pack. */
  readonly price?: MoneyAmount
  /** Ids of the devices that are sold. */
  readonly units?: readonly RecordId[]
}

export type SaleSpec = {
  readonly id: RecordId
  readonly date: IsoDay
  readonly hour?: number
  readonly minute?: number
  readonly customerId?: RecordId
  readonly lines: readonly SaleLineSpec[]
  readonly discount?: Discount
  readonly paid: readonly { readonly amount: 'all' | MoneyAmount; readonly method: string }[]
  readonly dueDate?: IsoDay
  readonly notes?: string
  readonly workOrderId?: RecordId
}

export type SupplierReturnSpec = {
  readonly id: RecordId
  readonly date: IsoDay
  readonly hour?: number
  readonly supplierId: RecordId
  readonly lines: readonly (GoodsSpec & { readonly batchId?: RecordId; readonly unitCost?: number })[]
  readonly purchaseId?: RecordId
  readonly reason?: string
}
