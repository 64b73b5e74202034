/** A write that the server refused is sent again from the journal, after its work was done anew or built upon. */
import { saveProduct } from '@/books/catalogue/saveProduct'
import { clearIssuedCheque, clearReceivedCheque } from '@/books/expenses/clearCheque'
import { closeBooks } from '@/books/frame/periodLock'
import { saveSettings } from '@/books/frame/settings'
import { savePurchase } from '@/books/purchases/savePurchase'
import { addPayment, payCustomerAccount } from '@/books/sales/collect'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { deletePayment } from '@/books/sales/deletePayment'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { saveBatch } from '@/books/stock/batches'
import { saveProduction } from '@/books/stock/production'
import { expectStockToHold } from '@/books/stock/testing/laws'
import { writeOffStock } from '@/books/stock/writeOffs'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { aCheque } from '@/core/money/testing/fixtures'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { firstPaymentId } from '@/core/sales/payment'
import { aCustomer, anInvoice, anInvoiceLine, aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem, aRecipe } from '@/core/stock/testing/fixtures'
import * as database from '@/platform/database/database'
import { kv } from '@/platform/device/kv'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import type { Line } from '@/platform/local/database/client/line'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { getFirebaseAuth } from '@/platform/signIn/auth'
import { whenCell } from '@/store/base/cell'
import { followUser } from '@/store/session/followUser'
import { getData, storedRow } from '@/store/state/snapshot'
import { closeApp } from '@/store/testing/closedApp'
import {
  continueAs,
  continueAsUser,
  openTestBusiness,
  seed,
  takeRefusedWrites,
  writesAnswered,
} from '@/store/testing/testBusiness'
import { syncNow } from '@/store/views/syncView'
import {
  canRetry,
  dismissRefused,
  pendingWrites,
  retryRefused,
  subscribeSync,
  syncJournal,
} from '@/store/writes/journal'
import { putDoc } from '@/store/writes/primitives'
import { trashItems } from './play'

/**
 * Enough products for a sale that needs more than one batch. They are part of the opening books of
 * every test here, beside the sugar.
 */
const manyProducts = Array.from({ length: 300 }, (_, at) => aProduct({ id: `p${at}`, stock: 10 }))
/**
 * The stock of 10 is where the figures of the tests below start: a sale of 4 leaves 6, a bill of 5
 * makes 15.
 */
const sugar = aProduct({ id: 'sugar', stock: 10 })
const cheque = aCheque({ id: 'cheque' })
const tender = { amount: 10_000, method: 'cash' }

// Every test starts with one sale, 'owed', of which 20,000 is still to be paid. It counts in the
// numbers of invoices expected below.
beforeEach(() =>
  openTestBusiness({
    catalog: [sugar, ...manyProducts],
    customers: [aCustomer()],
    suppliers: [aSupplier()],
    invoices: [anInvoice({ id: 'owed', total: 20_000 })],
    cheques: [cheque],
  }),
)

// Takes the spy on `writeBatch` away even if its test fails before doing so itself.
afterEach(() => jest.restoreAllMocks())

/**
 * Does the work while the server refuses, and takes the refusals before the line is good again.
 * Given `writesAnswered` as its work, it lets writes that were already waiting run into the
 * refusal.
 */
async function refused(work: () => Promise<unknown>): Promise<void> {
  await setDatabaseLine({ state: 'refusing' })
  await work()
  await takeRefusedWrites()
  await setDatabaseLine({ state: 'reachable' })
}

/** The app is closed before the answers come, so its next run finds what the device kept of this one. */
async function refusedAfterClosing(
  work: () => Promise<unknown>,
  meanwhile = async () => undefined as unknown,
  line: Line = { state: 'refusing' },
): Promise<void> {
  // Without a line the work is done on the phone and its writes stay waiting, so the app can be
  // closed before any answer.
  await setDatabaseLine({ state: 'unreachable' })
  await work()
  const startAgain = closeApp()
  // Now the writes of the closed app get their answer: a refusal, or a yes if the caller passed a
  // reachable line.
  await setDatabaseLine(line)
  await takeRefusedWrites()
  // What this process has heard of the refusals is dropped, so the ones listed later were found by
  // the next run.
  for (const { id } of syncJournal().refused) dismissRefused(id)
  await followUser(null)
  startAgain()
  await setDatabaseLine({ state: 'reachable' })
  // Runs before the user is followed again, so what it changes on the server has happened by the
  // time the app opens.
  await meanwhile()
  await followUser(getFirebaseAuth().currentUser)
  // The new run has to get through what was still pending before a test looks at the journal.
  await whenCell({ get: pendingWrites, subscribe: subscribeSync }, (pending) => pending === 0)
  await takeRefusedWrites()
}

