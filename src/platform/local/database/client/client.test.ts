/*
 * Runs real clients against a real document server whose log lives in memory, and compares what
 * listeners, readers and writers are told. A home outlives the client that opened it, so opening
 * the same home again stands for a restart or, with a shared home, for a second tab. Listeners are
 * recorded as short texts in order of arrival, which lets a test check a whole history at once,
 * including events that must not occur. Writes are often left without await on purpose, because on
 * a bad line their promises settle only once the server has answered.
 */
import { databaseErrorCode } from '@/platform/database/errorCode'
import type { Query, QuerySnapshot } from '@/platform/database/types'
import type { AccessRules, Caller } from '@/platform/local/database/accessRules'
import { timeNow } from '@/platform/local/database/draft'
import type { LogHome } from '@/platform/local/database/log/logHome'
import { memoryHome } from '@/platform/local/database/log/memoryHome'
import { aFillableHome, aSharedHome, aTidiedHome } from '@/platform/local/database/log/testing/fixtures'
import { addressOf, pathOf } from '@/platform/local/database/paths'
import { privilegedAccess } from '@/platform/local/database/privileged'
import { DocumentServer } from '@/platform/local/database/server'
import { type Access, DatabaseClient } from './client'
import { operations } from './operations'

const { collection, doc, getDoc, getDocs, setDoc, updateDoc, increment, sharedData } = operations
const { waitForListeners, waitForPendingWrites } = operations

/**
 * Without a home the database is new and empty. The service works on the server directly, past
 * this client's line, cache and rules, so it can play another user or prepare what the rules would
 * forbid.
 */
function open(home: LogHome = memoryHome(), access?: Access) {
  const server = new DocumentServer(home)
  const db = new DatabaseClient(server, access)
  const sale = (id: string) => doc(db, 'sales', id)
  return { db, server, service: privilegedAccess(server), sales: collection(db, 'sales'), sale }
}

/** A snapshot in one line: "a=1 b=2 cached pending". */
function lineOf({ docs, metadata }: QuerySnapshot): string {
  const marks = [metadata.fromCache && 'cached', metadata.hasPendingWrites && 'pending']
  // Marks that do not apply are false and drop out. An empty result that comes from the server
  // therefore gives the empty text, with which many of the expected histories begin.
  return [...docs.map((each) => `${each.id}=${each.get('n')}`), ...marks].filter(Boolean).join(' ')
}

/**
 * The array goes on filling after it is returned, so compare it only after waiting. An error lands
 * in the same list as its code, which shows its place among the snapshots. By default changes of
 * the marks alone are recorded too.
 */
function eventsOf(query: Query, includeMetadataChanges = true): unknown[] {
  const events: unknown[] = []
  operations.onSnapshot(
    query,
    { includeMetadataChanges },
    (snapshot) => events.push(lineOf(snapshot)),
    (error) => events.push(databaseErrorCode(error)),
  )
  return events
}

/**
 * A refusal becomes an ordinary value. Promise.all then waits for the other answers instead of
 * failing at the first refusal, and a write refused before anybody awaits it does not count as an
 * unhandled rejection.
 */
const answerTo = (write: Promise<unknown>) => write.then(() => 'kept', databaseErrorCode)

/**
 * The timer fires only after the promise callbacks that are already queued, and those that they
 * queue in turn, have run. An event that should not come has had its chance by then.
 */
const allQuiet = () => new Promise((resolve) => setTimeout(resolve))

