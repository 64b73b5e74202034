/**
 * The built-in backend for tests in plain Node: real accounts, real access rules, nothing on disk.
 *
 *     beforeEach(resetBackend)
 *     const owner = await signUp()
 *     const cashier = await signUpMember(owner.uid, { role: 'cashier' })
 *     await signInAs(owner.uid)
 */
import type { ShopMembership } from '@/core/team/membership'
import { openAlerts } from '@/platform/device/alerts'
import { kv } from '@/platform/device/kv'
import { rosterRowPath } from '@/platform/local/access/member'
import { bothRules } from '@/platform/local/access/testing/publishedRules'
import { saveAccount } from '@/platform/local/accounts/account'
import { setPasswordCost } from '@/platform/local/accounts/passwords'
import { newUid } from '@/platform/local/accounts/randomText'
import { keepSession } from '@/platform/local/accounts/session'
import { issueCustomToken } from '@/platform/local/accounts/tokens'
import { openFreshDatabase } from '@/platform/local/database/builtInDatabase'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { addToRoster } from '@/platform/local/service/businesses'
import { sendToService } from '@/platform/service'
import { getFirebaseAuth, signInWithCustomToken } from '@/platform/signIn/auth'
import type { User } from '@/platform/signIn/types'

setPasswordCost(1)

type Person = { readonly name?: string; readonly email?: string }

/** A new device: nobody signed in, an empty database, an empty key-value store, no alert. */
export function resetBackend(): void {
  keepSession(null)
  for (const key of kv.keys()) kv.remove(key)
  while (openAlerts()[0]) openAlerts()[0]?.answer()
  openFreshDatabase({ rules: bothRules })
}

/** A new user, signed in. His own business has his uid as its id. */
export async function signUp(person: Person = {}): Promise<User> {
  return signInAs(await addAccount(person))
}

/** A new user on the roster of a business, signed in. He has the next free series unless `row` names one. */
export async function signUpMember(shop: string, row: Partial<ShopMembership> = {}): Promise<User> {
  const { name = 'سالم' } = row
  const uid = await addAccount({ name })
  await privilegedDb.transact((documents) => {
    const usual = addToRoster(documents, shop, { uid, name, role: 'cashier' })
    documents.set(rosterRowPath(shop, uid), { ...usual, ...row })
  })
  return signInAs(uid)
}

export async function signInAs(uid: string): Promise<User> {
  return (await signInWithCustomToken(getFirebaseAuth(), await issueCustomToken(uid))).user
}

async function addAccount({ name = 'علي', email }: Person): Promise<string> {
  const uid = newUid()
  const account = { uid, displayName: name, email: email ?? `${uid.toLowerCase()}@example.com` }
  await privilegedDb.transact((documents) => saveAccount(documents, account))
  return uid
}

/** The JSON answer to "POST /api/…", sent with the token of whoever is signed in. `shop` goes into X-Shop. */
export async function callService<Answer = Record<string, string>>(
  route: string,
  body?: object,
  shop?: string,
): Promise<Answer> {
  const [method, path = ''] = route.split(' ')
  const token = await getFirebaseAuth().currentUser?.getIdToken()
  const headers = { ...(token && { Authorization: `Bearer ${token}` }), ...(shop && { 'X-Shop': shop }) }
  const response = await sendToService(path, { method, headers, body: JSON.stringify(body) })
  return response.json()
}

/** Reads the code off the service's notice, and closes the notice. */
export function takeShownCode(): string {
  const [notice] = openAlerts()
  const code = /\d{6}/.exec(notice?.message ?? '')?.[0]
  if (!notice || !code) throw new Error('No code is being shown')
  notice.answer()
  return code
}
