import { returnsToldAnew } from '@/books/purchases/purchaseReturns'
import { itemsAsStored } from '@/books/purchases/savePurchase'
import type { Purchase, PurchaseReturn } from '@/core/purchases/purchase'
import { wentToAnother } from '@/core/purchases/returnsAtRate'
import { NO_ROWS, rememberLast } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { type StoreSnapshot, storedRow, useData } from '@/store/state/snapshot'
import { formFigures } from './formFigures'
import { useFormValue, useHeldForm } from './heldForm'

const returnsIn = ({ purchaseReturns }: StoreSnapshot) => purchaseReturns

/** Worked out once for all that tell of it. */
const following = rememberLast(
  (
    saved: Purchase | undefined,
    typed: Pick<Purchase, 'rate' | 'items'>,
    supplierId: RecordId | undefined,
    currency: Purchase['currency'],
    returns: ReturnType<typeof returnsIn>,
    homeDecimals: number,
  ) => {
    if (!saved || !returns?.length) return NO_ROWS
    const { rate, items } = typed
    const after = { ...saved, supplierId, currency, rate, items: itemsAsStored(items, saved) }
    return returnsToldAnew({ before: saved, after }, homeDecimals)
  },
)

/** What went back to the supplier at the prices of a stored bill, as it stands once the typed one is saved. */
export function useReturnsFollowing(): ReturnType<typeof returnsToldAnew> {
  const { homeDecimals } = useHeldForm().get()
  const saved = useFormValue((form) => form.saved)
  const supplierId = useFormValue(({ supplier }) => supplier?.id)
  const currency = useFormValue((form) => form.currency)
  const figures = useFormValue(formFigures)
  return following(saved, figures, supplierId, currency, useData(returnsIn), homeDecimals)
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
  const saved = useFormValue((form) => form.saved)
  const supplierId = useFormValue(({ supplier }) => supplier?.id)
  const along = new Set(useReturnsFollowing().map(({ id }) => id))
  const returns = useData(returnsIn)
  return returns?.find(
    (each) => saved && wentToAnother(each, { ...saved, supplierId }) && !along.has(each.id),
  )
}
