/**
 * Planning a sheet or a list of products that was sent along in a conversation, without the import page. Cards, their
 * tables and the final write all ask for the same plan, so it is kept while sheet and books stay as they are.
 */
import type { Books } from '@/core/books'
import { planCustomerImport } from '@/core/imports/customerPlan'
import { withDecimalPoints } from '@/core/imports/decimalCommas'
import { type FieldLabels, withMappedHeader } from '@/core/imports/kinds'
import { CUSTOMER_COLUMN_LABEL } from '@/core/imports/partyColumns'
import type { CustomerImportRow, ImportPlan, ImportRow, ProductImportRow } from '@/core/imports/plannedRows'
import { COLUMN_LABEL, planProductImport } from '@/core/imports/productPlan'
import { resolvePerson } from '@/core/parties/resolvePerson'
import { NO_ROWS, perRecord } from '@/core/records/lists'
import { cleanName, type RecordId, withoutAbsent } from '@/core/records/record'
import type { BusinessSettings } from '@/core/settings/settings'
import { normalizeArabic } from '@/core/values/arabicText'
import { type MoneyAmount, toDecimalString } from '@/core/values/money'
import { type ImportTarget, type SheetCells, textsOf } from './sheetColumns'

export const FILE_GONE = 'الملف غير موجود على هذا الجهاز. أرسله مرة أخرى.'
/**
 * How many rows previewOf gives when its caller names no limit.
 */
export const PREVIEW_ROWS = 20
/** In one card. */
export const MAX_LINES = 300

export type SentSheetSource = {
  readonly kind: 'sheet'
  readonly fileId: string
  readonly fileName: string
  /** Counted from 1, as is the row of the headings. */
  readonly sheet: number
  /**
   * Null, absent and 0 all mean that there are no headings, and that the first row already holds
   * data.
   */
  readonly headerRow?: number | null
  /** By field, counted from 0. */
  readonly columns: Readonly<Record<string, number | undefined>>
}

/**
 * A field that is left out is not stated, and the stored value stays. That differs from a quantity
 * of 0, which is written.
 */
export type TypedLine = {
  readonly name: string
  readonly unit?: string
  readonly cost?: MoneyAmount
  readonly price?: MoneyAmount
  readonly qty?: number
  readonly barcode?: string
  readonly category?: string
  readonly supplier?: string
}

export type TypedLinesSource = { readonly kind: 'lines'; readonly lines: readonly TypedLine[] }

export type ImportRequest = {
  readonly target: ImportTarget
  readonly source: SentSheetSource | TypedLinesSource
}

export type SentFile = {
  readonly id: string
  readonly sheets: readonly { readonly rows: readonly SheetCells[] }[]
}

/** What is read here of the context in which a tool runs. */
export type ImportContext = {
  /**
   * A change in these lists is noticed by identity alone, so they have to be replaced, not altered
   * in place. Otherwise the plan made from the old contents is handed out again.
   */
  readonly ledger: Pick<Books, 'catalog' | 'customers' | 'suppliers' | 'categories'> & {
    readonly settings?: Pick<BusinessSettings, 'decimals'>
  }
  readonly files?: readonly SentFile[]
}

/** By name, until whoever writes it has found or made him. */
type WithSupplier = { readonly supplier?: string }

export type BulkImportRow = ImportRow<(ProductImportRow & WithSupplier) | (CustomerImportRow & WithSupplier)>

export type BulkImportPlan = Omit<ImportPlan, 'rows' | 'problems'> & {
  readonly target: ImportTarget
  readonly rows: readonly BulkImportRow[]
}

export type MissingFile = { readonly missing: true }

/**
 * Has an effect for customers and suppliers only; with products it is ignored.
 */
type PlanOptions = { readonly balancesOnly?: boolean }

type KeptPlan = { readonly against: unknown; readonly decimals: number; readonly plan: BulkImportPlan }

