/**
 * The costs of a project as its client sees them, line by line, and which of them no statement has billed.
 * A line keeps its key for the life of its record: that is how a later edit or deletion is noticed.
 */
import type { Books } from '@/core/books'
import type { Expense } from '@/core/expenses/expense'
import { COST_KINDS, type CostKind, expenseCostKind } from '@/core/projects/costKinds'
import { dayShare, type EquipmentDay, equipmentCharge } from '@/core/projects/machines/equipment'
import { ofProject } from '@/core/projects/project'
import { payrollLabel, projectCostSources, withName } from '@/core/projects/projectCosts'
import { type ProjectInputs, projectInputsOf } from '@/core/projects/projectFigures'
import type { LabourDay } from '@/core/projects/site/labour'
import type { SiteIssueView } from '@/core/projects/site/siteMaterials'
import { liveBill, type SubClaim } from '@/core/projects/subcontracts/subClaims'
import type { Purchase } from '@/core/purchases/purchase'
import { byId, groupBy, type Rows } from '@/core/records/lists'
import { cleanText, type RecordId, withoutAbsent } from '@/core/records/record'
import type { PayrollEntry } from '@/core/staff/payroll'
import { compareText } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf, unsignedZero } from '@/core/values/numbers'

export type FundInputs = ProjectInputs & Pick<Books, 'suppliers'>

export function fundInputsOf(books: Books, projectId: RecordId): FundInputs {
  return { ...projectInputsOf(books, projectId), suppliers: books.suppliers }
}

export type FundCostLine = {
  /** A letter for the kind of record, a colon, and the record's id. Stored on statements. */
  readonly key: string
  readonly kind: CostKind
  readonly date: IsoDay
  readonly label: string
  /** Negative for materials that went back, and for a correction downwards. */
  readonly amount: MoneyAmount
  /** On the line of an expense that names a work item. */
  readonly workItemId?: RecordId
}

export type FundKindGroup = {
  readonly kind: CostKind
  readonly label: string
  readonly lines: readonly FundCostLine[]
  readonly total: MoneyAmount
}

const CORRECTION_MARK = ' (فرق تعديل)'
const REVERSAL_MARK = 'حُذف بعد الكشف: '
const ITEMS_NAMED = 3

export function sumOfLines(lines: Rows<Pick<FundCostLine, 'amount'>>): MoneyAmount {
  return sumOf(lines, ({ amount }) => amount)
}

/** In the order of the kinds; one without lines is left out. */
export function groupsByKind(lines: readonly FundCostLine[]): FundKindGroup[] {
  const linesByKind = groupBy(lines, ({ kind }) => kind)
  return COST_KINDS.flatMap(({ value: kind, label }) => {
    const own = linesByKind.get(kind)
    return own ? { kind, label, lines: own, total: sumOfLines(own) } : []
  })
}

export const byDayThenKey = (a: FundCostLine, b: FundCostLine) =>
  compareText(a.date, b.date) || compareText(a.key, b.key)

function purchaseLine({ id, date, supplierName, total }: Purchase): FundCostLine {
  return { key: `p:${id}`, kind: 'materials', date, label: withName('وارد', supplierName), amount: total }
}

function issueLabel({ direction, lines }: SiteIssueView): string {
  const what = direction === 'back' ? 'إرجاع مواد للمخزن' : 'مواد من المخزن'
  const names = lines.map(({ name }) => name).filter(Boolean)
  if (names.length === 0) return what
  return `${what}: ${names.slice(0, ITEMS_NAMED).join('، ')}${names.length > ITEMS_NAMED ? ' وغيرها' : ''}`
}

/** Goods bought straight to the site keep the key of their purchase, whether its issue has arrived or not. */
function issueLine(issue: SiteIssueView, { purchases }: FundInputs): FundCostLine {
  const amount = issue.direction === 'back' ? unsignedZero(-issue.value) : issue.value
  const purchase = byId(purchases).get(issue.purchaseId ?? '')
  if (purchase) return { ...purchaseLine(purchase), amount }
  return { key: `i:${issue.id}`, kind: 'materials', date: issue.date, label: issueLabel(issue), amount }
}

