import { importBatches } from '@/core/imports/importBatches'
import { viewHook } from './view'

/** The imports that have left something in the books, the newest first. */
export const useImportBatches = viewHook((books) => {
  const { customers, suppliers, catalog, categories, entries, priorSales } = books
  const isLoaded = customers && suppliers && catalog && categories && entries && priorSales
  return isLoaded && importBatches({ customers, suppliers, catalog, categories, entries, priorSales })
})
