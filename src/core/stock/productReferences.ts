/** The other records that name a product, what is left of each when the product is deleted, and how it gets back in. */
import type { Books, RecordOf } from '@/core/books'
import type { ModifierOption } from '@/core/catalogue/menu'
import { cellKey, type StyleVariant } from '@/core/catalogue/styles'
import { byId, NO_ROWS, type Rows } from '@/core/records/lists'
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
  const stays = (id: RecordId) => !gone.has(id)
  return withoutAbsent({
    ...list,
    prices: prices && pricesWhere(stays, prices),
    packPrices: packPrices && pricesWhere(stays, packPrices),
  })
}

type ByProduct<Price> = Readonly<Record<RecordId, Price>>

const pricesWhere = <Price>(isMeant: (id: RecordId) => boolean, prices: ByProduct<Price>): ByProduct<Price> =>
  Object.fromEntries(Object.entries(prices).filter(([id]) => isMeant(id)))

/** The record as it is by now, with what it had said of the products. */
type Rejoin<Name extends Referrer> = (
  now: RecordOf<Name>,
  before: RecordOf<Name>,
  gone: Gone,
) => RecordOf<Name>

/** Puts back what the deletion took out of these records. Whatever else was changed in them since stays. */
export function referencesBack(before: readonly ReferringRow[], books: Books, gone: Gone): ReferringRow[] {
  return before.flatMap(<Name extends Referrer>({ coll, row }: ReferringRow<Name>) => {
    const now = byId(books[coll] as Rows<RecordOf<Name>>).get(row.id)
    const rejoin = REJOIN[coll] as Rejoin<Name>
    return now ? ({ coll, row: rejoin(now, row as RecordOf<Name>, gone) } as ReferringRow) : []
  })
}

const REJOIN: { readonly [Name in Referrer]: Rejoin<Name> } = {
  catalog: (now, before, gone) => {
    const lines = rejoined(now.recipe?.lines, before.recipe?.lines, gone, productOf)
    return { ...now, recipe: { ...(now.recipe ?? before.recipe), lines } }
  },
  menu: (now, before, gone) => ({ ...now, sizes: rejoined(now.sizes, before.sizes, gone, productOf) }),
  modifierGroups: (now, before, gone) => ({
    ...now,
    options: now.options.map((option) => {
      const { productId = '', qty } = byId(before.options).get(option.id) ?? {}
      return option.productId || !gone.has(productId) ? option : withoutAbsent({ ...option, productId, qty })
    }),
  }),
  styles: (now, before, gone) => {
    const variants = rejoined(now.variants, before.variants, gone, productOf)
    // Whoever saved the style meanwhile has given this size a new product, which stands by itself from now on.
    const back = new Set(variants.filter(({ productId }) => gone.has(productId)).map(cellKey))
    const isReplaced = (variant: StyleVariant) => !gone.has(variant.productId) && back.has(cellKey(variant))
    return { ...now, variants: variants.filter((variant) => !isReplaced(variant)) }
  },
  promotions: (now, before, gone) => {
    const { productIds } = now.scope
    // One that covers something else by now is left to it.
    if (!productIds) return now
    const rejoinedIds = rejoined(productIds, before.scope.productIds, gone, (id) => id)
    return { ...now, scope: { ...now.scope, productIds: rejoinedIds } }
  },
  priceLists: (now, before, gone) => {
    const isGone = (id: RecordId) => gone.has(id)
    return {
      ...now,
      prices: { ...pricesWhere(isGone, before.prices ?? {}), ...now.prices },
      packPrices: { ...pricesWhere(isGone, before.packPrices ?? {}), ...now.packPrices },
    }
  },
}

const productOf = ({ productId }: { readonly productId: RecordId }) => productId

/** The items with those of the products among them, each where it stood. */
function rejoined<Item>(
  now: readonly Item[] = NO_ROWS,
  before: readonly Item[] = NO_ROWS,
  gone: Gone,
  idOf: (item: Item) => RecordId,
): readonly Item[] {
  const listed = new Set(now.map(idOf))
  const items = [...now]
  before.forEach((item, at) => {
    if (gone.has(idOf(item)) && !listed.has(idOf(item))) items.splice(at, 0, item)
  })
  return items
}
