/*
 * Tests the walk between fields with fake entries, then the figures that NumericInput hands on.
 * Fields are registered with made-up places on screen, and one shared variable, `focused`, plays
 * the part of the real focus: entries write it, and the mocked `isTyping` and `Keyboard.dismiss`
 * go by it. Pauses and frames pass only when a test moves the fake clock, so a walk is started,
 * disturbed if need be, then settled.
 */
import { act, fireEvent, render, renderHook, screen } from '@testing-library/react-native'
import { Keyboard } from 'react-native'

import { decimalSeparator } from '@/platform/device/decimalSeparator'
import { NumericInput } from '@/ui/forms/Input'
import { isTyping } from '@/ui/keyboard/keyboard'
import { type FlowEntry, type FlowScopeRecord, leaveScope, registerEntry } from './entries'
import { FlowScope, useFlowScope } from './FlowScope'
import { noteTouch } from './lastTouch'
import type { Measurable } from './measure'
import { useChoiceFlow } from './useChoiceFlow'
import { moveFocus, reveal } from './walk'

jest.mock('@/platform/device/decimalSeparator')
// With `visible` false, `moveFocus` skips its reveal. The `top` of 500 still limits the bottom
// edge when `reveal` is called directly.
jest.mock('@/ui/keyboard/keyboard', () => ({ kb: { visible: false, top: 500 }, isTyping: jest.fn() }))
jest.useFakeTimers()

let focused: string | undefined
let unregister: (() => void)[] = []

/**
 * Each call makes a new object, and the walk compares nodes by identity, so `addField` makes its
 * node once and keeps it.
 */
const nodeAt = (y: number): Measurable => ({ measureInWindow: (answer) => answer(0, y, 100, 40) })

function addField(name: string, y: number, scope: FlowScopeRecord | undefined, own?: Partial<FlowEntry>) {
  const node = nodeAt(y)
  const focus = (next?: string) => () => {
    focused = next
  }
  const entry: FlowEntry = {
    stop: false,
    scope,
    scroll: undefined,
    node: () => node,
    enabled: () => true,
    empty: () => true,
    focused: () => focused === name,
    take: focus(name),
    release: focus(undefined),
    isLast: () => false,
    setLast: () => {},
    onNext: () => false,
    ...own,
  }
  unregister.push(registerEntry(entry))
}

const useForm = () => ({ choice: useChoiceFlow('bottom'), scope: useFlowScope() })
/**
 * Outlasts the longest walk here: 320 ms for the sheet, a few frames, and 250 ms before the second
 * try at the focus.
 */
const settle = () => act(() => jest.advanceTimersByTimeAsync(1000))

beforeEach(() => {
  // An entry left over from one test would be walked in the next, since both may share the `page`
  // scope.
  for (const end of unregister) end()
  unregister = []
  focused = undefined
  jest.mocked(isTyping).mockImplementation(() => focused !== undefined)
  jest.spyOn(Keyboard, 'dismiss').mockImplementation(() => {
    focused = undefined
  })
})

describe('the next key', () => {
  const page: FlowScopeRecord = { away: false, parent: undefined }

  it('walks by place on screen, past disabled fields and other scopes, and ends by closing the keyboard', async () => {
    addField('last', 300, page)
    addField('first', 0, page)
    addField('disabled', 100, page, { enabled: () => false })
    addField('in a sheet', 150, { away: false, parent: page })
    addField('middle', 200, page)
    focused = 'first'

    const visited = []
    for (let press = 0; press < 3; press += 1) {
      // Not awaited: the step to the last field waits for a frame, which comes only once `settle`
      // moves the clock. The third press finds nothing after 300, and the dismissal clears the
      // focus.
      moveFocus()
      await settle()
      visited.push(focused)
    }
    expect(visited).toEqual(['middle', 'last', undefined])
  })

  it('stays in a field that answers the key itself', async () => {
    addField('lines', 0, page, { onNext: () => true })
    addField('note', 100, page)
    focused = 'lines'
    await moveFocus()
    expect(focused).toBe('lines')
  })
})

describe('after a picker', () => {
  function formWithPicker() {
    const { choice, scope } = renderHook(useForm, { wrapper: FlowScope }).result.current
    addField('filled', 100, scope, { empty: () => false })
    addField('empty', 200, scope)
    return { choice, scope }
  }

  it.each([
    { why: 'a choice leads to the next empty field', reached: false, end: 'picked', next: 'empty' },
    { why: 'a skip on the walk leads to the very next', reached: true, end: 'closed', next: 'filled' },
    { why: 'a skip after a tap leads nowhere', reached: false, end: 'closed', next: undefined },
  ] as const)('$why', async ({ reached, end, next }) => {
    const { choice } = formWithPicker()
    // The anchor at 0 is no entry's node and lies above the fields at 100 and 200. With `reached`
    // false, `closed` starts no walk.
    choice.arm(nodeAt(0), reached)
    choice[end]()
    await settle()
    expect(focused).toBe(next)
  })

  it.each([
    { age: 1999, next: 'empty' },
    { age: 2000, next: undefined },
  ])('a touch $age ms old leads to: $next', async ({ age, next }) => {
    const { choice } = formWithPicker()
    noteTouch(nodeAt(0))
    // The touch ages before `arm` looks it up. At 2000 ms it no longer counts, so there is no
    // anchor to go on from.
    jest.advanceTimersByTime(age)
    choice.arm()
    choice.picked()
    await settle()
    expect(focused).toBe(next)
  })

  it('leaves the focus with a field that the user has tapped meanwhile', async () => {
    const { choice } = formWithPicker()
    choice.arm(nodeAt(0))
    choice.picked()
    // Comes during the 320 ms pause, so the check after the wait finds him typing and the walk
    // gives up before it takes the empty field.
    focused = 'filled'
    await settle()
    expect(focused).toBe('filled')
  })

  it('opens no keyboard on a page that has been left', async () => {
    const { choice, scope } = formWithPicker()
    choice.arm(nodeAt(0))
    choice.picked()
    if (scope) leaveScope(scope)
    await settle()
    expect(focused).toBeUndefined()
  })
})

