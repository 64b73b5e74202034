/*
 * Exercises a form's typed fields through their hook: first what comes back when the form is left
 * unsaved and drawn again, on the same day and on the next, then when a change counts as typed.
 */
import { act, renderHook, waitFor } from '@testing-library/react-native'

import { openAlerts } from '@/platform/device/alerts'
import { nextTask } from '@/platform/device/nextTask'
import * as tabs from '@/platform/device/tabs'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { keepThroughCrash } from '@/store/writes/drafts'
import { useTypedFields } from './useTypedFields'

const useNote = () => useTypedFields(() => ({ text: '' }), 'note')

/**
 * Sets the date but leaves the listed timers real, so that waiting in a test still ends.
 */
const setDay = (day: string) =>
  jest.useFakeTimers({
    now: new Date(`${day}T10:00:00Z`),
    doNotFake: ['setTimeout', 'clearTimeout', 'setImmediate', 'setInterval'],
  })

afterEach(() => void jest.useRealTimers())

it('has what was typed again after a reload, and asks about it once another day has begun', async () => {
  await openTestBusiness()
  // The page counts as reloaded throughout, so the day alone decides between giving the text back
  // and asking.
  jest.spyOn(tabs, 'isReloadedPage').mockReturnValue(true)
  // The crash must begin before the unmount, so that the form's own clean-up runs within it.
  const leave = ({ unmount }: { unmount: () => void }) => {
    const endCrash = keepThroughCrash()
    unmount()
    endCrash()
  }
  setDay('2026-05-10')
  const typing = renderHook(useNote)
  await act(nextTask)
  act(() => typing.result.current.type({ text: 'سكر' }))
  leave(typing)

  const reloaded = renderHook(useNote)
  await waitFor(() => expect(reloaded.result.current.fields.text).toBe('سكر'))
  expect(openAlerts()).toEqual([])
  leave(reloaded)

  setDay('2026-05-11')
  const nextDay = renderHook(useNote)
  await waitFor(() => expect(openAlerts()).toMatchObject([{ title: 'بقي دون حفظ' }]))
  expect(nextDay.result.current.fields.text).toBe('')
})

it('counts nothing as typed that says again what it said before', () => {
  const { result } = renderHook(() => useTypedFields(() => ({ id: 'new', text: '', days: [1, 2] })))
  // The steps build on each other. Emptying the text still gives true, because days is [2] by
  // then; the last step brings a new array with the same content, and nothing differs any more.
  const isTypedOnce = (change: Parameters<typeof result.current.type>[0]) => {
    act(() => result.current.type(change))
    return result.current.isTyped
  }
  expect([{ text: 'سكر' }, { days: [2] }, { text: '' }, { days: [1, 2] }].map(isTypedOnce)).toEqual([
    true,
    true,
    true,
    false,
  ])
})
