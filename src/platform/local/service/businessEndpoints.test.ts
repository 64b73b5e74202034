/*
 * Runs the business and account endpoints against the local backend and then looks into the stored
 * documents to see what was made, kept or erased. `write` goes through the access rules as the
 * signed-in user, while `stored` and `tracesOf` read past them, so a test can also see what no
 * phone may. Signing somebody up signs him in, so the order of sign-ups decides who makes the next
 * call.
 */
import { doc, getDb, serverTimestamp, setDoc } from '@/platform/database/database'
import { deviceServer, privilegedDb } from '@/platform/local/database/deviceServer'
import { pathOf } from '@/platform/local/database/paths'
import {
  callService,
  resetBackend,
  signInAs,
  signUp,
  signUpMember,
} from '@/platform/local/testing/testBackend'

const PERSONAL = { kind: 'personal', name: 'محفظتي' }

const start = (body: object) => callService('POST /api/business', body)
/**
 * Reads with the service's rights, so a missing document shows as undefined and not as a refusal.
 */
const stored = (path: string) => privilegedDb.read((documents) => documents.get(path))
const write = (path: string, data = {}) => setDoc(doc(getDb(), path), data)

/** The paths of all documents that mention the id, in their path or in a field. */
const tracesOf = (id: string) =>
  [...deviceServer().documents.all()]
    .filter((doc) => JSON.stringify([pathOf(doc), doc.data]).includes(id))
    .map(pathOf)

beforeEach(resetBackend)

it("starts another business with its owner's row and its name, and lets him write there", async () => {
  const { uid } = await signUp()
  // The spaces around the name are there to be trimmed, in the row and in the settings alike.
  const { shop } = await start({ name: ' الفرع ' })

  expect(await stored(`memberships/${shop}/members/${uid}`)).toMatchObject({
    uid,
    shopUid: shop,
    role: 'partner',
    owner: true,
    shopName: 'الفرع',
  })
  expect(await stored(`users/${shop}/meta/settings`)).toEqual({ key: 'app', merchantName: 'الفرع' })
  // Shows that the access rules accept the row the service has just written: its role is
  // `partner`, its `owner` flag is true.
  await expect(write(`users/${shop}/hrFiles/first`)).resolves.toBeUndefined()
})

it('refuses a business without a name, and an eleventh', async () => {
  await signUp()
  expect(await start({ name: ' ' })).toEqual({ error: 'bad_name' })
  // The user's own book counts as the first business, so nine of the ten starts succeed and the
  // last would make an eleventh. They are sent together to show that the limit holds for
  // simultaneous calls too.
  const answers = await Promise.all(Array.from({ length: 10 }, () => start({ name: 'فرع' })))
  expect(answers.filter(({ error }) => error)).toEqual([{ error: 'too_many' }])
})

describe('the personal space', () => {
  it('is made once, and takes no team', async () => {
    const { uid } = await signUp()
    const { shop } = await start(PERSONAL)

    expect(await stored(`memberships/${shop}/members/${uid}`)).toMatchObject({
      kind: 'personal',
      owner: true,
    })
    expect(await stored(`users/${shop}/meta/settings`)).toMatchObject({ businessType: 'personal' })
    // Asking again is no error: the space made before is handed back. Only asking for it in the
    // own book, when it already lies elsewhere, is a conflict.
    expect(await start(PERSONAL)).toEqual({ shop, name: 'محفظتي', existing: true })
    expect(await start({ ...PERSONAL, here: true })).toEqual({ error: 'already_personal' })
    expect(await callService('POST /api/invites', { role: 'cashier' }, shop)).toEqual({ error: 'forbidden' })
  })

  it("takes the place of the user's own book only while that is empty", async () => {
    const busy = await signUp()
    // One customer is enough for the own book to count as in use.
    await write(`users/${busy.uid}/customers/first`)
    expect(await start({ ...PERSONAL, here: true })).toEqual({ error: 'not_empty' })

    const { uid } = await signUp()
    // The own book is turned into the space, so its id is the user's uid and no new one is made.
    expect(await start({ ...PERSONAL, here: true })).toEqual({ shop: uid, name: 'محفظتي' })
    expect(await start(PERSONAL)).toMatchObject({ shop: uid, existing: true })
  })
})

