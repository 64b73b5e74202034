/** The one write that creates or changes a sale, a return or a quote, whichever screen or runner issues it. */

import { auditLabelOf } from '@/books/frame/auditLabel'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { getSettings } from '@/books/frame/settings'
import { refuseWhileEffectsLoad } from '@/books/frame/stillLoading'
import { inTurn } from '@/books/frame/turns'
import { creditOf, spendCreditOnInvoice } from '@/books/parties/credit'
import { upsertCustomer } from '@/books/parties/customers'
import { newPayment } from '@/books/parties/putPayment'
import { invoiceMoved, invoiceSnapshot } from '@/core/activity/snapshots'
import { bankFor } from '@/core/money/paymentMethods'
import { priorBalanceOf } from '@/core/parties/remaining'
import { holdsOnSale, isRetentionLine, markedRetention } from '@/core/projects/contract/holds'
import { newId, type RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { type CustomerSnapshot, customerSnapshot, storedSnapshot } from '@/core/sales/partyDetails'
import type { Payment } from '@/core/sales/payment'
import { capAllocations, linkedAllocations, returnableLines } from '@/core/sales/returns'
import { computeTotals } from '@/core/sales/totals'
import { invoiceUnitsProblem } from '@/core/stock/invoiceUnits'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive } from '@/core/values/numbers'
import { refuseIf } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { recordAudit } from '@/store/team/recordAudit'
import { batchPut } from '@/store/writes/batch'
import { requireUid, userDoc } from '@/store/writes/paths'
import { mergeDoc } from '@/store/writes/primitives'
import { expandedLines } from './invoiceLines'
import { takeInvoiceNumber } from './invoiceNumber'
import { type FirstMoney, type InvoiceInput, invoiceRecord } from './invoiceRecord'
import { applyInvoiceEffects } from './stockEffects'

/** The input once it is known which document it is. */
type Draft = InvoiceInput & { readonly id: RecordId }

export function saveInvoice(input: InvoiceInput): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    const draft = { ...input, id: input.id || newId() }
    const stored = storedRow('invoices', draft.id)
    await checkDraft(draft, stored)

    const invoice = await issue(draft, stored)
    if (stored) await writeEdit(stored, invoice)
    else await writeNew(invoice, input)
    return invoice.id
  })
}

async function checkDraft(draft: Draft, stored?: InvoiceRecord): Promise<void> {
  await assertPeriodOpen(draft.date, stored?.date)
  if (stored) refuseWhileEffectsLoad()
  if (draft.type === 'return') checkReturnedLines(draft, stored)
  const { serialUnits, invoices } = getData()
  refuseIf(invoiceUnitsProblem(draft, serialUnits, invoices))
}

/** Throws codes, not sentences: each screen has its own words for these. */
function checkReturnedLines({ id, items, customerId }: Draft, stored?: InvoiceRecord): void {
  const linked = linkedAllocations(items)
  if (linked.length === 0) {
    if (stored?.items.some((line) => line.sourceId)) throw new Error('return_link_lost')
    return
  }
  const others = getData().invoices?.filter((invoice) => invoice.id !== id)
  const returnable = returnableLines(others, customerId ?? '', { walkIn: !customerId })
  if (capAllocations(linked, returnable).refused.length > 0) throw new Error('return_over_cap')
}

/** Takes the number, adds the customer where his name is new, and gives the record to store. */
async function issue(draft: Draft, stored?: InvoiceRecord): Promise<InvoiceRecord> {
  const { id, type, customerName: name, customerPhone: phone } = draft
  const { decimals } = await getSettings()
  const { subtotal, total } = computeTotals(draft.items, draft.discount, decimals, draft.taxRate)

  const number = stored?.number || (await takeInvoiceNumber(type))
  const customerId = draft.customerId || (await upsertCustomer({ name, phone }))
  const priorBalance = stored?.priorBalance ?? owedBefore(draft, customerId)
  const items = expandedLines(draft, stored)
  const details = customerDetails(customerId, stored)
  return invoiceRecord(
    draft,
    { id, number, customerId, ...details, priorBalance, items, subtotal, total },
    stored,
  )
}

function owedBefore({ id, type }: Draft, customerId: RecordId | undefined): MoneyAmount | undefined {
  return customerId && type !== 'quote' ? priorBalanceOf(getData(), customerId, id) : undefined
}

function customerDetails(customerId: RecordId | undefined, stored?: InvoiceRecord): CustomerSnapshot {
  const customer = customerId && storedRow('customers', customerId)
  if (customer) return customerSnapshot(customer)
  return stored?.customerId === customerId ? storedSnapshot(stored) : {}
}

/** The document, its goods and what was paid at once are kept or refused together. */
async function writeNew(invoice: InvoiceRecord, money: FirstMoney): Promise<void> {
  const { id, date, customerId } = invoice
  const { payment, fromCredit } = firstMoneyOf(invoice, money)
  await applyInvoiceEffects(invoice, true, (writes) => {
    batchPut(writes, 'invoices', invoice)
    if (payment) batchPut(writes, 'payments', payment)
  })
  if (customerId && fromCredit > 0) await spendCreditOnInvoice(customerId, id, fromCredit, date)
}

/** What is paid at once comes first; the customer's credit then covers what it can of the rest. */
function firstMoneyOf(
  { id, type, date, total, customerId }: InvoiceRecord,
  { initialPaid, initialMethod, initialBankAccountId, skipAutoCredit }: FirstMoney,
): { payment?: Payment; fromCredit: MoneyAmount } {
  const paid = type !== 'quote' && isPositive(initialPaid) ? Math.min(initialPaid, total) : 0
  const credit = type === 'sale' && customerId && !skipAutoCredit ? creditOf(customerId) : 0
  const fromCredit = Math.min(credit, total - paid)
  if (paid <= 0) return { fromCredit }

  const method = initialMethod || 'cash'
  const payment = newPayment({
    invoiceId: id,
    amount: paid,
    date,
    method,
    bankAccountId: bankFor(method, initialBankAccountId),
    note: 'دفعة أولى',
    remainingAtIssue: type === 'sale' ? total - paid - fromCredit : undefined,
  })
  return { payment, fromCredit }
}

async function writeEdit(stored: InvoiceRecord, invoice: InvoiceRecord): Promise<void> {
  await applyInvoiceEffects(invoice, false, (writes) => batchPut(writes, 'invoices', invoice))
  await keepRetentionInStep(invoice)
  auditEdit(stored, invoice)
}

/** A claim's hold says what its retention lines say. */
async function keepRetentionInStep(invoice: InvoiceRecord): Promise<void> {
  if (!invoice.items.some(isRetentionLine)) return
  const amount = markedRetention(invoice, (await getSettings()).decimals)
  const [hold] = holdsOnSale(getData().projectHolds, invoice.id, 'retention')
  if (hold && hold.amount !== amount) await mergeDoc(userDoc('projectHolds', hold.id), { amount })
}

function auditEdit(before: InvoiceRecord, after: InvoiceRecord): void {
  if (!invoiceMoved(before, after)) return
  recordAudit({
    action: 'edit',
    coll: 'invoices',
    docId: after.id,
    label: auditLabelOf(after),
    before: invoiceSnapshot(before),
    after: invoiceSnapshot(after),
  })
}
