/**
 * The books as a workbook that its owner takes with him: a sheet for each list that he may see. Its figures come
 * from the same tables as the reports, so a file and a report never differ.
 */
import { byId } from '@/core/records/lists'
import { reportFileName } from '@/core/reports/reportView'
import type { CapabilitySet } from '@/core/team/capabilities'
import { compareNames, compareText } from '@/core/values/arabicText'
import { SCALE } from '@/core/values/money'
import { type DayWindow, isInWindow } from '@/core/values/periods'
import type { ReportContext } from '@/features/reports/kit'
import {
  type DatasetField,
  type DatasetRow,
  fieldAllowed,
  optionsOf,
  type RowContext,
} from '@/features/reports/views/dataset'
import { DATASETS } from '@/features/reports/views/datasets'
import { rowContextOf } from '@/features/reports/views/runView'
import { moneyFormat, sheetsToXlsx, type WorkbookCell, type WorkbookSheet } from '@/platform/workbook'

/**
 * One column of a sheet: its heading, an optional number format and the way to read its cell from
 * a row.
 */
type Column = {
  readonly label: string
  readonly format?: string
  readonly cell: (row: DatasetRow) => WorkbookCell
}

/**
 * Gets the key that a row carries for its name, not the name as it is written.
 */
type ListedFields = (key: string, context: RowContext) => WorkbookCell

/** What a list of people or goods is looked up by, and no report sums up. It stands behind the name. */
type Detail = { readonly label: string; readonly of: ListedFields }

export type ExportSheetId = 'customers' | 'suppliers' | 'products' | 'invoices' | 'payments' | 'expenses'

type ExportSheet = {
  readonly id: ExportSheetId
  /** Its rows are dated, and follow the window that is asked for. */
  readonly periodic: boolean
  readonly details?: readonly Detail[]
}

const PHONE = 'الهاتف'

/**
 * The order here is the order of the sheets in the file, whatever order they are asked for in.
 * Details are looked up by key in the ledger or the names, because the fields of the dataset do
 * not supply them to this file.
 */
export const EXPORT_SHEETS: readonly ExportSheet[] = [
  {
    id: 'customers',
    periodic: false,
    details: [{ label: PHONE, of: (id, { ledger }) => byId(ledger.customers).get(id)?.phone }],
  },
  {
    id: 'suppliers',
    periodic: false,
    details: [{ label: PHONE, of: (id, { ledger }) => byId(ledger.suppliers).get(id)?.phone }],
  },
  {
    id: 'products',
    periodic: false,
    details: [{ label: 'الباركود', of: (id, { names }) => names.product(id)?.barcode }],
  },
  { id: 'invoices', periodic: true },
  { id: 'payments', periodic: true },
  { id: 'expenses', periodic: true },
]

/**
 * The ids are plain strings on purpose of the type: one that names no sheet matches nothing in
 * takeSheets and drops out without an error.
 */
export type ExportRequest = DayWindow & { readonly sheets: readonly string[] }

export type BuiltExport = {
  readonly title: string
  readonly fileName: string
  readonly counts: readonly { readonly id: ExportSheetId; readonly label: string; readonly rows: number }[]
}

type Refused = { readonly error: string }

const STILL_LOADING = 'لم تكتمل قراءة الدفاتر بعد. حاول بعد لحظة.'
const NOTHING_OPEN = 'لا يوجد ما يمكنك تصديره. اطلب الصلاحية من صاحب المحل.'

const WIDEST = 40

/**
 * Narrows a string from outside to a known sheet id. It says nothing about whether the member may
 * see that sheet.
 */
export function isExportSheet(id: string): id is ExportSheetId {
  return EXPORT_SHEETS.some((sheet) => sheet.id === id)
}

export function exportSheetsFor(can: CapabilitySet): ExportSheet[] {
  // A sheet whose dataset is not found has no gate to pass and is left out as well.
  return EXPORT_SHEETS.filter(({ id }) => DATASETS.get(id)?.gate(can))
}

export function canExport(can: CapabilitySet): boolean {
  return exportSheetsFor(can).length > 0
}

/** What the file will hold, without making it. */
export function buildExport(request: ExportRequest, context: ReportContext): BuiltExport | Refused {
  // The same step that exportFile starts with, so the name and the counts told beforehand match
  // the file, given the same request and books.
  const taken = takeSheets(request, context)
  return 'error' in taken ? taken : taken.built
}

export async function exportFile(
  request: ExportRequest,
  context: ReportContext,
): Promise<{ readonly built: BuiltExport; readonly bytes: Uint8Array<ArrayBuffer> } | Refused> {
  const taken = takeSheets(request, context)
  return 'error' in taken ? taken : { built: taken.built, bytes: await sheetsToXlsx(taken.sheets) }
}

