/** What the till offers to take back, and which devices it has left to sell. */
import { NO_ROWS } from '@/core/records/lists'
import { newestFirst, type RecordId } from '@/core/records/record'
import { hasAllComeBack, returnedByLine, returnsOfSale } from '@/core/sales/returns'
import { unitsOnBill } from '@/core/till/cartLines'
import { clockOf } from '@/core/values/days'
import type { VoidListEntry } from '@/features/till/sheets/VoidListSheet'
import { useActingUid } from '@/store/team/capabilities'
import { usePosCart } from '@/store/till/carts'
import { useUnitsInStock } from '@/store/views/serialUnits'
import { viewHook } from '@/store/views/view'

const useOwnSales = viewHook(({ invoices, today }, uid: string | undefined): readonly VoidListEntry[] => {
  const his = (invoices ?? NO_ROWS).filter(
    ({ type, date, createdBy }) => type === 'sale' && date === today && createdBy === uid,
  )
  return his.sort(newestFirst).map((sale) => ({
    id: sale.id,
    at: sale.createdAt ? clockOf(sale.createdAt) : '',
    number: sale.number,
    customerName: sale.customerName,
    total: sale.total,
    // Not from all returns ever made: the list is kept up to date with every sale.
    done: hasAllComeBack(sale, returnedByLine([sale, ...returnsOfSale(invoices, sale.id)])),
  }))
})

/** The cashier's own sales of today, the latest first. */
export function useVoidable(): readonly VoidListEntry[] {
  return useOwnSales(useActingUid())
}

export function useFreeDevices(productId: RecordId | undefined) {
  const [{ lines }] = usePosCart()
  const taken = unitsOnBill(lines)
  return useUnitsInStock(productId)?.filter(({ id }) => !taken.has(id))
}
