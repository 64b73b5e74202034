/*
 * These tests cover what saving, marking, deleting and restoring an expense do to the stored row.
 * All but the last work on `original`, an expense already stored under the id that `anExpense`
 * gives by default, so saving a fixture without an id is an edit of it. They check which stored
 * fields survive an edit that doesn't mention them, what a deletion leaves behind, and that a
 * closed period refuses changes.
 */
import type { Expense } from '@/core/expenses/expense'
import { anExpense } from '@/core/money/testing/fixtures'
import { aCustody } from '@/core/projects/testing/fixtures'
import { getData, storedRow } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { deleteExpense, restoreExpense } from './deleteExpense'
import { saveExpense, setExpenseStockPurchase } from './saveExpense'

const original = anExpense({ method: 'bank', bankAccountId: 'main', custodyId: 'site', payoutNumber: 3 })

const stored = () => storedRow('expenses', 'expense-1')

beforeEach(() => openTestBusiness({ expenses: [original] }))

// An edit that lacks the `bankAccountId` key keeps the stored account, while one that has it as
// undefined clears it. The account is kept only while the method still uses one: a switch to
// cheque drops it, and so does cash even when the edit names `main`.
it.each<{ edit: string; fields: Partial<Expense>; account?: string }>([
  { edit: 'names no account', fields: { method: 'bank' }, account: 'main' },
  { edit: 'names another', fields: { method: 'card', bankAccountId: 'second' }, account: 'second' },
  { edit: 'names none', fields: { method: 'bank', bankAccountId: undefined } },
  { edit: 'changes only the method', fields: { method: 'cheque' } },
  { edit: 'pays cash', fields: { method: 'cash', bankAccountId: 'main' } },
])('an edit that $edit leaves the account $account', async ({ fields, account }) => {
  await saveExpense(anExpense(fields))
  expect(stored()?.bankAccountId).toBe(account)
  // No edit above mentions these two, so they have to be carried over from the stored row.
  expect(stored()).toMatchObject({ custodyId: 'site', payoutNumber: 3 })
})

// The two lines make 10_000. The first save claims 9_000 and is refused; the second leaves the
// amount to the fixture. The note is then made of the names of the lines.
it('takes its note from lines that add up, and refuses those that do not', async () => {
  const lines = [
    { name: 'سكر', amount: 4_000 },
    { name: 'شاي', amount: 6_000 },
  ]
  await expect(saveExpense(anExpense({ lines, amount: 9_000 }))).rejects.toThrow('مجموع البنود')
  await saveExpense(anExpense({ lines }))
  expect(stored()?.note).toBe('سكر وشاي')
})

it('is marked as goods for sale, and unmarked', async () => {
  await setExpenseStockPurchase('expense-1', true)
  expect(stored()?.stockPurchase).toBe(true)
  await setExpenseStockPurchase('expense-1', false)
  // Unmarking removes the field; a stored `false` would fail here.
  expect(stored()).not.toHaveProperty('stockPurchase')
})

// The void stands for voucher 3, whose number would otherwise be missing from the sequence. It
// holds the number as text, though the expense has it as a number.
it('leaves a trail and a void when it is deleted, and takes both away when it is restored', async () => {
  expect(await deleteExpense('expense-1')).toEqual(original)
  expect(getData()).toMatchObject({ expenses: [], trail: [{ docId: 'expense-1' }], voids: [{ number: '3' }] })
  await restoreExpense(original)
  expect(getData()).toMatchObject({ expenses: [original], trail: [], voids: [] })
})

// Here the row still exists and the restored version has no `payoutNumber`. The amount goes back,
// but the issued number stays.
it('keeps the voucher number that was issued before an edit is undone', async () => {
  await restoreExpense(anExpense({ amount: 1_000 }))
  expect(stored()).toMatchObject({ amount: 1_000, payoutNumber: 3 })
})

// The move is refused for the day that the stored expense has, since its new day, 1 June, is open.
// The others are refused for the day of the expense itself.
it.each([
  { change: 'moved out of it', act: () => saveExpense(anExpense({ date: '2024-06-01' })) },
  { change: 'added to it', act: () => saveExpense(anExpense({ id: 'new' })) },
  { change: 'restored into it', act: () => restoreExpense(anExpense({ id: 'old' })) },
  { change: 'deleted', act: () => deleteExpense('expense-1') },
  { change: 'turned into stock', act: () => setExpenseStockPurchase('expense-1', true) },
])('in the closed period no expense is $change', async ({ act }) => {
  await seed({ settings: { booksClosedThrough: '2024-05-31' } })
  await expect(act()).rejects.toThrow('الدفاتر مقفلة')
  // Equal to `original` as a whole, so a refusal must come before any part of the change is
  // written.
  expect(getData().expenses).toEqual([original])
})

// The role is taken on first because its `uid` is needed both as the holder of the custody and on
// the expense that is paid from it. `createdBy` isn't in the fixture call; saving stamps it.
it.each(['cashier', 'engineer'] as const)('the %s records what he paid, and takes it back', async (role) => {
  const { uid } = await continueAs(role)
  await seed({ staffCustodies: [aCustody({ holderUid: uid })] })
  const fromHisHand = { method: 'custody-1', custodyId: '1', custodyHolder: uid }
  const id = await saveExpense(anExpense({ id: 'his', ...fromHisHand }))
  expect(await deleteExpense(id)).toMatchObject({ createdBy: uid })
})
