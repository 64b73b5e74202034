/** For tests: random books, made from a history of events, so that a failing book shrinks to its fewest. */
import fc from 'fast-check'
import type { Ledger } from '@/core/accounting/journal/journalOfLedger'
import type { Books } from '@/core/books'
import { DEFAULT_PAYMENT_METHODS } from '@/core/money/paymentMethods'
import { withoutAbsent } from '@/core/records/record'
import { addDays, isoTime } from '@/core/values/days'
import { type MoneyAmount, quantise, roundShare } from '@/core/values/money'
import { APP, type Chances, chances, EVENTS } from './randomEvents'

const FIRST_DAY = '2024-01-01'

type EventName = keyof typeof EVENTS

/** Days come in any order, as they do in books that are brought up to date afterwards. */
function booksAfter(history: readonly (readonly [EventName, Chances])[], decimals: number): Books {
  // An event is handed the books as they stood when it began. Each put replaces this variable with
  // a new object, so an event does not see its own records in `books` and must keep what put
  // returns.
  let books: Books = {}
  let serial = 0
  for (const [name, chance] of history) {
    EVENTS[name]({
      ...chance,
      books,
      decimals,
      amount: quantise(chance.amount, decimals),
      customerId: `customer-${chance.pick % 2}`,
      supplierId: `supplier-${chance.day % 2}`,
      // The part is 0, 0.1, 0.37 or 1, so a share may be nothing or the whole: 0.37 of 10,000 is
      // 3,700.
      share: (whole) => roundShare(whole * chance.part, decimals),
      stamp() {
        serial += 1
        // Each stamp falls a minute after the last, in the order of writing, whatever day the
        // record bears. The third record is created at 00:03 of the first day even if its date is
        // day 20.
        const createdAt = isoTime(Date.parse(FIRST_DAY) + serial * 60_000)
        return { id: `record-${serial}`, date: addDays(FIRST_DAY, chance.day), createdAt }
      },
      put(collection, record) {
        books = { ...books, [collection]: [...(books[collection] ?? []), withoutAbsent(record)] }
        return record
      },
    })
  }
  return books
}

/**
 * With cash of 0 there are no opening figures at all. Otherwise they are written down, with the
 * bank overdrawn by 20,000, and tell of stock only where the choice gives it.
 */
function settingsWith(
  decimals: number,
  { cash, stock }: { readonly cash: MoneyAmount; readonly stock?: MoneyAmount },
): NonNullable<Ledger['settings']> {
  const [banks, wallets] = [{ 'bank-1': 70_000 }, { 'custom-wallet': 3_000 }]
  return {
    decimals,
    paymentMethods: [...DEFAULT_PAYMENT_METHODS, { id: APP, label: 'واصل', hidden: true }],
    bankAccounts: [{ id: 'bank-1', name: 'مصرف الساحل', last4: '4410' }],
    customAccounts: [{ id: 'own:capital', code: '3000', name: 'رأس المال', kind: 'equity' }],
    railTerms: { [APP]: { rate: 0.2, history: [{ until: addDays(FIRST_DAY, 10), rate: 0.175 }] } },
    opening: cash > 0 ? { date: FIRST_DAY, cash, bank: -20_000, stock, banks, wallets } : undefined,
  }
}

const eventNames = fc.constantFrom(...(Object.keys(EVENTS) as EventName[]))

/**
 * A third of the draws are set aside for sales, besides those among the event names, because
 * returns, cheques and payouts find little to work on without them.
 */
export const randomBooks = fc
  .record({
    history: fc.array(fc.tuple(fc.oneof(eventNames, eventNames, fc.constant('sale' as const)), chances), {
      maxLength: 40,
      size: 'max',
    }),
    decimals: fc.constantFrom(3, 2, 0),
    opening: fc.constantFrom({ cash: 0 }, { cash: 250_000 }, { cash: 250_000, stock: 500_000 }),
  })
  .map(({ history, decimals, opening }) => ({
    books: booksAfter(history, decimals),
    settings: settingsWith(decimals, opening),
  }))
