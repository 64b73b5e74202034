/*
 * Checks that a voucher is found by its number as shown, series included, and is voided only once
 * no other row carries it.
 */
import { aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { rowsWithSerial, voucherVoidsOf } from './voucherNumbers'

it("tells a member's number from the owner's, which may be the same", () => {
  const his = aPayment({ id: 'his', receiptNumber: 12, series: 'B' })
  const books = {
    payments: [his, aPayment({ id: 'owners', receiptNumber: 12 })],
    entries: [aPartyEntry({ id: 'his too', receiptNumber: 12, series: 'B' })],
  }
  const idsFor = (number: string) => rowsWithSerial(books, { kind: 'receipt', number }).map(({ id }) => id)
  expect([idsFor('12'), idsFor('B-12')]).toEqual([['owners'], ['his', 'his too']])

  // "his too" still carries B-12, so deleting the payment alone voids nothing. It does when that
  // entry goes too.
  expect(voucherVoidsOf(books, his)).toEqual([])
  expect(voucherVoidsOf(books, his, (id) => id === 'his too')).toMatchObject([
    { kind: 'receipt', number: 'B-12' },
  ])
})
