/** Who added, changed and deleted what. */
import { ACTION_LABEL, type ActivityItem } from '@/core/activity/feed'
import { groupBy } from '@/core/records/lists'
import { cleanText } from '@/core/records/record'
import { arabicIncludes } from '@/core/values/arabicText'
import { clockOf, type IsoDay, type IsoTime, isoDay, isoTime } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { finish } from '@/features/reports/finish'
import { qty, type Report, type ReportKit } from '@/features/reports/kit'
import { columnsFor, tableOf } from '@/features/reports/table'
import { keptActivity } from '@/store/views/kept/activity'

/**
 * One row of the per-person table. The three counts are named after the actions they count.
 */
type Person = {
  readonly name: string
  readonly create: number
  readonly edit: number
  readonly delete: number
}

const nameOf = ({ byName }: Pick<ActivityItem, 'byName'>) => cleanText(byName)

/** A time of the phone's own clock, as records write it. */
const instant = (day: IsoDay, clock: string): IsoTime => isoTime(new Date(`${day}T${clock}`))

export function buildActivity(kit: ReportKit): Report {
  const { target } = kit
  const all = keptActivity(kit.ledger)
  const { from, to } = kit.period
  // Records hold instants, while a period holds days, so its edges are taken on the phone's clock:
  // at UTC+2, a period from the 1st begins at 22:00 UTC the day before. With no first day the
  // start is an empty string, which sorts before every time and so sets no lower limit.
  const [start, end] = [from ? instant(from, '00:00:00.000') : '', instant(to, '23:59:59.999')]
  // Times are compared as text. An event without a time is refused by name, since '' would pass an
  // empty start. The target may be an exact id or part of a name.
  const events = all.filter(
    ({ at, by, byName = '' }) =>
      at !== '' && at >= start && at <= end && (!target || by === target || arabicIncludes(byName, target)),
  )
  // Some records keep only the name of who wrote them. Others tell whose name it is.
  const idOf = new Map<string | undefined, string>()
  // This reads all events, not just the chosen ones, so an id seen outside the period still helps.
  // If two ids share a name, the last one read wins.
  for (const event of all) {
    if (event.by && event.byName) idOf.set(nameOf(event), event.by)
  }
  // An event with id u1 and name A, and another with only the name A, both land under u1. Where no
  // id is known, the key becomes name:A, and the prefix keeps it apart from ids.
  const keyOf = (event: ActivityItem) => event.by || idOf.get(nameOf(event)) || `name:${nameOf(event) ?? ''}`
  // A group takes its name from its first event. The busiest person comes first, by the sum of the
  // three counts.
  const people = Array.from(groupBy(events, keyOf).values(), (own): Person => {
    const count = (asked: ActivityItem['action']) => own.filter(({ action }) => action === asked).length
    return {
      name: (own[0] && nameOf(own[0])) ?? 'غير معروف',
      create: count('create'),
      edit: count('edit'),
      delete: count('delete'),
    }
  }).sort((a, b) => b.create + b.edit + b.delete - (a.create + a.edit + a.delete))
  const deleted = sumOf(people, (person) => person.delete)

  const person = columnsFor<Person>(kit)
  const byPerson = tableOf(
    people,
    [
      person.text('الشخص', 'person', ({ name }) => name),
      person.number('أضاف', 'created', ({ create }) => create),
      person.number('عدّل', 'edited', ({ edit }) => edit),
      person.number('حذف', 'deleted', (each) => each.delete),
    ],
    (each) => ({ tone: each.delete > 0 ? 'warn' : undefined }),
  )
  const event = columnsFor<ActivityItem>(kit)
  // Rows stay in the order keptActivity gave them. Only the view of this table is used below, so
  // its columns carry no names for the digest.
  const latest = tableOf(
    events,
    [
      {
        label: 'الوقت',
        kind: 'date',
        text: ({ at }) => `${kit.day(isoDay(Date.parse(at)))} ${clockOf(at)}`,
      },
      event.text('الشخص', undefined, (each) => nameOf(each) ?? 'غير معروف'),
      event.text('الفعل', undefined, ({ action }) => ACTION_LABEL[action]),
      event.text('البيان', undefined, ({ label, detail }) => (detail ? `${label}، ${detail}` : label)),
    ],
    ({ action }) => ({ tone: action === 'delete' ? 'warn' : undefined }),
  )

  return finish(
    kit,
    {
      title: target ? `سجل النشاط: ${target}` : 'سجل النشاط',
      headline: [
        { label: 'الحركات', value: qty(events.length) },
        deleted > 0 && { label: 'منها حذف', value: qty(deleted), tone: 'warn' },
        { label: 'الأشخاص', value: qty(people.length) },
      ],
      sections: [
        { title: 'حسب الشخص', ...byPerson.view },
        { title: 'آخر الحركات', ...latest.view },
      ],
      href: '/activity',
    },
    {
      figures: {
        total: events.length,
        created: sumOf(people, ({ create }) => create),
        edited: sumOf(people, ({ edit }) => edit),
        deleted,
        people: people.length,
      },
      ...byPerson.digest,
    },
  )
}
