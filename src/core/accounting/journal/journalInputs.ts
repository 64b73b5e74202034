/** What the journal is derived from. */

import type { ManualEntry } from '@/core/accounting/manualEntry'
import type { Expense } from '@/core/expenses/expense'
import type { AccountNames, ChartAccount } from '@/core/money/chart'
import type { OpeningBalances } from '@/core/money/openingBalances'
import type { RailSettings } from '@/core/money/rails'
import type { CardSettlement } from '@/core/money/settlement'
import type { Shift } from '@/core/money/shift'
import type { MoneyTransfer } from '@/core/money/transfer'
import type { PartyEntry } from '@/core/parties/partyEntry'
import type { ProjectHold } from '@/core/projects/contract/holds'
import type { SiteIssue } from '@/core/projects/site/siteMaterials'
import type { SubClaim } from '@/core/projects/subcontracts/subClaims'
import type { Purchase } from '@/core/purchases/purchase'
import type { Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import type { PayrollEntry } from '@/core/staff/payroll'
import type { StockMove } from '@/core/stock/stockMove'

/**
 * A record that is gone has no name here, so a lookup can give undefined, and memos must bear
 * that.
 */
type NamesById = ReadonlyMap<RecordId, string>

/**
 * Everything here may be absent, and code that posts must cope: `clientFunds` falls back to an
 * empty list of holds, and memos read names with `customer?.get(id)`.
 */
export type JournalOptions = {
  readonly category?: NamesById
  readonly customer?: NamesById
  readonly supplier?: NamesById
  readonly project?: NamesById
  /** The labels of payment methods and bank accounts. */
  readonly methods?: AccountNames
  readonly own?: Rows<ChartAccount>
  readonly opening?: OpeningBalances
  /**
   * The rates by which an app's commission is estimated until its payout tells the true one.
   */
  readonly railTerms?: RailSettings['railTerms']

  readonly manual?: Rows<ManualEntry>
  readonly purchases?: Rows<Purchase>
  /** The stock moves that no sale or purchase made. */
  readonly counts?: Rows<StockMove>
  readonly settlements?: Rows<CardSettlement>
  readonly transfers?: Rows<MoneyTransfer>
  /**
   * Open drawers and reps' handovers are among them; `drawerCounts` leaves both out.
   */
  readonly shifts?: Rows<Shift>
  readonly payroll?: Rows<PayrollEntry>
  /**
   * Rows of kind "fund" decide which of a customer's credit is custody and which is an advance.
   */
  readonly holds?: Rows<ProjectHold>
  readonly subClaims?: Rows<SubClaim>
  readonly siteIssues?: Rows<SiteIssue>
}

export type JournalInputs = JournalOptions & {
  readonly invoices: readonly InvoiceRecord[]
  /**
   * Includes payments made out of credit, which move no cash.
   */
  readonly payments: readonly Payment[]
  readonly expenses: readonly Expense[]
  /**
   * Customers and suppliers share this list, so a reader must check `party` first.
   */
  readonly entries: readonly PartyEntry[]
  readonly decimals: number
}
