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

/** The rows with points before all decimals. Those of a workbook come by the format of each cell, and tell nothing of each other. */
export function withDecimalPoints(rows: Rows, mapping: ColumnMapping, delimiter: string | undefined): Rows {
  if (delimiter === undefined) return rows
  const isFigure = (_: string, column: number) => FIGURES.has(mapping.get(column))
  const figures = rows.flatMap((row) => row.filter(isFigure))
  const someAre = (written: RegExp) => figures.some((figure) => written.test(figure))
  const isTold = (delimiter === ';' && !someAre(POINTED)) || figures.some(hasDecimalComma)
  if (!isTold || someAre(GROUPED)) return rows
  const pointed = (cell: string) =>
    cell.replace(UP_TO_COMMA, (_, whole: string) => `${whole.replaceAll('.', '')}.`)
  return rows.map((row) => row.map((cell, column) => (isFigure(cell, column) ? pointed(cell) : cell)))
}

const hasDecimalComma = (figure: string) =>
  UP_TO_COMMA.test(figure) && !DOUBTFUL.test(figure) && !readNumberCell(figure).bad
