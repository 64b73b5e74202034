/** What the products cost that are made of others, beside their prices. */
import { DELETED_PRODUCT, type Product } from '@/core/catalogue/product'
import { type RecipeCosting, recipeCost } from '@/core/catalogue/recipeCost'
import { addTo } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { counted, NOUNS } from '@/core/values/counted'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import { toLatinDigits } from '@/core/values/typedNumbers'
import { finish } from '@/features/reports/finish'
import { link, pct, pctText, qty, type Report, type ReportKit } from '@/features/reports/kit'
import { columnsFor, NOTHING, tableOf } from '@/features/reports/table'

/**
 * One row of the table, made by costed. The two optional fields are left undefined when they
 * cannot be worked out, and the columns then show NOTHING instead of a misleading 0.
 */
type Made = Pick<Product, 'id' | 'name'> &
  Pick<RecipeCosting, 'cost' | 'missing' | 'cycle'> & {
    readonly price: MoneyAmount
    /** The cost as a part of the price. */
    readonly share?: number
    /**
     * Present only when a target was given and the cost is above 0.
     */
    readonly suggested?: MoneyAmount
  }

/** The part of the price that the cost may be, as it was typed: "35%" is 0.35. */
export function targetShare(text: string | undefined): number | undefined {
  // Digits become Latin, the Arabic decimal mark becomes a point, and whatever else is not a digit
  // or a point goes, the percent sign included. "٣٥٪" is read as 35 and "12٫5%" as 12.5.
  const percent = Number.parseFloat(
    toLatinDigits(text ?? '')
      .replaceAll('٫', '.')
      .replace(/[^\d.]/g, ''),
  )
  // Text without a number parses to NaN, which fails both comparisons and so gives undefined, the
  // same as no target. 0 is shut out because costed divides by the result, and 100 or more because
  // the cost would take the whole price.
  return percent > 0 && percent < 100 ? percent / 100 : undefined
}

/**
 * Costs each product that has a recipe, then derives from those rows the average, the products
 * over the target and the ingredients that lack a cost. Without a target the related column,
 * headline, note and figures are left out.
 */
