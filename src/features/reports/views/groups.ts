/** The rows of a view put together: by day, week or hour, by customer, by whatever is asked. */
import { monthLabel } from '@/core/reports/reportPeriods'
import type { Bucket, ViewGrouping, ViewSpec } from '@/core/reports/viewSpec'
import { compareNames } from '@/core/values/arabicText'
import { addDays, addMonths, type IsoDay, isIsoDay, monthOf, startOfWeek } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isFiniteNumber } from '@/core/values/numbers'
import { roundQty } from '@/core/values/units'
import { pctText, qty } from '@/features/reports/kit'
import {
  type DatasetField,
  type DatasetRow,
  hourOf,
  hourText,
  isNameKey,
  optionsOf,
  type RowContext,
  WEEKDAYS,
  weekdayOf,
} from './dataset'
import type { MeasureValue, MeasureValues } from './measures'

export type Writers = {
  readonly money: (amount: MoneyAmount) => string
  readonly num: (amount: MoneyAmount) => number
  readonly day: (day: IsoDay) => string
  readonly href: (path: string | undefined) => string | undefined
}

/** The value of one grouping for one group. */
export type GroupPart = {
  readonly key: string
  readonly label: string
  readonly digest: string | number
  /** What it is sorted by. */
  readonly order: string | number
  /**
   * Marks the group of rows without a value: it is sorted last either way and left out when gaps
   * are filled.
   */
  readonly isEmpty?: true
  readonly href?: string
}

/**
 * The parts stand in the order of the groupings, one for each, so an index into the groupings also
 * finds its part.
 */
export type ViewGroup = { readonly parts: readonly GroupPart[]; readonly rows: readonly DatasetRow[] }

export type ValuedGroup = ViewGroup & { readonly values: MeasureValues }

type Grouped = ViewGrouping & { readonly of: DatasetField }

/**
 * Control characters, which are not expected in written names, keep the empty group and the joints
 * between keys apart from real keys. Without the joint, the pairs 'a', 'bc' and 'ab', 'c' would
 * fall into one group.
 */
const NO_KEY = '\u0000'
const BETWEEN_KEYS = '\u0001'

/**
 * The index is the place in a week that begins on Saturday: key '6' is at 0 and key '0', Sunday,
 * at 1.
 */
const WEEKDAY_KEYS = [...WEEKDAYS.keys()]

/**
 * Groups come out in the order in which their first rows appear; sorting is left to `inViewOrder`.
 * Without groupings all rows share the empty identity and form one group, and without rows there
 * is no group at all.
 */
export function groupRows(
  rows: readonly DatasetRow[],
  groupings: readonly Grouped[],
  context: RowContext,
  writers: Writers,
): ViewGroup[] {
  const groups = new Map<string, { readonly parts: readonly GroupPart[]; readonly rows: DatasetRow[] }>()
  // Made once for the whole run, as each reader remembers the parts that it has worded.
  const readers = groupings.map((grouping) => partReader(grouping, context, writers))
  for (const row of rows) {
    const parts = readers.map((partIn) => partIn(row))
    const identity = parts.map(({ key }) => key).join(BETWEEN_KEYS)
    const group = groups.get(identity)
    // The parts of the first row stand for the group, so rows with the same key but another
    // spelling of the name appear under the first one's label.
    if (group) group.rows.push(row)
    else groups.set(identity, { parts, rows: [row] })
  }
  return [...groups.values()]
}

/** Words each value once, as thousands of rows share a few of them. */
function partReader(
  grouping: Grouped,
  context: RowContext,
  writers: Writers,
): (row: DatasetRow) => GroupPart {
  const { of: field, bucket } = grouping
  // Kept per grouping, by the row's key or else by its value, so that a record written under two
  // names still gets one part.
  const known = new Map<string | number, GroupPart>()
  return (row) => {
    // Zero, an empty string and a missing value are falsy and skip the memory. Hours have to skip
    // it too: their value is the day, so all rows of that day would get the hour of the first.
    const value = row.v[field.id]
    // The hour is that of the row itself.
    if (!value || bucket === 'hour') return partOf(row, grouping, context, writers)
    const key = row.k[field.id] ?? value
    const part = known.get(key) ?? partOf(row, grouping, context, writers)
    known.set(key, part)
    return part
  }
}

