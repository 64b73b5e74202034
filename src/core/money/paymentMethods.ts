/**
 * Payment methods and bank accounts, both kept in the settings: which a form offers and starts on,
 * whether a method's money reaches a bank, and the words for how something was paid.
 */
import type { ForeignFigures } from '@/core/parties/partyEntry'
import { NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { leftToRight, normalizeArabic } from '@/core/values/arabicText'
import type { MoneyAmount } from '@/core/values/money'
import { RETURNED_CHEQUE } from './cheques'
import { exchangeText } from './currencies'

export type PaymentMethodEntry = {
  readonly id: string
  readonly label: string
  /** Kept for the records that name it, but not offered in pickers. */
  readonly hidden?: boolean
  /** Cannot be deleted. */
  readonly builtin?: boolean
}

export type BankAccountEntry = { readonly id: RecordId; readonly name: string; readonly last4?: string }

/** Money received, or money paid. */
export type MoneyDirection = 'in' | 'out'

/** What the words for a payment need of the settings. */
export type PaymentSettings = {
  readonly paymentMethods?: Rows<PaymentMethodEntry>
  readonly bankAccounts?: Rows<BankAccountEntry>
}

/** A payment, or anything that was paid like one: an expense, a payroll row, a voucher. */
type PaidBy = {
  readonly method?: string
  readonly bankAccountId?: RecordId
  readonly fromBalance?: boolean
  readonly bounced?: boolean
} & Partial<ForeignFigures>

export const DEFAULT_PAYMENT_METHODS: readonly PaymentMethodEntry[] = [
  { id: 'cash', label: 'نقدًا', builtin: true },
  { id: 'bank', label: 'تحويل مصرفي', builtin: true },
  { id: 'card', label: 'بطاقة', builtin: true },
  { id: 'cheque', label: 'صك', builtin: true },
]

/** Pays out of a tenant's deposit. */
export const LEASE_DEPOSIT_METHOD = 'lease-deposit'

export const LEASE_DEPOSIT_LABEL = 'مبلغ التأمين'

/** Goods that came back pay for others. Only pages and papers tell a payment so; none is stored by it. */
export const EXCHANGE_METHOD = 'exchanged-goods'

/** Begins the method id of every delivery app. */
export const APP_METHOD_PREFIX = 'app-'

/** Begins the method id of every staff custody. */
export const CUSTODY_METHOD_PREFIX = 'custody-'

/**
 * The letters that may lead a staff member's document numbers, in the order of the abjad.
 * ق is left out: it marks the numbers of manual entries.
 */
export const SERIES_LETTERS: readonly string[] = [...'أبجدهوزحطيكلمنسعفصرشتثخذضظغ']

/** All methods of a business, hidden ones too. A stored list stands alone: the defaults are not merged in. */
export function methodsOrDefaults(paymentMethods: Rows<PaymentMethodEntry>): readonly PaymentMethodEntry[] {
  return paymentMethods?.length ? paymentMethods : DEFAULT_PAYMENT_METHODS
}

/** The methods of deposits and custodies, which no form offers. */
export const isAppMade = (id: string) => id === LEASE_DEPOSIT_METHOD || id.startsWith(CUSTODY_METHOD_PREFIX)

/** An edited list, with the methods of custodies and deposits that it left out: their money still names them. */
export function keepingAppMadeMethods(
  edited: Rows<PaymentMethodEntry>,
  stored: readonly PaymentMethodEntry[],
): Rows<PaymentMethodEntry> {
  const listed = new Set(edited?.map(({ id }) => id))
  const lost = stored.filter(({ id }) => !listed.has(id) && isAppMade(id))
  return lost.length > 0 ? [...methodsOrDefaults(edited), ...lost] : edited
}

/** The method that somebody wrote down, by its id or its label; cash where the business has none such. */
export function methodNamed(text: string | undefined, paymentMethods: Rows<PaymentMethodEntry>): string {
  const methods = methodsOrDefaults(paymentMethods).filter(({ id }) => !isAppMade(id))
  const key = normalizeArabic(text ?? '')
  const named =
    methods.find(({ id }) => id === text) ?? methods.find(({ label }) => normalizeArabic(label) === key)
  return named?.id ?? 'cash'
}

/** What a picker offers. A custody or a deposit is never among it, even where its entry is not hidden. */
export function visibleMethods(paymentMethods: Rows<PaymentMethodEntry>): PaymentMethodEntry[] {
  return methodsOrDefaults(paymentMethods).filter(({ id, hidden }) => !hidden && !isAppMade(id))
}

/** The method a payment form starts on. */
export function defaultMethod(paymentMethods: Rows<PaymentMethodEntry>): string {
  return preferring('cash', visibleMethods(paymentMethods))
}

/**
 * The method by which a form's money moves: the chosen one while it is offered. `usual` is what the form started from,
 * which a stored payment keeps though it is offered no more.
 */
export function pickMethod(
  chosenId: string | undefined,
  offered: readonly PaymentMethodEntry[],
  usual?: string,
): string {
  return offered.find(({ id }) => id === chosenId)?.id ?? usual ?? preferring('cash', offered)
}

/** The methods by which a payout travels: all but cash and the card. Never empty. */
export function payoutMethods(paymentMethods: Rows<PaymentMethodEntry>): PaymentMethodEntry[] {
  const carriesPayouts = ({ id }: PaymentMethodEntry) => id !== 'cash' && id !== 'card'
  const offered = visibleMethods(paymentMethods).filter(carriesPayouts)
  return offered.length > 0 ? offered : DEFAULT_PAYMENT_METHODS.filter(carriesPayouts)
}

export function defaultPayoutMethod(paymentMethods: Rows<PaymentMethodEntry>): string {
  return preferring('bank', payoutMethods(paymentMethods))
}

function preferring(methodId: string, offered: readonly PaymentMethodEntry[]): string {
  return (offered.find(({ id }) => id === methodId) ?? offered[0])?.id ?? methodId
}

/**
 * Whether money moved by this method touches a bank account, so that one is asked for and recorded.
 * A card payment leaves the bank at once, but card takings wait for the bank's payout.
 */
export function reachesBank(methodId: string | undefined, direction: MoneyDirection = 'in'): boolean {
  return methodId === 'bank' || methodId === 'cheque' || (methodId === 'card' && direction === 'out')
}

/** The bank account that a money record keeps: none where its money never touches a bank. */
export function bankFor(
  methodId: string | undefined,
  bankAccountId?: RecordId,
  direction: MoneyDirection = 'in',
): RecordId | undefined {
  return (reachesBank(methodId, direction) && bankAccountId) || undefined
}

/** The bank account a picker shows: the chosen one while it exists, else the first. */
export function pickBankAccount(
  methodId: string | undefined,
  chosenId: RecordId | undefined,
  bankAccounts: Rows<BankAccountEntry>,
  direction: MoneyDirection = 'in',
): RecordId | undefined {
  if (!reachesBank(methodId, direction)) return undefined
  return (bankAccounts?.find(({ id }) => id === chosenId) ?? bankAccounts?.[0])?.id
}

export function bankAccountLabel({ name, last4 }: Pick<BankAccountEntry, 'name' | 'last4'>): string {
  return last4 ? `${name} ··${last4}` : name
}

/** A method that the business no longer has is shown by its id. */
export function methodLabel(methodId: string | undefined, paymentMethods?: Rows<PaymentMethodEntry>): string {
  const id = methodId || 'cash'
  if (id === EXCHANGE_METHOD) return 'استبدال'
  const hasId = (method: PaymentMethodEntry) => method.id === id
  return methodsOrDefaults(paymentMethods).find(hasId)?.label ?? id
}

export function paymentMethodLabel(payment: PaidBy, paymentMethods?: Rows<PaymentMethodEntry>): string {
  if (payment.bounced) return RETURNED_CHEQUE
  if (payment.fromBalance) return 'من الرصيد'
  if (payment.method === LEASE_DEPOSIT_METHOD) return 'من التأمين'
  return methodLabel(payment.method, paymentMethods)
}

/** The method of a payment, its bank where it names one, and what was paid where that was no dinars. */
export function paidByLabel(payment: PaidBy, settings: PaymentSettings | undefined): string {
  const method = paymentMethodLabel(payment, settings?.paymentMethods)
  const bank = settings?.bankAccounts?.find(({ id }) => id === payment.bankAccountId)
  const exchange = exchangeText(payment)
  return [method, !payment.fromBalance && bank?.name, exchange && leftToRight(exchange)]
    .filter(Boolean)
    .join(' · ')
}

/** One phrase for all the payments of a sales document. What bounced pays it no longer. */
export function invoicePaidHow(
  invoice: { readonly remaining: MoneyAmount; readonly paymentType?: string },
  payments: Rows<PaidBy>,
  settings: PaymentSettings | undefined,
): string {
  const isOwed = invoice.remaining > 0
  const paying = payments?.filter(({ bounced }) => !bounced) ?? NO_ROWS
  if (paying.length === 0) return isOwed || invoice.paymentType === 'credit' ? 'آجل' : 'نقدًا'

  const ways = [...new Set(paying.map((payment) => paidByLabel(payment, settings)))].join(' و')
  return isOwed ? `${ways}، والباقي آجل` : ways
}
