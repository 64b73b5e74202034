/** Units of measure. They are free text on products and lines; this knows the common ones behind the words. */
import { normalizeArabic } from './arabicText'
import { roundTo } from './numbers'

/** A plain number, not scaled, with at most 6 decimal places. Only a part of a unit, as a can of its carton, has more. */
export type Quantity = number

/** A unit as it was typed or said. */
export type UnitName = string

export type Dimension = 'mass' | 'volume' | 'piece' | 'slice' | 'leaf'

export type UnitInfo = {
  readonly dim: Dimension
  /** How many grams, millilitres or single pieces one of this unit holds. */
  readonly factor: number
  readonly label: UnitName
}

type Word = UnitName | null | undefined

// biome-ignore format: one unit to a row
const KNOWN_UNITS: readonly (readonly [Dimension, factor: number, label: UnitName, ...alsoSaid: UnitName[]])[] = [
  ['mass', 1, 'غرام', 'غرامات', 'جرام', 'جرامات', 'غ', 'غم', 'جم', 'g', 'gr', 'gram', 'grams'],
  ['mass', 1000, 'كيلو', 'كيلوات', 'كيلوهات', 'كغ', 'كجم', 'كلغ', 'كيلوغرام', 'كيلوجرام', 'كيلو غرام', 'كيلو جرام',
    'kg', 'kilo', 'kilos'],
  ['mass', 1_000_000, 'طن', 'أطنان', 'ton'],
  ['volume', 1, 'مل', 'ملل', 'ملي', 'مللي', 'ميلي', 'مليلتر', 'ملليلتر', 'ml'],
  ['volume', 1000, 'لتر', 'ليتر', 'لترات', 'ليترات', 'l', 'liter', 'litre'],
  ['piece', 1, 'حبة', 'حبات', 'قطعة', 'قطع', 'piece', 'pcs', 'pc'],
  ['piece', 12, 'دزينة', 'دزينات', 'دستة', 'درزن'],
  ['piece', 1, 'طرف', 'أطراف'],
  ['piece', 1, 'رغيف', 'أرغفة'],
  ['piece', 1, 'خبزة', 'خبزات'],
  ['piece', 1, 'صحن', 'صحون', 'صحنين'],
  ['slice', 1, 'شريحة', 'شرائح'],
  ['leaf', 1, 'ورقة', 'ورقات', 'أوراق'],
]

/** The known units by the matching key of each of their words. */
export const UNIT_BY_KEY: ReadonlyMap<string, UnitInfo> = new Map(
  KNOWN_UNITS.flatMap(([dim, factor, label, ...alsoSaid]) => {
    const unit = { dim, factor, label }
    return [label, ...alsoSaid].map((word) => [normalizeArabic(word), unit] as const)
  }),
)

const OFFERED_TOGETHER: Record<Dimension, readonly UnitName[]> = {
  mass: ['كيلو', 'غرام'],
  volume: ['لتر', 'مل'],
  piece: ['حبة', 'دزينة'],
  slice: [],
  leaf: [],
}

function quantityTo(places: number, value: number): Quantity {
  const rounded = roundTo(value, places)
  return Number.isFinite(rounded) ? rounded : 0
}

export const roundQty = (value: number): Quantity => quantityTo(6, value)

/** Without binary dust, but so fine that three thirds of something dear are worth the whole. */
export const exactQty = (value: number): Quantity => quantityTo(12, value)

/** The matching key without its article, as in "بالكيلو", "للكيلو" and "الكيلو". */
function bareKey(word: Word): string {
  return normalizeArabic(word ?? '').replace(/^(بال|لل|ال)(?=..)/, '')
}

export function unitOf(word: Word): UnitInfo | null {
  return UNIT_BY_KEY.get(normalizeArabic(word ?? '')) ?? UNIT_BY_KEY.get(bareKey(word)) ?? null
}

/** The usual word for a known unit; any other stays as it was typed. */
export function unitLabel(word: Word): UnitName | undefined {
  return unitOf(word)?.label ?? (word?.trim() || undefined)
}

/** "كرتون", "كرتونة" and "كرتونات" are one word. */
const stemOf = (word: Word) => bareKey(word).replace(/^(...+?)(ه|ات)$/, '$1')

/** Two blanks are the same unit. */
export function sameUnit(a: Word, b: Word): boolean {
  // Years of moves name the same pack.
  if (a === b) return true
  const [unitA, unitB] = [unitOf(a), unitOf(b)]
  if (unitA || unitB) return unitA?.dim === unitB?.dim && unitA?.factor === unitB?.factor
  return stemOf(a) === stemOf(b)
}

/** Null where the two cannot be measured in each other. A quantity without a unit passes as it is. */
export function convert(qty: number, from: Word, to: Word): Quantity | null {
  if (!Number.isFinite(qty)) return null
  if (!from?.trim()) return qty

  const [source, target] = [unitOf(from), unitOf(to)]
  if (!source && !target) return sameUnit(from, to) ? qty : null
  if (!source || source.dim !== target?.dim) return null
  return roundQty((qty * source.factor) / target.factor)
}

/** The word itself, then the units that a form offers beside it. */
export function compatibleUnits(word: Word): UnitName[] {
  const typed = word?.trim()
  if (!typed) return []
  const unit = unitOf(typed)
  const offered = unit ? OFFERED_TOGETHER[unit.dim] : []
  return [typed, ...offered.filter((other) => !sameUnit(other, typed))]
}

/** Grams for kilos, and nothing for what is counted in the smallest that a form offers. */
export function smallerUnitOf(word: Word): UnitName | undefined {
  return compatibleUnits(word).find((other) => (convert(1, word, other) ?? 0) > 1)
}

/** The unit in which stock of such goods is counted, in whatever unit they were bought. */
export function stockUnitFor(word: Word): UnitName | undefined {
  const unit = unitOf(word)
  if (!unit) return unitLabel(word)
  if (unit.dim === 'mass') return 'كغ'
  if (unit.dim === 'volume') return 'لتر'
  return unit.label === 'طرف' || unit.factor !== 1 ? 'حبة' : unit.label
}
