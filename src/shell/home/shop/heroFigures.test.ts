/*
 * Checks the heights of the hero card's bars and the label chosen for a profit, a loss or neither.
 */
import { barHeights, profitStat } from './heroFigures'

// Sales of 5 beside 100 would be 5 percent, and are raised to 12. A negative day gets the stub of
// 6 and leaves the scale at 300.
it.each([
  { week: 'without a sale', sales: [0, 0], heights: [6, 6] },
  { week: 'with a slight day', sales: [5, 100, 67], heights: [12, 100, 67] },
  { week: 'with more returned than sold', sales: [-900, 300], heights: [6, 100] },
])('draws a week $week', ({ sales, heights }) => {
  expect(barHeights(sales)).toEqual(heights)
})

it.each([
  { profit: undefined, profitIsEstimate: true, label: undefined },
  { profit: 0, profitIsEstimate: false, label: 'ربح اليوم' },
  { profit: 5, profitIsEstimate: true, label: 'ربح تقديري' },
  { profit: -5, profitIsEstimate: false, label: 'خسارة اليوم' },
])('labels a profit of $profit, estimated: $profitIsEstimate', ({ label, ...day }) => {
  expect(profitStat(day)?.label).toBe(label)
})
