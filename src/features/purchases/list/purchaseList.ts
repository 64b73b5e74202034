/** What a search leaves of the purchases, and what each of them leaves open. */
import { isHome } from '@/core/money/currencies'
import { foreignFace } from '@/core/parties/foreignPayables'
import type { SupplierRecord } from '@/core/parties/parties'
import type { Purchase } from '@/core/purchases/purchase'
import { perRecord, type Rows } from '@/core/records/lists'
import { numberInSeries } from '@/core/sales/documentNumbers'
import { referenceKey } from '@/core/sales/search'
import { arabicIncludes, searchKey } from '@/core/values/arabicText'
import type { MoneyAmount } from '@/core/values/money'

export const purchaseKeys = perRecord(
  ({ supplierName = '', supplierRef = '', serial, series, items }: Purchase) => ({
    names: [supplierName, ...items.map(({ name }) => name)].map(searchKey).join('\n'),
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

/** What is open on the bill itself, below zero where it was paid ahead. */
export type OpenOnBill = {
  readonly home: MoneyAmount
  /** In the bill's own currency, unless that is the home currency. */
  readonly foreign: MoneyAmount
  /** What was paid in that currency is not stored, and was worked out from the rate. */
  readonly isEstimated: boolean
}

export function openOnBill(purchase: Purchase): OpenOnBill {
  const home = purchase.goodsTotal - purchase.paid
  if (isHome(purchase.currency)) return { home, foreign: 0, isEstimated: false }
  const { owed, paid, estimated } = foreignFace(purchase)
  return { home, foreign: owed - paid, isEstimated: estimated }
}
