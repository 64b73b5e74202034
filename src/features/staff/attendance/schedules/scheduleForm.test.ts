/*
 * Checks that a schedule survives the trip into the typed form and back, that blank or pointless
 * minutes are dropped, and that copying hours leaves rest days alone.
 */
import { aWorkSchedule } from '@/core/staff/testing/fixtures'
import { scheduleFormOf, scheduleInputOf, withHoursOfFirstDay } from './scheduleForm'

const nobody = { members: [], isDefault: false }

it('gives back the schedule that it was opened with', () => {
  // The zero matters: it must come back as 0 and not be lost as if the field were blank.
  const schedule = aWorkSchedule({
    graceLateMin: 0,
    overtimeAfterMin: 45,
    missingOut: 'none',
    overtime: 'auto',
  })
  expect(scheduleInputOf(scheduleFormOf(schedule, nobody), schedule.id)).toEqual(schedule)
})

it('leaves out what was emptied, and the threshold where overtime never counts', () => {
  const schedule = aWorkSchedule({ graceLateMin: 5, overtimeAfterMin: 45 })
  // Two separate reasons to drop a field: the grace was emptied, while the threshold still holds
  // 45 but overtime is off.
  const form = { ...scheduleFormOf(schedule, nobody), graceLateMin: '', overtime: 'off' as const }
  const input = scheduleInputOf(form, schedule.id)
  expect(input).not.toHaveProperty('graceLateMin')
  expect(input).not.toHaveProperty('overtimeAfterMin')
})

it('begins with Friday off, and gives all other days the hours of the first', () => {
  const { week } = scheduleFormOf(undefined, nobody)
  const night = [{ start: '22:00', end: '06:00' }]
  // Day 6 precedes the others in week order, so its night hours are the ones copied.
  const copied = withHoursOfFirstDay({ ...week, 6: { works: true, periods: night } })
  expect(copied[4]).toEqual({ works: true, periods: night })
  expect(copied[5]).toEqual({ works: false, periods: [{ start: '08:00', end: '16:00' }] })
})
