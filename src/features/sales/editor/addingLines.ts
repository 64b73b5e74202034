/** How products become lines: chosen in the picker, or one scan after another. */

import { isSamePack, type ProductPack, packCost } from '@/core/catalogue/packs'
import { priceInPack } from '@/core/catalogue/pieceOrPack'
import type { Product } from '@/core/catalogue/product'
import { newId, withoutAbsent } from '@/core/records/record'
import type { SoldUnitRef } from '@/core/stock/serials'
import { formatMoney, type MoneyAmount, parseFilled, parseMoney, toDecimalString } from '@/core/values/money'
import { roundHalfAway } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
import { focusOn, isBlankLine, landPicks, type ProductPick } from '@/features/catalogue/picker/picks'
import type { FocusTarget } from '@/features/catalogue/picker/usePickFocus'
import { blankLine, type EditLine, qtyText, withDevices } from './editLine'
import { withLine } from './formLines'

/** What the document and its customer mean for a new line. */
export type LineTerms = {
  readonly decimals: number
  readonly listPrice: (product: Product, pack?: ProductPack) => MoneyAmount
  /** The document is a sale, in a business that keeps serial numbers. */
  readonly sellsDevices: boolean
}

export type Goods = {
  readonly product: Product
  readonly qty: number
  readonly pack?: ProductPack
  readonly device?: SoldUnitRef
}

function lineOf({ product, qty, pack, device }: Goods, terms: LineTerms): EditLine {
  const price = formatMoney(terms.listPrice(product, pack), terms.decimals)
  const line = withoutAbsent({
    key: newId(),
    name: product.name,
    productId: product.id,
    unitSince: product.unitSince ?? '',
    qty: qtyText(qty),
    price,
    auto: price,
    cost: packCost(product, pack),
    pack: pack && { unit: pack.unit, per: pack.per },
    units: terms.sellsDevices && product.serialized ? [] : undefined,
  })
  return device ? withDevices(line, [device]) : line
}

/** The same goods counted in another unit, at its list price. A price that was typed is turned into one of that unit. */
export function soldIn(
  line: EditLine,
  { product, pack }: Pick<Goods, 'product' | 'pack'>,
  { decimals, listPrice }: Pick<LineTerms, 'decimals' | 'listPrice'>,
): EditLine {
  const listed = listPrice(product, pack)
  const auto = formatMoney(listed, decimals)
  // The same pack in its right size was sold for the same price, and has cost what it did.
  const isSame = pack && pack.unit === line.pack?.unit
  const isProposed = line.price === line.auto && !(isSame && line.saved)
  const typed = isProposed ? 0 : parseFilled(line.price, decimals, line.exactPrice)
  // What an earlier change of the unit has made is the price of the old one for certain.
  const known = typed === line.exactPrice ? undefined : listed
  const exactPrice = isSame ? typed : priceInPack(typed, line.pack, pack, known, Boolean(line.saved))
  const price = roundHalfAway(exactPrice)
  return {
    ...line,
    pack: pack && { unit: pack.unit, per: pack.per },
    price: typed > 0 && price !== parseMoney(auto, decimals) ? toDecimalString(price, decimals) : auto,
    // One that stands as it was typed may be meant for yet another pack.
    exactPrice: exactPrice === typed ? line.exactPrice : exactPrice,
    auto,
    cost: isSame ? line.cost : priceInPack(line.cost, line.pack, pack),
  }
}

/** The first takes the key of the line that the picker was opened for. */
export function pickedLines(picks: readonly ProductPick[], key: string, terms: LineTerms): EditLine[] {
  return picks.map(({ name, product, qty, toCatalogue }, index) => {
    const line = product
      ? lineOf({ product, qty }, terms)
      : { ...blankLine(), name, qty: qtyText(qty), toCatalogue }
    return index === 0 ? { ...line, key } : line
  })
}

export function focusAfterPick(
  picked: readonly EditLine[],
  mayChangePrices: boolean,
): FocusTarget | undefined {
  // Devices are chosen next.
  if (picked.some(({ units }) => units)) return undefined
  return focusOn(picked, ({ price }) => mayChangePrices && parseMoney(price) <= 0)
}

/**
 * More of what a line already sells joins that line, unless it `isOlder` than the unit in which the goods are counted now.
 * Anything else fills the first blank line, or follows the last.
 */
export function withGoods(
  lines: readonly EditLine[],
  goods: Goods,
  terms: LineTerms,
  isOlder: (line: EditLine) => boolean,
): readonly EditLine[] {
  const { product, pack, device, qty } = goods
  const same = lines.find(
    (line) =>
      line.productId === product.id &&
      isSamePack(line.pack, pack) &&
      Boolean(line.units) === Boolean(device) &&
      !isOlder(line),
  )
  if (same) {
    const more = device
      ? withMoreDevices(same, [device])
      : { ...same, qty: qtyText(parseQty(same.qty) + qty) }
    return withLine(lines, more)
  }
  const added = lineOf(goods, terms)
  const blank = lines.find(isBlankLine)
  return blank ? landPicks(lines, blank.key, [{ ...added, key: blank.key }]) : [...lines, added]
}

export function withMoreDevices(line: EditLine, devices: readonly SoldUnitRef[]): EditLine {
  const held = deviceIdsOn([line])
  return withDevices(line, [...(line.units ?? []), ...devices.filter(({ id }) => !held.has(id))])
}

export function deviceIdsOn(lines: readonly Pick<EditLine, 'units'>[]): ReadonlySet<string> {
  return new Set(lines.flatMap(({ units = [] }) => units.map(({ id }) => id)))
}
