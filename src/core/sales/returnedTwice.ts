/** More goods back than a sale has, as where two phones took back the same ones unseen by each other. */
import { NO_ROWS } from '@/core/records/lists'
import { roundQty } from '@/core/values/units'
import type { InvoiceRecord } from './invoice'
import { returnedByLine, saleLineKey } from './returns'

/**
 * The returns of a sale that bring back more of a line than it sold; none where the user has said that all of it came back.
 * `returns` are all that the sale has.
 */
export function returnedTwice(
  sale: InvoiceRecord,
  returns: readonly InvoiceRecord[],
): readonly InvoiceRecord[] {
  const { id: invoiceId, items, notDuplicateOf = NO_ROWS } = sale
  if (returns.every(({ id }) => notDuplicateOf.includes(id))) return NO_ROWS
  const returned = returnedByLine([sale, ...returns])
  const isTooMuch = items.some(
    ({ qty }, lineIndex) => roundQty((returned.get(saleLineKey({ invoiceId, lineIndex })) ?? 0) - qty) > 0,
  )
  return isTooMuch ? returns : NO_ROWS
}
