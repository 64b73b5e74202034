/**
 * Products that were sold without a cost, and how a cost typed later reaches their past sales.
 * A line that has a cost keeps it, and a closed period is left alone.
 */
import { byId, NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { uncostedGoods, withCost } from '@/core/sales/ingredientCosts'
import { type InvoiceLine, type InvoiceRecord, isLedgerDoc } from '@/core/sales/invoice'
import { salesUndoneBy } from '@/core/sales/returns'
import { firstIdOf } from '@/core/stock/merge/mergedLine'
import { unitsNowIn } from '@/core/stock/recounts'
import type { StockMove } from '@/core/stock/stockMove'
import type { NounForms } from '@/core/values/counted'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { type Quantity, roundQty } from '@/core/values/units'
import { type CostScope, flatReason, GOODS_SCOPE, goodsToCost, lineRevenues, signOf } from './costCoverage'

export const PAST_INVOICE: NounForms = [
  'فاتورة سابقة واحدة',
  'فاتورتين سابقتين',
  'فواتير سابقة',
  'فاتورة سابقة',
]

export type UncostedProduct = {
  readonly productId: RecordId
  /** As its latest sale called it. */
  readonly name: string
  readonly qty: Quantity
  /** Of the lines that took it, as it is or in a dish. */
  readonly revenue: MoneyAmount
  readonly isInDishes?: true
  /** Some went into baked goods, and nobody has noted how much: it is not in the quantity. */
  readonly isBaked?: true
  readonly documents: number
  readonly lastSold: IsoDay
}

export type BackfillPlan = {
  /** Each with all the lines of its document. */
  readonly writes: readonly {
    readonly invoiceId: RecordId
    readonly date: IsoDay
    readonly items: readonly InvoiceLine[]
  }[]
  readonly lines: number
  /** The documents that lie in the closed period. */
  readonly locked: number
}

export type BackfillCount = { readonly documents: number; readonly lines: number; readonly locked: number }

const isFillable = (document: InvoiceRecord) => isLedgerDoc(document) && !flatReason(document)

/** What comes back of a sale that is closed has cost what that says: nothing. */
export function lockedAmong(documents: Rows<InvoiceRecord>, closedThrough: IsoDay = '') {
  const isClosed = (document?: InvoiceRecord) => document !== undefined && document.date <= closedThrough
  return (document: InvoiceRecord) =>
    isClosed(document) || salesUndoneBy(document).some((id) => isClosed(byId(documents).get(id)))
}

/** The largest revenue first. */
export function uncostedProducts(
  documents: Rows<InvoiceRecord>,
  decimals = 3,
  scope: CostScope = GOODS_SCOPE,
  moves?: Rows<StockMove>,
): UncostedProduct[] {
  const unitsOn = unitsNowIn(moves)
  const rows = new Map<RecordId, UncostedProduct>()
  for (const document of (documents ?? NO_ROWS).filter(isFillable)) {
    const revenues = lineRevenues(document, decimals)
    const counted = new Set<RecordId>()
    document.items.forEach((line, at) => {
      for (const goods of goodsToCost(line, scope, document.date)) {
        const { productId = '', qty } = goods
        const row: UncostedProduct = rows.get(productId) ?? {
          productId,
          name: '',
          qty: 0,
          revenue: 0,
          documents: 0,
          lastSold: document.date,
        }
        const isLatest = document.date >= row.lastSold
        rows.set(productId, {
          ...row,
          name: (isLatest && productId === line.productId && line.name) || row.name,
          qty: row.qty + signOf(document) * qty * unitsOn(document, goods),
          revenue: row.revenue + signOf(document) * (revenues[at] ?? 0),
          ...(productId !== line.productId && { isInDishes: true }),
          ...(qty === 0 && { isBaked: true }),
          documents: row.documents + (counted.has(productId) ? 0 : 1),
          lastSold: isLatest ? document.date : row.lastSold,
        })
        counted.add(productId)
      }
    })
  }
  return Array.from(rows.values(), (row) => ({ ...row, qty: roundQty(row.qty) }))
    .filter((row) => row.revenue !== 0 || row.qty !== 0)
    .sort((a, b) => b.revenue - a.revenue)
}

/** `cost` is that of one of today's units, and `firstId` a product that was merged into this one, or this one's own part in it. */
export function planCostBackfill(
  documents: Rows<InvoiceRecord>,
  productId: RecordId,
  cost: MoneyAmount,
  closedThrough?: IsoDay,
  moves?: Rows<StockMove>,
  firstId?: RecordId,
): BackfillPlan {
  const unitsOn = unitsNowIn(moves)
  const isMeant = (goods: InvoiceLine) =>
    goods.productId === productId && (!firstId || firstIdOf(goods) === firstId)
  const awaitedOn = (line: InvoiceLine) => uncostedGoods(line).find(isMeant)
  const touched = (documents ?? NO_ROWS).filter(
    (document) => isFillable(document) && document.items.some(awaitedOn),
  )
  const isLocked = lockedAmong(documents, closedThrough)
  const open = touched.filter((document) => !isLocked(document))
  return {
    writes: open.map((document) => ({
      invoiceId: document.id,
      date: document.date,
      items: document.items.map((line) => {
        const goods = awaitedOn(line)
        return goods ? withCost(line, { productId, from: 0, to: cost * unitsOn(document, goods) }) : line
      }),
    })),
    lines: sumOf(open, ({ items }) => items.filter(awaitedOn).length),
    locked: touched.length - open.length,
  }
}

/** For each product, how far a cost would reach. */
export function backfillCounts(
  documents: Rows<InvoiceRecord>,
  closedThrough?: IsoDay,
): Map<RecordId, BackfillCount> {
  const counts = new Map<RecordId, BackfillCount>()
  const isLocked = lockedAmong(documents, closedThrough)
  for (const document of (documents ?? NO_ROWS).filter(isFillable)) {
    const isClosed = isLocked(document)
    const counted = new Set<RecordId>()
    for (const { productId = '' } of document.items.flatMap(uncostedGoods)) {
      const { documents, lines, locked } = counts.get(productId) ?? { documents: 0, lines: 0, locked: 0 }
      const more = counted.has(productId) ? 0 : 1
      counts.set(
        productId,
        isClosed
          ? { documents, lines, locked: locked + more }
          : { documents: documents + more, lines: lines + 1, locked },
      )
      counted.add(productId)
    }
  }
  return counts
}
