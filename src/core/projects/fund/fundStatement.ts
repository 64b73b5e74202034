/**
 * Fund statements: the numbered accounts in which a client is shown what was spent of his money.
 * One is written once and never edited, so it carries all that its sheet prints.
 */

import { ofProject } from '@/core/projects/project'
import { byId, type Rows } from '@/core/records/lists'
import type { RecordId, StoredRecord } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import type { FundBatch, RoundWorkItem } from './fundBatches'
import type { FundCostLine } from './fundCostLines'

/** `spent` is all that the item had cost when the statement was issued. */
export type StatementWorkItem = RoundWorkItem & { readonly spent: MoneyAmount }

export type FundStatement = StoredRecord & {
  readonly projectId: RecordId
  readonly projectName: string
  readonly customerId: RecordId
  readonly customerName: string
  /** From 1 within its project; 0 on the running statement, which is never stored. */
  readonly number: number
  readonly date: IsoDay
  /** The sale that bills it. Absent on one that only reports, or asks for a new batch. */
  readonly invoiceId?: RecordId
  /** What it billed, corrections and reversals included. */
  readonly lines: readonly FundCostLine[]
  /** The percent fee and the part of the fixed fee together, and that part alone. */
  readonly fee: MoneyAmount
  readonly feePart?: MoneyAmount
  readonly feeLabel?: string
  /** Under an agreed price: what was left of it, or below zero what was spent past it. */
  readonly margin?: MoneyAmount
  /** The last one of its project. */
  readonly final?: boolean
  /** Asked of the client as the next batch. */
  readonly requested?: MoneyAmount
  readonly note?: string

  /** This and the fields below show the fund as it stood at issue. */
  readonly batches: readonly Pick<FundBatch, 'number' | 'date' | 'amount'>[]
  readonly received: MoneyAmount
  readonly returned?: MoneyAmount
  /** Billed by the statements before this one. */
  readonly spentBefore: MoneyAmount
  readonly earnedBefore: MoneyAmount
  /** Once this statement stands. Below zero, the client owes it. */
  readonly left: MoneyAmount
  readonly workItems?: readonly StatementWorkItem[]
}

type Invoices = Rows<{ readonly id: RecordId }>

const isOrphan = ({ invoiceId }: FundStatement, invoices: Invoices) =>
  !!invoiceId && !byId(invoices).has(invoiceId)

/** The statements that count, by number. One whose invoice was deleted counts again when that is restored. */
export function liveStatements(
  projectId: RecordId,
  statements: Rows<FundStatement>,
  invoices: Invoices,
): FundStatement[] {
  return ofProject(statements, projectId)
    .filter((statement) => !isOrphan(statement, invoices))
    .sort((a, b) => a.number - b.number || compareText(a.createdAt, b.createdAt))
}

/** Whether costs have been billed to the client by who bore them. */
export function hasBilledStatement(
  projectId: RecordId,
  statements: Rows<FundStatement>,
  invoices: Invoices,
): boolean {
  return liveStatements(projectId, statements, invoices).some(({ invoiceId }) => invoiceId)
}

export function orphanStatements(
  projectId: RecordId,
  statements: Rows<FundStatement>,
  invoices: Invoices,
): FundStatement[] {
  return ofProject(statements, projectId).filter((statement) => isOrphan(statement, invoices))
}

/** An orphan keeps its number: the client may still hold the paper. */
export function nextStatementNumber(projectId: RecordId, statements: Rows<FundStatement>): number {
  return Math.max(0, ...ofProject(statements, projectId).map(({ number }) => number)) + 1
}

export function statementOfInvoice(
  invoiceId: RecordId | undefined,
  statements: Rows<FundStatement>,
): FundStatement | null {
  return (invoiceId && statements?.find((statement) => statement.invoiceId === invoiceId)) || null
}

/** Why a sale is neither copied nor taken back: a statement billed with it what the project's costs come to. */
export function statementSaleProblem(saleId: RecordId, statements: Rows<FundStatement>): string | null {
  if (!statementOfInvoice(saleId, statements)) return null
  return 'هذه فاتورة كشف عهدة، ومبلغها ما صُرف على المشروع. إن كان فيها خطأ فاحذفها وأصدر الكشف من جديد.'
}

const SALE_OF_STATEMENT = /-fund$/

export function statementSaleId(statementId: RecordId): RecordId {
  return `${statementId}-fund`
}

/** Why a deleted sale may not come back: without its statement, its costs are billed by another one. */
export function lostStatementProblem(saleId: RecordId, statements: Rows<FundStatement>): string | null {
  const isLost = statements && SALE_OF_STATEMENT.test(saleId) && !statementOfInvoice(saleId, statements)
  return isLost
    ? 'حُذف كشف العهدة الذي صدرت به هذه الفاتورة، وعادت مصروفاته غير مفوترة. أصدر بها كشفًا جديدًا.'
    : null
}

export function statementFeePart(statement: Pick<FundStatement, 'feePart'>): MoneyAmount {
  return statement.feePart ?? 0
}

export function fundStatementTitle(number: number): string {
  return number > 0 ? `كشف العهدة رقم ${number}` : 'كشف العهدة حتى تاريخه'
}

export function statementInvoiceNote(number: number, projectName: string): string {
  return `مصروفات وأتعاب حسب الكشف رقم ${number} · ${projectName}`
}
