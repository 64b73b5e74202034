/** Money that had become free on a project was spent since: whoever tells of the project counts it once. */
import { refundCustomerCredit } from '@/books/parties/credit'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import type { InvoiceInput } from '@/books/sales/invoiceRecord'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { accountBalanceOf, withMoneyLeft } from '@/core/parties/remaining'
import { projectAccount, statementLines } from '@/core/parties/statementPeriod'
import { clientBalances } from '@/core/projects/close/clientBalance'
import { advanceFigures } from '@/core/projects/contract/advances'
import { projectFigures, projectInputsOf } from '@/core/projects/projectFigures'
import { projectSales } from '@/core/projects/projectSales'
import { aContract, aProject } from '@/core/projects/testing/fixtures'
import { withDues } from '@/core/sales/dues'
import { deriveAll } from '@/core/sales/paymentState'
import { aCustomer, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { useCustomerLedger } from '@/store/views/parties'
import { recordAdvance } from './advances'
import { saveClaim } from './claims'
import { recordFundBatch } from './fund/batches'

const customerId = 'customer-1'
const project = aProject({ customerId })

/**
 * Amounts follow from the quantity at 25,000 apiece: 4 come to 100,000 and 10 to 250,000.
 */
const work = (qty: number, fields: Partial<InvoiceInput> = {}) =>
  anInvoiceInput({ date: isoDay(), items: [anInvoiceLine({ qty, unitPrice: 25_000 })], ...fields })

/**
 * Sold with no payment given; without a `projectId` the sale lies outside every project.
 */
const sell = (qty: number, projectId?: string) => saveInvoice(work(qty, { projectId }))

/**
 * The second save reuses the id, so the sale drops from 250,000 to 125,000 and 125,000 of its
 * payment becomes free. Of the customer's free money, 100,000 then leaves as cash.
 */
async function sellCheaperAndRefund() {
  const id = await saveInvoice(work(10, { initialPaid: 250_000 }))
  await saveInvoice({ ...work(5), id })
  await refundCustomerCredit(customerId, 100_000)
}

/**
 * The sale is paid in full and all its goods come back, which leaves 100,000 free, on the project
 * if one is given.
 */
async function payAndBringBack(projectId?: string) {
  const invoiceId = await saveInvoice(work(4, { projectId, initialPaid: 100_000 }))
  const allocations = [{ invoiceId, lineIndex: 0, qty: 4 }]
  await createCustomerReturn({ customerId, customerName: 'سالم' }, { allocations })
}

/**
 * The claim of 100,000 takes half from the advance. Returning all of it gives that 50,000 back,
 * free to pay something else.
 */
async function takeBackClaim() {
  const invoiceId = await saveClaim(work(4), { project, recoveryPct: 50 })
  const allocations = [{ invoiceId, lineIndex: 0, qty: 4 }]
  await createCustomerReturn({ customerId, customerName: 'سالم' }, { allocations })
}

beforeEach(() =>
  openTestBusiness({ customers: [aCustomer()], projects: [project], contracts: [aContract()] }),
)

// biome-ignore format: a table is read by its columns
it.each([
  { spent: 'nowhere yet', after: () => {}, left: -100_000, paid: 100_000 },
  { spent: 'on a later sale of it', after: () => sell(10, project.id), left: 150_000, paid: 100_000 },
  { spent: 'on a sale outside it', after: () => sell(10), left: 0, paid: 0 },
  { spent: 'by itself, on an older sale outside it', before: () => sell(10), left: 0, paid: 0 },
  { spent: 'on it, beside money from elsewhere', before: () => sell(10, project.id), after: () => payAndBringBack(), left: 50_000, paid: 200_000 },
  { spent: 'in part, as cash', after: () => refundCustomerCredit(customerId, 40_000), left: -60_000, paid: 60_000 },
  { spent: 'as cash, before what became free later', after: sellCheaperAndRefund, left: 0, paid: 0 },
])('counts what was spent $spent', async ({ before, after, left, paid }) => {
  // The order of the three steps is what the table varies: a sale made before has to wait for the
  // money, while one made after finds it free.
  await before?.()
  await payAndBringBack(project.id)
  await after?.()

  const books = getData()
  const sales = projectSales(project.id, { ...books, invoices: books.invoices, payments: books.payments, expenses: [] })
  // A negative balance is money the client still has with the business. With a later sale of
  // 250,000 on the project, the freed 100,000 counts as collected and 150,000 is left; spent
  // outside the project, it counts for nothing here.
  expect([sales.invoiced - sales.collected, sales.collected]).toEqual([left, paid])
  const figures = projectFigures(project, projectInputsOf(books, project.id))
  // `owed` stops at zero, so the client's credit shows only in the signed balances checked below.
  expect(figures).toMatchObject({ owed: Math.max(0, left), collected: paid })
  expect(clientBalances(books).get(project.id)).toBe(left)
  const ledger = useCustomerLedger.read(customerId)
  // The statement has no period, so its last line carries the balance of the whole account of the
  // project.
  const lines = ledger && statementLines(projectAccount({ ...ledger, documents: ledger.rows }, project.id), undefined)
  expect(lines?.at(-1)?.balance).toBe(left)
  const returns = withDues(deriveAll(books.invoices, books.payments)).filter(({ type }) => type === 'return')
  // The return holds what is not yet spent: 60,000 after a refund of 40,000 from 100,000, and zero
  // once the project owes or is even.
  expect(withMoneyLeft(returns, books)[0]?.due).toBe(Math.max(0, -left))
})

it('takes back of an advance what the claim says, though goods that were paid in money came back', async () => {
  await payAndBringBack(project.id)
  await recordAdvance({ project, amount: 3_000_000, method: 'cash' })
  // The claim is 2,500,000 and takes 28%, or 700,000, from the advance, leaving 2,300,000. The
  // 100,000 from the returned goods pays its part too, so 1,700,000 is owed and not 1,800,000.
  await saveClaim(work(100), { project, recoveryPct: 28 })
  const { advanceLeft, owed } = projectFigures(project, projectInputsOf(getData(), project.id))
  expect({ advanceLeft, owed }).toEqual({ advanceLeft: 2_300_000, owed: 1_700_000 })
})

it('takes nothing of an advance for goods of two sales that came back together, still unpaid', async () => {
  const sales = [await sell(2, project.id), await sell(2, project.id)]
  // One return takes a piece from each of two unpaid sales. Of their 100,000 it cancels 50,000,
  // and the other 50,000 stays owed without touching the advance.
  const allocations = sales.map((invoiceId) => ({ invoiceId, lineIndex: 0, qty: 1 }))
  await createCustomerReturn({ customerId, customerName: 'سالم' }, { allocations })
  await recordAdvance({ project, amount: 3_000_000, method: 'cash' })
  const { advanceLeft, owed } = projectFigures(project, projectInputsOf(getData(), project.id))
  expect({ advanceLeft, owed }).toEqual({ advanceLeft: 3_000_000, owed: 50_000 })
})

// biome-ignore format: a table is read by its columns
it.each([
  { paid: 'the advance itself, come back with a claim', before: () => sell(1, project.id), after: takeBackClaim, recovered: 25_000 },
  { paid: 'money that came back before the advance', before: () => payAndBringBack(project.id).then(() => sell(1, project.id)), recovered: 0 },
])('tells what is left of an advance where a sale of the project was paid by $paid', async ({ before, after, recovered }) => {
  await before()
  await recordAdvance({ project, amount: 100_000, method: 'cash' })
  await after?.()
  // `advanceFigures` takes the holds under another name than the store gives them.
  const { projectHolds: holds, ...books } = getData()
  const figures = advanceFigures(project, undefined, { ...books, holds })
  // In the first row the 50,000 that came back with the claim pays the older sale of 25,000, so
  // that much of the advance is used. In the second, the earlier 100,000 covers that sale and the
  // advance stays whole.
  expect(figures).toMatchObject({ recovered, left: 100_000 - recovered, missing: 0 })
  // Everything sold or paid here belongs to the one project, so its balance must equal the
  // customer's whole account.
  expect(clientBalances(getData()).get(project.id)).toBe(accountBalanceOf(getData(), customerId))
})

/**
 * These two are added only for the last table, beside the project that each test starts with, and
 * belong to the same customer.
 */
const other = aProject({ id: 'other', customerId, openedAt: '2024-06-01' })
const funded = aProject({ id: 'funded', customerId, openedAt: '2024-07-01', funding: 'client' })

const steps = {
  advance: () => recordAdvance({ project, amount: 100_000, method: 'cash' }),
  otherAdvance: () => recordAdvance({ project: other, amount: 100_000, method: 'cash' }),
  fund: () => recordFundBatch({ project: funded, amount: 100_000 }),
  goodsBack: () => payAndBringBack(project.id),
  otherGoodsBack: () => payAndBringBack(other.id),
  // At 0% the claim takes nothing from an advance and stays owed in full.
  otherClaim: () => saveClaim(work(4), { project: other, recoveryPct: 0 }),
  // One of four pieces comes back unpaid, so 75,000 of the 100,000 remains to be covered by
  // whatever credit the customer has.
  async otherGoodsBackInPart() {
    const allocations = [{ invoiceId: await sell(4, other.id), lineIndex: 0, qty: 1 }]
    await createCustomerReturn({ customerId, customerName: 'سالم' }, { allocations })
  },
  refund: () => refundCustomerCredit(customerId, 40_000),
}

// biome-ignore format: a table is read by its columns
it.each([
  { once: ['advance', 'otherAdvance', 'refund'], left: [-60_000, -100_000, 0] },
  { once: ['fund', 'advance', 'refund'], left: [-60_000, 0, -100_000] },
  { once: ['goodsBack', 'otherGoodsBack', 'refund'], left: [-60_000, -100_000, 0] },
  { once: ['advance', 'otherGoodsBackInPart'], left: [-25_000, 0, 0] },
  { once: ['otherClaim', 'advance', 'otherGoodsBackInPart'], left: [-25_000, 100_000, 0] },
] as const)('shares out among his projects what is left of his credit after $once', async ({ once, left }) => {
  await seed({ projects: [other, funded] })
  // The steps run one after another in the row's order, since an earlier one decides which credit
  // or debt a later one meets.
  for (const step of once) await steps[step]()
  const balances = clientBalances(getData())
  // A refund of 40,000 comes out of the first project's advance even where the fund was paid in
  // before it. In the last row that advance covers the 75,000 of the later sale and keeps 25,000,
  // while the claim stays owed at 100,000.
  expect([project, other, funded].map(({ id }) => balances.get(id))).toEqual(left)
  // The shares must add up to the customer's account, so that no credit is lost or counted on two
  // projects: −25,000 and 100,000 make 75,000.
  expect(sumOf(left, (balance) => balance)).toBe(accountBalanceOf(getData(), customerId))
})