/** All of it is kept, but the app doesn't hear of that. */
const keptAfterClosing = (work: () => Promise<unknown>, meanwhile?: () => Promise<unknown>) =>
  refusedAfterClosing(work, meanwhile, { state: 'reachable' })

const copies = () => kv.keys().filter((key) => key.includes('copy'))

async function retryAll(): Promise<void> {
  // The journal lists the newest first, and later work builds on earlier work, so it is sent from
  // the back. The copy keeps `reverse` from turning the journal's own list around, and keeps the
  // loop steady while entries leave the journal.
  for (const { id } of [...syncJournal().refused].reverse()) await retryRefused(id)
  await writesAnswered()
}

const stock = () => getData().catalog?.find(({ id }) => id === 'sugar')?.stock

it('sends a refused bill whole though the app was closed in between', async () => {
  const bill = aPurchase({ id: 'bill', items: [aPurchaseItem({ productId: 'sugar', qty: 5 })] })
  await refused(() => savePurchase(bill))
  // The refusal has taken the bill and its 5 bags back from the screen.
  expect([getData().purchases, stock()]).toEqual([[], 10])
  const { id = '' } = syncJournal().refused.find(({ note }) => note.kind === 'purchases') ?? {}

  await followUser(null)
  // Not awaited yet, on purpose: the next line tries a retry while the books are still opening. It
  // is offered, but answered with a sentence that something is not complete.
  const opening = followUser(getFirebaseAuth().currentUser)
  expect([canRetry(id), await retryRefused(id)]).toEqual([true, expect.stringMatching('لم تكتمل')])
  await opening
  await continueAsUser()
  await retryAll()
  // The bill comes back with its lines and its stock, 10 + 5, though the app has kept nothing of
  // it on the screen.
  expect([getData().purchases, stock()]).toMatchObject([[{ id: 'bill', items: bill.items }], 15])
  expect(syncJournal().refused).toEqual([])
  await expectStockToHold()
})

it('sends all that was refused after the app was closed: new records, what was built on them, and changes', async () => {
  const [customer = aCustomer()] = getData().customers ?? []
  await refusedAfterClosing(async () => {
    const id = await saveInvoice(anInvoiceInput({ items: [anInvoiceLine({ productId: 'sugar', qty: 4 })] }))
    await addPayment(id, 1_000)
    // Two changes to the same customer, one after the other. Sent in the wrong order, the first
    // would win.
    await putDoc('customers', { ...customer, phone: '0911111111' })
    await putDoc('customers', { ...customer, phone: '0922222222' })
    await deleteInvoice('owed')
  })
  // Before anything is sent again the books are as they were: the old sale is there, and the
  // customer is unchanged.
  expect(getData()).toMatchObject({ invoices: [{ id: 'owed' }], payments: [], customers: [customer] })
  const kinds = syncJournal().refused.map(({ note }) => note.kind)
  // The newest comes first: the deletion, the two customer changes, the payment, and last the
  // sale. No key with 'copy' in it is left on the device.
  expect([kinds, copies()]).toEqual([['invoices', 'customers', 'customers', 'payments', 'invoices'], []])

  // The list goes in as the journal has it, newest first. Undefined means that there was nothing
  // to report.
  expect(await syncNow(syncJournal().refused)).toBeUndefined()
  await writesAnswered()
  expect(getData()).toMatchObject({
    invoices: [{ total: 40_000 }],
    payments: [{ amount: 1_000 }],
    customers: [{ phone: '0922222222' }],
  })
  // The 4 bags are taken once: 10 - 4.
  expect([stock(), syncJournal().refused]).toEqual([6, []])
  await expectStockToHold()
})

it('sends again what was refused of a sale and the deletion of its payment', async () => {
  await refusedAfterClosing(async () => {
    const id = await saveInvoice(anInvoiceInput({ initialPaid: 1_000 }))
    // The id of the first payment is derived from the id of the sale, so the test can name it
    // without looking it up.
    await deletePayment(firstPaymentId(id))
  })
  expect(await syncNow(syncJournal().refused)).toBeUndefined()
  await writesAnswered()
  // The two are 'owed' and the new sale, which stays though its payment is gone.
  expect([getData().invoices?.length, getData().payments, syncJournal().refused]).toEqual([2, [], []])
})

