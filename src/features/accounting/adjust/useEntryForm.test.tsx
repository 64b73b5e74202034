/*
 * Runs the hook against a test business with a clock set by hand, to check which date an entry
 * carries once the day has turned. One test restores typing that was kept through a crash, the
 * other leaves the form mounted over midnight.
 */
import { act, renderHook, waitFor } from '@testing-library/react-native'

import { openAlerts } from '@/platform/device/alerts'
import { nextTask } from '@/platform/device/nextTask'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { keepThroughCrash } from '@/store/writes/drafts'
import * as leaving from '@/ui/page/useLeaveQuestion'
import { useEntryForm } from './useEntryForm'

afterEach(() => void jest.useRealTimers())

/**
 * The date stands still while the listed timers stay real, so waiting on the store and the screen
 * still ends by itself.
 */
const setDay = (day: string) =>
  jest.useFakeTimers({
    now: new Date(`${day}T10:00:00Z`),
    doNotFake: ['setTimeout', 'clearTimeout', 'setImmediate', 'setInterval'],
  })

it.each([
  { chosen: undefined, date: '2026-05-11' },
  { chosen: '2026-05-02', date: '2026-05-02' },
])('dates an entry that is finished a day later $date where $chosen was chosen', async ({ chosen, date }) => {
  jest.spyOn(leaving, 'useLeaveQuestion').mockReturnValue((leave) => leave())
  await openTestBusiness()
  setDay('2026-05-10')
  const typing = renderHook(useEntryForm)
  await act(nextTask)
  act(() => typing.result.current.change({ memo: 'إهلاك', ...(chosen && { date: chosen }) }))
  // The unmount has to fall between these two calls, so that the typing is left behind for the
  // second hook to offer.
  const endCrash = keepThroughCrash()
  typing.unmount()
  endCrash()

  setDay('2026-05-11')
  const { result } = renderHook(useEntryForm)
  await waitFor(() => expect(openAlerts()).toHaveLength(1))
  const [question] = openAlerts()
  await act(async () => question?.answer(question.buttons[0]))
  expect(result.current.form).toMatchObject({ memo: 'إهلاك', date })
})

it('moves a new entry that is open at midnight to the new day, and no stored one', async () => {
  jest.spyOn(leaving, 'useLeaveQuestion').mockReturnValue((leave) => leave())
  await openTestBusiness()
  setDay('2026-05-10')
  const { result, rerender } = renderHook(useEntryForm)
  setDay('2026-05-11')
  // Moving the clock draws nothing, so a render is forced for the hook to meet the new day.
  rerender(undefined)
  expect(result.current.form.date).toBe('2026-05-11')

  const entry = { id: 'entry', number: '1', date: '2026-05-11', memo: 'إهلاك', lines: [], createdAt: '' }
  // The entry is dated the very day that ends, so only its being stored can keep its date from
  // moving.
  act(() => result.current.edit(entry, () => {}))
  setDay('2026-05-12')
  rerender(undefined)
  expect(result.current.form).toMatchObject({ id: 'entry', date: '2026-05-11' })
})
