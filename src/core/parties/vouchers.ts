/** A voucher is no record of its own: it is how a payment, a collection or an expense is told to the other party. */
import type { Books } from '@/core/books'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { numberInSeries } from '@/core/sales/documentNumbers'
import { withGoodsApart } from '@/core/sales/exchangedGoods'
import { FIRST_PAYMENT_NOTE } from '@/core/sales/payment'
import { foldPaymentGroup } from '@/core/sales/paymentGroup'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { supplierBalancesOf } from './balances'
import { underNameNow } from './nameNow'
import { debtPayments, entriesByCustomer, entryNote, type ForeignFigures, type PartyKind } from './partyEntry'
import { accountBalanceOf, accountRemainingAt, customerOfInvoice, remainingOncePaid } from './remaining'
import type { VoucherKind } from './voucherNumbers'

export type MoneyRecordRef =
  | { readonly kind: 'payment'; readonly paymentId: RecordId }
  /** Recorded together, each with a voucher of its own. */
  | { readonly kind: 'payments'; readonly paymentIds: readonly RecordId[] }
  /** All payments and entries that carry the id, on one voucher. */
  | { readonly kind: 'group'; readonly groupId: RecordId }
  | { readonly kind: 'expense'; readonly expenseId: RecordId }

export type VoucherFields = {
  readonly variant: VoucherKind
  /** Absent until it is first printed or sent. */
  readonly serial?: string
  readonly amount: MoneyAmount
  readonly date: IsoDay
  readonly method?: string
  readonly bankAccountId?: RecordId
  /** Paid out of the customer's credit, so `method` moved nothing. */
  readonly fromBalance?: boolean
  /** The bank has returned its cheque. */
  readonly bounced?: boolean
  readonly note?: string
  readonly partyName?: string
  readonly party?: PartyKind
  /** The document that a single payment was for. */
  readonly forNumber?: string
  readonly forDate?: IsoDay
  /** The documents that a group paid, and the part of it that went to none. */
  readonly forNumbers?: readonly string[]
  readonly advance?: MoneyAmount
  /** That part paid what stood on his account already, and is no advance. */
  readonly paysDebt?: boolean
  /** Left to pay when it was issued: on the document, or on the whole account. Absent where that is not known. */
  readonly remaining?: MoneyAmount
  readonly remainingIsAccount?: boolean
} & Partial<ForeignFigures>

export type MoneyRecordView = {
  readonly fields: readonly [VoucherFields, ...VoucherFields[]]
  readonly direction: 'in' | 'out'
  readonly party?: string
  readonly amount: MoneyAmount
  /** Of the party's whole account, as it stands now. */
  readonly balance?: { readonly value: MoneyAmount; readonly party: PartyKind }
  /** One for each voucher; empty while it has no number. */
  readonly serials: readonly string[]
  /** A customer's credit was paid back to him. */
  readonly creditRefund: boolean
}

export const VOUCHER_LABEL: Readonly<Record<VoucherKind, string>> = {
  receipt: 'إيصال قبض',
  payout: 'إيصال صرف',
}

/** Null where any of it is not in the books. */
export function moneyRecordView(books: Books, record: MoneyRecordRef): MoneyRecordView | null {
  switch (record.kind) {
    case 'payment':
      return paymentsView(books, [record.paymentId])
    case 'payments':
      return paymentsView(books, record.paymentIds)
    case 'group':
      return groupView(books, record.groupId)
    case 'expense':
      return expenseView(books, record.expenseId)
  }
}

function viewOf(fields: MoneyRecordView['fields'], balance: MoneyRecordView['balance']): MoneyRecordView {
  const [{ variant, partyName }] = fields
  return {
    fields,
    direction: variant === 'payout' ? 'out' : 'in',
    party: partyName,
    amount: sumOf(fields, ({ amount }) => amount),
    balance,
    serials: fields.map(({ serial }) => serial ?? ''),
    creditRefund: false,
  }
}

function paymentsView(books: Books, paymentIds: readonly RecordId[]): MoneyRecordView | null {
  const found = paymentIds.flatMap((id) => paymentFields(books, id) ?? [])
  const [first, ...others] = found
  if (!first || found.length < paymentIds.length) return null
  const isReceipt = first.variant === 'receipt'
  return viewOf([first, ...others], isReceipt ? balanceAfterPayments(books, paymentIds, found) : undefined)
}

