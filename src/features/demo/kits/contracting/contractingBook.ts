/**
 * The steps in which a demo contractor's books are written. What the app writes together stands together here: a claim
 * is a line, a hold, and a payment from the client's credit.
 */
import type { Books } from '@/core/books'
import type { Expense } from '@/core/expenses/expense'
import { ACCOUNT } from '@/core/money/chart'
import type { MoneyTransfer } from '@/core/money/transfer'
import type { CustomerRecord, SupplierRecord } from '@/core/parties/parties'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { areaClaimItem } from '@/core/projects/contract/areaContract'
import { claimFigures, retentionLineName } from '@/core/projects/contract/claims'
import type { ProjectHold, WorkItem } from '@/core/projects/contract/holds'
import type { Project } from '@/core/projects/project'
import { custodyAccount, type StaffCustody } from '@/core/projects/site/custody'
import { type SiteDiaryEntry, siteDiaryId } from '@/core/projects/site/siteDiary'
import { purchaseIssueLines } from '@/core/projects/site/siteIssueLines'
import type { SiteIssue, SiteIssueLine } from '@/core/projects/site/siteMaterials'
import { type SubClaim, subClaimFigures, subClaimNote } from '@/core/projects/subcontracts/subClaims'
import {
  SUBCONTRACT_CATEGORY,
  type Subcontract,
  subcontractRecoveryPct,
} from '@/core/projects/subcontracts/subcontracts'
import type { Purchase } from '@/core/purchases/purchase'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { type InvoiceLine, type InvoiceRecord, NO_DISCOUNT } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import { computeTotals } from '@/core/sales/totals'
import type { StockMove } from '@/core/stock/stockMove'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { d } from '@/features/demo/toolbox/amounts'
import { arrivalsOf, plainPurchase } from '@/features/demo/toolbox/plainPurchase'
import { rowIn } from '@/features/demo/toolbox/rowIn'
import { ACCOUNTS, at, OFFICE } from '@/features/demo/toolbox/stamps'
import { DEMO_UID } from '@/store/demo/demoMode'
import { DEMO_CONTRACTING_TEAM } from '@/store/demo/demoTeam'

export const VILLA = 'pj-villa'
export const HOUSE = 'pj-house'

export const RETENTION_PCT = 5
export const RECOVERY_PCT = 10

/** Who signs what a holder without an account has spent. */
const BUYER_UID = 'demo-buyer'

/** What the store keeps: the two things that every site asks for. */
export const STORED_GOODS = {
  'p-cement': { name: 'إسمنت عادي 50 كغ', unit: 'كيس', unitCost: d(42) },
  'p-block': { name: 'طوب إسمنتي 20 سم', unit: 'حبة', unitCost: d(1.6) },
} as const

type People = {
  readonly customers: readonly CustomerRecord[]
  readonly suppliers: readonly SupplierRecord[]
  readonly projects: readonly Project[]
}

type SaleSpec = Pick<InvoiceRecord, 'id' | 'date' | 'dueDate' | 'projectId' | 'items' | 'notes'> & {
  readonly number: number
  readonly customerId: RecordId
  readonly hour?: number
}

/** Amounts in dinars. A line without a product is delivered to the site, and never sees the store. */
type PurchaseLine = readonly [name: string, qty: number, unitCost: number, productId?: RecordId]

export type ContractingBook = ReturnType<typeof contractingBook>

