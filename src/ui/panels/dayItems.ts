/** A list of records as panels of one day each, item by item: the day's head, then its rows. */
import { groupBy } from '@/core/records/lists'
import { compareText } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'

export type DayItem<Row> =
  | { readonly kind: 'day'; readonly day: IsoDay; readonly rows: readonly Row[] }
  | { readonly kind: 'row'; readonly row: Row; readonly endsDay: boolean }

/** The newest day first. Within a day the rows keep their order. */
export function dayItems<Row>(rows: readonly Row[], dayOf: (row: Row) => IsoDay): DayItem<Row>[] {
  const days = [...groupBy(rows, dayOf)].sort(([a], [b]) => compareText(b, a))
  return days.flatMap(([day, ofDay]): DayItem<Row>[] => [
    { kind: 'day', day, rows: ofDay },
    ...ofDay.map((row, at): DayItem<Row> => ({ kind: 'row', row, endsDay: at === ofDay.length - 1 })),
  ])
}
