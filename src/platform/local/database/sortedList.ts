/**
 * A sorted list that is never changed. It is kept in runs, and a changed list shares all runs but one
 * with the old: one change among 100,000 items copies a few hundred, and every snapshot stays true.
 */

const RUN_LENGTH = 256

/** No two different items may compare as equal. */
export type Comparator<Item> = (a: Item, b: Item) => number

export class SortedList<Item> {
  readonly size: number
  private readonly compare: Comparator<Item>
  /** None of them is empty. */
  private readonly runs: readonly (readonly Item[])[]

  private constructor(compare: Comparator<Item>, runs: readonly (readonly Item[])[], size: number) {
    this.compare = compare
    this.runs = runs
    this.size = size
  }

  static ofSorted<Item>(items: readonly Item[], compare: Comparator<Item>): SortedList<Item> {
    const runs: Item[][] = []
    for (let start = 0; start < items.length; start += RUN_LENGTH) {
      runs.push(items.slice(start, start + RUN_LENGTH))
    }
    return new SortedList(compare, runs, items.length)
  }

  toArray(): Item[] {
    return ([] as Item[]).concat(...this.runs)
  }

  count(isCounted: (item: Item) => boolean): number {
    let count = 0
    for (const run of this.runs) count += run.filter(isCounted).length
    return count
  }

  first(count: number): SortedList<Item> {
    if (count >= this.size) return this
    const items: Item[] = []
    for (const run of this.runs) {
      if (items.length === count) break
      items.push(...run.slice(0, count - items.length))
    }
    return SortedList.ofSorted(items, this.compare)
  }

  /** The item for which `order` gives 0. It must be negative for the items before that one. */
  find(order: (item: Item) => number): Item | undefined {
    const { runIndex, offset } = this.placeWhere(order)
    const found = this.runs[runIndex]?.[offset]
    return found !== undefined && order(found) === 0 ? found : undefined
  }

  /** How many items come before this one. */
  indexOf(item: Item): number {
    const { runIndex, offset } = this.placeOf(item)
    let index = offset
    for (let earlier = 0; earlier < runIndex; earlier++) index += this.runs[earlier]?.length ?? 0
    return index
  }

  /** The list with the item, which takes the place of an equal one. */
  with(item: Item): SortedList<Item> {
    return this.spliced(item, [item])
  }

  without(item: Item): SortedList<Item> {
    return this.spliced(item, [])
  }

  private spliced(item: Item, inserted: readonly Item[]): SortedList<Item> {
    const { runIndex, offset } = this.placeOf(item)
    const run = this.runs[runIndex]?.slice() ?? []
    const found = run[offset]
    const removed = found !== undefined && this.compare(found, item) === 0 ? 1 : 0
    run.splice(offset, removed, ...inserted)

    const runs = this.runs.slice()
    if (run.length === 0) runs.splice(runIndex, 1)
    else if (run.length < 2 * RUN_LENGTH) runs[runIndex] = run
    else runs.splice(runIndex, 1, run.slice(0, RUN_LENGTH), run.slice(RUN_LENGTH))
    return new SortedList(this.compare, runs, this.size - removed + inserted.length)
  }

  private placeOf(item: Item): { runIndex: number; offset: number } {
    return this.placeWhere((other) => this.compare(other, item))
  }

  private placeWhere(order: (item: Item) => number): { runIndex: number; offset: number } {
    const runsBefore = countWhile(this.runs, (run) => order(run[run.length - 1] as Item) < 0)
    const runIndex = Math.max(Math.min(runsBefore, this.runs.length - 1), 0)
    const offset = countWhile(this.runs[runIndex] ?? [], (other) => order(other) < 0)
    return { runIndex, offset }
  }
}

/** The length of the list's head for which `holds` is true, found by halving. */
function countWhile<Item>(items: readonly Item[], holds: (item: Item) => boolean): number {
  let low = 0
  let high = items.length
  while (low < high) {
    const middle = (low + high) >>> 1
    if (holds(items[middle] as Item)) low = middle + 1
    else high = middle
  }
  return low
}
