/** What a project has taken of its client's credit, in which his advances and his fund stand. */
import { addTo, groupedBy, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { withDues } from '@/core/sales/dues'
import { type InvoiceRecord, isLedgerDoc } from '@/core/sales/invoice'
import { type Payment, sumPayments } from '@/core/sales/payment'
import { deriveAll } from '@/core/sales/paymentState'
import { salesUndoneBy } from '@/core/sales/returns'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { ofProject } from './project'

const creditPaymentsByInvoice = groupedBy(({ fromBalance, invoiceId }: Payment) =>
  fromBalance ? invoiceId : undefined,
)

/**
 * All that its sales came to, less the money that was paid on them and what they still ask for. A sale that came back
 * has given its part back to the credit, and what money had paid is a credit of its own.
 */
export function creditSpentOn(
  projectId: RecordId,
  { invoices, payments }: { readonly invoices?: Rows<InvoiceRecord>; readonly payments?: Rows<Payment> },
): MoneyAmount {
  const documents = withDues(deriveAll(ofProject(invoices, projectId).filter(isLedgerDoc), payments))
  const notInMoney = new Map(
    documents.map(({ id, total, paid }) => {
      const inMoney = paid - sumPayments(creditPaymentsByInvoice(payments).get(id))
      return [id, Math.max(0, total - inMoney)]
    }),
  )
  for (const back of documents.filter(({ type }) => type === 'return')) {
    let left = notInMoney.get(back.id) ?? 0
    for (const saleId of salesUndoneBy(back)) {
      const given = Math.min(left, notInMoney.get(saleId) ?? 0)
      addTo(notInMoney, saleId, -given)
      left -= given
    }
  }
  return sumOf(documents, ({ id, type, due }) =>
    type === 'sale' ? Math.max(0, (notInMoney.get(id) ?? 0) - due) : 0,
  )
}
