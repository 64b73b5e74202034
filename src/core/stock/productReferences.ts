/** The other records that name a product, and what is left of each when the product is deleted. */
import type { Books, RecordOf } from '@/core/books'
import type { ModifierOption } from '@/core/catalogue/menu'
import { NO_ROWS } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'

type Referrer = 'catalog' | 'menu' | 'modifierGroups' | 'styles' | 'promotions' | 'priceLists'

export type ReferringRow<Name extends Referrer = Referrer> = {
  [Coll in Name]: { readonly coll: Coll; readonly row: RecordOf<Coll> }
}[Name]

/** The fields that name products. A deletion and its undo write these alone, as stock and prices go on changing. */
export const NAMING_FIELDS: Readonly<Record<Referrer, readonly string[]>> = {
  catalog: ['recipe'],
  menu: ['sizes'],
  modifierGroups: ['options'],
  styles: ['variants'],
  promotions: ['scope'],
  priceLists: ['prices', 'packPrices'],
}

export type ReferencePatch = { readonly before: ReferringRow; readonly after: ReferringRow }

type Gone = ReadonlySet<RecordId>

/** The record without the products, or nothing where it names none of them. */
type Strip<Name extends Referrer> = (row: RecordOf<Name>, gone: Gone) => RecordOf<Name> | undefined

export function referencePatches(books: Books, gone: Gone): ReferencePatch[] {
  function patchesOf<Name extends Referrer>(coll: Name, strip: Strip<Name>): ReferencePatch[] {
    const rows = (books[coll] ?? NO_ROWS) as readonly RecordOf<Name>[]
    return rows.flatMap((row) => {
      const stripped = strip(row, gone)
      return stripped ? ({ before: { coll, row }, after: { coll, row: stripped } } as ReferencePatch) : []
    })
  }
  return [
    ...patchesOf('catalog', stripRecipe),
    ...patchesOf('menu', stripSizes),
    ...patchesOf('modifierGroups', stripOptions),
    ...patchesOf('styles', stripVariants),
    ...patchesOf('promotions', stripScope),
    ...patchesOf('priceLists', stripPrices),
  ]
}

/** The items that stay, or nothing where all of them do. */
function shortened<Item extends { readonly productId: RecordId }>(
  items: readonly Item[] | undefined,
  gone: Gone,
): Item[] | undefined {
  const staying = items?.filter(({ productId }) => !gone.has(productId))
  return staying?.length === items?.length ? undefined : staying
}

const stripRecipe: Strip<'catalog'> = (product, gone) => {
  const lines = gone.has(product.id) ? undefined : shortened(product.recipe?.lines, gone)
  return lines && { ...product, recipe: { ...product.recipe, lines } }
}

const stripSizes: Strip<'menu'> = (entry, gone) => {
  const sizes = shortened(entry.sizes, gone)
  return sizes && { ...entry, sizes }
}

const stripVariants: Strip<'styles'> = (style, gone) => {
  const variants = shortened(style.variants, gone)
  return variants && { ...style, variants }
}

/** The option stays on offer; it only takes nothing from stock any more. */
const stripOptions: Strip<'modifierGroups'> = (group, gone) => {
  const namesOne = ({ productId }: ModifierOption) => !!productId && gone.has(productId)
  if (!group.options.some(namesOne)) return undefined
  const options = group.options.map((option) =>
    namesOne(option) ? withoutAbsent({ ...option, productId: undefined, qty: undefined }) : option,
  )
  return { ...group, options }
}

const stripScope: Strip<'promotions'> = (promotion, gone) => {
  const { productIds = NO_ROWS } = promotion.scope
  if (!productIds.some((id) => gone.has(id))) return undefined
  return { ...promotion, scope: { ...promotion.scope, productIds: productIds.filter((id) => !gone.has(id)) } }
}

const stripPrices: Strip<'priceLists'> = (list, gone) => {
  const { prices, packPrices } = list
  if (!Object.keys({ ...prices, ...packPrices }).some((id) => gone.has(id))) return undefined
  const staying = <Price>(byProduct: Readonly<Record<RecordId, Price>>) =>
    Object.fromEntries(Object.entries(byProduct).filter(([id]) => !gone.has(id)))
  return withoutAbsent({
    ...list,
    prices: prices && staying(prices),
    packPrices: packPrices && staying(packPrices),
  })
}
