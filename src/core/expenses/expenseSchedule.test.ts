/*
 * Follows a recurring expense from pricing to saving: what a run costs and which breakdown goes
 * with it, the history of its amounts, the refusal for a faulty form, and the record to store. The
 * pricing cases share one schedule whose changes and overrides compete. The refusal cases lay
 * faulty fields over a valid schedule and match a fragment of the Arabic message, so rewording a
 * message can break them.
 */
import { anExpenseSchedule } from '@/core/expenses/testing/fixtures'
import { periodKey } from '@/core/sales/runDays'
import { amountHistory, amountOn, linesOn, scheduleProblem, scheduleRecord } from './expenseSchedule'

describe('the cost of a run', () => {
  const lines = [{ name: 'المحل', amount: 500 }]
  const newLines = [{ name: 'المحل والمخزن', amount: 700 }]
  // The changes stand out of day order, so the history comes out right only if it is sorted.
  const schedule = anExpenseSchedule({
    amount: 500,
    lines,
    changes: {
      '2025-06-01': { amount: 500, setAt: '' },
      '2025-04-10': { amount: 600, setAt: '', setByName: 'علي' },
      '2025-05-01': { amount: 700, lines: newLines, setAt: '' },
    },
    overrides: { 202502: { amount: 450 }, 202503: { amount: 0 } },
  })

  // A run's own amount beats the change in force, which beats the base amount. An override of 0
  // does not count, so March costs 500. April's 600 no longer matches the base lines' total of
  // 500, so no breakdown is shown; June is back at 500 and shows them again.
  it.each([
    { run: 'with its own amount', runOn: '2025-02-10', amount: 450, shown: undefined },
    { run: 'whose own amount is 0', runOn: '2025-03-10', amount: 500, shown: lines },
    { run: 'on the day of a change', runOn: '2025-04-10', amount: 600, shown: undefined },
    { run: 'after a change with lines', runOn: '2025-05-10', amount: 700, shown: newLines },
    { run: 'back at what the first lines add up to', runOn: '2025-06-10', amount: 500, shown: lines },
  ])('prices a run $run', ({ runOn, amount, shown }) => {
    const key = periodKey('month', runOn)
    expect([amountOn(schedule, key, runOn), linesOn(schedule, key, runOn)]).toEqual([amount, shown])
  })

  it('tells its history in order of days', () => {
    expect(amountHistory(schedule).slice(0, 2)).toStrictEqual([
      { from: '2025-01-10', amount: 500 },
      { from: '2025-04-10', amount: 600, byName: 'علي' },
    ])
  })
})

describe('scheduleProblem', () => {
  const old = anExpenseSchedule()

  // Checks run in the order cost, pattern, payment, change, and the first refusal wins, so each
  // row must pass those before its own. An interval of 9 is over the limit of 8 weeks but within
  // 12 months, which lets the last row reach the change check.
  it.each([
    { fields: { name: ' ' }, check: {}, says: 'اسم المصروف' },
    { fields: { stockPurchase: true }, check: {}, says: 'شراء البضاعة' },
    { fields: { amount: 0 }, check: {}, says: 'أكبر من صفر' },
    { fields: { lines: [{ name: 'المحل', amount: 1 }] }, check: {}, says: 'مجموع البنود' },
    { fields: { every: 'week', interval: 9 }, check: {}, says: 'خارج الحدود' },
    { fields: { day: 32 }, check: {}, says: 'اليوم بين' },
    { fields: { endsOn: '2025-02-30' }, check: {}, says: 'التاريخ غير صحيح' },
    { fields: { endsOn: '2025-01-09' }, check: {}, says: 'قبل أول موعد' },
    { fields: { endsOn: '2025-01-10', count: 1 }, check: {}, says: 'لا الاثنين' },
    { fields: { count: 0 }, check: {}, says: 'واحد على الأقل' },
    { fields: {}, check: { bankCount: 2 }, says: 'الحساب المصرفي' },
    { fields: { auto: true, method: undefined }, check: {}, says: 'لا يكون نقدًا' },
    { fields: { auto: true, method: 'cheque' }, check: {}, says: 'الصك' },
    { fields: { auto: true, varies: true }, check: {}, says: 'المبلغ المتغيّر' },
    {
      fields: { startsOn: '2025-01-11' },
      check: { old, hasPosted: true, hasDue: true },
      says: 'بعد تسجيل دفعات',
    },
    { fields: { interval: 9 }, check: { old, hasDue: true }, says: 'سجّل المستحق' },
  ] as const)('refuses with $says', ({ fields, check, says }) => {
    expect(scheduleProblem({ ...old, ...fields }, check)).toContain(says)
  })

  it('lets the day of the month change after runs were recorded', () => {
    expect(
      scheduleProblem({ ...old, day: 20, interval: 1, auto: true }, { old, hasPosted: true, bankCount: 1 }),
    ).toBeNull()
  })
})

it('keeps the stored history and marks unless the input names them', () => {
  const kept = anExpenseSchedule({
    overrides: { 202501: { skip: true } },
    createdAt: 'first',
    createdBy: 'owner',
  })
  const stored = { ...kept, pausedFrom: '2025-03-01', categoryId: 'x-rent' }
  // An undefined pausedFrom still overwrites the stored one when spread, so the pause ends, while
  // the overrides are not named and survive. The stored categoryId goes too, since it is read from
  // the input alone.
  const input = {
    ...anExpenseSchedule({ name: ' إيجار ', pausedFrom: undefined, auto: false, lines: [] }),
    stockPurchase: true,
  }
  expect(scheduleRecord('rent', input, stored)).toStrictEqual(kept)
})
