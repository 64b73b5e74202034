/*
 * Turns one page of a ledger into a table for export: the carried balance if there is one, then
 * the lines, then the sums. Amounts are written by the caller's function, so this code settles
 * only which cells are filled.
 */
import type { LedgerPage } from '@/core/accounting/statements/accountLedger'
import type { MoneyAmount } from '@/core/values/money'
import type { Table } from '@/features/accounting/export/exportTable'

/** The whole window, the oldest line first. A balance on the account's other side is below zero. */
export function ledgerTable(page: LedgerPage, write: (amount: MoneyAmount) => string): Table {
  const { opening, openingDate, rows, totalDebit, totalCredit, closing } = page
  // Used for the debit and credit of a line, where zero leaves the cell empty. Balances and sums
  // are written even at zero.
  const orNothing = (amount: MoneyAmount) => (amount === 0 ? undefined : write(amount))
  const carried = [openingDate, 'رصيد ما قبل الفترة', undefined, undefined, undefined, write(opening)]
  return {
    header: ['التاريخ', 'البيان', 'الحساب المقابل', 'مدين', 'دائن', 'الرصيد'],
    rows: [
      ...(openingDate ? [carried] : []),
      ...rows.map(({ date, label, contra, debit, credit, balance }) => [
        date,
        label,
        contra,
        orNothing(debit),
        orNothing(credit),
        write(balance),
      ]),
      [undefined, 'مجموع الحركة', undefined, write(totalDebit), write(totalCredit), write(closing)],
    ],
  }
}
