import { fireEvent, fireEventAsync, renderAsync, screen, waitFor } from '@testing-library/react-native'

import { aShift } from '@/core/money/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { HandoverSheet } from './HandoverSheet'

it('asks whether the cash goes into the drawer of a cashier, but not into that of the rep', async () => {
  const shifts = [
    aShift({ id: 'till', openedBy: 'khaled', openedByName: 'خالد' }),
    aShift({ id: 'van', openedBy: 'ali', openedByName: 'علي' }),
  ]
  await openTestBusiness({ shifts, routes: [], vanLoads: [] })
  await renderAsync(<HandoverSheet rep={{ uid: 'ali', name: 'علي' }} onClose={() => {}} />)
  fireEvent.changeText(screen.getByLabelText(/^المبلغ المستلم/), '0')
  fireEvent.press(screen.getByText('احسب الفرق'))
  expect(screen.getAllByRole('switch')).toHaveLength(1)
  fireEvent.press(screen.getByRole('switch', { name: 'إلى درج خالد' }))
  await fireEventAsync.press(screen.getByText('تأكيد الاستلام'))
  await waitFor(() =>
    expect(getData().shifts).toContainEqual(expect.objectContaining({ repCash: true, drawerOf: 'khaled' })),
  )
})