describe('on a good line', () => {
  it('answers as the server, with one event for each write, from before the log is read', async () => {
    const { db, sales, sale } = open()
    const events = eventsOf(sales)
    void setDoc(sale('a'), { n: 1, at: operations.serverTimestamp() })
    void updateDoc(sale('a'), { n: increment(1) })
    await waitForListeners(db)
    // The listener was there before the writes, so it hears the empty collection first, though all
    // three calls were made before the log was read. The increment then makes 1 + 1 = 2.
    expect(events).toEqual(['', 'a=1', 'a=2'])

    await waitForPendingWrites(db)
    expect((await getDoc(sale('a'))).get('at')).toHaveProperty('seconds')
    expect((await getDoc(sale('b'))).exists()).toBe(false)
    // Still three: on a good line the time is the server's from the start, so no later event
    // replaces an estimate.
    expect(events).toHaveLength(3)
  })

  it('tells only what changed, keeps the identity of the rest, and leaves old snapshots true', async () => {
    const { sales, sale } = open()
    await Promise.all(['a', 'b'].map((id) => setDoc(sale(id), { n: 1, lines: [{ qty: 1 }] })))
    const snapshots: QuerySnapshot[] = []
    operations.onSnapshot(sales, (snapshot) => snapshots.push(snapshot))
    await updateDoc(sale('b'), { n: 2 })

    // These are compared by identity below. Document a was not written, so both snapshots must
    // hold the same object; of b only n was updated, so its lines must be the same array as
    // before.
    const [before, after] = snapshots.map(({ docs }) => docs.map((each) => sharedData(each)))
    // Both lines are made after the update, so b=1 in the first shows that an old snapshot does
    // not follow the document.
    expect(snapshots.map(lineOf)).toEqual(['a=1 b=1', 'a=1 b=2'])
    expect(snapshots[1]?.docChanges()).toMatchObject([{ type: 'modified', oldIndex: 1, newIndex: 1 }])
    expect(after?.[0]).toBe(before?.[0])
    expect(after?.[1]?.lines).toBe(before?.[1]?.lines)
    expect([after?.[1], after?.[1]?.lines].map(Object.isFrozen)).toEqual([true, true])
  })

  it('tells once of a document that one batch writes twice, and not at all if it ends as it began', async () => {
    const { db, sales, sale } = open()
    await Promise.all(['back', 'twice'].map((id) => setDoc(sale(id), { n: 1 })))
    const snapshots: QuerySnapshot[] = []
    operations.onSnapshot(sales, (snapshot) => snapshots.push(snapshot))
    const batch = operations.writeBatch(db)
    // The four documents cover the cases: back ends with the data it began with, gone is created
    // and deleted again, new goes from 1 to 2, and twice goes from 1 over 2 to 3. Only the last
    // two may be told.
    batch.delete(sale('back')).set(sale('back'), { n: 1 })
    batch.set(sale('gone'), { n: 1 }).delete(sale('gone'))
    batch.set(sale('new'), { n: 1 }).update(sale('new'), { n: increment(1) })
    batch.update(sale('twice'), { n: increment(1) }).update(sale('twice'), { n: increment(1) })
    await batch.commit()

    expect(snapshots.map(lineOf)).toEqual(['back=1 twice=1', 'back=1 new=2 twice=3'])
    expect(snapshots[1]?.docChanges().map(({ type, doc }) => `${doc.id} ${type}`)).toEqual([
      'new added',
      'twice modified',
    ])
    // Documents come in the order of their ids, so the first is back. It was deleted and set to
    // equal data, yet must keep its old object: Cache.onceEach puts the original in place again
    // before it compares the final state with it.
    const backIn = (snapshot?: QuerySnapshot) => snapshot?.docs.map((each) => sharedData(each))[0]
    expect(backIn(await getDocs(sales))).toBe(backIn(snapshots[0]))
  })

  it('names the field whose value it refuses', () => {
    const { sale } = open()
    // The first element is valid, so the message has to name index 1. In an update the key with
    // dots is put before that path. Both calls throw at once instead of returning a promise that
    // fails.
    const lines = [{ qty: 1 }, { tags: ['a'], at: new Date(Number.NaN) }]
    expect(() => setDoc(sale('a'), { lines })).toThrow('(field lines.1.at)')
    expect(() => updateDoc(sale('a'), { 'order.lines': lines })).toThrow('(field order.lines.1.at)')
  })

  it('gives the same first few to a read as to a listener', async () => {
    const { sales, sale } = open()
    await Promise.all(Array.from({ length: 40 }, (_, id) => setDoc(sale(`${id}`), { n: (id * 7) % 10 })))
    const highest = operations.query(sales, operations.orderBy('n', 'desc'), operations.limit(5))
    const events = eventsOf(highest)

    // n is 9 for the ids 7, 17, 27 and 37, and 8 for 4, 14, 24 and 34. Equal values follow the
    // descending direction too, by id as text: 7 stands before 37, and 4 before 34.
    expect([lineOf(await getDocs(highest)), ...events]).toEqual(Array(2).fill('7=9 37=9 27=9 17=9 4=8'))
  })

  it('refuses a whole batch for one missing document, and keeps the write that followed it', async () => {
    const { db, sales, sale } = open()
    const events = eventsOf(sales)
    const batch = operations.writeBatch(db).set(sale('a'), { n: 5 }).update(sale('missing'), { n: 1 })
    // The second write is made before the first is answered, so it is first reckoned on top of a
    // batch that will be refused.
    const writes = [batch.commit(), setDoc(sale('a'), { n: increment(1) }, { merge: true })]

    expect(await Promise.all(writes.map(answerTo))).toEqual(['not-found', 'kept'])
    // The batch shows a=5 and the increment a=6. When the batch is refused, a is built anew
    // without it, and the increment on a document that does not exist gives 1.
    expect(events).toEqual(['', 'a=5', 'a=6', 'a=1'])
  })

  // The limit counts bytes, not characters: the euro sign takes 3 in UTF-8, so 350,000 of them
  // make 1,050,000, just above 1,048,576. Numbers take 8 each, and 132,000 of them make 1,056,000.
  // Names of fields count like texts.
  it.each([
    { held: 'in one text', data: { note: '€'.repeat(350_000) } },
    { held: 'in the maps of a list', data: { lines: Array(350).fill({ note: '€'.repeat(1000) }) } },
    { held: 'in the texts of a list', data: { notes: Array(350).fill('€'.repeat(1000)) } },
    { held: 'in numbers', data: { amounts: Array(132_000).fill(1) } },
    { held: 'in names', data: { lines: Array(350).fill({ ['€'.repeat(1000)]: null }) } },
  ])('refuses at once more than 1 MiB $held', ({ data }) => {
    expect(() => setDoc(open().sale('a'), data)).toThrow('larger than 1 MiB')
  })

  it('refuses a merge that would take a document past 1 MiB', async () => {
    const { sale } = open()
    // 524,288 characters of one byte. Two such halves are exactly 1 MiB, and the names of the
    // fields take the document over it.
    const half = 'x'.repeat(2 ** 19)
    await setDoc(sale('a'), { first: half })
    // The write alone is small enough, so setDoc() does not throw. Only the merged document is too
    // large, and that comes out as a failed promise.
    expect(await answerTo(setDoc(sale('a'), { second: half }, { merge: true }))).toBe('invalid-argument')
  })
})

