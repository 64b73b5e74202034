import { renderHook } from '@testing-library/react-native'

import { aPromotion } from '@/core/catalogue/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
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
