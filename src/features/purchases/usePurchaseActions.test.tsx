import { renderHook } from '@testing-library/react-native'

import { savePurchase } from '@/books/purchases/savePurchase'
import { aProduct, aPurchase } from '@/core/stock/testing/fixtures'
import { openAlerts } from '@/platform/device/alerts'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { usePurchaseActions } from './usePurchaseActions'

it.each([
  { role: 'manager', keys: ['edit', 'delete'], href: { pathname: '/purchase', params: { id: 'purchase' } } },
  { role: 'cashier', keys: ['edit'], href: { pathname: '/purchase', params: { id: 'purchase' } } },
  { role: 'accountant', keys: [], href: undefined },
] as const)('offers a $role $keys', async ({ role, keys, href }) => {
  await openTestBusiness()
  await continueAs(role)
  const { result, unmount } = renderHook(usePurchaseActions)
  const record = result.current(aPurchase({ supplierId: undefined }))
  unmount()
  expect(record.menu?.map(({ key }) => key)).toEqual(keys)
  expect(record.href).toEqual(href)
})

it("leads from a supplier's bill to his account and to a return, but from his account not to itself", async () => {
  await openTestBusiness({ settings: { modules: ['purchaseReturns'] } })
  const keysIn = (list?: { isOnAccount: boolean }) => {
    const { result, unmount } = renderHook(() => usePurchaseActions(list))
    const keys = result.current(aPurchase()).menu?.map(({ key }) => key)
    unmount()
    return keys
  }
  expect(keysIn()).toEqual(['edit', 'supplier', 'return', 'delete'])
  expect(keysIn({ isOnAccount: true })).toEqual(['edit', 'return', 'delete'])
})

it.each([
  { goods: 'counted goods', trackStock: true, message: /^تُرجع الكمية من الرف/ },
  { goods: 'goods that nobody counted yet', trackStock: false, message: /فتبقى الكمية كما هي/ },
])('says what a deletion does to the shelf: $goods', async ({ trackStock, message }) => {
  await openTestBusiness({ catalog: [aProduct({ trackStock })] })
  await savePurchase(aPurchase({ supplierId: undefined }))
  const { result, unmount } = renderHook(usePurchaseActions)
  const { menu } = result.current(aPurchase())
  unmount()
  menu?.find(({ key }) => key === 'delete')?.onPress?.()
  expect(openAlerts()[0]?.message).toMatch(message)
})
