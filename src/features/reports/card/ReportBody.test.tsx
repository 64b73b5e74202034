import { renderAsync, screen } from '@testing-library/react-native'

import { aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import { reportOf } from '@/features/reports/testing/shop'
import { ReportBody } from './ReportBody'

it('says of no table that it is empty whose rows were only cut', async () => {
  const items = [aPurchaseItem({ productId: 'rice', name: 'أرز', qty: 1, unitCost: 2_000 })]
  const purchases = Array.from({ length: 110 }, (_, at) =>
    aPurchase({ id: `${at}`, date: '2024-05-10', items, goodsTotal: 2_000 }),
  )
  const { view } = reportOf('landed_costs', { ledger: { purchases } })
  expect(view.truncated).toBe(true)
  await renderAsync(<ReportBody view={view} />)
  expect(screen.queryByText('لا توجد بيانات')).toBeNull()
  expect(screen.getAllByText('التكلفة الواصلة')).toHaveLength(111)
})
