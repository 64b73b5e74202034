/*
 * Judges one Monday again and again through deriveDay, with the punches written as a line of clock
 * times. The helpers turn that line into punches, add a default employee and schedule, and let
 * each test replace single parts of the books. Expected minutes follow from the default hours,
 * 08:00 to 16:00, unless a test brings its own schedule. Most checks match only the named fields,
 * so a verdict may gain others without breaking them.
 */
import type { AttendanceFix, Punch } from '@/core/staff/punches'
import { anEmployee, aPunch, aWorkSchedule } from '@/core/staff/testing/fixtures'
import { standardSchedule, type WorkSchedule } from '@/core/staff/workSchedules'
import { dayLabel } from './dayLabel'
import { type AttendanceDay, deriveDay, type EmployeeBooks } from './deriveDay'

/** A Monday. */
const DAY = '2025-03-03'

/** "08:12" or "+01:30" for the next morning, with the device's key behind a slash: "08:12/0". */
function punches(text: string): Punch[] {
  // Splitting an empty text yields one empty word, which is skipped, so '' means a day without
  // punches. The key is set only where one was written; "0" is a non-empty string and therefore
  // passes.
  return text.split(' ').flatMap((word) => {
    const [time = '', state] = word.split('/')
    if (!time) return []
    const day = time.startsWith('+') ? '2025-03-04' : DAY
    return [aPunch({ at: `${day}T${time.replace('+', '')}:00`, ...(state && { state: Number(state) }) })]
  })
}

/**
 * The cast is needed because the kind and its own fields come from the caller. Corrections share
 * the id 'fix' unless a test gives another.
 */
function aFix(fields: Partial<AttendanceFix>): AttendanceFix {
  return { id: 'fix', employeeId: 'employee-1', day: DAY, reason: 'سبب', ...fields } as AttendanceFix
}

/**
 * No current time is set, so by default the day is long over. The books are spread last: a field
 * given as undefined also replaces its default, which is how a test takes the schedule away.
 */
function judged(text: string, books: Partial<EmployeeBooks> = {}): AttendanceDay {
  return deriveDay({
    day: DAY,
    employee: anEmployee(),
    schedule: aWorkSchedule(),
    punches: punches(text),
    ...books,
  })
}

/**
 * One word for each punch in order of time, with "!" on those left without a partner.
 */
const roles = ({ punches: rows }: AttendanceDay) =>
  rows.map(({ role, unpaired }) => role + (unpaired ? '!' : '')).join(' ')

const NIGHT = aWorkSchedule(standardSchedule('ليل', '22:00', '06:00'))
const SPLIT = aWorkSchedule({
  week: { '1': { periods: [period('08:00', '12:00'), period('16:00', '20:00')] } },
})

/**
 * SPLIT above already calls this while the module loads, which works only because a function
 * declaration is hoisted.
 */
function period(start: string, end: string) {
  return { start, end }
}

