/** The sizes of a dish. Each is a product of its own, so that it has a price and a recipe. */
import { batchMenuRow } from '@/books/food/menu'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { NO_SUCH_PRODUCT } from '@/core/catalogue/product'
import { scaleRecipe } from '@/core/catalogue/recipes'
import { cleanText, newId, type RecordId } from '@/core/records/record'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { LedgerRefusal } from '@/core/values/refusal'
import { storedRow } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'
import { plannedProduct } from './saveProduct'

type NewSize = {
  /** The dish. */
  readonly baseId: RecordId
  readonly label: string
  readonly price: MoneyAmount
  /** What the dish's own size is called from now on, where it was the only one. */
  readonly baseLabel?: string
  /** A size whose recipe this one takes over, each ingredient times the factor. */
  readonly recipeFrom?: RecordId
  readonly factor?: number
  /** A form gives the id that it made when it opened, so that a second press adds no second size. */
  readonly id?: RecordId
}

const USUAL_SIZE = 'عادي'

/** Gives the id of the product that is sold as this size. */
export function addMenuSize({ baseId, recipeFrom = '', factor = 1, id = newId(), ...size }: NewSize) {
  return inTurn(async (): Promise<RecordId> => {
    requireUid()
    const dish = storedRow('catalog', baseId)
    if (!dish) throw new LedgerRefusal(NO_SUCH_PRODUCT)
    const label = cleanText(size.label)
    if (!label) throw new LedgerRefusal('اكتب اسم الحجم (صغير، وسط، كبير).')

    const { sizes = [{ label: cleanText(size.baseLabel) ?? USUAL_SIZE, productId: baseId }] } =
      storedRow('menu', baseId) ?? {}
    if (sizes.some(({ productId }) => productId === id)) return id
    if (sizes.some((other) => other.label === label))
      throw new LedgerRefusal(`الحجم «${label}» موجود من قبل.`)

    const product = await plannedProduct({
      id,
      name: `${dish.name} ${label}`,
      categoryId: dish.categoryId,
      unit: dish.unit,
      salePrice: Math.max(0, roundHalfUp(size.price)),
      recipe: scaleRecipe(storedRow('catalog', recipeFrom)?.recipe, factor),
    })
    await together((writes) => {
      product.write(writes)
      batchMenuRow(writes, baseId, { sizes: [...sizes, { label, productId: id }] })
    })
    return id
  })
}

/** Replaces the target's recipe by the source's, each ingredient times the factor. */
export function copySizeRecipe(targetId: RecordId, sourceId: RecordId, factor: number): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const [target, source] = [storedRow('catalog', targetId), storedRow('catalog', sourceId)]
    if (!target || !source) throw new LedgerRefusal(NO_SUCH_PRODUCT)
    const recipe = scaleRecipe(source.recipe, factor)
    if (!recipe) throw new LedgerRefusal(`ليس لـ«${source.name}» مكونات لنسخها.`)
    const { write } = await plannedProduct({ id: targetId, name: target.name, recipe })
    await together(write)
  })
}
