/*
 * Tests the app's own database in real browser tabs, without the app's screens. A small script is
 * bundled and opened in each tab, where it signs in, listens to the sales and puts the database
 * and the latest result on the global object. The tests then write through one tab and poll what
 * the others show. Tabs of one context share the stored log in IndexedDB, so opening another tab
 * proves what really reached the device, while a new context starts empty.
 */
import { type BrowserContext, expect, type Page, test } from '@playwright/test'

import type { DatabaseBody } from '@/platform/database/types'
import { bundle, openScriptTab } from './support/databasePage'

/**
 * Only types for the functions that run inside the tab. The values exist there and not in the
 * test's own process.
 */
declare const database: DatabaseBody
/** What the tab's listener of the sales shows. */
declare const shown: unknown
/**
 * Turns an error of a write into words for the user, or into undefined when it has none.
 */
declare const deviceProblem: (error: unknown) => string | undefined

/**
 * The session is kept before the database is first used, because the paths belong to its user. The
 * listener also asks for changes of metadata alone, so that shown follows when a waiting write is
 * confirmed without a change of its total.
 */
const SCRIPT = bundle(`
  import * as database from '@/platform/database/database'
  import { keepSession } from '@/platform/local/accounts/session'
  import { deviceProblem } from '@/store/writes/refusalCode'

  keepSession({ token: 'token', uid: 'amal', authTime: 0, claims: {} })
  Object.assign(globalThis, { database, deviceProblem, shown: null })
  const sales = database.collection(database.getDb(), 'users/amal/invoices')
  database.onSnapshot(sales, { includeMetadataChanges: true }, ({ docs, metadata }) => {
    globalThis.shown = { ...metadata, totals: Object.fromEntries(docs.map((doc) => [doc.id, doc.get('total')])) }
  })
`)

/**
 * Confirmed, with nothing waiting.
 */
const SETTLED = { fromCache: false, hasPendingWrites: false }
/**
 * Shown from what the device knows, while at least one write is still unconfirmed.
 */
const WAITING = { fromCache: true, hasPendingWrites: true }

const open = (context: BrowserContext) => openScriptTab(context, SCRIPT)

/**
 * Polls, since a write reaches the listener of another tab some time later. The comparison is of
 * the whole result, so a sale too many fails as well as one too few.
 */
const expectShown = (tab: Page, totals: object, metadata = SETTLED) =>
  expect.poll(() => tab.evaluate(() => shown)).toEqual({ ...metadata, totals })

/** Adds 1 to a sale's total so many times, each after the last was confirmed. */
function count(tab: Page, id: string, times = 1): Promise<void> {
  // The function runs in the tab and can't see the test's variables, so the id and the number are
  // handed over.
  return tab.evaluate(
    async ({ id, times }) => {
      const sale = database.doc(database.getDb(), 'users/amal/invoices', id)
      for (let done = 0; done < times; done++) {
        // The increment is reckoned by the database and not from a total read before, which is
        // what lets two tabs count on the same sale. With merging, the first one creates the sale
        // at 1.
        await database.setDoc(sale, { total: database.increment(1) }, { merge: true })
      }
    },
    { id, times },
  )
}

/** Sets how many bytes the device has for the page. The browser looks only now and then, so do it before a tab opens. */
async function roomOf(context: BrowserContext): Promise<(quotaSize?: number) => Promise<unknown>> {
  // The browser's debugging session needs a page to hang on, so an empty one is opened for it.
  const browser = await context.newCDPSession(await context.newPage())
  // Called without a size, it lifts the limit again.
  return (quotaSize) =>
    browser.send('Storage.overrideQuotaForOrigin', { origin: 'http://localhost', quotaSize })
}

test('what was written is there after the tab is closed', async ({ context }) => {
  const tab = await open(context)
  await count(tab, 'a', 3)
  // An id outside the Latin letters has to survive storing too.
  await count(tab, 'ب')
  // Enough in one batch to be packed.
  const imported = Object.fromEntries(Array.from({ length: 30 }, (_, row) => [`فاتورة ${row}`, row]))
  await tab.evaluate((totals) => {
    const batch = database.writeBatch(database.getDb())
    for (const [id, total] of Object.entries(totals))
      batch.set(database.doc(database.getDb(), 'users/amal/invoices', id), { total })
    // Returning the promise makes the test wait for the commit before it closes the tab.
    return batch.commit()
  }, imported)
  await tab.close()

  const reopened = await open(context)
  // Three additions to one sale, one to the other, and the thirty of the batch with totals from 0
  // to 29.
  await expectShown(reopened, { a: 3, ب: 1, ...imported })
  const stored = await reopened.evaluate(() => indexedDB.databases())
  expect(stored).toContainEqual({ name: 'books-log', version: 3 })
})

