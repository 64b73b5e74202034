/** Saving and deleting a project. Its rules (names, days, contract value) are checked by whoever calls. */
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { ofProject, type Project } from '@/core/projects/project'
import { newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { isoDay, isoTime } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete, batchMerge } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { putDoc } from '@/store/writes/primitives'

/** A field that is named without a value is cleared; one that is not named stays. */
export type ProjectInput = Partial<Project> & Pick<Project, 'customerId' | 'customerName' | 'name'>

/** The collections in which a deletion looks for the project. */
const FILED = ['invoices', 'expenses', 'purchases', 'payroll', 'cheques', 'tranches'] as const

type FiledRow = { readonly id: RecordId; readonly projectId?: RecordId }

export async function saveProject(input: ProjectInput): Promise<RecordId> {
  requireUid()
  const id = input.id || newId()
  const stored = storedRow('projects', id)
  const project: Project = {
    ...stored,
    ...input,
    id,
    openedAt: stored?.openedAt ?? input.openedAt ?? isoDay(),
    createdAt: stored?.createdAt ?? isoTime(),
    createdBy: stored?.createdBy,
    createdByName: stored?.createdByName,
  }
  await putDoc('projects', withoutAbsent(project))
  return id
}

/** Its documents stay, unlinked, and so do its site records. Only its planned payments go with it. */
export function deleteProject(projectId: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    await together((writes) => {
      batchDelete(writes, 'projects', projectId)
      for (const name of FILED) {
        for (const { id } of ofProject<FiledRow>(getData()[name], projectId)) {
          if (name === 'tranches') batchDelete(writes, name, id)
          else batchMerge(writes, name, id, { projectId: undefined })
        }
      }
    })
  })
}