export function contractingBook({ customers, suppliers, projects }: People, advance: MoneyAmount) {
  const invoices: InvoiceRecord[] = []
  const payments: Payment[] = []
  const entries: PartyEntry[] = []
  const expenses: Expense[] = []
  const transfers: MoneyTransfer[] = []
  const projectHolds: ProjectHold[] = []
  const stockMoves: StockMove[] = []
  const siteIssues: SiteIssue[] = []
  const subClaims: SubClaim[] = []
  const siteDiary: SiteDiaryEntry[] = []

  /** Of the villa's advance: what its claims have not taken back yet. */
  let advanceLeft = advance
  const measured = new Map<RecordId, number>()

  function sale({ number, customerId, hour = 11, ...spec }: SaleSpec): InvoiceRecord {
    const { name, phone } = rowIn(customers, customerId)
    const { subtotal, total } = computeTotals(spec.items, NO_DISCOUNT)
    const createdAt = at(spec.date, hour)
    const invoice: InvoiceRecord = withoutAbsent({
      ...spec,
      number: String(number),
      type: 'sale',
      customerId,
      customerName: name,
      customerPhone: phone,
      discount: NO_DISCOUNT,
      taxRate: 0,
      subtotal,
      total,
      paymentType: 'credit',
      dueDate: spec.dueDate ?? spec.date,
      createdAt,
      updatedAt: createdAt,
      ...OFFICE,
    })
    invoices.push(invoice)
    return invoice
  }

  /** Pays a sale out of the client's credit. */
  function fromBalance(
    invoiceId: RecordId,
    customerId: RecordId,
    amount: MoneyAmount,
    date: IsoDay,
  ): RecordId {
    const batchId = `b-${invoiceId}`
    const written = { batchId, createdAt: at(date, 11), ...OFFICE }
    const note = 'من الرصيد'
    payments.push({
      id: `p-${batchId}`,
      invoiceId,
      amount,
      date,
      method: 'cash',
      note,
      fromBalance: true,
      ...written,
    })
    entries.push({
      id: `e-${batchId}`,
      party: 'customer',
      partyId: customerId,
      kind: 'credit',
      amount,
      date,
      projectId: rowIn(invoices, invoiceId).projectId,
      note: 'خصم من الرصيد',
      ...written,
    })
    return batchId
  }

  function claim(
    id: RecordId,
    number: number,
    date: IsoDay,
    dueDate: IsoDay,
    work: readonly InvoiceLine[],
  ): InvoiceRecord {
    const { customerId } = rowIn(projects, VILLA)
    const gross = computeTotals(work, NO_DISCOUNT).total
    const { retention, recovery } = claimFigures({
      gross,
      retentionPct: RETENTION_PCT,
      recoveryPct: RECOVERY_PCT,
      advanceLeft,
      spendable: advanceLeft,
    })
    const hold = { projectId: VILLA, party: 'customer', partyId: customerId, date, invoiceId: id } as const
    const createdAt = at(date, 11)
    projectHolds.push({ id: `retention_${id}`, ...hold, kind: 'retention', amount: retention, createdAt })
    const held: InvoiceLine = {
      name: retentionLineName(RETENTION_PCT),
      qty: 1,
      unitPrice: -retention,
      costAtSale: 0,
      hold: 'retention',
    }
    const invoice = sale({ id, number, date, dueDate, customerId, projectId: VILLA, items: [...work, held] })
    if (recovery > 0) {
      const batchId = fromBalance(id, customerId, recovery, date)
      projectHolds.push({
        id: `recovery_${id}`,
        ...hold,
        kind: 'recovery',
        amount: recovery,
        batchId,
        createdAt,
      })
      advanceLeft -= recovery
    }
    return invoice
  }

  function areaClaim(
    id: RecordId,
    number: number,
    date: IsoDay,
    projectId: RecordId,
    area: number,
  ): InvoiceRecord {
    const { customerId, area: terms } = rowIn(projects, projectId)
    const done = measured.get(projectId) ?? 0
    measured.set(projectId, done + area)
    const items = [areaClaimItem(area, { done, rate: terms?.rate ?? 0 })]
    return sale({ id, number, date, customerId, projectId, items, hour: 13 })
  }

  function purchase(
    id: RecordId,
    date: IsoDay,
    supplierId: RecordId,
    lines: readonly PurchaseLine[],
    paid: number,
    projectId?: RecordId,
    note?: string,
  ): Purchase {
    const items = lines.map(([name, qty, cost, productId]) =>
      withoutAbsent({ productId, name, qty, unitCost: d(cost), landedUnitCost: d(cost) }),
    )
    const written = {
      id,
      date,
      items,
      paid: d(paid),
      method: 'bank',
      projectId,
      note,
      createdAt: at(date, 9),
    }
    return plainPurchase(rowIn(suppliers, supplierId), written)
  }

  /** Puts what a purchase brought where it belongs: into the store, or onto the site that it was bought for. */
  function receive(bought: Purchase): void {
    const { id, date, projectId } = bought
    stockMoves.push(...arrivalsOf(bought))
    if (!projectId) return
    const lines = purchaseIssueLines(
      bought,
      () => null,
      () => 0,
    )
    const delivered = { id: `${id}-site`, projectId, date, direction: 'out', lines, purchaseId: id } as const
    siteIssues.push({ ...delivered, createdAt: at(date, 9), ...OFFICE })
  }

  function issue(id: RecordId, projectId: RecordId, date: IsoDay, cement: number, blocks: number): void {
    const createdAt = at(date, 8)
    const lines: readonly (SiteIssueLine & { readonly productId: RecordId })[] = [
      { productId: 'p-cement', ...STORED_GOODS['p-cement'], qty: cement },
      { productId: 'p-block', ...STORED_GOODS['p-block'], qty: blocks },
    ]
    siteIssues.push({ id, projectId, date, direction: 'out', lines, createdAt, ...OFFICE })
    const note = `صرف لمشروع ${rowIn(projects, projectId).name}`
    lines.forEach(({ productId, qty, unitCost }, place) => {
      const move = {
        id: `sm-${id}-${place}`,
        productId,
        qty: -qty,
        date,
        reason: 'adjust',
        unitCost,
      } as const
      stockMoves.push({ ...move, siteIssueId: id, note, createdAt })
    })
  }

  function subClaim(
    id: RecordId,
    subcontract: Subcontract,
    date: IsoDay,
    gross: number,
    advanceToRecover: MoneyAmount,
  ): void {
    const { supplierId } = subcontract
    const { retention, bill, recovery } = subClaimFigures({
      gross: d(gross),
      retentionPct: subcontract.retentionPct ?? 0,
      recoveryPct: subcontractRecoveryPct(subcontract),
      advanceLeft: advanceToRecover,
    })
    const ref = '1'
    const entryId = `e-${id}`
    const createdAt = at(date, 14)
    const hold = {
      projectId: VILLA,
      party: 'supplier',
      partyId: supplierId,
      date,
      subClaimId: id,
      entryId,
      subcontractId: subcontract.id,
      createdAt,
    } as const
    if (retention > 0)
      projectHolds.push({ id: `retention_${id}`, ...hold, kind: 'retention', amount: retention })
    entries.push({
      id: entryId,
      party: 'supplier',
      partyId: supplierId,
      kind: 'bill',
      amount: bill,
      date,
      note: subClaimNote(rowIn(projects, VILLA).name, ref),
      categoryId: SUBCONTRACT_CATEGORY.id,
      createdAt,
      ...ACCOUNTS,
    })
    subClaims.push({
      id,
      subcontractId: subcontract.id,
      projectId: VILLA,
      supplierId,
      ref,
      date,
      gross: d(gross),
      retention,
      recovery,
      entryId,
      createdAt,
      ...ACCOUNTS,
    })
    if (recovery > 0) projectHolds.push({ id: `recovery_${id}`, ...hold, kind: 'recovery', amount: recovery })
  }

  /** Money that a client hands over before it is earned: an advance, or a batch of his fund. */
  function receiveAhead(
    kind: 'advance' | 'fund',
    projectId: RecordId,
    entry: Pick<PartyEntry, 'id' | 'date' | 'note'> & {
      readonly receiptNumber: number
      readonly dinars: number
    },
    workItems?: readonly WorkItem[],
  ): void {
    const { dinars, receiptNumber, ...fields } = entry
    const { date, id: entryId } = fields
    const from = { party: 'customer', partyId: rowIn(projects, projectId).customerId } as const
    const createdAt = at(date, 12)
    entries.push({
      ...fields,
      ...from,
      kind: 'credit',
      projectId,
      amount: -d(dinars),
      method: 'bank',
      receiptNumber,
      groupId: `rg-${receiptNumber}`,
      createdAt,
      ...OFFICE,
    })
    const hold = { id: `${kind}_${entryId}`, projectId, ...from, kind, amount: d(dinars), date, entryId }
    projectHolds.push(withoutAbsent({ ...hold, workItems, createdAt }))
  }

  function batch(
    id: RecordId,
    date: IsoDay,
    dinars: number,
    receiptNumber: number,
    workItems: readonly WorkItem[],
  ): void {
    const note = `عهدة من العميل · ${rowIn(projects, HOUSE).name}`
    receiveAhead('fund', HOUSE, { id, date, dinars, receiptNumber, note }, workItems)
  }

  const custodyMark = ({ id, holderUid }: StaffCustody) =>
    withoutAbsent({ custodyId: id, custodyHolder: holderUid })

  function feed(
    id: RecordId,
    custody: StaffCustody,
    dinars: number,
    date: IsoDay,
    from: 'cash' | 'bank',
    payoutNumber?: number,
  ): void {
    transfers.push(
      withoutAbsent({
        id,
        date,
        from: ACCOUNT[from],
        to: custodyAccount(custody.methodId),
        amount: d(dinars),
        note: `تغذية عهدة ${custody.holderName}`,
        ...custodyMark(custody),
        payoutNumber,
        createdAt: at(date, 9),
        ...OFFICE,
      }),
    )
  }

  function fromCustody(
    id: RecordId,
    custody: StaffCustody,
    dinars: number,
    date: IsoDay,
    projectId: RecordId,
    note: string,
  ): void {
    expenses.push({
      id,
      date,
      amount: d(dinars),
      method: custody.methodId,
      projectId,
      note,
      ...custodyMark(custody),
      createdAt: at(date, 14),
      createdBy: custody.holderUid ?? BUYER_UID,
      createdByName: custody.holderName,
    })
  }

  function diary(
    date: IsoDay,
    projectId: RecordId,
    entry: Omit<SiteDiaryEntry, 'id' | 'date' | 'projectId'>,
  ): void {
    siteDiary.push({
      id: siteDiaryId(date, projectId),
      date,
      projectId,
      ...entry,
      createdAt: at(date, 18),
      createdBy: DEMO_UID,
      createdByName: ENGINEER_NAME,
    })
  }

  const written = {
    invoices,
    payments,
    entries,
    expenses,
    transfers,
    projectHolds,
    stockMoves,
    siteIssues,
    subClaims,
    siteDiary,
  } satisfies Books

  return {
    written,
    sale,
    fromBalance,
    claim,
    areaClaim,
    purchase,
    receive,
    issue,
    subClaim,
    receiveAhead,
    batch,
    feed,
    fromCustody,
    diary,
  }
}

export const ENGINEER_NAME =
  DEMO_CONTRACTING_TEAM.find(({ uid, role }) => uid === DEMO_UID && role === 'engineer')?.name ?? ''
