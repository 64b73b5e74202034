/*
 * Lists upcoming bills as rows in a warning panel, which is left out altogether when there are
 * none or they are not loaded yet.
 */
import { billDueWords } from '@/core/personal/bills'
import { PayRow } from '@/features/personal/pieces/PayRow'
import { useUpcomingBills } from '@/store/views/personal'
import { Panel } from '@/ui/panels/Panel'

const SOON_DAYS = 7
/**
 * Limits the rows only. With 6 bills the panel's count says 6 above four rows.
 */
const MOST_SHOWN = 4

/** The bills that are late or fall due within the week. */
export function DueBills() {
  const bills = useUpcomingBills(SOON_DAYS)
  if (!bills?.length) return null
  return (
    <Panel title="فواتير تنتظرك" icon="calendar-date" tone="warn" count={bills.length}>
      {bills.slice(0, MOST_SHOWN).map((view) => (
        <PayRow key={view.bill.id} view={view} subtitle={billDueWords(view)} />
      ))}
    </Panel>
  )
}
