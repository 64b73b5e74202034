/** An account of the built-in backend. Accounts lie in the database, where no rule lets the app reach them. */

import type { IsoTime } from '@/core/values/days'
import { phoneKey } from '@/core/values/phoneKey'
import { digitsOnly, toLatinDigits } from '@/core/values/typedNumbers'
import type { PrivilegedReader, PrivilegedWriter } from '@/platform/local/database/accessRules'
import type { PasswordHash } from './passwords'

export type Account = {
  readonly uid: string
  readonly displayName?: string
  readonly photoURL?: string
  /** What somebody who signed up by himself signs in with. No two accounts share one. */
  readonly email?: string
  /** What a member of staff signs in with. No two accounts share one. */
  readonly phone?: string
  /** Absent while he has only ever signed in by code. */
  readonly password?: PasswordHash
  /** An owner made this account, and it keeps no books of its own. */
  readonly staffOnly?: true
  /** The WhatsApp number that he confirmed by code. It signs nobody in. */
  readonly confirmedPhone?: string
  readonly lastSignIn?: IsoTime
  /** When a new password ended his sessions. */
  readonly signedOutAt?: IsoTime
}

export const accountPath = (uid: string) => `accounts/${uid}`

export function accountOf(documents: PrivilegedReader, uid: string): Account | undefined {
  return documents.get(accountPath(uid)) as Account | undefined
}

export function accountWith(
  documents: PrivilegedReader,
  field: 'email' | 'phone',
  value: string,
): Account | undefined {
  return documents.list('accounts', { field, operator: '==', value })[0]?.data as Account | undefined
}

export function saveAccount(documents: PrivilegedWriter, account: Account): Account {
  documents.set(accountPath(account.uid), account)
  return account
}

const LONGEST_EMAIL = 254

/** The address as it is kept and compared, or nothing where the text is none. */
export function emailOf(typed: string): string | undefined {
  const email = typed.trim().toLowerCase()
  const isAddress =
    email.length <= LONGEST_EMAIL && /^[\w.!#$%&'*+/=?^`{|}~-]+@[a-z\d-]+(\.[a-z\d-]+)+$/.test(email)
  return isAddress ? email : undefined
}

/** A mobile number in international form, or nothing. Without a country's code it is Libyan. */
export function mobileNumberOf(typed: string): string | undefined {
  const text = toLatinDigits(typed).trim()
  const digits = digitsOnly(text).replace(/^00/, '')
  const isForeign = /^(\+|00)/.test(text) && !digits.startsWith('218')
  if (isForeign) return /^[1-9]\d{7,14}$/.test(digits) ? `+${digits}` : undefined
  const national = phoneKey(text)
  return /^9\d{8}$/.test(national) ? `+218${national}` : undefined
}
