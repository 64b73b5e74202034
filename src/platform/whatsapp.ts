/** Whether the web service can send WhatsApp messages. The one built into the app reaches nobody. */
import { kv } from './device/kv'
import { HAS_SERVER } from './settings'

/** While this device key is "on", the built-in service pretends to have WhatsApp. Only tests and journeys turn it on. */
export const PRETENDED_WHATSAPP = 'sabrel.builtIn.whatsapp'

/** While this device key is "on", nobody enters the codes that the built-in service hands out to link a number. */
export const IGNORED_PAIRING = 'sabrel.builtIn.ignoredPairing'

export function hasWhatsApp(): boolean {
  return HAS_SERVER || kv.get(PRETENDED_WHATSAPP) === 'on'
}