describe('on a bad line', () => {
  it('keeps its own view of the documents that it opened with apart from the server’s', async () => {
    const home = memoryHome()
    await setDoc(open(home).sale('a'), { n: 1 })
    // The second client starts with what the first one left in the log, so it holds a=1 before its
    // line goes down.
    const { db, service, sales, sale } = open(home)
    await db.setLine({ state: 'unreachable' })
    await service.transact((documents) => documents.set('sales/theirs', { n: 2 }))
    void setDoc(sale('mine'), { n: 3 })

    expect(lineOf(await getDocs(sales))).toBe('a=1 mine=3 cached pending')
    // The two views differ both ways: the client lacks theirs, which came after its line went
    // down, and the server lacks mine, which still waits to be sent.
    expect(await service.read((documents) => documents.list('sales').map(({ id }) => id))).toEqual([
      'a',
      'theirs',
    ])
  })

  it('sends what an earlier version left in the outbox', async () => {
    const home = memoryHome()
    // Here a write names its document by one path, where a batch of this client gives collection
    // and id apart. Such a letter must still be understood.
    const writes = [{ kind: 'set', path: 'sales/a', data: { n: 1 }, edits: [] }]
    const letter = { caller: null, at: timeNow(), writes }
    // The letter goes into the log through a server of its own and is awaited, so that the client
    // opened next finds it at its start.
    await new DocumentServer(home).perform((draft) => draft.put(addressOf('__outbox__/x'), letter))

    const { db, sales } = open(home)
    await waitForPendingWrites(db)
    expect(lineOf(await getDocs(sales))).toBe('a=1')
  })

  it('shows own writes as pending, hears nothing of the server, and catches up on return', async () => {
    const { db, service, sales, sale } = open()
    await setDoc(sale('a'), { n: 1 })
    // Two listeners on one query: the first also hears when only the marks change, the second only
    // when documents do.
    const [events, plainEvents] = [eventsOf(sales), eventsOf(sales, false)]
    await db.setLine({ state: 'unreachable' })
    const answered = jest.fn()
    void updateDoc(sale('a'), { n: increment(1) }).then(answered)
    void waitForPendingWrites(db).then(answered)
    // This is set behind the client's back. The waiting increment must later be applied to this
    // 10, not to the 1 that the client knows.
    await service.transact((documents) => documents.set('sales/a', { n: 10 }))
    await allQuiet()
    expect(answered).not.toHaveBeenCalled()

    await db.setLine({ state: 'reachable' })
    await allQuiet()
    expect(answered).toHaveBeenCalledTimes(2)
    // Offline the client reckons 1 + 1 = 2. On return it lays its increment over the server's 10
    // and shows 11 as pending, until the answer takes the mark away.
    expect(events).toEqual(['a=1', 'a=1 cached', 'a=2 cached pending', 'a=11 pending', 'a=11'])
    // The plain listener misses 'a=1 cached' and the last 'a=11', where nothing but the marks
    // changed.
    expect(plainEvents).toEqual(['a=1', 'a=2 cached pending', 'a=11 pending'])
  })

  it('keeps the switch and the pending writes over a restart, then applies or refuses each once', async () => {
    const home = memoryHome()
    const first = open(home)
    await first.db.setLine({ state: 'unreachable' })
    // None of these writes can be awaited, since no answer comes while the line is down. In the
    // middle stands a batch that must fail, because its document gone does not exist.
    void setDoc(first.sale('a'), { n: increment(1), day: new Date(0) }, { merge: true })
    void operations
      .writeBatch(first.db)
      .set(first.sale('b'), { n: 1 })
      .update(first.sale('gone'), {})
      .commit()
    void updateDoc(first.sale('a'), { n: increment(1) })
    // Waits until the log holds the writes, not until they are answered; otherwise the restart
    // could miss some.
    await first.server.idle()

    const second = open(home)
    const events = eventsOf(second.sales, false)
    void second.db.setLine({ state: 'reachable' })
    await waitForPendingWrites(second.db)
    // The waiting writes show b=1 at first. When they are sent, the batch is refused as a whole
    // and b goes, while the two increments around it still make 2.
    expect(events).toEqual(['a=2 b=1 cached pending', 'a=2'])

    const third = open(home)
    expect(lineOf(await getDocs(third.sales))).toBe('a=2')
    await third.server.idle()
    // A third start still finds 2, so nothing was sent twice. The log keeps the state of the line
    // and the one document: no letter stays behind, and nothing of the refused batch.
    expect(third.server.documents.all().map(pathOf)).toEqual(['__line__/state', 'sales/a'])
  })

  it.each([
    ['a restart', 20],
    ['a restart from a log that was written afresh', 1200],
  ])('sends the waiting writes in the order in which they were made, after %s', async (_, count) => {
    const home = memoryHome()
    const first = open(home)
    await operations.disableNetwork(first.db)
    const turns = Array.from({ length: count }, (_, turn) => turn)
    // arrayUnion() puts a new element at the end, so the stored list tells the order in which the
    // writes were carried out. An order by number as text, with 10 before 2, would show at once.
    for (const turn of turns)
      void setDoc(first.sale('a'), { n: operations.arrayUnion(turn) }, { merge: true })
    await first.server.idle()

    const second = open(home)
    await waitForPendingWrites(second.db)
    expect((await getDoc(second.sale('a'))).get('n')).toEqual(turns)
  })

  it('sends at the next start what was written with the network disabled', async () => {
    const home = memoryHome()
    const first = open(home)
    await operations.disableNetwork(first.db)
    void setDoc(first.sale('a'), { n: 1 })
    await first.server.idle()

    // Unlike a line set with setLine(), a disabled network is not remembered: the new client sends
    // what waits without enableNetwork().
    const second = open(home)
    await waitForPendingWrites(second.db)
    expect(lineOf(await operations.getDocsFromServer(second.sales))).toBe('a=1')
  })

  it('delays every answer when slow', async () => {
    jest.useFakeTimers()
    const { db, sales, sale } = open()
    await db.setLine({ state: 'slow', delayMs: 1000 })
    const events = eventsOf(sales)
    await jest.advanceTimersByTimeAsync(999)
    expect(events).toEqual([])
    // Written at 999 ms, so its answer is due at 1999. The listener's first answer, due at 1000,
    // already has this write laid over it, and no empty snapshot comes before.
    void setDoc(sale('a'), { n: 1 })
    await jest.advanceTimersByTimeAsync(999)
    expect(events).toEqual(['a=1 pending'])
    await jest.advanceTimersByTimeAsync(1)
    expect(events).toEqual(['a=1 pending', 'a=1'])
    // allQuiet() in later tests needs a real timer; a fake one would wait for somebody to advance
    // it.
    jest.useRealTimers()
  })

  it('refuses and rolls back waiting and new writes when refusing', async () => {
    const { db, sales, sale } = open()
    await db.setLine({ state: 'unreachable' })
    // The answer is taken up later, because it comes only when the line changes from unreachable
    // to refusing.
    const waiting = answerTo(setDoc(sale('a'), { n: 1 }))
    await db.setLine({ state: 'refusing', code: 'unauthenticated' })

    expect([await waiting, await answerTo(setDoc(sale('b'), {}))]).toEqual([
      'unauthenticated',
      'unauthenticated',
    ])
    // Neither mark is left: both writes are rolled back, and a line that refuses writes still
    // answers reads as the server.
    expect(lineOf(await getDocs(sales))).toBe('')
  })
})

