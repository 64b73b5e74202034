/*
 * Tests the card for a number that is down and the hook behind the invitation to link one, against
 * a test business. Who is looking matters as much as the number's state, so the tests change role,
 * view as another member or open a personal space, and check what is then offered.
 */
import { act, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react-native'
import { router } from 'expo-router'

import type { WaLinkedNumber } from '@/core/messaging/ownNumber/ownNumber'
import { aMembership } from '@/core/team/testing/fixtures'
import { kv } from '@/platform/device/kv'
import { PRETENDED_WHATSAPP } from '@/platform/whatsapp'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { useWaOwnLinked } from '@/store/views/ownNumber'
import { startViewAs, stopViewAs } from '@/store/writes/viewAs'
import { OwnNumberDownCard } from './OwnNumberDownCard'
import { useWaLinkNudge } from './useWaLinkNudge'

/**
 * No time of disconnection is given, so the title is expected without any words on how long ago it
 * was.
 */
const DOWN: WaLinkedNumber = {
  status: 'disconnected',
  phone: '+218910000000',
  disconnectedAt: null,
  held: 2,
  paused: false,
}

/**
 * Replaced for the whole file so that a press navigates nowhere. The calls are cleared before each
 * test.
 */
const push = jest.spyOn(router, 'push').mockImplementation(() => undefined)

beforeEach(async () => {
  await openTestBusiness()
  kv.set(PRETENDED_WHATSAPP, 'on')
  push.mockClear()
})

it('leads those who may link the number again to where they do it', async () => {
  render(<OwnNumberDownCard number={DOWN} />)
  expect(screen.getByText('رقمك على واتساب غير متصل')).toBeOnTheScreen()
  fireEvent.press(screen.getByRole('button'))
  expect(push).toHaveBeenCalledWith('/settings/whatsapp')

  // The same user as before, who may manage settings, so only the pause can have taken the button
  // away.
  screen.rerender(<OwnNumberDownCard number={{ ...DOWN, paused: true }} />)
  expect(screen.getByText('رسائلك إلى زبائنك تنتظر حتى يُستأنف.')).toBeOnTheScreen()
  expect(screen.queryByRole('button')).toBeNull()

  await act(() => continueAs('cashier'))
  // Back to the number that is not paused, so the missing button is now down to the cashier's role
  // alone.
  screen.rerender(<OwnNumberDownCard number={DOWN} />)
  expect(screen.getByText('رسائل الزبائن تنتظر حتى يعيد صاحب النشاط ربطه.')).toBeOnTheScreen()
  expect(screen.queryByRole('button')).toBeNull()
})

it('invites to link a number until it is waved away on this device', async () => {
  const { result } = renderHook(useWaLinkNudge)
  await waitFor(() => expect(result.current.show).toBe(true))
  // Viewing as somebody else hides the invitation only for as long as it lasts, unlike the
  // dismissal below.
  act(() => startViewAs(aMembership()))
  expect(result.current.show).toBe(false)
  act(stopViewAs)
  await waitFor(() => expect(result.current.show).toBe(true))

  act(() => result.current.dismiss())
  expect(result.current.show).toBe(false)
  // A second mount starts with fresh hook state, so it stays hidden only if the dismissal was kept
  // outside the hook.
  const { result: later } = renderHook(useWaLinkNudge)
  // There is no event to wait for when nothing should appear. The pause gives a wrongly shown
  // invitation 50 ms to turn up.
  await act(() => new Promise((resolve) => setTimeout(resolve, 50)))
  expect(later.current.show).toBe(false)
})

it('invites nobody from his personal space', async () => {
  await openTestBusiness({ settings: { businessType: 'personal' } })
  // `isLinked` is watched beside the invitation as a sign that the link state is known. Without
  // it, `show` might be false merely because nothing had loaded yet.
  const { result } = renderHook(() => ({ nudge: useWaLinkNudge(), isLinked: useWaOwnLinked(true) }))
  await waitFor(() => expect(result.current.isLinked).toBe(false))
  expect(result.current.nudge.show).toBe(false)
})
