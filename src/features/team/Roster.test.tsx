/*
 * Renders the roster against a test business and checks what the owner sees and what reaches the
 * stored rows. Two of the tests start from openEngineer, which leaves the engineer's row unfolded
 * on screen. They then press buttons as a user would and read the roster back, since the screen
 * alone would not prove a write.
 */
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native'

import { aProject } from '@/core/projects/testing/fixtures'
import { AuthProvider } from '@/store/session/session'
import { readRoster } from '@/store/team/rosterReads'
import { continueAs, continueAsUser, openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { startViewAs } from '@/store/writes/viewAs'
import { Roster } from './Roster'

/** The owner has unfolded the row of his one engineer, who is on a project that has since been deleted. */
async function openEngineer() {
  const { shop } = await openTestBusiness({ projects: [aProject({ id: 'villa', name: 'فيلا' })] })
  // 'gone' matches none of the projects opened above, which is what makes it stand for a deleted
  // one.
  await continueAs('engineer', { name: 'أمل', projects: ['gone'] })
  await continueAsUser()
  render(<Roster shopUid={shop} viewer={{ uid: shop, role: 'owner' }} />)
  fireEvent.press(await screen.findByText('تغيير'))
  return shop
}

// Needs AuthProvider, unlike the tests below, because the owner's name has to come from the
// session here.
it('shows the owner in the team of his first business, where he has no row', async () => {
  const { shop } = await openTestBusiness()
  render(
    <AuthProvider>
      <Roster shopUid={shop} viewer={{ uid: shop, role: 'owner' }} />
    </AuthProvider>,
  )
  expect(await screen.findByText('علي')).toBeTruthy()
  expect(screen.getByText('صاحب النشاط')).toBeTruthy()
  expect(screen.getByText('أنت')).toBeTruthy()
  // The owner alone still counts as an empty team, so the note stands below his own row.
  expect(screen.getByText('لا أحد معك في الفريق بعد')).toBeTruthy()
})

it("saves an engineer's ticked projects, without those that no longer exist", async () => {
  const shop = await openEngineer()
  fireEvent.press(screen.getByText('المشاريع'))
  fireEvent.press(await screen.findByRole('checkbox', { name: 'فيلا' }))
  fireEvent.press(screen.getByText('احفظ'))
  // The sheet has to close before the writes are awaited; its save button disappearing is the sign
  // of that.
  await waitFor(() => expect(screen.queryByText('احفظ')).toBeNull())
  await act(writesAnswered)

  expect(screen.getByText('فيلا')).toBeTruthy()
  // Exactly one project: 'villa' was ticked, and 'gone' was dropped by the save although nobody
  // unticked it.
  expect(await readRoster(shop)).toMatchObject([{ projects: ['villa'] }])
})

it('keeps the question and the member when a removal is refused', async () => {
  const shop = await openEngineer()
  // Viewing as somebody else is what gets the removal refused. It starts after the row is
  // unfolded, so the viewer prop, and with it the remove button, stays the owner's.
  act(() => startViewAs({ uid: 'partner', shopUid: shop, role: 'partner' }))
  fireEvent.press(screen.getByText('أزِله من الفريق'))
  fireEvent.press(await screen.findByText('نعم، أزِله'))

  await screen.findByText(/أنت تعرض التطبيق كما يراه أحد أعضاء الفريق/)
  expect(await readRoster(shop)).toHaveLength(1)
  screen.unmount()
})
