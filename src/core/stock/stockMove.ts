/** A stock move: one signed change of a product's stock. Moves are written and removed, never edited. */
import { groupedBy, NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId, StoredRecord } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import type { SoldUnitRef } from './serials'

/**
 * A production run takes its ingredients as a "sale" and brings its output as a "purchase".
 * Goods sent back to a supplier are a negative "purchase"; write-offs and site issues are an "adjust".
 */
export type StockMoveReason = 'sale' | 'return' | 'purchase' | 'count' | 'adjust'

export type WriteOffKind = 'expired' | 'damaged'

export type StockMove = StoredRecord & {
  readonly productId: RecordId
  /** In the product's base unit: above zero into stock, below zero out of it. */
  readonly qty: number
  readonly date: IsoDay
  readonly reason: StockMoveReason
  /** A sale carries none. */
  readonly unitCost?: MoneyAmount
  readonly note?: string
  readonly writeOff?: WriteOffKind
  /** The numbered devices of a write-off, which leave the register. */
  readonly units?: readonly SoldUnitRef[]
  readonly batchId?: RecordId

  readonly invoiceId?: RecordId
  readonly purchaseId?: RecordId
  readonly purchaseReturnId?: RecordId
  readonly siteIssueId?: RecordId
  /** Shared by the moves of one production run, which has no record of its own. */
  readonly productionId?: RecordId
  /** Left by the merging of two products. */
  readonly mergeId?: RecordId
}

/** The sales document or the purchase that a move belongs to. */
export const documentOf = ({ invoiceId, purchaseId }: StockMove) => invoiceId ?? purchaseId

export const movesByDocument = groupedBy(documentOf)

const movesByProduct = groupedBy((move: Pick<StockMove, 'productId'>) => move.productId)

/** One product's moves in their given order: the same list for as long as `moves` is the same. */
export function movesOfProduct<Move extends Pick<StockMove, 'productId'>>(
  productId: RecordId,
  moves: Rows<Move>,
): readonly Move[] {
  return (movesByProduct(moves).get(productId) as Move[] | undefined) ?? NO_ROWS
}

/**
 * The id of a document's move, by its place among them. Where two phones edit one document unseen by each
 * other, the moves of the later then overwrite those of the earlier, as the document does.
 */
export function moveIdAt(documentId: RecordId, place: number): RecordId {
  return `${documentId}-${place}`
}
