/*
 * Runs the staff-wide attendance functions over one small set of books, all punched on a single
 * device. The punches carry numbers instead of employee ids, so each test also depends on the
 * files to find the owner. The same books serve the day's board, the search for unknown numbers,
 * one employee's month and the device totals, so a punch added for one test changes the counts in
 * the others.
 */
import { anEmployee, anHrFile, aPunch, aWorkSchedule } from '@/core/staff/testing/fixtures'
import { booksOfEmployee, todayBoard } from './board'
import { deviceSummaries } from './devices'
import { punchesByEmployee, unknownPinsAmong } from './punchOwners'
import { monthTimesheet } from './timesheet'

const DAY = '2025-03-03'

/**
 * The last three probe the edges of employment: inactive without an end date is dropped, ending on
 * the day itself still counts, and starting a day later does not yet.
 */
const employees = [
  anEmployee({ id: 'here' }),
  anEmployee({ id: 'late' }),
  anEmployee({ id: 'away' }),
  anEmployee({ id: 'left', active: false }),
  anEmployee({ id: 'leavesToday', active: false, endedAt: DAY }),
  anEmployee({ id: 'startsTomorrow', startedAt: '2025-03-04' }),
]

const devicePunch = (pin: string, time: string, day = DAY) =>
  aPunch({ employeeId: undefined, pin, at: `${day}T${time}:00`, deviceSn: 'SN01' })

/**
 * Number 3 stands in two files and so belongs to neither; 9 stands in none. The blanks around 2
 * must not keep it from its owner.
 */
const books = {
  punches: [
    devicePunch('1', '08:00'),
    devicePunch(' 2 ', '08:30'),
    devicePunch('3', '08:00'),
    devicePunch('9', '08:01'),
    devicePunch('9', '08:01', '2025-01-01'),
  ],
  files: [
    anHrFile({ employeeId: 'here', pins: ['1', '3'] }),
    anHrFile({ employeeId: 'late', pins: ['2'] }),
    anHrFile({ employeeId: 'away', pins: ['3'] }),
  ],
  fixes: [],
  schedules: [aWorkSchedule()],
  hr: { defaultScheduleId: 'schedule-1' },
}

describe('todayBoard', () => {
  it('puts everybody on the books of that day in his place', () => {
    const board = todayBoard({ ...books, day: DAY, employees, now: `${DAY}T10:00:00` })
    expect(board.rows.map(({ employee, bucket }) => [employee.id, bucket])).toEqual([
      ['here', 'present'],
      ['late', 'late'],
      ['away', 'notYetIn'],
      ['leavesToday', 'notYetIn'],
    ])
    // The buckets add up to the four rows, while atWork counts two of those people again.
    expect(board.counts).toMatchObject({ present: 1, late: 1, notYetIn: 2, atWork: 2, off: 0 })
  })

  it('lists the numbers that punched that day and are nobody’s, one that two claim among them', () => {
    const { unknownPins } = todayBoard({ ...books, day: DAY, employees })
    expect(unknownPins).toEqual([
      { pin: '3', count: 1 },
      { pin: '9', count: 1 },
    ])
  })
})

it('finds nobody’s numbers on all days, the latest used first', () => {
  // Number 9 has two punches here because January counts too; on the board above it had one.
  expect(unknownPinsAmong(punchesByEmployee(books.punches, books.files).unknown)).toEqual([
    { pin: '9', count: 2, lastAt: `${DAY}T08:01:00` },
    { pin: '3', count: 1, lastAt: `${DAY}T08:00:00` },
  ])
})

it('sums a month up to today, with a row for each of its days', () => {
  const [employee = anEmployee()] = employees
  const month = monthTimesheet({
    ...booksOfEmployee(employee, { ...books, now: '2025-03-04T12:00:00' }),
    month: '2025-03',
  })
  expect(month.days).toHaveLength(31)
  // Saturday 1 and Sunday 2 he was away; Monday he forgot to leave; Tuesday is not over.
  expect(month.summary).toMatchObject({
    presentDays: 1,
    absentDays: 2,
    reviewDays: 1,
    restDays: 0,
    scheduledMin: 4 * 480,
  })
})

it('sums up what each device delivered', () => {
  const devices = [
    { id: 'SN02', name: 'ب', lastPunchAt: '2025-04-01T00:00:00.000Z', clockOffsetSec: 60 },
    { id: 'SN01', name: 'أ', clockOffsetSec: -61 },
  ]
  // Three punches are nobody's, but they carry only two numbers. The clock reading 08:30 in
  // Tripoli is 06:30 in UTC. An offset of 60 seconds is not reported as drift, one of -61 is.
  expect(deviceSummaries(devices, books.punches, books.files)).toEqual([
    { device: devices[1], punches: 5, unknownPins: 2, lastPunchAt: `${DAY}T06:30:00.000Z`, drift: -61 },
    { device: devices[0], punches: 0, unknownPins: 0, lastPunchAt: '2025-04-01T00:00:00.000Z' },
  ])
})
