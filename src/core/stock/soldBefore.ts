/**
 * What has left to order before its product was made in runs: its ingredients have gone with its sales, or with the runs that used it,
 * and the run that made it would take them again.
 */
import type { Books } from '@/core/books'
import { type Product, productsById } from '@/core/catalogue/product'
import { documentsOfProduct } from '@/core/catalogue/productDocuments'
import { recipeCost } from '@/core/catalogue/recipeCost'
import { hasRecipe, recipeDependents } from '@/core/catalogue/recipes'
import { groupBy, NO_ROWS, perList, perRecord, rememberLast } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { InvoiceLine, InvoiceRecord } from '@/core/sales/invoice'
import { compareText } from '@/core/values/arabicText'
import { type IsoDay, isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { type Quantity, roundQty } from '@/core/values/units'
import { hadNotArrived, silentSince } from './lateMoves'
import { unitsNow, unitsNowOn } from './recounts'
import { movesByDocument, movesByRun, movesOfProduct, type StockMove } from './stockMove'

type SoldBooks = Pick<Books, 'catalog' | 'invoices' | 'stockMoves'>

/** A sale or a return, or what a run has made of other goods. */
export type SoldOrMade = InvoiceRecord | StockMove

export type SoldBeforeRuns = {
  readonly qty: Quantity
  /** He has said of another run of this day that its goods were among them. */
  readonly wereMade: boolean
}

export const NONE_SOLD: SoldBeforeRuns = { qty: 0, wereMade: false }

/** What a run of this day may have made, and was sold before any run told of it. */
export function soldBeforeRuns(product: Product, date: IsoDay, books: SoldBooks): SoldBeforeRuns {
  const { id, trackStock, trackedByRun, stock } = product
  const own = movesOfProduct(id, books.stockMoves)
  const hasRun = () => own.some((move) => move.productionId && move.qty > 0)
  // Whoever began to follow it by himself has told what was left.
  const isTold = trackStock && !trackedByRun && (stock > 0 || hasRun())
  const qty = isTold ? 0 : Math.max(0, soldUntold(product, date, books))
  const wereMade = own.some((run) => run.date === date && run.soldBefore?.qty && !run.soldBefore.areOthers)
  return { qty, wereMade }
}

/** How many were sold to order since this day beyond those that runs tell of. Below zero where some of these sales are gone. */
export function soldUntold(product: Product, date: IsoDay, books: SoldBooks): Quantity {
  const { catalog, invoices, stockMoves } = books
  const { papersOn, leftOn } = soldByDay(product, catalog, invoices, stockMoves)
  const runs = movesOfProduct(product.id, stockMoves).filter(({ soldBefore }) => soldBefore)
  const runsOn = groupBy(runs, (run) => run.date)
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
  (
    product: Product,
    catalog: SoldBooks['catalog'],
    invoices: SoldBooks['invoices'],
    stockMoves: SoldBooks['stockMoves'],
  ) => {
    const dishIds = withDishes(product, catalog)
    const documents = new Set(dishIds.flatMap((id) => documentsOfProduct(id, invoices)))
    const runs = dishIds.flatMap((id) => movesOfProduct(id, stockMoves).filter(isMadeByRun))
    const leftWith = leftToOrder(product, { catalog, stockMoves })
    return {
      papersOn: groupBy<SoldOrMade, IsoDay>([...documents, ...runs], ({ date }) => date),
      leftOn: perRecord((ofDay: readonly SoldOrMade[]) => sumOf(ofDay, leftWith)),
    }
  },
)

const allToOrder = perList((catalog: readonly Product[]) =>
  catalog.filter(hasRecipe).map((each) => ({ ...each, trackStock: false })),
)

const withDishes = ({ id }: Product, catalog: SoldBooks['catalog']): readonly RecordId[] => [
  id,
  ...recipeDependents(allToOrder(catalog), [id]).map((dish) => dish.id),
]

/** What has left to order, and was not in the books yet when the last run of these goods was typed. */
export function soldUnheard(product: Product, books: SoldBooks): readonly SoldOrMade[] {
  const { catalog, invoices, stockMoves } = books
  const moments = movesOfProduct(product.id, stockMoves).flatMap(
    ({ soldBefore, arrivedThen }) => (soldBefore && arrivedThen) ?? NO_ROWS,
  )
  const last = moments.sort((a, b) => compareText(a.at, b.at)).at(-1)
  // Whoever follows them by himself has told what was left.
  if (!last || !product.trackStock || !product.trackedByRun) return NO_ROWS
  const since = isoDay(Date.parse(silentSince(last.at)))
  const isUnheard = (paper: SoldOrMade) => {
    const moves = 'items' in paper ? movesByDocument(stockMoves).get(paper.id) : [paper]
    // Without any, its ingredients are on no shelf.
    return moves?.some((move) => hadNotArrived(last, move)) ?? (paper.createdAt ?? '') > last.at
  }
  const papers = withDishes(product, catalog).flatMap((id): readonly SoldOrMade[] => {
    const documents = documentsOfProduct(id, invoices)
    const older = documents.findIndex(({ date }) => date < since)
    return [
      ...documents.slice(0, older < 0 ? undefined : older).filter(({ items }) => items.some(isToOrder)),
      ...movesOfProduct(id, stockMoves).filter((move) => move.date >= since && isMadeByRun(move)),
    ]
  })
  const leftWith = leftToOrder(product, books)
  return [...new Set(papers)].filter((paper) => isUnheard(paper) && leftWith(paper) !== 0)
}

export const isToOrder = ({ recipe }: InvoiceLine) => recipe !== undefined

const isMadeByRun = ({ productionId, qty, restOf }: StockMove) => productionId && qty > 0 && !restOf

/**
 * How many of a product have left to order with a document, or with a run: also in dishes, and in all that was made of it before it had
 * a shelf. Below zero for what came back.
 */
export function leftToOrder(
  { id }: Pick<Product, 'id'>,
  { catalog, stockMoves }: Omit<SoldBooks, 'invoices'>,
): (paper: SoldOrMade) => Quantity {
  const products = productsById(catalog)
  const known = new Map<string, Quantity>()
  /** What was `taken` off a shelf had one by then. All else was made along with the dish. */
  function inOne(
    dish: Product,
    taken: readonly { readonly productId: RecordId }[],
    options: Pick<InvoiceLine, 'omit'> & { readonly consumeAll?: boolean },
  ): Quantity {
    const shelves = taken.map(({ productId }) => productId)
    if (shelves.includes(id)) return 0
    const key = `${dish.id} ${options.consumeAll} ${options.omit} ${shelves}`
    const before = known.get(key)
    if (before !== undefined) return before
    const asThen = {
      has: (eachId: RecordId) => products.has(eachId),
      get(eachId: RecordId) {
        const each = products.get(eachId)
        return each && { ...each, trackStock: eachId === id || shelves.includes(eachId) }
      },
    }
    const { uses } = recipeCost(dish, asThen, options)
    const qty = uses.find((use) => use.productId === id)?.qty ?? 0
    known.set(key, qty)
    return qty
  }
  function inLine({ productId = '', omit, recipe, restock }: InvoiceLine): Quantity {
    const dish = products.get(productId)
    // A dish that was sold since has taken it off its shelf.
    if (!dish || !recipe || restock === false) return 0
    return productId === id ? 1 : inOne(dish, recipe.uses, { omit })
  }
  function withRun(made: StockMove): Quantity {
    const { productId, productionId = '', qty } = made
    const dish = products.get(productId)
    if (!dish || productId === id) return 0
    const ofRun = movesByRun(stockMoves).get(productionId) ?? NO_ROWS
    return inOne(dish, ofRun, { consumeAll: true }) * qty * unitsNow(made, stockMoves)
  }
  return (paper) => {
    if (!('items' in paper)) return withRun(paper)
    if (paper.type === 'quote') return 0
    const qty = sumOf(paper.items, (line) => {
      const each = inLine(line)
      return each && each * line.qty * unitsNowOn(paper, line, stockMoves)
    })
    return paper.type === 'return' ? -qty : qty
  }
}
