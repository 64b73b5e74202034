/** Whatever becomes of a lease, and however late it is billed: each of its months is on one bill, at the rent agreed for it. */
import fc from 'fast-check'

import { fields } from '@/books/testing/steps'
import { LEASE_EVERY, type Lease, leaseLastDay } from '@/core/rentals/leases'
import { salesIssuedBy } from '@/core/sales/recurring'
import { aLease, aProperty, aRentalUnit } from '@/core/trade/testing/fixtures'
import { addDays, addMonths, type IsoDay } from '@/core/values/days'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { endLease, renewLease, saveLease } from './leases'
import { runDueLeases } from './runDueLeases'

jest.setTimeout(120_000)

const START = '2024-03-10'

const every = fc.constantFrom(...LEASE_EVERY.map(({ value }) => value))
/**
 * Reaches from the start to 2026-08-27, well past the first end of the lease, so runs, renewals
 * and endings also fall after it.
 */
const day = fc.nat(900).map((days) => addDays(START, days))
const rent = fc.integer({ min: 1, max: 9 }).map((thousands) => thousands * 1_000_000)

/**
 * Runs are three draws in seven on average, as only they issue bills; the other four kinds come
 * once each.
 */
const aChange = fc.oneof(
  { arbitrary: fields({ does: fc.constant('run' as const), day }), weight: 3 },
  fields({ does: fc.constant('rhythm' as const), every }),
  fields({
    does: fc.constant('start' as const),
    startOn: fc.constantFrom('2024-02-10', '2024-04-10', START),
  }),
  fields({ does: fc.constant('renew' as const), toEnd: day, rent }),
  fields({ does: fc.constant('end' as const), endedOn: day }),
)

type Change = typeof aChange extends fc.Arbitrary<infer Drawn> ? Drawn : never

const lease = () => storedRow('leases', 'lease') as Lease

async function apply(change: Change): Promise<unknown> {
  if (change.does === 'run') return runDueLeases(change.day)
  if (change.does === 'renew') return renewLease('lease', change)
  if (change.does === 'end') return endLease('lease', change)
  // Serves both a new start and a new rhythm: the change lays its own field over the lease as
  // stored, and no earlier firstBillOn is carried along.
  return saveLease({ ...lease(), ...change, firstBillOn: undefined })
}

/**
 * A refused change is a fair outcome, and the history goes on without it. Any other error fails
 * the test.
 */
const isRefusal = (error: unknown) => {
  if (!(error instanceof LedgerRefusal)) throw error
}

/** The months that are billed, by their first days, with the rent that is asked for each. */
const billedMonths = () =>
  salesIssuedBy('lease', getData().invoices)
    .flatMap(({ date, items: [line] }) =>
      Array.from({ length: line?.qty ?? 0 }, (_, at) => ({
        month: addMonths(date, at),
        rent: line?.unitPrice,
      })),
    )
    .sort((a, b) => (a.month < b.month ? -1 : 1))

/** The last renewal whose term has begun says what a month costs. */
function agreedRent(month: IsoDay): number {
  // A renewal counts from the day after fromEnd. With fromEnd 2024-12-24, the month that begins on
  // 2024-12-10 keeps the old rent, and that of 2025-01-10 has the new one.
  const begun = (lease().renewals ?? []).filter(({ fromEnd }) => fromEnd < month)
  return begun.at(-1)?.rent ?? 1_000_000
}

it('bills each month once and leaves none out', () =>
  fc.assert(
    fc.asyncProperty(
      every,
      fc.array(aChange, { minLength: 3, maxLength: 12, size: 'max' }),
      async (rhythm, history) => {
        // Each history needs a business of its own, or the bills of the one before would count
        // too.
        await openTestBusiness({ units: [aRentalUnit()], properties: [aProperty()] })
        const terms = { startOn: START, endOn: '2024-12-24', every: rhythm, rent: 1_000_000 }
        await saveLease({ ...aLease({ id: 'lease' }), ...terms, firstBillOn: undefined })
        let runsSince = new Map<IsoDay, number | undefined>()
        let lastRun = ''
        for (const change of history) {
          await apply(change).catch(isRefusal)
          if (change.does !== 'run') continue
          // Days are drawn in no order, so a run may be for an earlier day than the last. The
          // latest one says how far billing must have come.
          lastRun = lastRun > change.day ? lastRun : change.day
          const months = billedMonths()
          for (const { month, rent: asked } of months) {
            // Only months that weren't billed at the run before are checked. An older bill keeps
            // the rent it was issued at, even if a later renewal would now say otherwise.
            if (!runsSince.has(month)) expect([month, asked]).toEqual([month, agreedRent(month)])
          }
          // Built anew from the bills that stand, so a month whose bill has gone is checked again
          // when it is billed again.
          runsSince = new Map(months.map((each) => [each.month, each.rent]))
        }
        // Each run issues 18 bills at most.
        for (let run = 0; lastRun && run < 3; run++) await runDueLeases(lastRun)

        const months = billedMonths().map(({ month }) => month)
        // Compares with an unbroken row of months from the present start, so a gap and a double
        // both show: 03-10, 04-10, 06-10 fails at the third, where 05-10 is due.
        expect(months).toEqual(months.map((_, at) => addMonths(lease().startOn, at)))
        const next = addMonths(lease().startOn, months.length)
        // The first month without a bill has to lie after the latest run or after the end of the
        // lease. Without any run, nothing had to be billed.
        if (lastRun) expect(next > lastRun || next > leaseLastDay(lease())).toBe(true)
      },
    ),
    { numRuns: 60 },
  ))
