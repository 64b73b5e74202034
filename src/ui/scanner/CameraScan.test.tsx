/*
 * Renders the scanner with its camera module mocked, so that no device is needed. The mocked
 * camera leaves its latest props in a shared variable, and the tests hand codes straight to its
 * `onCode`. The clock is faked too, because repeated codes are judged by time. Access must be set
 * before rendering, since the mocked hook reads it then.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native'

import { SCAN_ADD_PRODUCT, SCAN_NOT_FOUND } from '@/core/till/scanMiss'
import type { CameraAccess, CodeCameraProps } from '@/platform/device/codeCamera'
import { CameraScan, type ScanOutcome } from './CameraScan'

let mockAccess: CameraAccess
let mockCamera: CodeCameraProps
const mockAsk = jest.fn()
const mockOpenSettings = jest.fn()

// Jest lifts this call above the imports and lets its factory name outer variables only if they
// begin with `mock`. The settings call is wrapped because the factory runs before
// `mockOpenSettings` has its value.
jest.mock('@/platform/device/codeCamera', () => ({
  useCameraAccess: () => [mockAccess, mockAsk],
  openCameraSettings: () => mockOpenSettings(),
  CodeCamera(props: CodeCameraProps) {
    mockCamera = props
    return null
  },
}))

const show = (code: string) => act(() => mockCamera.onCode(code))
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }))

beforeEach(() => {
  mockAccess = 'granted'
  jest.useFakeTimers({ now: 1_000_000 })
})
afterEach(() => jest.useRealTimers())

it('takes a code that is held in view once, and again every 1.5 seconds, whatever else is read', () => {
  const taken: string[] = []
  render(
    <CameraScan
      onClose={jest.fn()}
      onCode={(code) => {
        taken.push(code)
        return code
      }}
    />,
  )
  // Readings run from 0 to 3900 ms: milk counts at 0, 1500 and 3000, and tea at 700 does not
  // restart milk's wait.
  for (let at = 0; at < 4_000; at += 100) {
    jest.setSystemTime(1_000_000 + at)
    show(' milk ')
    if (at === 700) show('tea')
    show('  ')
  }
  expect(taken).toEqual(['milk', 'tea', 'milk', 'milk'])
})

it('says what a code came to, and offers a new product only where it may be one', () => {
  let outcome: ScanOutcome = 'حليب'
  const addNew = jest.fn()
  render(<CameraScan onClose={jest.fn()} onCode={() => outcome} addNew={addNew} />)
  // Each step shows a different code: the clock stands still here, so a repeated one would be
  // ignored.
  show('1')
  expect(screen.getByText('أُضيف: حليب')).toBeTruthy()

  outcome = undefined
  show('2')
  expect(screen.getByText(SCAN_NOT_FOUND)).toBeTruthy()
  expect(screen.queryByText(SCAN_ADD_PRODUCT)).toBeNull()

  outcome = { miss: 'لا يُعرف', canAdd: true }
  show('3')
  expect(screen.getByText('لا يُعرف')).toBeTruthy()
  press(SCAN_ADD_PRODUCT)
  expect(addNew).toHaveBeenCalledWith('3')
})

it.each([
  { access: 'askable', name: 'اسمح بالكاميرا', calls: mockAsk },
  { access: 'refused', name: 'افتح الإعدادات', calls: mockOpenSettings },
] as const)('leads to the permission of a camera that is $access', ({ access, name, calls }) => {
  mockAccess = access
  render(<CameraScan onClose={jest.fn()} onCode={jest.fn()} />)
  press(name)
  expect(calls).toHaveBeenCalled()
})
