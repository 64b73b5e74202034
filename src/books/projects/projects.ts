/**
 * Saving and deleting a project, and filing records under it. The rules of a project (names, days, contract value)
 * are checked by whoever calls.
 */
import { refuseUntilArrived } from '@/books/frame/arrival'
import { putEdited } from '@/books/frame/putEdited'
import { INVOICES_STILL_LOADING } from '@/books/frame/stillLoading'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { plannedCustomer } from '@/books/parties/customers'
import { ofProject, type Project } from '@/core/projects/project'
import { paidDaysProblem } from '@/core/projects/settledDays'
import { newId, type RecordId } from '@/core/records/record'
import { isoDay, isoTime } from '@/core/values/days'
import { refuseIf } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete, batchMerge } from '@/store/writes/batch'
import { requireUid, userDoc } from '@/store/writes/paths'
import { mergeDoc } from '@/store/writes/primitives'
import { type FundTermsInput, plannedFundTerms } from './fund/terms'

/** A field that is named without a value is cleared; one that is not named stays. */
export type ProjectInput = Partial<Project> & Pick<Project, 'customerId' | 'customerName' | 'name'>

/** The collections in which a deletion looks for the project. */
const FILED = ['invoices', 'expenses', 'purchases', 'payroll', 'cheques', 'tranches'] as const

type FiledRow = { readonly id: RecordId; readonly projectId?: RecordId }

type SavedWithProject = {
  /** The terms of its client's fund. */
  readonly fundTerms?: FundTermsInput
  /** Its customer was typed by name. He is found by it, or added under the given id. */
  readonly newCustomer?: boolean
}

/** All that comes with it is saved, or nothing is. */
export function saveProject(
  input: ProjectInput,
  { fundTerms, newCustomer }: SavedWithProject = {},
): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    const id = input.id || newId()
    const customer = newCustomer && plannedCustomer({ name: input.customerName }, input.customerId)
    const stored = storedRow('projects', id)
    const project: Project = {
      ...stored,
      ...input,
      ...(customer && { customerId: customer.id }),
      id,
      openedAt: stored?.openedAt ?? input.openedAt ?? isoDay(),
      createdAt: stored?.createdAt ?? isoTime(),
      createdBy: stored?.createdBy,
      createdByName: stored?.createdByName,
    }
    const writeTerms = fundTerms && plannedFundTerms(fundTerms, project)
    await together((writes) => {
      if (customer) customer.write(writes)
      putEdited(writes, 'projects', project, stored)
      writeTerms?.(writes)
    })
    return id
  })
}

/** Files a record under a project, or under none. */
export async function setCostProject(
  name: (typeof FILED)[number],
  id: RecordId,
  projectId?: RecordId,
): Promise<void> {
  requireUid()
  const expense = name === 'expenses' && storedRow(name, id)
  if (expense) refuseIf(paidDaysProblem(getData(), expense, { ...expense, projectId }))
  await mergeDoc(userDoc(name, id), { projectId: projectId || undefined })
}

/** Its documents stay, unlinked, and so do its site records. Only its planned payments go with it. */
export function deleteProject(projectId: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    // Documents that are not here yet would stay filed under a project that is gone.
    refuseUntilArrived([...FILED, 'entries'], INVOICES_STILL_LOADING)
    await together((writes) => {
      batchDelete(writes, 'projects', projectId)
      // What he paid ahead for it is ordinary credit now, and covers his other debts.
      for (const { id } of ofProject(getData().entries, projectId)) {
        batchMerge(writes, 'entries', id, { projectId: undefined })
      }
      for (const name of FILED) {
        for (const { id } of ofProject<FiledRow>(getData()[name], projectId)) {
          if (name === 'tranches') batchDelete(writes, name, id)
          else batchMerge(writes, name, id, { projectId: undefined })
        }
      }
    })
  })
}
