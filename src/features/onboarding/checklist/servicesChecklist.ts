/*
 * Builds the first steps for trades that sell time, let property or run a gym, and lends its
 * project helpers to contractingChecklist. servicesChecklist finds the builder in BY_TYPE and
 * hands it the books. The builder returns undefined while a list it waits for is missing, so that
 * finished steps do not flash up as undone. After that it works out each `done` and target from
 * the lists alone and keeps nothing between calls.
 */
import type { Books } from '@/core/books'
import type { Project } from '@/core/projects/project'
import type { RecordId } from '@/core/records/record'
import type { BusinessType } from '@/core/trade/businessTypes'
import type { ModuleId } from '@/core/trade/modules'
import { compareText } from '@/core/values/arabicText'
import { hasAny } from './retailChecklist'
import { type ChecklistStep, offeredSteps, path, type StepTarget } from './step'

/**
 * All the books are taken, not a selection, because the builders share one signature and read
 * different lists.
 */
type ServicesBooks = Books & { readonly modules: readonly ModuleId[] }

type Steps = ChecklistStep[] | undefined

const PROJECT_NEW: StepTarget = { to: 'projectNew' }

/**
 * Without a project the step leads to the form for a new one, since there is no page to open yet.
 */
export const projectPage = (project: Project | undefined): StepTarget =>
  project ? { to: 'project', projectId: project.id } : PROJECT_NEW

/**
 * The customer travels with the project, so the new invoice can start with both.
 */
export const saleFor = (project: Project | undefined): StepTarget =>
  project
    ? {
        to: 'invoiceNew',
        projectId: project.id,
        customerId: project.customerId,
        customerName: project.customerName,
      }
    : PROJECT_NEW

/**
 * Either an amount or a percentage will do. Zero counts as none: { amount: 0, pct: 20 } is an
 * advance, { amount: 0, pct: 0 } is not.
 */
export const hasAdvance = (contracts: Books['contracts']) =>
  Boolean(contracts?.some(({ advance }) => advance?.amount || advance?.pct))

/** The open one that was opened last, else the last of all. */
export function currentProject(projects: readonly Project[]): Project | undefined {
  // The copy is needed because sort works in place and the caller's list must keep its order.
  // Comparing b with a puts the newest first, so 2026-03-01 comes before 2026-01-01.
  const newest = [...projects].sort((a, b) => compareText(b.openedAt, a.openedAt))
  // If the March project is closed and the January one open, January wins. An empty list gives
  // undefined, which projectPage and saleFor turn into the form for a new project.
  return newest.find(({ closedAt }) => !closedAt) ?? newest[0]
}

/** For whoever sells his time. An office files its work, a freelancer has projects. */
function timeChecklist(books: ServicesBooks, isOffice: boolean): Steps {
  const { modules, invoices, payments, entries, projects, tranches, employees, contracts } = books
  // An empty list passes; only a missing one stops here. Contracts are not waited for, and
  // hasAdvance reads their absence as no advance.
  if (!invoices || !payments || !entries || !projects || !tranches || !employees) return undefined
  const has = (id: ModuleId) => modules.includes(id)
  const hasProjects = has('projects')
  const project = currentProject(projects)
  // Only ids of listed projects are in the set, so an invoice with no project, or with one that is
  // not in the list, is not found.
  const known = new Set<RecordId | undefined>(projects.map(({ id }) => id))
  // With the projects module, the first invoice must belong to a known project. Without it, any
  // invoice that is not a quote will do, and the step leads to a plain new invoice.
  return offeredSteps([
    {
      id: 'quote',
      label: 'أرسل أول عرض سعر',
      hint: isOffice
        ? 'الخدمة وأتعابها، فإن قبله العميل صار فاتورة.'
        : 'العمل وسعره، فإن قبله العميل صار فاتورة.',
      done: invoices.some(({ type }) => type === 'quote'),
      go: path('/new?type=quote'),
    },
    {
      id: 'project',
      when: hasProjects,
      label: isOffice ? 'افتح ملفًا لأول عمل' : 'أضف أول مشروع',
      hint: isOffice ? 'العميل، والخدمة، وقيمة الأتعاب.' : 'العميل، والمطلوب، والسعر المتفق عليه.',
      done: hasAny(projects),
      go: PROJECT_NEW,
    },
    {
      id: 'plan',
      when: hasProjects && has('paymentPlans'),
      label: isOffice ? 'اكتب دفعات الأتعاب' : 'اكتب دفعات المشروع',
      hint: 'مقدَّم ودفعات حسب الإنجاز، لتعرف ما فات موعده.',
      done: hasAny(tranches) || hasAdvance(contracts),
      go: projectPage(project),
    },
    {
      id: 'invoice',
      label: hasProjects ? `أصدر أول فاتورة على ${isOffice ? 'الملف' : 'المشروع'}` : 'أصدر أول فاتورة',
      hint: 'فيظهر ما على العميل وموعد سداده.',
      done: invoices.some(
        ({ type, projectId }) => type !== 'quote' && (!hasProjects || known.has(projectId)),
      ),
      go: hasProjects ? saleFor(project) : path('/new'),
    },
    {
      id: 'collect',
      label: 'سجّل أول دفعة من عميل',
      hint: 'من «قبض دفعة»، فينقص ما عليه.',
      done:
        hasAny(payments) ||
        entries.some(({ party, kind, amount }) => party === 'customer' && kind === 'credit' && amount < 0),
      go: path('/collect'),
    },
    {
      id: 'team',
      when: has('staff'),
      label: isOffice ? 'أضف موظفي المكتب' : 'أضف من يعمل معك',
      hint: 'الراتب والسلف، والحضور إن فعّلته.',
      done: hasAny(employees),
      go: path('/staff'),
    },
  ])
}

