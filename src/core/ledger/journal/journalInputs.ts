/** What the journal is derived from. */
import type { ProjectHold } from '@/core/contracting/holds'
import type { SiteIssue } from '@/core/contracting/siteMaterials'
import type { SubClaim } from '@/core/contracting/subClaims'
import type { AccountNames, ChartAccount } from '@/core/ledger/chart'
import type { Expense } from '@/core/ledger/expense'
import type { ManualEntry } from '@/core/ledger/manualEntry'
import type { OpeningBalances } from '@/core/ledger/openingBalances'
import type { RailSettings } from '@/core/ledger/rails'
import type { CardSettlement } from '@/core/ledger/settlement'
import type { Shift } from '@/core/ledger/shift'
import type { MoneyTransfer } from '@/core/ledger/transfer'
import type { Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { PartyEntry } from '@/core/sales/partyEntry'
import type { Payment } from '@/core/sales/payment'
import type { PayrollEntry } from '@/core/staff/payroll'
import type { Purchase } from '@/core/stock/purchase'
import type { StockMove } from '@/core/stock/stockMove'

/**
 * Gives the bare name for an id, so the journal needs no customer, supplier or project records to
 * label its lines.
 */
type NamesById = ReadonlyMap<RecordId, string>

/**
 * Whatever is listed here may be left out, so a caller without payroll or contracting work simply
 * does not mention it.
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
   * Taken from RailSettings by its key, so a change of that type carries over to here.
   */
  readonly railTerms?: RailSettings['railTerms']

  /**
   * From here on come the records that entries are derived from; the fields above carry names,
   * accounts and settings.
   */
  readonly manual?: Rows<ManualEntry>
  readonly purchases?: Rows<Purchase>
  /** The stock moves that no sale or purchase made. */
  readonly counts?: Rows<StockMove>
  readonly settlements?: Rows<CardSettlement>
  readonly transfers?: Rows<MoneyTransfer>
  readonly shifts?: Rows<Shift>
  readonly payroll?: Rows<PayrollEntry>
  readonly holds?: Rows<ProjectHold>
  readonly subClaims?: Rows<SubClaim>
  readonly siteIssues?: Rows<SiteIssue>
}

/**
 * What is added here is required: a caller with no invoices or payments has to pass an empty list,
 * not leave the field out.
 */
export type JournalInputs = JournalOptions & {
  readonly invoices: readonly InvoiceRecord[]
  readonly payments: readonly Payment[]
  readonly expenses: readonly Expense[]
  readonly entries: readonly PartyEntry[]
  /**
   * Has no default at this point, so each caller must state it.
   */
  readonly decimals: number
}
