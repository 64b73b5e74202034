/** Where each numbered device is now, replayed from the documents that list it. */

import type { Books } from '@/core/books'
import type { Product } from '@/core/catalogue/product'
import type { Purchase } from '@/core/purchases/purchase'
import { byId, groupBy, perList, type Rows, rememberLast } from '@/core/records/lists'
import { type Dated, oldestFirst, type RecordId, withoutAbsent } from '@/core/records/record'
import type { InvoiceLine, InvoiceRecord } from '@/core/sales/invoice'
import { compareNames, compareText } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import { type SerialUnit, type SoldUnitRef, serialTaken, soldUnitOf } from './serials'
import { type DepartureBooks, departuresOf, type UnitDeparture } from './unitDepartures'

type UnitDocument = { readonly invoiceId: RecordId; readonly number: string; readonly date: IsoDay }

export type UnitSale = UnitDocument &
  Pick<InvoiceRecord, 'customerId' | 'customerName'> &
  Pick<InvoiceLine, 'unitPrice' | 'warrantyUntil'> & { readonly lineIndex: number }

export type UnitReturn = UnitDocument & { readonly restock: boolean }

export type UnitState = {
  readonly unit: SerialUnit
  /** "out": it came back but not onto the shelf, or it left for good. */
  readonly status: 'stock' | 'sold' | 'out'
  /** Only while it is sold. */
  readonly sale?: UnitSale
  readonly lastSale?: UnitSale
  readonly lastReturn?: UnitReturn
  /** How it left, when that was no sale. */
  readonly departure?: UnitDeparture
}

/** By unit id, in the order of the units. */
export type UnitStates = ReadonlyMap<RecordId, UnitState>

/** One mention of a unit on a sale or a return. */
export type UnitListing = {
  readonly unitId: RecordId
  readonly invoice: InvoiceRecord
  readonly line: InvoiceLine
  readonly lineIndex: number
}

export type SerialDriftRow = {
  readonly productId: RecordId
  readonly name: string
  readonly stock: number
  readonly numbered: number
  /** Pieces in stock that have no number. */
  readonly missing: number
  /** Numbers that have no piece in stock. */
  readonly extra: number
}

const listingsByUnit = perList((invoices: readonly InvoiceRecord[]) => {
  const listings: UnitListing[] = []
  for (const invoice of invoices) {
    if (invoice.type === 'quote') continue
    invoice.items.forEach((line, lineIndex) => {
      for (const { id } of line.units ?? []) listings.push({ unitId: id, invoice, line, lineIndex })
    })
  }
  return groupBy(listings, (listing) => listing.unitId)
})

/** The unit's mentions, in the order of the given invoices. */
export function listingsOf(
  unitId: RecordId,
  invoices: Rows<InvoiceRecord>,
  exceptInvoiceId?: RecordId,
): UnitListing[] {
  const listings = listingsByUnit(invoices).get(unitId) ?? []
  return listings.filter(({ invoice }) => invoice.id !== exceptInvoiceId)
}

type UnitMention = UnitListing | UnitDeparture

export const documentOf = (mention: UnitMention): Dated =>
  'invoice' in mention ? mention.invoice : mention.document

export function inDocumentOrder<Mention extends UnitMention>(mentions: readonly Mention[]): Mention[] {
  return [...mentions].sort((a, b) => oldestFirst(documentOf(a), documentOf(b)))
}

export function replayUnit(unit: SerialUnit, mentions: readonly UnitMention[]): UnitState {
  return { unit, ...whereaboutsAfter(inDocumentOrder(mentions)) }
}

/** Those that can't have had the device after the ones before them, as where two phones sold it at once. */
export function misplacedAmong(mentions: readonly UnitMention[]): UnitMention[] {
  const ordered = inDocumentOrder(mentions)
  return ordered.filter((mention, at) => {
    const { status, sale } = whereaboutsAfter(ordered.slice(0, at))
    if (!('invoice' in mention) || mention.invoice.type === 'sale') return status !== 'stock'
    return !sale || (mention.line.sourceId || sale.invoiceId) !== sale.invoiceId
  })
}

type Whereabouts = Omit<UnitState, 'unit'>

function whereaboutsAfter(ordered: readonly UnitMention[]): Whereabouts {
  return ordered.reduce(stateAfter, { status: 'stock' })
}

function stateAfter(
  { sale: _ended, departure: _undone, ...state }: Whereabouts,
  mention: UnitMention,
): Whereabouts {
  if (!('invoice' in mention)) return { ...state, status: 'out', departure: mention }
  const { invoice, line, lineIndex } = mention
  const document = { invoiceId: invoice.id, number: invoice.number, date: invoice.date }
  if (invoice.type === 'return') {
    const restock = line.restock !== false
    return { ...state, status: restock ? 'stock' : 'out', lastReturn: { ...document, restock } }
  }
  const { customerId, customerName } = invoice
  const { unitPrice, warrantyUntil } = line
  const sale = withoutAbsent({ ...document, customerId, customerName, lineIndex, unitPrice, warrantyUntil })
  return { ...state, status: 'sold', sale, lastSale: sale }
}