describe('when the storage fails', () => {
  it.each(['reachable', 'unreachable'] as const)(
    'tells the writer and takes the write back (%s)',
    async (state) => {
      const home = aFillableHome()
      const { db, sales, sale } = open(home)
      await db.setLine({ state })
      // Only now, because the state of the line is itself stored in the log and setLine() needs
      // room for it.
      home.isFull = true

      // With the line down a writer usually waits. Here he is told at once, since a write that
      // cannot be stored cannot be sent later either.
      expect(await answerTo(setDoc(sale('a'), { n: 1 }))).toBe('resource-exhausted')
      expect((await getDocs(sales)).empty).toBe(true)
    },
  )

  it('keeps a waiting write that could not be delivered, and delivers it before the next', async () => {
    const home = aFillableHome()
    const { db, server, sales, sale } = open(home)
    await operations.disableNetwork(db)
    void setDoc(sale('a'), { n: 1 })
    // The write must be in the log before the home is full, or it would fail for its writer
    // instead of waiting.
    await server.idle()
    home.isFull = true
    await operations.enableNetwork(db)
    await server.idle()
    // Pending but not cached: the line is good again, and only the storage kept the write from
    // being delivered.
    expect(lineOf(await getDocs(sales))).toBe('a=1 pending')

    home.isFull = false
    // The order is proved by the result: an update needs an existing document, so this one would
    // be refused with not-found if the first write had not been delivered before it.
    await updateDoc(sale('a'), { n: increment(1) })
    expect(lineOf(await getDocs(sales))).toBe('a=2')
  })

  it('fails every call when the log cannot be read, instead of showing empty books', async () => {
    const { sales, sale } = open({
      ...memoryHome(),
      headingsAfter: () => Promise.reject(new Error('SecurityError')),
    })
    // The listener, the read and the write each end with an error. An empty snapshot here would
    // look like a database without documents.
    const events = eventsOf(sales)
    const answers = [await answerTo(getDocs(sales)), await answerTo(setDoc(sale('a'), {}))]
    expect([...answers, ...events]).toEqual(['data-loss', 'data-loss', 'data-loss'])
  })
})

