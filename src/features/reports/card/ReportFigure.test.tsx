import { render, screen } from '@testing-library/react-native'
import { StyleSheet } from 'react-native'

import { ReportFigure } from './ReportFigure'

it.each([
  ['words from right to left', '8 أيام', '8 أيام'],
  ['bare figures from left to right', '1,250', '\u20661,250\u2069'],
])('reads %s', (_, figure, written) => {
  render(<ReportFigure size={13}>{figure}</ReportFigure>)
  expect(screen.getByText(written)).toBeTruthy()
})

it('draws a long amount smaller rather than cut it', () => {
  render(
    <ReportFigure size={13} room={92}>
      102,422 بالسالب
    </ReportFigure>,
  )
  expect(StyleSheet.flatten(screen.getByText('102,422 بالسالب').props.style).fontSize).toBeLessThan(13)
})

it('gives the word of a loss a line of its own where one line has no room for both', () => {
  const margin = '1,457.2% بالسالب'
  render(
    <ReportFigure size={13} room={56}>
      {margin}
    </ReportFigure>,
  )
  const { numberOfLines, style } = screen.getByText(margin).props
  expect([numberOfLines, StyleSheet.flatten(style).fontSize]).toEqual([2, 11.5])
})
