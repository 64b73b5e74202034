/*
 * Checks how a reader's keystrokes become whole codes on the web, by handing hand-made key events
 * straight to the listener that `useReader` registers. `beforeEach` puts a bare `document` in
 * place whose `addEventListener` just keeps the listener, and `press` calls it with times from a
 * running clock. The `Till` component plays the screen: it gathers text in `shown` and moves it to
 * `read` on Enter. Those objects live outside the component, so a test can open or close the sheet
 * between two keys without rendering again.
 */
import { render } from '@testing-library/react-native'
import { Platform } from 'react-native'

import { useReader } from './useReader'

const CODE = '6291041000015'

type Key = { key: string; timeStamp: number; preventDefault: () => void }

/** The phone of these tests has no document. */
const keydown: { listener?: (event: Key) => void } = {}
const preventDefault = jest.fn()

/**
 * Runs on through all tests. Only the gaps between keys matter to the hook, so it need not start
 * again.
 */
let now = 1_000

function press(keys: readonly string[], paceMs = 10) {
  for (const key of keys) {
    now += paceMs
    keydown.listener?.({ key, timeStamp: now, preventDefault })
  }
}

const shown = { text: '', hasSheet: false }
const read: string[] = []
const onLost = jest.fn()

function Till() {
  useReader({
    isWanted: () => !shown.hasSheet,
    onText: (text, isAnew) => {
      shown.text = isAnew ? text : shown.text + text
    },
    // Returning true even with no text makes Enter count as used whenever no sheet is open.
    onEnter: () => {
      if (shown.text) read.push(shown.text)
      shown.text = ''
      return true
    },
    onLost,
  })
  return null
}

beforeEach(() => {
  // Has to come before `render`, since the hook's effect registers no listener on another
  // platform.
  jest.replaceProperty(Platform, 'OS', 'web')
  const addEventListener = (_type: string, listener: (event: Key) => void) => {
    keydown.listener = listener
  }
  Object.assign(globalThis, { document: { addEventListener, removeEventListener: () => {} } })
  Object.assign(shown, { text: '', hasSheet: false })
  read.length = 0
  preventDefault.mockClear()
  onLost.mockClear()
  render(<Till />)
})

afterEach(() => Reflect.deleteProperty(globalThis, 'document'))

it('takes a code whole whose first keys came while the payment was still open', () => {
  shown.hasSheet = true
  press([...CODE.slice(0, 7)])
  shown.hasSheet = false
  // The eighth digit comes 10 ms after the seventh, so the hook hands over all eight at once, then
  // the other five one by one.
  press([...CODE.slice(7), 'Enter'])
  expect(read).toEqual([CODE])
})

it('says that a code is lost to an open sheet, and presses no button of it', () => {
  shown.hasSheet = true
  press([...CODE, 'Enter'])
  expect([onLost.mock.calls.length, preventDefault.mock.calls.length]).toEqual([1, 1])
  shown.hasSheet = false
  press([...CODE, 'Enter'])
  expect(read).toEqual([CODE])
})

it('leaves to a person the keys that he presses in a sheet', () => {
  shown.hasSheet = true
  // At 400 ms apart the 5 is forgotten before Enter arrives, so nothing counts as lost and Enter
  // keeps its effect.
  press(['5', 'Enter'], 400)
  shown.hasSheet = false
  press([...CODE, 'Enter'])
  expect([onLost.mock.calls.length, read]).toEqual([0, [CODE]])
})

it('begins anew after a code that broke off, but not after what a person was typing', () => {
  // Five of these six keys follow within 35 ms, enough for a code. After the long pause the next
  // key therefore replaces them.
  press([...CODE.slice(0, 6)])
  now += 3_000
  press([...CODE, 'Enter'])
  // At 60 ms apart these are too slow for a reader, so the pause does not discard them and the
  // code is added behind.
  press(['3', '*'], 60)
  now += 3_000
  press([...CODE, 'Enter'])
  expect(read).toEqual([CODE, `3*${CODE}`])
})
