import { packTyped } from '@/books/catalogue/anotherUnit'
import { closedPieces } from '@/books/catalogue/piecesSold'
import { dayOfFirstGoods } from '@/core/accounting/mistypedQuantity'
import type { Books } from '@/core/books'
import { priceOfOne } from '@/core/catalogue/anotherUnit'
import { baseUnitOf, packOf, packPrice } from '@/core/catalogue/packs'
import { isFarBelowCost, mayBeSlip, speaksOfPack, unitPriced } from '@/core/catalogue/pieceOrPack'
import { type Product, roundStock } from '@/core/catalogue/product'
import type { ProductInput } from '@/core/catalogue/productInput'
import { withUnit } from '@/core/catalogue/unitWords'
import { billInDoubt } from '@/core/purchases/asBilled'
import type { Purchase } from '@/core/purchases/purchase'
import { NO_ROWS } from '@/core/records/lists'
import { unitCalled } from '@/core/stock/recounts'
import { movesOfProduct } from '@/core/stock/stockMove'
import { joinArabic } from '@/core/values/arabicText'
import { isoDay } from '@/core/values/days'
import { type MoneyAmount, quantise, toDecimalString } from '@/core/values/money'
import { formatNumber } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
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
  /** Or in the quantity that was typed last. */
  readonly mayBeMistyped?: boolean
  /** It is not saved as it is. This answer tells that none are there, and the books follow it first. */
  readonly noneLeft?: string
}

/** The product as it was, and what the editor shows of it. */
type Edited = {
  readonly product: Product | undefined
  readonly form: ProductForm
  readonly shelf: ShelfQuestion
  readonly offered: OfferedFields
  readonly bought: Pick<BoughtGoods, 'unexplained' | 'mayBeMistyped' | 'isMade'>
  /** Each sale takes its ingredients from now on. */
  readonly isMadeToOrder: boolean
  readonly decimals: number
  readonly written: (amount: MoneyAmount) => string
}

const PROFIT = 'تُحسب الزيادة ربحًا إن حفظتها هنا.'
const LOSS = 'يُحسب النقص خسارة إن حفظته هنا.'

/** `input` is what would be saved. One doubt at a time: the one that explains most comes first. */
export function saveDoubt(
  input: ProductInput,
  edited: Edited,
  books: Pick<Books, 'purchases' | 'stockMoves'>,
): SaveDoubt | undefined {
  const { product, form, shelf, bought, written } = edited
  const { counted, saving } = shelf
  const ofShelf = shelfDoubt(edited) ?? closedDoubt(edited)
  if (ofShelf) return ofShelf
  const unit = baseUnitOf(form)
  // Where the figures are those of the pieces in known packs, the books find no more goods than there were.
  const step = product && packTyped(product, input) ? undefined : bought.unexplained
  // More or fewer are neither a profit nor a loss then.
  const isFirstDay = counted !== undefined && dayOfFirstGoods(counted, books.stockMoves) === isoDay()
  const ofProfit = (worth: MoneyAmount, advice: string) => ({
    title: `ربح ${written(worth)} من زيادة الكمية؟`,
    message: `${PROFIT} ${advice}`,
  })

  const { isMade, mayBeMistyped } = bought
  // Bills still speak of the old unit.
  const bill = step && product && billInDoubt(product, step.qty / (saving.unitsInOne ?? 1), books, isFirstDay)
  if (bill) {
    const advice = `إن كتبت في فاتورة الشراء عدد العبوات بدل «${unit}»، فافتحها وصحّح الكمية والسعر.`
    const ofBill = { title: `تكلفة الفاتورة لكل «${unit}»؟`, message: advice }
    return { ...(isFirstDay ? ofBill : ofProfit(step.worth, advice)), bill, mayBeMistyped }
  }
  const isStepInDoubt = step && counted && !isFirstDay && isInDoubt(counted, step, mayBeMistyped, books)
  const ofUnit = unitDoubt(input, edited, books.stockMoves)
  if (ofUnit && isStepInDoubt)
    return { ...ofUnit, message: `${ofUnit.message} ${step.qty < 0 ? LOSS : PROFIT}`, mayBeMistyped }
  if (ofUnit || !isStepInDoubt) return ofUnit
  if (step.qty < 0) {
    return {
      title: `خسارة ${written(-step.worth)} من نقص الكمية؟`,
      message: `${LOSS} إن بعت شيئًا منه فسجّل بيعه بدلًا من ذلك.`,
      mayBeMistyped,
    }
  }
  const advice = isMade ? 'إن صنعتها فسجّل إنتاجها' : 'إن اشتريتها فسجّل شراءها'
  return { ...ofProfit(step.worth, `${advice} بدلًا من ذلك.`), mayBeMistyped }
}

