/*
 * Takes manual entries through the form and back, checking that stored amounts survive the trip
 * and that unfinished lines drop out on the way.
 */
import { aManualEntry, aManualLine } from '@/core/money/testing/fixtures'
import { blankLine, entryOf, formOf, problemOf } from './entryForm'

const nameOf = (accountId: string) => `حساب ${accountId}`

it('leaves amounts alone that are finer than the decimals of today', () => {
  // 625 + 630 = 1,255, so the entry balances as stored and problemOf has nothing to report.
  const entry = aManualEntry({
    lines: [
      aManualLine({ debit: 1_255 }),
      aManualLine({ accountId: 'bank', credit: 625 }),
      aManualLine({ accountId: 'payable', credit: 630 }),
    ],
  })
  const form = formOf(entry, 2)
  expect(problemOf(form, 2, undefined)).toBeNull()
  expect(entryOf(form, 2, nameOf).lines).toEqual(
    entry.lines.map((line) => ({ ...line, accountName: nameOf(line.accountId) })),
  )
})

it('stores no line without an account or an amount', () => {
  const form = formOf(aManualEntry(), 3)
  // One extra line is wholly blank and the other has an amount of 5 without an account, so neither
  // may reach the result.
  const lines = [...form.lines, blankLine(), { ...blankLine(), debit: '5' }]
  expect(entryOf({ ...form, memo: ' رأس المال ', lines }, 3, nameOf)).toMatchObject({
    memo: 'رأس المال',
    lines: [{ accountId: 'cash' }, { accountId: 'openingEquity' }],
  })
})
