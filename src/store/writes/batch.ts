/** Writes that are kept or refused together. The journal lists a batch as one entry, and sends it again whole. */
import { BUSINESS_COLLECTIONS, type BusinessCollection, COLLECTIONS, type RecordOf } from '@/core/books'
import { NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId, StoredRecord } from '@/core/records/record'
import { type IsoDay, isoTime } from '@/core/values/days'
import { anyDayLockProblem, LedgerRefusal, refuseIf } from '@/core/values/refusal'
import type { DocumentReference, SetOptions, WriteBatch } from '@/platform/database/types'
import { DemoBatch } from '@/store/demo/demoBatch'
import { DEMO_NO_FIRESTORE, isDemo } from '@/store/demo/demoMode'
import { applyDemoOp, demoOpOf } from '@/store/demo/demoOp'
import { getData } from '@/store/state/snapshot'
import { attributed, isWriteStamp } from './attribution'
import { writeBatch } from './database'
import { fieldDelete } from './fieldValues'
import { setKeptSender } from './journal'
import { type KeptStep, keptSteps, stepOf } from './keptSteps'
import { type BatchItem, collectionAt, describeBatch, describePath, kindAt, type WriteNote } from './notes'
import { userDoc } from './paths'
import type { RefusalCode } from './refusalCode'
import { refuseWhileRestoring } from './replacingBooks'
import { addStep, areDoneAnew, type Change, isMaking, isWhole, type Step, stepsToResend } from './steps'
import { documentBeforeWrite, rowBeforeWrite } from './storedRows'
import { trackWrite } from './tracking'
import { refuseWhileViewing } from './viewAs'

/** Well below the 500 writes that the database takes in one batch. */
export const BATCH_SIZE = 400

const NOT_ITS_BOOKS = 'لم يُرسل، لأن الدفتر تغيّر. أرسل أولًا ما لم يُحفظ قبله، أو راجعه وسجّله من جديد.'

const stepsByBatch = new WeakMap<WriteBatch, Step[]>()

/** By which refusal the server says that another phone was there before. */
const droppedWhen = new WeakMap<WriteBatch, RefusalCode>()

const besides = new WeakMap<WriteBatch, WriteBatch>()

/**
 * Fill it through the functions below only: what is added past them is lost to a retry. The first write is the
 * document that the batch is about.
 */
export function batch(): WriteBatch {
  return isDemo() ? new DemoBatch() : new GrowingBatch()
}

/**
 * The database takes 500 writes at most in one batch. A document of hundreds of lines needs more, and is cut in
 * the order of its writes: what must never be parted comes first.
 */
class GrowingBatch implements WriteBatch {
  private readonly parts: WriteBatch[] = [writeBatch()]
  private size = 0
  private refused: readonly boolean[] = []

  set(ref: DocumentReference, data: object, options?: SetOptions): this {
    this.part().set(ref, data, options)
    return this
  }

  update(ref: DocumentReference, fields: object): this {
    this.part().update(ref, fields)
    return this
  }

  delete(ref: DocumentReference): this {
    this.part().delete(ref)
    return this
  }

  /** Not async: what the client throws back at once must reach the caller. Fails when all parts are answered. */
  commit(): Promise<void> {
    return Promise.allSettled(this.parts.map((part) => part.commit())).then((answers) => {
      this.refused = answers.map(({ status }) => status === 'rejected')
      const refusal = answers.find((answer) => answer.status === 'rejected')
      if (refusal) throw refusal.reason
    })
  }

  /** Whether the part with the write at this place was refused, while others may have landed. */
  isRefused(place: number): boolean {
    return this.refused[Math.floor(place / BATCH_SIZE)] ?? true
  }

  private part(): WriteBatch {
    if (this.size > 0 && this.size % BATCH_SIZE === 0) this.parts.push(writeBatch())
    this.size++
    return this.parts[this.parts.length - 1] as WriteBatch
  }
}

export function batchPut<Name extends BusinessCollection>(
  writes: WriteBatch,
  name: Name,
  record: RecordOf<Name>,
): void {
  refuseWhileViewing()
  const ref = userDoc(name, record.id)
  add(writes, ref, { does: 'set', data: attributed(name, record) })
}

/**
 * Writes the fields that the record names, except the kept ones, which other phones may be changing (a
 * product's stock). A field named without a value is deleted; one that is not named stays as it is stored.
 */
export function batchPutKeeping<Name extends BusinessCollection>(
  writes: WriteBatch,
  name: Name,
  record: RecordOf<Name>,
  kept: readonly string[],
): void {
  refuseWhileViewing()
  const given = Object.entries(attributed(name, record)).filter(
    ([field]) => isWriteStamp(field) || !kept.includes(field),
  )
  const data = deletingAbsent(Object.fromEntries(given))
  add(writes, userDoc(name, record.id), { does: 'set', data, options: { mergeFields: Object.keys(data) } })
}

