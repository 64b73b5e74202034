/** The rows of a sheet once they have been matched against the books, as far as writing them reads them. */

import type { Product } from '@/core/catalogue/product'
import { cleanName, type RecordId } from '@/core/records/record'
import type { Discount, InvoiceLine } from '@/core/sales/invoice'
import { searchKey } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import type { Quantity } from '@/core/values/units'
import { type ImportIssue, note, problem } from './numberCell'
import { isTotalName, TOTAL_LINE } from './totalLine'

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
  /** Of goods that the sheet counts in another unit, or in pieces where these were boxes: how many of its own one of the stored is. */
  readonly unitsInOne?: number
  /** What had come and gone of it when the row was planned. What is sold until it is written still counts. */
  readonly movedThen?: Quantity
  /** Since when the stored goods had been counted in their unit then. They may be counted in another by now. */
  readonly unitSince?: Product['unitSince']
  /** The books have learnt more of its quantity since it was typed in, and the sheet states another. */
  readonly hasOtherStock?: true
  /** Its bills say another cost than the sheet. */
  readonly hasOtherCost?: true
  /** What it has been sold at, where the sheet states another price. */
  readonly soldAt?: MoneyAmount
  /** That other price may be what the shop itself pays. */
  readonly isLikeCost?: true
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
  readonly phone2?: string
  readonly note?: string
  readonly city?: string
  readonly group?: string
  /** Above zero he owes it. */
  readonly opening?: MoneyAmount
  /** Who has this phone in the books under quite another name. */
  readonly phoneHolderId?: RecordId
  /** More stands on his account than its opening, and the sheet states another balance. */
  readonly isDisputed?: true
  /** Who alone has this name in the books, with another phone. */
  readonly namesakeId?: RecordId
}

/** The numbers that a file's own program shows beside its rows. Without them, the headings are line 1. */
export type SheetLines = readonly number[] | undefined

/** Where the user finds a row, counted from 0 below the headings. */
export const lineBelow = (lines: SheetLines, row: number) => lines?.[row + 1] ?? row + 2

/** A planned row as it is shown: its line in the sheet, and what is said of it. */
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

/** Why a row is no record at all. Taken for a customer, the sum under a list would owe all of it once more. */
export function noRecordReason(name: string): string | undefined {
  if (!name) return NAMELESS_ROW
  return isTotalName(name) ? TOTAL_LINE : undefined
}

/** Whether a name has a row of its own. That is seldom asked, and the names are gathered when it first is. */
export function namesListed(
  rows: readonly (readonly string[])[],
  column: number,
): (nameKey: string) => boolean {
  let keys: ReadonlySet<string> | undefined
  return (nameKey) => {
    keys ??= new Set(rows.map((cells) => searchKey(cleanName(cells[column] ?? ''))))
    return keys.has(nameKey)
  }
}

export function repeatedIn(line: number): ImportIssue {
  return note(`مكرر في الملف، يُدمج مع السطر ${line}`)
}

/**
 * The last row of a record has the last word. Whoever lists two deliveries of one medicine, or two debts of one customer,
 * expects their sum, and must hear of it before one of them is lost.
 */
export function lastWords<Key>(label: string, write: (figure: number) => string) {
  const told = new Map<Key, number>()
  return (key: Key, figure: number | undefined): ImportIssue[] => {
    const before = told.get(key)
    if (figure === undefined) return []
    told.set(key, figure)
    if (before === undefined || before === figure) return []
    const [kept, lost] = [write(figure), write(before)]
    return [problem(`${label}: يبقى ${kept} من هذا السطر، ولا يُجمع معه ${lost} من سطر سابق`)]
  }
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
