/**
 * The tokens of the built-in backend: one for each session, which the app sends as its ID token, and
 * custom tokens, each good for starting one session. They are random, and only their hashes are kept.
 */
import { isoTime } from '@/core/values/days'
import { now } from '@/platform/device/clock'
import { sha256Hex } from '@/platform/device/random'
import type { PrivilegedWriter } from '@/platform/local/database/accessRules'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { type Account, accountOf, saveAccount } from './account'
import { HOUR_MS } from './attempts'
import { newToken } from './randomText'

export type SignedIn = { readonly account: Account; readonly authTime: number }

type Kind = 'sessions' | 'customTokens'

type Issued = { readonly uid: string; readonly at: number }

const CUSTOM_TOKEN_LIFE_MS = HOUR_MS

const pathOf = async (kind: Kind, token: string) => `${kind}/${await sha256Hex(token)}`

/** Nothing when the account is gone. */
export async function startSession(
  uid: string,
): Promise<(SignedIn & { readonly token: string }) | undefined> {
  const token = newToken()
  const path = await pathOf('sessions', token)
  return privilegedDb.transact((documents) => {
    const account = accountOf(documents, uid)
    if (!account) return undefined
    // It comes after the new password also where that was made under a clock that ran ahead.
    const authTime = Math.max(now(), Date.parse(account.signedOutAt ?? '') || 0)
    documents.set(path, { uid, at: authTime } satisfies Issued)
    return { token, authTime, account: saveAccount(documents, { ...account, lastSignIn: isoTime(authTime) }) }
  })
}

export async function whoHasToken(token: string): Promise<SignedIn | undefined> {
  const path = await pathOf('sessions', token)
  return privilegedDb.read((documents) => {
    const issued = documents.get(path) as Issued | undefined
    const account = issued && accountOf(documents, issued.uid)
    return account && { account, authTime: issued.at }
  })
}

export async function endSession(token: string): Promise<void> {
  const path = await pathOf('sessions', token)
  await privilegedDb.transact((documents) => documents.delete(path))
}

export function endAllSessions(documents: PrivilegedWriter, uid: string): void {
  for (const kind of ['sessions', 'customTokens'] satisfies Kind[]) {
    const issued = documents.list(kind, { field: 'uid', operator: '==', value: uid })
    for (const { path } of issued) documents.delete(path)
  }
}

export async function issueCustomToken(uid: string): Promise<string> {
  const token = newToken()
  const path = await pathOf('customTokens', token)
  await privilegedDb.transact((documents) => documents.set(path, { uid, at: now() } satisfies Issued))
  return token
}

/** The uid that the token was issued for, or nothing when it is unknown, used or too old. */
export async function spendCustomToken(token: string): Promise<string | undefined> {
  const path = await pathOf('customTokens', token)
  return privilegedDb.transact((documents) => {
    const issued = documents.get(path) as Issued | undefined
    if (!issued) return undefined
    documents.delete(path)
    return now() - issued.at < CUSTOM_TOKEN_LIFE_MS ? issued.uid : undefined
  })
}
