/** What a closing may still gather, and what that comes to on the day it is issued. */
import { byId, NO_ROWS, perList, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { type InvoiceRecord, isLedgerDoc } from '@/core/sales/invoice'
import { type Payment, stillPaying } from '@/core/sales/payment'
import type { DerivedInvoice } from '@/core/sales/paymentState'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { onAccount } from './balances'
import type { AccountClosing } from './closing'
import { movedFrom, type SpentSince, spentByTaker } from './freedMoney'
import type { PartyEntry } from './partyEntry'

export type Reckoning = {
  readonly totalSales: MoneyAmount
  readonly totalReturns: MoneyAmount
  /** Less the money handed back on returns, and what was spent. */
  readonly totalPaid: MoneyAmount
  /** Of his documents, as a closing keeps them. */
  readonly paymentIds?: AccountClosing['paymentIds']
  readonly spent?: AccountClosing['spent']
  readonly fxDifference: MoneyAmount
  readonly balance: MoneyAmount
}

/** By document id. Should two closings name one document, the later in the list has it. */
export const closingIndex = perList(
  (closings: readonly AccountClosing[]): ReadonlyMap<RecordId, AccountClosing> =>
    new Map(closings.flatMap((closing) => closing.invoiceIds.map((id) => [id, closing] as const))),
)

export type WrittenMoney = Pick<Payment, 'id' | 'invoiceId' | 'createdAt'>

/** Tells of money whether a final invoice counts it. */
export function isCountedIn(closings: Rows<AccountClosing>): (payment: WrittenMoney) => boolean {
  const counted = new Set(closings?.flatMap(({ paymentIds = NO_ROWS }) => paymentIds))
  return ({ id, invoiceId, createdAt = '' }) => {
    const closing = closingIndex(closings).get(invoiceId)
    if (!closing) return false
    const { paymentIds, createdAt: issuedAt = createdAt } = closing
    // One that names no payments counts what was written before it.
    return paymentIds ? counted.has(id) : createdAt <= issuedAt
  }
}

export function openDocuments<Document extends Pick<InvoiceRecord, 'id' | 'type' | 'projectId'>>(
  rows: readonly Document[],
  closings: Rows<AccountClosing>,
  projectId?: RecordId,
): Document[] {
  const gathered = closingIndex(closings)
  return rows.filter(
    (row) => isLedgerDoc(row) && !gathered.has(row.id) && (!projectId || row.projectId === projectId),
  )
}

export function openEntries<Entry extends Pick<PartyEntry, 'id'>>(
  entries: readonly Entry[],
  closings: Rows<AccountClosing>,
): Entry[] {
  const gathered = new Set(closings?.flatMap(({ entryIds = NO_ROWS }) => entryIds))
  return entries.filter(({ id }) => !gathered.has(id))
}

/** Of what had become free on his documents and was spent since, only that of the given ones counts. */
export function reckon(
  documents: readonly Pick<DerivedInvoice, 'id' | 'type' | 'total' | 'paid'>[],
  payments: Rows<Pick<Payment, 'id' | 'invoiceId' | 'amount' | 'bounced'>>,
  spentSince?: Rows<SpentSince>,
): Reckoning {
  const counted = documents.filter(isLedgerDoc)
  const countedById = byId(counted)
  const paying = stillPaying(payments).filter(({ invoiceId }) => countedById.has(invoiceId))
  const spent = spentByTaker(movedFrom(counted, spentSince))
  const spentInAll = sumOf(spent.values(), (amount) => amount)
  return {
    totalSales: sumOf(counted, ({ type, total }) => (type === 'return' ? 0 : total)),
    totalReturns: sumOf(counted, ({ type, total }) => (type === 'return' ? total : 0)),
    totalPaid:
      sumOf(paying, ({ invoiceId, amount }) => {
        const document = countedById.get(invoiceId)
        return document ? onAccount(document.type, amount) : 0
      }) - spentInAll,
    paymentIds: paying.map(({ id }) => id),
    spent: spent.size > 0 ? Object.fromEntries(spent) : undefined,
    fxDifference: 0,
    // What a bounced cheque had paid is open on them again, though the account has it in an entry.
    balance: sumOf(counted, ({ type, total, paid }) => onAccount(type, total - paid)) + spentInAll,
  }
}

export function reckonEntries(entries: readonly Pick<PartyEntry, 'kind' | 'amount'>[]): Reckoning {
  const dealings = entries.filter(({ kind }) => kind !== 'fx')
  return {
    totalSales: sumOf(dealings, ({ amount }) => Math.max(0, amount)),
    totalReturns: 0,
    totalPaid: sumOf(dealings, ({ amount }) => Math.max(0, -amount)),
    fxDifference: sumOf(entries, ({ kind, amount }) => (kind === 'fx' ? amount : 0)),
    balance: sumOf(entries, ({ amount }) => amount),
  }
}
