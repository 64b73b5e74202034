/** What each record of an account moves on it, and in which words a statement tells that. */
import { isHome } from '@/core/money/currencies'
import {
  EXCHANGE_METHOD,
  type PaymentSettings,
  paidByLabel,
  paymentMethodLabel,
} from '@/core/money/paymentMethods'
import { recordLinks } from '@/core/records/links'
import { byId, groupBy, NO_ROWS, type Rows } from '@/core/records/lists'
import { cleanText, type RecordId } from '@/core/records/record'
import { moneyAmong, withGoodsApart } from '@/core/sales/exchangedGoods'
import { type InvoiceRecord, isLedgerDoc } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import { groupAmounts } from '@/core/sales/paymentGroup'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { clamp, sumOf } from '@/core/values/numbers'
import { onAccount } from './balances'
import type { AccountClosing } from './closing'
import { takerId } from './freedMoney'
import { debtPayments, entryLabel, entryNote, type ForeignFigures, type PartyEntry } from './partyEntry'
import { closingIndex, isCountedIn } from './reckoning'

export type StatementDocument = Pick<
  InvoiceRecord,
  'id' | 'number' | 'type' | 'source' | 'date' | 'total' | 'createdAt'
>

/** An entry, or a record in an entry's shape that links back to itself. */
export type AccountEntry = PartyEntry & { readonly href?: string; readonly numbers?: BillNumbers }

/** By which a supplier's bill for goods is found here, and with him. */
type BillNumbers = { readonly ours?: string; readonly his?: string }

/** What a statement tells of a movement, beside its amount. */
export type MovementDetails = {
  readonly key: string
  readonly date: IsoDay
  readonly label: string
  /** A document's number, or a closing's serial. */
  readonly ref?: string
  readonly href?: string
  /** What was written beside an entry. */
  readonly note?: string
  readonly numbers?: BillNumbers
  /** What was billed or paid in a supplier's currency. */
  readonly foreign?: Omit<ForeignFigures, 'rate'> & Partial<ForeignFigures>
  /** How money was paid, unless the label tells it. */
  readonly paidHow?: string
  /** The whole sum that was paid, where the line is only a part of it. */
  readonly partOf?: MoneyAmount
  /** On the line of a sale or a return itself, not on those of its payments. */
  readonly invoiceId?: RecordId
  /** On the line of an entry that has no page of its own. */
  readonly entryId?: RecordId
}

/** A row before it has its place and its balance. */
export type Movement = MovementDetails & {
  /** Above zero it is a debit. */
  readonly amount: MoneyAmount
  /** By which a closing covers it: its own id, its document's, or that closing's. */
  readonly sourceId: RecordId
  /** Orders the movements of one day. */
  readonly time: string | undefined
  readonly isOpening?: boolean
}

export type MovementOptions = {
  readonly payments?: Rows<Payment>
  readonly closings?: Rows<AccountClosing>
  /** Where given, money tells how it was paid, and names the bank account that it went through. */
  readonly paidBy?: PaymentSettings
}

/** In no order. Quotes and their payments move nothing. */
export function accountMovements(
  documents: Rows<StatementDocument>,
  entries: Rows<AccountEntry>,
  { payments, closings, paidBy }: MovementOptions,
): readonly Movement[] {
  const paying = debtPayments(entries)
  const wordsFor = moneyWords(paidBy, groupAmounts(payments, entries))
  const isGathered = isCountedIn(closings)
  const paperOf = (payment: Payment) =>
    isGathered(payment) ? closingIndex(closings).get(payment.invoiceId)?.id : ''
  const spentAt = timesOfSpending(payments, documents)
  return [
    ...(documents ?? NO_ROWS).filter(isLedgerDoc).map(documentMovement),
    ...paymentMovements(paymentsTold(payments, documents, paperOf), { documents, isGathered, wordsFor }),
    ...oncePaid(entries).flatMap((parts) => {
      const [first] = parts
      if (!first) return []
      const entry = { ...first, amount: sumOf(parts, ({ amount }) => amount) }
      const movement = entryMovement(entry, paying.has(entry.id), wordsFor)
      return withPartsApart({ ...movement, ...spentAt.get(entry.batchId) }, parts, closings)
    }),
  ]
}

function documentMovement({ id, number, type, date, total, createdAt }: StatementDocument): Movement {
  return {
    key: `sub-${id}`,
    date,
    label: type === 'return' ? 'راجع بضاعة' : 'فاتورة',
    ref: number,
    href: recordLinks.invoice(id),
    invoiceId: id,
    amount: onAccount(type, total),
    sourceId: id,
    time: createdAt,
  }
}

/**
 * Goods that paid for others show on neither side, unless a final invoice holds only one of them: without them, its line
 * would not come to what that paper says.
 */
function paymentsTold(
  payments: Rows<Payment>,
  invoices: Rows<StatementDocument>,
  paperOf: (payment: Payment) => RecordId | undefined,
): Payment[] {
  return [...groupBy(payments, paperOf).values()].flatMap((own) =>
    moneyAmong(own, { invoices, payments: own }),
  )
}

type PaymentsContext = {
  readonly documents: Rows<StatementDocument>
  readonly isGathered: (payment: Payment) => boolean
  readonly wordsFor: WordsFor
}

