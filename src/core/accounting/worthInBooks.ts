/** What the stock account holds of one product: all that its papers and its moves have posted there. */
import type { Books } from '@/core/books'
import type { Product } from '@/core/catalogue/product'
import { documentsOfProduct } from '@/core/catalogue/productDocuments'
import { onAccount } from '@/core/parties/balances'
import { byId, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { salesInDishes, soldAlone } from '@/core/sales/ingredientCosts'
import { isLedgerDoc } from '@/core/sales/invoice'
import { documentOf, movesOfProduct, type StockMove } from '@/core/stock/stockMove'
import { lineTotal, type MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { goodsAtStart } from './firstGoods'
import { worthToldBy } from './journal/stockPostings'

type PapersOfGoods = Pick<Books, 'stockMoves' | 'invoices' | 'purchases' | 'purchaseReturns' | 'entries'>

/** On which paper goods came or went. */
const paperOf = (move: StockMove) => documentOf(move) ?? move.purchaseReturnId

const isPosted = ({ reason, productionId }: StockMove) =>
  reason === 'count' || reason === 'adjust' || productionId !== undefined

/**
 * Nothing where nobody can tell: a sale waits for its cost, papers and moves have not all come in, or some papers are from before
 * anybody followed the quantity. Nor where a production run has taken some: what it makes may be of goods as well that no shelf
 * counts, and it does not say how much.
 */
export function worthInBooks(product: Product, books: PapersOfGoods, decimals = 3): MoneyAmount | undefined {
  const { id } = product
  const { stockMoves, invoices, purchases, purchaseReturns, entries } = books
  const isOwn = (line: { readonly productId?: RecordId }) => line.productId === id
  const moves = movesOfProduct(id, stockMoves)
  const inDishes = salesInDishes(invoices).get(id) ?? NO_ROWS
  const sales = [...new Set([...documentsOfProduct(id, invoices), ...inDishes])].filter(isLedgerDoc)
  const sold = sales.flatMap((sale) =>
    sale.items
      .flatMap(soldAlone)
      .filter((line) => isOwn(line) && line.qty !== 0 && line.restock !== false)
      .map((line) => ({ ...line, saleId: sale.id, type: sale.type })),
  )
  const bills = documentsOfProduct(id, purchases)
  const sentBack = documentsOfProduct(id, purchaseReturns)

  const papers = new Set([
    ...sold.map(({ saleId }) => saleId),
    ...[...bills, ...sentBack].map((bill) => bill.id),
  ])
  const moving = moves.filter(({ qty, evensOut, mergeId }) => qty !== 0 && !evensOut && !mergeId)
  const followed = new Set(moving.map(paperOf))
  const isKnown = (move: StockMove) => {
    const paper = paperOf(move)
    return paper ? papers.has(paper) : isPosted(move) && !(move.productionId && move.qty < 0)
  }
  const isWhole = moving.every(isKnown) && [...papers].every((paper) => followed.has(paper))
  if (!isWhole || sold.some(({ costAtSale }) => !costAtSale)) return undefined

  const atStart = goodsAtStart([product], stockMoves) + sumOf(moves, ({ ofOpening = 0 }) => ofOpening)
  const told = sumOf(moves.filter(isPosted), (move) => worthToldBy(move, decimals))
  const bought = sumOf(
    bills.flatMap(({ items }) => items.filter(isOwn)),
    ({ qty, landedUnitCost }) => qty * landedUnitCost,
  )
  const returned = sumOf(sentBack, ({ items, entryId }) => {
    const own = items.filter(isOwn)
    const share = sumOf(own, ({ qty }) => qty) / sumOf(items, ({ qty }) => qty)
    const { unclaimedCost = 0 } = byId(entries).get(entryId) ?? {}
    return sumOf(own, ({ qty, unitCost }) => qty * unitCost) + share * unclaimedCost
  })
  const taken = sumOf(sold, ({ type, costAtSale = 0, qty }) =>
    onAccount(type, lineTotal(costAtSale, qty, decimals)),
  )
  return atStart + told + bought - returned - taken
}
