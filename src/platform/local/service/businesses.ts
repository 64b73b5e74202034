/** A business as the service sees it: its name, its roster, and all that goes when it is deleted. */
import { BUSINESS_COLLECTIONS } from '@/core/books'
import { SERIES_LETTERS } from '@/core/money/paymentMethods'
import { isOwnerRow, type ShopMembership, type StaffRole } from '@/core/team/membership'
import { type IsoTime, isoTime } from '@/core/values/days'
import { now } from '@/platform/device/clock'
import { rosterPath, rosterRowPath } from '@/platform/local/access/member'
import { CONVERSATION_COLLECTIONS } from '@/platform/local/access/rules'
import type { FoundDocument, PrivilegedReader, PrivilegedWriter } from '@/platform/local/database/accessRules'
import { ServiceRefusal } from './endpoint'
import { storedFilesPath } from './storedFiles'

export const settingsPath = (shop: string) => `users/${shop}/meta/settings`

const asRows = (found: readonly FoundDocument[]) => found.map(({ data }) => data as ShopMembership)

export function rosterOf(documents: PrivilegedReader, shop: string): ShopMembership[] {
  return asRows(documents.list(rosterPath(shop)))
}

/** One person's rows, in every business. */
export function rowsOf(documents: PrivilegedReader, uid: string): ShopMembership[] {
  return asRows(documents.listGroup('members', { field: 'uid', operator: '==', value: uid }))
}

/** Empty while nobody has named it. */
export function businessNameOf(documents: PrivilegedReader, shop: string): string {
  const name = documents.get(settingsPath(shop))?.merchantName
  if (typeof name === 'string' && name.trim()) return name.trim()
  return rosterOf(documents, shop).find(isOwnerRow)?.shopName ?? ''
}

export function isPersonalSpace(documents: PrivilegedReader, shop: string): boolean {
  const isSetSo = documents.get(settingsPath(shop))?.businessType === 'personal'
  return isSetSo || rosterOf(documents, shop).some(({ kind }) => kind === 'personal')
}

/** How many records each collection holds. The empty ones are left out. */
export function recordCounts(documents: PrivilegedReader, shop: string): Map<string, number> {
  const counts = BUSINESS_COLLECTIONS.map(
    (name) => [name, documents.list(`users/${shop}/${name}`).length] as const,
  )
  return new Map(counts.filter(([, count]) => count > 0))
}

/** Every member numbers his documents in a series of his own, so a team is full when the letters run out. */
export function requireFreeSeries(documents: PrivilegedReader, shop: string): string {
  const taken = new Set(rosterOf(documents, shop).map(({ series }) => series))
  const free = SERIES_LETTERS.find((letter) => !taken.has(letter))
  if (!free) throw new ServiceRefusal(409, 'shop_full')
  return free
}

export type Invite = {
  readonly code: string
  readonly shop: string
  readonly role: StaffRole
  readonly invitedBy: string
  readonly uses: number
  readonly maxUses: number
  readonly expiresAt: IsoTime
  /** Who has been in the team since it was made. Whoever of them is out again needs a new one. */
  readonly closedTo?: readonly string[]
}

export function invitesTo(documents: PrivilegedReader, shop: string): readonly FoundDocument[] {
  return documents.list('invites', { field: 'shop', operator: '==', value: shop })
}

type Newcomer = Pick<ShopMembership, 'uid' | 'name' | 'email' | 'phone'> & { readonly role: StaffRole }

export function addToRoster(documents: PrivilegedWriter, shop: string, newcomer: Newcomer): ShopMembership {
  const row: ShopMembership = {
    ...newcomer,
    shopUid: shop,
    shopName: businessNameOf(documents, shop),
    joinedAt: isoTime(now()),
    series: requireFreeSeries(documents, shop),
  }
  documents.set(rosterRowPath(shop, row.uid), row)
  for (const { path, data } of invitesTo(documents, shop)) {
    documents.update(path, { closedTo: [...((data as Invite).closedTo ?? []), row.uid] })
  }
  return row
}

export function eraseBusiness(documents: PrivilegedWriter, shop: string): void {
  const collections = [
    ...[...BUSINESS_COLLECTIONS, 'meta', 'counters', 'trash'].map((name) => `users/${shop}/${name}`),
    rosterPath(shop),
    `memberships/${shop}/devices`,
    `audit/${shop}/events`,
    `approvers/${shop}/pins`,
    `approvers/${shop}/given`,
    storedFilesPath(shop),
    `whatsapp/${shop}/messages`,
  ]
  const found = [
    ...collections.flatMap((path) => documents.list(path)),
    ...invitesTo(documents, shop),
    ...['supportMessages', 'publicLinks', 'fileLinks'].flatMap((name) =>
      documents.list(name, { field: 'shop', operator: '==', value: shop }),
    ),
    ...conversations(documents).filter(({ path }) => path.split('/')[1] === shop),
  ]
  for (const { path } of found) documents.delete(path)
  for (const area of ['approvers', 'waNumbers', 'whatsapp', 'storedFiles'])
    documents.delete(`${area}/${shop}`)
  documents.forgetDeleted()
}

/** Takes a person and his invites out of the businesses of others. What he wrote in their books stays. */
export function eraseMemberships(documents: PrivilegedWriter, uid: string): void {
  const his = { field: 'uid', operator: '==', value: uid } as const
  const found = [
    ...documents.listGroup('members', his),
    ...documents.listGroup('devices', his),
    ...documents.listGroup('pins', his),
    ...documents.list('invites', { field: 'invitedBy', operator: '==', value: uid }),
    ...conversations(documents).filter(({ path }) => path.split('/')[3] === uid),
  ]
  for (const { path } of found) documents.delete(path)
}

function conversations(documents: PrivilegedReader): FoundDocument[] {
  const found = ['people', ...CONVERSATION_COLLECTIONS].flatMap((name) => documents.listGroup(name))
  return found.filter(({ path }) => path.startsWith('assistant/'))
}
