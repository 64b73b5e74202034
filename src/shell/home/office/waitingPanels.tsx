/** What an office waits for: its money, and the answers to its quotes. */

import { router } from 'expo-router'
import type { RecordId } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import { RecordPhoto } from '@/features/attachments/photos/RecordPhoto'
import { useInvoiceActions } from '@/features/sales/rows/useInvoiceActions'
import { openDebts } from '@/shell/home/openDebts'
import { quoteLine, unpaidLine } from '@/shell/home/rowLines'
import { useUnpaidInvoices, useWaitingQuotes } from '@/store/views/invoices'
import { useSetting } from '@/store/views/settings'
import { DateBadge } from '@/ui/panels/DateBadge'
import { Footer } from '@/ui/panels/Footer'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'
import { useTheme } from '@/ui/theme/ThemeProvider'

/**
 * Limits the rows of each panel; the count in the title is still that of the whole list.
 */
const SHOWN = 4
const NAMELESS = 'بدون اسم'

/**
 * Quotes are opened through this as well, since they share the invoice page.
 */
const openInvoice = (id: RecordId) => router.push({ pathname: '/invoice/[id]', params: { id } })

/**
 * Lists the first unpaid invoices in the order the store gives them. A row leads with its due date
 * only when the invoice is late and has one; otherwise it shows the customer's photo. The amount
 * is the uncovered part, so a partly paid invoice shows what is still open. With five invoices,
 * four rows appear and the footer leads to all debts; with four there is no footer.
 */
export function UnpaidPanel({ today }: { today: IsoDay }) {
  const { c } = useTheme()
  const unpaid = useUnpaidInvoices(today)
  const dateFormat = useSetting('dateFormat')
  const recordOf = useInvoiceActions()
  // Covers both loading and an empty list, so the panel doesn't flash up empty.
  if (!unpaid?.length) return null
  return (
    <Panel title="فواتير لم تُدفع" icon="money-bag" tone="debt" count={unpaid.length}>
      {unpaid.slice(0, SHOWN).map((item) => {
        const { invoice, lateDays } = item
        // The line carries the name of a tone, not a colour, which is looked up in the current
        // theme below.
        const line = unpaidLine(item, dateFormat)
        return (
          <PanelRow
            key={invoice.id}
            recordId={invoice.id}
            record={recordOf(invoice)}
            onPress={() => openInvoice(invoice.id)}
            leading={
              lateDays > 0 && invoice.dueDate ? (
                <DateBadge iso={invoice.dueDate} late />
              ) : (
                <RecordPhoto kind="customer" id={invoice.customerId} />
              )
            }
            title={invoice.customerName || NAMELESS}
            subtitle={line.text}
            subtitleColor={c[line.tone]}
            trailing={<Amount value={invoice.uncovered} tone={c.debt} />}
          />
        )
      })}
      {unpaid.length > SHOWN && <Footer label="كل الديون" onPress={openDebts} />}
    </Panel>
  )
}

/**
 * Works like the unpaid panel, but shows the quote's full total, as nothing is owed on it yet.
 * There is no footer here, so beyond four quotes only the count in the title tells of the others.
 */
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
