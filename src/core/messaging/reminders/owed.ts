/** What customers owe, by the days on which it falls due. After a sale, only the day of that sale is added up again. */
import { groupedBy, perList } from '@/core/records/lists'
import { counted, NOUNS } from '@/core/values/counted'
import { addDays, type IsoDay, isoDay, laterDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import {
  amountText,
  type LocalReminder,
  nameOf,
  REMINDER_DAYS,
  type ReminderOptions,
  type ReminderRow,
  type ReminderSettings,
} from './reminder'

export type Owed = { readonly amount: MoneyAmount; readonly who: string }

type Group = { amount: MoneyAmount; readonly names: Set<string> }

const DUE_HOUR = 9

function owedText({ amount, names }: Group): Owed {
  const [only = ''] = names
  return { amount, who: names.size === 1 ? only : counted(names.size, NOUNS.customer) }
}

const whatIsOwed = ({ uncovered, remaining }: ReminderRow) => uncovered ?? remaining

const byDueDay = groupedBy((row: ReminderRow) =>
  row.type === 'sale' && whatIsOwed(row) > 0 ? row.dueDate : undefined,
)

/** Of the sales of one due day. After a sale, those of all other days are still known. */
const sumOfDay = perList(
  (rows: readonly ReminderRow[]): Group => ({
    amount: sumOf(rows, whatIsOwed),
    names: new Set(rows.map(nameOf)),
  }),
)

/** What fell due before the first day counts for it. */
function owedByDay(rows: readonly ReminderRow[], first: IsoDay, last: IsoDay): Map<IsoDay, Group> {
  const groups = new Map<IsoDay, Group>()
  for (const [dueDay, ofDay] of byDueDay(rows)) {
    if (dueDay > last) continue
    const day = laterDay(dueDay, first)
    const group = groups.get(day) ?? { amount: 0, names: new Set() }
    groups.set(day, group)
    add(sumOfDay(ofDay), group)
  }
  return groups
}

function add({ amount, names }: Group, to: Group): void {
  to.amount += amount
  for (const name of names) to.names.add(name)
}

/** All that is due by the end of each day, from the first to the last. A day by which nothing is due has none. */
export function owedThrough(
  rows: readonly ReminderRow[],
  first: IsoDay,
  last: IsoDay,
): ReadonlyMap<IsoDay, Owed> {
  const groups = owedByDay(rows, first, last)
  const all: Group = { amount: 0, names: new Set() }
  const through = new Map<IsoDay, Owed>()
  for (let day = first; day <= last; day = addDays(day, 1)) {
    const group = groups.get(day)
    if (group) add(group, all)
    if (all.names.size > 0) through.set(day, owedText(all))
  }
  return through
}

export function dueReminder(
  date: IsoDay,
  { amount, who }: Owed,
  settings: ReminderSettings,
  { today, hour = DUE_HOUR }: ReminderOptions,
): LocalReminder {
  return {
    id: `due-${date}`,
    date,
    hour,
    title: date === today ? 'حصّل اليوم' : 'يستحق اليوم',
    body: `${amountText(amount, settings)} من ${who}.`,
    route: '/customers',
  }
}

/** One for each day on which something falls due. Today's has what is late as well. */
export function dueReminders(
  rows: readonly ReminderRow[],
  settings: ReminderSettings,
  { today = isoDay(), days = REMINDER_DAYS, hour }: ReminderOptions = {},
): LocalReminder[] {
  return [...owedByDay(rows, today, addDays(today, days))]
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([day, group]) => dueReminder(day, owedText(group), settings, { today, hour }))
}