export function buildRecipeCosts(kit: ReportKit): Report {
  const target = targetShare(kit.target)
  // A recipe without lines does not count as one. The highest share of cost comes first. A product
  // without a price has no share and sorts as -1, below a real share of 0, and equal shares are
  // ordered by cost.
  const made = (kit.ledger.catalog ?? [])
    .filter(({ recipe }) => recipe && recipe.lines.length > 0)
    .map((product) => costed(kit, product, target))
    .sort((a, b) => (b.share ?? -1) - (a.share ?? -1) || b.cost - a.cost)
  // Counts for each ingredient how often it is reported missing across the products, which fills
  // the second table.
  const missing = new Map<RecordId, number>()
  for (const product of made) for (const id of product.missing) addTo(missing, id, 1)

  // Products without a share vanish here, because flatMap drops an empty list, while a share of 0
  // is kept and lowers the average.
  const shares = made.flatMap(({ share }) => share ?? [])
  // A plain mean in which a cheap product weighs as much as a dear one: shares of 0.2 and 0.4 give
  // 0.3 whatever the prices are.
  const average = shares.length > 0 ? sumOf(shares, (share) => share) / shares.length : 0
  // A share equal to the target is not over it. A product without a price counts as 0 here and so
  // is never over.
  const isOver = ({ share = 0 }: Made) => target !== undefined && share > target
  const over = made.filter(isOver).length
  // A price of 0 below a positive cost also passes this test, which is why the note about selling
  // under cost asks for a price above 0 as well.
  const isLoss = ({ price, cost }: Made) => price < cost

  const { text, money } = columnsFor<Made>(kit)
  // Wraps a money column's text so that a product without a price shows NOTHING for its price and
  // profit.
  const priced = (amountOf: (product: Made) => MoneyAmount) => (product: Made) =>
    product.price > 0 ? kit.money(amountOf(product)) : NOTHING
  // The profit column shows the size of the difference without a sign. A loss is told by the row's
  // 'debt' tone, which takes precedence over the 'warn' of a product over the target.
  const list = tableOf(
    made,
    [
      {
        ...text('الصنف', 'item', ({ name }) => name),
        // The mark for a missing cost is put on the shown text alone, so the column's value
        // remains the plain name.
        text: (product) => (product.missing.length > 0 ? `${product.name} (بدون تكلفة)` : product.name),
      },
      money('التكلفة', 'cost', ({ cost }) => cost),
      { ...money('السعر', 'price', ({ price }) => price), text: priced(({ price }) => price) },
      { label: 'الربح', kind: 'money', text: priced(({ price, cost }) => Math.abs(price - cost)) },
      {
        label: 'نسبة التكلفة',
        kind: 'percent',
        text: ({ share }) => (share === undefined ? NOTHING : pctText(share)),
        name: 'food_cost_pct',
        value: ({ share }) => (share === undefined ? '' : pct(share)),
      },
      target !== undefined && {
        label: 'السعر المقترح',
        kind: 'money',
        text: ({ suggested }) => (suggested === undefined ? NOTHING : kit.money(suggested)),
        name: 'suggested_price',
        value: ({ suggested }) => (suggested === undefined ? '' : kit.num(suggested)),
      },
    ],
    (product) => ({
      tone: isLoss(product) ? 'debt' : isOver(product) ? 'warn' : undefined,
      href: kit.href(link.product(product.id)),
    }),
  )
  const { product: productOf } = kit.names()
  const ingredient = columnsFor<readonly [RecordId, number]>(kit)
  // An ingredient may be gone from the catalogue while recipes still name it. It then shows as
  // DELETED_PRODUCT and gets no link.
  const uncosted = tableOf(
    [...missing],
    [
      ingredient.text('المكوّن', undefined, ([id]) => productOf(id)?.name ?? DELETED_PRODUCT),
      ingredient.number('داخل في', undefined, ([, count]) => count),
    ],
    ([id]) => ({ tone: 'warn', href: productOf(id) && kit.href(link.product(id)) }),
  )

  // In the digest the notes come after the spread of list.digest, so they would replace notes of
  // the table's own. Moving them above the spread would turn that round.
  return finish(
    kit,
    {
      title: 'تكلفة الأصناف المركّبة',
      headline: [
        { label: 'أصناف لها مكونات', value: qty(made.length) },
        shares.length > 0 && {
          label: 'متوسط نسبة التكلفة',
          value: pctText(average),
          tone: target !== undefined && average > target ? 'warn' : undefined,
        },
        target !== undefined && {
          label: `فوق ${pctText(target)}`,
          value: qty(over),
          tone: over > 0 ? 'warn' : 'paid',
        },
      ],
      sections: [list.view, { title: 'مكونات بدون تكلفة', ...uncosted.view }],
      notes: [
        made.length === 0 && 'لا توجد أصناف لها مكونات. سجّل مكونات الصنف من شاشته.',
        made.some((product) => product.price > 0 && isLoss(product)) && 'صنف أو أكثر يُباع بأقل من تكلفته.',
        missing.size > 0 &&
          `${counted(missing.size, NOUNS.product)} بدون تكلفة، فتكلفة الأصناف التي تدخل فيها أقل من الحقيقية.`,
        target !== undefined && `السعر المقترح هو الذي تكون فيه التكلفة ${pctText(target)} من السعر.`,
        made.some(({ cycle }) => cycle) && 'مكونات صنف تدور في حلقة، فتكلفته صفر حتى تُصحَّح.',
      ],
      href: '/products',
    },
    {
      figures: {
        items: made.length,
        avg_food_cost_pct: shares.length > 0 ? pct(average) : undefined,
        ...(target !== undefined && { target_pct: pct(target), over_target: over }),
        ingredients_without_cost: missing.size || undefined,
      },
      ...list.digest,
      notes: [missing.size > 0 && missingNote([...missing.keys()].map((id) => productOf(id)?.name ?? '?'))],
    },
  )
}

/**
 * Costs one product against the whole catalogue, since its ingredients are found there. The share
 * needs a price above 0 to divide by. The suggested price is the one at which the cost makes up
 * the target: a cost of 7,000 at a target of 0.35 gives 20,000.
 */
function costed({ ledger }: ReportKit, product: Product, target: number | undefined): Made {
  const { id, name, salePrice } = product
  const { cost, missing, cycle } = recipeCost(product, ledger.catalog)
  return {
    id,
    name,
    cost,
    missing,
    cycle,
    price: salePrice,
    share: salePrice > 0 ? cost / salePrice : undefined,
    suggested: target !== undefined && cost > 0 ? roundHalfUp(cost / target) : undefined,
  }
}

const NAMED = 5

/**
 * Names the first five and counts the others: seven names end in "and 2 more", while five or fewer
 * get no ending. The caller asks for it only when something is missing, so the list is not empty.
 */
function missingNote(names: readonly string[]): string {
  const rest = names.length - NAMED
  return `no cost yet: ${names.slice(0, NAMED).join(', ')}${rest > 0 ? ` and ${rest} more` : ''}`
}
