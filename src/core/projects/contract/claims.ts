/**
 * Claims: the sales with which a project is billed as the work goes on.
 * The client holds a part of each back until handover, and his advance is taken back from each.
 */

import { formatPercent } from '@/core/projects/percents'
import { ofProject } from '@/core/projects/project'
import { byId, NO_ROWS, type Rows } from '@/core/records/lists'
import { oldestFirst, type RecordId } from '@/core/records/record'
import type { InvoiceLine, InvoiceRecord } from '@/core/sales/invoice'
import { type Payment, sumPayments } from '@/core/sales/payment'
import { type MoneyAmount, percentOf } from '@/core/values/money'
import { roundTo, sumOf } from '@/core/values/numbers'
import {
  HOLD_KIND_LABEL,
  holdIndex,
  holdsOnSale,
  isRetentionLine,
  markedRelease,
  markedRetention,
  type ProjectHold,
} from './holds'

/** Why less of the advance was taken back than its percent asks. */
export const RECOVERY_CAP_TEXT = {
  advance: 'الاسترداد أقل من نسبته: الباقي من الدفعة المقدمة أقل.',
  credit: 'الاسترداد أقل من نسبته: رصيد العميل لا يكفي، استُخدم جزء منه في غير هذا المشروع.',
  remaining: 'الاسترداد أقل من نسبته: لم يبقَ على المستخلص ما يُخصم منه.',
} as const

export type RecoveryCap = keyof typeof RECOVERY_CAP_TEXT

const RETENTION_LINE = 'يخصم: مبلغ محجوز حتى التسليم'

export type ClaimInput = {
  /** The value of the work, before anything is held back. */
  readonly gross: MoneyAmount
  readonly retentionPct?: number
  readonly recoveryPct?: number
  readonly advanceLeft: MoneyAmount
  /** The customer's credit, from which the recovery is paid. */
  readonly spendable: MoneyAmount
  readonly paidNow?: MoneyAmount
  readonly decimals?: number
}

export type ClaimFigures = {
  readonly gross: MoneyAmount
  readonly retention: MoneyAmount
  readonly total: MoneyAmount
  /** The recovery at its percent, before any cap. */
  readonly recoveryDue: MoneyAmount
  readonly recovery: MoneyAmount
  readonly dueNow: MoneyAmount
  /** Present only where a cap cut the recovery. */
  readonly cap?: RecoveryCap
}

export function claimFigures(input: ClaimInput): ClaimFigures {
  const { paidNow = 0, decimals = 3 } = input
  const gross = Math.max(0, input.gross)
  const retention = percentOf(gross, input.retentionPct, decimals)
  const total = gross - retention
  const recoveryDue = percentOf(gross, input.recoveryPct, decimals)
  const remaining = Math.max(0, total - Math.max(0, paidNow))

  const caps = [
    { cap: 'advance', most: Math.max(0, input.advanceLeft) },
    { cap: 'credit', most: Math.max(0, input.spendable) },
    { cap: 'remaining', most: remaining },
  ] as const
  const recovery = Math.min(recoveryDue, ...caps.map(({ most }) => most))
  const cutBy = recovery < recoveryDue ? caps.find(({ most }) => most === recovery) : undefined

  const figures = { gross, retention, total, recoveryDue, recovery, dueNow: remaining - recovery }
  return cutBy ? { ...figures, cap: cutBy.cap } : figures
}

/** The place of a sale among its project's claims, from 1. Plain sales and releases have none. */
export function claimNumberOf(
  saleId: RecordId,
  invoices: Rows<InvoiceRecord>,
  holds: Rows<ProjectHold>,
): number | null {
  const projectId = byId(invoices).get(saleId)?.projectId
  if (!projectId) return null

  const sales = ofProject(invoices, projectId).filter(({ type }) => type === 'sale')
  const { retention, releases } = holdIndex(sales, holds)
  const isClaim = ({ id }: InvoiceRecord) =>
    !releases.has(id) && (retention.has(id) || holdsOnSale(holds, id, 'recovery').length > 0)
  const claims = sales.filter(isClaim).sort(oldestFirst)
  const place = claims.findIndex(({ id }) => id === saleId)
  return place < 0 ? null : place + 1
}

