/** Collections that screens read as they are, or merely narrowed and sorted. Each is absent while it loads. */

import { COLLECTIONS, type CollectionName } from '@/core/books'
import type { CategoryKind } from '@/core/expenses/category'
import { BACKUP_NUDGE, EVERYDAY_COLLECTIONS, unbackedChanges } from '@/core/imports/unbackedChanges'
import { type Cheque, type ChequeKind, isOpenCheque } from '@/core/money/cheques'
import { chequeUnderNameNow, underNameNow } from '@/core/parties/nameNow'
import { byId, groupedBy } from '@/core/records/lists'
import { newestFirst, type RecordId } from '@/core/records/record'
import { isResting, upcomingRuns } from '@/core/sales/recurring'
import { compareNames, compareText } from '@/core/values/arabicText'
import { productsNow } from './kept/products'
import { purchasesByDay } from './takings'
import { viewHook } from './view'

const listHook = <Name extends CollectionName>(name: Name) => viewHook((books) => books[name])

export const useClosings = listHook('closings')
export const useCustomers = listHook('customers')
export const useEquipment = listHook('equipment')
export const useExpenses = listHook('expenses')
export const useExpenseSchedules = listHook('expenseSchedules')
export const useMenu = listHook('menu')
export const useModifierGroups = listHook('modifierGroups')
export const useStamps = listHook('stamps')
export const useSuppliers = listHook('suppliers')
export const useVoids = listHook('voids')
export const useWorkers = listHook('workers')

/** Under the names that their parties bear now. */
export const useCheques = viewHook(({ cheques, customers, suppliers }) =>
  cheques?.map((cheque) => chequeUnderNameNow(cheque, { customers, suppliers })),
)

const openChequesByParty = groupedBy((cheque: Cheque) => (isOpenCheque(cheque) ? cheque.partyId : undefined))

export const useOpenCheques = viewHook(({ cheques }, kind: ChequeKind, partyId: RecordId | undefined) =>
  partyId
    ? openChequesByParty(cheques)
        .get(partyId)
        ?.filter((cheque) => cheque.kind === kind)
    : undefined,
)

/** With their stock now. */
export const useProducts = viewHook((books) => productsNow(books))

export const useProduct = viewHook((books, id: RecordId | undefined) => {
  if (!id) return null
  const products = productsNow(books)
  return products && (byId(products).get(id) ?? null)
})

/** The latest first. */
export const usePurchases = viewHook(({ purchases }) => purchases && purchasesByDay.between(purchases))

export const useManualEntries = viewHook(
  ({ manualEntries }) => manualEntries && [...manualEntries].sort(newestFirst),
)

/** By name, the archived ones too. */
export const useCategories = viewHook(({ categories }, kind?: CategoryKind) =>
  categories
    ?.filter((category) => !kind || category.kind === kind)
    .sort((a, b) => compareNames(a.name, b.name)),
)

export const useExpenseCategories = viewHook(
  ({ categories }, options?: { readonly includeArchived?: boolean }) =>
    categories
      ?.filter(({ kind, archived }) => kind === 'expense' && (options?.includeArchived || !archived))
      .sort((a, b) => compareNames(a.name, b.name)),
)

/** The next to run first. */
export const useRecurring = viewHook(({ recurring }, customerId: RecordId) =>
  recurring
    ?.filter((row) => row.customerId === customerId)
    .sort((a, b) => compareText(a.nextRunOn, b.nextRunOn)),
)

/** The invoices that write themselves next, under the names that their customers bear now. */
export const useComingRuns = viewHook(({ recurring, customers, leases }, count: number) => {
  if (!customers) return undefined
  const atWork = recurring?.filter((row) => !isResting(row, { customers, leases }))
  return upcomingRuns(atWork, count).map((row) => underNameNow(row, customers))
})

export const useLedgerCounts = viewHook(({ invoices, customers, catalog, expenses }) => {
  if (!invoices || !customers || !catalog || !expenses) return undefined
  return {
    invoices: invoices.length,
    customers: customers.length,
    products: catalog.length,
    expenses: expenses.length,
  }
})

/** A collection that is still loading counts 0. */
export const useCollectionCounts = viewHook((books) => {
  const counts = COLLECTIONS.map((name) => [name, books[name]?.length ?? 0])
  return Object.fromEntries(counts) as Readonly<Record<CollectionName, number>>
})

/** As the backup screen tells them. */
export const useUnbackedChanges = viewHook((books) =>
  unbackedChanges(books, books.settings.lastBackupAt, EVERYDAY_COLLECTIONS),
)

/** How many changes no backup holds, once they are enough to remind the owner. Counted only where it is asked for. */
export const useDueBackup = viewHook((books, isAsked: boolean) => {
  if (!isAsked || !books.hasSettings || !books.isComplete) return undefined
  const changes = unbackedChanges(books, books.settings.lastBackupAt)
  return changes >= BACKUP_NUDGE ? changes : undefined
})
