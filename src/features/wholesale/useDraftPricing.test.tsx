import { renderHook } from '@testing-library/react-native'

import { aPromotion } from '@/core/catalogue/testing/fixtures'
import { aCustomer } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { aPriceList } from '@/core/trade/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { useDraftPricing } from './useDraftPricing'

const today = isoDay()

it.each([
  { businessType: 'clothing', what: 'a piece', pack: undefined, price: 2_400 },
  {
    businessType: 'clothing',
    what: 'a pack, which keeps its own price',
    pack: { unit: 'كرتونة', per: 12 },
    price: 36_000,
  },
  { businessType: 'pharmacy', what: 'a piece where no promotions are kept', pack: undefined, price: 3_000 },
] as const)('proposes $price today for $what', async ({ businessType, pack, price }) => {
  const shirt = aProduct()
  await openTestBusiness({
    settings: { businessType },
    catalog: [shirt],
    promotions: [aPromotion({ from: today, to: today })],
  })
  const { result } = renderHook(() => useDraftPricing())
  expect(result.current.listPrice(shirt, pack)).toBe(price)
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
  const lines = [
    line,
    { ...line, pack: { unit: 'كرتونة', per: 12 } },
    { ...line, price: '3.0' },
    { ...line, productId: 'gone' },
  ]
  const repriced = result.current.repriced(lines, 'customer-1')
  expect(repriced.map(({ price }) => price)).toEqual(['2.5', '1,234.5', '3.0', '3'])
  expect(repriced[0]?.auto).toBe('2.5')
  expect(repriced[2]).toBe(lines[2])
  expect(result.current.repriced(repriced, undefined, false).map(({ price }) => price)).toEqual([
    '3',
    '36',
    '3.0',
    '3',
  ])
})
