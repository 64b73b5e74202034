/*
 * Checks what recordAudit leaves on the server, and when it leaves nothing. Each test acts as the
 * owner or a fresh member, records the same drawer event, and reads the trail back through
 * eventsOnServer, which ends signed in as the owner. The published memberships matter because the
 * role in an event is taken from them.
 */
import type { AuditInput } from '@/core/activity/auditEvent'
import { aMembership } from '@/core/team/testing/fixtures'
import { collection, getDb, getDocsFromServer } from '@/platform/database/database'
import { resetBackend, signInAs, signUp, signUpMember } from '@/platform/local/testing/testBackend'
import { setDemoFlag } from '@/store/demo/demoMode'
import { publishShopState } from '@/store/state/shopState'
import { whenWritesLanded } from '@/store/writes/journal'
import { setActiveShop, setActor } from '@/store/writes/paths'
import { startViewAs, stopViewAs } from '@/store/writes/viewAs'
import { recordAudit } from './recordAudit'

const drawer: AuditInput = {
  action: 'drawer',
  coll: 'shifts',
  docId: 's1',
  label: 'وردية',
  reason: undefined,
}

let shop: string

/**
 * Pending writes are waited for before the session changes to the owner, whose uid is also the
 * shop's id. The read goes to the server, so an event held only in the cache would not count.
 */
async function eventsOnServer() {
  await whenWritesLanded(2_000)
  await signInAs(shop)
  return (await getDocsFromServer(collection(getDb(), 'audit', shop, 'events'))).docs.map((event) =>
    event.data(),
  )
}

beforeEach(async () => {
  resetBackend()
  shop = (await signUp()).uid
  setActiveShop(shop)
  setActor({ uid: shop, name: 'علي' })
  publishShopState({ memberships: undefined })
})

it("records the owner's event with the server's time", async () => {
  recordAudit(drawer)
  // toEqual ignores undefined properties, so the absent reason in drawer matches an event stored
  // without one.
  expect(await eventsOnServer()).toEqual([
    {
      ...drawer,
      id: expect.any(String),
      at: expect.objectContaining({ seconds: expect.any(Number) }),
      clientAt: expect.stringMatching(/Z$/),
      by: shop,
      byName: 'علي',
      role: 'owner',
      source: 'client',
    },
  ])
})

// The owner flag outranks the role beside it, so a partner with the flag is recorded as owner.
// Without a row the role falls back to member.
it.each([
  { row: { role: 'cashier' }, role: 'cashier' },
  { row: { role: 'partner', owner: true }, role: 'owner' },
  { row: undefined, role: 'member' },
] as const)('records somebody whose row is $row as $role', async ({ row, role }) => {
  const { uid } = await signUpMember(shop, row)
  publishShopState({ memberships: row && [aMembership({ uid, shopUid: shop, ...row })] })
  recordAudit(drawer)
  expect(await eventsOnServer()).toMatchObject([{ by: uid, role }])
})

// The demo and the viewed member return before any write, so they warn about nothing. Only the
// nested array reaches the database layer and fails, which accounts for the single warning.
it('records nothing, and fails nobody, in a demo, as a viewed member or with a value that cannot be stored', async () => {
  const warn = jest.spyOn(console, 'warn').mockImplementation()
  setDemoFlag(true)
  recordAudit(drawer)
  setDemoFlag(false)
  startViewAs(aMembership())
  recordAudit(drawer)
  stopViewAs()
  recordAudit({ ...drawer, after: { rows: [[1]] } })

  expect(await eventsOnServer()).toEqual([])
  expect(warn).toHaveBeenCalledTimes(1)
  warn.mockRestore()
})