describe('a worked day', () => {
  it('reads late, early and doubled punches as they are', () => {
    const day = judged('08:12/0 08:13/0 12:30/1 13:00/0 15:40/1', {
      schedule: aWorkSchedule({ graceLateMin: 5 }),
      now: '2025-03-04T09:00:00',
    })
    // Worked are 08:12 to 12:30 and 13:00 to 15:40, 258 + 160 = 418. The span turns at 02:00
    // because a day ending at 16:00 keeps its punches for ten more hours, which pushes the
    // boundary past midnight.
    expect(day).toMatchObject({
      status: 'present',
      lateMin: 12,
      earlyMin: 20,
      workedMin: 418,
      scheduledMin: 480,
      overtimeMin: 0,
      directionFrom: 'state',
      span: { from: '2025-03-03T02:00:00', to: '2025-03-04T02:00:00' },
    })
    expect(roles(day)).toBe('in duplicate out in out')
    expect(dayLabel(day)).toBe('متأخر 12 دقيقة، وخرج مبكرًا 20 دقيقة')
  })

  // The third punch opens an arrival that nothing closes, and the cases differ in what is made of
  // it. Once it is given up, the last leaving is 12:30, 210 minutes before 16:00. Taken to the end
  // of the schedule, it adds 13:00 to 16:00, 180 minutes.
  const backFromBreak = '08:00 12:30 13:00'
  it.each([
    { who: 'is back from his break', now: `${DAY}T14:00:00`, earlyMin: 0, atWork: true, status: 'present' },
    { who: 'forgot to leave', now: undefined, earlyMin: 210, atWork: false, status: 'missingPunch' },
    {
      who: 'forgot, and is taken to have left on time',
      schedule: aWorkSchedule({ missingOut: 'scheduleEnd' }),
      earlyMin: 0,
      atWork: false,
      status: 'present',
      workedMin: 270 + 180,
    },
  ])('judges whoever $who', ({ who: _, now, schedule, ...verdict }) => {
    // The schedule is passed on only where a case has one, as undefined would wipe out the
    // default.
    expect(judged(backFromBreak, { now, ...(schedule && { schedule }) })).toMatchObject(verdict)
  })

  it('counts an early leaving of the first period, though he works in the second', () => {
    // The first period runs to 12:00, so leaving at 11:00 is 60 minutes early, and the return at
    // 16:00 is on time for the second.
    const day = judged('08:00 11:00 16:00', { schedule: SPLIT, now: `${DAY}T17:00:00` })
    expect(day).toMatchObject({ earlyMin: 60, lateMin: 0, atWork: true, missedPeriods: 0 })
  })

  it.each([
    { arrives: '08:05', lateMin: 0 },
    { arrives: '08:06', lateMin: 6 },
  ])('forgives up to the grace, and beyond it nothing: $arrives', ({ arrives, lateMin }) => {
    const schedule = aWorkSchedule({ graceLateMin: 5 })
    expect(judged(`${arrives} 16:00`, { schedule }).lateMin).toBe(lateMin)
  })

  it('measures doubled punches from the last one that counted', () => {
    // The punch at 07:53 is three minutes after 07:50, the last that counted, and only two after
    // the dropped one.
    expect(roles(judged('07:50 07:51 07:53'))).toBe('in duplicate out')
  })

  it('corrects a clock that runs wrong', () => {
    // The device ran an hour ahead, so 09:00 on it was truly 08:00. The punches in the books
    // replace those of the text.
    const late = aPunch({ at: `${DAY}T09:00:00`, clockOffsetSec: 3_600 })
    expect(judged('16:00', { punches: [late, ...punches('16:00')] })).toMatchObject({
      lateMin: 0,
      workedMin: 480,
    })
  })
})

describe('across midnight', () => {
  it('gives a night shift the punches of its morning', () => {
    const day = judged('21:55 +06:05', { schedule: NIGHT })
    expect(day).toMatchObject({
      status: 'present',
      workedMin: 490,
      lateMin: 0,
      earlyMin: 0,
      missingOut: false,
    })
    // The shift ends at 06:00 and keeps ten hours more, so the day turns at 16:00. The start
    // belongs to the span, so of the two punches below only 16:00 is this day's.
    expect(day.span).toEqual({ from: '2025-03-03T16:00:00', to: '2025-03-04T16:00:00' })
    expect(judged('15:59 16:00', { schedule: NIGHT }).punches).toHaveLength(1)
  })

  it('shows him at work until the span ends, whatever the date', () => {
    const seen = (now: string) => judged('22:00', { schedule: NIGHT, now })
    expect(seen('2025-03-04T01:00:00')).toMatchObject({ atWork: true, missingOut: false, status: 'present' })
    // The end of the span is exclusive: at 16:00 sharp he no longer counts as at work, and the
    // leaving is missing.
    expect(seen('2025-03-04T16:00:00')).toMatchObject({
      atWork: false,
      status: 'missingPunch',
      needsReview: true,
    })
  })

  // Ten hours after 22:00 is 08:00, but four hours before the next start is 04:00. The two claims
  // cross, so the day ends halfway between 22:00 and 08:00, at 03:00.
  const SHORT_GAP = aWorkSchedule({
    week: { '1': { periods: [period('08:00', '22:00')] }, '2': { periods: [period('08:00', '22:00')] } },
  })
  it.each<[string, WorkSchedule | undefined, string]>([
    [
      'before a day of rest',
      aWorkSchedule({ week: { '1': { periods: [period('08:00', '16:00')] } } }),
      '02:00',
    ],
    ['between a late and an early day', SHORT_GAP, '03:00'],
    ['without a schedule', undefined, '00:00'],
  ])('ends the day %s', (_, schedule, end) => {
    expect(judged('', { schedule }).span.to).toBe(`2025-03-04T${end}:00`)
  })
})

