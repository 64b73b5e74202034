/**
 * What the runs of recurring invoices and of leases share. Four things keep a day from being billed twice: its sale has
 * an id made from schedule and day, a row runs once at a time in this app, other phones pass by a row that somebody has
 * claimed, and a day whose sale is in the books is not issued again.
 */

import type { RecordId } from '@/core/records/record'
import { billId, type RecurringInvoice, type RunClaim, salesIssuedBy } from '@/core/sales/recurring'
import type { IsoDay } from '@/core/values/days'
import { isDemo } from '@/store/demo/demoMode'
import { isServerFresh } from '@/store/live/freshness'
import { getData, storedRow } from '@/store/state/snapshot'
import { requireUid, userDoc } from '@/store/writes/paths'
import { mergeDoc } from '@/store/writes/primitives'
import { isReplacingBooks } from '@/store/writes/replacingBooks'
import { viewingAs } from '@/store/writes/viewAs'

type OfRow = { readonly id: RecordId; readonly customerName: string }

export type RunResult = {
  readonly created: (OfRow & { readonly invoiceId: RecordId })[]
  /** They stay due, and the next run tries again. */
  readonly skipped: (OfRow & { readonly reason: string })[]
}

export type Run = { readonly day: IsoDay; readonly closedThrough?: IsoDay; readonly result: RunResult }

const running = new Set<RecordId>()

export function runsAreOff(): boolean {
  return isDemo() || Boolean(viewingAs()) || isReplacingBooks()
}

/** Only the server can tell what another phone has billed meanwhile, whom it deleted, or which day is closed. */
export function knowsWhatWasBilled(): boolean {
  return isServerFresh(['recurring', 'leases', 'invoices', 'customers', 'settings'])
}

/** Hands the row over as it is stored now, unless another run of this app is at it. */
export async function withRow(id: RecordId, run: (row: RecurringInvoice) => Promise<void>): Promise<void> {
  const row = storedRow('recurring', id)
  if (!row || running.has(id) || runsAreOff()) return
  running.add(id)
  try {
    await run(row)
  } finally {
    running.delete(id)
  }
}

export function claimRun({ id, nextRunOn }: RecurringInvoice): Promise<void> {
  return mergeDoc(userDoc('recurring', id), { claimedOn: nextRunOn, claimedBy: requireUid() })
}

/**
 * A failure is let pass: the next run meets the same claim and mends it. Nor is one written into another business that
 * was opened meanwhile.
 */
export async function mendClaim(id: RecordId, claim: RunClaim | null): Promise<void> {
  if (claim && storedRow('recurring', id))
    await mergeDoc(userDoc('recurring', id), claim).catch(() => undefined)
}

/** The sale that a schedule has issued for a day, also where its date was changed since. */
export function billedSaleOf(scheduleId: RecordId, day: IsoDay): RecordId | undefined {
  const sale = salesIssuedBy(scheduleId, getData().invoices).find(({ date }) => date === day)
  return (sale ?? storedRow('invoices', billId(scheduleId, day)))?.id
}
