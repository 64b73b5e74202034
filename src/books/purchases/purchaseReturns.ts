/** Goods sent back to a supplier: they leave the stock, and an entry lowers what he is owed. Nobody edits them. */

import { haveArrived, refuseUntilMovesArrive } from '@/books/frame/arrival'
import { assertPeriodOpen, isInClosedPeriod } from '@/books/frame/periodLock'
import { getSettings } from '@/books/frame/settings'
import { together } from '@/books/frame/together'
import { trailDelete } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { missedAt, tellCountsOfNow } from '@/books/stock/acrossPhones'
import { leftInBatch } from '@/books/stock/batches'
import { correctionsBy } from '@/books/stock/correctedCosts'
import { asTheyCame, withProductsNow } from '@/books/stock/mergedGoods'
import { movesWhere, type StockChange } from '@/books/stock/postMoves'
import { keepAsFound } from '@/books/stock/settleCounts'
import { mayFollowUnseen, postAmongOthers, putCorrected } from '@/books/stock/soldCosts'
import { trackedProduct } from '@/books/stock/trackedGoods'
import { unclaimedOn } from '@/books/stock/unclaimedCosts'
import { keepFirstCounts } from '@/books/stock/unseenGoods'
import type { PartyEntry } from '@/core/parties/partyEntry'
import {
  creditedAt,
  type Purchase,
  type PurchaseReturn,
  type PurchaseReturnItem,
  totalSentBack,
} from '@/core/purchases/purchase'
import {
  type BillChange,
  foreignCredit,
  itemsByCurrency,
  purchasesAfter,
  returnsAfter,
  wentAtOldPrice,
  wentToAnother,
} from '@/core/purchases/returnsAtRate'
import { itemsAsTold } from '@/core/purchases/toldPrices'
import { addTo, groupBy, NO_ROWS, recordsWith } from '@/core/records/lists'
import { cleanText, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { isEqual } from '@/core/records/unchanged'
import { leavingUnitsProblem } from '@/core/stock/invoiceUnits'
import { sentBackMove } from '@/core/stock/purchaseMoves'
import { soldUnitOf } from '@/core/stock/serials'
import type { StockMove } from '@/core/stock/stockMove'
import { moveIdAt, SETTLED } from '@/core/stock/stockMove'
import { exceeds } from '@/core/stock/valuation'
import { type IsoDay, type IsoTime, isoDay, isoTime } from '@/core/values/days'
import { sumOf, unsignedZero } from '@/core/values/numbers'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { type Quantity, roundQty } from '@/core/values/units'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { productNow } from '@/store/views/kept/products'
import { batchDelete, batchMerge, batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

export type PurchaseReturnInput = Pick<
  PurchaseReturn,
  'date' | 'supplierId' | 'items' | 'purchaseId' | 'reason' | 'note'
> & {
  /** Made beforehand, it lets a save be repeated without sending the goods back twice. */
  readonly id?: RecordId
}

/** What the earlier lines of a return have taken, by product and by batch. */
type Taken = {
  readonly products: Map<RecordId, Quantity>
  readonly batches: Map<RecordId, Quantity>
  /** When somebody had missed them, by the product of which fewer are there now. */
  readonly missed: Map<RecordId, IsoTime>
}

const NAMES_IN_NOTE = 3

/** While this stays as it is on a bill, so does what goes back at its prices. */
const toldBy = ({ supplierId, currency, rate, items }: Purchase) => ({
  supplierId,
  currency,
  rate,
  lines: items.map(({ productId, qty, unitCost }) => ({ productId, qty, unitCost })),
})

/** Free lines and untracked goods go back in money only. Goods that were billed in several currencies become a return for each. */
export function savePurchaseReturn(input: PurchaseReturnInput): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    await assertPeriodOpen(input.date)
    const { decimals } = await getSettings()
    const id = input.id || newId()
    if (getData().purchaseReturns?.some((part) => part.id === id || part.id.startsWith(`${id}-`))) return id
    const supplier = storedRow('suppliers', input.supplierId)
    if (!supplier) throw new LedgerRefusal('اختر المورّد الذي تُرجَع إليه البضاعة.')
    const { items, missed } = checkedItems(withProductsNow(input))
    refuseIf(leavingUnitsProblem(items, input.date, getData()))

    const createdAt = isoTime()
    const returnOf = (own: readonly PurchaseReturnItem[], place = 0): PurchaseReturn => {
      const ownId = place === 0 ? id : `${id}-${place}`
      return withoutAbsent({
        id: ownId,
        date: input.date,
        supplierId: supplier.id,
        supplierName: supplier.name,
        items: own,
        total: totalSentBack(own),
        entryId: `${ownId}-entry`,
        purchaseId: input.purchaseId || undefined,
        reason: cleanText(input.reason),
        note: cleanText(input.note),
        createdAt,
      })
    }
    const told = itemsAsTold(returnOf(items), getData(), decimals)
    const credited = told.map((item) => creditedAt(item.unitCost, item, decimals))
    const returns = itemsByCurrency(credited, getData()).map(returnOf)
    const written = returns
      .flatMap(movesOf)
      .map((move) => withoutAbsent({ ...move, foundAt: missed.get(move.productId) }))
    const entries = returns.map((sentBack) => {
      const unclaimed = haveArrived('stockMoves') ? unclaimedOn(sentBack, written) : 0
      const entry = { ...entryOf(sentBack), ...foreignCredit(sentBack, getData(), decimals) }
      return { ...entry, ...(unclaimed && { unclaimedCost: unclaimed }) }
    })
    await together((writes) => {
      for (const sentBack of returns) batchPut(writes, 'purchaseReturns', sentBack)
      for (const entry of entries) batchPut(writes, 'entries', entry)
      postAmongOthers(writes, { written })
      keepAsFound(writes)
      tellCountsOfNow(writes)
    })
    return id
  })
}

