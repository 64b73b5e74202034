/*
 * Saves an edit of a stored project as another member and reads the row back, to see whose stamps
 * it ends up with.
 */
import { aProject } from '@/core/projects/testing/fixtures'
import { storedRow } from '@/store/state/snapshot'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { putEdited } from './putEdited'
import { together } from './together'

it('says who edited last, also over the stamps that a copy of the stored record carries', async () => {
  const updatedAt = '2024-01-01T00:00:00.000Z'
  const villa = aProject({ id: 'villa', updatedBy: 'before', updatedByName: 'قديم', updatedAt })
  await openTestBusiness({ projects: [villa] })
  const { uid } = await continueAs('manager')
  const stored = storedRow('projects', villa.id)
  // Spreading `stored` gives the record the same `updatedBy` and `updatedAt` as the row it is
  // compared with, so both count as unchanged, yet fresh stamps must win.
  await together((writes) => putEdited(writes, 'projects', { ...villa, ...stored, name: 'العمارة' }, stored))

  const edited = storedRow('projects', villa.id)
  expect(edited).toMatchObject({ name: 'العمارة', updatedBy: uid })
  expect(edited?.updatedAt).not.toBe(updatedAt)
})