type Held = Pick<InvoiceRecord, 'id' | 'items'>

/** Whether a document holds money of a project back, pays it out, or has taken back a part of the advance. */
export function isUnderTerms({ id, items }: Held, holds: Rows<ProjectHold>): boolean {
  return items.some(({ hold }) => hold) || holdsOnSale(holds, id, 'recovery').length > 0
}

/** Why a document can't be copied: what a claim holds back is worked out from its contract, once. */
export function copyProblem(document: Held, holds?: Rows<ProjectHold>): string | null {
  return isUnderTerms(document, holds) ? 'المستخلص لا يُنسخ. اكتب مستخلصًا جديدًا للمشروع.' : null
}

export type ClaimView = {
  readonly kind: 'claim' | 'release'
  /** The lines without those of the retention. */
  readonly items: readonly InvoiceLine[]
  /** The value of the work claimed: the total with the retention added back. */
  readonly work: MoneyAmount
  readonly retention: MoneyAmount
  readonly retentionLabel: string
  /** Paid from the customer's credit. */
  readonly recovery: MoneyAmount
  readonly paidCash: MoneyAmount
}

type ClaimSale = Pick<InvoiceRecord, 'type' | 'items' | 'total'>
type ClaimPayments = Rows<Pick<Payment, 'amount' | 'fromBalance' | 'bounced'>>

/** A sale as a claim or a release is shown; null for any other document. */
export function claimView(sale: ClaimSale, payments: ClaimPayments): ClaimView | null {
  const isRelease = markedRelease(sale)
  const retentionLine = sale.items.find(isRetentionLine)
  if (sale.type !== 'sale' || !(isRelease || retentionLine)) return null

  const retention = isRelease ? 0 : markedRetention(sale)
  const fromCredit = isRelease ? NO_ROWS : payments?.filter(({ fromBalance }) => fromBalance)
  const recovery = sumOf(fromCredit, ({ amount }) => amount)
  return {
    kind: isRelease ? 'release' : 'claim',
    items: sale.items.filter((line) => !isRetentionLine(line)),
    work: sale.total + retention,
    retention,
    retentionLabel: retentionLine?.name ?? RETENTION_LINE,
    recovery,
    paidCash: sumPayments(payments) - recovery,
  }
}

/** The percent that a claim holds back of its work. It is stored nowhere: the amount was rounded from it. */
export function retainedPercent(sale: Pick<InvoiceRecord, 'items' | 'total'>, decimals = 3): number {
  const retention = markedRetention(sale)
  const work = sale.total + retention
  if (work <= 0) return 0
  const pct = (retention / work) * 100
  const agreed = roundTo(pct, 2)
  return percentOf(work, agreed, decimals) === retention ? agreed : pct
}

/** The title on paper. */
export function claimTitle(
  view: Pick<ClaimView, 'kind'> | null | undefined,
  number?: number | null,
): string | null {
  if (!view) return null
  if (view.kind === 'release') return 'فاتورة المبلغ المحجوز'
  return number ? `مستخلص رقم ${number}` : 'مستخلص'
}

export function claimScreenTitle(
  sale: ClaimSale,
  payments: ClaimPayments,
  number?: number | null,
): string | null {
  const view = claimView(sale, payments)
  return view?.kind === 'release' ? HOLD_KIND_LABEL.release : claimTitle(view, number)
}

export function retentionLineName(retentionPct: number): string {
  return `${RETENTION_LINE} ${formatPercent(retentionPct)}%`
}

export function releaseLineName(projectName: string): string {
  return `${HOLD_KIND_LABEL.release} · ${projectName}`
}
