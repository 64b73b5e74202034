/**
 * What became of a record whose write was answered with nobody listening, because the app had been closed.
 * The database's client no longer tells; what the database holds does.
 */
import { BUSINESS_COLLECTIONS } from '@/core/books'
import { NO_ROWS } from '@/core/records/lists'
import { changesWithin, isEqual } from '@/core/records/unchanged'
import { DELETE_KIND_ORDER, KIND_COLLECTION } from '@/core/trash/targets'
import { collection, doc, getDb, getDoc, getDocs, query, where } from '@/platform/database/database'
import type { DocumentData } from '@/platform/database/types'
import { applyDemoOp, demoOpOf } from '@/store/demo/demoOp'
import { type KeptStep, stepOf } from './keptSteps'
import { collectionAt, kindAt } from './notes'
import { refusalOf } from './refusalCode'

type Outcome = 'there' | 'missing' | 'unreached' | 'denied' | 'unknown'

/** One write of an earlier run. */
type Write = {
  /** The path of the document that it made. */
  readonly makes?: string
  /** All that it wrote; empty where the device had no room for it. */
  readonly steps: readonly KeptStep[]
}

/** What became of each of these writes, which come oldest first. */
export async function outcomesOf(writes: readonly Write[]): Promise<readonly Outcome[]> {
  const telling = tellingSteps(writes)
  const found = await Promise.all(
    writes.map(({ makes }, place) => {
      const own = telling[place]
      if (own) return isMaking(own) ? outcomeOf(own.path) : outcomeOfChange(own)
      return makes ? outcomeOf(makes) : 'unknown'
    }),
  )

  /** What would be there, or otherwise, without a refusal. */
  const lost = new Set<string | undefined>()
  return found.map((outcome, place) => {
    const own = telling[place]
    const { makes, steps = NO_ROWS } = writes[place] ?? {}
    const later = writes.slice(place + 1).filter((_, at) => found[place + 1 + at] === 'there')
    if (outcome === 'missing' && own && isTakenBack(own, later)) return 'there'
    // What was changed of a refused record can only be refused too, and that it is gone says nothing of its deletion.
    const isOfLost = own && lost.has(own.path) && (outcome === 'unknown' || own.change.does === 'delete')
    if (outcome !== 'missing' && !isOfLost) return outcome
    for (const path of [makes, own?.path, ...madeBy(steps)]) lost.add(path)
    return 'missing'
  })
}

/** Of each write, the step whose document says whether it was kept. */
function tellingSteps(writes: readonly Write[]): (KeptStep | undefined)[] {
  const writtenLater = new Set<string>()
  const lastFirst = [...writes].reverse().map(({ steps }) => {
    // What is restored lies in the trash until then, and would pass for deleted since.
    const restored = steps.find(({ path, change }) => change.does === 'delete' && kindAt(path) === 'trash')
    const [own] = steps
    // A sale that was edited since may be there by its edit alone: its payment tells.
    const isOwn = !own || !isMaking(own) || !writtenLater.has(own.path)
    const other = isOwn ? undefined : steps.find((step) => isMaking(step) && !writtenLater.has(step.path))
    for (const { path } of steps) writtenLater.add(path)
    return restored ?? other ?? own
  })
  return lastFirst.reverse()
}

function isMaking({ change, before }: KeptStep): boolean {
  return !before && change.does === 'set' && !change.options
}

/** The paths of the documents that a write made. */
export function madeBy(steps: readonly KeptStep[]): string[] {
  return steps.filter(isMaking).map(({ path }) => path)
}

/** What lies in the trash counts as there. "unreached" may be asked again; "denied" is for what the user may not read, and "unknown" for what is no record. */
export async function outcomeOf(path: string): Promise<Outcome> {
  const name = collectionAt(path, BUSINESS_COLLECTIONS)
  const [, shop, , id = ''] = path.split('/')
  if (!name) return 'unknown'
  const found = await answerOf(async () => {
    const record = await getDoc(doc(getDb(), path))
    return { ...record.metadata, isThere: record.exists() }
  })
  const hasTrash = DELETE_KIND_ORDER.some((kind) => KIND_COLLECTION[kind] === name)
  if (found !== 'missing' || !hasTrash) return found

  // Another phone may have deleted it since.
  return answerOf(async () => {
    const trash = collection(getDb(), `users/${shop}/trash`)
    const deletions = await getDocs(query(trash, where('docId', '==', id)))
    return { ...deletions.metadata, isThere: !deletions.empty }
  })
}

/**
 * The same of a record that was changed or deleted. "unknown" where it says by now neither what it did before nor what was
 * written.
 */
function outcomeOfChange(step: KeptStep): Promise<Outcome> {
  return answerOf(async () => {
    const record = await getDoc(stepOf(step).ref)
    // Of an item of the trash it isn't kept what it said, since the store doesn't know it.
    if (step.change.does === 'delete') return { ...record.metadata, isThere: !record.exists() }

    const now = record.data() ?? {}
    const { before, written, changed } = effectOf(step)
    return {
      ...record.metadata,
      isThere: says(now, written, changed),
      isUnclear: !says(now, before, changed),
    }
  })
}

/** Whether his own later writes have left the record as it had been: that it says so is no sign of a refusal then. */
function isTakenBack(own: KeptStep, later: readonly Write[]): boolean {
  const { before, changed } = effectOf(own)
  const hasUndone = (step: KeptStep) => {
    if (step.path !== own.path) return false
    // Made anew since.
    if (own.change.does === 'delete') return true
    const after = effectOf(step)
    return changed.every((name) => after.changed.includes(name)) && says(after.written, before, changed)
  }
  return later.some(({ steps }) => steps.some(hasUndone))
}

type Effect = {
  readonly before: DocumentData
  readonly written: DocumentData
  readonly changed: readonly string[]
}

export function effectOf(step: KeptStep): Effect {
  const { ref, change } = stepOf(step)
  const before: DocumentData = { ...step.before }
  const written = applyDemoOp(before, demoOpOf(ref.path, change)) ?? {}
  return { before, written, changed: Object.keys(changesWithin(before, written)) }
}

function says(now: DocumentData, then: DocumentData, names: readonly string[]): boolean {
  return names.every((name) => isEqual(then[name], now[name]))
}

type Look = { readonly isThere: boolean; readonly isUnclear?: boolean; readonly fromCache: boolean }

async function answerOf(look: () => Promise<Look>): Promise<Outcome> {
  try {
    const { isThere, isUnclear, fromCache } = await look()
    if (isThere) return 'there'
    if (fromCache) return 'unreached'
    return isUnclear ? 'unknown' : 'missing'
  } catch (error) {
    const code = refusalOf(error)
    if (code === 'network') return 'unreached'
    return code === 'permission' ? 'denied' : 'unknown'
  }
}
