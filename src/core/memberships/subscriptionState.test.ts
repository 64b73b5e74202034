/*
 * Checks what is derived for a member on a given day from his stored terms, invoices, check-ins
 * and recurring invoices. Each case passes the day in and hands over just the books it needs, so
 * no clock is involved. The state and the paid-up end come first, then the choice among several
 * terms, then pausing, resuming and reminders, which build on both.
 */
import { aRecurringInvoice } from '@/core/expenses/testing/fixtures'
import { anInvoice } from '@/core/sales/testing/fixtures'
import { aCheckIn, aSubscription } from '@/core/trade/testing/fixtures'
import {
  currentSub,
  effectiveEnd,
  freezeProblem,
  renewalReminderToday,
  renewalStart,
  resumePatch,
  subLine,
  subView,
} from './subscriptionState'

/**
 * Two of these count against the fixture subscription; the third names no subscription and must
 * not use up a visit.
 */
const checkIns = [aCheckIn(), aCheckIn(), aCheckIn({ subId: undefined, outside: true })]
const recurring = [aRecurringInvoice({ id: 'renewal' })]
const twoVisits = { kind: 'visits', visits: 2 } as const
const may = aSubscription()
const june = aSubscription({ id: 'june', startOn: '2024-06-01', endOn: '2024-06-30' })
const july = aSubscription({ id: 'july', startOn: '2024-07-01', endOn: '2024-07-31' })

// The order of the checks decides: a term that has not begun is upcoming even with a pause set, a
// pause hides expiry (hence frozen in August), and expiry comes before used-up visits. A pause set
// for the 21st leaves the 20th active.
it.each([
  { day: '2024-04-30', fields: { frozenFrom: '2024-04-01' }, state: 'upcoming', line: 'يبدأ في 01/05/2024' },
  { day: '2024-05-20', fields: { frozenFrom: '2024-05-21' }, state: 'active', line: 'ينتهي بعد 11 يومًا' },
  {
    day: '2024-08-01',
    fields: { frozenFrom: '2024-05-21' },
    state: 'frozen',
    line: 'موقوف مؤقتًا منذ 21/05/2024',
  },
  {
    day: '2024-05-31',
    fields: { ...twoVisits, visits: 3 },
    state: 'active',
    line: 'ينتهي اليوم · الزيارات المتبقية 1',
  },
  { day: '2024-05-20', fields: twoVisits, state: 'used', line: 'انتهت الزيارات' },
  { day: '2024-06-01', fields: twoVisits, state: 'expired', line: 'انتهى في 31/05/2024' },
])('is $state on $day with $fields', ({ day, fields, state, line }) => {
  const view = subView(aSubscription(fields), day, { checkIns })
  expect([view.state, subLine(view)]).toEqual([state, line])
})

it('says of a term whose sale came back whole that it did', () => {
  const term = aSubscription({ invoiceId: 'sale' })
  // A return of 2,000 out of 5,000 leaves the sale standing; it counts as undone once the whole
  // total came back.
  const lineAfter = (back: number) => {
    const sale = anInvoice({ id: 'sale', total: 5_000 })
    const returned = anInvoice({ id: 'back', type: 'return', returnOfId: 'sale', total: back })
    return subLine(subView(term, '2024-05-20', { invoices: [sale, returned] }))
  }
  expect([lineAfter(2_000), lineAfter(5_000)]).toEqual(['ينتهي بعد 11 يومًا', 'ينتهي بعد 11 يومًا · أُلغي بيعه'])
})

describe('effectiveEnd', () => {
  // The later of two dates wins: the stored end plus one term per renewal, or the term bought by
  // the last sale. Billed on 28 May, the first gives 30 June and the second 27 June. After the
  // gap, two renewals reach 31 July by count, but the October sale reaches 31 October.
  it.each([
    { billed: 'only before its start', days: ['2024-04-30'], end: '2024-05-31' },
    { billed: 'twice in a row', days: ['2024-06-01', '2024-07-01'], end: '2024-07-31' },
    { billed: 'a few days early', days: ['2024-05-28'], end: '2024-06-30' },
    { billed: 'again after a gap', days: ['2024-10-01', '2024-06-01'], end: '2024-10-31' },
  ])('follows a subscription billed $billed', ({ days, end }) => {
    const invoices = days.map((date) => anInvoice({ date, recurringId: 'renewal' }))
    expect(effectiveEnd(aSubscription({ recurringId: 'renewal' }), { invoices })).toBe(end)
  })
})

