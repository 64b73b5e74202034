/*
 * Checks that old invoices can be turned into totals of past sales without changing what a
 * customer owes. One test follows a small set of books through the whole plan, a table goes
 * through the reasons for which an invoice stays, and another test covers quotes and months. The
 * last makes up random sales and compares the balances before and after, which is the rule that
 * the others rest on.
 */
import fc from 'fast-check'

import { IMPORTED_PREFIX } from '@/core/records/marks'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { aCustomer, anInvoice, anInvoiceLine, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { customerBalances, planRepair, type RepairBooks } from './repairPlan'

/**
 * An invoice whose notes begin like those of an imported one. Its date lies before the start of
 * the books, so that by itself nothing holds it back.
 */
const flat = (id: string, fields: Partial<InvoiceRecord> = {}) =>
  anInvoice({ id, number: id, notes: `${IMPORTED_PREFIX}${id}] `, date: '2023-06-01', ...fields })

/**
 * The first day of the books. What is dated on it already counts as inside them.
 */
const START = { startDate: '2024-01-01', mode: 'flat' } as const

it('moves old sales into daily totals, and what is owed on them into opening balances', () => {
  const opening = aPartyEntry({ id: 'old', kind: 'opening', amount: 100_000, date: '2023-01-01' })
  const costed = [anInvoiceLine({ unitPrice: 9_000, costAtSale: 4_000, qty: 2 })]
  const plan = planRepair(
    {
      customers: [aCustomer()],
      entries: [opening],
      invoices: [
        flat('a', { total: 20_000 }),
        flat('b', { type: 'return', total: 5_000 }),
        flat('c', { date: '2023-06-02', items: costed, customerId: 'customer-2' }),
        anInvoice({ id: 'real' }),
      ],
      payments: [aPayment({ id: 'p', invoiceId: 'c', amount: 18_000, date: '2023-06-02' })],
    },
    START,
  )
  // The sale of 20_000 less the return of 5_000 leaves 15_000, which raises the opening balance
  // from 100_000 to 115_000. Invoice c is 2 × 9_000 and paid in full, so its customer gets no
  // opening. Its cost of 2 × 4_000 is known, while that of the first day is not and stays out. The
  // total is 20_000 - 5_000 + 18_000.
  expect(plan).toEqual({
    startDate: '2024-01-01',
    targets: ['a', 'b', 'c'].map((id) => ({ kind: 'invoice', id })),
    payments: 1,
    rows: [
      {
        id: 'd-2023-06-01',
        period: 'day',
        date: '2023-06-01',
        sales: 20_000,
        returns: 5_000,
        invoices: 1,
        lines: [],
        outcome: 'add',
      },
      {
        id: 'd-2023-06-02',
        period: 'day',
        date: '2023-06-02',
        sales: 18_000,
        cost: 8_000,
        invoices: 1,
        lines: [],
        outcome: 'add',
      },
    ],
    openings: [{ customerId: 'customer-1', name: 'سالم', add: 15_000, prior: opening, next: 115_000 }],
    kept: [],
    total: 33_000,
    owed: 15_000,
  })
})

/**
 * Another day of the same month as the flat invoices, so it clashes with them only when they are
 * folded into months.
 */
const day = { id: 'd-2023-06-09', period: 'day', date: '2023-06-09', sales: 1 } as const

// Each case has one invoice and one thing that stands in its way. The last reason, the closed
// period, comes from the check before deletion; the others come from the plan's own rules.
it.each<[reason: string, books: RepairBooks]>([
  ['بعد بداية الدفاتر', { invoices: [flat('a', { date: '2024-01-01' })] }],
  [
    'عليها دفعة بعد بداية الدفاتر',
    { invoices: [flat('a')], payments: [aPayment({ invoiceId: 'a', date: '2024-01-01' })] },
  ],
  [
    'دُفعت من رصيد الزبون',
    {
      invoices: [flat('a')],
      payments: [aPayment({ invoiceId: 'a', date: '2023-06-01', fromBalance: true })],
    },
  ],
  [
    'مدفوعة بأكثر من قيمتها',
    { invoices: [flat('a')], payments: [aPayment({ invoiceId: 'a', date: '2023-06-01', amount: 11_000 })] },
  ],
  ['عليها باقٍ ولا زبون مسمّى عليها', { invoices: [flat('a', { customerId: undefined })] }],
  [
    'اليوم أو الشهر مسجّل في المبيعات المرحّلة من قبل',
    { invoices: [flat('a')], priorSales: [{ ...day, date: '2023-06-01', id: 'd-2023-06-01' }] },
  ],
  ['داخل فترة مقفلة', { invoices: [flat('a')], settings: { booksClosedThrough: '2023-06-01' } }],
])('keeps an invoice: %s', (reason, books) => {
  expect(planRepair(books, START)).toMatchObject({ targets: [], kept: [{ id: 'a', reason }] })
})

it('takes an invoice of another day than the totals that stand there, and never a quote', () => {
  const invoices = [flat('a'), flat('q', { type: 'quote' })]
  const options = { startDate: '2024-01-01', ids: ['a', 'q'] }
  const books = { invoices, priorSales: [day] }
  // The quote was asked for by id and is still passed over. It does not turn up among the kept
  // ones either, as the next expectation shows.
  expect(planRepair(books, options).targets).toEqual([{ kind: 'invoice', id: 'a' }])
  // Made into a month, it would count that day again.
  expect(planRepair(books, { ...options, fold: 'month' }).kept).toMatchObject([{ id: 'a' }])
})

// Sales and returns of two customers, unpaid, paid in part or in full, in random mixtures of up to
// eight.
it('changes nobody’s balance', () => {
  const sale = fc.record({
    customerId: fc.constantFrom('salem', 'muna'),
    type: fc.constantFrom('sale', 'return'),
    total: fc.integer({ min: 1, max: 9_000 }),
    paid: fc.integer({ min: 0, max: 9_000 }),
  })
  fc.assert(
    fc.property(fc.array(sale, { maxLength: 8 }), (sales) => {
      // The place in the list serves as the id, by which the payment below finds its invoice.
      const invoices = sales.map(({ paid: _, ...fields }, at) =>
        flat(String(at), fields as Partial<InvoiceRecord>),
      )
      // A payment above the total is left out, since such an invoice would be kept back and the
      // test expects none to be.
      const payments = sales.flatMap(({ paid, total }, at) =>
        paid > 0 && paid <= total
          ? aPayment({ id: `p${at}`, invoiceId: String(at), amount: paid, date: '2023-06-01' })
          : [],
      )
      const books = { invoices, payments, entries: [] }
      const { openings, kept } = planRepair(books, START)
      // Here next is the whole opening balance, as these books had no entries before.
      const entries = openings.map(({ customerId, next }) =>
        aPartyEntry({ id: customerId, partyId: customerId, kind: 'opening', amount: next }),
      )
      // The books as they would be afterwards: the invoices and their payments are gone and the
      // opening balances alone carry the debts.
      const after = customerBalances({ entries, payments: [], invoices: [] })
      expect(kept).toEqual([])
      for (const [customerId, balance] of customerBalances(books)) {
        // A customer whose sales and returns cancel out gets no opening, which must equal a
        // balance of zero.
        expect(after.get(customerId) ?? 0).toBe(balance)
      }
    }),
  )
})
