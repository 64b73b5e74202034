import { useMemo, useState } from 'react'

import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { usePurchases, useSuppliers } from '@/store/views/lists'
import { useTotalPayable } from '@/store/views/parties'
import { usePrepared } from '@/ui/pickers/useSearch'
import { purchaseKeys, searchPurchases } from './purchaseList'

export type PurchaseFigures = {
  /** To all suppliers, after returns and later payments. Absent while it loads. */
  readonly owed: MoneyAmount | undefined
  readonly spent: MoneyAmount
}

/** All purchases, what they come to, and what a search leaves of them. */
export function usePurchaseList() {
  const purchases = usePurchases()
  const suppliers = useSuppliers()
  const [text, setText] = useState('')
  const [isSearching, setSearching] = useState(false)
  // Bills have many words. They wait until somebody touches the search, and the list is drawn before them.
  usePrepared(isSearching ? purchases : undefined, purchaseKeys)

  const owed = useTotalPayable()
  const figures: PurchaseFigures | undefined = useMemo(
    () =>
      purchases && {
        owed,
        spent: sumOf(purchases, ({ total }) => total),
      },
    [purchases, owed],
  )
  const listed = useMemo(
    () => purchases && searchPurchases(purchases, text, suppliers),
    [purchases, text, suppliers],
  )
  return { count: purchases?.length, listed, figures, text, setText, prepareSearch: () => setSearching(true) }
}
