/** The categories of expenses and of products. One that the books name can be hidden, never deleted. */

import { assertMovementsLoaded, isInManualEntry } from '@/books/accounting/accountUse'
import { putEdited, putRebuilt } from '@/books/frame/putEdited'
import { together } from '@/books/frame/together'
import { deleteWithTrail } from '@/books/frame/trail'
import { newLine } from '@/books/frame/turns'
import type { Category, CategoryKind } from '@/core/expenses/category'
import { EXPENSE_CATEGORY_SUGGESTIONS } from '@/core/expenses/categoryGuess'
import { type CategoryRef, typedNameOf } from '@/core/expenses/categoryRef'
import { expenseAccount } from '@/core/money/chart'
import type { CostKind } from '@/core/projects/costKinds'
import { cleanFlag } from '@/core/records/fieldCleaners'
import { NO_ROWS } from '@/core/records/lists'
import { cleanName, type ImportMark, newId, type RecordId } from '@/core/records/record'
import { normalizeArabic } from '@/core/values/arabicText'
import { LedgerRefusal } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { getData, hasLoaded, storedRow } from '@/store/state/snapshot'
import { batchMerge, batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

const NAMING_A_CATEGORY = ['expenses', 'expenseSchedules', 'entries'] as const

export async function saveCategory(
  name: string,
  kind: CategoryKind,
  id: RecordId = newId(),
  archived?: boolean,
  imported?: ImportMark,
): Promise<RecordId> {
  requireUid()
  const stored = storedRow('categories', id)
  const category: Category = {
    id,
    name: cleanName(name),
    kind,
    archived: cleanFlag(archived ?? stored?.archived),
    costKind: stored?.costKind,
    imported: stored ? stored.imported : imported,
  }
  await together((writes) => putRebuilt(writes, 'categories', category, stored))
  return id
}

/** A payment of wages asks for its category from inside a turn. */
const oneAfterAnother = newLine()

/** The category of a built-in suggestion ("x-rent") or of a typed name: found, shown again, or made. */
export function ensureExpenseCategory(suggestionOrName: string): Promise<RecordId> {
  return oneAfterAnother(() => foundOrMade(suggestionOrName))
}

async function foundOrMade(suggestionOrName: string): Promise<RecordId> {
  requireUid()
  const suggestion = EXPENSE_CATEGORY_SUGGESTIONS.find(({ id }) => id === suggestionOrName)
  const name = suggestion?.name ?? cleanName(suggestionOrName)
  if (!name) throw new LedgerRefusal('اكتب اسم النوع.')
  // The business may hold it under another name. If it does not, the next call makes it.
  if (suggestion && !hasLoaded('categories')) return suggestion.id

  const found = findExpenseCategory(suggestion?.id, name)
  if (!found) return saveCategory(name, 'expense', suggestion?.id)
  if (found.archived) await archiveCategory(found.id, false)
  return found.id
}

/** A category of the app's own, for the batch that files money under it: made on first use, and shown again if hidden. */
export function putBuiltInCategory(
  writes: WriteBatch,
  { id, name }: Pick<Category, 'id' | 'name'>,
): RecordId {
  const stored = storedRow('categories', id)
  if (stored?.archived) batchMerge(writes, 'categories', id, { archived: undefined })
  // The business may hold it under another name. If it does not, the next batch makes it.
  else if (!stored && hasLoaded('categories')) batchPut(writes, 'categories', { id, name, kind: 'expense' })
  return id
}

/** The id under which an expense names the category that was chosen in its form; nothing where none was. */
export async function resolveCategory(chosen: CategoryRef): Promise<RecordId | undefined> {
  if (!chosen) return undefined
  const typedName = typedNameOf(chosen)
  if (typedName !== undefined) return ensureExpenseCategory(typedName)
  // The id of a category that is gone stays as it is: taken for a name, it would make a new one.
  const isNew =
    !storedRow('categories', chosen) && EXPENSE_CATEGORY_SUGGESTIONS.some(({ id }) => id === chosen)
  return isNew ? ensureExpenseCategory(chosen) : chosen
}

function findExpenseCategory(id: RecordId | undefined, name: string): Category | undefined {
  const categories = (getData().categories ?? NO_ROWS).filter(({ kind }) => kind === 'expense')
  const key = normalizeArabic(name)
  return (
    categories.find((category) => category.id === id) ??
    categories.find((category) => normalizeArabic(category.name) === key)
  )
}

export async function deleteCategory(id: RecordId): Promise<void> {
  await together(categoryDeletion(id))
}

/** For an operation that deletes more. */
export function categoryDeletion(id: RecordId): (writes: WriteBatch) => void {
  requireUid()
  assertMovementsLoaded([...NAMING_A_CATEGORY, 'manualEntries'])
  const books = getData()
  const isNamed = NAMING_A_CATEGORY.some((name) => books[name]?.some(({ categoryId }) => categoryId === id))
  if (isNamed || isInManualEntry(expenseAccount(id).id)) {
    throw new LedgerRefusal('هذا النوع مستخدم؛ أخفِه بدلًا من حذفه.')
  }

  const category = storedRow('categories', id)
  return (writes) => category && deleteWithTrail(writes, 'categories', category)
}

export function archiveCategory(id: RecordId, archived: boolean): Promise<void> {
  return changeCategory(id, { archived: cleanFlag(archived) })
}

export function setCategoryCostKind(id: RecordId, costKind?: CostKind): Promise<void> {
  return changeCategory(id, { costKind })
}

async function changeCategory(id: RecordId, change: Partial<Category>): Promise<void> {
  requireUid()
  const category = storedRow('categories', id)
  if (!category) return
  await together((writes) => putEdited(writes, 'categories', { ...category, ...change }, category))
}
