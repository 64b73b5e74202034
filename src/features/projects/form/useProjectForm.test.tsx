/*
 * Checks that saving a project writes the fund's terms only when they were typed in this form, so
 * that a change made elsewhere meanwhile is not undone.
 */
import { act, renderHookAsync } from '@testing-library/react-native'

import { saveFundTerms } from '@/books/projects/fund/terms'
import { aContract, aProject } from '@/core/projects/testing/fixtures'
import { storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import * as leaving from '@/ui/page/useLeaveQuestion'
import { useProjectForm } from './useProjectForm'

// The question on leaving is replaced by an empty function, as the hook runs here without a page
// around it.
jest.spyOn(leaving, 'useLeaveQuestion').mockReturnValue(() => {})

it('leaves the terms of a fund alone that were changed on another phone while only a note was typed', async () => {
  const project = aProject({ id: 'villa', funding: 'client' })
  const contracts = [aContract({ id: 'villa', earn: 'pct', feePct: 10 })]
  await openTestBusiness({ settings: { businessType: 'contracting' }, projects: [project], contracts })
  const customer = { id: project.customerId, name: project.customerName }
  const { result } = await renderHookAsync(() => useProjectForm(project, customer))

  // The form was opened with 10, so writing its own terms back along with the note would undo this
  // 12.
  await act(() => saveFundTerms({ projectId: 'villa', earn: 'pct', feePct: 12 }, project))
  await act(async () => result.current.change({ notes: 'رقم العقد 7' }))
  await act(async () => result.current.save())
  expect(storedRow('projects', 'villa')?.notes).toBe('رقم العقد 7')
  expect(storedRow('contracts', 'villa')?.feePct).toBe(12)

  // Once the terms are typed here they do win, and 15 replaces 12.
  const { terms } = result.current.form
  await act(async () => result.current.change({ terms: { ...terms, feePct: '15' } }))
  await act(async () => result.current.save())
  expect(storedRow('contracts', 'villa')?.feePct).toBe(15)
})
