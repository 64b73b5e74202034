/** Accounts by e-mail and password: making one, proving one, and choosing a new password. */
import { leftToRight } from '@/core/values/arabicText'
import { now } from '@/platform/device/clock'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { showServiceNotice } from '@/platform/local/notices'
import { AuthError } from '@/platform/signIn/authError'
import { accountWith, emailOf, saveAccount } from './account'
import { countAttempt, forgetAttempts, MINUTE_MS, PASSWORD_ATTEMPTS } from './attempts'
import { hashPassword, isPasswordOf, type PasswordHash } from './passwords'
import { newUid } from './randomText'
import { endAllSessions } from './tokens'

const MIN_PASSWORD_LENGTH = 6

const RESET_LIFE_MS = 15 * MINUTE_MS

/** For each address whose reset was accepted, the moment until which a new password may be typed. */
const openResets = new Map<string, number>()

/** Answers the new account's uid. */
export async function createAccount(typedEmail: string, typedPassword: string): Promise<string> {
  const email = requireEmail(typedEmail)
  const password = await hashNewPassword(typedPassword)
  return privilegedDb.transact((documents) => {
    if (accountWith(documents, 'email', email)) throw new AuthError('auth/email-already-in-use')
    return saveAccount(documents, { uid: newUid(), email, password }).uid
  })
}

/** Answers the account's uid. An unknown address and a wrong password fail alike. */
export async function provePassword(typedEmail: string, password: string): Promise<string> {
  const email = requireEmail(typedEmail)
  if (!password) throw new AuthError('auth/missing-password')
  if (now() < (openResets.get(email) ?? 0)) await completeReset(email, password)

  if (await countAttempt(PASSWORD_ATTEMPTS, email)) throw new AuthError('auth/too-many-requests')
  const account = await privilegedDb.read((documents) => accountWith(documents, 'email', email))
  const isRight = await isPasswordOf(account?.password, password)
  if (!account || !isRight) throw new AuthError('auth/invalid-credential')
  await forgetAttempts(PASSWORD_ATTEMPTS, email)
  return account.uid
}

/**
 * There is no page for a mailed link to open, so the notice's button is the link and the sign-in form
 * is the page: the next password typed for that address becomes the account's.
 */
export async function offerPasswordReset(typedEmail: string): Promise<void> {
  const email = requireEmail(typedEmail)
  if (!(await privilegedDb.read((documents) => accountWith(documents, 'email', email)))) return
  showServiceNotice(
    `لتغيير كلمة سر ${leftToRight(email)} اضغط «غيّر كلمة السر»، ثم اكتب الجديدة في خانة كلمة السر وادخل بها خلال ربع ساعة.`,
    [
      { text: 'إلغاء', style: 'cancel' },
      { text: 'غيّر كلمة السر', onPress: () => openResets.set(email, now() + RESET_LIFE_MS) },
    ],
  )
}

async function completeReset(email: string, typedPassword: string): Promise<void> {
  const password = await hashNewPassword(typedPassword)
  await privilegedDb.transact((documents) => {
    const account = accountWith(documents, 'email', email)
    if (!account) return
    saveAccount(documents, { ...account, password })
    endAllSessions(documents, account.uid)
  })
  openResets.delete(email)
  await forgetAttempts(PASSWORD_ATTEMPTS, email)
}

function requireEmail(typed: string): string {
  const email = emailOf(typed)
  if (!email) throw new AuthError('auth/invalid-email')
  return email
}

async function hashNewPassword(password: string): Promise<PasswordHash> {
  if (password.length < MIN_PASSWORD_LENGTH) throw new AuthError('auth/weak-password')
  return hashPassword(password)
}
