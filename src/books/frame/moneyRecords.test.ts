/*
 * Seeds a test business, then checks which payments are refused for a settlement, and what a batch
 * leaves of the cheques in the store.
 */
import { aCheque, aSettlement } from '@/core/money/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { refuseIfSettled, reopenChequeFor } from './moneyRecords'
import { together } from './together'

it('refuses a payment that a received payout covers', async () => {
  await openTestBusiness({ settlements: [aSettlement({ paymentIds: ['settled'] })] })

  // One covered id is enough to refuse the whole list.
  expect(() => refuseIfSettled(['open'])).not.toThrow()
  expect(() => refuseIfSettled(['open', 'settled'])).toThrow('هذه العملية ضمن مستحقات بطاقات سُجّل استلامها.')
})

it('makes a promise again of the one cheque that the record had cleared', async () => {
  const cleared = { status: 'cleared', clearedAt: '2024-05-07T10:00:00.000Z' } as const
  const other = aCheque({ ...cleared, id: 'b', paymentId: 'payment-2' })
  await openTestBusiness({ cheques: [aCheque({ ...cleared, id: 'a', paymentId: 'payment-1' }), other] })
  // `payment-1` leads to cheque `a` and no other part stands, so that cheque loses `clearedAt` and
  // `paymentId`. `payment-9` cleared none, so nothing is written.
  await together((writes) => reopenChequeFor(writes, { id: 'payment-1' }, () => false))
  await together((writes) => reopenChequeFor(writes, { id: 'payment-9' }, () => false))

  expect(getData().cheques).toEqual([aCheque({ id: 'a', status: 'pending' }), other])
})
