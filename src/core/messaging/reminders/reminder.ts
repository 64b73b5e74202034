/** What the phone reminds its user of by itself, and what the books tell for it. */
import type { Product } from '@/core/catalogue/product'
import type { PendingRailItem } from '@/core/money/onTheWay'
import type { BillReminderInput } from '@/core/personal/bills'
import type { Rows } from '@/core/records/lists'
import type { DueInvoice } from '@/core/sales/dues'
import type { BusinessSettings } from '@/core/settings/settings'
import type { ExpirySettings } from '@/core/trade/expiryWindow'
import { addDays, type IsoDay } from '@/core/values/days'
import { formatMoneyWithSymbol, type MoneyAmount } from '@/core/values/money'

export type LocalReminder = {
  /** Under this name the system holds it. */
  readonly id: string
  /** It comes on this day at this local hour. */
  readonly date: IsoDay
  readonly hour: number
  readonly title: string
  readonly body: string
  /** The page that a tap opens. */
  readonly route: string
}

/** A sale or a quote. Where `uncovered` is given, all that stands in the customer's favour has been taken off what remains. */
export type ReminderRow = Pick<
  DueInvoice,
  'id' | 'type' | 'remaining' | 'dueDate' | 'validUntil' | 'customerName' | 'total'
> &
  Partial<Pick<DueInvoice, 'uncovered'>>

export type TodayFigures = {
  readonly sold: MoneyAmount
  readonly collected: MoneyAmount
  readonly spent: MoneyAmount
}

export type ReminderInputs = {
  readonly rows: readonly ReminderRow[]
  /** Where they are no part of `rows`. */
  readonly quotes?: readonly ReminderRow[]
  readonly products?: Rows<Product>
  /** Of the current day alone. */
  readonly today?: TodayFigures
  /** How many changes no backup holds. */
  readonly unbacked?: number
  /** The card payments that the bank still owes, the oldest first. */
  readonly cards?: readonly PendingRailItem[]
  /** Of the personal space. */
  readonly bills?: readonly BillReminderInput[]
}

export type ReminderSettings = ExpirySettings &
  Pick<BusinessSettings, 'decimals' | 'currencySymbol' | 'railTerms' | 'notify'>

export type ReminderOptions = { readonly today?: IsoDay; readonly days?: number; readonly hour?: number }

/** So many days after today are reminded of ahead, for a phone that is not opened meanwhile. */
export const REMINDER_DAYS = 30

/** Each reminder's id begins with one of these, and no other notice's may: what does is taken back at every pass. */
export const REMINDER_PREFIXES = [
  'due-',
  'overdue-',
  'stock-',
  'expiry-',
  'summary-',
  'backup-',
  'quote-',
  'rail-',
  'bill-',
] as const

const NO_NAME = 'بدون اسم'

export function coversThrough(day: IsoDay, days: number = REMINDER_DAYS): IsoDay {
  return addDays(day, days)
}

export function nameOf({ customerName }: Pick<ReminderRow, 'customerName'>): string {
  return customerName?.trim() || NO_NAME
}

export function amountText(
  amount: MoneyAmount,
  { decimals, currencySymbol }: Pick<ReminderSettings, 'decimals' | 'currencySymbol'>,
): string {
  return formatMoneyWithSymbol(amount, decimals, currencySymbol)
}
