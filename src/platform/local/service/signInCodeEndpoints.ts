/** Signing in with a code sent to an e-mail address. The first right code makes the account. */
import { leftToRight } from '@/core/values/arabicText'
import { accountWith, emailOf, saveAccount } from '@/platform/local/accounts/account'
import { newUid } from '@/platform/local/accounts/randomText'
import { issueCustomToken } from '@/platform/local/accounts/tokens'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { showServiceNotice } from '@/platform/local/notices'
import { hasCode, issueCode, spendCode } from './codes'
import { type Call, type Endpoints, ServiceRefusal, textField } from './endpoint'

/**
 * Shared by all three steps, so a code is issued, looked up and spent under the same form of the
 * address.
 */
function requireEmail(call: Call): string {
  const email = emailOf(textField(call, 'email'))
  if (!email) throw new ServiceRefusal(400, 'invalid_email')
  return email
}

async function sendCode(call: Call) {
  const email = requireEmail(call)
  const code = await issueCode(email, email)
  // The code and the address are wrapped to keep their left-to-right order inside the Arabic
  // sentence.
  showServiceNotice(`رمز الدخول: ${leftToRight(code)}\nيظهر هنا بدل أن يُرسل إلى ${leftToRight(email)}.`)
  return { ok: true }
}

/** A notice on the device never bounces and is never late. */
async function tellDelivery(call: Call) {
  // `delivered` means no more than that a code is on record for this address; without one the
  // answer is `unknown`.
  return { state: (await hasCode(requireEmail(call))) ? 'delivered' : 'unknown' }
}

async function verifyCode(call: Call) {
  // A wrong code has to throw here, because everything after this line treats the address as
  // proven.
  const email = await spendCode(requireEmail(call), textField(call, 'code'))
  // Finding and creating share a transaction, so an address ends up with one account. A returning
  // user gets his existing uid, and only an unknown address is given a new one.
  const { uid } = await privilegedDb.transact(
    (documents) => accountWith(documents, 'email', email) ?? saveAccount(documents, { uid: newUid(), email }),
  )
  return { token: await issueCustomToken(uid) }
}

export const SIGN_IN_CODE_ENDPOINTS: Endpoints = {
  'POST /api/auth/otp/request': sendCode,
  'POST /api/auth/otp/status': tellDelivery,
  'POST /api/auth/otp/verify': verifyCode,
}
