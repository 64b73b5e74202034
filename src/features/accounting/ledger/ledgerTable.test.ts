/*
 * Checks the exported rows of a cash ledger over a window that starts after earlier movement. The
 * balances follow from one another: -91 carried in, plus 30 debit is -61, less 6 credit is -67,
 * which the last row repeats.
 */
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { ledgerOf } from '@/core/accounting/statements/accountLedger'
import { toDecimalString } from '@/core/values/money'
import { SHOP } from '@/features/reports/testing/shop'
import { ledgerTable } from './ledgerTable'

it('writes what was carried in, each line with its running balance, and the sums', () => {
  const page = ledgerOf(journalOfLedger(SHOP), 'cash', { from: '2024-05-03', to: '2024-05-15' })
  expect(ledgerTable(page, (amount) => toDecimalString(amount)).rows).toEqual([
    ['2024-05-03', 'رصيد ما قبل الفترة', undefined, undefined, undefined, '-91'],
    ['2024-05-03', expect.any(String), 'ذمم العملاء', '30', undefined, '-61'],
    ['2024-05-15', expect.any(String), 'ذمم العملاء', undefined, '6', '-67'],
    [undefined, 'مجموع الحركة', undefined, '30', '6', '-67'],
  ])
})
