/** The past sales of a sheet with one row for each line: gathered, matched and added up. Nothing is written. */
import type { Product } from '@/core/catalogue/product'
import type { CustomerRecord } from '@/core/parties/parties'
import { cleanReference } from '@/core/records/fieldCleaners'
import { groupedBy, type Rows } from '@/core/records/lists'
import { IMPORTED_PREFIX } from '@/core/records/marks'
import { cleanName, cleanText, type RecordId, withoutAbsent } from '@/core/records/record'
import { type Discount, type InvoiceRecord, NO_DISCOUNT } from '@/core/sales/invoice'
import { computeTotals } from '@/core/sales/totals'
import { searchKey } from '@/core/values/arabicText'
import { type IsoDay, isIsoDay } from '@/core/values/days'
import { type MoneyAmount, parseMoney } from '@/core/values/money'
import { mapInPieces, type Pieces, runThrough } from '@/core/values/pieces'
import { periodLockProblem } from '@/core/values/refusal'
import { parseQty, toLatinDigits } from '@/core/values/typedNumbers'
import { barcodeIn, goodsIndex } from './goods'
import { foundFields, GOODS_NAMES, type HeadingWords, sharedColumns } from './headings'
import { type ImportIssue, tidyIssues } from './numberCell'
import { peopleIndex } from './people'
import type { InvoiceImportGroup, InvoiceImportLine, SheetLines } from './plannedRows'
import { lineBelow, NAMELESS_ROW } from './plannedRows'
import { sheetDayReader } from './sheetDay'

/**
 * The keys are the fields themselves: `InvoiceField` is taken from them, so a key added here must
 * get its headings in `HEADINGS` before the types agree.
 */
export const INVOICE_COLUMN_LABEL = {
  ref: 'رقم الفاتورة',
  date: 'التاريخ',
  customerName: 'الزبون',
  customerPhone: 'هاتف الزبون',
  itemName: 'الصنف',
  barcode: 'الباركود',
  qty: 'الكمية',
  price: 'السعر',
  cost: 'التكلفة',
  discount: 'الخصم',
  tax: 'الضريبة',
  paid: 'المدفوع',
  method: 'طريقة الدفع',
  notes: 'ملاحظات',
} as const

export type InvoiceField = keyof typeof INVOICE_COLUMN_LABEL

// biome-ignore format: one field to a row
const HEADINGS: HeadingWords<InvoiceField> = {
  ref: ['رقم الفاتورة', 'رقم', 'المرجع', 'reference', 'invoice', 'invoice number'],
  date: ['التاريخ', 'تاريخ', 'date'],
  customerName: ['الزبون', 'اسم الزبون', 'العميل', 'customer', 'client'],
  customerPhone: ['هاتف الزبون', 'الهاتف', 'الجوال', 'phone'],
  itemName: GOODS_NAMES,
  barcode: ['الباركود', 'barcode'],
  qty: ['الكمية', 'qty', 'quantity'],
  price: ['السعر', 'سعر البيع', 'price', 'unit price'],
  cost: ['التكلفة', 'سعر الشراء', 'cost', 'cost price'],
  discount: ['الخصم', 'discount'],
  tax: ['الضريبة', 'نسبة الضريبة', 'tax', 'tax rate', 'vat'],
  paid: ['المدفوع', 'المبلغ المدفوع', 'paid'],
  method: ['طريقة الدفع', 'طريقة السداد', 'payment method', 'method'],
  notes: ['ملاحظات', 'ملاحظة', 'notes'],
}

export type PlannedInvoice = InvoiceImportGroup & {
  /** In the sheet. */
  readonly firstLine: number
  /** Why it is skipped. */
  readonly reason?: string
  /**
   * Before discount and tax, which only `total` takes in.
   */
  readonly subtotal: MoneyAmount
  /**
   * What came up in reading the dates. An issue alone doesn't skip the invoice.
   */
  readonly issues?: readonly ImportIssue[]
}

