/*
 * Checks which actions a supplier's menu offers, and in what order, and that its deletion either
 * refuses or asks, depending on whether he has a purchase.
 */
import { renderHook, waitFor } from '@testing-library/react-native'

import { aSupplier } from '@/core/sales/testing/fixtures'
import { aPurchase } from '@/core/stock/testing/fixtures'
import { aMembership } from '@/core/team/testing/fixtures'
import { openAlerts } from '@/platform/device/alerts'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { startViewAs } from '@/store/writes/viewAs'
import { useSupplierActions } from './useSupplierActions'

/**
 * What only reads, in the menu's order, because `toEqual` compares order too.
 */
const READING = ['call', 'whatsapp', 'statement']

it.each([
  { who: 'the owner', phone: '091', keys: [...READING, 'pay', 'edit', 'delete'] },
  {
    who: 'the owner, of one without a phone,',
    phone: undefined,
    keys: ['statement', 'pay', 'edit', 'delete'],
  },
  { who: 'an owner who looks at it as another', phone: '091', isViewing: true, keys: READING },
])('offers $who $keys', async ({ phone, isViewing, keys }) => {
  await openTestBusiness()
  // This comes before the hook is rendered, so its first result already knows of the viewing.
  if (isViewing) startViewAs(aMembership({ role: 'partner' }))
  const { result, unmount } = renderHook(useSupplierActions)
  // Every supplier here has a WhatsApp number, yet the one without a phone is offered neither call
  // nor WhatsApp: the menu goes by the phone alone.
  const { menu } = result.current(aSupplier({ phone, whatsapp: '092' }), 0)
  unmount()
  expect(menu?.map(({ key }) => key)).toEqual(keys)
})

it.each([
  { who: 'has to stay', purchases: [aPurchase({ supplierId: 's' })], title: 'لا يمكن ذلك' },
  { who: 'can go', purchases: [], title: 'حذف «الواحة»؟' },
])('answers at once about a supplier who $who', async ({ purchases, title }) => {
  const supplier = aSupplier({ id: 's', name: 'الواحة' })
  await openTestBusiness({ suppliers: [supplier], purchases })
  const { result, unmount } = renderHook(useSupplierActions)
  // Deletion has to stay last in the menu, or this presses something else.
  result.current(supplier, 0).menu?.at(-1)?.onPress()
  // The alert comes only after a promise has settled, hence the wait.
  await waitFor(() => expect(openAlerts()).toMatchObject([{ title }]))
  openAlerts()[0]?.answer()
  unmount()
})
