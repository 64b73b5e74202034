/** Whether the money of a delivery is still to come. Another cashier may have been quicker than an open sheet. */
import { haveArrived } from '@/books/frame/arrival'
import { INVOICES_STILL_LOADING } from '@/books/frame/stillLoading'
import { isBilled } from '@/core/food/delivery'
import type { CounterOrder } from '@/core/food/order'
import { byId } from '@/core/records/lists'
import { getData } from '@/store/state/snapshot'

const CANCELLED = 'هذا الطلب ملغى.'

/** Before they have all arrived, a sale that is missing may only be on its way. */
export function billProblem(order: CounterOrder): string | null {
  if (!haveArrived('invoices')) return INVOICES_STILL_LOADING
  if (order.status === 'cancelled') return CANCELLED
  const isPaid = isBilled(order, byId(getData().invoices))
  return isPaid ? `طلب رقم ${order.number} تمت محاسبته من قبل.` : null
}
