/** Net worth: the owner's accounts and what he is owed, less what he owes, in the home currency. */
import type { Books } from '@/core/books'
import { addTo, type Rows } from '@/core/records/lists'
import { compareText } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isHeldAccount, type PersonalAccount } from './accounts'
import { accountBalances } from './balances'
import { debtLine, debtRecords } from './debts'
import { atRate, type PfRateBook, rateBookOf, rateOn } from './rates'
import { openRests } from './rests'
import { txnsThrough } from './transactions'

export type PfWorthBooks = PfRateBook & { readonly accounts: Rows<PersonalAccount> }

/**
 * One currency's net position, which can be negative when rests or debts outweigh the accounts.
 */
export type CurrencyWorth = {
  readonly currency: string
  /** In that currency. */
  readonly amount: MoneyAmount
  /** Its home value; absent when there is no rate. */
  readonly home?: MoneyAmount
  /** The rate used for a foreign currency, and its day. */
  readonly rate?: number
  readonly rateOn?: IsoDay
}

type WorthParts = { readonly accounts: MoneyAmount; readonly debts: MoneyAmount; readonly rests: MoneyAmount }

export type PfNetWorth = WorthParts & {
  /**
   * Always accounts plus debts minus rests, taken from the home values; currencies in `missing`
   * are not in it.
   */
  readonly total: MoneyAmount
  readonly byCurrency: readonly CurrencyWorth[]
  /** Currencies without a rate on the day. They add nothing to the totals. */
  readonly missing: readonly string[]
}

export function worthBooksOf(
  books: Pick<Books, 'pfAccounts' | 'pfRates' | 'pfTxns'>,
  home: string,
): PfWorthBooks {
  return { ...rateBookOf(books, home), accounts: books.pfAccounts }
}

/**
 * Debts are added, so an amount the owner owes has to arrive as a negative one. Rests are
 * subtracted, so they have to arrive as positive amounts still to pay.
 */
const worthOf = ({ accounts, debts, rests }: WorthParts) => accounts + debts - rests

/** The three parts in each currency that has any: the home first, the others by code. */
function partsByCurrency(books: PfWorthBooks, day: IsoDay): (WorthParts & { currency: string })[] {
  const accounts = new Map<string, MoneyAmount>()
  const balances = accountBalances(books.accounts, books.txns, day)
  for (const account of books.accounts ?? []) {
    // Only these two marks keep an account out. An archived account still counts, because its
    // balance is still the owner's.
    if (account.excluded || isHeldAccount(account)) continue
    addTo(accounts, account.currency, balances.get(account.id) ?? 0)
  }

  // Records after the day are cut off before they become lines, so a later loan or repayment
  // cannot change an earlier day's worth.
  const debts = new Map<string, MoneyAmount>()
  for (const line of txnsThrough(debtRecords(books.txns), day).map(debtLine)) {
    addTo(debts, line.currency, line.amount)
  }

  const rests = new Map<string, MoneyAmount>()
  for (const { txn, left } of openRests(books.txns, day)) addTo(rests, txn.currency, left)

  const codes = [...accounts.keys(), ...debts.keys(), ...rests.keys()].sort(compareText)
  // A Set keeps the first place of a repeated value, so home stays in front even when `codes`
  // holds it again. The filter drops a currency only when all three parts are 0: accounts of 100
  // against debts of -100 still give a line with amount 0.
  return [...new Set([books.home, ...codes])]
    .map((currency) => ({
      currency,
      accounts: accounts.get(currency) ?? 0,
      debts: debts.get(currency) ?? 0,
      rests: rests.get(currency) ?? 0,
    }))
    .filter((parts) => parts.accounts !== 0 || parts.debts !== 0 || parts.rests !== 0)
}

export function netWorth(books: PfWorthBooks, day: IsoDay): PfNetWorth {
  const sums = { accounts: 0, debts: 0, rests: 0 }
  const byCurrency: CurrencyWorth[] = []
  const missing: string[] = []

  for (const parts of partsByCurrency(books, day)) {
    const line = { currency: parts.currency, amount: worthOf(parts) }
    // The home currency takes the same path as the others, since `rateOn` answers it with a rate
    // of 1.
    const found = rateOn(books, parts.currency, day)
    // The line is kept without `home`, so the amount can still be shown, while `continue` keeps it
    // out of the sums.
    if (!found) {
      missing.push(parts.currency)
      byCurrency.push(line)
      continue
    }

    // Each part is rounded by itself, and the line's home value is built from the rounded parts,
    // so the lines add up exactly to the total. At a rate of 0.5, accounts of 1 and debts of 1
    // give 1 + 1 = 2, where converting their sum would give 1.
    const atHome = {
      accounts: atRate(parts.accounts, found.rate),
      debts: atRate(parts.debts, found.rate),
      rests: atRate(parts.rests, found.rate),
    }
    sums.accounts += atHome.accounts
    sums.debts += atHome.debts
    sums.rests += atHome.rests
    const rateUsed = found.source === 'home' ? {} : { rate: found.rate, rateOn: found.on }
    byCurrency.push({ ...line, home: worthOf(atHome), ...rateUsed })
  }
  return { ...sums, total: worthOf(sums), byCurrency, missing }
}