test('two tabs that write at once lose nothing, through a tidying of the log', async ({ context }) => {
  const tabs = [await open(context), await open(context)]
  // Each tab waits for its own writes, but the two run side by side. 260 from each must give 520,
  // and a total overwritten from an old reading would come out lower.
  await Promise.all(tabs.map((tab) => count(tab, 'a', 260)))

  // The third tab has seen none of the writes happen and builds its result from the stored log.
  for (const tab of [...tabs, await open(context)]) await expectShown(tab, { a: 520 })
})

test('writes made while unreachable outlast the tab, and land once or are rolled back', async ({
  context,
}) => {
  const writer = await open(context)
  await writer.evaluate(async () => {
    const { getDb, doc, setDoc, writeBatch, increment } = database
    await databaseSwitch.setLine({ state: 'unreachable' })
    // Neither write is awaited, for no confirmation comes while the line is down.
    void setDoc(doc(getDb(), 'users/amal/invoices/a'), { total: increment(1) }, { merge: true })
    // The second sale belongs to another user, so the batch will be refused as a whole once it is
    // sent.
    void writeBatch(getDb())
      .set(doc(getDb(), 'users/amal/invoices/b'), { total: 9 })
      .set(doc(getDb(), 'users/stranger/invoices/b'), { total: 9 })
      .commit()
  })
  const other = await open(context)
  // Another tab shows the waiting writes too, the doomed batch included.
  await expectShown(other, { a: 1, b: 9 }, WAITING)
  await writer.close()

  const reopened = await open(context)
  await expectShown(reopened, { a: 1, b: 9 }, WAITING)
  await reopened.evaluate(() => databaseSwitch.setLine({ state: 'reachable' }))
  // The refusal takes back b along with the stranger's sale. The sale a stands at 1 and not 2,
  // though two open tabs knew of the waiting write.
  for (const tab of [reopened, other]) await expectShown(tab, { a: 1 })
})

test('a damaged log opens with all but the damaged entry, says so once and keeps that aside', async ({
  context,
}) => {
  const tab = await open(context)
  // One write for each sale makes three entries, with b as the second.
  for (const id of ['a', 'b', 'c']) await count(tab, id)
  // Reads a whole store, after replacing entry 2 if something is given for it. It answers when the
  // transaction is complete, so the damage is stored before the tab is closed.
  const inStore = (page: Page, name: string, replacement?: readonly string[]) =>
    page.evaluate(
      ({ name, replacement }) =>
        new Promise((resolve) => {
          const opening = indexedDB.open('books-log')
          opening.onsuccess = () => {
            const store = opening.result.transaction(name, 'readwrite').objectStore(name)
            if (replacement) store.put(replacement, 2)
            const reading = store.getAll()
            store.transaction.oncomplete = () => resolve(reading.result)
          }
        }),
      { name, replacement },
    )
  await inStore(tab, 'lines', ['rubbish'])
  await tab.close()

  const second = await open(context)
  await expectShown(second, { a: 1, c: 1 })
  await expect(second.getByRole('alertdialog')).toContainText('تلف جزء من البيانات المحفوظة')
  // The unreadable entry is moved to a store of its own, unchanged.
  expect(await inStore(second, 'damaged')).toEqual([['rubbish']])

  const third = await open(context)
  await expectShown(third, { a: 1, c: 1 })
  // The warning belongs to the discovery of the damage and doesn't come back at each opening.
  await expect(third.getByRole('alertdialog')).toHaveCount(0)
})

test('a full device refuses a write by its name, and keeps the next once there is room', async ({
  context,
}) => {
  const giveRoom = await roomOf(context)
  // One byte, set before the tab opens, so not even the first entry fits.
  await giveRoom(1)
  const tab = await open(context)
  await expect(count(tab, 'a')).rejects.toThrow(/Quota/)
  // The refused write must not stay on the screen as if it had been kept.
  await expectShown(tab, {})

  await giveRoom()
  await count(tab, 'a')
  // A total of 1 and not 2: the write that was refused earlier isn't made up for later.
  for (const each of [tab, await open(context)]) await expectShown(each, { a: 1 })
})

