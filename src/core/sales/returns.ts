/**
 * Goods that a customer brings back, tied to the sale lines they undo, so that no more comes back than was sold.
 * Every quantity is rounded as it is worked out: in floating point, 0.3 less 0.2 would not cover 0.1.
 */
import { type PackSize, packOfLine, packsIn } from '@/core/catalogue/packs'
import { packSizeIn } from '@/core/catalogue/printedCodes'
import {
  addTo,
  type ById,
  byId,
  groupBy,
  groupedBy,
  kept,
  NO_ROWS,
  perList,
  perRecord,
  type Rows,
  recordsWith,
} from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { compareNames, compareText } from '@/core/values/arabicText'
import type { IsoDay, IsoTime } from '@/core/values/days'
import { lineTotal, type MoneyAmount, priceWithin, roundShare } from '@/core/values/money'
import { clamp, sumOf } from '@/core/values/numbers'
import { exactQty, type Quantity, roundQty, sameUnit, type UnitName } from '@/core/values/units'
import type { InvoiceLine, InvoiceRecord } from './invoice'
import { breakdownOf, computeTotals, type DocumentTotals, decimalsOn, taxOf, withTax } from './totals'

/** One line of one sale. */
type SaleLineRef = { readonly invoiceId: RecordId; readonly lineIndex: number }

export type ReturnAllocation = SaleLineRef & { readonly qty: Quantity }

/** What goods are counted in by now that were sold by something larger. */
export type Pieces = {
  /** Today's unit of the product. */
  readonly unit: UnitName
  /** How many of them one of the sale's unit holds. Below 1 only where packs turned out to hold fewer pieces than were billed. */
  readonly each: number
  /** What the sale's unit is called by now, where it had no name then. */
  readonly pack?: UnitName
}

export type ReturnableLine = SaleLineRef &
  Pick<
    InvoiceLine,
    'productId' | 'mergedFrom' | 'name' | 'unit' | 'unitPrice' | 'costAtSale' | 'hold' | 'area'
  > & {
    readonly invoiceNumber: string
    readonly invoiceDate: IsoDay
    readonly invoiceCreatedAt?: IsoTime
    readonly taxRate: number
    readonly projectId?: RecordId
    /** The one in which it was sold. */
    readonly pack?: PackSize
    readonly sold: Quantity
    readonly returned: Quantity
    /** Always above zero. */
    readonly remaining: Quantity
    readonly pieces?: Pieces
    /** The kitchen made it: what it was made of does not come back with it. */
    readonly isCooked?: boolean
  }

/**
 * One product at one price and tax rate, over all the sales of a project, or of none, but cans apart from cartons. Where it was
 * sold by the carton and is counted by the piece since, the group speaks of pieces, and a carton is a pack of them. Its lines go on
 * speaking of cartons.
 */
export type ReturnableGroup = Pick<
  ReturnableLine,
  'productId' | 'name' | 'unitPrice' | 'taxRate' | 'projectId' | 'remaining' | 'pieces'
> & {
  readonly key: string
  /** Absent where its lines were not all sold in the same one. */
  readonly unit?: UnitName
  /** The one in which they were sold last, while a whole one is left. */
  readonly pack?: PackSize
  /** The newest first. */
  readonly lines: readonly ReturnableLine[]
}

export function saleLineKey({ invoiceId, lineIndex }: SaleLineRef): string {
  return `${invoiceId}#${lineIndex}`
}

/** The sales whose goods a return takes back; none for any other document. */
export function salesUndoneBy({
  type,
  items,
  returnOfId,
}: Pick<InvoiceRecord, 'type' | 'items' | 'returnOfId'>): RecordId[] {
  if (type !== 'return') return []
  const ids = new Set([returnOfId, ...items.map(({ sourceId }) => sourceId)])
  return [...ids].flatMap((id) => id || [])
}

type ReturnsBySale = Map<RecordId, readonly InvoiceRecord[]>

function withReturns(bySale: ReturnsBySale, documents: readonly InvoiceRecord[]): ReturnsBySale {
  for (const document of documents) {
    for (const saleId of salesUndoneBy(document)) {
      bySale.set(saleId, [...(bySale.get(saleId) ?? NO_ROWS), document])
    }
  }
  return bySale
}

