/** On what each barcode is printed, once goods are counted in another unit or become one with others. */
import { NO_ROWS } from '@/core/records/lists'
import { withoutAbsent } from '@/core/records/record'
import { looksLikeBarcode } from '@/core/values/typedNumbers'
import { roundQty, sameUnit } from '@/core/values/units'
import {
  barcodesOf,
  baseUnitOf,
  codesOnPacks,
  isSameSize,
  keptCodes,
  MAX_PACKS,
  type PackCode,
  type ProductPack,
  packOfCode,
  packPrice,
} from './packs'
import type { Product } from './product'

/** A unit or a pack in which goods come, and perhaps its barcode. */
type Printed = Omit<PackCode, 'barcode' | 'salePrice'> & Pick<ProductPack, 'barcode'>

type Coded = Pick<Product, 'barcode' | 'packs' | 'packCodes'> & {
  /** Those that find no place but among its other names. */
  readonly others: readonly string[]
}

/** The barcodes by which a scan means one of the product's unit. A name may have a figure: "7up" is none. */
export function unitCodes({ barcode, packs, altNames, mergedNames, packCodes }: Product): readonly string[] {
  const ofPacks = [...barcodesOf({ packs }), ...(packCodes ?? NO_ROWS).map((code) => code.barcode)]
  const isCode = (name: string) =>
    looksLikeBarcode(name) || (/^[!-~]*\d{3}[!-~]*$/.test(name) && mergedNames?.includes(name))
  const others = altNames?.filter((name) => isCode(name) && !ofPacks.includes(name))
  return [barcode, ...(others ?? NO_ROWS)].flatMap((code) => code || NO_ROWS)
}

/** The size of a pack in a unit of which one of the old was so many. What was rounded off by a larger one is whole again. */
export function packSizeIn(per: number, units: number): number {
  const exact = per * units
  const whole = Math.round(exact)
  if (whole > 0 && isSameSize(whole, exact)) return whole
  return exact < 1 ? exact : roundQty(exact)
}

/**
 * All that the product comes in, counted in a unit of which one of its own is so many. It costs what it did, also where its price
 * has followed from that of the unit. Without `units`, nobody has said how many they are.
 */
export function printedIn(product: Product, units: number | undefined): readonly Printed[] {
  const { packs = NO_ROWS, salePrice } = product
  const unit = { unit: baseUnitOf(product), per: units && packSizeIn(1, units), price: salePrice }
  function ofPack(pack: Printed): Printed {
    const { per } = pack
    if (per === undefined) return pack
    return {
      ...pack,
      per: units && packSizeIn(per, units),
      price: packPrice(product, { ...pack, per }),
    }
  }
  const codes = unitCodes(product)
  return [
    ...(codes.length > 0 ? codes : [undefined]).map((barcode) => ({ ...unit, barcode })),
    ...packs.map(ofPack),
    ...codesOnPacks(product).map(ofPack),
  ].map(withoutAbsent)
}

/** The packs with this one, or with its barcode on one like it. Nothing where that finds no place there. */
function packsWith(packs: readonly ProductPack[], { per, ...goods }: Printed, baseUnit: string) {
  const like = packOfCode(packs, { ...goods, per })
  if (like) {
    const { barcode = like.barcode } = goods
    if (barcode === like.barcode) return packs
    return like.barcode ? undefined : packs.map((pack) => (pack === like ? { ...pack, barcode } : pack))
  }
  const isNamed = [baseUnit, ...packs.map(({ unit }) => unit)].includes(goods.unit)
  return per && !isNamed && packs.length < MAX_PACKS ? [...packs, { ...goods, per }] : undefined
}

/** The product's barcodes and packs with these beside them. Its own stand, and take only what they lack. */
export function withPrinted(product: Product, printed: readonly Printed[]): Coded {
  const baseUnit = baseUnitOf(product)
  let { barcode, packs = NO_ROWS } = product
  const packCodes = [...keptCodes(product)]
  const others: string[] = []
  const isTaken = (code: string) =>
    [...unitCodes(product), ...others, ...barcodesOf({ barcode, packs })].includes(code) ||
    packCodes.some((each) => each.barcode === code)
  for (const { price, ...size } of printed) {
    const { unit, per, barcode: code } = size
    if (code && isTaken(code)) continue
    if (per === undefined ? sameUnit(unit, baseUnit) : isSameSize(per, 1)) {
      if (barcode && code) others.push(code)
      barcode ||= code
      continue
    }
    const isFollowing = per !== undefined && price === packPrice(product, { unit, per })
    const goods = withoutAbsent({ ...size, price: isFollowing ? undefined : price })
    const placed = packsWith(packs, goods, baseUnit)
    if (placed) packs = placed
    else if (code) {
      others.push(code)
      packCodes.push({ ...goods, barcode: code, ...(goods.price && { salePrice: product.salePrice }) })
    }
  }
  return {
    barcode,
    packs: packs.length > 0 ? packs : product.packs,
    packCodes: packCodes.length > 0 ? packCodes : undefined,
    others,
  }
}
