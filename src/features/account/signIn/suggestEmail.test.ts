/*
 * Checks the correction offered for a mistyped mail domain, and the edit count behind it. An offer
 * of null means that nothing is suggested.
 */
import { distance, suggestEmail } from './suggestEmail'

it.each([
  { slip: 'a missing letter', typed: ' Ali@gmai.com ', offer: 'Ali@gmail.com' },
  { slip: 'two letters swapped', typed: 'a@b@hotmial.com', offer: 'a@b@hotmail.com' },
  { slip: 'a tie, which the first listed wins', typed: 'a@hxmail.com', offer: 'a@gmail.com' },
  { slip: 'only capitals', typed: 'a@GMAIL.com', offer: null },
  { slip: 'three edits', typed: 'a@gm.com', offer: null },
  { slip: 'no name', typed: '@gmai.com', offer: null },
  { slip: 'no domain yet', typed: 'a@', offer: null },
  { slip: 'no sign', typed: 'gmai.com', offer: null },
])('offers $offer for $slip', ({ typed, offer }) => expect(suggestEmail(typed)).toBe(offer))

// Swapping two neighbours costs 2, since no single edit does it. Both directions are compared
// because the count must not depend on the order.
it.each([
  ['', 'abc', 3],
  ['same', 'same', 0],
  ['ab', 'ba', 2],
  ['invoice', 'voices', 3],
])('counts the edits between "%s" and "%s", either way', (a, b, edits) => {
  expect([distance(a, b), distance(b, a)]).toEqual([edits, edits])
})
