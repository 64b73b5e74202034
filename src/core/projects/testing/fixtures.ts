/** Complete records of contracting, for tests that state only the fields they are about. */

import type { PartyEntry } from '@/core/parties/partyEntry'
import type { ContractTerms } from '@/core/projects/contract/contract'
import type { ProjectHold } from '@/core/projects/contract/holds'
import type { Tranche } from '@/core/projects/contract/tranches'
import type { FundCostLine } from '@/core/projects/fund/fundCostLines'
import type { FundStatement } from '@/core/projects/fund/fundStatement'
import type { EquipmentDay, Machine } from '@/core/projects/machines/equipment'
import type { Project } from '@/core/projects/project'
import type { StaffCustody } from '@/core/projects/site/custody'
import type { LabourDay } from '@/core/projects/site/labour'
import type { SiteDiaryEntry } from '@/core/projects/site/siteDiary'
import type { SiteIssue } from '@/core/projects/site/siteMaterials'
import type { SubClaim } from '@/core/projects/subcontracts/subClaims'
import type { Subcontract } from '@/core/projects/subcontracts/subcontracts'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { anInvoice, anInvoiceLine, aPartyEntry } from '@/core/sales/testing/fixtures'
import type { StockMove } from '@/core/stock/stockMove'
import { aStockMove } from '@/core/stock/testing/fixtures'

/**
 * Shared by the makers below, so records made without these fields fall on the same day and in the
 * same project, and find each other.
 */
const date = '2024-05-07'
const projectId = 'project-1'

/**
 * As in the other makers, `fields` is spread last: a key passed as undefined also replaces the
 * default, which is how a test takes a field away.
 */
export function aProject(fields: Partial<Project> = {}): Project {
  return {
    id: projectId,
    customerId: 'customer-1',
    customerName: 'سالم',
    name: 'فيلا السراج',
    openedAt: date,
    ...fields,
  }
}

/**
 * A contract has no `projectId`: its own id is that of the project.
 */
export function aContract(fields: Partial<ContractTerms> = {}): ContractTerms {
  return { id: projectId, ...fields }
}

/**
 * `partyId` follows the party that was asked for, so a supplier's row does not name a customer.
 * One given in `fields` still wins.
 */
export function aHold(fields: Partial<ProjectHold> = {}): ProjectHold {
  return {
    id: 'hold-1',
    projectId,
    party: 'customer',
    partyId: fields.party === 'supplier' ? 'supplier-1' : 'customer-1',
    kind: 'retention',
    amount: 500,
    date,
    ...fields,
  }
}

/** A sale of the project for `work`, with a last line that holds `retention` back. */
export function aClaim(work: number, retention: number, fields: Partial<InvoiceRecord> = {}): InvoiceRecord {
  // Pass `retention` as a positive number: 100 becomes a line priced at -100, which lowers the
  // sale.
  const items = [
    anInvoiceLine({ name: 'أعمال', unitPrice: work }),
    anInvoiceLine({ name: 'محجوز', unitPrice: -retention, hold: 'retention' }),
  ]
  // `items` in `fields` replaces both lines, and then `work` and `retention` have no effect.
  return anInvoice({ projectId, items, ...fields })
}

/** The sale that bills held money to the client. */
export function aRelease(amount: number, fields: Partial<InvoiceRecord> = {}): InvoiceRecord {
  // Unlike the retention line of a claim, this one has a positive price, for it asks for the money
  // that was held back.
  const items = [anInvoiceLine({ unitPrice: amount, hold: 'release' })]
  return anInvoice({ id: 'release-1', projectId, items, ...fields })
}

export function aTranche(fields: Partial<Tranche> = {}): Tranche {
  return { id: 'tranche-1', projectId, label: 'الدفعة الأولى', amount: 10_000, ...fields }
}

/**
 * It has neither a retention percent nor an advance, so a test about either must state it.
 */
export function aSubcontract(fields: Partial<Subcontract> = {}): Subcontract {
  return {
    id: 'subcontract-1',
    projectId,
    supplierId: 'supplier-1',
    supplierName: 'شركة الواحة',
    scope: 'الكهرباء',
    value: 100_000,
    status: 'active',
    ...fields,
  }
}

/** Its bill has the claim's own id with "bill-" in front. */
export function aSubClaim(fields: Partial<SubClaim> = {}): SubClaim {
  // The id is read before the record is built because `entryId` is made from it: 'first' gives
  // 'bill-first'. An `entryId` in `fields` replaces that.
  const { id = 'sub-claim-1' } = fields
  return {
    id,
    subcontractId: 'subcontract-1',
    projectId,
    supplierId: 'supplier-1',
    date,
    gross: 10_000,
    retention: 0,
    recovery: 0,
    entryId: `bill-${id}`,
    ...fields,
  }
}

