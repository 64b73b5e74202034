/*
 * Presses the keypad's buttons by their accessible names and reads the figure that
 * `useKeypadValue` makes of them. `Typing` joins the two, and pressing its text puts in a value
 * from outside.
 */
import { fireEvent, render, screen } from '@testing-library/react-native'
import { Text } from 'react-native'

import { Keypad } from './Keypad'
import { useKeypadValue } from './useKeypadValue'

function Typing({ initial, decimal }: { initial: string; decimal?: boolean }) {
  const typed = useKeypadValue(initial)
  return (
    <>
      <Text testID="value" onPress={() => typed.setValue('5')}>
        {typed.value}
      </Text>
      <Keypad decimal={decimal} onPress={typed.press} />
    </>
  )
}

const NAMES = new Map([
  ['<', 'مسح رقم'],
  ['.', 'فاصلة عشرية'],
])

function type(keys: string): void {
  for (const key of keys) fireEvent.press(screen.getByRole('button', { name: NAMES.get(key) ?? key }))
}

const value = () => screen.getByTestId('value').props.children

// The first key replaces a figure that was there at the start, and deleting clears it whole. Later
// keys append: a second point is ignored, a leading zero gives way to a digit, and length stops at
// 12 characters, the point included.
it.each([
  { from: '12.5', keys: '7', to: '7' },
  { from: '12.5', keys: '.', to: '0.' },
  { from: '12.5', keys: '<', to: '' },
  { from: '', keys: '12<', to: '1' },
  { from: '', keys: '1.2.3', to: '1.23' },
  { from: '', keys: '00', to: '0' },
  { from: '', keys: '007', to: '7' },
  { from: '', keys: '0.05', to: '0.05' },
  { from: '', keys: '1234567890123', to: '123456789012' },
  { from: '', keys: '12345678901.2', to: '12345678901.' },
])('"$from", then the keys $keys, gives "$to"', ({ from, keys, to }) => {
  render(<Typing initial={from} />)
  type(keys)
  expect(value()).toBe(to)
})

// The press on the text sets 5, so the next key gives 3 and not 53.
it('starts a new figure after one was put in', () => {
  render(<Typing initial="" />)
  type('12')
  fireEvent.press(screen.getByTestId('value'))
  type('3')
  expect(value()).toBe('3')
})

it('has no point where only whole numbers are asked for', () => {
  render(<Typing initial="" decimal={false} />)
  expect(screen.queryByRole('button', { name: 'فاصلة عشرية' })).toBeNull()
})
