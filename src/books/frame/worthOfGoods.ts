/** What goods without a document add to the books: only the worth that these have not counted already. */
import { goodsUnnamed } from '@/core/accounting/firstGoods'
import type { Product } from '@/core/catalogue/product'
import { tellsOfGoods } from '@/core/money/openingBalances'
import { perRecord } from '@/core/records/lists'
import { type ImportMark, isOfImport, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import type { StockMove } from '@/core/stock/stockMove'
import { isoDay, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { clamp } from '@/core/values/numbers'
import type { WriteBatch } from '@/platform/database/types'
import { getData } from '@/store/state/snapshot'
import { batchPut } from '@/store/writes/batch'
import { haveArrived } from './arrival'
import { signatureNow } from './signature'

/** While a move from an older system brings in the goods, their value is taken from the products once all are there. */
export function isOpeningOfProducts(): boolean {
  const { opening, migration } = getData().settings ?? {}
  return !opening?.stock || opening.stock === migration?.stockSet
}

/** Goods that are in the books already, and that no product has named. The products of one batch share them. */
export const unnamedIn = perRecord((_writes: WriteBatch) => ({
  // A new phone does not know yet what the products have named.
  left: haveArrived('catalog', 'stockMoves') ? goodsUnnamed(getData().settings?.opening, getData()) : 0,
  /** What each purchase has taken back of that which new products' owner was given for it. */
  takenBack: new Map<RecordId, MoneyAmount>(),
}))

/** How much of it is new to the books. Until the opening goods are written down, they are what the products say. */
export function newToBooks(writes: WriteBatch, worth: MoneyAmount, imported?: ImportMark): MoneyAmount {
  const { opening, migration } = getData().settings ?? {}
  const isOfMove = isOfImport(migration?.batch)({ imported }) && isOpeningOfProducts()
  if (!tellsOfGoods(opening) || isOfMove) return 0
  const unnamed = unnamedIn(writes)
  const held = clamp(worth, 0, Math.max(0, unnamed.left))
  unnamed.left -= held
  return worth - held
}

export type Worth = Pick<
  StockMove,
  'createdAt' | 'broughtIn' | 'boughtBy' | 'ofOpening' | 'revaluedBy' | 'typedCost' | 'unitSince' | 'imported'
>

/** A move without goods: they are on the shelf already, and the books learn what they are worth. */
export function enterWorth(
  writes: WriteBatch,
  { id: productId, name }: Product,
  worth: Worth,
  id = newId(),
): void {
  // A cost that is typed while there are none tells what those are worth that turn out to have been there.
  if (!worth.broughtIn && !worth.ofOpening && worth.typedCost === undefined) return
  const now = { date: isoDay(), createdAt: isoTime(), ...signatureNow() }
  const move = { id, productId, qty: 0, reason: 'adjust', note: name, ...now, ...worth } as const
  batchPut(writes, 'stockMoves', withoutAbsent(move))
}

export function revalue(writes: WriteBatch, product: Product, worth: Worth, id?: RecordId): void {
  const { broughtIn } = worth
  const isFirst = broughtIn !== undefined
  const entered = isFirst ? { ...worth, broughtIn: newToBooks(writes, broughtIn) } : worth
  enterWorth(writes, product, entered, id)
}
