/** What a planned merge comes to, over all the products that it takes in, and how a finished one is told. */
import { baseUnitOf, type PackSize } from '@/core/catalogue/packs'
import { mayBePack, packMeant, unitPriced } from '@/core/catalogue/pieceOrPack'
import { type Product, roundStock } from '@/core/catalogue/product'
import type { MergePreview } from '@/core/stock/merge/mergePlan'
import { countedAlike } from '@/core/stock/merge/moduleReferences'
import type { MoneyAmount } from '@/core/values/money'
import { formatNumber, sumOf } from '@/core/values/numbers'
import { type Quantity, roundQty, sameUnit } from '@/core/values/units'

export type MergeFigures = {
  /** Only of products whose stock is kept. */
  readonly stock?: Quantity
  /** Several merges blend the cost one after another, so it is known for one alone. */
  readonly unitCost?: MoneyAmount
  readonly moves: number
  readonly documents: number
}

export function mergeFigures(previews: readonly MergePreview[]): MergeFigures {
  const [first, second] = previews
  const counts = {
    moves: sumOf(previews, (preview) => preview.counts.moves),
    documents: sumOf(
      previews,
      ({ counts: { invoices, purchases, recurring } }) => invoices + purchases + recurring,
    ),
  }
  if (!first) return counts
  if (!second) {
    const { trackStock, stockAfter, costAfter } = first
    return { ...counts, unitCost: costAfter, ...(trackStock && { stock: stockAfter }) }
  }
  const counted = [first.keep, ...previews.map(({ drop }) => drop)].filter(({ trackStock }) => trackStock)
  return counted.length > 0 ? { ...counts, stock: roundQty(sumOf(counted, ({ stock }) => stock)) } : counts
}

type CountedInPacks = {
  readonly product: Product
  readonly other: Product
  /** Absent where the other product has none at such a price. */
  readonly pack?: PackSize
  /** Its figures may as well be wrong. */
  readonly isInDoubt?: boolean
}

/** The one of the two that seems to be counted in packs, though its unit says nothing of it. */
export function countedInPacks({
  keep,
  drop,
}: Pick<MergePreview, 'keep' | 'drop'>): CountedInPacks | undefined {
  const sides = [
    { product: keep, other: drop },
    { product: drop, other: keep },
  ]
  for (const side of sides) {
    const pack = packMeant(side.product, side.other)
    if (pack) return { ...side, pack }
  }
  const side = sides.find(({ product, other }) => mayBePack(product, other))
  return side && { ...side, pack: unitPriced(side.product.costPrice, undefined, side.other), isInDoubt: true }
}

/**
 * Said before pieces are added to cartons. Empty where both are counted in one unit, or no stock is kept. Goods that were only
 * typed on a bill have no unit: they take that of the others, unless packs or prices speak against it.
 */
export function unitsNote({ keep, drop, trackStock, unitAfter }: MergePreview): string {
  if (!trackStock) return ''
  const adds = `والدمج يجمع الكميتين كما هما بوحدة ${unitAfter}.`
  const inPacks = countedInPacks({ keep, drop })
  if (inPacks) {
    const { product, other, pack, isInDoubt } = inPacks
    // Doubles mostly have one name, and are told apart by how many there are.
    const [goods, others] = [product, other].map(
      ({ name, stock }) => `«${name}» (الكمية ${formatNumber(roundStock(stock))})`,
    )
    return pack && !isInDoubt
      ? `يبدو من السعر أن ${goods} محسوب بوحدة «${pack.unit}»، ${adds} حوّل كميته أولًا، ثم ادمج.`
      : `تكلفة ${goods} أو سعره أضعاف ما لـ${others}، ${adds} إن كان محسوبًا بعبوات فحوّل كميته أولًا، ثم ادمج.`
  }
  const [kept, dropped] = [baseUnitOf(keep), baseUnitOf(drop)]
  const isUnnamed = !keep.unit || !drop.unit
  if (sameUnit(kept, dropped) || (isUnnamed && countedAlike(keep, drop))) return ''
  return `وحدة «${keep.name}» ${kept}، ووحدة «${drop.name}» ${dropped}، ${adds} غيّر أولًا وحدة أحدهما من صفحته إلى وحدة الآخر، ثم ادمج.`
}

export function mergedText(count: number, intoName: string): string {
  return count === 1 ? `دُمج صنف في «${intoName}»` : `دُمج ${count} أصناف في «${intoName}»`
}
