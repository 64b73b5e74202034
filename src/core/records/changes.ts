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

/** What became of one version until another, which may be the earlier. Nothing where that is not known any more. */
export function changesSince<Row>(from: Version, to: Version): Changes<Row> | undefined {
  const { steps, stepsForgotten } = from.history
  const [first, end] = from.at <= to.at ? [from.at, to.at] : [to.at, from.at]
  if (from.history !== to.history || first < stepsForgotten) return undefined
  const changes = joined(steps.slice(first - stepsForgotten, end - stepsForgotten) as Changes<Row>[])
  return first === from.at ? changes : { gone: changes.come, come: changes.gone }
}

/** A record that came and went again is in neither. */
function joined<Row>(steps: readonly Changes<Row>[]): Changes<Row> {
  const [only] = steps
  if (only && steps.length === 1) return only
  const [gone, come] = [new Set<Row>(), new Set<Row>()]
  for (const step of steps) {
    for (const row of step.gone) if (!come.delete(row)) gone.add(row)
    for (const row of step.come) if (!gone.delete(row)) come.add(row)
  }
  return { gone: [...gone], come: [...come] }
}

export function changesBetween<Row>(before: readonly Row[], after: readonly Row[]): Changes<Row> | undefined {
  return changesSince(versionOf(before), versionOf(after))
}
