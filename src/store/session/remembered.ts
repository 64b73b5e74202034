/**
 * What this device remembers of the user's choice of business. Each tab of a browser has a business of its own open, and
 * a new one begins with the last that was chosen in any.
 */
import { readFlagKey, readKey, writeFlagKey, writeLastingKey } from '@/store/base/deviceKeys'
import { readWindowKey, writeWindowKey } from '@/store/base/windowKeys'

const SHOP_KEY = 'sabrel-active-shop'

/** Whose choice that was. Without it, the next person to sign in would be shown the cache of these books. */
const CHOOSER_KEY = 'sabrel-active-shop-by'

const windowKey = (uid: string) => `sabrel.shop.open.${uid}`

const decidedKey = (uid: string) => `sabrel.shop.decided.${uid}`

/**
 * Where the name of an owned business is kept while another one is open. A user's first business has his uid
 * as its id, so the next person on this phone is not shown its name as that of his own.
 */
export function shopNameKey(shop: string): string {
  return `sabrel.shop.ownName.${shop}`
}

export function rememberedShop(uid: string): string | undefined {
  const chooser = readKey(CHOOSER_KEY) ?? uid
  return readWindowKey(windowKey(uid)) ?? (chooser === uid ? readKey(SHOP_KEY) : undefined)
}

export function rememberShop(uid: string, shop: string): void {
  stayInWindow(uid, shop)
  writeLastingKey(SHOP_KEY, shop)
  writeLastingKey(CHOOSER_KEY, uid)
}

/** For a business that opens without a choice: a reload comes back to it, whatever another tab has chosen since. */
export function stayInWindow(uid: string, shop: string): void {
  writeWindowKey(windowKey(uid), shop)
}

/** A choice from before choosers were noted belongs to the first who signs in. */
export function claimRememberedShop(uid: string): void {
  const shop = readKey(CHOOSER_KEY) === undefined ? readKey(SHOP_KEY) : undefined
  if (shop) rememberShop(uid, shop)
}

/** He has once chosen a business himself, or confirmed the one he was in. */
export function hasDecided(uid: string): boolean {
  return readFlagKey(decidedKey(uid))
}

export function rememberDecided(uid: string, isDecided = true): void {
  writeFlagKey(decidedKey(uid), isDecided)
}
