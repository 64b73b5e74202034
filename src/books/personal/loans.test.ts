/*
 * Runs loans through their whole life: opening, repaying, correcting, deleting and restoring. The
 * writes go through the loan, transaction and rate functions, and the results are read back from
 * the views, because what is left of a loan is worked out from its records and not stored. The
 * tests share a cash account of 2_000_000 in dinars and an empty one in dollars. The home currency
 * starts as LYD, and several tests change it or mix currencies to see that a rate keeps its
 * meaning.
 */
import type { PersonalLoan } from '@/core/personal/loans'
import { getData, storedRow } from '@/store/state/snapshot'
import { useDebts, useLoans, useMonthTotals, useNetWorth } from '@/store/views/personal'
import { savePfAccount } from './accounts'
import type { PfLoanInput, PfRepayInput } from './loanRows'
import { deletePfLoan, openPfLoan, repayPfLoans, setPfLoanDue } from './loans'
import { savePersonalSettings, savePfRate } from './rates'
import { openPersonalSpace } from './testing/openSpace'
import { restorePfTxns, savePfTxn } from './txns'

const on = '2024-05-10'
const toAli = { side: 'lent', person: 'علي', on } as const
const inCash = (amount: number) => [{ accountId: 'cash', amount }]
const lent: PfLoanInput = { ...toAli, id: 'loan', currency: 'LYD', legs: inCash(700_000) }
/**
 * A base to spread from: the tests put in their own amount. The empty loanIds stands for the open
 * loans with this person, in their order.
 */
const back: PfRepayInput = { ...toAli, id: 'back', amount: 0, loanIds: [] }

const loansNow = (): readonly PersonalLoan[] => useLoans.read() ?? []

beforeEach(async () => {
  await openPersonalSpace()
  await savePfAccount({ id: 'cash', name: 'نقدًا', kind: 'cash', currency: 'LYD', opening: 2_000_000 })
  await savePfAccount({ id: 'dollars', name: 'دولار', kind: 'cash', currency: 'USD' })
})

it('clears 700 dinars with 100 dollars, and still does after the home currency has changed', async () => {
  await openPfLoan(lent)
  // The 40_000 dollar units count as 40_000 × 7 = 280_000 of the loan, which leaves 420_000. The
  // later 60_000 × 7 covers exactly that rest.
  await repayPfLoans({ ...back, accountId: 'dollars', amount: 40_000, rates: { LYD: 7 } })
  expect(loansNow()).toMatchObject([{ status: 'partly', left: 420_000 }])
  await repayPfLoans({ ...back, id: 'rest', accountId: 'dollars', amount: 60_000, rates: { LYD: 7 } })
  expect(loansNow()).toMatchObject([{ status: 'settled', left: 0 }])
  // Cash holds 2_000_000 - 700_000 = 1_300_000, and the 100_000 in dollars add 700_000 at 7. No
  // rate was saved here, so the price comes from the repayments themselves.
  expect(useNetWorth.read()).toMatchObject({ accounts: 2_000_000, debts: 0, missing: [] })

  await savePersonalSettings({ home: 'USD' })
  expect(loansNow()).toMatchObject([{ status: 'settled', left: 0 }])
  expect(useDebts.read()?.totals).toEqual({ owedToYou: 0, youOwe: 0, missing: [] })
  // What was paid for dollars still tells what a dinar is worth.
  expect(useNetWorth.read()).toMatchObject({ missing: [], accounts: 100_000 + Math.round(1_300_000 / 7) })
})

