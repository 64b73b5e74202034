/**
 * One write as data, so that a batch the server refused can be sent again, and that a retry never undoes what
 * was saved since: the refused write has been taken back on this device, so what the store holds then tells.
 */
import { byId, type Rows } from '@/core/records/lists'
import type { Attribution, RecordId, StoredRecord } from '@/core/records/record'
import { isEqual } from '@/core/records/unchanged'
import { paymentsByInvoice } from '@/core/sales/payment'
import { returnsOfSale } from '@/core/sales/returns'
import { transformOf } from '@/platform/database/transforms'
import type { DocumentReference, SetOptions, WriteBatch } from '@/platform/database/types'
import { DemoIncrement } from '@/store/demo/demoOp'
import { getData } from '@/store/state/snapshot'
import { isWriteStamp } from './attribution'
import type { BatchItem } from './notes'
import { currentActor } from './paths'
import { documentBeforeWrite } from './storedRows'

export type Change =
  | { readonly does: 'set'; readonly data: object; readonly options?: SetOptions }
  | { readonly does: 'update'; readonly data: object }
  | { readonly does: 'delete' }

export type Step = {
  readonly ref: DocumentReference
  readonly change: Change
  /** How the write is told to the user. */
  readonly item: BatchItem
  /** The document as the store held it before. */
  readonly before: object | undefined
}

type Fields = Readonly<Record<string, unknown>>

export function addStep(writes: WriteBatch, { ref, change }: Step): void {
  switch (change.does) {
    case 'set':
      writes.set(ref, change.data, change.options)
      break
    case 'update':
      writes.update(ref, change.data)
      break
    case 'delete':
      writes.delete(ref)
  }
}

/**
 * What is left to send of the `refused` steps of a batch, whose first write is the document that it is about.
 * Where that was saved again since, nothing; of any other, what nobody has changed meanwhile.
 */
export function stepsToResend(steps: readonly Step[], refused: readonly Step[] = steps): Step[] {
  const [own] = steps
  if (!own || changedFields(own).length > 0) return []
  const isOwnRefused = refused.includes(own)
  // What was done again since, or landed after all, is there whole. Its increments must not count twice.
  if (isOwnRefused && isInPlace(own)) return []
  if (isOwnRefused && own.change.does === 'delete' && isNamedByNewerWork(own, steps)) return []
  if (refused.some((step) => namesWhatIsGone(step, steps) || joinsOtherGoods(step))) return []
  return refused.flatMap((step) => (step === own ? [own] : withoutNewerWork(step)))
}

/** Money for a document that was deleted since, or a cheque that would rest on money that was. */
function namesWhatIsGone({ ref, change }: Step, steps: readonly Step[]): boolean {
  const { payments, entries, expenses, invoices } = getData()
  const { paymentId, invoiceId } = (change.does === 'delete' ? {} : change.data) as Fields
  const isGone = (id: unknown, lists: readonly Rows<StoredRecord>[]) =>
    typeof id === 'string' &&
    // Without its list, nothing can be said of a record.
    lists.every((rows) => rows && !byId(rows).has(id)) &&
    !steps.some((step) => step.ref.id === id && step.change.does !== 'delete')
  const isPayment = ref.path.split('/')[2] === 'payments'
  return isGone(paymentId, [payments, entries, expenses]) || (isPayment && isGone(invoiceId, [invoices]))
}

/** Goods of a merge, which was worked out from a start or a cost of the kept product that has been changed since. */
function joinsOtherGoods({ ref, change, before }: Step): boolean {
  const written = (change.does === 'delete' ? {} : change.data) as Fields
  if (!isAdded(written.stock) || !('mergedIds' in written)) return false
  const [then, now] = [before, documentBeforeWrite(ref)] as (Fields | undefined)[]
  return ['costAnchor', 'costPrice'].some(
    (name) => !isEqual(then?.[name], now?.[name]) && !isEqual(written[name], now?.[name]),
  )
}

