/** A product's optional details and its packs as the text fields of a form: from the record into the fields, and back. */
import type { RecordId } from '@/core/records/record'
import { type MoneyAmount, parseFilled, toDecimalString } from '@/core/values/money'
import { formatNumber } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
import { roundQty, sameUnit, type UnitName } from '@/core/values/units'
import { isMostlyPart } from './anotherUnit'
import { MAX_PER_PACK, type PackInput, PIECE, type ProductPack } from './packs'
import type { Product } from './product'
import type { ProductInput } from './productInput'

const EXTRAS = ['barcode', 'code', 'categoryId', 'supplierId', 'note'] as const

export type ProductExtras = Readonly<Record<(typeof EXTRAS)[number], string>>

export function productExtras(product?: Product | null): ProductExtras {
  return Object.fromEntries(EXTRAS.map((field) => [field, product?.[field] ?? ''])) as ProductExtras
}

/** Whoever may not deal with suppliers does not name one either, and so leaves the stored one as it is. */
export function productExtrasInput(
  { barcode, code, note, categoryId, supplierId }: ProductExtras,
  { supplier }: { readonly supplier: boolean },
): Omit<ProductInput, 'name'> {
  return {
    barcode,
    code,
    note,
    categoryId: categoryId || undefined,
    ...(supplier && { supplierId: supplierId || undefined }),
  }
}

/** One pack as it is typed. */
export type PackRow = {
  /** Tells the rows apart while the form is open. */
  readonly key: RecordId
  readonly unit: string
  /** How many base units it holds. Of a part of the base unit, how many that one holds. */
  readonly per: string
  /** Empty where it follows from the price of the base unit. */
  readonly price: string
  /** What it costs unless another price is typed. Without one, it follows from the base unit. */
  readonly proposed?: string
  readonly barcode: string
  /** The pack that it shows. Its texts are rounded: those that are left alone stand for the very figures. */
  readonly stored?: ProductPack
}

/** Whether it is a part of the base unit. */
export const isPartRow = ({ stored }: Pick<PackRow, 'stored'>) => (stored?.per ?? 1) < 1

const sizeText = ({ per }: ProductPack) => String(per < 1 ? roundQty(1 / per) : per)

export function packRows(product: Pick<Product, 'packs'> | null | undefined, decimals: number): PackRow[] {
  return (product?.packs ?? []).map((stored) => ({
    key: `p-${stored.unit}`,
    unit: stored.unit,
    per: sizeText(stored),
    price: stored.price === undefined ? '' : toDecimalString(stored.price, decimals),
    barcode: stored.barcode ?? '',
    stored,
  }))
}

/** What a row lacks that somebody has begun: nothing that he typed may vanish with the save. */
export function packRowsProblem(rows: readonly PackRow[], baseUnit: UnitName): string | null {
  const names = [baseUnit]
  for (const row of rows) {
    const unit = row.unit.trim()
    const isBegun = [unit, row.per, row.price, row.barcode].some((text) => text.trim())
    if (!isBegun) continue
    if (!unit) return 'اكتب اسم العبوة، أو أزلها.'
    if (unit === baseUnit) {
      const wayOut =
        unit === PIECE
          ? 'تبيع بها من غير عبوة، فأزل هذه العبوة.'
          : `لتبيع بما فيها، اجعل الوحدة «${PIECE}»، و«${unit}» عبوة.`
      return `«${unit}» هي وحدة الصنف نفسها. ${wayOut}`
    }
    const size = parseQty(row.per)
    const [small, large] = isPartRow(row) ? [unit, baseUnit] : [baseUnit, unit]
    if (size <= 1) return `كم «${small}» في «${large}»؟ اكتب عددًا أكبر من 1، أو أزل العبوة.`
    if (size > MAX_PER_PACK)
      return `أكثر ما في العبوة ${formatNumber(MAX_PER_PACK)}. اجعل الوحدة أكبر من «${baseUnit}».`
    // One that was stored before may stay.
    if (sameUnit(unit, PIECE) && !row.stored && isMostlyPart(unit, baseUnit)) {
      return `«${unit}» أصغر من «${baseUnit}». اجعل الوحدة «${unit}»، و«${baseUnit}» عبوة.`
    }
    if (names.includes(unit)) return `عندك عبوتان باسم «${unit}». غيّر اسم إحداهما، أو أزلها.`
    names.push(unit)
  }
  return null
}

/** The row of a pack that costs this much unless another price is typed. Without one, it goes on following from the base unit. */
export const proposing = (row: PackRow, price: MoneyAmount | undefined, decimals: number): PackRow =>
  price ? { ...row, proposed: toDecimalString(price, decimals) } : row

/** A row without a name, or of a single unit, is no pack. */
export function packsInput(rows: readonly PackRow[], decimals: number): PackInput[] {
  return rows.flatMap((row) => {
    const { stored } = row
    const [unit, held] = [row.unit.trim(), parseQty(row.per)]
    if (!unit || held <= 1) return []
    const price = parseFilled(row.price || (row.proposed ?? ''), decimals, stored?.price)
    const barcode = row.barcode.trim()
    const typed = isPartRow(row) ? 1 / held : held
    return {
      unit,
      per: stored && row.per === sizeText(stored) ? stored.per : typed,
      ...(price > 0 && { price }),
      // An empty one says that he has removed it.
      ...((barcode || stored?.barcode) && { barcode }),
    }
  })
}
