import { refuseIfSettled } from '@/books/frame/moneyRecords'
import { aSettlement } from '@/core/money/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { deleteCardSettlement, saveCardSettlement } from './cardSettlements'

beforeEach(() => openTestBusiness())

it.each([
  { method: 'bank', kept: 'main' },
  { method: 'cash', kept: undefined },
])('money that landed by $method keeps the account $kept', async ({ method, kept }) => {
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
  await expect(saveCardSettlement(aSettlement({ date: '2024-06-01' }))).rejects.toThrow('الدفاتر مقفلة')
  await expect(deleteCardSettlement('settlement-1')).rejects.toThrow('الدفاتر مقفلة')
})
