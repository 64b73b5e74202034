/*
 * Checks that books left in the device's IndexedDB reach the signed-in user's business, or stay
 * where they are when they must not move. A typical case writes an old database, signs a user up
 * and lets followUser open his business. It then looks at the store's data, the user's mark and
 * whether a database is still there. The last case calls the reader alone, to see what it makes of
 * rows in the oldest shape.
 */
import { IDBFactory } from 'fake-indexeddb'

import { aCustomer, anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { legacyDb } from '@/platform/legacyDatabase'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { resetBackend, signUp } from '@/platform/local/testing/testBackend'
import { getShopState } from '@/store/state/shopState'
import { getData } from '@/store/state/snapshot'
import { writesAnswered } from '@/store/testing/testBusiness'
import { putDoc } from '@/store/writes/primitives'
import { followUser } from './followUser'
import { readLegacyData } from './legacyData'
import { isMigrated, migrateLocalIfNeeded } from './migration'

/**
 * Object stores can be made only during an upgrade, so the stores and their rows are written
 * there. Success comes once the upgrade is committed. The connection is closed before the promise
 * resolves, as an open one would hold up a later deletion of the database.
 */
function leaveOnDevice(tables: Record<string, readonly object[]>): Promise<void> {
  return new Promise((resolve) => {
    const request = indexedDB.open('sabrel', 3)
    request.onupgradeneeded = () => {
      for (const [name, rows] of Object.entries(tables)) {
        // Keys are generated outside the rows, so rows with an id, with a key or with neither are
        // added alike.
        const table = request.result.createObjectStore(name, { autoIncrement: true })
        for (const row of rows) table.add(row)
      }
    }
    request.onsuccess = () => resolve(request.result.close())
  })
}

const isOnDevice = async () => (await indexedDB.databases()).length > 0

async function signUpAndOpen() {
  const user = await signUp()
  await followUser(user)
  await writesAnswered()
  return user
}

const OLD_BOOKS = {
  catalog: [],
  invoices: [anInvoice({ id: 'old' })],
  customers: [aCustomer({ id: 'known' })],
  settings: [{ key: 'app', merchantName: 'محل النور' }],
}

beforeEach(() => {
  resetBackend()
  globalThis.indexedDB = new IDBFactory()
})

describe('the books of an early version', () => {
  it("are moved into the user's business at sign-in, and then deleted", async () => {
    await leaveOnDevice(OLD_BOOKS)
    const { uid } = await signUpAndOpen()
    expect(getData()).toMatchObject({
      invoices: [{ id: 'old' }],
      customers: [{ id: 'known' }],
      settings: { merchantName: 'محل النور', onboarded: true },
    })
    expect([isMigrated(uid), await isOnDevice()]).toEqual([true, false])
  })

  it.each([
    { device: 'has none', tables: undefined },
    {
      device: 'holds only payments and settings',
      tables: { catalog: [], payments: [aPayment()], settings: OLD_BOOKS.settings },
    },
  ])('are settled without a write where the device $device', async ({ tables }) => {
    if (tables) await leaveOnDevice(tables)
    const { uid } = await signUpAndOpen()
    expect(getData()).toMatchObject({ payments: [], hasStoredSettings: false })
    // The mark is set in both cases. Payments and settings alone do not count as books to move, so
    // those tables are neither copied nor deleted, and the second value stays true.
    expect([isMigrated(uid), await isOnDevice()]).toEqual([true, tables !== undefined])
  })

  it('go neither to a business that has books, nor to the next person on the device', async () => {
    await leaveOnDevice(OLD_BOOKS)
    const first = await signUp()
    // An invoice on the server makes hasInvoicesOnServer true, so the first user claims the old
    // books without moving them. The second has no invoices, but finds another owner noted and
    // gets nothing either.
    await putDoc('invoices', anInvoice({ id: 'new' }))
    await writesAnswered()
    await migrateLocalIfNeeded(first.uid)

    const second = await signUpAndOpen()
    expect(getData().invoices).toEqual([])
    expect([isMigrated(first.uid), isMigrated(second.uid), await isOnDevice()]).toEqual([true, true, true])
  })

  it('wait for a line, and do not keep the business from opening', async () => {
    await leaveOnDevice(OLD_BOOKS)
    const user = await signUp()
    // The server query now rejects, and the migration swallows that before it claims or marks
    // anything.
    await setDatabaseLine({ state: 'unreachable' })
    await followUser(user)
    expect([getShopState().activeShopUid, isMigrated(user.uid)]).toEqual([user.uid, false])
  })

  it('stay where they are when another user signs in while they are read', async () => {
    await leaveOnDevice(OLD_BOOKS)
    const first = await signUp()
    const { readTables } = legacyDb
    // While the tables are read, the first user leaves and another signs up. assertInOwnBusiness
    // then throws before the first write, so nothing is copied, marked or deleted.
    jest.spyOn(legacyDb, 'readTables').mockImplementationOnce(async () => {
      await followUser(null)
      await signUp()
      return readTables()
    })
    await followUser(first)
    expect([getShopState().activeShopUid, isMigrated(first.uid), await isOnDevice()]).toEqual([
      undefined,
      false,
      true,
    ])
  })

  it('get a catalogue and customers where they are of the first version', async () => {
    const invoiceOf = (id: string, customerName: string, customerPhone?: string) => ({
      id,
      customerName,
      customerPhone,
      items: [{ name: 'سكر', qty: 1, unitPrice: 4_000 }],
    })
    // The names on a and b differ only in spaces, so they give one customer, with the phone that b
    // alone has. The name on c is blank, and its invoice gets no customer.
    await leaveOnDevice({
      products: [{ name: 'سكر', lastPrice: 4_000 }],
      invoices: [invoiceOf('a', ' علي'), invoiceOf('b', 'علي ', '0912345678'), invoiceOf('c', ' ')],
      payments: [{ id: 'p', invoiceId: 'a', amount: 1_000 }],
      settings: [{ key: 'app', showStamp: false }],
    })
    const legacy = await readLegacyData()
    expect(legacy).toMatchObject({
      catalog: [{ name: 'سكر', salePrice: 4_000, trackStock: false }],
      customers: [{ name: 'علي', phone: '0912345678' }],
      payments: [{ method: 'cash' }],
      settings: { showStamp: false, showTafqit: true },
    })
    const customerId = legacy?.customers[0]?.id
    expect(legacy?.invoices.map((invoice) => invoice.customerId)).toEqual([customerId, customerId, undefined])
    expect(legacy?.invoices[0]).toMatchObject({ type: 'sale', taxRate: 0, items: [{ costAtSale: 0 }] })
  })
})