function partOf(row: DatasetRow, grouping: Grouped, context: RowContext, writers: Writers): GroupPart {
  const { of: field, bucket } = grouping
  const value = row.v[field.id]
  if (field.type === 'date') {
    const at = bucket === 'hour' ? hourOf(value, row.at) : null
    // Compared with null, as midnight is hour 0 and would fail a plain truth test.
    if (at !== null) return timePart('hour', at)
    if (bucket === 'hour') return emptyPart('ساعة غير معروفة')
    return isIsoDay(value) ? dayPart(bucket, value, writers) : emptyPart(field.none)
  }
  // Zero is not among these: it forms a group of its own.
  if (value === null || value === undefined || value === '') return emptyPart(field.none)
  return isFiniteNumber(value)
    ? numberPart(field, value, writers)
    : textPart(String(value), row.k[field.id], field, context, writers)
}

/**
 * Its key is the same for all rows without a value, so they fall into one group whatever the label
 * says.
 */
const emptyPart = (label = 'غير محدد'): GroupPart => ({
  key: NO_KEY,
  label,
  digest: '',
  order: '',
  isEmpty: true,
})

function textPart(
  value: string,
  rowKey: string | undefined,
  field: DatasetField,
  { settings }: RowContext,
  { href }: Writers,
): GroupPart {
  const options = optionsOf(field, settings)
  const label = options && Object.hasOwn(options, value) ? (options[value] ?? value) : value
  // A key made from a name has no record behind it, and so no page to link to.
  const page = rowKey && !isNameKey(rowKey) ? field.link?.(rowKey) : undefined
  // A field with options is sorted by the place of its code in them and not by its label; a code
  // that they lack gets -1 and comes before them when ascending. Other texts are sorted by label.
  return {
    key: rowKey ?? value,
    label,
    digest: label,
    order: options ? Object.keys(options).indexOf(value) : label,
    href: href(page),
  }
}

function numberPart({ type }: DatasetField, exact: number, { money, num }: Writers): GroupPart {
  // Rounded before the key is made, so that values which round to the same figure share a group.
  const value = roundQty(exact)
  // Percent fields hold 25 for a quarter, while `pctText` is handed 0.25.
  const write = { money, percent: (share: number) => pctText(share / 100), number: qty }
  const label = type === 'money' || type === 'percent' ? write[type](value) : write.number(value)
  return { key: String(value), label, digest: type === 'money' ? num(value) : value, order: value }
}

/**
 * The key decides which days fall together: days of one month share the month, days of one week
 * share its first day, and the default keeps each day apart.
 */
function dayPart(bucket: Bucket, day: IsoDay, { day: dayText }: Writers): GroupPart {
  switch (bucket) {
    case 'weekday':
      return timePart('weekday', WEEKDAY_KEYS.indexOf(weekdayOf(day) ?? ''))
    case 'month': {
      const month = monthOf(day)
      return { key: month, label: monthLabel(day), digest: month, order: month }
    }
    case 'week': {
      const start = startOfWeek(day)
      return { key: start, label: `أسبوع ${dayText(start)}`, digest: start, order: start }
    }
    default:
      return { key: day, label: dayText(day), digest: day, order: day }
  }
}

/** An hour of the day, or the place of a weekday in the week. */
function timePart(bucket: 'hour' | 'weekday', at: number): GroupPart {
  if (bucket === 'hour') return { key: String(at), label: hourText(at), digest: at, order: at }
  const key = WEEKDAY_KEYS[at] ?? ''
  const name = WEEKDAYS.get(key) ?? ''
  return { key, label: name, digest: name, order: at }
}

/**
 * Limits how many parts a gap is filled with, which is 400 days for a chart by day. Groups that
 * have rows stay, however far beyond they lie.
 */
const MOST_STEPS = 400

const NEXT = {
  day: (day: IsoDay) => addDays(day, 1),
  week: (day: IsoDay) => addDays(day, 7),
  month: (day: IsoDay) => addMonths(day, 1),
} as const

