/**
 * The owner's own money, as the pages of his personal space read it. Every view gives nothing until all seven lists
 * are there: half of them would show a balance that is wrong. In a business they are all empty.
 */
import type { Books } from '@/core/books'
import { liveAccounts } from '@/core/personal/accounts'
import { accountBalances } from '@/core/personal/balances'
import { billView, type PfBillState, upcomingBills } from '@/core/personal/bills'
import { budgetLines } from '@/core/personal/budgets'
import { currenciesOf, homeOf } from '@/core/personal/currencies'
import { debtsByPerson, debtTotals } from '@/core/personal/debts'
import { goalView } from '@/core/personal/goals'
import { loansOf } from '@/core/personal/loans'
import { monthTotals } from '@/core/personal/months'
import { netWorth, worthBooksOf } from '@/core/personal/netWorth'
import { rateBookOf } from '@/core/personal/rates'
import { allTags } from '@/core/personal/tags'
import { isPersonal } from '@/core/trade/businessTypes'
import { compareText } from '@/core/values/arabicText'
import { type IsoDay, type IsoMonth, monthOf } from '@/core/values/days'
import { isPersonalBySettings, isPersonalShop } from '@/store/live/personalSpace'
import { useShopState } from '@/store/state/shopState'
import { useData } from '@/store/state/snapshot'
import { sharedView, type ViewBooks, viewHook } from './view'

type PersonalList = 'pfAccounts' | 'pfTxns' | 'pfCategories' | 'pfBudgets' | 'pfBills' | 'pfGoals' | 'pfRates'

/** All seven lists, or there is none of this. */
export type PersonalBooks = { readonly [Name in PersonalList]-?: NonNullable<Books[Name]> }

const personalBooks = sharedView((books): PersonalBooks | undefined => {
  const { pfAccounts, pfTxns, pfCategories, pfBudgets, pfBills, pfGoals, pfRates } = books
  if (!pfAccounts || !pfTxns || !pfCategories || !pfBudgets || !pfBills || !pfGoals || !pfRates)
    return undefined
  return { pfAccounts, pfTxns, pfCategories, pfBudgets, pfBills, pfGoals, pfRates }
})

const rateBook = sharedView((books) => {
  const lists = personalBooks(books)
  return lists && rateBookOf(lists, homeOf(books.settings))
})

const worthBooks = sharedView((books) => {
  const lists = personalBooks(books)
  return lists && worthBooksOf(lists, homeOf(books.settings))
})

const balances = sharedView((books) => {
  const lists = personalBooks(books)
  return lists && accountBalances(lists.pfAccounts, lists.pfTxns)
})

export const usePersonalBooks = viewHook(personalBooks)

/** By the settings alone: false while they load. `useInPersonalSpace` knows sooner. */
export const useIsPersonal = viewHook(({ settings }) => isPersonal(settings))

/** The home currency, and all that the pickers offer. Never nothing. */
export const usePersonalCurrencies = viewHook(({ settings }) => ({
  home: homeOf(settings),
  currencies: currenciesOf(settings),
}))

export const useRateBook = viewHook(rateBook)

export const useWorthBooks = viewHook(worthBooks)

/** By account, each in its own currency, over all records whatever their day. */
export const useAccountBalances = viewHook(balances)

/** The accounts that are not archived, with their balances. */
export const usePfAccounts = viewHook((books) => {
  const held = balances(books)
  return (
    held && liveAccounts(books.pfAccounts).map((account) => ({ account, balance: held.get(account.id) ?? 0 }))
  )
})

export const useNetWorth = viewHook((books, day: IsoDay = books.today) => {
  const worth = worthBooks(books)
  return worth && netWorth(worth, day)
})

const thisMonth = ({ today }: ViewBooks) => monthOf(today)

export const useMonthTotals = viewHook((books, month: IsoMonth = thisMonth(books)) => {
  const book = rateBook(books)
  return book && monthTotals(book.txns, book, month)
})

export const useBudgetLines = viewHook((books, month: IsoMonth = thisMonth(books)) => {
  const book = rateBook(books)
  return book && budgetLines(books.pfBudgets, book.txns, book, month)
})

const RANK: { readonly [State in PfBillState]?: number } = { ended: 2, stopped: 3 }

/** Those that run by their next due day, then the ended and the stopped ones. */
export const useBillViews = viewHook((books, day: IsoDay = books.today) =>
  personalBooks(books)
    ?.pfBills.map((bill) => billView(bill, books.pfTxns, day))
    .sort((a, b) => (RANK[a.state] ?? 0) - (RANK[b.state] ?? 0) || compareText(a.next ?? '9', b.next ?? '9')),
)

export const useUpcomingBills = viewHook((books, withinDays: number = 30, day: IsoDay = books.today) => {
  const lists = personalBooks(books)
  return lists && upcomingBills(lists.pfBills, lists.pfTxns, day, withinDays)
})

export const useGoalViews = viewHook((books, day: IsoDay = books.today) => {
  const worth = worthBooks(books)
  return worth && books.pfGoals?.map((goal) => goalView(goal, worth, day))
})

/** What stands between the owner and each person, and both sums in the home currency. */
export const useDebts = viewHook((books) => {
  const book = rateBook(books)
  if (!book) return undefined
  const people = debtsByPerson(book.txns)
  return { people, totals: debtTotals(people, book, books.today) }
})

export const useLoans = viewHook((books, day: IsoDay = books.today) => {
  const lists = personalBooks(books)
  return lists && loansOf(lists.pfTxns, day)
})

/** The most used first. */
export const useTags = viewHook((books) => {
  const lists = personalBooks(books)
  return lists && allTags(lists.pfTxns)
})

/** Whether the open business is the personal space, known also before its settings arrive. */
export function useInPersonalSpace(): boolean {
  const bySettings = useData(isPersonalBySettings)
  const { activeShopUid } = useShopState()
  return bySettings ?? (activeShopUid !== undefined && isPersonalShop(activeShopUid))
}
