/**
 * Papers from before anybody followed the quantity of their goods. What was counted first had these in it, and stays as it was
 * counted, whatever becomes of the papers: what they say more or less of its worth is the owner's.
 */
import { type DocumentBooks, goodsUnfollowed } from '@/core/accounting/firstGoods'
import { NO_ROWS } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { soldAlone } from '@/core/sales/ingredientCosts'
import { mergedInto } from '@/core/stock/merge/mergedInto'
import { asMerged, firstIdOf, type MergedLine } from '@/core/stock/merge/mergedLine'
import { isLookAtShelf, movesOfProduct, type StockMove } from '@/core/stock/stockMove'
import { compareText } from '@/core/values/arabicText'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete, batchPut } from '@/store/writes/batch'
import { followedProduct } from './deletedGoods'

/** One document, in the list of its kind, or what a production run has made. */
type Paper = Pick<DocumentBooks, 'purchases' | 'purchaseReturns' | 'invoices' | 'stockMoves'>

type DatedPaper = Pick<StockMove, 'date' | 'createdAt'>

type NamingPaper = Pick<DatedPaper, 'createdAt'> & { readonly items: readonly MergedLine[] }

type PaperChange = {
  /** Nothing where it comes back. */
  readonly before?: Paper
  /** Nothing where it is deleted. */
  readonly after?: Paper
  /** Those that it has, or had when it was deleted. Their goods are followed. */
  readonly moves: readonly StockMove[]
  /** It only learns now what its goods had cost, and those that are followed had left their shelf at nothing. */
  readonly isLearning?: true
}

const UNSEEN = '-unseen'

const unseenId = (paperId: RecordId, productId: RecordId): RecordId => `${paperId}-${productId}${UNSEEN}`

/** What a paper has come to say of goods that it had never moved. */
export const tellsUnseen = ({ id }: StockMove): boolean => id.endsWith(UNSEEN)

/** Whether somebody has told a sale since what these goods had cost: they had left their shelf at nothing. */
export const hasLearntCost = (saleId: RecordId = '', productId: RecordId): boolean =>
  storedRow('stockMoves', unseenId(saleId, productId)) !== undefined

/** Its shelf tells now what they had cost. */
export function forgetLearntCost(writes: WriteBatch, saleId: RecordId, productId: RecordId): void {
  if (hasLearntCost(saleId, productId)) batchDelete(writes, 'stockMoves', unseenId(saleId, productId))
}

/** For goods of a sale that are another product's again. */
export function passLearntCost(writes: WriteBatch, saleId: RecordId, fromId: RecordId, toId: RecordId): void {
  const learnt = storedRow('stockMoves', unseenId(saleId, fromId))
  if (!learnt) return
  batchDelete(writes, 'stockMoves', learnt.id)
  batchPut(writes, 'stockMoves', { ...learnt, id: unseenId(saleId, toId), productId: toId })
}

/** What papers from before a first bill have come to say since: all of that stands where its shelf began. */
export const unseenBefore = ({ productId, date, createdAt }: StockMove): readonly StockMove[] =>
  movesOfProduct(productId, getData().stockMoves).filter(
    (move) => tellsUnseen(move) && move.date === date && move.createdAt === createdAt,
  )

