/** The ingredients that sales and production used up, against what the counts of the shelves found. */
import { DELETED_PRODUCT, type Product } from '@/core/catalogue/product'
import { recipeCost } from '@/core/catalogue/recipeCost'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { InvoiceLine } from '@/core/sales/invoice'
import { onlyMakesUp } from '@/core/stock/foundGoods'
import { movesNow, unitsNowIn } from '@/core/stock/recounts'
import { movesByDocument, movesGoods } from '@/core/stock/stockMove'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp, roundTo, sumOf } from '@/core/values/numbers'
import { finish } from '@/features/reports/finish'
import { goodsQty, link, qty, type Report, type ReportKit, unitQty } from '@/features/reports/kit'
import { columnsFor, NOTHING, tableOf } from '@/features/reports/table'
import { tradeRows } from './trade'

/**
 * Adds up what was used of each ingredient and sets it against the stock counts. consumedIn fills
 * one Tally per product in three passes: trade documents, production moves, then counts. Counts
 * must come last, because they are only set against ingredients already tallied. Uses that never
 * left the stock come from computedUses and are also kept as unmoved, to be taken out of the gap
 * later. Each Tally then becomes an Ingredient, from which buildConsumption makes the table,
 * headline and figures.
 */
type Tally = {
  readonly product?: Product
  used: number
  usedValue: MoneyAmount
  /** What was used without being taken off the stock, so that a count finds it missing. */
  unmoved: number
  unmovedValue: MoneyAmount
  /**
   * Undefined until a count is met. That differs from a count that found 0, which still gives the
   * ingredient a gap.
   */
  counted?: number
  countedValue: MoneyAmount
}

/**
 * A finished Tally with its values rounded. Without a count in the period there is no gap at all.
 */
type Ingredient = {
  readonly product?: Product
  readonly used: number
  readonly value: MoneyAmount
  /** What the count found beyond what sales explain; below zero, it is missing. */
  readonly gap?: { readonly qty: number; readonly value: MoneyAmount }
}

/**
 * The quantity is for one unit of the line and the cost for one unit of the ingredient: a line of
 * 3 with qty 2 and cost 5 uses 6, worth 30.
 */
type Use = { readonly productId: RecordId; readonly qty: number; readonly cost: MoneyAmount }

export function buildConsumption(kit: ReportKit): Report {
  const { ingredients, isComputed } = consumedIn(kit)
  const total = sumOf(ingredients, ({ value }) => value)
  const counted = ingredients.filter(({ gap }) => gap)
  // Only shortages are added, so a surplus of one ingredient cannot hide the loss of another: gaps
  // of -30 and +20 give -30, not -10.
  const shortage = sumOf(counted, ({ gap }) => Math.min(0, gap?.value ?? 0))
  const nameOf = ({ product }: Ingredient) => product?.name ?? DELETED_PRODUCT

  const { text, money } = columnsFor<Ingredient>(kit)
  const list = tableOf(
    ingredients,
    [
      text('المكوّن', 'ingredient', nameOf),
      {
        label: 'المستعمل',
        kind: 'number',
        text: ({ used, product }) => unitQty(used, product),
        name: 'used',
        value: ({ used }) => roundTo(used, 3),
      },
      { name: 'unit', value: ({ product }) => product?.unit ?? '' },
      money('قيمته', 'used_value', ({ value }) => value),
      {
        label: 'فرق الجرد',
        kind: 'number',
        text: ({ gap, product }) => (gap ? gapText(gap.qty, product) : NOTHING),
        name: 'count_gap',
        value: ({ gap }) => (gap ? roundTo(gap.qty, 3) : ''),
      },
      {
        label: 'قيمة الفرق',
        kind: 'money',
        text: ({ gap }) => (gap ? kit.money(Math.abs(gap.value)) : NOTHING),
        name: 'gap_value',
        // Keeps its sign, unlike the text above, where the row's tone shows the direction.
        value: ({ gap }) => (gap ? kit.num(gap.value) : ''),
      },
    ],
    ({ product, gap }) => ({
      tone: gap && gap.value !== 0 ? (gap.value < 0 ? 'debt' : 'paid') : undefined,
      href: product && kit.href(link.product(product.id)),
    }),
  )

  return finish(
    kit,
    {
      title: 'استهلاك المكونات',
      headline: [
        { label: 'قيمة المستعمل حسب المبيعات', value: kit.money(total) },
        counted.length > 0 && {
          label: shortage < 0 ? 'نقص ما تفسّره المبيعات' : 'فروق الجرد',
          value: kit.money(Math.abs(shortage)),
          tone: shortage < 0 ? 'debt' : 'paid',
        },
        { label: 'مكونات', value: qty(ingredients.length) },
      ],
      sections: [list.view],
      notes: [
        countNote(ingredients.length, counted.length),
        isComputed && 'أصناف لا تُخصم مكوناتها عند البيع، فاستعمالها محسوب من مكوناتها الحالية.',
      ],
      href: '/products',
    },
    {
      figures: {
        ingredients: ingredients.length,
        used_value: kit.num(total),
        ...(counted.length > 0 && {
          unexplained_loss: kit.num(Math.abs(shortage)),
          counted_ingredients: counted.length,
        }),
      },
      ...list.digest,
    },
  )
}

function countNote(ingredients: number, counted: number): string {
  if (ingredients === 0) return 'لا توجد مبيعات لأصناف لها مكونات في هذه الفترة.'
  return counted === 0
    ? 'لا يوجد جرد في هذه الفترة. سجّل جردًا للمكونات ليظهر الفرق بين المستعمل والناقص.'
    : 'النقص الذي لا تفسّره المبيعات هو هدر أو ضيافة أو سرقة.'
}

