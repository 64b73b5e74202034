/** Invites: a code of eight characters by which somebody joins a business in one role. */
import { SERIES_LETTERS } from '@/core/money/paymentMethods'
import { isOwnerRow } from '@/core/team/membership'
import { compareText } from '@/core/values/arabicText'
import { DAY_MS, isoTime } from '@/core/values/days'
import { clamp } from '@/core/values/numbers'
import { now } from '@/platform/device/clock'
import { asRosterRow, memberOf, rosterRowPath } from '@/platform/local/access/member'
import { type Limit, MINUTE_MS } from '@/platform/local/accounts/attempts'
import { randomText } from '@/platform/local/accounts/randomText'
import type { PrivilegedReader } from '@/platform/local/database/accessRules'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import {
  addToRoster,
  businessNameOf,
  type Invite,
  invitesTo,
  requireFreeSeries,
  rosterOf,
} from './businesses'
import { requireMember, requireSignedIn, requireWithin } from './caller'
import { type Call, type Endpoints, ServiceRefusal, textField } from './endpoint'
import { requireRoleToGive, rolesToGive } from './teamRights'

/** Without 0, O, 1, I and L, which are misread. */
const CODE_LETTERS = 'ABCDEFGHJKMNPQRSTUVWXYZ23456789'

const INVITE_LIFE_MS = 7 * DAY_MS

/**
 * Counted for each account, and right codes count as well as wrong ones.
 */
const CODES_TRIED: Limit = { name: 'invite', most: 10, periodMs: 15 * MINUTE_MS }

const pathOf = (code: string) => `invites/${code}`

/**
 * 'used' goes before 'expired': an invite with 2 of 2 uses whose week is over is still 'used'. One
 * that ends at this very moment has expired.
 */
function statusOf({ uses, maxUses, expiresAt }: Invite): 'used' | 'expired' | 'active' {
  if (uses >= maxUses) return 'used'
  return expiresAt <= isoTime(now()) ? 'expired' : 'active'
}

/**
 * What a member is shown of an invite. "ABCD2345" gets the pretty form "ABCD-2345", while
 * `invitedBy` and `closedTo` are left out.
 */
function entryOf(invite: Invite) {
  const { code, role, uses, maxUses, expiresAt } = invite
  return {
    code,
    pretty: `${code.slice(0, 4)}-${code.slice(4)}`,
    role,
    uses,
    maxUses,
    status: statusOf(invite),
    expiresAt,
  }
}

/**
 * Takes the code as typed: "abcd-2345" becomes "ABCD2345". Only letters and digits are left to go
 * into the path. A wrong length is a bad request, and an unknown code is not found.
 */
function requireInvite(documents: PrivilegedReader, typed: string): Invite {
  const code = typed.toUpperCase().replace(/[^A-Z\d]/g, '')
  if (code.length !== 8) throw new ServiceRefusal(400, 'bad_code')
  const invite = documents.get(pathOf(code)) as Invite | undefined
  if (!invite) throw new ServiceRefusal(404, 'not_found')
  return invite
}

async function createInvite(call: Call) {
  const signedIn = await requireSignedIn(call)
  // The rights, the free series and the unused code are checked in the transaction that writes the
  // invite, so they still hold when it is stored.
  return privilegedDb.transact((documents) => {
    const member = requireMember(documents, signedIn, call.headers.get('X-Shop'))
    const role = requireRoleToGive(documents, member, call.fields.role)
    requireFreeSeries(documents, member.shop)

    // Missing, zero or unreadable numbers become 1, 2.7 becomes 2, and -3 is raised to 1 by the
    // clamp. The upper bound is the number of series, as each person who joins takes one.
    const wantedUses = Math.floor(Number(call.fields.maxUses)) || 1
    // `closedTo` lists everybody in the team at this moment, so that none of them can come back by
    // this code after being dismissed.
    const invite: Invite = {
      code: unusedCode(documents),
      shop: member.shop,
      role,
      invitedBy: member.uid,
      uses: 0,
      maxUses: clamp(wantedUses, 1, SERIES_LETTERS.length),
      expiresAt: isoTime(now() + INVITE_LIFE_MS),
      closedTo: rosterOf(documents, member.shop).map(({ uid }) => uid),
    }
    documents.set(pathOf(invite.code), invite)
    return entryOf(invite)
  })
}

/**
 * Draws again until a code is free. It has to run in the transaction that stores the invite, or
 * another could take the code in between.
 */