export function keepFirstCounts(writes: WriteBatch, { before, after, moves, isLearning }: PaperChange): void {
  const { purchases, purchaseReturns, invoices, stockMoves }: Paper = before ?? after ?? {}
  // A dish names its ingredients.
  const sales: Paper['invoices'] = invoices?.map((sale) => ({
    ...sale,
    items: sale.items.flatMap(soldAlone),
  }))
  // So does a run, for as long as nobody counts them, and by the ids that they had then.
  const merges = mergedInto(getData().catalog)
  const runs = stockMoves?.map(({ productionId = '', uncounted = NO_ROWS, ...made }) => ({
    ...made,
    id: productionId,
    items: uncounted.map((goods) => asMerged(goods, merges.get(goods.productId) ?? goods.productId)),
  }))
  const followed = new Set(moves.map(({ productId }) => productId))
  for (const paper of purchases ?? purchaseReturns ?? sales ?? runs ?? NO_ROWS) {
    const named = new Set(paper.items.flatMap(({ productId, qty }) => (qty === 0 ? [] : (productId ?? []))))
    for (const productId of named) {
      // Two phones that delete a paper unseen by each other write this once.
      const moveId = unseenId(paper.id, productId)
      const known = storedRow('stockMoves', moveId)
      const isFollowed = followed.has(productId)
      const begun = isFollowed ? undefined : shelfBegun(paper, productId)
      const first = known ?? begun ?? (isFollowed && isLearning && paper)
      const less = first ? worthOn(before, productId) - worthOn(after, productId) : 0
      // What is there without a cost passes for what the books have.
      if (!first || !followedProduct(productId)?.costPrice || less === 0) continue
      const worth = (known?.broughtIn ?? 0) + less
      const { date, createdAt: countedAt } = first
      const place = { id: moveId, productId, date, createdAt: countedAt, qty: 0, reason: 'adjust' } as const
      const missed = known ? less : begun ? missedOf(paper, productId, less) : 0
      const isLoss = known ? known.leftUncosted !== undefined : missed !== 0
      const leftUncosted = isLoss ? (known?.leftUncosted ?? 0) - missed : undefined
      batchPut(
        writes,
        'stockMoves',
        withoutAbsent({ ...place, broughtIn: worth, ofOpening: worth, leftUncosted }),
      )
    }
  }
}

/**
 * How much of the worth of these goods a look at their shelf has booked as a loss: they were on it, but their paper gave them another
 * name, until both were merged.
 */
function missedOf(
  { items, createdAt = '' }: NamingPaper,
  productId: RecordId,
  worth: MoneyAmount,
): MoneyAmount {
  const isOfOther = (look: StockMove) =>
    items.some((line) => line.productId === productId && firstIdOf(line) !== firstIdOf(look))
  const looks = looksSince(createdAt, productId)
  const look = looks.find(isOfOther)
  // Nobody knows any more when the shelf of a product began that is gone.
  const begunAt = look?.mergedFrom ? '' : (followedProduct(productId)?.createdAt ?? '')
  if (!look || look.broughtIn !== undefined || look.ofFirst || begunAt >= createdAt) return 0
  // By then, some may have been missed under their own name, and were no loss.
  const own = looks.filter((each) => !isOfOther(each) && each.date <= look.date)
  const known = sumOf(own, ({ broughtIn = 0, leftUncosted = 0 }) => Math.max(0, -broughtIn - leftUncosted))
  return worth > 0 ? Math.max(0, worth - known) : worth
}

/** Since when a shelf is counted on which the goods of a paper had no part: with its first bill, or a look at it. */
function shelfBegun({ date: day, createdAt = '' }: DatedPaper, productId: RecordId): StockMove | undefined {
  const moves = movesOfProduct(productId, getData().stockMoves)
  const bill = moves.find(({ isFirstBill, date }) => isFirstBill && date > day)
  return bill ?? firstCountSince(createdAt, productId)
}

/** When somebody first looked at the shelf since then. */
export const firstCountSince = (since: string, productId: RecordId): StockMove | undefined =>
  looksSince(since, productId)[0]

function looksSince(since: string, productId: RecordId): readonly StockMove[] {
  const looks = movesOfProduct(productId, getData().stockMoves).filter(isLookAtShelf)
  const later = looks.filter(({ createdAt = '' }) => createdAt > since)
  return later.sort((a, b) => compareText(a.createdAt, b.createdAt))
}

function worthOn(paper: Paper = {}, productId: RecordId): MoneyAmount {
  const { catalog, siteIssues } = getData()
  return goodsUnfollowed(productId, { ...paper, catalog, siteIssues }) ?? 0
}
