/** What can be imported, and which column of a sheet feeds which field. */
import { arabicIncludes } from '@/core/values/arabicText'
import type { Columns } from './headings'
import { INVOICE_COLUMN_LABEL, mapColumns as invoiceColumns } from './invoicePlan'
import { CUSTOMER_COLUMN_LABEL, mapColumns as partyColumns } from './partyColumns'
import { COLUMN_LABEL, mapColumns as productColumns } from './productPlan'

export const IMPORT_KINDS = [
  { value: 'customers', label: 'الزبائن', hint: 'الأسماء والهواتف والأرصدة' },
  { value: 'suppliers', label: 'الموردون', hint: 'الأسماء والهواتف والأرصدة' },
  { value: 'products', label: 'الأصناف', hint: 'الأسعار والكميات والتصنيفات' },
  { value: 'openings', label: 'الأرصدة الافتتاحية', hint: 'ما على كل حساب وما له' },
  { value: 'invoices', label: 'الفواتير', hint: 'فواتير سابقة من نظام آخر' },
] as const

export type ImportKind = (typeof IMPORT_KINDS)[number]['value']

/** The labels of a kind's fields, in the order in which templates and menus list them. */
export type FieldLabels = Readonly<Record<string, string>>

/** The field that each column feeds, by the column's place from 0. */
export type ColumnMapping = ReadonlyMap<number, string>

const { name, phone, note, city, group, owes, credit, opening, direction } = CUSTOMER_COLUMN_LABEL

const FIELDS: Readonly<Record<ImportKind, FieldLabels>> = {
  products: COLUMN_LABEL,
  invoices: INVOICE_COLUMN_LABEL,
  customers: { name, phone, note, city, group, owes, credit, opening, direction },
  suppliers: { name, phone, note, city, owes, credit, opening, direction },
  openings: { name, phone, owes, credit, opening, direction },
}

export function isImportKind(value: unknown): value is ImportKind {
  return IMPORT_KINDS.some((kind) => kind.value === value)
}

export function kindFields(kind: string): FieldLabels {
  return FIELDS[isImportKind(kind) ? kind : 'suppliers']
}

type Cells = readonly (readonly string[])[]

/** Guessed from the headings, and from the rows below them where these are given. No column feeds two fields. */
export function autoMapping(kind: ImportKind, header: readonly unknown[], rows?: Cells): ColumnMapping {
  const headings = header.map((cell) => String(cell ?? ''))
  const columns = new Map(Object.entries(columnsOf(kind, headings, rows)))
  const mapping = new Map<number, string>()
  for (const field of Object.keys(kindFields(kind))) {
    const column = columns.get(field) ?? -1
    if (column >= 0 && !mapping.has(column)) mapping.set(column, field)
  }
  return mapping
}

function columnsOf(kind: ImportKind, headings: readonly string[], rows?: Cells): Columns<string> {
  if (kind === 'products') return productColumns(headings, rows)
  return kind === 'invoices' ? invoiceColumns(headings) : partyColumns(headings)
}

/** The title of a list and the letterhead of its program take no more. */
const LINES_ABOVE_HEADINGS = 10

/**
 * The sheet from its headings on: the row in which the most columns are known. Where none is, a row that leaves most of
 * the sheet's width empty is a title.
 */
export function belowTitle<Row extends readonly string[]>(
  kind: ImportKind,
  rows: readonly Row[],
): readonly Row[] {
  const top = rows.slice(0, LINES_ABOVE_HEADINGS + 1)
  const known = top.map((cells) => {
    const mapping = autoMapping(kind, cells)
    return mappingReady(kind, mapping) ? mapping.size : 0
  })
  const filled = top.map((cells) => cells.filter(Boolean).length)
  const [mostKnown, width] = [Math.max(0, ...known), Math.max(0, ...filled)]
  const start = mostKnown > 0 ? known.indexOf(mostKnown) : filled.findIndex((count) => count > width / 2)
  return start > 0 ? rows.slice(start) : rows
}

type NumberedSheet = {
  readonly name: string
  readonly rows: readonly (readonly string[])[]
  readonly lines?: readonly number[]
}

/** The sheets of a file without what this kind finds above their headings. */
export function listsIn<Sheet extends NumberedSheet>(kind: ImportKind, sheets: readonly Sheet[]): Sheet[] {
  return sheets.map((sheet) => {
    const rows = belowTitle(kind, sheet.rows)
    return { ...sheet, rows, lines: sheet.lines?.slice(sheet.rows.length - rows.length) }
  })
}

/** Whether enough columns are known to plan the sheet. */
export function mappingReady(kind: ImportKind, mapping: ColumnMapping): boolean {
  const fed = [...mapping.values()]
  if (kind === 'invoices') return fed.includes('itemName') || fed.includes('customerName')
  return fed.includes('name')
}

