/*
 * Checks the lines that hrFileFacts makes of a private file, each flattened to "label: value" so
 * that wording and order are compared together. The cases cover a contract's end, the fallback
 * between schedules, and what is left out without attendance.
 */
import { anHrFile, aWorkSchedule } from '@/core/staff/testing/fixtures'
import { hrFileFacts } from './hrFileFacts'

const schedules = [aWorkSchedule({ id: 'day', name: 'نهاري' }), aWorkSchedule({ id: 'night', name: 'ليلي' })]

const shown = (...of: Parameters<typeof hrFileFacts>) =>
  hrFileFacts(...of).map(({ label, value }) => `${label}: ${value}`)

it.each([
  { file: { contractKind: 'fixed', contractEnd: '2025-01-31' }, says: 'محدد المدة حتى 31/01/2025' },
  { file: { contractKind: 'fixed' }, says: 'محدد المدة' },
  { file: { contractKind: 'open' }, says: 'غير محدد المدة' },
] as const)('says of a contract $says', ({ file, says }) => {
  expect(shown(anHrFile(file), undefined, undefined)).toEqual([`العقد: ${says}`])
})

// An id that is not among the schedules falls to the default, which is marked as such. With no
// default either, the line is dropped.
it.each([
  { scheduleId: 'night', defaultScheduleId: 'day', says: ['جدول الدوام: ليلي'] },
  { scheduleId: 'deleted', defaultScheduleId: 'day', says: ['جدول الدوام: نهاري (الافتراضي)'] },
  { scheduleId: 'deleted', defaultScheduleId: undefined, says: [] },
])(
  'names the schedule of $scheduleId with the default $defaultScheduleId',
  ({ says, scheduleId, ...rules }) => {
    expect(shown(anHrFile({ scheduleId }), undefined, { schedules, ...rules })).toEqual(says)
  },
)

it('says nothing of attendance where the business keeps none', () => {
  const file = anHrFile({ pins: ['7', '12'], scheduleId: 'day' })
  expect(shown(file, undefined, undefined)).toEqual([])
  // Attendance is kept here but has no schedules, so 'day' names nothing and the pins stand alone.
  expect(shown(file, undefined, { schedules: [], defaultScheduleId: undefined })).toEqual([
    'رقمه في جهاز البصمة: 7 · 12',
  ])
})
