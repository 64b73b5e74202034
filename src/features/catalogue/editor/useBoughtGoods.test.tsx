import { renderHook } from '@testing-library/react-native'

import { aProduct, aStockMove } from '@/core/stock/testing/fixtures'
import { DAY_MS, isoTime } from '@/core/values/days'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { useBoughtGoods } from './useBoughtGoods'

it.each([
  { cost: 2_000, typed: 'today', days: 0, asked: 200, isSaid: true },
  { cost: 220, typed: 'today', days: 0, asked: 200, isSaid: false },
  { cost: 2_000, typed: 'days ago, with one piece missing', days: 2, asked: undefined, isSaid: false },
])(
  'takes $cost for what 200 should have been: $isSaid, beside another quantity of a product typed $typed',
  async ({ cost, days, asked, isSaid }) => {
    const createdAt = isoTime(Date.now() - days * DAY_MS)
    const rice = aProduct({ createdAt, stock: 608, costPrice: 224, costAnchor: { qty: 600, cost: 200 } })
    const bill = { purchaseId: 'bill', reason: 'purchase', qty: 8, unitCost: 2_000 } as const
    await openTestBusiness({ catalog: [rice], stockMoves: [aStockMove({ productId: rice.id, ...bill })] })
    const typed = days ? '607' : '68'
    const { costInDoubt, answer } = renderHook(() => useBoughtGoods(rice, typed, cost)).result.current
    expect([costInDoubt, answer.isCostMistyped]).toEqual([asked, isSaid])
  },
)
