/*
 * Renders the whole team page in demo mode, where the people come from the demo's own data. Each
 * case seeds the settings with one type of business, turns the demo on as its owner and looks for
 * the expected names.
 */
import { act, render, screen } from '@testing-library/react-native'

import { DEFAULT_SETTINGS } from '@/core/settings/settings'
import { markShotsBuild, setDemoFlag } from '@/store/demo/demoMode'
import { seedStore } from '@/store/live/sync'
import { AuthProvider } from '@/store/session/session'
import { readRoster } from '@/store/team/rosterReads'
import { Team } from './Team'

/** Nobody is signed in there, and no server knows of the business. */
describe('in a demo', () => {
  beforeAll(markShotsBuild)

  // The flag outlives a test, so it is put back each time; act lets a page that is still mounted
  // respond to the change.
  afterEach(() => act(() => setDemoFlag(false)))

  it.each([
    { businessType: 'retail', team: ['أحمد'] },
    { businessType: 'contracting', team: ['م. طارق الزنتاني', 'م. سالم القمودي', 'هناء'] },
  ] as const)('shows who works in a business of the type $businessType', async ({ businessType, team }) => {
    seedStore({ settings: { ...DEFAULT_SETTINGS, businessType }, projects: [] })
    setDemoFlag(true, 'owner')
    render(
      <AuthProvider>
        <Team />
      </AuthProvider>,
    )
    for (const name of team) expect(await screen.findByText(name)).toBeTruthy()
    expect(screen.getByText('أنت')).toBeTruthy()
    // In the retail demo the roster is empty, so the one name on the page is the owner whom Roster
    // adds by itself. The contracting demo has three stored rows.
    expect(await readRoster('demo')).toHaveLength(businessType === 'contracting' ? 3 : 0)
  })
})
