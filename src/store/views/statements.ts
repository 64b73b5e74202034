/** The journal, and the statements that are read from it. An absent bound of a window is open. */
import { goodsEntered, openingOf } from '@/core/accounting/firstGoods'
import type { Journal } from '@/core/accounting/journal/journalEntry'
import { accountNames, JOURNAL_COLLECTIONS, type Ledger } from '@/core/accounting/journal/journalOfLedger'
import { moneyAccounts } from '@/core/accounting/moneyAccounts'
import { ledgerOf } from '@/core/accounting/statements/accountLedger'
import { balanceSheet } from '@/core/accounting/statements/balanceSheet'
import { cashFlow } from '@/core/accounting/statements/cashFlow'
import { incomeStatement } from '@/core/accounting/statements/incomeStatement'
import { trialBalance } from '@/core/accounting/statements/trialBalance'
import { fullChart } from '@/core/money/chart'
import { NO_ROWS } from '@/core/records/lists'
import type { IsoDay } from '@/core/values/days'
import { keptJournal } from './kept/journal'
import { viewHook } from './view'

/** Nothing while any list loads that it is made of: it would tell of money that is not there. Built once for all who ask. */
export function journalFor(books: Ledger): Journal | undefined {
  return JOURNAL_COLLECTIONS.every((name) => books[name]) ? keptJournal(books) : undefined
}

export const useJournal = viewHook(journalFor)

/** What the books begin with: as written down, or else as the products say. */
export const useOpeningFigures = viewHook(({ settings, catalog, stockMoves, expenses, entries }) =>
  openingOf(settings, { catalog, stockMoves, expenses, entries }),
)

export const useGoodsEntered = viewHook(({ catalog, stockMoves }) => goodsEntered({ catalog, stockMoves }))

function statementHook<Days extends (IsoDay | undefined)[], Statement>(
  statementOf: (journal: Journal, ...days: Days) => Statement,
) {
  return viewHook((books, ...days: Days) => {
    const journal = journalFor(books)
    return journal && statementOf(journal, ...days)
  })
}

export const useTrialBalance = statementHook(trialBalance)
export const useIncomeStatement = statementHook(incomeStatement)
export const useCashFlow = statementHook(cashFlow)

/** Takes its last day first: `from` only sets the period's profit apart. */
export const useBalanceSheet = statementHook(balanceSheet)

export const useAccountLedger = viewHook(
  (books, accountId: string | undefined, from?: IsoDay, to?: IsoDay) => {
    const journal = accountId ? journalFor(books) : undefined
    if (!accountId || !journal) return undefined
    const categories = (books.categories ?? NO_ROWS).map(({ id, name }) => [id, name] as const)
    const names = new Map([...categories, ...accountNames(books.settings)])
    return ledgerOf(journal, accountId, { from, to, names, own: books.settings.customAccounts })
  },
)

/** Every account of the business with its balance, which counts entries of days to come too. */
export const useChart = viewHook((books) => {
  const { customAccounts, paymentMethods, bankAccounts } = books.settings
  const journal = journalFor(books)
  const balances = new Map(
    journal && trialBalance(journal).rows.map(({ accountId, balance }) => [accountId, balance]),
  )
  const accounts = fullChart({
    own: customAccounts,
    banks: bankAccounts,
    methods: paymentMethods,
    categories: books.categories?.filter(({ kind }) => kind === 'expense'),
  })
  return {
    isLoaded: Boolean(journal),
    accounts: accounts.map((account) => ({ ...account, balance: balances.get(account.id) ?? 0 })),
  }
})

export type ChartRow = ReturnType<typeof useChart>['accounts'][number]

export const useMoneyAccounts = viewHook(({ settings }) => {
  const { paymentMethods, bankAccounts } = settings
  return moneyAccounts({ paymentMethods, bankAccounts }, accountNames({ paymentMethods, bankAccounts }))
})

/** On its normal side; 0 for an account that nothing has touched, and while the books load. */
export const useAccountBalance = viewHook((books, accountId: string) => {
  const journal = journalFor(books)
  const row = journal && trialBalance(journal).rows.find((each) => each.accountId === accountId)
  return row?.balance ?? 0
})
