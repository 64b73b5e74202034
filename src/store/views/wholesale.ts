/** The routes of the sales reps, the day of one of them, the cash in his hands, and the debtors to call on. */
import { byId } from '@/core/records/lists'
import { byName } from '@/core/records/names'
import type { IsoDay } from '@/core/values/days'
import { collectionRows } from '@/core/wholesale/collections'
import { type DistributionInput, distributionReport } from '@/core/wholesale/distribution'
import { repActivity, repDay } from '@/core/wholesale/repActivity'
import {
  dayStartIso,
  handoversOn,
  isRep,
  leftInShop,
  ownDrawersOwed,
  repCashDue,
} from '@/core/wholesale/repCash'
import { liveRoutes, routesOn, type SalesRep } from '@/core/wholesale/reps'
import { vanInUnitsNow, vanLoadId, vanSheet } from '@/core/wholesale/vanLoads'
import { useActingRole, useActingUid } from '@/store/team/capabilities'
import { invoicesByDay, unsettledDocuments } from './kept/invoices'
import { owedNow } from './prices'
import { journalFor } from './statements'
import { entriesByDay, paymentsByDay } from './takings'
import { sharedView, type ViewBooks, viewHook } from './view'

/** By name, without the retired ones. */
const routesByName = sharedView(({ routes }) => routes && byName(liveRoutes(routes)))

export const useRoutes = viewHook(routesByName)

export const useOwedMap = viewHook(owedNow)

/** The oldest debt first. */
export const useCollections = viewHook((books) => {
  const { invoices, customers, entries, routes, today } = books
  return (
    invoices &&
    customers &&
    collectionRows({ customers, open: unsettledDocuments(books), entries, routes, today })
  )
})

/** The user himself, where he is employed as a rep. */
export function useDefaultRep(): string | undefined {
  const uid = useActingUid()
  return useActingRole().job === 'rep' ? uid : undefined
}

/** The records of those days alone: a rep's day must not cost a look at all the years. */
function booksBetween(books: ViewBooks, from: IsoDay, to: IsoDay) {
  const { invoices, payments, entries } = books
  return {
    invoices: invoicesByDay.between(invoices, from, to),
    payments: paymentsByDay.between(payments, from, to),
    entries: entriesByDay.between(entries, from, to),
    whole: books,
  }
}

export type RepDay = NonNullable<ReturnType<typeof useRepDay.read>>

/** Where he goes on a day, and what he has sold and collected there and elsewhere. */
export const useRepDay = viewHook((books, repUid: string | undefined, day: IsoDay = books.today) => {
  const { customers } = books
  const routes = routesByName(books)
  if (!routes || !customers || !repUid) return undefined
  const activity = repActivity(booksBetween(books, day, day), repUid, day)
  const { sales, collected, orders, invoices } = activity
  const round = repDay({ routes: routesOn(routes, day, repUid), customers, owed: owedNow(books), activity })
  return { ...round, sales, collected, orders, invoices }
})

/** Nothing while the loads or the sales are on their way: who took the van for empty would load it anew. */
export const useVanSheet = viewHook((books, repUid: string | undefined, day: IsoDay = books.today) => {
  const { vanLoads, invoices, catalog, stockMoves } = books
  if (!vanLoads || !invoices || !repUid) return undefined
  const stored = byId(vanLoads).get(vanLoadId(repUid, day))
  const load = stored && vanInUnitsNow(stored, stockMoves)
  return { load, sheet: vanSheet(load, invoicesByDay.on(invoices, day), catalog, repUid, day, stockMoves) }
})

function dueFrom(books: ViewBooks, repUid: string | undefined, shifts = books.shifts) {
  const { routes, vanLoads, today } = books
  const journal = journalFor(books)
  if (!journal || !shifts || !routes || !vanLoads || !repUid) return undefined
  return repCashDue(journal, shifts, repUid, dayStartIso(today), { routes, vanLoads })
}

export const useIsRep = viewHook((books, uid: string) => isRep(uid, books))

/** What he has to hand over, and what he has handed over today. */
export const useRepCash = viewHook((books, repUid: string | undefined) => {
  const due = dueFrom(books, repUid)
  return due && repUid ? { due, today: handoversOn(books.shifts, books.today, repUid) } : undefined
})

/** The same where he has left the cash of his till drawers in the shop. Nothing where he owes none of it. */
export const useCashLeftAtTill = viewHook((books, repUid: string) => {
  const { shifts } = books
  const journal = journalFor(books)
  const all = dueFrom(books, repUid)
  if (!journal || !all) return undefined
  const leftAtTill = ownDrawersOwed(shifts, repUid, all).map((shift) => leftInShop(journal, shift))
  if (leftAtTill.length === 0) return undefined
  const settled = shifts?.map((shift) => byId(leftAtTill).get(shift.id) ?? shift)
  const due = dueFrom(books, repUid, settled)
  return due && { due, leftAtTill, amount: all.expected - due.expected }
})

export const useDistributionReport = viewHook(
  (books, by: DistributionInput['by'], from: IsoDay, to: IsoDay, reps: readonly SalesRep[]) => {
    const { invoices, customers, routes } = books
    if (!invoices || !customers) return undefined
    const owed = owedNow(books)
    return distributionReport({
      ...booksBetween(books, from, to),
      by,
      from,
      to,
      customers,
      routes,
      reps,
      owed,
    })
  },
)
