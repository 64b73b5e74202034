/** The support form. No desk stands behind this service, and the sender is told so. */
import { isoTime } from '@/core/values/days'
import { now } from '@/platform/device/clock'
import { HOUR_MS, type Limit } from '@/platform/local/accounts/attempts'
import { newUid } from '@/platform/local/accounts/randomText'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { showServiceNotice } from '@/platform/local/notices'
import { requireWithin } from './caller'
import { type Call, type Endpoints, ServiceRefusal, textField } from './endpoint'

/**
 * Counted in characters: four are refused with 400, five are enough.
 */
const SHORTEST_MESSAGE = 5

/**
 * The count is kept under the one key 'device', so everybody who uses this device shares the five
 * messages an hour.
 */
const MESSAGES_SENT: Limit = { name: 'support', most: 5, periodMs: HOUR_MS }

/**
 * The length is checked before the limit, so a message that is too short does not use up one of
 * the five.
 */
async function keepMessage(call: Call) {
  const message = textField(call, 'message')
  if (message.length < SHORTEST_MESSAGE) throw new ServiceRefusal(400, 'invalid')
  await requireWithin(MESSAGES_SENT, 'device')

  const kept = { message, email: textField(call, 'email'), shop: textField(call, 'shop'), at: isoTime(now()) }
  await privilegedDb.transact((documents) => documents.set(`supportMessages/${newUid()}`, kept))
  // Shown after the awaited write, so a message that could not be stored is never announced as
  // kept.
  showServiceNotice('حُفظت رسالتك على هذا الجهاز فقط ولن تصل إلى الدعم، فهذه النسخة غير متصلة بخادم.')
  return { ok: true }
}

export const SUPPORT_ENDPOINTS: Endpoints = { 'POST /api/support': keepMessage }
