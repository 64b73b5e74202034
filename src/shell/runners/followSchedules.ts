/** When the schedules are run. Runs may overlap: the operations themselves keep a day from being billed twice. */

import type { RunResult } from '@/books/frame/runs'
import { runDueLeases } from '@/books/rentals/runDueLeases'
import { runDueRecurring } from '@/books/sales/runDueRecurring'
import { type Rows, rememberLast } from '@/core/records/lists'
import { keepUnchanged } from '@/core/records/unchanged'
import { isResting, type RecurringInvoice } from '@/core/sales/recurring'
import { isoDay } from '@/core/values/days'
import { watchForeground } from '@/platform/device/foreground'
import { onFreshChange } from '@/store/live/freshness'
import { getData, subscribeData } from '@/store/state/snapshot'

const announced = new Set<string>()

function announce({ skipped }: RunResult): void {
  for (const { id, customerName, reason } of skipped) {
    const key = `${id}:${reason}`
    if (!announced.has(key)) console.warn('recurring skipped', customerName, reason)
    announced.add(key)
  }
}

async function run(): Promise<void> {
  try {
    announce(await runDueRecurring())
    announce(await runDueLeases(isoDay(), getData().settings?.booksClosedThrough))
  } catch (error) {
    console.warn('recurring', error)
  }
}

/** A run that fails claims its row and lets it go again. Were that a change, each such run would start the next. */
const withoutClaims = rememberLast((rows: Rows<RecurringInvoice>) =>
  rows?.map(({ claimedOn, claimedBy, updatedAt, updatedBy, updatedByName, ...terms }) => terms),
)

function whatRunsDependOn() {
  const books = getData()
  const { recurring, leases, settings } = books
  const resting = recurring?.filter((row) => isResting(row, books)).length
  return [withoutClaims(recurring), resting, leases, settings?.booksClosedThrough]
}

/**
 * Runs now, on each return to the app, whenever a schedule, a lease or the closing day changes or a deleted customer comes
 * back, and once the server has spoken.
 */
export function followSchedules(): () => void {
  let seen = whatRunsDependOn()
  const stopBooks = subscribeData(() => {
    const before = seen
    seen = keepUnchanged(before, whatRunsDependOn())
    if (seen !== before) void run()
  })
  const stopFresh = onFreshChange(() => void run())
  const stopForeground = watchForeground((isInFront) => isInFront && void run())
  void run()
  return () => {
    stopBooks()
    stopFresh()
    stopForeground()
  }
}
