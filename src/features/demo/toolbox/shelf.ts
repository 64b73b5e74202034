/** The stock of a demo shop while its history is replayed: what is on the shelf, what it cost, what expires when. */
import { type ProductPack, packOf } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { addTo } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { isExpired, type LiveBatch, liveBatches, type StockBatch } from '@/core/stock/batches'
import type { StockMove } from '@/core/stock/stockMove'
import { averageCost } from '@/core/stock/valuation'
import { compareText } from '@/core/values/arabicText'
import type { IsoDay, IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { roundTo, sumOf } from '@/core/values/numbers'
import type { ShelfProduct } from './shopRecords'

/** Half of the thousandth to which stock is kept. */
export const STOCK_TOLERANCE = 0.0005

type Place = {
  readonly product: ShelfProduct
  readonly moves: StockMove[]
  readonly batches: StockBatch[]
  /** What came into each batch less what left it. */
  readonly moved: Map<RecordId | undefined, number>
  /** What will leave the shelf, and below zero what will come. */
  readonly forecast: { readonly at: IsoTime; readonly qty: number }[]
  /** Until the next move that carries a cost. */
  cost?: MoneyAmount
  /** Until the next move. */
  held?: readonly LiveBatch[]
}

type GoodsQty = { readonly productId: RecordId; readonly qty: number; readonly pack?: string }

export type Shelf = ReturnType<typeof createShelf>

export function createShelf() {
  const catalog: ShelfProduct[] = []
  const stockMoves: StockMove[] = []
  const batches: StockBatch[] = []
  const places = new Map<RecordId, Place>()

  function placeOf(productId: RecordId): Place {
    const place = places.get(productId)
    if (!place) throw new Error(`demo: no product ${productId}`)
    return place
  }

  function costNow(productId: RecordId): MoneyAmount {
    const place = placeOf(productId)
    const { costAnchor = { qty: 0, cost: place.product.costPrice } } = place.product
    // The rules remember a list's figures for as long as it is the same list: they are given a copy.
    place.cost ??= averageCost(costAnchor, [...place.moves]).cost
    return place.cost
  }

  /** The batches that hold stock, the first to expire before the others. */
  function held(productId: RecordId): readonly LiveBatch[] {
    const place = placeOf(productId)
    if (!place.held) {
      // All goods leave by their batch here, so that its sum tells what it holds.
      const left = new Map(place.batches.map(({ id }) => [id, roundTo(place.moved.get(id) ?? 0, 3)]))
      place.held = liveBatches(productId, [...place.batches], left)
    }
    return place.held
  }

  return {
    catalog,
    stockMoves,
    batches,
    costNow,
    held,
    product: (productId: RecordId) => placeOf(productId).product,

    packOf(product: ShelfProduct, unit: string | undefined): ProductPack | undefined {
      if (!unit) return undefined
      const pack = packOf(product, unit)
      if (!pack) throw new Error(`demo: ${product.name} has no ${unit}`)
      return pack
    },

    /** In the product's own unit. A pack that the product lacks counts as one of them. */
    baseQty({ productId, qty, pack }: GoodsQty): number {
      return roundTo(qty * (packOf(placeOf(productId).product, pack)?.per ?? 1), 3)
    },

    add(product: Product): ShelfProduct {
      const own: ShelfProduct = { ...product }
      catalog.push(own)
      places.set(own.id, { product: own, moves: [], batches: [], moved: new Map(), forecast: [] })
      return own
    },

    hasBatches: (productId: RecordId) => placeOf(productId).batches.length > 0,

    addBatch(batch: StockBatch): void {
      batches.push(batch)
      placeOf(batch.productId).batches.push(batch)
    },

    move(move: StockMove): void {
      const place = placeOf(move.productId)
      const { product } = place
      stockMoves.push(move)
      place.moves.push(move)
      addTo(place.moved, move.batchId, move.qty)
      place.held = undefined
      if (move.unitCost !== undefined) place.cost = undefined
      product.stock = roundTo(product.stock + move.qty, 3)
      if (product.stock < -STOCK_TOLERANCE) {
        throw new Error(`demo: ${product.name} would go below zero on ${move.date}`)
      }
    },

    expect(productId: RecordId, at: IsoTime, qty: number): void {
      placeOf(productId).forecast.push({ at, qty })
    },

    /** The most that later steps will need beyond what later purchases bring. */
    owedAfter(productId: RecordId, time: IsoTime): number {
      const later = placeOf(productId)
        .forecast.filter(({ at }) => at > time)
        .sort((a, b) => compareText(a.at, b.at))
      let owed = 0
      let most = 0
      for (const { qty } of later) {
        owed += qty
        most = Math.max(most, owed)
      }
      return most
    },

    /** What of the product may be sold on that day. */
    sellable(productId: RecordId, day: IsoDay): number {
      const { product, batches: own } = placeOf(productId)
      if (own.length === 0) return product.stock
      const good = held(productId).filter(({ batch }) => !isExpired(batch, day))
      return sumOf(good, ({ left }) => left)
    },

    /** Brings the figures of all products up to the end of the replay. */
    settle(): void {
      for (const product of catalog) {
        product.costPrice = costNow(product.id)
        if (placeOf(product.id).batches.length === 0) continue
        const expiring = held(product.id).flatMap(({ batch }) => batch.expiresAt ?? [])
        if (expiring[0]) product.expiresAt = expiring[0]
        else delete product.expiresAt
      }
    },
  }
}
