/**
 * What became of a record whose write was answered with nobody listening, because the app had been closed.
 * The database's client no longer tells; what the database holds does.
 */
import { BUSINESS_COLLECTIONS } from '@/core/books'
import { NO_ROWS } from '@/core/records/lists'
import { changesWithin, isEqual } from '@/core/records/unchanged'
import { DELETE_KIND_ORDER, KIND_COLLECTION } from '@/core/trash/targets'
import { collection, doc, getDb, getDoc, getDocs, query, where } from '@/platform/database/database'
import type { DocumentData, SnapshotMetadata } from '@/platform/database/types'
import { applyDemoOp, demoOpOf } from '@/store/demo/demoOp'
import { type KeptStep, stepOf } from './keptSteps'
import { collectionAt, kindAt } from './notes'
import { refusalOf } from './refusalCode'
import { isMaking } from './steps'

type Outcome = 'there' | 'missing' | 'unreached' | 'denied' | 'unknown'

/** One write of an earlier run. */
type Write = {
  /** The path of the document that it made. */
  readonly makes?: string
  /** All that it wrote; empty where the device had no room for it. */
  readonly steps: readonly KeptStep[]
}

/** With what the database says of it: by its telling step, or else by the document that it made. */
type Answered = Write &
  (
    | { readonly own: KeptStep; readonly answer: Found | Outcome }
    | { readonly own?: undefined; readonly answer: Outcome }
  )

type Judged = Answered & { readonly outcome: Outcome }

/** What became of each of these writes, which come oldest first. `since` gives those that he has made after them, also during the search. */
export async function outcomesOf(
  writes: readonly Write[],
  since: () => readonly Write[] = () => NO_ROWS,
): Promise<readonly Outcome[]> {
  const telling = tellingSteps([...writes, ...since()])
  const answered = await Promise.all(writes.map((write, place) => withAnswer(write, telling[place])))
  return withAllLost(judged(answered, since()))
}

async function withAnswer(write: Write, own: KeptStep | undefined): Promise<Answered> {
  const { makes, steps } = write
  if (!own) return { ...write, answer: makes ? await outcomeOf(makes) : 'unknown' }
  // What is restored lies in the trash until then, and would pass for deleted since.
  const asksRecord = !isMaking(own) || steps.some(isOutOfTrash)
  return { ...write, own, answer: await (asksRecord ? recordNow(own.path) : outcomeOf(own.path)) }
}

/** Each write by itself, the last one first: what was kept of it says what he has changed again since the others. */
function judged(answered: readonly Answered[], since: readonly Write[]): readonly Judged[] {
  const later = since.flatMap(({ steps }) => steps)
  const earlier = [...answered]
  const lastFirst: Judged[] = []
  for (let write = earlier.pop(); write; write = earlier.pop()) {
    const outcome = write.own ? outcomeOfStep(write.own, write.answer, earlier, later) : write.answer
    if (outcome !== 'missing') later.push(...write.steps)
    lastFirst.push({ ...write, outcome })
  }
  return lastFirst.reverse()
}

/** What was changed of a refused record can only be refused too, and that it is gone says nothing of its deletion. */
function withAllLost(writes: readonly Judged[]): readonly Outcome[] {
  /** What would be there, or otherwise, without a refusal. */
  const lost = new Set<string | undefined>()
  return writes.map(({ makes, steps, own, outcome }) => {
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
    const [own] = steps
    // A sale that was edited since may be there by its edit alone: its payment tells.
    const isOwn = !own || !isMaking(own) || !writtenLater.has(own.path)
    const other = isOwn ? undefined : steps.find((step) => isMaking(step) && !writtenLater.has(step.path))
    for (const { path } of steps) writtenLater.add(path)
    return other ?? own
  })
  return lastFirst.reverse()
}

const isOutOfTrash = ({ path, change }: KeptStep) => change.does === 'delete' && kindAt(path) === 'trash'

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
    return whether(record.exists(), record.metadata)
  })
  const hasTrash = DELETE_KIND_ORDER.some((kind) => KIND_COLLECTION[kind] === name)
  if (found !== 'missing' || !hasTrash) return found

  // Another phone may have deleted it since.
  return answerOf(async () => {
    const trash = collection(getDb(), `users/${shop}/trash`)
    const deletions = await getDocs(query(trash, where('docId', '==', id)))
    return whether(!deletions.empty, deletions.metadata)
  })
}

type Found = { readonly now: DocumentData | undefined }

/** The record as the server has it. */
function recordNow(path: string): Promise<Found | Outcome> {
  return answerOf(async () => {
    const record = await getDoc(doc(getDb(), path))
    return record.metadata.fromCache ? 'unreached' : { now: record.data() }
  })
}

/**
 * What the record says of a step, by the fields alone that he has not written again since: that he took something back himself is
 * no sign of a refusal. Where it isn't certain, nobody is alarmed.
 */
function outcomeOfStep(
  own: KeptStep,
  found: Found | Outcome,
  earlier: readonly Write[],
  later: readonly KeptStep[],
): Outcome {
  const since = later.filter(({ path }) => path === own.path)
  const isDeleted = (step: KeptStep) => step.change.does === 'delete'
  if (typeof found === 'string') return found === 'missing' && since.some(isDeleted) ? 'unknown' : found
  const { now } = found
  if (isDeleted(own)) {
    if (!now) return 'there'
    return since.every(isDeleted) ? 'missing' : 'unknown'
  }

  const { before, written, changed } = effectOf(own)
  const changedSince = new Set(since.flatMap((step) => effectOf(step).changed))
  const left = changed.filter((name) => !changedSince.has(name))
  const isGone = !now && own.before
  if (isGone || left.length === 0) return 'unknown'
  if (says(now, written, left)) return 'there'

  // Where several changes were refused, it says what it did before the first of them.
  let then = before
  const changes = earlier.flatMap(({ steps }) => steps).filter(({ path }) => path === own.path)
  while (!says(now, then, left)) {
    const last = changes.pop()
    if (!last) return 'unknown'
    const effect = effectOf(last)
    then = { ...then, ...Object.fromEntries(effect.changed.map((name) => [name, effect.before[name]])) }
  }
  return 'missing'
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

function says(now: DocumentData | undefined, then: DocumentData, names: readonly string[]): boolean {
  return names.every((name) => isEqual(then[name], now?.[name]))
}

function whether(isThere: boolean, { fromCache }: SnapshotMetadata): Outcome {
  if (isThere) return 'there'
  return fromCache ? 'unreached' : 'missing'
}

async function answerOf<Answer>(look: () => Promise<Answer>): Promise<Answer | Outcome> {
  try {
    return await look()
  } catch (error) {
    const code = refusalOf(error)
    if (code === 'network') return 'unreached'
    return code === 'permission' ? 'denied' : 'unknown'
  }
}
