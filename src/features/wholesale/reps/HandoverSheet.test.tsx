/*
 * Drives HandoverSheet against a test business seeded with shifts and, where needed, payments.
 * Each test types a count and presses the button that reveals the difference, because the second
 * step does not exist before that. The first two go on to confirm and read the stored shifts,
 * while the last one tries to close and looks at the open alerts.
 */
import { fireEvent, fireEventAsync, renderAsync, screen, waitFor } from '@testing-library/react-native'

import { aShift } from '@/core/money/testing/fixtures'
import { anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { isoTime } from '@/core/values/days'
import { openAlerts } from '@/platform/device/alerts'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { HandoverSheet } from './HandoverSheet'

it('asks whether the cash goes into the drawer of a cashier, but not into that of the rep', async () => {
  // Two open drawers: 'till' is a cashier's, and 'van' belongs to the same uid as the rep who
  // hands over below.
  const shifts = [
    aShift({ id: 'till', openedBy: 'khaled', openedByName: 'خالد' }),
    aShift({ id: 'van', openedBy: 'ali', openedByName: 'علي' }),
  ]
  await openTestBusiness({ shifts, routes: [], vanLoads: [] })
  await renderAsync(<HandoverSheet rep={{ uid: 'ali', name: 'علي' }} onClose={() => {}} />)
  expect(screen.getByText(/^درجه مفتوح/)).toBeTruthy()
  // A count of 0 is still typed text, so the button works; only a blank field keeps it disabled.
  fireEvent.changeText(screen.getByLabelText(/^المبلغ المستلم/), '0')
  fireEvent.press(screen.getByText('احسب الفرق'))
  expect(screen.queryByRole('switch', { name: 'إلى درج علي' })).toBeNull()
  // A cashier's drawer is on offer and nobody has said where the cash went, so confirming has to
  // wait for an answer.
  expect(screen.getByRole('button', { name: 'تأكيد الاستلام' })).toBeDisabled()
  fireEvent.press(screen.getByRole('switch', { name: 'إلى درج خالد' }))
  await fireEventAsync.press(screen.getByText('تأكيد الاستلام'))
  // The handover is stored among the shifts, marked by repCash, and drawerOf holds the uid of
  // whoever opened the chosen drawer.
  await waitFor(() =>
    expect(getData().shifts).toContainEqual(expect.objectContaining({ repCash: true, drawerOf: 'khaled' })),
  )
})

it('takes what he left in his own drawer off what is due, before it is confirmed', async () => {
  // The drawer was open from nine to five seconds ago. The payment made seven seconds ago falls
  // inside that span, the one made three seconds ago after it.
  const [openedAt, closedAt] = [isoTime(Date.now() - 9_000), isoTime(Date.now() - 5_000)]
  const drawer = { id: 'till', openedBy: 'ali', openedAt, closedAt, counted: 20_000, variance: 0 }
  const sold = (id: string, amount: number, ago: number) =>
    aPayment({ id, amount, createdBy: 'ali', createdAt: isoTime(Date.now() - ago) })
  await openTestBusiness({
    shifts: [aShift({ ...drawer, followsBooks: true })],
    invoices: [anInvoice()],
    payments: [sold('till', 20_000, 7_000), sold('van', 30_000, 3_000)],
    routes: [],
    vanLoads: [],
  })
  await renderAsync(<HandoverSheet rep={{ uid: 'ali', name: 'علي' }} onClose={() => {}} />)
  // The typed 30 counts as 30,000 in stored units. Both payments together make 50,000 due, so it
  // is 20,000 short at first; with the drawer's 20,000 taken off, 30,000 is due and the count is
  // exact.
  fireEvent.changeText(screen.getByLabelText(/^المبلغ المستلم/), '30')
  fireEvent.press(screen.getByText('احسب الفرق'))
  expect(screen.getByText('عجز')).toBeTruthy()
  fireEvent.press(screen.getByRole('switch', { name: /^بقي نقد درجه في المحل \(20/ }))
  expect(screen.getByText('مطابق')).toBeTruthy()
  await fireEventAsync.press(screen.getByText('تأكيد الاستلام'))
  // Confirming also marks the rep's closed shift itself: the payment that stayed in that drawer is
  // listed there as counted. The write is awaited because the press may return before the snapshot
  // shows it.
  await waitFor(() =>
    expect(getData().shifts).toContainEqual(
      expect.objectContaining({ id: 'till', countedEntries: ['payment:till'] }),
    ),
  )
})

it('asks before the cash that was counted is dropped', async () => {
  const onClose = jest.fn()
  await openTestBusiness({ shifts: [], routes: [], vanLoads: [] })
  await renderAsync(<HandoverSheet rep={{ uid: 'ali', name: 'علي' }} onClose={onClose} />)
  fireEvent.changeText(screen.getByLabelText(/^المبلغ المستلم/), '30')
  fireEvent.press(screen.getByText('احسب الفرق'))
  // The count is now held as figures, no longer in a field, and must still be guarded: one alert
  // opens and onClose has not run.
  fireEvent.press(screen.getByRole('button', { name: 'إغلاق' }))
  expect([openAlerts().length, onClose.mock.calls.length]).toEqual([1, 0])
})
