/** Goods that a customer brings back, written as one return at the prices, discount and tax of their sales. */

import { afterwards } from '@/books/frame/followUps'
import { getSettings } from '@/books/frame/settings'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { putEntry } from '@/books/parties/entries'
import { tellCountsOfNow } from '@/books/stock/acrossPhones'
import { wasReadyMade } from '@/books/stock/readyMade'
import type { AuditInput } from '@/core/activity/auditEvent'
import { packsIn } from '@/core/catalogue/packs'
import { roundStock } from '@/core/catalogue/product'
import { statementSaleProblem } from '@/core/projects/fund/fundStatement'
import { cleanText, type RecordId, withoutAbsent } from '@/core/records/record'
import { customerLabel, type InvoiceLine, type InvoiceRecord } from '@/core/sales/invoice'
import {
  capAllocations,
  type ReturnAllocation,
  type ReturnableLine,
  resolveAllocations,
  returnableLines,
  returnTerms,
  saleLineKey,
} from '@/core/sales/returns'
import { piecesNow } from '@/core/stock/piecesNow'
import type { SoldUnitRef } from '@/core/stock/serials'
import { unitStatesIn, unitsOutOn } from '@/core/stock/unitStates'
import { waivedBackId } from '@/core/trash/companions'
import { type IsoDay, isoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive } from '@/core/values/numbers'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { type Quantity, roundQty } from '@/core/values/units'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { recordAudit } from '@/store/team/recordAudit'
import { type PlannedInvoice, plannedInvoice } from './saveInvoice'

/**
 * Goods are asked for by sale line: `units` and `restock` are looked up by the same key as the
 * line built for the return, so a key that matches none of its lines has no effect.
 */
export type ReturnRequest = {
  /** What goes beyond what is left to return is cut off. */
  readonly allocations: readonly ReturnAllocation[]
  /** By `saleLineKey`. A line that names no devices returns the first of those still sold on it. */
  readonly units?: Readonly<Record<string, readonly SoldUnitRef[]>>
  /** By `saleLineKey`. False keeps the line's goods out of the stock. */
  readonly restock?: Readonly<Record<string, boolean>>
  /** Paid back at once, by `method`. The rest stays on his account. */
  readonly refundCash?: MoneyAmount
  /** A discount on these goods that an adjustment of his account had given: it is gone with them. */
  readonly waivedBack?: MoneyAmount
  readonly method?: string
  readonly bankAccountId?: RecordId
  readonly drawerOf?: string
  /**
   * Today when absent.
   */
  readonly date?: IsoDay
  readonly reason?: string
  /** Made by the form when it opens, so that a second press returns nothing more. */
  readonly id?: RecordId
}

/**
 * Without `customerId` the return is that of a walk-in, and its sales are found by `saleIds`
 * alone.
 */
type Returner = Pick<InvoiceRecord, 'customerId' | 'customerName' | 'customerPhone'>

const MIXED_TAX = 'لا يجمع الراجع الواحد أصنافًا تختلف ضريبتها. سجّل لكل نسبة راجعًا.'
const MIXED_PROJECTS = 'لا يجمع الراجع الواحد أصنافًا من مشاريع مختلفة. سجّل لكل مشروع راجعًا.'

type Returned = { readonly line: ReturnableLine; readonly qty: Quantity }

/** Gives the return's id, or nothing when none of it is left to return. */
export function createCustomerReturn(
  returner: Returner,
  request: ReturnRequest,
): Promise<RecordId | undefined> {
  return inTurn(async () => {
    // Checked inside the turn and before planning, so a repeated request gives the same id and
    // writes no goods, refund or audit. A request without an id gets no such check: each call is a
    // return of its own, bounded by what is left.
    if (request.id && storedRow('invoices', request.id)) return request.id
    const planned = await plannedReturn(returner, request)
    if (!planned) return undefined
    const { invoice, refund, lines } = planned
    await together((writes) => {
      planned.write(writes)
      // Taken from the request and not from the capped goods, so a sale whose share was cut to
      // nothing is still passed on. A sale that is not stored is skipped.
      const sales = request.allocations.flatMap(({ invoiceId }) => storedRow('invoices', invoiceId) ?? [])
      tellCountsOfNow(writes, { hasNoDay: true, follows: sales })
      // A return that stays wholly on the account records no refund event here.
      if (!refund) return
      const event: AuditInput = {
        action: 'refund',
        coll: 'invoices',
        docId: invoice.id,
        label: customerLabel(returner),
        reason: cleanText(request.reason),
        amount: refund,
        after: { refund, method: request.method ?? 'cash', lines },
      }
      afterwards(writes, () => recordAudit(event))
    })
    return invoice.id
  })
}

/**
 * `refund` is there only when it is above zero. `lines` counts the goods that came back, without
 * the held lines that the terms add to the document.
 */
export type PlannedReturn = PlannedInvoice & { readonly refund?: MoneyAmount; readonly lines: number }

