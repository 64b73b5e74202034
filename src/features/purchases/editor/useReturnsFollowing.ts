import { returnsToldAnew } from '@/books/purchases/purchaseReturns'
import { itemsAsStored } from '@/books/purchases/savePurchase'
import type { PurchaseReturn } from '@/core/purchases/purchase'
import { wentToAnother } from '@/core/purchases/returnsAtRate'
import { NO_ROWS, rememberLast } from '@/core/records/lists'
import { type StoreSnapshot, storedRow, useData } from '@/store/state/snapshot'
import { billStoodBefore, typedBill } from './formFigures'
import { useFormValue } from './heldForm'
import type { PurchaseForm } from './purchaseForm'

const returnsIn = ({ purchaseReturns }: StoreSnapshot) => purchaseReturns

const stoodBefore = rememberLast(billStoodBefore)

export const useBillBefore = () => useFormValue(stoodBefore)

/** Worked out once for all that tell of it. */
const following = rememberLast(
  (form: PurchaseForm, returns: ReturnType<typeof returnsIn>): ReturnType<typeof returnsToldAnew> => {
    const { saved, homeDecimals } = form
    if (!returns?.length) return NO_ROWS
    const bill = typedBill(form)
    const inPlaceOf = saved ? undefined : stoodBefore(form)?.id
    if (!saved && !inPlaceOf) return NO_ROWS
    const after = { ...bill, items: itemsAsStored(bill.items, saved ?? { ...bill, items: NO_ROWS }) }
    return returnsToldAnew({ before: saved, after, inPlaceOf }, homeDecimals)
  },
)

/** What went back to the supplier at the prices of a stored bill, or of a deleted one, as it stands once the typed one is saved. */
export function useReturnsFollowing(): ReturnType<typeof returnsToldAnew> {
  const form = useFormValue((typed) => typed)
  return following(form, useData(returnsIn))
}

/** Those that go along with the bill to another supplier, as they are stored. */
export function useReturnsAlong(): readonly PurchaseReturn[] {
  return useReturnsFollowing().flatMap(({ id, supplierId }) => {
    const stored = storedRow('purchaseReturns', id)
    return stored && stored.supplierId !== supplierId ? stored : NO_ROWS
  })
}

/** One with goods of the bill that stays on another account, as it holds those of other bills too. */
export function useStayingReturn(): PurchaseReturn | undefined {
  const before = useBillBefore()
  const supplierId = useFormValue(({ supplier }) => supplier?.id)
  const along = new Set(useReturnsAlong().map(({ id }) => id))
  const returns = useData(returnsIn)
  return returns?.find(
    (each) => before && wentToAnother(each, { ...before, supplierId }) && !along.has(each.id),
  )
}
