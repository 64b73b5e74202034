/** Document numbers that occur more than once. Nearly always there are none, and a sale must not pay for asking. */
import type { Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import {
  byClash,
  documentsNumbered,
  duplicateNumbers,
  type NumberClash,
  numberTwins,
} from '@/core/sales/documentNumbers'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { keptRows } from './kept/keptRows'
import { viewHook } from './view'

type Documents = { readonly invoices?: Rows<InvoiceRecord> }

const clashes = keptRows<Documents, string, NumberClash<InvoiceRecord>>({
  rule: ({ invoices }) => duplicateNumbers(invoices),
  touched: { invoices: ({ number }) => [number] },
  only: ({ invoices }, numbers) => ({
    invoices: numbers.flatMap((number) => documentsNumbered(number, invoices)),
  }),
  keyOf: ({ number }) => number,
  order: byClash,
})

/** None while the documents load. */
export const useNumberClashes = viewHook(({ invoices }) => clashes({ invoices }))

export const useNumberTwins = viewHook(({ invoices }, id: RecordId, number: string) =>
  numberTwins({ id, number }, documentsNumbered(number, invoices)),
)
