/** A personal space keeps other collections than a business, so it must be known as one before its settings arrive. */
import { COLLECTIONS, type CollectionName, PERSONAL_ALSO, PERSONAL_COLLECTIONS } from '@/core/books'
import { readKey, writeKey } from '@/store/base/deviceKeys'
import { membershipIn } from '@/store/state/shopState'

const personalKey = (shop: string) => `sabrel-personal-${shop}`

export function isPersonalShop(shop: string): boolean {
  return membershipIn(shop)?.kind === 'personal' || readKey(personalKey(shop)) === 'personal'
}

export function rememberPersonal(shop: string, isPersonal: boolean): void {
  writeKey(personalKey(shop), isPersonal ? 'personal' : undefined)
}

export function collectionsKeptBy(isPersonal: boolean): CollectionName[] {
  return COLLECTIONS.filter((name) =>
    PERSONAL_COLLECTIONS.includes(name) ? isPersonal : !isPersonal || PERSONAL_ALSO.includes(name),
  )
}
