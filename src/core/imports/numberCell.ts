/**
 * Figures as people type them into sheets: in Eastern digits, grouped, in brackets, beside the name of the currency or
 * the word that says who owes whom. And what is said of a row in which one can't be read.
 */

import { cleanName } from '@/core/records/record'
import { unsignedZero } from '@/core/values/numbers'
import { toLatinDigits, withDecimalPoint } from '@/core/values/typedNumbers'

/** Who owes: the party, or the business. */
export type DirectionWord = 'owes' | 'credit'

/** An empty cell is a record without any of these. */
export type NumberCell = {
  readonly value?: number
  readonly word?: DirectionWord
  readonly eastern?: true
  /** It holds something that is no figure. */
  readonly bad?: true
}

/** A problem is a value that could not be read or can't be right; a note only tells. */
export type ImportIssue = { readonly level: 'problem' | 'note'; readonly text: string }

/** The range of a character class: Arabic-Indic and Persian digits. */
export const EASTERN_DIGITS = '\u0660-\u0669\u06F0-\u06F9'
export const EASTERN_NOTE = 'أرقام عربية حُوّلت إلى 0-9'

/** A longer text is cut where an issue quotes it. */
const QUOTED = 24

const EASTERN = new RegExp(`[${EASTERN_DIGITS}]`)
const CURRENCY = /دينار(\s*ليبي)?|د\s*\.\s*ل(\s*\.)?|ل\s*\.\s*د(\s*\.)?|دل|lyd|(?<![a-z])ld(?![a-z])/g
const BETWEEN_WORDS = /[\s\d.,،٫٬()+\-−‐]+/
const NOT_OF_THE_FIGURE = /[^\d.,،٫٬()\-−‐]/g
const PLAIN_FIGURE = /^(\d+(\.\d+)?|\.\d+)$/

export const DIRECTIONS: ReadonlyMap<string, DirectionWord> = new Map([
  ['عليه', 'owes'],
  ['عليها', 'owes'],
  ['مدين', 'owes'],
  ['dr', 'owes'],
  ['debit', 'owes'],
  ['له', 'credit'],
  ['لها', 'credit'],
  ['دائن', 'credit'],
  ['cr', 'credit'],
  ['credit', 'credit'],
])

/** As a spreadsheet writes a long number that it took for an amount: of a phone or a barcode, the last digits are gone. */
export const isCutNumber = (text: string) => /^\d([.,]\d+)?e\+?\d+$/i.test(text)

/** The figure keeps its sign and is not yet money. */
export function readNumberCell(cell: string): NumberCell {
  // Nearly all cells of a long sheet, and the rest takes many times as long.
  if (!cell) return {}
  const plain = plainFigure(cell)
  if (plain !== undefined) return { value: plain }

  const text = toLatinDigits(cleanName(cell)).toLowerCase().replace(CURRENCY, ' ')
  const eastern = EASTERN.test(cell) ? { eastern: true as const } : {}

  const words = text.split(BETWEEN_WORDS).filter(Boolean)
  const directions = words.map((word) => DIRECTIONS.get(word))
  const word = directions.findLast(Boolean)
  const said = word ? { ...eastern, word } : eastern
  if (directions.includes(undefined)) return { ...said, bad: true }

  const figure = text.replace(NOT_OF_THE_FIGURE, '')
  if (!figure) return word ? { ...said, bad: true } : {}
  const value = signedFigure(figure)
  return value === undefined ? { ...said, bad: true } : { ...said, value }
}

/** Brackets and a minus on either side each turn the sign. */
function signedFigure(figure: string): number | undefined {
  const inBrackets = /^\((.*)\)$/.exec(figure)?.[1]
  const unsigned = (inBrackets ?? figure).replace(/^[-−‐]|[-−‐]$/, '')
  const isTurned = unsigned.length !== (inBrackets ?? figure).length
  const value = plainFigure(withDecimalPoint(unsigned))
  if (value === undefined) return undefined
  return unsignedZero((inBrackets !== undefined) === isTurned ? value : -value)
}

function plainFigure(text: string): number | undefined {
  const value = PLAIN_FIGURE.test(text) ? Number(text) : Number.NaN
  return Number.isFinite(value) ? value : undefined
}

export function problem(text: string): ImportIssue {
  return { level: 'problem', text }
}

export function note(text: string): ImportIssue {
  return { level: 'note', text }
}

/** A cell as an issue quotes it. */
export function quoted(cell: string): string {
  return `«${cell.trim().slice(0, QUOTED)}»`
}

export function badFigure(label: string, cell: string): ImportIssue {
  return problem(`${label} غير مفهوم (${quoted(cell)})، تُرك كما هو`)
}

export function rowHasEasternDigits(cells: readonly string[]): boolean {
  return cells.some((cell) => EASTERN.test(cell))
}

/** Problems first, and each text once. Absent when there are none. */
export function tidyIssues(issues: readonly ImportIssue[]): readonly ImportIssue[] | undefined {
  if (issues.length === 0) return undefined
  const once = new Map<string, ImportIssue>()
  for (const level of ['problem', 'note']) {
    for (const issue of issues)
      if (issue.level === level && !once.has(issue.text)) once.set(issue.text, issue)
  }
  return [...once.values()]
}
