/*
 * Runs the deposit moves of one lease against a test business, and checks what they leave in its
 * transfers, payments, invoices and payment methods. By default the business has two unpaid rent
 * bills, and after each test the books as a whole have to agree. Outcomes are read from the rows
 * themselves and from figures worked out of the lease together with those rows. Some tests delete,
 * void or restore the money records through the ordinary functions for them, so the figures have
 * to follow changes made outside the deposit code.
 */
import { deleteTransfer } from '@/books/money/transfers'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { voidSale } from '@/books/sales/voidSale'
import { trashItems } from '@/books/testing/play'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { expectBooksToAgree } from '@/core/accounting/testing/laws'
import { depositFigures } from '@/core/rentals/leaseDeposits'
import { aCustomer, anInvoice, aPartyEntry } from '@/core/sales/testing/fixtures'
import { aLease, aProperty, aRentalUnit } from '@/core/trade/testing/fixtures'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import {
  applyDepositToRent,
  ensureDepositRail,
  keepDepositForDamage,
  receiveDeposit,
  removeDepositMove,
  returnDeposit,
} from './deposits'

const rentBill = (id: string, date: string, total: number) =>
  anInvoice({ id, date, total, recurringId: 'lease-1' })

const figures = () => depositFigures(storedRow('leases', 'lease-1') ?? {}, getData())
const moves = () => Object.values(storedRow('leases', 'lease-1')?.deposits ?? {})

// February stands before January, so that the test of late rent can't pass by the order of the
// rows alone.
beforeEach(() =>
  openTestBusiness({
    leases: [aLease()],
    units: [aRentalUnit()],
    properties: [aProperty()],
    customers: [aCustomer({ id: 'customer-1' })],
    invoices: [rentBill('february', '2024-02-10', 250_000), rentBill('january', '2024-01-10', 200_000)],
  }),
)

afterEach(() => expectBooksToAgree(getData(), getData().settings))

it('is received once however often the form asks, and returned as far as it is held', async () => {
  // Both calls carry the same moveId, like a form that was pressed twice. The second finds the
  // move on the lease and writes nothing.
  const cheque = { moveId: 'from-the-form', amount: 300_000, method: 'cheque', bankAccountId: 'main' }
  await Promise.all([receiveDeposit('lease-1', cheque), receiveDeposit('lease-1', cheque)])
  expect(getData().transfers).toMatchObject([
    { from: 'money:lease-deposit', to: 'bank:main', note: 'استلام التأمين: سالم، شقة 1، عمارة النصر' },
  ])
  await expect(returnDeposit('lease-1', { amount: 300_001 })).rejects.toThrow('أكبر من التأمين المحفوظ.')
  await expect(returnDeposit('lease-1', { amount: 1, method: 'card' })).rejects.toThrow('ببطاقة')
  await expect(receiveDeposit('lease-1', { amount: 1, method: 'lease-deposit' })).rejects.toThrow(
    'اختر طريقة',
  )
  await returnDeposit('lease-1', { amount: 100_000, note: ' نقدًا ' })
  expect(figures()).toMatchObject({ received: 300_000, returned: 100_000, held: 200_000, incomplete: [] })
})

it('pays late rent, the oldest first, as far as it reaches', async () => {
  // The two bills owe 450,000 here, so it is the empty deposit that refuses, not a lack of rent.
  await expect(applyDepositToRent('lease-1')).rejects.toThrow('لا يوجد تأمين محفوظ على هذا العقد.')
  await receiveDeposit('lease-1', { amount: 300_000 })
  await expect(applyDepositToRent('lease-1', { amount: 1_000_000 })).rejects.toThrow('أكبر من التأمين')
  expect(await applyDepositToRent('lease-1', { amount: 100_000 })).toMatchObject({ paid: 100_000 })
  // Without an amount, all that is still held is spent: 100,000 completes January, and the other
  // 100,000 goes to February, which still owes 150,000.
  expect(await applyDepositToRent('lease-1')).toMatchObject({ paid: 200_000 })
  expect(figures()).toMatchObject({ toRent: 300_000, held: 0 })
  const paid = getData().payments?.map(({ invoiceId, amount }) => `${invoiceId} ${amount / 1_000}`)
  expect(paid?.sort()).toEqual(['february 100', 'january 100', 'january 100'])
})

it("charges damages to the deposit, and leaves the tenant's own credit alone", async () => {
  // Takes the place of the business opened before each test: no rent bills, and a tenant with
  // 50,000 of credit.
  await openTestBusiness({
    leases: [aLease()],
    customers: [aCustomer({ id: 'customer-1' })],
    entries: [aPartyEntry({ partyId: 'customer-1', amount: -50_000 })],
  })
  await receiveDeposit('lease-1', { amount: 300_000 })
  await expect(keepDepositForDamage('lease-1', { amount: 1, note: ' ' })).rejects.toThrow('اكتب سبب الخصم')
  const { invoiceId } = await keepDepositForDamage('lease-1', { amount: 80_000, note: 'إصلاح باب' })
  expect(storedRow('invoices', invoiceId)?.items).toMatchObject([{ name: 'خصم من التأمين: إصلاح باب' }])
  // One payment covers the whole 80,000. Had the credit been used, 50,000 of it would have come
  // from there.
  expect(getData().payments).toMatchObject([{ invoiceId, amount: 80_000, method: 'lease-deposit' }])
  expect(figures()).toMatchObject({ kept: 80_000, held: 220_000 })
})

it('counts for nothing once its transfer is deleted, and only then may the move go', async () => {
  const moveId = await receiveDeposit('lease-1', { amount: 300_000 })
  // The transfer still stands, so this neither throws nor removes anything.
  await removeDepositMove('lease-1', moveId)
  expect(moves()).toHaveLength(1)
  await deleteTransfer(getData().transfers?.[0]?.id ?? '')
  expect(figures()).toMatchObject({ held: 0, incomplete: [{ id: moveId }] })
  await removeDepositMove('lease-1', moveId)
  expect(moves()).toEqual([])
})

it('holds again what it paid on a sale that was voided', async () => {
  await receiveDeposit('lease-1', { amount: 300_000 })
  const { invoiceId } = await keepDepositForDamage('lease-1', { amount: 80_000, note: 'إصلاح باب' })
  await voidSale(invoiceId, 'دفع المستأجر الإصلاح بنفسه')
  expect(figures()).toMatchObject({ kept: 0, held: 300_000 })
})

it('pays no bill that comes back from the trash after the deposit was returned', async () => {
  await receiveDeposit('lease-1', { amount: 300_000 })
  await applyDepositToRent('lease-1', { amount: 200_000 })
  // January was paid in full with 200,000. Once the bill is gone, that counts as held again, and
  // all 300,000 can be returned.
  await deleteInvoice('january')
  await returnDeposit('lease-1', { amount: 300_000 })
  await restoreTrash(await trashItems())
  expect(figures()).toMatchObject({ held: 0 })
  // The bill comes back unpaid. With its old payment, 500,000 would have gone out of a deposit of
  // 300,000.
  expect([storedRow('invoices', 'january')?.total, getData().payments]).toEqual([200_000, []])
})

it('adds its hidden method once, to the standard ones', async () => {
  await ensureDepositRail()
  await ensureDepositRail()
  const methods = getData().settings?.paymentMethods.map(({ id, hidden }) => [id, hidden])
  // A second copy would push the cheque out of the last two.
  expect(methods?.slice(-2)).toEqual([
    ['cheque', undefined],
    ['lease-deposit', true],
  ])
})