it('keeps the rest of a collection of which one payment was deleted', async () => {
  await refusedAfterClosing(async () => {
    // Of the 25,000, 20,000 pays the owed sale and 5,000 is left as credit. Deleting the payment
    // must leave that credit alone, which is why an entry of -5,000 is expected at the end.
    const { payments } = await payCustomerAccount('customer-1', 25_000)
    await deletePayment(payments[0]?.id ?? '')
  })
  expect(await syncNow(syncJournal().refused)).toBeUndefined()
  await writesAnswered()
  expect([getData().payments, getData().entries]).toMatchObject([[], [{ kind: 'credit', amount: -5_000 }]])
})

it('tells of a sale that could not be taken out of the trash', async () => {
  // This deletion is accepted, as the line is still good. Just the restoration after it meets the
  // refusal.
  await deleteInvoice('owed')
  await refusedAfterClosing(async () => restoreTrash(await trashItems()))
  expect([getData().invoices, syncJournal().refused]).toMatchObject([[], [{ note: { kind: 'invoices' } }]])
  expect(await syncNow(syncJournal().refused)).toBeUndefined()
  await writesAnswered()
  expect([getData().invoices, syncJournal().refused]).toMatchObject([[{ id: 'owed' }], []])
})

it('sends a refused sale, its deletion and its restoration in their order', async () => {
  await setDatabaseLine({ state: 'unreachable' })
  const id = await saveInvoice(anInvoiceInput({ items: [anInvoiceLine({ productId: 'sugar', qty: 4 })] }))
  await deleteInvoice(id)
  await restoreTrash(await trashItems())
  // All three writes are waiting by now, so all of them are refused.
  await refused(writesAnswered)
  const ofSale = syncJournal().refused.filter(({ note }) => note.kind === 'invoices')
  for (const entry of [...ofSale].reverse()) {
    await retryRefused(entry.id)
    // Each entry builds on the one before, so its answer is awaited first. The stock goes from 10
    // to 6, back to 10, and to 6 again.
    await writesAnswered()
  }
  expect([stock(), getData().invoices?.length]).toEqual([6, 2])
})

it('keeps a refused sale in the journal where its later edit alone was kept', async () => {
  await setDatabaseLine({ state: 'unreachable' })
  const id = await saveInvoice(anInvoiceInput({ initialPaid: 1_000 }))
  await saveInvoice({ ...(storedRow('invoices', id) as InvoiceRecord), notes: 'كيس' })
  // Refuses payments alone. The sale was written together with its first payment and falls with
  // it, while the later edit with the note touches no payment and gets through.
  await setDatabaseLine({ state: 'refusing', collection: 'payments' })
  await takeRefusedWrites()
  await setDatabaseLine({ state: 'reachable' })
  const [sale] = syncJournal().refused
  // The message says that the books have changed. The entry must stay as it was, because it still
  // holds the sale.
  expect(await retryRefused(sale?.id ?? '')).toMatch('الدفتر تغيّر')
  expect(syncJournal().refused).toEqual([sale])
})

it('misses nothing that its writer has taken back himself', async () => {
  await deleteInvoice('owed')
  // Each change is undone by a later one, so the first ones can't be seen in the books that the
  // next run opens. That must not be taken for a loss.
  await keptAfterClosing(async () => {
    await saveSettings({ showSignature: true })
    await saveSettings({ showSignature: false })
    await restoreTrash(await trashItems())
    await deleteInvoice('owed')
  })
  expect([getData().invoices, syncJournal().refused]).toEqual([[], []])
})

it('misses nothing where a later change says the same again', async () => {
  await keptAfterClosing(async () => {
    const product = { id: 'sugar', name: 'سكر' }
    const expiresAt = '2030-01-01'
    // The sale of 4 uses up these 2 dated bags, and the expiry day goes with them. The next save
    // sets the same day again, and the one after it leaves it out. None of these values may be
    // reported as missing.
    await saveBatch({ productId: 'sugar', opening: 2, expiresAt })
    // Its only dated bags are gone with this, and their day with them.
    await saveInvoice(anInvoiceInput({ items: [anInvoiceLine({ productId: 'sugar', qty: 4 })] }))
    await saveProduct({ ...product, expiresAt })
    await saveProduct({ ...product, stock: 9 })
  })
  expect(syncJournal().refused).toEqual([])
})

