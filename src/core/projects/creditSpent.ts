/** What a project has taken of its client's credit, in which his advances and his fund stand. */
import { addTo, groupedBy, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { valueBySale, withDues } from '@/core/sales/dues'
import { type InvoiceRecord, isLedgerDoc } from '@/core/sales/invoice'
import { type Payment, sumPayments } from '@/core/sales/payment'
import { deriveAll } from '@/core/sales/paymentState'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { ofProject } from './project'

const creditPaymentsByInvoice = groupedBy(({ fromBalance, invoiceId }: Payment) =>
  fromBalance ? invoiceId : undefined,
)

type Lists = { readonly invoices?: Rows<InvoiceRecord>; readonly payments?: Rows<Payment> }

/** All that its sales were ever paid from credit. */
export function creditPaidOn(projectId: RecordId, { invoices, payments }: Lists): MoneyAmount {
  return sumOf(ofProject(invoices, projectId), ({ id }) =>
    sumPayments(creditPaymentsByInvoice(payments).get(id)),
  )
}

/**
 * What its sales were paid from credit, as far as they still come to that much beside the money that was paid on them. Goods that
 * came back give it back to the credit. What money had paid of them is a credit of its own.
 */
export function creditSpentOn(projectId: RecordId, { invoices, payments }: Lists): MoneyAmount {
  const documents = withDues(deriveAll(ofProject(invoices, projectId).filter(isLedgerDoc), payments))
  const spent = new Map(
    documents.map(({ id, total, paid }) => {
      const fromCredit = sumPayments(creditPaymentsByInvoice(payments).get(id))
      const inMoney = paid - fromCredit
      return [id, Math.min(fromCredit, Math.max(0, total - inMoney))]
    }),
  )
  for (const back of documents.filter(({ type }) => type === 'return')) {
    // The rest was only taken off what its sales asked for.
    let left = back.due
    for (const [saleId, value] of valueBySale(back, documents)) {
      const given = Math.min(left, value, spent.get(saleId) ?? 0)
      addTo(spent, saleId, -given)
      left -= given
    }
  }
  return sumOf(spent.values(), (amount) => amount)
}
