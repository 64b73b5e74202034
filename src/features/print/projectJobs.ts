/**
 * Make the jobs of a project's papers. Each reads the books as they are now, and gives nothing while a list that it
 * needs is loading, or where the books can't show the document.
 */
import { issueCustodyVoucher } from '@/books/projects/custody/custodyMoney'
import { bankAccountLabel, methodsOrDefaults } from '@/core/money/paymentMethods'
import type { FundStatement } from '@/core/projects/fund/fundStatement'
import {
  type CustodyInputs,
  custodyStatementView,
  custodyVoucherView,
} from '@/core/projects/site/custodySheets'
import { siteIssueSheetView } from '@/core/projects/site/siteIssueSheet'
import { subClaimSheetView } from '@/core/projects/subcontracts/subClaimSheet'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { BusinessSettings } from '@/core/settings/settings'
import type { IsoDay } from '@/core/values/days'
import { getData, type StoreSnapshot } from '@/store/state/snapshot'
import { getCapabilities } from '@/store/team/capabilities'
import type { PrintMark } from './document'
import type { PrintJob } from './resolvePrint'

type Target = PrintJob['target']

/**
 * An id that isn't found gives undefined, and so no job. A statement that is found takes the same
 * way as one that is in no list.
 */
export function fundJob(statementId: RecordId, target: Target): PrintJob | undefined {
  const statement = byId(getData().fundStatements).get(statementId)
  return statement && runningFundJob(statement, target)
}

/** Of a statement that is in no list, as the one to date. */
export function runningFundJob(statement: FundStatement, target: Target): PrintJob | undefined {
  // Only the settings are needed from the books, because the caller brings the whole statement.
  const { settings } = getData()
  return settings && { doc: { kind: 'fund', statement }, settings, paper: 'a4', copies: 1, target }
}

/**
 * The marks go into the document as they were given. They have no part in making the sheet, so
 * they can't be the reason for a missing job.
 */
export function subClaimJob(
  claimId: RecordId,
  target: Target,
  marks?: readonly PrintMark[],
): PrintJob | undefined {
  const { settings, subcontracts, subClaims, entries, projectHolds: holds, projects, suppliers } = getData()
  // These lists must be loaded before a sheet is made. Holds, projects and suppliers aren't
  // checked here, and go on to the view as they were read.
  if (!settings || !subcontracts || !subClaims || !entries) return undefined
  const sheet = subClaimSheetView(claimId, { subcontracts, subClaims, entries, holds, projects, suppliers })
  return sheet
    ? { doc: { kind: 'subclaim', sheet, marks }, settings, paper: 'a4', copies: 1, target }
    : undefined
}

/** The copy that goes to the site is without cost, and so is that of whoever may not see it. */
export function siteIssueJob(
  issueId: RecordId,
  target: Target,
  options: { readonly withCost?: boolean } = {},
): PrintJob | undefined {
  const { settings, siteIssues, stockMoves, purchases, projects, customers } = getData()
  if (!settings || !siteIssues || !stockMoves) return undefined
  const lists = { siteIssues, stockMoves, purchases, projects, customers }
  const sheet = siteIssueSheetView(issueId, lists)
  if (!sheet) return undefined
  // Cost needs both the caller's wish and the right to see it; leaving out the option means no
  // cost. Otherwise this is undefined, and spreading it below adds no `withCost` key at all,
  // rather than one that is false.
  const withCost = options.withCost && getCapabilities().seeCost ? { withCost: true as const } : undefined
  const doc = { kind: 'siteIssue', sheet, ...withCost } as const
  return { doc, settings, paper: 'a5', copies: 1, target }
}

/** The voucher gets its number first. */
export async function numberedCustodyVoucherJob(
  transferId: RecordId,
  target: Target,
): Promise<PrintJob | undefined> {
  // This must finish before the job is made, because `custodyVoucherJob` reads the books at the
  // moment it is called. If issuing fails, the promise rejects and no job is made.
  await issueCustodyVoucher(transferId)
  return custodyVoucherJob(transferId, target)
}

/**
 * Issues no number itself, but shows the transfer as the books hold it now. Each step runs only if
 * the one before gave something, so missing settings, an unloaded list or a transfer without a
 * view all end in undefined.
 */
export function custodyVoucherJob(transferId: RecordId, target: Target): PrintJob | undefined {
  const { settings, ...books } = getData()
  const inputs = settings && custodyInputs(books, settings)
  const sheet = inputs && custodyVoucherView(transferId, inputs)
  return sheet
    ? { doc: { kind: 'custodyVoucher', sheet }, settings, paper: 'a5', copies: 1, target }
    : undefined
}

/**
 * Without a `to` day, the view gets an empty period. The statement goes on A4, while the voucher
 * goes on A5.
 */
export function custodyStatementJob(
  custodyId: RecordId,
  target: Target,
  period: { readonly to?: IsoDay } = {},
): PrintJob | undefined {
  const { settings, ...books } = getData()
  const inputs = settings && custodyInputs(books, settings)
  const sheet = inputs && custodyStatementView(custodyId, inputs, period)
  return sheet
    ? { doc: { kind: 'custodyStatement', sheet }, settings, paper: 'a4', copies: 1, target }
    : undefined
}

/**
 * Gathers what the voucher and the statement both read. Undefined means that custodies, transfers
 * or expenses aren't loaded yet; an empty list counts as loaded.
 */
function custodyInputs(books: StoreSnapshot, settings: BusinessSettings): CustodyInputs | undefined {
  if (!books.staffCustodies || !books.transfers || !books.expenses) return undefined
  // Settings without bank accounts count as having none, so the names then come from the payment
  // methods alone.
  const { paymentMethods, bankAccounts = [] } = settings
  const methods = methodsOrDefaults(paymentMethods).map(({ id, label }) => [id, label] as const)
  const banks = bankAccounts.map((account) => [account.id, bankAccountLabel(account)] as const)
  // One map names payment methods and bank accounts by id. The banks come second, so an account
  // would win over a method with the same id, since a `Map` keeps the last value given for a key.
  return { ...books, names: new Map([...methods, ...banks]) }
}
