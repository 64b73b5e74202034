/*
 * The money panel of a ticket: the repair's sum, then a row for the invoice it was billed with, if
 * that is found. The ticket's invoice id leads to the invoice, while the figures worked out
 * beforehand say what was planned, what was deposited and whether the invoice is gone.
 */
import { StyleSheet, View } from 'react-native'

import { isOpen, type TicketFigures, type WorkOrder } from '@/core/repairs/workOrders'
import { documentName } from '@/core/sales/invoice'
import { TicketSum } from '@/features/repairs/TicketSum'
import { invoiceHref } from '@/features/sales/rows/invoiceCommands'
import { STATE_WORDS, standingOf } from '@/features/sales/rows/standing'
import { useInvoicesById } from '@/store/views/invoices'
import { useMoneyText } from '@/store/views/moneyText'
import { Panel, Quiet } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'
import { useTheme } from '@/ui/theme/ThemeProvider'

type TicketMoneyProps = { ticket: WorkOrder; figures: TicketFigures }

/** What the repair comes to, and the sale with which it was billed. */
export function TicketMoney({ ticket, figures }: TicketMoneyProps) {
  const { c } = useTheme()
  const written = useMoneyText()
  const { planned, deposit, invoiceMissing } = figures
  // The hook runs on every render, with an empty list when there is no invoice id, because hooks
  // may not be skipped. An undefined result also ends as no invoice.
  const [invoice] = useInvoicesById(ticket.invoiceId ? [ticket.invoiceId] : []) ?? []
  // This return has to stay below the hooks. A ticket with lines keeps its panel even when they
  // add up to 0.
  if (planned === 0 && deposit === 0 && !ticket.lines?.length) return null
  return (
    <Panel title="الحساب" icon="calculator">
      <View style={styles.sum}>
        <TicketSum ticket={ticket} figures={figures} isDelivered={!isOpen(ticket) && !invoiceMissing} />
      </View>
      {invoice && (
        <PanelRow
          title={documentName(invoice)}
          subtitle={
            invoice.due > 0 ? `بقي على الزبون ${written(invoice.due)}` : STATE_WORDS[standingOf(invoice)].text
          }
          subtitleColor={invoice.due > 0 ? c.debt : invoice.isReturned ? c.muted : c.paid}
          record={{ href: invoiceHref(invoice.id) }}
          trailing={<Amount value={invoice.total} />}
        />
      )}
      {invoiceMissing && <Quiet>سُلّم الجهاز، وحُذفت فاتورته. يمكنك أن تصدرها من جديد.</Quiet>}
    </Panel>
  )
}

const styles = StyleSheet.create({ sum: { gap: 10, paddingHorizontal: 14, paddingBottom: 14 } })
