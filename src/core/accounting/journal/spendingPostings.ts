/** Money that leaves the business: expenses, salaries and advances. */

import type { Expense } from '@/core/expenses/expense'
import { linesNote } from '@/core/expenses/expenseLines'
import { ACCOUNT, assetAccountFor, expenseAccount, expenseNature } from '@/core/money/chart'
import { recordLinks } from '@/core/records/links'
import { cleanText, type RecordId } from '@/core/records/record'
import { PAYROLL_KIND_LABEL, payrollFigures } from '@/core/staff/payroll'
import type { MoneyAmount } from '@/core/values/money'
import type { JournalInputs } from './journalInputs'
import { credit, debit, memoOf, type Post, type Posting } from './posting'

/** A cost on the account of its category. */
export function costPosting(
  categoryId: RecordId | undefined,
  amount: MoneyAmount,
  { category }: JournalInputs,
): Posting {
  const { id, name } = expenseAccount(categoryId, category?.get(categoryId ?? ''))
  return debit(id, amount, name)
}

export function postExpenses(inputs: JournalInputs, post: Post): void {
  for (const expense of inputs.expenses) {
    // The whole amount leaves this account, and spentOn debits the same figure elsewhere, so the
    // entry balances whatever the expense was for.
    const money = assetAccountFor(expense.method, expense.bankAccountId, 'out')
    // A note on the expense wins, then the note made of its lines. An empty lines note also falls
    // through to plainMemo, which is why that step uses || and not ??.
    post({
      source: 'expense',
      record: expense,
      memo: cleanText(expense.note) ?? (linesNote(expense.lines) || plainMemo(expense, inputs)),
      postings: [spentOn(expense, inputs), credit(money, expense.amount)],
    })
  }
}

function spentOn(expense: Expense, inputs: JournalInputs): Posting {
  switch (expenseNature(expense)) {
    // The purchase has already put the goods into inventory and the debt into payable. Booking the
    // payment as a cost would count them twice.
    case 'settles-supplier':
      return debit(ACCOUNT.payable, expense.amount)
    // Bought goods stay an asset until a sale moves their cost from inventory to cogs.
    case 'goods':
      return debit(ACCOUNT.inventory, expense.amount)
    case 'cost':
      return costPosting(expense.categoryId, expense.amount, inputs)
  }
}

function plainMemo(expense: Expense, { supplier, category }: JournalInputs): string {
  const { stockPurchase, supplierId, paidToSupplierId, categoryId } = expense
  if (stockPurchase) return memoOf('شراء بضاعة', supplier?.get(supplierId ?? paidToSupplierId ?? ''))
  return `مصروف · ${category?.get(categoryId ?? '') ?? 'غير مصنّف'}`
}

/** An advance is a loan, not a cost. A salary is a cost in full, however much of it repays one. */
export function postPayroll({ payroll = [] }: JournalInputs, post: Post): void {
  for (const row of payroll) {
    // The entry balances only while amount equals deducted plus net. A salary of 1000 with 200
    // deducted debits salaries 1000, credits staffAdvances 200 and the paying account 800. Since
    // an advance debits staffAdvances, what is left there is what staff still owe.
    const { amount, deducted, net } = payrollFigures(row)
    post({
      source: 'payroll',
      record: row,
      memo: memoOf(PAYROLL_KIND_LABEL[row.kind], row.employeeName, row.memo),
      href: recordLinks.employee(row.employeeId),
      postings: [
        debit(row.kind === 'advance' ? ACCOUNT.staffAdvances : ACCOUNT.salaries, amount),
        credit(ACCOUNT.staffAdvances, deducted),
        credit(assetAccountFor(row.methodId, row.bankAccountId, 'out'), net),
      ],
    })
  }
}
