/** The next statement of a client fund, before it is issued: what it bills, on which lines, and who pays it. */

import type { Project } from '@/core/projects/project'
import type { InvoiceLine } from '@/core/sales/invoice'
import { type MoneyAmount, roundShare } from '@/core/values/money'
import { clamp, isFiniteNumber } from '@/core/values/numbers'
import { type FundCostLine, groupsByKind, sumOfLines } from './fundCostLines'
import type { FundFigures } from './fundFigures'
import { type FundTerms, feeLabelOf, feeLineName, marginLabel, NO_AGREED_PRICE, pctOn } from './fundTerms'

type DraftAmounts = {
  readonly number: number
  readonly lines: readonly FundCostLine[]
  /** Below zero where corrections outweigh the new costs. */
  readonly spend: MoneyAmount
  readonly pctFee: MoneyAmount
  /** The part of the fixed fee billed now, and what was left of that fee before. */
  readonly feePart: MoneyAmount
  readonly feeLeft: MoneyAmount
  readonly margin: MoneyAmount
}

export type FundStatementDraft = DraftAmounts & {
  /** `pctFee` and `feePart` together. */
  readonly fee: MoneyAmount
  readonly feeLabel: string
  readonly total: MoneyAmount
  /** The lines of its invoice. */
  readonly items: readonly InvoiceLine[]
  /** How much of the total the client's money pays, and what he then owes on it. */
  readonly fromCredit: MoneyAmount
  readonly owes: MoneyAmount
  readonly leftAfter: MoneyAmount
  /** Why it cannot be issued. */
  readonly problem: string | null
}

export type DraftOptions = {
  /** The client's credit over all his projects. */
  readonly spendable: MoneyAmount
  readonly final?: boolean
  /** Typed in place of the proposed part of the fixed fee. */
  readonly feePart?: MoneyAmount
}

type FeeFigures = Pick<FundFigures, 'terms' | 'feeFixedBilled'>

const feeLeftOf = ({ terms, feeFixedBilled }: FeeFigures) => Math.max(0, terms.fee - feeFixedBilled)

/** Spreads the fixed fee over the statements by what each bills of the contract's value. */
export function defaultFeePart(
  figures: FeeFigures,
  spend: MoneyAmount,
  contractValue: MoneyAmount | undefined = 0,
  final = false,
  decimals = 3,
): MoneyAmount {
  const { fee, feeWhen } = figures.terms
  if (final) return feeLeftOf(figures)
  if (feeWhen === 'end' || spend <= 0 || contractValue <= 0) return 0
  return Math.min(feeLeftOf(figures), roundShare((fee * spend) / contractValue, decimals))
}

/** The client never pays past an agreed price; what stays under it is the contractor's, at the very end. */
function marginOf(
  { terms, spentBilled, earnedBilled }: FundFigures,
  spend: MoneyAmount,
  final = false,
): MoneyAmount {
  if (terms.price <= 0) return 0
  const unspent = terms.price - spentBilled - earnedBilled - spend
  return final ? unspent : Math.min(0, unspent)
}

function invoiceLinesOf(amounts: DraftAmounts, terms: FundTerms): InvoiceLine[] {
  const { number, lines, pctFee, feePart, feeLeft, margin } = amounts
  const costs = groupsByKind(lines).map(({ label, total }) => ({
    name: `${label} حسب الكشف رقم ${number}`,
    unitPrice: total,
  }))
  return [
    ...costs,
    { name: feeLineName(terms), unitPrice: pctFee },
    { name: feePart < feeLeft ? 'أتعاب ثابتة (جزء)' : 'أتعاب ثابتة (الباقي منها)', unitPrice: feePart },
    { name: marginLabel(margin), unitPrice: margin },
  ]
    .filter(({ unitPrice }) => unitPrice !== 0)
    .map((line) => ({ ...line, qty: 1, costAtSale: 0 }))
}

function draftProblem(terms: FundTerms, total: MoneyAmount): string | null {
  if (terms.earn === 'price' && terms.price <= 0) return NO_AGREED_PRICE
  if (total >= 0) return null
  return 'التصحيحات أكبر من المصروفات الجديدة: انتظر مصروفات أخرى، أو احذف فاتورة الكشف السابق وأصدره من جديد.'
}

export function statementDraft(
  project: Pick<Project, 'contractValue'>,
  figures: FundFigures,
  { spendable, final, feePart: typedPart }: DraftOptions,
  decimals = 3,
): FundStatementDraft {
  const { terms, pending } = figures
  const spend = sumOfLines(pending)
  const pctFee = pctOn(spend, terms.feePct, decimals)
  const feeLeft = feeLeftOf(figures)
  const feePart =
    isFiniteNumber(typedPart) && typedPart >= 0
      ? Math.min(typedPart, feeLeft)
      : defaultFeePart(figures, spend, project.contractValue, final, decimals)
  const margin = marginOf(figures, spend, final)
  const amounts = { number: figures.nextNumber, lines: pending, spend, pctFee, feePart, feeLeft, margin }

  const total = spend + pctFee + feePart + margin
  const stillHeld = figures.received - figures.returned - figures.settled
  const fromCredit = clamp(Math.min(stillHeld, spendable), 0, Math.max(0, total))
  return {
    ...amounts,
    fee: pctFee + feePart,
    feeLabel: feeLabelOf(terms, pctFee, feePart),
    total,
    items: invoiceLinesOf(amounts, terms),
    fromCredit,
    owes: Math.max(0, total - fromCredit),
    leftAfter: figures.left + figures.unbilled + figures.feeUnbilled - total,
    problem: draftProblem(terms, total),
  }
}
