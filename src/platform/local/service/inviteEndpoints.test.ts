/*
 * Follows invites from making to redeeming, listing and revoking, under the different roles.
 * `shop` is the business of the owner who signs up before each test. Every call is made by whoever
 * signed in last, so the `signUp`, `signUpMember` and `signInAs` lines decide whose rights are
 * tested.
 */
import { SERIES_LETTERS } from '@/core/money/paymentMethods'
import { collection, deleteDoc, doc, getDb, getDocs, setDoc } from '@/platform/database/database'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import {
  callService,
  resetBackend,
  signInAs,
  signUp,
  signUpMember,
} from '@/platform/local/testing/testBackend'
import { rosterOf } from './businesses'

let shop: string

const invite = (role: string, maxUses = 1) => callService('POST /api/invites', { role, maxUses }, shop)
/**
 * Names no business, because the code itself leads to one.
 */
const redeem = (code?: string) => callService('POST /api/invites/redeem', { code })
const revoke = (code?: string) => callService(`DELETE /api/invites/${code}`, undefined, shop)
const list = (query = '') => callService<{ invites: object[] }>(`GET /api/invites${query}`, undefined, shop)

beforeEach(async () => {
  resetBackend()
  shop = (await signUp()).uid
  await setDoc(doc(getDb(), `users/${shop}/meta/settings`), { merchantName: 'محل النور' })
})
afterEach(() => jest.useRealTimers())

it('lets as many people in as it was made for, each in a series of his own', async () => {
  const { code, pretty } = await invite('accountant', 2)
  expect(await redeem(code)).toEqual({ error: 'own_shop' })
  const invoices = collection(getDb(), `users/${shop}/invoices`)
  const joined = { shopUid: shop, shopName: 'محل النور', role: 'accountant' }

  await signUp({ name: 'سالم' })
  await expect(getDocs(invoices)).rejects.toMatchObject({ code: 'permission-denied' })
  // The code is accepted in lower case and with its dash, as somebody might type it.
  expect(await redeem(pretty?.toLowerCase())).toEqual(joined)
  // Redeeming again gives the same answer and takes no second use, or there would be no place left
  // for the next person.
  expect(await redeem(code)).toEqual(joined)
  expect((await getDocs(invoices)).empty).toBe(true)

  await signUp({ name: 'هدى' })
  expect(await redeem(code)).toEqual(joined)
  await signUp()
  expect(await redeem(code)).toEqual({ error: 'used_up' })

  const roster = await privilegedDb.read((documents) => rosterOf(documents, shop))
  // Series are given in the order of joining.
  expect(Object.fromEntries(roster.map(({ name, series }) => [name, series]))).toEqual({
    سالم: 'أ',
    هدى: 'ب',
  })
  await signInAs(shop)
  // A used invite leaves the plain list and shows only with the history.
  expect((await list()).invites).toEqual([])
  expect((await list('?include=history')).invites).toMatchObject([
    { code, uses: 2, maxUses: 2, status: 'used' },
  ])
})

it('keeps a manager to the roles that he may give, and a cashier out', async () => {
  const forPartner = await invite('partner')
  // 'owner' is no role that an invite can carry, even for the owner. 'forbidden', below, is for a
  // role that exists but is not this member's to give.
  expect(await invite('owner')).toEqual({ error: 'bad_role' })

  await signUpMember(shop, { role: 'manager' })
  const forCashier = await invite('cashier')
  expect(await invite('manager')).toEqual({ error: 'forbidden' })
  expect(await revoke(forPartner.code)).toEqual({ error: 'forbidden' })
  // The partner's invite is still active but hidden from the manager.
  expect((await list()).invites).toEqual([forCashier])

  await signUpMember(shop, { role: 'cashier' })
  expect(await list()).toEqual({ error: 'forbidden' })
  await signUp()
  expect(await invite('cashier')).toEqual({ error: 'forbidden' })
  // Naming no business puts the caller in his own, where another's code reads as unknown.
  expect(await callService(`DELETE /api/invites/${forCashier.code}`)).toEqual({ error: 'not_found' })
})

it('lapses when revoked, after a week, and when its maker is dismissed', async () => {
  jest.useFakeTimers()
  const old = await invite('cashier')
  // Exactly one week, which already counts as expired.
  jest.advanceTimersByTime(7 * 86_400_000)
  const revoked = await invite('cashier')
  await revoke(revoked.code)

  const partner = await signUpMember(shop, { role: 'partner' })
  // Made by the partner himself, who then tries to return by it after his dismissal. It is refused
  // as expired although its week has not passed.
  const wayBack = await invite('partner')
  await signInAs(shop)
  await deleteDoc(doc(getDb(), `memberships/${shop}/members/${partner.uid}`))

  await signInAs(partner.uid)
  expect(await redeem(old.code)).toEqual({ error: 'expired' })
  expect(await redeem(revoked.code)).toEqual({ error: 'not_found' })
  expect(await redeem(wayBack.code)).toEqual({ error: 'expired' })
  // Four characters cannot be a code, so this fails before any lookup.
  expect(await redeem('K7P4')).toEqual({ error: 'bad_code' })
})

it('lets nobody back in who has been in the team since it was made', async () => {
  // One person was in the team when the shared invite was made, and the other joined by it. Both
  // are dismissed, and neither may use it again, though seven or more of its nine uses remain.
  const before = await signUpMember(shop)
  await signInAs(shop)
  const shared = await invite('cashier', 9)
  const { uid } = await signUp()
  await redeem(shared.code)

  await signInAs(shop)
  for (const dismissed of [before.uid, uid])
    await deleteDoc(doc(getDb(), `memberships/${shop}/members/${dismissed}`))
  const fresh = await invite('accountant')
  await signInAs(before.uid)
  expect(await redeem(shared.code)).toEqual({ error: 'used_up' })
  await signInAs(uid)
  expect(await redeem(shared.code)).toEqual({ error: 'used_up' })
  // This invite was made after both had left, so it is open to them.
  expect(await redeem(fresh.code)).toMatchObject({ role: 'accountant' })
})

it('stops somebody who guesses codes', async () => {
  const { code } = await invite('cashier')
  await signUp()
  // Each guess has eight characters and so gets as far as the lookup. Ten are allowed, and the
  // eleventh try is stopped even though its code is right.
  for (let guess = 0; guess < 10; guess++) await redeem(`0000000${guess}`)
  expect(await redeem(code)).toEqual({ error: 'rate_limited' })
})

it('admits nobody when every series is taken', async () => {
  // The invite has to come first, since making one also asks for a free series.
  const { code } = await invite('cashier')
  for (const series of SERIES_LETTERS) await signUpMember(shop, { series })
  await signUp()
  expect(await redeem(code)).toEqual({ error: 'shop_full' })
})
