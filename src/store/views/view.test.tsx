/*
 * Checks when a view is derived again and when its reader is redrawn. Data is published into the
 * shared snapshot, and the mock inside the view counts its runs while the rendered hook shows what
 * the reader got. The snapshot is emptied before each test.
 */
import { act, renderHook } from '@testing-library/react-native'
import type { ReactNode } from 'react'

import { anExpense } from '@/core/money/testing/fixtures'
import { aCustomer, anInvoice } from '@/core/sales/testing/fixtures'
import { DEFAULT_SETTINGS } from '@/core/settings/settings'
import { createCell } from '@/store/base/cell'
import { publishData, replaceData, type StoreSnapshot } from '@/store/state/snapshot'
import { useInvoices } from './invoices'
import { useToday } from './takings'
import { OnScreenContext, sharedView, type ViewBooks, viewHook } from './view'

const publish = (parts: StoreSnapshot) => act(() => publishData(parts))

const named = (...names: string[]) => ({ customers: names.map((name) => aCustomer({ id: name, name })) })

/**
 * Makes a new hook for each test, so the counts start at zero and no kept result comes from an
 * earlier test. The view reads the customers and, of the settings, `numberPrefix`.
 */
function watchedView() {
  const derive = jest.fn(({ customers, settings }: ViewBooks, initials: readonly string[]) =>
    customers
      ?.filter(({ name }) => initials.includes(name.charAt(0)))
      .map(({ name }) => settings.numberPrefix + name),
  )
  return { derive, useNames: viewHook(derive) }
}

beforeEach(() => replaceData({}))

afterEach(() => jest.useRealTimers())

it('runs once for all its readers, and again only for what it has read', () => {
  const { derive, useNames } = watchedView()
  publish(named('ali'))
  const first = renderHook(() => useNames(['a']))
  const second = renderHook(() => useNames(['a']))
  expect(second.result.current).toBe(first.result.current)

  first.rerender(undefined)
  // The settings are a new object here, but the one field the view has read is unchanged, so
  // nothing runs. Dependencies are therefore kept by field, not by the settings as a whole.
  publish({ expenses: [anExpense()], settings: { ...DEFAULT_SETTINGS, nextNumber: 2 } })
  expect(derive).toHaveBeenCalledTimes(1)

  publish({ settings: { ...DEFAULT_SETTINGS, numberPrefix: '#' } })
  expect(second.result.current).toEqual(['#ali'])
  expect(derive).toHaveBeenCalledTimes(2)
})

it('does not redraw its reader when it comes out the same', () => {
  const { useNames } = watchedView()
  publish(named('ali'))
  const useDrawn = jest.fn(useNames)
  renderHook(() => useDrawn(['a']))
  // The view runs again, as the customers changed, but `huda` does not begin with `a`. The new
  // list equals the old one, and the reader keeps its single draw.
  publish(named('ali', 'huda'))
  expect(useDrawn).toHaveBeenCalledTimes(1)
})

it('depends on what a shared step read, also when that step was ready made', () => {
  const count = sharedView(({ customers }) => customers?.length ?? 0)
  const useTwice = viewHook((books) => count(books) * 2)
  const useThrice = viewHook((books) => count(books) * 3)
  // `useTwice` runs the shared step first, so `useThrice` finds it ready made. It must still take
  // over the step's dependency on the customers, or it would miss the second customer and not
  // reach 3 × 2 = 6.
  const { result } = renderHook(() => [useTwice(), useThrice()])
  publish(named('ali'))
  publish(named('ali', 'huda'))
  expect(result.current).toEqual([4, 6])
})

it('keeps the result of every row of a long list', () => {
  const { derive, useNames } = watchedView()
  publish(named('ali'))
  // Twenty rows mean twenty different arguments for one view. If fewer results were kept, the
  // redraw below would derive some of them again.
  const rows = [...'abcdefghijklmnopqrst'].map((initial) => renderHook(() => useNames([initial])))
  for (const row of rows) row.rerender(undefined)
  expect(derive).toHaveBeenCalledTimes(rows.length)
})

it('rests behind another page and after its reader has gone, and catches up on return', () => {
  const { derive, useNames } = watchedView()
  const onScreen = createCell(false)
  const wrapper = ({ children }: { children: ReactNode }) => (
    <OnScreenContext value={onScreen}>{children}</OnScreenContext>
  )
  const draw = jest.fn(() => useNames(['a']))
  const { result, unmount } = renderHook(draw, { wrapper })
  publish(named('ali'))
  // The one run is the first draw, which happens even off screen. Coming on screen adds the
  // second, and the count stays at two after the reader has gone.
  expect(derive).toHaveBeenCalledTimes(1)

  act(() => onScreen.set(true))
  expect(result.current).toEqual(['ali'])

  // Leaving and returning with nothing changed draws nothing.
  draw.mockClear()
  act(() => onScreen.set(false))
  act(() => onScreen.set(true))
  expect(draw).not.toHaveBeenCalled()

  unmount()
  publish(named('amal'))
  expect(derive).toHaveBeenCalledTimes(2)
})

it('moves to the new day at midnight, with nothing written', () => {
  // Months count from zero, so this is 7 May, 90 seconds before midnight. The clock is faked
  // before the hook mounts, so that the timer for the new day is a fake one too. On its due date
  // the invoice is not yet overdue; on 8 May it is.
  jest.useFakeTimers({ now: new Date(2024, 4, 7, 23, 58, 30) })
  publish({ invoices: [anInvoice({ date: '2024-05-07', dueDate: '2024-05-07' })] })
  const { result } = renderHook(() => ({ day: useToday(), invoices: useInvoices() }))
  expect(result.current).toMatchObject({
    day: { today: '2024-05-07', rows: [{}] },
    invoices: [{ overdue: false }],
  })

  act(() => jest.advanceTimersByTime(90_000))
  expect(result.current).toMatchObject({
    day: { today: '2024-05-08', rows: [] },
    invoices: [{ overdue: true }],
  })
})
