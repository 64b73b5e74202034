/** Starting another business or the personal space, and deleting a business. */
import { businessNameProblem, MAX_OWNED_BUSINESSES } from '@/core/team/businessName'
import { ownedShopIds, type ShopMembership } from '@/core/team/membership'
import { normalizeArabic } from '@/core/values/arabicText'
import { isoTime } from '@/core/values/days'
import { now } from '@/platform/device/clock'
import { rosterRowPath } from '@/platform/local/access/member'
import type { Account } from '@/platform/local/accounts/account'
import { newUid } from '@/platform/local/accounts/randomText'
import type { SignedIn } from '@/platform/local/accounts/tokens'
import type { PrivilegedReader, PrivilegedWriter } from '@/platform/local/database/accessRules'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import {
  businessNameOf,
  eraseBusiness,
  isPersonalSpace,
  recordCounts,
  rosterOf,
  rowsOf,
  settingsPath,
} from './businesses'
import { requireMember, requireSignedIn } from './caller'
import { type Call, type Endpoints, ServiceRefusal, textField } from './endpoint'
import { eraseFiles } from './storedFiles'

/** What has to be typed to delete a business that was never named. */
const UNNAMED = 'نشاطي'

/** A personal space has no first setup to go through. */
const PERSONAL_SETTINGS = { businessType: 'personal', onboarded: true }

/**
 * Starts an ordinary business unless `kind` is exactly `personal`. A personal space exists once
 * per user: a second request returns the first.
 */
async function startBusiness(call: Call) {
  const { account } = await requireSignedIn(call)
  if (account.staffOnly) throw new ServiceRefusal(403, 'staff_only')
  const name = textField(call, 'name')
  if (businessNameProblem(name)) throw new ServiceRefusal(400, 'bad_name')

  // Counting what he owns and adding to it share one transaction, so simultaneous calls cannot
  // pass the limit together.
  return privilegedDb.transact((documents) => {
    if (call.fields.kind !== 'personal') return { shop: addBusiness(documents, account, name), name }

    const existing = ownedBy(documents, account).find((shop) => isPersonalSpace(documents, shop))
    const isHere = call.fields.here === true
    // With a space elsewhere, `here: true` is a conflict. If the own book already is the space, or
    // `here` was not asked for, the existing one is returned under its stored name and the name
    // just sent is ignored.
    if (existing && isHere && existing !== account.uid) throw new ServiceRefusal(409, 'already_personal')
    if (existing) return { shop: existing, name: businessNameOf(documents, existing), existing: true }
    const shop = isHere
      ? makeOwnBookPersonal(documents, account, name)
      : addBusiness(documents, account, name, 'personal')
    return { shop, name }
  })
}

/**
 * The user's own book has his uid as its id and needs no roster row, so it is put in front of
 * those found by their rows.
 */
function ownedBy(documents: PrivilegedReader, { uid }: Account): string[] {
  return [uid, ...ownedShopIds(rowsOf(documents, uid))]
}

function addBusiness(documents: PrivilegedWriter, account: Account, name: string, kind?: 'personal'): string {
  // The own book counts too, so a new account starts at one.
  if (ownedBy(documents, account).length >= MAX_OWNED_BUSINESSES) throw new ServiceRefusal(409, 'too_many')
  const shop = newUid()
  const row: ShopMembership = {
    uid: account.uid,
    shopUid: shop,
    role: 'partner',
    owner: true,
    name: account.displayName,
    email: account.email,
    shopName: name,
    joinedAt: isoTime(now()),
    kind,
  }
  // Ownership rests on the `owner` flag, not on the role, which reads `partner`. `rowsOf` later
  // finds this row by its uid.
  documents.set(rosterRowPath(shop, account.uid), row)
  // Without a `kind` the spread adds nothing, and an ordinary business gets only its key and name.
  documents.set(settingsPath(shop), { key: 'app', merchantName: name, ...(kind && PERSONAL_SETTINGS) })
  return shop
}

function makeOwnBookPersonal(documents: PrivilegedWriter, { uid }: Account, name: string): string {
  // In use means a record in any business collection or anybody on the roster. `recordCounts`
  // leaves out empty collections, so its size alone tells.
  const isInUse = recordCounts(documents, uid).size > 0 || rosterOf(documents, uid).length > 0
  if (isInUse) throw new ServiceRefusal(409, 'not_empty')
  // Merged, because the own book may already have settings, and the fields not named here have to
  // stay.
  documents.set(settingsPath(uid), { key: 'app', merchantName: name, ...PERSONAL_SETTINGS }, { merge: true })
  return uid
}

/** The business that the call names, for its owner alone: a partner may wipe the books, but not end the business. */
function ownedBusiness(documents: PrivilegedReader, signedIn: SignedIn, call: Call) {
  const { uid, shop, role } = requireMember(documents, signedIn, call.headers.get('X-Shop'), 'owner_only')
  if (role !== 'owner') throw new ServiceRefusal(403, 'owner_only')
  // The name falls back to `UNNAMED`, so there is always something to type as confirmation. The
  // owner's own row is taken out of the count.
  return {
    shop,
    name: businessNameOf(documents, shop) || UNNAMED,
    members: rosterOf(documents, shop).filter((row) => row.uid !== uid).length,
  }
}

/** What a deletion would take away. */
async function surveyBusiness(call: Call) {
  const signedIn = await requireSignedIn(call)
  return privilegedDb.read((documents) => {
    const business = ownedBusiness(documents, signedIn, call)
    return { ...business, counts: Object.fromEntries(recordCounts(documents, business.shop)) }
  })
}

/**
 * Checks the owner and the typed name, erases the documents in the same transaction, and removes
 * the stored files afterwards.
 */
async function deleteBusiness(call: Call) {
  const signedIn = await requireSignedIn(call)
  const { shop, ...outcome } = await privilegedDb.transact((documents) => {
    const { shop, name, members } = ownedBusiness(documents, signedIn, call)
    // Both sides are normalised, so مكتبه الامل confirms مكتبة الأمل. The name is read again here,
    // so a rename since the survey counts.
    if (normalizeArabic(textField(call, 'confirmName')) !== normalizeArabic(name)) {
      throw new ServiceRefusal(400, 'confirm_name')
    }
    eraseBusiness(documents, shop)
    // Read after the erasure, so the deleted business is no longer among the rows. The user's own
    // book has no row of its own to be listed by.
    const otherBusinesses = rowsOf(documents, signedIn.account.uid).map(({ shopUid }) => ({
      shop: shopUid,
      name: businessNameOf(documents, shopUid),
    }))
    return { shop, detached: members, otherBusinesses }
  })
  // Waits for the transaction to succeed: a wrong name throws before this, and no file is touched.
  await eraseFiles([shop])
  return outcome
}

export const BUSINESS_ENDPOINTS: Endpoints = {
  'POST /api/business': startBusiness,
  'GET /api/business': surveyBusiness,
  'POST /api/business/delete': deleteBusiness,
}
