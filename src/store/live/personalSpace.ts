/** A personal space keeps other collections than a business, so it must be known as one before its settings arrive. */
import { readKey, writeKey } from '@/store/base/deviceKeys'
import { membershipIn } from '@/store/state/shopState'

const personalKey = (shop: string) => `sabrel-personal-${shop}`

export function isPersonalShop(shop: string): boolean {
  return membershipIn(shop)?.kind === 'personal' || readKey(personalKey(shop)) === 'personal'
}

export function rememberPersonal(shop: string, isPersonal: boolean): void {
  writeKey(personalKey(shop), isPersonal ? 'personal' : undefined)
}
