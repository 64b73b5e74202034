/** Where a project stands: what it billed and collected, what each kind of cost came to, what it earned. */
import type { Books } from '@/core/books'
import { documentOnAccount, movedBeyond } from '@/core/parties/remaining'
import { advanceFigures } from '@/core/projects/contract/advances'
import type { ContractTerms } from '@/core/projects/contract/contract'
import { heldFor, holdIndex } from '@/core/projects/contract/holds'
import { projectEquipment } from '@/core/projects/machines/equipment'
import { wagesOf } from '@/core/projects/site/labour'
import { subcontractCost } from '@/core/projects/subcontracts/subClaims'
import { heldForSupplier } from '@/core/projects/subcontracts/subHolds'
import { byId, groupBy } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { type InvoiceRecord, isLedgerDoc } from '@/core/sales/invoice'
import { paidByInvoice } from '@/core/sales/payment'
import { taxOf } from '@/core/sales/totals'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { type CostKind, expenseCostKind } from './costKinds'
import { ofProject, type Project } from './project'
import { type CostLists, projectCostSources } from './projectCosts'

/** The lists of all projects, as the store holds them, and the terms of the one that is asked about. */
export type ProjectInputs = CostLists &
  Pick<Books, 'invoices' | 'payments' | 'categories' | 'subClaims'> & {
    readonly holds?: Books['projectHolds']
    readonly contract?: ContractTerms
    readonly statements?: Books['fundStatements']
  }

type BillingInputs = Pick<ProjectInputs, 'invoices' | 'payments' | 'entries' | 'holds'>

type ProjectBilling = {
  /** The work billed: sales with their retention added back, less returns. A release is no new work. */
  readonly invoiced: MoneyAmount
  readonly collected: MoneyAmount
  /** Due on the project's documents now, without what was waived; the retention is not. */
  readonly owed: MoneyAmount
  /** The retention that the client still holds. */
  readonly held: MoneyAmount
}

type ProjectSpending = {
  readonly materials: MoneyAmount
  /** The part of `materials` that was issued to the site, less what came back. */
  readonly siteMaterials: MoneyAmount
  /** How many issues, purchases and expenses brought materials. */
  readonly materialsCount: number
  readonly labour: MoneyAmount
  readonly labourUnpaid: MoneyAmount
  readonly other: MoneyAmount
  readonly subcontract: MoneyAmount
  readonly subcontractHeld: MoneyAmount
  /** Paid on suppliers' accounts. No cost: it settles what is counted elsewhere. */
  readonly supplierPaid: MoneyAmount
  /** Hired machines, and expenses for equipment. */
  readonly equipment: MoneyAmount
  readonly equipmentUnbilled: MoneyAmount
  /** Charged for the business's own machines. No money was spent on it, so it is not in `costs`. */
  readonly ownEquipment: MoneyAmount
  readonly costs: MoneyAmount
  /** What budgets are measured against. Here own machines do count. */
  readonly byKind: Readonly<Record<CostKind, MoneyAmount>>
}

export type ProjectFigures = ProjectBilling &
  ProjectSpending & {
    readonly contract: MoneyAmount
    readonly toBill: MoneyAmount
    readonly advanceLeft: MoneyAmount
    /** The work billed, without its tax, less `costs`. */
    readonly profitBeforeOwn: MoneyAmount
    readonly profit: MoneyAmount
  }

export function projectInputsOf(books: Books, projectId: RecordId): ProjectInputs {
  return {
    invoices: books.invoices,
    payments: books.payments,
    expenses: books.expenses,
    purchases: books.purchases,
    payroll: books.payroll,
    labourDays: books.labourDays,
    equipmentDays: books.equipmentDays,
    categories: books.categories,
    siteIssues: books.siteIssues,
    stockMoves: books.stockMoves,
    entries: books.entries,
    subClaims: books.subClaims,
    holds: books.projectHolds,
    contract: byId(books.contracts).get(projectId),
    statements: books.fundStatements,
  }
}

/** Adds up a figure of the sales, less that of the returns. */
function netOf(documents: readonly InvoiceRecord[], figureOf: (document: InvoiceRecord) => MoneyAmount) {
  return sumOf(documents, (document) => (document.type === 'return' ? -1 : 1) * figureOf(document))
}

