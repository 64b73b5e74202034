/*
 * Runs the live store against the local test database: each test opens a business through the
 * testing helpers, changes documents, and reads the result from the shared snapshot. Writes go
 * either through the store's own functions or, with onServer, straight into the database as if
 * another device had made them. Listeners opened by startSync carry the change into the snapshot,
 * which is why most steps wait for writesAnswered or whenData before they look. The snapshot, the
 * shop state and the kv store are shared by whole modules, so the order of stopping, altering and
 * starting matters within a test.
 */
import { COLLECTIONS } from '@/core/books'
import { anExpense } from '@/core/money/testing/fixtures'
import { aProject } from '@/core/projects/testing/fixtures'
import { aCustomer, anInvoice } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { aMembership } from '@/core/team/testing/fixtures'
import { kv } from '@/platform/device/kv'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { markShotsBuild, setDemoFlag } from '@/store/demo/demoMode'
import { followUser, reopenAfterDemo } from '@/store/session/followUser'
import { getShopState, publishShopState } from '@/store/state/shopState'
import { getData, hasLoaded, storedRow, subscribeData, whenData, whenInStore } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed, writesAnswered } from '@/store/testing/testBusiness'
import { counterDoc, settingsDoc, userDoc } from '@/store/writes/paths'
import { mergeDoc, putDoc, removeDoc } from '@/store/writes/primitives'
import { getCurrentConfig } from './currentConfig'
import { isServerFresh } from './freshness'
import { isPersonalSynced, isSiteScoped, seedStore, startSync, stopSync } from './sync'

/**
 * Undefined stays undefined, so a collection that has not arrived is told apart from one that is
 * empty.
 */
const idsOf = (rows: readonly { id: string }[] | undefined) => rows?.map(({ id }) => id)

/**
 * Merges, so a member's row keeps its role when only its projects are written. It returns once the
 * writes are answered, though a restart that the change sets off may need a further wait.
 */
async function onServer(path: string, fields: object) {
  await privilegedDb.transact((documents) => documents.set(path, fields, { merge: true }))
  await writesAnswered()
}

describe('the live books', () => {
  it('hold every collection, and change only where the database did', async () => {
    const { shop } = await openTestBusiness({
      customers: [aCustomer({ id: 'a' }), aCustomer({ id: 'c' })],
      invoices: [anInvoice()],
    })
    const before = getData()
    // An empty list is truthy and passes here; only a collection that is still absent would be
    // named.
    expect(COLLECTIONS.filter((name) => !before[name])).toEqual([])

    await putDoc('customers', aCustomer({ id: 'b' }))
    const after = getData()
    expect(idsOf(after.customers)).toEqual(['a', 'b', 'c'])
    // Row "c" moved from index 1 to index 2 and must still be the same object. Identity is what
    // lets a reader skip rows that did not change.
    expect(after.customers?.[2]).toBe(before.customers?.[1])
    expect(after.invoices).toBe(before.invoices)

    // The server's acknowledgement is no change, and neither is opening what is open.
    await writesAnswered()
    // The shop is already open, so startSync returns before it stops or publishes anything.
    startSync(shop)
    expect(getData()).toBe(after)
  })

  it('keep the parts of the settings that a write did not touch', async () => {
    await openTestBusiness({ settings: { theme: { preset: 'sea' }, modules: ['kitchen'] } })
    const before = getData().settings
    await mergeDoc(settingsDoc(), { nextNumber: 8 })
    expect(getData().settings).toMatchObject({ nextNumber: 8, decimals: 3 })
    // Compared by identity: an equal copy of the theme would count as a change for whoever reads
    // only that part.
    expect(getData().settings?.theme).toBe(before?.theme)
    expect(getData().settings?.modules).toBe(before?.modules)
  })

  it('round stock, and leave out the stub of a record that was deleted elsewhere', async () => {
    await openTestBusiness({
      catalog: [aProduct({ id: 'a', stock: 2.0004 }), aProduct({ id: 'c', stock: 1.0625 })],
    })
    // Merging into an id that does not exist creates a document with nothing but its stock, as a
    // late stock change does after a deletion elsewhere. It must not show up as a product.
    await mergeDoc(userDoc('catalog', 'b'), { stock: 4 })
    // Three decimals are kept: 2.0004 becomes 2 and 1.0625 becomes 1.063. The stub's 4 is missing
    // from the list.
    expect(getData().catalog?.map(({ stock }) => stock)).toEqual([2, 1.063])
    expect(storedRow('catalog', 'c')).toBeDefined()

    await removeDoc('catalog', 'c')
    expect(idsOf(getData().catalog)).toEqual(['a'])
    expect(storedRow('catalog', 'c')).toBeUndefined()
  })

  it('can be waited for, within a limit', async () => {
    await openTestBusiness()
    const arrival = whenInStore('invoices', ['late'])
    await seed({ invoices: [anInvoice({ id: 'late' })] })
    expect(await arrival).toBe(true)
    // Every id has to be there: "late" already is, "never" is not, so the wait runs out and ends
    // with false instead of throwing.
    expect(await whenInStore('invoices', ['late', 'never'], 5)).toBe(false)
  })

  it('carry the remote configuration, which outlasts them', async () => {
    await openTestBusiness()
    expect(getData().assistantTools).toBeUndefined()
    await onServer('config/app', { trashDays: 30 })
    await onServer('config/assistantTools', { tools: [{ id: 'p12345', title: 'الأكثر مبيعًا', spec: {} }] })
    // The document holds only trashDays; minBuild is filled in beside it, so a partial
    // configuration is still usable.
    expect(getData().appConfig).toMatchObject({ trashDays: 30, minBuild: { ios: 0 } })
    expect(idsOf(getData().assistantTools)).toEqual(['p12345'])
    // Empties the snapshot, so the value read next can only come from what currentConfig keeps for
    // itself.
    stopSync()
    expect(getCurrentConfig().trashDays).toBe(30)
  })

  it('are fresh only while the server vouches for them', async () => {
    await openTestBusiness()
    expect(isServerFresh(['expenses', 'trail', 'settings'])).toBe(true)
    await setDatabaseLine({ state: 'unreachable' })
    expect(isServerFresh(['expenses'])).toBe(false)
  })

  it("hold a member's own counters, and none for the owner", async () => {
    await openTestBusiness()
    // Undefined means that nobody listens: startSync follows counters only when the user's uid
    // differs from the shop's. Null, below, means that the listener answered and there is no
    // document yet.
    expect(getData().counters).toBeUndefined()
    await continueAs('cashier')
    expect(getData().counters).toBeNull()
    await mergeDoc(counterDoc(), { nextNumber: 2 })
    expect(getData().counters).toEqual({ nextNumber: 2 })
  })
})

