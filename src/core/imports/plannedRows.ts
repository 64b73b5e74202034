/** The rows of a sheet once they have been matched against the books, as far as writing them reads them. */

import type { Product } from '@/core/catalogue/product'
import type { RecordId } from '@/core/records/record'
import type { Discount, InvoiceLine } from '@/core/sales/invoice'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'

type PlannedRow = {
  readonly outcome: 'add' | 'update' | 'skip'
  /** The stored record that it matched. A row that repeats an earlier one of the sheet has none. */
  readonly existingId?: RecordId
  readonly name: string
}

/** What the sheet does not state stays as it is stored. */
export type ProductImportRow = PlannedRow &
  Partial<
    Pick<
      Product,
      | 'barcode'
      | 'salePrice'
      | 'costPrice'
      | 'wholesalePrice'
      | 'stock'
      | 'lowStockAt'
      | 'unit'
      | 'expiresAt'
      | 'scientificName'
      | 'categoryId'
      | 'supplierId'
    >
  >

export type CustomerImportRow = PlannedRow & {
  readonly phone?: string
  readonly note?: string
  readonly group?: string
  /** Above zero he owes it. */
  readonly opening?: MoneyAmount
}

export type InvoiceImportLine = Pick<InvoiceLine, 'name' | 'qty' | 'unitPrice' | 'costAtSale'> & {
  readonly matchedProductId?: RecordId
}

/** The rows of a sheet that share one reference: one past sale. */
export type InvoiceImportGroup = {
  readonly outcome: 'add' | 'skip'
  readonly ref: string
  readonly date: IsoDay
  readonly matchedCustomerId?: RecordId
  readonly customerName: string
  readonly customerPhone?: string
  readonly items: readonly InvoiceImportLine[]
  readonly discount?: Discount
  readonly taxRate?: number
  readonly total: MoneyAmount
  readonly paid?: MoneyAmount
  readonly method?: string
  readonly notes?: string
}

export type ImportProgress = (done: number, total: number) => void

export type ImportCounts = { readonly added: number; readonly updated: number }

/** What a run says that was stopped: why, and what it had written until then, which stays. */
export function stoppedImport({ added, updated }: ImportCounts, reason: string): string {
  return `${reason} توقّف الاستيراد، وبقي ما سبق ذلك: أُضيف ${added} وحُدّث ${updated}.`
}
