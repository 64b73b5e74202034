/** Quantities as people say them: "كيلو ونص", "2 كيلو الا ربع", "كيلوين", "خمسة وعشرين حبة". */
import { normalizeArabic } from './arabicText'
import { toLatinDigits } from './typedNumbers'
import { convert, type Quantity, roundQty, sameUnit, UNIT_BY_KEY, type UnitName, unitOf } from './units'

export type SpokenQuantity = { readonly qty: Quantity; readonly unit?: UnitName }

function valuesByKey(rows: readonly (readonly [number, ...string[]])[]): ReadonlyMap<string, number> {
  return new Map(
    rows.flatMap(([value, ...words]) => words.map((word) => [normalizeArabic(word), value] as const)),
  )
}

const NUMBER_WORDS = valuesByKey([
  [1, 'واحد', 'واحدة', 'وحدة'],
  [2, 'زوز', 'اثنين', 'اتنين', 'ثنين', 'اثنان'],
  [3, 'ثلاثة', 'تلاتة', 'ثلاث', 'تلات'],
  [4, 'أربعة', 'أربع'],
  [5, 'خمسة', 'خمس'],
  [6, 'ستة', 'ست'],
  [7, 'سبعة', 'سبع'],
  [8, 'ثمانية', 'تمنية', 'ثمان', 'تمن'],
  [9, 'تسعة', 'تسع'],
  [10, 'عشرة', 'عشر'],
  [20, 'عشرين'],
  [30, 'ثلاثين', 'تلاتين'],
  [40, 'أربعين'],
  [50, 'خمسين'],
  [60, 'ستين'],
  [70, 'سبعين'],
  [80, 'ثمانين', 'تمانين'],
  [90, 'تسعين'],
  [100, 'مية', 'مائة', 'مئة'],
  [200, 'ميتين', 'مئتين', 'مائتين', 'مئتان'],
  [300, 'تلتمية', 'ثلاثمية', 'ثلاثمائة', 'ثلثمائة'],
  [400, 'ربعمية', 'أربعمية', 'أربعمائة'],
  [500, 'خمسمية', 'خمسمائة'],
  [600, 'ستمية', 'ستمائة'],
  [700, 'سبعمية', 'سبعمائة'],
  [800, 'تمنمية', 'ثمانمية', 'ثمانمائة'],
  [900, 'تسعمية', 'تسعمائة'],
  [1000, 'ألف'],
])

const FRACTION_WORDS = valuesByKey([
  [1 / 2, 'نص', 'نصف'],
  [1 / 4, 'ربع'],
  [1 / 3, 'تلت', 'ثلث'],
  [2 / 3, 'تلتين', 'ثلثين', 'ثلثان'],
])

const AND = 'و'
const EXCEPT = 'الا'

/** What has been understood of the words so far. */
type Reading = {
  number?: number
  /** A fraction said before anything else, as in "نص كيلو". */
  leadingFraction?: number
  unit?: UnitName
  afterAnd?: boolean
  afterExcept?: boolean
}

/** Null where no quantity above zero is said. */
export function parseQuantity(input: string | number | null | undefined): SpokenQuantity | null {
  if (typeof input === 'number') return Number.isFinite(input) && input > 0 ? { qty: roundQty(input) } : null

  const reading: Reading = {}
  for (const word of wordsOf(input ?? '')) readWord(reading, word)

  const total = totalOf(reading)
  if (total <= 0) return null
  return reading.unit ? { qty: roundQty(total), unit: reading.unit } : { qty: roundQty(total) }
}

/** Here a comma parts two words; it does not group digits. */
function wordsOf(text: string): string[] {
  const spaced = toLatinDigits(text)
    .replaceAll('٫', '.')
    .replace(/[،,]/g, ' ')
    .replace(/\d(?=[^\d\s.])/g, '$& ')
  return spaced.match(/\S+/g) ?? []
}

function readWord(reading: Reading, word: string): void {
  let key = normalizeArabic(word)
  if (key === AND || hasJoinedAnd(key)) {
    reading.afterAnd = true
    key = key.slice(AND.length)
    if (!key) return
  }

  if (key === EXCEPT) reading.afterExcept = true
  else if (readFigure(reading, key)) reading.afterAnd = false
  else if (!reading.unit) readUnit(reading, key, word)
}

/** True of "ونص" and "وعشرين"; "واحد" and "ورقة" merely begin with the letter. */
function hasJoinedAnd(key: string): boolean {
  if (!key.startsWith(AND) || NUMBER_WORDS.has(key) || UNIT_BY_KEY.has(key)) return false
  const rest = key.slice(AND.length)
  return FRACTION_WORDS.has(rest) || NUMBER_WORDS.has(rest) || /^\d/.test(rest)
}

/** Takes in digits, a fraction or a number word, and tells whether the word was one. */
function readFigure(reading: Reading, key: string): boolean {
  const fraction = FRACTION_WORDS.get(key)
  const spelled = NUMBER_WORDS.get(key)
  const soFar = reading.number ?? 0
  if (fraction) readFraction(reading, fraction)
  else if (spelled) reading.number = soFar + spelled
  else if (/^\d+(\.\d+)?$/.test(key)) reading.number = Number(key) + (reading.afterAnd ? soFar : 0)
  else return false
  return true
}

/** Without a number it counts from one: "كيلو ونص" is one and a half. */
function readFraction(reading: Reading, fraction: number): void {
  if (reading.afterExcept) {
    reading.number = (reading.number ?? 1) - fraction
    reading.afterExcept = false
  } else if (reading.afterAnd || reading.unit || reading.number !== undefined) {
    reading.number = (reading.number ?? 1) + fraction
  } else {
    reading.leadingFraction = fraction
  }
}

function readUnit(reading: Reading, key: string, word: string): void {
  const dual = unitOfDual(key)
  if (dual) reading.number = (reading.number ?? 0) + 2
  // An unknown word is a unit only after a figure: "3 علب", but not "هات 3".
  reading.unit = dual ?? unitOf(key)?.label ?? (hasFigure(reading) ? word : undefined)
}

/** "كيلوين" is two of "كيلو", and "حبتين" two of "حبة". */
function unitOfDual(key: string): UnitName | undefined {
  if (key.length < 4 || !key.endsWith('ين')) return undefined
  const stem = key.slice(0, -2)
  return (UNIT_BY_KEY.get(stem) ?? UNIT_BY_KEY.get(stem.replace(/ت$/, 'ه')))?.label
}

function hasFigure({ number, leadingFraction }: Reading): boolean {
  return number !== undefined || leadingFraction !== undefined
}

/** A known unit alone is one of it. */
function totalOf(reading: Reading): number {
  if (hasFigure(reading)) return (reading.number ?? 0) + (reading.leadingFraction ?? 0)
  return reading.unit ? 1 : 0
}

/** The price of one `unit`, not rounded, from a price for `per` ("5 كيلو"); null where they don't convert. */
export function pricePer(price: number, per: string | undefined, unit: UnitName | undefined): number | null {
  if (!per?.trim() || sameUnit(per, unit)) return price
  const said = parseQuantity(per) ?? { qty: 1, unit: per.trim() }
  const count = convert(said.qty, said.unit ?? unit, unit)
  return count !== null && count > 0 ? price / count : null
}
