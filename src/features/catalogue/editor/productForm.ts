/**
 * The product as its editor shows it, in texts and switches. What was not touched follows the stored product, so that a
 * form opened before another phone's sale or change of price writes neither back.
 */
import { priceOfOne } from '@/core/catalogue/anotherUnit'
import { baseUnitOf, cleanPacks, inPacks, renamedPack } from '@/core/catalogue/packs'
import { type Product, roundStock } from '@/core/catalogue/product'
import {
  type PackRow,
  type ProductExtras,
  packRows,
  packsInput,
  productExtras,
  productExtrasInput,
} from '@/core/catalogue/productForm'
import type { ProductInput } from '@/core/catalogue/productInput'
import { NO_ROWS } from '@/core/records/lists'
import { editedOnto, rowsOnto } from '@/core/records/unchanged'
import type { IsoDay } from '@/core/values/days'
import { parseMoney, parseUnitCost, toDecimalString, unitCostText } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { isTypedZero, parseQty } from '@/core/values/typedNumbers'
import type { UnitName } from '@/core/values/units'
import type { UnitAnswer } from './unitAnswer'

export const PRICES = ['salePrice', 'wholesalePrice', 'costPrice'] as const

export type PriceField = (typeof PRICES)[number]

export type ProductForm = ProductExtras & {
  readonly name: string
  readonly unit: string
  readonly salePrice: string
  readonly costPrice: string
  readonly wholesalePrice: string
  readonly trackStock: boolean
  readonly stock: string
  readonly lowStockAt: string
  readonly expiresAt: IsoDay | undefined
  readonly packs: readonly PackRow[]
  readonly altNames: string
  readonly scientificName: string
  readonly serialized: boolean
  readonly warrantyMonths: string
  /** Takes the place of `categoryId`. */
  readonly categoryName: string
  /** Where another unit is typed for the goods. */
  readonly unitAnswer: UnitAnswer | undefined
}

/** What was typed or chosen since the form was opened. */
export type ProductEdits = Partial<ProductForm> & {
  /** As they stood when `packs` was typed last. */
  readonly packsBefore?: readonly PackRow[]
  /** In what the goods were counted until now, where only he can tell. */
  readonly countedBy?: UnitName
  /** Whether packs of another size had held as many before, too. */
  readonly heldThen?: boolean
  /** Figures as he had typed them before he told for which unit. What he types over one of them speaks of the product's own. */
  readonly typedBefore?: ProductEdits
  /** For which unit he had typed each of them that he was asked of. */
  readonly typedFor?: Readonly<Partial<Record<PriceField | 'stock', UnitName>>>
  /** He is asked how many kilos one of them held. */
  readonly isOfSacks?: boolean
}

/** The fields that not every business, or not every member, is offered. The others stay as they are stored. */
export type OfferedFields = Readonly<
  Record<'cost' | 'wholesale' | 'expiry' | 'packs' | 'otherNames' | 'serials' | 'supplier', boolean>
>

type Setting = { readonly offered: OfferedFields; readonly decimals: number }

const textOf = (figure: number | undefined) => (figure === undefined ? '' : String(roundStock(figure)))

export function formOf(product: Product | undefined, decimals: number): ProductForm {
  const priceOf = (price: number | undefined) => (price ? toDecimalString(price, decimals) : '')
  return {
    ...productExtras(product),
    name: product?.name ?? '',
    unit: product?.unit ?? '',
    salePrice: priceOf(product?.salePrice),
    costPrice: costText(product, decimals),
    wholesalePrice: priceOf(product?.wholesalePrice),
    trackStock: product?.trackStock ?? false,
    // Nobody has looked yet how many there are of goods that were never followed.
    stock:
      product?.trackStock || product?.costAnchor || (product && product.stock > 0)
        ? textOf(product.stock)
        : '',
    lowStockAt: textOf(product?.lowStockAt),
    expiresAt: product?.expiresAt,
    packs: packRows(product, decimals),
    altNames: product?.altNames?.join('، ') ?? '',
    scientificName: product?.scientificName ?? '',
    serialized: product?.serialized ?? false,
    warrantyMonths: textOf(product?.warrantyMonths),
    categoryName: '',
    unitAnswer: undefined,
  }
}

/** What was typed, over the form of now. Of one pack, another phone may have changed the name or price, and this one the barcode. */
export function typedOnto(
  now: ProductForm,
  { packsBefore = now.packs, packs = packsBefore, ...edits }: ProductEdits,
): ProductForm {
  const { countedBy: _countedBy, typedFor: _typedFor, typedBefore: _typedBefore, ...others } = edits
  const { heldThen: _heldThen, isOfSacks: _isOfSacks, ...typed } = others
  const isSame = (one: PackRow, other: PackRow) => one.unit.trim() === other.unit
  const asNow = (row: PackRow) => {
    const before = packsBefore.find(({ key }) => key === row.key)
    const renamed = before && renamedPack(before, packsBefore, now.packs)
    return { ...row, key: renamed?.key ?? row.key }
  }
  const rows = rowsOnto(now.packs, packs.map(asNow), packsBefore.map(asNow), { isSame, edited: editedOnto })
  return { ...now, ...typed, packs: rows }
}