/** Changes some fields of a record, without stamps. If the record is gone, the database refuses the whole batch. */
export function batchUpdate(
  writes: WriteBatch,
  name: BusinessCollection,
  id: RecordId,
  fields: object,
): void {
  batchUpdateAt(writes, userDoc(name, id), fields)
}

/**
 * For what any phone does as soon as it notices. The batch takes this record away, and is dropped whole, without a word
 * to the user, where another phone has done so before.
 */
export function batchOnlyWith(writes: WriteBatch, name: BusinessCollection, id: RecordId): void {
  droppedWhen.set(writes, 'missing')
  batchUpdate(writes, name, id, { updatedAt: isoTime() })
}

/**
 * For what follows from a batch on records that others may be editing: it is committed with it, and dropped alone, without
 * a word to the user, where the access rules say that they have.
 */
export function beside(writes: WriteBatch): WriteBatch {
  if (writes instanceof DemoBatch) return writes
  const known = besides.get(writes)
  if (known) return known
  const other = batch()
  besides.set(writes, other)
  droppedWhen.set(other, 'permission')
  return other
}

/**
 * For lines that follow from a batch: the database can't change one of them alone. The server keeps those of whoever has edited
 * the record since this device saw it.
 */
export function batchLines(writes: WriteBatch, name: BusinessCollection, id: RecordId, lines: object): void {
  const { updatedAt: linesAsOf = '' } = rowBeforeWrite(name, id) ?? {}
  batchReplace(beside(writes), name, id, { ...lines, linesAsOf })
}

/** Whether one more write is kept or refused together with all the others. */
export function hasRoom(writes: WriteBatch): boolean {
  return writes instanceof DemoBatch || (stepsByBatch.get(writes)?.length ?? 0) < BATCH_SIZE
}

/**
 * Like `batchUpdate`, but a record that is gone refuses nothing: it leaves a stub, which the store passes over.
 * A field without a value is deleted.
 */
export function batchMerge(writes: WriteBatch, name: BusinessCollection, id: RecordId, fields: object): void {
  batchMergeAt(writes, userDoc(name, id), fields)
}

/**
 * Like `batchMerge`, but a map is replaced whole: a merge would leave the entries standing that are missing from it.
 */
export function batchReplace(
  writes: WriteBatch,
  name: BusinessCollection,
  id: RecordId,
  fields: object,
): void {
  refuseWhileViewing()
  const data = deletingAbsent(fields)
  add(writes, userDoc(name, id), { does: 'set', data, options: { mergeFields: Object.keys(data) } })
}

export function batchDelete(writes: WriteBatch, name: BusinessCollection, id: RecordId): void {
  batchDeleteAt(writes, userDoc(name, id))
}

/** Writes a document whole and as it is given, without stamps. */
export function batchPutAt(writes: WriteBatch, ref: DocumentReference, data: object): void {
  refuseWhileViewing(ref.path)
  add(writes, ref, { does: 'set', data })
}

/** Merges maps field by field, and makes the document if it is missing. A top field without a value is deleted. */
export function batchMergeAt(writes: WriteBatch, ref: DocumentReference, fields: object): void {
  refuseWhileViewing(ref.path)
  add(writes, ref, { does: 'set', data: deletingAbsent(fields), options: { merge: true } })
}

/** Changes a document that exists. A name with dots reaches into a map; a field without a value is passed over. */
export function batchUpdateAt(writes: WriteBatch, ref: DocumentReference, fields: object): void {
  refuseWhileViewing(ref.path)
  add(writes, ref, { does: 'update', data: fields })
}

export function batchDeleteAt(writes: WriteBatch, ref: DocumentReference): void {
  refuseWhileViewing(ref.path)
  add(writes, ref, { does: 'delete' })
}

/** By id, what was stored of each record that a batch writes, and what it leaves there. */
export type Changes<Row> = ReadonlyMap<RecordId, { readonly before?: Row; readonly after?: Row }>

export function changesIn<Name extends BusinessCollection>(
  writes: WriteBatch,
  name: Name,
): Changes<RecordOf<Name>> {
  type Row = RecordOf<Name> | undefined
  const changes = new Map<RecordId, { readonly before: Row; readonly after: Row }>()
  for (const { ref, change, before: stored } of stepsByBatch.get(writes) ?? []) {
    if (!collectionAt(ref.path, [name])) continue
    const { before, after } = changes.get(ref.id) ?? { before: stored as Row, after: stored as Row }
    changes.set(ref.id, { before, after: applyDemoOp(after, demoOpOf(ref.path, change)) as Row })
  }
  return changes
}

/** The rows as the batch leaves them. */
export function listAfter<Row extends StoredRecord>(rows: Rows<Row>, changes: Changes<Row>): Row[] {
  const others = (rows ?? NO_ROWS).filter(({ id }) => !changes.has(id))
  return [...others, ...[...changes.values()].flatMap(({ after }) => after ?? [])]
}

