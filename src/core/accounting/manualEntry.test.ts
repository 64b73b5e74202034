/*
 * Exercises the rules for hand-written entries: what gets refused, what the totals count, how
 * numbers are built and which accounts raise a caution. The shared lines balance at 500 against
 * 500, and most refusal cases spoil them in one way.
 */
import { aManualEntry, aManualLine } from '@/core/money/testing/fixtures'
import { manualEntryCautions, manualEntryNumber, manualEntryProblem, manualEntryTotals } from './manualEntry'

const [debit, credit] = [aManualLine({ debit: 500 }), aManualLine({ accountId: 'bank', credit: 500 })]
const withoutAccount = aManualLine({ accountId: '', credit: 70 })

describe('manualEntryProblem', () => {
  // The first failed check decides the message, so order matters: the two-sided case is also
  // unbalanced, 500 against 501, yet must report the sides.
  it.each([
    { entry: 'without a reason', fields: { memo: ' ', lines: [debit] }, problem: /^اكتب سببًا/ },
    {
      entry: 'with one whole line',
      fields: { lines: [debit, withoutAccount, aManualLine()] },
      problem: /^القيد يحتاج/,
    },
    {
      entry: 'with a two-sided line',
      fields: { lines: [{ ...debit, credit: 1 }, credit] },
      problem: /^كل سطر/,
    },
    {
      entry: 'that does not balance',
      fields: { lines: [debit, credit, credit] },
      problem: /^المدين لا يساوي/,
    },
    {
      entry: 'on the day of the lock',
      fields: { date: '2023-12-31' },
      problem: /^الدفاتر مقفلة حتى 31\/12\/2023\. اختر/,
    },
  ])('refuses an entry $entry', ({ fields, problem }) => {
    expect(manualEntryProblem(aManualEntry(fields), '2023-12-31')).toMatch(problem)
  })

  it('passes over a line without an account, which the totals still show', () => {
    // The first day after the lock is open, whereas the lock day itself is refused above.
    const entry = aManualEntry({ date: '2024-01-01', lines: [debit, credit, withoutAccount] })
    expect(manualEntryProblem(entry, '2023-12-31')).toBeNull()
    // Credit is 500 + 70, because an amount counts here even before its account is chosen.
    expect(manualEntryTotals(entry.lines)).toEqual({ debit: 500, credit: 570, difference: 70 })
  })
})

it('numbers an entry in its writer’s series', () => {
  // An empty series is treated like none, so no prefix or stray dash appears.
  expect([manualEntryNumber('', 4), manualEntryNumber('أ', 4)]).toEqual(['ق-4', 'أ-ق-4'])
})

it('says once that the sum of the customers’ accounts moves without them', () => {
  const on = (...accountIds: string[]) =>
    manualEntryCautions(accountIds.map((accountId) => aManualLine({ accountId })))
  // Both customer accounts map to the same text, which the set folds into one.
  expect(on('receivable', 'customerCredit', 'cash')).toEqual([expect.stringContaining('حساب أي زبون')])
  expect(on('cash', 'openingEquity', '')).toEqual([])
})
