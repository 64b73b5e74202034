/*
 * Checks when a received advance may be taken back, against two states of the same books: once
 * with the credit entry that holds its money and once without it. The undo link must be missing in
 * the first and work in the second.
 */
import { fireEventAsync, render, screen, waitFor } from '@testing-library/react-native'

import { aHold, aProject, aTranche } from '@/core/projects/testing/fixtures'
import { aPartyEntry } from '@/core/sales/testing/fixtures'
import { storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { Tranches } from './Tranches'

const project = aProject()
const tranche = aTranche({ advance: true, collectedOn: '2024-05-07' })
const books = {
  settings: { businessType: 'contracting' },
  projects: [project],
  tranches: [tranche],
  projectHolds: [aHold({ kind: 'advance', amount: 10_000, entryId: 'credit' })],
} as const

it('takes back that an advance was received only once its money has left the books', async () => {
  await openTestBusiness({ ...books, entries: [aPartyEntry({ id: 'credit', amount: -10_000 })] })
  const { unmount } = render(<Tranches project={project} />)
  expect(screen.getByText('استُلمت')).toBeOnTheScreen()
  expect(screen.queryByText('تراجع')).toBeNull()
  // The first screen has to go before the books are opened anew, or it would still stand there
  // beside the second.
  unmount()

  await openTestBusiness({ ...books, entries: [] })
  render(<Tranches project={project} />)
  await fireEventAsync.press(screen.getByText('تراجع'))
  // The press does not hand back the promise of the write, so the stored row is polled until the
  // day is gone.
  await waitFor(() => expect(storedRow('tranches', tranche.id)).not.toHaveProperty('collectedOn'))
})