/** Ends when the store shows the batch. */
export async function commitBatch(writes: WriteBatch): Promise<void> {
  // One that was begun before a demo started, or before it ended, is meant for books that are open no more.
  if (writes instanceof DemoBatch !== isDemo()) throw new LedgerRefusal(DEMO_NO_FIRESTORE)
  if (writes instanceof DemoBatch) return writes.apply()

  const other = besides.get(writes)
  await Promise.all([commitAlone(writes), other && commitAlone(other)])
}

async function commitAlone(writes: WriteBatch): Promise<void> {
  const steps = stepsByBatch.get(writes) ?? []
  if (steps.length === 0) return
  const refused = () =>
    steps.filter((_, place) => !(writes instanceof GrowingBatch) || writes.isRefused(place))
  await trackWrite({
    note: noteOf(steps),
    makes: madeBy(steps),
    removes: steps.filter(({ change }) => change.does === 'delete').map(({ ref }) => ref.path),
    droppedWhen: droppedWhen.get(writes),
    start: () => writes.commit(),
    retry: () => resend(steps, refused()),
    keep: () => keptSteps(steps, refused()),
    isOnePiece: steps.length <= BATCH_SIZE,
  })
}

function noteOf(steps: readonly Step[]): WriteNote {
  const [only, ...others] = steps
  return only && others.length === 0
    ? describePath(only.ref.path, only.item.row, BUSINESS_COLLECTIONS, only.item.removed)
    : describeBatch(steps.map(({ item }) => item))
}

function madeBy([own]: readonly Step[]): string | undefined {
  return own && isMaking(own) ? own.ref.path : undefined
}

async function resend(steps: readonly Step[], refused: readonly Step[]): Promise<void> {
  const left = stepsToResend(steps, refused)
  if (left.length === 0) return refuseIf(areDoneAnew(steps) ? null : NOT_ITS_BOOKS)
  for (const { ref } of left) refuseWhileViewing(ref.path)
  refuseIf(anyDayLockProblem(left.map(dayOf), getData().settings?.booksClosedThrough))
  await commitBatch(batchOf(left, addKnown))
}

setKeptSender(async (kept) => {
  refuseIf(isLoading(kept) ? 'لم تكتمل قراءة الدفتر بعد. حاول بعد لحظة.' : null)
  const steps = kept.map((step) => {
    const { ref, change, before } = stepOf(step)
    return { ref, change, before, item: itemOf(ref, change, before) }
  })
  await resend(
    steps,
    steps.filter((_, place) => !kept[place]?.landed),
  )
})

/** What is not there yet would pass for changed since, or for gone. */
function isLoading(steps: readonly KeptStep[]): boolean {
  const books = getData()
  const needsCounters = steps.some(({ path }) => kindAt(path) === 'counters')
  const hasAll = books.isComplete && books.settings && COLLECTIONS.every((name) => books[name])
  return !hasAll || (needsCounters && books.counters === undefined)
}

/** The day of a record that comes or goes. A partial change may be a mere mark, which no closed period stops. */
function dayOf({ change, item: { row } }: Step): IsoDay | undefined {
  const comesOrGoes = change.does === 'delete' || isWhole(change)
  return comesOrGoes && row && 'date' in row ? (row.date as IsoDay) : undefined
}

/**
 * Any number of writes, in their order, in batches of 400. `add` makes the one write of an item.
 * All batches are filled before the first is committed, and committed without a pause between them: a bad
 * item stops everything, and a switch of business cannot fall into the middle.
 */
export async function commitInBatches<Item>(
  items: readonly Item[],
  addItem: (writes: WriteBatch, item: Item) => void,
): Promise<void> {
  const batches: WriteBatch[] = []
  for (let start = 0; start < items.length; start += BATCH_SIZE) {
    batches.push(batchOf(items.slice(start, start + BATCH_SIZE), addItem))
  }
  await Promise.all(batches.map(commitBatch))
}

export function batchOf<Item>(
  items: readonly Item[],
  addItem: (writes: WriteBatch, item: Item) => void,
): WriteBatch {
  const writes = batch()
  for (const item of items) addItem(writes, item)
  return writes
}

export function deletingAbsent(fields: object): object {
  return Object.fromEntries(
    Object.entries(fields).map(([field, value]) => [field, value === undefined ? fieldDelete() : value]),
  )
}

function add(writes: WriteBatch, ref: DocumentReference, change: Change): void {
  const before = documentBeforeWrite(ref)
  addKnown(writes, { ref, change, item: itemOf(ref, change, before), before })
}

function addKnown(writes: WriteBatch, step: Step): void {
  refuseWhileRestoring(step.ref.path)
  addStep(writes, step)
  const steps = stepsByBatch.get(writes) ?? []
  steps.push(step)
  stepsByBatch.set(writes, steps)
}

function itemOf({ path }: DocumentReference, change: Change, before: object | undefined): BatchItem {
  const kind = kindAt(path)
  if (change.does === 'delete') return { kind, row: before, removed: true }
  return { kind, row: isWhole(change) ? change.data : { ...before, ...change.data } }
}