function rentalsChecklist(books: ServicesBooks): Steps {
  const { modules, properties, units, leases, invoices, payments, cheques } = books
  // This comes before the check of the module, so even a business without rentals gets undefined
  // until its lists are there.
  if (!properties || !units || !leases || !invoices || !payments || !cheques) return undefined
  // An empty array says that there is nothing to offer, where undefined says that it is too early
  // to tell.
  if (!modules.includes('rentals')) return []
  // The first property in the list's own order that is not archived, or else the first of all. It
  // is undefined when there are none.
  const property = properties.find(({ archived }) => !archived) ?? properties[0]
  const leaseIds = new Set<RecordId | undefined>(leases.map(({ id }) => id))
  // Rent is traced in two hops. Lease 'lease-1' matches the invoice 'rent' by its recurringId, and
  // a payment whose invoiceId is 'rent' then ticks the step. A payment on an invoice without a
  // lease does not.
  const rents = new Set(invoices.filter(({ recurringId }) => leaseIds.has(recurringId)).map(({ id }) => id))
  const newProperty = path('/property/new', '/property?new=1')
  // The id goes into an address, so it is encoded for both the path and the query. With no
  // property this is undefined, and the units step leads to the form for a new one.
  const pageId = property && encodeURIComponent(property.id)
  return offeredSteps([
    {
      id: 'property',
      label: 'أضف أول عقار',
      hint: 'عمارة أو مجمع تجاري، باسمه وعنوانه.',
      done: hasAny(properties),
      go: newProperty,
    },
    {
      id: 'units',
      label: 'أضف وحداته',
      hint: 'الشقق والمحال والمخازن، بإيجار كل منها.',
      done: hasAny(units),
      go: pageId ? path(`/property/${pageId}`, `/property?id=${pageId}`) : newProperty,
    },
    {
      id: 'lease',
      label: 'اكتب أول عقد إيجار',
      hint: 'المستأجر والمدة والإيجار، وتصدر فواتيره في موعدها.',
      done: hasAny(leases),
      go: path('/lease/new', '/lease?new=1'),
    },
    {
      id: 'rent',
      label: 'استلم أول إيجار',
      hint: 'من «استلام الإيجار»، فينقص المستحق على المستأجر.',
      done: payments.some(({ invoiceId }) => rents.has(invoiceId)),
      go: path('/collect'),
    },
    {
      id: 'cheques',
      when: modules.includes('cheques'),
      label: 'سجّل صكوك الإيجار المؤجلة',
      hint: 'الصكوك التي تسلّمتها ومواعيد صرفها، لتُذكَّر بها.',
      done: hasAny(cheques),
      go: path('/cheques'),
    },
  ])
}

function gymChecklist(books: ServicesBooks): Steps {
  const { modules, memberPlans, memberSubs, checkIns, catalog, employees } = books
  // All five lists are waited for, even those whose steps the modules will leave out.
  if (!memberPlans || !memberSubs || !checkIns || !catalog || !employees) return undefined
  // Three of the five steps hang on this one module. The other two ask for stock and staff.
  const hasMembers = modules.includes('memberships')
  return offeredSteps([
    {
      id: 'plans',
      when: hasMembers,
      label: 'أضف خطط الاشتراك',
      hint: 'شهري، أو 3 أشهر، أو عدد زيارات، ولكل خطة سعرها.',
      done: hasAny(memberPlans),
      go: path('/subscriptions/plans'),
    },
    {
      id: 'member',
      when: hasMembers,
      label: 'سجّل أول مشترك',
      hint: 'الخطة ورقم البطاقة، ويُدفع الآن أو يبقى عليه.',
      done: hasAny(memberSubs),
      go: path('/subscriptions/new'),
    },
    {
      id: 'door',
      when: hasMembers,
      label: 'سجّل الحضور عند الباب',
      hint: 'بالاسم أو رقم البطاقة، فتُحسب زياراته.',
      done: hasAny(checkIns),
      go: path('/checkin'),
    },
    {
      id: 'desk',
      when: modules.includes('stock'),
      label: 'أضف ما يُباع في النادي',
      hint: 'الماء والمكملات والإكسسوارات، بسعرها وكميتها.',
      done: hasAny(catalog),
      go: path('/product'),
    },
    {
      id: 'team',
      when: modules.includes('staff'),
      label: 'أضف المدربين والموظفين',
      hint: 'الراتب والسلف، والحضور بالبصمة.',
      done: hasAny(employees),
      go: path('/staff'),
    },
  ])
}

/**
 * The one register of these trades: a builder added here is found by both functions below. Trades
 * with a checklist elsewhere are left out, which is why the keys are optional.
 */
const BY_TYPE: { readonly [Type in BusinessType]?: (books: ServicesBooks) => Steps } = {
  // The flag changes only labels and hints. Conditions, `done` and targets are the same for an
  // office and a freelancer.
  services: (books) => timeChecklist(books, true),
  freelance: (books) => timeChecklist(books, false),
  rentals: rentalsChecklist,
  gym: gymChecklist,
}

/**
 * It needs only the type, so it can answer before any books have loaded.
 */
export function hasServicesChecklist(type: BusinessType): boolean {
  return type in BY_TYPE
}

/** Nothing while its lists are loading, nor for another trade. */
export function servicesChecklist(type: BusinessType, books: ServicesBooks): Steps {
  // Undefined has two meanings here. A caller that must tell loading from a trade without steps
  // asks hasServicesChecklist first.
  return BY_TYPE[type]?.(books)
}
