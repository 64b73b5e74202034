/*
 * Runs the attendance operations against a test business: punches by hand, corrections beside
 * them, schedules with their users, and the rules of the whole business. Each test starts with two
 * employees and one schedule, calls the operations, then reads the rows back from the snapshot.
 * Some corrections are also judged through deriveDay, which shows whether a stored fix changes the
 * verdict of the day. Refusals are matched on part of their sentence.
 */
import { deriveDay } from '@/core/staff/attendance/deriveDay'
import { anEmployee, anHrFile, aPunch, aWorkSchedule } from '@/core/staff/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { addMissingPunch, approveOvertime, markDay, removeFix, voidPunch } from './fixes'
import { saveHrSettings } from './hrSettings'
import { addManualDay, addManualPunch } from './manualPunches'
import { deleteSchedule, saveSchedule } from './schedules'

const DAY = '2025-03-03'
const subject = { employeeId: 'employee-1', day: DAY, reason: 'سبب' }
/**
 * It carries a pin and no employeeId, so its owner must come from the caller or from an HR file
 * that lists '7'.
 */
const devicePunch = aPunch({ employeeId: undefined, pin: '7', at: `${DAY}T08:00:00` })

/**
 * Cuts each time down to month, day and minute: '2025-03-03T22:00:00' reads '03-03T22:00'. Sorting
 * makes the order of the rows irrelevant.
 */
const times = () =>
  getData()
    .punches?.map(({ at }) => at.slice(5, 16))
    .sort()
const hr = () => getData().settings?.hr

beforeEach(() =>
  openTestBusiness({
    employees: [anEmployee(), anEmployee({ id: 'employee-2' })],
    schedules: [aWorkSchedule()],
  }),
)

describe('punches by hand', () => {
  it('records a night as two punches, on two days', async () => {
    // A leaving at 6:00 is not after an arrival at 22:00, so it falls on 4 March, and '6:00' is
    // stored as '06:00'.
    await addManualDay({ employeeId: 'employee-1', day: DAY, from: '22:00', to: '6:00' })
    expect(times()).toEqual(['03-03T22:00', '03-04T06:00'])
    // Tripoli is two hours ahead of UTC, so 22:00 there is 20:00 UTC on the same day.
    expect(getData().punches).toContainEqual(expect.objectContaining({ atUtc: `${DAY}T20:00:00.000Z` }))
  })

  it('writes neither punch of a day that ends in the closed period', async () => {
    // The arrival on 3 March lies in the closed period, the leaving on 4 March does not. Both days
    // are checked before either punch is written, so no half of the night is left behind.
    await seed({ settings: { booksClosedThrough: DAY } })
    const night = { employeeId: 'employee-1', day: DAY, from: '22:00', to: '06:00' }
    await expect(addManualDay(night)).rejects.toThrow('الدفاتر مقفلة')
    expect(times()).toEqual([])
  })

  it('counts a punch again that is entered after it was taken out', async () => {
    const punch = { employeeId: 'employee-1', at: `${DAY}T08:00` }
    const id = await addManualPunch(punch)
    await voidPunch({ punchId: id, reason: 'خطأ' })
    // The id is derived from the punch, so the same minute of the same person gives the same id.
    // No second row is written; only the correction that voided it is deleted.
    expect(await addManualPunch(punch)).toBe(id)
    expect(getData()).toMatchObject({ attendanceFixes: [], punches: [{ id }] })
  })

  it.each([
    [{ employeeId: 'gone', at: `${DAY}T08:00` }, 'هذا الموظف غير موجود.'],
    [{ employeeId: 'employee-1', at: `${DAY}T25:00` }, 'اكتب الوقت كاملًا'],
  ])('refuses %j', async (punch, sentence) => {
    await expect(addManualPunch(punch)).rejects.toThrow(sentence)
  })
})

describe('corrections', () => {
  // Judges the rows as they stand at each call, so two calls show what the operation between them
  // changed.
  const verdict = () => {
    const { punches = [], attendanceFixes } = getData()
    const day = { day: DAY, employee: anEmployee(), schedule: aWorkSchedule() }
    return deriveDay({ ...day, punches, fixes: attendanceFixes }).status
  }

  it('mend a forgotten punch, and are taken back', async () => {
    await addManualPunch({ employeeId: 'employee-1', at: `${DAY}T08:00` })
    expect(verdict()).toBe('missingPunch')
    const fix = await addMissingPunch({ ...subject, at: `${DAY}T16:00` })
    expect(verdict()).toBe('present')
    await removeFix(fix)
    expect(verdict()).toBe('missingPunch')
  })

  it('find the owner of a device’s punch by its number, and take it out once', async () => {
    await seed({ punches: [devicePunch] })
    const voided = { punchId: devicePunch.id, reason: 'إصبع آخر' }
    // Neither the punch nor the caller names an employee, and no HR file lists the pin yet.
    await expect(voidPunch(voided)).rejects.toThrow('لم يُعرف صاحب هذه البصمة')
    await seed({ hrFiles: [anHrFile({ pins: ['7'] })] })
    await voidPunch(voided)
    // The caller gave no day, so it was cut from the time of the punch.
    expect(getData().attendanceFixes).toMatchObject([{ employeeId: 'employee-1', day: DAY }])
    await expect(voidPunch(voided)).rejects.toThrow('مستبعدة من قبل')
  })

  it('count a punch again at once that two phones have taken out', async () => {
    await seed({ punches: [devicePunch] })
    const id = await voidPunch({ ...subject, punchId: devicePunch.id })
    const [fix] = getData().attendanceFixes ?? []
    // A copy under another id plays the void of a second phone. removeFix gets only the first id
    // and must clear both, or the punch would stay out.
    if (fix) await seed({ attendanceFixes: [{ ...fix, id: 'of-the-other-phone' }] })
    await removeFix(id)
    expect(getData().attendanceFixes).toEqual([])
  })

  it('need a reason, and real minutes', async () => {
    // A reason of spaces is trimmed to nothing and counts as none.
    await expect(markDay({ ...subject, mark: 'excused', reason: ' ' })).rejects.toThrow('اكتب سبب التصحيح')
    await expect(approveOvertime({ ...subject, minutes: 0 })).rejects.toThrow('اكتب عدد دقائق')
    // Approval of all the overtime is kept as a fix without the field, not as a number.
    await approveOvertime(subject)
    expect(getData().attendanceFixes?.[0]).not.toHaveProperty('minutes')
  })
})