function paymentMovements(
  payments: readonly Payment[],
  { documents, isGathered, wordsFor }: PaymentsContext,
): Movement[] {
  return payments.flatMap((whole) => {
    const document = byId(documents).get(whole.invoiceId)
    if (!document || !isLedgerDoc(document)) return []
    // What he pays on a closed document afterwards is a line of its own.
    const sourceId = isGathered(whole) ? document.id : whole.id
    return withGoodsApart([whole], { invoices: documents, payments }).map((payment) => ({
      key: `sub-p-${payment.id}`,
      date: payment.date,
      ...(payment.method === EXCHANGE_METHOD
        ? { label: 'استبدال بضاعة' }
        : wordsFor(document.type === 'return' ? 'ردّ نقدي للزبون' : 'دفعة', payment)),
      ref: document.number,
      href: paymentLink(payment),
      amount: onAccount(document.type, -payment.amount),
      sourceId,
      time: paymentTime(payment, document),
    }))
  })
}

/**
 * "~" sorts after every digit, so a payment follows all that was written on its day. Where its document is of the same
 * day but was written later, it follows all that was written on that later day.
 */
function paymentTime({ date, createdAt = '' }: Payment, document: StatementDocument): string {
  const written = document.createdAt?.slice(0, date.length) ?? date
  const day = document.date === date && written > date ? written : date
  return `${day}T~${createdAt}`
}

/**
 * What is spent of his credit stands right behind what it has paid. Before it, he would seem to owe the same money twice for as long as
 * anything stands between them.
 */
function timesOfSpending(
  payments: Rows<Payment>,
  documents: Rows<StatementDocument>,
): ReadonlyMap<RecordId | undefined, Pick<Movement, 'time'>> {
  const times = new Map<RecordId, Pick<Movement, 'time'>>()
  for (const payment of payments ?? NO_ROWS) {
    const { invoiceId, fromBalance, batchId } = payment
    const document = fromBalance && byId(documents).get(invoiceId)
    if (document && batchId) times.set(batchId, { time: `${paymentTime(payment, document)}~` })
  }
  return times
}

/** A payment from credit or in goods has no voucher: no money changed hands. */
function paymentLink({ id, invoiceId, fromBalance, groupId, method }: Payment): string {
  if (fromBalance || method === EXCHANGE_METHOD) return recordLinks.invoice(invoiceId)
  return groupId ? recordLinks.groupVoucher(groupId) : recordLinks.paymentVoucher(id)
}

function entryMovement(entry: AccountEntry, paysDebt: boolean, wordsFor: WordsFor): Movement {
  const { id, kind, date, amount, groupId, createdAt, numbers } = entry
  const label = entryLabel(entry, paysDebt)
  const note = entryNote(cleanText(entry.note), paysDebt)
  const href = entry.href ?? (groupId ? recordLinks.groupVoucher(groupId) : undefined)
  return {
    key: `sub-e-${id}`,
    date,
    ...(kind === 'credit' ? wordsFor(label, entry) : { label }),
    note: note === label ? undefined : note,
    numbers,
    foreign: foreignAmount(entry),
    href,
    entryId: href ? undefined : id,
    amount,
    sourceId: id,
    time: createdAt,
    isOpening: kind === 'opening',
  }
}

function foreignAmount({ currency, rate, amountForeign }: PartyEntry): Movement['foreign'] {
  if (!currency || isHome(currency) || !amountForeign) return undefined
  return { currency, rate, amountForeign: Math.abs(amountForeign) }
}

/** Money that was moved is one payment again, though it had paid several sales of the other customer. */
const oncePaid = (entries: Rows<AccountEntry>) => [
  ...groupBy(entries, (entry) => (entry.moved && entry.groupId) || entry).values(),
]

type WordsFor = (label: string, money: Payment | PartyEntry) => Pick<Movement, 'label' | 'paidHow' | 'partOf'>

function moneyWords(paidBy: PaymentSettings | undefined, sums: ReadonlyMap<RecordId, MoneyAmount>): WordsFor {
  return (label, money) => {
    if (!paidBy) return { label }
    const { method, fromBalance, bankAccountId, groupId = '', amount } = money
    const sum = sums.get(groupId)
    const partOf = sum === Math.abs(amount) ? undefined : sum
    // As it came in, whatever became of it: a later line tells that.
    const paidHow = method && paymentMethodLabel({ method, fromBalance }, paidBy.paymentMethods)
    const namesBank = !fromBalance && paidBy.bankAccounts?.some((bank) => bank.id === bankAccountId)
    return namesBank
      ? { label: `${label} · ${paidByLabel({ method, bankAccountId }, paidBy)}`, partOf }
      : { label, paidHow, partOf }
  }
}

/** What a closing counts of these entries stands in its line, and the rest beside it. */
function withPartsApart(
  movement: Movement,
  entries: readonly PartyEntry[],
  closings: Rows<AccountClosing>,
): Movement[] {
  let rest = movement.amount
  const counted = (closings ?? NO_ROWS).flatMap((closing) => {
    const inIt = sumOf(entries, (entry) => countedOf(entry, closing))
    // A second one may count the same money, if an older sale was typed after the first.
    const amount = clamp(inIt, Math.min(0, rest), Math.max(0, rest))
    rest -= amount
    return amount === 0 ? NO_ROWS : { ...movement, sourceId: closing.id, amount }
  })
  return counted.length > 0 && rest === 0 ? counted : [...counted, { ...movement, amount: rest }]
}

/** Credit that was spent, or money on the account that has paid the closing's sales by itself. */
function countedOf(
  { id, wasPayment, moved }: PartyEntry,
  { invoiceIds, spent }: AccountClosing,
): MoneyAmount {
  if (!spent) return 0
  if (!wasPayment && !moved) return spent[id] ?? 0
  return sumOf(invoiceIds, (saleId) => spent[takerId({ sourceId: id, saleId })] ?? 0)
}
