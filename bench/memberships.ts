/** The door of a club with 20,000 members, in Chromium: from the first key of a card's code to the painted answer. */
import type { Page } from '@playwright/test'

import type { Books } from '@/core/books'
import { checkInId } from '@/core/memberships/memberships'
import { aCustomer } from '@/core/sales/testing/fixtures'
import { aCheckIn, aMemberPlan, aSubscription } from '@/core/trade/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { field, signUpAndSetUp } from '../e2e/support/app'
import { bundle } from '../e2e/support/databasePage'
import { readInto } from '../e2e/support/reader'
import { seed } from '../e2e/support/seed'
import { type Finding, median } from './measure'
import { bigBook } from './support/bigBook'
import { onNewDevice, withBuild } from './support/builtApp'
import type { Sight, Stopwatch } from './support/stopwatch'

/**
 * Seeds a club, opens its check-in page and reads cards into the search field, timing each from
 * its first key to the painted answer. A queue alternates a member whose term runs with one whose
 * term is over. It goes twice, at full speed against a limit and then with the processor slowed
 * down, where no limit is set. One card is read beforehand, followed by a long rest, so that
 * neither queue pays for the first write.
 */
declare const stopwatch: Stopwatch

const MEMBERS = 20_000
const VISITS = 100_000
const ROUNDS = 9
const SLOWED_DOWN = 4
/** For the visit to be stored before the next card is read. */
const REST_MS = 500

/**
 * The member's number is added to it, so the codes run from 700000 to 719999: all distinct and all
 * six digits long.
 */
const FIRST_CARD = 700_000
/** The terms of these have run out. */
const isOver = (member: number) => member % 2 === 1

function club(): Books {
  const today = isoDay()
  // The position is the member's number throughout: customer, term and card of member 12 all carry
  // 12. These lists come after the spread of `bigBook`, so they replace any of the same name in
  // it.
  const each = <Row>(count: number, make: (at: number) => Row) =>
    Array.from({ length: count }, (_, at) => make(at))
  const id = (member: number) => `member-${member}`
  const name = (member: number) => `مشترك ${member}`
  return {
    ...bigBook(20_000),
    memberPlans: [aMemberPlan()],
    customers: each(MEMBERS, (at) =>
      aCustomer({ id: id(at), name: name(at), phone: `09${10_000_000 + at * 37}` }),
    ),
    memberSubs: each(MEMBERS, (at) =>
      aSubscription({
        id: `term-${at}`,
        customerId: id(at),
        customerName: name(at),
        cardCode: String(FIRST_CARD + at),
        startOn: addDays(today, -20),
        endOn: addDays(today, isOver(at) ? -1 : 10),
      }),
    ),
    checkIns: each(VISITS, (at) => {
      // Five whole days of visits, one a day for each member. Visit 45,003 is member 5,003, three
      // days ago. The newest are from yesterday, so nobody has been let in today when the first
      // card is read.
      const [member, date] = [at % MEMBERS, addDays(today, -1 - Math.floor(at / MEMBERS))]
      const visitor = { customerId: id(member), customerName: name(member), subId: `term-${member}` }
      return aCheckIn({ id: checkInId(date, id(member)), date, ...visitor })
    }),
  }
}

async function timeOfCard(page: Page, member: number, answer: Sight): Promise<number> {
  // Not awaited yet: the watch has to be set before the keys arrive, or a quick answer would be
  // painted before anyone looks. Start and end are both taken in the page, which leaves the trips
  // between the processes out of the difference.
  const painted = page.evaluate((sight) => stopwatch.whenPainted([sight]), answer)
  const start = await field(page, 'بحث عن مشترك').evaluate(readInto, String(FIRST_CARD + member))
  return (await painted) - start
}

/**
 * The awaited sight is the button that undoes this member's visit. The member must be
 * even-numbered and not yet let in today, or the button would never come or would be there
 * already.
 */
const letIn = (page: Page, member: number) =>
  timeOfCard(page, member, { css: `[aria-label="تراجع عن حضور مشترك ${member}"]` })

async function queue(page: Page, pace: string, first: number, atMost?: number): Promise<Finding[]> {
  const recorded: number[] = []
  const turnedAway: number[] = []
  for (let round = 0; round < ROUNDS; round++) {
    // `first` has to be even, so that this member's term runs and the next one's is over. Nine
    // rounds from 1,000 use members 1,000 to 1,017, and from 5,000 up to 5,017, so nobody comes
    // twice and member 0 stays free for the card read beforehand.
    const member = first + 2 * round
    recorded.push(await letIn(page, member))
    await page.waitForTimeout(REST_MS)
    turnedAway.push(await timeOfCard(page, member + 1, { css: '[role=link]', text: `مشترك ${member + 1}` }))
    await page.waitForTimeout(REST_MS)
  }
  const named = { 'card to recorded visit': recorded, 'card to "expired"': turnedAway }
  return Object.entries(named).map(([what, times]) => ({
    what: `door, 20,000 members, 100,000 visits${pace}: ${what}`,
    value: median(times),
    unit: 'ms',
    atMost,
  }))
}

export default function benchmark(): Promise<Finding[]> {
  return withBuild((build) =>
    onNewDevice(build, async (page) => {
      await signUpAndSetUp(page, { businessType: 'نادٍ رياضي' })
      await seed(page, club())
      await page.addInitScript(bundle(`import './bench/support/stopwatch'`))
      await page.goto('/checkin')
      await field(page, 'بحث عن مشترك').waitFor()
      // For the books to load, and for the device to tidy what was seeded, which it does after the first write.
      await page.waitForTimeout(10_000)
      await letIn(page, 0)
      await page.waitForTimeout(20_000)

      const atFullPace = await queue(page, '', 1_000, 100)
      const devtools = await page.context().newCDPSession(page)
      // It stays in force for the page from here on, so the queue at full speed has to be finished
      // by now.
      await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWED_DOWN })
      return [...atFullPace, ...(await queue(page, ', slowed down four times', 5_000))]
    }),
  )
}
