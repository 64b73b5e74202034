/** What the user and his businesses are called, and what the business switcher offers him. */
import { ROLE_LABEL, type ShopRole } from '@/core/team/membership'
import type { ShopEntry, ShopsView } from '@/store/views/shops'
import type { FlatIconName } from '@/ui/icons/FlatIcon'

export function roleWord(role: ShopRole): string {
  return role === 'owner' ? 'المالك' : ROLE_LABEL[role]
}

export function openBusinessName(
  merchantName: string,
  { shops, activeShopUid, isOwnShop }: Pick<ShopsView, 'shops' | 'activeShopUid' | 'isOwnShop'>,
): string {
  const employer = shops.find(({ uid, own }) => uid === activeShopUid && !own)
  return merchantName.trim() || employer?.name || (isOwnShop ? 'نشاطك' : 'هذا النشاط')
}

export function personLine(
  person: string,
  { role, roleKnown }: Pick<ShopsView, 'role' | 'roleKnown'>,
): string {
  const name = person || 'بدون اسم'
  return roleKnown ? `${name} · ${roleWord(role)}` : name
}

export function standingIn({ personal, own, role }: ShopEntry): string {
  if (personal) return 'محفظتك'
  return own ? 'نشاطك' : ROLE_LABEL[role]
}

export function businessIcon({ personal, own }: ShopEntry): FlatIconName {
  if (personal) return 'wallet'
  return own ? 'shop-2' : 'buildings-2'
}

type Account = Pick<ShopsView, 'shops' | 'ownHidden'> & { readonly userUid: string | undefined }

/** "own" brings back his first business, which was hidden while he only worked for others. */
export function businessToStart(
  { shops, ownHidden, userUid }: Account,
  { staffOnly, isDemo }: { readonly staffOnly: boolean; readonly isDemo: boolean },
): 'own' | 'new' | undefined {
  if (!userUid || staffOnly || isDemo) return undefined
  return ownHidden && !shops.some(({ uid }) => uid === userUid) ? 'own' : 'new'
}

/** Where he goes when he leaves the business that is open. */
export function businessAfter(
  leaving: string,
  { shops, ownHidden, userUid }: Account,
): { readonly uid: string; readonly name?: string } | undefined {
  const employer = ownHidden ? shops.find(({ uid, own }) => !own && uid !== leaving) : undefined
  if (employer) return { uid: employer.uid, name: employer.name }
  const uid = shops.find(({ own }) => own)?.uid ?? userUid
  return uid ? { uid } : undefined
}
