/** Who worked on which project on a day. */
import { wholeList } from '@/books/frame/arrival'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import {
  type LabourDay,
  labourDayId,
  settledDays,
  type Worker,
  wageProblem,
} from '@/core/projects/site/labour'
import { cleanText, type RecordId } from '@/core/records/record'
import { isoTime } from '@/core/values/days'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { storedRow } from '@/store/state/snapshot'
import { batchDelete, batchPutKeeping } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

export type LabourDayInput = Pick<LabourDay, 'projectId' | 'date' | 'rate' | 'note'> & {
  readonly worker: Pick<Worker, 'id' | 'name'>
}

/** Another phone may be paying the day meanwhile: a change of it leaves that as it is stored. */
const PAYMENT = ['expenseId', 'paidOn'] as const

function isPaid(day: LabourDay | undefined): boolean {
  return settledDays(day && [day], wholeList('expenses')).some(({ expenseId }) => expenseId)
}

/** A worker has one day for each date, so marking him on another project moves him there. */
export function markLabourDay({ worker, projectId, date, rate, note }: LabourDayInput): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    const id = labourDayId(date, worker.id)
    const stored = storedRow('labourDays', id)
    if (isPaid(stored)) throw new LedgerRefusal('دُفعت يومية هذا اليوم، فلا تُعدَّل.')
    refuseIf(wageProblem(rate))

    const day: LabourDay = {
      id,
      workerId: worker.id,
      workerName: worker.name,
      projectId,
      date,
      rate,
      note: cleanText(note),
      expenseId: undefined,
      paidOn: undefined,
      createdAt: stored?.createdAt ?? isoTime(),
    }
    // The marks of a payment that was deleted go.
    const kept = stored?.expenseId ? [] : PAYMENT
    await together((writes) => batchPutKeeping(writes, 'labourDays', day, kept))
    return id
  })
}

export function unmarkLabourDay(id: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    if (isPaid(storedRow('labourDays', id))) {
      throw new LedgerRefusal('دُفعت يومية هذا اليوم. احذف الدفعة أولًا إن كانت خطأ.')
    }
    await together((writes) => batchDelete(writes, 'labourDays', id))
  })
}
