/** A fund statement line by line: what each kind of cost came to, the costs under it, and the sums. */
import type { FundKindGroup } from '@/core/projects/fund/fundCostLines'
import type { FundStatementDraft } from '@/core/projects/fund/fundDraft'
import { fundSheetView } from '@/core/projects/fund/fundSheet'
import type { FundStatement } from '@/core/projects/fund/fundStatement'
import { type FundTerms, feeLineName, marginLabel } from '@/core/projects/fund/fundTerms'
import { formatDayShort } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { fundReading } from '@/features/projects/fund/fundReading'

export type StatementLine = {
  readonly key: string
  readonly label: string
  readonly amount: MoneyAmount
  /** A single cost, a kind of cost or another part of the whole, or a sum. */
  readonly weight: 'cost' | 'part' | 'sum'
  readonly tone?: 'in' | 'out'
}

/** What is taken off is marked. */
function part(key: string, label: string, amount: MoneyAmount, tone?: StatementLine['tone']): StatementLine {
  return { key, label, amount, weight: 'part', tone: amount < 0 ? 'out' : tone }
}

const sum = (key: string, label: string, amount: MoneyAmount): StatementLine => ({
  key,
  label,
  amount,
  weight: 'sum',
})

export function kindLine({ kind, label, total }: FundKindGroup): StatementLine {
  return part(kind, label, total)
}

export function costLines({ lines }: FundKindGroup): StatementLine[] {
  return lines.map(({ key, date, label, amount }) => ({
    ...part(key, `${formatDayShort(date)} · ${label}`, amount),
    weight: 'cost',
  }))
}

const marginLine = (margin: MoneyAmount) => part('margin', marginLabel(margin), margin)

const isNotZero = ({ amount }: StatementLine) => amount !== 0

export function statementLines(statement: FundStatement): StatementLine[] {
  const { groups, fee, margin, total, before, toDate } = fundSheetView(statement)
  const isRunning = statement.number === 0
  return [
    ...groups.flatMap((group) => [kindLine(group), ...costLines(group)]),
    ...[part('fee', statement.feeLabel ?? 'الأتعاب', fee), marginLine(margin)].filter(isNotZero),
    sum('total', isRunning ? 'المصروفات والأتعاب حتى تاريخه' : 'مجموع الكشف', total),
    ...[part('before', 'الكشوف السابقة', before)].filter(isNotZero),
    sum('toDate', 'المصروف حتى الآن', toDate),
  ]
}

/** What the next statement would bill beside the costs, and who would pay it. `client` has his article. */
export function draftSums(draft: FundStatementDraft, terms: FundTerms, client: string): StatementLine[] {
  const { pctFee, feePart, margin, total, fromCredit, owes, leftAfter } = draft
  const after = fundReading(leftAfter, { label: 'الباقي من العهدة بعد الكشف' })
  return [
    ...[
      part('pctFee', feeLineName(terms), pctFee),
      part('feePart', 'أتعاب ثابتة', feePart),
      marginLine(margin),
    ].filter(isNotZero),
    sum('total', 'مجموع الكشف', total),
    part('fromCredit', 'من العهدة', fromCredit, 'in'),
    ...[part('owes', `يبقى على ${client}`, owes, 'out')].filter(isNotZero),
    { ...sum('left', after.label, after.amount), tone: leftAfter < 0 ? 'out' : undefined },
  ]
}
