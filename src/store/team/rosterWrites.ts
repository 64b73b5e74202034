/**
 * The phone's changes to a roster. New people come through the web service; here they are edited and removed.
 * Each change is judged before it is written, by the rule that the database applies again.
 */
import { memberSnapshot } from '@/core/activity/snapshots'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { Grants } from '@/core/team/capabilities'
import {
  type MemberJob,
  mayChangeRosterRow,
  memberRole,
  type RosterActor,
  type ShopMembership,
  staffRolesFor,
} from '@/core/team/membership'
import { LedgerRefusal } from '@/core/values/refusal'
import type { DocumentReference } from '@/platform/database/types'
import { DEMO_UNKEPT_MESSAGE, isDemo } from '@/store/demo/demoMode'
import { membershipIn } from '@/store/state/shopState'
import { refAt, requireUid } from '@/store/writes/paths'
import { mergeDoc, putAt, removeAt, updateDoc } from '@/store/writes/primitives'
import { refuseWhileViewing } from '@/store/writes/viewAs'
import { recordAudit } from './recordAudit'
import { consultRoster, type RosterReading } from './rosterReads'

export type MembershipInput = Pick<ShopMembership, 'uid' | 'role'> & Partial<ShopMembership>

/** A roster as it was just read, and who is about to change it. */
type Roster = RosterReading & { readonly actor: RosterActor }

const NOT_IN_THE_TEAM = 'هذا الشخص لم يعد في الفريق.'
const NOT_HIS_TO_CHANGE = 'ليست لديك صلاحية لهذا التغيير في الفريق.'

/**
 * Changes the row of somebody who is in the team: only the service lets anybody in. A new role starts without
 * grants. Of his own row a person saves name and e-mail, whatever else is given.
 */
export async function saveMembership(shop: string, given: MembershipInput): Promise<void> {
  const roster = await openRoster(shop)
  const stored = rowOf(roster, given.uid)
  if (given.uid === roster.actor.uid) return saveOwnDetails(shop, stored, given)
  if (!stored && !roster.fromCache) throw new LedgerRefusal(NOT_IN_THE_TEAM, 'member_not_found')

  const isNewRole = stored?.role !== given.role
  const row = withoutAbsent({
    ...stored,
    ...given,
    ...(isNewRole && { grants: undefined }),
    shopUid: shop,
  })
  assertMayChange(roster, stored, row)

  if (stored) await putAt(rowRef(shop, row.uid), row)
  // The server may hold a row that the cache has not seen, with a series and a day of joining to keep.
  else await mergeDoc(rowRef(shop, row.uid), row)
  if (isNewRole) recordPermissions(stored, { ...row, name: given.name || stored?.name })
}

export async function saveMemberGrants(shop: string, uid: string, grants: Grants): Promise<void> {
  const { before, after } = await changeRow(shop, uid, {
    grants: Object.keys(grants).length > 0 ? grants : undefined,
  })
  recordPermissions(before, after)
}

export async function saveMembershipJob(shop: string, uid: string, job?: MemberJob): Promise<void> {
  await changeRow(shop, uid, { job })
}

export function saveMemberJob(shop: string, uid: string, job: MemberJob | null): Promise<void> {
  return saveMembershipJob(shop, uid, job ?? undefined)
}

export async function saveMemberProjects(
  shop: string,
  uid: string,
  projectIds: readonly RecordId[],
): Promise<void> {
  await changeRow(shop, uid, { projects: storedProjects(projectIds) })
}

/** Makes these people the project's team. Owners are on every project, and a uid without a row is passed over. */
export async function saveProjectTeam(
  shop: string,
  projectId: RecordId,
  uids: readonly string[],
): Promise<void> {
  const roster = await openRoster(shop)
  const team = new Set(uids)
  const changes = roster.rows
    .filter(({ owner, uid, projects = [] }) => !owner && projects.includes(projectId) !== team.has(uid))
    .map((before) => {
      const others = before.projects?.filter((id) => id !== projectId) ?? []
      const projects = storedProjects(team.has(before.uid) ? [...others, projectId] : others)
      return { before, after: withoutAbsent({ ...before, projects }) }
    })

  for (const { before, after } of changes) assertMayChange(roster, before, after)
  for (const { after } of changes) await putAt(rowRef(shop, after.uid), after)
}

export async function removeMembership(shop: string, uid: string): Promise<void> {
  const roster = await openRoster(shop)
  const stored = rowOf(roster, uid)
  if (stored) assertMayChange(roster, stored, undefined)
  else if (staffRolesFor(roster.actor.role).length === 0) throw new LedgerRefusal(NOT_HIS_TO_CHANGE)
  await removeAt(rowRef(shop, uid))
}

export async function leaveShop(shop: string): Promise<void> {
  const uid = requireUid()
  const own = membershipIn(shop)
  if (own) assertMayChange({ actor: { uid, role: memberRole(own) } }, own, undefined)
  await removeAt(rowRef(shop, uid))
}

async function openRoster(shop: string): Promise<Roster> {
  const uid = requireUid()
  refuseWhileViewing()
  if (isDemo()) throw new LedgerRefusal(DEMO_UNKEPT_MESSAGE)

  const reading = await consultRoster(shop)
  const own = rowOf(reading, uid)
  const role = uid === shop ? 'owner' : own && memberRole(own)
  return { ...reading, actor: { uid, role } }
}

/** Only these two fields are sent: his whole row, sent late, would put back a role that has since changed. */
async function saveOwnDetails(
  shop: string,
  stored: ShopMembership | undefined,
  { uid, name, email }: MembershipInput,
): Promise<void> {
  const details = withoutAbsent({ name, email })
  if (stored && Object.keys(details).length > 0) await updateDoc(rowRef(shop, uid), details)
}

/** A field given without a value is removed. */
async function changeRow(
  shop: string,
  uid: string,
  fields: Partial<ShopMembership>,
): Promise<{ readonly before: ShopMembership; readonly after: ShopMembership }> {
  const roster = await openRoster(shop)
  const before = rowOf(roster, uid)
  if (!before) throw new LedgerRefusal(NOT_IN_THE_TEAM, 'member_not_found')
  const after = withoutAbsent({ ...before, ...fields })
  assertMayChange(roster, before, after)
  await putAt(rowRef(shop, uid), after)
  return { before, after }
}

function assertMayChange(
  { actor }: Pick<Roster, 'actor'>,
  before: ShopMembership | undefined,
  after: ShopMembership | undefined,
): void {
  if (!mayChangeRosterRow(actor, before, after)) throw new LedgerRefusal(NOT_HIS_TO_CHANGE)
}

function recordPermissions(before: ShopMembership | undefined, after: ShopMembership): void {
  recordAudit({
    action: 'permissions',
    coll: 'members',
    docId: after.uid,
    label: after.name || 'عضو',
    before: memberSnapshot(before),
    after: memberSnapshot(after),
  })
}

function storedProjects(ids: readonly RecordId[]): RecordId[] | undefined {
  const distinct = [...new Set(ids.filter(Boolean))]
  return distinct.length > 0 ? distinct : undefined
}

function rowOf({ rows }: RosterReading, uid: string): ShopMembership | undefined {
  return rows.find((row) => row.uid === uid)
}

function rowRef(shop: string, uid: string): DocumentReference {
  return refAt('memberships', shop, 'members', uid)
}
