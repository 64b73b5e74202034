/*
 * Checks that paths and ownership follow the state at the moment of the call: the demo flag
 * outranks the open business, which outranks the user's own uid. The same reference functions are
 * called again after each change of state, so a value remembered from an earlier call would fail
 * here.
 */
import { LedgerRefusal } from '@/core/values/refusal'
import { resetBackend, signUp } from '@/platform/local/testing/testBackend'
import { setDemoFlag } from '@/store/demo/demoMode'
import {
  counterDoc,
  ownsShop,
  refAt,
  setActiveShop,
  setOwnedShops,
  settingsDoc,
  shopUid,
  userCol,
  userDoc,
} from './paths'

// The open and owned businesses and the demo flag outlive a test, so each is put back.
beforeEach(() => {
  resetBackend()
  setActiveShop(undefined)
  setOwnedShops([])
  setDemoFlag(false)
})

it('has no business while nobody is signed in', () => {
  expect(shopUid()).toBeUndefined()
  expect(() => userCol('invoices')).toThrow('لا يمكن الحفظ قبل تسجيل الدخول.')
})

it("leads to the user's own business, then to the open one, and in a demo to neither", async () => {
  const { uid } = await signUp()
  expect(userDoc('invoices', 'x').path).toBe(`users/${uid}/invoices/x`)

  setActiveShop('market')
  expect(counterDoc().path).toBe(`users/market/counters/${uid}`)

  setDemoFlag(true)
  expect(counterDoc()).toEqual({ path: 'users/demo/counters/demo', id: 'demo', type: 'document', demo: true })
  expect(settingsDoc('named').path).toBe('users/named/meta/settings')
})

it('tells the businesses that the user owns from those that he works in', async () => {
  const { uid } = await signUp()
  setOwnedShops(['second'])
  setActiveShop('market')
  expect([uid, 'second', 'market', undefined].map((shop) => ownsShop(shop))).toEqual([
    true,
    true,
    false,
    false,
  ])
})

// The business is given outright, because looking it up while signed out would throw a
// LedgerRefusal too and hide an accepted id.
it.each(['', '.', '..', 'a/payments/b', '/a', undefined])('refuses the id %j', (id) => {
  expect(() => userDoc('invoices', id as string, 'market')).toThrow(LedgerRefusal)
  expect(() => refAt('users', 'market', 'trash', id as string)).toThrow(LedgerRefusal)
})
