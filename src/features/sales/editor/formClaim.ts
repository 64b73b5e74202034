/** When a form belongs to a project, and when it is written as one of that project's claims. */
import type { Books } from '@/core/books'
import { contractHasTerms, contractRecoveryPct } from '@/core/projects/contract/contract'
import { percentText } from '@/core/projects/percents'
import type { Project } from '@/core/projects/project'
import { byId } from '@/core/records/lists'
import { parseQty } from '@/core/values/typedNumbers'
import type { InvoiceForm } from './invoiceForm'

type ProjectBooks = Pick<Books, 'projects' | 'contracts'>

/** The claim that a form could be, as its panel shows it. */
export type ClaimOffer = {
  readonly project: Project
  /** Never while the form carries tax. */
  readonly isOn: boolean
  readonly hasTax: boolean
  readonly retentionText: string
  readonly recoveryText: string
}

/** Only while it is a project of the chosen customer: else its owner would be billed under another's name. */
export function linkedProject(
  { projectId, party }: InvoiceForm,
  { projects }: ProjectBooks,
): Project | undefined {
  const project = projectId ? byId(projects).get(projectId) : undefined
  return project?.customerId === party.id ? project : undefined
}

/** A claim is written once, so only a new sale can be one. */
export function claimOffer(form: InvoiceForm, books: ProjectBooks): ClaimOffer | undefined {
  const project = form.type === 'sale' && !form.saved && linkedProject(form, books)
  if (!project) return undefined

  const contract = byId(books.contracts).get(project.id)
  const hasTax = parseQty(form.taxText) > 0
  return {
    project,
    isOn: !hasTax && (form.claimOn ?? contractHasTerms(contract, project)),
    hasTax,
    retentionText: form.retentionText ?? percentText(contract?.retentionPct),
    recoveryText: form.recoveryText ?? percentText(contractRecoveryPct(contract, project)),
  }
}

export function claimTermsOf({ project, retentionText, recoveryText }: ClaimOffer) {
  return { project, retentionPct: parseQty(retentionText), recoveryPct: parseQty(recoveryText) }
}
