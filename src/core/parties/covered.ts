/**
 * What stands in a customer's favour covers his oldest debts first. How old a debt is, whether it is late, and what a
 * sale still asks for: all of them are told from here.
 */
import { NO_ROWS, type Rows } from '@/core/records/lists'
import { oldestFirst } from '@/core/records/record'
import { headLength } from '@/core/records/sorted'
import type { DueInvoice } from '@/core/sales/dues'
import { compareText } from '@/core/values/arabicText'
import type { MoneyAmount } from '@/core/values/money'
import { clamp, sumOf } from '@/core/values/numbers'
import {
  type Account,
  accountsOf,
  type Debt,
  isOldDebt,
  isOrdinary,
  type OwedDocument,
  type OwedEntry,
} from './debtorAccounts'
import { type SpentSince, takenFrom } from './freedMoney'
import { firstWrittenFirst, type Written } from './partyEntry'
import { spendingOf } from './spending'

/** The debts of each debtor, under his key. */
export function debtsByDebtor<Document extends OwedDocument>(
  documents: Rows<Document>,
  entries?: Rows<OwedEntry>,
): ReadonlyMap<string, readonly Debt<Document>[]> {
  return new Map(
    Array.from(accountsOf(documents, entries), ([key, account]) => [key, coveredAccount(account).debts]),
  )
}

type CoveredAccount<Document> = {
  readonly debts: Debt<Document>[]
  /** Of the money that had become free. */
  readonly spent: readonly SpentSince[]
  readonly beyondOldDebts: MoneyAmount
}

function coveredAccount<Document extends OwedDocument>(account: Account<Document>): CoveredAccount<Document> {
  const { debts, sources, waived, ofProjects } = account
  const forCheques = debts.filter(({ entry }) => entry?.bounces)
  const credit = account.credit + cover(forCheques, account.bounced)
  if (credit === 0 && waived === 0 && ofProjects === 0) return { debts, spent: NO_ROWS, beyondOldDebts: 0 }
  debts.sort(oldestFirst)
  // What his projects took beyond their own money came out of the rest.
  let money = Math.max(0, credit + Math.min(0, ofProjects))
  for (const debt of debts) {
    const returned = Math.min(debt.returned ?? 0, money)
    debt.uncovered -= returned
    money -= returned
  }
  // What stands on the account itself goes before any sale.
  const own = debts.filter(({ sale }) => !sale)
  // Where goods got cheaper after they came back, too much was given back for them. What he paid too much on their sale pays it.
  const overpaid = own.filter(({ entry }) => !entry)
  const byReturns = overpaid.map(({ id, projectId, due }) => ({ saleId: id, projectId, amount: due }))
  const { advance, beyond, beyondOldDebts, waivers, kept } = spendingOf(account)
  // His money need not pay what was waived before he paid it.
  const oldDebts = own.filter(isOldDebt)
  cover(oldDebts, waived - beyondOldDebts)
  const ofSales = Math.min(kept, money)
  const toSpend = ofSales + cover(own, money - ofSales)
  cover(own, Math.max(0, ofProjects))
  const sales = debts.filter(({ sale }) => sale).sort(firstSoldFirst)
  cover(own, coverInTurn(sales, beyondOldDebts, waivers))
  for (const debt of debts) debt.due = debt.uncovered
  const ordinary = sales.filter(isOrdinary)
  const free = toSpend - clamp(advance, 0, toSpend)
  const left = coverInTurn(ordinary, free, sources)
  for (const debt of ordinary) {
    debt.offset = debt.due - debt.uncovered
    debt.due = debt.uncovered
  }
  cover(debts, toSpend - free + left)

  // Of what had become free, the oldest was spent before, and the newest is what he has left.
  const gone = sumOf(sources, ({ amount }) => amount) - free
  const known = [...beyond, ...byReturns]
  const byOldDebts = { amount: gone - sumOf(known, ({ amount }) => amount) }
  const bySales = ordinary.map(({ id, projectId, offset }) => ({ saleId: id, projectId, amount: offset }))
  return { debts, spent: takenFrom(sources, [...known, byOldDebts, ...bySales]), beyondOldDebts }
}

