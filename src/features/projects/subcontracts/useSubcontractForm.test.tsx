/*
 * Checks that the contract form keeps the subcontractor it showed when the supplier list changes
 * under it. The order matters: typing comes first, because that is what fixes the choice, then the
 * longer list is published, then the form is saved.
 */
import { act, renderHookAsync } from '@testing-library/react-native'

import { aSupplier } from '@/core/sales/testing/fixtures'
import { getData, publishData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { useSubcontractForm } from './useSubcontractForm'

it('signs with whom the form showed, though another subcontractor arrives while it is filled in', async () => {
  const chosen = aSupplier({ id: 'chosen', name: 'سالم', subcontractor: true })
  await openTestBusiness({ suppliers: [chosen] })
  const { result } = await renderHookAsync(() => useSubcontractForm({ projectId: 'villa', onDone: () => {} }))
  await act(async () => result.current.type({ value: '500' }))

  const earlier = aSupplier({ id: 'earlier', name: 'أحمد', subcontractor: true })
  // Both are subcontractors, so only the name decides which one the form would propose by default.
  await act(async () => publishData({ suppliers: [earlier, chosen] }))
  await act(async () => result.current.save())
  expect(getData().subcontracts).toMatchObject([{ supplierId: 'chosen', value: 500_000 }])
})
