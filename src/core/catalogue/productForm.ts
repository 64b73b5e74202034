/** A product's optional details and its packs as the text fields of a form: from the record into the fields, and back. */
import type { RecordId } from '@/core/records/record'
import { parseMoney, toDecimalString } from '@/core/values/money'
import { parseQty } from '@/core/values/typedNumbers'
import { roundQty } from '@/core/values/units'
import type { PackInput } from './packs'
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
  readonly isPart?: true
  /** Empty where it follows from the price of the base unit. */
  readonly price: string
  readonly barcode: string
}

export function packRows(product: Pick<Product, 'packs'> | null | undefined, decimals: number): PackRow[] {
  return (product?.packs ?? []).map(({ unit, per, price, barcode = '' }, at) => ({
    key: `p${at}`,
    unit,
    ...(per < 1 ? { per: String(roundQty(1 / per)), isPart: true } : { per: String(per) }),
    price: price === undefined ? '' : toDecimalString(price, decimals),
    barcode,
  }))
}

/** A row without a name, or of a single unit, is no pack. */
export function packsInput(rows: readonly PackRow[], decimals: number): PackInput[] {
  return rows.flatMap((row) => {
    const [unit, held, price] = [row.unit.trim(), parseQty(row.per), parseMoney(row.price, decimals)]
    if (!unit || held <= 1) return []
    const barcode = row.barcode.trim()
    return {
      unit,
      per: row.isPart ? 1 / held : held,
      ...(price > 0 && { price }),
      ...(barcode && { barcode }),
    }
  })
}