/** The documents and entries are all of one customer's. */
export function spentSince(documents: Rows<OwedDocument>, entries: Rows<OwedEntry>): readonly SpentSince[] {
  return [...accountsOf(documents, entries).values()].flatMap((account) => coveredAccount(account).spent)
}

/** The same of what adjustments took off beyond his old debts. It lowers what he owes for his sales, and is never money of his. */
export function waivedBeyond(documents: Rows<OwedDocument>, entries: Rows<OwedEntry>): MoneyAmount {
  const accounts = [...accountsOf(documents, entries).values()]
  return sumOf(accounts, (account) => coveredAccount(account).beyondOldDebts)
}

/** As his payments are shared out. By due days, a new sale could take over what has settled an older one. */
function firstSoldFirst({ sale: a }: Debt<OwedDocument>, { sale: b }: Debt<OwedDocument>): number {
  return a && b ? oldestFirst(a, b) : 0
}

const firstTypedFirst = (a: Debt<unknown>, b: Debt<unknown>) => compareText(a.createdAt, b.createdAt)

/** Gives what finds no debt. */
function cover(debts: readonly Debt<unknown>[], credit: MoneyAmount): MoneyAmount {
  let left = credit
  for (const debt of debts) {
    if (left === 0) break
    const covered = Math.min(left, debt.uncovered)
    debt.uncovered -= covered
    left -= covered
  }
  return left
}

/**
 * The credit is what is left of several sums: the newest of them. Each covers the sales that stood there when it was written, and
 * what is left over the next ones that were typed. So a sale of an earlier day that is typed later takes over nothing.
 */
function coverInTurn(
  sales: readonly Debt<OwedDocument>[],
  credit: MoneyAmount,
  sums: readonly Written[],
): MoneyAmount {
  let rest = credit
  const newestFirst = [...sums].sort(firstWrittenFirst).reverse()
  const parts = newestFirst.map(({ createdAt = '', amount }) => {
    const part = Math.min(rest, amount)
    rest -= part
    return { createdAt, part }
  })
  const typed = [...sales].sort(firstTypedFirst)
  /** Those that stood there by then, without what is covered: a customer of years has thousands. */
  const open: Debt<OwedDocument>[] = []
  let next = 0
  for (const { createdAt: writtenAt, part } of parts.reverse()) {
    if (part === 0) continue
    const stood = headLength(typed, ({ createdAt = '' }) => createdAt < writtenAt)
    for (const sale of typed.slice(next, stood)) {
      const place = headLength(open, (other) => firstSoldFirst(other, sale) <= 0)
      open.splice(place, 0, sale)
    }
    next = Math.max(next, stood)
    rest += cover(open, part)
    while (open[0]?.uncovered === 0) open.shift()
  }
  return cover(typed, rest)
}

/** The documents hold all that is open of each customer. One that nothing covers comes back as the same object. */
export function withCover(documents: readonly DueInvoice[], entries: Rows<OwedEntry>): DueInvoice[] {
  const covered = new Map<DueInvoice, Debt<DueInvoice>>()
  for (const [key, debts] of debtsByDebtor(documents, entries)) {
    // Those who gave no name are not one customer.
    if (key === '') continue
    for (const debt of debts) if (debt.sale && debt.uncovered < debt.sale.due) covered.set(debt.sale, debt)
  }
  return documents.map((document) => {
    const debt = covered.get(document)
    if (!debt) return document
    const { uncovered, offset } = debt
    const due = Math.min(debt.due, document.due)
    const adjusted = document.due - due
    return Object.assign({}, document, {
      due,
      adjusted,
      offset: Math.min(offset, adjusted),
      uncovered,
      overdue: document.overdue && uncovered > 0,
    })
  })
}