function isInPlace({ ref, change, before = {} }: Step): boolean {
  const now = documentBeforeWrite(ref) as Fields | undefined
  if (change.does === 'delete') return !now && Object.keys(before).length > 0
  const written = change.data as Fields
  const changes = Object.keys(written).filter((name) => !isEqual((before as Fields)[name], written[name]))
  return changes.length > 0 && changes.every((name) => isEqual(written[name], now?.[name]))
}

/** Whether nothing is lost where a batch is not sent: it is there, or its writer has typed all that it changed anew. */
export function areDoneAnew(steps: readonly Step[]): boolean {
  const [own] = steps
  if (!own || !isDoneAnew(own)) return false
  // Where a new document was only edited since, its money and its goods are missing.
  return !isMaking(own) || steps.every((step) => !isMaking(step) || documentBeforeWrite(step.ref))
}

function isDoneAnew(own: Step): boolean {
  const { ref, change, before = {} } = own
  if (isInPlace(own)) return true
  if (change.does === 'delete') return false
  const then: Fields & Attribution = { ...before }
  const written: Fields & Attribution = { ...then, ...change.data }
  const now: Fields & Attribution = { ...documentBeforeWrite(ref) }
  const isHisLater =
    now.updatedBy === currentActor()?.uid && (now.updatedAt ?? '') >= (written.updatedAt ?? '')
  const isLeft = (name: string) => !isEqual(then[name], written[name]) && isEqual(then[name], now[name])
  return isHisLater && !Object.keys(written).some((name) => !isWriteStamp(name) && isLeft(name))
}

/** Money that was taken for a sales document, or goods that came back of it, since its deletion was refused. */
function isNamedByNewerWork({ ref }: Step, steps: readonly Step[]): boolean {
  const { payments, invoices } = getData()
  const isOfBatch = ({ id }: { readonly id: RecordId }) => steps.some((step) => step.ref.id === id)
  const naming = [...(paymentsByInvoice(payments).get(ref.id) ?? []), ...returnsOfSale(invoices, ref.id)]
  return !naming.every(isOfBatch)
}

function withoutNewerWork(step: Step): Step[] {
  const { change } = step
  const newer = changedFields(step)
  if (newer.length === 0) return [step]
  if (change.does === 'delete' || isWhole(change)) return []

  const data = Object.fromEntries(Object.entries(change.data).filter(([field]) => !newer.includes(field)))
  if (Object.keys(data).length === 0) return []
  const options = 'options' in change && change.options
  const kept = options && 'mergeFields' in options ? { mergeFields: Object.keys(data) } : options
  return [{ ...step, change: { ...change, data, ...(kept && { options: kept }) } as Change }]
}

/**
 * The fields of this write that hold neither the value from before it nor the one that it wrote, as where its
 * answer alone was lost. What is added to a field never counts.
 */
function changedFields({ ref, change, before = {} }: Step): string[] {
  const now = (documentBeforeWrite(ref) ?? {}) as Fields
  const then = before as Fields
  const written = (change.does === 'delete' ? {} : change.data) as Fields
  const isSince = (name: string) => {
    const field = change.does === 'update' ? (name.split('.')[0] ?? name) : name
    return !isEqual(then[field], now[field]) && !isEqual(written[name], now[field])
  }
  return Object.keys(change.does === 'delete' || isWhole(change) ? { ...then, ...now } : written).filter(
    (name) => !isAdded(written[name]) && isSince(name),
  )
}

/** Whether it writes the document as it is to be, and not some of its fields. */
export function isWhole(change: Change): boolean {
  return change.does === 'set' && !change.options
}

/** Whether it makes a document that was not there before. */
export function isMaking({ change, before }: Pick<Step, 'change'> & { readonly before?: object }): boolean {
  return !before && isWhole(change)
}

const ADDITIONS = ['increment', 'arrayUnion', 'arrayRemove']

function isAdded(value: unknown): boolean {
  return value instanceof DemoIncrement || ADDITIONS.includes(transformOf(value)?.name ?? '')
}
