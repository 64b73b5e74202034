/** Complete personal records for tests, which state only the fields they are about. */
import type { PersonalAccount } from '@/core/personal/accounts'
import type { PersonalBill } from '@/core/personal/bills'
import type { PersonalBudget } from '@/core/personal/budgets'
import type { PersonalCategory } from '@/core/personal/categories'
import type { PersonalGoal } from '@/core/personal/goals'
import type { PfWorthBooks } from '@/core/personal/netWorth'
import type { PersonalRate } from '@/core/personal/rates'
import type { PersonalTxn } from '@/core/personal/transactions'

/**
 * All records made here share one time of writing, so those of one day are ordered by their id
 * alone.
 */
const createdAt = '2024-01-01T08:00:00.000Z'

/**
 * Its id is the `accountId` that transactions and goals have by default, so the default records
 * fit together.
 */
export function aPersonalAccount(fields: Partial<PersonalAccount> = {}): PersonalAccount {
  return { id: 'cash', name: 'نقدًا', kind: 'cash', currency: 'LYD', opening: 0, createdAt, ...fields }
}

/**
 * The given fields are spread last, so even an explicit `accountId: undefined` takes the default
 * away. Records made without an id all share 'txn'; give each its own where they are looked up by
 * it.
 */
export function aPersonalTxn(fields: Partial<PersonalTxn> = {}): PersonalTxn {
  return {
    id: 'txn',
    kind: 'expense',
    on: '2024-05-10',
    accountId: 'cash',
    amount: 10_000,
    currency: 'LYD',
    createdAt,
    ...fields,
  }
}

/**
 * One dollar costs 7 dinars, in the same home currency that `worthBooks` starts with.
 */
export function aPersonalRate(fields: Partial<PersonalRate> = {}): PersonalRate {
  return { id: 'rate', currency: 'USD', base: 'LYD', rate: 7, on: '2024-01-01', createdAt, ...fields }
}

export function aPersonalCategory(fields: Partial<PersonalCategory> = {}): PersonalCategory {
  return { id: 'food', name: 'أكل وشرب', kind: 'expense', createdAt, ...fields }
}

/**
 * Points at the default category, 'food'.
 */
export function aPersonalBudget(fields: Partial<PersonalBudget> = {}): PersonalBudget {
  return { id: 'b-food', categoryId: 'food', amount: 100_000, createdAt, ...fields }
}

/**
 * The first due day is that of the default transaction, 10 May 2024.
 */
export function aPersonalBill(fields: Partial<PersonalBill> = {}): PersonalBill {
  return {
    id: 'rent',
    name: 'الإيجار',
    amount: 800_000,
    currency: 'LYD',
    rhythm: 'monthly',
    startOn: '2024-05-10',
    createdAt,
    ...fields,
  }
}

/**
 * Amounts are in thousandths, so this target is 1,000 dinars.
 */
export function aPersonalGoal(fields: Partial<PersonalGoal> = {}): PersonalGoal {
  return {
    id: 'goal',
    name: 'سيارة',
    target: 1_000_000,
    currency: 'LYD',
    accountId: 'cash',
    createdAt,
    ...fields,
  }
}

/** Serves as a rate book too. */
export function worthBooks(fields: Partial<PfWorthBooks> = {}): PfWorthBooks {
  // The lists start empty, so a test sees no account, record or rate that it did not put in.
  return { home: 'LYD', accounts: [], txns: [], rates: [], ...fields }
}
