/*
 * Checks the verdicts on sets of deletions against one small set of books in which the invoice,
 * payment, credit entry, expense and exchange difference hang together. In the table, the keys of
 * `verdicts` are both the targets handed in and the answers expected, and `more` and `options`
 * change the books or the circumstances for that row alone. The three lists of the result are
 * flattened into pairs of id and verdict before they are compared. The two tests after it look at
 * what the table leaves out: the order of the run, the totals and the wording.
 */
import type { Books } from '@/core/books'
import { anExpense, aSettlement } from '@/core/money/testing/fixtures'
import { aProject } from '@/core/projects/testing/fixtures'
import { aClosing, aCustomer, anInvoice, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { capabilitiesOf } from '@/core/team/capabilities'
import { targetsFor } from '@/core/trash/testing/fixtures'
import { confirmTitle, preflightDeletes, skippedByReason, totalsText } from './preflight'

/**
 * The links run through `batchId`: the payment shares 'batch' with the entry it spent, and the
 * exchange difference carries the id of its expense. The payment is dated six days before its
 * invoice, so a lock can catch the one without the other.
 */
const books: Books = {
  customers: [aCustomer()],
  invoices: [anInvoice({ date: '2024-05-07' })],
  payments: [aPayment({ date: '2024-05-01', amount: 4_000, fromBalance: true, batchId: 'batch' })],
  entries: [
    aPartyEntry({ id: 'entry-spent', amount: 4_000, batchId: 'batch' }),
    aPartyEntry({ id: 'entry-opening', kind: 'opening', date: '2024-01-01' }),
    aPartyEntry({ id: 'entry-fx', kind: 'fx', party: 'supplier', batchId: 'expense-1' }),
  ],
  expenses: [anExpense({ id: 'expense-1', date: '2024-05-07' })],
  catalog: [aProduct({ id: 'product-1' })],
}

/**
 * The payment is not named here, yet it is held as well, because its invoice is.
 */
const closed = { closings: [aClosing({ invoiceIds: ['invoice-1'], entryIds: ['entry-opening'] })] }
const settled = { settlements: [aSettlement({ paymentIds: ['payment-1'] })] }
/**
 * Keys of `more` replace those of the books outright, so the first invoice has to be repeated
 * here. The return points at it, while the new goods are tied to the return by nothing but their
 * id.
 */
const exchanged = {
  invoices: [
    ...(books.invoices ?? []),
    anInvoice({ id: 'invoice-2', type: 'return', returnOfId: 'invoice-1' }),
    anInvoice({ id: 'invoice-2-sale' }),
  ],
}

describe('preflightDeletes', () => {
  // The order of the keys is the order of the targets, and several rows put the dependent record
  // first on purpose: the spent entry and the payment are still carried by an invoice named after
  // them. With the books closed through 2024-05-01, the invoice of 2024-05-07 is open itself, but
  // its payment of 2024-05-01 is not, so both stay, while the expense of 2024-05-07 goes.
  it.each([
    { what: 'the same target twice', verdicts: { 'invoice-1': 'run' }, again: ['invoice-1'] },
    { what: 'a record that is gone', verdicts: { 'invoice-9': 'missing' } },
    { what: 'a product', verdicts: { 'product-1': 'not_here' } },
    {
      what: 'an invoice with its payment and the credit that it spent',
      verdicts: { 'entry-spent': 'carried', 'payment-1': 'carried', 'invoice-1': 'run' },
    },
    {
      what: 'an expense with its exchange difference',
      verdicts: { 'entry-fx': 'carried', 'expense-1': 'run' },
    },
    {
      what: 'what a closing holds',
      more: closed,
      verdicts: { 'invoice-1': 'in_closing', 'payment-1': 'in_closing', 'entry-opening': 'in_closing' },
    },
    {
      what: 'the same together with the closing',
      more: closed,
      verdicts: { 'invoice-1': 'run', 'entry-opening': 'run', 'closing-1': 'run' },
    },
    {
      what: 'a settled payment',
      more: settled,
      verdicts: { 'invoice-1': 'settled', 'payment-1': 'settled' },
    },
    {
      what: 'card money that has arrived, though it no longer pays a sale',
      more: { settlements: [aSettlement({ paymentIds: ['entry-opening'] })] },
      verdicts: { 'entry-opening': 'settled' },
    },
    {
      what: 'its customer',
      more: { settlements: [aSettlement({ paymentIds: ['entry-opening'] })] },
      verdicts: { 'invoice-1': 'run', 'customer-1': 'settled' },
    },
    {
      what: 'an open invoice whose payment lies in the closed period',
      options: { closedThrough: '2024-05-01' },
      verdicts: { 'invoice-1': 'closed_period', 'payment-1': 'closed_period', 'expense-1': 'run' },
    },
    {
      what: 'a lock that is overridden',
      options: { closedThrough: '2024-12-31', overrideLock: true },
      verdicts: { 'invoice-1': 'run', 'customer-1': 'run' },
    },
    {
      what: 'the return of an exchange, whose new goods stay',
      more: exchanged,
      verdicts: { 'invoice-1': 'has_return', 'invoice-2': 'has_exchange' },
    },
    {
      what: 'a whole exchange, whichever half was chosen first',
      more: exchanged,
      verdicts: { 'invoice-1': 'run', 'invoice-2': 'run', 'invoice-2-sale': 'run' },
    },
    { what: 'a customer whose invoice stays', verdicts: { 'customer-1': 'has_documents' } },
    {
      what: 'a customer whose project is still to be billed',
      more: { projects: [aProject({ customerId: 'customer-1' })] },
      verdicts: { 'invoice-1': 'run', 'customer-1': 'has_project' },
    },
    {
      what: 'a customer whose closing stays',
      more: { closings: [aClosing()] },
      verdicts: { 'invoice-1': 'run', 'customer-1': 'has_documents' },
    },
    {
      what: 'a customer whose opening balance lies in the closed period',
      options: { closedThrough: '2024-01-31' },
      verdicts: { 'invoice-1': 'run', 'customer-1': 'closed_period' },
    },
    {
      what: "an accountant's targets",
      options: { can: capabilitiesOf('accountant') },
      verdicts: { 'invoice-1': 'no_permission', 'payment-1': 'run', 'customer-1': 'no_permission' },
    },
    {
      what: 'a payment that he may not delete but whose invoice he may, and entries by their kinds',
      options: { can: { ...capabilitiesOf('manager'), deletePayments: false, manageExpenses: false } },
      verdicts: {
        'invoice-1': 'run',
        'payment-1': 'carried',
        'entry-fx': 'no_permission',
        'entry-opening': 'run',
      },
    },
    {
      what: 'the cash of his own that somebody else has put into a drawer',
      more: {
        payments: [aPayment({ drawerOf: 'ali', createdBy: 'huda' })],
        expenses: [anExpense({ id: 'expense-1', drawerOf: 'ali', createdBy: 'ali' })],
      },
      options: { uid: 'huda', can: { ...capabilitiesOf('manager'), adjustAccounts: false } },
      verdicts: { 'invoice-1': 'drawer_named', 'payment-1': 'drawer_named', 'expense-1': 'run' },
    },
  ])('judges $what', ({ verdicts, again = [], more, options }) => {
    const targets = targetsFor(...Object.keys(verdicts), ...again)
    const { run, carried, skipped } = preflightDeletes({ ...books, ...more }, targets, options)
    const found = [
      ...run.map(({ id }) => [id, 'run']),
      ...carried.map(({ id }) => [id, 'carried']),
      ...skipped.map(({ target, reason }) => [target.id, reason]),
    ]
    // Both sides are sorted, so this says nothing of the order of the run.
    expect(found.sort()).toEqual(Object.entries(verdicts).sort())
  })

  it('orders the run and counts it, a quote without its total', () => {
    const invoices = [anInvoice({ total: 9_000 }), anInvoice({ id: 'invoice-2', type: 'quote' })]
    // Shuffled across the kinds, with the second invoice ahead of the first to show that the order
    // within a kind is kept.
    const wanted = [
      'customer-1',
      'expense-1',
      'entry-opening',
      'invoice-2',
      'invoice-1',
      'payment-1',
      'closing-1',
    ]
    // The closing holds the first invoice and the opening entry, and they may go only because it
    // is among the targets too.
    const { run, totals } = preflightDeletes({ ...books, ...closed, invoices }, targetsFor(...wanted))

    // The payment is absent because its invoice carries it.
    expect(run).toEqual(
      targetsFor('closing-1', 'invoice-2', 'invoice-1', 'entry-opening', 'expense-1', 'customer-1'),
    )
    // Six are run: one closing, two invoices, one entry, one expense and one customer. Only the
    // payment counts as carried; the credit entry it spent goes along too, but nobody asked for
    // it. The invoices come to 9,000 because the quote adds nothing.
    expect(totals).toMatchObject({
      count: 6,
      carried: 1,
      byKind: { invoice: { count: 2, amount: 9_000 }, entry: { count: 1, amount: 10_000 } },
    })
    expect(totalsText(totals)).toBe('فاتورة نهائية واحدة، فاتورتين، حركة واحدة، مصروف واحد، زبون واحد')
    expect(confirmTitle(totals.count)).toBe('حذف 6 مستندات؟')
  })

  it('names what it skips, reason by reason', () => {
    const targets = targetsFor('invoice-9', 'entry-opening', 'payment-9')
    const { skipped } = preflightDeletes({ ...books, ...closed }, targets)

    // The two missing records share one group although the entry was named between them: payments
    // are judged before entries, and grouping follows the verdicts. With no record to describe,
    // their labels are just the word for the kind.
    expect(
      skippedByReason(skipped).map(({ text, items }) => [text, items.map(({ label }) => label)]),
    ).toEqual([
      ['لم يعد موجودًا', ['فاتورة', 'دفعة']],
      ['داخل فاتورة نهائية، احذفها قبله أو معه', ['رصيد سابق · سالم']],
    ])
  })
})
