import { getData, storedRow } from '@/store/state/snapshot'
import { auditEvents, continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { closeShift, openShift, recordDrawerOpen } from './shifts'

let shiftId: string

beforeEach(async () => {
  await openTestBusiness()
  const { uid } = await continueAs('cashier')
  shiftId = await openShift({ by: uid, byName: 'علي', float: 50_000, note: 'صباحية' })
})

it('gives a cashier the one shift that he has open, and a new one after it', async () => {
  const by = getData().shifts?.[0]?.openedBy ?? ''
  expect(await Promise.all([openShift({ by, float: 0 }), openShift({ by, float: 0 })])).toEqual([
    shiftId,
    shiftId,
  ])
  await closeShift(shiftId, 0, 0)
  expect(await openShift({ by, float: 0 })).not.toBe(shiftId)
  expect(getData().shifts).toHaveLength(2)
})

it('closes once, and audits the shortfall with its approval', async () => {
  const approval = { id: 'approval', by: 'manager', byName: 'سالم' }
  await closeShift(shiftId, 950_000, 1_000_000, undefined, approval)
  await closeShift(shiftId, 1_000_000, 1_000_000)
  expect(storedRow('shifts', shiftId)).toMatchObject({ counted: 950_000, variance: -50_000, note: 'صباحية' })
  expect(await auditEvents()).toMatchObject([
    { action: 'shift.close', label: 'وردية علي', amount: -50_000, after: { counted: 950_000 }, approval },
  ])
})

it('audits every opening of the drawer, and counts those of a shift', async () => {
  await recordDrawerOpen({ shiftId })
  await recordDrawerOpen({ shiftId })
  await recordDrawerOpen()
  expect(getData().shifts).toMatchObject([{ drawerOpens: 2 }])
  expect((await auditEvents()).map(({ docId }) => docId).sort()).toEqual([shiftId, shiftId, 'drawer'].sort())
})
