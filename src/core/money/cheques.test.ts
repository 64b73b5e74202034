/*
 * Checks the due list, the totals, the form's refusals and the status moves of cheques against one
 * fixed day. The list and the totals read the same six cheques, so a change to one of them can
 * shift both expectations. The refusals and moves build their own small inputs.
 */
import { aCheque } from '@/core/money/testing/fixtures'
import { chequeCanMoveTo, chequeProblem, chequeSummary, chequesDue } from './cheques'

const today = '2024-05-07'

/**
 * Each amount fills its own decimal places, so a total shows which cheques went into it: 54,301 is
 * 50,000 + 4,000 + 300 + 1. The rows stand out of urgency order so that the sort has work to do.
 */
const cheques = [
  aCheque({ id: 'in eight days', dueDate: '2024-05-15', amount: 1 }),
  aCheque({ id: 'in seven days', dueDate: '2024-05-14', amount: 20, kind: 'issued' }),
  aCheque({ id: 'today', dueDate: today, amount: 300 }),
  aCheque({ id: 'today, written earlier', dueDate: today, date: '2024-04-01', amount: 4_000 }),
  aCheque({ id: 'yesterday', dueDate: '2024-05-06', amount: 50_000 }),
  aCheque({ id: 'cleared', dueDate: '2024-05-01', amount: 600_000, status: 'cleared' }),
]

// Seven days ahead is still listed and eight is not. The two cheques due today are told apart by
// the day they were written.
it('lists the pending cheques that are overdue or due within a week, the most urgent first', () => {
  const due = chequesDue(cheques, today).map(({ id }) => id)
  expect(due).toEqual(['yesterday', 'today, written earlier', 'today', 'in seven days'])
})

it('sums up pending cheques, each as overdue or due this week but never both, and never ours with theirs', () => {
  // The cheque due in eight days counts as pending only, which is why 50,000 and 4,300 fall 1
  // short of 54,301.
  expect(chequeSummary(cheques, today)).toEqual({
    pending: { in: { amount: 54_301, count: 4 }, out: { amount: 20, count: 1 } },
    overdue: { in: { amount: 50_000, count: 1 }, out: { amount: 0, count: 0 } },
    dueThisWeek: { in: { amount: 4_300, count: 2 }, out: { amount: 20, count: 1 } },
  })
})

// The first row lacks both number and bank and expects the message about the number, so the order
// of the checks matters.
it.each([
  { fields: { number: ' ', bank: '' }, problem: 'اكتب رقم الصك.' },
  { fields: { bank: ' ' }, problem: 'اكتب اسم المصرف.' },
  { fields: { amount: Number.NaN }, problem: 'اكتب قيمة الصك.' },
  { fields: { partyName: '' }, problem: 'اكتب اسم صاحب الصك.' },
  { fields: { dueDate: '' }, problem: 'اختر تاريخ الاستحقاق.' },
  { fields: { date: today, dueDate: '2024-05-06' }, problem: 'تاريخ الاستحقاق قبل تاريخ الصك.' },
  { fields: { date: today, dueDate: today }, problem: null },
])('answers a cheque with $fields', ({ fields, problem }) => {
  expect(chequeProblem(aCheque(fields))).toBe(problem)
})

it('lets a cheque leave "pending" once, and never come back', () => {
  expect(chequeCanMoveTo({ status: 'pending' }, 'bounced')).toBe(true)
  expect(chequeCanMoveTo({ status: 'pending' }, 'pending')).toBe(false)
  expect(chequeCanMoveTo({ status: 'bounced' }, 'cleared')).toBe(false)
})