/** None for a payment to a supplier: what it pays for has a line of its own. */
function expenseLines(expense: Expense, { categories }: FundInputs): FundCostLine[] {
  const kind = expenseCostKind(expense, categories)
  if (!kind) return []
  const { id, date, amount, note, categoryId = '', workItemId } = expense
  const label = cleanText(note) ?? byId(categories).get(categoryId)?.name ?? 'مصروف'
  return [withoutAbsent({ key: `x:${id}`, kind, date, label, amount, workItemId })]
}

function labourLine({ id, date, workerName, rate }: LabourDay): FundCostLine {
  return { key: `l:${id}`, kind: 'labour', date, label: `يومية ${workerName}`, amount: rate }
}

function payrollLine(entry: PayrollEntry): FundCostLine {
  return {
    key: `r:${entry.id}`,
    kind: 'labour',
    date: entry.date,
    label: payrollLabel(entry),
    amount: entry.net,
  }
}

function machineLine(day: EquipmentDay): FundCostLine {
  const label = dayShare(day) < 1 ? `${day.name} (نصف يوم)` : day.name
  return { key: `e:${day.id}`, kind: 'equipment', date: day.date, label, amount: equipmentCharge(day) }
}

function subClaimLine(
  { id, date, supplierId, ref, gross }: SubClaim,
  { suppliers }: FundInputs,
): FundCostLine {
  const title = withName('مستخلص مقاول فرعي', byId(suppliers).get(supplierId)?.name)
  return {
    key: `s:${id}`,
    kind: 'subcontract',
    date,
    label: ref ? `${title} رقم ${ref}` : title,
    amount: gross,
  }
}

/** Every cost of the project, once. The business's own machines cost the client nothing. */
export function fundCostLines(projectId: RecordId, inputs: FundInputs): FundCostLine[] {
  const { site, purchases, expenses, labourDays, payroll, equipmentDays } = projectCostSources(
    projectId,
    inputs,
  )
  const billedClaims = ofProject(inputs.subClaims, projectId).filter(({ entryId }) =>
    liveBill(inputs.entries, entryId),
  )
  return [
    ...site.issues.filter(({ incomplete }) => !incomplete).map((issue) => issueLine(issue, inputs)),
    ...purchases.map(purchaseLine),
    ...expenses.flatMap((expense) => expenseLines(expense, inputs)),
    ...labourDays.map(labourLine),
    ...payroll.map(payrollLine),
    ...equipmentDays.filter(({ owned }) => !owned).map(machineLine),
    ...billedClaims.map((claim) => subClaimLine(claim, inputs)),
  ].sort(byDayThenKey)
}

function reversalLabel(billedLabel: string): string {
  const bare = billedLabel.endsWith(CORRECTION_MARK)
    ? billedLabel.slice(0, -CORRECTION_MARK.length)
    : billedLabel
  return bare.startsWith(REVERSAL_MARK) ? bare : REVERSAL_MARK + bare
}

/**
 * What the next statement has to bill so that, key by key, the statements add up to the costs as they
 * stand: new lines whole, edited ones by their difference, deleted ones reversed.
 */
export function pendingLines(
  lines: readonly FundCostLine[],
  statements: Rows<{ readonly lines: readonly FundCostLine[] }>,
): FundCostLine[] {
  const billedByKey = groupBy(
    statements?.flatMap((statement) => statement.lines),
    ({ key }) => key,
  )
  const currentKeys = new Set(lines.map(({ key }) => key))

  const differences = lines.map((line) => {
    const billed = sumOfLines(billedByKey.get(line.key))
    return billed === 0
      ? line
      : { ...line, label: line.label + CORRECTION_MARK, amount: line.amount - billed }
  })
  const reversals = [...billedByKey].flatMap(([key, billed]) => {
    const [first] = billed
    if (!first || currentKeys.has(key)) return []
    return { ...first, label: reversalLabel(first.label), amount: -sumOfLines(billed) }
  })
  return [...differences, ...reversals].filter(({ amount }) => amount !== 0).sort(byDayThenKey)
}
