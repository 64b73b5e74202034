/*
 * Makes up small random books and requires that the separate ways of working out a customer's debt
 * agree on them. Sales, returns, payments and account entries are drawn first and then tied
 * together by id. The property derives the documents once and compares sums over them with the
 * balance, the debtors' list, the account statement and the figures for single sales. A failure
 * means that two of these calculations have drifted apart, not which of them is wrong.
 */
import fc from 'fast-check'

import { type DueInvoice, withDues } from '@/core/sales/dues'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { deriveAll } from '@/core/sales/paymentState'
import { anInvoice, anInvoiceLine, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { sumOf } from '@/core/values/numbers'
import { accountLines, accountOwed } from './accountStatement'
import { onAccount } from './balances'
import { withCover } from './covered'
import { summariseDebtors } from './debtors'
import { accountBalanceOf, creditFor, invoiceRemainingFor, owingSalesOf, withMoneyLeft } from './remaining'

const customerId = fc.constantFrom('salem', 'huda')
const date = fc.constantFrom('2024-05-01', '2024-05-02')
const amount = fc.integer({ min: 1, max: 900 })
const line = fc
  .record({ qty: fc.integer({ min: 1, max: 4 }), unitPrice: fc.constantFrom(50, 120) })
  .map(anInvoiceLine)

const aSale = fc
  .record({ customerId, date, items: fc.array(line, { minLength: 1, maxLength: 2 }) })
  .map((fields): Partial<InvoiceRecord> => fields)

/** Of goods from any of the sales, in their customer's name. */
const aReturn = fc.record({
  date,
  from: fc.array(fc.tuple(fc.nat(3), fc.nat(1)), { minLength: 1, maxLength: 3 }),
})

/**
 * Payments draw an id from 0 to 6: the sales are 0 to 3 and the returns start at 4. So money can
 * also land on a return, or on no document where fewer than three returns were drawn.
 */
const someBooks = fc
  .record({
    sales: fc.array(aSale, { minLength: 4, maxLength: 4 }),
    returns: fc.array(aReturn, { maxLength: 3 }),
    payments: fc.array(fc.record({ date, invoiceId: fc.nat(6).map(String), amount }).map(aPayment), {
      maxLength: 6,
    }),
    entries: fc.array(
      fc
        .record({
          date,
          partyId: customerId,
          kind: fc.constantFrom('credit', 'opening', 'adjustment'),
          amount: fc.integer({ min: -900, max: 900 }),
        })
        .map(aPartyEntry),
      { maxLength: 4 },
    ),
  })
  .map(({ sales, returns, payments, entries }) => {
    // The id is the place in the list, which is how returns and payments refer to a sale.
    const sold = sales.map((fields, at) => anInvoice({ ...fields, id: String(at) }))
    const back = returns.map(({ date: day, from }, at) => {
      // The first sale drawn decides whose return it is.
      const [owner] = from.map(([sale]) => sold[sale]?.customerId)
      const items = from.flatMap(([sale, sourceLine]) => {
        // Goods from another customer's sale are dropped, and so is a second line that the sale
        // doesn't have. A return may therefore end up empty. The same line can be drawn
        // repeatedly, so more may come back than was sold.
        const goods = sold[sale]?.customerId === owner ? sold[sale]?.items[sourceLine] : undefined
        return goods ? { ...goods, qty: 1, sourceId: String(sale), sourceLine } : []
      })
      return anInvoice({ id: String(4 + at), type: 'return', customerId: owner, date: day, items })
    })
    return { invoices: [...sold, ...back], payments, entries }
  })

/**
 * Paid 150 on a total of 100 gives 50; a document that is not overpaid gives 0.
 */
const beyond = ({ paid, total }: DueInvoice) => Math.max(0, paid - total)

const hisSum = (documents: readonly DueInvoice[], figureOf: (document: DueInvoice) => number) =>
  sumOf(documents, (document) => onAccount(document.type, figureOf(document)))

it('gives one answer to what a customer owes, whoever is asked', () =>
  fc.assert(
    fc.property(someBooks, customerId, (books, id) => {
      // Derived for both customers together and filtered afterwards, so one customer's entries
      // must not disturb the other's figures.
      const documents = withCover(withDues(deriveAll(books.invoices, books.payments)), books.entries)
      const his = documents.filter((document) => document.customerId === id)
      const entries = books.entries.filter(({ partyId }) => partyId === id)
      const balance = accountBalanceOf(books, id)

      const takenOff = hisSum(his, ({ adjusted }) => adjusted)
      const waived = takenOff - hisSum(his, ({ offset }) => offset)
      // `due` is already lowered by what entries took off, while the next line adds the entries in
      // full. Without putting that back, it would count twice: a due of 70 with 30 taken off and
      // an entry of -30 must give 70, not 40.
      const asked = hisSum(his, ({ due }) => due) + takenOff
      expect(asked - hisSum(his, beyond) + sumOf(entries, (entry) => entry.amount)).toBe(balance)
      const debtor = summariseDebtors(documents, books.entries).find((row) => row.customerId === id)
      // Someone who owes nothing may be absent from the list, and a balance of -40 is expected as
      // 0.
      expect(debtor?.remaining ?? 0).toBe(Math.max(0, balance))
      expect(accountOwed(accountLines(his, entries, { payments: books.payments }))).toBe(balance)

      const owing = owingSalesOf(books, id)
      const sales = his.filter(({ type }) => type === 'sale')
      // The lists are compared whole, so settled sales must be present too, with the same order.
      expect(owing.map(({ owing: due }) => due)).toEqual(sales.map(({ due }) => due))
      expect(sales.map((sale) => invoiceRemainingFor(books, sale.id))).toEqual(sales.map(({ due }) => due))

      // What the sales ask for, less what he may spend, is his balance, unless an old debt has eaten his credit. What was
      // waived beyond such a debt is no credit either.
      const credit = sumOf(owing, ({ owing: due }) => due) - balance
      // Only adjustments below zero are waivers: -50 and 20 give 50, not 30.
      const waivers = -sumOf(entries, ({ kind, amount: by }) => (kind === 'adjustment' ? Math.min(0, by) : 0))
      expect(creditFor(books, id)).toBeLessThanOrEqual(Math.max(0, credit))
      // With a credit of 100, waivers of 50 and 30 of them used on documents, at least 80 must be
      // left to spend.
      expect(creditFor(books, id)).toBeGreaterThanOrEqual(credit + waived - waivers)

      const left = withMoneyLeft(documents, books)
      // Asking for each document alone must give what asking for all at once gives, so the result
      // can't depend on which others are passed along.
      expect(documents.flatMap((document) => withMoneyLeft([document], books))).toEqual(left)
    }),
  ))
