/** A personal space keeps other collections than a business, so it must be known as one before its settings arrive. */
import { isPersonal } from '@/core/trade/businessTypes'
import { readKey, writeKey } from '@/store/base/deviceKeys'
import { membershipIn } from '@/store/state/shopState'
import { getData, type StoreSnapshot } from '@/store/state/snapshot'
import { shopUid } from '@/store/writes/paths'

const personalKey = (shop: string) => `sabrel-personal-${shop}`

export function isPersonalShop(shop: string): boolean {
  return membershipIn(shop)?.kind === 'personal' || readKey(personalKey(shop)) === 'personal'
}

export function rememberPersonal(shop: string, isPersonal: boolean): void {
  writeKey(personalKey(shop), isPersonal ? 'personal' : undefined)
}

/** For a space that the web service has just made: its own lists are then the first that are listened to. */
export function markPersonalSpace(shop: string): void {
  rememberPersonal(shop, true)
}

/** What the settings of the open business say. Undefined while they are missing, or are the defaults alone. */
export function isPersonalBySettings({ settings, hasStoredSettings }: StoreSnapshot): boolean | undefined {
  return settings && hasStoredSettings !== false ? isPersonal(settings) : undefined
}

/** Whether the open business is the personal space. */
export function isInPersonalSpace(): boolean {
  return isPersonalBySettings(getData()) ?? isPersonalShop(shopUid() ?? '')
}
