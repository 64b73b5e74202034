/** Makes the job of an invoice that is to be printed or sent. */
import { paperEffect } from '@/core/parties/balances'
import { accountBalanceOf, paidAcross } from '@/core/parties/remaining'
import type { RecordId } from '@/core/records/record'
import { type DueInvoice, givenBackOf } from '@/core/sales/dues'
import { withGoodsApart } from '@/core/sales/exchangedGoods'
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
  const sheet = sheetOf(id)
  if (!settings || !sheet) return undefined
  return {
    doc: { kind: 'invoice', ...sheet, claimNo: useClaimNumber.read(id) },
    settings,
    paper: paperFor(target, settings),
    copies: target === 'printer' ? invoiceCopies(sheet.invoice.type, settings) : 1,
    target,
  }
}

function sheetOf(id: RecordId) {
  const found = useInvoice.read(id)
  if (!found) return undefined
  const { invoice, payments } = found
  const priorBalance = priorBalanceToTell(invoice, payments)
  const givenBack = givenBackOf(invoice, getData())
  return {
    invoice: { ...invoice, remaining: invoice.due, priorBalance },
    payments: withGoodsApart(payments, getData()),
    givenBack,
    across: paidAcross(invoice, getData()),
  }
}

/** A file with more would keep its reader waiting. */
export const MAX_INVOICES_PER_FILE = 100

/** Several in one file. One that is gone leaves no room for a later one. Nothing where all of them are. */
export function invoicesFileJob(ids: readonly RecordId[], title: string): PrintJob | undefined {
  const { settings } = getData()
  const invoices = [...new Set(ids)].slice(0, MAX_INVOICES_PER_FILE).flatMap((id) => sheetOf(id) ?? [])
  if (!settings || invoices.length === 0) return undefined
  const doc = { kind: 'invoices', title, invoices } as const
  return { doc, settings, paper: paperFor('pdf', settings), copies: 1, target: 'pdf' }
}
