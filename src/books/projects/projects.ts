/** Saving and deleting a project. Its rules (names, days, contract value) are checked by whoever calls. */
import { ofProject, type Project } from '@/core/projects/project'
import { newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { isoDay, isoTime } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete, batchUpdate, commitInBatches } from '@/store/writes/batch'
import { fieldDelete } from '@/store/writes/fieldValues'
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
export async function deleteProject(projectId: RecordId): Promise<void> {
  requireUid()
  const filedIn = (name: (typeof FILED)[number]) =>
    ofProject<FiledRow>(getData()[name], projectId).map(({ id }) => ({ name, id }))

  // The project goes last: where one batch cannot hold it all, an interrupted deletion can be run again.
  const touched = [...FILED.flatMap(filedIn), { name: 'projects', id: projectId } as const]
  await commitInBatches(touched, (writes, { name, id }) => {
    if (name === 'tranches' || name === 'projects') batchDelete(writes, name, id)
    else batchUpdate(writes, name, id, { projectId: fieldDelete() })
  })
}
