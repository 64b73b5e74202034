/*
 * Checks what a customer's credit leaves of his debts in the debtors' list, in the aging buckets
 * and in the late total. Fixture documents pass through derivation without payments and go, with
 * entries on the account, into the functions under test; an entry below zero is in the customer's
 * favour. Days are counted from a fixed `today`, so the results do not move with the clock. One
 * property ties the list to the buckets, as both must add up to the same debt.
 */
import fc from 'fast-check'
import { withDues } from '@/core/sales/dues'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { deriveAll } from '@/core/sales/paymentState'
import { anInvoice, aPartyEntry } from '@/core/sales/testing/fixtures'
import { addDays } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { ageDebts, agingShare, overdueOwed, summariseDebtors } from './debtors'

const today = '2024-05-10'
const daysAgo = (days: number) => addDays(today, -days)
/**
 * Lateness is settled here, against the fixed day: `summariseDebtors` and `overdueOwed` take no
 * day and read `overdue` off the documents.
 */
const unpaid = (...documents: Partial<InvoiceRecord>[]) => deriveAll(documents.map(anInvoice), [], today)
const NO_DEBT = { current: 0, d30: 0, d60: 0, d90: 0, over90: 0 }

describe('summariseDebtors', () => {
  it("nets a customer's sales, returns and entries, and leaves quotes and suppliers out", () => {
    const documents = unpaid(
      { total: 700, dueDate: '2024-06-01' },
      { total: 500, dueDate: daysAgo(1), customerName: 'اسم أحدث' },
      { total: 200, type: 'return' },
      { total: 900, type: 'quote' },
    )
    // The supplier's entry bears the customer's own id, so only `party` keeps it out of his
    // account.
    const entries = [aPartyEntry({ amount: -800 }), aPartyEntry({ party: 'supplier', partyId: 'customer-1' })]
    // Sales of 1200 less 200 returned and 800 credited leave 200. The 1000 in his favour pays the
    // 500 due yesterday first, then 500 of the 700, so one sale stays open, due in June and not
    // late. The name is that of his first document.
    expect(summariseDebtors(documents, entries)).toEqual([
      {
        customerId: 'customer-1',
        customerName: 'سالم',
        remaining: 200,
        invoiceCount: 1,
        nextDue: '2024-06-01',
        overdue: false,
      },
    ])
  })

  it('counts only the documents that still ask for something', () => {
    const sale = anInvoice({ id: 'sale', total: 700 })
    const back = anInvoice({ id: 'back', type: 'return', returnOfId: 'sale', total: 200 })
    // The return takes 200 off its own sale, which leaves 500 due on one document. It must not
    // count as a second one.
    const documents = withDues(deriveAll([sale, back], [], today))
    expect(summariseDebtors(documents)).toMatchObject([{ remaining: 500, invoiceCount: 1 }])
  })

  it('gathers debts without an id by name, names customers as they are called now, and drops who is in credit', () => {
    const documents = unpaid(
      { total: 500 },
      { total: 40, customerId: 'renamed' },
      { total: 30, customerId: undefined, customerName: ' علي' },
      { total: 30, customerId: undefined, customerName: 'علي ' },
    )
    // The first entry turns 500 into -300, which drops that customer. The other two customers have
    // no document to take a name from: one gets it from the map, the other falls back to
    // `NAMELESS`.
    const entries = [
      aPartyEntry({ amount: -800 }),
      aPartyEntry({ partyId: 'known', amount: 20 }),
      aPartyEntry({ partyId: 'deleted', amount: 10 }),
    ]
    const rows = summariseDebtors(
      documents,
      entries,
      new Map(Object.entries({ known: 'منى', renamed: 'شركة سالم' })),
    )
    expect(rows.map((row) => `${row.customerName} ${row.remaining}`)).toEqual([
      'علي 60',
      'شركة سالم 40',
      'منى 20',
      'بدون اسم 10',
    ])
  })

  it('puts the late first, then the sooner due, then the larger debt', () => {
    const documents = unpaid(
      { customerId: 'undated', total: 900 },
      { customerId: 'june, small', total: 10, dueDate: '2024-06-01' },
      { customerId: 'june, large', total: 20, dueDate: '2024-06-01' },
      { customerId: 'today', total: 5, dueDate: today },
      { customerId: 'late', total: 1, dueDate: daysAgo(1) },
    )
    // What falls due today is not late yet, and having no due day ranks last even with the largest
    // debt, 900.
    const order = summariseDebtors(documents).map((row) => row.customerId)
    expect(order).toEqual(['late', 'today', 'june, large', 'june, small', 'undated'])
  })
})

