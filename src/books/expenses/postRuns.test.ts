/*
 * These tests record the runs of a monthly rent as expenses, singly and in a batch, and delete
 * them again. Today is fixed at 20 April 2025, so January to April runs are due and May lies
 * ahead. A run is found by its schedule and period key, such as 202501, and the cases check that
 * this key never yields a second expense, whichever way the first one came about. The deletion
 * cases follow the run's override and the trail through deletion, recording again and undo.
 */
import type { ExpenseSchedule } from '@/core/expenses/expenseSchedule'
import { anExpenseSchedule } from '@/core/expenses/testing/fixtures'
import { aCheque, anExpense } from '@/core/money/testing/fixtures'
import { getData, storedRow } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { deleteOccurrence, undoDeleteOccurrence } from './deleteRun'
import { linkExpenseToOccurrence, postDue, postOccurrence, type RunPayment } from './postRuns'
import { findSchedule } from './storedSchedule'

// The rent runs on the 10th of each month from January on.
jest.spyOn(Date, 'now').mockReturnValue(new Date(2025, 3, 20, 12).getTime())

/**
 * Seeds the rent again with other fields, over the one that `beforeEach` opened with.
 */
const seedRent = (fields: Partial<ExpenseSchedule>) => seed({ expenseSchedules: [anExpenseSchedule(fields)] })

/**
 * The id is built from the schedule and the period, not drawn at random, so a run that is deleted
 * and recorded again gets the same one.
 */
const JANUARY = 'rx-rent-202501'

beforeEach(() =>
  openTestBusiness({
    expenseSchedules: [anExpenseSchedule()],
    cheques: [aCheque(), aCheque({ id: 'bounced', status: 'bounced' })],
  }),
)

describe('postOccurrence', () => {
  // The second call asks for an amount of 1, but a recorded run returns before its payment is
  // looked at, so the expense keeps 500_000.
  it('records a run once, and clears the cheque that pays it', async () => {
    await continueAs('cashier')
    const payment = { method: 'cheque', chequeId: 'cheque-1' }
    expect(await postOccurrence('rent', '2025-01-10', payment)).toEqual({ expenseId: JANUARY })
    expect(await postOccurrence('rent', '2025-01-10', { amount: 1 })).toEqual({
      expenseId: JANUARY,
      already: true,
    })
    expect(getData().expenses).toMatchObject([{ amount: 500_000, scheduleId: 'rent', runOn: '2025-01-10' }])
    expect(storedRow('cheques', 'cheque-1')).toMatchObject({ status: 'cleared', paymentId: JANUARY })
  })

  // The May run may be recorded early, but its date is pulled back to today, 20 April. The
  // supplier is dropped because no such row is stored, and the run goes through without him.
  it('dates nothing in the future, and names no deleted supplier', async () => {
    await seedRent({ paidToSupplierId: 'gone' })
    await postOccurrence('rent', '2025-05-10', { date: '2025-05-10' })
    expect(getData().expenses?.map((row) => [row.date, row.paidToSupplierId])).toEqual([
      ['2025-04-20', undefined],
    ])
  })

  // Each case reaches a different check in `postOccurrence`. They come before the batch is opened,
  // so neither an expense nor a cheque is half written.
  it.each<{ run: string; runOn?: string; payment?: RunPayment; says: string }>([
    { run: 'on another day', runOn: '2025-01-11', says: 'ليس من مواعيد' },
    { run: 'that is skipped', runOn: '2025-02-10', says: 'ألغِ التخطّي' },
    { run: 'from a deleted account', payment: { bankAccountId: 'gone' }, says: 'الحساب المصرفي المحدّد حُذف' },
    { run: 'of no amount', payment: { amount: 0 }, says: 'أكبر من صفر' },
    { run: 'by a closed cheque', payment: { chequeId: 'bounced' }, says: 'أُقفل من قبل' },
  ])('refuses a run $run, and writes nothing', async ({ runOn = '2025-01-10', payment, says }) => {
    await seedRent({ overrides: { 202502: { skip: true } } })
    await expect(postOccurrence('rent', runOn, payment)).rejects.toThrow(says)
    expect(getData().expenses).toEqual([])
  })
})

