/** How products become lines: chosen in the picker, or read one code after another. */
import { isSamePack, type PackSize, type ProductPack, packCost, packOf } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { HOME_CURRENCY, isHome } from '@/core/money/currencies'
import { asBilled, packBilled } from '@/core/purchases/asBilled'
import { newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { parseUnitCost, SCALE, unitCostText } from '@/core/values/money'
import { timesApart } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
import { roundQty } from '@/core/values/units'
import { focusOn, isBlankLine, landPicks, type ProductPick } from '@/features/catalogue/picker/picks'
import type { FocusTarget } from '@/features/catalogue/picker/usePickFocus'
import { withLine } from '@/features/sales/editor/formLines'
import { getData } from '@/store/state/snapshot'
import { hasTypedSerials } from './numberedLines'
import { type BillSupplier, type PurchaseForm, rateText } from './purchaseForm'
import { blankLine, type PurchaseFormLine } from './purchaseLine'

export type ScannedGoods = { readonly product: Product; readonly qty: number; readonly pack?: ProductPack }

type Terms = Pick<PurchaseForm, 'currency' | 'homeDecimals' | 'supplier'>

/** What this supplier has billed for one of them last, or for one pack. */
const costBilled = (product: Product, pack: PackSize | undefined, supplier: BillSupplier | undefined) =>
  packCost(asBilled(product, supplier?.id, getData()), pack)

/** Costs are known in the home currency alone. Without one the cost is left to be typed. */
function costFrom(product: Product, pack: PackSize | undefined, { currency, homeDecimals, supplier }: Terms) {
  const cost = isHome(currency) ? costBilled(product, pack, supplier) : 0
  const text = cost > 0 ? unitCostText(cost, homeDecimals) : ''
  // A gram's cost has more digits than anybody would read.
  const isCut = cost < SCALE && parseUnitCost(text, homeDecimals) !== cost
  return { cost: text, auto: text || undefined, exactCost: isCut ? cost : undefined }
}

export function lineOf({ product, qty, pack }: ScannedGoods, terms: Terms): PurchaseFormLine {
  return withoutAbsent({
    key: newId(),
    name: product.name,
    productId: product.id,
    unitSince: product.unitSince ?? '',
    qty: String(roundQty(qty)),
    pack: pack && { unit: pack.unit, per: pack.per },
    ...costFrom(product, pack, terms),
  })
}

/** For a picker that offers a supplier's goods: each in the pack in which he has billed it last, and at his price. */
export function offeredAsBilled(supplier: BillSupplier | undefined) {
  const packOf = (product: Product) => packBilled(product, supplier?.id, getData())
  return { packOf, priceOf: (product: Product) => costBilled(product, packOf(product), supplier) }
}

/** What is typed for goods that were only named is of no unit yet, and meant for the one in which they are usually bought. */
const hasUnit = ({ productId, pack }: PurchaseFormLine) => Boolean(productId || pack)

/** The pack in which these goods are usually bought. Figures that were typed on the line already keep the unit of theirs. */
function packPicked(product: Product, line: PurchaseFormLine | undefined, terms: Terms) {
  const isCounted = line && hasUnit(line) && (isTyped(line) || line.qty !== '1')
  if (isCounted || (line && hasTypedSerials(line))) return packOf(product, line.pack?.unit) ?? undefined
  return usualPack(product, line, terms)
}

/** None where a price was typed before the goods were chosen, and comes nearer to that of a single one: so many are no cartons. */
function usualPack(product: Product, line: PurchaseFormLine | undefined, terms: Terms) {
  const { currency, homeDecimals, supplier } = terms
  const pack = packBilled(product, supplier?.id, getData())
  if (!pack || !line || !isTyped(line) || !isHome(currency)) return pack
  const typed = parseUnitCost(line.cost, homeDecimals)
  const billed = asBilled(product, supplier?.id, getData())
  return timesApart(typed, packCost(billed)) < timesApart(typed, packCost(billed, pack)) ? undefined : pack
}

/** The first takes the place of the line that the picker was opened for. */
export function withPicks(
  lines: readonly PurchaseFormLine[],
  key: string,
  picks: readonly ProductPick[],
  terms: Terms,
): readonly PurchaseFormLine[] {
  // Several are no correction of what stood there.
  const corrected = picks.length === 1 ? lines.find((line) => line.key === key) : undefined
  const picked = picks.map(({ name, product, qty, toCatalogue }, index) => {
    const line = product
      ? lineOf({ product, qty, pack: packPicked(product, corrected, terms) }, terms)
      : { ...blankLine(), name, qty: String(qty), toCatalogue }
    const isNumbered = product ? product.serialized : toCatalogue
    return index === 0 ? { ...line, ...receivedWith(corrected, isNumbered), key } : line
  })
  // Figures of another unit would be dropped.
  const isMeantSo = corrected && !hasUnit(corrected)
  const counted = isMeantSo ? withLine(lines, { ...corrected, pack: picked[0]?.pack }) : lines
  return landPicks(counted, key, picked, { append: true, price: 'cost' })
}

/** Another product for the same goods: what was read off them still holds, but for numbers that it does not have. */
function receivedWith(open: PurchaseFormLine | undefined, isNumbered = false): Partial<PurchaseFormLine> {
  if (!open || isBlankLine(open)) return {}
  const { batchCode, expiresAt, qty, salePrice, isByNumbers } = open
  const serials = isNumbered ? open.serials : undefined
  const numbered = serials?.length ? { qty, isByNumbers } : {}
  return withoutAbsent({ serials, batchCode, expiresAt, salePrice, ...numbered })
}

export const isUnpriced = ({ cost }: Pick<PurchaseFormLine, 'cost'>) => parseQty(cost) <= 0

/** `landed` are all lines of the bill, with the picks among them. */
export function focusAfterPick(
  landed: readonly PurchaseFormLine[],
  key: string,
  picks: readonly ProductPick[],
): FocusTarget | undefined {
  const further = picks.length > 1 ? landed.slice(1 - picks.length) : []
  return focusOn([...landed.filter((line) => line.key === key), ...further], isUnpriced)
}

/**
 * What a code means that names no pack: the unit in which the bill brings the goods already, in the first place single pieces, or
 * else the usual one. A pack with a code of its own would have been read by that.
 */
function packScanned(product: Product, line: PurchaseFormLine | undefined, terms: Terms) {
  const pack = line?.productId ? packOf(product, line.pack?.unit) : usualPack(product, line, terms)
  return pack && !pack.barcode ? pack : undefined
}

/**
 * More of what a line already brings joins that line, unless it `isOlder` than the unit in which the goods are counted now.
 * Anything else fills the first blank line, or follows the last.
 */
export function withScanned(
  lines: readonly PurchaseFormLine[],
  goods: ScannedGoods,
  terms: Terms,
  isOlder: (line: PurchaseFormLine) => boolean,
): readonly PurchaseFormLine[] {
  const { product, qty } = goods
  const begun = lines.filter((line) => line.productId === product.id && !isOlder(line))
  const blank = lines.find(isBlankLine)
  const inPieces = begun.find((line) => !line.pack)
  const pack = goods.pack ?? packScanned(product, inPieces ?? begun.at(-1) ?? blank, terms)
  const same = begun.find((line) => isSamePack(line.pack, pack))
  if (same) return withLine(lines, { ...same, qty: String(roundQty(parseQty(same.qty) + qty)) })
  const added = lineOf({ product, pack, qty }, terms)
  return blank
    ? landPicks(lines, blank.key, [{ ...added, key: blank.key }], { price: 'cost' })
    : [...lines, added]
}

type ProductOf = (id: RecordId) => Product | undefined

const isTyped = ({ cost, auto = '' }: PurchaseFormLine) => cost !== auto

/** What was filled in is filled in anew. */
function withCosts(form: PurchaseForm, productOf: ProductOf): PurchaseForm {
  const lines = form.lines.map((line) => {
    const product = line.productId && productOf(line.productId)
    if (isTyped(line) || !product) return line
    return withoutAbsent({ ...line, ...costFrom(product, line.pack, form) })
  })
  return { ...form, lines }
}

/**
 * A cost that the catalogue filled in is in dinars, and means nothing in another currency. What was typed stays,
 * but for the rate, which is that of the other currency.
 */
export function withCurrency(form: PurchaseForm, currency: string, productOf: ProductOf): PurchaseForm {
  if (currency === form.currency) return form
  const { saved } = form
  const rate = saved?.currency === currency ? rateText(saved) : ''
  return withCosts({ ...form, currency, rate }, productOf)
}

/**
 * A new bill is in the currency in which he bills. One that was chosen by hand stays, and so does any once a cost was
 * typed; what was proposed for another supplier does not.
 */
export function withSupplier(
  form: PurchaseForm,
  supplier: BillSupplier | undefined,
  currencyOf: (supplierId: RecordId) => string,
  productOf: ProductOf,
): PurchaseForm {
  const proposedFor = (his: BillSupplier | undefined) => (his ? currencyOf(his.id) : HOME_CURRENCY)
  const isOpen =
    !form.saved &&
    form.currency === proposedFor(form.supplier) &&
    !form.lines.some((line) => line.cost !== '' && isTyped(line))
  const billed = isOpen ? withCurrency(form, proposedFor(supplier), productOf) : form
  return withCosts({ ...billed, supplier }, productOf)
}
