/**
 * Writes the books of a restaurant, a café or a bakery, step by step: what it buys, cooks and bakes, what it sells, and
 * the orders that its kitchen has before it. Each step writes its records at once, so they are told in order of time.
 */
import type { Expense } from '@/core/expenses/expense'
import type { Cheque } from '@/core/money/cheques'
import type { SupplierRecord } from '@/core/parties/parties'
import type { DemoSeed } from '@/features/demo/demoSeed'
import { ACCOUNTS, OFFICE } from '@/features/demo/toolbox/stamps'
import { DEMO_UID } from '@/store/demo/demoMode'
import { type FinishSpec, finishedBooks } from './finishedBooks'
import { foodDays } from './foodDays'
import { createLarder } from './larder'
import { createService } from './service'

export type FoodKit = ReturnType<typeof foodKit>

type Spent = Omit<Expense, 'date' | 'createdAt'> & { readonly n: number; readonly hour?: number }

export function foodKit(base: DemoSeed) {
  const days = foodDays()
  const suppliers: SupplierRecord[] = []
  const expenses: Expense[] = []
  const cheques: Cheque[] = []
  const larder = createLarder(days, suppliers)
  const service = createService(days, larder)

  return {
    ...days,
    ...larder,
    ...service,
    by: OFFICE,
    cashier: DEMO_UID,
    suppliers,
    expenses,
    cheques,

    spend({ n, hour = 13, ...expense }: Spent): void {
      expenses.push({ ...expense, date: days.day(n), createdAt: days.at(n, hour), ...ACCOUNTS })
    },

    finish(spec: FinishSpec): DemoSeed {
      const { nextNumber, customers, invoices, payments } = service
      const { catalog, stockMoves, purchases } = larder
      const goods = { catalog, stockMoves, suppliers, purchases }
      const told = { ...goods, customers, invoices, payments, expenses, cheques }
      return finishedBooks(base, days, told, nextNumber(), spec)
    },
  }
}
