/** What the business held on the day its books start here. Kept in the settings. */
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'

export type OpeningBalances = {
  readonly date: IsoDay
  readonly cash: MoneyAmount
  /** Money in the bank that belongs to no named account; below zero when overdrawn. */
  readonly bank: MoneyAmount
  /** The goods on the shelves, at cost. */
  readonly stock: MoneyAmount
  /** By payment method id. */
  readonly wallets?: Readonly<Record<string, MoneyAmount>>
  /** By bank account id. */
  readonly banks?: Readonly<Record<string, MoneyAmount>>
}

/** As it is stored. Until somebody writes down what was on the shelves, the products tell it. */
export type WrittenOpening = Omit<OpeningBalances, 'stock'> & Partial<Pick<OpeningBalances, 'stock'>>

export function tellsOfGoods(opening: WrittenOpening | undefined): opening is OpeningBalances {
  return opening?.stock !== undefined
}

type Amounts = Readonly<Record<string, MoneyAmount | undefined>>

type Stated = Partial<Omit<OpeningBalances, 'wallets' | 'banks'>> & {
  readonly wallets?: Amounts
  readonly banks?: Amounts
}

/** Whether saving `edited` changes a figure or the day. An edit that names no banks leaves them alone. */
export function openingChanged(stored: Stated = {}, edited: Stated = {}): boolean {
  return (
    (['date', 'cash', 'bank', 'stock'] as const).some((field) => stored[field] !== edited[field]) ||
    amountsDiffer(stored.wallets, edited.wallets) ||
    ('banks' in edited && amountsDiffer(stored.banks, edited.banks))
  )
}

function amountsDiffer(a: Amounts = {}, b: Amounts = {}): boolean {
  return Object.keys({ ...a, ...b }).some((id) => a[id] !== b[id])
}