describe('while a large collection is still being read', () => {
  // Opens a home where every read that touches an archived part of the log, one whose heading
  // names a collection, waits until deliver() is called. The rest is read without delay.
  async function openWithLarge(home: LogHome) {
    const archived = new Set<number>()
    for (const { position, collection } of await home.headingsAfter(0)) if (collection) archived.add(position)
    let deliver = () => {}
    // The executor runs at once, so deliver is already the real function when it is returned
    // below.
    const delivery = new Promise<void>((resolve) => {
      deliver = resolve
    })
    const opened = open({
      ...home,
      async read(positions) {
        // One archived position is enough to hold up the whole read, the other positions in it
        // included.
        if (positions.some((position) => archived.has(position))) await delivery
        return home.read(positions)
      },
    })
    return { ...opened, deliver, stock: collection(opened.db, 'stock') }
  }

  it('answers for the others, and carries out writes and what follows them when all is there', async () => {
    const { db, sales, sale, stock, deliver } = await openWithLarge(
      await aTidiedHome({ sales: 600, stock: 2 }),
    )
    const heard: string[] = []
    operations.onSnapshot(sales, ({ size }) => heard.push(`${size} sales`))
    operations.onSnapshot(stock, (snapshot) => heard.push(lineOf(snapshot)))
    expect((await getDocs(stock)).size).toBe(2)
    // Even the write to stock has to wait, though the documents of stock are there: writes are
    // carried out only when the whole log has been read.
    const written = Promise.all([setDoc(doc(stock, 'oil'), { n: 5 }), setDoc(sale('new'), { n: 5 })])
    // Asked after the write to the same document, so it must see n as 5 and not find the document
    // missing.
    const read = getDoc(sale('new')).then((sale) => heard.push(`read ${sale.get('n')}`))
    await allQuiet()
    expect(heard).toEqual(['0=1 1=1'])

    deliver()
    await Promise.all([written, read, waitForListeners(db)])
    // The listener on sales first gets the 600 documents as they were stored. Then come the two
    // writes in the order they were made, and last the read.
    expect(heard).toEqual(['0=1 1=1', '600 sales', '0=1 1=1 oil=5', '601 sales', 'read 5'])
  })

  it('gives its latest documents before the others are read, with what has become of them', async () => {
    // Only texts to be compared, so a day 40 does no harm. The leading zero keeps the order of the
    // texts that of the days.
    const days = Array.from({ length: 40 }, (_, day) => `2026-01-${String(day + 1).padStart(2, '0')}`)
    const home = memoryHome()
    const { service, server } = open(home)
    for (const date of days) {
      await service.transact((documents) => {
        for (let sale = 0; sale < 300; sale++) documents.set(`sales/${date}-${sale}`, { n: 1, date })
      })
    }
    // These come later in the log than the documents they change. The early answer is right only
    // if it takes them into account.
    await service.transact((documents) => {
      documents.update(`sales/${days[38]}-7`, { n: 7 })
      documents.delete(`sales/${days[39]}-7`)
    })
    await server.idle()

    const archived = (await home.headingsAfter(0)).filter(({ collection }) => collection)
    const read: number[] = []
    const { db, sales } = open({
      ...home,
      read(positions) {
        // Notes what is asked for, to show how little of the archive the early answer needs.
        read.push(...positions)
        return home.read(positions)
      },
    })
    const latest = operations.query(sales, operations.where('date', '>=', days[38]))
    const found = await operations.getLatestDocs(latest)
    // The last two days hold 2 × 300 sales, less the deleted one: 599. Exactly one of them carries
    // the updated n.
    expect([found?.size, found?.docs.filter((sale) => sale.get('n') === 7).length]).toEqual([599, 1])
    // Checked before anything asks for the whole collection, which would read the rest of the
    // archive as well.
    expect(archived.filter(({ position }) => read.includes(position)).length).toBeLessThan(
      archived.length / 2,
    )

    expect((await getDocs(sales)).size).toBe(40 * 300 - 1)
    // The early answer and the full one must agree in their documents and in the order of these.
    expect((await getDocs(latest)).docs.map((sale) => sale.data())).toEqual(
      found?.docs.map((sale) => sale.data()),
    )
    await waitForListeners(db)
    // Once the whole collection has been read there is no early answer to give, and callers get
    // undefined.
    expect(await operations.getLatestDocs(latest)).toBeUndefined()
  })

  it('lays what waits to be sent over it', async () => {
    const home = await aTidiedHome({ sales: 600 })
    const earlier = open(home)
    await earlier.db.setLine({ state: 'unreachable' })
    void updateDoc(earlier.sale('0'), { n: increment(1) })
    await earlier.server.idle()

    const { sale, deliver } = await openWithLarge(home)
    deliver()
    // The client starts with the line still down, so the increment is only waiting: 1 + 1 = 2 for
    // sale 0, and 1 for its neighbour. Cache.add() brings in a collection without such writes, so
    // they have to be laid over it afterwards.
    expect([(await getDoc(sale('0'))).get('n'), (await getDoc(sale('1'))).get('n')]).toEqual([2, 1])
  })
})

