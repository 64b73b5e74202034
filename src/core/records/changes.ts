/**
 * How a list came out of the one before it. The store says so whenever it replaces a list. Whoever keeps a figure
 * of the old one then mends it by the records that changed, however long the list is.
 */

/** An edited record is in both: its old version gone, its new one come. Apply `gone` first. */
export type Changes<Row> = { readonly gone: readonly Row[]; readonly come: readonly Row[] }

/** The latest steps by which one list became the next. */
export type History = { readonly steps: Changes<unknown>[]; stepsForgotten: number; recordsHeld: number }

/** One list's place in its history. */
export type Version = { readonly history: History; readonly at: number }

/** With more changed records than this, starting from nothing is no slower. */
const MOST_HELD = 1_000

const versions = new WeakMap<readonly unknown[], Version>()

const sizeOf = ({ gone, come }: Changes<unknown>) => gone.length + come.length

/** A list of which nothing was said begins a history of its own. */
export function versionOf(rows: readonly unknown[]): Version {
  let version = versions.get(rows)
  if (!version) {
    version = { history: { steps: [], stepsForgotten: 0, recordsHeld: 0 }, at: 0 }
    versions.set(rows, version)
  }
  return version
}

/** Says that `after` takes the place of `before`, and how it differs. */
export function noteChanges<Row>(before: readonly Row[], after: readonly Row[], changes: Changes<Row>): void {
  // The one empty list stands for many, and what became of one of them is not to be told of another.
  if (before.length === 0 || before === after) return
  const { history, at } = versionOf(before)
  const isLatest = at === history.stepsForgotten + history.steps.length
  if (!isLatest) return

  versions.set(after, { history, at: at + 1 })
  history.steps.push(changes)
  history.recordsHeld += sizeOf(changes)
  while (history.recordsHeld > MOST_HELD) {
    const forgotten = history.steps.shift()
    if (!forgotten) break
    history.stepsForgotten++
    history.recordsHeld -= sizeOf(forgotten)
  }
}

/** The steps between two versions, also back to an earlier one. Nothing where they are not known any more. */
export function stepsBetween<Row>(from: Version, to: Version): readonly Changes<Row>[] | undefined {
  const { steps, stepsForgotten } = from.history
  const [first, end] = from.at <= to.at ? [from.at, to.at] : [to.at, from.at]
  if (from.history !== to.history || first < stepsForgotten) return undefined
  const forwards = steps.slice(first - stepsForgotten, end - stepsForgotten) as Changes<Row>[]
  if (first === from.at) return forwards
  return forwards.reverse().map(({ gone, come }) => ({ gone: come, come: gone }))
}

export function changesBetween<Row>(
  before: readonly Row[],
  after: readonly Row[],
): readonly Changes<Row>[] | undefined {
  return stepsBetween(versionOf(before), versionOf(after))
}
