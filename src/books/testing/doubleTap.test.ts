/** What a form asks for twice, under the id that it made when it opened, is done once. */
import { refundCustomerCredit } from '@/books/parties/credit'
import { recordFundBatch } from '@/books/projects/fund/batches'
import { returnFundRemainder, spendFromFund } from '@/books/projects/fund/spending'
import { issueFundStatement } from '@/books/projects/fund/statements'
import { settleCustomerDebt } from '@/books/sales/collect'
import { adjustStock } from '@/books/stock/adjustments'
import { saveProduction } from '@/books/stock/production'
import { writeOffStock } from '@/books/stock/writeOffs'
import { openShift } from '@/books/till/shifts'
import { aProject, fundedWith } from '@/core/projects/testing/fixtures'
import { aCustomer, anInvoice, aPartyEntry } from '@/core/sales/testing/fixtures'
import { aProduct, aRecipe } from '@/core/stock/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'

/**
 * The one thing that ties repeated calls together. The functions take it as `id`, `groupId`,
 * `entryId` or a last argument. One value serves for all cases, because each opens a business
 * afresh.
 */
const id = 'from-the-form'

const project = aProject({ funding: 'client' })
/**
 * Even three times 1,000 fits into 5,000, so a repeat cannot be turned away for want of money.
 */
const fund = fundedWith({ amount: 5_000 })

/**
 * Lengths only, with 0 for a collection that is absent. A repeat that merely rewrote a row would
 * go unnoticed, and a new case must change the length of at least one of these six lists.
 */
const counts = () => {
  const { payments, entries, stockMoves, shifts, expenses, fundStatements } = getData()
  return [payments, entries, stockMoves, shifts, expenses, fundStatements].map((rows) => rows?.length ?? 0)
}

it.each([
  {
    what: 'settleCustomerDebt',
    run: () => settleCustomerDebt(['owed'], 1_000, 'cash', undefined, undefined, id),
  },
  {
    what: 'refundCustomerCredit',
    run: () => refundCustomerCredit('customer-1', 1_000, 'cash', undefined, undefined, { groupId: id }),
  },
  { what: 'recordFundBatch', run: () => recordFundBatch({ project, amount: 1_000, entryId: id }) },
  { what: 'spendFromFund', run: () => spendFromFund({ project, amount: 1_000, method: 'cash', id }) },
  { what: 'issueFundStatement', run: () => issueFundStatement({ project, requested: 1_000, id }) },
  { what: 'returnFundRemainder', run: () => returnFundRemainder({ project, amount: 1_000, groupId: id }) },
  { what: 'adjustStock', run: () => adjustStock('product', 1, undefined, id) },
  { what: 'writeOffStock', run: () => writeOffStock({ id, productId: 'product', qty: 1, kind: 'damaged' }) },
  { what: 'saveProduction', run: () => saveProduction({ id, productId: 'cake', qty: 1 }) },
  { what: 'openShift', run: () => openShift({ id, by: 'me', float: 0 }) },
])('does $what once', async ({ run }) => {
  // The stock of 10 would cover one unit taken three times, so here too only the id can stop a
  // repeat.
  await openTestBusiness({
    catalog: [aProduct({ stock: 10 }), aProduct({ id: 'cake', recipe: aRecipe({ product: 1 }) })],
    customers: [aCustomer()],
    invoices: [anInvoice({ id: 'owed' })],
    entries: [aPartyEntry(), ...fund.entries],
    projectHolds: fund.holds,
  })
  const before = counts()
  // Finished alone, so that `after` stands for exactly one run.
  await run()
  const after = counts()
  // Without this, a run that did nothing at all would pass.
  expect(after).not.toEqual(before)
  // Both start before either has ended: a repeat is tried after the finished first run and also
  // beside another repeat.
  await Promise.all([run(), run()])
  expect(counts()).toEqual(after)
})
