/*
 * Reads the clashes after each of several writes to one open business, so the rows kept from
 * earlier reads must follow every change.
 */
import { anInvoice } from '@/core/sales/testing/fixtures'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { useNumberClashes, useNumberTwins } from './numberClashes'

const clashingIds = () => useNumberClashes.read().map(({ invoices }) => invoices.map(({ id }) => id))

it('follows a clash as it arises, shrinks and is settled', async () => {
  await openTestBusiness({
    invoices: [anInvoice({ id: 'a', number: '12' }), anInvoice({ id: 'q', number: 'Q-12' })],
  })
  // Q-12 merely contains 12, which makes no clash.
  expect(clashingIds()).toEqual([])

  await seed({ invoices: [anInvoice({ id: 'b', number: '12' }), anInvoice({ id: 'c', number: '12' })] })
  expect(clashingIds()).toEqual([['a', 'b', 'c']])

  // An id already seeded is overwritten: c leaves 12, and a's only twin is b.
  await seed({ invoices: [anInvoice({ id: 'c', number: '13' })] })
  expect(useNumberTwins.read('a', '12').map(({ id }) => id)).toEqual(['b'])

  await seed({ invoices: [anInvoice({ id: 'b', number: '14' })] })
  expect(clashingIds()).toEqual([])
})
