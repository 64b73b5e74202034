/** Writing the diary of a site: one entry for a project and a day. */
import { together } from '@/books/frame/together'
import { deleteWithTrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import {
  cleanMaterials,
  type DiaryInput,
  diaryProblem,
  type SiteDiaryEntry,
  siteDiaryId,
} from '@/core/projects/site/siteDiary'
import { cleanText, type RecordId } from '@/core/records/record'
import { isEqual } from '@/core/records/unchanged'
import { isoTime } from '@/core/values/days'
import { refuseIf } from '@/core/values/refusal'
import { storedRow } from '@/store/state/snapshot'
import { batchPutKeeping } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

const CONTENT = ['workers', 'workDone', 'materials', 'notes', 'weather'] as const

/**
 * The whole content of the day: what the input lacks is removed. What it leaves as it is stays out of the write, since
 * the office may be adding to the day that the engineer writes on the site.
 */
export function saveDiaryEntry(input: DiaryInput): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    refuseIf(diaryProblem(input))
    const { projectId, date, workers } = input
    const id = siteDiaryId(date, projectId)
    const stored = storedRow('siteDiary', id)
    const entry: SiteDiaryEntry = {
      id,
      projectId,
      date,
      workers: workers || undefined,
      workDone: cleanText(input.workDone),
      materials: cleanMaterials(input.materials),
      notes: cleanText(input.notes),
      weather: cleanText(input.weather),
      createdAt: stored?.createdAt ?? isoTime(),
    }
    const kept = stored ? CONTENT.filter((field) => isEqual(stored[field], entry[field])) : []
    await together((writes) => batchPutKeeping(writes, 'siteDiary', entry, kept))
    return id
  })
}

/** The photos of the day stay. */
export function deleteDiaryEntry(id: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const entry = storedRow('siteDiary', id)
    if (entry) await together((writes) => deleteWithTrail(writes, 'siteDiary', entry))
  })
}