describe('the first load', () => {
  it('is not done by the cache, nor by a restart in its middle', async () => {
    const { shop, owner } = await openTestBusiness({ invoices: [anInvoice()] })
    // The key names the shop and then the user. An owner's uid is his shop's id, hence the same
    // value twice.
    const doneKey = `sabrel-first-sync-${shop}-${shop}`
    // Comes first, because startSync does nothing for a shop that is still open and would not look
    // at the removed key.
    stopSync()
    kv.remove(doneKey)
    await setDatabaseLine({ state: 'unreachable' })
    startSync(shop)

    // Closes and reopens the books while the load begun above is unfinished. Having begun is what
    // separates this case from the next test, where followUser may take the books as loaded
    // before.
    await followUser(owner)
    await whenData(({ invoices }) => invoices !== undefined)
    // The invoices are readable from the cache by now, yet the load counts as done only when the
    // server has answered.
    expect([getShopState().firstSyncDone, kv.get(doneKey)]).toEqual([false, null])

    await setDatabaseLine({ state: 'reachable' })
    await writesAnswered()
    expect([getShopState().firstSyncDone, kv.get(doneKey)]).toEqual([true, '1'])
  })

  it('is spared a phone that held the books before loads were counted', async () => {
    const { shop, owner } = await openTestBusiness()
    kv.remove(`sabrel-first-sync-${shop}-${shop}`)
    await setDatabaseLine({ state: 'unreachable' })
    // No load was begun since the key was removed, so the offline phone is not kept waiting for a
    // server it cannot reach.
    await followUser(owner)
    expect(getShopState().firstSyncDone).toBe(true)
  })
})

describe('staff files', () => {
  it('look empty without the right, load when it is given, and go when it is taken', async () => {
    const { shop } = await openTestBusiness()
    await onServer(`users/${shop}/hrFiles/e1`, { id: 'e1' })
    const { uid } = await continueAs('cashier')
    const grant = (manageExpenses: boolean) =>
      onServer(`memberships/${shop}/members/${uid}`, { grants: { manageExpenses } })
    // Without the right the list is empty rather than absent, so screens need no special case;
    // hasLoaded alone tells that nothing was fetched.
    expect([getData().hrFiles, hasLoaded('hrFiles')]).toEqual([[], false])

    await grant(true)
    expect(await whenData(() => hasLoaded('hrFiles'))).toBe(true)
    expect(idsOf(getData().hrFiles)).toEqual(['e1'])

    await grant(false)
    expect([getData().hrFiles, hasLoaded('hrFiles')]).toEqual([[], false])
  })
})

