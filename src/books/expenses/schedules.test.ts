/*
 * Drives the operations on recurring expenses against a test business and checks what they leave
 * in the store. The clock is held on 20 April 2025, because starting, pausing and ending a
 * schedule all ask it for today. Each case begins from one fresh monthly schedule, seeds what else
 * it needs, calls an operation, and then reads back the stored rows or the runs that are still
 * due.
 */
import type { ExpenseSchedule, ExpenseScheduleInput } from '@/core/expenses/expenseSchedule'
import { dueExpenses } from '@/core/expenses/occurrences'
import { anExpenseSchedule } from '@/core/expenses/testing/fixtures'
import { anExpense } from '@/core/money/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { changeScheduleAmount, clearRunOverride, setRunOverride } from './runAmounts'
import {
  deleteExpenseSchedule,
  endAndRestartSchedule,
  pauseExpenseSchedule,
  restoreExpenseSchedule,
  resumeExpenseSchedule,
  saveExpenseSchedule,
  saveRecurringExpense,
} from './schedules'
import { findSchedule, requireSchedule, scheduleContext } from './storedSchedule'

// The rent runs on the 10th of each month from January on, so four of its runs are past.
jest.spyOn(Date, 'now').mockReturnValue(new Date(2025, 3, 20, 12).getTime())

const seedRent = (fields: Partial<ExpenseSchedule>) => seed({ expenseSchedules: [anExpenseSchedule(fields)] })

/**
 * An expense with such an id stands for a recorded run; the key is year and month, so 202501 is
 * January.
 */
const seedPaid = (key: string) => seed({ expenses: [anExpense({ id: `rx-rent-${key}` })] })

const rent = () => requireSchedule('rent')

const dueKeys = () => dueExpenses([rent()], scheduleContext()).map(({ key }) => key)

beforeEach(() => openTestBusiness({ expenseSchedules: [anExpenseSchedule()] }))

describe('saveRecurringExpense', () => {
  const yearly = anExpenseSchedule({ id: 'licence', every: 'year', startsOn: '2025-04-20' })
  const paid = anExpense({ id: 'typed', date: '2025-04-20', amount: yearly.amount })

  // The expense id is made from the schedule id and the year of the first run, so the second press
  // writes over the same two rows. The other schedule is the rent.
  it('records its first run, once, however often it is pressed', async () => {
    await saveRecurringExpense(yearly, paid)
    await saveRecurringExpense(yearly, paid)
    expect(getData().expenseSchedules).toHaveLength(2)
    expect(getData().expenses).toMatchObject([
      { id: 'rx-licence-2025', scheduleId: 'licence', runOn: '2025-04-20', amount: yearly.amount },
    ])
  })

  // The books are closed through the very day of the first run, so plannedExpense refuses it
  // before the batch that would also have held the schedule.
  it('leaves nothing behind where its first run is refused', async () => {
    await seed({ settings: { booksClosedThrough: '2025-04-20' } })
    await expect(saveRecurringExpense(yearly, paid)).rejects.toThrow('الدفاتر مقفلة')
    expect(findSchedule('licence')).toBeUndefined()
  })
})

