/** What an office waits for: its money, the answers to its quotes, and the invoices that will write themselves. */
import { router } from 'expo-router'

import type { RecordId } from '@/core/records/record'
import { runProblem, scheduleTotal, upcomingRuns } from '@/core/sales/recurring'
import { describeCadence } from '@/core/sales/rhythm'
import type { IsoDay } from '@/core/values/days'
import { useInvoiceActions } from '@/features/sales/rows/useInvoiceActions'
import { quoteLine, unpaidLine } from '@/shell/home/rowLines'
import { useOpenDebts } from '@/shell/home/useOpenDebts'
import { useUnpaidInvoices, useWaitingQuotes } from '@/store/views/invoices'
import { useRecurring } from '@/store/views/lists'
import { useSetting } from '@/store/views/settings'
import { DateBadge } from '@/ui/panels/DateBadge'
import { Footer } from '@/ui/panels/Footer'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'
import { useTheme } from '@/ui/theme/ThemeProvider'

const SHOWN = 4
const NAMELESS = 'بدون اسم'

const openInvoice = (id: RecordId) => router.push({ pathname: '/invoice/[id]', params: { id } })

export function UnpaidPanel({ today }: { today: IsoDay }) {
  const { c } = useTheme()
  const unpaid = useUnpaidInvoices(today)
  const dateFormat = useSetting('dateFormat')
  const recordOf = useInvoiceActions()
  const openDebts = useOpenDebts()
  if (!unpaid?.length) return null
  return (
    <Panel title="فواتير لم تُدفع" icon="money-bag" tone="debt" count={unpaid.length}>
      {unpaid.slice(0, SHOWN).map((item) => {
        const { invoice, lateDays } = item
        const line = unpaidLine(item, dateFormat)
        return (
          <PanelRow
            key={invoice.id}
            recordId={invoice.id}
            record={recordOf(invoice)}
            onPress={() => openInvoice(invoice.id)}
            leading={lateDays > 0 && invoice.dueDate ? <DateBadge iso={invoice.dueDate} late /> : null}
            title={invoice.customerName || NAMELESS}
            subtitle={line.text}
            subtitleColor={c[line.tone]}
            trailing={<Amount value={invoice.due} tone={c.debt} />}
          />
        )
      })}
      {openDebts && unpaid.length > SHOWN && <Footer label="كل الديون" onPress={openDebts} />}
    </Panel>
  )
}

export function WaitingQuotesPanel({ today }: { today: IsoDay }) {
  const { c } = useTheme()
  const waiting = useWaitingQuotes(today)
  const dateFormat = useSetting('dateFormat')
  const recordOf = useInvoiceActions()
  if (!waiting?.length) return null
  return (
    <Panel title="عروض بانتظار الرد" icon="document-text" count={waiting.length}>
      {waiting.slice(0, SHOWN).map((item) => {
        const { quote } = item
        const line = quoteLine(item, dateFormat)
        return (
          <PanelRow
            key={quote.id}
            recordId={quote.id}
            record={recordOf(quote)}
            onPress={() => openInvoice(quote.id)}
            title={quote.customerName || NAMELESS}
            subtitle={line.text}
            subtitleColor={c[line.tone]}
            trailing={<Amount value={quote.total} />}
          />
        )
      })}
    </Panel>
  )
}

export function ComingRunsPanel() {
  const { c } = useTheme()
  const runs = upcomingRuns(useRecurring(), SHOWN)
  const closedThrough = useSetting('booksClosedThrough')
  if (runs.length === 0) return null
  return (
    <Panel title="الفوترة الدورية القادمة" icon="clock-circle" count={runs.length}>
      {runs.map((run) => {
        const problem = runProblem(run, closedThrough)
        return (
          <PanelRow
            key={run.id}
            leading={<DateBadge iso={run.nextRunOn} />}
            title={run.customerName || NAMELESS}
            subtitle={problem ?? describeCadence(run)}
            subtitleColor={problem ? c.warn : undefined}
            trailing={<Amount value={scheduleTotal(run.lines)} />}
          />
        )
      })}
    </Panel>
  )
}
