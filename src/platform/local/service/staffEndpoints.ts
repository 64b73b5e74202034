/** Accounts that an owner makes for his staff, who sign in with a phone number and a password that he hands over. */
import { managesMember, type ShopMembership } from '@/core/team/membership'
import { isoTime } from '@/core/values/days'
import { now } from '@/platform/device/clock'
import { asRosterRow, memberOf, rosterRowPath } from '@/platform/local/access/member'
import {
  type Account,
  accountOf,
  accountWith,
  emailOf,
  mobileNumberOf,
  saveAccount,
} from '@/platform/local/accounts/account'
import { countAttempt, forgetAttempts, PASSWORD_ATTEMPTS } from '@/platform/local/accounts/attempts'
import { hashPassword, isPasswordOf } from '@/platform/local/accounts/passwords'
import { newUid, randomText } from '@/platform/local/accounts/randomText'
import { endAllSessions, issueCustomToken, type SignedIn } from '@/platform/local/accounts/tokens'
import type { PrivilegedReader, PrivilegedWriter } from '@/platform/local/database/accessRules'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { addToRoster, rosterOf, rowsOf } from './businesses'
import { isUid, requireMember, requireSignedIn } from './caller'
import { type Call, type Endpoints, ServiceRefusal, textField } from './endpoint'
import { requireRoleToGive, rolesToGive } from './teamRights'

/** Read aloud or copied by hand, so of one case and without letters that look alike. */
const PASSWORD_LETTERS = 'abcdefghjkmnpqrstuvwxyz23456789'

const newPassword = () => randomText(8, PASSWORD_LETTERS)

function requirePhone(typed: string): string {
  const phone = mobileNumberOf(typed)
  if (!phone) throw new ServiceRefusal(400, 'bad_phone')
  return phone
}

/** The e-mail goes on his row and not on his account: nobody has proved that it is his. */
function newcomerOf(call: Call) {
  const phone = requirePhone(textField(call, 'phone'))
  const name = textField(call, 'name')
  if (!name) throw new ServiceRefusal(400, 'no_name')
  const typedEmail = textField(call, 'email')
  const email = emailOf(typedEmail)
  if (typedEmail && !email) throw new ServiceRefusal(400, 'bad_email')
  return { phone, name, email }
}

/**
 * Whoever has an account under this number. One that works nowhere any more loses it: the number is free
 * again, for the same person or for the next who has it.
 */
function holderOf(documents: PrivilegedWriter, phone: string): Account | undefined {
  const holder = accountWith(documents, 'phone', phone)
  if (!holder || hasProved(holder, phone) || rowsOf(documents, holder.uid).length > 0) return holder
  saveAccount(documents, { ...holder, phone: undefined })
  return undefined
}

const hasProved = ({ confirmedPhone }: Account, phone: string) => confirmedPhone === phone

/** Somebody who has a staff account already is added with the password that he has. */
async function addStaff(call: Call) {
  const signedIn = await requireSignedIn(call)
  const newcomer = newcomerOf(call)
  const { phone, name } = newcomer
  if (phone === signedIn.account.phone || phone === signedIn.account.confirmedPhone) {
    throw new ServiceRefusal(409, 'own_shop')
  }
  const password = newPassword()
  const hash = await hashPassword(password)

  return privilegedDb.transact((documents) => {
    const member = requireMember(documents, signedIn, textField(call, 'shop'))
    const role = requireRoleToGive(documents, member, call.fields.role)
    const known = holderOf(documents, phone)
    const alreadyMember =
      known !== undefined && documents.get(rosterRowPath(member.shop, known.uid)) !== undefined
    // Somebody may have made that account to be let into these books in the place of the number's owner.
    if (known && !alreadyMember && !hasProved(known, phone)) throw new ServiceRefusal(409, 'phone_taken')

    const { uid } =
      known ??
      saveAccount(documents, { uid: newUid(), displayName: name, phone, password: hash, staffOnly: true })
    if (!alreadyMember) addToRoster(documents, member.shop, { ...newcomer, uid, role })
    return { phone, password: known ? undefined : password, alreadyMember }
  })
}

/**
 * Whoever sets an account's password or number can enter it. So only a staff account is in anybody's
 * care, and only of somebody who is set over it in every business that it works in.
 */
function isInCareOf(documents: PrivilegedReader, { account, authTime }: SignedIn, staff: Account): boolean {
  const caller = { uid: account.uid, authTime }
  const manages = (row: ShopMembership) => {
    const member = memberOf(row.shopUid, caller, (path) => documents.get(path))
    return member !== undefined && managesMember(member, row)
  }
  return staff.staffOnly === true && rowsOf(documents, staff.uid).every(manages)
}

