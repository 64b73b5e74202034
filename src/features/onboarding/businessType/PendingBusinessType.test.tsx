/*
 * Holds a trade, mounts PendingBusinessType for different users, and compares what was saved with
 * what is still held.
 */
import { act, render } from '@testing-library/react-native'
import { AuthProvider } from '@/store/session/session'
import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { startViewAs } from '@/store/writes/viewAs'
import { heldBusinessType, holdBusinessType } from './heldType'
import { PendingBusinessType } from './PendingBusinessType'

const viewAsCashier = () => startViewAs({ uid: 'cashier', shopUid: 'shop', role: 'cashier' })

// A field left out is expected to be undefined. So the owner with a gym keeps it and the held cafe
// is used up, while a partner or a viewing owner saves nothing and leaves it held.
it.each([
  { who: 'the owner of a new business', saved: 'cafe' },
  { who: 'the owner of a business that has a trade', stored: 'gym', saved: 'gym' },
  { who: "a partner in somebody else's", become: () => continueAs('partner'), held: 'cafe' },
  { who: 'an owner who views as a member', become: viewAsCashier, held: 'cafe' },
] as const)('a held trade, when the phone opens for $who', async ({ stored, become, saved, held }) => {
  await openTestBusiness({ settings: stored && { businessType: stored } })
  await become?.()
  // Held only after the user is in place, so that the component meets both at once.
  holdBusinessType('cafe')

  const { unmount } = render(<PendingBusinessType />, { wrapper: AuthProvider })
  await act(writesAnswered)
  await act(writesAnswered)
  unmount()
  expect({ saved: getData().settings?.businessType, held: heldBusinessType() }).toEqual({ saved, held })
})
