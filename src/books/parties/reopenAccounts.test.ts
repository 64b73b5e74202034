import { deleteExpense } from '@/books/expenses/deleteExpense'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { anExpense } from '@/core/money/testing/fixtures'
import { aCustomer, anInvoice, aPartyEntry, aSupplier } from '@/core/sales/testing/fixtures'
import { aPurchase } from '@/core/stock/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { deleteCustomer } from './customers'
import { deleteEntry } from './deleteEntry'
import { reopenAccounts } from './reopenAccounts'
import { deleteSupplier } from './suppliers'

const customer = aCustomer({ phone: '0912345678' })
const supplierId = 'supplier-1'

beforeEach(() =>
  openTestBusiness({ customers: [customer], suppliers: [aSupplier({ name: 'شركة إزمير', phone: '091' })] }),
)

it('opens the accounts on which a phone has written that had not heard of their deletion', async () => {
  await seed({ entries: [aPartyEntry()] })
  await deleteCustomer(customer.id)
  await deleteSupplier(supplierId)
  await reopenAccounts()
  expect(getData()).toMatchObject({ customers: [], suppliers: [], entries: [] })

  await seed({ invoices: [anInvoice()], purchases: [aPurchase({ supplierId, supplierName: 'إزمير' })] })
  await reopenAccounts()
  expect(getData()).toMatchObject({ customers: [customer], suppliers: [{ id: supplierId, name: 'إزمير' }] })

  // His own money still waits in the trash.
  expect((await restoreTrash(await storedTrash())).refused).toEqual([])
  expect(getData()).toMatchObject({ customers: [customer], entries: [aPartyEntry()] })
})

it.each([
  [{ entries: [aPartyEntry({ id: 'money', party: 'supplier', partyId: supplierId })] }, deleteEntry],
  [{ expenses: [anExpense({ id: 'money', supplierId })] }, deleteExpense],
])('opens that of a supplier for what comes back from the trash (%#)', async (books, remove) => {
  await seed(books)
  await remove('money')
  await deleteSupplier(supplierId)
  await restoreTrash(await storedTrash())
  expect(getData()).toMatchObject({ ...books, suppliers: [{ id: supplierId, name: 'شركة إزمير' }] })
})
