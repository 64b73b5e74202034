/** The categories of personal money. One that is in use is archived instead of deleted. */
import { together } from '@/books/frame/together'
import type { PersonalCategory } from '@/core/personal/categories'
import { cleanName, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { isoTime } from '@/core/values/days'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete, batchPut } from '@/store/writes/batch'
import { chosenIcon, inPersonalSpace, refuseWhileLoading } from './space'

export type PfCategoryInput = Pick<PersonalCategory, 'name' | 'kind'> & {
  readonly id?: RecordId
  /** Null clears it; left out, it stays. */
  readonly icon?: string | null
}

export function savePfCategory(input: PfCategoryInput): Promise<RecordId> {
  return inPersonalSpace(async () => {
    const { id = newId(), kind } = input
    const name = cleanName(input.name)
    // Checked after cleaning, so a name of nothing but blanks is refused too.
    if (!name) throw new LedgerRefusal('اكتب اسم التصنيف.')
    const stored = storedRow('pfCategories', id)
    // The stored row is spread first, so its batch mark and archived flag survive an edit. The
    // mark is what a later undo of the batch looks for.
    const category = withoutAbsent({
      ...stored,
      id,
      name,
      kind,
      icon: chosenIcon(input.icon, stored?.icon),
      createdAt: stored?.createdAt ?? isoTime(),
    })
    await together((writes) => batchPut(writes, 'pfCategories', category))
    return id
  })
}

export function removePfCategory(id: RecordId): Promise<'deleted' | 'archived'> {
  return inPersonalSpace(async () => {
    // Whether the category is in use is read from the snapshot, and a record still loading could
    // be the one that uses it.
    refuseWhileLoading()
    const category = storedRow('pfCategories', id)
    // One that is already gone counts as deleted, so a repeated call writes nothing and does not
    // fail.
    if (!category) return 'deleted'
    const { pfTxns = [], pfBudgets = [], pfBills = [] } = getData()
    // Stopped bills count as use as well, since they still name the category.
    const isUsed = [...pfBudgets, ...pfBills, ...pfTxns].some(({ categoryId }) => categoryId === id)
    await together((writes) => {
      // The row keeps its id, so the records that point to it still find it.
      if (isUsed) batchPut(writes, 'pfCategories', { ...category, archived: true })
      else batchDelete(writes, 'pfCategories', id)
    })
    return isUsed ? 'archived' : 'deleted'
  })
}
