/** The rows of a sheet once they have been matched against the books, as far as writing them reads them. */

import type { Product } from '@/core/catalogue/product'
import type { RecordId } from '@/core/records/record'
import type { Discount, InvoiceLine } from '@/core/sales/invoice'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { type ImportIssue, note } from './numberCell'

type PlannedRow = {
  readonly outcome: 'add' | 'update' | 'skip'
  /** The stored record that it matched. A row that repeats an earlier one of the sheet has none. */
  readonly existingId?: RecordId
  readonly name: string
}

/** What the sheet does not state stays as it is stored. */
export type ProductImportRow = PlannedRow & {
  /** By name, until whoever writes it has found or made it. */
  readonly category?: string
} & Partial<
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

/** A planned row as it is shown: its line in the sheet, whose heading is line 1, and what is said of it. */
export type ImportRow<Row extends PlannedRow = PlannedRow> = Row & {
  readonly line: number
  /** Why it is skipped. */
  readonly reason?: string
  readonly issues?: readonly ImportIssue[]
}

export type ImportPlan<Row extends PlannedRow = PlannedRow> = {
  /** False for an empty sheet, and for one without the column that every row needs. */
  readonly recognised: boolean
  /** The fields that were found. */
  readonly columns: readonly string[]
  readonly rows: readonly ImportRow<Row>[]
  readonly added: number
  readonly updated: number
  readonly skipped: number
  /** How many rows have a problem. */
  readonly problems: number
}

export const KEPT_AS_IT_IS = 'موجود من قبل، تُرك كما هو'
export const NAMELESS_ROW = 'بدون اسم'

export function repeatedIn(line: number): ImportIssue {
  return note(`مكرر في الملف، يُدمج مع السطر ${line}`)
}

/** Without rows, a sheet that was not recognised. */
export function planOf<Row extends PlannedRow>(
  columns: readonly string[],
  rows?: readonly ImportRow<Row>[],
): ImportPlan<Row> {
  const planned = rows ?? []
  const having = (asked: PlannedRow['outcome']) => planned.filter(({ outcome }) => outcome === asked).length
  return {
    recognised: rows !== undefined,
    columns,
    rows: planned,
    added: having('add'),
    updated: having('update'),
    skipped: having('skip'),
    problems: planned.filter(({ issues }) => issues?.some(({ level }) => level === 'problem')).length,
  }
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

export type Stoppable = {
  /** Asked before each batch. What is written by then stays, under its mark. */
  readonly shouldStop?: () => boolean
}

export type ImportCounts = { readonly added: number; readonly updated: number }

/** What a run says that was stopped: why, and what it had written until then, which stays. */
export function stoppedImport({ added, updated }: ImportCounts, reason: string): string {
  return `${reason} توقّف الاستيراد، وبقي ما سبق ذلك: أُضيف ${added} وحُدّث ${updated}.`
}
