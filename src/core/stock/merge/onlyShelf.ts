/**
 * Ready-made goods that were merged into what is made to order, or what nobody counts, were all that stood on the shelf of both. Once
 * they are apart, whatever came to it and left it since is theirs, as if each paper had named them.
 */
import { byId, type Rows } from '@/core/records/lists'
import type { StoredRecord } from '@/core/records/record'
import { salesUndoneBy } from '@/core/sales/returns'
import { documentOf } from '@/core/stock/stockMove'
import type { MergedLine } from './mergedLine'
import type { MergeBooks, MergedProduct, MergeRecord } from './mergeRecord'

/** Older merges can't tell what came since. */
export const hadOnlyShelf = ({ product, merge }: MergedProduct): boolean =>
  product.trackStock && merge.isMarked === true && wasKeptUncounted(merge)

/** It may only have been counted for the merge. */
const wasKeptUncounted = ({ into, keepBefore, uncounted }: MergeRecord): boolean =>
  keepBefore.trackStock === false || (uncounted?.id === into && uncounted.stock === 0)

export function withGoodsOfShelf(books: MergeBooks, { product, merge }: MergedProduct): MergeBooks {
  const { into, mergedAt } = merge
  const named = <Line extends MergedLine>(line: Line): Line =>
    line.productId === into && !line.mergedFrom ? { ...line, mergedFrom: product.id } : line
  const namedSince = <Row extends StoredRecord & MergedLine>(
    rows: Rows<Row>,
    isOfKept?: (row: Row) => boolean,
  ) => rows?.map((row) => ((row.createdAt ?? '') > mergedAt && !isOfKept?.(row) ? named(row) : row))

  const sales = byId(books.invoices)
  // What comes back of an older sale is of the goods that it had sold.
  const stockMoves = namedSince(books.stockMoves, ({ invoiceId = '' }) => {
    const back = sales.get(invoiceId)
    const undone = back ? salesUndoneBy(back) : []
    return undone.some((id) => (sales.get(id)?.createdAt ?? '') <= mergedAt)
  })
  const moved = stockMoves?.filter((move, at) => move !== books.stockMoves?.[at])
  // What was sold while it was made to order, or not counted, has moved none of these goods.
  const papers = new Set(moved?.map((move) => documentOf(move) ?? move.purchaseReturnId ?? move.siteIssueId))
  const namedOn = <Paper extends StoredRecord>(
    rows: Rows<Paper>,
    renamed: (paper: Paper) => Partial<Paper>,
  ) => rows?.map((paper) => (papers.has(paper.id) ? { ...paper, ...renamed(paper) } : paper))
  return {
    ...books,
    stockMoves,
    batches: namedSince(books.batches),
    serialUnits: namedSince(books.serialUnits),
    invoices: namedOn(books.invoices, ({ items }) => ({
      items: items.map(({ recipe, ...line }) =>
        recipe ? { ...line, recipe: { ...recipe, uses: recipe.uses.map(named) } } : named(line),
      ),
    })),
    purchases: namedOn(books.purchases, ({ items }) => ({ items: items.map(named) })),
    purchaseReturns: namedOn(books.purchaseReturns, ({ items }) => ({ items: items.map(named) })),
    siteIssues: namedOn(books.siteIssues, ({ lines }) => ({ lines: lines.map(named) })),
  }
}
