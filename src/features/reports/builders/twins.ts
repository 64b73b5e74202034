/** Things that look as if they had been written down twice. */
import { groupBy } from '@/core/records/lists'
import { compareText } from '@/core/values/arabicText'
import { daysBetween, type IsoDay } from '@/core/values/days'

const DAYS_APART = 2

/** The items of one key that lie within two days of the one before them. An empty key is like no other. */
export function twins<Item>(
  items: readonly Item[],
  keyOf: (item: Item) => string,
  dayOf: (item: Item) => IsoDay,
  idOf: (item: Item) => string,
): Item[][] {
  const byKey = groupBy(items, (item) => keyOf(item) || undefined)
  const clusters = [...byKey.values()].flatMap((alike) => {
    const found: Item[][] = []
    let last: IsoDay | undefined
    for (const item of alike.sort(
      (a, b) => compareText(dayOf(a), dayOf(b)) || compareText(idOf(a), idOf(b)),
    )) {
      if (last !== undefined && daysBetween(last, dayOf(item)) <= DAYS_APART) found.at(-1)?.push(item)
      else found.push([item])
      last = dayOf(item)
    }
    return found
  })
  return clusters.filter(({ length }) => length > 1)
}
