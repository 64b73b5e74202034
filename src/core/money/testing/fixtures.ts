/** Complete records of the money side of the books, for tests that state only the fields they are about. */

import type { ManualEntry, ManualEntryLine } from '@/core/accounting/manualEntry'
import type { Category } from '@/core/expenses/category'
import type { Expense } from '@/core/expenses/expense'
import type { Cheque } from '@/core/money/cheques'
import type { PendingRailItem } from '@/core/money/onTheWay'
import type { CardSettlement } from '@/core/money/settlement'
import type { Shift } from '@/core/money/shift'
import type { MoneyTransfer } from '@/core/money/transfer'

const DAY = '2024-05-07'

/**
 * As in the other builders here, `fields` is spread last, so whatever a test states wins over the
 * default. The id is fixed, so a test that needs two records must give them different ids.
 */
export function anExpense(fields: Partial<Expense> = {}): Expense {
  return { id: 'expense-1', date: DAY, amount: 10_000, method: 'cash', ...fields }
}

export function aCategory(fields: Partial<Category> = {}): Category {
  return { id: 'category-1', name: 'إيجار', kind: 'expense', ...fields }
}

export function aCheque(fields: Partial<Cheque> = {}): Cheque {
  return {
    id: 'cheque-1',
    kind: 'received',
    number: '100200',
    bank: 'مصرف الساحل',
    amount: 10_000,
    date: DAY,
    dueDate: DAY,
    partyName: 'سالم',
    status: 'pending',
    ...fields,
  }
}

/**
 * Without `closedAt` the shift is still open; a closed one needs its closing figures stated too.
 */
export function aShift(fields: Partial<Shift> = {}): Shift {
  return { id: 'shift-1', openedAt: `${DAY}T07:00:00.000Z`, openedBy: 'cashier', float: 0, ...fields }
}

/**
 * The fee of 100 on 10_000 is one per cent, so 9_900 landed. `gross` and `fee` are independent:
 * changing one does not adjust the other.
 */
export function aSettlement(fields: Partial<CardSettlement> = {}): CardSettlement {
  return { id: 'settlement-1', date: DAY, gross: 10_000, fee: 100, method: 'bank', paymentIds: [], ...fields }
}

export function aPendingItem(fields: Partial<PendingRailItem> = {}): PendingRailItem {
  // The amount is settled before the record is built because `refund` follows its sign: -500 gives
  // a refund, 10_000 does not. A stated `refund` still overrides this.
  const amount = fields.amount ?? 10_000
  return { paymentId: 'payment-1', date: DAY, amount, refund: amount < 0, ...fields }
}

export function aTransfer(fields: Partial<MoneyTransfer> = {}): MoneyTransfer {
  return { id: 'transfer-1', date: DAY, from: 'cash', to: 'bank', amount: 10_000, ...fields }
}

export function aManualLine(fields: Partial<ManualEntryLine> = {}): ManualEntryLine {
  return { accountId: 'cash', accountName: '', debit: 0, credit: 0, ...fields }
}

export function aManualEntry(fields: Partial<ManualEntry> = {}): ManualEntry {
  // The two lines balance, 10_000 debited to cash and 10_000 credited to `openingEquity`. Stated
  // `lines` replace both, so a test that passes its own must balance them itself.
  const lines = [aManualLine({ debit: 10_000 }), aManualLine({ accountId: 'openingEquity', credit: 10_000 })]
  return { id: 'manual-1', number: 'ق-1', date: DAY, memo: 'رأس المال', lines, ...fields }
}
