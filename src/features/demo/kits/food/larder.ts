/** What a food business keeps and makes: ingredients, dishes, baked goods, and all that goes into and out of stock. */
import type { ProductPack } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { recipeCost } from '@/core/catalogue/recipeCost'
import { isMadeToOrder, type RecipeLine } from '@/core/catalogue/recipes'
import type { Purchase } from '@/core/purchases/purchase'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { productionPlan } from '@/core/stock/production'
import type { StockMove } from '@/core/stock/stockMove'
import { d } from '@/features/demo/toolbox/amounts'
import { arrivalsOf, plainPurchase } from '@/features/demo/toolbox/plainPurchase'
import { rowIn } from '@/features/demo/toolbox/rowIn'
import type { ShelfProduct } from '@/features/demo/toolbox/shopRecords'
import { OFFICE } from '@/features/demo/toolbox/stamps'
import type { FoodDays } from './foodDays'

/**
 * For a dish these are the amounts in one portion; for baked goods they are those of a whole
 * batch, which yields says how to divide.
 */
type Uses = readonly (readonly [productId: RecordId, qty: number])[]

/** Costs and prices are in dinars. */
export type BoughtLine = readonly [productId: RecordId, qty: number, unitCost: number]

type IngredientOptions = Pick<Product, 'lowStockAt' | 'categoryId' | 'supplierId'>

/**
 * Cost and extra are in dinars, while usage is a plain count.
 */
type DishOptions = { readonly cost?: number; readonly extra?: number; readonly usage?: number }

type BakedOptions = Pick<Product, 'lowStockAt'> & {
  readonly yields?: number
  readonly packs?: readonly ProductPack[]
  readonly usage?: number
}

const linesOf = (uses: Uses): RecipeLine[] => uses.map(([productId, qty]) => ({ productId, qty }))

/**
 * The list of suppliers is kept by reference and read only when something is bought. The kit can
 * therefore create the larder while that list is still empty, as long as it is filled before the
 * first purchase.
 */
