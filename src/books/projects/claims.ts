/**
 * Billing a project's progress. A claim is an ordinary credit sale without tax: the retention is a negative
 * line on it, and the advance is taken back by paying part of it from the client's credit.
 */

import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { creditOf, spendCredit } from '@/books/parties/credit'
import type { InvoiceInput } from '@/books/sales/invoiceRecord'
import { plannedInvoice } from '@/books/sales/saveInvoice'
import { tellCountsOfNow } from '@/books/stock/acrossPhones'
import { advanceFigures } from '@/core/projects/contract/advances'
import { type ClaimFigures, claimFigures, retentionLineName } from '@/core/projects/contract/claims'
import type { Project } from '@/core/projects/project'
import { newId, type RecordId } from '@/core/records/record'
import { BILLED_BY_TERMS, type InvoiceLine } from '@/core/sales/invoice'
import { computeTotals } from '@/core/sales/totals'
import type { MoneyAmount } from '@/core/values/money'
import { clamp, isPositive } from '@/core/values/numbers'
import { refuseIf } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'
import { putHold, refuseWhileHoldsLoad, saleHold } from './holds'

/** The percents of this one claim. The caller fills them in from the contract. */
export type ClaimTerms = {
  readonly project: Project
  readonly retentionPct?: number
  readonly recoveryPct?: number
  /** Made by the form when it opens, so that a second press writes nothing more. */
  readonly claimId?: RecordId
}

type ClaimedWork = Pick<InvoiceInput, 'items' | 'discount' | 'initialPaid'>

/** What the claim would come to. Writes nothing. */
export function claimPreview(
  work: ClaimedWork,
  { project, retentionPct, recoveryPct }: ClaimTerms,
): ClaimFigures {
  const { invoices, payments, entries, projectHolds: holds, settings } = getData()
  const contract = storedRow('contracts', project.id)
  return claimFigures({
    gross: computeTotals(work.items, work.discount, settings?.decimals).total,
    retentionPct,
    recoveryPct,
    advanceLeft: advanceFigures(project, contract, { invoices, payments, entries, holds }).left,
    spendable: creditOf(project.customerId),
    paidNow: work.initialPaid,
    decimals: settings?.decimals,
  })
}

export function saveClaim(form: InvoiceInput, terms: ClaimTerms): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    refuseIf(claimProblem(form))
    const { date } = form
    const { claimId: id = newId() } = terms
    if (storedRow('invoices', id)) return id
    await assertPeriodOpen(date)
    refuseWhileHoldsLoad()

    const { project, retentionPct = 0 } = terms
    const work = withFixedDiscount(form)
    const { retention, recovery } = claimPreview(work, terms)
    const claim = { id, date, project }
    const planned = await plannedInvoice({
      ...work,
      id,
      type: 'sale',
      customerId: project.customerId,
      projectId: project.id,
      items: retention > 0 ? [...work.items, retentionLine(retention, retentionPct)] : work.items,
      taxRate: 0,
      source: BILLED_BY_TERMS,
      skipAutoCredit: true,
    })
    await together((writes) => {
      planned.write(writes)
      tellCountsOfNow(writes)
      if (retention > 0) putHold(writes, saleHold('retention', claim, retention))
      if (recovery <= 0) return
      const whose = { customerId: project.customerId, projectId: project.id }
      const spent = { ...whose, invoiceId: id, amount: recovery, date }
      const batchId = spendCredit(writes, { ...spent, batchId: `${id}-recovery` })
      putHold(writes, { ...saleHold('recovery', claim, recovery), batchId })
    })
    return id
  })
}

function claimProblem({ id, taxRate }: InvoiceInput): string | null {
  if (id) return 'المستخلص يُكتب مرة واحدة. عدّل الفاتورة نفسها إن لزم.'
  return isPositive(taxRate)
    ? 'لا يمكن كتابة المستخلص مع الضريبة حاليًا. أوقف الضريبة على هذه الفاتورة.'
    : null
}

/** A percent would shrink with the retention line that is added. */
function withFixedDiscount(form: InvoiceInput): InvoiceInput {
  const { discountAmount } = computeTotals(form.items, form.discount, getData().settings?.decimals)
  return { ...form, discount: { mode: 'amount', value: discountAmount } }
}

function retentionLine(retention: MoneyAmount, pct: number): InvoiceLine {
  const name = retentionLineName(clamp(pct, 0, 100))
  return { name, qty: 1, unitPrice: -retention, costAtSale: 0, hold: 'retention' }
}