describe('saveExpenseSchedule', () => {
  it('starts a new automatic one today', async () => {
    await continueAs('accountant')
    const id = await saveExpenseSchedule({ ...anExpenseSchedule({ auto: true }), id: undefined })
    expect(findSchedule(id)).toMatchObject({ auto: true, autoSince: '2025-04-20' })
  })

  // Only fields that the input holds and EDITABLE lists are merged. An undefined count therefore
  // removes it, while pausedFrom, named but not listed, stays.
  it('changes only the fields that an edit names, and never the pause or the overrides', async () => {
    const kept = { categoryId: 'x-rent', pausedFrom: '2025-03-01', overrides: { 202501: { skip: true } } }
    await seedRent({ ...kept, count: 12 })
    await saveExpenseSchedule(anExpenseSchedule({ name: ' كراء ', count: undefined, pausedFrom: undefined }))
    expect(rent()).toMatchObject({ ...kept, name: 'كراء', updatedAt: expect.any(String) })
    expect(rent()).not.toHaveProperty('count')
  })

  // Switching on dates it from today only where it was off. Saving it as on again keeps 1
  // February, or each edit would move the automatic start.
  it.each([
    { switched: 'on', was: {}, auto: true, since: '2025-04-20' },
    { switched: 'on again', was: { auto: true, autoSince: '2025-02-01' }, auto: true, since: '2025-02-01' },
    { switched: 'off', was: { auto: true, autoSince: '2025-02-01' }, auto: false, since: undefined },
  ])('switched $switched, it is automatic since $since', async ({ was, auto, since }) => {
    await seedRent(was)
    await saveExpenseSchedule(anExpenseSchedule({ auto }))
    expect([rent().auto, rent().autoSince]).toEqual([auto || undefined, since])
  })

  it.each<{ edit: string; fields: Partial<ExpenseScheduleInput>; says: string }>([
    { edit: 'of a deleted one', fields: { id: 'gone' }, says: 'حُذف' },
    { edit: 'of the rhythm after a payment', fields: { every: 'week' }, says: 'لا يمكن تغيير التكرار' },
    { edit: 'to cash that leaves it automatic', fields: { method: 'cash' }, says: 'لا يكون نقدًا' },
  ])('refuses an edit $edit', async ({ fields, says }) => {
    // The automatic flag is what rules out cash, and the recorded January run is what fixes the
    // rhythm.
    await seedRent({ auto: true })
    await seedPaid('202501')
    await expect(saveExpenseSchedule(anExpenseSchedule(fields))).rejects.toThrow(says)
  })
})

describe('a pause', () => {
  it('begins today', async () => {
    await pauseExpenseSchedule('rent')
    expect(rent().pausedFrom).toBe('2025-04-20')
  })

  it('ends with its runs overdue, and the overrides as they were', async () => {
    await seedRent({ pausedFrom: '2025-02-01', overrides: { 202501: { skip: true } } })
    // Without skips the merge names no overrides at all, so the January skip survives and February
    // to April fall due.
    expect(await resumeExpenseSchedule('rent', false)).toBe(0)
    expect(dueKeys()).toEqual(['202502', '202503', '202504'])
  })

  it('ends with its unrecorded runs skipped on request', async () => {
    await seedRent({ pausedFrom: '2025-02-01', overrides: { 202501: { amount: 1 }, 202502: { amount: 2 } } })
    await seedPaid('202503')
    // The pause covers February, March and April. March is recorded and gets no skip, which leaves
    // two; January lies before the pause and stays due.
    expect(await resumeExpenseSchedule('rent', true)).toBe(2)
    expect(dueKeys()).toEqual(['202501'])
    expect(rent().overrides).toMatchObject({ 202501: { amount: 1 }, 202502: { reason: 'paused' } })
    // A merge would keep the old amount beside the skip if skipsOfPause did not delete that field
    // by name.
    expect(rent().overrides?.[202502]).not.toHaveProperty('amount')
  })
})

