/*
 * Takes leases through their whole life against a test business opened afresh before each test:
 * saved, corrected, billed, renewed, ended and deleted. A typical test saves one lease, lets
 * runDueLeases issue bills for a given day, then reads the lease, its recurring row and the
 * invoices back from the snapshot. Refusals are recognised by a piece of their message. What gets
 * billed depends on the day passed in and on what was billed before, so the order of calls within
 * a test is part of the case.
 */
import { deleteCustomer } from '@/books/parties/customers'
import { expectBooksToAgree } from '@/core/accounting/testing/laws'
import { aCustomer, anInvoice } from '@/core/sales/testing/fixtures'
import { aLease, aProperty, aRentalUnit } from '@/core/trade/testing/fixtures'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { deleteLease, endLease, type LeaseInput, renewLease, saveLease } from './leases'
import { runDueLeases } from './runDueLeases'

/**
 * The spaces around the name are deliberate: the stored tenant is expected without them. The rent
 * is one million a month, so a bill of 1 in the checks below is one month's rent.
 */
const input: LeaseInput = {
  id: 'lease-1',
  unitId: 'unit-1',
  customerName: ' سالم ',
  customerPhone: '0912345678',
  startOn: '2025-05-01',
  endOn: '2026-04-30',
  rent: 1_000_000,
  every: 1,
}

/**
 * These helpers are functions so that each check reads the snapshot as it stands after the latest
 * write.
 */
const lease = () => storedRow('leases', 'lease-1')
const row = () => storedRow('recurring', 'lease-1')
/**
 * Totals are given in millions, in the order the invoices are stored. A lease at 1_300_000 a month
 * shows as 1.3.
 */
const bills = () => getData().invoices?.map(({ date, total }) => [date, total / 1_000_000])
const billedDays = () => bills()?.map(([date]) => date)

beforeEach(() =>
  openTestBusiness({ units: [aRentalUnit(), aRentalUnit({ id: 'unit-2' })], properties: [aProperty()] }),
)

it('is written with its tenant, its schedule and the deposit, or not at all', async () => {
  const signed = { ...input, deposit: 2_000_000 }
  // The receipt is planned before the batch is put together, so a refused deposit leaves no lease,
  // schedule, customer or transfer behind.
  await expect(saveLease({ ...signed, depositReceived: { method: 'card' } })).rejects.toThrow('ببطاقة')
  expect(getData()).toMatchObject({ leases: [], recurring: [], customers: [], transfers: [] })

  const withDeposit = { ...signed, depositReceived: { method: 'cash', date: '2025-04-20' } }
  // Both calls carry the same id and run in turn. The second finds the lease stored and counts as
  // an edit, so the deposit is received once and one transfer results.
  await Promise.all([saveLease(withDeposit), saveLease(withDeposit)])
  const [tenant] = getData().customers ?? []
  expect(tenant).toMatchObject({ name: 'سالم', phone: '0912345678' })
  expect(lease()).toMatchObject({ customerId: tenant?.id, propertyId: 'property-1', graceDays: 5 })
  expect(Object.values(lease()?.deposits ?? {})).toMatchObject([{ kind: 'in', amount: 2_000_000 }])
  expect(getData().transfers).toMatchObject([{ from: 'money:lease-deposit', to: 'cash', date: '2025-04-20' }])
  expect(row()).toMatchObject({
    active: true,
    nextRunOn: '2025-05-01',
    claimedBy: 'lease',
    note: 'عقد إيجار شقة 1، عمارة النصر',
  })
  expectBooksToAgree(getData(), getData().settings)
})