it('misses nothing that he takes back after he has opened the app again, still without a line', async () => {
  // Closes and opens the app by hand, since `refusedAfterClosing` would bring the line back too
  // early. Here the second run has to work without a line as well.
  await setDatabaseLine({ state: 'unreachable' })
  await deleteInvoice('owed')
  await saveSettings({ showSignature: true })
  const startAgain = closeApp()
  await followUser(null)
  startAgain()
  await followUser(getFirebaseAuth().currentUser)
  // Takes back changes that the first run made and that no server has answered yet.
  await restoreTrash(await trashItems())
  await saveSettings({ showSignature: false })
  await setDatabaseLine({ state: 'reachable' })
  await whenCell({ get: pendingWrites, subscribe: subscribeSync }, (pending) => pending === 0)
  expect([getData().invoices, syncJournal().refused]).toMatchObject([[{ id: 'owed' }], []])
})

it('keeps a sale that was deleted by mistake and restored before all of that was refused', async () => {
  await refusedAfterClosing(async () => {
    const items = [anInvoiceLine({ productId: 'sugar', qty: 4 })]
    // The deletion needs the id that the save gives, and the restoration needs the trash that the
    // deletion has filled, so these run strictly one after the other.
    await deleteInvoice(await saveInvoice(anInvoiceInput({ items })))
    await restoreTrash(await trashItems())
  })
  expect(await syncNow(syncJournal().refused)).toBeUndefined()
  await writesAnswered()
  // Sold, given back and sold again comes to 10 - 4. A step that was left out or done twice would
  // show in the stock.
  expect([stock(), getData().invoices?.length, syncJournal().refused]).toEqual([6, 2, []])
})

it('asks for a review of what has come into a closed period after the app was closed', async () => {
  await keptAfterClosing(
    () => saveInvoice(anInvoiceInput({ date: '2024-05-07' })),
    () => seed({ settings: { booksClosedThrough: '2024-05-31' } }),
  )
  expect(syncJournal().landedOffline).toMatchObject([{ note: { kind: 'invoices', date: '2024-05-07' } }])
})

it('asks for no review of what was there when its period was closed on this phone', async () => {
  await keptAfterClosing(() => saveInvoice(anInvoiceInput({ date: '2024-05-07' })))
  // The sale is already in the books here, and whoever closes the period can see it. So it isn't
  // listed as having landed later.
  await closeBooks('2024-05-31', [])
  expect(syncJournal().landedOffline).toEqual([])
})

it('gives no other sale the number of a refused one, whose paper the customer holds', async () => {
  await refused(() => saveInvoice(anInvoiceInput()))
  // 'owed' has number 1 and the refused sale has taken 2, so this one has to get 3. The refused
  // sale then comes back under its own 2.
  await saveInvoice(anInvoiceInput())
  await retryAll()
  expect(
    getData()
      .invoices?.map(({ number }) => number)
      .sort(),
  ).toEqual(['1', '2', '3'])
})

it('keeps a refused payment while its sale is not in the books', async () => {
  await setDatabaseLine({ state: 'unreachable' })
  await addPayment(await saveInvoice(anInvoiceInput()), 1_000)
  await refused(writesAnswered)
  const [payment] = syncJournal().refused.filter(({ note }) => note.kind === 'payments')
  // The payment is tried before its sale, and the message says that something before it was not
  // saved. `retryAll` then sends the sale first, and both get through.
  expect(await retryRefused(payment?.id ?? '')).toMatch('ما لم يُحفظ قبله')
  await retryAll()
  expect([getData().payments, syncJournal().refused]).toMatchObject([[{ amount: 1_000 }], []])
})

it('tells a cashier who was let go meanwhile what he had sold', async () => {
  // Read before the role changes: now the current user is the owner, whose id names the shop.
  // Afterwards it is the cashier.
  const { uid: shop } = getFirebaseAuth().currentUser ?? {}
  const { uid } = await continueAs('cashier')
  await refusedAfterClosing(
    () => saveInvoice(anInvoiceInput()),
    () => privilegedDb.transact((documents) => documents.delete(`memberships/${shop}/members/${uid}`)),
  )
  // The sale can't be saved any more, but it still has to be listed, with the reason.
  expect(syncJournal().refused).toMatchObject([{ code: 'permission', note: { kind: 'invoices' } }])
})