/** Sheets that the member may not see are left out, and with them the columns that tell what goods cost. */
function takeSheets(
  { sheets: asked, from, to = '' }: ExportRequest,
  given: ReportContext,
): { readonly sheets: readonly WorkbookSheet[]; readonly built: BuiltExport } | Refused {
  // Comes before all else, since lists read from half-loaded books would look complete.
  if (!given.ledger.settings || !given.ledger.isComplete) return { error: STILL_LOADING }
  // Filters the open sheets by the request and not the other way round, so an id given twice still
  // makes one sheet.
  const wanted = exportSheetsFor(given.can).filter(({ id }) => asked.includes(id))
  if (wanted.length === 0) return { error: NOTHING_OPEN }

  const context = rowContextOf(given)
  // Without a last day the window ends today. `from` may stay undefined, which leaves the start
  // open.
  const window = { from, to: to || given.today }
  const taken = wanted.flatMap((sheet) => sheetOf(sheet, context, window) ?? [])
  const labels = taken.map(({ sheet }) => sheet.name)
  // One or two sheets lend the file their own names. From three on the name would grow too long,
  // so the merchant's name stands in, or a general word if that is blank.
  const title = labels.length > 2 ? context.settings.merchantName.trim() || 'الدفاتر' : labels.join(' و')
  const isDated = wanted.some(({ periodic }) => periodic)
  // The first day is named only if a dated list is in the file. Customers alone asked from
  // 2024-05-01 carry just the last day, as their rows follow no window.
  const period = isDated && from ? `${from} ${window.to}` : window.to
  // Each count is one less than the rows of its sheet, because the first row holds the headings.
  return {
    sheets: taken.map(({ sheet }) => sheet),
    built: {
      title,
      fileName: reportFileName({ title, period }, 'xlsx'),
      counts: taken.map(({ id, sheet }) => ({ id, label: sheet.name, rows: sheet.rows.length - 1 })),
    },
  }
}

function sheetOf({ id, details = [] }: ExportSheet, context: RowContext, window: DayWindow) {
  const table = DATASETS.get(id)
  if (!table) return undefined
  // Fields that the member may not see fall out before anything is read: neither the columns nor
  // the set of fields asked of the dataset contains them.
  const fields = table.fields.filter((field) => fieldAllowed(field, context.can))
  // The first field still allowed leads the sheet, and the details are put right behind it. With
  // no field allowed there is no sheet.
  const [name, ...others] = fields.map((field) => columnOf(field, context))
  if (!name) return undefined
  const looked = details.map(({ label, of }) => ({
    label,
    // A row without a key for its name gets an empty cell instead of a lookup.
    cell: ({ k }: DatasetRow) => (k.name ? of(k.name, context) : undefined),
  }))
  const columns: readonly Column[] = [name, ...looked, ...others]

  const { date } = table
  // Undated lists keep all their rows and go by name. Dated ones are cut to the window and go by
  // day, then by `at` within the day. The sort works in place, but on the new array that filter
  // made, so the dataset's own rows keep their order.
  const rows = table
    .rows(context, new Set(fields.map((field) => field.id)))
    .filter((row) => !date || isInWindow(textOf(row, date), window))
    .sort((a, b) =>
      date
        ? compareText(textOf(a, date), textOf(b, date)) || compareText(a.at, b.at)
        : compareNames(textOf(a, 'name'), textOf(b, 'name')),
    )
  const header = columns.map(({ label }) => label)
  // Worked out once and used twice, for the rows and for measuring the widths. Each row follows
  // the order of the headings.
  const cells = rows.map((row) => columns.map(({ cell }) => cell(row)))
  const sheet: WorkbookSheet = {
    name: table.label,
    rows: [header, ...cells],
    widths: header.map((label, at) => widthOf([label, ...cells.map((row) => row[at])])),
    formats: columns.map(({ format }) => format),
  }
  return { id, sheet }
}

/**
 * A missing value becomes an empty string, so filtering and sorting have text to compare.
 */
const textOf = ({ v }: DatasetRow, field: string) => String(v[field] ?? '')

function columnOf(field: DatasetField, { settings, decimals }: RowContext): Column {
  const { id, label, type } = field
  // For a field with set options, the words by which its stored values are shown.
  const words = optionsOf(field, settings)
  if (type === 'money') {
    return {
      label,
      format: moneyFormat(decimals),
      // Money is held multiplied by SCALE and is divided here, so the sheet gets a real number
      // that can be summed; the decimals come from the format alone. A value that is no number
      // leaves the cell empty.
      cell: ({ v }) => (typeof v[id] === 'number' ? v[id] / SCALE : undefined),
    }
  }
  // A stored value without a word of its own is written as it stands.
  return { label, cell: ({ v }) => (words ? (words[String(v[id])] ?? v[id]) : v[id]) }
}

/**
 * The longest text in the column plus two, but never above WIDEST: 12 characters give 14, and 60
 * give 40. Amounts are measured as bare numbers, before their format is applied.
 */
function widthOf(cells: readonly WorkbookCell[]): number {
  let widest = 0
  for (const cell of cells) widest = Math.max(widest, String(cell ?? '').length)
  return Math.min(widest + 2, WIDEST)
}
