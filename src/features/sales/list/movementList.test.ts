/*
 * Checks which documents each filter leaves and what the figures over them come to. Four documents
 * pass through `deriveAll` and `withDues` first, so paid, due and overdue are derived from
 * payments and dates and not written by hand. The last test builds its own two documents to tell
 * one customer's debt from another's.
 */
import { withDues } from '@/core/sales/dues'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { deriveAll } from '@/core/sales/paymentState'
import { anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { filterMovements, type MovementFilters, movementFigures, NO_FILTERS } from './movementList'

const [TODAY, EARLIER] = ['2026-03-10', '2026-03-01']

/**
 * The payments leave `paid` with nothing due, `late` with 7,000 and `back` with 2,000 still to be
 * given back. The large total of the quote would show at once if it were ever counted.
 */
const documents = withDues(
  deriveAll(
    [
      anInvoice({
        id: 'paid',
        number: '12',
        customerName: 'مكتبة النور',
        date: TODAY,
        total: 10_000,
        tags: ['t'],
      }),
      anInvoice({
        id: 'quote',
        type: 'quote',
        number: 'Q-3',
        customerName: 'علي',
        date: TODAY,
        total: 99_000,
      }),
      anInvoice({
        id: 'late',
        number: '120',
        customerName: '',
        date: EARLIER,
        dueDate: EARLIER,
        total: 7_000,
      }),
      anInvoice({
        id: 'back',
        type: 'return',
        number: 'R-4',
        customerName: 'علي',
        date: EARLIER,
        total: 3_000,
      }),
    ],
    [aPayment({ invoiceId: 'paid', amount: 10_000 }), aPayment({ invoiceId: 'back', amount: 1_000 })],
    TODAY,
  ),
)

/**
 * A case names only the filters it is about; the rest stay at `NO_FILTERS`.
 */
const listed = (filters: Partial<MovementFilters>) =>
  filterMovements(documents, { ...NO_FILTERS, ...filters })

// `#12` is trimmed and loses its sign, then matches as a part of both 12 and 120. A lone `#`
// leaves an empty text, which every number contains.
it.each<{ why: string; filters: Partial<MovementFilters>; ids: string }>([
  { why: 'unpaid takes returns and no quotes', filters: { type: 'unpaid' }, ids: 'late back' },
  { why: 'overdue', filters: { type: 'overdue' }, ids: 'late' },
  { why: 'a part of a number', filters: { search: ' #12 ' }, ids: 'paid late' },
  { why: 'a lone # is no question', filters: { search: '#' }, ids: 'paid quote late back' },
  { why: 'names are folded', filters: { search: 'مكتبه' }, ids: 'paid' },
  { why: 'digits are not', filters: { search: '١٢' }, ids: '' },
  { why: 'a walk-in has no name to find', filters: { search: 'نقدي' }, ids: '' },
  { why: 'with a tag', filters: { tag: 'with:t' }, ids: 'paid' },
  { why: 'all filters at once', filters: { tag: 'without:t', type: 'return', search: 'علي' }, ids: 'back' },
])('filters: $why', ({ filters, ids }) => {
  // Joining the ids checks their order as well, and an empty string stands for no match.
  expect(
    listed(filters)
      .map(({ id }) => id)
      .join(' '),
  ).toBe(ids)
})

// For `all`: 10,000 + 7,000 - 3,000 = 14,000 invoiced, 7,000 - 2,000 = 5,000 open, and the 9,000
// between them collected. The 5,000 also needs `late` and `back` to fall under one debtor; under
// two it would be 7,000.
it.each([
  { type: 'all', figures: { invoiced: 14_000, uncollected: 5_000, collected: 9_000, areReturns: false } },
  { type: 'quote', figures: { invoiced: 0, uncollected: 0, collected: 0, areReturns: false } },
  { type: 'return', figures: { invoiced: 3_000, uncollected: 2_000, collected: 1_000, areReturns: true } },
] as const)('adds up what "$type" lists', ({ type, figures }) => {
  expect(movementFigures(listed({ type }))).toEqual(figures)
})

it('takes nothing off what one customer owes for what another has coming', () => {
  const sale = anInvoice({ id: 'sale', customerId: 'owes', total: 5_000 })
  const back = anInvoice({ id: 'back', customerId: 'was paid up', type: 'return', total: 2_000 })
  // No payments are passed, so each document is due in full.
  const figuresOf = (...books: InvoiceRecord[]) => movementFigures(withDues(deriveAll(books, [], TODAY)))
  expect(figuresOf(sale, back).uncollected).toBe(5_000)
  // Under one customer the return does count: 5,000 - 2,000.
  expect(figuresOf(sale, { ...back, customerId: 'owes' }).uncollected).toBe(3_000)
})