describe('under access rules', () => {
  // Whoever has a document under team may do anything. Signed out, the path becomes
  // team/undefined, which no test here creates. Since the rule reads that document, a change of it
  // has the listeners judged again.
  const rules: AccessRules = ({ caller }, read) => read(`team/${caller?.uid}`) !== undefined

  function openGuarded() {
    let caller: Caller | null = { uid: 'amal' }
    let tell = () => {}
    const subscribe = (onChange: () => void) => {
      tell = onChange
      return () => {}
    }
    const opened = open(memoryHome(), { rules, callers: { current: () => caller, subscribe } })
    const signIn = (next: Caller | null) => {
      // The caller is changed before the client is told, because the client asks current() when it
      // hears of the change.
      caller = next
      tell()
    }
    // Goes through the service, to which no rules apply; under these rules nobody could add the
    // first member.
    const admitAmal = () => opened.service.transact((documents) => documents.set('team/amal', {}))
    return { ...opened, signIn, admitAmal }
  }

  it('refuses a stranger everything, and opens once he has the right', async () => {
    const { sales, sale, admitAmal } = openGuarded()
    const refused = eventsOf(sales)
    // The last one updates a document that does not exist. It must be refused for the missing
    // right and not with not-found, so the answer does not tell whether the document is there.
    const answers = [getDocs(sales), getDoc(sale('a')), setDoc(sale('a'), {}), updateDoc(sale('none'), {})]
    expect(await Promise.all(answers.map(answerTo))).toEqual(Array(4).fill('permission-denied'))

    await admitAmal()
    const admitted = eventsOf(sales)
    await setDoc(sale('b'), { n: 1 })
    // A refused listener is over: it hears nothing when the right comes, and a new one is needed.
    expect({ refused, admitted }).toEqual({ refused: ['permission-denied'], admitted: ['', 'b=1'] })
  })

  it('ends a listener when the right goes, before it sees what was written with that', async () => {
    const { service, sales, admitAmal } = openGuarded()
    await admitAmal()
    const events = eventsOf(sales)
    // One batch writes the secret and takes the right away. The listener has to be judged by the
    // state after the batch before it is shown anything, so no secret=1 may appear.
    await service.transact((documents) => {
      documents.set('sales/secret', { n: 1 })
      documents.delete('team/amal')
    })
    await allQuiet()
    expect(events).toEqual(['', 'permission-denied'])
  })

  it("ends listeners at sign-out, and judges a waiting write as its writer's", async () => {
    const { db, sales, sale, signIn, admitAmal } = openGuarded()
    await admitAmal()
    await db.setLine({ state: 'unreachable' })
    const events = eventsOf(sales)
    const written = answerTo(setDoc(sale('a'), { n: 1 }))
    // Ends the listener although the line is down. The waiting write is not touched, for it
    // carries the caller who made it.
    signIn(null)
    await db.setLine({ state: 'reachable' })

    // Sent when nobody is signed in, but judged as amal's, so it is kept.
    expect(await written).toBe('kept')
    expect(events).toEqual(['cached', 'a=1 cached pending', 'permission-denied'])
  })
})