const returnsBySale = kept<InvoiceRecord, ReturnsBySale>(
  (documents) => withReturns(new Map(), documents),
  (bySale, { gone, come }) => {
    for (const document of gone) {
      for (const saleId of salesUndoneBy(document)) {
        const others = bySale.get(saleId)?.filter(({ id }) => id !== document.id) ?? NO_ROWS
        if (others.length > 0) bySale.set(saleId, others)
        else bySale.delete(saleId)
      }
    }
    return withReturns(bySale, come)
  },
)

/** The returns that took goods back from this sale. A voided sale has one as well. */
export function returnsOfSale(documents: Rows<InvoiceRecord>, saleId: RecordId): readonly InvoiceRecord[] {
  return returnsBySale(documents).get(saleId) ?? NO_ROWS
}

function productKey(line: Pick<InvoiceLine, 'productId' | 'name'>): string {
  return line.productId || line.name.trim()
}

/** What the lines of a return take back from the sale lines that they name. Held money comes back with its work. */
export function linkedAllocations(lines: readonly InvoiceLine[]): ReturnAllocation[] {
  return lines.flatMap(({ sourceId, sourceLine, qty, hold }) =>
    sourceId && sourceLine !== undefined && hold !== 'retention'
      ? { invoiceId: sourceId, lineIndex: sourceLine, qty }
      : [],
  )
}

/** How much of each sale line has come back, by `saleLineKey`. */
export const returnedByLine = perList(
  (documents: readonly InvoiceRecord[]): ReadonlyMap<string, Quantity> => {
    const returned = new Map<string, Quantity>()
    const withoutLinks: InvoiceRecord[] = []
    for (const document of documents) {
      if (document.type !== 'return') continue
      const linked = linkedAllocations(document.items)
      if (linked.length === 0) withoutLinks.push(document)
      for (const allocation of linked) countReturned(returned, saleLineKey(allocation), allocation.qty)
    }

    for (const [saleId, returns] of groupBy(withoutLinks, (document) => document.returnOfId)) {
      const sale = byId(documents).get(saleId)
      if (sale) countOnWholeSale(returned, sale, returns)
    }
    return returned
  },
)

/** The same for these sales alone, without a pass over all the others. A return that is written anew does not count. */
export function returnedFrom(
  saleIds: readonly RecordId[],
  documents: Rows<InvoiceRecord>,
  writtenId?: RecordId,
): ReadonlyMap<string, Quantity> {
  const returns = saleIds.flatMap((id) => returnsOfSale(documents, id)).filter(({ id }) => id !== writtenId)
  // Goods of several sales may have come back together.
  return returnedByLine([...new Set([...recordsWith(saleIds, documents), ...returns])])
}

function countReturned(returned: Map<string, Quantity>, key: string, qty: Quantity): void {
  returned.set(key, exactQty((returned.get(key) ?? 0) + qty))
}

/** Returns that name a sale but none of its lines fill the lines of each product, the first line first. */
function countOnWholeSale(
  returned: Map<string, Quantity>,
  sale: InvoiceRecord,
  returns: readonly InvoiceRecord[],
): void {
  const toPlace = new Map<string, Quantity>()
  for (const line of returns.flatMap((document) => document.items)) addTo(toPlace, productKey(line), line.qty)

  for (const [lineIndex, line] of sale.items.entries()) {
    const key = saleLineKey({ invoiceId: sale.id, lineIndex })
    const taken = Math.min(line.qty - (returned.get(key) ?? 0), toPlace.get(productKey(line)) ?? 0)
    if (taken <= 0) continue
    countReturned(returned, key, taken)
    addTo(toPlace, productKey(line), -taken)
  }
}

const NO_CUSTOMER = ''

const buyerOf = ({ type, customerId }: InvoiceRecord) =>
  type === 'sale' ? (customerId ?? NO_CUSTOMER) : undefined

const salesByCustomer = groupedBy(buyerOf)

type Wanted = {
  readonly walkIn?: boolean
  /** All of his sales where none are named: of walk-in customers those are most of the book. */
  readonly saleIds?: readonly RecordId[]
  /** The return that is written anew. */
  readonly writtenId?: RecordId
}

