import type { PersonalCategory, PfCategoryKind } from '@/core/personal/categories'
import type { PersonalTxn } from '@/core/personal/transactions'
import { groupedBy, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'

/** An archived or deleted category keeps its records. */
export const txnsByCategory = groupedBy(({ categoryId }: PersonalTxn) => categoryId)

/** The categories to choose from, the most used first. An archived one is among them while a record keeps it. */
export function categoriesByUse(
  categories: Rows<PersonalCategory>,
  txns: Rows<PersonalTxn>,
  kind: PfCategoryKind,
  keepId?: RecordId,
): PersonalCategory[] {
  const uses = txnsByCategory(txns)
  const countOf = ({ id }: PersonalCategory) => uses.get(id)?.length ?? 0
  return (categories ?? [])
    .filter((category) => category.kind === kind && (!category.archived || category.id === keepId))
    .sort((a, b) => countOf(b) - countOf(a))
}
