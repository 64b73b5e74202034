import { useMemo } from 'react'

import { returnsToldAnew } from '@/books/purchases/purchaseReturns'
import { itemsAsStored } from '@/books/purchases/savePurchase'
import { NO_ROWS } from '@/core/records/lists'
import { type StoreSnapshot, useData } from '@/store/state/snapshot'
import { formFigures } from './formFigures'
import { useFormValue, useHeldForm } from './heldForm'

const returnsIn = ({ purchaseReturns }: StoreSnapshot) => purchaseReturns

/** What went back to the supplier at the prices of a stored bill, as it stands once the typed one is saved. */
export function useReturnsFollowing(): ReturnType<typeof returnsToldAnew> {
  const { homeDecimals } = useHeldForm().get()
  const saved = useFormValue((form) => form.saved)
  const supplierId = useFormValue(({ supplier }) => supplier?.id)
  const currency = useFormValue((form) => form.currency)
  const { rate, items } = useFormValue(formFigures)
  const returns = useData(returnsIn)
  return useMemo(() => {
    if (!saved || !returns?.length) return NO_ROWS
    const after = { ...saved, supplierId, currency, rate, items: itemsAsStored(items, saved) }
    return returnsToldAnew({ before: saved, after }, homeDecimals)
  }, [saved, supplierId, currency, rate, items, returns, homeDecimals])
}