function requireStaffInCare(documents: PrivilegedReader, signedIn: SignedIn, call: Call) {
  const { shop } = requireMember(documents, signedIn, textField(call, 'shop'))
  const uid = textField(call, 'uid')
  const row = isUid(uid) ? asRosterRow(documents.get(rosterRowPath(shop, uid))) : undefined
  const staff = row && accountOf(documents, uid)
  if (!staff || !isInCareOf(documents, signedIn, staff)) throw new ServiceRefusal(403, 'forbidden')
  return { staff, row }
}

function updateRowsOf(documents: PrivilegedWriter, uid: string, fields: Partial<ShopMembership>): void {
  for (const { shopUid } of rowsOf(documents, uid)) documents.update(rosterRowPath(shopUid, uid), fields)
}

function changePhone(documents: PrivilegedWriter, staff: Account, typed: string): Account {
  const phone = requirePhone(typed)
  const holder = holderOf(documents, phone)
  if (holder && holder.uid !== staff.uid) throw new ServiceRefusal(409, 'phone_taken')
  updateRowsOf(documents, staff.uid, { phone })
  return saveAccount(documents, { ...staff, phone })
}

async function setPhone(call: Call) {
  const signedIn = await requireSignedIn(call)
  return privilegedDb.transact((documents) => {
    const { staff } = requireStaffInCare(documents, signedIn, call)
    return { hasPassword: changePhone(documents, staff, textField(call, 'phone')).password !== undefined }
  })
}

async function resetPassword(call: Call) {
  const signedIn = await requireSignedIn(call)
  const password = newPassword()
  const hash = await hashPassword(password)

  const { phone, email } = await privilegedDb.transact((documents) => {
    const { staff, row } = requireStaffInCare(documents, signedIn, call)
    const typedPhone = textField(call, 'phone')
    const account = typedPhone ? changePhone(documents, staff, typedPhone) : staff
    const signedOutAt = isoTime(now())
    saveAccount(documents, { ...account, password: hash, signedOutAt })
    endAllSessions(documents, staff.uid)
    updateRowsOf(documents, staff.uid, { signedOutAt })
    return { phone: account.phone, email: row.email }
  })
  // Guessing at the forgotten password may have locked the number.
  if (phone) await forgetAttempts(PASSWORD_ATTEMPTS, phone)
  return { password, phone, email }
}

/** An unknown number is counted and refused like a known one, so the answer does not tell them apart. */
async function signIn(call: Call) {
  const phone = mobileNumberOf(textField(call, 'phone'))
  const password = textField(call, 'password')
  if (!phone || !password) throw new ServiceRefusal(400, 'invalid')

  const lockedUntil = await countAttempt(PASSWORD_ATTEMPTS, phone)
  if (lockedUntil) throw new ServiceRefusal(429, 'locked', { until: isoTime(lockedUntil) })
  const account = await privilegedDb.read((documents) => accountWith(documents, 'phone', phone))
  const isRight = await isPasswordOf(account?.password, password)
  if (!account || !isRight) throw new ServiceRefusal(401, 'wrong')

  await forgetAttempts(PASSWORD_ATTEMPTS, phone)
  return { token: await issueCustomToken(account.uid) }
}

/** `people` is keyed by uid. `managed` tells whether the caller may set that person's password and number. */
async function tellDetails(call: Call) {
  const signedIn = await requireSignedIn(call)
  return privilegedDb.read((documents) => {
    const member = requireMember(documents, signedIn, call.query.get('shop'))
    if (rolesToGive(documents, member).length === 0) throw new ServiceRefusal(403, 'forbidden')

    const accounts = rosterOf(documents, member.shop).flatMap(({ uid }) => accountOf(documents, uid) ?? [])
    const people = accounts.map((account) => {
      const { uid, email, phone, password, lastSignIn } = account
      const providers = password ? ['password'] : []
      const managed = isInCareOf(documents, signedIn, account)
      return [uid, { email, phone, providers, lastSignIn, disabled: false, managed }]
    })
    return { people: Object.fromEntries(people) }
  })
}

export const STAFF_ENDPOINTS: Endpoints = {
  'POST /api/staff': addStaff,
  'POST /api/staff/reset': resetPassword,
  'POST /api/staff/phone': setPhone,
  'POST /api/staff/login': signIn,
  'GET /api/staff/details': tellDetails,
}
