/*
 * Plays out the life of a client's fund through the book operations: batches come in, costs are
 * spent, statements bill them, and the remainder goes back. The operations write to a test
 * business, and the assertions read it again through currentFund, invoiceRemainingFor or the
 * stored rows, so both the records and the figures worked out from them are covered. The business
 * is opened afresh before each test, but within a test the order of calls matters, since a
 * statement bills what is pending at that moment. Refusals are recognised by their Arabic text.
 */
import { deleteExpense, restoreExpense } from '@/books/expenses/deleteExpense'
import { saveExpense } from '@/books/expenses/saveExpense'
import { creditOf } from '@/books/parties/credit'
import { deleteInvoice, restoreInvoice } from '@/books/sales/deleteInvoice'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { expectBooksToAgree } from '@/core/accounting/testing/laws'
import { invoiceRemainingFor } from '@/core/parties/remaining'
import { fundUsedElsewhere } from '@/core/projects/fund/fundFigures'
import { aContract, aProject } from '@/core/projects/testing/fixtures'
import { aCustomer, anInvoiceLine, aPartyEntry } from '@/core/sales/testing/fixtures'
import type { MoneyAmount } from '@/core/values/money'
import { getData, storedRow } from '@/store/state/snapshot'
import { beginFirstLoad, finishFirstLoad } from '@/store/sync/progress'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { recordFundBatch, saveFundWorkItems } from './batches'
import { currentFund } from './currentFund'
import { returnFundRemainder, spendFromFund } from './spending'
import { fundStatementPreview, issueFundStatement, removeFundStatement } from './statements'
import { saveFundTerms } from './terms'

const project = aProject({ funding: 'client', contractValue: 60_000 })
const projectId = project.id
const budget = { materials: 40_000 }

// The contract starts with a budget and no way of earning, so a test that saves no terms bills
// bare costs: 300 spent makes a sale of 300.
beforeEach(() =>
  openTestBusiness({ projects: [project], customers: [aCustomer()], contracts: [aContract({ budget })] }),
)

const spend = (amount: MoneyAmount, workItemId?: string) =>
  spendFromFund({ project, amount, method: 'cash', workItemId })

/**
 * A statement that bills nothing has no invoiceId. Throwing here stops a test at its cause instead
 * of letting it go on with an undefined sale.
 */
async function issuedSale(): Promise<string> {
  const { invoiceId } = await issueFundStatement({ project })
  if (!invoiceId) throw new Error('The statement billed nothing')
  return invoiceId
}

// 30,000 is spent in each case. Ten percent of it earns 3,000, the fixed fee 6,000, and both
// together 9,000; a fixed price earns what the contract value leaves, 60,000 - 30,000 = 30,000.
it.each([
  { earn: 'none', earned: 0 },
  { earn: 'pct', feePct: 10, earned: 3_000 },
  { earn: 'fee', fee: 6_000, earned: 6_000 },
  { earn: 'both', feePct: 10, fee: 6_000, earned: 9_000 },
  { earn: 'price', earned: 30_000 },
] as const)('closes at zero when it earns by "$earn"', async ({ earned, ...terms }) => {
  await saveFundTerms({ projectId, ...terms }, project)
  // The budget was stored before the terms, so finding it here proves that saving terms keeps the
  // contract's other fields.
  expect(storedRow('contracts', projectId)).toMatchObject({ ...terms, budget })
  await recordFundBatch({ project, amount: 80_000, method: 'bank' })
  await spend(20_000)
  await issueFundStatement({ project })
  await spend(10_000)
  await issueFundStatement({ project, final: true })
  // What is left is 80,000 received less 30,000 spent less the earnings: 47,000 for the
  // percentage, 20,000 for the fixed price. The final statement must leave nothing pending.
  expect(currentFund(project)).toMatchObject({ earnings: earned, left: 50_000 - earned, pending: [] })

  await returnFundRemainder({ project, amount: 50_000 - earned })
  expect(currentFund(project)).toMatchObject({ left: 0, owedOnStatements: 0 })
  expectBooksToAgree(getData(), getData().settings)
  await expect(returnFundRemainder({ project, amount: 1 })).rejects.toThrow('لا باقي في العهدة لإرجاعه.')
})

