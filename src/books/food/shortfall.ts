/**
 * What a driver was short of belongs to the sales that he was settled for. Without any of them nothing is missing, and
 * the drawer would be told of money that nobody expects.
 */
import { refuseUntilArrived } from '@/books/frame/arrival'
import { addDeletion, putBack, refuseIfDrawerNamed } from '@/books/frame/deletion'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { INVOICES_STILL_LOADING } from '@/books/frame/stillLoading'
import { deleteWithTrail, untrail } from '@/books/frame/trail'
import { unvoidMoney } from '@/books/frame/voids'
import { clearTrash } from '@/books/frame/writeTrash'
import type { Shortfall } from '@/core/food/order'
import { withoutAbsent } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { payrollDeleteProblem } from '@/core/staff/payroll'
import { refuseIf } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'
import { ordersNow } from './storedOrder'

type Write = (writes: WriteBatch) => void

type SettledSale = Pick<InvoiceRecord, 'id' | 'orderId' | 'shortfallId'>

/** Whatever can refuse it does so before the first write. */
export async function shortfallRemoval({ expense, advance }: Omit<Shortfall, 'id'>): Promise<Write> {
  await assertPeriodOpen(...[expense, advance].flatMap((row) => row?.date ?? []))
  if (advance) {
    refuseIfDrawerNamed([advance])
    refuseIf(payrollDeleteProblem(getData().payroll, advance))
  }
  return (writes) => {
    if (expense) addDeletion(writes, 'expense', expense.id)
    if (advance) deleteWithTrail(writes, 'payroll', advance)
  }
}

/** Goes with the last sale of its handover. That sale's order keeps it: it is open again, so every device holds it. */
export async function shortfallGoneWith({ id: saleId, orderId, shortfallId }: SettledSale): Promise<Write> {
  if (!orderId || !shortfallId) return () => {}
  refuseUntilArrived(['invoices', 'expenses', 'payroll'], INVOICES_STILL_LOADING)
  const isSettledWithIt = (sale: SettledSale) => sale.shortfallId === shortfallId && sale.id !== saleId
  const expense = storedRow('expenses', shortfallId)
  const advance = storedRow('payroll', shortfallId)
  if ((!expense && !advance) || getData().invoices?.some(isSettledWithIt)) return () => {}

  const remove = await shortfallRemoval({ expense, advance })
  const lostShortfall: Shortfall = withoutAbsent({ id: shortfallId, expense, advance })
  return (writes) => {
    remove(writes)
    batchMerge(writes, 'orders', orderId, { lostShortfall })
  }
}

/** Comes back with the first of those sales, whichever went last. */
export async function shortfallBackWith({ shortfallId }: SettledSale): Promise<Write> {
  if (!shortfallId) return () => {}
  const keeper = (await ordersNow()).find(({ lostShortfall }) => lostShortfall?.id === shortfallId)
  if (!keeper?.lostShortfall) return () => {}
  const { expense, advance } = keeper.lostShortfall
  refuseIfDrawerNamed([expense, advance].flatMap((row) => row ?? []))
  await assertPeriodOpen(...[expense, advance].flatMap((row) => row?.date ?? []))
  return (writes) => {
    if (expense && !storedRow('expenses', shortfallId)) {
      putBack(writes, 'expenses', [expense])
      untrail(writes, 'expenses', shortfallId)
      unvoidMoney(writes, expense)
      clearTrash(writes, 'expense', shortfallId)
    }
    if (advance) {
      putBack(writes, 'payroll', [advance])
      untrail(writes, 'payroll', shortfallId)
    }
    batchMerge(writes, 'orders', keeper.id, { lostShortfall: undefined })
  }
}