export type InvoiceImportPlan = {
  /** False for an empty sheet, and for one without a column of references. */
  readonly recognised: boolean
  /**
   * The fields whose column was found, filled in also where the sheet is not recognised.
   */
  readonly columns: readonly InvoiceField[]
  /** In the order in which the sheet first names them. */
  readonly groups: readonly PlannedInvoice[]
  /**
   * Counts invoices, not rows; with `skipped` it makes up the length of `groups`.
   */
  readonly added: number
  readonly skipped: number
  /** How many customers the added ones will create. */
  readonly newCustomers: number
}

export type InvoicePlanBooks = {
  readonly customers: Rows<CustomerRecord>
  readonly products: Rows<Product>
  readonly invoices: Rows<InvoiceRecord>
  readonly booksClosedThrough?: IsoDay
}

/**
 * An exact heading goes before one that merely begins alike, wherever it stands. No column is used
 * up, so two fields may read the same one.
 */
export const mapColumns = (header: readonly string[]) => sharedColumns(header, HEADINGS)

/** A cell of one row, by its field. */
type Row = { readonly line: number; readonly cell: (field: InvoiceField) => string }

/** The first row holds the headings. An invoice is planned whole or skipped. */
export function planInvoiceImport(...given: Parameters<typeof invoicePlanning>): InvoiceImportPlan {
  return runThrough(invoicePlanning(...given))
}

/** The same in pieces, for a page with a long sheet. */
export function* invoicePlanning(
  rows: readonly (readonly string[])[],
  books: InvoicePlanBooks,
  decimals = 3,
  lines?: SheetLines,
): Pieces<InvoiceImportPlan> {
  const [header, ...data] = rows
  const columns = mapColumns(header ?? [])
  const found = foundFields(columns)
  // Rows are gathered by reference, so without that column there is nothing to plan. An empty
  // sheet has no header and ends here as well.
  if (!header || columns.ref < 0) {
    return { recognised: false, columns: found, groups: [], added: 0, skipped: 0, newCustomers: 0 }
  }
  // The reader is given the whole column before it reads any cell, and all invoices share it.
  // Without a date column the index is -1, which finds no cell and gives blanks.
  const dayIn = sheetDayReader(data.map((cells) => cells[columns.date] ?? ''))
  // Rows of one reference need not stand together. The map keeps the order in which references
  // first appear, and `groups` inherits it.
  const byRef = new Map<string, Row[]>()
  yield* mapInPieces(data, (cells, index) => {
    const row: Row = { line: lineBelow(lines, index), cell: (field) => cells[columns[field]]?.trim() ?? '' }
    // Cleaned before it becomes a key, so that "١٠٠١" and "1001" meet. Rows without a reference
    // gather under the empty one and are skipped as one group.
    const ref = cleanReference(row.cell('ref')) ?? ''
    const group = byRef.get(ref)
    if (group) group.push(row)
    else byRef.set(ref, [row])
  })

  const goods = yield* goodsIndex(books.products)
  // A barcode that only one product has decides even against the name in the row. One that the
  // catalogue doesn't know leaves it to the name.
  const productOf = ({ cell }: Row) => goods.find(searchKey(cell('itemName')), barcodeIn(cell('barcode')))
  const customers = peopleIndex<RecordId>()
  yield* mapInPieces(books.customers ?? [], (customer) => customers.add(customer, customer.id))
  const imported = new Set(importedSales(books.invoices).keys())

  const groups = yield* mapInPieces([...byRef], ([ref, group]): PlannedInvoice => {
    const { invoice, problem } = gathered(group, productOf, dayIn, decimals)
    const customer = { name: invoice.customerName, phone: invoice.customerPhone }
    const reason = skipReason(ref, { invoice, problem }, imported, books.booksClosedThrough)
    return withoutAbsent({
      ...invoice,
      matchedCustomerId: customers.find(customer),
      outcome: reason ? ('skip' as const) : ('add' as const),
      reason,
    })
  })
  // Customers are counted from these alone, since a skipped invoice creates none.
  const added = groups.filter(({ outcome }) => outcome === 'add')
  return {
    recognised: true,
    columns: found,
    groups,
    added: added.length,
    skipped: groups.length - added.length,
    newCustomers: strangersIn(added),
  }
}

