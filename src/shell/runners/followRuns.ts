/** Looks for goods that another phone has sold to order, or used, before it heard that they are made in production runs. */
import { tellSoldLate } from '@/books/stock/soldOfRuns'
import { isToOrder } from '@/core/stock/soldBefore'
import { followLateRecords } from './followLateRecords'

export function followRuns(): () => void {
  return followLateRecords(tellSoldLate, {
    invoices: ({ come }) => come.some(({ items }) => items.some(isToOrder)),
    stockMoves: ({ come }) => come.some(({ productionId }) => productionId),
  })
}
