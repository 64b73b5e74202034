/** Once for each sign-in: takes somebody who works for others to the business he works in, or asks him which. */
import { type ShopMembership, staffRows } from '@/core/team/membership'
import { decideOpening, isUnused, NO_USAGE, type OtherShop, type ShopUsage } from '@/core/team/opening'
import { getDoc } from '@/platform/database/database'
import { now } from '@/platform/device/clock'
import type { User } from '@/platform/signIn/types'
import { getShopState, membershipIn, publishShopState } from '@/store/state/shopState'
import { settingsDoc } from '@/store/writes/paths'
import { hasDecided, rememberedShop } from './remembered'
import { switchShop } from './switching'
import { readUsage } from './usage'

/** Later than this he may be in the middle of a sale, and his books are not changed under his hands. */
const AUTOMATIC_OPENING_MS = 12_000

/** A new object for each decision, so that one that was overtaken by a sign-out can tell. */
let settled: { readonly uid: string } | undefined

let appearedAt = 0

export function noteUserAppeared(uid: string): void {
  if (settled?.uid !== uid) appearedAt = now()
}

/** Without a user, the next one's opening is open again. */
export function markOpeningSettled(uid: string | undefined): void {
  settled = uid === undefined ? undefined : { uid }
}

export async function settleOpening(user: User, rows: readonly ShopMembership[]): Promise<void> {
  if (staffRows(rows).length === 0) {
    const { ownHidden, choice } = getShopState()
    if (ownHidden || choice) publishShopState({ ownHidden: false, choice: undefined })
    return
  }
  if (settled?.uid === user.uid) return
  markOpeningSettled(user.uid)
  const thisDecision = settled

  const [staffOnly, usage] = await Promise.all([
    isStaffOnly(user),
    readUsages([user.uid, ...rows.map(({ shopUid }) => shopUid)]),
  ])
  if (settled !== thisDecision) return

  publishShopState({ usage })
  const others = rows.map(({ shopUid, joinedAt }) => ({ uid: shopUid, usage: usage[shopUid], joinedAt }))
  const hasChosenOwn = hasDecided(user.uid) && rememberedShop(user.uid) === user.uid
  if (staffOnly || (isUnused(usage[user.uid]) && !hasChosenOwn)) leaveOwnAside(user.uid, others)
  else weighOwn(user.uid, usage[user.uid], others)
}

/** His account was made by an owner, or he never set a business of his own up. In doubt, he is not. */
async function isStaffOnly(user: User): Promise<boolean> {
  try {
    if ((await user.getIdTokenResult()).claims.staffOnly === true) return true
    return (await getDoc(settingsDoc(user.uid))).get('onboarded') !== true
  } catch {
    return false
  }
}

async function readUsages(shops: readonly string[]): Promise<Record<string, ShopUsage>> {
  const usages: Record<string, ShopUsage> = {}
  await Promise.all(
    shops.map(async (shop) => {
      const usage = await readUsage(shop)
      if (usage) usages[shop] = usage
    }),
  )
  return usages
}

function leaveOwnAside(ownUid: string, others: readonly OtherShop[]): void {
  publishShopState({ ownHidden: true })
  const opening = decideOpening({ ownUid, own: NO_USAGE, others })
  if (opening.kind === 'open' && isInOwn(ownUid)) openByItself(opening.uid)
}

function weighOwn(ownUid: string, own: ShopUsage | undefined, others: readonly OtherShop[]): void {
  const remembered = rememberedShop(ownUid)
  const opening = decideOpening({ ownUid, own, others, remembered, decided: hasDecided(ownUid) })
  const isInTime = now() - appearedAt < AUTOMATIC_OPENING_MS
  if (opening.kind === 'ask') publishShopState({ choice: opening.uids })
  if (opening.kind === 'open' && isInOwn(ownUid) && isInTime) openByItself(opening.uid)
}

function isInOwn(uid: string): boolean {
  return (rememberedShop(uid) ?? uid) === uid
}

/** He may have been taken off its roster while its usage was read. */
function openByItself(shop: string): void {
  const row = membershipIn(shop)
  if (row) switchShop(shop, row.shopName)
}