/** What the customer owes in all, not on these documents alone. A walk-in has no account beyond them. */
function balanceAfterPayments(
  books: Books,
  paymentIds: readonly RecordId[],
  fields: readonly VoucherFields[],
): MoneyRecordView['balance'] {
  const payers = paymentIds.map((id) =>
    customerOfInvoice(books, byId(books.payments).get(id)?.invoiceId ?? ''),
  )
  const [customerId, ...others] = new Set(payers)
  const isOneCustomers = customerId !== undefined && others.length === 0
  const value = isOneCustomers
    ? accountBalanceOf(books, customerId)
    : sumOf(fields, ({ remaining = 0 }) => remaining)
  return { value, party: 'customer' }
}

function issued(serial: number | undefined, { series }: { readonly series?: string }): string | undefined {
  return serial ? numberInSeries(serial, series) : undefined
}

function paymentFields(books: Books, id: RecordId): VoucherFields | undefined {
  const stored = byId(books.payments).get(id)
  if (!stored) return undefined
  // The money of it, where there was any.
  const payment = withGoodsApart([stored], books).at(-1) ?? stored
  const invoice = byId(books.invoices).get(payment.invoiceId)
  const { amount, date, note, fromBalance, bounced } = payment
  const fields = {
    amount,
    date,
    note,
    fromBalance,
    bounced,
    method: payment.method || 'cash',
    bankAccountId: fromBalance ? undefined : payment.bankAccountId,
    party: 'customer',
    partyName: invoice && underNameNow(invoice, books.customers).customerName,
    forNumber: invoice?.number,
    forDate: invoice?.date,
  } as const
  if (invoice?.type === 'return')
    return {
      ...fields,
      variant: 'payout',
      serial: issued(payment.payoutNumber, payment),
      // Refunds once carried the note of a sale's first payment.
      note: note === FIRST_PAYMENT_NOTE ? undefined : note,
    }

  const { receiptNumber, remainingAtIssue } = payment
  const remaining = remainingToTell(receiptNumber, remainingAtIssue, remainingOncePaid(books, stored))
  return { ...fields, variant: 'receipt', serial: issued(receiptNumber, payment), remaining }
}

/** Its number fixes what a receipt says. Until then, a correction may have outdated what was stored with the money. */
function remainingToTell(
  serial: number | undefined,
  stored: MoneyAmount | undefined,
  current: MoneyAmount | undefined,
): MoneyAmount | undefined {
  return serial ? (stored ?? current) : (current ?? stored)
}

function groupView(books: Books, groupId: RecordId): MoneyRecordView | null {
  const group = foldPaymentGroup(groupId, books.payments, books.entries, books.invoices, books.customers)
  if (!group) return null
  const { payout, serial, amount, date, method, bankAccountId, note, customerId } = group
  // Once a part was deleted or lowered, what the account owed after the whole is not true of the rest.
  const rows = [...group.payments, ...group.credits]
  const owedThen = customerId ? accountRemainingAt(books, customerId, rows[0]?.createdAt) : undefined
  const isWhole = rows.every(({ groupAmount = amount }) => groupAmount === amount)
  const paying = debtPayments(entriesByCustomer(books.entries).get(customerId ?? ''))
  const paysDebt = group.credits.some(({ id }) => paying.has(id))
  const fields: VoucherFields = {
    variant: payout ? 'payout' : 'receipt',
    serial: issued(serial, group),
    amount,
    date,
    method,
    bankAccountId,
    bounced: rows.some(({ bounced }) => bounced) || undefined,
    note: entryNote(note, paysDebt),
    party: 'customer',
    partyName: group.customerName,
    forNumbers: group.invoiceNumbers,
    advance: group.advance || undefined,
    paysDebt: paysDebt || undefined,
    remaining: payout || !isWhole ? undefined : remainingToTell(serial, group.remainingAtIssue, owedThen),
    remainingIsAccount: true,
  }
  const balance = customerId
    ? { value: accountBalanceOf(books, customerId), party: 'customer' as const }
    : undefined
  return { ...viewOf([fields], balance), creditRefund: payout }
}

function expenseView(books: Books, expenseId: RecordId): MoneyRecordView | null {
  const expense = byId(books.expenses).get(expenseId)
  if (!expense) return null
  const { payoutNumber, amount, date, method, bankAccountId, note, supplierId } = expense
  const { currency, rate, amountForeign } = expense
  const fields = {
    variant: 'payout',
    serial: issued(payoutNumber, expense),
    amount,
    date,
    method,
    bankAccountId,
    currency,
    rate,
    amountForeign,
    note,
  } as const
  if (!supplierId) return viewOf([fields], undefined)

  const partyName = byId(books.suppliers).get(supplierId)?.name
  const value = supplierBalancesOf(books.entries, books.expenses, books.purchases).get(supplierId) ?? 0
  return viewOf([{ ...fields, party: 'supplier', partyName }], { value, party: 'supplier' })
}