function billingOf(
  projectId: RecordId,
  { invoices, payments, entries, holds }: BillingInputs,
  decimals: number,
): ProjectBilling & { readonly tax: MoneyAmount } {
  const documents = ofProject(invoices, projectId).filter(isLedgerDoc)
  const { retention, releases } = holdIndex(documents, holds)
  const work = documents.filter(({ id }) => !releases.has(id))
  const billed = netOf(documents, ({ total }) => total)
  const paidOn = ({ id }: InvoiceRecord) => paidByInvoice(payments).get(id) ?? 0
  const spent = sumOf(movedBeyond(documents, { invoices, payments, entries }), ({ amount }) => amount)
  const collected = netOf(documents, paidOn) - spent
  const waived = sumOf(documents, (document) => {
    if (paidOn(document) >= document.total) return 0
    const { adjusted, offset } = documentOnAccount(document, { invoices, payments, entries })
    return adjusted - offset
  })
  return {
    invoiced: netOf(work, ({ id, total }) => total + (retention.get(id) ?? 0)),
    tax: netOf(work, (document) => taxOf(document, decimals)),
    collected,
    owed: billed - collected - waived,
    held: heldFor({ projectId }, invoices, holds).held,
  }
}

/**
 * What the work billed on these documents came to without its tax, and what they leave the client owing now. Below zero, he has paid
 * too much on them, or for work that was taken back.
 */
export function billedOn(
  projectId: RecordId,
  inputs: BillingInputs,
  decimals = 3,
): { readonly revenue: MoneyAmount; readonly owed: MoneyAmount } {
  const { invoiced, tax, owed } = billingOf(projectId, inputs, decimals)
  return { revenue: invoiced - tax, owed }
}

function spendingOf(projectId: RecordId, inputs: ProjectInputs): ProjectSpending {
  const sources = projectCostSources(projectId, inputs)
  const { site, purchases, labourDays, payroll } = sources
  const machines = projectEquipment(projectId, sources.equipmentDays)
  const expenses = groupBy(
    sources.expenses,
    (expense) => expenseCostKind(expense, inputs.categories) ?? 'supplier',
  )
  const spentOn = (kind: CostKind | 'supplier') => sumOf(expenses.get(kind), ({ amount }) => amount)

  const spent = {
    materials: site.net + sumOf(purchases, ({ total }) => total) + spentOn('materials'),
    labour: wagesOf(labourDays) + sumOf(payroll, ({ net }) => net) + spentOn('labour'),
    subcontract: subcontractCost(projectId, inputs) + spentOn('subcontract'),
    equipment: machines.rented + spentOn('equipment'),
    other: spentOn('other'),
  }
  const issuesOut = site.issues.filter(({ direction }) => direction === 'out')
  return {
    ...spent,
    siteMaterials: site.net,
    materialsCount: issuesOut.length + purchases.length + (expenses.get('materials')?.length ?? 0),
    labourUnpaid: wagesOf(labourDays.filter(({ expenseId }) => !expenseId)),
    subcontractHeld: heldForSupplier({ projectId }, inputs).held,
    supplierPaid: spentOn('supplier'),
    equipmentUnbilled: machines.rentedUnbilled,
    ownEquipment: machines.owned,
    costs: sumOf(Object.values(spent), (amount) => amount),
    byKind: { ...spent, equipment: spent.equipment + machines.owned },
  }
}

export function projectFigures(
  project: Pick<Project, 'id' | 'customerId' | 'contractValue'>,
  inputs: ProjectInputs,
  decimals = 3,
): ProjectFigures {
  const { tax, ...billing } = billingOf(project.id, inputs, decimals)
  const spending = spendingOf(project.id, inputs)
  const contract = Math.max(0, project.contractValue ?? 0)
  const profitBeforeOwn = billing.invoiced - tax - spending.costs
  return {
    contract,
    ...billing,
    owed: Math.max(0, billing.owed),
    advanceLeft: project.customerId ? advanceFigures(project, inputs.contract, inputs).left : 0,
    toBill: Math.max(0, contract - billing.invoiced),
    ...spending,
    profitBeforeOwn,
    profit: profitBeforeOwn - spending.ownEquipment,
  }
}