/** By the rows or lines themselves, so that they go with the conversation that held them. */
const keptPlans = perRecord((_source: object) => new Map<string, KeptPlan>())

/** Nothing when the file is no longer on the device. */
export function sheetRows(
  { fileId, sheet }: Pick<SentSheetSource, 'fileId' | 'sheet'>,
  { files = NO_ROWS }: Pick<ImportContext, 'files'>,
): readonly SheetCells[] | undefined {
  // Sheet 1 is at index 0. An unknown file and a sheet number outside the file both end in
  // undefined, which planImport reports as missing.
  return files.find(({ id }) => id === fileId)?.sheets[sheet - 1]?.rows
}

export function planImport(
  { target, source }: ImportRequest,
  context: ImportContext,
  options: PlanOptions = {},
): BulkImportPlan | MissingFile {
  const { ledger } = context
  const decimals = ledger.settings?.decimals ?? 3
  if (source.kind === 'lines') {
    // The array of lines is itself what the plan is kept by, so a constant key will do. Typed
    // lines are planned as goods, without a look at the target.
    return keptPlan(source.lines, 'lines', ledger.catalog, decimals, () =>
      planLines(source.lines, ledger, decimals),
    )
  }
  const rows = sheetRows(source, context)
  if (!rows) return { missing: true }
  const balancesOnly = target !== 'products' && options.balancesOnly === true
  const { sheet, headerRow, columns } = source
  // Holds whatever shapes the plan besides the rows, the books and the decimals, for instance
  // products|1|3|{"name":0}|all. An option that changes the plan has to be added here, or two
  // different requests would share one plan.
  const key = [target, sheet, headerRow, JSON.stringify(columns), balancesOnly ? 'balances' : 'all'].join('|')
  // Only the list that the planner reads. A new supplier does not discard a plan of products,
  // because linksOf looks suppliers up afresh each time.
  const against = target === 'products' ? ledger.catalog : ledger[target]
  return keptPlan(rows, key, against, decimals, () =>
    planSheet(target, rows, source, ledger, decimals, balancesOnly),
  )
}

function keptPlan(
  source: object,
  key: string,
  against: unknown,
  decimals: number,
  plan: () => BulkImportPlan,
): BulkImportPlan {
  const ofSource = keptPlans(source)
  const known = ofSource.get(key)
  // When books or decimals have changed, the new plan replaces the old under the same key, so
  // outdated ones do not pile up.
  if (known && known.against === against && known.decimals === decimals) return known.plan
  const made = { against, decimals, plan: plan() }
  ofSource.set(key, made)
  return made.plan
}

function planSheet(
  target: ImportTarget,
  rows: readonly SheetCells[],
  { headerRow, columns }: SentSheetSource,
  ledger: ImportContext['ledger'],
  decimals: number,
  balancesOnly: boolean,
): BulkImportPlan {
  const isProducts = target === 'products'
  const labels: FieldLabels = isProducts ? COLUMN_LABEL : CUSTOMER_COLUMN_LABEL
  // Keeps only the fields that the planner has a label for. `Object.hasOwn` also stops inherited
  // names such as "constructor". The supplier of goods has no label and drops out here; it is read
  // from its column further down.
  const mapped = Object.entries(columns).flatMap(([field, column]) =>
    column !== undefined && Object.hasOwn(labels, field) ? [[column, field] as const] : [],
  )
  // With the headings in row 3, two rows are cut off and the headings come first.
  const below = headerRow ? rows.slice(headerRow - 1) : rows
  // Keyed by column: if two fields name the same one, the later takes it.
  const mapping = new Map(mapped)
  const read = withDecimalPoints(below.map(textsOf), mapping)
  const sheet = withMappedHeader(read, mapping, labels, Boolean(headerRow))
  /** Its plan counts the made headings as line 1. */
  const shift = (headerRow ?? 0) - 1

  if (!isProducts) {
    const party = target === 'suppliers' ? 'supplier' : 'customer'
    const plan = planCustomerImport(sheet, ledger[target], decimals, { party, balancesOnly })
    return bulkPlan(target, plan, plan.columns, (row) => renumbered(row, shift))
  }
  const plan = planProductImport(sheet, ledger.catalog, decimals)
  // Looks the cell up by the line that the plan counts, so it must get the row before it is
  // renumbered. An unmapped field reads index -1 and comes out undefined. Runs of spaces shrink to
  // one, so that the name can match a stored one.
  const nameIn = (row: ImportRow, field: 'category' | 'supplier') =>
    cleanName(sheet[row.line - 1]?.[columns[field] ?? -1] ?? '').replace(/\s+/g, ' ') || undefined
  const found = withLinks(plan.columns, (field) => columns[field] !== undefined)
  return bulkPlan(target, plan, found, (row) =>
    withoutAbsent({
      ...renumbered(row, shift),
      category: nameIn(row, 'category'),
      supplier: nameIn(row, 'supplier'),
    }),
  )
}

