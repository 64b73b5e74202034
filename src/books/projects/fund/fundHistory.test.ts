/**
 * The life of a client's fund in any order: every dinar spent on the project stands once, on the client or on the
 * company, and what is left of the fund is what he gave less what he was charged. The money is read off the raw records.
 */
import fc from 'fast-check'

import { deleteExpense } from '@/books/expenses/deleteExpense'
import { saveExpense } from '@/books/expenses/saveExpense'
import { deleteEntry } from '@/books/parties/deleteEntry'
import { addPayment } from '@/books/sales/collect'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { deletePayment } from '@/books/sales/deletePayment'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { voidSale } from '@/books/sales/voidSale'
import { trashItems } from '@/books/testing/play'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { expectBooksToAgree } from '@/core/accounting/testing/laws'
import { aCategory } from '@/core/money/testing/fixtures'
import { accountBalanceOf, invoiceRemainingFor } from '@/core/parties/remaining'
import { fundInputsOf } from '@/core/projects/fund/fundCostLines'
import { projectFiguresWithFunding } from '@/core/projects/fund/fundFigures'
import { aProject } from '@/core/projects/testing/fixtures'
import { aCustomer } from '@/core/sales/testing/fixtures'
import { sumOf } from '@/core/values/numbers'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { recordFundBatch } from './batches'
import { currentFund } from './currentFund'
import { returnFundRemainder, spendFromFund } from './spending'
import { issueFundStatement, removeFundStatement } from './statements'
import { saveFundTerms } from './terms'

const project = aProject({ funding: 'client', contractValue: 90_000_000 })
const { id: projectId, customerId } = project
const WAGES = 'x-wage'

/**
 * Two small numbers steer every step: pick, 0 to 4, selects a row or variant, and much, 1 to 5,
 * sets the size. A failing history thus shrinks to something readable.
 */
type Choice = { readonly pick: number; readonly much: number }

/**
 * Wraps round the list, so pick 4 among three rows gives the second. An empty list gives
 * undefined, since the remainder by zero is NaN.
 */
const picked = <Row>(rows: readonly Row[] = [], { pick }: Choice) => rows[pick % rows.length]
/**
 * Amounts run from 1,234,567 to 6,172,835. They are deliberately uneven for percentages: 2.5% of
 * the smallest is 30,864.175, which brings rounding into play.
 */
const amountOf = ({ much }: Choice) => much * 1_234_567

/**
 * Steps are drawn blindly, so many meet a state that does not allow them. Such a step may refuse
 * or do nothing, but it must leave the books balanced.
 */
const STEPS = {
  agree: ({ pick, much }: Choice) => {
    const earn = (['pct', 'fee', 'both', 'price', 'none'] as const)[pick]
    // A much of 4 or 5 moves labour to the contractor, which is how costs come to be borne by the
    // company. Once a statement has billed, such a change is refused.
    const labourOn = much > 3 ? 'contractor' : 'client'
    return saveFundTerms(
      { projectId, earn, feePct: 2.5 * much, fee: amountOf({ pick, much }), labourOn },
      project,
    )
  },
  // Three times the cost of an equal choice, 3,703,701 against 1,234,567, so histories visit both
  // a fund in hand and an overdrawn one.
  handOver: (choice: Choice) => recordFundBatch({ project, amount: 3 * amountOf(choice) }),
  spend: (choice: Choice) =>
    spendFromFund({
      project,
      amount: amountOf(choice),
      method: 'cash',
      categoryId: choice.pick > 2 ? WAGES : undefined,
    }),
  state: ({ pick }: Choice) => issueFundStatement({ project, final: pick === 0 }),
  giveBack: (choice: Choice) => returnFundRemainder({ project, amount: amountOf(choice) }),
  // Pays an invoice directly and in full, not through a batch. The fund must count this money as
  // given all the same.
  async pay(choice: Choice) {
    const { id = '' } = picked(getData().invoices, choice) ?? {}
    await addPayment(id, invoiceRemainingFor(getData(), id))
  },
  async correctCost(choice: Choice) {
    const expense = picked(getData().expenses, choice)
    if (expense) await saveExpense({ ...expense, amount: amountOf(choice) })
  },
  deleteCost: async (choice: Choice) => deleteExpense(picked(getData().expenses, choice)?.id ?? ''),
  deleteSale: async (choice: Choice) => deleteInvoice(picked(getData().invoices, choice)?.id ?? ''),
  deletePayment: async (choice: Choice) => deletePayment(picked(getData().payments, choice)?.id ?? ''),
  deleteEntry: async (choice: Choice) => deleteEntry(picked(getData().entries, choice)?.id ?? ''),
  removeStatement: async (choice: Choice) =>
    removeFundStatement(picked(getData().fundStatements, choice)?.id ?? ''),
  async restore(choice: Choice) {
    const item = picked(await trashItems(), choice)
    if (item) await restoreTrash([item])
  },
  async editSale(choice: Choice) {
    const sale = picked(getData().invoices, choice)
    // Drops the first line, so a sale of one line is saved with none.
    if (sale) await saveInvoice({ ...sale, items: sale.items.slice(1) })
  },
  voidSale: async (choice: Choice) => voidSale(picked(getData().invoices, choice)?.id ?? '', 'خطأ'),
  async takeBack(choice: Choice) {
    const sale = picked(getData().invoices, choice)
    const allocations = [{ invoiceId: sale?.id ?? '', lineIndex: 0, qty: 1 }]
    if (sale) await createCustomerReturn(sale, { allocations })
  },
}

