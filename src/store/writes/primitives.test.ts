/*
 * Runs single and batched writes against the built-in database and the demo books, and judges them
 * mostly by the rows that come out. One map gathers those rows: listeners fill it from the
 * database, while in a demo the sink writes to it directly, so the same expectations serve both.
 * Other tests switch the database between reachable, unreachable and refusing, then read the
 * journal for what waits, was refused or landed late. Every test starts signed in, with an actor
 * set and listeners attached.
 */
import type { BusinessCollection } from '@/core/books'
import type { StoredRecord } from '@/core/records/record'
import { aCustomer, anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { aMembership } from '@/core/team/testing/fixtures'
import { LedgerRefusal } from '@/core/values/refusal'
import { onSnapshot } from '@/platform/database/database'
import type { DocumentData } from '@/platform/database/types'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { resetBackend, signUp } from '@/platform/local/testing/testBackend'
import { registerDemoSink } from '@/store/demo/demoBooks'
import { DEMO_NO_FIRESTORE, setDemoFlag } from '@/store/demo/demoMode'
import { readCollection, readCollectionFromServer, readDoc } from '@/store/live/reads'
import { batch, batchDelete, batchMerge, batchPut, batchUpdate, commitBatch, commitInBatches } from './batch'
import { setDoc, writeBatch } from './database'
import { fieldDelete, incrementBy } from './fieldValues'
import {
  pendingWrites,
  resetPending,
  resumePending,
  retryRefused,
  syncJournal,
  whenWritesLanded,
  writeFailure,
} from './journal'
import { refAt, requireUid, setActor, userCol, userDoc } from './paths'
import {
  mergeDoc,
  putAt,
  putDoc,
  putDocKeeping,
  removeAt,
  removeDoc,
  removeMapKey,
  setMapKey,
  updateDoc,
} from './primitives'
import { setRowLookup } from './storedRows'
import { startViewAs, stopViewAs } from './viewAs'

/** What a listener has been told so far, by "collection/id". */
const heard = new Map<string, DocumentData>()

/**
 * Refilled before each test. A demo adds its sink here, so that the sink is taken down together
 * with the listeners.
 */
let stops: (() => void)[] = []

function listenTo(name: BusinessCollection): () => void {
  return onSnapshot(userCol(name), (snapshot) => {
    for (const { type, doc } of snapshot.docChanges()) {
      if (type === 'removed') heard.delete(`${name}/${doc.id}`)
      else heard.set(`${name}/${doc.id}`, doc.data())
    }
  })
}

/**
 * Makes the map itself the demo's storage. A path such as users/demo/invoices/i1 loses its first
 * two parts and becomes invoices/i1, the key that the listeners use too. A change without a row is
 * a deletion.
 */
function enterDemo(): void {
  const keyOf = (parts: readonly string[]) => parts.slice(2).join('/')
  const stopSink = registerDemoSink({
    owns: ([area]) => area === 'users',
    read: (parts) => heard.get(keyOf(parts)),
    commit(changes) {
      for (const { parts, row } of changes) {
        if (row) heard.set(keyOf(parts), row)
        else heard.delete(keyOf(parts))
      }
    },
  })
  stops.push(stopSink)
  setDemoFlag(true)
}

/**
 * Gives true once the writes have landed, and false, not an error, when one was refused or still
 * waits at the limit.
 */
const landed = () => whenWritesLanded(2_000)

// Signing in comes before the listeners, since userCol needs a business and throws while nobody is
// signed in. The row lookup reads the same map, so a write can find what is stored under its id.
beforeEach(async () => {
  resetBackend()
  const { uid } = await signUp()
  setActor({ uid, name: 'علي' })
  resumePending(uid)
  setRowLookup((name, id) => heard.get(`${name}/${id}`) as StoredRecord | undefined)
  stops = (['invoices', 'payments', 'customers', 'catalog'] as const).map(listenTo)
})

// Listeners stop before the map is emptied, so none of them can fill it again for the next test.
afterEach(() => {
  for (const stop of stops) stop()
  heard.clear()
  setDemoFlag(false)
  stopViewAs()
  resumePending()
  resetPending()
})

describe.each([
  { books: 'a database in reach', open: async () => {} },
  { books: 'a database out of reach', open: () => setDatabaseLine({ state: 'unreachable' }) },
  { books: 'the demo books', open: async () => enterDemo() },
])('on $books', ({ open }) => {
  // Runs after the outer setup, so the listeners are attached to the database before it goes out
  // of reach or the demo begins.
  beforeEach(() => open())

  it('shows each write by the time it ends', async () => {
    await putDoc('invoices', anInvoice({ id: 'i1', total: 5_000, notes: undefined }))
    expect(heard.get('invoices/i1')).toMatchObject({ total: 5_000, createdBy: requireUid() })
    expect(heard.get('invoices/i1')).not.toHaveProperty('notes')
    expect(heard.get('invoices/i1')).not.toHaveProperty('updatedAt')

    await removeDoc('invoices', 'i1')
    expect(heard.has('invoices/i1')).toBe(false)
  })

  // The second put comes from the signed-in user and gives no creation time. The origin must
  // survive it, and the new author may appear only as the one who updated.
  it('keeps who made a record, when and by which import through a rewrite', async () => {
    const origin = {
      createdBy: 'u0',
      createdByName: 'سالم',
      createdAt: '2020-01-01T00:00:00.000Z',
      imported: { batch: 'b1', at: '2020-01-01T00:00:00.000Z' },
    }
    await putDoc('customers', aCustomer({ id: 'c1', ...origin }))
    await putDoc('customers', aCustomer({ id: 'c1', name: 'خالد', createdAt: undefined }))

    expect(heard.get('customers/c1')).toMatchObject({
      ...origin,
      name: 'خالد',
      updatedBy: requireUid(),
      updatedAt: expect.stringMatching(/Z$/),
    })
  })

  // The product says stock 0, but stock is kept and stays 7. Its cost price is named as undefined
  // and so goes, while the shelf, which it does not name, stays.
  it('leaves kept and unnamed fields alone, and deletes one that is named without a value', async () => {
    await putAt(userDoc('catalog', 'p1'), { id: 'p1', stock: 7, costPrice: 900, shelf: 'A' })
    await putDocKeeping('catalog', aProduct({ id: 'p1', name: 'سكر', stock: 0, costPrice: undefined }), [
      'stock',
    ])

    expect(heard.get('catalog/p1')).toMatchObject({ name: 'سكر', stock: 7, shelf: 'A' })
    expect(heard.get('catalog/p1')).not.toHaveProperty('costPrice')
  })

  it('merges, updates and edits the entries of a map', async () => {
    const ref = userDoc('catalog', 'p1')
    const runs = { 'a.b': { skip: true, note: 'x' }, gone: { skip: true } }
    await putAt(ref, { id: 'p1', name: 'سكر', size: { width: 1 }, runs })
    await mergeDoc(ref, { name: undefined, size: { height: 2 } })
    // The merge before this left size as width 1 and height 2, and the dotted name changes the
    // width alone. The sums are rounded to three places with a half going up, so 1.0625 gives
    // 1.063 but -1.0625 gives -1.062.
    await updateDoc(ref, { 'size.width': 3, up: incrementBy(1.0625), down: incrementBy(-1.0625) })
    // The key has a dot of its own and must stay one key. Of the cleared fields, skip is not given
    // again and is deleted, amount becomes 5, and note, which is not in the list, remains.
    await setMapKey(ref, 'runs', 'a.b', { amount: 5 }, ['skip', 'amount'], { touched: true })
    await removeMapKey(ref, 'runs', 'gone')

    expect(heard.get('catalog/p1')).toEqual({
      id: 'p1',
      size: { width: 3, height: 2 },
      up: 1.063,
      down: -1.062,
      runs: { 'a.b': { amount: 5, note: 'x' } },
      touched: true,
    })
  })

  // The batch calls are wrapped in async functions, so that a refusal thrown on the spot arrives
  // as a rejection like the others.
  it.each<[string, () => Promise<void>]>([
    ['putDoc', () => putDoc('customers', aCustomer())],
    ['putDocKeeping', () => putDocKeeping('catalog', aProduct(), [])],
    ['removeDoc', () => removeDoc('customers', 'c1')],
    ['putAt', () => putAt(userDoc('customers', 'c1'), {})],
    ['removeAt', () => removeAt(userDoc('customers', 'c1'))],
    ['mergeDoc', () => mergeDoc(refAt('memberships', 's', 'members', 'u'), {})],
    ['updateDoc', () => updateDoc(userDoc('customers', 'c1'), {})],
    ['batchPut', async () => batchPut(batch(), 'customers', aCustomer())],
    ['batchUpdate', async () => batchUpdate(batch(), 'customers', 'c1', {})],
    ['batchDelete', async () => batchDelete(batch(), 'customers', 'c1')],
  ])('refuses %s while a member is viewed', async (_name, write) => {
    startViewAs(aMembership())
    await expect(write()).rejects.toThrow('أنت تعرض التطبيق كما يراه أحد أعضاء الفريق')
    expect([heard.size, pendingWrites()]).toEqual([0, 0])
  })
})

describe('with the database', () => {
  // The exception to the refusals above: a merge under devices passes, where one under members
  // does not.
  it('lets the phone register for notices while a member is viewed', async () => {
    const uid = requireUid()
    startViewAs(aMembership())
    await mergeDoc(refAt('memberships', uid, 'devices', 'token'), { uid })
    expect(await landed()).toBe(true)
  })

  it('writes no stamps without an actor', async () => {
    setActor(undefined)
    await putDoc('customers', aCustomer({ id: 'c1' }))
    expect(heard.get('customers/c1')).toEqual(aCustomer({ id: 'c1' }))
  })

  it('keeps a refusal from the caller, and sends the write again from the journal', async () => {
    await setDatabaseLine({ state: 'refusing' })
    // This resolves although the database refuses the write. The caller hears nothing of it; only
    // the journal and writeFailure tell.
    await putDoc('invoices', anInvoice({ id: 'i1', number: '7' }))
    expect(await landed()).toBe(false)
    expect(syncJournal().refused).toMatchObject([{ code: 'permission', note: { title: 'فاتورة 7' } }])
    expect(writeFailure()).toBeDefined()

    await setDatabaseLine({ state: 'reachable' })
    await retryRefused(syncJournal().refused[0]?.id ?? '')
    expect(await landed()).toBe(true)
    // Read from the server, because the listener would show a local write even if it had not
    // arrived.
    expect(await readCollectionFromServer('invoices')).toMatchObject([{ id: 'i1' }])
    expect([syncJournal().refused, writeFailure()]).toEqual([[], undefined])
  })

  // An array directly inside an array cannot be stored. Nothing was written, so here the caller
  // does get the error, and the journal must not keep an entry that could never land.
  it('fails for a value that cannot be stored, and lists nothing as waiting', async () => {
    await expect(putAt(userDoc('customers', 'c1'), { rows: [[1]] })).rejects.toThrow('cannot be stored')
    expect([pendingWrites(), syncJournal().waiting]).toEqual([0, []])
  })

  // The update carries only the total. The number and the date in the note come from the stored
  // invoice through the row lookup, and the amount 9,000 from the change.
  it('names a partial change after its stored record, and remembers it once it lands late', async () => {
    await putDoc('invoices', anInvoice({ id: 'i1', number: '7', date: '2026-03-01' }))
    // The invoice lands before the line is cut, so that the update is the only entry waiting.
    await landed()
    await setDatabaseLine({ state: 'unreachable' })
    await updateDoc(userDoc('invoices', 'i1'), { total: 9_000 })
    const note = { title: 'فاتورة 7', amount: 9_000, date: '2026-03-01' }
    expect(syncJournal().waiting).toMatchObject([{ note, offline: true }])
    expect(await whenWritesLanded(20)).toBe(false)

    await setDatabaseLine({ state: 'reachable' })
    await landed()
    expect(syncJournal().landedOffline.at(-1)).toMatchObject({ note })
  })

  // Three documents make one entry, named after the invoice although the payment was added first.
  // The code unavailable is listed as network. The field deletion must also outlive the journal,
  // or projectId would still be there after the retry.
  it('lists a batch once, and sends all of it again: puts, updates and deletions', async () => {
    await putDoc('invoices', anInvoice({ id: 'i1', number: '7', projectId: 'site' }))
    await putDoc('customers', aCustomer({ id: 'c1' }))
    await landed()
    await setDatabaseLine({ state: 'refusing', code: 'unavailable' })

    const writes = batch()
    batchPut(writes, 'payments', aPayment({ id: 'pay1' }))
    batchUpdate(writes, 'invoices', 'i1', { projectId: fieldDelete() })
    batchDelete(writes, 'customers', 'c1')
    await commitBatch(writes)
    await landed()
    expect(syncJournal().refused).toMatchObject([{ code: 'network', note: { title: 'فاتورة 7', docs: 3 } }])

    await setDatabaseLine({ state: 'reachable' })
    await retryRefused(syncJournal().refused[0]?.id ?? '')
    expect(await landed()).toBe(true)
    expect([...heard.keys()].sort()).toEqual(['invoices/i1', 'payments/pay1'])
    expect(heard.get('invoices/i1')).not.toHaveProperty('projectId')
  })

  describe('a refused batch that is sent again', () => {
    const product = () => heard.get('catalog/p1')

    // The refused batch would take the total from 5,000 to 9,000 and the stock from 10 to 8. After
    // the refusal the old values stand again, and each test changes something before sending it
    // once more.
    beforeEach(async () => {
      await putDoc('invoices', anInvoice({ id: 'i1', total: 5_000 }))
      await putDoc('catalog', aProduct({ id: 'p1', name: 'سكر', stock: 10 }))
      await landed()
      await setDatabaseLine({ state: 'refusing' })
      const writes = batch()
      batchPut(writes, 'invoices', anInvoice({ id: 'i1', total: 9_000 }))
      batchMerge(writes, 'catalog', 'p1', { name: 'سكر ناعم', stock: incrementBy(-2) })
      await commitBatch(writes)
      await landed()
      await setDatabaseLine({ state: 'reachable' })
    })

    const sendAgain = async () => {
      await retryRefused(syncJournal().refused[0]?.id ?? '')
      await landed()
    }

    // The later name wins over the one in the batch. The stock is a difference and not a value, so
    // it still applies: 10 - 2 = 8.
    it('leaves out what was changed since, and still counts the goods', async () => {
      await mergeDoc(userDoc('catalog', 'p1'), { name: 'سكر خشن' })
      await sendAgain()
      expect(heard.get('invoices/i1')).toMatchObject({ total: 9_000 })
      expect(product()).toMatchObject({ name: 'سكر خشن', stock: 8 })
    })

    // The total is still the 5,000 that the batch started from, but a note has been added. Sending
    // the invoice whole would wipe out the note, so the batch is neither sent nor dropped.
    it('stays on the list where its own document was saved with something else', async () => {
      await putDoc('invoices', anInvoice({ id: 'i1', total: 5_000, notes: 'كيس' }))
      await sendAgain()
      expect(heard.get('invoices/i1')).toMatchObject({ total: 5_000, notes: 'كيس' })
      expect(syncJournal().refused).toHaveLength(1)
    })

    // Here the total itself was set anew, to 7,000, so the old 9,000 is out of date. The batch
    // goes as a whole: the stock stays 10, since the goods belong to the invoice that was given
    // up.
    it('is dropped where its own document was saved anew', async () => {
      await putDoc('invoices', anInvoice({ id: 'i1', total: 7_000 }))
      await sendAgain()
      expect(heard.get('invoices/i1')).toMatchObject({ total: 7_000 })
      expect(product()).toMatchObject({ name: 'سكر', stock: 10 })
      expect(syncJournal().refused).toEqual([])
    })
  })

  // The bad id comes last, behind two full batches. That nothing is heard shows that every batch
  // is built before the first is committed. The database is out of reach so that the entries stay
  // in the journal and their sizes can be read.
  it('cuts many writes into batches of 400, and writes none if one of them is bad', async () => {
    const ids = Array.from({ length: 900 }, (_, index) => `c${index}`)
    const putAll = (all: string[]) =>
      commitInBatches(all, (writes, id) => batchPut(writes, 'customers', aCustomer({ id })))
    await setDatabaseLine({ state: 'unreachable' })

    await expect(putAll([...ids, '../c'])).rejects.toThrow(LedgerRefusal)
    expect(heard.size).toBe(0)

    await putAll(ids)
    expect(heard.size).toBe(900)
    expect(syncJournal().waiting.map(({ note }) => note.docs)).toEqual([400, 400, 100])
  })

  // The merge makes a document that holds little more than a phone number, and reading the
  // collection must pass it over. Out of reach, a known document is still read from what the
  // device has, and an unknown one gives undefined instead of an error.
  it('reads records without the stubs that a merge leaves, and from the server only when it is in reach', async () => {
    await putDoc('customers', aCustomer({ id: 'c1' }))
    await mergeDoc(userDoc('customers', 'deleted'), { phone: '091' })
    await setDatabaseLine({ state: 'unreachable' })

    expect(await readCollection('customers')).toMatchObject([{ id: 'c1' }])
    await expect(readCollectionFromServer('customers')).rejects.toMatchObject({ code: 'unavailable' })
    expect((await readDoc(userDoc('customers', 'c1')))?.exists()).toBe(true)
    expect(await readDoc(userDoc('customers', 'unheard of'))).toBeUndefined()
  })
})

// The reference and the first batch are made before the demo begins and so belong to the database.
// Using them during the demo must fail, because the flag alone would not turn them into demo ones.
it('lets nothing of a demo reach the database or the journal', async () => {
  const realRef = userDoc('customers', 'c1')
  const realBatch = batch()
  batchPut(realBatch, 'customers', aCustomer({ id: 'c1' }))
  enterDemo()

  await putDoc('customers', aCustomer({ id: 'c2' }))
  expect((await readDoc(userDoc('customers', 'c2')))?.data()).toMatchObject({ createdBy: 'demo' })
  await expect(setDoc(realRef, { id: 'c1' })).rejects.toThrow(DEMO_NO_FIRESTORE)
  await expect(commitBatch(realBatch)).rejects.toThrow(DEMO_NO_FIRESTORE)
  expect(() => writeBatch()).toThrow(DEMO_NO_FIRESTORE)
  expect(pendingWrites()).toBe(0)

  // The other way round: a batch begun in the demo must not be committed to the database once the
  // demo has ended.
  const demoBatch = batch()
  batchPut(demoBatch, 'customers', aCustomer({ id: 'c3' }))
  setDemoFlag(false)
  await expect(commitBatch(demoBatch)).rejects.toThrow(DEMO_NO_FIRESTORE)
  expect(heard.has('customers/c3')).toBe(false)
  expect(await readCollectionFromServer('customers')).toEqual([])
})
