/*
 * Checks how a figure is written and how it shrinks or wraps when its place is narrow.
 */
import { render, screen } from '@testing-library/react-native'
import { StyleSheet } from 'react-native'

import { ReportFigure } from './ReportFigure'

// Bare figures come wrapped in U+2066 and U+2069, the marks that isolate left-to-right text.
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

// On one line both would go below the smallest size. Broken at the spaces, the longest word of the
// first needs 11.5, while each word of the second fits at 13.
it.each([
  { loss: '1,457.2% بالسالب', size: 11.5 },
  { loss: '2 كرتونة و5 حبة بالسالب', size: 13 },
])('gives $loss as many lines as it needs where one has no room for it', ({ loss, size }) => {
  render(
    <ReportFigure size={13} room={56}>
      {loss}
    </ReportFigure>,
  )
  const { numberOfLines, style } = screen.getByText(loss).props
  expect([numberOfLines, StyleSheet.flatten(style).fontSize]).toEqual([undefined, size])
})
