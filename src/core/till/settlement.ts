/** What is handed over for a bill, and what becomes of it. */
import { addTo } from '@/core/records/lists'
import { type MoneyAmount, SCALE } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'

export type Tender = { readonly method: string; readonly amount: MoneyAmount }

export type TillSettlement = {
  readonly tendered: MoneyAmount
  readonly change: MoneyAmount
  readonly remaining: MoneyAmount
  /** One for each method, in the order of their first tender. */
  readonly payments: readonly Tender[]
  /** Change comes only out of cash, so nobody can pay more than the bill by other means. */
  readonly overpaidNonCash: boolean
}

const CASH = 'cash'

export function settle(total: MoneyAmount, tenders: readonly Tender[]): TillSettlement {
  const byMethod = new Map<string, MoneyAmount>()
  for (const { method, amount } of tenders) if (amount > 0) addTo(byMethod, method, amount)

  const cash = byMethod.get(CASH) ?? 0
  const tendered = sumOf(byMethod.values(), (amount) => amount)
  const overpaidNonCash = tendered - cash > Math.max(0, total)
  const change = overpaidNonCash ? 0 : Math.min(cash, Math.max(0, tendered - total))
  const payments = [...byMethod].map(([method, amount]) => ({
    method,
    amount: method === CASH ? amount - change : amount,
  }))
  return {
    tendered,
    change,
    remaining: Math.max(0, total - tendered),
    payments: payments.filter(({ amount }) => amount > 0),
    overpaidNonCash,
  }
}

const NOTES = [1, 5, 10, 50, 100, 200, 500]

/** What a customer may hand over who has no exact money: the next amounts in whole notes, at most four. */
export function quickCash(total: MoneyAmount, notes: readonly number[] = NOTES): MoneyAmount[] {
  if (total <= 0) return []
  const amounts = notes.map((note) => Math.ceil(total / (note * SCALE)) * note * SCALE)
  return [...new Set(amounts)]
    .filter((amount) => amount > total)
    .sort((a, b) => a - b)
    .slice(0, 4)
}
