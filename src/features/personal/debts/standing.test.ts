/*
 * Checks how people are grouped by what they owe, how sums are worded per currency, and which loan
 * a person's summary speaks of. Small builders make the people and loans, with a fixed day
 * standing for today.
 */
import type { PersonDebts } from '@/core/personal/debts'
import type { PersonalLoan } from '@/core/personal/loans'
import { aPersonalTxn } from '@/core/personal/testing/fixtures'
import { peopleByStanding, personInWords, sumsInWords } from './standing'

const TODAY = '2026-03-20'

/**
 * Left without accountId, the person's single transaction touches no account, which is what leads
 * to the "before the start" wording.
 */
const person = (name: string, owes: Record<string, number>, accountId?: string): PersonDebts => ({
  key: name,
  name,
  owes: new Map(Object.entries(owes)),
  txns: [aPersonalTxn({ kind: 'lend', person: name, accountId })],
  last: TODAY,
})

/**
 * Only the fields the wording reads are filled, hence the cast. Days written year first compare
 * correctly as text, so '2026-03-18' is before TODAY and overdue.
 */
const loan = (id: string, dueOn?: string): PersonalLoan =>
  ({ id, left: 1, dueOn, overdue: dueOn !== undefined && dueOn < TODAY }) as PersonalLoan

it('puts who owes in one currency and is owed in another among both', () => {
  const people = [
    person('أحمد', { LYD: 200_000, USD: -50_000 }),
    person('علي', { LYD: 5_000 }),
    person('سالم', {}),
  ]
  const { owing, owed, settled } = peopleByStanding(people)
  expect([owing, owed, settled].map((group) => group.map(({ name }) => name))).toEqual([
    ['أحمد', 'علي'],
    ['أحمد'],
    ['سالم'],
  ])
  // 200,000 and 5,000 make 205,000, which reads as 205. The dollar debt has the other sign and is
  // skipped.
  expect(sumsInWords(people, 1)).toBe('205 د.ل')
  expect(sumsInWords(people, -1)).toBe('50 $')
})

// With several late loans the first in the list wins, not the oldest: b of 18 March is named two
// days late although c is from 10 March. Without a late one the earliest date wins, whatever the
// order.
it.each([
  { says: 'آخر حركة 20/03/2026', account: 'cash', open: [loan('a')] },
  { says: 'من قبل البداية', open: [loan('a')] },
  { says: 'من قبل البداية · تستحق غدًا', open: [loan('a', '2026-03-21')] },
  { says: '2 سلف مفتوحة · تستحق غدًا', open: [loan('a', '2026-04-01'), loan('b', '2026-03-21')] },
  {
    says: '3 سلف مفتوحة · متأخرة يومين',
    open: [loan('a'), loan('b', '2026-03-18'), loan('c', '2026-03-10')],
  },
])('says "$says" of a person', ({ says, account, open }) => {
  expect(personInWords(person('أحمد', { LYD: 1 }, account), open, TODAY)).toBe(says)
})