/** What was made ahead has taken its ingredients already. Its sale would take them again, and leave its worth in the books for good. */
function shelfDoubt({ product, isMadeToOrder }: Edited): SaveDoubt | undefined {
  const stock = product?.trackStock && isMadeToOrder ? roundStock(product.stock) : 0
  if (!product || stock === 0) return undefined
  const goods = withUnit(Math.abs(stock), product)
  if (stock < 0) {
    return {
      title: `بيع منه ${goods} أكثر مما في المخزون`,
      message: 'سجّل إنتاجها أولًا لتُخصم مكوناتها، ثم أوقف «تتبّع الكمية». وإن كانت الكمية خطأ فستصير 0.',
      noneLeft: 'الكمية خطأ',
    }
  }
  const advice = 'بِع الجاهز أولًا ثم أوقفه. وإن لم يبق منه شيء فسيُسجّل نقصه.'
  return {
    title: `ما زال في المخزون منه ${goods}`,
    message: `بعد إيقاف «تتبّع الكمية» يُخصم البيع من المكونات لا من الجاهز. ${advice}`,
    noneLeft: 'لم يبق شيء',
  }
}

const MOST_NAMED = 5

/** Sales that can't follow his new unit go on saying that a whole pack was sold with each piece, and so does the shelf. */
function closedDoubt({ product, form, shelf }: Edited): SaveDoubt | undefined {
  const { unitsInOne, pricedPack } = shelf.saving
  const isOfPieces = product && pricedPack && pricedPack.per === unitsInOne
  const closed = isOfPieces ? closedPieces(product.id, pricedPack) : NO_ROWS
  if (closed.length === 0) return undefined
  const named = closed.slice(0, MOST_NAMED).map(({ number }) => number)
  const numbers = joinArabic([...named, closed.length > MOST_NAMED ? 'غيرها' : ''])
  const invoices = `${closed.length > 1 ? 'الفواتير' : 'الفاتورة'} ${numbers}`
  return {
    title: 'تبقى مبيعات بالوحدة القديمة؟',
    message: `${invoices} من فترة مقفلة، فتبقى كل «${baseUnitOf(form)}» فيها محسوبة عبوة كاملة. افتح الفترة أولًا لتُصحَّح مع الوحدة.`,
  }
}

/** Whether his figures are those of another unit than the one for which they would be saved. */
function unitDoubt(
  input: ProductInput,
  edited: Edited,
  stockMoves: Books['stockMoves'],
): SaveDoubt | undefined {
  const { form, shelf, offered, decimals } = edited
  const { counted, unitAnswer } = shelf
  const unit = baseUnitOf(form)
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
  const divided = (field: keyof typeof DIVIDED) =>
    counted && priceDivided(field, input, counted, shelf, decimals, stockMoves)
  return divided('salePrice') ?? (offered.wholesale ? divided('wholesalePrice') : undefined)
}

const DIVIDED = { salePrice: 'سعر', wholesalePrice: 'سعر جملة' } as const

/**
 * One had sold for its part of a pack, which turns out to hold another number, or for as many parts as it was said to hold. He may never
 * have typed that price.
 */
function priceDivided(
  field: keyof typeof DIVIDED,
  input: ProductInput,
  counted: Product,
  { size, part }: ShelfQuestion,
  decimals: number,
  stockMoves: Books['stockMoves'],
): SaveDoubt | undefined {
  const pack = size?.heldThen ? size : part
  if (!pack || input[field] !== undefined) return undefined
  const { unit, per, was = per } = pack
  const { [field]: price = 0 } = counted
  const called = DIVIDED[field]
  const typed = field === 'salePrice' ? packOf(counted, unit)?.price : undefined
  // What was the unit itself had its price typed, and only follows the new one since.
  const own = typed ?? (unitCalled(counted.id, was, stockMoves) === unit ? price * was : 0)
  if (!own || priceOfOne(own, was, decimals) !== price) return undefined
  const inText = (amount: MoneyAmount) => toDecimalString(quantise(amount, decimals), decimals)
  const right = inText(priceOfOne(own, per, decimals))
  const divided = `كان ذلك ${called} «${unit}» مقسومًا على ${formatNumber(was)}. مقسومًا على ${formatNumber(per)} يصير ${right}.`
  const ofParts = `كان ذلك ${called} ${formatNumber(1 / was)} «${unit}». ${called} ${formatNumber(1 / per)} يصير ${right}.`
  const following = typed ? '' : ` إن بقي، صار ${called} «${unit}» ${inText(price * per)}.`
  return {
    title: `يبقى ${called} «${baseUnitOf(counted)}» ${inText(price)}؟`,
    message: `${per > 1 ? divided : ofParts}${following}`,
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

/**
 * So many more have mostly been bought, unless a bill tells of others, and so many fewer were never there, as long as their number may
 * have been mistyped.
 */
function isInDoubt(
  counted: Product,
  { qty, worth }: NonNullable<BoughtGoods['unexplained']>,
  mayBeMistyped: boolean,
  { stockMoves }: Pick<Books, 'stockMoves'>,
): boolean {
  if (worth === 0) return false
  const isBilled = movesOfProduct(counted.id, stockMoves).some(({ purchaseId }) => purchaseId)
  if (qty > 0 ? isBilled : !mayBeMistyped) return false
  const [before, after] = [counted.stock, counted.stock + qty]
  return Math.min(before, after) > 0 ? mayBeSlip(before, after, counted.packs) : mayBeMistyped
}