function planLines(
  lines: readonly TypedLine[],
  { catalog }: ImportContext['ledger'],
  decimals: number,
): BulkImportPlan {
  // Amounts are thousandths, so three decimals write them in full: 3_250 becomes "3.250". An
  // absent amount is an empty cell, not a zero.
  const money = (amount: MoneyAmount | undefined) => (amount === undefined ? '' : toDecimalString(amount, 3))
  const texts: readonly (readonly [label: string, textOf: (line: TypedLine) => string])[] = [
    [COLUMN_LABEL.name, ({ name }) => name],
    [COLUMN_LABEL.unit, ({ unit }) => unit ?? ''],
    [COLUMN_LABEL.costPrice, ({ cost }) => money(cost)],
    [COLUMN_LABEL.salePrice, ({ price }) => money(price)],
    [COLUMN_LABEL.stock, ({ qty }) => String(qty ?? '')],
    [COLUMN_LABEL.barcode, ({ barcode }) => barcode ?? ''],
  ]
  // The names stay even if all are empty, since the planner makes no rows without that column.
  // Another column is kept only when some line fills it, so the plan names just what was stated. A
  // quantity of 0 is the text "0" and counts as filled.
  const filled = texts.filter(([, textOf], at) => at === 0 || lines.some((line) => textOf(line) !== ''))
  const sheet = [
    filled.map(([label]) => label),
    ...lines.map((line) => filled.map(([, textOf]) => textOf(line))),
  ]
  const plan = planProductImport(sheet, catalog, decimals)
  const found = withLinks(plan.columns, (field) => lines.some((line) => line[field]))
  return bulkPlan('products', plan, found, (row) => {
    const { cost, price, qty, category, supplier } = lines[row.line - 2] ?? { name: '' }
    // Figures that the line did not state are taken out again, whatever the planner has put there.
    // The category returns as it was typed, in place of the cleaned label.
    return withoutAbsent({
      ...renumbered(row, -1),
      costPrice: cost === undefined ? undefined : row.costPrice,
      salePrice: price === undefined ? undefined : row.salePrice,
      stock: qty === undefined ? undefined : row.stock,
      category: category || undefined,
      supplier: supplier || undefined,
    })
  })
}

function withLinks(
  columns: readonly string[],
  isThere: (field: 'category' | 'supplier') => boolean,
): readonly string[] {
  // The planner may have listed the category already, and it must not appear twice. The supplier
  // is no field of the planner, so it can only come from here.
  const links = (['category', 'supplier'] as const).filter(
    (field) => isThere(field) && !columns.includes(field),
  )
  return [...columns, ...links]
}

