/** Setting up, pausing and deleting recurring invoices. The sales that one has issued stay in the books. */
import { putRebuilt } from '@/books/frame/putEdited'
import { together } from '@/books/frame/together'
import { cleanName, cleanText, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import {
  holdPatch,
  isRecurringChanged,
  type RecurringInput,
  type RecurringInvoice,
  type RecurringLine,
  recurringProblem,
  runOnceSaved,
} from '@/core/sales/recurring'
import { firstRunOn } from '@/core/sales/rhythm'
import { typedAgain } from '@/core/stock/merge/mergedLine'
import { isoDay, isoTime } from '@/core/values/days'
import { changedElsewhere, LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { storedRow } from '@/store/state/snapshot'
import { requireUid, userDoc } from '@/store/writes/paths'
import { mergeDoc, putDoc, removeDoc } from '@/store/writes/primitives'

type EditedRecurring = RecurringInput & {
  /** The stored row as the form found it. One that was changed or deleted since is not overwritten. */
  readonly opened?: RecurringInvoice
}

/**
 * An id without a stored row creates one, unless the caller passes opened: then the row must still
 * exist, and a save over a deleted row is refused instead of bringing it back. The refusals all
 * come before the write.
 */
export async function saveRecurring({ opened, ...input }: EditedRecurring): Promise<RecordId> {
  const row = plannedRecurring(input)
  const stored = storedRow('recurring', row.id)
  if (opened && !stored) throw notThere()
  if (opened && stored && isRecurringChanged(opened, stored)) throw changedElsewhere()
  await together((writes) => putRebuilt(writes, 'recurring', row, stored))
  return row.id
}

const notThere = () => new LedgerRefusal('هذه الفوترة الدورية غير موجودة.')

/** The row as it will be stored, for an operation that writes more than that. */
export function plannedRecurring(input: RecurringInput): RecurringInvoice {
  // The lease is checked by the id that will be stored. An empty id counts as none and gets a new
  // one.
  requireUid()
  const id = input.id || newId()
  refuseLeaseRow(id)
  refuseIf(recurringProblem(input))

  const row = recurringRow(id, input, storedRow('recurring', id))
  // The hold is worked out from the finished row, since it depends on the new nextRunOn. It is
  // spread last so that it wins over a claim copied from the stored row.
  return withoutAbsent({ ...row, ...holdPatch(row) })
}

/**
 * What the form does not carry, such as the last run, the claim and the creation time, is taken
 * over from the stored row. Leaving one out here would erase it on the next save.
 */
function recurringRow(id: RecordId, input: RecurringInput, stored?: RecurringInvoice): RecurringInvoice {
  const { cadence, everyWeeks, everyMonths, dayOfMonth } = input
  const rhythm = {
    cadence,
    everyWeeks,
    everyMonths,
    dayOfMonth,
    month: cadence === 'yearly' ? input.month : undefined,
  }
  // Tax uses || so that a rate of 0 becomes absent, while active uses ?? so that an explicit false
  // is kept.
  return {
    id,
    customerId: input.customerId,
    customerName: cleanName(input.customerName),
    customerPhone: cleanText(input.customerPhone),
    ...rhythm,
    lines: typedAgain(namedLines(input.lines), stored?.lines),
    taxRate: input.taxRate || undefined,
    note: cleanText(input.note),
    active: input.active ?? stored?.active ?? true,
    nextRunOn: runOnceSaved(input, stored),
    everyRun: input.everyRun ?? stored?.everyRun,
    lastRunOn: stored?.lastRunOn,
    lastInvoiceId: stored?.lastInvoiceId,
    claimedOn: stored?.claimedOn,
    claimedBy: stored?.claimedBy,
    createdAt: stored?.createdAt ?? isoTime(),
  }
}

/**
 * Names are cleaned before the filter, so a line named by blanks alone is dropped too.
 */
function namedLines(lines: readonly RecurringLine[]): RecurringLine[] {
  return lines
    .map(({ productId, name, qty, unitPrice, priceTouched, costAtSale = 0 }) =>
      withoutAbsent({ productId, name: cleanName(name), qty, unitPrice, priceTouched, costAtSale }),
    )
    .filter(({ name }) => name)
}

/** The runs that were missed during a pause are never issued. */
export async function setRecurringActive(id: RecordId, active: boolean): Promise<void> {
  requireUid()
  refuseLeaseRow(id)
  const row = storedRow('recurring', id)
  if (!row) throw notThere()

  // ISO days compare correctly as text. A row due on 2025-01-05 and resumed in March starts from
  // its first run from today; one due today or later keeps its day.
  const caughtUp = active && row.nextRunOn < isoDay() ? { nextRunOn: firstRunOn(row) } : undefined
  // The hold is taken from the row with its new day, or it would still refer to the old one.
  await mergeDoc(userDoc('recurring', id), { active, ...caughtUp, ...holdPatch({ ...row, ...caughtUp }) })
}

/** Gives the row as it was stored, for an undo. */
export async function deleteRecurring(id: RecordId): Promise<RecurringInvoice | undefined> {
  requireUid()
  refuseLeaseRow(id)
  const row = storedRow('recurring', id)
  // A row that is already gone is no error: nothing is removed and the caller gets undefined, so
  // there is nothing to undo.
  if (row) await removeDoc('recurring', id)
  return row
}

/**
 * Writes the row back whole under its old id. Unlike a resume, this does not move nextRunOn.
 */
export async function restoreRecurring(row: RecurringInvoice): Promise<void> {
  requireUid()
  await putDoc('recurring', row)
}

/**
 * A lease and its recurring row share one id, so looking the id up among the leases is enough.
 */
function refuseLeaseRow(id: RecordId): void {
  if (storedRow('leases', id)) throw new LedgerRefusal('هذه الفوترة تتبع عقد إيجار. عدّلها من صفحة العقد.')
}
