/** The packs and barcodes of two products that become one. A code goes on naming as many goods as it is printed on. */
import {
  baseUnitOf,
  MAX_PACKS,
  type PackSize,
  type ProductPack,
  packOf,
  unitCodes,
} from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { NO_ROWS } from '@/core/records/lists'
import { sameUnit } from '@/core/values/units'
import { countedAlike } from './moduleReferences'

type Pair = { readonly keep: Product; readonly drop: Product }

type PackCode = NonNullable<Product['mergedPacks']>[number]

type Printed = PackSize & { readonly barcode: string }

export type MergedCodes = {
  readonly packs: Product['packs']
  /** Those that mean one of the kept product's unit. */
  readonly ofUnit: readonly string[]
  /** Those of packs that have another code already. */
  readonly ofPacks: readonly PackCode[]
  /** Printed on what the kept product doesn't come in, or not in that size. They only help to find it. */
  readonly others: readonly string[]
}

/** How many of the kept product's unit one of the other's is, as far as a pack of either tells. */
function unitsInOne({ keep, drop }: Pair): number | undefined {
  if (countedAlike(keep, drop)) return 1
  const sizeIn = ({ packs }: Product, other: Product) =>
    packs?.find(({ unit }) => sameUnit(unit, baseUnitOf(other)))?.per
  const held = sizeIn(drop, keep)
  return sizeIn(keep, drop) ?? (held && 1 / held)
}

/** Its own codes, and those that it took over itself. */
function codesOf(product: Product): readonly Printed[] {
  const { packs = NO_ROWS, altNames, mergedPacks = NO_ROWS } = product
  const unit = baseUnitOf(product)
  return [
    ...unitCodes(product).map((barcode) => ({ unit, per: 1, barcode })),
    ...packs.flatMap(({ barcode, ...size }) => (barcode ? { ...size, barcode } : NO_ROWS)),
    ...mergedPacks.flatMap(({ unit: name, barcode }) => {
      const pack = altNames?.includes(barcode) && packOf(product, name)
      return pack ? { ...pack, barcode } : NO_ROWS
    }),
  ]
}

const isSameSize = (a: PackSize, b: PackSize) => sameUnit(a.unit, b.unit) && Math.abs(a.per - b.per) < 0.002

export function mergedCodes(pair: Pair): MergedCodes {
  const { keep, drop } = pair
  // What nobody has sized is like nothing that the kept product comes in.
  const units = unitsInOne(pair) ?? Number.NaN
  const codes = codesOf(drop).map((code) => ({ ...code, per: code.per * units }))
  const own = (keep.packs ?? NO_ROWS).map((pack): ProductPack => {
    const code = pack.barcode ? undefined : codes.find((each) => isSameSize(each, pack))
    return code ? { ...pack, barcode: code.barcode } : pack
  })
  const isNew = ({ unit }: ProductPack) => !own.some((pack) => sameUnit(pack.unit, unit))
  const joining = countedAlike(keep, drop) ? (drop.packs ?? NO_ROWS).filter(isNew) : NO_ROWS
  const packs = [...own, ...joining].slice(0, MAX_PACKS)

  const ofUnit: string[] = []
  const ofPacks: PackCode[] = []
  const others: string[] = []
  for (const code of codes) {
    const { barcode } = code
    const pack = packs.find((each) => isSameSize(each, code))
    if (Math.abs(code.per - 1) < 0.002) ofUnit.push(barcode)
    else if (!pack) others.push(barcode)
    else if (pack.barcode !== barcode) ofPacks.push({ unit: pack.unit, barcode })
  }
  return { packs: packs.length > 0 ? packs : keep.packs, ofUnit, ofPacks, others }
}
