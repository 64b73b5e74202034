/** What a new punch costs the board and an employee's month, with 50 employees who punched 3,600 times each. */
import type { Books } from '@/core/books'
import { mendSorted } from '@/core/records/sorted'
import { anEmployee, anHrFile, aPunch, aWorkSchedule } from '@/core/staff/testing/fixtures'
import { compareText } from '@/core/values/arabicText'
import { addDays, type IsoDay } from '@/core/values/days'
import { getData, publishRows } from '@/store/state/snapshot'
import { useBoardAt, useMonthAt } from '@/store/views/attendance'
import { type Benchmark, timeOf } from './measure'
import { openBooks } from './support/viewWork'

const EMPLOYEES = 50
const PUNCHES_EACH = 3_600
const TODAY: IsoDay = '2024-12-30'
const NOW = `${TODAY}T10:00:59`

/** One screen frame. */
const AT_ONCE_MS = 16

/**
 * Names no employee: the pin is what links a punch to someone, through the `pins` of the HR files.
 * Punches in the eighth hour get state 0, all others state 1.
 */
const punchOf = (pin: number, at: string) =>
  aPunch({ employeeId: undefined, pin: String(pin), at, deviceSn: 'SN01', state: at.includes('T08') ? 0 : 1 })

/**
 * Makes 50 × 3,600 = 180,000 punches, ordered by id because `takeNextPunch` mends this list
 * instead of sorting it anew.
 */
function busyStaff(): Books {
  const pins = Array.from({ length: EMPLOYEES }, (_, place) => place + 1)
  return {
    employees: pins.map((pin) => anEmployee({ id: `employee-${pin}`, startedAt: '2015-01-01' })),
    hrFiles: pins.map((pin) => anHrFile({ employeeId: `employee-${pin}`, pins: [String(pin)] })),
    schedules: [aWorkSchedule()],
    punches: pins
      .flatMap((pin) =>
        Array.from({ length: PUNCHES_EACH }, (_, place) => {
          // Two punches share a day: places 0 and 1 give 2024-12-29 at 08 and 16, and place 3,599
          // lies 1,800 days before `TODAY`. None falls on `TODAY` itself. The pin serves as the
          // seconds, which works while there are fewer than 60 employees.
          const day = addDays(TODAY, -1 - Math.floor(place / 2))
          return punchOf(pin, `${day}T${place % 2 ? '16' : '08'}:00:${String(pin).padStart(2, '0')}`)
        }),
      )
      .sort((a, b) => (a.id < b.id ? -1 : 1)),
  }
}

/**
 * Shared by the punches and by the clock of the last board reading, so both go on from where the
 * other stopped.
 */
let taken = 0

/** Taken in as the store does it. */
function takeNextPunch(): void {
  // The pin is worked out before `taken++` raises the counter, so both parts use the same value:
  // 61 gives pin 12 at 08:01. A pair of pin and minute comes back after 300 steps.
  const punch = punchOf(1 + (taken % EMPLOYEES), `${TODAY}T08:${String(taken++ % 60).padStart(2, '0')}:00`)
  const changes = { gone: [], come: [punch] }
  // The same `changes` go to `mendSorted` and to `publishRows`, so what is announced is exactly
  // what was done to the list.
  const punches = mendSorted(getData().punches ?? [], changes, (a, b) => compareText(a.id, b.id))
  publishRows('punches', punches, changes)
}

const benchmark: Benchmark = async () => {
  const readBoard = () => useBoardAt.read(TODAY, NOW)
  const readMonth = () => useMonthAt.read('employee-7', TODAY.slice(0, 7), NOW)
  openBooks(busyStaff())
  // Has to come straight after the books are opened, and runs once: a second round would no longer
  // be a first reading.
  const first = await timeOf(readBoard, { rounds: 1 })
  const afterPunch = (read: () => unknown) => timeOf(read, { rounds: 31, prepare: takeNextPunch })

  return [
    {
      what: 'the board after a new punch',
      value: await afterPunch(readBoard),
      unit: 'ms',
      atMost: AT_ONCE_MS,
    },
    {
      what: 'an employee’s month after a new punch',
      value: await afterPunch(readMonth),
      unit: 'ms',
      atMost: AT_ONCE_MS,
    },
    {
      what: 'the board at the next minute',
      value: await timeOf((clock: string) => useBoardAt.read(TODAY, clock), {
        rounds: 31,
        // Moves only the clock, and takes in no punch. The value returned here is handed to the
        // reading as its `clock`.
        prepare: () => `${TODAY}T11:${String(taken++ % 60).padStart(2, '0')}:59`,
      }),
      unit: 'ms',
      atMost: AT_ONCE_MS,
    },
    {
      what: 'taking the punch into the store',
      value: await timeOf(takeNextPunch, { rounds: 31 }),
      unit: 'ms',
    },
    { what: 'the board for the first time', value: first, unit: 'ms' },
  ]
}

export default benchmark
