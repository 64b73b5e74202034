/** Things that look as if they had been written down twice. */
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
  // Nearly every item is alone under its key, and a list for each of them would take most of the time.
  const firsts = new Map<string, Item>()
  const byKey = new Map<string, Item[]>()
  for (const item of items) {
    const key = keyOf(item)
    if (!key) continue
    const first = firsts.get(key)
    const alike = byKey.get(key)
    if (!first) firsts.set(key, item)
    else if (alike) alike.push(item)
    else byKey.set(key, [first, item])
  }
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