/** Whoever buys several times is one customer, also where only some of his sales have his phone. */
function strangersIn(groups: readonly PlannedInvoice[]): number {
  const known = peopleIndex<true>()
  let count = 0
  for (const { matchedCustomerId, customerName: name, customerPhone: phone } of groups) {
    if (matchedCustomerId) continue
    // Looked up before being added, or everybody would find himself. Adding goes on even for those
    // already known, so that a phone given only on a later sale is learnt too.
    if (!known.find({ name, phone })) count++
    known.add({ name, phone }, true)
  }
  return count
}

/** The sales that an earlier import wrote, by the references in their notes. */
export const importedSales = groupedBy(({ notes }: InvoiceRecord) => {
  if (!notes?.startsWith(IMPORTED_PREFIX)) return undefined
  // The reference ends at the first bracket that a space or the end of the notes follows, so "A]1]
  // x" gives "A]1". Notes that never close it give none.
  const [, ref] = /^(.*?)\](?: |$)/s.exec(notes.slice(IMPORTED_PREFIX.length)) ?? []
  return ref === undefined ? undefined : toLatinDigits(ref).trim()
})

/**
 * The invoice is complete even where there is a problem, so that a skipped one can still be shown
 * with its lines and totals.
 */
type Gathered = {
  readonly invoice: Omit<PlannedInvoice, 'outcome' | 'reason' | 'matchedCustomerId'>
  /** Of its first line that can't be sold. */
  readonly problem: string | undefined
}

/** One invoice of all its rows. What a sheet may repeat on each line counts once: as the last filled cell has it. */
function gathered(
  rows: readonly Row[],
  productOf: (row: Row) => Product | undefined,
  dayIn: ReturnType<typeof sheetDayReader>,
  decimals: number,
): Gathered {
  const first = (field: InvoiceField) => rows.map(({ cell }) => cell(field)).find(Boolean)
  // Each cell is read before the last one is chosen, so a blank or unreadable cell further down
  // doesn't undo an earlier value. A 0 is a value: "0%" below "5%" leaves no discount.
  const last = <Value>(field: InvoiceField, read: (cell: string) => Value | undefined) =>
    rows.map(({ cell }) => read(cell(field))).findLast((value) => value !== undefined)

  const lines = rows.map((row) => plannedLine(row, productOf(row), decimals))
  const discount = last('discount', (cell) => parseDiscount(cell, decimals))
  const taxRate = last('tax', parseRate)
  const items = lines.map(({ item }) => item)
  // Lines with a problem are added up as well, one without a price as 0. A missing discount or tax
  // counts as none here but stays absent in the invoice.
  const { subtotal, total } = computeTotals(items, discount ?? NO_DISCOUNT, decimals, taxRate ?? 0)
  const issues: ImportIssue[] = []
  // The dates of all rows are read before the first filled one is taken, so the issues cover every
  // row.
  const invoice = {
    ref: first('ref') ?? '',
    firstLine: rows[0]?.line ?? 0,
    date: rows.map(({ cell }) => dayIn(cell('date'), issues)).find(Boolean) ?? '',
    customerName: cleanName(first('customerName') ?? ''),
    customerPhone: cleanReference(first('customerPhone')),
    items,
    discount,
    taxRate,
    paid: last('paid', (cell) => (cell ? signedMoney(cell, decimals) : undefined)),
    method: last('method', cleanText) ?? 'cash',
    notes: last('notes', cleanText),
    subtotal,
    total,
    issues: tidyIssues(issues),
  }
  return { invoice, problem: lines.find((line) => line.problem)?.problem }
}

