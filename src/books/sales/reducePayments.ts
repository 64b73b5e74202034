/** Lowering what was paid on a document, after an edit has brought its total below that. */

import { auditLabelOf } from '@/books/frame/auditLabel'
import { refuseIfSettled, reopenChequeFor } from '@/books/frame/moneyRecords'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { inTurn } from '@/books/frame/turns'
import { pairedCreditEntries } from '@/core/parties/partyEntry'
import type { RecordId } from '@/core/records/record'
import { type Payment, sumPayments } from '@/core/sales/payment'
import { compareText } from '@/core/values/arabicText'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive } from '@/core/values/numbers'
import { getData, storedRow } from '@/store/state/snapshot'
import { recordAudit } from '@/store/team/recordAudit'
import { requireUid, userDoc } from '@/store/writes/paths'
import { removeDoc, updateDoc } from '@/store/writes/primitives'
import { storedPaymentsOf } from './paymentsOf'

/** The newest payments give way first. What had been paid from credit is the customer's credit again. */
export async function reducePayments(invoiceId: RecordId, amount: MoneyAmount): Promise<void> {
  if (!isPositive(amount)) return
  return inTurn(async () => {
    requireUid()
    const payments = storedPaymentsOf(invoiceId).sort((a, b) => compareText(b.date, a.date))
    await assertPeriodOpen(...payments.map(({ date }) => date))
    refuseIfSettled(payments.map(({ id }) => id))

    let left = amount
    for (const payment of payments) {
      if (left <= 0) break
      await lowerPayment(payment, left)
      left -= payment.amount
    }
    auditReduction(invoiceId, sumPayments(payments), amount)
  })
}

async function lowerPayment(payment: Payment, by: MoneyAmount): Promise<void> {
  const [entry] = pairedCreditEntries([payment], getData().entries)
  const isWipedOut = by >= payment.amount
  await lowerRow('payments', payment, by)
  if (entry) await lowerRow('entries', entry, isWipedOut ? entry.amount : by)
  if (isWipedOut) await reopenChequeFor(payment.id)
}

function lowerRow(
  name: 'payments' | 'entries',
  { id, amount }: Pick<Payment, 'id' | 'amount'>,
  by: MoneyAmount,
): Promise<void> {
  return amount > by ? updateDoc(userDoc(name, id), { amount: amount - by }) : removeDoc(name, id)
}

function auditReduction(invoiceId: RecordId, paid: MoneyAmount, amount: MoneyAmount): void {
  const invoice = storedRow('invoices', invoiceId)
  recordAudit({
    action: 'edit',
    coll: 'payments',
    docId: invoiceId,
    label: invoice ? `دفعات ${auditLabelOf(invoice)}` : 'دفعات',
    amount,
    before: { paid },
    after: { paid: Math.max(0, paid - amount) },
  })
}
