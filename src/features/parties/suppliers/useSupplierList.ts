/*
 * Joins suppliers with their balances, searches them and sums what is owed. Each step is memoised
 * on the one before, so typing repeats the search and the sum but not the sorting. Until both
 * sources have arrived, the results are undefined.
 */
import { useMemo, useState } from 'react'

import { partyKeys } from '@/core/sales/search'
import { useSuppliers } from '@/store/views/lists'
import { useSupplierBalances } from '@/store/views/parties'
import { usePrepared } from '@/ui/pickers/useSearch'
import { searchSupplierItems, supplierItems, totalOwed } from './supplierList'

/** Everybody the business buys from, and what a search leaves of them. */
export function useSupplierList() {
  const suppliers = useSuppliers()
  const balances = useSupplierBalances()
  const [text, setText] = useState('')
  usePrepared(suppliers, partyKeys)

  const items = useMemo(
    () => suppliers && balances && supplierItems(suppliers, balances),
    [suppliers, balances],
  )
  const listed = useMemo(() => items && searchSupplierItems(items, text), [items, text])
  // Summed over the suppliers that the search leaves, not over everybody.
  const owed = useMemo(() => listed && totalOwed(listed), [listed])
  return { count: items?.length, listed, owed, text, setText }
}
