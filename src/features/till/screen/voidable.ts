/** What the till offers to take back, and which devices it has left to sell. */
import { underNameNow } from '@/core/parties/nameNow'
import { NO_ROWS } from '@/core/records/lists'
import { newestFirst, type RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { hasAllComeBack, returnedFrom } from '@/core/sales/returns'
import { unitsOnBill } from '@/core/till/cartLines'
import { clockOf } from '@/core/values/days'
import type { VoidListEntry } from '@/features/till/sheets/VoidListSheet'
import { useActingUid, useCapabilities } from '@/store/team/capabilities'
import { usePosCart } from '@/store/till/carts'
import { useUnitsInStock } from '@/store/views/serialUnits'
import { viewHook } from '@/store/views/view'

const useOwnSales = viewHook(
  (books, uid: string | undefined, returnsAny: boolean): readonly VoidListEntry[] => {
    const { invoices, customers, shifts, today } = books
    // A shift may go on after midnight.
    const shift = returnsAny && shifts?.find(({ openedBy, closedAt }) => openedBy === uid && !closedAt)
    const isRecent = ({ date, createdAt = '' }: InvoiceRecord) =>
      date === today || (shift && createdAt >= shift.openedAt)
    const his = (invoices ?? NO_ROWS).filter(
      (sale) => sale.type === 'sale' && sale.createdBy === uid && isRecent(sale),
    )
    return his.sort(newestFirst).map((sale) => ({
      id: sale.id,
      at: sale.createdAt ? clockOf(sale.createdAt) : '',
      number: sale.number,
      customerName: underNameNow(sale, customers).customerName,
      total: sale.total,
      done: hasAllComeBack(sale, returnedFrom([sale.id], invoices)),
    }))
  },
)

/** The cashier's own sales of today, or of his shift where he may take back more than those of the day. The latest first. */
export function useVoidable(): readonly VoidListEntry[] {
  return useOwnSales(useActingUid(), useCapabilities().returnSales)
}

export function useFreeDevices(productId: RecordId | undefined) {
  const [{ lines }] = usePosCart()
  const taken = unitsOnBill(lines)
  return useUnitsInStock(productId)?.filter(({ id }) => !taken.has(id))
}
