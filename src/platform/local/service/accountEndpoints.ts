/** The signed-in user's own account: confirming his WhatsApp number, and closing the account. */

import { ownedShopIds, staffRows } from '@/core/team/membership'
import { leftToRight } from '@/core/values/arabicText'
import {
  type Account,
  accountOf,
  accountPath,
  mobileNumberOf,
  saveAccount,
} from '@/platform/local/accounts/account'
import { endAllSessions } from '@/platform/local/accounts/tokens'
import type { PrivilegedWriter } from '@/platform/local/database/accessRules'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { showServiceNotice } from '@/platform/local/notices'
import { publishApprovers } from './approvers'
import { eraseBusiness, eraseMemberships, rowsOf, settingsPath } from './businesses'
import { requireSignedIn } from './caller'
import { issueCode, RESEND_SECONDS, spendCode } from './codes'
import { type Call, type Endpoints, ServiceRefusal, textField } from './endpoint'
import { eraseFiles } from './storedFiles'

/** It is never required: this service has nothing to send to the number. */
async function tellPhone(call: Call) {
  const { uid, confirmedPhone, phone } = (await requireSignedIn(call)).account
  if (confirmedPhone) return { required: false, verified: true, phone: confirmedPhone, via: 'code' }
  if (phone) return { required: false, verified: true, phone, via: 'staff' }

  const printed = await privilegedDb.read((documents) => documents.get(settingsPath(uid))?.merchantPhone)
  return { required: false, verified: false, suggest: mobileNumberOf(String(printed ?? '')) }
}

async function sendPhoneCode(call: Call) {
  const { account } = await requireSignedIn(call)
  const phone = mobileNumberOf(textField(call, 'phone'))
  if (!phone) throw new ServiceRefusal(400, 'invalid_phone')
  const code = await issueCode(account.uid, phone)
  showServiceNotice(
    `رمز التأكيد: ${leftToRight(code)}\nيظهر هنا بدل أن يُرسل على واتساب إلى ${leftToRight(phone)}.`,
  )
  return { phone, resendAfter: RESEND_SECONDS }
}

async function verifyPhoneCode(call: Call) {
  const { uid } = (await requireSignedIn(call)).account
  const phone = await spendCode(uid, textField(call, 'code'))
  await privilegedDb.transact((documents) => {
    const account = accountOf(documents, uid)
    if (account) saveAccount(documents, { ...account, confirmedPhone: phone })
  })
  return { phone }
}

/** The codes that were sent to him and the counts of his attempts, which name his address and his number. */
function eraseNotesOn({ uid, email, phone }: Account, documents: PrivilegedWriter): void {
  const his = [uid, email, phone].flatMap((who) => (who ? encodeURIComponent(who) : []))
  for (const { id, path } of [...documents.list('codes'), ...documents.list('attempts')]) {
    // An id is a purpose, a hyphen and the holder, whose own address may have more of them.
    if (his.includes(id.slice(id.indexOf('-') + 1))) documents.delete(path)
  }
}

/** His businesses go with it, all at once or not at all. */
async function closeAccount(call: Call) {
  const { account } = await requireSignedIn(call)
  const { uid } = account
  const shops = await privilegedDb.transact((documents) => {
    const rows = rowsOf(documents, uid)
    const owned = [uid, ...ownedShopIds(rows)]
    for (const shop of owned) eraseBusiness(documents, shop)
    eraseMemberships(documents, uid)
    for (const { shopUid } of staffRows(rows)) publishApprovers(documents, shopUid)
    endAllSessions(documents, uid)
    eraseNotesOn(account, documents)
    documents.delete(accountPath(uid))
    return owned
  })
  await eraseFiles(shops)
  return { ok: true }
}

export const ACCOUNT_ENDPOINTS: Endpoints = {
  'GET /api/account/phone': tellPhone,
  'POST /api/account/phone/request': sendPhoneCode,
  'POST /api/account/phone/verify': verifyPhoneCode,
  'DELETE /api/account': closeAccount,
}
