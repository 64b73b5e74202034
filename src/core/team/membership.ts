/** A person's place in a business: his row of the roster, his role, and who may change whose row. */
import { NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { IsoTime } from '@/core/values/days'
import { capabilitiesOf, type Grants } from './capabilities'

/** The roles that can be given. Ownership cannot. */
export type StaffRole = 'partner' | 'manager' | 'cashier' | 'accountant' | 'engineer'

export type ShopRole = 'owner' | StaffRole

/** The shop's managers: they consent to what a seller may not do alone. */
export function isApprover(role: ShopRole): boolean {
  return role === 'owner' || role === 'partner' || role === 'manager'
}

/** The work that a member does. It changes what his home shows, never what he may do. */
export type MemberJob = 'cashier' | 'waiter' | 'kitchen' | 'driver' | 'rep'

/** One row of a roster. A user's first business has his uid as its id, and he has no row in it. */
export type ShopMembership = {
  readonly uid: string
  readonly shopUid: string
  /** Read it through `memberRole`: an owner's row says "partner". */
  readonly role: ShopRole
  /** Marks the owner of a business that he started beside his first. */
  readonly owner?: boolean
  readonly name?: string
  readonly email?: string
  readonly phone?: string
  readonly shopName?: string
  readonly joinedAt?: IsoTime
  readonly grants?: Grants
  readonly job?: MemberJob
  /** The projects that he works on. A site engineer sees no others. */
  readonly projects?: readonly RecordId[]
  /** The letter that leads the numbers of his documents. */
  readonly series?: string
  readonly kind?: 'personal'
  /** Sessions that began before this moment are over. */
  readonly signedOutAt?: IsoTime
}

export const ROLE_LABEL: { readonly [Role in ShopRole]: string } = {
  owner: 'صاحب النشاط',
  partner: 'شريك',
  manager: 'مدير',
  cashier: 'بائع',
  accountant: 'محاسب',
  engineer: 'مهندس موقع',
}

const ROLE_LABELS = new Map<string | undefined, string>(Object.entries(ROLE_LABEL))

/** For a role that a log has stored: nothing for one that this version does not know. */
export function roleLabelOf(role: string | undefined): string | undefined {
  return ROLE_LABELS.get(role)
}

export type RoleChoice = { readonly value: StaffRole; readonly label: string; readonly hint: string }

const choiceOf = (value: StaffRole, hint: string): RoleChoice => ({ value, label: ROLE_LABEL[value], hint })

export const SHOP_ROLES: readonly RoleChoice[] = [
  choiceOf('partner', 'كل شيء، ومنه الفريق وصلاحياته'),
  choiceOf('manager', 'البيع والمصروفات والتقارير والإعدادات'),
  choiceOf('cashier', 'يبيع ويقبض ويدير الأصناف، ولا يرى التكلفة ولا التقارير'),
  choiceOf('accountant', 'الدفعات والمصروفات والتقارير، ولا يبيع'),
  choiceOf('engineer', 'مشاريعه فقط: العهدة واليومية ويوميات الموقع'),
]

const STAFF_ROLES = SHOP_ROLES.map(({ value }) => value)

export function isStaffRole(value: unknown): value is StaffRole {
  return STAFF_ROLES.some((role) => role === value)
}

export function isOwnerRow(row: Pick<ShopMembership, 'owner'>): boolean {
  return row.owner === true
}

export function memberRole(row: Pick<ShopMembership, 'owner' | 'role'>): ShopRole {
  return isOwnerRow(row) ? 'owner' : row.role
}

/** The businesses that a user started beside his first, from his own rows. */
export function ownedShopIds(rows: Rows<ShopMembership> = NO_ROWS): string[] {
  return rows.filter(isOwnerRow).map(({ shopUid }) => shopUid)
}

/** A user's rows in the businesses of others. */
export function staffRows(rows: Rows<ShopMembership> = NO_ROWS): ShopMembership[] {
  return rows.filter((row) => !isOwnerRow(row))
}

export function ownsShop(
  userUid: string | undefined,
  shopUid: string | undefined,
  rows: Rows<ShopMembership>,
): boolean {
  if (!userUid || !shopUid) return false
  return userUid === shopUid || ownedShopIds(rows).includes(shopUid)
}

/** The roles that a member of this role may give. */
export function staffRolesFor(role: string | undefined): readonly StaffRole[] {
  if (role === 'owner' || role === 'partner') return STAFF_ROLES
  return role === 'manager' ? ['cashier', 'accountant'] : NO_ROWS
}

/** Somebody who acts in a business, with his role there as `memberRole` reads it. */
export type RosterActor = { readonly uid: string; readonly role: string | undefined }

/** Whether the actor is set over this other member: he could have given him his role. */
export function managesMember(
  actor: RosterActor,
  member: Pick<ShopMembership, 'uid' | 'shopUid' | 'role' | 'owner'>,
): boolean {
  const isOwner = isOwnerRow(member) || member.uid === member.shopUid
  if (isOwner || member.uid === actor.uid) return false
  return staffRolesFor(actor.role).some((role) => role === member.role)
}

const OWN_FIELDS: readonly string[] = ['name', 'email']

/** The other fields of a row are written by the web service alone. */
const MANAGED_FIELDS: readonly string[] = [
  ...OWN_FIELDS,
  ...['uid', 'shopUid', 'joinedAt', 'role', 'grants', 'job', 'projects'],
]

/**
 * Whether the actor may turn one row into another. A new row has no `before`, a removed one no `after`.
 * Of his own row a person changes name and e-mail, or he leaves. An owner cannot leave his business.
 */
export function mayChangeRosterRow(
  actor: RosterActor,
  before: ShopMembership | undefined,
  after: ShopMembership | undefined,
): boolean {
  const row = before ?? after
  if (!row) return false
  const changed = after ? changedFields(before, after) : []

  if (row.uid === actor.uid) {
    if (!before) return false
    return after ? changed.every((field) => OWN_FIELDS.includes(field)) : !isOwnerRow(before)
  }

  if ([before, after].some((side) => side && !managesMember(actor, side))) return false
  if (!changed.every((field) => MANAGED_FIELDS.includes(field))) return false
  if (!changed.includes('grants') || capabilitiesOf(actor.role).manageMembers) return true
  // A new role starts without grants, whoever gives it.
  return after?.grants === undefined && changed.includes('role')
}

function changedFields(before: Partial<ShopMembership> = {}, after: ShopMembership): string[] {
  const fields = Object.keys({ ...before, ...after }) as (keyof ShopMembership)[]
  return fields.filter((field) => comparable(before[field]) !== comparable(after[field]))
}

/** A field of a row is a plain value, a list or a flat map, whose keys may come in any order. */
function comparable(value: unknown): string | undefined {
  return JSON.stringify(value && typeof value === 'object' ? Object.entries(value).sort() : value)
}