describe('ageDebts', () => {
  it.each([
    [0, 'current'],
    [1, 'd30'],
    [30, 'd30'],
    [31, 'd60'],
    [60, 'd60'],
    [61, 'd90'],
    [90, 'd90'],
    [91, 'over90'],
  ])('puts a debt due %i days ago into %s', (days, bucket) => {
    // The document's own day lies 200 days back, so a bucket other than `over90` proves that the
    // due day was used.
    const documents = unpaid({ total: 100, date: daysAgo(200), dueDate: daysAgo(days) })
    expect(ageDebts(documents, [], today)).toEqual({ ...NO_DEBT, [bucket]: 100 })
  })

  it("lets credit pay off its owner's oldest debts, and nobody else's", () => {
    // The newer sale is listed first on purpose. The 350 must still clear the 300 from 100 days
    // ago, and its last 50 leave 350 of the 400.
    const documents = unpaid({ total: 400, date: daysAgo(10) }, { total: 300, date: daysAgo(100) })
    const entries = [aPartyEntry({ amount: -350 }), aPartyEntry({ partyId: 'another', amount: -999 })]
    expect(ageDebts(documents, entries, today)).toEqual({ ...NO_DEBT, d30: 350 })
  })

  it("adds up to the debtors' list", () => {
    const customerId = fc.constantFrom('a', 'b', 'c')
    const date = fc.nat(150).map(daysAgo)
    const type = fc.constantFrom('sale', 'return', 'quote')
    const documents = fc.array(fc.record({ customerId, date, type, total: fc.nat(500) }))
    const entries = fc.array(
      fc.record({ partyId: customerId, date, amount: fc.integer({ min: -500, max: 500 }) }),
    )
    fc.assert(
      fc.property(documents, entries, (documentFields, entryFields) => {
        // As a tuple, the pair can be spread into both functions, which then judge the same books.
        const books = [unpaid(...documentFields), entryFields.map(aPartyEntry)] as const
        const aged = sumOf(Object.values(ageDebts(...books, today)), (bucket) => bucket)
        expect(aged).toBe(sumOf(summariseDebtors(...books), (row) => row.remaining))
      }),
    )
  })
})

it('counts as late only what credit leaves of late sales', () => {
  const documents = unpaid(
    { total: 300, dueDate: daysAgo(5) },
    { total: 900, dueDate: today },
    { total: 50, dueDate: daysAgo(5), customerId: 'covered' },
  )
  // The opening balance is the oldest debt and takes 100 of the 150, so 50 is left for the late
  // 300. It is no sale, so it would not count as late itself. The customer whose 50 is covered
  // drops out of `parties`.
  const entries = [
    aPartyEntry({ kind: 'opening', amount: 100, date: daysAgo(200) }),
    aPartyEntry({ amount: -150 }),
    aPartyEntry({ partyId: 'covered', amount: -50 }),
  ]
  expect(overdueOwed(documents, entries)).toEqual({ total: 250, parties: 1 })
})

it('keeps a share of the debts between 0 and 1', () => {
  const buckets = { ...NO_DEBT, current: 300, d60: 100 }
  // All that is owed is 400, so 100 gives 0.25. 500 is held at 1 and -5 at 0, and with nothing
  // owed the share is 0 instead of a division by zero.
  expect([100, 500, -5].map((amount) => agingShare(amount, buckets))).toEqual([0.25, 1, 0])
  expect(agingShare(100, NO_DEBT)).toBe(0)
})
