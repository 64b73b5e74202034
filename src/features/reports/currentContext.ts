import type { CapabilitySet } from '@/core/team/capabilities'
import { isoDay } from '@/core/values/days'
import { getData } from '@/store/state/snapshot'
import { useJournal } from '@/store/views/statements'
import type { ReportContext } from './kit'

/** For whoever makes a report or a workbook at a tap, and does not follow the books. */
export function currentContext(can: CapabilitySet): ReportContext {
  return { ledger: getData(), can, today: isoDay(), now: Date.now(), journal: () => useJournal.read() }
}
