/** What a search leaves of the purchases. */
import type { SupplierRecord } from '@/core/parties/parties'
import type { Purchase } from '@/core/purchases/purchase'
import { perRecord, type Rows } from '@/core/records/lists'
import { numberInSeries } from '@/core/sales/documentNumbers'
import { referenceKey } from '@/core/sales/search'
import { arabicIncludes, searchKey, searchKeyOfAll } from '@/core/values/arabicText'

export const purchaseKeys = perRecord(
  ({ supplierName = '', supplierRef = '', serial, series, items }: Purchase) => ({
    names: searchKeyOfAll([supplierName, ...items.map(({ name }) => name)]),
    reference: referenceKey(supplierRef),
    numbers: serial ? [String(serial), referenceKey(numberInSeries(serial, series))] : [],
  }),
)

/**
 * By the supplier's name then or now, his number for the bill, its goods, or the whole of its own number. An empty text
 * leaves all.
 */
export function searchPurchases(
  purchases: readonly Purchase[],
  text: string,
  suppliers: Rows<SupplierRecord>,
): readonly Purchase[] {
  const typed = text.trim()
  if (!typed) return purchases
  const [name, code] = [searchKey(typed), referenceKey(typed)]
  const found = new Set(
    suppliers?.filter((supplier) => arabicIncludes(supplier.name, typed)).map(({ id }) => id),
  )
  return purchases.filter((purchase) => {
    const { names, reference, numbers } = purchaseKeys(purchase)
    const isHis = found.has(purchase.supplierId ?? '')
    return isHis || numbers.includes(code) || reference.includes(code) || names.includes(name)
  })
}
