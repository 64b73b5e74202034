/*
 * Checks the share of the bar that is filled and the words and tone for what is left, at the edges
 * where a plain division would fail or mislead.
 */
import { fundReading, usedShare } from './fundReading'

it.each([
  { fund: 'a quarter left', received: 10_000, returned: 0, left: 2_500, share: 0.75 },
  {
    fund: 'half given back and the rest untouched',
    received: 10_000,
    returned: 5_000,
    left: 5_000,
    share: 0,
  },
  { fund: 'overspent', received: 10_000, returned: 0, left: -500, share: 1 },
  { fund: 'spent before any money came', received: 0, returned: 0, left: -500, share: 1 },
  { fund: 'given back whole', received: 10_000, returned: 10_000, left: 0, share: 0 },
])('fills $share of the bar of a fund with $fund', ({ share, ...figures }) => {
  // A quarter left gives (10,000 - 2,500) / 10,000 = 0.75. Half given back gives (5,000 - 5,000) /
  // 5,000 = 0.
  expect(usedShare(figures)).toBe(share)
})

it('says an overspent fund without a sign, and warns of a low one', () => {
  expect(fundReading(-250, { low: true })).toMatchObject({
    label: 'صرفت أكثر من العهدة بـ',
    amount: 250,
    tone: 'debt',
  })
  expect(fundReading(250, { low: true })).toMatchObject({ label: 'الباقي من العهدة', tone: 'warn' })
})