export function deletePurchaseReturn(returnId: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const sentBack = storedRow('purchaseReturns', returnId)
    if (!sentBack) return
    await assertPeriodOpen(sentBack.date)
    refuseUntilMovesArrive('entries', 'invoices')

    const entry = getData().entries?.find((row) => row.id === sentBack.entryId || row.returnId === returnId)
    await together((writes) => {
      batchDelete(writes, 'purchaseReturns', returnId)
      if (entry) batchDelete(writes, 'entries', entry.id)
      const removed = movesWhere(({ purchaseReturnId }) => purchaseReturnId === returnId)
      const correction = postAmongOthers(writes, { removed })
      trailDelete(writes, 'purchaseReturns', sentBack, { correction })
      keepFirstCounts(writes, { before: { purchaseReturns: [sentBack] }, moves: removed })
    })
  })
}

/** The returns that change with a bill, each with what its entry says from then on. */
export function returnsToldAnew(change: BillChange, decimals: number) {
  const { before, after } = change
  const books = getData()
  const areAstray =
    after &&
    books.purchaseReturns?.some((each) => wentToAnother(each, after) || wentAtOldPrice(each, after, books))
  if (!areAstray && isEqual(before && toldBy(before), after && toldBy(after))) return NO_ROWS
  const booksAfter = { ...books, purchases: purchasesAfter(change, books.purchases) }
  return returnsAfter(change, books, decimals).flatMap((sentBack) => {
    // The day of the bill may have been put right as well, and lie behind theirs.
    if (isInClosedPeriod(sentBack.date)) return NO_ROWS
    const { currency, amountForeign } = foreignCredit(sentBack, booksAfter, decimals)
    const amount = unsignedZero(-sentBack.total)
    return { ...sentBack, entry: { partyId: sentBack.supplierId, amount, currency, amountForeign } }
  })
}

/**
 * Goods that had gone back at what a bill said of them, once its price or its exchange rate is put right: the supplier gives back
 * what he had really billed. Their moves get another cost, and nothing else. Once it is deleted they keep their price, until it is
 * back or typed anew. And they go with it to the account of another supplier, unless they may be of the former one's other bills.
 */
export async function returnsFollowing(
  change: BillChange,
): Promise<Required<Pick<StockChange, 'removed' | 'written'>> & { write: (writes: WriteBatch) => void }> {
  const { decimals } = await getSettings()
  const changed = returnsToldAnew(change, decimals)
  if (changed.length === 0) return { removed: NO_ROWS, written: NO_ROWS, write() {} }
  // Also where this phone changes only their supplier: another may have corrected their price meanwhile.
  const costs = new Map(
    changed.flatMap(({ id, items }) =>
      items.flatMap(({ unitCost }, at) =>
        ['', SETTLED].map((mark) => [`${moveIdAt(id, at)}${mark}`, unitCost] as const),
      ),
    ),
  )
  const removed = recordsWith([...costs.keys()], getData().stockMoves)
  return {
    removed,
    written: removed.map((move) => withoutAbsent({ ...move, unitCost: costs.get(move.id) })),
    write(writes) {
      for (const { entry, ...sentBack } of changed) {
        const { id, supplierId, supplierName, items, total, entryId } = sentBack
        batchMerge(writes, 'purchaseReturns', id, { supplierId, supplierName, items, total })
        batchMerge(writes, 'entries', entryId, entry)
        const before = storedRow('purchaseReturns', id)
        const moves = movesWhere(({ purchaseReturnId }) => purchaseReturnId === id)
        keepFirstCounts(writes, {
          before: { purchaseReturns: before && [before] },
          after: { purchaseReturns: [sentBack] },
          moves,
        })
      }
    },
  }
}