/**
 * Gives an item in any case, with an empty name or a price of 0 standing in, and tells the problem
 * beside it.
 */
function plannedLine(
  { line, cell }: Row,
  product: Product | undefined,
  decimals: number,
): { readonly item: InvoiceImportLine; readonly problem?: string } {
  const name = cleanText(cell('itemName')) ?? product?.name
  // A blank cell must be undefined, not 0, for the catalogue's price to step in through `??`. A
  // price read as 0 is kept.
  const money = (field: InvoiceField) => (cell(field) ? parseMoney(cell(field), decimals) : undefined)
  const unitPrice = money('price') ?? product?.salePrice
  const item = withoutAbsent({
    name: name ?? '',
    qty: cell('qty') ? parseQty(cell('qty')) : 1,
    unitPrice: unitPrice ?? 0,
    costAtSale: money('cost') ?? product?.costPrice ?? 0,
    matchedProductId: product?.id,
  })
  if (!name) return { item, problem: `السطر ${line}: ${NAMELESS_ROW}` }
  // Asks `unitPrice` and not the item, where a missing price and a price of 0 look the same.
  return unitPrice === undefined ? { item, problem: `السطر ${line}: بدون سعر` } : { item }
}

/**
 * The first reason found is the only one told, and what concerns the whole invoice goes before the
 * fault of a single line. The date must be known to be a real day before it is held against the
 * closed period.
 */
function skipReason(
  ref: string,
  { invoice: { customerName, date }, problem }: Gathered,
  imported: ReadonlySet<string>,
  closedThrough: IsoDay | undefined,
): string | undefined {
  if (!ref) return 'بدون رقم فاتورة'
  if (imported.has(ref)) return 'استُورد من قبل'
  if (!customerName) return 'بدون اسم زبون'
  if (!date) return 'بدون تاريخ'
  // 31 February is in no month, so no report would count it.
  if (!isIsoDay(date)) return `لا يوجد يوم ${date} في التقويم`
  if (problem) return problem
  return periodLockProblem(date, closedThrough) ? 'في فترة مقفلة' : undefined
}

/** "10%" is a share, anything else an amount. */
export function parseDiscount(cell: string, decimals: number): Discount | undefined {
  if (!cell.trim()) return undefined
  // With 3 decimals "5 د.ل" becomes 5,000 as an amount, while "10%" stays 10.
  if (!/[%٪]/.test(cell)) return { mode: 'amount', value: signedMoney(cell, decimals) }
  const value = percentIn(cell)
  return value === undefined ? undefined : { mode: 'percent', value }
}

function parseRate(cell: string): number | undefined {
  // Something besides spaces, percent signs and commas must be there. Otherwise a blank cell would
  // read as 0, because `Number('')` is 0, and would replace the rate of an earlier row.
  return /[^\s%٪،,]/.test(cell) ? percentIn(cell) : undefined
}

function percentIn(cell: string): number | undefined {
  const value = Number(
    toLatinDigits(cell)
      .replace(/[%٪،,\s]/g, '')
      .replaceAll('٫', '.'),
  )
  // Words left beside the figure make it NaN, which counts as nothing stated.
  return Number.isFinite(value) ? value : undefined
}

/** Below 0 with a minus in front, or in brackets. What is beside the figure is dropped. */
function signedMoney(cell: string, decimals: number): MoneyAmount {
  const text = toLatinDigits(cell).trim()
  const amount = parseMoney(text.replace(/[^\d.,٫]/g, ''), decimals)
  // "(5)" is stripped to "5", read as 5,000 with 3 decimals, and turned to -5,000 by its bracket.
  // The sign has to be looked for in `text`, as the stripped figure no longer has it. A 0 is left
  // alone, or it would become -0.
  return amount !== 0 && /^[-−(]|\)$/.test(text) ? -amount : amount
}
