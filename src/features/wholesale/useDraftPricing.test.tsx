/*
 * Runs the draft pricing hook against a test business that each case opens with its own catalogue,
 * customers and price lists. Records hold prices in thousandths, as 4_250, while lines hold them
 * as text, as '4.25', so the expectations switch between the two.
 */
import { renderHook } from '@testing-library/react-native'

import { aPromotion } from '@/core/catalogue/testing/fixtures'
import { aCustomer } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { aPriceList } from '@/core/trade/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { soldIn } from '@/features/sales/editor/addingLines'
import { anEditLine } from '@/features/sales/editor/testing/fixtures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { useDraftPricing } from './useDraftPricing'

it('proposes the price of the list, whatever promotion runs at the till', async () => {
  const [shirt, today] = [aProduct(), isoDay()]
  await openTestBusiness({
    settings: { businessType: 'clothing' },
    catalog: [shirt],
    customers: [aCustomer({ group: 'مقاولون' })],
    priceLists: [aPriceList({ name: 'مقاولون', pctOff: 5 })],
    promotions: [aPromotion({ from: today, to: today })],
  })
  const proposed = (customerId?: string) =>
    renderHook(() => useDraftPricing(customerId)).result.current.listPrice(shirt)
  // 5% off 3_000 is 150, hence 2_850 for the customer in the list's group. The promotion running
  // today moves neither figure.
  expect([proposed(), proposed('customer-1')]).toEqual([3_000, 2_850])
})

it('asks the same for a carton with a price of its own, whether the buyer is chosen before it or after', async () => {
  const carton = { unit: 'كرتونة', per: 24 }
  const chocolate = aProduct({ salePrice: 4_250, packs: [{ ...carton, price: 96_000 }] })
  await openTestBusiness({
    catalog: [chocolate],
    customers: [aCustomer({ group: 'مقاولون' }), aCustomer({ id: 'other' })],
    priceLists: [aPriceList({ name: 'مقاولون', pctOff: 5 })],
  })
  const { listPrice, repriced } = renderHook(() => useDraftPricing()).result.current
  const terms = { decimals: 3, listPrice }
  const piece = anEditLine({ productId: chocolate.id, price: '4.25', auto: '4.25' })
  // Turns the piece into a carton with no buyer chosen, so its price comes from the plain
  // `listPrice`.
  const line = soldIn(piece, { product: chocolate, pack: chocolate.packs?.[0] }, terms)
  const pricesFor = (buyerId: string) => repriced([line], buyerId).map(({ price }) => price)
  // The carton's own 96_000 counts, not 24 pieces at 4.25, which would be 102. 5% off it is 4_800,
  // leaving 91.2.
  expect([line.price, ...pricesFor('other'), ...pricesFor('customer-1')]).toEqual(['96', '96', '91.2'])
})

it('prices the lines anew for another buyer, but none whose price was typed', async () => {
  await openTestBusiness({
    settings: { wholesalePrices: true },
    catalog: [aProduct({ wholesalePrice: 2_500 })],
    customers: [aCustomer({ group: 'جملة' })],
    priceLists: [aPriceList({ packPrices: { product: { كرتونة: 1_234_500 } } })],
  })
  const { result } = renderHook(() => useDraftPricing())
  const line = { productId: 'product', price: '3', auto: '3' }
  // In order: an untouched piece, an untouched carton, a typed price, and a product the catalogue
  // lacks.
  const lines = [
    line,
    { ...line, pack: { unit: 'كرتونة', per: 12 } },
    { ...line, price: '3.0' },
    { ...line, productId: 'gone' },
  ]
  const repriced = result.current.repriced(lines, 'customer-1')
  // '3.0' equals '3' as a number but not as text, and the comparison is of text, so it counts as
  // typed.
  expect(repriced.map(({ price }) => price)).toEqual(['2.5', '1,234.5', '3.0', '3'])
  // `auto` must move along with `price`; otherwise the next repricing would take '2.5' for a typed
  // price and keep it.
  expect(repriced[0]?.auto).toBe('2.5')
  expect(repriced[2]).toBe(lines[2])
  // With wholesale off and no buyer, the untouched lines return to 3 and to 12 × 3 = 36.
  expect(result.current.repriced(repriced, undefined, false).map(({ price }) => price)).toEqual([
    '3',
    '36',
    '3.0',
    '3',
  ])
})