function unusedCode(documents: PrivilegedReader): string {
  const code = randomText(8, CODE_LETTERS)
  return documents.get(pathOf(code)) ? unusedCode(documents) : code
}

/** Newest first. A manager is not shown a partner's code: he could redeem it under another account. */
async function listInvites(call: Call) {
  const signedIn = await requireSignedIn(call)
  return privilegedDb.read((documents) => {
    const member = requireMember(documents, signedIn, call.headers.get('X-Shop'))
    const roles = rolesToGive(documents, member)
    // A member who may give no role is refused, not shown an empty list.
    if (roles.length === 0) throw new ServiceRefusal(403, 'forbidden')

    const withHistory = call.query.get('include') === 'history'
    // The filter by role applies to the history too. All invites live equally long, so sorting by
    // expiry, latest first, puts the newest on top.
    const invites = invitesTo(documents, member.shop)
      .map(({ data }) => entryOf(data as Invite))
      .filter(({ role, status }) => roles.includes(role) && (withHistory || status === 'active'))
      .sort((a, b) => compareText(b.expiresAt, a.expiresAt))
    return { invites }
  })
}

async function revokeInvite(call: Call) {
  const signedIn = await requireSignedIn(call)
  return privilegedDb.transact((documents) => {
    const member = requireMember(documents, signedIn, call.headers.get('X-Shop'))
    const invite = requireInvite(documents, call.params.get('code') ?? '')
    // Answers as for an unknown code, so the caller does not learn that it belongs to another
    // business.
    if (invite.shop !== member.shop) throw new ServiceRefusal(404, 'not_found')
    // Called for its refusal alone: revoking takes the same right as making.
    requireRoleToGive(documents, member, invite.role)
    documents.delete(pathOf(invite.code))
    return { ok: true }
  })
}

/** Somebody who is in the team already keeps his role, and the invite stays unused. */
async function redeemInvite(call: Call) {
  const { uid, displayName: name, email, phone } = (await requireSignedIn(call)).account
  // Counted before the transaction, because a refusal inside it would undo its writes and the
  // failed try would cost nothing.
  await requireWithin(CODES_TRIED, uid)

  return privilegedDb.transact((documents) => {
    const invite = requireInvite(documents, textField(call, 'code'))
    const { shop } = invite
    let row = asRosterRow(documents.get(rosterRowPath(shop, uid)))
    // The owner is known either by his uid, which is also the id of his business, or by his row in
    // the roster.
    if (shop === uid || (row && isOwnerRow(row))) throw new ServiceRefusal(409, 'own_shop')

    // Only a newcomer needs an open invite. A member gets the answer even from a used one, with
    // the role in his row, not the one in the invite.
    if (!row) {
      requireOpen(documents, invite, uid)
      row = addToRoster(documents, shop, { uid, role: invite.role, name, email, phone })
      // Written together with the roster row, so a use is never counted without somebody joining,
      // nor the reverse.
      documents.update(pathOf(invite.code), { uses: invite.uses + 1 })
    }
    return { shopUid: shop, shopName: businessNameOf(documents, shop), role: row.role }
  })
}

/** An invite lapses with its maker's right to make it, or a dismissed partner could let himself back in. */
function requireOpen(documents: PrivilegedReader, invite: Invite, uid: string): void {
  const status = statusOf(invite)
  if (status === 'used') throw new ServiceRefusal(410, 'used_up')
  // The maker is not the one calling, so the present moment stands in for the time of his sign-in.
  // His rights are read as they are now, not as they were when he made the invite.
  const maker = memberOf(invite.shop, { uid: invite.invitedBy, authTime: now() }, (path) =>
    documents.get(path),
  )
  const isBacked = maker && rolesToGive(documents, maker).includes(invite.role)
  // A maker who has lost the right is reported as 'expired', the same as a week that has run out.
  if (status === 'expired' || !isBacked) throw new ServiceRefusal(410, 'expired')
  if (invite.closedTo?.includes(uid)) throw new ServiceRefusal(410, 'used_up')
}

/**
 * `redeemInvite` alone does not ask for membership first, since whoever redeems is usually still
 * outside the business.
 */
export const INVITE_ENDPOINTS: Endpoints = {
  'POST /api/invites': createInvite,
  'GET /api/invites': listInvites,
  'DELETE /api/invites/:code': revokeInvite,
  'POST /api/invites/redeem': redeemInvite,
}