it('does not take the price in dinars of a euro for one in dollars', async () => {
  await savePfAccount({ id: 'euros', name: 'يورو', kind: 'cash', currency: 'EUR' })
  const earned = { id: 'earned', kind: 'income', on, accountId: 'euros', amount: 100_000, rate: 5.4 } as const
  await savePfTxn(earned)
  expect(useMonthTotals.read('2024-05')).toMatchObject({ income: 540_000, missing: 0 })

  await savePersonalSettings({ home: 'USD' })
  // Saving the same record again under the new home must not turn 5.4 dinars into 5.4 dollars. The
  // income is reported as missing until a rate against USD exists; then it is 100_000 × 1.1 =
  // 110_000.
  await savePfTxn({ ...earned, note: 'ترجمة' })
  expect(useMonthTotals.read('2024-05')).toMatchObject({ income: 0, missing: 1 })
  await savePfRate({ currency: 'EUR', rate: 1.1, on: '2024-05-01' })
  expect(useMonthTotals.read('2024-05')).toMatchObject({ income: 110_000, missing: 0 })
})

it('lends out of several accounts, each sum once', async () => {
  // The leg with amount 0 is dropped before the records are numbered, so the ids run from 'loan-1'
  // to 'loan-2' without a gap. The principal is 500_000 + 100_000 × 2 = 700_000.
  const mixed: PfLoanInput = {
    ...lent,
    dueOn: '2024-06-01',
    note: 'للسيارة',
    legs: [{ amount: 0 }, ...inCash(500_000), { accountId: 'dollars', amount: 100_000, rate: 2 }],
  }
  const opened = await Promise.all([openPfLoan(mixed), openPfLoan(mixed)])
  expect(opened[0]).toEqual({ loanId: 'loan', txnIds: ['loan-1', 'loan-2'] })
  expect(loansNow()).toMatchObject([{ principal: 700_000, dueOn: '2024-06-01', note: 'للسيارة' }])

  const [inHome, inDollars] = opened[0].txnIds.map((id) => storedRow('pfTxns', id))
  // A leg in the loan's own currency needs no conversion, so its stored record carries none of
  // these fields, although pfLoanRows puts loanCurrency and loanAmount on its draft.
  for (const field of ['rate', 'loanCurrency', 'loanAmount']) expect(inHome).not.toHaveProperty(field)
  expect(inDollars).toMatchObject({ rate: 2, loanCurrency: 'LYD', loanAmount: 200_000 })
  expect(inDollars).not.toHaveProperty('note')
})

it('spreads a repayment over the oldest loans, and refuses what is too much or comes too late', async () => {
  await openPfLoan({ ...lent, legs: inCash(100) })
  await openPfLoan({ ...lent, id: 'newer', on: '2024-05-11', legs: inCash(80) })
  const paid = { ...back, accountId: 'cash', on: '2024-05-12', amount: 150 }
  // The two loans come to 180, so 200 is 20 too much. A dinar has 1_000 units, hence 0.02 in the
  // message.
  await expect(repayPfLoans({ ...paid, amount: 200 })).rejects.toThrow('بـ0.02 LYD')
  // 100 goes to 'loan' and 50 to 'newer', which keeps 30. The second press leaves the rows of
  // 'back' out of its reckoning and so arrives at the same split; if it counted them, it would
  // find 30 open and refuse 150.
  expect(await Promise.all([repayPfLoans(paid), repayPfLoans(paid)])).toEqual([
    ['back-1', 'back-2'],
    ['back-1', 'back-2'],
  ])
  expect(loansNow()).toMatchObject([{ left: 0 }, { id: 'newer', left: 30 }])
  // The id must differ from 'back' here: under the same id the earlier rows would be left out and
  // 'loan' would look open again.
  await expect(repayPfLoans({ ...paid, id: 'other', loanIds: ['loan'] })).rejects.toThrow('سُدّدت أو حُذفت')
  await expect(repayPfLoans({ ...paid, accountId: 'gone' })).rejects.toThrow('اختر الحساب.')
})