/** What came in less what went out again. Credit that paid a sale moved no money. */
function moneyGiven(): number {
  // Spending credit shows up as a payment marked fromBalance and as entries under a batchId;
  // counting either would take the same money twice. Other entries are subtracted because a
  // positive one adds to the client's debt.
  const { payments, entries } = getData()
  return (
    sumOf(payments, ({ fromBalance, amount }) => (fromBalance ? 0 : amount)) -
    sumOf(entries, ({ batchId, amount }) => (batchId ? 0 : amount))
  )
}

function expectEveryDinarOnce() {
  const books = getData()
  const { left, spent, borne, earnings, unbilled, feeUnbilled } = currentFund(project)
  const { profit, costs } = projectFiguresWithFunding(project, fundInputsOf(books, projectId))
  // The left side comes from the fund and project figures, the right mostly from raw rows. With
  // 1,000 given and 300 spent but not billed, left is 700 and the account still stands at -1,000,
  // which is 0 - 700 - 300. Writing 0 - left instead of -left also avoids negative zero, which
  // toEqual tells apart from 0.
  expect({
    spent: spent + borne,
    costs,
    left,
    owed: accountBalanceOf(books, customerId),
    profit,
  }).toEqual({
    spent: sumOf(books.expenses, ({ amount }) => amount),
    costs: spent + borne,
    left: moneyGiven() - spent - earnings,
    owed: 0 - left - unbilled - feeUnbilled,
    profit: earnings - borne,
  })
  expectBooksToAgree(books, books.settings)
}

/** Without these the others find nothing to work on. */
const OFTEN = ['handOver', 'spend', 'spend', 'state', 'state'] as const
const names = Object.keys(STEPS) as (keyof typeof STEPS)[]
/**
 * The sixteen steps appear once each and the frequent ones are added twice, so spend and state
 * each have 5 chances in 26 and handOver has 3.
 */
const aStep = fc.tuple(
  fc.constantFrom(...names, ...OFTEN, ...OFTEN),
  fc.record({ pick: fc.nat(4), much: fc.integer({ min: 1, max: 5 }) }),
)

it('spends every dinar once', () =>
  fc.assert(
    fc.asyncProperty(fc.array(aStep, { minLength: 10, maxLength: 25 }), async (steps) => {
      const categories = [aCategory({ id: WAGES, kind: 'expense' })]
      await openTestBusiness({ projects: [project], customers: [aCustomer()], categories })
      for (const [name, choice] of steps) {
        // Only a LedgerRefusal is an acceptable failure; another error fails the run. The check
        // below follows refused steps too, so a refusal that had already written something would
        // show.
        await Promise.resolve(STEPS[name](choice)).catch((error) =>
          expect(error).toBeInstanceOf(LedgerRefusal),
        )
        expectEveryDinarOnce()
      }
    }),
    { numRuns: 60 },
  ))
