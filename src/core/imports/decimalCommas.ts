/**
 * What the commas in the figures of a sheet mean. Programs set to Arabic (Libya) write them before decimals. "85,500" alone
 * may be either: another figure tells, or the semicolons that such programs write between columns.
 */
import type { ColumnMapping } from './kinds'
import { readNumberCell } from './numberCell'

/** The fields that hold amounts and quantities. Names, codes and phone numbers have commas of their own. */
// biome-ignore format: by list
const FIGURES: ReadonlySet<string | undefined> = new Set([
  'salePrice', 'costPrice', 'wholesalePrice', 'stock', 'lowStockAt',
  'owes', 'credit', 'opening',
  'qty', 'price', 'cost', 'discount', 'tax', 'paid',
])

const UP_TO_COMMA = /([\p{Nd}.]+)[,،](?=\p{Nd})/u
/** "85,500", but not "0,750", "1250,500" or "1.250,500". */
const DOUBTFUL = /(?<!\p{Nd}[\s.]?)(?![0٠۰])\p{Nd}{1,3}[,،]\p{Nd}{3}(?!\p{Nd})/u
/** "1,250,500" and "1,250.5". */
const GROUPED = /[,،]\p{Nd}{3}[,،.]\p{Nd}/u
const POINTED = /\p{Nd}\.\p{Nd}/u

type Rows = readonly (readonly string[])[]

/**
 * The rows with points before all decimals. One program wrote all figures of a text file, and its delimiter tells of it; the columns of
 * a workbook may come from anywhere, and each tells of itself alone where they differ.
 */
export function withDecimalPoints(rows: Rows, mapping: ColumnMapping, delimiter?: string): Rows {
  const columns = [...mapping.keys()].filter((column) => FIGURES.has(mapping.get(column)))
  const figuresIn = (of: readonly number[]) => rows.flatMap((row) => of.map((column) => row[column] ?? ''))
  const isPlain = (figure: string) => !POINTED.test(figure) && !GROUPED.test(figure)
  const differ = delimiter === undefined && !figuresIn(columns).every(isPlain)
  const alike = differ ? columns.map((column) => [column]) : [columns]
  const pointed = new Set(alike.filter((of) => tellsOfCommas(figuresIn(of), delimiter)).flat())
  if (pointed.size === 0) return rows
  return rows.map((row) => row.map((cell, column) => (pointed.has(column) ? withPoint(cell) : cell)))
}

function tellsOfCommas(figures: readonly string[], delimiter: string | undefined): boolean {
  const someAre = (written: RegExp) => figures.some((figure) => written.test(figure))
  const isTold = (delimiter === ';' && !someAre(POINTED)) || figures.some(hasDecimalComma)
  return isTold && !someAre(GROUPED)
}

const withPoint = (cell: string) =>
  cell.replace(UP_TO_COMMA, (_, whole: string) => `${whole.replaceAll('.', '')}.`)

const hasDecimalComma = (figure: string) =>
  UP_TO_COMMA.test(figure) && !DOUBTFUL.test(figure) && !readNumberCell(figure).bad
