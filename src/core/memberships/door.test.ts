/*
 * Checks the two decisions at the door: memberMeant settles on one id from the results and the
 * explicit choices, and walksIn weighs the term against the day.
 */
import { aSubscription } from '@/core/trade/testing/fixtures'
import { memberMeant, walksIn } from './door'
import { subView } from './subscriptionState'

const match = (id: string) => ({ customer: { id, name: id } })

it.each([
  { asked: 'one member', found: ['a'], choice: {}, meant: 'a' },
  { asked: 'several', found: ['a', 'b'], choice: {}, meant: undefined },
  {
    asked: 'a card whose digits stand in a phone number too',
    found: ['a', 'b'],
    choice: { cardHolder: 'b' },
    meant: 'b',
  },
  {
    asked: 'somebody beyond the first results, who was picked',
    found: ['a'],
    choice: { picked: 'z', cardHolder: 'a' },
    meant: 'z',
  },
  { asked: 'nobody', found: [], choice: {}, meant: undefined },
])('knows who is meant by $asked', ({ found, choice, meant }) => {
  // A pick outranks the card, and the card outranks the results, which count only when there is
  // exactly one.
  expect(memberMeant(found.map(match), choice)).toBe(meant)
})

it('lets in at once only whose term is on, once a day, and by whoever may sell', () => {
  // One subscription seen on two days: its term is on at 2024-05-10 and no longer at 2024-06-10.
  const on = (day: string) => subView(aSubscription(), day, {})
  const now = { cameToday: false, maySell: true }
  expect([
    walksIn(on('2024-05-10'), now),
    walksIn(on('2024-06-10'), now),
    walksIn(undefined, now),
    walksIn(on('2024-05-10'), { ...now, cameToday: true }),
    walksIn(on('2024-05-10'), { ...now, maySell: false }),
  ]).toEqual([true, false, false, false, false])
})
