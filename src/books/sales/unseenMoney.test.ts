import { clearReceivedCheque } from '@/books/expenses/clearCheque'
import { purgeTrash } from '@/books/trash/purgeTrash'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { aCheque } from '@/core/money/testing/fixtures'
import { accountBalanceOf } from '@/core/parties/remaining'
import { aCustomer, anInvoice, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { getCapabilities } from '@/store/team/capabilities'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { payCustomerAccount } from './collect'
import { deleteInvoice, restoreInvoice } from './deleteInvoice'
import { hasUnseenMoney, settleUnseenMoney } from './unseenMoney'

const [customer, sale] = [aCustomer(), anInvoice({ total: 10_000 })]

const held = (account: string) => balancesOf(journalOfLedger(getData())).get(account) ?? 0

beforeEach(() => openTestBusiness({ customers: [customer], invoices: [sale] }))

it('keeps as credit what another phone took for a sale that was deleted, and gives back the credit it spent', async () => {
  const spent = { amount: 1_000, batchId: 'spent' }
  await payCustomerAccount(customer.id, 2_000)
  await seed({ entries: [aPartyEntry({ id: 'advance', amount: -1_000 })] })
  await deleteInvoice(sale.id)
  expect(hasUnseenMoney(getData())).toBe(false)

  await seed({
    payments: [
      aPayment({ id: 'late', invoiceId: sale.id, amount: 4_000 }),
      aPayment({ id: 'from-credit', invoiceId: sale.id, fromBalance: true, ...spent }),
    ],
    entries: [aPartyEntry({ id: 'taken-off', ...spent })],
  })
  await settleUnseenMoney()
  expect(getData()).toMatchObject({ payments: [], entries: [{ id: 'advance' }, { id: 'late' }] })
  expect(held('cash')).toBe(5_000)
  expect(accountBalanceOf(getData(), customer.id)).toBe(-5_000)
  expect(hasUnseenMoney(getData())).toBe(false)
})

it('puts into the trash what another phone took for a deleted sale without a customer', async () => {
  await seed({ invoices: [anInvoice({ id: 'walk-in', number: '7', customerId: undefined })] })
  await deleteInvoice('walk-in')
  await seed({ payments: [aPayment({ id: 'late', invoiceId: 'walk-in', amount: 4_000 })] })
  await settleUnseenMoney()
  const [item] = (await storedTrash()).filter(({ kind }) => kind === 'payment')
  expect(item).toMatchObject({ docId: 'late', amount: 4_000, groupLabel: 'دفعة وصلت بعد حذف فاتورتها #7' })
  expect(hasUnseenMoney(getData())).toBe(false)
})

it('finds the customer of a deleted sale once the trash is empty', async () => {
  await deleteInvoice(sale.id)
  await purgeTrash(await storedTrash(), getCapabilities())
  await seed({ payments: [aPayment({ id: 'late', invoiceId: sale.id, amount: 4_000 })] })
  await settleUnseenMoney()
  expect(accountBalanceOf(getData(), customer.id)).toBe(-4_000)
  expect(hasUnseenMoney(getData())).toBe(false)
})

it('keeps the money of a cheque that another phone cleared too, and pays the restored sale with it once', async () => {
  const cheque = aCheque({ id: 'cheque', date: '2024-05-09' })
  await seed({ cheques: [cheque] })
  const tender = { partyId: customer.id, amount: 10_000, method: 'bank' }
  const { payments } = await clearReceivedCheque(cheque, tender)
  const deleted = await deleteInvoice(sale.id)
  // As it was deleted, it has only come back.
  await seed({ payments })
  await settleUnseenMoney()
  expect(getData()).toMatchObject({ payments: [], entries: [] })

  const others = payments.map((each) => ({ ...each, createdAt: '2024-05-09T10:00:00.000Z' }))
  await seed({ payments: others, cheques: [{ ...cheque, status: 'cleared', paymentId: others[0]?.id }] })
  await settleUnseenMoney()
  expect(accountBalanceOf(getData(), customer.id)).toBe(-10_000)
  expect(held('bank')).toBe(10_000)
  expect(hasUnseenMoney(getData())).toBe(false)

  if (deleted) await restoreInvoice(deleted)
  expect(held('bank')).toBe(10_000)
  expect(accountBalanceOf(getData(), customer.id)).toBe(0)
})

it('counts a cheque once that two phones cleared, one of which knew of no debt', async () => {
  const cheque = aCheque({ id: 'cheque', date: '2024-05-09' })
  await seed({ cheques: [cheque] })
  const tender = { partyId: customer.id, amount: 10_000, method: 'bank' }
  const { payments, groupId } = await clearReceivedCheque(cheque, tender)
  const other = { method: 'bank', groupId, createdAt: '2024-05-09T10:00:00.000Z' }
  await seed({ entries: [aPartyEntry({ id: 'other', partyId: customer.id, amount: -10_000, ...other })] })
  expect(held('bank')).toBe(20_000)

  await settleUnseenMoney()
  expect(getData()).toMatchObject({ payments, entries: [], cheques: [{ status: 'cleared' }] })
  expect(hasUnseenMoney(getData())).toBe(false)
})