/** The lines of a customer's sales with something left to return. An empty id counts only for a walk-in. */
export function returnableLines(
  documents: Rows<InvoiceRecord>,
  customerId: RecordId | undefined,
  { walkIn = false, saleIds, writtenId }: Wanted = {},
): ReturnableLine[] {
  if (customerId === NO_CUSTOMER && !walkIn) return []
  const buyer = customerId ?? NO_CUSTOMER
  const sales = saleIds
    ? recordsWith(saleIds, documents).filter((sale) => buyerOf(sale) === buyer)
    : (salesByCustomer(documents).get(buyer) ?? NO_ROWS)
  const returned = saleIds ? returnedFrom(saleIds, documents, writtenId) : returnedByLine(documents)
  return sales.flatMap((sale) => linesLeftOf(sale, returned))
}

/** What is left to return of one sale. `returnedOn` is what has come back, as `returnedByLine` counts it. */
export function linesLeftOf(
  sale: InvoiceRecord,
  returnedOn: ReadonlyMap<string, Quantity>,
): ReturnableLine[] {
  const lines = sale.items.map((line, lineIndex) => {
    const { productId, mergedFrom, name, unit, unitPrice, costAtSale, qty, hold, area } = line
    const returned = returnedOn.get(saleLineKey({ invoiceId: sale.id, lineIndex })) ?? 0
    return {
      invoiceId: sale.id,
      invoiceNumber: sale.number,
      invoiceDate: sale.date,
      invoiceCreatedAt: sale.createdAt,
      lineIndex,
      productId,
      mergedFrom,
      name,
      unit,
      unitPrice,
      costAtSale,
      hold,
      area,
      taxRate: sale.taxRate ?? 0,
      projectId: sale.projectId,
      pack: packOfLine(line),
      sold: qty,
      returned,
      remaining: roundQty(qty - returned),
    }
  })
  return lines.filter((line) => line.remaining > 0 && line.hold !== 'retention')
}

/** Whether a sale's goods have all come back. `returnedOn` is what has come back, as `returnedByLine` counts it. */
export function hasAllComeBack(sale: InvoiceRecord, returnedOn: ReadonlyMap<string, Quantity>): boolean {
  const hasCome = (_line: InvoiceLine, lineIndex: number) =>
    returnedOn.has(saleLineKey({ invoiceId: sale.id, lineIndex }))
  return sale.type === 'sale' && sale.items.some(hasCome) && linesLeftOf(sale, returnedOn).length === 0
}

/** The pack in which goods were sold, while a whole one is left to return. */
function packLeft({ pack, remaining }: Pick<ReturnableLine, 'pack' | 'remaining'>): PackSize | undefined {
  return pack && packsIn(remaining, pack.per) >= 1 ? pack : undefined
}

/** The groups that the return screen lists: by name, and the newest sale first within one. Money that a client released is no goods. */
export function groupReturnable(lines: readonly ReturnableLine[]): ReturnableGroup[] {
  const groups: ReturnableGroup[] = []
  for (const [key, alike] of groupBy(lines, (line) =>
    line.hold
      ? undefined
      : [
          productKey(line),
          line.unitPrice,
          line.taxRate,
          line.pieces?.each ?? 1,
          partOf(line),
          line.projectId,
        ].join('@'),
  )) {
    const [first] = alike
    if (!first) continue
    const { productId, name, unitPrice, taxRate, projectId, pieces } = first
    const unit = alike.every((line) => sameUnit(line.unit, first.unit)) ? first.unit : undefined
    const left = sumOf(alike, (line) => line.remaining)
    // Five of twelve pieces are no exact part of a carton.
    const remaining = pieces ? packSizeIn(left, pieces.each) : roundQty(left)
    const lines = alike.sort(newestLineFirst)
    const sold = lines.find(({ pack }) => pack)?.pack
    const pack = pieces ? packOfPieces(pieces, sold ?? { unit, per: 1 }) : sold
    groups.push({
      key,
      productId,
      name,
      unit: pieces ? pieces.unit : unit,
      unitPrice: unitPrice / (pieces?.each ?? 1),
      taxRate,
      projectId,
      remaining,
      pieces,
      pack: packLeft({ pack, remaining }),
      lines,
    })
  }
  return groups.sort((a, b) => compareNames(a.name, b.name) || newestSaleFirst(a.lines[0], b.lines[0]))
}

