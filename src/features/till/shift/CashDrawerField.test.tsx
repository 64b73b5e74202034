import { fireEvent, fireEventAsync, render, screen, waitFor } from '@testing-library/react-native'

import { aShift } from '@/core/money/testing/fixtures'
import { aSupplier } from '@/core/sales/testing/fixtures'
import { SupplierScreen } from '@/features/parties/supplier/SupplierScreen'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'

const closedAt = '2024-05-06T20:00:00.000Z'
const yesterday = aShift({ id: 'yesterday', openedAt: '2024-05-06T08:00:00.000Z', closedAt, counted: 300 })
const open = aShift({ openedBy: 'khaled', openedByName: 'خالد', float: 300 })

it.each([
  { what: 'not to have come from there', shifts: [open], taps: 0, drawerOf: undefined },
  { what: 'to have come from there once he says so', shifts: [open], taps: 1, drawerOf: 'khaled' },
  {
    what: 'to have come from there where all cash is in it',
    shifts: [yesterday, open],
    taps: 0,
    drawerOf: 'khaled',
  },
  {
    what: 'not to have come from there once he says so',
    shifts: [yesterday, open],
    taps: 1,
    drawerOf: undefined,
  },
])('while a cashier’s drawer is open, takes the owner’s cash $what', async ({ shifts, taps, drawerOf }) => {
  await openTestBusiness({ suppliers: [aSupplier({ id: 's' })], shifts })
  render(<SupplierScreen id="s" opening={{ pay: '1' }} />)
  if (taps) fireEvent.press(screen.getByRole('switch', { name: 'من درج خالد' }))
  fireEvent.changeText(screen.getByLabelText(/^المبلغ المدفوع/), '40')
  await fireEventAsync.press(screen.getByText('تأكيد الدفعة'))
  await waitFor(() => expect(getData().expenses).toHaveLength(1))
  expect(getData().expenses?.[0]?.drawerOf).toBe(drawerOf)
})
