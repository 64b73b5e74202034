/*
 * Runs the roster operations against a test business and compares the rows that the server ends up
 * with. Every test starts with an owner and one cashier who has a grant; continueAs and
 * continueAsUser then choose who acts. Switching the database line to unreachable makes the
 * operations work from the cache and queue their writes, which are sent once it is reachable
 * again. Refusals are checked on both sides: by the operation before it writes, and by the
 * database for a direct write.
 */
import { capabilitiesOf } from '@/core/team/capabilities'
import { LedgerRefusal } from '@/core/values/refusal'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import {
  auditEvents,
  continueAs,
  continueAsUser,
  openTestBusiness,
  takeRefusedWrites,
  writesAnswered,
} from '@/store/testing/testBusiness'
import { refAt } from '@/store/writes/paths'
import { mergeDoc } from '@/store/writes/primitives'
import { getCapabilities } from './capabilities'
import { readRoster } from './rosterReads'
import {
  leaveShop,
  removeMembership,
  saveMemberGrants,
  saveMemberJob,
  saveMemberProjects,
  saveMembership,
  saveProjectTeam,
} from './rosterWrites'

let shop: string
let cashier: string

const pathOf = (uid: string) => `memberships/${shop}/members/${uid}`

/**
 * Waits until the writes are answered, then reads with privileged access, so the result is the
 * server's row and not the cached one, whoever is signed in. Undefined means there is no row.
 */
async function storedRowOf(uid: string) {
  await writesAnswered()
  return privilegedDb.read((documents) => documents.get(pathOf(uid)))
}

beforeEach(async () => {
  shop = (await openTestBusiness()).shop
  cashier = (await continueAs('cashier', { name: 'سالم', series: 'B', grants: { seeReports: true } })).uid
  await continueAsUser()
})

describe('saveMembership', () => {
  // The series and grants are not given, yet they stay, because the stored row is spread beneath
  // the given fields. An event is recorded only for a changed role.
  it('keeps what it is not given, and records nothing while the role stays', async () => {
    const before = await storedRowOf(cashier)
    await saveMembership(shop, { uid: cashier, role: 'cashier', name: 'سالم علي' })
    expect(await storedRowOf(cashier)).toEqual({ ...before, name: 'سالم علي' })
    expect(await auditEvents()).toEqual([])
  })

  // The grants are cleared after the given fields are spread, so the ones passed here lose. The
  // event still shows the old grants under before.
  it('starts a new role without grants, even where they are given', async () => {
    await saveMembership(shop, { uid: cashier, role: 'accountant', grants: { seeReports: true } })
    expect(await storedRowOf(cashier)).not.toHaveProperty('grants')
    const [event] = await auditEvents()
    expect(event).toMatchObject({
      action: 'permissions',
      label: 'سالم',
      before: { grants: { seeReports: true } },
    })
    expect(event?.after).toEqual({ name: 'سالم', role: 'accountant' })
  })

  // The cached roster lacks this row, so saveMembership cannot tell whether it exists and merges
  // instead of replacing. A full write would lose the series and the joining day.
  it('merges into a row that the cache has never seen', async () => {
    await setDatabaseLine({ state: 'unreachable' })
    const unseen = {
      uid: 'new',
      shopUid: shop,
      role: 'cashier',
      series: 'C',
      joinedAt: '2026-01-01T00:00:00.000Z',
    }
    await privilegedDb.transact((documents) => documents.set(pathOf('new'), unseen))
    await saveMembership(shop, { uid: 'new', role: 'manager' })
    await setDatabaseLine({ state: 'reachable' })
    expect(await storedRowOf('new')).toEqual({ ...unseen, role: 'manager' })
  })

  // With the line up, the roster comes from the server, so a missing row is proof and the save is
  // refused.
  it('lets nobody in who has no row', async () => {
    const saving = saveMembership(shop, { uid: 'stranger', role: 'cashier' })
    await expect(saving).rejects.toMatchObject({ code: 'member_not_found' })
    expect(await storedRowOf('stranger')).toBeUndefined()
  })

  // Only the name is queued. The role given here is dropped, so the promotion to manager made on
  // the server survives when the late write arrives.
  it("saves one's own name without putting back a role that has changed meanwhile", async () => {
    await continueAsUser(cashier)
    await setDatabaseLine({ state: 'unreachable' })
    await privilegedDb.transact((documents) => documents.update(pathOf(cashier), { role: 'manager' }))
    await saveMembership(shop, { uid: cashier, role: 'partner', name: 'سالم علي' })
    await setDatabaseLine({ state: 'reachable' })
    expect(await storedRowOf(cashier)).toMatchObject({ role: 'manager', name: 'سالم علي' })
    expect(getCapabilities().manageSettings).toBe(true)
  })

  // The owner has no row, and saving one's own details only updates an existing one.
  it('makes no row for oneself', async () => {
    await saveMembership(shop, { uid: shop, role: 'partner', name: 'علي' })
    expect(await storedRowOf(shop)).toBeUndefined()
  })
})