it('gives a sum that was lent without a loan its due day, and brings a deleted loan back', async () => {
  await savePfTxn({ ...toAli, id: 'plain', kind: 'lend', accountId: 'cash', amount: 100 })
  // The record has no loanId, so its own id serves as that of the loan. Setting the day writes the
  // loanId into it.
  await setPfLoanDue('plain', '2024-06-01')
  await repayPfLoans({ ...back, accountId: 'cash', amount: 30 })
  const before = loansNow()
  expect(before).toMatchObject([{ id: 'plain', dueOn: '2024-06-01', left: 70 }])

  // Both the sum lent and the repayment of 30 come back from the delete, which is what lets the
  // restore reach exactly the state before.
  const deleted = await deletePfLoan('plain')
  expect(getData().pfTxns).toEqual([])
  await restorePfTxns(deleted)
  expect(loansNow()).toEqual(before)

  await setPfLoanDue('plain')
  expect(loansNow()[0]).not.toHaveProperty('dueOn')
  await expect(setPfLoanDue('gone~over')).rejects.toThrow('لم تعد هذه السلفة موجودة.')
})

it('deletes with a loan what came back of it without naming it, or the user would seem to owe that', async () => {
  await savePfTxn({ ...toAli, id: 'plain', kind: 'lend', accountId: 'cash', amount: 300 })
  // Neither record names a loan. The collected 100 is set against the 300 because person and side
  // agree.
  await savePfTxn({ ...toAli, id: 'part', kind: 'collect', accountId: 'cash', amount: 100 })
  expect(loansNow()).toMatchObject([{ id: 'plain', left: 200 }])
  await deletePfLoan('plain')
  expect(getData().pfTxns).toEqual([])
})

it('lets the user give back what somebody paid beyond his debt, and leaves older loans alone', async () => {
  await openPfLoan({ ...lent, id: 'older', side: 'borrowed', on: '2024-05-01', legs: inCash(70) })
  await openPfLoan({ ...lent, legs: inCash(100) })
  await savePfTxn({ ...toAli, id: 'much', kind: 'collect', accountId: 'cash', amount: 150 })
  // 150 came back on a loan of 100. The 50 beyond it show up as a loan on the other side, marked
  // as overflow.
  const over = loansNow().find(({ overflow }) => overflow)
  expect(over).toMatchObject({ side: 'borrowed', left: 50 })

  // Naming the loan matters: with an empty list the 50 would go to 'older' first. Should no
  // overflow be found, the empty id matches no open loan and the repayment is refused.
  const loanIds = [over?.id ?? '']
  await repayPfLoans({ ...back, side: 'borrowed', accountId: 'cash', amount: 50, loanIds })
  expect(loansNow().map(({ left }) => left)).toEqual([70, 0, 0])
  expect(useDebts.read()?.totals).toMatchObject({ owedToYou: 0, youOwe: 70 })
})

it('puts a name right in the whole loan, and not only where it was opened', async () => {
  await openPfLoan({ ...lent, person: 'عليي' })
  await repayPfLoans({ ...back, person: 'عليي', accountId: 'cash', amount: 300_000 })
  // Writes over the opening record alone. The repayment was saved under the misspelt name and must
  // still count: 700_000 - 300_000 = 400_000.
  await savePfTxn({ ...toAli, id: 'loan-1', kind: 'lend', accountId: 'cash', amount: 700_000 })
  expect(loansNow()).toMatchObject([{ person: 'علي', left: 400_000 }])
  expect(useDebts.read()?.totals).toMatchObject({ owedToYou: 400_000, youOwe: 0 })
})

it('does not make a dollar worth a dinar when a loan is moved to the account that it came from', async () => {
  await savePfRate({ currency: 'USD', rate: 7, on })
  await openPfLoan(lent)
  const before = useNetWorth.read()?.total
  // The amount is now 700_000 in dollars. Had the loan stayed at 700_000 dinars, the record would
  // price a dollar at one dinar. As the loan turns to USD, the account's loss and the debt cancel
  // out, and the total stays as it was.
  await savePfTxn({ ...toAli, id: 'loan-1', kind: 'lend', accountId: 'dollars', amount: 700_000 })
  expect(loansNow()).toMatchObject([{ id: 'loan', currency: 'USD', left: 700_000 }])
  expect(useNetWorth.read()?.total).toBe(before)
})
