/*
 * Notes writes, settles them through their handles or through the database's answer, and checks
 * what the journal lists, counts and stores. Each test begins on fake timers as the user ali, with
 * waitForPendingWrites replaced so that its promises stay open in `waits` until the test settles
 * them. A drain asks only after a microtask, so pending steps must run before the newest wait can
 * be answered, and again before the effect shows. An earlier run is imitated by binding the
 * journal to nobody, arranging what is stored, and binding the user anew.
 */
import { doc, getDb, setDoc } from '@/platform/database/database'
import { kv } from '@/platform/device/kv'
import { openFreshDatabase, setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { contactScope, noteContact } from '@/store/sync/progress'
import { closeApp } from '@/store/testing/closedApp'
import {
  canRetry,
  dismissLanded,
  dismissRefused,
  noteWrite,
  noteWriteFailure,
  pendingWrites,
  resetPending,
  resumePending,
  retryRefused,
  setKeptSender,
  syncJournal,
  writeFailure,
} from './journal'
import { setActiveShop } from './paths'
import { refusalOf } from './refusalCode'

const sale = { kind: 'invoices', title: 'فاتورة 7', date: '2026-03-01' }
const denied = { code: 'permission-denied' }

/** Every time that the database was asked whether it has all writes. The test gives the answers. */
let waits: { resolve: () => void; reject: (error: Error) => void }[]

/**
 * Even with zero milliseconds this lets promises that are ready go on, while the clock stands
 * still.
 */
const pass = (ms = 0) => jest.advanceTimersByTimeAsync(ms)

async function confirmLastWait(): Promise<void> {
  // Without this the drain may not have asked yet, and an older wait would be answered in place of
  // its own.
  await pass()
  waits.at(-1)?.resolve()
  await pass()
}

beforeEach(() => {
  jest.useFakeTimers()
  waits = []
  jest
    .spyOn(openFreshDatabase(), 'waitForPendingWrites')
    .mockImplementation(() => new Promise((resolve, reject) => waits.push({ resolve, reject })))
  resumePending('ali')
})

afterEach(() => {
  // Comes first, because one test fixes what kv.keys gives, and the cleanup below would then go by
  // the wrong keys.
  jest.restoreAllMocks()
  resumePending()
  // Binding to nobody carries the last failure message over; this second binding clears it.
  resetPending()
  contactScope()
  for (const key of kv.keys()) kv.remove(key)
  jest.useRealTimers()
})

describe('waiting writes', () => {
  it('are all counted and the last hundred listed, until the database confirms them', async () => {
    for (let count = 1; count <= 150; count++) noteWrite({ kind: 'other', title: String(count) })
    expect(syncJournal().waiting).toHaveLength(100)
    // The list drops its oldest entry from the 101st write on, so after 150 it begins at 150 - 100
    // + 1 = 51. The count goes on regardless.
    expect(syncJournal().waiting[0]?.note.title).toBe('51')
    expect([pendingWrites(), kv.get('sabrel-unsynced-ali')]).toEqual([150, '150'])

    // One wait covers all 150: the drain reads the count after its first await, when the whole
    // loop has run.
    await confirmLastWait()
    expect([pendingWrites(), syncJournal().waiting, kv.keys(), waits.length]).toEqual([0, [], [], 1])
  })

  it('are not settled by a wait that began before the last of them', async () => {
    // Landing takes the entry off the list but leaves the count at 1, which only a drain may
    // lower.
    noteWrite().landed()
    await pass()
    noteWrite()
    await confirmLastWait()
    // The drain asked when the count was 1 and finds 2, so it clears nothing and asks again.
    expect(pendingWrites()).toBe(2)

    await confirmLastWait()
    expect(pendingWrites()).toBe(0)
  })

  it('are asked about again after a failed wait, each time after a longer pause', async () => {
    noteWrite()
    await pass()
    // The pause is 1,000 ms doubled for each failed wait before it. The millisecond held back
    // below shows that the question comes neither early nor late.
    for (const pause of [1_000, 2_000, 4_000]) {
      const asked = waits.length
      waits.at(-1)?.reject(new Error('closed'))
      await pass(pause - 1)
      expect(waits).toHaveLength(asked)
      await pass(1)
      expect(waits).toHaveLength(asked + 1)
    }
    await confirmLastWait()
    expect(pendingWrites()).toBe(0)
  })

  it("come back with their user, and are not settled by the wait of another's time", async () => {
    noteWrite(sale)
    await pass()
    resumePending('omar')
    expect(syncJournal().waiting).toEqual([])
    noteWrite()
    // This answers the drain that began for ali. It finds another binding in force and returns
    // without touching omar's count.
    waits[0]?.resolve()
    await pass()
    expect(pendingWrites()).toBe(1)

    // The count and the list come back from the device. The entry's id is still known as one of
    // this run, so it needs no look-up and the wait alone settles it.
    resumePending('ali')
    expect([pendingWrites(), syncJournal().waiting]).toMatchObject([1, [{ note: sale }]])
    await confirmLastWait()
    expect(pendingWrites()).toBe(0)
  })

  // Count and list are read with separate care: a count of 0 or an unreadable one leaves nothing
  // pending, while a usable count stands even where its list does not. 2.9 is taken as 2.
  it.each([
    { stored: 'a list without a count', count: '0', list: '[{"id":"w1","note":{}}]', pending: 0 },
    { stored: 'a broken count', count: 'many', list: '[]', pending: 0 },
    { stored: 'a broken list', count: '2.9', list: '[{', pending: 2 },
    { stored: 'a list of other things', count: '1', list: '[null, 3]', pending: 1 },
  ])('are not listed from $stored', ({ count, list, pending }) => {
    // Both keys must be there before the binding, which is when the journal reads them.
    kv.set('sabrel-unsynced-omar', count)
    kv.set('sabrel-unsynced-list-omar', list)
    resumePending('omar')
    expect([pendingWrites(), syncJournal().waiting]).toEqual([pending, []])
  })

  it('are noted even when the device has no room for the list', () => {
    jest.spyOn(console, 'warn').mockImplementation()
    // The journal stores a change before it tells its listeners, so an error that got through from
    // here would keep the entry off the list.
    jest.spyOn(kv, 'set').mockImplementation(() => {
      throw new Error('full')
    })
    noteWrite(sale)
    expect(syncJournal().waiting).toHaveLength(1)
  })

  it('are remembered after landing only when they are dated and were made out of contact', () => {
    noteWrite(sale).landed()
    // Without a date there is no period that could have been locked meanwhile, so this one is not
    // kept for the user.
    noteWrite({ kind: 'settings', title: 'الإعدادات' }).landed()
    contactScope('ali')
    // From here on a write is noted as made in contact, and the third sale lands without being
    // remembered.
    noteContact(true)
    noteWrite(sale).landed()
    expect(syncJournal()).toMatchObject({ waiting: [], landedOffline: [{ note: sale, offline: true }] })

    dismissLanded(syncJournal().landedOffline[0]?.id ?? '')
    expect(syncJournal().landedOffline).toEqual([])
  })
})

describe('writes of an earlier run', () => {
  const path = (id: string) => `users/ali/invoices/${id}`
  const entryOf = (id: string) => ({ id, at: 1, note: { ...sale, title: id }, makes: path(id) })
  const restart = (waiting: readonly object[]) => {
    // Binding the same user twice does nothing, so the journal has to go to nobody first or the
    // lists set below would not be read.
    resumePending()
    kv.set('sabrel-unsynced-ali', String(waiting.length))
    kv.set('sabrel-unsynced-list-ali', JSON.stringify(waiting))
    resumePending('ali')
  }
  const restartWith = (...ids: string[]) => restart(ids.map(entryOf))
  const refusedTitles = () => syncJournal().refused.map(({ note }) => note.title)

  it('are listed as unfinished where what they made is missing, unless somebody deleted it', async () => {
    void setDoc(doc(getDb(), path('kept')), {})
    // The document itself is missing, but its trace in the trash shows that it was deleted and not
    // lost.
    void setDoc(doc(getDb(), 'users/ali/trash/invoice-binned'), { docId: 'binned' })
    restartWith('kept', 'binned', 'deleted', 'lost')
    // Names the document as removed by a newer write. That marks the waiting entry, and marked
    // entries are left out of the look-up.
    noteWrite(sale, undefined, [path('deleted')])
    await confirmLastWait()
    await confirmLastWait()
    expect(syncJournal()).toMatchObject({
      waiting: [],
      refused: [{ note: { title: 'lost' }, code: 'unfinished' }],
    })
    expect([pendingWrites(), refusedTitles()]).toEqual([0, ['lost']])
  })

  it('leave the list once their record is there, though the app was closed again right after', async () => {
    restartWith('sale')
    await confirmLastWait()
    expect(refusedTitles()).toEqual(['sale'])
    void setDoc(doc(getDb(), path('sale')), {})
    // The new id matters, since 'sale' was looked up in this run and would not be again. Found
    // there, the entry clears the refused one that made the same document; both have `at` 1, and
    // an equal time is enough.
    restart([{ ...entryOf('sale'), id: 'saved again' }])
    await confirmLastWait()
    expect([pendingWrites(), refusedTitles()]).toEqual([0, []])
  })

  it('wait on where the line goes before they are looked up', async () => {
    restartWith('cut')
    await setDatabaseLine({ state: 'unreachable' })
    // The wait succeeds, but the records cannot be looked up without a line. The drain therefore
    // counts as failed, and the entry stays pending.
    await confirmLastWait()
    expect([pendingWrites(), refusedTitles()]).toEqual([1, []])

    await setDatabaseLine({ state: 'reachable' })
    // The first failed drain pauses for 1,000 ms before it asks again.
    await pass(1_000)
    await confirmLastWait()
    expect([pendingWrites(), refusedTitles()]).toEqual([0, ['cut']])
  })

  it('are found though another tab has written its list over theirs, and are offered again in their own business', async () => {
    const change = { does: 'set', data: { note: 'كيس' } } as const
    const steps = [{ path: path('bill'), change }]
    noteWrite(sale, path('bill'), [], () => steps)
    // Landing drops this write's copy, so only 'bill' can come back later.
    noteWrite(sale, path('kept'), [], () => steps).landed()
    const startAgain = closeApp()
    resumePending()
    startAgain()
    // With count and list gone, the copy made when the write was noted is all that tells of it.
    kv.remove('sabrel-unsynced-ali')
    kv.remove('sabrel-unsynced-list-ali')

    setActiveShop('second')
    resumePending('ali')
    expect([pendingWrites(), syncJournal().waiting]).toMatchObject([1, [{ makes: path('bill') }]])
    await confirmLastWait()
    const [entry] = syncJournal().refused
    // The steps lead to users/ali, so they can be sent only while the shop ali is open, and not
    // from 'second'.
    expect([entry, canRetry(entry?.id ?? '')]).toMatchObject([{ code: 'unfinished', steps }, false])
    setActiveShop('ali')
    expect(canRetry(entry?.id ?? '')).toBe(true)
    setActiveShop(undefined)
    expect(kv.keys()).toEqual(['sabrel-sync-refused-ali'])
  })

  it('are offered again once there is room on the list of refused ones', async () => {
    // The 21st refusal pushes out the first one, which has steps and is therefore stored as a copy
    // instead of being lost.
    for (let count = 1; count <= 21; count++) {
      const steps = [{ path: path(`${count}`), change: { does: 'set', data: {} } as const }]
      noteWrite({ ...sale, title: String(count) }, path(`${count}`)).refused(denied, undefined, steps)
    }
    // Dismissing the last entry empties the list, and that makes the journal take up the stored
    // rest.
    for (const { id } of syncJournal().refused) dismissRefused(id)
    await confirmLastWait()
    // The code is the one of the first refusal: an entry that already has a code is not relabelled
    // as unfinished.
    expect(syncJournal().refused).toMatchObject([{ note: { title: '1' }, code: 'permission' }])
  })

  it('are listed twenty at a time, until all have been seen', async () => {
    // Ids from 10 to 54 all have two digits, so their order as text is also their order as
    // numbers.
    const ids = Array.from({ length: 45 }, (_, at) => `${at + 10}`)
    restartWith(...ids)
    const seen: string[] = []
    // Each look-up lists the newest 20 of what is missing and stores the others as copies: 45
    // leave 25, then 5.
    for (const count of [20, 20, 5]) {
      await confirmLastWait()
      expect(refusedTitles()).toHaveLength(count)
      seen.push(...refusedTitles())
      for (const { id } of syncJournal().refused) dismissRefused(id)
    }
    // Newest first within each batch, and the newer batches before the older, gives the whole list
    // backwards.
    expect(seen).toEqual([...ids].reverse())
  })

  it('are all told of, also those of a long day for which the device has no room', async () => {
    const steps = (id: string) => [
      { path: path(id), change: { does: 'set', data: { note: 'x'.repeat(1_500_000) } } as const },
    ]
    for (const id of ['first', 'second']) noteWrite({ ...sale, title: id }, path(id), [], () => steps(id))
    const startAgain = closeApp()
    resumePending()
    startAgain()
    kv.remove('sabrel-unsynced-list-ali')
    resumePending('ali')
    await confirmLastWait()
    setActiveShop('ali')
    // Both are told of, but the second came back without its steps, and without them there is
    // nothing to send.
    expect(syncJournal().refused.map(({ note, id }) => [note.title, canRetry(id)])).toEqual([
      ['second', false],
      ['first', true],
    ])
    setActiveShop(undefined)
  })

  it.each([
    { what: 'whose answer kept them waiting on what seemed a good line', wait: 2_000, isSentAgain: false },
    { what: 'that were just sent again', wait: 0, isSentAgain: true },
  ])('can be sent again, also those $what', async ({ wait, isSentAgain }) => {
    contactScope('ali')
    noteContact(true)
    // On a good line a copy is stored only if no answer has come after 2,000 ms. A write that is
    // being sent again gets its copy at once, hence the wait of 0.
    const steps = [{ path: path('kept'), change: { does: 'set', data: {} } as const }]
    // The write has to be noted before anything is awaited, because the journal knows it as a
    // resent one only while the retry's synchronous part runs.
    const write = async () => noteWrite(sale, path('kept'), [], () => steps)
    if (isSentAgain) {
      noteWrite(sale).refused(denied, write)
      await retryRefused(syncJournal().refused[0]?.id ?? '')
    } else await write()
    await pass(wait)
    const startAgain = closeApp()
    resumePending()
    startAgain()
    resumePending('ali')
    await confirmLastWait()
    expect(syncJournal().refused).toMatchObject([{ note: sale, steps }])
  })

  it('are looked up beside what was kept since, also where the app was closed once more before that', async () => {
    const copies = () => kv.keys().filter((key) => key.includes('copy')).length
    restartWith('deleted and restored since')
    noteWrite(sale, undefined, [], () => []).landed()
    // The landed write keeps its copy while entries of an earlier run are still to be looked up,
    // since what it wrote or took back bears on what they left.
    expect(copies()).toBe(1)
    await confirmLastWait()
    // Once the look-up is through, the drain drops the copies that it had held back.
    expect(copies()).toBe(0)
  })

  it('are listed in their order, though several were made in one moment and the device names its keys in another', () => {
    // The clock stands still, so only the sequence in the ids tells the writes apart. Forty of
    // them pass a multiple of 36, where the base 36 number carries; its padding keeps the text
    // order right there.
    const titles = Array.from({ length: 40 }, (_, at) => `${at + 1}`)
    for (const title of titles) noteWrite({ ...sale, title }, undefined, [], () => [])
    const keys = kv.keys().reverse()
    jest.spyOn(kv, 'keys').mockReturnValue(keys)
    resumePending()
    resumePending('ali')
    expect(syncJournal().waiting.map(({ note }) => note.title)).toEqual(titles)
  })

  it('are looked up for their own user only', async () => {
    restartWith('ours')
    await pass()
    waits.at(-1)?.resolve()
    // The switch falls between the answer and the drain's next step, so the drain wakes up under
    // omar's binding and must list nothing.
    resumePending('omar')
    await pass()
    expect(refusedTitles()).toEqual([])

    // The entry was neither listed nor dropped under omar, so it is read from the device and
    // looked up now.
    resumePending('ali')
    await confirmLastWait()
    expect(refusedTitles()).toEqual(['ours'])
  })
})

describe('refused writes', () => {
  const newest = () => syncJournal().refused[0]?.id ?? ''

  it('are listed newest first, twenty at most', () => {
    for (let count = 1; count <= 21; count++)
      noteWrite({ kind: 'other', title: String(count) }).refused(denied)
    const titles = syncJournal().refused.map(({ note }) => note.title)
    // The first title falls off the end. With neither steps nor a document to look for, it gets no
    // copy either.
    expect([titles.length, titles[0], titles.at(-1), syncJournal().waiting]).toEqual([20, '21', '2', []])
  })

  it('are listed under the plain title once their entry has been cleared', async () => {
    const handle = noteWrite(sale)
    await confirmLastWait()
    // The confirmed wait has emptied the waiting list, so the refusal finds no entry and falls
    // back on the default note.
    handle.refused(denied)
    expect(syncJournal().refused).toMatchObject([{ code: 'permission', note: { title: 'تغيير في الدفتر' } }])
  })

  it('leave the list when sent again, and stay where that could not start', async () => {
    // Rejects once only: the first retry puts the entry back in its place, and the second
    // succeeds.
    const retry = jest.fn().mockRejectedValueOnce(new Error('لا يمكن'))
    noteWrite(sale).refused(denied, retry)
    noteWriteFailure(new Error('denied'))
    expect(await retryRefused(newest())).toBe('لا يمكن')
    expect(syncJournal().refused).toMatchObject([{ note: sale }])

    expect(await retryRefused(newest())).toBeUndefined()
    // The failure message goes with the last refused entry.
    expect([syncJournal().refused, writeFailure()]).toEqual([[], undefined])
  })

  it('leave the list when the user saves the same document again', () => {
    const full = { code: 'resource-exhausted' }
    noteWrite(sale, 'users/ali/invoices/7').refused(full)
    noteWrite(sale, 'users/ali/invoices/8').refused(full)
    // The audit trace of a change that met a full device is not listed, because the change itself
    // has already been told of.
    expect(noteWrite({ kind: 'audit', title: 'سجل النشاط' }).refused(full)).toBe(false)
    // The clock has not moved, so both writes have the same time. Only the refusal for document 7
    // goes, as 8 is another document.
    noteWrite(sale, 'users/ali/invoices/7').landed()
    expect(syncJournal().refused).toMatchObject([{ makes: 'users/ali/invoices/8' }])
  })

  it('cannot be sent into another business, whether refused before the switch or after it', async () => {
    const retry = jest.fn()
    noteWrite(sale).refused(denied, retry)
    const late = noteWrite(sale)
    // The same user is bound anew with no retries, which strands the one noted above. The late
    // refusal is still listed, but its retry belongs to the old binding and is not taken over.
    resetPending()
    late.refused(denied, retry)

    expect(syncJournal().refused.map(({ id }) => canRetry(id))).toEqual([false, false])
    await retryRefused(newest())
    expect(retry).not.toHaveBeenCalled()
  })

  it('can be sent again in a later run, in their own business only, and the newest at least', async () => {
    const stepsOf = (shop: string, size: number) => [
      {
        path: `users/${shop}/invoices/7`,
        change: { does: 'set', data: { note: 'x'.repeat(size) } } as const,
      },
    ]
    const send = jest.fn(async () => undefined)
    setKeptSender(send)
    // The retries given here last only for this run. After the new binding below, a write can be
    // sent only from its stored steps.
    for (const shop of ['first', 'second', 'second'])
      noteWrite(sale).refused(denied, jest.fn(), stepsOf(shop, 400_000))
    resumePending()
    resumePending('ali')

    const canSend = (shop: string) => {
      setActiveShop(shop)
      return syncJournal().refused.map(({ id }) => canRetry(id))
    }
    // Newest first, so the entry of 'first' stands last. It cannot be sent even in its own shop,
    // as the oldest has lost its steps for want of room.
    expect([canSend('first'), canSend('second')]).toEqual([
      [false, false, false],
      [true, true, false],
    ])
    // 'second' is still the open shop after the checks above, so the newest may be sent.
    await retryRefused(newest())
    expect(send).toHaveBeenCalledWith(stepsOf('second', 400_000))
    setActiveShop(undefined)
  })

  it('stay on the device beside those of another tab, and on a full one without what they wrote', () => {
    const inOtherTab = { id: 'other', at: 1, note: sale, code: 'permission' }
    // Written past the journal after it was bound, as another tab would. Storing the next refusal
    // must merge with this entry and not overwrite it.
    kv.set('sabrel-sync-refused-ali', JSON.stringify([inOtherTab]))
    jest.spyOn(console, 'warn').mockImplementation()
    // Taken before the spy replaces it, so that short texts still reach the device.
    const { set } = kv
    jest.spyOn(kv, 'set').mockImplementation((key, text) => {
      if (text.length > 1_000) throw new Error('full')
      set(key, text)
    })
    // With 1,000 characters in the note alone, a list that includes these steps is over the limit
    // and cannot be stored. This run still has them in memory.
    const steps = [
      { path: 'users/ali/invoices/7', change: { does: 'set', data: { note: 'x'.repeat(1_000) } } as const },
    ]
    noteWrite(sale).refused(denied, undefined, steps)
    expect(syncJournal().refused).toMatchObject([{ steps }])
    resumePending()
    resumePending('ali')
    expect(syncJournal().refused).toMatchObject([{ code: 'permission', note: sale }, inOtherTab])
  })

  it('are kept for their writer, and from whoever has signed in since', () => {
    const handle = noteWrite(sale)
    resumePending('omar')
    // False tells the writer's code that the user now signed in is not to hear of it. The refusal
    // goes into ali's stored list instead.
    expect(handle.refused(denied, jest.fn())).toBe(false)
    expect(syncJournal().refused).toEqual([])

    resumePending('ali')
    expect(syncJournal().refused).toMatchObject([{ note: sale, code: 'permission' }])
  })

  // A prefix before the code is ignored, and a bare string has no code at all, so even 'not-found'
  // counts as 'other'.
  it.each([
    [{ code: 'firestore/permission-denied' }, 'permission'],
    [{ code: 'failed-precondition' }, 'invalid'],
    [{ code: 'not-found' }, 'missing'],
    [{ code: 'unauthenticated' }, 'session'],
    [{ code: 'aborted' }, 'network'],
    [{ code: 'resource-exhausted' }, 'full'],
    [{ code: 'internal' }, 'other'],
    ['not-found', 'other'],
  ])('for %j are of the kind "%s"', (error, code) => {
    expect(refusalOf(error)).toBe(code)
  })
})
