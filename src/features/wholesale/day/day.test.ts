/*
 * Covers the two pure helpers behind the rep's day: whose day is shown, and what is said of a
 * stop. Neither needs a rendered screen, so plain values go in and the answer is compared.
 */
import { shownRep } from './shownRep'
import { stopWords } from './stopWords'

const manager = {
  seesReports: true,
  picked: undefined,
  asked: undefined,
  ownUid: undefined,
  actingUid: 'me',
  first: 'ali',
}

// The cases run down the order of precedence: the pick beats the link, the link beats his own day,
// and his own beats the first of the roster.
it.each([
  { whose: 'the one whom he picked', choice: { ...manager, picked: 'ali', asked: 'omar' }, shown: 'ali' },
  { whose: 'the one of the link', choice: { ...manager, asked: 'omar', ownUid: 'me' }, shown: 'omar' },
  { whose: 'his own, as he drives too', choice: { ...manager, ownUid: 'me' }, shown: 'me' },
  { whose: 'the first', choice: manager, shown: 'ali' },
  { whose: 'nobody’s where there is no rep', choice: { ...manager, first: undefined }, shown: undefined },
])('shows a manager the day of $whose', ({ choice, shown }) => {
  expect(shownRep(choice)).toBe(shown)
})

it('shows a rep his own day, whomever the link names', () => {
  const rep = { ...manager, seesReports: false, asked: 'omar' }
  expect(shownRep({ ...rep, ownUid: 'me' })).toBe('me')
  // With no uid of his own as a rep, the acting uid answers.
  expect(shownRep(rep)).toBe('me')
})

const NOTHING = { sales: 0, invoices: 0, orders: 0, collected: 0 }

// A return counts as a visit though it made no invoice: sales of -5 are enough.
it.each([
  {
    today: { sales: 5, invoices: 1, orders: 2, collected: 5 },
    says: 'تمت الزيارة: فاتورة واحدة، طلبيتين، تحصيل 5',
  },
  { today: { ...NOTHING, sales: -5 }, says: 'تمت الزيارة: إرجاع' },
  { today: NOTHING, says: 'لم تتم الزيارة' },
])('says of a stop: $says', ({ today, says }) => {
  expect(stopWords(today, String)).toBe(says)
})
