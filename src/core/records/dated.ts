/** The records of a long list by their days, so that a day, a month or the newest few cost what they hold. */

import { compareText } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import { groupedBy, kept, NO_ROWS, type Rows } from './lists'
import { newestFirst, type StoredRecord } from './record'
import { headLength } from './sorted'

type Dated = StoredRecord & { readonly date: IsoDay }

/** All of them give the newest record first. */
export type DatedLists<Row> = {
  readonly on: (rows: Rows<Row>, day: IsoDay) => readonly Row[]
  /** Both days are included; an absent one leaves that end open. */
  readonly between: (rows: Rows<Row>, from?: IsoDay, to?: IsoDay) => readonly Row[]
  /** Day by day. A day of which nothing changed stays the same list, as `perList` needs it. */
  readonly days: (rows: Rows<Row>, from?: IsoDay, to?: IsoDay) => readonly (readonly Row[])[]
  readonly newest: (rows: Rows<Row>, most: number) => Row[]
}

/** The newest day first. A day stays on after its last record has gone, and then has none. */
const daysOf = kept<Dated, IsoDay[]>(
  (rows) => [...new Set(rows.map(({ date }) => date))].sort((a, b) => compareText(b, a)),
  (days, { come }) => {
    for (const { date } of come) {
      const at = headLength(days, (day) => day > date)
      if (days[at] !== date) days.splice(at, 0, date)
    }
    return days
  },
)

export function datedLists<Row extends Dated>(): DatedLists<Row> {
  const byDay = groupedBy<Row, IsoDay>(({ date }) => date, newestFirst)
  const on = (rows: Rows<Row>, day: IsoDay) => byDay(rows).get(day) ?? NO_ROWS
  function days(rows: Rows<Row>, from?: IsoDay, to?: IsoDay) {
    const all = daysOf(rows)
    const first = to ? headLength(all, (day) => day > to) : 0
    const end = from ? headLength(all, (day) => day >= from) : all.length
    return all.slice(first, end).map((day) => on(rows, day))
  }
  return {
    on,
    days,
    between: (rows, from, to) => days(rows, from, to).flat(),
    newest(rows, most) {
      const found: Row[] = []
      for (const day of daysOf(rows)) {
        if (found.length >= most) break
        found.push(...on(rows, day))
      }
      return found.slice(0, most)
    },
  }
}
