/** Every demo is held against the rules that hold for true books, as they stand on awkward days and hours. */
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { ledgerOf } from '@/core/accounting/statements/accountLedger'
import { expectBooksToAgree } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { byId, type Rows } from '@/core/records/lists'
import type { StoredRecord } from '@/core/records/record'
import { paidByInvoice } from '@/core/sales/payment'
import { stockDrift } from '@/core/stock/stockNow'
import { serialDrift, unitStatesIn } from '@/core/stock/unitStates'
import { isoDay } from '@/core/values/days'
import { DEMO_KITS, FOOD_KITS } from './demoKits'
import { demoLedger } from './demoLedger'
import type { DemoSeed } from './demoSeed'
import { DEMO_TYPES, type DemoType } from './demoTypes'

/** A year's turn, a month's end, the morning after a short month, and a leap day shortly before midnight. */
const MOMENTS = ['2027-01-01T14:00:00', '2027-03-31T12:00:00', '2027-03-01T08:30:00', '2028-02-29T23:30:00']

/**
 * A food kit is asked first, and of its result only the ledger is held to the rules; its open
 * orders are dropped. A type that neither table knows gets the plain base, as it would from
 * `seedOf` in the controller.
 */
const seedOf = (type?: DemoType): DemoSeed => {
  const base = demoLedger()
  if (!type) return base
  return FOOD_KITS[type]?.(base).ledger ?? DEMO_KITS[type]?.(base) ?? base
}

// Fake timers replace `Date` too, so that each case can stand on a moment of its own.
beforeEach(() => jest.useFakeTimers())

afterEach(() => jest.useRealTimers())

// `undefined` stands for the base ledger without a kit. With the 15 types that makes 16 demos,
// each on four moments: 64 cases.
describe.each([undefined, ...DEMO_TYPES])('the demo of %s', (type) => {
  it.each(MOMENTS)('agrees with itself on %s', (moment) => {
    // This comes before `seedOf`, since the dates of a seed are counted from the clock. The text
    // names no zone, so it is read as local time.
    jest.setSystemTime(new Date(moment))
    const { settings, ...books } = seedOf(type)
    expectBooksToAgree(books, settings)
    expect(faultsOf({ settings, ...books })).toEqual([])
  })
})

/** One line for each thing that true books would not hold. */
function faultsOf(seed: DemoSeed): string[] {
  const { settings, catalog, invoices, payments, expenses, entries, purchases } = seed
  const journal = journalOfLedger(seed)
  const paid = paidByInvoice(payments)
  const today = isoDay()
  // An id that is absent passes, as a cash sale may name no customer. Only an id that leads to no
  // record is a fault.
  const known = (rows: Rows<StoredRecord>, id: string | undefined) => !id || byId(rows).has(id)
  // Document numbers are text: `Q-12` becomes 12. Text that is no number becomes NaN, which is
  // never below the counter and so is reported.
  const serials = [
    ['document', settings.nextNumber, invoices?.map(({ number }) => Number(number.replace(/^Q-/, '')))],
    ['receipt', settings.nextReceiptNumber, payments?.map(({ receiptNumber }) => receiptNumber)],
    ['purchase', settings.nextPurchaseNumber, purchases?.map(({ serial }) => serial)],
  ] as const

  // Each check adds nothing when its rule holds, so sound books give an empty list, and a failing
  // test prints the sentences.
  return [
    ...stockDrift(seed).map(({ product }) => `${product.name}: its stock is not that of its moves`),
    ...serialDrift(catalog, unitStatesIn(seed)).map(({ name }) => `${name}: not every piece has a number`),
    ...(catalog ?? []).filter(({ stock }) => stock < 0).map(({ name }) => `${name}: less than nothing`),
    ...[ACCOUNT.cash, ACCOUNT.bank].flatMap((id) => {
      // Looks at the balance after each row, not just at the last: an account that dips below zero
      // and recovers is still reported, once, with the first such day.
      const overdrawn = ledgerOf(journal, id).rows.find(({ balance }) => balance < 0)
      return overdrawn ? `${id} is overdrawn on ${overdrawn.date}: ${overdrawn.label}` : []
    }),
    ...serials.flatMap(([kind, next = 1, given = []]) => {
      const numbers = given.filter((number) => number !== undefined)
      // The counter holds the next free number: with 16, a receipt 15 passes and a receipt 16
      // fails. An absent counter counts as 1, so any positive number already given is then a
      // fault.
      const isSound = new Set(numbers).size === numbers.length && numbers.every((number) => number < next)
      return isSound ? [] : `a ${kind} number is given twice, or its counter is behind`
    }),
    ...(invoices ?? []).flatMap(({ id, total, customerId, items }) => [
      ...((paid.get(id) ?? 0) > total ? [`${id} is paid more than its total`] : []),
      ...(known(seed.customers, customerId) ? [] : [`${id} has an unknown customer`]),
      ...(items.every(({ productId }) => known(catalog, productId)) ? [] : [`${id} sells unknown goods`]),
    ]),
    ...(entries ?? []).flatMap(({ id, party, partyId }) =>
      known(party === 'customer' ? seed.customers : seed.suppliers, partyId) ? [] : `${id} is on no account`,
    ),
    ...(expenses ?? []).flatMap(({ id, categoryId, supplierId }) =>
      known(seed.categories, categoryId) && known(seed.suppliers, supplierId) ? [] : `${id} is filed nowhere`,
    ),
    ...[invoices, payments, expenses, entries, purchases].flatMap(
      (rows: Rows<StoredRecord & { date: string }>) =>
        (rows ?? []).filter(({ date }) => date > today).map(({ id }) => `${id} lies ahead`),
    ),
  ]
}
