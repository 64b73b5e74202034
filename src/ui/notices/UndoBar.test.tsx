/*
 * Runs `UndoBar` on fake timers to see when it dismisses itself, how it meets a second press, and
 * what it does with a refused undo. Alerts are mocked, so the refusal is read from the call to
 * `showAlert`.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native'

import { LedgerRefusal } from '@/core/values/refusal'
import { showAlert } from '@/platform/device/alerts'
import { UndoBar } from './UndoBar'

jest.mock('@/platform/device/alerts')

beforeEach(() => jest.useFakeTimers())

const pass = (seconds: number) => act(() => jest.advanceTimersByTime(seconds * 1000))

it('goes after ten seconds of one message, and tells the latest listener', () => {
  const [early, late] = [jest.fn(), jest.fn()]
  render(<UndoBar message="حُذفت الفاتورة 1" onDismiss={early} />)
  // These six seconds don't count for the second message, whose ten are made up of the next 6 and
  // 4. The listener that changes in between must not start them again.
  pass(6)
  screen.rerender(<UndoBar message="حُذفت الفاتورة 2" onDismiss={early} />)
  pass(6)
  screen.rerender(<UndoBar message="حُذفت الفاتورة 2" onDismiss={late} />)
  pass(4)

  expect(early).not.toHaveBeenCalled()
  expect(late).toHaveBeenCalledTimes(1)
})

it('undoes once at a time, and can be tried again afterwards', async () => {
  // Keeps the promise's resolver at hand, so the test decides when the undoing ends.
  let finish = () => {}
  const onUndo = jest.fn(
    () =>
      new Promise<void>((resolve) => {
        finish = resolve
      }),
  )
  render(<UndoBar message="حُذفت الفاتورة" onUndo={onUndo} onDismiss={() => {}} />)
  const tap = () => fireEvent.press(screen.getByRole('button', { name: 'تراجع' }))

  tap()
  tap()
  expect(onUndo).toHaveBeenCalledTimes(1)

  // Awaited so that the button is enabled again before the third tap.
  await act(async () => finish())
  tap()
  expect(onUndo).toHaveBeenCalledTimes(2)
})

it('says why something could not be undone, and stays', async () => {
  const [onDismiss, sentence] = [jest.fn(), 'الدفاتر مقفلة.']
  const onUndo = () => Promise.reject(new LedgerRefusal(sentence))
  render(<UndoBar message="حُذفت الفاتورة" onUndo={onUndo} onDismiss={onDismiss} />)
  await act(async () => fireEvent.press(screen.getByRole('button', { name: 'تراجع' })))
  expect(showAlert).toHaveBeenCalledWith(expect.objectContaining({ message: sentence }))
  expect(onDismiss).not.toHaveBeenCalled()
})
