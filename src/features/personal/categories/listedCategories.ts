import type { PersonalCategory, PfCategoryKind } from '@/core/personal/categories'
import type { PersonalTxn } from '@/core/personal/transactions'
import type { Rows } from '@/core/records/lists'
import { compareText } from '@/core/values/arabicText'
import { txnsByCategory } from '@/features/personal/records/categoryUse'

/** Those of a kind with how many records name each: the most used first, and the archived ones last. */
export function listedCategories(
  categories: Rows<PersonalCategory>,
  txns: Rows<PersonalTxn>,
  kind: PfCategoryKind,
): { readonly category: PersonalCategory; readonly uses: number }[] {
  const records = txnsByCategory(txns)
  return (categories ?? [])
    .filter((category) => category.kind === kind)
    .map((category) => ({ category, uses: records.get(category.id)?.length ?? 0 }))
    .sort(
      (a, b) =>
        Number(a.category.archived ?? false) - Number(b.category.archived ?? false) ||
        b.uses - a.uses ||
        compareText(a.category.name, b.category.name),
    )
}
