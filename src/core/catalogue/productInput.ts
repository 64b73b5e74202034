/** How a product as a form, a sheet or the assistant hands it over meets the stored one. */

import { type Cleaners, cleanFlag, cleanReference, editedFields } from '@/core/records/fieldCleaners'
import { cleanName, cleanText, type RecordId } from '@/core/records/record'
import type { IsoTime } from '@/core/values/days'
import { isPositive, roundHalfUp } from '@/core/values/numbers'
import { amountLimitProblem, quantityLimitProblem } from '@/core/values/typedLimits'
import { barcodesOf, cleanPacks, type PackInput } from './packs'
import { type Catalogue, cleanAltNames, cleanScientificName, type Product } from './product'
import { recipeCost } from './recipeCost'
import { cleanRecipe, extraOf, isMadeToOrder, type RecipeInput, usableLines } from './recipes'

type ProductDetails = Pick<
  Product,
  | 'scientificName'
  | 'barcode'
  | 'code'
  | 'categoryId'
  | 'imageId'
  | 'supplierId'
  | 'note'
  | 'costsNothing'
  | 'wholesalePrice'
  | 'unit'
  | 'lowStockAt'
  | 'expiresAt'
  | 'serialized'
  | 'warrantyMonths'
  | 'replaced'
>

/** A detail that is named without a value is cleared; one that is not named stays as it is stored. */
export type ProductInput = ProductDetails &
  Partial<
    Pick<Product, 'id' | 'costPrice' | 'salePrice' | 'trackStock' | 'stock' | 'imported' | 'altNames'>
  > & {
    readonly name: string
    readonly packs?: readonly PackInput[]
    readonly recipe?: RecipeInput | null
  }

type Setting = {
  readonly id: RecordId
  readonly stored: Product | undefined
  readonly catalog: Catalogue
  readonly now: IsoTime
}

const MAX_WARRANTY_MONTHS = 120

const wholeAboveZero = (value: number | undefined) => (isPositive(value) && roundHalfUp(value)) || undefined

const DETAILS: Cleaners<ProductDetails> = {
  scientificName: cleanScientificName,
  barcode: cleanReference,
  code: cleanReference,
  categoryId: cleanText,
  imageId: cleanText,
  supplierId: cleanText,
  note: cleanText,
  costsNothing: cleanFlag,
  wholesalePrice: wholeAboveZero,
  unit: cleanText,
  lowStockAt: (qty) => qty,
  expiresAt: cleanText,
  serialized: cleanFlag,
  warrantyMonths: (months = 0) => wholeAboveZero(Math.min(months, MAX_WARRANTY_MONTHS)),
  replaced: (marks) => marks,
}

/** Why these figures can't be written. Those that the input leaves alone are not asked about. */
export function productLimitProblem({
  salePrice,
  costPrice,
  wholesalePrice,
  stock,
  packs,
  recipe,
}: ProductInput): string | null {
  const most = (figures: readonly number[]) => Math.max(0, ...figures)
  return (
    amountLimitProblem(salePrice ?? 0, 'سعر البيع') ??
    amountLimitProblem(costPrice ?? 0, 'سعر التكلفة') ??
    amountLimitProblem(wholesalePrice ?? 0, 'سعر الجملة') ??
    quantityLimitProblem(stock ?? 0, 'المخزون') ??
    amountLimitProblem(most((packs ?? []).map(({ price }) => Number(price) || 0)), 'سعر العبوة') ??
    quantityLimitProblem(most(usableLines(recipe ?? undefined).map(({ qty }) => qty)), 'مقدار المكوّن') ??
    amountLimitProblem(extraOf(recipe ?? undefined), 'مبلغ المصاريف الأخرى')
  )
}

/** Fields that the input cleared stay in the result without a value, so that the write deletes them. */
export function buildProduct(input: ProductInput, { id, stored, catalog, now }: Setting): Product {
  const product: Product = {
    ...(stored ?? newProductFields(input, now)),
    ...editedFields(DETAILS, input),
    ...('altNames' in input && { altNames: cleanAltNames(input.altNames, stored?.altNames) }),
    ...('recipe' in input && { recipe: cleanRecipe(input.recipe) }),
    id,
    name: cleanName(input.name),
    costPrice: input.costPrice ?? stored?.costPrice ?? 0,
    salePrice: input.salePrice ?? stored?.salePrice ?? 0,
    trackStock: input.trackStock ?? stored?.trackStock ?? false,
  }
  // A unit that takes the name of a pack leaves that pack without one.
  const packs =
    'packs' in input || 'unit' in input
      ? { packs: cleanPacks('packs' in input ? input.packs : product.packs, product.unit) }
      : undefined
  return {
    ...product,
    ...packs,
    ...withoutRetyped({ ...product, ...packs }),
    ...(isMadeToOrder(product) && { costPrice: recipeCost(product, catalog).cost }),
  }
}

/** A code that was typed for the unit or a pack is no longer that of the pack on which it stood before. */
function withoutRetyped(product: Product): Pick<Product, 'packCodes' | 'altNames'> | undefined {
  const typed = barcodesOf(product)
  const { packCodes, altNames } = product
  if (!packCodes?.some(({ barcode }) => typed.includes(barcode))) return undefined
  const left = packCodes.filter(({ barcode }) => !typed.includes(barcode))
  const names = altNames?.filter((name) => !typed.includes(name))
  return { packCodes: left.length > 0 ? left : undefined, altNames: names?.length ? names : undefined }
}

function newProductFields({ stock = 0, imported }: ProductInput, now: IsoTime) {
  return { stock, imported, usageCount: 0, lastUsedAt: now, createdAt: now }
}
