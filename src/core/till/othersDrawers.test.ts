/*
 * Checks whose drawers are offered to a user, now or at an earlier time, by filtering one shared
 * set of shifts and keeping one per cashier.
 */
import { aShift } from '@/core/money/testing/fixtures'
import { othersDrawers } from './othersDrawers'

const at = (hour: string) => `2024-05-07T${hour}:00:00.000Z`

const yesterday = aShift({
  id: 'yesterday',
  openedAt: '2024-05-06T08:00:00.000Z',
  closedAt: '2024-05-06T20:00:00.000Z',
  followsBooks: true,
})
const morning = aShift({ id: 'morning', openedAt: at('08'), closedAt: at('12'), followsBooks: true })
const ali = aShift({ id: 'ali', openedBy: 'ali', openedAt: at('13'), float: 300 })
/**
 * A second open shift of the same cashier, who must still be offered once.
 */
const aliAgain = { ...ali, id: 'other phone' }
const huda = aShift({ id: 'huda', openedBy: 'huda', openedAt: at('14') })

// The third time is one second past noon, because a shift still counts at the very moment it
// closes. At 13:00 Huda's drawer is not open yet.
it.each([
  { when: 'now', uid: 'owner', held: ['ali', 'huda'] },
  { when: 'now, besides his own', uid: 'ali', held: ['huda'] },
  { when: 'in the morning', time: at('09'), uid: 'owner', held: ['cashier'] },
  { when: 'between two shifts', time: at('12').replace(':00.', ':01.'), uid: 'owner', held: [] },
  { when: 'while one was open that is open still', time: at('13'), uid: 'owner', held: ['ali'] },
])('offers one drawer for each other cashier who had one $when', ({ time, uid, held }) => {
  const shifts = [yesterday, morning, ali, aliAgain, huda]
  expect(othersDrawers(shifts, uid, time).map(({ openedBy }) => openedBy)).toEqual(held)
})

// The time lies within the shift, so only the absent `followsBooks` rules it out.
it('offers no closed drawer that keeps the difference of its close', () => {
  expect(othersDrawers([{ ...morning, followsBooks: undefined }], 'owner', at('09'))).toEqual([])
})
