/*
 * Draws `BottomSheet` and `EditSheet` with page focus mocked and time faked, and checks when a
 * sheet shows, when it counts as an overlay and when its owner hears `onClose` or `onClosed`. A
 * test changes the props or the mocked focus and then draws again, since a new mock value draws
 * nothing by itself. What is checked before the clock moves must happen at once; what is checked
 * after it belongs to the end of an exit. `onClose` is only a request: no owner here turns
 * `visible` off in answer, so a sheet can still stand after the call.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native'
import { Modal, Platform } from 'react-native'

import { openAlerts } from '@/platform/device/alerts'
import { Input } from '@/ui/forms/Input'
import { useSubmit } from '@/ui/forms/useSubmit'
import { usePageFocus } from '@/ui/page/pageNavigation'
import { Text } from '@/ui/text/Text'
import { BottomSheet, type BottomSheetProps } from './BottomSheet'
import { EditSheet } from './EditSheet'
import { anyOverlayOpen } from './overlays'

jest.mock('@/ui/page/pageNavigation')
jest.useFakeTimers()

/**
 * The async form also lets promises run between the timers, and `act` applies the state that they
 * set.
 */
const settle = () => act(() => jest.advanceTimersByTimeAsync(2000))
const isShown = () => screen.queryByText('المحتوى') !== null

/**
 * A closed sheet is handed no content, so text still found during the exit is what the sheet
 * itself has kept.
 */
const sheet = (props: Partial<BottomSheetProps>) => (
  <BottomSheet visible onClose={() => {}} {...props}>
    {props.visible !== false && <Text>المحتوى</Text>}
  </BottomSheet>
)

// A sheet shows only while its page is in front, so each test starts with focus.
beforeEach(() => jest.mocked(usePageFocus).mockReturnValue(true))
// This also puts back the `Platform.OS` that the iPhone test replaces.
afterEach(() => jest.restoreAllMocks())

it('keeps its content and counts as an overlay until it has left, and says so then', async () => {
  const onClosed = jest.fn()
  const state = () => [isShown(), anyOverlayOpen(), onClosed.mock.calls.length]
  render(sheet({ onClosed }))

  screen.rerender(sheet({ onClosed, visible: false }))
  expect(state()).toEqual([true, true, 0])
  await settle()
  expect(state()).toEqual([false, false, 1])
})

it('stays when it is opened again during its exit', async () => {
  render(sheet({}))
  screen.rerender(sheet({ visible: false }))
  screen.rerender(sheet({}))
  await settle()
  expect(isShown()).toBe(true)
})

// Both rows keep `visible` true throughout, which is why the sheet comes back with its page even
// after it has asked to close.
it.each([
  { whenAway: 'close', requests: 1 },
  { whenAway: 'hide', requests: 0 },
] as const)('with "$whenAway" it goes at once with its page and asks $requests times to close', (row) => {
  const props = { whenAway: row.whenAway, onClose: jest.fn() }
  render(sheet(props))

  jest.mocked(usePageFocus).mockReturnValue(false)
  screen.rerender(sheet(props))
  expect([isShown(), props.onClose.mock.calls.length]).toEqual([false, row.requests])

  jest.mocked(usePageFocus).mockReturnValue(true)
  screen.rerender(sheet(props))
  expect(isShown()).toBe(true)
})

it('a page sheet makes way for another page without counting as closed', () => {
  const onClosed = jest.fn()
  const pageSheet = () => (
    <EditSheet title="تعديل" onClose={() => {}} onClosed={onClosed}>
      <Text>المحتوى</Text>
    </EditSheet>
  )
  render(pageSheet())

  // The clock stands still in this loop: the sheet must drop and return in the drawing itself,
  // with no exit that could report `onClosed`.
  for (const isInFront of [false, true]) {
    jest.mocked(usePageFocus).mockReturnValue(isInFront)
    screen.rerender(pageSheet())
    expect([isShown(), anyOverlayOpen()]).toEqual([isInFront, isInFront])
  }
  expect(onClosed).not.toHaveBeenCalled()
})

it('on an iPhone a sheet chosen in a menu comes once the menu has gone', async () => {
  jest.replaceProperty(Platform, 'OS', 'ios')
  const sheets = (chosen: boolean) => (
    <>
      <BottomSheet visible={chosen} onClose={() => {}}>
        <Text>المحتوى</Text>
      </BottomSheet>
      <BottomSheet visible={!chosen} label="القائمة" onClose={() => {}} />
    </>
  )
  render(sheets(false))
  screen.rerender(sheets(true))
  expect(isShown()).toBe(false)

  // Long enough for the menu's exit, yet short of the 600 ms after which `windowTurns` stops
  // waiting by itself. The sheet can therefore only be let in by `onDismiss`.
  await act(() => jest.advanceTimersByTimeAsync(400))
  // The menu is drawn second, so its `Modal` is the second found. Were it absent, `visible` would
  // be undefined and not the expected false.
  const [, menu] = screen.UNSAFE_getAllByType(Modal)
  expect([isShown(), menu?.props.visible]).toEqual([false, false])
  act(() => menu?.props.onDismiss())
  expect(isShown()).toBe(true)
})