it('does not give the goods of a deleted sale back twice', async () => {
  const id = await saveInvoice(anInvoiceInput({ items: [anInvoiceLine({ productId: 'sugar', qty: 4 })] }))
  await refused(() => deleteInvoice(id))
  // The refused deletion has put the sale back, so its 4 bags are out of the stock again.
  expect(stock()).toBe(6)
  await deleteInvoice(id)
  await retryAll()
  // The second deletion has given the 4 bags back. If the refused first one did so again, this
  // would be 14.
  expect(stock()).toBe(10)
})

it('does not delete a sale from under money that was taken for it since', async () => {
  await refused(() => deleteInvoice('owed'))
  // Between the refusal and the retry the sale has got a payment, which a deletion would leave
  // without its sale.
  await addPayment('owed', 1_000)
  await retryAll()
  expect(getData()).toMatchObject({ invoices: [{ id: 'owed' }], payments: [{ amount: 1_000 }] })
})

it('keeps a refused sale in the journal while its period is closed', async () => {
  await refused(() => saveInvoice(anInvoiceInput({ date: '2024-05-07' })))
  // The period closes after the refusal, so the retry has to check the lock again and can't rely
  // on what held when the sale was made.
  await seed({ settings: { booksClosedThrough: '2024-05-31' } })
  const sale = syncJournal().refused.find(({ note }) => note.kind === 'invoices')
  // The message says that the period is closed. The entry stays, so the sale can still be sent
  // once the period is open.
  expect(await retryRefused(sale?.id ?? '')).toMatch('مقفلة')
  expect(syncJournal().refused).toContainEqual(sale)
  expect(getData().invoices).toHaveLength(1)
})

it.each([
  { whose: "a customer's", clear: () => clearReceivedCheque(cheque, { ...tender, partyId: 'customer-1' }) },
  { whose: 'our own', clear: () => clearIssuedCheque(cheque, { ...tender, partyId: 'supplier-1' }) },
])('cashes $whose cheque once', async ({ clear }) => {
  await refused(clear)
  // He does it again from the form, although the first try still lies in the journal. Sending that
  // one too must not move the money twice.
  await clear()
  await retryAll()
  // Payments and expenses are counted together, so one check fits both a customer's cheque and our
  // own.
  expect([...(getData().payments ?? []), ...(getData().expenses ?? [])]).toHaveLength(1)
})

it.each([
  { what: 'a loss', save: () => writeOffStock({ id: 'new', productId: 'sugar', qty: 1, kind: 'damaged' }) },
  { what: 'a production run', save: () => saveProduction({ id: 'new', productId: 'syrup', qty: 1 }) },
])('forgets that $what was refused once its form has saved it after all', async ({ save }) => {
  // The syrup is for the production run, which uses 2 sugar for each one. The loss doesn't need
  // it.
  await seed({ catalog: [aProduct({ id: 'syrup', recipe: aRecipe({ sugar: 2 }) })] })
  await refused(save)
  expect(syncJournal().refused).toHaveLength(1)
  // Saves under the same id, 'new', as the refused try. That is how the journal's entry can be
  // recognised as settled.
  await save()
  await writesAnswered()
  expect(syncJournal().refused).toEqual([])
})

it('sends only the refused part of a document of 300 lines', async () => {
  const { writeBatch } = database
  let batches = 0
  jest.spyOn(database, 'writeBatch').mockImplementation((db) => {
    const batch = writeBatch(db)
    // The second batch fails at its commit, while the first and any later ones reach the server.
    // So the sale is stored in part.
    if (++batches === 2) batch.commit = () => Promise.reject(new Error('The second part is refused'))
    return batch
  })
  await saveInvoice(
    anInvoiceInput({ items: manyProducts.map(({ id: productId }) => anInvoiceLine({ productId })) }),
  )
  await takeRefusedWrites()
  // The retry has to use the real batches again.
  jest.restoreAllMocks()
  await retryAll()

  const stocks = getData()
    .catalog?.filter(({ id }) => id !== 'sugar')
    .map((product) => product.stock)
  // Each of the 300 products was sold once. A 10 here would be a line that was not sent, an 8 one
  // that was sent twice.
  expect(new Set(stocks)).toEqual(new Set([9]))
  // 'owed' has number 1 and this sale 2, so the counter stands at 3 and was not moved again by the
  // retry.
  expect(getData().settings?.nextNumber).toBe(3)
})
