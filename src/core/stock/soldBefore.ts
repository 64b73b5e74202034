/**
 * What has left to order before its product was made in runs: its ingredients have gone with its sales, or with the runs that used it,
 * and the run that made it would take them again.
 */
import type { Books } from '@/core/books'
import type { Product } from '@/core/catalogue/product'
import { documentsOfProduct } from '@/core/catalogue/productDocuments'
import type { MadeAlong } from '@/core/catalogue/recipes'
import {
  byId,
  groupBy,
  groupedByEach,
  NO_ROWS,
  perRecord,
  type Rows,
  rememberLast,
} from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { InvoiceLine, InvoiceRecord } from '@/core/sales/invoice'
import { compareText } from '@/core/values/arabicText'
import { addDays, type IsoDay, isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { type Quantity, roundQty } from '@/core/values/units'
import { hadNotArrived, silentSince } from './lateMoves'
import { asMerged, firstIdOf } from './merge/mergedLine'
import { unitsNow, unitsNowOn } from './recounts'
import { movesByDocument, movesOfProduct, type SoldBefore, type StockMove } from './stockMove'

type SoldBooks = Pick<Books, 'invoices' | 'stockMoves'>

type Named = Pick<Product, 'id' | 'mergedIds'>

/** A sale or a return, or what a run has made of other goods. */
export type SoldOrMade = InvoiceRecord | StockMove

export type SoldBeforeRuns = Pick<SoldBefore, 'qty' | 'since'> & {
  /** He has said of another run of this day that its goods were among them. */
  readonly wereMade: boolean
  /** The same with what was sold on the day before, until he has said whether that had been made by then: only he knows. */
  readonly withDayBefore?: Required<Pick<SoldBefore, 'qty' | 'since'>>
}

export const NONE_SOLD: SoldBeforeRuns = { qty: 0, wereMade: false }

/** What a run of this day may have made, and was sold before any run told of it. */
export function soldBeforeRuns(product: Product, date: IsoDay, books: SoldBooks): SoldBeforeRuns {
  const { id, trackStock, trackedByRun, stock } = product
  const own = movesOfProduct(id, books.stockMoves)
  const hasRun = () => own.some((move) => move.productionId && move.qty > 0)
  // Whoever began to follow it by himself has told what was left.
  const isTold = trackStock && !trackedByRun && (stock > 0 || hasRun())
  const soldSince = (day: IsoDay) => (isTold ? 0 : Math.max(0, soldUntold(product, day, books)))
  const ofDay = own.filter((run) => run.date === date && run.soldBefore)
  const wereMade = ofDay.some(({ soldBefore }) => soldBefore?.qty && !soldBefore.areOthers)
  // Where one batch was for the orders of the evening before, so is the next.
  const since = ofDay.map(toldSince).find((day) => day < date)
  const qty = soldSince(since ?? date)
  const dayBefore = addDays(date, -1)
  // Once a day. A batch that was all sold on its day has not asked.
  const isAnswered = since || ofDay.some((run) => run.qty > 0)
  const inAll = isAnswered ? 0 : soldSince(dayBefore)
  return {
    qty,
    wereMade,
    ...(since && { since }),
    ...(inAll > qty && { withDayBefore: { qty: inAll, since: dayBefore } }),
  }
}

/** The first day of whose sales a run may tell. */
export const toldSince = ({ date, soldBefore }: StockMove): IsoDay => soldBefore?.since ?? date

/** How many were sold to order since this day beyond those that runs tell of. Below zero where some of these sales are gone. */
export function soldUntold(product: Product, date: IsoDay, books: SoldBooks): Quantity {
  const { invoices, stockMoves } = books
  const { papersOn, leftOn } = soldByDay(product, invoices, stockMoves)
  const runs = movesOfProduct(product.id, stockMoves).filter(({ soldBefore }) => soldBefore)
  const runsOn = groupBy(runs, toldSince)
  const toldBy = (told: readonly StockMove[]) =>
    sumOf(told, (run) => (run.soldBefore?.qty ?? 0) * unitsNow(run, stockMoves))

  const [first = date] = [date, ...runsOn.keys()].sort()
  const days = [...new Set([date, ...papersOn.keys(), ...runsOn.keys()])].filter((day) => day >= first)
  let untold = Number.POSITIVE_INFINITY
  let untoldSince = 0
  for (const day of days.sort().reverse()) {
    const ofDay = runsOn.get(day) ?? NO_ROWS
    const others = ofDay.filter(({ soldBefore }) => soldBefore?.areOthers)
    const own = ofDay.filter((run) => !others.includes(run))
    untoldSince += leftOn(papersOn.get(day) ?? NO_ROWS) - toldBy(own)
    // An earlier run may have made some of these as well. And what no run of its own day had made may be of an earlier day, whose
    // run is typed later.
    if (day === date || (day < date && ofDay.length > 0))
      untold = Math.min(untold, untoldSince - toldBy(others))
    if (day === date && untold <= 0) break
  }
  return roundQty(untold)
}

/** Bread may be sold to order and typed as a run each evening: after a year, each run asks for all the days since. */
const soldByDay = rememberLast(
  (product: Product, invoices: SoldBooks['invoices'], stockMoves: SoldBooks['stockMoves']) => {
    const leftWith = leftToOrder(product, { invoices, stockMoves })
    return {
      papersOn: groupBy(papersOf(product, invoices, stockMoves), ({ date }) => date),
      leftOn: perRecord((ofDay: readonly SoldOrMade[]) => sumOf(ofDay, leftWith)),
    }
  },
)

const idsIn = (made?: readonly MadeAlong[]) => made?.map(({ productId }) => productId)

/** The documents with whose dishes a product was made to order. */
export const soldAlong = groupedByEach(({ items }: InvoiceRecord) =>
  items.flatMap(({ recipe }): readonly RecordId[] => idsIn(recipe?.madeAlong) ?? NO_ROWS),
)

/** The same for runs. */
export const runsAlong = groupedByEach(({ madeAlong }: StockMove) => idsIn(madeAlong))

/** The names that a product has had: what was made along with a dish keeps that of its day. */
const namesOf = ({ id, mergedIds = NO_ROWS }: Named): readonly RecordId[] => [id, ...mergedIds]

/** With which a product may have left to order. */
function papersOf(
  product: Named,
  invoices: SoldBooks['invoices'],
  stockMoves: SoldBooks['stockMoves'],
  since: IsoDay = '',
): readonly SoldOrMade[] {
  const lists: readonly Rows<SoldOrMade>[] = [
    documentsOfProduct(product.id, invoices),
    ...namesOf(product).flatMap((id) => [soldAlong(invoices).get(id), runsAlong(stockMoves).get(id)]),
  ]
  return [...new Set(lists.flatMap((papers = NO_ROWS) => papers.filter(({ date }) => date >= since)))]
}

/** What has left to order with a paper. */
type Left = { readonly paper: SoldOrMade; readonly qty: Quantity }

/** What had not been in the books yet when the last run of these goods was typed, though it left to order. */
export function soldUnheard(product: Product, { invoices, stockMoves }: SoldBooks): readonly Left[] {
  const runs = movesOfProduct(product.id, stockMoves).filter(({ soldBefore }) => soldBefore)
  const moments = runs.flatMap(({ arrivedThen }) => arrivedThen ?? NO_ROWS)
  const last = moments.sort((a, b) => compareText(a.at, b.at)).at(-1)
  // Whoever follows them by himself has told what was left.
  if (!last || !product.trackStock || !product.trackedByRun) return NO_ROWS
  const since = isoDay(Date.parse(silentSince(last.at)))
  const isUnheard = (paper: SoldOrMade) => {
    const moves = 'items' in paper ? movesByDocument(stockMoves).get(paper.id) : [paper]
    // Without any, its ingredients are on no shelf.
    return moves?.some((move) => hadNotArrived(last, move)) ?? (paper.createdAt ?? '') > last.at
  }
  // What was merged into them since had no run to hear of. Their next one asks about it.
  const heardOf = runs.flatMap((run) => [firstIdOf(run), ...(run.mergedIds ?? NO_ROWS)])
  const names = namesOf(product).filter((name) => heardOf.includes(name))
  const leftWith = leftToOrder(product, { invoices, stockMoves }, names)
  return papersOf(product, invoices, stockMoves, since)
    .filter(isUnheard)
    .map((paper) => ({ paper, qty: leftWith(paper) }))
    .filter(({ qty }) => qty !== 0)
}

export const isToOrder = ({ recipe }: InvoiceLine) => recipe !== undefined

/**
 * How many of a product have left to order with a document, or with a run: also in dishes, and in all that was made of it before it had
 * a shelf. Below zero for what came back. Each paper tells what was made for it, whatever the recipes say since. With `names`, only
 * what was called so then.
 */
export function leftToOrder(
  product: Named,
  { invoices, stockMoves }: SoldBooks,
  names = namesOf(product),
): (paper: SoldOrMade) => Quantity {
  const { id } = product
  const inOne = (made: readonly MadeAlong[] = NO_ROWS) =>
    sumOf(made, ({ qty, ...goods }) => {
      if (!names.includes(goods.productId)) return 0
      return qty * unitsNow(goods.productId === id ? goods : asMerged(goods, id), stockMoves)
    })
  function inLine(paper: InvoiceRecord, line: InvoiceLine): Quantity {
    const { productId, mergedFrom, qty, recipe, restock, sourceId = '', sourceLine = 0 } = line
    if (!recipe || restock === false) return 0
    if (productId !== id) return qty * inOne(recipe.madeAlong)
    if (!names.includes(firstIdOf(line))) return 0
    // What comes back is told in the unit in which it was sold.
    const sale = byId(invoices).get(sourceId)
    const { addedAt } = sale?.items[sourceLine] ?? line
    return qty * unitsNowOn(sale ?? paper, { productId, mergedFrom, addedAt }, stockMoves)
  }
  return (paper) => {
    if (!('items' in paper)) return paper.qty * inOne(paper.madeAlong)
    if (paper.type === 'quote') return 0
    const qty = sumOf(paper.items, (line) => inLine(paper, line))
    return paper.type === 'return' ? -qty : qty
  }
}