describe('a missing punch', () => {
  it('reads two arrivals in a row, and a leaving first thing, by the keys', () => {
    // The leaving at 07:00 has no arrival, and the arrival at 12:00 cuts off the one at 08:00.
    // Only 12:00 to 16:00 makes a pair, 240 minutes; by mere order there would be two pairs and
    // 300.
    const day = judged('07:00/1 08:00/0 12:00/0 16:00/1')
    expect(roles(day)).toBe('out! in! in out')
    expect(day).toMatchObject({ missingIn: true, missingOut: true, workedMin: 240 })
  })

  it('goes by the order once any punch says no key', () => {
    // A single punch without a key makes the keys unreliable for the whole list, so arrivals and
    // leavings simply alternate.
    expect(judged('07:00/1 08:00/0 16:00')).toMatchObject({ directionFrom: 'order' })
  })

  it('is mended by a correction, wherever on the clock that lies', () => {
    // At 03:00 the day's span has been over for an hour, yet the correction counts because it
    // names this day. From 08:00 that makes 19 hours.
    const added = aFix({ kind: 'addPunch', at: '2025-03-04T03:00:00' })
    const day = judged('08:00', { fixes: [added] })
    expect(day).toMatchObject({ status: 'present', missingOut: false, workedMin: 19 * 60 })
    expect(day.punches.at(-1)).toMatchObject({ id: 'fix:fix', source: 'fix', role: 'out', fixId: 'fix' })
  })

  it('adds nothing under "none", and counts to the edge of the period under "scheduleEnd"', () => {
    const worked = (missingOut: 'none' | 'scheduleEnd', text: string) =>
      judged(text, { schedule: aWorkSchedule({ missingOut }) }).workedMin
    // An open arrival is worth nothing under "none"; under "scheduleEnd" it runs from 08:10 to
    // 16:00, 470 minutes.
    expect([worked('none', '08:10'), worked('scheduleEnd', '08:10')]).toEqual([0, 470])
    // The lone leaving at 15:00 counts from 08:00, 420 minutes, and the arrival at 23:00 adds
    // nothing because the period is over.
    expect(worked('scheduleEnd', '15:00/1 23:00/0')).toBe(420)
  })

  it.each([
    ['comes back from his break without a punch', '08:00/0 12:00/1 16:00/1'],
    ['presses the wrong key when he leaves for it', '08:00/0 12:30/0 13:00/0 16:00/1'],
  ])('counts no hour twice for whoever %s', (_, text) => {
    // Automatic overtime would bring any doubled hour to light. In the second case, running each
    // open arrival to 16:00 would give 480 + 210 + 180 = 870 minutes; overlapping stretches must
    // count once, which leaves 480.
    const schedule = aWorkSchedule({ missingOut: 'scheduleEnd', overtime: 'auto' })
    expect(judged(text, { schedule })).toMatchObject({ workedMin: 480, overtimeMin: 0 })
  })
})

describe('corrections', () => {
  it('take a punch out of the pairs, and leave it in sight', () => {
    // The same punch is built again inside judged, so the test relies on aPunch giving equal
    // fields an equal id. With 07:00 voided, 08:00 becomes the arrival.
    const [first] = punches('07:00')
    const day = judged('07:00 08:00 16:00', {
      fixes: [aFix({ kind: 'voidPunch', punchId: first?.id ?? '' })],
    })
    expect(roles(day)).toBe('voided in out')
    expect(day.workedMin).toBe(480)
  })

  it.each([
    { mark: 'excused' as const, text: '', status: 'excused', lateMin: 0 },
    { mark: 'present' as const, text: '09:00 15:00', status: 'present', lateMin: 0 },
    { mark: 'absent' as const, text: '09:00 15:00', status: 'absent', lateMin: 0, workedMin: 360 },
  ])('mark the day as $mark', ({ mark, text, ...verdict }) => {
    // A mark overrules the status and clears the lateness, but hours punched stay counted: marked
    // absent, he still has 360 minutes.
    expect(judged(text, { fixes: [aFix({ kind: 'markDay', mark })] })).toMatchObject(verdict)
  })

  it('go by the latest mark, and leave other days alone', () => {
    // The latest mark stands first in the list, so going by position instead of createdAt would
    // pick the wrong one. The third is newer still, but names another day.
    const marks = [
      aFix({ kind: 'markDay', mark: 'mission', createdAt: '2025-03-05T10:00:00.000Z' }),
      aFix({ kind: 'markDay', mark: 'absent', createdAt: '2025-03-04T10:00:00.000Z' }),
      aFix({ kind: 'markDay', mark: 'excused', day: '2025-03-04', createdAt: '2025-03-06T10:00:00.000Z' }),
    ]
    expect(judged('', { fixes: marks }).status).toBe('mission')
  })
})

