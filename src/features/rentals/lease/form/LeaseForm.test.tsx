/*
 * Checks the start and end days of the lease form through the labels a user would hear. Each test
 * opens a test business before rendering, so that the form finds its property and unit in the
 * store.
 */
import { fireEvent, render, screen } from '@testing-library/react-native'

import { leaseTermEnd } from '@/core/rentals/rentPeriods'
import { aLease, aProperty, aRentalUnit } from '@/core/trade/testing/fixtures'
import { DAY_MS, formatDay, isoDay } from '@/core/values/days'
import { openTestBusiness } from '@/store/testing/testBusiness'
import * as leaving from '@/ui/page/useLeaveQuestion'
import { LeaseForm } from './LeaseForm'

// It asks the navigation, and there is none around a single screen.
jest.spyOn(leaving, 'useLeaveQuestion').mockImplementation()

it('ends a usual term with its last month of rent, also for a lease from the 31st', async () => {
  // The lease ends on 31/12/2025 at first, so the 27/07/2025 expected below can only come from
  // pressing six months.
  const [units, lease] = [[aRentalUnit()], aLease({ startOn: '2025-01-31', endOn: '2025-12-31' })]
  await openTestBusiness({ properties: [aProperty()], units, leases: [lease] })
  render(<LeaseForm title="تعديل العقد" lease={lease} isBilled={false} units={units} />)
  fireEvent.press(screen.getByText('6 أشهر'))
  // On the 28th of July a seventh month would begin.
  expect(screen.getByLabelText('نهاية العقد: 27/07/2025')).toBeTruthy()
})

// The first row leaves the term untouched and expects twelve months; the second presses six, to
// show that a chosen length also survives the change of day.
it.each([
  { chosen: undefined, months: 12 },
  { chosen: '6 أشهر', months: 6 },
])('begins a lease that was left open past midnight on the new day, for $months months', async (row) => {
  const units = [aRentalUnit()]
  await openTestBusiness({ properties: [aProperty()], units })
  const form = () => <LeaseForm title="عقد جديد" isBilled={false} units={units} />
  const { rerender } = render(form())
  if (row.chosen) fireEvent.press(screen.getByText(row.chosen))

  // The argument is read while the spy still calls the real clock, so time then stands still one
  // day later.
  const clock = jest.spyOn(Date, 'now').mockReturnValue(Date.now() + DAY_MS)
  rerender(form())
  // Worked out after the clock has moved, so isoDay already gives the new day.
  const end = formatDay(leaseTermEnd(isoDay(), row.months))
  expect(screen.getByLabelText(`نهاية العقد: ${end}`)).toBeOnTheScreen()
  expect(screen.getByLabelText(`بداية العقد: ${formatDay(isoDay())}`)).toBeOnTheScreen()
  // Puts the real clock back for whatever runs next.
  clock.mockRestore()
})
