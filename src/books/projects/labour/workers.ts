import { putEdited } from '@/books/frame/putEdited'
import { together } from '@/books/frame/together'
import { type Worker, workerProblem } from '@/core/projects/site/labour'
import { cleanName, cleanText, newId, type RecordId } from '@/core/records/record'
import { isoTime } from '@/core/values/days'
import { refuseIf } from '@/core/values/refusal'
import { storedRow } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'

export type WorkerInput = Pick<Worker, 'name' | 'dailyWage' | 'phone' | 'note'> & {
  /** Made by the form when it opens, so that a second press adds nobody twice. */
  readonly id?: RecordId
  readonly active?: boolean
}

/** A phone number or a note that is not given is cleared. Days already marked keep the wage that they have. */
export async function saveWorker(input: WorkerInput): Promise<RecordId> {
  requireUid()
  refuseIf(workerProblem(input))
  const { id = newId(), dailyWage } = input
  const stored = storedRow('workers', id)
  const worker: Worker = {
    ...stored,
    id,
    name: cleanName(input.name),
    phone: cleanText(input.phone),
    dailyWage,
    active: input.active ?? stored?.active ?? true,
    note: cleanText(input.note),
    createdAt: stored?.createdAt ?? isoTime(),
  }
  await together((writes) => putEdited(writes, 'workers', worker, stored))
  return id
}
