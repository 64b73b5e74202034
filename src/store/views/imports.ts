import { importBatches } from '@/core/imports/importBatches'
import { flatInvoices, migrationStatus } from '@/core/imports/migration/migrationStatus'
import { oldestPeriodFirst } from '@/core/imports/migration/priorSheet'
import { planRepair, type RepairOptions } from '@/core/imports/migration/repairPlan'
import { undoableSteps } from '@/core/imports/migration/undoableSteps'
import { addDays, laterDay } from '@/core/values/days'
import { type ViewBooks, viewHook } from './view'

/** The imports that have left something in the books, the newest first. */
export const useImportBatches = viewHook((books) => {
  const { customers, suppliers, catalog, categories, entries, priorSales } = books
  const isLoaded = customers && suppliers && catalog && categories && entries && priorSales
  return isLoaded && importBatches({ customers, suppliers, catalog, categories, entries, priorSales })
})

const moveOf = ({ settings: { opening, migration } }: ViewBooks) => ({ opening, migration })

/** How far a move from an older system has come. */
export const useMigrationStatus = viewHook((books) => {
  const { catalog, customers, suppliers, entries, invoices, priorSales } = books
  const isLoaded = books.hasSettings && catalog && customers && suppliers && entries && invoices
  const lists = { catalog, customers, suppliers, entries, invoices, priorSales }
  return isLoaded ? migrationStatus({ ...lists, settings: moveOf(books) }) : undefined
})

/** The steps of the move of which something can be taken back. */
export const useUndoableSteps = viewHook((books) => {
  const { catalog, categories, customers, suppliers, entries, priorSales } = books
  const isLoaded = catalog && categories && customers && suppliers && entries && priorSales
  return (
    isLoaded &&
    undoableSteps({ catalog, categories, customers, suppliers, entries, priorSales }, moveOf(books))
  )
})

/** The oldest first. */
export const usePriorSales = viewHook(({ priorSales }) => priorSales?.toSorted(oldestPeriodFirst))

/** Whether to offer the repair of old sales that were typed in as invoices: again only when there are others. */
export const useRepairOffer = viewHook((books) => {
  const { invoices, hasSettings } = books
  if (!invoices || !hasSettings) return undefined
  const count = flatInvoices({ invoices }).length
  return { count, offer: count > 0 && count !== moveOf(books).migration?.repairDismissed }
})

/** What that repair would do. Nothing while there is nothing to repair. */
export const useRepairPlan = viewHook((books) => {
  const { invoices, payments, entries, priorSales, closings, settlements, settings, hasSettings } = books
  const flat = flatInvoices({ invoices })
  const isLoaded = payments && entries && priorSales && closings && settlements && hasSettings
  if (flat.length === 0 || !isLoaded) return undefined
  const lastDay = flat.reduce((latest, { date }) => laterDay(date, latest), '')
  const options: RepairOptions = {
    startDate: settings.opening?.date || addDays(lastDay, 1),
    mode: 'flat',
  }
  return { options, plan: planRepair(books, options) }
})
