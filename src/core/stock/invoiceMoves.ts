/** The stock that a sales document moves: its own goods, and for a dish the ingredients instead. */
import { packOfLine } from '@/core/catalogue/packs'
import { groupBy, NO_ROWS } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { InvoiceLine, InvoiceRecord } from '@/core/sales/invoice'
import { sumOf } from '@/core/values/numbers'
import { roundQty } from '@/core/values/units'
import { partsOf } from './batches'
import { firstIdOf } from './merge/mergedLine'
import { firstMoveId, type StockMove } from './stockMove'

/** A quantity without its direction. */
type Goods = Pick<
  StockMove,
  'productId' | 'mergedFrom' | 'qty' | 'pack' | 'batchId' | 'unitCost' | 'note' | 'createdAt'
>

export type PlannedMove = Omit<StockMove, 'id'>

export function invoiceMoves(
  { id, type, date, items }: Pick<InvoiceRecord, 'id' | 'type' | 'date' | 'items'>,
  isTracked: (productId: RecordId) => boolean,
): PlannedMove[] {
  if (type === 'quote') return []
  const isReturn = type === 'return'
  const lines = items.filter(({ restock }) => !(isReturn && restock === false))

  return [...lines.flatMap(ownGoods), ...ingredientsOf(lines, isReturn)]
    .filter(({ productId, qty }) => qty !== 0 && isTracked(productId))
    .map(({ qty, unitCost, ...goods }) =>
      withoutAbsent<PlannedMove>({
        ...goods,
        ...(isReturn ? { qty, unitCost, reason: 'return' } : { qty: -qty, reason: 'sale' }),
        date,
        invoiceId: id,
      }),
    )
}

function ownGoods({ productId, qty, recipe, batches = NO_ROWS, ...line }: InvoiceLine): Goods[] {
  if (!productId || recipe) return []
  const { costAtSale: unitCost, addedAt: createdAt, mergedFrom } = line
  const pack = packOfLine({ ...line, qty })
  return partsOf(qty, batches).map((part) => ({ productId, mergedFrom, ...part, pack, unitCost, createdAt }))
}

/**
 * An ingredient moves once for all dishes, but for those that speak of another unit, or of a product that was merged since.
 * It comes back at what it had cost, so once for each such cost.
 */
function ingredientsOf(lines: readonly InvoiceLine[], byCost: boolean): Goods[] {
  const uses = lines.flatMap(({ productId, name, qty, recipe, addedAt }) =>
    productId && recipe
      ? recipe.uses.map((use) => ({ ...use, qty: roundQty(qty * use.qty), dish: name, addedAt }))
      : [],
  )
  const groups = groupBy(
    uses.filter(({ qty }) => qty !== 0),
    ({ productId, mergedFrom, cost, addedAt }) => [productId, mergedFrom, byCost && cost, addedAt].join('@'),
  )
  return [...groups.values()].flatMap((group) => {
    const [first] = group
    if (!first) return []
    const qty = roundQty(sumOf(group, (use) => use.qty))
    return {
      productId: first.productId,
      mergedFrom: first.mergedFrom,
      qty,
      unitCost: first.cost,
      createdAt: first.addedAt,
      note: dishesNote(group.map((use) => use.dish)),
    }
  })
}

/** Of a document's moves, only those of ingredients have a note. */
export const isIngredient = ({ note }: Pick<StockMove, 'note'>) => note !== undefined

/**
 * The line that has moved these goods, where `moves` has all of its document: those of one product stand in the order of its lines.
 * None for an ingredient, which moves once for all dishes.
 */
export function lineMoving(
  { id, ...goods }: Pick<StockMove, 'id' | 'productId' | 'mergedFrom'>,
  document: Parameters<typeof invoiceMoves>[0],
  moves: readonly StockMove[],
): InvoiceLine | undefined {
  const isAlike = (move: PlannedMove) =>
    move.invoiceId === document.id && firstIdOf(move) === firstIdOf(goods) && !isIngredient(move)
  const alike = moves.filter(isAlike).sort((a, b) => placeOf(a) - placeOf(b))
  const lines = document.items.flatMap((line) =>
    invoiceMoves({ ...document, items: [line] }, () => true)
      .filter(isAlike)
      .map(() => line),
  )
  // Two phones may have edited it unseen by each other.
  return alike.length === lines.length ? lines[alike.findIndex((move) => move.id === id)] : undefined
}

const placeOf = (move: StockMove) => Number(firstMoveId(move).split('-').at(-1))

/** Tells, in an ingredient's history, what it went into. */
export function dishesNote(dishes: readonly string[]): string {
  return `مكوّن في: ${[...new Set(dishes)].join('، ')}`
}
