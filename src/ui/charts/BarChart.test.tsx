/*
 * Taps a drawn column twice and looks for its value in the readout.
 */
import { fireEvent, render, screen } from '@testing-library/react-native'

import { BarChart } from './BarChart'

it('tells the value of a tapped column, until it is tapped again', () => {
  const bars = [
    { label: '1', value: 1_000 },
    { label: '2', value: -500, detail: 'الثلاثاء' },
  ]
  render(<BarChart bars={bars} format={String} />)
  const loss = screen.getByRole('button', { name: 'الثلاثاء: -500' })

  fireEvent.press(loss)
  // The button's label holds -500 too, but a text query reads no labels: only the readout matches.
  expect(screen.getByText(/-500/)).toBeOnTheScreen()
  fireEvent.press(loss)
  expect(screen.queryByText(/-500/)).toBeNull()
})
