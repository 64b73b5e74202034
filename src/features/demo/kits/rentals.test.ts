/*
 * Builds the rentals demo under a fake clock, set to noon of two different days, and checks that
 * bills, payments, schedules, cheques and deposit transfers agree. The lease id ties them
 * together: a schedule has the same id, and each bill names it as recurringId.
 */
import { demoLedger } from '@/features/demo/demoLedger'
import { rentalsDemo } from './rentals'

beforeEach(() => jest.useFakeTimers())

afterEach(() => jest.useRealTimers())

// On the second day, the lease of 330 days ago began on the 31st.
it.each(['2027-01-15', '2027-02-24'])('bills the leases up to %s', (today) => {
  // The clock has to be set first, since rentalsDemo asks for today as soon as it runs.
  jest.setSystemTime(new Date(`${today}T12:00:00`))
  const { leases, invoices, payments, cheques, recurring, transfers } = rentalsDemo(demoLedger())
  const billsOf = (leaseId: string) => (invoices ?? []).filter(({ recurringId }) => recurringId === leaseId)
  const owedOn = (leaseId: string) =>
    billsOf(leaseId).filter(({ id }) => !payments?.some(({ invoiceId }) => invoiceId === id)).length
  const rowOf = (leaseId: string) => recurring?.find(({ id }) => id === leaseId)

  expect(leases?.map(({ id }) => [id, owedOn(id)])).toEqual([
    ['ls-s1', 0],
    ['ls-s2', 2],
    ['ls-s4', 0],
    ['ls-f1', 0],
    ['ls-f3', 1],
  ])
  // Three months at 1600 dinars make 4800, counted in thousandths of a dinar.
  expect(billsOf('ls-s4').map(({ total }) => total)).toEqual([4_800_000, 4_800_000, 4_800_000, 4_800_000])
  expect(rowOf('ls-s4')).toMatchObject({ active: false, lines: [], nextRunOn: leases?.[2]?.endOn })
  expect(rowOf('ls-f1')).toMatchObject({ active: true, everyMonths: 6, claimedBy: 'lease' })
  expect(cheques?.map(({ status, amount }) => [status, amount])).toEqual([
    ['cleared', 18_000_000],
    ['pending', 18_000_000],
  ])
  expect(transfers?.map(({ id }) => id)).toEqual(['rt-ls-s1', 'rt-ls-f1'])
})
