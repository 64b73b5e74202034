/** Document numbers that occur more than once. Nearly always there are none, and a sale must not pay for asking. */
import { addTo, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { duplicateNumbers, numberTwins } from '@/core/sales/documentNumbers'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { keptUp } from './kept/keptUp'
import { sharedView, viewHook } from './view'

type Tally = { readonly uses: Map<string, number>; readonly repeated: Set<string> }

function count(tally: Tally, invoices: readonly InvoiceRecord[], step: 1 | -1): Tally {
  for (const { number } of invoices) {
    addTo(tally.uses, number, step)
    if ((tally.uses.get(number) ?? 0) > 1) tally.repeated.add(number)
    else tally.repeated.delete(number)
  }
  return tally
}

const tallyOf = keptUp<InvoiceRecord, Tally>(
  (invoices) => count({ uses: new Map(), repeated: new Set() }, invoices, 1),
  (tally, { gone, come }) => count(count(tally, gone, -1), come, 1),
)

const clashingDocuments = sharedView(({ invoices = NO_ROWS }): readonly InvoiceRecord[] => {
  const { repeated } = tallyOf(invoices)
  return repeated.size === 0 ? NO_ROWS : invoices.filter(({ number }) => repeated.has(number))
})

/** None while the documents load. */
export const useNumberClashes = viewHook((books) => duplicateNumbers(clashingDocuments(books)))

export const useNumberTwins = viewHook((books, id: RecordId, number: string) =>
  numberTwins({ id, number }, clashingDocuments(books)),
)
