/** What a project has taken of its client's credit, in which his advances and his fund stand. */
import { onAccount } from '@/core/parties/balances'
import { groupedBy, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { withDues } from '@/core/sales/dues'
import { type InvoiceRecord, isLedgerDoc } from '@/core/sales/invoice'
import { type Payment, sumPayments } from '@/core/sales/payment'
import { deriveAll } from '@/core/sales/paymentState'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { ofProject } from './project'

const creditPaymentsByInvoice = groupedBy(({ fromBalance, invoiceId }: Payment) =>
  fromBalance ? invoiceId : undefined,
)

/**
 * All that its sales came to, less the money that was paid on them and what they still ask for. A sale that came back
 * has given its part back to the credit.
 */
export function creditSpentOn(
  projectId: RecordId,
  { invoices, payments }: { readonly invoices?: Rows<InvoiceRecord>; readonly payments?: Rows<Payment> },
): MoneyAmount {
  const documents = withDues(deriveAll(ofProject(invoices, projectId).filter(isLedgerDoc), payments))
  const spent = sumOf(documents, ({ id, type, total, paid, due }) => {
    const inMoney = paid - sumPayments(creditPaymentsByInvoice(payments).get(id))
    // Money beyond the total is a credit of its own, and gives none back that was spent.
    return onAccount(type, Math.max(0, total - inMoney)) - (type === 'sale' ? due : 0)
  })
  return Math.max(0, spent)
}
