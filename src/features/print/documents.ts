/** The kinds of documents: one row for each. A new kind is one row here, and a sheet that draws it. */
import type { BusinessSettings } from '@/core/settings/settings'
import type { DocumentKind } from './document'
import { INVOICE, INVOICES } from './sheets/invoice/documents'
import { CLOSING } from './sheets/statement/ClosingSheet'
import { STATEMENT } from './sheets/statement/StatementSheet'
import { TEST_PAGE } from './sheets/TestSheet'
import { VOUCHER } from './sheets/voucher/VoucherSheet'

const KINDS = {
  invoice: INVOICE,
  invoices: INVOICES,
  voucher: VOUCHER,
  statement: STATEMENT,
  closing: CLOSING,
  test: TEST_PAGE,
}

type Kinds = typeof KINDS

/** A document with the name of its kind: `{ kind: 'test' }`. */
export type PrintDoc = {
  [Name in keyof Kinds]: { readonly kind: Name } & (Kinds[Name] extends DocumentKind<infer Doc> ? Doc : never)
}[keyof Kinds]

export function kindOf(doc: PrintDoc): DocumentKind<PrintDoc> {
  return KINDS[doc.kind] as DocumentKind<PrintDoc>
}

export function printTitle(doc: PrintDoc, settings: BusinessSettings): string {
  return kindOf(doc).title(doc, settings)
}

/** What its first and its second copy are called. */
export function copyLabels(doc: PrintDoc): readonly [string, string] {
  return kindOf(doc).copyLabels(doc)
}
