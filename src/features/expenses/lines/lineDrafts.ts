/** The lines of an expense while they are typed, and how they become stored lines and back. */
import { cleanLines, type ExpenseLine, linesTotal, type TypedExpenseLine } from '@/core/expenses/expenseLines'
import type { Rows } from '@/core/records/lists'
import { newId } from '@/core/records/record'
import { formatMoney, type MoneyAmount, parseMoney, toDecimalString } from '@/core/values/money'
import { toLatinDigits } from '@/core/values/typedNumbers'

/** Texts exactly as typed. */
export type LineDraft = {
  /** Tells the drafts apart, and is never stored. */
  readonly key: string
  readonly name: string
  readonly qty: string
  readonly price: string
  /** Counts whenever the line lacks a usable quantity or a price. */
  readonly amount: string
}

export function blankLine(): LineDraft {
  return { key: newId(), name: '', qty: '', price: '', amount: '' }
}

/** Its amount is then worked out, and no longer typed. */
export function isPriced({ qty, price }: LineDraft): boolean {
  return qty.trim() !== '' || price.trim() !== ''
}

/** A quantity has no groups of digits: here the comma is a point. */
function typedQty(text: string): number | undefined {
  const qty = Number(toLatinDigits(text.trim()).replace(/[,٫]/, '.'))
  return Number.isFinite(qty) && qty > 0 ? qty : undefined
}

const typedMoney = (text: string, decimals: number) => (text.trim() ? parseMoney(text, decimals) : undefined)

export function draftLine(draft: LineDraft, decimals: number): TypedExpenseLine {
  const qty = typedQty(draft.qty)
  const unitPrice = typedMoney(draft.price, decimals)
  return {
    name: draft.name,
    amount: typedMoney(draft.amount, decimals) ?? 0,
    ...(qty !== undefined && { qty }),
    ...(unitPrice !== undefined && { unitPrice }),
  }
}

/** Nothing when no line is left. */
export function draftsToLines(drafts: readonly LineDraft[], decimals: number): ExpenseLine[] | undefined {
  return cleanLines(drafts.map((draft) => draftLine(draft, decimals)))
}

export function draftsTotal(drafts: readonly LineDraft[], decimals: number): MoneyAmount {
  return linesTotal(draftsToLines(drafts, decimals))
}

/** There is always a line to type into. */
export function linesToDrafts(lines: Rows<ExpenseLine>, decimals: number): readonly LineDraft[] {
  if (!lines?.length) return [blankLine()]
  return lines.map(({ name, qty, unitPrice, amount }) => ({
    ...blankLine(),
    name,
    qty: qty === undefined ? '' : String(qty),
    price: unitPrice === undefined ? '' : toDecimalString(unitPrice, decimals),
    amount: qty === undefined || unitPrice === undefined ? toDecimalString(amount, decimals) : '',
  }))
}

/** What the editor shows when the user turns from a plain amount to lines: those he had, if they still come to it. */
export function reopenDrafts(
  drafts: readonly LineDraft[],
  amountText: string,
  decimals: number,
): readonly LineDraft[] {
  const amount = parseMoney(amountText, decimals)
  const lines = draftsToLines(drafts, decimals)
  if (lines && linesTotal(lines) === amount) return drafts
  return [{ ...blankLine(), amount: amount > 0 ? amountText : '' }]
}

/** What a line comes to, as its read-only amount shows it. */
export function writtenAmount(draft: LineDraft, decimals: number): string {
  return formatMoney(linesTotal([draftLine(draft, decimals)]), decimals)
}
