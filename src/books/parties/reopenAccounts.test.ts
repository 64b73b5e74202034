/*
 * Deletes parties through the real operations, lets late records arrive or restores the trash, and
 * then reads the snapshot to see whose account is open again and what stands on it. Each test
 * begins with one customer and one supplier. Rows put in with `seed` play the part of what another
 * phone has written, which is why they can name a party who is already deleted. The last group
 * compares ledger balances and stock value before and after, so that a supplier who returns
 * without his payments or bills is noticed.
 */
import { deleteExpense } from '@/books/expenses/deleteExpense'
import { saveExpense } from '@/books/expenses/saveExpense'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { savePurchase } from '@/books/purchases/savePurchase'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { anExpenseSchedule } from '@/core/expenses/testing/fixtures'
import { anExpense } from '@/core/money/testing/fixtures'
import { stockValue } from '@/core/reports/stockFigures'
import { aCustomer, anInvoice, aPartyEntry, aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase } from '@/core/stock/testing/fixtures'
import type { TrashItem } from '@/core/trash/trashItem'
import * as freshness from '@/store/live/freshness'
import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { deleteCustomer } from './customers'
import { deleteEntry } from './deleteEntry'
import { reopenAccounts } from './reopenAccounts'
import { deleteSupplier } from './suppliers'

const customer = aCustomer({ phone: '0912345678' })
/**
 * Phone, terms and currency are filled in so that a supplier who came back by id and name alone
 * would fail the comparison with the whole record.
 */
const supplier = aSupplier({ name: 'شركة إزمير', phone: '091', paymentTermsDays: 30, currency: 'TRY' })
const { id: supplierId } = supplier

beforeEach(() => openTestBusiness({ customers: [customer], suppliers: [supplier] }))

it('opens the accounts on which a phone has written that had not heard of their deletion', async () => {
  await seed({ entries: [aPartyEntry()] })
  await deleteCustomer(customer.id)
  await deleteSupplier(supplierId)
  // Nothing is written on either account yet, so this call has to leave both closed.
  await reopenAccounts()
  expect(getData()).toMatchObject({ customers: [], suppliers: [], entries: [] })

  // The bill calls him by a shorter name than his record does. That name is only the fallback, and
  // the record kept in the trail has to win over it.
  await seed({ invoices: [anInvoice()], purchases: [aPurchase({ supplierId, supplierName: 'إزمير' })] })
  await reopenAccounts()
  expect(getData()).toMatchObject({ customers: [customer], suppliers: [supplier] })

  // His own money still waits in the trash.
  expect((await restoreTrash(await storedTrash())).refused).toEqual([])
  // His trash item is restored while his account is already open: he must not be there twice, and
  // his entry returns.
  expect(getData()).toMatchObject({ customers: [customer], entries: [aPartyEntry()] })
})

// Each row's books are both what is seeded and what is expected after the restore.
it.each([
  [{ entries: [aPartyEntry({ id: 'money', party: 'supplier', partyId: supplierId })] }, deleteEntry],
  [{ expenses: [anExpense({ id: 'money', supplierId })] }, deleteExpense],
])('opens that of a supplier for what comes back from the trash (%#)', async (books, remove) => {
  await seed(books)
  // Removed before the supplier, so it lies in the trash still naming him, and the trail of his
  // deletion knows nothing of it.
  await remove('money')
  await deleteSupplier(supplierId)
  await restoreTrash(await storedTrash())
  expect(getData()).toMatchObject({ ...books, suppliers: [{ id: supplierId, name: 'شركة إزمير' }] })
})

describe('with restored money', () => {
  const opened = () => [getData().customers, getData().suppliers]
  const restoreMoney = async () => restoreTrash((await storedTrash()).filter(({ docId }) => docId === 'paid'))

  beforeEach(async () => {
    await seed({
      suppliers: [aSupplier({ id: 'another' })],
      expenses: [anExpense({ id: 'paid', supplierId })],
    })
    // This goes first: deleting the supplier would untie the expense, and the trash would then
    // hold one that names nobody.
    await deleteExpense('paid')
    for (const id of [supplierId, 'another']) await deleteSupplier(id)
    await deleteCustomer(customer.id)
    // Now the customer and the other supplier have something written on them too, and a call
    // without `of` would open both.
    await seed({ invoices: [anInvoice()], purchases: [aPurchase({ supplierId: 'another' })] })
  })

  it('opens the account of its supplier, and not those of others that this member may not write', async () => {
    await continueAs('accountant')
    await restoreMoney()
    expect(opened()).toMatchObject([[], [{ id: supplierId }]])
  })

  it('opens none while another phone may have done so', async () => {
    // Outside the demo, `knowsAccounts` is then false, and `reopenAccounts` returns before it
    // looks at the trail.
    const line = jest.spyOn(freshness, 'isServerFresh').mockReturnValue(false)
    await restoreMoney()
    expect(opened()).toEqual([[], []])
    line.mockRestore()
  })
})

