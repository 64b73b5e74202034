/** Saving a style, with a product of its own for each size and colour. */

import { productDeletion, putReferences } from '@/books/catalogue/deleteProducts'
import { categoryNamed, type PlannedProduct, plannedProduct } from '@/books/catalogue/saveProduct'
import { refuseUntilMovesArrive } from '@/books/frame/arrival'
import { putRebuilt } from '@/books/frame/putEdited'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { type Product, roundStock } from '@/core/catalogue/product'
import { renamedCell, renamingsOf } from '@/core/catalogue/renamings'
import { cleanSize } from '@/core/catalogue/sizes'
import {
  cellKey,
  isStyleChanged,
  type ProductStyle,
  type SizeAndColour,
  type StyleVariant,
  styleIndex,
  styleProblem,
  variantName,
  variantsOf,
  wantedCells,
} from '@/core/catalogue/styles'
import { NO_ROWS } from '@/core/records/lists'
import { cleanName, cleanText, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { isEqual } from '@/core/records/unchanged'
import { referencePatches } from '@/core/stock/productReferences'
import { movesGoods } from '@/core/stock/stockMove'
import { isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { changedElsewhere, LedgerRefusal, refuseIf } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { productNow } from '@/store/views/kept/products'
import { batchMerge } from '@/store/writes/batch'
import { addToList, takeFromList } from '@/store/writes/fieldValues'
import { requireUid } from '@/store/writes/paths'

export type StyleInput = Pick<
  ProductStyle,
  'name' | 'sizes' | 'colours' | 'season' | 'categoryId' | 'lowAt'
> & {
  /** Of a stored style. */
  readonly id?: RecordId
  /** For a new one: made by the form when it opens, so that a second press makes no second style. */
  readonly givenId?: RecordId
  /** Puts it into the category of this name, which is made where there is none. */
  readonly categoryName?: string
  /** The stored style as the form found it. One that was changed since is not overwritten. */
  readonly opened?: ProductStyle
  /** Of the new sizes and colours. */
  readonly price: MoneyAmount
  /** The price is that of the sizes and colours there were, too. */
  readonly priceAll?: boolean
  /** Of the new sizes and colours only. */
  readonly cost?: MoneyAmount
}

export type SavedStyle = {
  readonly id: RecordId
  /** The products made for new sizes and colours, and those that went with dropped ones. */
  readonly created: readonly RecordId[]
  readonly removed: readonly RecordId[]
}

export function saveStyle({ categoryName, ...typed }: StyleInput): Promise<SavedStyle> {
  return inTurn(async () => {
    requireUid()
    const category = categoryNamed(categoryName)
    const input = category ? { ...typed, categoryId: category.id } : typed
    const stored = storedRow('styles', input.id ?? input.givenId ?? '')
    const style = styleOf(input, stored)
    refuseIf(styleProblem(style))
    if (!(input.price >= 0)) throw new LedgerRefusal('اكتب سعر البيع.')
    if (input.id) refuseUntilMovesArrive('styles', 'purchases', 'invoices')
    if (input.id && !stored) throw new LedgerRefusal('هذا الصنف غير موجود. ربما حُذف من جهاز آخر.')
    if (input.opened && stored && isStyleChanged(input.opened, stored)) throw changedElsewhere()

    const wanted = new Map(wantedCells(style.sizes, style.colours).map((cell) => [cellKey(cell), cell]))
    const { kept, dropped } = sortedCells(stored, style, wanted)
    refuseIf(droppedProblem(dropped, wanted.size > kept.size))
    const change = { input, style, stored }
    const variants: StyleVariant[] = []
    const edited: PlannedProduct[] = []
    const made: PlannedProduct[] = []
    for (const [key, cell] of wanted) {
      const before = kept.get(key)
      const planned = before ? await editedProduct(before, cell, change) : await newProduct(cell, change)
      if (planned) (before ? edited : made).push(planned)
      const productId = before?.product.id ?? planned?.id
      // Where a product was merged into this one, the cell still says whose it was.
      const told = { ...before?.variant, size: undefined, colour: undefined }
      if (productId) variants.push(withoutAbsent({ ...told, productId, ...cell }))
    }

    const removed = dropped.map(({ productId }) => productId)
    const patches = referencePatches(getData(), new Set(removed))
    await together((writes) => {
      category?.write(writes)
      putStyle(writes, { ...style, variants }, stored)
      for (const { write } of [...edited, ...made]) write(writes)
      for (const { productId } of dropped) productDeletion(productId)(writes)
      for (const { after } of patches) if (after.row.id !== style.id) putReferences(writes, after)
    })
    return { id: style.id, created: made.map(({ id }) => id), removed }
  })
}

function styleOf(input: StyleInput, stored: ProductStyle | undefined): ProductStyle {
  const { lowAt = Number.NaN } = input
  return withoutAbsent({
    ...stored,
    id: stored?.id ?? input.givenId ?? newId(),
    name: cleanName(input.name),
    categoryId: cleanText(input.categoryId),
    season: cleanText(input.season),
    sizes: input.sizes.map(cleanSize).filter(Boolean),
    colours: input.colours.flatMap((colour) => cleanText(colour) ?? NO_ROWS),
    variants: NO_ROWS,
    lowAt: lowAt >= 0 ? lowAt : undefined,
    createdAt: stored?.createdAt ?? isoTime(),
  })
}

/** Another phone may be adding its own: of each list, only what has another place by now is taken out and put in anew. */
function putStyle(writes: WriteBatch, style: ProductStyle, stored: ProductStyle | undefined): void {
  const { sizes, colours, variants } = stored ?? style
  putRebuilt(writes, 'styles', { ...style, sizes, colours, variants }, stored)
  if (!stored) return
  for (const list of ['sizes', 'colours', 'variants'] as const) {
    const before: readonly (string | StyleVariant)[] = stored[list]
    const moved = before.findIndex((item, at) => !isEqual(item, style[list][at]))
    const from = moved < 0 ? before.length : moved
    const [gone, come] = [before.slice(from), style[list].slice(from)]
    if (gone.length > 0) batchMerge(writes, 'styles', style.id, { [list]: takeFromList(...gone) })
    if (come.length > 0) batchMerge(writes, 'styles', style.id, { [list]: addToList(...come) })
  }
}

type DroppedCell = StyleVariant & { readonly product: Product }

/** The `variant` is as it is stored, and absent where the style had left the product out. */
type KeptCell = { readonly product: Product; readonly variant: StyleVariant | undefined }

/**
 * What there is of the sizes and colours that are wanted, also under an old name, and the cells that go. One whose product was
 * deleted is neither, nor one that two phones have left behind: its size and colour had gone before, and its product stands by itself.
 */
function sortedCells(
  stored: ProductStyle | undefined,
  style: ProductStyle,
  wanted: ReadonlyMap<string, SizeAndColour>,
) {
  const kept = new Map<string, KeptCell>()
  const dropped: DroppedCell[] = []
  if (!stored) return { kept, dropped }

  const renamings = renamingsOf(stored, style)
  const had = new Set(wantedCells(stored.sizes, stored.colours).map(cellKey))
  for (const variant of variantsOf(stored)) {
    const product = productNow(variant.productId)
    if (!product) continue
    const key = cellKey(renamedCell(variant, renamings))
    if (wanted.has(key)) kept.set(key, { product, variant })
    else if (had.has(cellKey(variant))) dropped.push({ ...variant, product })
  }
  for (const [key, { size, colour }] of wanted) {
    const product = kept.has(key) ? undefined : leftOut(variantName(stored.name, size, colour), stored)
    const variant = stored.variants.find(({ productId }) => productId === product?.id)
    if (product) kept.set(key, { product, variant })
  }
  return { kept, dropped }
}

/** Where two phones change the sizes, unseen by each other, one of them may leave the style without the other's product. */
function leftOut(name: string, { categoryId }: ProductStyle): Product | undefined {
  const { catalog, styles = NO_ROWS } = getData()
  const isOfStyle = (product: Product) =>
    product.name === name && product.trackStock && product.categoryId === categoryId
  const found = catalog?.find((product) => isOfStyle(product) && !styleIndex(styles).has(product.id))
  return found && productNow(found.id)
}

/** Goods that are there, or were, keep their place. Where others came, one of them may have been meant as its new name. */
function droppedProblem(dropped: readonly DroppedCell[], hasNew: boolean): string | null {
  if (dropped.length === 0) return null
  const advice = hasNew ? ' ولتصحيح اسم، غيّره وحده واحفظ، ثم أضف غيره.' : ''
  const moved = productsWithHistory()
  for (const { product, size, colour } of dropped) {
    const label = [size && `المقاس ${size}`, colour && `اللون ${colour}`].filter(Boolean).join(' و')
    const stock = product.trackStock ? roundStock(product.stock) : 0
    if (stock !== 0) {
      return `${label || product.name}: في المخزون منه ${stock}، فلا يمكن حذفه قبل بيعه أو تصحيح كميته.${advice}`
    }
    if (moved.has(product.id)) {
      return `${label || product.name}: له حركة في الدفتر، فلا يُحذف من الصنف.${advice}`
    }
  }
  return null
}

function productsWithHistory(): ReadonlySet<RecordId | undefined> {
  const { stockMoves = NO_ROWS, purchases = NO_ROWS, invoices = NO_ROWS } = getData()
  const found = new Set<RecordId | undefined>()
  for (const move of stockMoves) if (movesGoods(move)) found.add(move.productId)
  for (const { items } of [...purchases, ...invoices]) for (const { productId } of items) found.add(productId)
  return found
}

type StyleChange = {
  readonly input: StyleInput
  readonly style: ProductStyle
  readonly stored: ProductStyle | undefined
}

/** Nothing where the product says all this already. */
function editedProduct(
  { product, variant }: KeptCell,
  { size, colour }: SizeAndColour,
  { input, style, stored }: StyleChange,
): Promise<PlannedProduct> | undefined {
  const { id, salePrice, lowStockAt } = product
  const { categoryId, lowAt } = style
  const given = variantName(style.name, size, colour)
  // A name that was typed for this one product alone holds until the style gives it another.
  const hadSame = variant && stored && given === variantName(stored.name, variant.size, variant.colour)
  const name = hadSame ? product.name : given
  const price = priceOf(input.price)
  const changes = {
    ...(product.categoryId !== categoryId && { categoryId }),
    // A level that was set for this one product alone holds until the style's own is changed.
    ...(lowAt !== stored?.lowAt && lowAt !== lowStockAt && { lowStockAt: lowAt }),
    ...((input.priceAll || !variant) && price !== salePrice && { salePrice: price }),
  }
  if (name === product.name && Object.keys(changes).length === 0) return undefined
  return plannedProduct({ id, name, ...changes })
}

function newProduct({ size, colour }: SizeAndColour, { input, style }: StyleChange): Promise<PlannedProduct> {
  return plannedProduct({
    name: variantName(style.name, size, colour),
    categoryId: style.categoryId,
    salePrice: priceOf(input.price),
    costPrice: Math.max(0, input.cost ?? 0),
    trackStock: true,
    lowStockAt: style.lowAt,
  })
}

const priceOf = (price = 0) => Math.max(0, roundHalfUp(price))
