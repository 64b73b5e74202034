/*
 * Presses the button by its role and name, then checks what ran. The keyboard spy and the press
 * handler write into one list, so a single comparison proves both that each ran and in which
 * order.
 */
import { fireEvent, render, screen } from '@testing-library/react-native'
import { Keyboard } from 'react-native'

import { Button } from './Button'

it.each([
  { variant: 'primary', closesKeyboard: true },
  { variant: 'danger', closesKeyboard: true },
  { variant: 'secondary', closesKeyboard: false },
] as const)(
  'a $variant button closes the keyboard before it acts: $closesKeyboard',
  ({ variant, closesKeyboard }) => {
    const steps: string[] = []
    jest.spyOn(Keyboard, 'dismiss').mockImplementation(() => void steps.push('keyboard'))
    render(
      <Button variant={variant} onPress={() => steps.push('action')}>
        حفظ
      </Button>,
    )

    fireEvent.press(screen.getByRole('button', { name: 'حفظ' }))
    expect(steps).toEqual(closesKeyboard ? ['keyboard', 'action'] : ['action'])
  },
)

it('keeps its name and ignores a second tap while it is busy', () => {
  const onPress = jest.fn()
  render(
    <Button busy onPress={onPress}>
      حفظ
    </Button>,
  )

  // A busy button draws a spinner instead of its text, so the name can be found only through
  // `aria-label`.
  fireEvent.press(screen.getByRole('button', { name: 'حفظ' }))
  expect(onPress).not.toHaveBeenCalled()
})
