/*
 * Checks that followMerges moves sales, stock moves and van loads from a merged product's old id
 * to the one that was kept.
 */
import { anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct, aStockMove } from '@/core/stock/testing/fixtures'
import { isoDay, isoTime } from '@/core/values/days'
import { getData, whenData } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { followMerges } from './followMerges'

it('gives a late sale of a merged product to the one that it became', async () => {
  // Leaves only the fixed two seconds of the delay.
  jest.spyOn(Math, 'random').mockReturnValue(0)
  const kept = aProduct({ id: 'kept', mergedIds: ['dropped'], costAnchor: { qty: 10, cost: 2_000 } })
  await openTestBusiness({ catalog: [kept] })
  const stop = followMerges()
  await seed({
    invoices: [anInvoice({ id: 'late', items: [anInvoiceLine({ productId: 'dropped' })] })],
    stockMoves: [aStockMove({ productId: 'dropped', invoiceId: 'late', qty: -1, reason: 'sale' })],
  })
  const isPointed = () => getData().invoices?.every(({ items }) => items[0]?.productId === 'kept') ?? false
  await whenData(isPointed, 20_000)
  // Of goods that nobody counts.
  await seed({ invoices: [anInvoice({ id: 'unmoved', items: [anInvoiceLine({ productId: 'dropped' })] })] })
  // Shows that the new sale still names the old product. Otherwise the next wait could end at once
  // on the earlier result.
  expect(isPointed()).toBe(false)
  await whenData(isPointed, 20_000)
  // A van load names its products as keys, so the five have to move from one key to the other.
  await seed({
    vanLoads: [{ id: 'van', repUid: 'rep', date: isoDay(), load: { dropped: 5 }, createdAt: isoTime() }],
  })
  await whenData(({ vanLoads }) => vanLoads?.[0]?.load.kept === 5, 20_000)
  stop()
  expect(isPointed()).toBe(true)
  // Only the first sale had a stock move, so only its one piece is taken off.
  expect(getData()).toMatchObject({ stockMoves: [{ productId: 'kept' }], catalog: [{ stock: 9 }] })
})
