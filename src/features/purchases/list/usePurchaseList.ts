import { useMemo, useState } from 'react'

import { usePurchases, useSuppliers } from '@/store/views/lists'
import { usePrepared } from '@/ui/pickers/useSearch'
import { purchaseFigures, purchaseKeys, searchPurchases } from './purchaseList'

/** All purchases, what they come to, and what a search leaves of them. */
export function usePurchaseList() {
  const purchases = usePurchases()
  const suppliers = useSuppliers()
  const [text, setText] = useState('')
  const [isSearching, setSearching] = useState(false)
  // Bills have many words. They wait until somebody touches the search, and the list is drawn before them.
  usePrepared(isSearching ? purchases : undefined, purchaseKeys)

  const figures = useMemo(() => purchases && purchaseFigures(purchases), [purchases])
  const listed = useMemo(
    () => purchases && searchPurchases(purchases, text, suppliers),
    [purchases, text, suppliers],
  )
  return { count: purchases?.length, listed, figures, text, setText, prepareSearch: () => setSearching(true) }
}
