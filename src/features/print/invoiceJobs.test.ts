import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { aCustomer, aPartyEntry } from '@/core/sales/testing/fixtures'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { invoicePrintJob } from './invoiceJobs'

const printedBalance = (id: string) => {
  const doc = invoicePrintJob(id, 'printer')?.doc
  return doc?.kind === 'invoice' ? doc.invoice.priorBalance : undefined
}

it.each<{ account: string; before: Partial<PartyEntry>; initialPaid: number }>([
  { account: 'a debt', before: { amount: 60_000 }, initialPaid: 0 },
  { account: 'a credit that the sale uses up', before: { amount: -5_000 }, initialPaid: 2_000 },
])('an invoice tells of $account before it, until the account moves on', async ({ before, initialPaid }) => {
  await openTestBusiness({ customers: [aCustomer()], entries: [aPartyEntry(before)] })
  const id = await saveInvoice(anInvoiceInput({ initialPaid }))
  expect(printedBalance(id)).toBe(before.amount)

  await seed({ entries: [aPartyEntry({ id: 'later', amount: -50_000 })] })
  expect(printedBalance(id)).toBeUndefined()
})