describe('while nothing was billed', () => {
  // In the first three cases the first bill follows the start, because the lease billed from its
  // start before. A start on the 31st is billed from the 28th. In the last case the start stays
  // and the first bill alone is named.
  it.each([
    { correction: 'an earlier start', fields: { startOn: '2025-04-01' }, first: '2025-04-01' },
    { correction: 'a later start', fields: { startOn: '2025-06-01' }, first: '2025-06-01' },
    { correction: 'a start on the 31st', fields: { startOn: '2025-05-31' }, first: '2025-05-28' },
    { correction: 'an earlier first bill', fields: { firstBillOn: '2025-05-01' }, first: '2025-05-01' },
  ])('$correction moves the schedule', async ({ fields, first }) => {
    // The last case needs a first bill that lies apart from the start, so the lease is first saved
    // with 1 July and then brought forward to 1 May.
    await saveLease('firstBillOn' in fields ? { ...input, firstBillOn: '2025-07-01' } : input)
    await saveLease({ ...input, ...fields })
    expect(row()?.nextRunOn).toBe(first)
  })

  it('another tenant may be named, and another unit', async () => {
    await saveLease(input)
    // With no bills yet, a name that differs from the stored one is taken for another person. That
    // plans a second customer, and the first one stays, hence two.
    await saveLease({ ...input, customerName: 'هدى', unitId: 'unit-2' })
    expect(lease()).toMatchObject({ customerName: 'هدى', unitId: 'unit-2' })
    expect(row()?.customerId).toBe(lease()?.customerId)
    expect(getData().customers).toHaveLength(2)
  })
})

it('keeps its unit, start and tenant once rent was billed, and takes a new rent for what is to come', async () => {
  await seed({ customers: [aCustomer({ id: 'huda', name: 'هدى' })] })
  await saveLease(input)
  // Issues the bill of 1 May. From here on the unit, the start and the tenant are fixed, and the
  // lease can no longer be deleted.
  await runDueLeases('2025-05-10')
  await expect(saveLease({ ...input, unitId: 'unit-2' })).rejects.toThrow('فلا تتغير وحدته.')
  await expect(saveLease({ ...input, startOn: '2025-04-01' })).rejects.toThrow('فلا يتغير تاريخ بدايته.')
  await expect(saveLease({ ...input, customerId: 'huda' })).rejects.toThrow('فلا يتغير مستأجره.')
  await expect(deleteLease('lease-1')).rejects.toThrow('صدرت فواتير إيجار')

  // The May bill keeps its total. The new rent applies from the next period, so 1 June is billed
  // at 1.3 million.
  await saveLease({ ...input, rent: 1_300_000 })
  await runDueLeases('2025-06-01')
  expect(bills()).toEqual([
    ['2025-05-01', 1],
    ['2025-06-01', 1.3],
  ])
})

it('renewed early, bills the rest of the old term at the old rent', async () => {
  await saveLease({ ...input, startOn: '2025-01-01', endOn: '2025-12-31', firstBillOn: '2025-11-01' })
  // A renewal has to reach past the last day of the present term. The same day is refused.
  await expect(renewLease('lease-1', { toEnd: '2025-12-31' })).rejects.toThrow('يجب أن تكون بعد 31/12/2025.')
  // Renewed in November, before any bill was issued. The new rent counts from 1 January, the day
  // after the old end, so November and December are still billed at one million and January at
  // 1.2.
  await renewLease('lease-1', { toEnd: '2026-12-31', rent: 1_200_000, on: '2025-11-05' })
  await runDueLeases('2026-01-15')
  expect(bills()).toEqual([
    ['2025-11-01', 1],
    ['2025-12-01', 1],
    ['2026-01-01', 1.2],
  ])
})

// The old term is four months, so its second bill covers April alone: 1 × 1 million. Renewed at 2
// million, May and June make a bill of 4, and the quarters from July and October make 6 each. The
// bills keep to the quarters counted from January, and they come out the same whether the renewal
// falls before or after the first run.
it.each([
  { renewed: 'after its last bill', runs: ['2025-04-15'] },
  { renewed: 'before any', runs: [] },
])('paid every 3 months and renewed $renewed, leaves no month out', async ({ runs }) => {
  await saveLease({ ...input, every: 3, startOn: '2025-01-01', endOn: '2025-04-30' })
  for (const day of runs) await runDueLeases(day)
  await renewLease('lease-1', { toEnd: '2025-12-31', rent: 2_000_000 })
  await runDueLeases('2025-12-31')
  expect(bills()).toEqual([
    ['2025-01-01', 3],
    ['2025-04-01', 1],
    ['2025-05-01', 4],
    ['2025-07-01', 6],
    ['2025-10-01', 6],
  ])
})