// The new box ends at 640 and the view at 500, so 140 are hidden, and `revealShift` adds 16 of
// room: 156. A field at 300 moves to 144 and stays visible. One at 100 would land at -56, above
// the view, so nothing scrolls.
it.each([
  { field: 'that stays in view', y: 300, scrolled: [[156]] },
  { field: 'that would leave it', y: 100, scrolled: [] },
])('shows what appears below while he types in a field $field', async ({ y, scrolled }) => {
  const scrollTo = jest.fn()
  const viewport = async () => ({ x: 0, y: 0, w: 100, h: 500 })
  const scroll = { viewport, footerTop: () => undefined, offset: () => 0, scrollTo, hold: () => {} }
  addField('typed in', y, undefined, { scroll })
  focused = 'typed in'
  await reveal({ scroll, node: () => nodeAt(600) })
  expect(scrollTo.mock.calls).toEqual(scrolled)
})

// A comma after 12 is dropped from an amount on a "." keypad but is the point on a "," one, and in
// a rate it is the point on both. The Arabic comma is a point on either. A second point is
// dropped.
it.each<{ of: 'amounts' | 'rates'; separator: string; value: string; typed: string; text: string }>([
  { of: 'amounts', separator: '.', value: '', typed: '١٢٫٥٠', text: '12.50' },
  { of: 'amounts', separator: '.', value: '12', typed: '12,', text: '12' },
  { of: 'amounts', separator: '.', value: '12', typed: '12،', text: '12.' },
  { of: 'amounts', separator: ',', value: '12', typed: '12,', text: '12.' },
  { of: 'amounts', separator: ',', value: '12', typed: '12،', text: '12.' },
  { of: 'amounts', separator: ',', value: '1', typed: '7,25', text: '7.25' },
  { of: 'amounts', separator: '.', value: '12.5', typed: '12.5,', text: '12.5' },
  { of: 'amounts', separator: '.', value: '', typed: '12,5 د.ل', text: '12.5' },
  { of: 'amounts', separator: '.', value: '1250000', typed: '1250,000', text: '1250000' },
  { of: 'rates', separator: '.', value: '', typed: '4,850', text: '4.850' },
  { of: 'rates', separator: ',', value: '', typed: '4,850', text: '4.850' },
  { of: 'rates', separator: '.', value: '4', typed: '4,', text: '4.' },
  { of: 'rates', separator: '.', value: '4.8', typed: '4.8,', text: '4.8' },
])('a field for $of on a "$separator" keypad makes $text of $typed', (given) => {
  const { of, separator, value, typed, text } = given
  jest.mocked(decimalSeparator).mockReturnValue(separator)
  const onChangeText = jest.fn()
  const ungrouped = of === 'rates'
  render(<NumericInput ungrouped={ungrouped} aria-label="المبلغ" value={value} onChangeText={onChangeText} />)

  fireEvent.changeText(screen.getByLabelText('المبلغ'), typed)
  expect(onChangeText).toHaveBeenCalledWith(text)
})

// With "12,500" on show, deleting the last digit would leave "12,50", which a "," keypad could
// take for twelve and a half. Without the comma it leaves 1250.
it.each(['.', ','])(
  'shows no comma between thousands that a deletion could turn into a "%s"',
  (separator) => {
    jest.mocked(decimalSeparator).mockReturnValue(separator)
    const onChangeText = jest.fn()
    render(<NumericInput aria-label="المبلغ" value="12,500" onChangeText={onChangeText} />)
    expect(screen.getByLabelText('المبلغ')).toHaveDisplayValue('12500')
    fireEvent.changeText(screen.getByLabelText('المبلغ'), '1250')
    expect(onChangeText).toHaveBeenCalledWith('1250')
  },
)

it('takes a typed comma for no decimal point, though the next key comes before the field has dropped it', () => {
  jest.mocked(decimalSeparator).mockReturnValue('.')
  const onChangeText = jest.fn()
  render(<NumericInput aria-label="المبلغ" value="1" onChangeText={onChangeText} />)
  // `value` stays "1" through both changes, as nothing is drawn again between them. The second
  // text still holds the comma and must give 12, not 1.2.
  for (const typed of ['1,', '1,2']) fireEvent.changeText(screen.getByLabelText('المبلغ'), typed)
  expect(onChangeText).toHaveBeenLastCalledWith('12')
})