/** One phone may have corrected a bill while another, without a line, sent back some of its goods at the old price. */
export function repriceReturnsLate(): Promise<void> {
  return inTurn(async () => {
    if (!mayFollowUnseen()) return
    const { purchases, purchaseReturns = NO_ROWS } = getData()
    const corrected = purchaseReturns.flatMap((sentBack) => {
      const billIds = sentBack.items.flatMap(({ told }) => told?.purchaseId ?? NO_ROWS)
      return recordsWith(billIds, purchases).filter((bill) => wentAtOldPrice(sentBack, bill, getData()))
    })
    for (const bill of new Set(corrected)) {
      const returns = await returnsFollowing({ before: bill, after: bill })
      const { soldCosts, following } = correctionsBy(returns)
      await together((writes) => {
        putCorrected(writes, { soldCosts, following: [...following, ...returns.written] })
        returns.write(writes)
      })
    }
  })
}

function checkedItems({ items: typed, date }: Pick<PurchaseReturnInput, 'items' | 'date'>) {
  const taken: Taken = { products: new Map(), batches: new Map(), missed: new Map() }
  const items = typed.flatMap((line) => {
    const qty = roundQty(Number(line.qty))
    return qty > 0 ? cleanItem({ ...line, qty }) : NO_ROWS
  })
  if (items.length === 0) throw new LedgerRefusal('أضف صنفًا واحدًا على الأقل بكمية.')
  // The form has typed one line of what several bills brought, and is refused for all of it.
  const asTyped = groupBy(items, (item) =>
    item.told ? `${item.productId} ${item.batchId} ${item.packUnit}` : item,
  )
  for (const [goods, ...others] of asTyped.values())
    if (goods) takeFromShelf({ ...goods, qty: goods.qty + sumOf(others, ({ qty }) => qty) }, date, taken)
  return { items, missed: taken.missed }
}

function cleanItem(line: PurchaseReturnItem): PurchaseReturnItem {
  const { productId, qty, packUnit, packQty } = line
  const product = productId ? storedRow('catalog', productId) : undefined
  if (productId && !product) throw new LedgerRefusal(`الصنف «${line.name}» غير موجود.`)
  return asTheyCame<PurchaseReturnItem>(
    withoutAbsent({
      name: cleanText(product?.name ?? line.name) ?? 'صنف',
      qty,
      unitCost: Math.max(0, Number(line.unitCost) || 0),
      productId: product?.id,
      mergedFrom: line.mergedFrom,
      ...(packUnit && packQty ? { packUnit, packQty } : {}),
      batchId: (product?.trackStock && line.batchId) || undefined,
      told: line.told,
      units: line.units?.length ? line.units.map(soldUnitOf) : undefined,
    }),
  )
}

/** Refuses more than the earlier lines have left of the batch, or of the product, unless they had gone before a count. */
function takeFromShelf({ productId, batchId, qty }: PurchaseReturnItem, date: IsoDay, taken: Taken): void {
  const product = trackedProduct(productId)
  if (!product) return
  const { products, batches, missed } = taken
  const left = (held: Quantity, before = 0) => Math.max(0, roundQty(Math.max(0, held) - before))
  const inBatch = batchId ? left(leftInBatch(product.id, batchId), batches.get(batchId)) : Infinity
  const inStock = left(productNow(product.id)?.stock ?? 0, products.get(product.id))
  if (batchId) addTo(batches, batchId, qty)
  addTo(products, product.id, qty)
  if (!exceeds(qty, Math.min(inBatch, inStock))) return
  const foundAt = missedAt({ productId: product.id, date, qty: -(products.get(product.id) ?? 0) })
  // Of today, he may have mistyped them as well.
  if (foundAt && date < isoDay()) {
    missed.set(product.id, foundAt)
    return
  }
  const there = exceeds(qty, inBatch) ? `الموجود بهذا التاريخ (${inBatch})` : `المخزون (${inStock})`
  const cure = foundAt ? ' إذا أرجعتها قبل الجرد، فأضفها أولًا إلى كمية الصنف.' : ''
  throw new LedgerRefusal(`الكمية من «${product.name}» أكبر من ${there}.${cure}`)
}

function entryOf({ id, entryId, supplierId, items, total, date, createdAt }: PurchaseReturn): PartyEntry {
  const names = [...new Set(items.map(({ name }) => name))]
  return {
    id: entryId,
    party: 'supplier',
    partyId: supplierId,
    kind: 'bill',
    stockPurchase: true,
    amount: unsignedZero(-total),
    date,
    note: `راجع للمورّد: ${names.slice(0, NAMES_IN_NOTE).join('، ')}${names.length > NAMES_IN_NOTE ? '…' : ''}`,
    returnId: id,
    createdAt,
  }
}

const movesOf = (sentBack: PurchaseReturn): StockMove[] =>
  sentBack.items.flatMap((item, at) =>
    trackedProduct(item.productId) ? sentBackMove(sentBack, item, at) : [],
  )
