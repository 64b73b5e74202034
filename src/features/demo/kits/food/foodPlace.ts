/** What a food business begins with, and what it spends on its place. Amounts are in dinars. */
import type { Category } from '@/core/expenses/category'
import type { OpeningBalances } from '@/core/money/openingBalances'
import type { RecordId } from '@/core/records/record'
import { inFirstMonth } from '@/features/demo/base/calendar'
import { d } from '@/features/demo/toolbox/amounts'
import { OFFICE } from '@/features/demo/toolbox/stamps'
import type { FoodKit } from './foodKit'

/**
 * The day is an offset from today, below zero in the past, and the amount is in dinars until
 * spendOnPlace converts it.
 */
export type Spending = readonly [
  n: number,
  amount: number,
  categoryId: RecordId,
  note: string,
  method?: string,
]

/**
 * Stock opens at zero because the larder also starts each product with none.
 */
export function openingMoney(cash: number, bank: number): OpeningBalances {
  return { date: inFirstMonth(1), cash: d(cash), bank: d(bank), stock: 0 }
}

export function foodCategories({ at }: FoodKit, names: Readonly<Record<RecordId, string>>): Category[] {
  const written = { createdAt: at(-60, 9), ...OFFICE }
  return Object.entries(names).map(([id, name]) => ({ id, name, kind: 'product', ...written }))
}

/**
 * Ids come from the place in the list, so moving a row renames its expense, and a second call on
 * the same kit would repeat 'fx-1'. Rows that name no method are paid in cash.
 */
export function spendOnPlace(kit: FoodKit, rows: readonly Spending[]): void {
  rows.forEach(([n, amount, categoryId, note, method = 'cash'], place) => {
    kit.spend({ id: `fx-${place + 1}`, n, amount: d(amount), categoryId, note, method })
  })
}