export const packsTyped = ({ packs = NO_ROWS, unit }: ProductEdits, decimals: number) =>
  cleanPacks(packsInput(packs, decimals), baseUnitOf({ unit })) ?? NO_ROWS

/** The typed quantity in words, so that nobody takes 12 pieces for the 12 cartons that he has counted. */
export function stockInPacks(form: ProductForm, decimals: number): string | undefined {
  const packs = packsTyped(form, decimals)
  const qty = parseQty(form.stock)
  return packs.length > 0 && qty > 0 ? inPacks(qty, { unit: form.unit, packs }) : undefined
}

/** What one piece costs where only a pack has a price: its part of the smallest. */
export function priceFromPacks(form: ProductForm, decimals: number): string | undefined {
  const [smallest] = packsTyped(form, decimals)
    .filter(({ price }) => price)
    .sort((a, b) => a.per - b.per)
  const price = smallest?.price && priceOfOne(smallest.price, smallest.per, decimals)
  return price ? toDecimalString(price, decimals) : undefined
}

/** What packs go on selling for while the price of one unit is changed. They stand far below that field. */
export function pricesStaying(form: ProductForm, stored: ProductForm): string | undefined {
  const own = form.packs.filter(({ unit, price }) => unit.trim() && price.trim())
  if (form.salePrice === stored.salePrice || own.length === 0) return undefined
  return `يبقى سعر ${own.map(({ unit, price }) => `«${unit}» ${price}`).join(' و')}.`
}

function costText({ costPrice, costsNothing }: Partial<Product> = {}, decimals: number): string {
  if (costPrice) return unitCostText(costPrice, decimals)
  return costsNothing ? '0' : ''
}

const isBlank = (text: string) => text.trim() === ''

const betweenCommas = (text: string) => text.split(/[،,]/).flatMap((name) => name.trim() || [])

/** A merged product's name may hold a comma of its own. It stays whole until it is typed over. */
function otherNamesIn(text: string, stored: Product['altNames'] = []): string[] {
  const names = betweenCommas(text)
  for (const name of stored) {
    const pieces = betweenCommas(name)
    const at = names.findIndex((_, first) => pieces.every((piece, next) => names[first + next] === piece))
    if (at >= 0) names.splice(at, pieces.length, name)
  }
  return names
}

function inputOf(
  form: ProductForm,
  product: Product | undefined,
  { offered, decimals }: Setting,
): ProductInput {
  const money = (text: string) => parseMoney(text, decimals)
  return {
    ...productExtrasInput(form, { supplier: offered.supplier }),
    name: form.name,
    unit: form.unit,
    salePrice: money(form.salePrice),
    trackStock: form.trackStock,
    lowStockAt: isBlank(form.lowStockAt) ? undefined : parseQty(form.lowStockAt),
    // An emptied field says nothing of what is on the shelf.
    ...(form.trackStock && !isBlank(form.stock) && { stock: parseQty(form.stock) }),
    ...(offered.cost && {
      costPrice: parseUnitCost(form.costPrice, decimals),
      // Of goods on a shelf, a 0 may stand for a cost that their first bill will tell.
      costsNothing: (!form.trackStock && isTypedZero(form.costPrice)) || undefined,
    }),
    ...(offered.wholesale && {
      wholesalePrice: isBlank(form.wholesalePrice) ? undefined : money(form.wholesalePrice),
    }),
    ...(offered.expiry && { expiresAt: form.expiresAt }),
    ...(offered.packs && { packs: packsInput(form.packs, decimals) }),
    ...(offered.otherNames && {
      altNames: otherNamesIn(form.altNames, product?.altNames),
      scientificName: form.scientificName,
    }),
    ...(offered.serials && {
      serialized: form.serialized || undefined,
      warrantyMonths: isBlank(form.warrantyMonths) ? undefined : roundHalfUp(parseQty(form.warrantyMonths)),
    }),
  }
}

/** What saving writes of a stored product: its name, and whatever differs from it. Of a new one, all. */
export function inputToSave(form: ProductForm, product: Product | undefined, setting: Setting): ProductInput {
  const input = inputOf(form, product, setting)
  if (!product) return input
  const stored = inputOf(formOf(product, setting.decimals), product, setting)
  const isChanged = (field: string) =>
    JSON.stringify(Reflect.get(input, field)) !== JSON.stringify(Reflect.get(stored, field))
  const changed = Object.entries(input).filter(([field]) => isChanged(field))
  return { ...Object.fromEntries(changed), name: form.name }
}
