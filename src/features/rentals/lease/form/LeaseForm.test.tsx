import { fireEvent, render, screen } from '@testing-library/react-native'

import { aLease, aProperty, aRentalUnit } from '@/core/trade/testing/fixtures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import * as leaving from '@/ui/page/useLeaveQuestion'
import { LeaseForm } from './LeaseForm'

// It asks the navigation, and there is none around a single screen.
jest.spyOn(leaving, 'useLeaveQuestion').mockImplementation()

it('ends a usual term with its last month of rent, also for a lease from the 31st', async () => {
  const [units, lease] = [[aRentalUnit()], aLease({ startOn: '2025-01-31', endOn: '2025-12-31' })]
  await openTestBusiness({ properties: [aProperty()], units, leases: [lease] })
  render(<LeaseForm title="تعديل العقد" lease={lease} isBilled={false} units={units} />)
  fireEvent.press(screen.getByText('6 أشهر'))
  // On the 28th of July a seventh month would begin.
  expect(screen.getByLabelText('نهاية العقد: 27/07/2025')).toBeTruthy()
})
