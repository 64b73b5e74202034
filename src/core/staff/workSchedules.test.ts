/*
 * Checks how a typed week becomes the stored one, which weeks are refused and with what message,
 * and how an employee's file leads to a schedule. Cleaning silently drops times it cannot read,
 * while the check reports them, so both are given faulty times.
 */
import { anHrFile, aWorkSchedule } from '@/core/staff/testing/fixtures'
import { cleanSchedule, scheduleOf, scheduleProblem, scheduleUsers } from './workSchedules'

const periods = (...spans: [string, string][]) => ({ periods: spans.map(([start, end]) => ({ start, end })) })

it('stores padded times, working days alone, and rules within their bounds', () => {
  // Friday goes because it is marked as rest, though its period is readable. Sunday's empty times
  // are padded to 00000 and Saturday's 800 to 0800; neither has a colon, so those periods are
  // dropped.
  const cleaned = cleanSchedule({
    name: ' صباحي ',
    week: {
      6: periods(['8:00', ' 9:30 '], ['800', '1600']),
      0: periods(['', '']),
      5: { rest: true, ...periods(['08:00', '12:00']) },
    },
    graceLateMin: 250,
    graceEarlyMin: -5,
    overtimeAfterMin: 2.5,
    duplicateWindowMin: Number.NaN,
    overtime: 'off',
  })
  // The strict comparison tells an undefined key from a missing one: NaN must leave no
  // `duplicateWindowMin` behind.
  expect(cleaned).toStrictEqual({
    name: 'صباحي',
    week: { 6: periods(['08:00', '09:30']) },
    graceLateMin: 240,
    graceEarlyMin: 0,
    overtimeAfterMin: 3,
    overtime: 'off',
  })
})

describe('scheduleProblem', () => {
  // Lengths wrap at midnight: 22:00 to 06:00 is (360 - 1320 + 1440) % 1440 = 480 minutes. Two
  // periods of 720 make 1440, still allowed; 720 + 780 = 1500 is not.
  it.each([
    { day: 'a night shift', saturday: periods(['22:00', '06:00']), problem: null },
    { day: 'exactly 24 hours', saturday: periods(['08:00', '20:00'], ['20:00', '08:00']), problem: null },
    {
      day: '25 hours',
      saturday: periods(['08:00', '20:00'], ['20:00', '09:00']),
      problem: 'السبت: الفترتان أطول من يوم كامل.',
    },
    {
      day: 'no length',
      saturday: periods(['8:00', '08:00']),
      problem: 'السبت: بداية الفترة ونهايتها في الوقت نفسه.',
    },
    {
      day: 'half a time',
      saturday: periods(['8:0', '16:00']),
      problem: 'السبت: اكتب الوقت بالساعة والدقيقة، مثل 08:00.',
    },
    { day: 'rest', saturday: { rest: true, ...periods(['', '']) }, problem: 'اختر يوم عمل واحدًا على الأقل.' },
  ])('judges a week whose one day is $day', ({ saturday, problem }) => {
    expect(scheduleProblem({ name: 'ليلي', week: { 6: saturday } }, [])).toBe(problem)
  })

  it("refuses another schedule's name, but not its own", () => {
    const stored = aWorkSchedule()
    // Without an id the input counts as a new schedule, so the stored one is a rival; names are
    // compared after cleaning.
    expect(scheduleProblem({ ...stored, id: undefined, name: ` ${stored.name}` }, [stored])).toContain(
      'يوجد جدول باسم',
    )
    expect(scheduleProblem(stored, [stored])).toBeNull()
  })
})

it('gives the default schedule only to those whose file names none', () => {
  const [usual, night] = [aWorkSchedule({ id: 'usual' }), aWorkSchedule({ id: 'night' })]
  const files = [
    anHrFile({ employeeId: 'guard', scheduleId: 'night' }),
    anHrFile({ employeeId: 'lost', scheduleId: 'deleted' }),
  ]
  const rules = { defaultScheduleId: 'usual' }
  // The file of `lost` has an id, so the default is not tried, and the lookup ends in null.
  expect(['guard', 'new', 'lost'].map((id) => scheduleOf(id, files, [usual, night], rules))).toEqual([
    night,
    usual,
    null,
  ])
  expect(scheduleUsers('night', files, rules)).toEqual({ employeeIds: ['guard'], isDefault: false })
  expect(scheduleUsers('usual', files, rules)).toEqual({ employeeIds: [], isDefault: true })
})
