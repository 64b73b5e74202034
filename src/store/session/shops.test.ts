/*
 * Follows which business is open through sign-in, switching, reloads, removal from a roster,
 * sign-out and deletion. Every test starts in a fresh business whose id is also its owner's uid,
 * so `shop` serves as both. Rosters are changed behind the client's back with privilegedDb, and
 * the tests then wait for the shop state to follow. Choices outlast a sign-out in two places, the
 * device's kv and the tab's mockWindow, and several cases turn on which of them wins.
 */
import { aCustomer, anInvoice } from '@/core/sales/testing/fixtures'
import type { ShopMembership } from '@/core/team/membership'
import { aMembership } from '@/core/team/testing/fixtures'
import { kv } from '@/platform/device/kv'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { callService, signUp } from '@/platform/local/testing/testBackend'
import { getFirebaseAuth } from '@/platform/signIn/auth'
import type { User } from '@/platform/signIn/types'
import { whenCell } from '@/store/base/cell'
import { setDemoFlag } from '@/store/demo/demoMode'
import { getShopState, type ShopState, subscribeShops } from '@/store/state/shopState'
import { getData } from '@/store/state/snapshot'
import { getActingRole } from '@/store/team/capabilities'
import { continueAs, openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { currentActor, ownsShop } from '@/store/writes/paths'
import { followUser } from './followUser'
import { expectBusinessGone } from './memberships'
import { afterBusinessDeleted, openNewBusiness } from './ownBusinesses'
import { hasDecided, rememberDecided, rememberShop } from './remembered'
import { beforeSignOut, signOutUser } from './signOut'
import { chooseShop, switchShop } from './switching'
import { readUsage } from './usage'

/** What the tab in front keeps. */
let mockWindow = new Map<string, string>()

// Jest lifts this call above the imports and lets its factory name only outer variables that begin
// with "mock". The map is looked up at each call, so assigning another one to mockWindow puts a
// different tab in front.
jest.mock('@/platform/device/windowStore', () => ({
  windowStore: () => ({
    getItem: (key: string) => mockWindow.get(key) ?? null,
    setItem: (key: string, value: string) => void mockWindow.set(key, value),
    removeItem: (key: string) => void mockWindow.delete(key),
  }),
}))

const whenShops = (holds: (state: ShopState) => unknown) =>
  whenCell({ get: getShopState, subscribe: subscribeShops }, (state) => Boolean(holds(state)))

/**
 * Acts as the server would: the row takes the fixture's defaults with the given fields over them,
 * and null deletes it. It returns once the writes are answered, so callers can look at the state
 * straight away.
 */
async function changeRow(shop: string, uid: string, fields: Partial<ShopMembership> | null) {
  const path = `memberships/${shop}/members/${uid}`
  await privilegedDb.transact((documents) =>
    fields ? documents.set(path, aMembership({ uid, shopUid: shop, ...fields })) : documents.delete(path),
  )
  await writesAnswered()
}

/** Somebody who works in the business and has never opened it on this phone. */
async function aNewcomer(shop: string, own: { invoices: number; isSetUp: boolean }): Promise<User> {
  await followUser(null)
  const user = await signUp()
  await changeRow(shop, user.uid, {})
  await privilegedDb.transact((documents) => {
    // isStaffOnly reads this flag: unless it is true, the user counts as one who works only for
    // others, however many invoices he has.
    documents.set(`users/${user.uid}/meta/settings`, { onboarded: own.isSetUp })
    for (let at = 0; at < own.invoices; at++)
      documents.set(`users/${user.uid}/invoices/${at}`, { id: `${at}` })
  })
  return user
}

/**
 * settleOpening publishes the usage and then decides without a further wait, so a test that
 * resumes after this finds the decision made.
 */
const decisionMade = () => whenShops(({ usage }) => Object.keys(usage).length > 0)

let shop: string

beforeEach(async () => {
  shop = (await openTestBusiness({ invoices: [anInvoice()] })).shop
})

afterEach(() => {
  jest.restoreAllMocks()
  jest.useRealTimers()
})

describe('at sign-in, somebody who works for another', () => {
  // Without a set-up or without invoices, his own business is left aside and hidden. Five invoices
  // are still a mere trial: the other business opens, but his own stays in sight. At 12,000 ms the
  // time is no longer below the limit, so nothing opens by itself. An earlier choice of his own
  // outweighs its being empty.
  it.each([
    { who: 'never set his own up', invoices: 6, isSetUp: false, opens: 'theirs', ownHidden: true },
    { who: 'never used his own', invoices: 0, isSetUp: true, opens: 'theirs', ownHidden: true },
    { who: 'only tried his own', invoices: 5, isSetUp: true, opens: 'theirs', ownHidden: false },
    {
      who: 'tried his own, on a slow line',
      invoices: 5,
      isSetUp: true,
      lateBy: 12_000,
      opens: 'own',
      ownHidden: false,
    },
    {
      who: 'chose his empty own before',
      invoices: 0,
      isSetUp: true,
      hasChosen: true,
      opens: 'own',
      ownHidden: false,
    },
  ])('and $who is in $opens', async ({ opens, ownHidden, hasChosen, lateBy = 0, ...own }) => {
    const user = await aNewcomer(shop, own)
    // Both are needed, as settleOpening asks whether he has decided and whether the remembered
    // business is his own.
    if (hasChosen) {
      rememberDecided(user.uid)
      rememberShop(user.uid, user.uid)
    }
    const signingIn = followUser(user)
    // The clock is moved only after followUser has started, so his appearance is noted at the real
    // time and the decision falls lateBy milliseconds later.
    jest.spyOn(Date, 'now').mockReturnValue(Date.now() + lateBy)
    await signingIn
    await decisionMade()
    expect(getShopState()).toMatchObject({
      activeShopUid: opens === 'own' ? user.uid : shop,
      ownHidden,
      choice: undefined,
    })
  })

  it('and works in his own too is asked, until he has chosen', async () => {
    const user = await aNewcomer(shop, { invoices: 6, isSetUp: true })
    await followUser(user)
    await decisionMade()
    expect(getShopState().choice).toEqual([user.uid, shop])

    chooseShop(shop, 'محل النور')
    expect(getShopState()).toMatchObject({ choice: undefined, switchingTo: shop, switchingName: 'محل النور' })
    // The former books leave the store at once, before those of the chosen business arrive.
    // Undefined means not loaded, which an empty list would not.
    expect(getData().invoices).toBeUndefined()
    await whenShops(({ switchingTo }) => !switchingTo)
    expect(getData().invoices).toHaveLength(1)
    expect(hasDecided(user.uid)).toBe(true)
  })
})

describe('the next person on the phone', () => {
  it('is never shown the business that the last one chose', async () => {
    // Collects the open business at every change, since showing the wrong one for a moment would
    // already be a failure that the end state hides.
    const opened = new Set<string | undefined>()
    const stranger = await signUp()
    const signingIn = followUser(stranger)
    const unsubscribe = subscribeShops(() => opened.add(getShopState().activeShopUid))
    await signingIn
    unsubscribe()
    expect(opened).not.toContain(shop)
    expect(getShopState().activeShopUid).toBe(stranger.uid)
  })
})

describe('a switch', () => {
  it('shows no cover for the open business, and lifts it after four seconds at the latest', async () => {
    switchShop(shop)
    expect(getShopState().switchingTo).toBeUndefined()

    // The timers are replaced before the switch, so that the one that lifts the cover is under the
    // test's control.
    jest.useFakeTimers()
    switchShop('refused-shop')
    await jest.advanceTimersByTimeAsync(3_999)
    expect(getShopState().switchingTo).toBe('refused-shop')
    await jest.advanceTimersByTimeAsync(1)
    expect(getShopState().switchingTo).toBeUndefined()
  })
})

describe('a tab that is loaded anew', () => {
  // Following nobody and then the same user drops the state in memory, while kv and mockWindow
  // keep what they hold, as they would over a page load.
  const reload = async () => {
    const { currentUser } = getFirebaseAuth()
    await followUser(null)
    await followUser(currentUser)
    return getShopState().activeShopUid
  }

  it('stays in its business while another has been opened in a second tab, with which the next one begins', async () => {
    const { shop: second = '' } = await callService('POST /api/business', { name: 'الفرع' })
    await whenShops(({ memberships }) => memberships?.length)
    // Nobody has chosen his only business: it has opened by itself.
    kv.remove('sabrel-active-shop')
    mockWindow.clear()
    expect(await reload()).toBe(shop)

    // The first tab's map already names `shop`, because stayInWindow noted it on opening. The
    // choice in the second tab writes `second` to its own map and to kv. Back in the first tab the
    // map wins over kv, and a third, empty one falls back to kv.
    const firstTab = mockWindow
    mockWindow = new Map()
    chooseShop(second)
    expect(await reload()).toBe(second)
    mockWindow = firstTab
    expect(await reload()).toBe(shop)
    mockWindow = new Map()
    expect(await reload()).toBe(second)
  })

  it('is in his own business when he has been removed from the one it had open', async () => {
    const { uid } = await continueAs('cashier')
    expect(await reload()).toBe(shop)
    await followUser(null)
    // The row goes while nobody is followed, so the removal comes to light only after the
    // remembered business has been opened again.
    await changeRow(shop, uid, null)
    await followUser(getFirebaseAuth().currentUser)
    expect(await whenShops(({ activeShopUid }) => activeShopUid === uid)).toBe(true)
    expect(await reload()).toBe(uid)
  })
})

describe('a member', () => {
  it('who is removed is told from what, and is back in his own business', async () => {
    const { uid } = await continueAs('cashier', { shopName: 'محل النور' })
    await changeRow(shop, uid, null)
    expect(getShopState()).toMatchObject({ activeShopUid: uid, removedFrom: 'محل النور' })
  })

  it('is not taken for removed by a cache that holds no rows', async () => {
    const user = await continueAs('cashier')
    await followUser(null)
    await changeRow(shop, user.uid, null)
    await setDatabaseLine({ state: 'unreachable' })
    await followUser(user)
    await writesAnswered()
    // Undefined memberships mean that the roster is not known yet. Only an answer from the server
    // may move him out, and it comes once the line is back.
    expect(getShopState()).toMatchObject({ activeShopUid: shop, memberships: undefined })

    await setDatabaseLine({ state: 'reachable' })
    expect(await whenShops(({ activeShopUid }) => activeShopUid === user.uid)).toBe(true)
  })

  it('is signed out by a reset that is later than his session, after the steps that need him signed in', async () => {
    const { uid } = await continueAs('cashier')
    const seenBy: unknown[] = []
    const withdraw = beforeSignOut(() => void seenBy.push(getFirebaseAuth().currentUser?.uid))
    const resetAt = async (offset: number) => {
      await changeRow(shop, uid, { signedOutAt: new Date(Date.now() + offset).toISOString() })
      // Nothing here can await the sign-out that the row sets off, so it is given a moment of real
      // time.
      await new Promise((resolve) => setTimeout(resolve, 20))
      return getFirebaseAuth().currentUser?.uid
    }
    expect([await resetAt(-60_000), await resetAt(60_000)]).toEqual([uid, undefined])
    // The step ran once, for the later reset alone, and still saw the user signed in.
    expect(seenBy).toEqual([uid])
    withdraw()
  })
})

describe('signing out', () => {
  it('is refused in a demo, whose visitor would end his own session unseen', async () => {
    setDemoFlag(true)
    await expect(signOutUser()).rejects.toThrow('النسخة التجريبية')
    setDemoFlag(false)
    expect(getFirebaseAuth().currentUser).not.toBeNull()
  })

  it('waits four seconds at most for a step, and goes on past one that fails', async () => {
    jest.useFakeTimers()
    const withdrawals = [
      beforeSignOut(() => new Promise(() => {})),
      beforeSignOut(() => Promise.reject(new Error())),
    ]
    // Not awaited yet: it hangs on a step that never settles, until the test itself moves the
    // timers to four seconds.
    const signingOut = signOutUser()
    await jest.advanceTimersByTimeAsync(3_999)
    expect(getFirebaseAuth().currentUser).not.toBeNull()
    await jest.advanceTimersByTimeAsync(1)
    await signingOut
    expect(getFirebaseAuth().currentUser).toBeNull()
    for (const withdraw of withdrawals) withdraw()
  })

  it('empties the store and keeps the remembered business', async () => {
    await followUser(null)
    expect([getData(), currentActor(), kv.get('sabrel-active-shop')]).toEqual([{}, undefined, shop])
    expect(getShopState()).toEqual({ ownHidden: false, usage: {} })
  })
})

describe("an owner's further business", () => {
  it('is his before the server lists it, and its deletion is no removal', async () => {
    openNewBusiness('second', 'الفرع')
    expect([getShopState().activeShopUid, getActingRole().role, ownsShop()]).toEqual([
      'second',
      'owner',
      true,
    ])
    // A roster that lists `third` but not yet `second` must not be read as a removal from
    // `second`.
    await changeRow('third', shop, { owner: true })
    expect(getShopState().activeShopUid).toBe('second')

    await changeRow('second', shop, { owner: true, role: 'partner' })
    // The server's row for `second` takes the place of the provisional one, so there are two rows
    // and not three.
    expect(getShopState().memberships).toHaveLength(2)

    // Announced beforehand, the loss of the row neither moves him nor sets removedFrom. It is
    // afterBusinessDeleted that takes him to his first business, as that one is not hidden.
    expectBusinessGone('second')
    await changeRow('second', shop, null)
    expect(getShopState().activeShopUid).toBe('second')
    afterBusinessDeleted()
    expect(getShopState()).toMatchObject({ activeShopUid: shop, removedFrom: undefined })
  })

  it('may turn out to be his first one, which no roster lists', () => {
    openNewBusiness('second', 'الفرع')
    openNewBusiness(shop, 'محفظتي')
    expect(getShopState().activeShopUid).toBe(shop)
    expect(getShopState().memberships?.map(({ shopUid }) => shopUid)).toEqual(['second'])
  })

  it('takes over when his first is deleted', async () => {
    const second = (await callService('POST /api/business', { name: 'الفرع' })).shop
    // The next business is picked from the rows at hand, so the new one must be listed before the
    // first is deleted.
    await whenShops(({ memberships }) => memberships?.length)
    afterBusinessDeleted()
    expect(getShopState()).toMatchObject({ activeShopUid: second, ownHidden: true })
    // His earlier decision is withdrawn along with the business, so the next opening is weighed
    // afresh.
    expect(hasDecided(shop)).toBe(false)
  })
})

describe('readUsage', () => {
  it('counts up to six, and does not take an empty cache for an empty business', async () => {
    const customers = Array.from({ length: 9 }, (_, at) => aCustomer({ id: `c${at}` }))
    const busy = await openTestBusiness({ customers })
    expect(await readUsage(busy.shop)).toEqual({ invoices: 0, products: 0, customers: 6 })

    const empty = await openTestBusiness()
    await setDatabaseLine({ state: 'unreachable' })
    // Zeros would make a business that merely could not be read look unused.
    expect(await readUsage(empty.shop)).toBeUndefined()
  })
})