/** An invoice that is being edited is left out, so that its own units are free for it. */
export const unitStates = rememberLast(
  (
    units: Rows<SerialUnit>,
    invoices: Rows<InvoiceRecord>,
    exceptInvoiceId?: RecordId,
    purchaseReturns?: DepartureBooks['purchaseReturns'],
    stockMoves?: DepartureBooks['stockMoves'],
  ): UnitStates => {
    const mentionsOf = (id: RecordId) => [
      ...listingsOf(id, invoices, exceptInvoiceId),
      ...departuresOf(id, { purchaseReturns, stockMoves }),
    ]
    return new Map(units?.map((unit) => [unit.id, replayUnit(unit, mentionsOf(unit.id))]))
  },
)

/** The same from all the documents of the books. */
export function unitStatesIn(
  books: DepartureBooks & Pick<Books, 'serialUnits' | 'invoices'>,
  exceptInvoiceId?: RecordId,
): UnitStates {
  const { serialUnits, invoices, purchaseReturns, stockMoves } = books
  return unitStates(serialUnits, invoices, exceptInvoiceId, purchaseReturns, stockMoves)
}

/** The units of a sale's line that a return may still take back. */
export function unitsOutOn(
  invoice: Pick<InvoiceRecord, 'id' | 'items'>,
  lineIndex: number,
  states: UnitStates,
): SoldUnitRef[] {
  const listed = invoice.items[lineIndex]?.units ?? []
  return listed.flatMap(({ id }) => {
    const { unit, sale } = states.get(id) ?? {}
    return unit && sale?.invoiceId === invoice.id ? soldUnitOf(unit) : []
  })
}

const shelvesOf = rememberLast((states: UnitStates) => {
  const inStock = [...states.values()].flatMap(({ unit, status }) => (status === 'stock' ? unit : []))
  inStock.sort((a, b) => compareText(a.receivedOn, b.receivedOn) || compareText(a.createdAt, b.createdAt))
  return groupBy(inStock, (unit) => unit.productId)
})

/** Oldest first. */
export function unitsInStock(productId: RecordId, states: UnitStates): readonly SerialUnit[] {
  return shelvesOf(states).get(productId) ?? []
}

/** The device of this product that carries this number, where no bill in the books has brought it. It may be sold by now. */
export function unbilledUnit(
  number: string,
  productId: RecordId,
  { serialUnits, purchases }: Pick<Books, 'serialUnits' | 'purchases'>,
): SerialUnit | undefined {
  const unit = serialTaken(number, serialUnits)
  const isUnbilled = unit?.productId === productId && !byId(purchases).has(unit.purchaseId ?? '')
  return isUnbilled ? unit : undefined
}

/** By product id. */
export function stockCounts(states: UnitStates): Map<RecordId, number> {
  return new Map(Array.from(shelvesOf(states), ([productId, units]) => [productId, units.length]))
}

/** The products whose stock and numbered units disagree, by name. */
export function serialDrift(catalog: Rows<Product>, states: UnitStates): SerialDriftRow[] {
  const rows = (catalog ?? []).flatMap((product) => {
    if (!product.serialized || !product.trackStock) return []
    const stock = Math.max(0, roundHalfUp(product.stock))
    const numbered = unitsInStock(product.id, states).length
    if (stock === numbered) return []

    const [missing, extra] = [Math.max(0, stock - numbered), Math.max(0, numbered - stock)]
    return { productId: product.id, name: product.name, stock, numbered, missing, extra }
  })
  return rows.sort((a, b) => compareNames(a.name, b.name))
}

/** How many pieces on the shelf may still be given a number without a purchase. */
export function shelfRoom(product: Pick<Product, 'id' | 'stock'>, states: UnitStates): number {
  return Math.max(0, roundHalfUp(product.stock) - unitsInStock(product.id, states).length)
}

/** How many pieces of a purchase may still be given a number. */
export function purchaseRoom(
  purchase: Pick<Purchase, 'id' | 'items'>,
  productId: RecordId,
  units: Rows<SerialUnit>,
): number {
  const numbered = sumOf(units, (unit) =>
    Number(unit.purchaseId === purchase.id && unit.productId === productId),
  )
  return Math.max(0, boughtOn(purchase, productId) - numbered)
}

/** Why a purchase may not be changed like this: fewer pieces of a product would be left on it than have numbers. */
export function belowNumberedProblem(
  before: Pick<Purchase, 'id' | 'items'>,
  after: Pick<Purchase, 'id' | 'items'>,
  { serialUnits, catalog }: Pick<Books, 'serialUnits' | 'catalog'>,
): string | null {
  const received = (serialUnits ?? []).filter(({ purchaseId }) => purchaseId === before.id)
  for (const [productId, units] of groupBy(received, (unit) => unit.productId)) {
    const bought = boughtOn(after, productId)
    if (bought >= units.length || bought >= boughtOn(before, productId)) continue
    const name =
      byId(catalog).get(productId)?.name ?? before.items.find((item) => item.productId === productId)?.name
    return `في هذه الفاتورة أرقام مسجّلة لأجهزة من «${name}» (${units.length})، فلا تقل كميته عن ذلك.`
  }
  return null
}

/** In whole pieces. */
function boughtOn({ items }: Pick<Purchase, 'items'>, productId: RecordId): number {
  return sumOf(items, (item) => (item.productId === productId ? roundHalfUp(item.qty) : 0))
}
