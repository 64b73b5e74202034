/** The PIN by which a manager approves on the phone of whoever sells: setting it, taking it away, and trying it. */
import type { Member } from '@/core/team/accessWords'
import { isApprover } from '@/core/team/membership'
import { APPROVAL_LABEL } from '@/core/till/approvals'
import { isoTime } from '@/core/values/days'
import { now } from '@/platform/device/clock'
import {
  attemptsLeft,
  countAttempt,
  forgetAttempts,
  type Limit,
  MINUTE_MS,
} from '@/platform/local/accounts/attempts'
import { hashPassword, isPasswordOf } from '@/platform/local/accounts/passwords'
import { newUid } from '@/platform/local/accounts/randomText'
import type { PrivilegedWriter } from '@/platform/local/database/accessRules'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { pinOf, pinPath, publishApprovers, roleIn, type StoredPin } from './approvers'
import { isUid, requireMember, requireSignedIn } from './caller'
import { type Call, type Endpoints, ServiceRefusal, textField } from './endpoint'

/** For each approver, whoever types: another phone must not open a second row of guesses. */
const PIN_ATTEMPTS: Limit = { name: 'pin', most: 5, periodMs: 15 * MINUTE_MS }

/**
 * Counts are kept apart by business too: wrong tries in one shop do not lock the same person's PIN
 * in another.
 */
const holderOf = (shop: string, uid: string) => `${shop}:${uid}`

/**
 * The PIN must come as text, because a number would lose its leading zeros: 0012 would arrive as
 * 12.
 */
function requirePin({ fields: { pin } }: Call): string {
  if (typeof pin === 'string' && /^\d{4,6}$/.test(pin)) return pin
  throw new ServiceRefusal(400, 'bad_request')
}

async function setPin(call: Call) {
  const signedIn = await requireSignedIn(call)
  // Hashing is awaited, so it is done before the transaction, whose callback runs straight through
  // without waiting.
  const pin = await hashPassword(requirePin(call))
  const { uid } = signedIn.account

  const { shop } = await privilegedDb.transact((documents) => {
    // The role is checked in the same transaction that writes the PIN, so it cannot change between
    // the two.
    const member = requireMember(documents, signedIn, textField(call, 'shop'))
    if (!isApprover(member.role)) throw new ServiceRefusal(403, 'forbidden')
    const stored: StoredPin = { uid, name: textField(call, 'name'), pin }
    documents.set(pinPath(member.shop, uid), stored)
    // Has to follow the write: the list is built from the PINs stored at that moment.
    publishApprovers(documents, member.shop)
    return member
  })
  // Reached only when the new PIN is stored. A refused call throws earlier and leaves the count,
  // and any lock, as it was.
  await forgetAttempts(PIN_ATTEMPTS, holderOf(shop, uid))
  return {}
}

const maySetOthers = ({ role }: Member) => role === 'owner' || role === 'partner'

async function clearPin(call: Call) {
  const signedIn = await requireSignedIn(call)
  return privilegedDb.transact((documents) => {
    const member = requireMember(documents, signedIn, textField(call, 'shop'))
    // Without a uid the caller clears his own PIN. The uid becomes part of a document path, so its
    // form is checked before it is used.
    const uid = textField(call, 'uid') || member.uid
    if (!isUid(uid)) throw new ServiceRefusal(400, 'bad_request')
    if (uid !== member.uid && !maySetOthers(member)) throw new ServiceRefusal(403, 'forbidden')
    documents.delete(pinPath(member.shop, uid))
    publishApprovers(documents, member.shop)
    return {}
  })
}

/** What is approved, as the record of it names it. */
function requestOf({ fields }: Call) {
  // Only own keys of the label table count as actions, so an inherited name such as `constructor`
  // is refused. A missing amount is recorded as 0 and a missing reference as empty text.
  const { action, amount = 0, ref = '' } = fields
  if (typeof action !== 'string' || !Object.hasOwn(APPROVAL_LABEL, action) || typeof amount !== 'number')
    throw new ServiceRefusal(400, 'bad_request')
  return { action, amount, ref: String(ref) }
}

/** A refusal is handed back and not thrown, so that the list of approvers is mended with it. */
function approverIn(documents: PrivilegedWriter, shop: string, uid: string): StoredPin | ServiceRefusal {
  const role = isUid(uid) ? roleIn(documents, shop, uid) : undefined
  const kept = role && pinOf(documents, shop, uid)
  if (role && isApprover(role) && kept) return kept
  publishApprovers(documents, shop)
  // 409 means the role is right but no PIN is set. 403 covers a malformed uid, somebody outside
  // the team, and a role that may not approve.
  return role && isApprover(role)
    ? new ServiceRefusal(409, 'no_pin')
    : new ServiceRefusal(403, 'not_an_approver')
}

/**
 * Works in three stages: one transaction finds the approver, the PIN is tried outside any
 * transaction because checking the hash is awaited, and a second one records the approval.
 */
async function approve(call: Call) {
  const signedIn = await requireSignedIn(call)
  const typed = requirePin(call)
  const request = requestOf(call)
  const { shop, approver } = await privilegedDb.transact((documents) => {
    const member = requireMember(documents, signedIn, textField(call, 'shop'))
    return { shop: member.shop, approver: approverIn(documents, member.shop, textField(call, 'approver')) }
  })
  // Thrown only once the transaction has ended, so the list that `approverIn` republished is kept.
  if (approver instanceof ServiceRefusal) throw approver

  const { uid, name, pin } = approver
  const holder = holderOf(shop, uid)
  // The try is counted before the PIN is checked, so guesses sent at the same time each use one
  // up. With five allowed, the first wrong PIN answers `left: 4`, the fifth `left: 0`, and the
  // next call is locked even with the right PIN.
  const lockedUntil = await countAttempt(PIN_ATTEMPTS, holder)
  if (lockedUntil) throw new ServiceRefusal(429, 'locked', { until: isoTime(lockedUntil) })
  if (!(await isPasswordOf(pin, typed)))
    throw new ServiceRefusal(403, 'wrong_pin', { left: await attemptsLeft(PIN_ATTEMPTS, holder) })
  // A right PIN clears the earlier mistakes, so only wrong tries since the last success add up.
  await forgetAttempts(PIN_ATTEMPTS, holder)

  const id = newUid()
  // `by` is the manager whose PIN was typed, `askedBy` the person signed in on the phone.
  const given = { ...request, by: uid, askedBy: signedIn.account.uid, at: isoTime(now()) }
  await privilegedDb.transact((documents) => documents.set(`approvers/${shop}/given/${id}`, given))
  return { id, by: uid, byName: name }
}

export const APPROVAL_ENDPOINTS: Endpoints = {
  'POST /api/pin': setPin,
  'DELETE /api/pin': clearPin,
  'POST /api/pos/approve': approve,
}