it('gives the days of a pause back also after months in which nothing was billed', () => {
  const freezes = [{ from: '2024-10-10', to: '2024-10-14' }]
  // The count reaches just 5 July, so the October sale decides: its term ends on 31 October, and
  // the five paused days, both ends included, move that to 5 November.
  const invoices = [anInvoice({ date: '2024-10-01', recurringId: 'renewal' })]
  const paused = aSubscription({ recurringId: 'renewal', endOn: '2024-06-05', freezes })
  expect(effectiveEnd(paused, { invoices })).toBe('2024-11-05')
})

// An active term stands first, then a frozen one, the nearest upcoming, a used one, and last the
// expired one that ended latest. The next start follows the latest end but is never before the day
// asked about; a term with no visits left is skipped, so its member can start again at once.
it.each([
  {
    member: 'who has bought ahead',
    subs: [july, may],
    day: '2024-05-10',
    stands: 'sub-1',
    next: '2024-08-01',
  },
  {
    member: 'with two terms ahead',
    subs: [june, july],
    day: '2024-05-10',
    stands: 'june',
    next: '2024-08-01',
  },
  { member: 'between two terms', subs: [may, july], day: '2024-06-10', stands: 'july', next: '2024-08-01' },
  {
    member: 'whose terms are over',
    subs: [june, { ...may, endOn: '2024-07-10' }],
    day: '2024-07-15',
    stands: 'sub-1',
    next: '2024-07-15',
  },
  {
    member: 'whose visits are used',
    subs: [aSubscription(twoVisits)],
    day: '2024-05-10',
    stands: 'sub-1',
    next: '2024-05-10',
  },
  { member: 'who never subscribed', subs: [], day: '2024-05-10', stands: undefined, next: '2024-05-10' },
])('knows the term and the next start of a member $member', ({ subs, day, stands, next }) => {
  const books = { memberSubs: subs, checkIns }
  expect([currentSub('customer-1', day, books)?.sub.id, renewalStart('customer-1', day, books)]).toEqual([
    stands,
    next,
  ])
})

describe('a pause', () => {
  it.each([
    { fields: { frozenFrom: '2024-05-25' }, from: '2024-05-20', says: 'من قبل' },
    { fields: twoVisits, from: '2024-05-20', says: 'انتهى هذا الاشتراك' },
    { fields: { recurringId: 'renewal' }, from: '2024-05-20', says: 'أوقف الفوترة التلقائية' },
    { fields: {}, from: '2024-04-30', says: 'قبل بداية الاشتراك' },
    { fields: {}, from: '2024-06-01', says: 'بعد انتهاء الاشتراك' },
  ])('is refused with $says', ({ fields, from, says }) => {
    // Whether the term is over is judged on 10 May, the day of asking, while the start of the
    // pause is held against the first and last day of the term.
    expect(freezeProblem(aSubscription(fields), from, '2024-05-10', { checkIns, recurring })).toContain(says)
  })

  it('may begin on the last day', () => {
    expect(freezeProblem(may, '2024-05-31', '2024-05-10', {})).toBeNull()
  })

  // Resuming on the 20th gives back the ten days from the 10th to the 19th, so 31 May becomes 10
  // June. Resuming on the day the pause began loses no day, so no pause is recorded.
  it.each([
    {
      day: '2024-05-20',
      result: { endOn: '2024-06-10', freezes: [{ from: '2024-05-10', to: '2024-05-19' }] },
    },
    { day: '2024-05-10', result: { endOn: '2024-05-31', freezes: [] } },
    { day: '2024-05-09', result: 'لا يمكن أن يكون الاستئناف قبل بداية الإيقاف.' },
  ])('is resumed on $day', ({ day, result }) => {
    expect(resumePatch({ ...may, frozenFrom: '2024-05-10' }, day)).toEqual(result)
  })
})

it('reminds three days before the end and on it, unless a renewal is taken care of', () => {
  // Days left must equal 3 or 0: the 29th, with 2 left, stays silent.
  const reminders = ['2024-05-28', '2024-05-29', '2024-05-31'].map((day) =>
    renewalReminderToday(may, day, {}),
  )
  expect(reminders).toEqual(['before', null, 'today'])
  expect(renewalReminderToday(may, '2024-05-31', { memberSubs: [may, june] })).toBeNull()
  expect(renewalReminderToday({ ...may, recurringId: 'renewal' }, '2024-05-31', { recurring })).toBeNull()
})