it('deletes a business for its owner alone, by its name, and leaves nothing of it', async () => {
  const owner = await signUp()
  // Lies in the owner's own book, which has to survive the deletion of his other business.
  await write(`users/${owner.uid}/invoices/kept`)
  const { shop = '' } = await start({ name: 'مكتبة الأمل' })
  await callService('POST /api/invites', { role: 'cashier' }, shop)
  const remove = (confirmName: string) => callService('POST /api/business/delete', { confirmName }, shop)

  // The partner is now signed in, so the documents below are written by him, and he is the one
  // refused with `owner_only`.
  const { uid } = await signUpMember(shop, { role: 'partner' })
  for (const path of ['invoices/i', 'orders/o', 'trash/t', `counters/${uid}`])
    await write(`users/${shop}/${path}`)
  await write(`audit/${shop}/events/e`, { by: uid, at: serverTimestamp() })
  await write(`memberships/${shop}/devices/d`, { uid })
  await write(`assistant/${shop}/people/${uid}/messages/m`)
  expect(await remove('مكتبة الأمل')).toEqual({ error: 'owner_only' })

  await signInAs(owner.uid)
  // The owner is not among the members counted. The trash and the counters are left out of the
  // counts, though they are erased with the rest.
  expect(await callService('GET /api/business', undefined, shop)).toEqual({
    shop,
    name: 'مكتبة الأمل',
    members: 1,
    counts: { invoices: 1, orders: 1 },
  })
  expect(await remove('مكتبة')).toEqual({ error: 'confirm_name' })
  // Typed with ه for ة and bare ا for أ: the names are compared after Arabic spelling is
  // normalised, so this matches, while half the name does not.
  expect(await remove('مكتبه الامل')).toEqual({ detached: 1, otherBusinesses: [] })
  expect(tracesOf(shop)).toEqual([])
  expect(await stored(`users/${owner.uid}/invoices/kept`)).toBeDefined()
})

it('closes an account with its businesses and its places in others, whose books stay', async () => {
  const employer = await signUp()
  const { uid, email } = await signUpMember(employer.uid, { role: 'manager' })
  const { shop = '' } = await start({ name: 'الفرع' })
  // Signed in as the manager, he leaves an invite, a mail code and a support message behind. Each
  // has to go with the account.
  await callService('POST /api/invites', { role: 'cashier' }, employer.uid)
  await callService('POST /api/auth/otp/request', { email })
  await callService('POST /api/support', { message: 'لا تعمل الطابعة', email, shop })
  await write(`users/${uid}/invoices/own`)
  await write(`users/${employer.uid}/invoices/sold`, { createdBy: uid })
  await write(`assistant/${employer.uid}/people/${uid}`)

  expect(await callService('DELETE /api/account')).toEqual({ ok: true })
  // The address is searched for in its percent-encoded form as well, because ids of codes and
  // attempts carry it that way.
  const traces = [uid, shop, `${email}`, encodeURIComponent(`${email}`)].flatMap(tracesOf)
  // The invoice he wrote in his employer's book stays, and still names him.
  expect(traces).toEqual([`users/${employer.uid}/invoices/sold`])
  expect(await start({ name: 'الفرع' })).toEqual({ error: 'unauthenticated' })
})

// Closing an account erases each business that a `members` row with his uid marks as owned,
// wherever in the database that row lies. The access rules therefore have to refuse a forged row
// at any depth, and three places are tried.
it("erases nobody else's business with an account that claims to own it", async () => {
  const victim = await signUp()
  await write(`users/${victim.uid}/customers/first`)

  const { uid } = await signUp()
  const claim = { uid, shopUid: victim.uid, owner: true }
  const places = [`memberships/${uid}`, `memberships/${victim.uid}`, `assistant/${uid}/people/${uid}`]
  for (const place of places) {
    await expect(write(`${place}/members/${uid}`, claim)).rejects.toMatchObject({ code: 'permission-denied' })
  }
  expect(await callService('DELETE /api/account')).toEqual({ ok: true })
  expect(await stored(`users/${victim.uid}/customers/first`)).toBeDefined()
})
