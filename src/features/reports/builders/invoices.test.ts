/*
 * Asks for the invoices report over the sample shop with different wishes, and checks which
 * documents it lists, in what order and with what totals. Some cases add documents to the shop or
 * drop its payments to reach states it doesn't hold by itself. The rest cover the title, the
 * notes, and what is refused or hidden.
 */
import { anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { capabilitiesOf } from '@/core/team/capabilities'
import { ask, headlineOf, reportOf, SHOP } from '@/features/reports/testing/shop'

/**
 * The document number is the second value of each digest row. When nothing matches there are no
 * rows, so the result is undefined.
 */
const numbersFor = (invoices: object, question = {}) =>
  reportOf('invoices', { ...question, invoices }).digest.rows?.map(([, number]) => number)

// With both "last" and "sort", the newest two are picked first and only then ordered by size,
// which gives 3 before 4. Both bounds are inclusive, so 30 to 30 finds a total of exactly 30.
// Unusable customer ids are passed over. The status "constructor" is a name that plain objects
// inherit, so it must not be taken for a known status.
it.each([
  { why: 'sales and returns, the newest first', wish: {}, numbers: ['4', '3', '2', '1'] },
  { why: 'what is still owed', wish: { status: 'open' }, numbers: ['3'] },
  { why: 'what is late', wish: { status: 'overdue' }, numbers: ['3'] },
  { why: 'no return by its payment', wish: { status: 'paid', type: 'return' }, numbers: undefined },
  { why: 'quotes that wait', wish: { status: 'open', type: 'quote' }, numbers: ['5'] },
  { why: 'the newest two, the larger first', wish: { last: 2, sort: 'largest' }, numbers: ['3', '4'] },
  { why: 'exactly thirty', wish: { min_total: 30, max_total: 30 }, numbers: ['2'] },
  { why: 'what holds a product, with or without its article', wish: { product: 'السكر' }, numbers: ['3'] },
  { why: 'one customer by id', wish: { customer_ids: ['salem', 7, ''] }, numbers: ['3'] },
  {
    why: 'everything when the wish makes no sense',
    wish: { status: 'constructor', last: 'x' },
    numbers: ['4', '3', '2', '1'],
  },
])('lists $why', ({ wish, numbers }) => {
  expect(numbersFor(wish)).toEqual(numbers)
})

it('adds up sales less returns, and shows whose they are', () => {
  const { view } = reportOf('invoices')
  // The total is net: the return is counted among the 4 documents but takes its value off the sum.
  expect(headlineOf(view)).toEqual({ العدد: '4', المجموع: '109', الباقي: '15', الربح: '33' })
  expect(view.sections[0]?.rows[1]?.cells).toEqual(['فاتورة 3', '10/05/2024', 'سالم', '25', '15', 'متأخرة'])
  expect(view.sections[0]?.total?.cells).toEqual(['المجموع (4 مستندات)', '', '', '109', '15', ''])
})

it('has no debts and no profit to tell of quotes', () => {
  const { view } = reportOf('invoices', { invoices: { type: 'quote' } })
  expect(headlineOf(view)).toEqual({ العدد: '1', قيمتها: '150' })
  expect(view.sections[0]?.columns.map(({ label }) => label)).toEqual([
    'المستند',
    'التاريخ',
    'الزبون',
    'القيمة',
    'الحالة',
  ])
  // Quotes have no column for the remaining debt, so the total row must shrink to five cells with
  // the headings.
  expect(view.sections[0]?.total?.cells).toHaveLength(5)
})

it('tells when one name meant several customers', () => {
  // A sale to a second customer, so that both ids in the wish match something and the note speaks
  // of two.
  const more = anInvoice({
    id: 'more',
    number: '6',
    customerId: 'huda',
    date: '2024-05-17',
    items: [anInvoiceLine()],
  })
  const ledger = { ...SHOP, invoices: [...(SHOP.invoices ?? []), more] }
  const wish = { customer_ids: ['salem', 'huda'], said: 'الجيران', type: 'sale' }
  const { view } = reportOf('invoices', { ledger, invoices: wish })
  expect(view.title).toBe('الفواتير: الجيران')
  expect(view.notes).toEqual(['تشمل زبونين اسمهم فيه «الجيران».'])
})

it('calls no sale unpaid whose goods all came back', () => {
  // Returns 5 at 5,000 each, 25,000 in all, tied by source id and line to the sale they came from.
  const items = [
    anInvoiceLine({ productId: 'sugar', qty: 5, unitPrice: 5_000, sourceId: 'credit', sourceLine: 0 }),
  ]
  const back = anInvoice({ id: 'b', type: 'return', date: '2024-05-19', customerId: 'salem', items })
  // Drops the sale's own payments, so that the return alone has to clear it.
  const payments = SHOP.payments?.filter(({ invoiceId }) => invoiceId !== 'credit')
  const ledger = { ...SHOP, payments, invoices: [...(SHOP.invoices ?? []), back] }
  const { view } = reportOf('invoices', { ledger, invoices: { type: 'sale' } })
  expect(view.sections[0]?.rows[0]?.cells.slice(-2)).toEqual(['·', 'رجعت كل أصنافها'])
  // Having no payment is not enough to be unpaid: with everything returned, nothing is left to
  // collect.
  expect(reportOf('invoices', { ledger, invoices: { status: 'unpaid' } }).digest.figures?.count).toBe(0)
})

it('bears the name that was said only where it chose the documents', () => {
  // Without customer ids the spoken name filtered nothing, so a title bearing it would promise a
  // narrower list than the one shown.
  expect(reportOf('invoices', { invoices: { said: 'سالم' } }).view.title).toBe('الفواتير')
})

it('refuses a stranger, and keeps the profit from who may not see it', () => {
  // Uses ask rather than reportOf because the answer expected here is an error, not a report.
  expect(ask('invoices', { target: 'غريب' })).toMatchObject({ error: 'not_found' })
  const can = capabilitiesOf('cashier')
  expect(reportOf('invoices', { can }).digest.figures).not.toHaveProperty('profit')
})
