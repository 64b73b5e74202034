/*
 * Checks which batch a bill line draws on, by the cashier's choice and the day.
 */
import { aBatch } from '@/core/stock/testing/fixtures'
import { lineBatch } from './lineBatch'

const TODAY = '2024-06-01'

/**
 * The expired batch stands first, so list order alone would pick wrongly. A batch is still good on
 * its last day.
 */
const live = [
  { batch: aBatch({ id: 'expired', expiresAt: '2024-05-31' }), left: 4 },
  { batch: aBatch({ id: 'today', expiresAt: TODAY }), left: 4 },
]

// No batch has the id "empty", so the choice falls through.
it.each([
  { why: 'nobody chose', chosen: undefined, drawn: 'today' },
  { why: 'the cashier chose an expired one', chosen: 'expired', drawn: 'expired' },
  { why: 'the chosen one has run out', chosen: 'empty', drawn: 'today' },
])('draws on "$drawn" when $why', ({ chosen, drawn }) => {
  expect(lineBatch(live, chosen, TODAY)?.batch.id).toBe(drawn)
})

it('draws on none when all have expired and none was chosen', () => {
  expect(lineBatch(live, undefined, '2024-06-02')).toBeNull()
})