export function createLarder({ day, at }: FoodDays, suppliers: readonly { id: RecordId; name: string }[]) {
  const catalog: ShelfProduct[] = []
  const products = new Map<RecordId, ShelfProduct>()
  const stockMoves: StockMove[] = []
  const purchases: Purchase[] = []

  // A mistyped id stops the demo at once instead of leaving a record that points at nothing.
  function product(id: RecordId): ShelfProduct {
    const known = products.get(id)
    if (!known) throw new Error(`demo: no product ${id}`)
    return known
  }

  // The catalogue and the map hold the same object, so a cost changed through one is seen through
  // the other. Ids must be new: a repeated one would replace the entry in the map but stay twice
  // in the catalogue. Stock starts at zero, and the steps below record moves without touching it.
  function add(given: Omit<Product, 'stock' | 'createdAt'>): Product {
    const added: ShelfProduct = withoutAbsent({ ...given, stock: 0, createdAt: at(-75, 9), ...OFFICE })
    catalog.push(added)
    products.set(added.id, added)
    return added
  }

  return {
    catalog,
    /** The same, by id. */
    products,
    stockMoves,
    purchases,
    product,

    ingredient(
      id: RecordId,
      name: string,
      unit: string,
      dinars: number,
      options: IngredientOptions = {},
    ): Product {
      // The options are spread before the cost and stock fields, so a caller cannot override those
      // by accident. The anchor carries the starting cost with a quantity of zero.
      return add({
        id,
        name,
        unit,
        ...options,
        costPrice: d(dinars),
        salePrice: 0,
        trackStock: true,
        costAnchor: { qty: 0, cost: d(dinars) },
        usageCount: 0,
        lastUsedAt: at(-2, 9),
      })
    },

    dish(
      id: RecordId,
      name: string,
      price: number,
      categoryId: RecordId,
      uses: Uses = [],
      options: DishOptions = {},
    ): Product {
      const { cost: dinars = 0, extra, usage = 0 } = options
      // The extra is converted only when there is one: undefined stays undefined instead of
      // turning into a number.
      const recipe = withoutAbsent({ lines: linesOf(uses), extra: extra && d(extra) })
      // A dish is not counted on a shelf; what moves is its ingredients. Without any uses it gets
      // no recipe and keeps the cost given in the options.
      return add({
        id,
        name,
        categoryId,
        costPrice: d(dinars),
        salePrice: d(price),
        trackStock: false,
        recipe: uses.length > 0 ? recipe : undefined,
        usageCount: usage,
        lastUsedAt: at(-1, 13),
      })
    },

    baked(
      id: RecordId,
      name: string,
      unit: string,
      price: number,
      categoryId: RecordId,
      uses: Uses,
      { yields, usage = 0, ...options }: BakedOptions = {},
    ): Product {
      // Unlike a dish, this is counted in stock. Its cost stays zero until produce has made a
      // first run, so a run has to come before any sale that should carry a cost.
      return add({
        id,
        name,
        unit,
        categoryId,
        ...options,
        costPrice: 0,
        salePrice: d(price),
        trackStock: true,
        costAnchor: { qty: 0, cost: 0 },
        recipe: withoutAbsent({ lines: linesOf(uses), yields }),
        usageCount: usage,
        lastUsedAt: at(-1, 8),
      })
    },

    /** Once what goes into them has its cost: a sale keeps what its dishes cost then. */
    costDishes(): void {
      // Costs are written in the order of the catalogue, so by the time a dish is reached, those
      // listed before it already have theirs.
      for (const dish of catalog.filter(isMadeToOrder)) dish.costPrice = recipeCost(dish, products).cost
    },

    purchase(
      id: RecordId,
      offset: number,
      supplierId: RecordId,
      lines: readonly BoughtLine[],
      paid: number,
      method = 'bank',
      note?: string,
    ): Purchase {
      // The landed cost equals the bought one, as nothing is added for transport. The cost price
      // of the product is left alone here, whatever was paid.
      const items = lines.map(([productId, qty, dinars]) => ({
        productId,
        name: product(productId).name,
        qty,
        unitCost: d(dinars),
        landedUnitCost: d(dinars),
      }))
      const written = { id, date: day(offset), items, paid: d(paid), method, note, createdAt: at(offset, 8) }
      // Looks the supplier up now, so it must have been added already.
      const bought = plainPurchase(rowIn(suppliers, supplierId), written)
      purchases.push(bought)
      stockMoves.push(...arrivalsOf(bought))
      return bought
    },

    /** A run takes its ingredients and brings in the goods, at what those cost. */
    produce(productionId: RecordId, offset: number, productId: RecordId, qty: number, hour = 5): void {
      // Written this way round so that NaN is turned away along with zero and negative amounts.
      if (!(qty > 0)) return
      const made = product(productId)
      // Planned from the costs the ingredients have at this moment, so they need theirs first. For
      // 250 loaves at 10 kilos of flour a hundred, the plan takes 25 kilos.
      const { takes, unitCost } = productionPlan(made, qty, products)
      const run = {
        productionId,
        date: day(offset),
        createdAt: at(offset, hour),
        note: `إنتاج: ${made.name}`,
      }
      // Move ids are built from the run and the product, so each run needs an id of its own. What
      // is taken goes out as a negative quantity without a cost; the goods come in with one.
      stockMoves.push(
        ...takes.map(
          (take): StockMove => ({
            ...run,
            id: `sm-${productionId}-${take.productId}`,
            productId: take.productId,
            qty: -take.qty,
            reason: 'sale',
          }),
        ),
        { ...run, id: `sm-${productionId}-goods`, productId, qty, reason: 'purchase', unitCost },
      )
      // The latest run sets the cost outright; it is not averaged with earlier ones.
      made.costPrice = unitCost
    },
  }
}

export type Larder = ReturnType<typeof createLarder>
