/** The one vocabulary for who owes whom: a signed balance as the word, the amount and the colour that show it. */
import type { MoneyAmount } from '@/core/values/money'

export type ReadingTone = 'text-debt' | 'text-paid' | 'text-ink'

export type BalanceReading = {
  /** Empty where the amount stands alone. */
  readonly word: string
  /** Never below zero. */
  readonly amount: MoneyAmount
  readonly tone: ReadingTone
  readonly settled: boolean
}

export type Movement = {
  readonly direction: 'owes' | 'credits'
  readonly amount: MoneyAmount
  readonly tone: Exclude<ReadingTone, 'text-ink'>
  /** The line raises the balance. */
  readonly rising: boolean
}

type Side = 'debit' | 'credit'

type Wording = readonly [word: string, tone: ReadingTone]

const SETTLED: Wording = ['مسدَّد', 'text-paid']

function read(balance: MoneyAmount, above: Wording, below: Wording, zero = SETTLED): BalanceReading {
  const settled = balance === 0
  const open = balance > 0 ? above : below
  const [word, tone] = settled ? zero : open
  return { word, amount: Math.abs(balance), tone, settled }
}

/** Above zero the customer owes the business. */
export function balanceReading(balance: MoneyAmount): BalanceReading {
  return read(balance, ['', 'text-debt'], ['رصيد له', 'text-paid'])
}

/** Above zero the business owes the supplier. */
export function supplierBalanceReading(balance: MoneyAmount): BalanceReading {
  return read(balance, ['علينا', 'text-debt'], ['لنا', 'text-paid'])
}

/** The balance is measured on the account's normal side. */
export function accountBalanceReading(balance: MoneyAmount, normal: Side): BalanceReading {
  const otherSide = normal === 'debit' ? 'دائن' : 'مدين'
  return read(balance, ['', 'text-ink'], [otherSide, 'text-debt'], ['لا رصيد', 'text-ink'])
}

/** Above zero the person owes the owner, which in his own money is good news. */
export function personDebtReading(balance: MoneyAmount): BalanceReading {
  return read(balance, ['عليه', 'text-paid'], ['له', 'text-debt'])
}

export function movement(debit: MoneyAmount, credit: MoneyAmount): Movement {
  return debit > 0
    ? { direction: 'owes', amount: debit, tone: 'text-debt', rising: true }
    : { direction: 'credits', amount: credit, tone: 'text-paid', rising: false }
}

export function accountMovement(debit: MoneyAmount, credit: MoneyAmount, normal: Side): Movement {
  return { ...movement(debit, credit), rising: (normal === 'debit' ? debit : credit) > 0 }
}
