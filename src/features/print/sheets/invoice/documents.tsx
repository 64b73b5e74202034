/** How invoices go to paper: one alone, or several in one file. */
import { docTypeLabel } from '@/core/sales/invoice'
import { type DocumentKind, FOR_CUSTOMER } from '@/features/print/document'
import { isRoll } from '@/features/print/page/paper'
import type { InvoiceSheet } from './invoiceLook'
import { ReceiptSheet } from './ReceiptSheet'

export const INVOICE: DocumentKind<InvoiceSheet> = {
  // One invoice may go on whatever paper is asked for, a roll included, as nothing has to begin on
  // a new page.
  paperFor: (asked) => asked,
  copyLabels: () => FOR_CUSTOMER,
  title: ({ invoice }) => `${docTypeLabel(invoice)} ${invoice.number}`,
  isNumbered: true,
  draw: (sheet, setting) => <ReceiptSheet sheet={sheet} setting={setting} />,
}

/**
 * The template and the marks are held once and handed to each invoice in the file, so one file has
 * one look.
 */
type InvoicesDoc = Pick<InvoiceSheet, 'template' | 'marks'> & {
  readonly title: string
  readonly invoices: readonly Pick<InvoiceSheet, 'invoice' | 'payments'>[]
}

export const INVOICES: DocumentKind<InvoicesDoc> = {
  // A roll is swapped for A4, since each invoice after the first is made to begin on a new page.
  paperFor: (asked) => (isRoll(asked) ? 'a4' : asked),
  copyLabels: () => FOR_CUSTOMER,
  title: ({ title }) => title,
  isNumbered: true,
  draw: ({ invoices, template, marks }, setting) =>
    invoices.map(({ invoice, payments }, at) => (
      <div key={invoice.id} data-invoice={invoice.id} style={{ breakBefore: at > 0 ? 'page' : undefined }}>
        <ReceiptSheet sheet={{ invoice, payments, template, marks }} setting={setting} />
      </div>
    )),
}
