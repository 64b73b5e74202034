import { packTyped } from '@/books/catalogue/anotherUnit'
import { dayOfFirstGoods } from '@/core/accounting/mistypedQuantity'
import type { Books } from '@/core/books'
import { priceOfOne } from '@/core/catalogue/anotherUnit'
import { baseUnitOf, packOf, packPrice } from '@/core/catalogue/packs'
import { isFarBelowCost, speaksOfPack, unitPriced } from '@/core/catalogue/pieceOrPack'
import type { Product } from '@/core/catalogue/product'
import type { ProductInput } from '@/core/catalogue/productInput'
import { billInDoubt } from '@/core/purchases/asBilled'
import type { Purchase } from '@/core/purchases/purchase'
import { movesOfProduct } from '@/core/stock/stockMove'
import { isoDay } from '@/core/values/days'
import { type MoneyAmount, toDecimalString } from '@/core/values/money'
import { formatNumber, isFarMore } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
import type { SizeInDoubt } from './packsResized'
import type { OfferedFields, ProductForm } from './productForm'
import type { ShelfQuestion } from './shelfQuestion'
import { slipQuestion } from './unitAnswer'
import type { BoughtGoods } from './useBoughtGoods'

/** What he is asked before his figures are saved, as they look like a slip. */
export type SaveDoubt = {
  readonly title: string
  readonly message: string
  /** Where the slip may lie instead. */
  readonly bill?: Purchase
}

/** The product as it was, and what the editor shows of it. */
type Edited = {
  readonly product: Product | undefined
  readonly form: ProductForm
  readonly shelf: ShelfQuestion
  readonly offered: OfferedFields
  readonly bought: Pick<BoughtGoods, 'found' | 'mayBeMistyped' | 'isMade'>
  readonly decimals: number
  readonly written: (amount: MoneyAmount) => string
}

/** `input` is what would be saved. One doubt at a time: the one that explains most comes first. */
export function saveDoubt(
  input: ProductInput,
  edited: Edited,
  books: Pick<Books, 'purchases' | 'stockMoves'>,
): SaveDoubt | undefined {
  const { product, form, shelf, offered, bought, decimals, written } = edited
  const { counted, unitAnswer, saving } = shelf
  const unit = baseUnitOf(form)
  // Where the figures are those of the pieces in known packs, the books find no more goods than there were.
  const found = product && packTyped(product, input) ? undefined : bought.found
  const ofProfit = (worth: MoneyAmount, advice: string) => ({
    title: `ربح ${written(worth)} من زيادة الكمية؟`,
    message: `تُحسب الزيادة ربحًا إن حفظتها هنا. ${advice}`,
  })

  // Bills still speak of the old unit.
  const bill = found && product && billInDoubt(product, found.qty / (saving.unitsInOne ?? 1), books)
  if (bill) {
    const advice = `إن كتبت في فاتورة الشراء عدد العبوات بدل «${unit}»، فافتحها وصحّح الكمية والسعر.`
    return { ...ofProfit(found.worth, advice), bill }
  }
  const slip = unitAnswer && counted && slipQuestion(input, counted, decimals)
  if (slip) return { title: slip, message: `يُحفظ ما كتبته بالوحدة الجديدة «${unit}».` }
  if (isOdd(input, edited)) {
    const cost = offered.cost && form.costPrice ? `، والتكلفة ${form.costPrice}` : ''
    const wholesale = offered.wholesale && form.wholesalePrice ? `، وسعر الجملة ${form.wholesalePrice}` : ''
    return {
      title: `السعر والتكلفة لكل «${unit}»؟`,
      message: `السعر ${form.salePrice}${cost}${wholesale}. تُحفظ مع الكمية لكل «${unit}»، لا للعبوة.`,
    }
  }
  const divided = counted && priceDivided(input, counted, shelf.size, decimals)
  if (divided) return divided
  if (!found || !counted || !isUnbilled(counted, found, bought.mayBeMistyped, books)) return undefined
  const advice = bought.isMade ? 'إن صنعتها فسجّل إنتاجها' : 'إن اشتريتها فسجّل شراءها'
  return ofProfit(found.worth, `${advice} بدلًا من ذلك.`)
}

/** One had sold for its part of a pack, which turns out to hold another number. He may never have typed that price. */
function priceDivided(
  { salePrice }: ProductInput,
  counted: Product,
  size: SizeInDoubt | undefined,
  decimals: number,
): SaveDoubt | undefined {
  const { salePrice: price = 0, ...product } = counted
  const own = size?.heldThen && packOf(product, size.unit)?.price
  if (!own || salePrice !== undefined || priceOfOne(own, size.was, decimals) !== price) return undefined
  const unit = baseUnitOf(product)
  const [before, now] = [price, priceOfOne(own, size.per, decimals)].map((each) =>
    toDecimalString(each, decimals),
  )
  return {
    title: `يبقى سعر «${unit}» ${before}؟`,
    message: `كان ذلك سعر «${size.unit}» مقسومًا على ${formatNumber(size.was)}. مقسومًا على ${formatNumber(size.per)} يصير ${now}.`,
  }
}

/** Figures that look like those of another unit than he has told. */
function isOdd(input: ProductInput, { product, shelf, offered }: Edited): boolean {
  const { counted, edits, isOfFirstPacks, unitAnswer, prices } = shelf
  const before = isOfFirstPacks || unitAnswer ? undefined : product
  const figures = {
    ...counted,
    // What they have sold for tells, and not what follows from the new price.
    ...(before && { packs: before.packs }),
    ...input,
    ...(!offered.cost && { costPrice: 0 }),
    ...(!offered.wholesale && { wholesalePrice: 0 }),
  }
  if (isOfFirstPacks) {
    const { costPrice = 0, salePrice = 0 } = figures
    // Where it costs a little more than it sells for, he may have said already that it does.
    const isTold = prices.some(({ field, of }) => field === 'costPrice' && of) && !isFarBelowCost(figures)
    return speaksOfPack(isTold ? { ...figures, costPrice: Math.min(costPrice, salePrice) } : figures)
  }
  // What he finds beyond the books comes at that cost.
  const isFound = parseQty(edits.stock) > (counted?.stock ?? 0)
  const isPriced = !product || unitAnswer !== undefined || edits.salePrice !== undefined || isFound
  if (isPriced && isFarBelowCost(figures)) return true
  const priced = before && unitPriced(input.salePrice ?? 0, undefined, before, packPrice)
  if (priced && priced.per !== 1) return true
  const isTyped = isPriced || edits.costPrice !== undefined || edits.wholesalePrice !== undefined
  return isTyped && speaksOfPack(figures)
}

/** Without any bill, so many more have mostly been bought. On their first day they are no profit. */
function isUnbilled(
  counted: Product,
  { qty, worth }: NonNullable<BoughtGoods['found']>,
  mayBeMistyped: boolean,
  { stockMoves }: Pick<Books, 'stockMoves'>,
): boolean {
  if (worth <= 0 || dayOfFirstGoods(counted, stockMoves) === isoDay()) return false
  if (movesOfProduct(counted.id, stockMoves).some(({ purchaseId }) => purchaseId)) return false
  return counted.stock > 0 ? isFarMore(counted.stock + qty, counted.stock) : mayBeMistyped
}
