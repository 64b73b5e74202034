/*
 * Saves one monthly rent of 800,000 before each test, then pays, skips or edits it and reads back
 * the payments and the bill. The tests hold to one rule from several sides: a due day is settled
 * once, whether the payment comes from payPfBill, from the transaction form or from before a
 * change of schedule.
 */
import { billView } from '@/core/personal/bills'
import { isoDay } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'
import { savePfAccount } from './accounts'
import { type PfBillInput, payPfBill, savePfBill, skipPfBillDue } from './bills'
import { openPersonalSpace } from './testing/openSpace'
import { deletePfTxn, savePfTxn } from './txns'

const rent: PfBillInput = {
  id: 'rent',
  name: 'الإيجار',
  amount: 800_000,
  currency: 'LYD',
  accountId: 'cash',
  categoryId: 'home',
  rhythm: 'monthly',
  startOn: '2024-05-01',
}
const due = '2024-05-01'

beforeEach(async () => {
  await openPersonalSpace()
  await savePfAccount({ id: 'cash', name: 'نقدًا', kind: 'cash', currency: 'LYD' })
  await savePfBill(rent)
})

it('pays a due day once, whichever way it is written', async () => {
  // Neither call waits for the other. Both must answer with the id made of the bill and the due
  // day, and leave one row.
  const payments = await Promise.all([payPfBill('rent', due), payPfBill('rent', due)])
  expect(payments).toEqual(['rent-2024-05-01', 'rent-2024-05-01'])
  expect(getData().pfTxns).toMatchObject([
    { kind: 'expense', on: isoDay(), amount: 800_000, payee: 'الإيجار', categoryId: 'home', billDue: due },
  ])

  const again = {
    kind: 'expense',
    on: due,
    accountId: 'cash',
    amount: 5,
    billId: 'rent',
    billDue: due,
  } as const
  await expect(savePfTxn({ ...again, id: 'made by the form' })).rejects.toThrow(
    'دُفعت هذه الفاتورة عن 01/05/2024',
  )
  // Under the payment's own id this is an edit and not a second payment, so it goes through.
  await savePfTxn({ ...again, id: payments[0] })
  expect(getData().pfTxns).toMatchObject([{ amount: 5 }])

  await deletePfTxn(payments[0])
  // With the payment deleted the due day is free again, and the form's id gives way to the one
  // made of bill and day.
  await savePfTxn({ ...again, id: 'made by the form' })
  expect(getData().pfTxns).toMatchObject([{ id: payments[0] }])
  await expect(payPfBill('gone', due)).rejects.toThrow('لم أجد الفاتورة.')
})

it('keeps the latest skipped days, through an edit of the bill', async () => {
  const months = Array.from(
    { length: 25 },
    (_, at) => `${2024 + Math.floor(at / 12)}-${String((at % 12) + 1).padStart(2, '0')}-01`,
  )
  // Skipped from the latest to the earliest, so that the day dropped is the oldest by date,
  // January 2024, and not the one entered first.
  for (const day of [...months].reverse()) await skipPfBillDue('rent', day)
  await savePfBill({ ...rent, remindDays: 45 })
  expect(storedRow('pfBills', 'rent')).toMatchObject({ skipped: months.slice(1), remindDays: 30 })
})

it.each([
  { change: { startOn: '2024-05-15' }, next: '2024-08-15' },
  { change: { startOn: '2024-04-28' }, next: '2024-08-28' },
  { change: { startOn: '2024-05-31' }, next: '2024-08-31' },
  { change: { rhythm: 'weekly' }, next: '2024-07-03' },
  { change: { rhythm: 'quarterly' }, next: '2024-08-01' },
] as const)('owes nothing again that was paid before $change', async ({ change, next }) => {
  for (const day of [due, '2024-06-01', '2024-07-01']) await payPfBill('rent', day)
  const moved = { ...rent, ...change }
  // Saved twice, since the second save sees no change of schedule and must still keep the days
  // settled by the first.
  await savePfBill(moved)
  await savePfBill(moved)
  const bill = storedRow('pfBills', 'rent')
  if (!bill) throw new Error('No bill')
  expect(billView(bill, getData().pfTxns, '2024-07-02').next).toBe(next)
})

it('never writes a payment over what an edit has made of an earlier one', async () => {
  const id = await payPfBill('rent', due)
  // The edit leaves out the bill, so the row no longer pays the due day but still holds its id.
  // The next payment needs another id, and two calls at once must agree on it.
  await savePfTxn({ id, kind: 'expense', on: due, accountId: 'cash', amount: 5, payee: 'نجار' })
  const again = await Promise.all([payPfBill('rent', due), payPfBill('rent', due)])
  expect(new Set(again).size).toBe(1)
  expect(getData().pfTxns).toMatchObject([{ amount: 5 }, { amount: 800_000, billDue: due }])
})

it('does not take the dinars of a bill for dollars', async () => {
  await savePfAccount({ id: 'dollars', name: 'دولار', kind: 'cash', currency: 'USD' })
  // A rate alone is not enough: without an amount the payment is refused, even though the bill has
  // one.
  await expect(payPfBill('rent', due, { accountId: 'dollars', rate: 7 })).rejects.toThrow('اكتب المبلغ.')
})
