/*
 * Puts sales into a test business, takes the print job that invoicePrintJob makes of them, and
 * checks either the earlier balance in its document or the words on the drawn sheet. The second
 * way goes through paperOf, which draws the job as its kind does and keeps only the text. Amounts
 * are stored in thousandths, so a total of 300_000 is read on the paper as 300.
 */
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import type { PartyEntry } from '@/core/parties/partyEntry'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { aCustomer, anInvoice, anInvoiceLine, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { kindOf } from './documents'
import { invoicePrintJob } from './invoiceJobs'
import { markupOf } from './page/markup'

/**
 * A missing job gives undefined just as a withheld balance does. The number expected first shows
 * that the job was there.
 */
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

  // A later entry moves the account away from where the sale left it. The earlier balance plus the
  // effect of the invoice no longer equals what the customer owes now, so the job leaves the
  // balance out.
  await seed({ entries: [aPartyEntry({ id: 'later', amount: -50_000 })] })
  expect(printedBalance(id)).toBeUndefined()
})

function paperOf(id: string): string {
  const job = invoicePrintJob(id, 'printer')
  if (!job) throw new Error('nothing to print')
  const { doc, settings } = job
  const html = markupOf(kindOf(doc).draw(doc, { settings, paper: 'a4', box: { paper: 'a4' }, k: 1 }))
  // Each tag becomes a space, so that the words of neighbouring elements don't run together. Runs
  // of white space then shrink to one space, which the patterns below count on.
  return html.replace(/<[^>]+>/g, ' ').replace(/\s+/g, ' ')
}

const PAID = 'مسدَّدة'
const CAME_BACK = 'رجعت كل أصنافها'

// Whole units here, made into thousandths below. A sale is 3 pieces at 100. With 350 paid and one
// piece back, 300 − 100 = 200 is left to pay for, so 350 − 200 = 150 is refunded. With 250 paid
// and no refund, the 50 over goes onto the account. The second case also refuses any later word of
// money for the customer.
it.each<{ sale: string; paid: number; back: number; refund: number; stamp: string; figures: RegExp }>([
  {
    sale: 'paid and cancelled',
    paid: 300,
    back: 3,
    refund: 300,
    stamp: CAME_BACK,
    figures: /المدفوع 300 .*خُصم براجع − 300 .*رُدّ للزبون 300 /,
  },
  {
    sale: 'on account, all of which came back',
    paid: 0,
    back: 3,
    refund: 0,
    stamp: CAME_BACK,
    figures: /الإجمالي 300 .*خُصم براجع − 300 (?!.*للزبون)/,
  },
  {
    sale: 'paid, a third of which came back for cash',
    paid: 300,
    back: 1,
    refund: 100,
    stamp: PAID,
    figures: /المدفوع 300 .*خُصم براجع − 100 .*رُدّ للزبون 100 /,
  },
  {
    sale: 'that costs less since a third of it came back for cash',
    paid: 350,
    back: 1,
    refund: 150,
    stamp: PAID,
    figures: /المدفوع 350 .*خُصم براجع − 100 .*رُدّ للزبون 150 /,
  },
  {
    sale: 'paid in part, whose return went onto the account',
    paid: 250,
    back: 1,
    refund: 0,
    stamp: PAID,
    figures: /المدفوع 250 .*خُصم براجع − 100 .*قُيّد للزبون 50 /,
  },
])('the paper of a sale $sale says so', async ({ paid, back, refund, stamp, figures }) => {
  const document = (qty: number, line: object, fields: Partial<InvoiceRecord>) => {
    const items = [anInvoiceLine({ qty, unitPrice: 100_000, ...line })]
    return anInvoice({ items, subtotal: qty * 100_000, total: qty * 100_000, ...fields })
  }
  // The keys are the ids of the two documents below, and each serves as the id of its payment too.
  // An amount of 0 makes no payment at all.
  const money = { sale: paid, back: refund }
  await openTestBusiness({
    invoices: [
      document(3, {}, { id: 'sale' }),
      document(back, { sourceId: 'sale', sourceLine: 0 }, { id: 'back', type: 'return' }),
    ],
    payments: Object.entries(money).flatMap(([invoiceId, amount]) =>
      amount > 0 ? aPayment({ id: invoiceId, invoiceId, amount: amount * 1_000 }) : [],
    ),
  })
  const paper = paperOf('sale')
  // Looking for both stamps shows that the expected one is there and that the other is not.
  expect([PAID, CAME_BACK].filter((word) => paper.includes(word))).toEqual([stamp])
  expect(paper).toMatch(figures)
})

// The first sale costs 80 and 100 was paid, which leaves 20 over. The second takes those 20 and
// the waived 5 off its 50, so 25 remain. Each paper names the other by its number.
it('the paper of a sale says which other one has paid of it, and what was waived', async () => {
  const sale = (id: string, number: string, total: number) => anInvoice({ id, number, total: total * 1_000 })
  await openTestBusiness({
    invoices: [sale('dear', '3', 80), sale('open', '4', 50)],
    payments: [aPayment({ invoiceId: 'dear', amount: 100_000 })],
    entries: [aPartyEntry({ kind: 'adjustment', amount: -5_000 })],
  })
  expect(paperOf('dear')).toMatch(/الإجمالي 80 .*المدفوع 100 .*قُيّد للزبون \(منه في الفاتورة #4\) 20 /)
  expect(paperOf('open')).toMatch(/الإجمالي 50 .*من الرصيد \(الفاتورة #3\) − 20 .*تسوية − 5 .*المتبقي.* 25 /)
})
