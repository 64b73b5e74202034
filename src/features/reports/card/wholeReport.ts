import type { ReportView } from '@/core/reports/reportView'
import type { CapabilitySet } from '@/core/team/capabilities'
import { currentContext } from '@/features/reports/currentContext'
import { isRefusal } from '@/features/reports/kit'
import { rebuildReport } from '@/features/reports/views/savedViews'
import { useJournal } from '@/store/views/statements'

/** A report that was cut for the screen, with all its rows; as it is shown if it can't be built again. */
export function wholeReport(view: ReportView, can: CapabilitySet): ReportView {
  if (!view.truncated) return view
  // From books that are still loading, a report would come out whole and wrong.
  if (!useJournal.read()) return view
  try {
    const built = rebuildReport(view, currentContext(can), { full: true })
    return isRefusal(built) ? view : built.view
  } catch (error) {
    console.warn('whole report', error)
    return view
  }
}
