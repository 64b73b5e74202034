/** What a correction remembers of packs that turn out to hold more than was said, or fewer. */
import { isSameSize, type PackSize, packOfCode, packsIn } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { NO_ROWS, type Rows } from '@/core/records/lists'
import { type Quantity, roundQty, type UnitName } from '@/core/values/units'
import type { ResizedPack, StockMove } from './stockMove'

type Packed = Pick<Product, 'packs'>

/**
 * How many each of them holds from now on, by every name that it has had: papers from before go on calling it so. `moved` are all of
 * the product's moves, in its unit of today.
 */
export function packsNowOf(
  { packs: before = NO_ROWS }: Packed,
  { packs: now = NO_ROWS }: Packed,
  moved: readonly StockMove[],
): readonly ResizedPack[] {
  return resized(before, now).flatMap(({ was, per, unit }) => {
    const names = new Set([unit, ...namesOf(was, before, moved)])
    return Array.from(names, (name) => ({ unit: name, per, was: was.per }))
  })
}

/** By what one of the packs goes in the moves of its product, given in today's unit: its own name, and those that it has had. */
export function namesOf(
  { unit, per }: PackSize,
  packs: Rows<PackSize>,
  moved: readonly StockMove[],
): readonly UnitName[] {
  const told = moved.flatMap(({ pack, packsNow = NO_ROWS }) => (pack ? [pack, ...packsNow] : packsNow))
  const former = told.filter((pack) => isSameSize(pack.per, per) && !packOfCode(packs, { unit: pack.unit }))
  return Array.from(new Set([unit, ...former.map((pack) => pack.unit)]))
}

function resized(before: readonly PackSize[], now: readonly PackSize[]) {
  const without = (packs: readonly PackSize[], others: readonly PackSize[]) =>
    packs.filter(({ unit }) => !packOfCode(others, { unit }))
  const byName = now.flatMap((pack) => {
    const was = packOfCode(before, { unit: pack.unit })
    return was && !isSameSize(was.per, pack.per) ? { ...pack, was } : NO_ROWS
  })
  if (byName.length > 0) return byName
  // One that got another name may have been resized with that.
  const [gone, come] = [without(before, now), without(now, before)]
  const [was] = gone
  if (!was || gone.length > 1 || come.length > 1) return NO_ROWS
  return come.flatMap((pack) => (isSameSize(was.per, pack.per) ? NO_ROWS : { ...pack, was }))
}

/** At how few he is warned: at as many cartons as before, where these had been the unit itself and he had typed a number of them. */
export function lowNow(
  { lowStockAt }: Product,
  packsNow: readonly ResizedPack[],
  moves: readonly StockMove[],
): Quantity | undefined {
  const wasUnit = ({ unit }: PackSize) => moves.some(({ recount }) => recount?.was === unit)
  const { per, was = 1 } = packsNow.find(wasUnit) ?? { per: 1 }
  const count = lowStockAt && packsIn(lowStockAt, was)
  return count && was > 1 && Number.isInteger(count) ? roundQty(count * per) : lowStockAt
}

/** A product's further barcodes of packs, which are printed on these as well. */
export const codesNow = (
  codes: Product['packCodes'],
  packsNow: readonly ResizedPack[],
): Product['packCodes'] =>
  codes?.map((code) => {
    const { was, per } = packOfCode(packsNow, { unit: code.unit }) ?? {}
    return per && was && code.per && isSameSize(was, code.per) ? { ...code, per } : code
  })
