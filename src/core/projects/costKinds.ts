/** The five kinds into which every cost of a project falls. Lists of them keep the order given here. */
import type { Category } from '@/core/expenses/category'
import type { Expense } from '@/core/expenses/expense'
import { expenseNature } from '@/core/money/chart'
import { EQUIPMENT_CATEGORY } from '@/core/projects/machines/equipment'
import { EQUIPMENT_FUEL_CATEGORY, EQUIPMENT_SERVICE_CATEGORY } from '@/core/projects/machines/machineCosts'
import { WAGE_CATEGORY } from '@/core/projects/site/labour'
import { SUBCONTRACT_CATEGORY } from '@/core/projects/subcontracts/subcontracts'
import { byId, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'

const OTHER_COSTS = { value: 'other', label: 'مصاريف أخرى' } as const
const SUBCONTRACTORS = { value: 'subcontract', label: 'مقاولون فرعيون' } as const

export const COST_KINDS = [
  { value: 'materials', label: 'مواد' },
  { value: 'labour', label: 'عمالة' },
  SUBCONTRACTORS,
  { value: 'equipment', label: 'معدات' },
  OTHER_COSTS,
] as const

export type CostKind = (typeof COST_KINDS)[number]['value']

/** The kinds of the categories that the app creates by itself. */
export const BUILTIN_COST_KIND: ReadonlyMap<RecordId, CostKind> = new Map([
  [SUBCONTRACT_CATEGORY.id, 'subcontract'],
  [WAGE_CATEGORY.id, 'labour'],
  [EQUIPMENT_CATEGORY.id, 'equipment'],
  [EQUIPMENT_FUEL_CATEGORY.id, 'equipment'],
  [EQUIPMENT_SERVICE_CATEGORY.id, 'equipment'],
])

export function isCostKind(kind: unknown): kind is CostKind {
  return COST_KINDS.some(({ value }) => value === kind)
}

export function costKindLabel(kind: string | null | undefined): string {
  return (COST_KINDS.find(({ value }) => value === kind) ?? OTHER_COSTS).label
}

/** A kind's label in its definite form, as it stands after "ميزانية". */
export function costKindName(label: string): string {
  if (label === OTHER_COSTS.label) return 'المصاريف الأخرى'
  return label === SUBCONTRACTORS.label ? 'المقاولين الفرعيين' : `ال${label}`
}

type KindedCategory = Pick<Category, 'id' | 'costKind'>

/** The user's own choice goes before the built-in one. */
export function costKindOf(category: KindedCategory | undefined): CostKind | null {
  if (!category) return null
  return isCostKind(category.costKind) ? category.costKind : (BUILTIN_COST_KIND.get(category.id) ?? null)
}

/** Null for a payment to a supplier: it settles a cost that his bill has counted already. */
export function expenseCostKind(
  expense: Pick<Expense, 'categoryId' | 'supplierId' | 'stockPurchase'>,
  categories: Rows<KindedCategory>,
): CostKind | null {
  const nature = expenseNature(expense)
  if (nature === 'settles-supplier') return null
  if (nature === 'goods') return 'materials'
  return costKindOf(byId(categories).get(expense.categoryId ?? '')) ?? 'other'
}