/** The texts that name an earlier line follow the numbers. */
function renumbered<Row extends ImportRow>(row: Row, shift: number): Row {
  // With a shift of 2, a text ending in «السطر 3» ends in «السطر 5». Only a number at the very
  // end, right after that word, is moved, so prices in a text stay as they are. A new text that
  // names a line must end with its number.
  const issues = row.issues?.map((issue) => ({
    ...issue,
    text: issue.text.replace(/(?<=السطر )\d+$/, (line) => String(Number(line) + shift)),
  }))
  return withoutAbsent({ ...row, line: row.line + shift, issues })
}

function bulkPlan<Row extends ProductImportRow | CustomerImportRow>(
  target: ImportTarget,
  { recognised, rows, added, updated, skipped }: ImportPlan<Row>,
  columns: readonly string[],
  rowOf: (row: ImportRow<Row>) => BulkImportRow,
): BulkImportPlan {
  // The counts are taken over from the planner, so `rowOf` may change fields and lines but not the
  // outcome.
  return { target, recognised, columns, rows: rows.map(rowOf), added, updated, skipped }
}

type Link = { readonly name: string; readonly id?: RecordId }

/** The categories and suppliers that the rows name, each with its id where the books have it. */
export function linksOf(
  rows: readonly BulkImportRow[],
  { ledger }: Pick<ImportContext, 'ledger'>,
): { readonly categories: readonly Link[]; readonly suppliers: readonly Link[] } {
  // A category or supplier named only in skipped rows is not needed and must not be offered.
  const written = rows.filter(({ outcome }) => outcome !== 'skip')
  // Spellings with the same normalised key count once, under the first one met. Names that
  // normalise to nothing are dropped.
  const namesOf = (field: 'category' | 'supplier') => {
    const names = new Map<string, string>()
    for (const row of written) {
      const name = field in row ? (row as Partial<Record<typeof field, string>>)[field] : undefined
      const key = normalizeArabic(name ?? '')
      if (name && key && !names.has(key)) names.set(key, name)
    }
    return [...names]
  }
  const categoryIds = new Map<string, RecordId>()
  for (const { id, kind, name } of ledger.categories ?? NO_ROWS) {
    const key = normalizeArabic(name)
    // Categories of another kind may have the same name and must not lend their id. Among equal
    // names the first keeps its place.
    if (kind === 'product' && !categoryIds.has(key)) categoryIds.set(key, id)
  }
  return {
    categories: namesOf('category').map(([key, name]) => withoutAbsent({ name, id: categoryIds.get(key) })),
    suppliers: namesOf('supplier').map(([, name]) => {
      // Only a definite match gives an id. With any other status the name stands alone.
      const found = resolvePerson(ledger, 'supplier', { name })
      return withoutAbsent({ name, id: found.status === 'found' ? found.item.id : undefined })
    }),
  }
}

export type PreviewRow = Pick<ImportRow, 'line' | 'outcome' | 'reason' | 'name'> & {
  readonly unit?: string
  readonly cost?: MoneyAmount
  readonly price?: MoneyAmount
  readonly qty?: number
  readonly phone?: string
  readonly opening?: MoneyAmount
}

export function previewOf({ target, rows }: BulkImportPlan, limit = PREVIEW_ROWS): PreviewRow[] {
  return rows.slice(0, limit).map((row) => {
    const { line, outcome, reason, name } = row
    const { unit, costPrice, salePrice, stock } = row as ProductImportRow
    const { phone, opening } = row as CustomerImportRow
    // The target decides which figures are shown. Those that a row lacks are undefined and fall
    // away, so the casts above do no harm.
    const figures =
      target === 'products' ? { unit, cost: costPrice, price: salePrice, qty: stock } : { phone, opening }
    return withoutAbsent({ line, outcome, reason, name, ...figures })
  })
}

/**
 * Counts the whole plan, skipped rows included, however few of them the preview shows.
 */
export function countsOf({ added, updated, skipped, rows }: BulkImportPlan) {
  return { added, updated, skipped, rows: rows.length }
}
