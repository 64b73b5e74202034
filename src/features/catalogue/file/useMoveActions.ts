/*
 * Gives a stock move its delete action where it can be taken back by itself: a write-off, a
 * production run or a shortfall of a van. The move is matched to one of these, which settles the
 * question, its warning and the deletion behind it. The deletion is handed to the confirmation as
 * a callback and doesn't run when the action is built.
 */
import { deleteProduction, trackedByRun } from '@/books/stock/deleteProduction'
import { deleteWriteOff } from '@/books/stock/writeOffs'
import { undoVanShortfall } from '@/books/wholesale/vanLoads'
import type { RecordId } from '@/core/records/record'
import type { StockMove } from '@/core/stock/stockMove'
import { shortVanId } from '@/core/wholesale/vanLoads'
import { useViewAs } from '@/store/writes/viewAs'
import { confirmDelete, deleteAction } from '@/ui/rows/rowActions'
import type { RowRecord } from '@/ui/rows/rowRecord'

/** Taking back the moves that have no other page. Those of a document go with it. */
export function useMoveActions(): (move: StockMove) => RowRecord | undefined {
  const isViewing = useViewAs() !== null
  return (move) => {
    // While viewing as somebody else no move gets an action, and neither does a move without a
    // question. Both end as undefined, so the caller has one case to handle.
    const ask = isViewing ? undefined : questionOf(move)
    if (!ask) return undefined
    const trailing = [deleteAction(ask)]
    return { menu: trailing, trailing }
  }
}

/**
 * The first match wins. The first two kinds are told by fields of the move, while a van's
 * shortfall is told by its id alone and is looked for last.
 */
function questionOf({ id, qty, writeOff, productionId }: StockMove): (() => void) | undefined {
  if (writeOff) {
    const consequence = 'تعود الكمية إلى المخزون، ولا تُحسب خسارة.'
    return () => confirmDelete('حذف هذا الإتلاف؟', consequence, () => deleteWriteOff(id))
  }
  if (productionId) {
    // A move of zero put nothing into the stock, so its warning says that nothing changes. Only
    // the other runs need the look at what deleting them does to tracking.
    const consequence =
      qty === 0 ? 'لا يتغيّر المخزون، فقد بيعت كلها أو استُعملت من قبل.' : withoutRun(productionId)
    return () => confirmDelete('حذف هذا الإنتاج؟', consequence, () => deleteProduction(productionId))
  }
  const vanId = shortVanId(id)
  if (vanId) {
    const consequence =
      'تعود الكمية إلى المخزون، ولا تُحسب خسارة. احذفه إن وصل بعده بيع للمندوب من البضاعة نفسها.'
    return () => confirmDelete('حذف عجز السيارة؟', consequence, () => undoVanShortfall(vanId, id))
  }
  return undefined
}

/**
 * Words the warning in one of three ways. Where the run tracks no product, only the return of the
 * ingredients is told. Otherwise it adds that tracking stays, because there are other moves, or
 * that it stops and sales take the ingredients again.
 */
function withoutRun(productionId: RecordId): string {
  const consequence = 'تعود المكونات إلى المخزون، وتخرج منه الكمية المصنوعة.'
  // The empty object stands in where there is no such product, so that both names can be read and
  // come out undefined.
  const { product, hasOtherMoves } = trackedByRun(productionId) ?? {}
  if (!product) return consequence
  return hasOtherMoves
    ? `${consequence} ويبقى تتبّع كمية «${product.name}» لأن له حركات أخرى. إن كنت تجهّزه عند الطلب فأوقف «تتبّع الكمية» في صفحته.`
    : `${consequence} ويتوقف تتبّع كمية «${product.name}»، فيخصم بيعه المكونات كما كان.`
}
