/** More goods back than a sale has, as where two phones took back the same ones unseen by each other. */
import { NO_ROWS } from '@/core/records/lists'
import { roundQty } from '@/core/values/units'
import type { InvoiceLine, InvoiceRecord } from './invoice'
import { returnedByLine, saleLineKey } from './returns'

/**
 * The returns that bring back more of a sale's line than it sold; none where the user has said that all of it came back.
 * `returns` are all that the sale has.
 */
export function returnedTwice(
  sale: InvoiceRecord,
  returns: readonly InvoiceRecord[],
): readonly InvoiceRecord[] {
  const { id: invoiceId, items, notDuplicateOf = NO_ROWS } = sale
  const areKnown = (some: readonly InvoiceRecord[]) => some.every(({ id }) => notDuplicateOf.includes(id))
  if (areKnown(returns)) return NO_ROWS
  const returned = returnedByLine([sale, ...returns])
  const tooOften = new Set(
    items.flatMap(({ qty }, lineIndex) => {
      const key = saleLineKey({ invoiceId, lineIndex })
      return roundQty((returned.get(key) ?? 0) - qty) > 0 ? key : NO_ROWS
    }),
  )
  const mayBringBack = ({ sourceId: soldOn = '', sourceLine: lineIndex }: InvoiceLine) =>
    lineIndex === undefined || tooOften.has(saleLineKey({ invoiceId: soldOn, lineIndex }))
  const clashing = tooOften.size > 0 ? returns.filter((back) => back.items.some(mayBringBack)) : NO_ROWS
  return areKnown(clashing) ? NO_ROWS : clashing
}
