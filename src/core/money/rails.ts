/**
 * Payment rails: the ways of being paid whose money arrives later than the sale, and less a fee.
 * There is the card rail, and one rail for each delivery app. A rail is built, never stored.
 */
import type { Rows } from '@/core/records/lists'
import { cleanText, type RecordId } from '@/core/records/record'
import { NOUNS, type NounForms } from '@/core/values/counted'
import type { IsoDay } from '@/core/values/days'
import { ACCOUNT, BANK_PREFIX, WALLET_PREFIX } from './chart'
import {
  APP_METHOD_PREFIX,
  bankAccountLabel,
  type PaymentMethodEntry,
  type PaymentSettings,
  payoutMethods,
} from './paymentMethods'
import type { CardSettlement } from './settlement'

/** A commission as a fraction: 0.01 is one per cent. */
export type FeeRate = number

/** What the owner stated about one rail. */
export type RailTerms = {
  readonly rate?: FeeRate
  /** Money that has been on the way for more days than this is late. */
  readonly lateDays?: number
  /** Earlier rates, oldest first. `until` is the first day on which the rate no longer applied. */
  readonly history?: readonly { readonly until: IsoDay; readonly rate: FeeRate }[]
}

export type RailSettings = PaymentSettings & {
  readonly cardFeeRate?: FeeRate
  /** By rail id. */
  readonly railTerms?: Readonly<Record<string, RailTerms>>
}

export type PaymentRail = {
  readonly id: string
  /** The payment method whose payments travel on it. */
  readonly method: string
  /** The account on which its money waits. */
  readonly clearing: string
  /** The rate to reckon with when none is stated or learned. */
  readonly defaultRate: (settings?: RailSettings) => FeeRate
  readonly usualLanding: 'bank' | 'cash'
  /** Its payouts may come in cash. */
  readonly cashLanding: boolean
  readonly lateDefault?: number
  /** The delivery app's name; absent on the card rail. */
  readonly app?: string
  /** What one of its payments is counted as. */
  readonly unit: NounForms
  /** The name of its money on the way. */
  readonly money: string
  readonly feeWord: string
  /** Said when nothing is on the way. */
  readonly empty: string
  /** Said when all that is on the way is younger than the payout. */
  readonly noneBefore: string
  /** Said when more arrived than was expected. */
  readonly missing: string
}

/** A place where a payout can land. */
export type LandingOption = {
  readonly value: string
  readonly method: string
  readonly bankAccountId?: RecordId
  readonly label: string
}

export const APP_LATE_DAYS = 14

export const DEFAULT_LATE_DAYS = 5

const DEFAULT_CARD_RATE = 0.01

const MOST_ID_TRIES = 1000

const CASH_DRAWER: LandingOption = { value: 'cash', method: 'cash', label: 'الخزينة (نقدًا)' }

const PLAIN_BANK: LandingOption = { value: 'bank', method: 'bank', label: 'المصرف' }

/** No bank or app keeps half. A rate that says so is a slip, and is ignored wherever it was read. */
export function plausibleRate(rate: unknown): rate is FeeRate {
  return typeof rate === 'number' && rate >= 0 && rate < 0.5
}

export const CARD_RAIL: PaymentRail = {
  id: 'card',
  method: 'card',
  clearing: ACCOUNT.cardClearing,
  defaultRate: (settings) =>
    plausibleRate(settings?.cardFeeRate) ? settings.cardFeeRate : DEFAULT_CARD_RATE,
  usualLanding: 'bank',
  cashLanding: false,
  lateDefault: DEFAULT_LATE_DAYS,
  unit: NOUNS.cardOp,
  money: 'مستحقات البطاقات',
  feeWord: 'عمولة البنك',
  empty: 'لا توجد مستحقات بطاقات قيد التحصيل',
  noneBefore: 'لا توجد مبيعات بالبطاقة قبل تاريخ الاستلام.',
  missing: 'قد تكون هناك عملية بيع بالبطاقة لم تُسجَّل',
}

/** The rails that every business has. */
export const RAILS = { card: CARD_RAIL } as const

export function isAppMethod(methodId: string | undefined): boolean {
  return !!methodId?.startsWith(APP_METHOD_PREFIX) && methodId.length > APP_METHOD_PREFIX.length
}

export function appRail({ id, label }: PaymentMethodEntry): PaymentRail {
  const app = cleanText(label) ?? id.slice(APP_METHOD_PREFIX.length)
  return {
    id,
    method: id,
    clearing: WALLET_PREFIX + id,
    defaultRate: () => 0,
    usualLanding: 'cash',
    cashLanding: true,
    lateDefault: APP_LATE_DAYS,
    app,
    unit: NOUNS.order,
    money: `مستحقات ${app}`,
    feeWord: `عمولة ${app}`,
    empty: `لا توجد مستحقات من ${app} قيد التحصيل`,
    noneBefore: `لا توجد طلبات من ${app} قبل تاريخ الاستلام.`,
    missing: `قد يكون هناك طلب من ${app} لم يُسجَّل`,
  }
}

export function appRailsOf(settings?: RailSettings): PaymentRail[] {
  return (settings?.paymentMethods ?? []).filter(({ id }) => isAppMethod(id)).map(appRail)
}

/** Any id that names no delivery app of the business gives the card rail. */
export function railById(railId: string | undefined, settings?: RailSettings): PaymentRail {
  return appRailsOf(settings).find(({ id }) => id === railId) ?? CARD_RAIL
}

export function railOf(settlement: Pick<CardSettlement, 'rail'>): string {
  return settlement.rail || CARD_RAIL.id
}

export function clearingOf(methodId: string | undefined): string {
  return isAppMethod(methodId) ? `${WALLET_PREFIX}${methodId}` : ACCOUNT.cardClearing
}

/** A method id for a new delivery app, made from the Latin letters and digits of its name. */
export function appMethodId(name: string, used: Rows<string>): string {
  const taken = new Set(used)
  const slug = name
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')
  const base = APP_METHOD_PREFIX + (slug || 'app')
  if (slug && !taken.has(base)) return base

  for (let counter = 1; counter < MOST_ID_TRIES; counter++) {
    if (!taken.has(`${base}-${counter}`)) return `${base}-${counter}`
  }
  return `${base}-${Date.now()}`
}

export function landingOptions(rail: PaymentRail, settings?: RailSettings): LandingOption[] {
  const bankAccounts = (settings?.bankAccounts ?? []).map((account) => ({
    value: BANK_PREFIX + account.id,
    method: 'bank',
    bankAccountId: account.id,
    label: bankAccountLabel(account),
  }))
  const accounts = payoutMethods(settings?.paymentMethods)
    .filter(({ id }) => id !== 'cheque')
    .flatMap(({ id, label }): LandingOption[] =>
      id === 'bank' && bankAccounts.length > 0 ? bankAccounts : [{ value: id, method: id, label }],
    )
  return [...(rail.cashLanding ? [CASH_DRAWER] : []), ...(accounts.length > 0 ? accounts : [PLAIN_BANK])]
}

export function defaultLanding(rail: PaymentRail, settings?: RailSettings): LandingOption {
  const options = landingOptions(rail, settings)
  return options.find(({ method }) => method === rail.usualLanding) ?? options[0] ?? PLAIN_BANK
}