function packOfPieces(pieces: Pieces, { unit: sold, per }: Partial<PackSize>): PackSize | undefined {
  const { each, pack } = pieces
  // A carton may have been sold as a piece, before anybody said what it was.
  const unit = sold && !sameUnit(sold, pieces.unit) ? sold : (pack ?? sold)
  const size = per && packSizeIn(per, each)
  // A can out of a carton is one of the pieces.
  return unit && size && size !== 1 ? { unit, per: size } : undefined
}

/** A can that was sold out of its carton. */
const partOf = ({ pack }: ReturnableLine) => (pack && pack.per < 1 ? pack.unit : '')

function newestLineFirst(a: ReturnableLine, b: ReturnableLine): number {
  return newestSaleFirst(a, b) || b.lineIndex - a.lineIndex
}

function newestSaleFirst(a: ReturnableLine | undefined, b: ReturnableLine | undefined): number {
  return compareText(b?.invoiceDate, a?.invoiceDate) || compareText(b?.invoiceCreatedAt, a?.invoiceCreatedAt)
}

/** Takes a quantity from the newest sales first, as far as they reach. */
export function allocateReturn(group: ReturnableGroup, qty: Quantity): ReturnAllocation[] {
  const allocations: ReturnAllocation[] = []
  const { remaining: most, pieces } = group
  let left =
    qty < most ? roundQty(qty / (pieces?.each ?? 1)) : roundQty(sumOf(group.lines, (line) => line.remaining))
  for (const { invoiceId, lineIndex, remaining } of group.lines) {
    // What older cans were rounded by is no part of the next sale's.
    if (packsIn(left, 1) <= 0) break
    const taken = Math.min(remaining, left)
    allocations.push({ invoiceId, lineIndex, qty: taken })
    left = roundQty(left - taken)
  }
  return allocations
}

/** Cuts allocations to what their lines still allow. Several on one line share it, in their order. */
export function capAllocations(
  allocations: readonly ReturnAllocation[],
  lines: readonly ReturnableLine[],
): { ok: ReturnAllocation[]; refused: ReturnAllocation[] } {
  const caps = new Map(lines.map((line) => [saleLineKey(line), line.remaining]))
  const ok: ReturnAllocation[] = []
  const refused: ReturnAllocation[] = []
  for (const allocation of allocations) {
    const key = saleLineKey(allocation)
    const cap = caps.get(key) ?? 0
    const taken = roundQty(Math.min(allocation.qty, cap))
    if (taken <= 0) {
      refused.push(allocation)
      continue
    }
    caps.set(key, roundQty(cap - taken))
    ok.push({ ...allocation, qty: taken })
    const beyond = roundQty(allocation.qty - taken)
    if (beyond > 0) refused.push({ ...allocation, qty: beyond })
  }
  return { ok, refused }
}

/** Each allocation with its line. One of nothing, or of a line that is not returnable, is dropped. */
export function resolveAllocations(
  allocations: readonly ReturnAllocation[],
  lines: readonly ReturnableLine[],
): { line: ReturnableLine; qty: Quantity }[] {
  const lineByKey = new Map(lines.map((line) => [saleLineKey(line), line]))
  return allocations.flatMap((allocation) => {
    const line = lineByKey.get(saleLineKey(allocation))
    return line && allocation.qty > 0 ? { line, qty: qtyBack(line, allocation.qty) } : []
  })
}

/**
 * Whole packs are exactly their part of what was sold, though they were picked as a rounded quantity. The last of them are what
 * is left.
 */
function qtyBack({ pack, sold, returned, remaining }: ReturnableLine, qty: Quantity): Quantity {
  const per = pack?.per ?? 1
  const packs = packsIn(qty, per)
  if (packs >= packsIn(remaining, per)) return exactQty(sold - returned)
  return packs && Number.isInteger(packs) ? exactQty((packs * sold) / packsIn(sold, per)) : qty
}

