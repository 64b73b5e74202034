/*
 * Drives the store with random writes and compares what its views show with the same figures
 * worked out by the plain rules from a clone of the data. The views remember earlier results, so
 * the histories mix looks with writes that nobody looks at, and a view may have to catch up with
 * several at once. A second test guards identity: an open invoice that did not change has to stay
 * the same object.
 */
import fc from 'fast-check'

import { pendingOn } from '@/core/money/onTheWay'
import { CARD_RAIL } from '@/core/money/rails'
import { aSettlement } from '@/core/money/testing/fixtures'
import { withCover } from '@/core/parties/covered'
import { mostPressingFirst, summariseDebtors } from '@/core/parties/debtors'
import { documentRowOrder, documentRows } from '@/core/parties/documentRows'
import { underNameNow } from '@/core/parties/nameNow'
import type { StoredRecord } from '@/core/records/record'
import { newestFirst } from '@/core/records/record'
import { rewritten } from '@/core/records/testing/rewritten'
import { duplicateNumbers } from '@/core/sales/documentNumbers'
import { withDues } from '@/core/sales/dues'
import { isLedgerDoc } from '@/core/sales/invoice'
import { deriveAll } from '@/core/sales/paymentState'
import { aCustomer, anInvoice, anInvoiceLine, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { strayStock, withStockNow } from '@/core/stock/stockNow'
import { aProduct, aStockMove } from '@/core/stock/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { getData, publishData, publishRows, replaceData } from '@/store/state/snapshot'
import { useDocumentRows } from '@/store/views/documents'
import { useInvoices, useOpenLedger } from '@/store/views/invoices'
import { useNumberClashes } from '@/store/views/numberClashes'
import { useDebtors } from '@/store/views/parties'
import { useOnTheWay } from '@/store/views/takings'
import { productsNow } from './products'

/**
 * Spreading the string gives five one-letter ids. Invoices, payments, entries, settlements and
 * moves all draw from them, so writes often replace a record, and links often hit one that exists
 * or was just removed.
 */
const anyId = fc.constantFrom(...'abcde')
/**
 * With three days many documents fall on the same one, which puts the tie-breaks of the sort
 * orders to the test.
 */
const anyDay = fc.constantFrom('2024-05-01', '2024-05-02', '2024-05-03')
const anyParty = fc.constantFrom(undefined, 'ali', 'huda')
/**
 * Totals run from 0 to 4, so a payment of 1 to 4 can leave a document short, settle it exactly or
 * overpay it.
 */
const anyAmount = fc.integer({ min: 1, max: 4 })

const anyProduct = fc.constantFrom('rice', 'oil')

/** On a return it takes goods back from one of the others. */
const anyLine = fc
  .record({ productId: anyProduct, qty: fc.nat(2), sourceId: anyId, sourceLine: fc.nat(1) })
  .map(anInvoiceLine)

/**
 * One generator for each collection that the views read here. The narrow choices are meant to
 * clash: three numbers for five ids give duplicate numbers, and one group id ties payments and
 * entries together.
 */
const RECORDS = {
  invoices: fc
    .record({
      id: anyId,
      number: fc.constantFrom('1', '2', '3'),
      type: fc.constantFrom('sale' as const, 'sale' as const, 'return' as const, 'quote' as const),
      date: anyDay,
      dueDate: fc.option(anyDay, { nil: undefined }),
      createdAt: fc.constantFrom(undefined, '2024-05-01T08:00:00.000Z', '2024-05-01T09:00:00.000Z'),
      customerId: anyParty,
      customerName: fc.constantFrom('', 'منى'),
      total: fc.nat(4),
      items: fc.array(anyLine, { minLength: 1, maxLength: 2 }),
    })
    .map(anInvoice),
  payments: fc
    .record({
      id: anyId,
      invoiceId: anyId,
      amount: anyAmount,
      date: anyDay,
      method: fc.constantFrom('cash', 'card'),
      groupId: fc.constantFrom(undefined, 'g'),
      receiptNumber: fc.constantFrom(undefined, 7),
    })
    .map(aPayment),
  entries: fc
    .record({
      id: anyId,
      party: fc.constantFrom('customer' as const, 'supplier' as const),
      partyId: fc.constantFrom('ali', 'huda'),
      kind: fc.constantFrom('credit' as const, 'opening' as const, 'adjustment' as const),
      amount: fc.integer({ min: -3, max: 3 }),
      method: fc.constantFrom(undefined, 'card'),
      groupId: fc.constantFrom(undefined, 'g'),
      receiptNumber: fc.constantFrom(undefined, 7),
    })
    .map((entry) => aPartyEntry({ ...entry, wasPayment: entry.party === 'customer' || undefined })),
  settlements: fc.record({ id: anyId, paymentIds: fc.array(anyId, { maxLength: 2 }) }).map(aSettlement),
  catalog: fc
    .record({
      id: anyProduct,
      costAnchor: fc.constantFrom(undefined, { qty: 5, cost: 0 }),
      trackStock: fc.boolean(),
    })
    .map(aProduct),
  stockMoves: fc
    .record({
      id: anyId,
      productId: anyProduct,
      qty: fc.constantFrom(-1, -2),
      invoiceId: fc.option(anyId, { nil: undefined }),
    })
    .map(aStockMove),
  customers: fc
    .record({ id: fc.constantFrom('ali', 'huda'), name: fc.constantFrom('علي', 'هدى') })
    .map(aCustomer),
}

type Name = keyof typeof RECORDS

/**
 * Removals draw from the letters, so they never hit a product or a customer, whose ids are words:
 * those are added or replaced, but do not go. A removal may also name an id that is not there, or
 * one that the same write puts.
 */
const anyWrite = fc.oneof(
  ...(Object.keys(RECORDS) as Name[]).map((name) =>
    fc.record({
      name: fc.constant(name),
      put: fc.array<StoredRecord>(RECORDS[name], { maxLength: 3 }),
      removed: fc.array(anyId, { maxLength: 1 }),
    }),
  ),
)

function write({
  name,
  put,
  removed,
}: {
  name: Name
  put: readonly StoredRecord[]
  removed: readonly string[]
}) {
  // Reads the rows at the moment of writing, so that several writes to one collection in a step
  // build on each other.
  publishRows(name, rewritten<StoredRecord>(getData()[name] ?? [], { put, removed }))
}

/** What the screens show, and what the rules say of books of which nothing is remembered. */
function shownAndTrue() {
  // Views remember by object, and the clone has new ones, so the expected side cannot borrow an
  // earlier result, right or wrong.
  const books = structuredClone(getData())
  // The order of steps counts: payments are joined first, then the newest go first, then returns
  // are set against sales, and credit on account covers what is left.
  const dues = withDues(deriveAll(books.invoices, books.payments).sort(newestFirst))
  const all = withCover(dues, books.entries)
  // Unequal rather than less, so an overpaid document is open too: a total of 3 with 4 paid stays
  // in the list.
  const open = all.filter((document) => isLedgerDoc(document) && document.paid !== document.total)
  const names = new Map(books.customers?.map(({ id, name }) => [id, name]))
  return [
    [useInvoices.read(), all.map((document) => underNameNow(document, books.customers))],
    [useOpenLedger.read(), open],
    [useDebtors.read(), summariseDebtors(open, books.entries, names).sort(mostPressingFirst)],
    [useOnTheWay.read()?.pending, pendingOn(CARD_RAIL, books)],
    [useNumberClashes.read(), duplicateNumbers(books.invoices)],
    [productsNow(), withStockNow({ ...books, strays: strayStock(books) })],
    [useDocumentRows.read(true), documentRows(books, true).sort(documentRowOrder)],
  ]
}

/**
 * The store outlives a single run, so each run has to begin by replacing its data; otherwise
 * records of the last one would leak in.
 */
function openEmptyBooks() {
  replaceData({})
  const none = { invoices: [], payments: [], entries: [], settlements: [], customers: [], expenses: [] }
  publishData({ ...none, catalog: [], stockMoves: [], purchases: [] })
}

it('shows what would be worked out from nothing, whenever it is looked at', () => {
  // A step that is not looked at leaves its writes for a later look, and a view then has to take
  // in the changes of several steps together.
  const anyStep = fc.record({ writes: fc.array(anyWrite, { maxLength: 3 }), isLookedAt: fc.boolean() })
  fc.assert(
    fc.property(fc.array(anyStep, { minLength: 2, maxLength: 15 }), (steps) => {
      openEmptyBooks()
      for (const { writes, isLookedAt } of steps) {
        writes.forEach(write)
        if (isLookedAt) for (const [shown, expected] of shownAndTrue()) expect(shown).toEqual(expected)
      }
    }),
    { numRuns: 300 },
  )
})

// Screens can skip a row whose object is the same, so identity is part of what the views promise.
it('leaves a derived invoice the same object until its own state changes', () => {
  openEmptyBooks()
  const dueDate = isoDay()
  publishData({ invoices: ['a', 'b', 'c'].map((id) => anInvoice({ id, dueDate })) })
  const before = useOpenLedger.read()
  // The payment of 1 goes to b, while the other one names an invoice that does not exist and must
  // disturb nobody.
  publishRows(
    'payments',
    rewritten([aPayment({ id: 'x', invoiceId: 'gone' })], { put: [aPayment({ invoiceId: 'b', amount: 1 })] }),
  )
  // Rows are compared by position: a and c are the same objects as before, and b is a new one in
  // its old place.
  expect(useOpenLedger.read()?.map((row, at) => row === before?.[at])).toEqual([true, false, true])
})
