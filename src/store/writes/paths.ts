/**
 * Where a business's records live, and whose they are: the references, the open business and the author
 * of writes. Everything is resolved at the moment of the call. In a demo no reference leads to the database.
 */
import type { BusinessCollection } from '@/core/books'
import type { RecordId } from '@/core/records/record'
import { LedgerRefusal } from '@/core/values/refusal'
import { collection, doc, getDb } from '@/platform/database/database'
import type { CollectionReference, DocumentReference } from '@/platform/database/types'
import { getFirebaseAuth } from '@/platform/signIn/auth'
import { DEMO_ACTOR, DEMO_UID, isDemo } from '@/store/demo/demoMode'

/** Whose name is stamped on writes. */
export type Actor = { readonly uid: string; readonly name?: string }

const SIGNED_OUT = 'لا يمكن الحفظ قبل تسجيل الدخول.'

const BAD_ID = 'معرّف هذا السجل غير صالح.'

let activeShop: string | undefined
let ownedShops: ReadonlySet<string> = new Set()
let actor: Actor | undefined

export function setActiveShop(shop: string | undefined): void {
  activeShop = shop
}

/** The businesses that the user started beside his first. */
export function setOwnedShops(shops: readonly string[]): void {
  ownedShops = new Set(shops)
}

export function setActor(author: Actor | undefined): void {
  actor = author
}

export function currentActor(): Actor | undefined {
  return isDemo() ? DEMO_ACTOR : actor
}

export function currentUid(): string | undefined {
  return isDemo() ? DEMO_UID : getFirebaseAuth().currentUser?.uid
}

export function requireUid(): string {
  return required(currentUid())
}

/** The open business. While none is open, the user's first, which has his uid as its id. */
export function shopUid(): string | undefined {
  return isDemo() ? DEMO_UID : (activeShop ?? currentUid())
}

export function requireShopUid(): string {
  return required(shopUid())
}

/** Whether the user writes in this business as its owner rather than as one of its staff. */
export function ownsShop(shop: string | undefined = shopUid()): boolean {
  return isDemo() || shop === undefined || shop === currentUid() || ownedShops.has(shop)
}

export function userCol(name: BusinessCollection, shop: string = requireShopUid()): CollectionReference {
  const path = checkedPath(['users', shop, name])
  return isDemo() ? demoReference('collection', path) : collection(getDb(), path)
}

export function userDoc(
  name: BusinessCollection,
  id: RecordId,
  shop: string = requireShopUid(),
): DocumentReference {
  return refAt('users', shop, name, id)
}

export function settingsDoc(shop: string = requireShopUid()): DocumentReference {
  return refAt('users', shop, 'meta', 'settings')
}

/** Where one member of staff counts the numbers of his own documents. */
export function counterDoc(
  member: string = requireUid(),
  shop: string = requireShopUid(),
): DocumentReference {
  return refAt('users', shop, 'counters', member)
}

export function refAt(...segments: string[]): DocumentReference {
  const path = checkedPath(segments)
  return isDemo() ? demoReference('document', path) : doc(getDb(), path)
}

/** Ids come from backup files, imports and links, and one with a slash would address another document. */
function checkedPath(segments: readonly unknown[]): string {
  if (!segments.every(isOneSegment)) throw new LedgerRefusal(BAD_ID)
  return segments.join('/')
}

function isOneSegment(segment: unknown): boolean {
  return typeof segment === 'string' && !['', '.', '..'].includes(segment) && !segment.includes('/')
}

/** The demo books work from the path alone, so this lacks all that only the database's client would ask. */
function demoReference<Reference extends CollectionReference | DocumentReference>(
  type: Reference['type'],
  path: string,
): Reference {
  return { type, path, id: path.slice(path.lastIndexOf('/') + 1), demo: true } as unknown as Reference
}

function required(uid: string | undefined): string {
  if (!uid) throw new LedgerRefusal(SIGNED_OUT)
  return uid
}