describe('endAndRestartSchedule', () => {
  const weeklyFrom = (startsOn: string) => anExpenseSchedule({ every: 'week', startsOn })

  // The end is the last run that is recorded or due, here 10 April. With nothing owed it is
  // yesterday, 19 April, or the start day if that is later. One whose two runs are over ends on
  // the second, 10 February, as ending it yesterday would make March and April overdue.
  it.each<{ old: string; fields: Partial<ExpenseSchedule>; endedOn: string }>([
    { old: 'has runs due', fields: { count: 12 }, endedOn: '2025-04-10' },
    { old: 'owes nothing', fields: { handledThrough: '2025-04-10' }, endedOn: '2025-04-19' },
    { old: 'has not begun', fields: { startsOn: '2025-04-25' }, endedOn: '2025-04-25' },
    { old: 'ran out long ago', fields: { count: 2, handledThrough: '2025-02-10' }, endedOn: '2025-02-10' },
  ])('ends one that $old on $endedOn', async ({ fields, endedOn }) => {
    await seedRent(fields)
    const dueBefore = dueKeys()
    const next = await endAndRestartSchedule('rent', weeklyFrom('2025-05-01'))
    expect([next.endedOn, rent().endsOn, rent().count]).toEqual([endedOn, endedOn, undefined])
    expect(dueKeys()).toEqual(dueBefore)
    expect([rent().every, findSchedule(next.id)?.every]).toEqual(['month', 'week'])
  })

  it('leaves the old one running when the new one is refused', async () => {
    // The April run is due, so the old one would end on 10 April and its successor must start
    // later. The nameless one passes that test and fails in newSchedule, still ahead of the batch.
    await expect(endAndRestartSchedule('rent', weeklyFrom('2025-04-10'))).rejects.toThrow('بعد 10/04/2025.')
    await expect(endAndRestartSchedule('rent', { ...weeklyFrom('2025-05-01'), name: '' })).rejects.toThrow(
      'اسم',
    )
    expect(getData().expenseSchedules).toEqual([anExpenseSchedule()])
  })
})

describe('amounts and skips of runs', () => {
  const amounts = () => dueExpenses([rent()], scheduleContext()).map(({ amount }) => amount)

  it('replaces a change of amount whole', async () => {
    await changeScheduleAmount('rent', '2025-03-10', 600_000, [{ name: 'محل', amount: 600_000 }])
    await changeScheduleAmount('rent', '2025-03-10', 700_000)
    // A change holds from its day on: January and February keep 500,000, March and April take the
    // new amount.
    expect(amounts()).toEqual([500_000, 500_000, 700_000, 700_000])
    expect(rent().changes?.['2025-03-10']).not.toHaveProperty('lines')
  })

  it('lets a skip and an amount erase each other, and clears either', async () => {
    await setRunOverride('rent', '202501', { amount: 1_000 })
    await setRunOverride('rent', '202501', { skip: true, reason: 'مغلق' })
    expect(rent().overrides?.[202501]).not.toHaveProperty('amount')
    await setRunOverride('rent', '202502', { skip: true })
    await setRunOverride('rent', '202502', { amount: 2_000 })
    expect(amounts()).toEqual([2_000, 500_000, 500_000])
    await clearRunOverride('rent', '202501')
    // Clearing removes the whole override, so January returns at the schedule's 500,000, not at
    // the 1,000 set first.
    expect(amounts()).toEqual([500_000, 2_000, 500_000, 500_000])
  })

  it.each([
    { what: 'a day that is none', act: () => changeScheduleAmount('rent', '10/03/2025', 1), says: 'التاريخ' },
    {
      what: 'a change to nothing',
      act: () => changeScheduleAmount('rent', '2025-03-10', 0),
      says: 'أكبر من صفر',
    },
    {
      what: 'an override without an amount',
      act: () => setRunOverride('rent', '202502', {}),
      says: 'أكبر من صفر',
    },
    {
      what: 'to skip a recorded run',
      act: () => setRunOverride('rent', '202501', { skip: true }),
      says: 'مسجّل',
    },
  ])('refuses $what', async ({ act, says }) => {
    await seedPaid('202501')
    await expect(act()).rejects.toThrow(says)
  })
})

it('deletes a schedule without its expenses, and brings it back', async () => {
  await seedPaid('202501')
  const deleted = await deleteExpenseSchedule('rent')
  expect(getData()).toMatchObject({ expenseSchedules: [], expenses: [{ id: 'rx-rent-202501' }] })
  if (deleted) await restoreExpenseSchedule(deleted)
  // Arrays must match in length here, so the empty trail shows that the undo also removes the
  // entry of the deletion.
  expect(getData()).toMatchObject({ expenseSchedules: [anExpenseSchedule()], trail: [] })
})