it.each([
  { busy: false, requests: 2 },
  { busy: true, requests: 0 },
])(
  'an edit sheet with busy $busy passes on $requests of its button and the back key',
  ({ busy, requests }) => {
    const onClose = jest.fn()
    render(<EditSheet title="تعديل" busy={busy} onClose={onClose} />)

    fireEvent.press(screen.getByRole('button', { name: 'إغلاق' }))
    fireEvent(screen.UNSAFE_getByType(Modal), 'requestClose')
    expect(onClose).toHaveBeenCalledTimes(requests)
  },
)

/**
 * The form tells nobody that it saves except through `useSubmit`; the sheets below get no `busy`,
 * so what holds them open comes from inside.
 */
function Form({ save }: { save: () => Promise<void> }) {
  const { submit } = useSubmit()
  return <Text onPress={() => submit(save)}>احفظ</Text>
}

it.each([
  { name: 'a bottom sheet', Sheet: BottomSheet },
  { name: 'an edit sheet', Sheet: EditSheet },
])('$name stays open while a form inside it saves', async ({ Sheet }) => {
  const onClose = jest.fn()
  let finish = () => {}
  // A promise runs its executor at once, so `finish` is the real resolver before anything is
  // drawn.
  const saved = new Promise<void>((resolve) => {
    finish = resolve
  })
  render(
    <Sheet visible title="تعديل" onClose={onClose}>
      <Form save={() => saved} />
    </Sheet>,
  )
  // The count runs on over both calls. The 2 at the end thus also shows that the two refused
  // attempts were not kept and carried out later.
  const tryToClose = () => {
    fireEvent.press(screen.getByRole('button', { name: 'إغلاق' }))
    fireEvent(screen.UNSAFE_getByType(Modal), 'requestClose')
    return onClose.mock.calls.length
  }

  fireEvent.press(screen.getByText('احفظ'))
  expect(tryToClose()).toBe(0)
  await act(async () => finish())
  expect(tryToClose()).toBe(2)
})

// A given `isTyped` outweighs the fields: false closes unasked despite the text, true asks though
// nothing was typed. Left out, the fields decide, and a field emptied again has nothing to lose.
it.each([
  { typed: ['مكتوب'], isTyped: undefined, isAsked: true },
  { typed: ['مكتوب', ''], isTyped: undefined, isAsked: false },
  { typed: ['مكتوب'], isTyped: false, isAsked: false },
  { typed: [], isTyped: true, isAsked: true },
])('an edit sheet asks before it drops what was typed: $typed, $isTyped', ({ typed, isTyped, isAsked }) => {
  const onClose = jest.fn()
  render(
    <EditSheet title="تعديل" isTyped={isTyped} onClose={onClose}>
      <Input aria-label="ملاحظة" defaultValue="" />
    </EditSheet>,
  )
  for (const text of typed) fireEvent.changeText(screen.getByLabelText('ملاحظة'), text)
  fireEvent.press(screen.getByRole('button', { name: 'إغلاق' }))

  const [question] = openAlerts()
  expect([question !== undefined, onClose.mock.calls.length]).toEqual([isAsked, isAsked ? 0 : 1])
  // The last button discards. Where nothing was asked there is no question to answer and `onClose`
  // has already run, so both ways end at one call.
  act(() => question?.answer(question.buttons.at(-1)))
  expect(onClose).toHaveBeenCalledTimes(1)
})

it('a bottom sheet asks before a tap beside it drops what was typed, but goes unasked with its page', () => {
  const onClose = jest.fn()
  const withField = () => (
    <BottomSheet visible onClose={onClose}>
      <Input aria-label="ملاحظة" defaultValue="" />
    </BottomSheet>
  )
  render(withField())
  const tapBeside = () => fireEvent.press(screen.getByRole('button', { name: 'إغلاق' }))

  fireEvent.changeText(screen.getByLabelText('ملاحظة'), 'مكتوب')
  tapBeside()
  const [question] = openAlerts()
  // The first button keeps the sheet and its text, so there is still something to lose when the
  // page goes.
  act(() => question?.answer(question.buttons[0]))
  expect([question !== undefined, onClose.mock.calls.length]).toEqual([true, 0])

  jest.mocked(usePageFocus).mockReturnValue(false)
  screen.rerender(withField())
  expect([openAlerts().length, onClose.mock.calls.length]).toEqual([0, 1])
})