it('pays the oldest open statement first from a new batch', async () => {
  await spend(300)
  const first = await issuedSale()
  await spend(400)
  const second = await issuedSale()
  const owed = () => [first, second].map((id) => invoiceRemainingFor(getData(), id))

  // The 500 covers the first sale's 300 in full and 200 of the second's 400. The fund itself
  // stands at 500 - 700 = -200, the same 200 still owed.
  await recordFundBatch({ project, amount: 500 })
  expect(owed()).toEqual([0, 200])
  expect(currentFund(project).left).toBe(-200)
})

it('tells how much of it an ordinary sale has used up', async () => {
  const usedElsewhere = () => fundUsedElsewhere(currentFund(project), creditOf(project.customerId))
  await recordFundBatch({ project, amount: 1_000 })
  await spend(300)
  expect(usedElsewhere()).toBe(0)
  const { customerId } = project
  await saveInvoice(anInvoiceInput({ customerId, items: [anInvoiceLine({ unitPrice: 900 })] }))
  expect(usedElsewhere()).toBe(900)
  // The ordinary sale took 900 of the 1,000, so only 100 of credit can go towards this statement
  // of 300. Billing the fund's own costs must not count as use elsewhere, hence the answer stays
  // 900.
  await issueFundStatement({ project })
  expect(usedElsewhere()).toBe(900)
})

it('leaves a batch to the debt that stood before the books, as the account does', async () => {
  await openTestBusiness({
    projects: [project],
    customers: [aCustomer()],
    entries: [aPartyEntry({ kind: 'opening', amount: 400 })],
  })
  await spend(300)
  const sale = await issuedSale()
  // The opening debt of 400 is older than the sale, so it takes 400 of the batch and leaves 100
  // for the sale: 300 - 100 = 200.
  await recordFundBatch({ project, amount: 500 })
  expect(invoiceRemainingFor(getData(), sale)).toBe(200)
  expectBooksToAgree(getData(), getData().settings)
})

it('bills what has changed since, also when the statement is deleted and comes back', async () => {
  const kept = await spend(1_000)
  const lost = await spend(500)
  const sale = await issuedSale()
  const expense = storedRow('expenses', kept)
  if (expense) await saveExpense({ ...expense, amount: 1_700 })
  const deletedCost = await deleteExpense(lost)
  const pending = () => currentFund(project).pending.map(({ key, amount }) => [key, amount])
  // Both costs were billed at their old amounts. The corrected one is short by 1,700 - 1,000 =
  // 700, and the deleted one has 500 to give back. Both lists are sorted because the keys hold
  // generated ids.
  const changes = [
    [`x:${kept}`, 700],
    [`x:${lost}`, -500],
  ].sort()
  expect(pending().sort()).toEqual(changes)

  const deleted = await deleteInvoice(sale)
  // Without the sale nothing counts as billed, so the kept cost is pending in full and the deleted
  // one has nothing to reverse. The statement row remains, which is why number 1 is still taken.
  expect(pending()).toEqual([[`x:${kept}`, 1_700]])
  expect(currentFund(project).nextNumber).toBe(2)
  if (deleted) await restoreInvoice(deleted)
  expect(pending().sort()).toEqual(changes)
  if (deletedCost) await restoreExpense(deletedCost)
  expect(pending()).toEqual([[`x:${kept}`, 700]])
})

it('removes a statement only without its sale, which then stays deleted', async () => {
  await spend(1_000)
  const { id, invoiceId = '' } = await issueFundStatement({ project })
  await expect(removeFundStatement(id)).rejects.toThrow('احذف فاتورة الكشف أولًا، لتعود مصروفاته غير مفوترة.')
  const deleted = await deleteInvoice(invoiceId)
  // Makes the invoices look half loaded. A sale missing from the snapshot may then simply not have
  // arrived, so the removal has to wait even though this one really was deleted.
  beginFirstLoad(['invoices'])
  await expect(removeFundStatement(id)).rejects.toThrow('لم تكتمل قراءة')
  finishFirstLoad()
  await removeFundStatement(id)
  expect(currentFund(project)).toMatchObject({ nextNumber: 1, unbilled: 1_000 })
  await expect(deleted && restoreInvoice(deleted)).rejects.toThrow('حُذف كشف العهدة الذي صدرت به هذه الفاتورة')
})