function gapText(gap: number, product: Product | undefined): string {
  // Rounded before the test for zero, so that -0.0004 reads as 0 and not as a shortage of nothing.
  const size = roundTo(Math.abs(gap), 3)
  if (size === 0) return '0'
  return `${gap < 0 ? 'نقص' : 'زيادة'} ${goodsQty(size, product)}`
}

function consumedIn(kit: ReportKit): {
  readonly ingredients: readonly Ingredient[]
  readonly isComputed: boolean
} {
  const { product: productOf } = kit.names()
  const tallies = new Map<RecordId, Tally>()
  // Creates the tally on first use, so it is called only where there is a use to record. The pass
  // over the counts reads the map directly, or each counted product would appear as an ingredient.
  const tallyOf = (id: RecordId) => {
    const tally = tallies.get(id) ?? {
      product: productOf(id),
      used: 0,
      usedValue: 0,
      unmoved: 0,
      unmovedValue: 0,
      countedValue: 0,
    }
    tallies.set(id, tally)
    return tally
  }

  const { stockMoves } = kit.ledger
  const unitsOn = unitsNowIn(stockMoves)
  let isComputed = false
  for (const document of tradeRows(kit)) {
    const { id, type, items } = document
    const moved = movesByDocument(stockMoves).get(id) ?? NO_ROWS
    // A sale also names ingredients that nobody counted then.
    const taken = new Set(moved.map(({ productId }) => productId))
    for (const line of items) {
      const { addedAt, sourceId } = line
      // Returned goods that were not put back on the shelf give no ingredients back. Only an
      // explicit false says so; a return without the field counts as restocked.
      if (!line.recipe || (type === 'return' && line.restock === false)) continue
      // An empty list of uses marks a line that took no ingredients off the stock, and today's
      // recipe is used for it instead.
      const hasMoved = line.recipe.uses.length > 0
      const uses = hasMoved
        ? line.recipe.uses.filter(({ productId }) => taken.has(productId))
        : computedUses(kit, line)
      isComputed ||= !hasMoved && uses.length > 0
      for (const use of uses) {
        const tally = tallyOf(use.productId)
        // A return counts against use: with 3 per unit, 5 sold and 2 returned leave 15 - 6 = 9.
        const used = (type === 'return' ? -1 : 1) * line.qty * use.qty
        // What is computed is so by the recipe of today, in its units.
        const goods = { ...use, addedAt, sourceId, costAtSale: use.cost }
        // Only the quantity is converted by unitsOn. The value below stays in the units of the
        // recorded use, because its cost is per such unit.
        tally.used += used * (hasMoved ? unitsOn(document, goods) : 1)
        tally.usedValue += used * use.cost
        // Uses that moved have already lowered the stock, so a count does not find them missing
        // and they must not be added to unmoved.
        if (hasMoved) continue
        tally.unmoved += used
        tally.unmovedValue += used * use.cost
      }
    }
  }

  const moves = movesNow(stockMoves?.filter(({ date }) => kit.within(date)) ?? NO_ROWS, stockMoves)
  for (const { productionId, productId, qty: moved } of moves) {
    // Of the moves of a production, only those that lower the stock are ingredients used up; the
    // others are skipped.
    if (!productionId || moved >= 0) continue
    const tally = tallyOf(productId)
    // The quantity is below zero here, so subtracting it adds: a move of -4 raises the use by 4.
    tally.used -= moved
    tally.usedValue -= moved * (tally.product?.costPrice ?? 0)
  }
  for (const move of moves) {
    const { reason, productId, qty: found, unitCost } = move
    const hasFound = reason === 'count' && movesGoods(move) && !onlyMakesUp(move)
    const tally = hasFound ? tallies.get(productId) : undefined
    if (!tally) continue
    // Several counts in one period add up: -3 and then +1 leave -2.
    tally.counted = (tally.counted ?? 0) + found
    // The cost kept on the move goes first, then the product's present cost price, then 0.
    tally.countedValue += found * (unitCost ?? tally.product?.costPrice ?? 0)
  }

  // A count also misses what was used without being moved, so that part is added back: a count of
  // -10 with 8 unmoved leaves -2 that sales do not explain.
  const ingredients = Array.from(
    tallies.values(),
    ({ counted, ...tally }): Ingredient => ({
      product: tally.product,
      used: tally.used,
      value: roundHalfUp(tally.usedValue),
      gap:
        counted === undefined
          ? undefined
          : { qty: counted + tally.unmoved, value: roundHalfUp(tally.countedValue + tally.unmovedValue) },
    }),
  )
  // The greatest shortage by value comes first. Ingredients without a gap rank as 0, and equal
  // gaps are ordered by the larger value used.
  return {
    ingredients: ingredients.sort((a, b) => (a.gap?.value ?? 0) - (b.gap?.value ?? 0) || b.value - a.value),
    isComputed,
  }
}

/** A sale that took nothing off the stock keeps only the cost, so its ingredients are those of today's recipe. */
function computedUses({ names, ledger }: ReportKit, { recipe, productId }: InvoiceLine): readonly Use[] {
  // Only a line whose recipe is marked absorbed is looked up. Any other has no uses to compute,
  // nor does a product that has no recipe today.
  const product = recipe?.absorbed ? names().product(productId) : undefined
  return product?.recipe ? recipeCost(product, ledger.catalog, { consumeAll: true }).uses : NO_ROWS
}