describe('a site engineer', () => {
  it('gets his projects and his custody, and the books follow his row', async () => {
    const { shop } = await openTestBusiness({
      projects: ['p1', 'p2', 'p3'].map((id) => aProject({ id })),
      invoices: [anInvoice()],
    })
    // Out of order and with a double on purpose: the scope must come out as p1, p2.
    const { uid } = await continueAs('engineer', { projects: ['p2', 'p1', 'p1'] })
    await seed({
      expenses: [
        anExpense({ id: 'both', projectId: 'p1', custodyHolder: uid }),
        anExpense({ id: 'foreign', projectId: 'p3' }),
      ],
    })
    expect(isSiteScoped()).toBe(true)
    expect([idsOf(getData().projects), idsOf(getData().expenses), getData().invoices]).toEqual([
      ['p1', 'p2'],
      ['both'],
      [],
    ])

    // With no projects left he is still an engineer: the scope is an empty list, not undefined,
    // which would open all the books to him. His custody is still followed, so expenses arrive
    // again after the restart.
    await onServer(`memberships/${shop}/members/${uid}`, { projects: [] })
    await whenData(({ expenses }) => expenses !== undefined)
    expect([isSiteScoped(), getData().projects, kv.get(`sabrel-site-scope-${shop}-${uid}`)]).toEqual([
      true,
      [],
      '[]',
    ])

    const isLoading = () => whenData(() => getShopState().firstSyncDone === false)
    // Of another project this phone holds nothing yet: half of it would show paid wages as owed.
    const loadsMore = isLoading()
    await onServer(`memberships/${shop}/members/${uid}`, { projects: ['p3'] })
    expect(await loadsMore).toBe(true)
    expect(await whenData(({ isComplete }) => isComplete === true)).toBe(true)
    // One expense comes by custody ("both"), the other by the new project p3 ("foreign").
    expect(getData().expenses).toHaveLength(2)

    const loadsAnew = isLoading()
    // Leaving the engineer's role removes the scope altogether, which is wider than any list of
    // projects, so the first load is forgotten and counted again.
    await onServer(`memberships/${shop}/members/${uid}`, { role: 'accountant' })
    expect(await loadsAnew).toBe(true)
    expect(await whenData(({ invoices }) => invoices?.length === 1)).toBe(true)
    expect(isSiteScoped()).toBe(false)
  })
})

describe('a personal space', () => {
  it('opens anew on its own collections when the settings say what it is', async () => {
    await openTestBusiness({ invoices: [anInvoice()] })
    await seed({ settings: { businessType: 'personal' } })
    // The restart runs in a later timer task, after the settings listener has finished, so both
    // conditions have to be waited for.
    expect(await whenData(() => isPersonalSynced() && hasLoaded('pfTxns'))).toBe(true)
    expect(getData().invoices).toEqual([])
  })

  it('does not open over and over where roster and settings disagree', async () => {
    const { shop } = await openTestBusiness()
    // The roster says personal while the settings do not. Comparing the open books with the
    // settings alone would restart them after each arrival.
    publishShopState({ memberships: [aMembership({ shopUid: shop, owner: true, kind: 'personal' })] })
    stopSync()
    startSync(shop)
    await whenData(({ settings }) => settings !== undefined)
    // A restart empties the snapshot, so settings turning undefined within the limit would betray
    // one. Running out of time is the success here.
    expect(await whenData(({ settings }) => settings === undefined, 30)).toBe(false)
  })
})

describe('a demo', () => {
  it('takes the place of the real books, keeps its writes, and gives the real ones back', async () => {
    const { shop } = await openTestBusiness({ customers: [aCustomer({ id: 'real' })] })
    // Has to precede seedStore, which returns without filling anything unless demoAllowed() holds.
    markShotsBuild()
    seedStore({ customers: [aCustomer({ id: 'shown' })], catalog: [] })
    setDemoFlag(true)
    // Both calls return at once while the store is seeded, so the demo's rows survive them.
    stopSync()
    startSync(shop)
    await seed({ customers: [aCustomer({ id: 'elsewhere' })] })
    expect(idsOf(getData().customers)).toEqual(['shown'])

    const heard = jest.fn()
    const unsubscribe = subscribeData(heard)
    await putDoc('catalog', aProduct({ id: 'p1', stock: 1.0625 }))
    // Unsubscribes before the settings are written, so the single call counted below belongs to
    // the product alone.
    unsubscribe()
    await mergeDoc(settingsDoc(), { decimals: 2 })
    expect(heard).toHaveBeenCalledTimes(1)
    expect(getData()).toMatchObject({
      catalog: [{ id: 'p1', stock: 1.063 }],
      settings: { decimals: 2, key: 'app' },
    })

    // The flag goes first; reopenAfterDemo then empties the seeded store and follows the signed-in
    // user again.
    setDemoFlag(false)
    await reopenAfterDemo()
    await whenInStore('customers', ['real'])
    // "elsewhere" reached the database during the demo and appears now, while "shown" lived only
    // in the store and is gone.
    expect(idsOf(getData().customers)).toEqual(['elsewhere', 'real'])
  })
})
