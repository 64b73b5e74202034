/*
 * Runs the group page in a small test router, with a real test business behind it, and deletes a
 * group through the page's own controls.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { renderRouter } from 'expo-router/testing-library'
import { Text } from 'react-native'

import { aModifierGroup, aModifierOption } from '@/core/stock/testing/fixtures'
import { openAlerts } from '@/platform/device/alerts'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { GroupPage } from './GroupPage'

it('goes back to the menu once its group is deleted, whatever was typed', async () => {
  const options = [aModifierOption({ id: 'hot', label: 'حار', price: 0, productId: undefined })]
  await openTestBusiness({ modifierGroups: [aModifierGroup({ id: 'sauce', name: 'الصوص', options })] })
  const app = renderRouter(
    { menu: () => <Text>menu</Text>, group: () => <GroupPage id="sauce" /> },
    { initialUrl: '/group' },
  )
  // Leaves an unsaved change in the form, the case in which leaving the page might raise a
  // question.
  await act(async () => fireEvent.changeText(screen.getByLabelText('اسم المجموعة'), 'صوصات'))
  await act(async () => fireEvent.press(screen.getByRole('button', { name: 'احذف المجموعة' })))
  const [question] = openAlerts()
  // The last button is the one that deletes; the first would cancel.
  await act(async () => question?.answer(question.buttons.at(-1)))
  // The record has to be gone from the data before the way back is checked.
  await waitFor(() => expect(getData().modifierGroups).toEqual([]))
  await waitFor(() => expect(app.getPathname()).toBe('/menu'))
  // No question about the unsaved name may be left open after the deletion.
  expect(openAlerts()).toEqual([])
})
