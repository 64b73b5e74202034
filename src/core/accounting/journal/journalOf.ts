/** Derives the journal: runs every posting rule, names the accounts and puts the entries in order of time. */

import type { Expense } from '@/core/expenses/expense'
import { ACCOUNT, accountById, type ChartAccount } from '@/core/money/chart'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { groupBy } from '@/core/records/lists'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import { compareText } from '@/core/values/arabicText'
import { postCustomersCredit } from './creditPostings'
import { postCustomerAccounts } from './customerPostings'
import type { Journal, JournalEntry, JournalLine, JournalSource } from './journalEntry'
import type { JournalInputs, JournalOptions } from './journalInputs'
import {
  postDrawers,
  postHandovers,
  postManualEntries,
  postOpening,
  postShifts,
  postTransfers,
} from './moneyPostings'
import type { Post, Posting, Voucher } from './posting'
import { postAppCommissions, postSettlements } from './railPostings'
import { postDocuments, postPayments } from './salesPostings'
import { postExpenses, postPayroll } from './spendingPostings'
import { postStockMoves } from './stockPostings'
import { postPurchases, postSupplierAccounts } from './supplierPostings'

/** `posted` is what the rules before it have written. */
export type PostingRule = (inputs: JournalInputs, post: Post, posted: Journal) => void

export const POSTING_RULES: readonly PostingRule[] = [
  postOpening,
  postPurchases,
  postSupplierAccounts,
  postDocuments,
  postPayments,
  postCustomerAccounts,
  postSettlements,
  postAppCommissions,
  postExpenses,
  postPayroll,
  postStockMoves,
  postTransfers,
  postShifts,
  postManualEntries,
  postCustomersCredit,
  postDrawers,
  postHandovers,
]

/** One entry for each movement of the books, the oldest first. A record that moves nothing has none. */
export function journalOf(
  invoices: readonly InvoiceRecord[],
  payments: readonly Payment[],
  expenses: readonly Expense[],
  entries: readonly PartyEntry[],
  options: JournalOptions,
  decimals: number,
): Journal {
  return postedBy(POSTING_RULES, { ...options, invoices, payments, expenses, entries, decimals })
}

/** The part of the journal that these rules write, in the journal's order. */
export function postedBy(rules: readonly PostingRule[], inputs: JournalInputs): Journal {
  const lineOf = lineMaker(inputs)
  const journal: JournalEntry[] = []

  function post(voucher: Voucher) {
    const lines: JournalLine[] = []
    for (const posting of voucher.postings) if (posting.amount > 0) lines.push(lineOf(posting))
    for (const posting of voucher.postings) if (posting.amount < 0) lines.push(lineOf(posting))
    if (lines.length > 0) journal.push(entryOf(voucher, lines))
  }

  // Each rule reads a list of its own: what is looked up in one is remembered, and this one still grows.
  for (const rule of rules) rule(inputs, post, [...journal])
  return sortedJournal(journal)
}

function entryOf(
  { source, record, customerId, part, memo, href }: Voucher,
  lines: readonly JournalLine[],
): JournalEntry {
  return {
    id: part ? `${source}:${record.id}:${part}` : `${source}:${record.id}`,
    date: record.date,
    at: record.createdAt ?? record.date,
    by: record.drawerOf ?? record.createdBy,
    isNamed: record.drawerOf ? true : undefined,
    source,
    sourceId: record.id,
    customerId,
    memo,
    href,
    lines,
  }
}

/** What is posted to an account that the chart no longer has waits in suspense, in plain sight. */
function lineMaker({ methods, own }: JournalOptions): (posting: Posting) => JournalLine {
  const accounts = new Map<string, ChartAccount>()

  function accountOf(accountId: string): ChartAccount {
    const known = accounts.get(accountId)
    if (known) return known
    const account = accountById(accountId, methods, own) ?? accountOf(ACCOUNT.suspense)
    accounts.set(accountId, account)
    return account
  }

  return ({ accountId, amount, name }) => {
    const account = accountOf(accountId)
    return {
      accountId: account.id,
      accountName: name || account.name,
      kind: account.kind,
      debit: Math.max(0, amount),
      credit: Math.max(0, -amount),
    }
  }
}

/** Of the same instant, a document stands before its payment. */
const SOURCES_OF_AN_INSTANT: readonly JournalSource[] = [
  'opening',
  'purchase',
  'invoice',
  'return',
  'payment',
  'entry',
  'customer',
  'settlement',
  'expense',
  'payroll',
  'siteIssue',
  'count',
  'transfer',
  'shift',
  'manual',
]

const RANKS = new Map(SOURCES_OF_AN_INSTANT.map((source, rank) => [source, rank]))

const rankOf = ({ source }: JournalEntry) => RANKS.get(source) ?? 0

/** It tells any two entries apart. */
export function inOrderOfTime(a: JournalEntry, b: JournalEntry): number {
  return (
    compareText(a.date, b.date) || compareText(a.at, b.at) || rankOf(a) - rankOf(b) || compareText(a.id, b.id)
  )
}

/** Sorts day by day: many small sorts cost far less than one of the whole book. */
export function sortedJournal(entries: Journal): Journal {
  const days = [...groupBy(entries, (entry) => entry.date)].sort(([a], [b]) => compareText(a, b))
  return days.flatMap(([, ofDay]) => ofDay.sort(inOrderOfTime))
}
