/**
 * Holds: the rows that mark money of a project as held back, released, paid ahead or taken back,
 * and what they say of the retention that a client holds. A row moves no money itself:
 * it names the document that did, and counts nowhere while that document is gone.
 */

import { onAccount } from '@/core/parties/balances'
import { ofProject, withinProject } from '@/core/projects/project'
import { byId, groupedBy, NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId, StoredRecord } from '@/core/records/record'
import type { InvoiceLine, InvoiceRecord } from '@/core/sales/invoice'
import type { IsoDay } from '@/core/values/days'
import { lineTotal, type MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'

export const HOLD_KIND_LABEL = {
  retention: 'مبلغ محجوز',
  release: 'استلام المبلغ المحجوز',
  advance: 'دفعة مقدمة',
  recovery: 'استرداد من الدفعة المقدمة',
  fund: 'عهدة',
} as const

export type HoldKind = keyof typeof HOLD_KIND_LABEL

/** A piece of work that one batch of a client's fund is meant for. */
export type WorkItem = {
  readonly id: RecordId
  readonly name: string
  readonly qty?: number
  readonly unit?: string
  readonly planned?: MoneyAmount
}

export type ProjectHold = StoredRecord & {
  readonly projectId: RecordId
  /** Whose money it is: the client's, or a subcontractor's. */
  readonly party: 'customer' | 'supplier'
  readonly partyId: RecordId
  readonly kind: HoldKind
  /** Never negative. */
  readonly amount: MoneyAmount
  readonly date: IsoDay
  /** The sale of a client's retention, recovery or release. */
  readonly invoiceId?: RecordId
  /** The credit of a client's advance or fund batch, or a subcontractor's bill. */
  readonly entryId?: RecordId
  /** Of a client's recovery: shared by the payment from his credit and the entry that lowers it. */
  readonly batchId?: RecordId
  /** The expense that paid a subcontractor's advance. */
  readonly expenseId?: RecordId
  readonly subClaimId?: RecordId
  readonly subcontractId?: RecordId
  /** Of a fund batch. */
  readonly workItems?: readonly WorkItem[]
  readonly note?: string
}

/** Keyed by sale on the client's side, by bill on the subcontractors'. */
export type HoldIndex = {
  /** What is held back on each document, and given up again with each return; always above 0. */
  readonly retention: ReadonlyMap<RecordId, MoneyAmount>
  /** The documents that pay held money out, and the returns that take that back. They are no new work. */
  readonly releases: ReadonlySet<RecordId>
}

export const NO_HOLDS: HoldIndex = { retention: new Map(), releases: new Set() }

export type HeldFigures = {
  readonly retained: MoneyAmount
  readonly released: MoneyAmount
  readonly held: MoneyAmount
}

export type HoldDrift = {
  readonly invoiceId: RecordId
  readonly recorded: MoneyAmount
  readonly onInvoice: MoneyAmount
}

type Lined = { readonly items: readonly Pick<InvoiceLine, 'hold' | 'unitPrice' | 'qty' | 'sourceId'>[] }
type HeldSale = Lined & Pick<InvoiceRecord, 'id' | 'type' | 'total' | 'projectId' | 'customerId'>
type Identified = { readonly id: RecordId }

export function sumOfHolds(rows: Rows<ProjectHold>): MoneyAmount {
  return sumOf(rows, ({ amount }) => Math.max(0, amount))
}

export function heldFigures(retained: MoneyAmount, released: MoneyAmount): HeldFigures {
  return { retained, released, held: Math.max(0, retained - released) }
}

export function isRetentionLine(line: Pick<InvoiceLine, 'hold'>): boolean {
  return line.hold === 'retention'
}

/** The retention that a document's own lines deduct. */
export function markedRetention(sale: Lined): MoneyAmount {
  const deducted = sumOf(sale.items, (line) =>
    isRetentionLine(line) ? lineTotal(line.unitPrice, line.qty) : 0,
  )
  return Math.max(0, -deducted)
}

export function markedRelease(sale: Lined): boolean {
  return sale.items.some((line) => line.hold === 'release')
}

/**
 * What the retention row of an edited sale must say: without its line it holds nothing. Nothing is returned for a
 * sale that never had such a line, whose row was written by hand.
 */
export function retentionAfterEdit(before: Lined, after: Lined): MoneyAmount | undefined {
  const isMarked = [...before.items, ...after.items].some(isRetentionLine)
  return isMarked ? markedRetention(after) : undefined
}

const clientRowsBySale = groupedBy((row: ProjectHold) =>
  row.party === 'customer' ? row.invoiceId : undefined,
)

/** The client's rows of one kind that name a sale. */
export function holdsOnSale(
  holds: Rows<ProjectHold>,
  saleId: RecordId,
  kind: HoldKind,
): readonly ProjectHold[] {
  const rows = clientRowsBySale(holds).get(saleId)
  return rows?.filter((row) => row.kind === kind) ?? NO_ROWS
}

function isRelease(sale: HeldSale, holds: Rows<ProjectHold>): boolean {
  return markedRelease(sale) || holdsOnSale(holds, sale.id, 'release').length > 0
}

/** The rows decide, even where they sum to 0. The lines speak only for a sale whose row never arrived. */
function retentionOn(sale: HeldSale, holds: Rows<ProjectHold>): MoneyAmount {
  const rows = holdsOnSale(holds, sale.id, 'retention')
  return rows.length > 0 ? sumOfHolds(rows) : markedRetention(sale)
}

/** What a release pays back: its rows, or its total where no row arrived. */
export function releasedBy(sale: HeldSale, holds: Rows<ProjectHold>): MoneyAmount {
  const rows = holdsOnSale(holds, sale.id, 'release')
  return rows.length > 0 ? sumOfHolds(rows) : sale.total
}

export function holdIndex(invoices: Rows<HeldSale>, holds: Rows<ProjectHold>): HoldIndex {
  const retention = new Map<RecordId, MoneyAmount>()
  const releases = new Set<RecordId>()
  for (const document of invoices ?? NO_ROWS) {
    if (document.type === 'quote') continue
    if (isRelease(document, holds)) {
      releases.add(document.id)
      continue
    }
    const held = retentionOn(document, holds)
    if (held > 0) retention.set(document.id, held)
  }
  return { retention, releases }
}

const undoneId = ({ type, items }: HeldSale) =>
  type === 'return' ? items.find(({ hold }) => hold)?.sourceId : undefined

/** The sale whose held money a return takes back. The two stay together though the sale moves to another project. */
function undoneBy(document: HeldSale, invoices: Rows<HeldSale>): HeldSale | undefined {
  return byId(invoices).get(undoneId(document) ?? '')
}

const returnsUndoing = groupedBy(undoneId)

/** The project's documents, and the returns of others that take back what it held. */
function documentsAbout(projectId: RecordId, invoices: Rows<HeldSale>): Iterable<HeldSale> {
  const own = ofProject(invoices, projectId)
  const undoing = returnsUndoing(invoices)
  return new Set([...own, ...own.flatMap(({ id }) => undoing.get(id) ?? NO_ROWS)])
}

/**
 * The retention that clients still hold: of one project, of one customer, or in all. What a return took back is held
 * no longer, and is again once the return is deleted.
 */
export function heldFor(
  { projectId, customerId }: { readonly projectId?: RecordId; readonly customerId?: RecordId },
  invoices: Rows<HeldSale>,
  holds: Rows<ProjectHold>,
): HeldFigures {
  const candidates = projectId ? documentsAbout(projectId, invoices) : (invoices ?? NO_ROWS)
  const documents = [...candidates].filter((document) => {
    const owner = undoneBy(document, invoices) ?? document
    return (!projectId || owner.projectId === projectId) && (!customerId || owner.customerId === customerId)
  })
  const { retention, releases } = holdIndex(documents, holds)
  const netOf = (figureOf: (document: HeldSale) => MoneyAmount) =>
    sumOf(documents, (document) => onAccount(document.type, figureOf(document)))
  return heldFigures(
    netOf(({ id }) => retention.get(id) ?? 0),
    netOf((document) => (releases.has(document.id) ? releasedBy(document, holds) : 0)),
  )
}

/** The claims whose retention rows say something else than their lines. */
export function holdDrift(
  invoices: Rows<HeldSale>,
  holds: Rows<ProjectHold>,
  projectId?: RecordId,
): HoldDrift[] {
  return withinProject(invoices, projectId).flatMap((sale) => {
    const rows = holdsOnSale(holds, sale.id, 'retention')
    if (sale.type !== 'sale' || rows.length === 0 || !sale.items.some(isRetentionLine)) return []

    const recorded = sumOfHolds(rows)
    const onInvoice = markedRetention(sale)
    return recorded === onInvoice ? [] : [{ invoiceId: sale.id, recorded, onInvoice }]
  })
}

/** The client's rows whose document is gone. The project's file offers them for deletion. */
export function orphanHolds(
  holds: Rows<ProjectHold>,
  invoices: Rows<Identified>,
  entries: Rows<Identified>,
  projectId?: RecordId,
): ProjectHold[] {
  const hasDocument = ({ kind, entryId = '', invoiceId = '' }: ProjectHold) =>
    kind === 'advance' || kind === 'fund' ? byId(entries).has(entryId) : byId(invoices).has(invoiceId)
  return withinProject(holds, projectId).filter((row) => row.party === 'customer' && !hasDocument(row))
}
