import { act, fireEvent, render, screen } from '@testing-library/react-native'

import type { WebFrameProps } from '@/platform/device/webFrame'
import { Text } from '@/ui/text/Text'
import { WalkthroughWeb } from './WalkthroughWeb'

let page: WebFrameProps | undefined

jest.mock('@/platform/device/webFrame', () => ({
  WebFrame: (props: WebFrameProps) => {
    page = props
    return null
  },
}))

const FAILURE = /تعذّر تشغيل الفيديو/

beforeEach(() => jest.useFakeTimers())
afterEach(() => jest.useRealTimers())

it('gives a page that never says it can play twenty seconds, and as many again when asked to', () => {
  render(<WalkthroughWeb url="https://example.com/watch/" cover={<Text>الغلاف</Text>} />)
  // A message other than the ready one must neither lift the cover nor stop the clock.
  act(() => page?.onMessage('something else'))
  act(() => jest.advanceTimersByTime(19_999))
  expect(screen.getByText('الغلاف')).toBeTruthy()
  act(() => jest.advanceTimersByTime(1))
  expect(screen.getByText(FAILURE)).toBeTruthy()

  fireEvent.press(screen.getByRole('button', { name: 'أعد المحاولة' }))
  // The retry has a full twenty seconds of its own. Ready comes one millisecond before they end,
  // and the minute after it shows that the timer was cleared.
  act(() => jest.advanceTimersByTime(19_999))
  act(() => page?.onMessage('walkthrough:ready'))
  act(() => jest.advanceTimersByTime(60_000))
  expect(screen.queryByText(FAILURE)).toBeNull()
  expect(screen.queryByText('الغلاف')).toBeNull()
})
