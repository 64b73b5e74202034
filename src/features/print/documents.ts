/** The kinds of documents: one row for each. A new kind is one row here, and a sheet that draws it. */
import type { BusinessSettings } from '@/core/settings/settings'
import type { DocumentKind } from './document'
import { CALIBRATION } from './sheets/CalibrationSheet'
import { INVOICE, INVOICES } from './sheets/invoice/documents'
import { KITCHEN } from './sheets/KitchenTicketSheet'
import { LABELS } from './sheets/labels/LabelsSheet'
import { CUSTODY_STATEMENT } from './sheets/projects/CustodyStatementSheet'
import { CUSTODY_VOUCHER } from './sheets/projects/CustodyVoucherSheet'
import { FUND } from './sheets/projects/FundSheet'
import { SITE_ISSUE } from './sheets/projects/SiteIssueSheet'
import { SUB_CLAIM } from './sheets/projects/SubClaimSheet'
import { LEASE } from './sheets/rentals/LeaseSheet'
import { REPAIR } from './sheets/repair/documents'
import { REPORT } from './sheets/report/ReportSheet'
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
  fund: FUND,
  subclaim: SUB_CLAIM,
  siteIssue: SITE_ISSUE,
  custodyVoucher: CUSTODY_VOUCHER,
  custodyStatement: CUSTODY_STATEMENT,
  lease: LEASE,
  kitchen: KITCHEN,
  repair: REPAIR,
  report: REPORT,
  calibration: CALIBRATION,
  labels: LABELS,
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
