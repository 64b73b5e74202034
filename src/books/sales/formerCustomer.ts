/** Giving a sale to another customer. Whatever its former one paid from his account is his money, and stays there. */

import { refuseIfDrawerNamed } from '@/books/frame/deletion'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import { asCredit, paidFromAccount } from '@/core/trash/stayingMoney'
import { sumOf } from '@/core/values/numbers'
import type { WriteBatch } from '@/platform/database/types'
import { getData } from '@/store/state/snapshot'
import { batchDelete, batchPut } from '@/store/writes/batch'
import { storedPaymentsOf } from './paymentsOf'
import { loweredPayments } from './reducePayments'

type PaymentsOfEdited = {
  /** Those that are still the sale's once it is his. */
  readonly payments: readonly Payment[]
  /**
   * Queues its writes in the batch that the caller passes, and does nothing until it is called.
   * The checks are over by then, so a refusal comes before any of these writes.
   */
  readonly leaveOthers: (writes: WriteBatch) => void
}

/** `stored` is the document before the edit. */
export async function paymentsUnder(
  customerId: RecordId | undefined,
  stored: InvoiceRecord,
): Promise<PaymentsOfEdited> {
  const all = storedPaymentsOf(stored.id)
  const staying = stored.customerId === customerId ? NO_ROWS : paidFromAccount(getData(), stored)
  if (staying.length === 0) return { payments: all, leaveOthers() {} }

  // What stays is of two kinds. Payments out of his credit are lowered by their whole sum, so
  // credits of 3,000 and 2,000 give an amount of 5,000. Money is taken off the sale and becomes an
  // entry on his account.
  const fromCredit = staying.filter(({ fromBalance }) => fromBalance)
  const money = staying.filter(({ fromBalance }) => !fromBalance)
  await assertPeriodOpen(...money.map(({ date }) => date))
  refuseIfDrawerNamed(money)
  const spent = { amount: sumOf(fromCredit, ({ amount }) => amount), lowered: fromCredit, remaining: 0 }
  const giveBack = fromCredit.length > 0 ? await loweredPayments(stored.id, spent) : undefined
  // `includes` compares objects by identity, so what stays must be the same records that
  // `storedPaymentsOf` gave. A copy would still count among the new customer's payments.
  return {
    payments: all.filter((payment) => !staying.includes(payment)),
    leaveOthers(writes) {
      giveBack?.(writes)
      // Deletion and credit share one batch, so the money is neither lost nor there twice. The
      // credit goes to the customer on the stored sale, not to the new one.
      for (const payment of money) {
        batchDelete(writes, 'payments', payment.id)
        batchPut(writes, 'entries', asCredit(payment, stored.customerId))
      }
    },
  }
}
