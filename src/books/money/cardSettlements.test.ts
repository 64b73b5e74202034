/*
 * Checks how settlements hold payments, bank accounts and closed periods, and how a rail's rate
 * changes. The tests save or delete through the functions under test and read the result from the
 * snapshot; one also asks `refuseIfSettled`, the guard that keeps settled payments from being
 * changed.
 */
import { refuseIfSettled } from '@/books/frame/moneyRecords'
import { aSettlement } from '@/core/money/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { deleteCardSettlement, saveCardSettlement, saveRailTerms } from './cardSettlements'

beforeEach(() => openTestBusiness())

it.each([
  { method: 'bank', kept: 'main' },
  { method: 'cash', kept: undefined },
])('money that landed by $method keeps the account $kept', async ({ method, kept }) => {
  // An account is passed in both cases; `bankFor` drops it for cash, so the row stores none.
  await saveCardSettlement(aSettlement({ method, bankAccountId: 'main' }))
  expect(getData().settlements?.map((row) => row.bankAccountId)).toEqual([kept])
})

it('holds its payments until it is deleted', async () => {
  await continueAs('cashier')
  const id = await saveCardSettlement(aSettlement({ paymentIds: ['card'] }))
  expect(() => refuseIfSettled(['card'])).toThrow('مستحقات بطاقات')
  await deleteCardSettlement(id)
  expect(() => refuseIfSettled(['card'])).not.toThrow()
})

it('neither moves nor deletes one of the closed period', async () => {
  await seed({ settlements: [aSettlement()], settings: { booksClosedThrough: '2024-05-31' } })
  // The new date is open, so this refusal comes from the date already stored.
  await expect(saveCardSettlement(aSettlement({ date: '2024-06-01' }))).rejects.toThrow('الدفاتر مقفلة')
  await expect(deleteCardSettlement('settlement-1')).rejects.toThrow('الدفاتر مقفلة')
})

it('lets no payment arrive twice', async () => {
  await saveCardSettlement(aSettlement({ id: 'first', paymentIds: ['card'] }))
  // Saving `first` again with a fee passes, because a settlement is not compared with its own
  // payments.
  await saveCardSettlement(aSettlement({ id: 'first', paymentIds: ['card'], fee: 1 }))
  await expect(saveCardSettlement(aSettlement({ id: 'second', paymentIds: ['card'] }))).rejects.toThrow(
    'من قبل',
  )
})

it('keeps the old rate for what was sold until the change', async () => {
  await seed({ settings: { railTerms: { card: { rate: 0.01, lateDays: 9 }, 'app-presto': { rate: 0.2 } } } })
  await saveRailTerms('card', { rate: 0.02 })
  // Both changes fall on the same day, so 0.02 leaves no trace: the history gets one entry, 0.01
  // until today, and 0.03 is in force. `lateDays` and the other rail stay as they were.
  await saveRailTerms('card', { rate: 0.03 })
  expect(getData().settings?.railTerms).toEqual({
    card: { rate: 0.03, lateDays: 9, history: [{ until: isoDay(), rate: 0.01 }] },
    'app-presto': { rate: 0.2 },
  })
})