describe('schedules', () => {
  it('move people over, and back to the default, with the schedule itself', async () => {
    await seed({ hrFiles: [anHrFile({ scheduleId: 'schedule-1', pins: ['7'] })] })
    const { week } = aWorkSchedule()
    const id = await saveSchedule(
      { name: 'ليل', week, graceLateMin: 300 },
      { employeeIds: ['employee-1', 'employee-2'], isDefault: true },
    )
    expect(hr()?.defaultScheduleId).toBe(id)
    // The first file keeps its pins while its schedule changes; the second employee had no file
    // and gets one.
    expect(getData().hrFiles).toMatchObject([{ scheduleId: id, pins: ['7'] }, { scheduleId: id }])
    // Two people use this schedule as well, but being the default is checked first and decides the
    // sentence.
    await expect(deleteSchedule(id)).rejects.toThrow('الافتراضي')

    // This save leaves out graceLateMin, the first employee and the default, and each of the three
    // must be cleared rather than kept.
    await saveSchedule({ id, name: 'ليل', week }, { employeeIds: ['employee-2'], isDefault: false })
    expect(hr()).not.toHaveProperty('defaultScheduleId')
    expect(getData().schedules?.find((schedule) => schedule.id === id)).not.toHaveProperty('graceLateMin')
    expect(getData().hrFiles?.[0]).not.toHaveProperty('scheduleId')
    await expect(deleteSchedule(id)).rejects.toThrow('موظف واحد')
    // Nobody has named this schedule since the first save moved employee-1 away from it, so it can
    // go.
    await deleteSchedule('schedule-1')
    expect(getData().schedules).toHaveLength(1)
  })

  it('are left alone by an accountant, who records attendance all the same', async () => {
    await continueAs('accountant')
    await addManualPunch({ employeeId: 'employee-1', at: `${DAY}T08:00` })
    expect(times()).toHaveLength(1)
  })
})

describe('saveHrSettings', () => {
  const holiday = { from: '2025-03-30', name: 'عيد' }

  it('changes only the years and fields that it names', async () => {
    await saveHrSettings({
      holidays: { 2024: [holiday], 2025: [{ ...holiday, to: holiday.from }] },
      overtimeRate: 2,
    })
    // Year 2024 is named without a value and goes; 2025 and overtimeRate are not named and stay.
    // The `to` of 2025 equalled its `from`, so it was never stored.
    await saveHrSettings({ holidays: { 2024: undefined }, restDayRate: 3 })
    expect(hr()).toEqual({ holidays: { 2025: [holiday] }, overtimeRate: 2, restDayRate: 3 })
    await saveHrSettings({ overtimeRate: undefined })
    expect(hr()).not.toHaveProperty('overtimeRate')
  })

  it('replaces the hours of a Ramadan', async () => {
    const month = { from: '2025-03-01', to: '2025-03-29' }
    // The second period ends when it starts and is dropped; the first is stored with its hour
    // padded to '09:00'.
    const periods = [
      { start: '9:00', end: '14:00' },
      { start: '21:00', end: '21:00' },
    ]
    await saveHrSettings({ ramadan: { 2025: { ...month, periods } } })
    expect(hr()?.ramadan).toEqual({ 2025: { ...month, periods: [{ start: '09:00', end: '14:00' }] } })
  })

  it.each([
    [{ overtimeRate: 6 }, 'أجر الساعة الإضافية بين 1 و5'],
    [{ restDayRate: Number.NaN }, 'أجر يوم الراحة والعطلة بين 1 و5'],
    [{ defaultScheduleId: 'gone' }, 'غير موجود'],
    [{ holidays: { 999: [holiday] } }, 'السنة غير صحيحة.'],
    [{ ramadan: { 2025: { from: DAY, to: '2025-03-01', periods: [] } } }, 'اختر أول رمضان'],
  ])('refuses %j', async (changes, sentence) => {
    await expect(saveHrSettings(changes)).rejects.toThrow(sentence)
    // The checks run before saveSettings, so a refused change leaves no `hr` at all, not even an
    // empty one.
    expect(hr()).toBeUndefined()
  })
})