it('bills the months that an earlier version left out after the last bill, unless that bill was deleted', async () => {
  const old = aLease({ startOn: '2025-01-01', endOn: '2025-12-31', every: 3 })
  const april = anInvoice({ id: 'april', recurringId: old.id, date: '2025-04-01' })
  // The row already points at July although its last bill is dated 1 April. May and June are
  // therefore open, and the run adds a bill on 1 May before the one for July.
  const schedule = { ...aRow(), nextRunOn: '2025-07-01', lastInvoiceId: 'april' }
  await seed({ leases: [old], recurring: [schedule], invoices: [april] })
  await runDueLeases('2025-07-01')
  expect(billedDays()).toEqual(['2025-04-01', '2025-05-01', '2025-07-01'])

  // The same row, but the bill it names is not among the invoices. Then the row's own next day is
  // believed, and the run starts at July.
  await openTestBusiness({ leases: [old], recurring: [schedule] })
  await runDueLeases('2025-07-01')
  expect(billedDays()).toEqual(['2025-07-01'])
})

/**
 * Declared below the test that calls it, which works because test bodies run after the module has
 * loaded. The next day to run is left for the test to add.
 */
const aRow = () => ({
  id: 'lease-1',
  customerName: 'سالم',
  cadence: 'monthly' as const,
  dayOfMonth: 1,
  lines: [],
  active: true,
})

it('ended, bills the month that has begun and no more; renewed, it goes on', async () => {
  await saveLease({ ...input, startOn: '2025-01-10', endOn: '2025-12-31', increasePct: 10 })
  await runDueLeases('2025-02-20')
  await expect(endLease('lease-1', { endedOn: '2025-01-09' })).rejects.toThrow('يجب ألا يسبق بداية العقد.')
  // The period of 10 March has begun by the 15th, so it is billed in full. The one of 10 April has
  // not, so the row comes to rest.
  await endLease('lease-1', { endedOn: '2025-03-15', note: ' سافر ' })
  expect(lease()).toMatchObject({ endedOn: '2025-03-15', endNote: 'سافر' })
  await runDueLeases('2025-06-01')
  expect([billedDays()?.at(-1), row()?.active]).toEqual(['2025-03-10', false])

  // An increase of 0 is a choice, not a gap: it replaces the old 10 percent and is then stored as
  // no field at all. The rent stays at one million because no year of increase had passed by 16
  // March, the day after the lease ended.
  await renewLease('lease-1', { toEnd: '2025-12-31', increasePct: 0 })
  expect(lease()).not.toHaveProperty('endedOn')
  expect(lease()).not.toHaveProperty('increasePct')
  expect(lease()).toMatchObject({ rent: 1_000_000, rentFrom: '2025-03-16' })
  // 10 March to 9 April was billed before the renewal, so the schedule resumes on 10 April and not
  // on the day the new term begins.
  expect(row()).toMatchObject({ active: true, nextRunOn: '2025-04-10' })
})

it('is deleted with its schedule while no money hangs on it', async () => {
  await saveLease(input)
  // A second lease on a unit that is let is refused, and the message names the sitting tenant.
  await expect(saveLease({ ...input, id: 'second' })).rejects.toThrow('هذه الوحدة مؤجرة لـ سالم')
  await deleteLease('lease-1')
  expect(getData()).toMatchObject({ leases: [], recurring: [] })
})

it('renewed after its tenant was deleted, bills an account that is there', async () => {
  await saveLease(input)
  const tenantId = lease()?.customerId ?? ''
  // Without a day given, the lease ends on its written last day, 30 April 2026.
  await endLease('lease-1')
  await deleteCustomer(tenantId)
  await renewLease('lease-1', { toEnd: '2027-04-30' })
  // The renewal brings the customer back under his old id, so the lease and its bills point at one
  // account and no second one appears.
  expect(getData().customers).toMatchObject([{ id: tenantId, name: 'سالم' }])
})
