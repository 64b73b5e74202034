/*
 * Checks how a customer's credit, waivers and returned goods reduce what his sales ask for.
 * Invoices go through deriveAll and withDues, then withCover tells due, which a sale still asks
 * for, from uncovered, which nothing in his favour meets. A table fixes both figures for two
 * sales, and the debtor summaries must agree with them. Further tests keep accounts apart and
 * follow money within a project, and a property test ties the sums to the account balance.
 */
import fc from 'fast-check'

import { withDues } from '@/core/sales/dues'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { BILLED_BY_TERMS } from '@/core/sales/invoice'
import { deriveAll } from '@/core/sales/paymentState'
import { anInvoice, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { sumOf } from '@/core/values/numbers'
import { documentBalance } from './balances'
import { spentSince, withCover } from './covered'
import { ageDebts, overdueOwed, summariseDebtors } from './debtors'
import type { PartyEntry } from './partyEntry'
import { reckon } from './reckoning'
import { accountBalanceOf, creditFor } from './remaining'

/**
 * Lies between the two due days, so of these two sales only the old one can be late.
 */
const TODAY = '2024-05-10'

const old = anInvoice({ id: 'old', date: '2024-03-01', dueDate: '2024-04-01', total: 400 })
const recent = anInvoice({ id: 'recent', date: '2024-05-01', dueDate: '2024-06-01', total: 200 })

type Case = {
  readonly his: string
  readonly entries?: readonly Partial<PartyEntry>[]
  readonly documents?: readonly Partial<InvoiceRecord>[]
  /** What the old sale and the recent one ask for, and what of it is uncovered. */
  readonly due: readonly [number, number]
  /**
   * An advance lowers this figure alone, since he may still spend it elsewhere; a waiver, or money
   * freed from a document, lowers due as well.
   */
  readonly uncovered: readonly [number, number]
}

const adjustment = (amount: number, fields: Partial<PartyEntry> = {}) => ({
  kind: 'adjustment' as const,
  amount,
  ...fields,
})
/**
 * The default day is before both sales. One case passes a later day than the waiver's, and the
 * waiver still goes to this debt and not to a sale.
 */
const opening = (amount: number, date = '2024-01-01') => ({ kind: 'opening' as const, amount, date })

/**
 * Sums go to the older sale first: an advance of 450 covers the 400 of the old sale and 50 of the
 * recent one, which leaves 0 and 150 uncovered while due stays at 400 and 200. Where freed money
 * and an advance meet, order matters. With 100 of each and 150 spent, the advance goes first and
 * 50 of freed money remains, so the old sale asks for 350. Where the freed 100 was spent before
 * the advance came, only the advance is left: due stays 400 and uncovered is 300.
 */
const CASES: readonly Case[] = [
  { his: 'nothing', due: [400, 200], uncovered: [400, 200] },
  { his: 'a waived debt', entries: [adjustment(-450)], due: [0, 150], uncovered: [0, 150] },
  {
    his: 'one waived before he bought',
    entries: [adjustment(-400, { date: '2023-01-01' })],
    due: [0, 200],
    uncovered: [0, 200],
  },
  { his: 'an advance', entries: [{ amount: -450 }], due: [400, 200], uncovered: [0, 150] },
  {
    his: 'an advance that he has spent',
    entries: [{ amount: -450 }, { amount: 450, date: '2024-05-09' }],
    due: [400, 200],
    uncovered: [400, 200],
  },
  {
    his: 'goods of another sale that he brought back',
    documents: [{ id: 'back', type: 'return', total: 100 }],
    due: [300, 200],
    uncovered: [300, 200],
  },
  {
    his: 'the money of a sale that is gone, and an advance',
    entries: [{ amount: -450, wasPayment: true }, { amount: -50 }],
    due: [0, 150],
    uncovered: [0, 100],
  },
  {
    his: 'such money, an advance, and less than both spent',
    entries: [{ amount: -100, wasPayment: true }, { amount: -100 }, { amount: 150 }],
    due: [350, 200],
    uncovered: [350, 200],
  },
  {
    his: 'an advance, which he gave once such money was spent',
    entries: [
      { amount: -100, wasPayment: true, date: '2024-05-02' },
      { amount: 100, date: '2024-05-03' },
      { amount: -100, date: '2024-05-04' },
    ],
    due: [400, 200],
    uncovered: [300, 200],
  },
  {
    his: 'such money, where he had paid an old debt and a sale from advances',
    entries: [
      { amount: -150, date: '2024-05-02' },
      { amount: 100, date: '2024-05-03' },
      { amount: -100, wasPayment: true, date: '2024-05-04' },
      opening(50),
    ],
    due: [300, 200],
    uncovered: [300, 200],
  },
  {
    his: 'such money, and an old debt that takes it',
    entries: [{ amount: -450, wasPayment: true }, opening(500)],
    due: [400, 200],
    uncovered: [400, 200],
  },
  {
    his: 'both, of which the waived debt goes first',
    entries: [{ amount: -100 }, adjustment(-100)],
    due: [300, 200],
    uncovered: [200, 200],
  },
  {
    his: 'a waiver that was taken back',
    entries: [adjustment(-100), adjustment(100)],
    due: [400, 200],
    uncovered: [400, 200],
  },
  {
    his: 'a waiver of the debt he came with',
    entries: [opening(300), adjustment(-300)],
    due: [400, 200],
    uncovered: [400, 200],
  },
  {
    his: 'a waiver of that debt, which was written down later',
    entries: [opening(300, '2024-05-09'), adjustment(-300)],
    due: [400, 200],
    uncovered: [400, 200],
  },
  {
    his: 'a waived debt, now that an earlier sale falls due later',
    documents: [{ id: 'first', date: '2024-02-01', dueDate: '2024-12-01', total: 100 }],
    entries: [adjustment(-100)],
    due: [400, 200],
    uncovered: [400, 200],
  },
  {
    his: 'an advance that the claims of a project take back, and money of his own',
    entries: [{ amount: -300, projectId: 'villa' }, { amount: 100, projectId: 'villa' }, { amount: -50 }],
    due: [400, 200],
    uncovered: [350, 200],
  },
  {
    his: 'an advance that an ordinary sale has eaten into',
    entries: [{ amount: -300, projectId: 'villa' }, { amount: 100 }],
    due: [400, 200],
    uncovered: [400, 200],
  },
  {
    his: 'money of his own that a project has spent',
    entries: [{ amount: 300, projectId: 'villa' }, { amount: -450 }],
    due: [400, 200],
    uncovered: [250, 200],
  },
  {
    his: 'a waiver, and a first debt that he has paid',
    entries: [opening(300), { amount: -300 }, adjustment(-600, { date: '2024-05-08' })],
    due: [0, 0],
    uncovered: [0, 0],
  },
]

/**
 * Extra documents come after the two fixed sales, so the first two results are those sales
 * whatever the dates. Entries get their position as id, which keeps them distinct.
 */
const booksOf = ({ entries = [], documents = [] }: Partial<Case>) => ({
  invoices: [old, recent, ...documents.map(anInvoice)],
  payments: [],
  entries: entries.map((entry, at) => aPartyEntry({ id: String(at), ...entry })),
})

it.each(CASES)('covers the oldest sales of a customer with $his', ({ due, uncovered, ...given }) => {
  const { invoices, payments, entries } = booksOf(given)
  // withCover lowers the due and overdue that the earlier steps have set, so it has to come last.
  const documents = withCover(withDues(deriveAll(invoices, payments, TODAY)), entries)
  expect(documents.slice(0, 2)).toMatchObject([
    { due: due[0], uncovered: uncovered[0], overdue: uncovered[0] > 0 },
    { due: due[1], uncovered: uncovered[1], overdue: false },
  ])
  // Whoever is asked gives the same answer, from the sales as they are stored and as the screens show them.
  for (const rows of [documents, withDues(deriveAll(invoices, payments, TODAY))]) {
    const [debtor] = summariseDebtors(rows, entries)
    expect(debtor?.overdue ?? false).toBe(uncovered[0] > 0)
    expect(debtor?.invoiceCount ?? 0).toBe(uncovered.filter((amount) => amount > 0).length)
    // Only sales count here: where 450 of freed money meets an old debt of 500, the 50 left of
    // that debt stays out of the total of 400.
    expect(overdueOwed(rows, entries).total).toBe(uncovered[0])
  }
})

it('covers nothing with the credit of another, or of somebody without a name', () => {
  const nobody = { customerId: undefined, customerName: '' }
  // Return b would cover sale a if the nameless were taken for one customer.
  const invoices = [
    old,
    anInvoice({ ...old, ...nobody, id: 'a' }),
    anInvoice({ ...nobody, id: 'b', type: 'return' }),
  ]
  const documents = withDues(deriveAll(invoices, [], TODAY))
  // The second entry bears the customer's own id but belongs to a supplier, so the id alone must
  // not decide whose credit it is.
  const entries = [
    aPartyEntry({ partyId: 'another' }),
    aPartyEntry({ party: 'supplier', partyId: 'customer-1' }),
  ]
  expect(withCover(documents, entries)).toEqual(documents)
})

it.each([
  { sale: 'written under a name alone', fields: { customerId: undefined } },
  { sale: 'that a contract bills', fields: { source: BILLED_BY_TERMS } },
])('asks for all of a sale $sale, though goods that came back cover a part', ({ fields }) => {
  const back = anInvoice({ ...fields, id: 'back', type: 'return', total: 100 })
  const [sale] = withCover(withDues(deriveAll([anInvoice({ ...old, ...fields }), back], [], TODAY)), [])
  // The 100 lowers uncovered in the last cover step of coveredAccount, which leaves due as it was;
  // offset is set for ordinary sales alone.
  expect(sale).toMatchObject({ due: 400, offset: 0, uncovered: 300 })
})

it('pays what was given back too much for goods that got cheaper out of the money on their own sale', () => {
  const villa = { projectId: 'villa', total: 100 }
  const invoices = [
    anInvoice({ id: 'other', date: '2024-01-01', total: 100 }),
    anInvoice({ ...villa, id: 'sale' }),
    anInvoice({ ...villa, id: 'back', type: 'return' }),
  ]
  // Paying 200 on each leaves 100 too much on other and on sale, and 100 too much given back on
  // the return: -100 - 100 + 100 = -100 for the whole account.
  const payments = ['other', 'sale', 'back'].map((invoiceId) => aPayment({ invoiceId, amount: 200 }))
  const documents = withDues(deriveAll(invoices, payments, TODAY))
  const ofVilla = documents.filter(({ projectId }) => projectId)
  // Taken from all his documents, before the project is looked at alone. The excess refund must be
  // matched to the money on sale, though other is older; only then does the villa come to -100 +
  // 100 = 0.
  const spent = spentSince(documents, [])
  expect([documents, ofVilla].map((each) => reckon(each, payments, spent).balance)).toEqual([-100, 0])
})

it('leaves uncovered what he owes, and asks of his sales for no more than that and what he may spend', () => {
  const amount = fc.integer({ min: 1, max: 500 })
  const date = fc.constantFrom('2024-03-01', '2024-04-01', '2024-05-01')
  const kind = fc.constantFrom('credit', 'opening', 'adjustment')
  // Invoices get their position as id, so a payment, which names 0 to 4, may hit one of up to five
  // invoices or none.
  const someBooks = fc.record({
    invoices: fc.array(fc.record({ date, total: amount, type: fc.constantFrom('sale', 'sale', 'return') }), {
      maxLength: 5,
    }),
    payments: fc.array(fc.record({ invoiceId: fc.nat(4).map(String), amount }), { maxLength: 4 }),
    entries: fc.array(fc.record({ date, kind, amount: fc.integer({ min: -500, max: 500 }) }), {
      maxLength: 5,
    }),
  })
  fc.assert(
    fc.property(someBooks, (fields) => {
      const books = {
        invoices: fields.invoices.map((each, at) => anInvoice({ ...each, id: String(at) })),
        payments: fields.payments.map(aPayment),
        entries: fields.entries.map((each, at) => aPartyEntry({ ...each, id: String(at) })),
      }
      const documents = withCover(withDues(deriveAll(books.invoices, books.payments, TODAY)), books.entries)
      // An account in his favour has no debts to age, so the expected sum stops at zero.
      const balance = Math.max(0, accountBalanceOf(books, 'customer-1'))
      expect(sumOf(Object.values(ageDebts(documents, books.entries, TODAY)), (bucket) => bucket)).toBe(
        balance,
      )
      const sales = documents.filter(({ type }) => type === 'sale')
      // It falls short of the balance where an old debt makes up part of what he owes.
      expect(sumOf(sales, ({ uncovered }) => uncovered)).toBeLessThanOrEqual(balance)
      // Credit that he may still spend lowers uncovered but not due, so due may exceed the balance
      // by that much.
      expect(sumOf(sales, ({ due }) => due)).toBeLessThanOrEqual(balance + creditFor(books, 'customer-1'))
      // Only money that has become free on a document pays a sale by itself.
      if (documents.every((document) => documentBalance(document) >= 0))
        expect(sumOf(sales, ({ offset }) => offset)).toBe(0)
    }),
  )
})
