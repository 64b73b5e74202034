/*
 * Checks how much each sale and return still asks for once returns are set against the sales they
 * undo. Most cases derive the payment state of a few documents first and pass the result to
 * withDues, which needs the remaining amounts. The last one follows the links between documents
 * instead.
 */
import { anInvoice, anInvoiceLine, aPayment } from '@/core/sales/testing/fixtures'
import { linkedIds, withDues } from './dues'
import type { InvoiceRecord } from './invoice'
import { deriveAll } from './paymentState'

/**
 * Fixed, so that what is overdue doesn't hang on the day the tests run.
 */
const TODAY = '2024-05-31'

/**
 * Ten pieces at 1,000, so a sale comes to 10,000 unless the fields change it.
 */
const aSale = (id: string, fields: Partial<InvoiceRecord> = {}) =>
  anInvoice({ id, items: [anInvoiceLine({ qty: 10, unitPrice: 1_000 })], ...fields })

const backOf = (...parts: [saleId: string, qty: number][]) =>
  anInvoice({
    id: 'back',
    type: 'return',
    items: parts.map(([sourceId, qty]) => anInvoiceLine({ qty, unitPrice: 1_000, sourceId, sourceLine: 0 })),
  })

type Case = {
  of: string
  back: InvoiceRecord
  /**
   * Keyed by document id. Under "back" it is money refunded to the customer, which lowers what the
   * return can still take off the sales.
   */
  paid: Record<string, number>
  due: Record<string, number>
}

// Where a return of 14,000 had 3,600 refunded, 10,400 is left. Sale b has no goods left but asks
// for 10,000, so it is served first; the last 400 bring a from 1,000 to 600.
it.each<Case>([
  { of: 'an unpaid sale', back: backOf(['a', 3]), paid: {}, due: { a: 7_000, b: 10_000, back: 0 } },
  {
    of: 'a paid sale, whose worth is his until it is given back',
    back: backOf(['a', 3]),
    paid: { a: 10_000, back: 1_000 },
    due: { a: 0, b: 10_000, back: 2_000 },
  },
  {
    of: 'a sale that was paid in part',
    back: backOf(['a', 3]),
    paid: { a: 8_000 },
    due: { a: 0, b: 10_000, back: 1_000 },
  },
  { of: 'two sales', back: backOf(['a', 1], ['b', 4]), paid: {}, due: { a: 9_000, b: 6_000, back: 0 } },
  {
    of: 'a part of one sale and all of another, with some of it given back',
    back: backOf(['a', 4], ['b', 10]),
    paid: { a: 9_000, back: 3_600 },
    due: { a: 600, b: 0, back: 0 },
  },
  {
    of: 'a sale that it names as a whole',
    back: anInvoice({ id: 'back', type: 'return', total: 3_000, returnOfId: 'a' }),
    paid: {},
    due: { a: 7_000, b: 10_000, back: 0 },
  },
  {
    of: 'no known sale',
    back: anInvoice({ id: 'back', type: 'return', total: 3_000 }),
    paid: {},
    due: { a: 10_000, b: 10_000, back: 3_000 },
  },
])('a return of $of leaves $due', ({ back, paid, due }) => {
  const payments = Object.entries(paid).map(([invoiceId, amount]) => aPayment({ invoiceId, amount }))
  const documents = withDues(deriveAll([aSale('a'), aSale('b'), back], payments, TODAY))
  expect(Object.fromEntries(documents.map((document) => [document.id, document.due]))).toEqual(due)
})

it('shares a return among its sales by what their goods cost after discount', () => {
  const halfPrice = aSale('a', { discount: { mode: 'percent', value: 50 } })
  // The goods of a are worth 1,000 after its discount and those of b 2,000, so the 3,000 splits
  // one to two. Split by quantity, each would get 1,500.
  const back = { ...backOf(['a', 2], ['b', 2]), total: 3_000 }
  const [a, b] = withDues(deriveAll([halfPrice, aSale('b'), back], [], TODAY))
  expect([a?.due, b?.due]).toEqual([4_000, 8_000])
})

it('neither asks for a sale that came back whole nor calls it late', () => {
  const late = { dueDate: '2024-05-01' }
  const documents = [aSale('a', late), aSale('b', late), backOf(['a', 10], ['b', 9])]
  expect(withDues(deriveAll(documents, [], TODAY))).toMatchObject([
    { due: 0, isReturned: true, overdue: false },
    { due: 1_000, isReturned: false, overdue: true },
    { due: 0, isReturned: false },
  ])
})

it('finds all that the dues of a document depend on, and nothing else', () => {
  // Takes its own id, since backOf names every return "back".
  const another = { ...backOf(['b', 1], ['c', 1]), id: 'another' }
  const documents = [aSale('a'), aSale('b'), aSale('c'), aSale('d'), backOf(['a', 1], ['b', 1]), another]
  const idsFor = (at: number) => linkedIds(documents[at] as InvoiceRecord, documents).sort()
  // From a the path runs through back to b, then through another to c. The ids are sorted because
  // they come in the order of discovery.
  expect(idsFor(0)).toEqual(['a', 'another', 'b', 'back', 'c'])
  expect(idsFor(3)).toEqual(['d'])
})
