/** The routes of the sales reps, and the debtors to call on. */
import { compareNames } from '@/core/values/arabicText'
import { collectionRows } from '@/core/wholesale/collections'
import { liveRoutes } from '@/core/wholesale/reps'
import { unsettledDocuments } from './kept/invoices'
import { viewHook } from './view'

/** By name, without the retired ones. */
export const useRoutes = viewHook(
  ({ routes }) => routes && liveRoutes(routes).sort((a, b) => compareNames(a.name, b.name)),
)

/** The oldest debt first. */
export const useCollections = viewHook((books) => {
  const { invoices, customers, entries, routes, today } = books
  return (
    invoices &&
    customers &&
    collectionRows({ customers, open: unsettledDocuments(books), entries, routes, today })
  )
})