type ReturnedQty = ReadonlyMap<string, Quantity>

const NOTHING_BACK: ReturnedQty = new Map()

/** What the goods of a sale were worth, and of that what came back before, and what has come back with these. */
type WorthBack = Readonly<Record<'all' | 'before' | 'after', MoneyAmount>>

function worthBack(
  { id: invoiceId, items }: Pick<InvoiceRecord, 'id' | 'items'>,
  allocations: readonly Pick<ReturnAllocation, 'lineIndex' | 'qty'>[],
  returnedOn: ReturnedQty,
  decimals: number,
): WorthBack {
  const now = new Map<number, Quantity>()
  for (const { lineIndex, qty } of allocations) addTo(now, lineIndex, qty)

  let [all, before, after] = [0, 0, 0]
  for (const [lineIndex, { unitPrice, qty, hold }] of items.entries()) {
    if (hold === 'retention') continue
    const returned = returnedOn.get(saleLineKey({ invoiceId, lineIndex })) ?? 0
    all += lineTotal(unitPrice, qty, decimals)
    before += lineTotal(unitPrice, returned, decimals)
    after += lineTotal(unitPrice, exactQty(returned + (now.get(lineIndex) ?? 0)), decimals)
  }
  return { all, before, after }
}

/**
 * The part of a sale's discount, of its tax, or of what its client holds back, that falls on these goods. It is rounded
 * as it adds up with what came back before, so that all returns together give back all of it. `given` is what those did, where
 * that is known: one of them may be gone since, or the sale may have grown.
 */
function shareOf(
  amount: MoneyAmount,
  { all, before, after }: WorthBack,
  decimals: number,
  given?: MoneyAmount,
): MoneyAmount {
  if (all <= 0) return 0
  // An amount finer than the decimals comes back as it was, and no part of it is rounded up to more.
  const shareUpTo = (worth: MoneyAmount) =>
    worth === all
      ? amount
      : clamp(roundShare((amount * worth) / all, decimals), Math.min(0, amount), Math.max(0, amount))
  return given === undefined ? shareUpTo(after) - shareUpTo(before) : Math.max(0, shareUpTo(after) - given)
}

/** `returnedOn` is what came back before, as `returnedByLine` counts it. */
export function discountShare(
  sale: InvoiceRecord,
  allocations: readonly Pick<ReturnAllocation, 'lineIndex' | 'qty'>[],
  returnedOn = NOTHING_BACK,
  decimals = 3,
  given?: MoneyAmount,
): MoneyAmount {
  const { discountAmount } = breakdownOf(sale, decimals)
  return shareOf(discountAmount, worthBack(sale, allocations, returnedOn, decimals), decimals, given)
}

/** Not where goods of several sales came back together, or where it names none of their lines. */
const tellsShares = (back: InvoiceRecord): boolean =>
  salesUndoneBy(back).length === 1 && linkedAllocations(back.items).length > 0

type GoodsBack = { readonly line: SaleLineRef; readonly qty: Quantity }

/** The pieces of a sale add up to the sale: each return is worth what it adds to all that came back before. */
export type ReturnTerms = {
  /** So many that whatever the sales came to comes back. */
  readonly decimals: number
  /** What one unit of each of the goods comes back at, in their order. */
  readonly prices: readonly MoneyAmount[]
  readonly discount: MoneyAmount
  readonly tax: MoneyAmount
  /** On the return of a project's claim: the lines that give back what its client held of the work. */
  readonly held: readonly InvoiceLine[]
}

/**
 * What goods come back at, and what comes back beside their price: from each sale its own share. `documents` hold the sales and
 * what came back of them before.
 */