/** A chart over time has a bar for each day, even for one on which nothing happened. */
export function fillGaps(
  { show, group_by: [grouping, second] }: Pick<ViewSpec, 'show' | 'group_by'>,
  groups: readonly ViewGroup[],
  writers: Writers,
): readonly ViewGroup[] {
  // Only the first part matters, as a view with a second grouping is returned unchanged. Empty
  // parts have no place in time and cannot mark an end of the range.
  const parts = groups.flatMap(({ parts: [part] }) => (part && !part.isEmpty ? part : []))
  // Fewer than two dated groups leave nothing between them to fill.
  if (show !== 'bars' || !grouping || second || parts.length < 2) return groups
  const known = new Set(parts.map(({ key }) => key))
  // The added groups have no rows and stand at the end, so the list has to be sorted after this.
  return [
    ...groups,
    ...expectedParts(grouping.bucket, parts, writers)
      .filter(({ key }) => !known.has(key))
      .map((part) => ({ parts: [part], rows: [] })),
  ]
}

/**
 * Lists each step from the first known part to the last, both included; `fillGaps` then drops
 * those that exist.
 */
function expectedParts(bucket: Bucket, parts: readonly GroupPart[], writers: Writers): GroupPart[] {
  if (bucket === 'none') return []
  if (bucket === 'hour' || bucket === 'weekday') {
    const places = parts.map(({ order }) => Number(order))
    // Hours 9 and 12 give a length of 12 - 9 + 1 = 4, hence 9, 10, 11 and 12.
    const [first, last] = [Math.min(...places), Math.max(...places)]
    return Array.from({ length: last - first + 1 }, (_, step) => timePart(bucket, first + step))
  }
  // ISO days and months sort as text in the order of time, so the first and last keys are the ends
  // of the range.
  const keys = parts.map(({ key }) => key).sort()
  const last = keys.at(-1) ?? ''
  const expected: GroupPart[] = []
  // A month's key lacks a day, which the stepping needs; the first exists in every month.
  let day = bucket === 'month' ? `${keys[0]}-01` : (keys[0] ?? '')
  for (let step = 0; step < MOST_STEPS; step += 1) {
    const part = dayPart(bucket, day, writers)
    // Compares keys and not days, so it works for all three buckets: from '2024-11' to '2025-01'
    // it keeps three months and stops at '2025-02'.
    if (part.key > last) break
    expected.push(part)
    day = NEXT[bucket](day)
  }
  return expected
}

type Order = (a: ValuedGroup, b: ValuedGroup) => number

/**
 * The sort that was asked for comes first, looked up among the measures and then among the
 * groupings. When it names neither, the first grouping decides.
 */
export function inViewOrder(spec: ViewSpec): Order {
  const { sort, measures, group_by: groupings, show } = spec
  const direction = { asc: 1, desc: -1 } as const
  const measure = measures.find(({ id }) => id === sort.by)
  // Without a direction a measure runs from the largest down, a grouping from the smallest up.
  if (measure) return byMeasure(measure.id, direction[sort.dir ?? 'desc'])
  const at = groupings.findIndex(({ field }) => field === sort.by)
  if (at >= 0) return byPart(at, direction[sort.dir ?? 'asc'])

  switch (groupings[0]?.bucket) {
    case 'day':
    case 'week':
    case 'month':
      // Bars run from old to new, as time is read along an axis; other views put the newest first.
      return byPart(0, show === 'bars' ? 1 : -1)
    case 'hour':
    case 'weekday':
      return byPart(0, 1)
    default:
      // Without any measure no group has a value under this id, so all compare as equal and keep
      // their order.
      return byMeasure(measures[0]?.id ?? '', -1)
  }
}

/** What has no value is last either way. */
function byMeasure(id: string, direction: 1 | -1): Order {
  return (a, b) => {
    const [left, right] = [a.values.get(id) ?? null, b.values.get(id) ?? null]
    // Left out of the direction on purpose: a missing left side gives 1 and goes behind, and two
    // missing ones give 0.
    if (left === null || right === null) return Number(left === null) - Number(right === null)
    return direction * difference(left, right)
  }
}

function byPart(at: number, direction: 1 | -1): Order {
  // Follows the same rule as `byMeasure`: empty parts go last whatever the direction.
  return (a, b) => {
    const [left, right] = [a.parts[at], b.parts[at]]
    if (!left || !right || left.isEmpty || right.isEmpty)
      return Number(!!left?.isEmpty) - Number(!!right?.isEmpty)
    return direction * difference(left.order, right.order)
  }
}

/**
 * Subtracts only when both are numbers; a mixed pair is compared as names.
 */
function difference(a: NonNullable<MeasureValue>, b: NonNullable<MeasureValue>): number {
  return typeof a === 'number' && typeof b === 'number' ? a - b : compareNames(String(a), String(b))
}
