/** What stands on each customer's account: his debts, and all that is in his favour. How they meet, `covered` tells. */
import { NO_ROWS, type Rows } from '@/core/records/lists'
import type { Dated, RecordId } from '@/core/records/record'
import type { DueInvoice } from '@/core/sales/dues'
import { BILLED_BY_TERMS, type InvoiceRecord } from '@/core/sales/invoice'
import type { DerivedInvoice } from '@/core/sales/paymentState'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { clamp } from '@/core/values/numbers'
import { documentBalance } from './balances'
import type { FreedMoney } from './freedMoney'
import type { PartyEntry } from './partyEntry'

export type OwedDocument = Pick<
  DerivedInvoice,
  'id' | 'type' | 'customerId' | 'customerName' | 'date' | 'createdAt' | 'dueDate' | 'total' | 'paid'
> &
  Partial<Pick<DueInvoice, 'projectId' | 'source' | 'due' | 'adjusted' | 'bounced'>>

/** Whoever gives no kind has neither money on account nor adjustments to tell apart. */
export type OwedEntry = Pick<PartyEntry, 'party' | 'partyId' | 'amount' | 'date'> &
  Partial<
    Pick<
      PartyEntry,
      'id' | 'createdAt' | 'kind' | 'projectId' | 'bounces' | 'bounced' | 'wasPayment' | 'moved' | 'formerly'
    >
  >

export type Debt<Document> = {
  /** The due day, or its own day where it has none. */
  readonly date: IsoDay
  readonly createdAt?: Dated['createdAt']
  readonly id: RecordId
  /** Absent for what stands on the account itself, such as an opening balance. */
  readonly sale?: Document
  readonly projectId?: RecordId
  /** What of it its own returns take up, as far as they are on the same account. */
  readonly returned?: MoneyAmount
  /** By which it stands on the account. */
  readonly entry?: OwedEntry
  /** What adjustments and the offset leave of it. His money on account may still cover it, but he can spend that otherwise. */
  due: MoneyAmount
  /** What pays it of the money that has become free. */
  offset: MoneyAmount
  /** What is left once all his credit has covered what it can. */
  uncovered: MoneyAmount
}

export type Dealing = Pick<OwedEntry, 'id' | 'kind' | 'amount' | 'date' | 'createdAt' | 'projectId'> & {
  /** Money of his for returned goods. */
  readonly isForGoods?: true
}

export type Account<Document> = {
  readonly debts: Debt<Document>[]
  /** All that stands in his favour but adjustments and the money of projects. */
  credit: MoneyAmount
  /**
   * What he gave before he bought, what he spent, what he got for returned goods, adjustments, his previous balance, and the money
   * of projects.
   */
  readonly dealings: Dealing[]
  /** Of the credit, the money that has become free. */
  readonly sources: FreedMoney[]
  /** What adjustments have taken off. They are no money that he could spend. */
  waived: MoneyAmount
  /** What cheques that bounced had paid and brought in. His debts ask for it again: the account must not ask for it as well. */
  bounced: MoneyAmount
  /** What is left of his advances and funds. His contracts say which sales are paid from them, and how much of each. */
  ofProjects: MoneyAmount
}

/** Documents without a customer's id gather by name, and so never meet an entry. */
export function debtorKey(document: Partial<Pick<InvoiceRecord, 'customerId' | 'customerName'>>): string {
  return document.customerId || (document.customerName?.trim() ?? '')
}

/** Under the key of each debtor. */
export function accountsOf<Document extends OwedDocument>(
  documents: Rows<Document>,
  entries: Rows<OwedEntry>,
): ReadonlyMap<string, Account<Document>> {
  const accounts = new Map<string, Account<Document>>()
  const accountOf = (key: string) => {
    let account = accounts.get(key)
    if (!account) {
      account = {
        debts: [],
        credit: 0,
        dealings: [],
        sources: [],
        waived: 0,
        bounced: 0,
        ofProjects: 0,
      }
      accounts.set(key, account)
    }
    return account
  }

  for (const document of documents ?? NO_ROWS) {
    const { bounced = 0 } = document
    const amount = documentBalance(document) + bounced
    if (amount === 0 && bounced === 0) continue
    const account = accountOf(debtorKey(document))
    account.bounced += bounced
    const { id, type, date, dueDate, createdAt, projectId } = document
    if (amount <= 0) {
      account.credit -= amount
      // The rest of a return was taken off the sales that it undoes.
      const free = type === 'return' ? (document.due ?? -amount) : -amount
      account.sources.push({ id, date, createdAt, projectId, amount: free })
      // Nobody knows when a sale got cheaper.
      if (type === 'return') account.dealings.push({ date, createdAt, amount: -free, isForGoods: true })
      continue
    }
    const sale = type === 'sale' ? document : undefined
    const returned = returnedOf(document)
    account.debts.push({
      date: dueDate || date,
      createdAt,
      id,
      sale,
      projectId,
      returned,
      ...allOf(amount),
    })
  }
  for (const entry of entries ?? NO_ROWS) {
    const { party, partyId, kind, amount, date, createdAt, id = '', projectId } = entry
    if (party !== 'customer' || amount === 0) continue
    const account = accountOf(partyId)
    if (projectId || isSpending(entry) || kind === 'adjustment') account.dealings.push(entry)
    if (isOldBalance(entry)) account.dealings.push(...asTyped(entry))
    if (projectId) account.ofProjects -= amount
    else if (entry.bounced) account.bounced -= amount
    else if (amount > 0) account.debts.push({ date, createdAt, id, entry, ...allOf(amount) })
    else if (kind === 'adjustment') account.waived -= amount
    else {
      account.credit -= amount
      if (entry.wasPayment || entry.moved) account.sources.push({ id, date, createdAt, amount: -amount })
      else account.dealings.push(entry)
    }
  }
  return accounts
}

const isSpending = ({ kind, amount, bounces, bounced }: OwedEntry) =>
  kind === 'credit' && amount > 0 && !bounces && !bounced

export const isOldBalance = ({ kind, amount }: Pick<OwedEntry, 'kind' | 'amount'>) =>
  kind === 'opening' && amount > 0

/** A previous balance and what it was raised by later. Its date is of no use: that is the day on which it was last put right. */
function asTyped({ amount, createdAt = '', formerly = NO_ROWS, ...entry }: OwedEntry): Dealing[] {
  let first = amount
  const later = [...formerly].reverse().map((former) => {
    const raisedBy = clamp(first - former.amount, 0, first)
    first -= raisedBy
    return { ...entry, amount: raisedBy, createdAt: former.until }
  })
  return [...later, { ...entry, amount: first, createdAt }]
}

const allOf = (amount: MoneyAmount) => ({ due: amount, offset: 0, uncovered: amount })

/** What is open on a sale and taken up by its own returns. */
function returnedOf({ type, total, paid, due, adjusted = 0 }: OwedDocument): MoneyAmount {
  return type === 'sale' && due !== undefined ? total - paid - due - adjusted : 0
}

/** How claims are paid, the terms of their project say. And what is written under a name alone stands on no account. */
export const isOrdinary = ({ sale }: Debt<OwedDocument>) =>
  sale?.customerId && sale.source !== BILLED_BY_TERMS

export const isOldDebt = ({ entry }: Debt<unknown>) => entry !== undefined && !isSpending(entry)
