/*
 * Checks the kept journal against the one that the posting rules derive from nothing. The first
 * test runs random books through edits, removals and returns of records, and compares after every
 * step, so each journal is mended from the one before. The others pin single cases: a sale that
 * must not cause a new sort, goods that share one purchase, a payment that must leave other
 * entries alone, and a drawer that depends on cash handed over later.
 */
import fc from 'fast-check'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { trialBalance } from '@/core/accounting/statements/trialBalance'
import { randomBooks } from '@/core/accounting/testing/randomBooks'
import type { Shift } from '@/core/money/shift'
import { anExpense, aShift } from '@/core/money/testing/fixtures'
import { changesBetween } from '@/core/records/changes'
import type { StoredRecord } from '@/core/records/record'
import { rewritten } from '@/core/records/testing/rewritten'
import type { Payment } from '@/core/sales/payment'
import { anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { aProduct, aStockMove } from '@/core/stock/testing/fixtures'
import { compareText } from '@/core/values/arabicText'
import { isoTime } from '@/core/values/days'
import { keptJournal } from './journal'

/**
 * Copies before it sorts, because `sort` would reorder the caller's own rows.
 */
const inOrderOfIds = (rows: readonly StoredRecord[]) => [...rows].sort((a, b) => compareText(a.id, b.id))

/**
 * Ids of journal entries, not of payments: the entry of payment `record-7` is `payment:record-7`.
 * Some may name payments that the books do not have.
 */
const PAID = Array.from({ length: 60 }, (_, serial) => `payment:record-${serial}`)

/** One in three is a rep's handover into such a drawer. */
const countedDrawer = (shift: Shift, place: number): Shift => ({
  ...shift,
  ...(place % 3 === 1 && { repCash: true, openedBy: 'rep', drawerOf: shift.openedBy, countedEntries: PAID }),
  openedAt: isoTime(Date.parse(shift.closedAt ?? shift.openedAt) - 30 * 3_600_000),
  counted: 5_000,
  variance: shift.id.length % 2 ? 1_000_000 : -1_000_000,
  followsBooks: place % 6 !== 4,
})

/** The second lacks a thousand dinars, less what today's books let the first hold too much. */
const MATCHED_AND_SHORT = [
  aShift({
    ...{ id: 'matched', openedAt: '2024-01-01T00:00:00.000Z', closedAt: '2024-01-01T12:00:00.000Z' },
    ...{ counted: 5_000, variance: 0, followsBooks: true },
  }),
  aShift({
    ...{ id: 'short', openedAt: '2024-01-09T08:00:00.000Z', closedAt: '2024-01-09T12:00:00.000Z' },
    ...{ float: 1_000_000, counted: 0, variance: -1_000_000, followsBooks: true },
  }),
]

it('is the journal that would be derived from nothing, as records come, change and go', () => {
  const anyStep = fc.record({ pick: fc.nat(), isEdit: fc.boolean() })
  fc.assert(
    fc.property(
      randomBooks,
      fc.array(anyStep, { minLength: 1, maxLength: 12 }),
      ({ books, settings }, steps) => {
        // The two fixed shifts are added even where the random books have none, so drawers are
        // counted in every run.
        const shifts = [...(books.shifts?.map(countedDrawer) ?? []), ...MATCHED_AND_SHORT]
        const lists = new Map<string, readonly StoredRecord[]>(
          Object.entries({ ...books, shifts }).map(([name, rows]) => [
            name,
            inOrderOfIds(rows as readonly StoredRecord[]),
          ]),
        )
        // Taken once, before the first step, so a record that was removed can be picked again and
        // come back as it was.
        const records = [...lists].flatMap(([name, rows]) => rows.map((record) => ({ name, record })))
        for (const { pick, isEdit } of steps) {
          // The remainder keeps any pick within the list: with 10 records, pick 23 chooses the one
          // at index 3.
          const chosen = records[pick % records.length]
          if (!chosen) continue
          const { name, record } = chosen
          const rows = lists.get(name) ?? []
          // The same fields are laid over a record of whatever collection. They move it to another
          // customer, day and time of writing, so its entries may have to leave one group and join
          // another. Pick 7 gives `customer-1`.
          const edited = {
            ...record,
            customerId: `customer-${pick % 3}`,
            customerName: `اسم ${pick}`,
            date: '2024-01-05',
            createdAt: undefined,
          }
          const isThere = rows.some(({ id }) => id === record.id)
          // Three cases: an edit puts the changed record, even if it was gone; without an edit, a
          // record that is there is removed, and one that is gone is put back.
          const writes = isThere && !isEdit ? { removed: [record.id] } : { put: [isEdit ? edited : record] }
          lists.set(name, rewritten(rows, writes))

          const ledger = { ...Object.fromEntries(lists), settings }
          const journal = keptJournal(ledger)
          expect(journal).toEqual(journalOfLedger(ledger))
          // The copy is a new array, so nothing remembered for the kept journal can serve it, and
          // a balance carried over wrongly shows as a difference.
          for (const from of [undefined, '2024-01-03'])
            expect(trialBalance(journal, from)).toEqual(trialBalance([...journal], from))
        }
      },
    ),
    { numRuns: 200 },
  )
})

it('is mended, and not sorted anew, by a sale where no goods open the books', () => {
  // Stock is not tracked, so a change to the product brings no goods that would open the books.
  const catalog = [aProduct({ trackStock: false })]
  const invoices = [anInvoice({ id: 'a' })]
  const before = keptJournal({ catalog, invoices })
  const after = keptJournal({
    catalog: rewritten(catalog, { put: [aProduct({ trackStock: false, usageCount: 1 })] }),
    invoices: rewritten(invoices, { put: [anInvoice({ id: 'b' })] }),
  })
  // The product was rewritten as well, yet the difference has to be the one entry of sale b. An
  // undefined result, which stands for too much change, would fail here.
  expect(changesBetween(before, after)).toMatchObject({ gone: [], come: [{ sourceId: 'b' }] })
})

it('posts typed goods anew when their purchase changes, or others that it has paid for', () => {
  const goods = anExpense({ id: 'goods', amount: 10_000, stockPurchase: true })
  const move = (id: string) => aStockMove({ id, unitCost: 8_000, boughtBy: 'goods' })
  const expenses = [goods]
  const stockMoves = [move('a'), move('b')]
  // The purchase shrinks from 10,000 to 9,000 while the list of moves stays the same object, so
  // the moves must be found through the expense.
  const smaller = rewritten(expenses, { put: [{ ...goods, amount: 9_000 }] })
  // Move b itself does not change, but it now shares the purchase with nobody, so its entry has to
  // be posted anew.
  const fewer = rewritten(stockMoves, { removed: ['a'] })
  // The order matters: each ledger differs from the one before in a single list, and each journal
  // is mended from the last.
  for (const ledger of [
    { expenses, stockMoves },
    { expenses: smaller, stockMoves },
    { expenses: smaller, stockMoves: fewer },
  ])
    expect(keptJournal(ledger)).toEqual(journalOfLedger(ledger))
})

it('posts anew only the document that was paid', () => {
  const invoices = [anInvoice({ id: 'a' }), anInvoice({ id: 'b' })]
  const payments = [aPayment({ id: 'older', invoiceId: 'a', fromBalance: true })]
  // Read before the second payment is written, to have the very object that must survive it.
  const [untouched] = keptJournal({ invoices, payments })
  const journal = keptJournal({
    invoices,
    payments: rewritten(payments, { put: [aPayment({ invoiceId: 'b' })] }),
  })
  expect(journal.map(({ id }) => id)).toContain('payment:payment-1')
  // `toBe` asks for the same object; an equal entry that was posted again would fail.
  expect(journal[0]).toBe(untouched)
})

it('counts a drawer anew when a sale goes whose cash a rep handed over into it on a later day', () => {
  const [openedAt, closedAt] = ['2024-05-09T08:00:00.000Z', '2024-05-09T18:00:00.000Z']
  const taken = { repCash: true, drawerOf: 'cashier', counted: 500, variance: 0 }
  const shifts = [
    aShift({ id: 'drawer', openedAt, closedAt, counted: 0, variance: -500, followsBooks: true }),
    aShift({ id: 'rep', openedBy: 'rep', closedAt, ...taken, countedEntries: ['payment:p'] }),
  ]
  // Written two days before the drawer opened, so the day of the payment does not lead to it. The
  // link is the rep's shift, which lists `payment:p` among its counted entries.
  const written = { createdBy: 'rep', createdAt: '2024-05-07T12:00:00.000Z' }
  const payments = [aPayment({ id: 'p', invoiceId: 'a', amount: 500, ...written })]
  const books = { shifts, invoices: [anInvoice({ id: 'a' })] }
  const isMissing = (paid: readonly Payment[]) =>
    keptJournal({ ...books, payments: paid }).some(({ source }) => source === 'shift')
  // These two lines must run in this order, as the second journal is mended from the first. With
  // the payment an entry comes from a shift; once it is gone, that entry has to go too.
  expect(isMissing(payments)).toBe(true)
  expect(isMissing(rewritten(payments, { removed: ['p'] }))).toBe(false)
})
