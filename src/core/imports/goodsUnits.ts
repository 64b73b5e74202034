/** In which unit a row of a sheet counts goods that the books may count in another. */
import { isNearly, piecesInOne, unitQuestion, unitsInOne } from '@/core/catalogue/anotherUnit'
import { baseUnitOf, PIECE, type ScannedPack } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { areFarApart } from '@/core/values/numbers'
import { sameUnit, type UnitName, unitOf } from '@/core/values/units'
import { barcodeIn } from './goods'
import { type ImportIssue, problem } from './numberCell'
import type { ProductImportRow } from './plannedRows'

/** What a row states of a product. */
export type ProductFields = Omit<ProductImportRow, 'outcome' | 'existingId'>

/** The barcode of a carton is none of the pieces in it, nor is what stands beside it. */
export function asPack({ product, pack }: ScannedPack, fields: ProductFields): ProductFields {
  if (barcodeIn(product.barcode) === fields.barcode) return fields
  return { ...fields, barcode: undefined, unit: fields.unit ?? pack.unit }
}

/** Cartons and loose pieces of the same goods are no sum, and the price of one is not the other's. */
export function firstUnits() {
  const unitOfGoods = new Map<string, UnitName>()
  return (goods: string, fields: ProductFields, issues: ImportIssue[]): ProductFields => {
    const { unit } = fields
    const first = unitOfGoods.get(goods)
    if (!unit || !first || sameUnit(unit, first)) {
      if (unit) unitOfGoods.set(goods, unit)
      return fields
    }
    issues.push(problem(`يعدّه سطر سابق بـ«${first}»، وهذا بـ«${unit}»: تُركت كمية هذا السطر وأسعاره`))
    return withoutFigures(fields)
  }
}

/** The barcode may be the box's as well. */
function withoutFigures({ name, expiresAt, category, scientificName }: ProductFields): ProductFields {
  return { name, expiresAt, category, scientificName }
}

/**
 * A list that still counts in boxes what the books count in strips by now would make 30 strips of 30 boxes, sell each at
 * the price of a box, and drop the box from the product. Another unit is taken where the goods are worth the same in it.
 */
export function inUnitOf(known: Product, fields: ProductFields, issues: ImportIssue[]): ProductFields {
  const { unit, stock, costPrice } = fields
  const isOwn = !unit || sameUnit(unit, baseUnitOf(known))
  const pieces = isOwn && stock && costPrice ? piecesInOne(known, { stock, costPrice }) : undefined
  if (pieces) return { ...fields, unit: known.unit, unitsInOne: pieces }
  if (!unit || sameUnit(unit, known.unit)) return fields
  const isOfPack = known.packs?.some((pack) => sameUnit(pack.unit, unit))
  const units = isOfPack ? undefined : unitsTold(known, unit, fields)
  if (units) return units === 1 ? fields : { ...fields, unitsInOne: units }
  const base = known.unit ? `بـ«${known.unit}»` : 'بالحبة'
  const kept = `محفوظ عندك ${base}، والملف يعدّه بـ«${unit}»: تُركت كميته وأسعاره كما هي`
  issues.push(problem(isOfPack ? kept : `${kept}. غيّر وحدته من صفحة الصنف`))
  // Nor is "حليب كرتون 20" a new name of the milk.
  return { ...withoutFigures(fields), name: known.name }
}

/** No shelf grows by this much between two lists. */
const MANY_TIMES = 3

/**
 * How many of the sheet's unit one of the stored unit was, and 1 for another word. Nothing where its figures don't tell, and
 * would make the goods worth something else.
 */
function unitsTold(
  known: Product,
  unit: UnitName,
  { stock, costPrice, salePrice }: ProductFields,
): number | undefined {
  const units = stock && costPrice ? unitsInOne(known, { stock, costPrice }) : undefined
  if (units && units !== 1) return units
  const isEmpty = !known.stock && !known.costPrice && !known.salePrice
  if (isEmpty || (!known.unit && sameUnit(unit, PIECE))) return 1

  const isSame = (stored: number, stated = 0) => stored > 0 && isNearly(stated, stored)
  if (areFarApart(known.costPrice, costPrice) || areFarApart(known.salePrice, salePrice)) return undefined
  if (!known.unit) {
    const isPriced = Boolean((known.costPrice && costPrice) || (known.salePrice && salePrice))
    const isOnlyNamed =
      !unitQuestion(known, unit, known) && (costPrice || salePrice || !areFarApart(known.stock, stock))
    return isPriced || isOnlyNamed ? 1 : undefined
  }
  // At the same price, "شوال" is another word for "كيس". A piece or a kilo is none for a carton: its price was forgotten.
  const mayBeWord = !unitOf(unit) && (stock ?? 0) < known.stock * MANY_TIMES
  const isAsMany = stock === undefined || stock === known.stock || mayBeWord
  return isAsMany && (isSame(known.costPrice, costPrice) || isSame(known.salePrice, salePrice))
    ? 1
    : undefined
}
