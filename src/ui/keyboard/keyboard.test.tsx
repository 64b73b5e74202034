/*
 * Plays keyboard events and page changes against the real hooks, with only the measuring of views
 * mocked. One part checks the room that a form makes, the other how a page with a field arrives
 * and leaves. The events travel through the shared keyboard record, which outlives a single test.
 */
import { act, render, screen } from '@testing-library/react-native'
import { router, Stack } from 'expo-router'
import { renderRouter } from 'expo-router/testing-library'
import { DeviceEventEmitter, ScrollView, StyleSheet } from 'react-native'

import { boxOf } from '@/ui/flow/measure'
import { Text } from '@/ui/text/Text'
import { FormScroll } from './FormScroll'
import { useArrivalFocus } from './useArrivalFocus'
import { useKeyboardLeaves } from './useKeyboardLeaves'

jest.mock('@/ui/flow/measure')

/**
 * The async `act` lets the awaited measurement settle before the test goes on.
 */
const showKeyboard = () =>
  act(async () =>
    DeviceEventEmitter.emit('keyboardDidShow', { endCoordinates: { height: 300, screenY: 500 } }),
  )
const hideKeyboard = () => act(async () => DeviceEventEmitter.emit('keyboardDidHide', {}))

// Puts the shared record back to "down", or the next test would begin under a keyboard.
afterEach(hideKeyboard)

it('gives a form as much more room below as the keyboard covers of it', async () => {
  // The form ends at 100 + 440 = 540 and the keyboard begins at 500, so 40 points are covered.
  jest.mocked(boxOf).mockResolvedValue({ x: 0, y: 100, w: 390, h: 440 })
  render(<FormScroll contentContainerStyle={{ padding: 16 }} />)
  const roomBelow = () =>
    StyleSheet.flatten(screen.UNSAFE_getByType(ScrollView).props.contentContainerStyle).paddingBottom

  await showKeyboard()
  expect(roomBelow()).toBe(16 + 40)
  await hideKeyboard()
  expect(roomBelow()).toBeUndefined()
})

const Empty = () => null
const release = jest.fn()

function FormPage() {
  // No field claims the focus here, so the visible keyboard alone must hold the page back.
  useKeyboardLeaves({ release, holds: () => false })
  return <Text>{useArrivalFocus() ? 'focuses' : 'waits'}</Text>
}

describe('a page with a field', () => {
  function openFormOver(page: '/ruzmal' | '/list') {
    const app = renderRouter({
      _layout: () => <Stack />,
      index: Empty,
      ruzmal: Empty,
      list: Empty,
      form: FormPage,
    })
    // These pages exist in this test only.
    for (const path of [page, '/form']) act(() => router.push(path as '/'))
    return app
  }

  it.each([
    { over: '/list', arrival: 'focuses' },
    { over: '/ruzmal', arrival: 'waits' },
  ] as const)('$arrival when opened over $over', ({ over, arrival }) => {
    openFormOver(over)
    expect(screen.getByText(arrival, { exact: false })).toBeTruthy()
  })

  it('leaves 50 ms late under a keyboard that stays, and only once for two presses', async () => {
    const app = openFormOver('/list')
    // Pages shown earlier may have called this shared mock already.
    release.mockClear()
    await showKeyboard()

    act(() => router.back())
    act(() => router.back())
    // The second press falls into the wait that the first began: it is stopped too, without
    // another release.
    expect([app.getPathname(), release.mock.calls.length]).toEqual(['/form', 1])

    // No hide event comes, so the time limit ends the wait. One page is closed, not two.
    await act(() => jest.advanceTimersByTimeAsync(50))
    expect(app.getPathname()).toBe('/list')
  })
})
