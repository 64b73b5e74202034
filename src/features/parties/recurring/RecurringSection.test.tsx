/*
 * Checks that the section shows a loading note while its schedules are unknown, and the
 * explanation only once the list proves empty.
 */
import { act, renderAsync, screen } from '@testing-library/react-native'

import { aCustomer } from '@/core/sales/testing/fixtures'
import { getData, replaceData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { RecurringSection } from './RecurringSection'

it('explains what is written again and again only once it knows that there is none', async () => {
  await openTestBusiness({ customers: [aCustomer()] })
  const loaded = getData()
  // An undefined list plays the state before loading, which must not be taken for an empty one.
  replaceData({ ...loaded, recurring: undefined })
  await renderAsync(<RecurringSection customer={aCustomer()} />)
  expect(screen.queryByText(/^فاتورة تُكتب/)).toBeNull()
  expect(screen.getByText('جارٍ التحميل…')).toBeOnTheScreen()
  // Puts the loaded data back under the mounted section.
  await act(async () => replaceData(loaded))
  expect(screen.getByText(/^فاتورة تُكتب/)).toBeOnTheScreen()
})