test('a tidying that does not fit on the device leaves nothing behind', async ({ context }) => {
  const giveRoom = await roomOf(context)
  // The nine pictures below come to 8,640,000 characters. That fits within this limit once, but
  // not twice.
  await giveRoom(16.5e6)
  const tab = await open(context)
  // Listens before the writes begin, or the message could pass unheard.
  const failure = tab.waitForEvent('console', (message) => message.text().includes('tidying failed'))
  await tab.evaluate(async () => {
    for (let id = 0; id < 9; id++) {
      // Random bytes, which packing can hardly shrink. They come in pieces because the browser
      // gives at most 65,536 at a time, and 48,000 divides by three, so the encoded pieces join
      // without padding.
      const noise = Array.from({ length: 15 }, () => crypto.getRandomValues(new Uint8Array(48_000)))
      const picture = noise.map((bytes) => btoa(String.fromCharCode(...bytes))).join('')
      await database.setDoc(database.doc(database.getDb(), `users/amal/invoices/${id}`), { picture })
    }
  })
  await failure
  await count(tab, 'a')

  const keys = await tab.evaluate(
    () =>
      new Promise((resolve) => {
        const opening = indexedDB.open('books-log')
        opening.onsuccess = () => {
          // One transaction over both stores, so that the two lists of keys are from the same
          // moment.
          const transaction = opening.result.transaction(['headings', 'lines'])
          const found = ['headings', 'lines'].map((name) => transaction.objectStore(name).getAllKeys())
          transaction.oncomplete = () => resolve(found.map(({ result }) => result))
        }
      }),
  )
  const positions = Array.from({ length: 10 }, (_, at) => at + 1)
  // Nine pictures and the one count after them fill positions 1 to 10 in both stores. An eleventh
  // key or a gap would be a trace of the failed tidying.
  expect(keys).toEqual([positions, positions])
})

test('a tab whose storage was deleted writes all that it knows again, beside what is new', async ({
  context,
}) => {
  const [tab, other] = [await open(context), await open(context)]
  await count(tab, 'a', 3)
  await expectShown(other, { a: 3 })
  // A deletion succeeds only when the open connections are closed, so both tabs have to let go of
  // the storage.
  await tab.evaluate(
    () =>
      new Promise((resolve) => Object.assign(indexedDB.deleteDatabase('books-log'), { onsuccess: resolve })),
  )
  // This tab starts on the new, empty storage and knows nothing of a.
  const young = await open(context)
  await count(young, 'b')

  await count(tab, 'a')
  await count(other, 'c')
  // The old tabs bring back the 3 that they remember, and the new addition makes 4. Had both added
  // their memory, a would be too high.
  for (const each of [tab, other, young, await open(context)]) await expectShown(each, { a: 4, b: 1, c: 1 })
})

test('a tab that a newer version has overtaken says that it has to be loaded again', async ({ context }) => {
  const tab = await open(context)
  await count(tab, 'a')
  const problem = await tab.evaluate(async () => {
    // Opening with a higher number raises the stored version, as a newer version of the app would
    // do. A tab that asks for a lower one can't open it any more.
    await new Promise((resolve) => Object.assign(indexedDB.open('books-log', 99), { onsuccess: resolve }))
    const sale = database.doc(database.getDb(), 'users/amal/invoices/b')
    // The error is turned into its message inside the tab, and only the text comes back to the
    // test.
    return database.setDoc(sale, { total: 1 }).catch(deviceProblem)
  })
  expect(problem).toContain('أعد تحميلها')
})

test('a build holds only the database that it chose', () => {
  const source = `export * from '@/platform/database/database'`
  // Each mark is a text that only one of the two databases brings into the bundle, first the app's
  // own and then Firestore.
  const holds = (script: string) =>
    ['books-log', 'firestore.googleapis.com'].map((mark) => script.includes(mark))

  expect(holds(bundle(source))).toEqual([true, false])
  // The key in the settings is what chooses Firestore, and the app's own database then has to be
  // left out entirely.
  expect(holds(bundle(source, { EXPO_PUBLIC_FIREBASE_API_KEY: 'key' }))).toEqual([false, true])
})
