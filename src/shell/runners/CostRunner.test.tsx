/*
 * Runs the real `CostRunner` over a seeded test business and waits until the cost on a sale has
 * been put right. Two tests cover a sale written on another phone with an outdated cost, once
 * after a purchase and once after a merge. The last makes sure that the work doesn't start at all
 * when a single phone wrote everything.
 */
import { render } from '@testing-library/react-native'
import { anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem, aStockMove } from '@/core/stock/testing/fixtures'
import { isoDay, isoTime } from '@/core/values/days'
import { getData, whenData } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { CostRunner } from './CostRunner'
import * as following from './followCosts'
import { afterFirstLook } from './testing/afterFirstLook'

// The runner works only where this hook says yes. With it fixed at true, the books alone decide
// whether the work starts.
jest.mock('./useOwnersPhone', () => ({ useOwnersPhone: () => true }))

/** Ten bags were sold without a line, after ten dearer ones had been bought. */
async function openShop(seller: string, offline?: true): Promise<void> {
  // Ten at 2,000 and ten bought at 4,000 average (20,000 + 40,000) / 20 = 3,000. The sale still
  // carries 2,000, the cost from before the purchase, and that gap is what the runner has to
  // close.
  const date = isoDay()
  // The purchase is stamped a second before the sale, so by the clock the dearer bags were already
  // on the shelf when ten were sold.
  const [billed, sold] = [isoTime(Date.now() - 2_000), isoTime(Date.now() - 1_000)]
  const goods = { productId: 'product', qty: 10 }
  await openTestBusiness({
    catalog: [aProduct({ stock: 10, costPrice: 3_000, costAnchor: { qty: 10, cost: 2_000 } })],
    purchases: [
      aPurchase({ date, createdAt: billed, items: [aPurchaseItem({ ...goods, unitCost: 4_000 })] }),
    ],
    invoices: [anInvoice({ id: 'sale', date, items: [anInvoiceLine({ ...goods, costAtSale: 2_000 })] })],
    stockMoves: [
      aStockMove({
        ...goods,
        date,
        unitCost: 4_000,
        purchaseId: 'purchase',
        createdAt: billed,
        device: 'owner',
      }),
      aStockMove({
        ...goods,
        id: 'sold',
        qty: -10,
        reason: 'sale',
        date,
        invoiceId: 'sale',
        createdAt: sold,
        device: seller,
        offline,
      }),
    ],
  })
}

/**
 * Reads the books afresh at each call, so it can serve as the condition to wait for. It gives
 * undefined while there is no invoice.
 */
const costAtSale = () => getData().invoices?.[0]?.items[0]?.costAtSale

it.each([
  { line: 'dead', offline: true },
  { line: 'dead, which its phone had not noticed', offline: undefined },
] as const)(
  'gives a sale what its goods cost, though nothing else awaits a correction: the line was $line',
  async ({ offline }) => {
    // Takes chance out of the run: each draw gives 0 while the spy is in place.
    jest.spyOn(Math, 'random').mockReturnValue(0)
    await openShop('manager', offline)
    const { unmount } = await render(<CostRunner />)
    await whenData(() => costAtSale() === 3_000, 20_000)
    expect(costAtSale()).toBe(3_000)
    await unmount()
  },
)

// The sale arrives only after the runner has had its first look, so this also shows that it keeps
// watching and doesn't just check once on mounting.
it('gives a sale the common cost of merged goods that its phone had not heard of', async () => {
  // The merge is the older of the two, yet the sale below carries 3,000 instead of the merged cost
  // of 4,500, as its phone would write without knowing of the merge.
  const [merged, sold] = [isoTime(Date.now() - 2_000), isoTime(Date.now() - 1_000)]
  const goods = { date: isoDay(), createdAt: merged, mergeId: 'merge' }
  await openTestBusiness({
    catalog: [aProduct({ costPrice: 4_500, costAnchor: { qty: 10, cost: 4_500 } })],
    stockMoves: [
      aStockMove({ ...goods, id: 'out', qty: -10, reason: 'sale' }),
      aStockMove({ ...goods, id: 'back', qty: 10, reason: 'purchase', unitCost: 4_500 }),
    ],
  })
  const { unmount } = await afterFirstLook(() => render(<CostRunner />))
  const sale = { date: isoDay(), createdAt: sold }
  await seed({
    invoices: [
      anInvoice({ ...sale, id: 'sale', items: [anInvoiceLine({ productId: 'product', costAtSale: 3_000 })] }),
    ],
    stockMoves: [
      aStockMove({ ...sale, id: 'sold', qty: -1, reason: 'sale', invoiceId: 'sale', device: 'cashier' }),
    ],
  })
  await whenData(() => costAtSale() === 4_500, 20_000)
  expect(costAtSale()).toBe(4_500)
  await unmount()
})

// Here the seller is the same device that recorded the purchase. The sale is marked offline and
// has the same outdated cost as above, so the single phone is what keeps `followCosts` from being
// called.
it('looks for nothing in a shop with one phone', async () => {
  const followCosts = jest.spyOn(following, 'followCosts')
  await openShop('owner', true)
  await render(<CostRunner />)
  expect(followCosts).not.toHaveBeenCalled()
})
