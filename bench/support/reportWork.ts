/** Every fixed report over the same big books, timed one by one. It runs in a process of its own, see `reports.ts`. */
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { REPORT_KINDS, type ReportKind } from '@/core/reports/reportKinds'
import { mergeSettings } from '@/core/settings/settings'
import { capabilitiesOf } from '@/core/team/capabilities'
import { buildReport } from '@/features/reports/registry'
import { bigBook } from './bigBook'

const TODAY = '2024-12-30'

const TARGETS: Partial<Record<ReportKind, string>> = {
  customer_statement: 'customer-7',
  supplier_statement: 'supplier-7',
  stock_moves: 'product-7',
  account_ledger: 'cash',
}

export type ReportTimes = Partial<Record<ReportKind, number>>

/** The processor's own time, which other programs on the machine hardly touch. */
function processorMs(): number {
  const { user, system } = process.cpuUsage()
  return (user + system) / 1000
}

/** In milliseconds, over all days of the books: the shortest of the rounds. */
export function timeReports(size: number, rounds: number): ReportTimes {
  const ledger = { ...bigBook(size, TODAY), settings: mergeSettings({ businessType: 'grocery' }) }
  const journal = journalOfLedger(ledger)
  const context = {
    ledger,
    can: capabilitiesOf('owner'),
    today: TODAY,
    now: Date.parse(TODAY),
    journal: () => journal,
  }
  const times: ReportTimes = {}
  for (const kind of REPORT_KINDS) {
    const build = () => buildReport({ kind, period: 'all', target: TARGETS[kind] }, context)
    // The first one also works out what the app keeps from one report to the next.
    const first = build()
    if ('error' in first) {
      if (first.error === 'unknown_kind') continue
      throw new Error(`${kind}: ${first.error}`)
    }
    times[kind] = Math.min(
      ...Array.from({ length: rounds }, () => {
        const start = processorMs()
        build()
        return processorMs() - start
      }),
    )
  }
  return times
}
