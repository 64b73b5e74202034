/*
 * Saves personal accounts, puts transactions, bills and goals on them, and reads back the stored
 * rows and the computed balances. Before each test a personal space is opened and seeded, which is
 * where the `cash` account comes from that the tests use without saving it. Most tests save `bank`
 * more than once: under the same id a second save is an edit, and what it leaves out matters as
 * much as what it gives.
 */
import { seededCategoryId } from '@/core/personal/categories'
import type { RecordId } from '@/core/records/record'
import { getData, storedRow } from '@/store/state/snapshot'
import { useAccountBalances } from '@/store/views/personal'
import { deletePfAccount, type PfAccountInput, reconcilePfAccount, savePfAccount } from './accounts'
import { savePfBill, setPfBillActive } from './bills'
import { archivePfGoal, savePfGoal } from './goals'
import { savePfRate } from './rates'
import { ensurePersonalSeeds } from './seeds'
import { openPersonalSpace } from './testing/openSpace'
import { savePfTxn } from './txns'

const on = '2024-05-10'
const bank: PfAccountInput = { id: 'bank', name: 'المصرف', kind: 'bank', currency: 'LYD' }

const balanceOf = (id: RecordId) => useAccountBalances.read()?.get(id)

beforeEach(async () => {
  await openPersonalSpace()
  await ensurePersonalSeeds()
})

it('holds each account in its own currency, and moves money between them at the rate of the day', async () => {
  await savePfAccount({ ...bank, opening: 5_000_000 })
  await savePfAccount({ id: 'dollars', name: 'عند ابن العم', kind: 'cash', currency: 'USD', opening: 20_000 })
  await savePfAccount({ id: 'euros', name: 'يورو', kind: 'savings', currency: 'EUR' })
  const transfer = { kind: 'transfer', on, accountId: 'bank' } as const
  // No `toAmount` is given, so it is worked out from the rate: 700,000 / 7 = 100,000 dollars'
  // units, stored with the record.
  const bought = await savePfTxn({ ...transfer, toAccountId: 'dollars', amount: 700_000, rate: 7 })
  // Between two foreign currencies both amounts are given, and no rate is needed.
  await savePfTxn({
    ...transfer,
    accountId: 'dollars',
    toAccountId: 'euros',
    amount: 50_000,
    toAmount: 45_000,
  })
  await savePfTxn({ ...transfer, toAccountId: 'cash', amount: 1_000 })

  // The bank has 5,000,000 - 700,000 - 1,000 = 4,299,000, and the dollars 20,000 + 100,000 -
  // 50,000 = 70,000.
  expect(['bank', 'dollars', 'euros', 'cash'].map(balanceOf)).toEqual([4_299_000, 70_000, 45_000, 1_000])
  expect(storedRow('pfTxns', bought)).toMatchObject({ toAmount: 100_000, toCurrency: 'USD', rate: 7 })
})

it('marks the records of an account whose money is somebody else’s, until it no longer is', async () => {
  await savePfAccount(bank)
  const spent = await savePfTxn({ kind: 'expense', on, accountId: 'bank', amount: 5 })
  // This only arrives at the bank from `cash`, and must stay unmarked when the bank's money
  // becomes somebody else's.
  await savePfTxn({ kind: 'transfer', on, accountId: 'cash', toAccountId: 'bank', amount: 5 })
  const heldRecords = () =>
    getData()
      .pfTxns?.filter(({ held }) => held)
      .map(({ id }) => id)

  await savePfAccount({ ...bank, custody: { person: ' خالد ', side: 'held' } })
  expect(storedRow('pfAccounts', 'bank')?.custody).toEqual({ person: 'خالد', side: 'held' })
  // Leaving `custody` out keeps it, and only null ends it. The spaces around the name were trimmed
  // when it was saved.
  await savePfAccount({ ...bank, name: 'مصرف الجمهورية' })
  expect(heldRecords()).toEqual([spent])
  await savePfAccount({ ...bank, custody: null })
  expect(heldRecords()).toEqual([])
})

it('clears what an edit leaves out, except the opening balance and the picture', async () => {
  await savePfAccount({ ...bank, opening: 9, openingOn: on, note: 'قديم', excluded: true, icon: 'sofa' })
  // A picture that is not known leaves the old one in place.
  await savePfAccount({ ...bank, icon: 'no such picture' })
  const edited = storedRow('pfAccounts', 'bank')
  expect(edited).toMatchObject({ opening: 9, icon: 'sofa' })
  // The keys themselves must be gone: one that held undefined would still count as a property.
  for (const field of ['openingOn', 'note', 'excluded']) expect(edited).not.toHaveProperty(field)
})

it('keeps the currency and the account itself once something rests on it', async () => {
  await savePfAccount(bank)
  // Nothing rests on the account yet, so its currency may change and change back.
  await savePfAccount({ ...bank, currency: 'EUR' })
  await savePfAccount(bank)
  const refuses = (sentence: string) => expect(deletePfAccount('bank')).rejects.toThrow(sentence)

  const rent = { name: 'الإيجار', amount: 5, currency: 'LYD', rhythm: 'monthly', startOn: on } as const
  const billId = await savePfBill({ ...rent, accountId: 'bank' })
  await refuses('فاتورة متكررة')
  // Each hindrance is lifted before the next is added, so that every refusal shows its own reason.
  await setPfBillActive(billId, false)
  const goalId = await savePfGoal({ name: 'سيارة', target: 5, currency: 'LYD', accountId: 'bank' })
  await refuses('حصّالة لهدف ادخار')
  await archivePfGoal(goalId, true)
  await savePfTxn({ kind: 'income', on, accountId: 'bank', amount: 5 })
  await refuses('على هذا الحساب عمليات')
  await expect(savePfAccount({ ...bank, currency: 'EUR' })).rejects.toThrow('لا تتغير عملة حساب')
  await deletePfAccount('cash')
  expect(getData().pfAccounts).toMatchObject([{ id: 'bank', currency: 'LYD' }])
})

it('books the difference to what an account really holds, once, also in foreign money', async () => {
  await savePfAccount({ ...bank, currency: 'USD', opening: 10_000 })
  // The difference is in dollars, and no rate has been given or saved yet.
  await expect(reconcilePfAccount('bank', 7_500)).rejects.toThrow('اكتب سعر الصرف.')
  await savePfRate({ currency: 'USD', rate: 7 })
  // The books say 10,000 and the account holds 7,500, so 2,500 is booked as spent.
  const id = await reconcilePfAccount('bank', 7_500)
  expect(storedRow('pfTxns', id ?? '')).toMatchObject({
    kind: 'expense',
    amount: 2_500,
    rate: 7,
    payee: 'فرق غير مسجّل',
    categoryId: seededCategoryId('bankFees'),
  })
  // The balance agrees now, so a second press writes nothing and gives no id.
  expect(await reconcilePfAccount('bank', 7_500)).toBeUndefined()
  expect(balanceOf('bank')).toBe(7_500)

  // The same may go missing once more on the same day.
  await savePfTxn({ kind: 'income', on, accountId: 'bank', amount: 2_500, rate: 7 })
  // The income brings the balance back to 10,000, so the same 2,500 is missing on the same day.
  // Under the first id the new record would replace the old one, and the balance would stay at
  // 10,000.
  expect(await reconcilePfAccount('bank', 7_500)).not.toBe(id)
  expect(balanceOf('bank')).toBe(7_500)
})
