/*
 * Covers how the layers of choices become one policy, which day brings which reminder, and how the
 * choices are worded. The first cases merge raw stored layers, the next merges the records of a
 * customer and his project. The rest feed finished policies to reminderToday and reminderSummary,
 * or stored values to the lists of choices.
 */
import {
  beforeChoices,
  overdueEveryChoices,
  overdueMaxChoices,
  type PolicyLayer,
  reminderPolicy,
  reminderSummary,
  reminderToday,
  waAutoFor,
} from './reminderPolicy'

/**
 * Written out here and not imported, so that a change of the defaults is noticed.
 */
const DEFAULTS = { before: 3, onDue: true, overdueEvery: 7, overdueMax: 4 }

// Numbers are rounded down and held within their range: 2.9 gives 2, 45 gives 30 and -2 gives 0.
// Null lets the lower layer's 5 through, but 'x' hides it and gives the default 3.
it.each<{ why: string; layers: PolicyLayer[]; policy: object }>([
  { why: 'nothing is chosen', layers: [undefined, null], policy: {} },
  {
    why: 'a number is out of range',
    layers: [{ before: 45, overdueEvery: -2 }],
    policy: { before: 30, overdueEvery: 0 },
  },
  {
    why: 'a number is text or a fraction',
    layers: [{ before: '7', overdueMax: 2.9 }],
    policy: { before: 7, overdueMax: 2 },
  },
  { why: 'a higher layer holds no number', layers: [{ before: 5 }, { before: 'x' }], policy: { before: 3 } },
  { why: 'a higher layer holds nothing', layers: [{ before: 5 }, { before: null }], policy: { before: 5 } },
  { why: 'a switch is no switch', layers: [{ onDue: 'false' }], policy: { onDue: true } },
  { why: 'it is switched off', layers: [{ onDue: false }], policy: { onDue: false } },
])('reads the timing when $why', ({ layers, policy }) => {
  expect(reminderPolicy(...layers)).toEqual({ ...DEFAULTS, ...policy })
})

// `before` comes from the customer, over the business's 5, and `onDue` from the project. One `off`
// in either record is enough.
it('lets a customer depart from the business, and his project from him', () => {
  const customer = { waAuto: { reminders: { before: 1 } }, whatsappOptOut: true }
  const project = { waAuto: { off: true, reminders: { onDue: false } } }
  const reminders = { ...DEFAULTS, before: 1, onDue: false }
  expect(waAutoFor({ before: 5 }, customer, project)).toEqual({ off: true, optedOut: true, reminders })
  expect(waAutoFor({ before: 5 })).toEqual({
    off: false,
    optedOut: false,
    reminders: { ...DEFAULTS, before: 5 },
  })
})

it('reminds once before the day, on it, and then at most so many times', () => {
  // The time of day is cut off before counting. 03-07 is three days ahead, 03-17 is 7 days late
  // and 04-07 is 28, the fourth and last turn. 04-14 would be the fifth.
  const due = '2024-03-10T21:00'
  const days = ['02-29', '03-07', '03-08', '03-10', '03-11', '03-17', '04-07', '04-14']
  expect(days.map((day) => reminderToday(DEFAULTS, due, `2024-${day}`))).toEqual([
    undefined,
    'before',
    undefined,
    'today',
    undefined,
    'overdue',
    'overdue',
    undefined,
  ])
  expect(reminderToday({ ...DEFAULTS, overdueMax: 0 }, due, '2024-03-17')).toBeUndefined()
  expect(reminderToday({ ...DEFAULTS, before: 0 }, due, '2024-03-10')).toBe('today')
  // A due day that cannot be read brings no reminder, just like a missing one.
  expect(reminderToday(DEFAULTS, 'soon', '2024-03-10')).toBeUndefined()
  expect(reminderToday(DEFAULTS, undefined, '2024-03-10')).toBeUndefined()
})

it('offers a stored value that is not among the usual ones', () => {
  // The stored 4 is sorted in between 3 and 5, not put at the end.
  expect(beforeChoices(4).map(({ value }) => value)).toEqual([0, 1, 2, 3, 4, 5, 7, 14])
  expect(beforeChoices(4)[4]?.label).toBe('قبل الموعد بـ4 أيام')
  expect(overdueMaxChoices(0)[0]).toEqual({ value: 0, label: 'حتى 0 مرات' })
  expect(overdueEveryChoices().map(({ label }) => label)).toEqual([
    'لا تذكير بعد الموعد',
    'كل يوم',
    'كل 3 أيام',
    'كل أسبوع',
    'كل أسبوعين',
    'كل 30 يومًا',
  ])
})

// Repeats after the day are named only if both the interval and the maximum are above zero.
it.each([
  { policy: DEFAULTS, text: 'قبل الموعد بـ3 أيام، ويوم الموعد، ثم كل أسبوع بعده حتى 4 مرات' },
  { policy: { before: 0, onDue: false, overdueEvery: 7, overdueMax: 0 }, text: 'لا تذكيرات' },
  {
    policy: { before: 1, onDue: true, overdueEvery: 0, overdueMax: 4 },
    text: 'قبل الموعد بيوم، ويوم الموعد',
  },
  {
    policy: { before: 0, onDue: false, overdueEvery: 14, overdueMax: 12 },
    text: 'كل أسبوعين بعده حتى 12 مرة',
  },
])('sums up: $text', ({ policy, text }) => expect(reminderSummary(policy)).toBe(text))
