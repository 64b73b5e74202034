/** What the prices of a sale, and the warning about its credit, depend on. */

import { liveLists } from '@/core/catalogue/priceLists'
import type { RecordId } from '@/core/records/record'
import { compareNames } from '@/core/values/arabicText'
import { owedByCustomer } from '@/core/wholesale/collections'
import { unsettledDocuments } from './kept/invoices'
import { viewHook } from './view'

/** Those that are not archived, by name. */
export const usePriceLists = viewHook(
  ({ priceLists }) => priceLists && liveLists(priceLists).sort((a, b) => compareNames(a.name, b.name)),
)

/** Nothing for a walk-in customer, and while the books load. */
export const useOwedBy = viewHook((books, customerId: RecordId | undefined) =>
  customerId ? (owedByCustomer(unsettledDocuments(books), books.entries).get(customerId) ?? 0) : 0,
)
