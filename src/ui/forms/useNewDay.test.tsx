/*
 * Opens a form one minute before midnight, types into it, lets the clock pass into the next day
 * and checks what the fields then say. Each case runs through `useTypedFields`, so the move of the
 * days and the reckoning of `isTyped` are tested together.
 */
import { act, renderHook } from '@testing-library/react-native'

import { addDays, type IsoDay, isoDay } from '@/core/values/days'
import { useTypedFields } from './useTypedFields'

type Fields = { readonly date: IsoDay; readonly dueOn: IsoDay; readonly note: string }

afterEach(() => void jest.useRealTimers())

it.each<{ what: string; stored?: IsoDay; typed: Partial<Fields>; shown: Partial<Fields>; isTyped: boolean }>([
  { what: 'left alone', typed: {}, shown: { date: '2024-05-08', dueOn: '2024-05-15' }, isTyped: false },
  { what: 'with a note', typed: { note: 'قسط' }, shown: { date: '2024-05-08', note: 'قسط' }, isTyped: true },
  {
    what: 'that was dated back',
    typed: { date: '2024-05-06' },
    shown: { date: '2024-05-06', dueOn: '2024-05-15' },
    isTyped: true,
  },
  {
    what: 'of a record that was stored on the same day',
    stored: '2024-05-07',
    typed: {},
    shown: { date: '2024-05-07', dueOn: '2024-05-14' },
    isTyped: false,
  },
])('shows a form $what on its day after midnight', ({ stored, typed, shown, isTyped }) => {
  // Months count from zero, so this is 7 May 2024 at 23:59. The first 90 seconds end at 00:01:30
  // on 8 May.
  jest.useFakeTimers({ now: new Date(2024, 4, 7, 23, 59) })
  const { result } = renderHook(() =>
    useTypedFields((): Fields => {
      const date = stored ?? isoDay()
      return { date, dueOn: addDays(date, 7), note: '' }
    }),
  )
  act(() => result.current.type(typed))
  act(() => jest.advanceTimersByTime(90_000))
  expect(result.current).toMatchObject({ fields: shown, isTyped })

  // Yesterday may be chosen then, too.
  act(() => result.current.type({ date: '2024-05-07' }))
  // No midnight lies in these 90 seconds, so nothing may move the chosen day.
  act(() => jest.advanceTimersByTime(90_000))
  expect(result.current.fields.date).toBe('2024-05-07')
})