it('asks for money without billing anything, and not for nothing', async () => {
  await expect(issueFundStatement({ project })).rejects.toThrow('لا مصروفات جديدة منذ الكشف الأخير.')
  await recordFundBatch({ project, amount: 900 })
  // Only the request justifies this statement. It stores no lines and no fee, and leaves the fund
  // at the 900 received.
  const { id, invoiceId } = await issueFundStatement({ project, requested: 5_000, note: ' للسقف ' })
  expect(invoiceId).toBeUndefined()
  expect(storedRow('fundStatements', id)).toMatchObject({
    requested: 5_000,
    note: 'للسقف',
    lines: [],
    fee: 0,
    left: 900,
    received: 900,
  })
  expect(getData().invoices).toEqual([])
})

it('keeps who bears a cost once a statement has billed it', async () => {
  const terms = { projectId, earn: 'none', materialsOn: 'client' } as const
  await spend(1_000)
  const sale = await issuedSale()
  await expect(saveFundTerms({ ...terms, labourOn: 'contractor' }, project)).rejects.toThrow(
    'لا تتغير «أجور العمالة على» بعد أول كشف عهدة.',
  )
  // Naming the client is accepted after billing because it changes nothing: he already bore labour
  // while no bearer was stored.
  await saveFundTerms({ ...terms, labourOn: 'client' }, project)
  await deleteInvoice(sale)
  await saveFundTerms({ ...terms, labourOn: 'contractor' }, project)
  // These terms leave out labourOn, so the contractor saved just before must survive.
  await saveFundTerms(terms, project)
  expect(currentFund(project).terms).toMatchObject({ labourOn: 'contractor', materialsOn: 'client' })
})

it('keeps the work of a batch for as long as something was spent on it', async () => {
  const typed = { name: ' صب القواعد ', unit: ' ', planned: 700 }
  const entryId = await recordFundBatch({ project, amount: 1_000, workItems: [typed, { name: ' ' }] })
  // The row holding a batch's work items takes its id from the entry that recorded the money.
  const batchId = `fund_${entryId}`
  const items = () => storedRow('projectHolds', batchId)?.workItems ?? []
  expect(items()).toEqual([{ id: expect.any(String), name: 'صب القواعد', planned: 700 }])

  const [base] = items()
  if (!base) throw new Error('The work item was not stored')
  await spend(650, base.id)
  await expect(saveFundWorkItems(batchId, [{ name: 'السقف' }])).rejects.toThrow(
    'على البند «صب القواعد» مصروفات. انقلها إلى بند آخر قبل حذفه.',
  )
  await expect(saveFundWorkItems(batchId, [base, { name: base.name }])).rejects.toThrow('اسم البند مكرر')
  // Keeping the id makes this a rename, so the 650 already spent stays with the item; a new item
  // under the old name would not carry it.
  await saveFundWorkItems(batchId, [{ ...base, name: 'القواعد' }, { name: 'السقف' }])
  expect(items()).toMatchObject([{ id: base.id, name: 'القواعد' }, { name: 'السقف' }])

  const { id } = await issueFundStatement({ project })
  expect(storedRow('fundStatements', id)?.workItems).toMatchObject([{ round: 1, spent: 650 }, { spent: 0 }])
  await expect(saveFundWorkItems('gone', [])).rejects.toThrow('لم تعد هذه العهدة موجودة.')
})

it('shows a statement before it is issued, and writes nothing', async () => {
  await saveFundTerms({ projectId, earn: 'fee', fee: 6_000 }, project)
  await spend(10_000)
  const before = getData()
  // The proposed part of the fee follows the work: 6,000 × 10,000 / 60,000 = 1,000. A typed 0
  // replaces it, and a final statement takes the whole 6,000.
  expect(fundStatementPreview({ project }).draft).toMatchObject({ feePart: 1_000, total: 11_000 })
  expect(fundStatementPreview({ project, feePart: 0 }).draft.total).toBe(10_000)
  expect(fundStatementPreview({ project, final: true }).draft.total).toBe(16_000)
  // Compares identity, not content, so even a write that put back equal data in a new snapshot
  // would fail.
  expect(getData()).toBe(before)
})
