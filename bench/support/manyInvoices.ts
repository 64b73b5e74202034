/** The browser's side of `printing.ts`: many invoices in one file, drawn and laid out as the app does it. */
import type { InvoiceLine } from '@/core/sales/invoice'
import { deriveState } from '@/core/sales/paymentState'
import { anInvoice } from '@/core/sales/testing/fixtures'
import { mergeSettings } from '@/core/settings/settings'
import { buildPrintHtml } from '@/features/print/page/printHtml'

/** Ends when the pages stand, with their faces. */
export async function timeOfFile(items: readonly InvoiceLine[], count: number): Promise<number> {
  const invoices = Array.from({ length: count }, (_, at) => ({
    invoice: deriveState(anInvoice({ id: `invoice-${at}`, number: String(at + 1), items }), []),
    payments: [],
  }))
  const start = performance.now()
  const frame = document.createElement('iframe')
  frame.srcdoc = await buildPrintHtml(
    {
      doc: { kind: 'invoices', title: 'فواتير', invoices },
      settings: mergeSettings({ merchantName: 'محل النور' }),
      paper: 'a4',
      copies: 1,
      target: 'pdf',
    },
    // In a bundle of this kind a face is its own address.
    { addressOfFace: async (face) => String(face) },
  )
  const loaded = new Promise((resolve) => frame.addEventListener('load', resolve, { once: true }))
  document.body.append(frame)
  await loaded
  await frame.contentDocument?.fonts.ready
  const shown = frame.contentDocument?.querySelectorAll('[data-invoice]').length
  if (shown !== count) throw new Error(`${shown} invoices were drawn`)
  return performance.now() - start
}
