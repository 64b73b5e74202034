/*
 * Checks that DaysSheet guards unsaved ticks by comparing with the days it opened with, not by
 * noting that something was touched.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native'

import { openAlerts } from '@/platform/device/alerts'
import { DaysSheet } from './DaysSheet'

it('asks before it drops a tick, unless that was taken back', () => {
  const onClose = jest.fn()
  render(<DaysSheet visible days={[0]} onDone={() => {}} onClose={onClose} />)
  const tickAndClose = () => {
    fireEvent.press(screen.getByRole('checkbox', { name: 'الاثنين' }))
    fireEvent.press(screen.getByRole('button', { name: 'إغلاق' }))
    return onClose.mock.calls.length
  }

  expect(tickAndClose()).toBe(0)
  const [question] = openAlerts()
  // After this answer the added tick is still there, so the next press removes it, the days are
  // back to [0], and closing asks nothing.
  act(() => question?.answer(question.buttons[0]))
  expect(tickAndClose()).toBe(1)
})
