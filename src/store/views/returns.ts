/** What a customer may still bring back. */

import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { OfferedGroup, UnitOut } from '@/core/sales/returnPicks'
import { groupReturnable, type ReturnableLine, returnableLines } from '@/core/sales/returns'
import { unitStatesIn, unitsOutOn } from '@/core/stock/unitStates'
import { viewHook } from './view'

/** Of all his sales, or of one of them alone; each group with the devices that are still with him. */
export const useReturnable = viewHook(
  (books, customerId: RecordId, saleId: RecordId | undefined): readonly OfferedGroup[] | undefined => {
    const { invoices } = books
    if (!invoices) return undefined
    const states = unitStatesIn(books)
    const unitsOut = ({ invoiceId, lineIndex, invoiceNumber: number }: ReturnableLine): UnitOut[] => {
      const sale = byId(invoices).get(invoiceId)
      const units = sale ? unitsOutOn(sale, lineIndex, states) : []
      return units.map((unit) => ({ unit, invoiceId, lineIndex, number }))
    }

    const lines = returnableLines(invoices, customerId).filter(
      ({ invoiceId }) => !saleId || invoiceId === saleId,
    )
    return groupReturnable(lines).map((group) => ({ group, out: group.lines.flatMap(unitsOut) }))
  },
)
