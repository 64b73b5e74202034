/** The lines of an expense: what each comes to, how they are cleaned, and the note that sums them up. */
import { NO_ROWS, type Rows } from '@/core/records/lists'
import { cleanText, withoutAbsent } from '@/core/records/record'
import { counted, NOUNS } from '@/core/values/counted'
import type { MoneyAmount } from '@/core/values/money'
import { isFiniteNumber, roundHalfUp, sumOf } from '@/core/values/numbers'

export type ExpenseLine = {
  readonly name: string
  readonly amount: MoneyAmount
  readonly qty?: number
  readonly unitPrice?: MoneyAmount
}

/** A line as a form holds it, with any field still empty. */
export type TypedExpenseLine = Partial<ExpenseLine>

/** Quantity times price where both are given, else the line's own amount. */
export function lineAmount({ qty, unitPrice, amount }: TypedExpenseLine): MoneyAmount {
  if (isFiniteNumber(qty) && isFiniteNumber(unitPrice)) return roundHalfUp(qty * unitPrice)
  return isFiniteNumber(amount) ? roundHalfUp(amount) : 0
}

/** Drops the blank lines; nothing where none is left. */
export function cleanLines(lines: Rows<TypedExpenseLine>): ExpenseLine[] | undefined {
  const kept = lines?.filter((line) => cleanText(line.name) || lineAmount(line) !== 0).map(cleanLine)
  return kept?.length ? kept : undefined
}

function cleanLine(line: TypedExpenseLine): ExpenseLine {
  return withoutAbsent({
    name: cleanText(line.name) ?? 'بند',
    amount: lineAmount(line),
    qty: isFiniteNumber(line.qty) ? line.qty : undefined,
    unitPrice: isFiniteNumber(line.unitPrice) ? line.unitPrice : undefined,
  })
}

export function linesTotal(lines: Rows<TypedExpenseLine>): MoneyAmount {
  return sumOf(lines, lineAmount)
}

/** "سكر وشاي" for two lines, "سكر و4 أصناف أخرى" for five. */
export function linesNote(lines: Rows<TypedExpenseLine>): string {
  const names = (lines ?? NO_ROWS).flatMap((line) => cleanText(line.name) ?? [])
  if (names.length <= 2) return names.join(' و')
  const others = names.length - 1
  return `${names[0]} و${counted(others, NOUNS.product)} ${wordForOthers(others)}`
}

function wordForOthers(count: number): string {
  if (count === 2) return 'آخرين'
  return count <= 10 ? 'أخرى' : 'آخر'
}