describe('a supplier who was paid on account, and comes back with his restored bill', () => {
  const onAccount = anExpense({ id: 'on account', amount: 4_000, supplierId, stockPurchase: true })
  // Names him only in `paidToSupplierId`, which `untieSpending` clears in a branch of its own.
  const besideIt = anExpense({ id: 'beside it', amount: 500, paidToSupplierId: supplierId })
  const books = () => ({
    balances: balancesOf(journalOfLedger(getData())),
    shelf: stockValue(getData().catalog),
  })
  const paidTo = () =>
    getData().expenses?.map((expense) => expense.supplierId ?? expense.paidToSupplierId ?? 'nobody')

  beforeEach(async () => {
    await seed({
      catalog: [aProduct({ stock: 0 })],
      expenses: [onAccount, besideIt],
      expenseSchedules: [anExpenseSchedule({ paidToSupplierId: supplierId })],
    })
    // The product starts with a stock of 0, so the goods on the shelf come from this purchase.
    await savePurchase(aPurchase({ serial: undefined, supplierId, supplierName: 'شركة إزمير' }))
  })

  // The purchase has to go first, as a supplier whom a purchase names is refused deletion. The
  // check at the end shows that both expenses were really untied, without which finding them tied
  // later would prove nothing.
  async function deleteAll() {
    await deletePurchase('purchase')
    await deleteSupplier(supplierId)
    expect(paidTo()).toEqual(['nobody', 'nobody'])
  }

  it('is who he was, and has been paid what he was', async () => {
    const before = books()
    await deleteAll()
    await restoreTrash(await storedTrash())
    expect(getData()).toMatchObject({
      suppliers: [supplier],
      expenseSchedules: [{ paidToSupplierId: supplierId }],
    })
    expect(paidTo()).toEqual([supplierId, supplierId])
    expect(books()).toEqual(before)
    expect(getData().trail).toEqual([])
  })

  // Marked as goods like the payment of 4,000. A bill and a payment that differ in this would make
  // `deletionProblem` refuse the deletion.
  const bill = aPartyEntry({
    party: 'supplier',
    partyId: supplierId,
    kind: 'bill',
    amount: 4_000,
    stockPurchase: true,
  })

  // The bill comes from the supplier's trail entry. Both expenses can be tied again and its period
  // is open, so `isWhole` holds.
  it('has the bill again that this had paid', async () => {
    await seed({ entries: [bill] })
    const before = books()
    await deleteAll()
    await restoreTrash(await storedTrash())
    expect(getData().entries).toMatchObject([bill])
    expect(books()).toEqual(before)
  })

  it('leaves that bill settled whose payment was made another expense since', async () => {
    await seed({ entries: [bill] })
    await deleteAll()
    // The edit turns the payment into an expense of its own. Of two untied expenses only one can
    // be tied again, so `isWhole` is false and the old bill stays away.
    await saveExpense({ ...onAccount, supplierId: undefined, note: 'رفوف' })
    const before = books()
    await seed({ entries: [{ ...bill, id: 'late', amount: 1_000 }] })
    await reopenAccounts()
    expect(getData()).toMatchObject({ suppliers: [{ id: supplierId }], entries: [{ id: 'late' }] })
    // Only the late bill of 1,000 is owed. With the old one of 4,000 back beside it this would be
    // -5,000.
    expect(books().balances.get('payable')).toBe(-1_000)
    expect(books().balances.get('cash')).toBe(before.balances.get('cash'))
  })

  const isExpense = ({ kind }: TrashItem) => kind === 'expense'
  // `first` picks what is restored in the first round, and `between` is what must hold before the
  // second: whom the expenses name, and how many suppliers there are. Restoring all at once has no
  // such middle, so its check is skipped.
  it.each([
    { order: 'at once', first: () => true, between: [] },
    { order: 'after him', first: (item: TrashItem) => !isExpense(item), between: [[supplierId], 1] },
    { order: 'before him', first: isExpense, between: [['nobody', 'nobody'], 0] },
  ])('has been paid too what was deleted after him, and comes back $order', async ({ first, between }) => {
    const before = books()
    await deleteAll()
    await deleteExpense(onAccount.id)
    const trash = await storedTrash()
    await restoreTrash(trash.filter(first))
    if (between.length > 0) expect([paidTo(), getData().suppliers?.length]).toEqual(between)
    await restoreTrash(await storedTrash())
    expect(paidTo()).toEqual([supplierId, supplierId])
    expect(books()).toEqual(before)
  })

  it.each([
    {
      what: 'was edited since',
      // The trail holds no entries here, so each expense is judged by itself: the untouched one of
      // 500 names him again, the edited one does not.
      change: () => saveExpense({ ...onAccount, supplierId: undefined, amount: 3_000 }),
      paid: [supplierId, 'nobody'],
    },
    {
      what: 'is in a period that was closed since',
      // Both expenses share the fixture's date, so the closed period covers both and neither is
      // tied again.
      change: () => seed({ settings: { booksClosedThrough: onAccount.date } }),
      paid: ['nobody', 'nobody'],
    },
  ])('does not take back what $what', async ({ change, paid }) => {
    await deleteAll()
    await change()
    // Stands for the phone that had not heard of the deletion. It has a date of its own because
    // the second case closes the books through that of the payments.
    await savePurchase(aPurchase({ id: 'late', date: '2024-06-01', supplierId }))
    await reopenAccounts()
    expect(getData().suppliers).toMatchObject([{ id: supplierId }])
    expect(paidTo()).toEqual(paid)
  })
})
