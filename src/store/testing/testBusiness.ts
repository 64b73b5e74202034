/**
 * A real business for tests in plain Node: the live store on the built-in database, with its access rules on.
 *
 *     beforeEach(() => openTestBusiness({ settings: { decimals: 2 }, customers: [aCustomer()] }))
 *     await seed({ invoices: [anInvoice()] })
 *     await continueAs('cashier')
 *
 * Importing it is enough for each test to end signed out, and to fail if the database refused one of its writes.
 */
import type { AuditEvent } from '@/core/activity/auditEvent'
import { BUSINESS_COLLECTIONS, type BusinessCollection, type RecordOf } from '@/core/books'
import type { StoredSettings } from '@/core/settings/settings'
import type { ShopMembership, StaffRole } from '@/core/team/membership'
import { compareText } from '@/core/values/arabicText'
import { getDb, waitForListeners, waitForPendingWrites } from '@/platform/database/database'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { resetBackend, signInAs, signUp, signUpMember } from '@/platform/local/testing/testBackend'
import type { User } from '@/platform/signIn/types'
import { whenCell } from '@/store/base/cell'
import { setDemoFlag } from '@/store/demo/demoMode'
import { unseedStore } from '@/store/live/sync'
import { followUser } from '@/store/session/followUser'
import { rememberDecided, rememberShop } from '@/store/session/remembered'
import { getShopState, subscribeShops } from '@/store/state/shopState'
import { subscribeSync, syncJournal } from '@/store/writes/journal'
import { stopViewAs } from '@/store/writes/viewAs'

export type Seed = { readonly [Name in BusinessCollection]?: readonly RecordOf<Name>[] } & {
  /** Merged into the stored settings. */
  readonly settings?: StoredSettings
}

export type TestBusiness = { readonly shop: string; readonly owner: User }

let business: TestBusiness | undefined

/** By journal entry, so that a refusal is not forgotten when another user signs in. */
const refusals = new Map<string, string>()
const expectedRefusals = new Set<string>()

subscribeSync(() => {
  for (const { id, code, note } of syncJournal().refused) {
    if (!expectedRefusals.has(id)) refusals.set(id, `${code}: ${note.kind} "${note.title}"`)
  }
})

afterEach(closeTestBusiness)

/** A new device and a new owner, with his business open and loaded. It may be called again within a test. */
export async function openTestBusiness(books: Seed = {}): Promise<TestBusiness> {
  await closeTestBusiness()
  resetBackend()
  const owner = await signUp()
  business = { shop: owner.uid, owner }
  await seed({ ...books, settings: { key: 'app', onboarded: true, ...books.settings } })
  await enter(owner)
  return business
}

/** Puts records on the server as they are given, without stamps or rules. Ends when the store shows them. */
export async function seed(books: Seed): Promise<void> {
  const { shop } = openBusiness()
  await writesAnswered()
  await privilegedDb.transact((documents) => {
    if (books.settings) documents.set(`users/${shop}/meta/settings`, books.settings, { merge: true })
    for (const name of BUSINESS_COLLECTIONS) {
      for (const record of books[name] ?? []) documents.set(`users/${shop}/${name}/${record.id}`, record)
    }
  })
  await waitForListeners(getDb())
}

/** Goes on as a new member of the team. He has the next free series unless `row` names one. */
export async function continueAs(role: StaffRole, row: Partial<ShopMembership> = {}): Promise<User> {
  await leave()
  return enter(await signUpMember(openBusiness().shop, { ...row, role }))
}

/** Goes on as somebody who has been signed in before; the owner unless another is named. */
export async function continueAsUser(uid: string = openBusiness().owner.uid): Promise<User> {
  await leave()
  return enter(await signInAs(uid))
}

/** Ends when the server has kept or refused every write, and the store shows the outcome. Needs a line. */
export async function writesAnswered(): Promise<void> {
  await waitForPendingWrites(getDb())
  await waitForListeners(getDb())
}

/** For a test that expects the database to refuse: gives the refusals so far, which then no longer fail it. */
export async function takeRefusedWrites(): Promise<string[]> {
  await writesAnswered()
  const taken = [...refusals.values()]
  for (const id of refusals.keys()) expectedRefusals.add(id)
  refusals.clear()
  return taken
}

/** The business's audit trail as the server holds it, the oldest first. */
export async function auditEvents(): Promise<AuditEvent[]> {
  await writesAnswered()
  const found = await privilegedDb.read((documents) => documents.list(`audit/${openBusiness().shop}/events`))
  return found.map(({ data }) => data as AuditEvent).sort((a, b) => compareText(a.clientAt, b.clientAt))
}

async function closeTestBusiness(): Promise<void> {
  stopViewAs()
  setDemoFlag(false)
  unseedStore()
  await leave()
  business = undefined
  const refused = await takeRefusedWrites()
  if (refused.length > 0) throw new Error(`The database refused:\n${refused.join('\n')}`)
}

function openBusiness(): TestBusiness {
  if (!business) throw new Error('Call openTestBusiness first')
  return business
}

async function enter(user: User): Promise<User> {
  rememberShop(user.uid, openBusiness().shop)
  rememberDecided(user.uid)
  await followUser(user)
  const isLoaded = await whenCell(
    { get: getShopState, subscribe: subscribeShops },
    ({ firstSyncDone, memberships }) => Boolean(firstSyncDone && memberships),
  )
  if (!isLoaded) throw new Error('The business did not load')
  await waitForListeners(getDb())
  return user
}

/** What was written without a line is sent first, so that its refusal is heard. */
async function leave(): Promise<void> {
  await setDatabaseLine({ state: 'reachable' })
  await writesAnswered()
  await followUser(null)
}
