/*
 * Prints or shares a stored document, which it knows only by id and type. usePrinting supplies
 * both actions and their progress; that progress locks the two buttons together, changes the label
 * of the first and feeds the status line below them. Automatic printing calls the same print
 * function as the button.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

import type { InvoiceRecord } from '@/core/sales/invoice'
import { useDevicePrint } from '@/features/print/deviceSettings'
import { copiesButton, invoiceCopies, invoicePrintJob } from '@/features/print/invoiceJobs'
import { printStatus, unsentStatus } from '@/features/print/printStatus'
import { useAutomaticPrint } from '@/features/print/useAutomaticPrint'
import { usePrinting } from '@/features/print/usePrinting'
import { useSettings } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'

type SavedPaperProps = {
  invoice: Pick<InvoiceRecord, 'id' | 'type'>
  isNew: boolean
  /** Stands beside the button that shares. */
  children?: ReactNode
}

/** The document that was just saved, on its way to paper or into a file. */
export function SavedPaper({ invoice, isNew, children }: SavedPaperProps) {
  const { c } = useTheme()
  const copies = invoiceCopies(invoice.type, useSettings())
  const { busy, state, unsent, print, share } = usePrinting((target) => invoicePrintJob(invoice.id, target))
  // Tells only that a run has ended, not how, so the button offers to print again whatever the
  // outcome was.
  const isDone = state !== undefined && state !== 'running'
  // Words about unsent come first. The print state is described only when there are none.
  const status = unsentStatus(unsent) ?? printStatus(state, copies)
  const [{ autoInvoice }] = useDevicePrint()
  // Hooks may not be called conditionally, so the conditions travel in isOn: the device is set to
  // print, the document is new, and it is not a quote.
  useAutomaticPrint({ key: invoice.id, isOn: autoInvoice && isNew && invoice.type !== 'quote', print })
  return (
    <>
      <Button
        variant="secondary"
        icon={<FlatIcon name="printer-minimalistic" size={20} color={c.ink} />}
        busy={busy === 'print'}
        disabled={Boolean(busy)}
        onPress={print}
      >
        {isDone ? 'طباعة مرة أخرى' : copiesButton(copies)}
      </Button>
      <View style={styles.pair}>
        <Button
          variant="secondary"
          icon={<LineIcon name="share" color={c.ink} />}
          busy={busy === 'share'}
          disabled={Boolean(busy)}
          onPress={share}
          style={styles.grows}
        >
          مشاركة
        </Button>
        {children}
      </View>
      {status && <Muted role="status">{status}</Muted>}
    </>
  )
}

const styles = StyleSheet.create({
  pair: { flexDirection: 'row', gap: 8 },
  grows: { flex: 1 },
})