/** The bill that is written with a subcontractor's claim. */
export function aBillFor(claim: SubClaim): PartyEntry {
  // Retention is taken off, but recovery is not: 10,000 with 1,000 held back is a bill of 9,000.
  // What a supplier is owed is his bills less all he was paid, the advance included, so taking
  // recovery off here would count the advance twice.
  return aPartyEntry({
    id: claim.entryId,
    party: 'supplier',
    partyId: claim.supplierId,
    kind: 'bill',
    amount: claim.gross - claim.retention,
    date: claim.date,
    categoryId: 'x-subc',
  })
}

export function aLabourDay(fields: Partial<LabourDay> = {}): LabourDay {
  // The fields are merged first, so that the id is made from the final day and worker, such as
  // 2024-05-07_worker-1. An id in `fields` still wins, as `day` is spread after it.
  const day = { workerId: 'worker-1', workerName: 'علي', projectId, date, rate: 50_000, ...fields }
  return { id: `${day.date}_${day.workerId}`, ...day }
}

/**
 * The id and the rate are those that `anEquipmentDay` uses by default, so the two belong together.
 */
export function aMachine(fields: Partial<Machine> = {}): Machine {
  return { id: 'machine-1', name: 'حفارة', dailyRate: 300_000, active: true, ...fields }
}

export function anEquipmentDay(fields: Partial<EquipmentDay> = {}): EquipmentDay {
  const day = { equipmentId: 'machine-1', name: 'حفارة', projectId, date, rate: 300_000, ...fields }
  return { id: `${day.date}_${day.equipmentId}`, ...day }
}

export function aSiteIssue(fields: Partial<SiteIssue> = {}): SiteIssue {
  const lines = [{ productId: 'cement', name: 'إسمنت', unit: 'كيس', qty: 10, unitCost: 1_500 }]
  return { id: 'issue-1', projectId, date, direction: 'out', lines, ...fields }
}

/** The stock moves that are written with a site issue. */
export function movesFor(issue: SiteIssue): StockMove[] {
  // Goods that go out to the site lower the stock: 10 out is a move of -10, and 10 back is one of
  // +10.
  const sign = issue.direction === 'out' ? -1 : 1
  const link = { siteIssueId: issue.id, date: issue.date }
  // A line without a product makes no move. The id joins issue and product, so two lines of one
  // product in an issue would share an id.
  return issue.lines.flatMap(({ productId, qty, unitCost }) =>
    productId
      ? aStockMove({ id: `${issue.id}-${productId}`, ...link, productId, qty: sign * qty, unitCost })
      : [],
  )
}

export function aCustody(fields: Partial<StaffCustody> = {}): StaffCustody {
  // The method's id is made from the custody's: '1' gives 'custody-1'.
  const { id = '1' } = fields
  return { id, methodId: `custody-${id}`, holderName: 'خالد', openedAt: date, ...fields }
}

export function aDiaryEntry(fields: Partial<SiteDiaryEntry> = {}): SiteDiaryEntry {
  const entry = { projectId, date, workDone: 'صب السقف', ...fields }
  return { id: `${entry.date}_${entry.projectId}`, ...entry }
}

export function aFundLine(fields: Partial<FundCostLine> = {}): FundCostLine {
  return { key: 'x:expense-1', kind: 'other', date, label: 'نقل', amount: 100_000, ...fields }
}

export function aFundStatement(fields: Partial<FundStatement> = {}): FundStatement {
  const { id, name, customerId, customerName } = aProject()
  const parties = { projectId: id, projectName: name, customerId, customerName }
  // Nothing is added up here: a test that passes lines or batches must also state the sums that go
  // with them.
  const standing = { batches: [], received: 0, spentBefore: 0, earnedBefore: 0, left: 0 }
  return { id: 'statement-1', ...parties, number: 1, date, lines: [], fee: 0, ...standing, ...fields }
}

/** The lists of a fund with these batches: each is a hold, and a credit with "credit-" before the hold's id. */
export function fundedWith(...batches: Partial<ProjectHold>[]): {
  holds: ProjectHold[]
  entries: PartyEntry[]
} {
  const holds = batches.map((fields, at) => {
    // A batch without an id is numbered by its place, from batch-1. The credit's id is made from
    // the same value, which ties the two together.
    const { id = `batch-${at + 1}` } = fields
    return aHold({ id, kind: 'fund', entryId: `credit-${id}`, ...fields })
  })
  // The credits are made from the finished holds, so an `entryId`, amount or date that a test gave
  // is followed. The sign turns: a batch of 500 is a credit of -500.
  const entries = holds.map((hold) =>
    aPartyEntry({
      id: hold.entryId,
      party: 'customer',
      kind: 'credit',
      amount: -hold.amount,
      date: hold.date,
    }),
  )
  return { holds, entries }
}
