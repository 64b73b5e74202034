/** Where a client fund stands: what was received, spent, billed and earned, and what is left of it. */

import { creditLackingFor, documentOnAccount } from '@/core/parties/remaining'
import type { ContractTerms } from '@/core/projects/contract/contract'
import { creditSpentOn } from '@/core/projects/creditSpent'
import { ofProject, type Project, projectStatus } from '@/core/projects/project'
import { type ProjectFigures, projectFigures } from '@/core/projects/projectFigures'
import { byId, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { formatMoney, type MoneyAmount, percentOf } from '@/core/values/money'
import { clamp, sumOf } from '@/core/values/numbers'
import { type FundBatch, type FundReturn, fundBatches, fundReturns } from './fundBatches'
import { type FundCostLine, type FundInputs, fundCostLines, pendingLines, sumOfLines } from './fundCostLines'
import { type FundStatement, liveStatements, nextStatementNumber, statementFeePart } from './fundStatement'
import { drawsOnFund, type FundTerms, fundTerms, isClientFunded, pctOn } from './fundTerms'

export type FundFigures = {
  readonly terms: FundTerms
  readonly batches: readonly FundBatch[]
  readonly received: MoneyAmount
  readonly returns: readonly FundReturn[]
  readonly returned: MoneyAmount
  /** The costs that draw on the fund, billed or not. */
  readonly lines: readonly FundCostLine[]
  readonly spent: MoneyAmount
  /** The costs that the contractor bears himself. */
  readonly borneLines: readonly FundCostLine[]
  readonly borne: MoneyAmount
  /** The live ones, by number. */
  readonly statements: readonly FundStatement[]
  /** What no statement has billed yet, and the percent fee on it. */
  readonly pending: readonly FundCostLine[]
  readonly unbilled: MoneyAmount
  readonly feeUnbilled: MoneyAmount
  /** What the live statements billed: costs; fees and margins; and of those, the fixed fee. */
  readonly spentBilled: MoneyAmount
  readonly earnedBilled: MoneyAmount
  readonly feeFixedBilled: MoneyAmount
  readonly earnings: MoneyAmount
  /** The part of the client's money that has paid the project's sales. */
  readonly settled: MoneyAmount
  readonly owedOnStatements: MoneyAmount
  /** Below zero, the client owes it. */
  readonly left: MoneyAmount
  readonly lowLine: MoneyAmount
  readonly low: boolean
  readonly nextNumber: number
}

export type LowFund = { readonly project: Project; readonly left: MoneyAmount; readonly overspent: boolean }

/**
 * The part of the credit spent on the project that was the fund's. Beyond what the fund has held, the client had other
 * credit; or nobody had it, because a batch was deleted after it was spent or was spent on two phones, and the client
 * owes it.
 */
function settledBy(held: MoneyAmount, projectId: RecordId, inputs: FundInputs): MoneyAmount {
  const taken = creditSpentOn(projectId, inputs)
  if (taken <= held) return taken
  const [customerId = ''] = ofProject(inputs.invoices, projectId).flatMap(
    (document) => document.customerId ?? [],
  )
  return Math.min(taken, held + creditLackingFor(inputs, customerId))
}

function owedOn(statements: readonly FundStatement[], inputs: FundInputs): MoneyAmount {
  const invoiceIds = new Set(statements.flatMap(({ invoiceId }) => invoiceId ?? []))
  return sumOf(invoiceIds, (id) => {
    const sale = byId(inputs.invoices).get(id)
    return sale ? documentOnAccount(sale, inputs).due : 0
  })
}

export function fundFigures(
  project: Pick<Project, 'id' | 'contractValue'>,
  contract: ContractTerms | null | undefined,
  inputs: FundInputs,
  decimals = 3,
): FundFigures {
  const terms = fundTerms(contract, project)
  const batches = fundBatches(project.id, inputs.holds, inputs.entries)
  const returns = fundReturns(project.id, inputs.entries)
  const received = sumOf(batches, ({ amount }) => amount)
  const returned = sumOf(returns, ({ amount }) => amount)

  const costs = fundCostLines(project.id, inputs)
  const lines = costs.filter(({ kind }) => drawsOnFund(kind, terms))
  const borneLines = costs.filter(({ kind }) => !drawsOnFund(kind, terms))

  const statements = liveStatements(project.id, inputs.statements, inputs.invoices)
  const pending = pendingLines(lines, statements)
  const unbilled = sumOfLines(pending)
  const feeUnbilled = pctOn(unbilled, terms.feePct, decimals)
  const earnedBilled = sumOf(statements, ({ fee = 0, margin = 0 }) => fee + margin)

  // A cost leaves the fund when it is spent. Its statement only moves it on: what the credit
  // pays of the invoice into `settled`, the rest into `owedOnStatements`.
  const settled = settledBy(Math.max(0, received - returned), project.id, inputs)
  const owedOnStatements = owedOn(statements, inputs)
  const left = received - returned - settled - unbilled - feeUnbilled - owedOnStatements
  const lowLine = percentOf(batches.at(-1)?.amount ?? 0, terms.lowPct, decimals)

  return {
    terms,
    batches,
    received,
    returns,
    returned,
    lines,
    spent: sumOfLines(lines),
    borneLines,
    borne: sumOfLines(borneLines),
    statements,
    pending,
    unbilled,
    feeUnbilled,
    spentBilled: sumOf(statements, (statement) => sumOfLines(statement.lines)),
    earnedBilled,
    feeFixedBilled: sumOf(statements, (statement) => Math.max(0, statementFeePart(statement))),
    earnings: earnedBilled + feeUnbilled,
    settled,
    owedOnStatements,
    left,
    lowLine,
    low: left < lowLine,
    nextNumber: nextStatementNumber(project.id, inputs.statements),
  }
}

export function leftAfterSpend(figures: FundFigures, amount: MoneyAmount, decimals = 3): MoneyAmount {
  return figures.left - amount - pctOn(amount, figures.terms.feePct, decimals)
}

/** Shown before a cost is saved. It only warns: the spend is allowed. */
export function fundSpendWarning(figures: FundFigures, amount: MoneyAmount, decimals = 3): string | null {
  if (!(amount > 0) || figures.batches.length === 0) return null
  const after = leftAfterSpend(figures, amount, decimals)
  if (after >= 0) return null
  return figures.left > 0
    ? `هذا أكثر من الباقي من العهدة بـ ${formatMoney(-after, decimals)}، ويُحسب الفرق على العميل في الكشف القادم.`
    : 'العهدة نفدت: هذا المبلغ كله يُحسب على العميل في الكشف القادم.'
}

/** `spendable` is the client's credit over all his projects, which other sales may have used up. */
export function returnableFund(figures: Pick<FundFigures, 'left'>, spendable: MoneyAmount): MoneyAmount {
  return Math.max(0, Math.min(figures.left, spendable))
}

type FundMoney = Pick<FundFigures, 'received' | 'returned' | 'settled'>

/** The client's money that stands in his credit still, spent or not. */
export function heldFundMoney({ received, returned, settled }: FundMoney): MoneyAmount {
  return Math.max(0, received - returned - settled)
}

/** The part of it that is spent, and waits there for a statement to take it. */
export function spentFundMoney(fund: FundMoney & Pick<FundFigures, 'left'>): MoneyAmount {
  const held = heldFundMoney(fund)
  return held - clamp(fund.left, 0, held)
}

/** The part of the client's money that his credit no longer covers: it has paid for something outside the project. */
export function fundUsedElsewhere(
  { received, returned, settled }: Pick<FundFigures, 'received' | 'returned' | 'settled'>,
  spendable: MoneyAmount,
): MoneyAmount {
  return Math.max(0, received - returned - settled - spendable)
}

export function fundReturnProblem(
  amount: MoneyAmount,
  figures: Pick<FundFigures, 'left' | 'unbilled'>,
  spendable: MoneyAmount,
  decimals = 3,
): string | null {
  if (!(amount > 0)) return 'اكتب المبلغ الذي أعدته للعميل.'
  if (figures.left <= 0) return 'لا باقي في العهدة لإرجاعه.'
  const most = returnableFund(figures, spendable)
  if (most === 0) return 'رصيد العميل لدى الشركة لا يكفي للإرجاع.'
  if (amount <= most) return null

  const limit = `أكثر ما يمكن إرجاعه ${formatMoney(most, decimals)}.`
  return figures.unbilled > 0
    ? `${limit} المصروفات التي لم تدخل كشفًا بعد تبقى من العهدة حتى يصدر كشفها.`
    : limit
}

export function fundSummaryLine(
  { received, spent, returned, left }: Pick<FundFigures, 'received' | 'spent' | 'returned' | 'left'>,
  decimals = 3,
): string {
  const part = (words: string, amount: MoneyAmount) => `${words} ${formatMoney(amount, decimals)}`
  return [
    part('استُلم', received),
    part('صُرف', spent),
    ...(returned > 0 ? [part('أُعيد للعميل', returned)] : []),
    left < 0 ? part('على العميل', -left) : part('الباقي', left),
  ].join(' · ')
}

/** The running projects whose client should be asked for money, the emptiest fund first. */
export function lowFunds(
  projects: Rows<Project>,
  figuresOf: (project: Project) => Pick<FundFigures, 'low' | 'left'> | undefined,
): LowFund[] {
  return (projects ?? [])
    .filter((project) => isClientFunded(project) && projectStatus(project) !== 'done')
    .flatMap((project) => {
      const fund = figuresOf(project)
      return fund?.low ? { project, left: fund.left, overspent: fund.left < 0 } : []
    })
    .sort((a, b) => a.left - b.left)
}

/** On a client fund the costs are the client's: the profit is the fees, less what the contractor bears. */
export function projectFiguresWithFunding(
  project: Pick<Project, 'id' | 'customerId' | 'contractValue' | 'funding'>,
  inputs: FundInputs,
  decimals = 3,
): ProjectFigures {
  const figures = projectFigures(project, inputs, decimals)
  if (!isClientFunded(project)) return figures

  const { earnings, borne } = fundFigures(project, inputs.contract, inputs, decimals)
  const profitBeforeOwn = earnings - borne
  return { ...figures, profitBeforeOwn, profit: profitBeforeOwn - figures.ownEquipment }
}
