/*
 * Runs TeamGuard for a staff account in six situations and checks whether the book can be seen.
 * Each case gives a part of the shop state and perhaps a path; a case with `offers` expects the
 * guard to cover the book and show that text, and one without expects the book itself.
 */
import { act, render, screen } from '@testing-library/react-native'

import { aMembership } from '@/core/team/testing/fixtures'
import { saveAccount } from '@/platform/local/accounts/account'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { AuthProvider } from '@/store/session/session'
import { publishShopState, type ShopState } from '@/store/state/shopState'
import { continueAsUser, openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { Text } from '@/ui/text/Text'
import { TeamGuard } from './TeamGuard'

/**
 * Jest lifts the mock above this line and lets its factory use outside variables only if their
 * names begin with "mock". The path is read at each call, so every case can set its own.
 */
let mockPath = '/home'

jest.mock('expo-router', () => ({ ...jest.requireActual('expo-router'), usePathname: () => mockPath }))

const employed = { memberships: [aMembership({ shopUid: 'cafe', shopName: 'مقهى البحر' })] }

/**
 * An explicit undefined for memberships matters: it is spread into the published state and means
 * that the teams are not known yet, unlike an empty list.
 */
const CASES: readonly (Partial<ShopState> & { when: string; path?: string; offers?: string })[] = [
  { when: 'was taken off his only team', memberships: [], offers: 'أدخل رمز الدعوة' },
  { when: 'has another employer', ...employed, ownHidden: true, offers: 'افتح «مقهى البحر»' },
  { when: 'is on his way into his team', ...employed, ownHidden: false },
  { when: 'does not know his teams yet', memberships: undefined },
  { when: 'types an invite', memberships: [], path: '/join' },
  { when: 'closes his account', memberships: [], path: '/settings/close-account' },
]

it.each(CASES)(
  'shows a staff account no book of its own: he $when',
  async ({ when: _, path, offers, ...state }) => {
    mockPath = path ?? '/home'
    await openTestBusiness()
    // The account must be marked as staff only before the user continues with it, or the guard
    // would let him keep a book of his own.
    await privilegedDb.transact((documents) => saveAccount(documents, { uid: 'khaled', staffOnly: true }))
    await continueAsUser('khaled')
    render(
      <AuthProvider>
        <TeamGuard>
          <Text>الدفتر</Text>
        </TeamGuard>
      </AuthProvider>,
    )
    await act(writesAnswered)
    // Published after the sign-in has settled, so that the case has the last word over what the
    // store worked out itself.
    act(() => publishShopState({ ownHidden: false, ...state }))

    // Checks both directions at once: covered if something is offered, visible if not.
    expect(screen.queryByText('الدفتر') === null).toBe(offers !== undefined)
    if (offers) expect(screen.getByText(offers)).toBeTruthy()
    screen.unmount()
  },
)
