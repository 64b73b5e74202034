/** What the deletion of some products will touch, and how the user is told before he confirms it. */
import type { Books } from '@/core/books'
import { byId, groupBy, groupedByEach, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { counted, NOUNS } from '@/core/values/counted'
import { formatNumber, sumOf } from '@/core/values/numbers'
import type { Product } from './product'
import { documentsOfProduct } from './productDocuments'

/**
 * One row for each id that is found, in the order of the ids. `stock` keeps its sign here, so an
 * oversold product has a negative one; deleteSummary takes the sign away.
 */
export type ProductImpact = {
  readonly product: Product
  /** 0 where it is not tracked. */
  readonly stock: number
  /**
   * Counts invoices and not their lines: one that lists the product twice adds 1.
   */
  readonly invoices: number
  readonly purchases: number
  /** The products made of it that stay. */
  readonly inRecipes: readonly Product[]
  /** How often menus, options, styles, promotions and price lists name it. */
  readonly links: number
}

export type DeleteSummary = {
  /**
   * Products whose stock is anything but 0, the oversold ones included.
   */
  readonly withStock: number
  /**
   * Added up without signs, so that 4 of one product and -2 of another give 6 and do not cancel
   * out.
   */
  readonly units: number
  /** More has gone out of them than there was. */
  readonly areMissing?: boolean
  /**
   * Added up product by product: an invoice that names two of the deleted products counts twice.
   */
  readonly documents: number
  /**
   * Each product once, even where several of its ingredients are deleted.
   */
  readonly recipes: readonly Product[]
  readonly links: number
}

/**
 * A warning exists only where its count is above 0, so a list of them may be empty.
 */
export type DeleteWarning = {
  readonly kind: 'stock' | 'documents' | 'recipes' | 'links'
  readonly text: string
}

type LinkingBooks = Pick<Books, 'menu' | 'modifierGroups' | 'styles' | 'promotions' | 'priceLists'>

/**
 * Books may be absent; the ones that are read here then count as empty.
 */
type ImpactBooks = Pick<Books, 'catalog' | 'invoices' | 'purchases'> & LinkingBooks

/** By the id of each ingredient, what is cooked or put together from it. */
export const madeOf = groupedByEach(({ recipe }: Product) => recipe?.lines.map(({ productId }) => productId))

/** Ids that are not in the catalogue are passed over. */
export function deleteImpact(ids: readonly RecordId[], books: ImpactBooks): ProductImpact[] {
  const { catalog, invoices, purchases } = books
  // Needed to tell which dishes stay: one that is deleted along with its ingredient is not
  // reported as touched.
  const going = new Set(ids)
  // Gathered once for all ids. Each id is grouped under itself, so the length of its group is the
  // number of places that name it.
  const links = groupBy(linkedIds(books), (id) => id)
  return ids.flatMap((id) => {
    const product = byId(catalog).get(id)
    // flatMap drops the empty list, and takes the plain object below as one row.
    if (!product) return []
    return {
      product,
      stock: product.trackStock ? product.stock : 0,
      invoices: documentsOfProduct(id, invoices).length,
      purchases: documentsOfProduct(id, purchases).length,
      inRecipes: (madeOf(catalog).get(id) ?? NO_ROWS).filter((made) => !going.has(made.id)),
      links: links.get(id)?.length ?? 0,
    }
  })
}

/** A product's id once for each place that names it. */
function linkedIds({ menu, modifierGroups, styles, promotions, priceLists }: LinkingBooks): RecordId[] {
  // Sizes, options and variants count each time they name the product. A promotion counts once
  // however often it repeats an id, and a price list once even if it has both a price and pack
  // prices for it, because the two sets of keys are merged.
  return [
    ...(menu ?? NO_ROWS).flatMap(({ sizes = NO_ROWS }) => sizes.map(({ productId }) => productId)),
    ...(modifierGroups ?? NO_ROWS).flatMap(({ options }) =>
      options.flatMap(({ productId }) => productId ?? []),
    ),
    ...(styles ?? NO_ROWS).flatMap(({ variants }) => variants.map(({ productId }) => productId)),
    ...(promotions ?? NO_ROWS).flatMap(({ scope }) => [...new Set(scope.productIds)]),
    ...(priceLists ?? NO_ROWS).flatMap(({ prices, packPrices }) => Object.keys({ ...prices, ...packPrices })),
  ]
}

export function deleteSummary(impacts: readonly ProductImpact[]): DeleteSummary {
  // `areMissing` holds only if every product is below 0: stocks of -2 and 4 give false. For an
  // empty list `every` gives true, which does no harm, as `withStock` is then 0 and deleteWarnings
  // drops the stock sentence.
  return {
    withStock: impacts.filter(({ stock }) => stock !== 0).length,
    units: sumOf(impacts, ({ stock }) => Math.abs(stock)),
    areMissing: impacts.every(({ stock }) => stock < 0),
    documents: sumOf(impacts, ({ invoices, purchases }) => invoices + purchases),
    recipes: [...new Set(impacts.flatMap(({ inRecipes }) => inRecipes))],
    links: sumOf(impacts, ({ links }) => links),
  }
}

const MOST_RECIPES = 3

/** `single` where one product is meant. */
export function deleteWarnings(summary: DeleteSummary, single: boolean): DeleteWarning[] {
  const { withStock, areMissing, documents, recipes, links } = summary
  const units = formatNumber(summary.units)
  // Picks the wording for one product or for several by the caller's flag. `areMissing` changes
  // only the wording for one.
  const say = (one: string, several: string) => (single ? one : several)
  // The order here is the order in which the user reads them. All four texts are built first, even
  // those with a count of 0, and `count` serves only to sort these out at the end.
  const all: (DeleteWarning & { readonly count: number })[] = [
    {
      kind: 'stock',
      count: withStock,
      text: say(
        areMissing
          ? `خرج منه ${units} أكثر مما كان في المخزون. يُسوّى النقص بتكلفته، فيبقى الدفتر مطابقًا للرف.`
          : `في المخزون منه ${units}. تُخرج من المخزون كتسوية بتكلفتها، فيبقى الدفتر مطابقًا للرف.`,
        `في المخزون كمية من ${counted(withStock, NOUNS.product)} (${units} في المجموع). تُخرج كتسوية بتكلفتها، فيبقى الدفتر مطابقًا للرف.`,
      ),
    },
    {
      kind: 'documents',
      count: documents,
      text: `${say('مذكور', 'مذكورة')} في ${counted(documents, NOUNS.document)} (فواتير ووارد). تبقى كما هي بالاسم والسعر، ولا يتغيّر فيها شيء.`,
    },
    {
      kind: 'recipes',
      count: recipes.length,
      text: `${say('يدخل', 'تدخل')} في مكونات ${firstNames(
        recipes.map(({ name }) => `«${name}»`),
        MOST_RECIPES,
      )}. ${say('يُرفع', 'تُرفع')} منها.`,
    },
    {
      kind: 'links',
      count: links,
      text: `${say('مربوط', 'مربوطة')} بقوائم أخرى (القائمة، الإضافات، الموديلات، العروض، قوائم الأسعار): يُفكّ الربط فقط.`,
    },
  ]
  // `count` is taken off again, so that callers get `kind` and `text` alone.
  return all.filter(({ count }) => count > 0).map(({ kind, text }) => ({ kind, text }))
}

/** "أرز، سكر و3 غيرها" */
export function firstNames(names: readonly string[], most: number): string {
  // Zero or negative when all names fit, and then no tail is written. Five names with `most` at 3
  // leave 2.
  const rest = names.length - most
  return names.slice(0, most).join('، ') + (rest > 0 ? ` و${rest} غيرها` : '')
}