describe('the other fields of a row', () => {
  // Each save writes the whole row, so it must start from the cached result of the one before, or
  // it would erase it. The project list loses its empty id and its repeat, keeping the first
  // order: p2, p1. Of the three saves only the grants one records an event.
  it('build on each other without a line, and go when they are empty', async () => {
    await setDatabaseLine({ state: 'unreachable' })
    await saveMemberJob(shop, cashier, 'rep')
    await saveMemberProjects(shop, cashier, ['p2', '', 'p1', 'p2'])
    await saveMemberGrants(shop, cashier, {})
    await setDatabaseLine({ state: 'reachable' })
    expect(await storedRowOf(cashier)).toMatchObject({ job: 'rep', projects: ['p2', 'p1'] })
    expect(await auditEvents()).toHaveLength(1)

    // A null job and a list holding only an empty id both become absent. The keys are checked to
    // show that the fields are gone from the row, not merely empty.
    await saveMemberJob(shop, cashier, null)
    await saveMemberProjects(shop, cashier, [''])
    const fields = Object.keys((await storedRowOf(cashier)) ?? {})
    expect(fields.filter((field) => ['job', 'projects', 'grants'].includes(field))).toEqual([])
    await continueAsUser(cashier)
    expect(getCapabilities()).toEqual(capabilitiesOf('cashier'))
  })

  it('are not saved for somebody who has gone', async () => {
    await removeMembership(shop, cashier)
    await expect(saveMemberGrants(shop, cashier, {})).rejects.toMatchObject({
      code: 'member_not_found',
    })
  })

  // The cashier gains p1, and the engineer, who is not listed, loses it but keeps p2. The co-owner
  // is skipped although listed, and "nobody" has no row to change.
  it("make a project's team equal to the list, owners aside", async () => {
    const leaving = (await continueAs('engineer', { projects: ['p1', 'p2'] })).uid
    const coOwner = (await continueAs('partner', { owner: true })).uid
    await continueAsUser()
    await saveProjectTeam(shop, 'p1', [cashier, coOwner, 'nobody'])
    const projects = Object.fromEntries((await readRoster(shop)).map((row) => [row.uid, row.projects]))
    expect(projects).toEqual({ [cashier]: ['p1'], [leaving]: ['p2'], [coOwner]: undefined })
  })
})

describe('who may change whose row', () => {
  // The acts are functions because this table is built before beforeEach has set shop and cashier.
  it.each([
    { role: 'manager', does: 'promotes', act: () => saveMembership(shop, { uid: cashier, role: 'partner' }) },
    { role: 'manager', does: 'grants', act: () => saveMemberGrants(shop, cashier, { seeCost: true }) },
    { role: 'cashier', does: 'removes', act: () => removeMembership(shop, cashier) },
    { role: 'accountant', does: 'places', act: () => saveProjectTeam(shop, 'p1', [cashier]) },
  ] as const)('refuses a $role who $does a cashier, before anything is written', async ({ role, act }) => {
    await continueAs(role)
    const before = await storedRowOf(cashier)
    await expect(act()).rejects.toThrow(LedgerRefusal)
    expect(await storedRowOf(cashier)).toEqual(before)
  })

  // The role change has to be answered before the manager leaves, since the database judges it by
  // his standing in the team.
  it('lets a manager move a cashier to the accounts, and anybody leave', async () => {
    const manager = (await continueAs('manager')).uid
    await saveMembership(shop, { uid: cashier, role: 'accountant' })
    await writesAnswered()
    await leaveShop(shop)
    expect([(await storedRowOf(cashier))?.role, await storedRowOf(manager)]).toEqual([
      'accountant',
      undefined,
    ])
  })

  // mergeDoc skips the check in the operation, so the refusal comes from the database alone. The
  // cashier must not be left with the rights of a partner on the device either.
  it('is judged again by the database, for a write that goes round the operation', async () => {
    await continueAsUser(cashier)
    await mergeDoc(refAt('memberships', shop, 'members', cashier), { role: 'partner' })
    expect(await takeRefusedWrites()).toEqual([expect.stringContaining('permission')])
    expect(getCapabilities().manageMembers).toBe(false)
  })
})
