/** What a customer may still bring back. */

import { documentBalance } from '@/core/parties/balances'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { OfferedGroup, UnitOut } from '@/core/sales/returnPicks'
import { groupReturnable, type ReturnableLine, returnableLines, returnsOfSale } from '@/core/sales/returns'
import { goodsOn } from '@/core/sales/voidPlan'
import { piecesNow } from '@/core/stock/piecesNow'
import { unitStatesIn, unitsOutOn } from '@/core/stock/unitStates'
import { sumOf } from '@/core/values/numbers'
import { withDue } from './kept/invoices'
import { viewHook } from './view'

/** A sale to a walk-in customer, who has no account: what he owes is what it and its returns leave open. */
export const useWalkInSale = viewHook((books, saleId: RecordId | undefined) => {
  const { invoices, payments } = books
  if (!saleId) return null
  if (!invoices || !payments) return undefined
  const sale = byId(invoices).get(saleId)
  if (sale?.type !== 'sale' || sale.customerId) return null
  const rows = [sale, ...returnsOfSale(invoices, saleId)].map(withDue(books))
  return {
    customer: { name: sale.customerName, phone: sale.customerPhone },
    rows,
    owed: sumOf(rows, documentBalance),
  }
})

/** Of all his sales, or of one of them alone; each group with the devices that are still with him. */
export const useReturnable = viewHook(
  (
    books,
    customerId: RecordId | undefined,
    saleId: RecordId | undefined,
  ): readonly OfferedGroup[] | undefined => {
    const { invoices } = books
    if (!invoices) return undefined
    const states = unitStatesIn(books)
    const unitsOut = ({ invoiceId, lineIndex, invoiceNumber: number }: ReturnableLine): UnitOut[] => {
      const sale = byId(invoices).get(invoiceId)
      const units = sale ? unitsOutOn(sale, lineIndex, states) : []
      return units.map((unit) => ({ unit, invoiceId, lineIndex, number }))
    }
    const isCooked = ({ invoiceId, lineIndex }: ReturnableLine) => {
      const sale = byId(invoices).get(invoiceId)
      return sale?.orderId !== undefined && goodsOn(sale, lineIndex, books.catalog) === 'made'
    }

    const lines = returnableLines(invoices, customerId, { saleIds: saleId ? [saleId] : undefined }).map(
      (line) => ({ ...line, pieces: piecesNow(line, books), isCooked: isCooked(line) }),
    )
    return groupReturnable(lines).map((group) => ({ group, out: group.lines.flatMap(unitsOut) }))
  },
)