export function returnTerms(
  goods: readonly GoodsBack[],
  documents: Rows<InvoiceRecord>,
  shown: number,
): ReturnTerms {
  const sales = byId(documents)
  const returnedOn = returnedFrom(
    goods.map(({ line }) => line.invoiceId),
    documents,
  )
  // All that comes back of a sale is rounded alike, also where other decimals are shown by now.
  const decimalsOf = perRecord((sale: InvoiceRecord) =>
    decimalsOn(
      sale,
      returnsOfSale(documents, sale.id).reduce((decimals, back) => decimalsOn(back, decimals), shown),
    ),
  )
  const shares = Array.from(
    groupBy(goods, ({ line }) => line.invoiceId),
    ([saleId, ofSale]) => {
      const sale = sales.get(saleId)
      const allocations = ofSale.map(({ line, qty }) => ({ lineIndex: line.lineIndex, qty }))
      if (!sale) return { decimals: shown, discount: 0, tax: 0, held: [] }
      const decimals = decimalsOf(sale)
      const worth = worthBack(sale, allocations, returnedOn, decimals)
      const tax = sale.taxRate ? taxOf(sale, decimals) : 0
      const earlier = returnsOfSale(documents, saleId)
      const given = (part: 'discountAmount' | 'taxAmount') =>
        earlier.every(tellsShares) ? sumOf(earlier, (back) => breakdownOf(back, decimals)[part]) : undefined
      return {
        decimals,
        discount: discountShare(sale, allocations, returnedOn, decimals, given('discountAmount')),
        tax: shareOf(tax, worth, decimals, given('taxAmount')),
        held: heldLinesBack(sale, worth, decimals),
      }
    },
  )
  const decimals = Math.max(shown, ...shares.map((share) => share.decimals))
  return {
    decimals,
    prices: pricesBack(goods, { sales, returnedOn, decimalsOf }, decimals),
    discount: sumOf(shares, ({ discount }) => discount),
    tax: sumOf(shares, ({ tax }) => tax),
    held: shares.flatMap(({ held }) => held),
  }
}

type Sold = {
  readonly sales: ById<InvoiceRecord>
  readonly returnedOn: ReturnedQty
  readonly decimalsOf: (sale: InvoiceRecord) => number
}

/** Those of the sale, but where its line can't be parted evenly: of a pack sold for 10, a third piece brings 3.334. */
function pricesBack(
  goods: readonly GoodsBack[],
  { sales, returnedOn, decimalsOf }: Sold,
  decimals: number,
): MoneyAmount[] {
  const back = new Map<string, Quantity>()
  return goods.map(({ line, qty }) => {
    const key = saleLineKey(line)
    const before = back.get(key) ?? returnedOn.get(key) ?? 0
    const after = exactQty(before + qty)
    back.set(key, after)
    const sale = sales.get(line.invoiceId)
    const unitPrice = sale?.items[line.lineIndex]?.unitPrice ?? 0
    const worthOf = (count: Quantity) => lineTotal(unitPrice, count, sale && decimalsOf(sale))
    return priceWithin(worthOf(after) - worthOf(before), { unitPrice, qty }, decimals)
  })
}

/** What the return of these goods comes to. */
export function totalsBack(
  goods: readonly GoodsBack[],
  documents: Rows<InvoiceRecord>,
  shown: number,
): DocumentTotals {
  const { decimals, prices, discount, tax, held } = returnTerms(goods, documents, shown)
  const lines = goods.map(({ qty }, at) => ({ qty, unitPrice: prices[at] ?? 0 }))
  return withTax(computeTotals([...lines, ...held], { mode: 'amount', value: discount }, decimals), tax)
}

function heldLinesBack(sale: InvoiceRecord, worth: WorthBack, decimals: number): InvoiceLine[] {
  return sale.items.flatMap(({ name, unitPrice, qty, hold }, sourceLine) => {
    if (hold !== 'retention') return []
    const back = shareOf(lineTotal(unitPrice, qty, decimals), worth, decimals)
    return back === 0
      ? []
      : { name, qty: 1, unitPrice: back, costAtSale: 0, hold, sourceId: sale.id, sourceLine }
  })
}

/** The one sale that a return was made against; nothing where its lines come from several. */
export function derivedReturnOfId(
  document: Pick<InvoiceRecord, 'type' | 'items'>,
  stored?: Pick<InvoiceRecord, 'returnOfId'>,
): RecordId | undefined {
  if (document.type !== 'return') return undefined
  const sources = [...new Set(document.items.flatMap((line) => line.sourceId || []))]
  return sources.length > 1 ? undefined : (sources[0] ?? stored?.returnOfId)
}
