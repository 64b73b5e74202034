/*
 * Builds a contractor's first steps, from the first project to its crew and machines. Each `done`
 * is worked out from the lists passed in, and the modules decide which steps are offered. The
 * project that currentProject picks sets where the later steps lead. A missing list counts as
 * empty here, so the result is an array even while the books load.
 */
import type { Books } from '@/core/books'
import { isClientFunded } from '@/core/projects/fund/fundTerms'
import type { RecordId } from '@/core/records/record'
import type { ModuleId } from '@/core/trade/modules'
import { hasAny } from './retailChecklist'
import { currentProject, hasAdvance, projectPage, saleFor } from './servicesChecklist'
import { type ChecklistStep, offeredSteps, type StepTarget } from './step'

type ContractingBooks = Pick<
  Books,
  | 'projects'
  | 'tranches'
  | 'contracts'
  | 'invoices'
  | 'fundStatements'
  | 'labourDays'
  | 'subcontracts'
  | 'equipment'
> & { readonly modules: readonly ModuleId[] }

/** Whom the work is given to, by what the business follows of the two. */
const CREW = {
  both: { label: 'أضف مقاولًا فرعيًا أو معدة', hint: 'عقده على المشروع، أو أيام المعدة عليه.' },
  subcontractors: { label: 'أضف مقاولًا فرعيًا', hint: 'عقده ومستخلصاته على المشروع.' },
  equipment: { label: 'أضف معدة', hint: 'مؤجرة أو من معدات الشركة، بسعر اليوم.' },
} as const

export function contractingChecklist(books: ContractingBooks): ChecklistStep[] {
  const { modules, projects = [], tranches, contracts, invoices, fundStatements } = books
  const has = (id: ModuleId) => modules.includes(id)
  const hasCrews = has('subcontractors')
  const hasMachines = has('equipment')
  const project = currentProject(projects)
  // The set holds only real ids, but its type admits undefined, so an invoice without a project
  // can be looked up and simply is not found.
  const known = new Set<RecordId | undefined>(projects.map(({ id }) => id))
  const machinesPage: StepTarget = { to: 'equipment', projectId: project?.id }
  // With both modules and a project this is the project's page; with both and no project, the
  // equipment page. Subcontractors alone without a project lead to the form for a new one, and
  // equipment alone leads to the equipment page.
  const crewPage = hasMachines && !(hasCrews && project) ? machinesPage : projectPage(project)
  // With neither module this falls through to the equipment wording, which does no harm because
  // the step's `when` is then false.
  const crew = hasCrews && hasMachines ? CREW.both : hasCrews ? CREW.subcontractors : CREW.equipment
  return offeredSteps([
    {
      id: 'project',
      label: 'أضف أول مشروع',
      hint: 'العميل، والموقع، وقيمة العقد.',
      done: hasAny(projects),
      go: { to: 'projectNew' },
    },
    {
      id: 'plan',
      when: has('paymentPlans'),
      label: 'سجّل الدفعة المقدمة أو جدول الدفعات',
      hint: 'كما في العقد، لتعرف ما فات موعده.',
      done: projects.some(isClientFunded) || hasAny(tranches) || hasAdvance(contracts),
      go: projectPage(project),
    },
    {
      id: 'invoice',
      label: 'أصدر أول فاتورة على المشروع',
      hint: 'دفعة من العقد أو مستخلص، فيظهر ما على العميل.',
      done:
        Boolean(invoices?.some(({ type, projectId }) => type !== 'quote' && known.has(projectId))) ||
        hasAny(fundStatements),
      go: saleFor(project),
    },
    {
      id: 'labour',
      when: has('dailyLabour'),
      label: 'سجّل يومية العمال',
      hint: 'من حضر اليوم، وأجر كل عامل.',
      done: hasAny(books.labourDays),
      go: { to: 'labour', projectId: project?.id },
    },
    {
      id: 'crew',
      when: hasCrews || hasMachines,
      ...crew,
      done: (hasCrews && hasAny(books.subcontracts)) || (hasMachines && hasAny(books.equipment)),
      go: crewPage,
    },
  ])
}
