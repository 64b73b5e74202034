/** Where a customer's account stands, in the words that are said to him across the counter. */
import { balanceReading } from '@/core/money/balanceReadings'
import type { DebtorRow } from '@/core/parties/debtors'
import type { CustomerRecord } from '@/core/parties/parties'
import type { IsoDay } from '@/core/values/days'
import { formatDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { lateness } from '@/features/parties/customers/customerList'

type Written = (amount: MoneyAmount) => string

export type LimitNote = { readonly text: string; readonly tone: 'paid' | 'warn' | 'debt' }

export function balanceLabel(owed: MoneyAmount): string {
  const { word, settled } = balanceReading(owed)
  return settled ? 'الحساب مسدَّد' : word || 'عليه الآن'
}

/** Since when he owes, and how late he is. */
export function debtAge(
  since: IsoDay | undefined,
  debtor: DebtorRow | undefined,
  today: IsoDay,
): string | undefined {
  const words = [since && `أقدم دين من ${formatDay(since)}`, debtor && lateness(debtor, today)]
  return words.filter(Boolean).join(' · ') || undefined
}

/** Whether he may take more. Nothing is said where he has no limit. */
export function limitNote(
  { creditLimit }: Pick<CustomerRecord, 'creditLimit'>,
  owed: MoneyAmount,
  written: Written,
): LimitNote | undefined {
  if (creditLimit === undefined) return undefined
  const left = creditLimit - Math.max(0, owed)
  if (left < 0) return { text: `تجاوز سقف الدين بـ ${written(-left)}`, tone: 'debt' }
  if (creditLimit === 0) return { text: 'البيع له نقدًا فقط', tone: 'warn' }
  if (left === 0) return { text: 'بلغ سقف الدين', tone: 'warn' }
  return { text: `يمكنه أخذ ${written(left)} أخرى بالدين`, tone: 'paid' }
}
