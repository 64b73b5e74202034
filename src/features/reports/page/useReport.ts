import { collectionsKeptBy } from '@/core/books'
import type { ReportArgs } from '@/core/reports/reportView'
import type { CapabilitySet } from '@/core/team/capabilities'
import { buildReport } from '@/features/reports/registry'
import { journalFor } from '@/store/views/statements'
import { viewHook } from '@/store/views/view'

const READ = collectionsKeptBy(false)

/** A report that follows the books. Nothing while any list loads: a part of the books would give wrong figures. */
export const useReport = viewHook(
  (books, args: ReportArgs, can: CapabilitySet) => {
    if (READ.some((name) => !books[name])) return undefined
    const { today } = books
    return buildReport(args, { ledger: books, can, today, now: Date.now(), journal: () => journalFor(books) })
  },
  { shared: 2 },
)
