/*
 * Runs the hook against a test business to show that one save enters both the machine and its new
 * lessor.
 */
import { act, renderHookAsync } from '@testing-library/react-native'

import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { NEW_LESSOR } from './machineForm'
import { useMachineForm } from './useMachineForm'

it('hires a machine from a lessor whom the business did not know', async () => {
  await openTestBusiness({ suppliers: [], equipment: [] })
  const { result } = await renderHookAsync(() => useMachineForm(undefined, () => {}))
  const typed = { name: 'حفار', dailyRate: '300', supplierId: NEW_LESSOR, lessorName: 'الأمين' }
  // Typing and saving need separate acts: save closes over the fields of its render, so
  // result.current must be read again after the typed texts have rendered.
  await act(async () => result.current.type(typed))
  await act(async () => result.current.save())
  const [lessor] = getData().suppliers ?? []
  expect(lessor).toMatchObject({ name: 'الأمين' })
  // The machine must point at the new supplier's id, not at the NEW_LESSOR marker.
  expect(getData().equipment).toMatchObject([{ name: 'حفار', supplierId: lessor?.id }])
})