describe('overtime', () => {
  const approval = aFix({ kind: 'approveOvertime' })
  // Reaching the threshold counts the whole 30 minutes, not just the excess. An approval without
  // minutes covers everything, and two of 45 are capped at the 60 worked. On a holiday all 120
  // minutes are overtime; on a day of rest even 20 count, below the threshold of a working day.
  it.each([
    { when: 'below the threshold', text: '08:00 16:29', overtimeMin: 0, overtimeKind: 'none' },
    { when: 'at the threshold', text: '08:00 16:30', overtimeMin: 30, overtimeApprovedMin: 0 },
    { when: 'approved whole', text: '08:00 17:00', fixes: [approval], overtimeApprovedMin: 60 },
    {
      when: 'approved beyond what was worked',
      text: '08:00 17:00',
      fixes: [aFix({ kind: 'approveOvertime', minutes: 45 }), aFix({ kind: 'approveOvertime', minutes: 45 })],
      overtimeApprovedMin: 60,
    },
    {
      when: 'on a holiday',
      text: '10:00 12:00',
      hr: { holidays: { 2025: [{ from: DAY, name: 'عيد' }] } },
      status: 'holiday',
      overtimeKind: 'holiday',
      overtimeMin: 120,
      overtimeRate: 2,
      lateMin: 0,
    },
    {
      when: 'on a day of rest',
      text: '10:00 10:20',
      schedule: aWorkSchedule({ week: {}, overtime: 'auto' as const }),
      status: 'rest',
      overtimeKind: 'restDay',
      overtimeApprovedMin: 20,
    },
  ])('$when', ({ when: _, text, fixes, hr, schedule, ...verdict }) => {
    expect(judged(text, { fixes, hr, ...(schedule && { schedule }) })).toMatchObject(verdict)
  })
})

describe('a day without punches', () => {
  // The turn from not yet in to absent comes with the end of the last period at 16:00, not with
  // the end of the span at 02:00.
  it.each([
    { seen: 'the day before', now: '2025-03-02T12:00:00', status: 'upcoming' },
    { seen: 'during his hours', now: `${DAY}T15:59:00`, status: 'notYetIn' },
    { seen: 'after them', now: `${DAY}T16:00:00`, status: 'absent' },
    { seen: 'much later', now: undefined, status: 'absent' },
  ])('is $status when seen $seen', ({ now, status }) => {
    expect(judged('', { now }).status).toBe(status)
  })

  it('shortens the hours in Ramadan', () => {
    const ramadan = { 2025: { from: '2025-03-01', to: '2025-03-29', periods: [period('10:00', '15:00')] } }
    // The Ramadan periods replace the usual ones entirely: 10:00 is on time, and only five hours
    // are scheduled.
    expect(judged('10:00 15:00', { hr: { ramadan } })).toMatchObject({
      ramadan: true,
      scheduledMin: 300,
      lateMin: 0,
    })
  })

  it('counts nothing before his first day', () => {
    const day = judged('08:00 16:00', { employee: anEmployee({ startedAt: '2025-03-04' }) })
    expect(day).toMatchObject({ status: 'notEmployed', workedMin: 0, overtimeMin: 0 })
    // Punches outside his employment stay listed but form no pair, so they yield no minutes.
    expect(roles(day)).toBe('notCounted notCounted')
  })
})
