/** Sales and returns, and the money paid on them. A return is a sale with every sign reversed. */

import { ACCOUNT, assetAccountFor } from '@/core/money/chart'
import { onAccount } from '@/core/parties/balances'
import { holdIndex, releasedBy } from '@/core/projects/contract/holds'
import { recordLinks } from '@/core/records/links'
import { byId } from '@/core/records/lists'
import { type InvoiceRecord, isLedgerDoc } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import { absorbedOf, costOf, taxOf } from '@/core/sales/totals'
import type { JournalInputs } from './journalInputs'
import { credit, debit, memoOf, type Post } from './posting'

/** The document that a payment counts on. A payment on a quote, or on a deleted document, counts nowhere. */
export function documentPaidBy(
  payment: Payment,
  invoices: readonly InvoiceRecord[],
): InvoiceRecord | undefined {
  const document = byId(invoices).get(payment.invoiceId)
  return document && isLedgerDoc(document) ? document : undefined
}

export function documentMemo({ type, number, customerName }: InvoiceRecord): string {
  return memoOf(`${type === 'return' ? 'راجع' : 'فاتورة'} #${number}`, customerName)
}

export function postDocuments({ invoices, holds, decimals }: JournalInputs, post: Post): void {
  const { retention, releases } = holdIndex(invoices, holds)

  for (const document of invoices) {
    if (!isLedgerDoc(document)) continue
    const isReturn = document.type === 'return'
    const total = onAccount(document.type, document.total)
    const tax = onAccount(document.type, taxOf(document, decimals))
    // Retention is earned with the claim that holds it back; its release only makes it due.
    const held = onAccount(
      document.type,
      releases.has(document.id) ? -releasedBy(document, holds) : (retention.get(document.id) ?? 0),
    )

    const cost = onAccount(document.type, costOf(document))
    const absorbed = onAccount(document.type, absorbedOf(document))

    post({
      source: isReturn ? 'return' : 'invoice',
      record: document,
      customerId: document.customerId,
      memo: documentMemo(document),
      postings: [
        debit(ACCOUNT.receivable, total),
        debit(ACCOUNT.retentionReceivable, held),
        credit(isReturn ? ACCOUNT.salesReturns : ACCOUNT.salesRevenue, total + held - tax),
        credit(ACCOUNT.salesTax, tax),
        debit(ACCOUNT.cogs, cost),
        credit(ACCOUNT.inventory, cost - absorbed),
        credit(ACCOUNT.absorbedCosts, absorbed),
      ],
    })
  }
}

/** Payments in money. Those out of a customer's credit are posted with his account. */
export function postPayments({ invoices, payments }: JournalInputs, post: Post): void {
  for (const payment of payments) {
    const document = documentPaidBy(payment, invoices)
    if (!document || payment.fromBalance) continue
    const received = onAccount(document.type, payment.amount)
    // A refund goes back the way the money came: one to a card is kept out of the bank's next payout.
    const account = assetAccountFor(payment.method, payment.bankAccountId, 'in')

    post({
      source: 'payment',
      record: payment,
      customerId: document.customerId,
      memo: memoOf(document.type === 'return' ? 'ردّ مبلغ' : 'دفعة', documentMemo(document)),
      href: payment.groupId
        ? recordLinks.groupVoucher(payment.groupId)
        : recordLinks.paymentVoucher(payment.id),
      postings: [debit(account, received), credit(ACCOUNT.receivable, received)],
    })
  }
}
