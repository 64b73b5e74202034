/**
 * The business's own WhatsApp number. None is ever linked: the steps are those of the simulation that the demo runs on.
 * The number is kept in the database, where the app follows it; the pairing, which would open a WhatsApp, in memory.
 */
import type { WaOwnNumber } from '@/core/messaging/ownNumber/ownNumber'
import {
  type SimulatedPairing,
  simulateOwnNumber,
  type WaOwnCall,
} from '@/core/messaging/ownNumber/simulation'
import { now } from '@/platform/device/clock'
import { kv } from '@/platform/device/kv'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { hasWhatsApp, IGNORED_PAIRING } from '@/platform/whatsapp'
import { requireMember, requireSignedIn } from './caller'
import { type Call, type Endpoint, type Endpoints, ServiceRefusal } from './endpoint'
import { sentToday } from './whatsappEndpoints'

/** By business. */
const pairings = new Map<string, SimulatedPairing>()

/**
 * Builds the endpoint for one step. Each call loads the stored number and the pairing in memory,
 * hands both to the simulation, and writes back whatever state it returns, so the rules of linking
 * live there and not here.
 */
const answers =
  (step: WaOwnCall): Endpoint =>
  async (call: Call) => {
    const caller = await requireSignedIn(call)
    return privilegedDb.transact((documents) => {
      const { shop, can } = requireMember(documents, caller, call.headers.get('X-Shop'))
      if (!can.manageSettings) throw new ServiceRefusal(403, 'forbidden')
      const path = `waNumbers/${shop}`
      const stored = documents.get(path) as WaOwnNumber | undefined
      // The count for today is worked out anew on each call and overrides the stored one, which
      // may be from an earlier day.
      const number = stored ? { ...stored, today: sentToday(documents, shop) } : null

      const outcome = simulateOwnNumber({ number, pairing: pairings.get(shop) }, step, {
        fields: call.fields,
        now: now(),
        linksAfterMs: kv.get(IGNORED_PAIRING) === 'on' ? Number.POSITIVE_INFINITY : undefined,
      })
      // Thrown before either store is touched, so a refused step leaves the number and the pairing
      // as they were.
      if ('refusal' in outcome) throw new ServiceRefusal(409, outcome.refusal)

      const { link, answer } = outcome
      // The returned link is the complete new state: a missing pairing or number means it is to be
      // removed, not left alone.
      if (link.pairing) pairings.set(shop, link.pairing)
      else pairings.delete(shop)
      if (link.number) documents.set(path, link.number)
      else if (stored) documents.delete(path)
      // For the other steps the spread is of `false`, which adds nothing.
      return { ...answer, ...(step === 'read' && { available: hasWhatsApp() }) }
    })
  }

/**
 * Linking and relinking are one step to the simulation; what differs is only the stored state it
 * finds.
 */
export const OWN_NUMBER_ENDPOINTS: Endpoints = {
  'GET /api/whatsapp/own': answers('read'),
  'POST /api/whatsapp/own/link': answers('link'),
  'POST /api/whatsapp/own/relink': answers('link'),
  'POST /api/whatsapp/own/method': answers('method'),
  'PATCH /api/whatsapp/own/settings': answers('settings'),
  'POST /api/whatsapp/own/unlink': answers('unlink'),
}
