/**
 * A member over two years: whatever is sold to him, paused, resumed, switched on or off, and however seldom the app
 * is opened, he pays for each day once, and has every day that he pays for.
 */
import { array, assert, asyncProperty, constantFrom, integer, record } from 'fast-check'
import { runDueRecurring } from '@/books/sales/runDueRecurring'
import { currentSub, effectiveEnd, subsOf } from '@/core/memberships/subscriptionState'
import { aCustomer } from '@/core/sales/testing/fixtures'
import { aMemberPlan } from '@/core/trade/testing/fixtures'
import { addDays, addMonths, daysBetween, daysThrough, type IsoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { setMemberSubAutoBill } from './autoBilling'
import { freezeMemberSub, resumeMemberSub, saveMemberSub } from './terms'

jest.setTimeout(120_000)

const MEMBER = 'customer-1'

const ACTS = {
  renew: () => sell(false),
  'renew for good': () => sell(true),
  pause: () => onCurrent(freezeMemberSub),
  resume: () => onCurrent(resumeMemberSub),
  'switch on': () => onCurrent((id) => setMemberSubAutoBill(id, true)),
  'switch off': () => onCurrent((id) => setMemberSubAutoBill(id, false)),
  wait: async () => {},
}

let today: IsoDay

/** The days of the terms that were sold by hand. */
let daysBought = 0

const terms = () => getData().memberSubs ?? []

async function sell(autoBill: boolean) {
  const sale = { customerId: MEMBER, customerName: '', planId: 'plan-1', paid: false, autoBill }
  const { subId } = await saveMemberSub(sale)
  const { startOn = '', endOn = '' } = storedRow('memberSubs', subId) ?? {}
  daysBought += daysBetween(startOn, endOn) + 1
}

/** As on the member's card. */
async function onCurrent(act: (id: string) => Promise<unknown>) {
  const current = currentSub(MEMBER, today, getData())
  if (current) await act(current.sub.id)
}

function goOnTo(day: IsoDay): void {
  today = day
  jest.spyOn(Date, 'now').mockReturnValue(new Date(`${day}T12:00:00`).getTime())
}

afterEach(() => jest.restoreAllMocks())

const renewals = () => (getData().invoices ?? []).filter(({ recurringId }) => recurringId)

/** The day from which each bill sells its month. */
function monthsSold(): IsoDay[] {
  return [...terms().map(({ startOn }) => startOn), ...renewals().map(({ date }) => date)].sort()
}

/** All days on which some term lets him in, pauses left out. */
function daysGiven(): ReadonlySet<IsoDay> {
  const days = terms().flatMap((term) =>
    daysThrough(term.startOn, effectiveEnd(term, getData())).filter(
      (day) => !term.freezes?.some(({ from, to }) => from <= day && day <= to),
    ),
  )
  return new Set(days)
}

const step = record({
  act: constantFrom(...(Object.keys(ACTS) as (keyof typeof ACTS)[])),
  daysLater: integer({ min: 0, max: 70 }),
})

it('sells each day once, and gives all that was sold', async () => {
  await assert(
    asyncProperty(
      integer({ min: 0, max: 60 }),
      array(step, { minLength: 3, maxLength: 12 }),
      async (start, steps) => {
        await openTestBusiness({ customers: [aCustomer({ id: MEMBER })], memberPlans: [aMemberPlan()] })
        goOnTo(addDays('2024-12-31', start))
        daysBought = 0
        for (const { act, daysLater } of steps) {
          await ACTS[act]().catch((error) => {
            if (!(error instanceof LedgerRefusal)) throw error
          })
          goOnTo(addDays(today, daysLater))
          await runDueRecurring(today)
        }
        for (const { id, frozenFrom } of subsOf(MEMBER, getData())) if (frozenFrom) await resumeMemberSub(id)

        const sold = monthsSold()
        for (const [at, day] of sold.slice(1).entries()) {
          expect(daysBetween(sold[at] ?? day, day)).toBeGreaterThanOrEqual(28)
        }
        const daysRenewed = sumOf(renewals(), ({ date }) => daysBetween(date, addMonths(date, 1)))
        // A renewal runs on the 28th at the latest, up to three days before the month it follows is over.
        expect(daysGiven().size).toBeGreaterThanOrEqual(daysBought + daysRenewed - 3 * renewals().length)
      },
    ),
    { numRuns: 60 },
  )
})
