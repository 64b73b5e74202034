/*
 * Follows the run that bills rent for a monthly lease starting on 10 January 2025. Each test
 * begins with the lease and its schedule row in place and no invoice, then runs for a chosen day
 * and compares the billed days and the state of the row. The cases cover overlapping runs, claims
 * left on the row, closed books and a lease that ended early.
 */
import { anInvoice } from '@/core/sales/testing/fixtures'
import { aLease, aProperty, aRentalUnit } from '@/core/trade/testing/fixtures'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { requireUid } from '@/store/writes/paths'
import { syncLeaseSchedule } from './leaseSchedule'
import { runDueLeases } from './runDueLeases'

const lease = aLease({ startOn: '2025-01-10', endOn: '2025-12-31' })

const row = () => storedRow('recurring', lease.id)

const billedDays = () =>
  getData()
    .invoices?.map(({ date }) => date)
    .sort()

/**
 * Only the holder changes. The claimed day stays equal to the next run day, so the claim is a
 * current one.
 */
const claimBy = (claimedBy: string) =>
  seed({ recurring: getData().recurring?.map((held) => ({ ...held, claimedBy })) })

beforeEach(async () => {
  await openTestBusiness({
    leases: [lease],
    units: [aRentalUnit({ name: 'شقة 3' })],
    properties: [aProperty({ name: 'عمارة النور' })],
  })
  // The lease is seeded without a schedule, and the run works from the row, so it has to be
  // written first.
  await syncLeaseSchedule(lease)
})

it('bills every period that has begun, once, however many runs overlap', async () => {
  // Three periods have begun by 15 March. The first run issues all three bills and the second
  // finds nothing left.
  const [{ created }] = await Promise.all([runDueLeases('2025-03-15'), runDueLeases('2025-03-15')])

  expect(billedDays()).toEqual(['2025-01-10', '2025-02-10', '2025-03-10'])
  expect(storedRow('invoices', created[0]?.invoiceId ?? '')).toMatchObject({
    dueDate: '2025-01-15',
    total: lease.rent,
    recurringId: lease.id,
    items: [{ name: 'إيجار شقة 3، عمارة النور (من 10/01/2025 إلى 09/02/2025)', unit: 'شهر' }],
  })
  expect(row()).toMatchObject({
    nextRunOn: '2025-04-10',
    claimedOn: '2025-04-10',
    claimedBy: 'lease',
    lastInvoiceId: created[2]?.invoiceId,
  })
})

it('goes on where its own run died, without billing a period twice', async () => {
  // A bill is there, but the row still points at 10 January, as after a run that stopped halfway.
  // The closed period ends on 31 January and does not matter, since the first month left to bill
  // is February.
  await seed({ invoices: [anInvoice({ recurringId: lease.id, date: '2025-01-10' })] })
  await claimBy(requireUid())
  expect((await runDueLeases('2025-02-15', '2025-01-31')).created).toHaveLength(1)
  expect(billedDays()).toEqual(['2025-01-10', '2025-02-10'])
})

it("passes by another user's claim", async () => {
  await claimBy('partner')
  await runDueLeases('2025-03-15')
  expect([billedDays(), row()?.claimedBy]).toEqual([[], 'partner'])
})

it('issues none of the bills when the first lies in the closed period', async () => {
  // February and March lie outside the closed period, but they wait with January.
  expect((await runDueLeases('2025-03-15', '2025-01-31')).skipped).toMatchObject([
    { reason: expect.stringContaining('الدفاتر مقفلة') },
  ])
  expect(billedDays()).toEqual([])
})

it('holds the row for the same day again when a bill is refused', async () => {
  // The closed day stands in the settings and is not passed to the run, so the refusal comes after
  // the row was claimed. The row has to be given back.
  await seed({ settings: { booksClosedThrough: '2025-01-31' } })
  expect((await runDueLeases('2025-03-15')).skipped).toHaveLength(1)
  expect(row()).toMatchObject({ nextRunOn: '2025-01-10', claimedOn: '2025-01-10', claimedBy: 'lease' })
})

it('lets the row rest after the last period', async () => {
  await seed({ leases: [{ ...lease, endedOn: '2025-02-15' }] })
  await runDueLeases('2025-06-01')
  expect([billedDays(), row()?.active]).toEqual([['2025-01-10', '2025-02-10'], false])
})
