/**
 * Which records are costs of a project. One cost often leaves two records: a day and the expense that
 * paid it, a purchase and the issue that took it to the site. Only one of the two is taken here.
 */
import type { Books } from '@/core/books'
import type { Expense } from '@/core/expenses/expense'
import { expenseNature } from '@/core/money/chart'
import { supplierNameNow } from '@/core/parties/nameNow'
import { type EquipmentDay, settledEquipmentDays } from '@/core/projects/machines/equipment'
import { type LabourDay, settledDays } from '@/core/projects/site/labour'
import { type SiteIssueView, type SiteMaterials, siteMaterials } from '@/core/projects/site/siteMaterials'
import type { Purchase } from '@/core/purchases/purchase'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { PAYROLL_KIND_LABEL, type PayrollEntry } from '@/core/staff/payroll'
import { compareText } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { unsignedZero } from '@/core/values/numbers'
import { ofProject } from './project'
import { beyondItsDays, paysForDays } from './settledDays'

export type CostLists = Pick<
  Books,
  | 'expenses'
  | 'purchases'
  | 'payroll'
  | 'labourDays'
  | 'equipmentDays'
  | 'siteIssues'
  | 'stockMoves'
  | 'entries'
>

export type ProjectCostSources = {
  /** Settled, like the machines' days. */
  readonly labourDays: readonly LabourDay[]
  readonly equipmentDays: readonly EquipmentDay[]
  readonly site: SiteMaterials
  /** Those that count by their own total. */
  readonly purchases: readonly Purchase[]
  /** Those that paid the days above only with what they came to beyond them. */
  readonly expenses: readonly Expense[]
  readonly payroll: readonly PayrollEntry[]
}

export type ProjectCostRow = {
  readonly kind: 'issue' | 'purchase' | 'expense' | 'payroll'
  readonly id: RecordId
  readonly date: IsoDay
  /** Negative for materials that went back to the store. */
  readonly amount: MoneyAmount
  readonly label: string
}

type CostNames = Pick<Books, 'suppliers' | 'categories'>

/** Goods kept in the store reach the project through a later issue; those delivered, through their own. */
export function countsAsMaterials(
  purchase: Pick<Purchase, 'id' | 'projectId' | 'toStore'>,
  projectId: RecordId,
  sitePurchases: ReadonlySet<RecordId>,
): boolean {
  return purchase.projectId === projectId && !purchase.toStore && !sitePurchases.has(purchase.id)
}

export function projectCostSources(projectId: RecordId, lists: CostLists): ProjectCostSources {
  const { expenses, entries } = lists
  const labourDays = settledDays(ofProject(lists.labourDays, projectId), expenses)
  const equipmentDays = settledEquipmentDays(ofProject(lists.equipmentDays, projectId), expenses, entries)
  const site = siteMaterials(projectId, lists)
  const paidDays = paysForDays(lists)
  return {
    labourDays,
    equipmentDays,
    site,
    purchases: ofProject(lists.purchases, projectId).filter((purchase) =>
      countsAsMaterials(purchase, projectId, site.sitePurchases),
    ),
    expenses: ofProject(expenses, projectId).flatMap((expense) => {
      if (!paidDays(expense.id)) return expense
      const amount = beyondItsDays(expense, lists)
      return amount === 0 ? [] : { ...expense, amount }
    }),
    payroll: ofProject(lists.payroll, projectId),
  }
}

export const withName = (words: string, name: string | undefined) => (name ? `${words} · ${name}` : words)

function issueRow(issue: SiteIssueView, { purchases, suppliers }: CostLists & CostNames): ProjectCostRow {
  const { id, date, value, direction, purchaseId } = issue
  if (direction === 'back') {
    return { kind: 'issue', id, date, amount: unsignedZero(-value), label: 'إرجاع مواد للمخزن' }
  }
  const label = purchaseId
    ? withName('وارد للموقع', supplierNameNow(byId(purchases).get(purchaseId) ?? {}, suppliers))
    : 'صرف مواد من المخزن'
  return { kind: 'issue', id, date, amount: value, label }
}

function purchaseRow(purchase: Purchase, { suppliers }: CostNames): ProjectCostRow {
  const { id, date, total } = purchase
  const label = withName('وارد', supplierNameNow(purchase, suppliers))
  return { kind: 'purchase', id, date, amount: total, label }
}

function expenseRow(expense: Expense, { suppliers, categories }: CostNames): ProjectCostRow {
  const { id, date, amount, note, categoryId = '' } = expense
  const label =
    expenseNature(expense) === 'settles-supplier'
      ? withName('دفعة للمورد', supplierNameNow(expense, suppliers))
      : note || byId(categories).get(categoryId)?.name || 'مصروف'
  return { kind: 'expense', id, date, amount, label }
}

export function payrollLabel({ kind, employeeName }: PayrollEntry): string {
  return withName(PAYROLL_KIND_LABEL[kind], employeeName)
}

function payrollRow(entry: PayrollEntry): ProjectCostRow {
  return { kind: 'payroll', id: entry.id, date: entry.date, amount: entry.net, label: payrollLabel(entry) }
}

/** A project's list of costs, newest first. The days of workers and machines have lists of their own. */
export function projectCostRows(projectId: RecordId, lists: CostLists & CostNames): ProjectCostRow[] {
  const { site, purchases, expenses, payroll } = projectCostSources(projectId, lists)
  const rows = [
    ...site.issues.filter(({ incomplete }) => !incomplete).map((issue) => issueRow(issue, lists)),
    ...purchases.map((purchase) => purchaseRow(purchase, lists)),
    ...expenses.map((expense) => expenseRow(expense, lists)),
    ...payroll.map(payrollRow),
  ]
  return rows.sort((a, b) => compareText(b.date, a.date))
}
