/*
 * Checks the life of a cheque from typing to clearing, reopening, deletion and return. The tests
 * share one business with an open, a bounced and a cleared cheque, and act on whichever suits the
 * rule at hand. Clearing needs a payment to name, and deleting that payment opens the cheque
 * again, so the last test follows that order through.
 */
import { deleteExpense } from '@/books/expenses/deleteExpense'
import { aCheque, anExpense } from '@/core/money/testing/fixtures'
import { getData, storedRow } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { deleteCheque, restoreCheque, saveCheque, setChequeStatus } from './cheques'

const bounced = aCheque({ id: 'bounced', status: 'bounced' })
const cleared = aCheque({ id: 'cleared', status: 'cleared', paymentId: 'payment-1' })

beforeEach(() => openTestBusiness({ cheques: [aCheque({ projectId: 'villa' }), bounced, cleared] }))

it('cleans what was typed, and keeps the project unless the edit names it', async () => {
  await continueAs('cashier')
  // The input has no `projectId` key at all, so the stored `villa` stays. The number is trimmed,
  // and the blank memo and empty party become absent.
  await saveCheque(aCheque({ number: ' 77 ', memo: ' ', partyId: '' }))
  const saved = storedRow('cheques', 'cheque-1')
  expect(saved).toMatchObject({ number: '77', status: 'pending', projectId: 'villa' })
  expect([saved?.memo, saved?.partyId]).toEqual([undefined, undefined])

  // Here the key is present but empty, which takes the project away.
  await saveCheque(aCheque({ projectId: '' }))
  expect(storedRow('cheques', 'cheque-1')).not.toHaveProperty('projectId')
})

it.each([
  {
    to: 'save one due before its day',
    act: () => saveCheque(aCheque({ dueDate: '2024-01-01' })),
    says: 'قبل تاريخ الصك',
  },
  { to: 'edit a closed one', act: () => saveCheque(bounced), says: 'فلا يُعدَّل' },
  { to: 'move a missing one', act: () => setChequeStatus('gone', 'bounced'), says: 'غير موجود' },
  { to: 'move a closed one', act: () => setChequeStatus('bounced', 'cancelled'), says: 'أُقفل من قبل' },
  {
    to: 'clear one without its money',
    // This cheque is open and may move, so the refusal is for the missing payment id alone.
    act: () => setChequeStatus('cheque-1', 'cleared'),
    says: 'سجّل الدفعة أولًا',
  },
  { to: 'delete a cleared one', act: () => deleteCheque('cleared'), says: 'احذف الدفعة أولًا' },
])('refuses to $to', async ({ act, says }) => {
  const before = getData().cheques
  await expect(act()).rejects.toThrow(says)
  // Compares the array itself, not its contents: a refusal must leave the register untouched, not
  // rewritten with equal rows.
  expect(getData().cheques).toBe(before)
})

it('is pending again without its money, and can then be deleted and brought back', async () => {
  await seed({ expenses: [anExpense()] })
  await setChequeStatus('cheque-1', 'cleared', 'expense-1')
  expect(storedRow('cheques', 'cheque-1')).toMatchObject({
    paymentId: 'expense-1',
    clearedAt: expect.any(String),
  })

  // Deleting the expense takes the cheque back to pending; were it still cleared, `deleteCheque`
  // would refuse.
  await deleteExpense('expense-1')
  const deleted = await deleteCheque('cheque-1')
  // Equal to the cheque as first seeded, so neither `paymentId` nor `clearedAt` was left over from
  // the clearing.
  expect(deleted).toEqual(aCheque({ projectId: 'villa' }))
  expect(storedRow('cheques', 'cheque-1')).toBeUndefined()

  if (deleted) await restoreCheque(deleted)
  expect(storedRow('cheques', 'cheque-1')).toMatchObject({ status: 'pending', projectId: 'villa' })
  // Restoring the cheque removed its own entry from the trail; the expense was not brought back,
  // so its entry remains.
  expect(getData().trail?.map(({ coll }) => coll)).toEqual(['expenses'])
})