// Books are closed through January. By `runOn`, the January rent is moved to today and counted,
// while February keeps its own day. By `today`, both wanted today from the start, so nothing
// counts as moved.
it.each([
  { dated: 'runOn', dates: ['2025-04-20', '2025-02-10'], movedToToday: 1 },
  { dated: 'today', dates: ['2025-04-20', '2025-04-20'], movedToToday: 0 },
] as const)(
  'postDue dates runs by $dated, and goes on past a refused one',
  async ({ dated, dates, movedToToday }) => {
    const power = anExpenseSchedule({ id: 'power', varies: true })
    await seed({ expenseSchedules: [power], settings: { booksClosedThrough: '2025-01-31' } })
    const varying = { scheduleId: 'power', runOn: '2025-02-10' }
    // January is there twice on purpose: the second finds the run recorded and ends up in neither
    // `posted` nor `refused`, nor is it counted as moved.
    const rents = ['2025-01-10', '2025-01-10', '2025-02-10'].map((runOn) => ({ scheduleId: 'rent', runOn }))

    const result = await postDue([varying, ...rents], dated)
    // A varying amount can't be posted unattended. It comes first in the list, so the rents after
    // it show that the loop went on.
    expect(result.refused).toEqual([{ ...varying, reason: 'المبلغ المتغيّر يُكتب عند كل دفعة.' }])
    expect(result.posted.map((id) => storedRow('expenses', id)?.date)).toEqual(dates)
    expect(result.movedToToday).toBe(movedToToday)
  },
)

// Once `typed` stands for January, posting that run returns its id, and `other` can't take its
// place. February is free, but `deleted` names no stored expense, and that is refused before the
// schedule is read.
it('lets one expense that was typed by hand stand for a run', async () => {
  await seed({ expenses: [anExpense({ id: 'typed' }), anExpense({ id: 'other' })] })
  await linkExpenseToOccurrence('typed', 'rent', '2025-01-10')
  expect(await postOccurrence('rent', '2025-01-10')).toEqual({ expenseId: 'typed', already: true })
  await expect(linkExpenseToOccurrence('other', 'rent', '2025-01-10')).rejects.toThrow('بمصروف آخر')
  await expect(linkExpenseToOccurrence('deleted', 'rent', '2025-02-10')).rejects.toThrow('لم يعد موجودًا')
})

describe('deleteOccurrence', () => {
  const override = () => findSchedule('rent')?.overrides?.[202501]

  // Without `skip`, deleting a run of a schedule that isn't automatic sets no override, only a
  // trail. Recording by hand removes that trail.
  it('leaves the run to be recorded by hand again, which lifts its mark', async () => {
    await postOccurrence('rent', '2025-01-10')
    expect(await deleteOccurrence(JANUARY)).not.toHaveProperty('skippedKey')
    expect(getData().trail).toHaveLength(1)
    await postOccurrence('rent', '2025-01-10')
    expect(getData()).toMatchObject({ expenses: [{ id: JANUARY }], trail: [] })
  })

  // An automatic schedule gets the skip even with `skip: false`, or its runner could record the
  // deleted run again.
  it.each([
    { when: 'asked to', schedule: {}, skip: true },
    {
      when: 'it is automatic',
      schedule: { auto: true, overrides: { 202501: { amount: 9_000 } } },
      skip: false,
    },
  ])('skips the run when $when, and the undo puts back what was there', async ({ schedule, skip }) => {
    await seedRent(schedule)
    await postOccurrence('rent', '2025-01-10')
    // Undefined in the first case and an amount of 9_000 in the second. The undo has to bring back
    // that amount, not just remove the skip.
    const before = override()
    const deleted = await deleteOccurrence(JANUARY, { skip })
    expect(override()).toMatchObject({ skip: true, reason: 'deleted' })

    if (deleted) await undoDeleteOccurrence(deleted)
    expect(override()).toEqual(before)
    expect(getData()).toMatchObject({ expenses: [{ id: JANUARY }], trail: [] })
  })
})