/** How workbooks call their sheets of each kind, and of what no import takes. */
const SHEET_WORDS = {
  customers: ['زبائن', 'زبون', 'عملاء', 'عميل', 'customer', 'client'],
  suppliers: ['مورد', 'supplier', 'vendor'],
  products: ['أصناف', 'منتجات', 'بضاعة', 'مخزون', 'product', 'item', 'stock'],
  openings: ['أرصدة', 'balance'],
  invoices: ['فواتير', 'invoice'],
  others: ['مدفوعات', 'مصروفات', 'payment', 'expense'],
} as const

type SheetKind = keyof typeof SHEET_WORDS

export function isNamedFor(kind: SheetKind, sheetName: string): boolean {
  return SHEET_WORDS[kind].some((word) => arabicIncludes(sheetName, word))
}

const SHEET_KINDS = Object.keys(SHEET_WORDS) as SheetKind[]

const OPPOSITE: Partial<Record<ImportKind, SheetKind>> = { customers: 'suppliers', suppliers: 'customers' }

/**
 * One that is named for the kind, or else for none: a customer would pass for a supplier. Of these the first whose headings
 * are known, or the longest: a workbook may begin with a cover. Nothing where all are named for something else. A lone sheet
 * is meant whatever it is called, unless it lists the opposite party.
 */
export function likeliestSheet<
  Sheet extends { readonly name: string; readonly rows: readonly (readonly string[])[] },
>(kind: ImportKind, sheets: readonly Sheet[]): Sheet | undefined {
  const kinds: readonly SheetKind[] = kind === 'openings' ? [kind, 'customers', 'suppliers'] : [kind]
  const own = kinds.flatMap((each) => sheets.filter(({ name }) => isNamedFor(each, name)))
  const nameless = sheets.filter(({ name }) => !SHEET_KINDS.some((each) => isNamedFor(each, name)))
  const opposite = OPPOSITE[kind]
  const lone =
    sheets.length === 1 ? sheets.filter(({ name }) => !opposite || !isNamedFor(opposite, name)) : []
  const likely = [...own, ...nameless, ...lone]
  const isReady = ({ rows }: Sheet) => mappingReady(kind, autoMapping(kind, rows[0] ?? []))
  return likely.find(isReady) ?? likely.toSorted((a, b) => b.rows.length - a.rows.length)[0]
}

/** Once a list can be read as what it was taken for, only these are worth a doubt: people and goods both have names. */
const MISTAKEN: Readonly<Record<ImportKind, readonly ImportKind[]>> = {
  products: ['customers', 'suppliers'],
  customers: ['products'],
  suppliers: ['products'],
  openings: ['products'],
  invoices: [],
}

const OTHERS: readonly ImportKind[] = ['customers', 'suppliers', 'products', 'invoices']

/** What these sheets hold, if more of their columns are known as another kind than they were taken for. */
export function likelierKind(kind: ImportKind, sheets: readonly NumberedSheet[]): ImportKind | undefined {
  const own = columnsKnown(kind, sheets)
  let [likeliest, mostKnown]: [ImportKind | undefined, number] = [undefined, own]
  for (const other of own > 0 ? MISTAKEN[kind] : OTHERS) {
    const known = columnsKnown(other, sheets)
    if (known > mostKnown) [likeliest, mostKnown] = [other, known]
  }
  return likeliest
}

/** None where they don't make a list of this kind. */
function columnsKnown(kind: ImportKind, sheets: readonly NumberedSheet[]): number {
  const header = likeliestSheet(kind, listsIn(kind, sheets))?.rows[0] ?? []
  const mapping = autoMapping(kind, header)
  const opposite = OPPOSITE[kind]
  const isOfOthers = [...mapping].some(
    ([column, field]) => field === 'name' && opposite && isNamedFor(opposite, header[column] ?? ''),
  )
  const isReady = kind === 'invoices' ? [...mapping.values()].includes('ref') : mappingReady(kind, mapping)
  return isReady && !isOfOthers ? mapping.size : 0
}

/** The rows under headings that their plan knows, whatever the sheet itself calls its columns. */
export function withMappedHeader<Row extends readonly unknown[]>(
  rows: readonly Row[],
  fields: ColumnMapping,
  labels: FieldLabels,
  hasHeader: boolean,
): readonly (Row | string[])[] {
  if (rows.length === 0) return rows
  const width = rows.reduce((widest, row) => Math.max(widest, row.length), 0)
  const labelOf = new Map(Object.entries(labels))
  const header = Array.from({ length: width }, (_, column) => labelOf.get(fields.get(column) ?? '') ?? '')
  return [header, ...(hasHeader ? rows.slice(1) : rows)]
}