/** The same for an operation that has more to write. */
export async function plannedReturn(
  { customerId, customerName, customerPhone }: Returner,
  request: ReturnRequest,
): Promise<PlannedReturn | undefined> {
  const { invoices } = getData()
  const saleIds = request.allocations.map(({ invoiceId }) => invoiceId)
  const returnable = returnableLines(invoices, customerId ?? '', { walkIn: !customerId, saleIds })
  // Only the part that fits goes on: where 3 are left and 5 are asked, 3 are returned and nothing
  // is refused. `restoreInvoice` is stricter and refuses a return that no longer fits whole.
  const goods = resolveAllocations(capAllocations(request.allocations, returnable).ok, returnable)
  if (goods.length === 0) return undefined
  for (const { line } of goods) refuseIf(statementSaleProblem(line.invoiceId, getData().fundStatements))
  // The document has one tax rate for all its lines, so the set must hold a single value. Two
  // lines at 15 pass, while 15 beside 0 is refused.
  const [taxRate, ...otherRates] = new Set(goods.map(({ line }) => line.taxRate))
  if (otherRates.length > 0) throw new LedgerRefusal(MIXED_TAX, 'return_mixed_tax')
  // Goods of no project count as a value of their own here: beside goods of a project they are
  // refused too.
  const [projectId, ...otherProjects] = new Set(goods.map(({ line }) => line.projectId))
  if (otherProjects.length > 0) throw new LedgerRefusal(MIXED_PROJECTS)

  const { refundCash, method = 'cash' } = request
  // Zero or nothing makes this undefined, which turns the document into a credit one with no first
  // payment.
  const refund = isPositive(refundCash) ? refundCash : undefined
  const { decimals: shown } = await getSettings()
  // `prices` runs parallel to `goods`, so both must keep their order until the items are built
  // below. The held lines come after the goods and take no price from it.
  const { decimals, prices, discount, tax, held } = returnTerms(goods, invoices, shown)
  const planned = await plannedInvoice({
    id: request.id,
    type: 'return',
    customerId,
    customerName,
    customerPhone,
    date: request.date ?? isoDay(),
    projectId,
    items: [...goods.map((returned, at) => returnLine(returned, prices[at] ?? 0, request)), ...held],
    discount: { mode: 'amount', value: discount },
    taxRate,
    taxAmount: tax,
    decimals,
    paymentType: refund ? 'cash' : 'credit',
    returnReason: cleanText(request.reason),
    initialPaid: refund,
    initialMethod: method,
    initialBankAccountId: request.bankAccountId,
    initialDrawerOf: request.drawerOf,
  })
  // Wraps the planned write, so that the return and the adjustment of the account go into one
  // batch and stand or fall together.
  const write = (writes: WriteBatch) => {
    planned.write(writes)
    if (isPositive(request.waivedBack)) takeWaivedBack(writes, planned.invoice, request.waivedBack)
  }
  // `write` must follow the spread: before it, the plain write of the invoice would win and the
  // waived discount would be lost.
  return { ...planned, write, refund, lines: goods.length }
}

function takeWaivedBack(writes: WriteBatch, back: InvoiceRecord, amount: MoneyAmount): void {
  const { id: returnId, customerId: partyId, number, date } = back
  // A walk-in has no account to adjust.
  if (!partyId) return
  const note = `خصم أُلغي مع المرتجع ${number}`
  // Derived from the return's id, so the entry can be found from the return. `returnId` on the
  // entry lets `restoreInvoice` leave it out when the discount that it took back is gone.
  const id = waivedBackId(returnId)
  putEntry(writes, { id, party: 'customer', partyId, kind: 'adjustment', amount, date, note, returnId })
}

function returnLine({ line, qty }: Returned, unitPrice: MoneyAmount, request: ReturnRequest): InvoiceLine {
  const { productId, mergedFrom, name, costAtSale, hold, area, pack } = line
  // Undefined for goods that were not sold by the pack; the quantity itself then decides whether
  // this is a part.
  const packs = pack && roundQty(packsIn(qty, pack.per))
  const pieces = piecesNow(line, getData())
  // Whole packs and parts exclude each other, so at most one of the two `packUnit` spreads below
  // applies. Half of one that holds 12 pieces is told as 0.5 × 12 = 6 pieces.
  const isPart = !Number.isInteger(packs ?? qty)
  const key = saleLineKey(line)
  // An empty list counts as named and calls for no devices; only a missing key falls back to the
  // sale. A quantity of 2.5 takes the first 2 devices.
  const units = request.units?.[key] ?? devicesStillSoldOn(line).slice(0, Math.floor(qty))
  return withoutAbsent({
    productId,
    mergedFrom,
    name,
    qty,
    unitPrice,
    // A part of one is told in the unit that it holds.
    ...(Number.isInteger(packs) && { packUnit: pack?.unit, packQty: packs }),
    ...(pieces && { unit: line.unit }),
    ...(pieces && isPart && { packUnit: pieces.unit, packQty: roundStock(qty * pieces.each) }),
    costAtSale,
    hold,
    area,
    restock: request.restock?.[key] === false || wasReadyMade(line) ? false : undefined,
    sourceId: line.invoiceId,
    sourceLine: line.lineIndex,
    units: units.length > 0 ? units : undefined,
  })
}

/**
 * Read from the sale as stored now, so devices that came back on earlier returns are not offered
 * again. A sale that is gone gives none.
 */
function devicesStillSoldOn({ invoiceId, lineIndex }: ReturnableLine): SoldUnitRef[] {
  const sale = storedRow('invoices', invoiceId)
  return sale ? unitsOutOn(sale, lineIndex, unitStatesIn(getData())) : []
}
