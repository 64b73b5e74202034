/** Makes the job of an invoice that is to be printed or sent. */
import { paperEffect } from '@/core/parties/balances'
import { accountBalanceOf } from '@/core/parties/remaining'
import type { RecordId } from '@/core/records/record'
import type { DueInvoice } from '@/core/sales/dues'
import type { DocumentType } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import { resolvePaper } from '@/core/settings/devicePrint'
import type { Paper } from '@/core/settings/documentDesign'
import type { BusinessSettings } from '@/core/settings/settings'
import type { MoneyAmount } from '@/core/values/money'
import { getData } from '@/store/state/snapshot'
import { useClaimNumber } from '@/store/views/holds'
import { useInvoice } from '@/store/views/invoices'
import { currentDevicePrint } from './deviceSettings'
import type { PrintJob } from './resolvePrint'

type Target = PrintJob['target']

export function copiesButton(copies: number): string {
  return copies === 2 ? 'طباعة نسختين' : 'طباعة'
}

/** A quote is printed once. */
export function invoiceCopies(type: DocumentType | undefined, settings: BusinessSettings): 1 | 2 {
  return type === 'quote' ? 1 : (settings.printCopies?.invoice ?? 1)
}

/** On this phone's own paper, unless it becomes a file. */
export function paperFor(target: Target, { paper }: BusinessSettings): Paper {
  return resolvePaper(target === 'pdf' ? 'pdf' : 'print', { device: currentDevicePrint(), shop: paper })
}

/**
 * What he owed before, as long as his account is where this document left it. Later it would add up to a debt that
 * he no longer has.
 */
function priorBalanceToTell(
  { customerId, priorBalance, ...invoice }: DueInvoice,
  payments: readonly Payment[],
): MoneyAmount | undefined {
  if (!customerId || !priorBalance) return undefined
  const after = priorBalance + paperEffect(invoice, payments)
  return after === accountBalanceOf(getData(), customerId) ? priorBalance : undefined
}

/** With the figures of its page. Nothing while the books are loading, or where they don't hold the invoice. */
export function invoicePrintJob(id: RecordId, target: Target): PrintJob | undefined {
  const { settings } = getData()
  const found = useInvoice.read(id)
  if (!settings || !found) return undefined

  const { invoice, payments } = found
  return {
    doc: {
      kind: 'invoice',
      invoice: {
        ...invoice,
        remaining: invoice.due,
        priorBalance: priorBalanceToTell(invoice, payments),
      },
      payments,
      claimNo: useClaimNumber.read(id),
    },
    settings,
    paper: paperFor(target, settings),
    copies: target === 'printer' ? invoiceCopies(invoice.type, settings) : 1,
    target,
  }
}