describe('in two tabs', () => {
  it('opens while the other tab holds the lock, and hears what that one writes next', async () => {
    const home = aSharedHome()
    const busy = open(home)
    await setDoc(busy.sale('a'), { n: 1 })
    let release = () => {}
    // Holds the lock until release() is called. The variable gets the real function only when the
    // lock has been granted, which allQuiet() below leaves time for.
    void home.tabs?.exclusively(() => new Promise((resolve) => (release = resolve)))
    const write = setDoc(busy.sale('a'), { n: 2 })

    // This client must open from the log without the lock. It finds a=1, as the write of 2 still
    // waits behind the lock.
    const events = eventsOf(open(home).sales)
    await allQuiet()
    expect(events).toEqual(['a=1'])
    release()
    await write
    await allQuiet()
    expect(events).toEqual(['a=1', 'a=2'])
  })

  it('loses no increment, though the log is written afresh under the other tab', async () => {
    const home = aSharedHome()
    const tabs = [open(home), open(home)]
    const events = tabs.map(({ sales }) => eventsOf(sales))
    await Promise.all(
      tabs.map(async ({ sale }) => {
        // One at a time in each tab, while both tabs run at once, so their writes can fall between
        // one another. An increment reckoned from an outdated value would leave the sum below 800.
        for (let count = 0; count < 400; count++)
          await setDoc(sale('a'), { n: increment(1) }, { merge: true })
      }),
    )
    await allQuiet()

    expect(events.map((heard) => heard.at(-1))).toEqual(['a=800', 'a=800'])
    // 800 writes have left fewer than 400 headings, which shows that the log really was written
    // afresh during the test.
    expect((await home.headingsAfter(0)).length).toBeLessThan(400)
  })

  it('misses nothing of the other tab though the storage fails it once', async () => {
    const home = aSharedHome()
    let fails = false
    const reader = open({
      ...home,
      // The flag is looked at on each call, so reading can be made to fail and work again after
      // the client has opened.
      read: (...args) => (fails ? Promise.reject(new Error('I/O')) : home.read(...args)),
    })
    const writer = open(home)
    const events = eventsOf(reader.sales)
    // The flag also names the document: false is written twice and true once, while reading fails.
    // The third write has to bring the reader both itself and what it missed.
    for (const isBad of [false, true, false]) {
      fails = isBad
      await setDoc(writer.sale(`${isBad}`), { n: increment(1) }, { merge: true })
      await allQuiet()
    }
    expect(events.at(-1)).toBe('false=2 true=1')
  })

  it('tells the writer the answers to writes that the other tab sent', async () => {
    const home = aSharedHome()
    const [writer, other] = [open(home), open(home)]
    await operations.disableNetwork(writer.db)
    const writes = [
      setDoc(writer.sale('a'), { n: increment(1) }, { merge: true }),
      updateDoc(writer.sale('b'), {}),
    ]

    // The writer's network is still disabled here, so the answers can only come from the other
    // tab, which found the writes in the shared log and sent them.
    expect(await Promise.all(writes.map(answerTo))).toEqual(['kept', 'not-found'])
    await operations.enableNetwork(writer.db)
    await allQuiet()
    // Still 1 in both tabs: when the writer is back, it does not send the increment a second time.
    expect([lineOf(await getDocs(writer.sales)), lineOf(await getDocs(other.sales))]).toEqual(['a=1', 'a=1'])
  })
})

it("stores a service's transaction whole or not at all, and lets it read its own writes", async () => {
  const { service } = open()
  const failed = service.transact((documents) => {
    // Had this write survived the error, it would pass the filter of the next transaction and
    // stand first in its result.
    documents.set('a/1/rows/x', { n: 1 })
    throw new RangeError('second thoughts')
  })
  const found = service.transact((documents) => {
    // Written from 2 down to 0, while the result comes in the order of the paths. The document
    // with 0 fails the filter, and the other two are found before the batch is stored.
    for (const n of [2, 1, 0]) documents.set(`b/${n}/rows/y`, { n })
    return documents.listGroup('rows', { field: 'n', operator: '>', value: 0 }).map(({ path }) => path)
  })

  await expect(failed).rejects.toThrow(RangeError)
  expect(await found).toEqual(['b/1/rows/y', 'b/2/rows/y'])
})
