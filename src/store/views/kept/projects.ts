/**
 * A figure of every project, kept: a contractor has hundreds, and one more day of labour moves that of a single one.
 * A record touches the project under which it is filed, and those whose own records name it.
 */
import type { Books } from '@/core/books'
import type { Project } from '@/core/projects/project'
import { rentByBill, rentByExpense, wagesByExpense } from '@/core/projects/settledDays'
import { byId, groupedBy, NO_ROWS, perList, type Rows, recordsWith } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { linkedIds } from '@/core/sales/dues'
import { documentsByCustomer } from '@/core/sales/invoice'
import { compareText } from '@/core/values/arabicText'
import type { ViewBooks } from '@/store/views/view'
import { keptRows } from './keptRows'

/** The lists that the figures of projects are made of. */
export const PROJECT_LISTS = [
  'projects',
  'contracts',
  'invoices',
  'payments',
  'expenses',
  'purchases',
  'payroll',
  'labourDays',
  'equipmentDays',
  'categories',
  'suppliers',
  'siteIssues',
  'stockMoves',
  'entries',
  'subClaims',
  'projectHolds',
  'fundStatements',
] as const satisfies readonly (keyof Books)[]

/** While one of them loads, a project seems to have earned more than it did, and more seems to be left in its fund. */
export const haveProjectsLoaded = (books: Books) => PROJECT_LISTS.every((name) => books[name])

type ProjectBooks = Pick<Books, (typeof PROJECT_LISTS)[number]> & { readonly decimals: number }

type FigureOf<Figure> = (project: Project, books: ProjectBooks) => Figure | undefined

type Filed = { readonly projectId?: RecordId }

type Naming = Filed & {
  readonly expenseId?: RecordId
  readonly entryId?: RecordId
  readonly purchaseId?: RecordId
  readonly invoiceId?: RecordId
}

const namingEntry = groupedBy(({ entryId }: Naming) => entryId)
const namingPurchase = groupedBy(({ purchaseId }: Naming) => purchaseId)
const namingInvoice = groupedBy(({ invoiceId }: Naming) => invoiceId)

const projectsOf = (rows: Rows<Filed>) => (rows ?? NO_ROWS).map(({ projectId }) => projectId)

const itsProject = (row: Filed) => [row.projectId]

/** What a client's credit pays on one project, the others find gone. */
function aboutCustomer(id: RecordId | undefined, { invoices }: ProjectBooks) {
  return id ? projectsOf(documentsByCustomer(invoices).get(id)) : NO_ROWS
}

function aboutInvoice(id: RecordId, { invoices, fundStatements }: ProjectBooks) {
  return [byId(invoices).get(id)?.projectId, ...projectsOf(namingInvoice(fundStatements).get(id))]
}

function aboutEntry(id: RecordId, { projectHolds, subClaims, equipmentDays }: ProjectBooks) {
  const lists: Rows<Naming>[] = [projectHolds, subClaims, equipmentDays]
  return lists.flatMap((rows) => projectsOf(namingEntry(rows).get(id)))
}

/** The expense that paid the day is no cost of its own, also where the day has left that expense's project. */
function aboutDay({ projectId, expenseId = '' }: Naming, { expenses }: ProjectBooks) {
  return [projectId, byId(expenses).get(expenseId)?.projectId]
}

/** By the project's id. Nothing for a project that has no such figure. */
export function keptByProject<Figure>(
  figureOf: FigureOf<Figure>,
): (books: ViewBooks) => ReadonlyMap<RecordId, Figure> {
  const figures = keptRows<ProjectBooks, RecordId, { readonly id: RecordId; readonly figure: Figure }>({
    rule: (books) =>
      (books.projects ?? NO_ROWS).flatMap((project) => {
        const figure = figureOf(project, books)
        return figure ? { id: project.id, figure } : []
      }),
    touched: {
      projects: ({ id }) => [id],
      contracts: ({ id }) => [id],
      invoices: (invoice, books) => [
        invoice.projectId,
        ...aboutCustomer(invoice.customerId, books),
        ...linkedIds(invoice, books.invoices).flatMap((id) => aboutInvoice(id, books)),
      ],
      payments: ({ invoiceId }, books) => [
        ...aboutInvoice(invoiceId, books),
        ...aboutCustomer(byId(books.invoices).get(invoiceId)?.customerId, books),
      ],
      expenses: ({ id, projectId }, { labourDays, equipmentDays }) => [
        projectId,
        ...projectsOf(wagesByExpense(labourDays).get(id)),
        ...projectsOf(rentByExpense(equipmentDays).get(id)),
      ],
      purchases: ({ id, projectId }, { siteIssues }) => [
        projectId,
        ...projectsOf(namingPurchase(siteIssues).get(id)),
      ],
      entries: ({ id, projectId, party, partyId }, books) => [
        projectId,
        ...aboutEntry(id, books),
        // What paid for days that it billed as well is a cost of its own for as long as it stands.
        ...(rentByBill(books.equipmentDays).get(id) ?? NO_ROWS).flatMap((day) => aboutDay(day, books)),
        ...(party === 'customer' ? aboutCustomer(partyId, books) : NO_ROWS),
      ],
      stockMoves: ({ siteIssueId = '' }, { siteIssues }) => [byId(siteIssues).get(siteIssueId)?.projectId],
      // A subcontractor's row names its bill itself, or through its claim.
      projectHolds: ({ projectId, invoiceId = '', entryId, subClaimId = '' }, books) => [
        projectId,
        ...aboutInvoice(invoiceId, books),
        ...aboutEntry(entryId || (byId(books.subClaims).get(subClaimId)?.entryId ?? ''), books),
      ],
      subClaims: ({ projectId, entryId }, books) => [projectId, ...aboutEntry(entryId, books)],
      payroll: itsProject,
      labourDays: aboutDay,
      equipmentDays: aboutDay,
      siteIssues: itsProject,
      fundStatements: itsProject,
    },
    only: (books, ids) => ({ ...books, projects: recordsWith(ids, books.projects) }),
    keyOf: ({ id }) => id,
    order: (a, b) => compareText(a.id, b.id),
  })
  const byProject = perList(
    (rows: ReturnType<typeof figures>): ReadonlyMap<RecordId, Figure> =>
      new Map(rows.map(({ id, figure }) => [id, figure])),
  )

  return (books) => {
    const lists = Object.fromEntries(PROJECT_LISTS.map((name) => [name, books[name]]))
    return byProject(figures({ ...lists, decimals: books.settings.decimals }))
  }
}
