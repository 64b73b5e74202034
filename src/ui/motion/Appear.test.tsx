/*
 * Checks that `Appear` shows its children by its timer alone.
 */
import { act, render, screen } from '@testing-library/react-native'
import { Animated } from 'react-native'

import { Text } from '@/ui/text/Text'
import { Appear } from './Appear'

it('shows its content in the end even when the spring never finishes', () => {
  jest.useFakeTimers()
  // This spring never calls back, so only the timeout can end the hidden state.
  jest.spyOn(Animated, 'spring').mockReturnValue({ start() {}, stop() {}, reset() {} })
  render(
    <Appear delay={100}>
      <Text>أهلًا</Text>
    </Appear>,
  )

  // The delay of 100 plus 900 makes 1000 ms.
  act(() => jest.advanceTimersByTime(999))
  expect(screen.getByText('أهلًا')).not.toBeVisible()
  act(() => jest.advanceTimersByTime(1))
  expect(screen.getByText('أهلًا')).toBeVisible()
})
