/** What the demo contractor keeps in his store, and what goes to his sites. */
import type { Product } from '@/core/catalogue/product'
import type { Purchase } from '@/core/purchases/purchase'
import type { StockMove } from '@/core/stock/stockMove'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { d } from '@/features/demo/toolbox/amounts'
import type { DayFrom } from '@/features/demo/toolbox/dayFrom'
import { at, OFFICE } from '@/features/demo/toolbox/stamps'
import { type ContractingBook, HOUSE, STORED_GOODS, VILLA } from './contractingBook'

/** Cement and blocks go to the store; steel and concrete straight to the site that they were ordered for. */
export function buy(book: ContractingBook, day: DayFrom): Purchase[] {
  // Each line is name, quantity, unit cost and then the product id. The steel and concrete lines
  // below end after the cost, so they carry no product id to tie them to a stored good.
  const stored = (cement: number, blocks: number) =>
    [
      [STORED_GOODS['p-cement'].name, cement, 42, 'p-cement'],
      [STORED_GOODS['p-block'].name, blocks, 1.6, 'p-block'],
    ] as const
  const steel = (tons: number) => ['حديد تسليح 16 ملم، للطن', tons, 2950] as const
  const concrete = (metres: number) => ['خرسانة جاهزة، للمتر المكعب', metres, 210] as const
  // The serial is the place in this list plus one, so the purchases have to stay in date order;
  // one put in the middle renumbers those after it. For `pu-2` the figure after the lines equals
  // their total: 1.5 × 2950 + 18 × 210 = 8205.
  const purchases = [
    book.purchase('pu-1', day(-80), 's-cement', stored(300, 4000), 10_000),
    book.purchase('pu-2', day(-65), 's-steel', [steel(1.5), concrete(18)], 8205, HOUSE, 'للأساسات'),
    book.purchase('pu-3', day(-42), 's-cement', stored(250, 3000), 8000),
    book.purchase('pu-4', day(-39), 's-steel', [steel(2), concrete(16)], 4000, VILLA, 'لأعمدة الدور الأول'),
    book.purchase('pu-5', day(-14), 's-cement', stored(150, 1500), 0),
  ].map((purchase, place) => ({ ...purchase, serial: place + 1 }))
  // `receive` is handed over as a bare function, so it is called without `book` as its `this`. It
  // gets the copies that already carry a serial.
  purchases.forEach(book.receive)

  book.issue('si-1', VILLA, day(-63), 110, 1500)
  book.issue('si-2', HOUSE, day(-58), 60, 900)
  book.issue('si-3', VILLA, day(-40), 90, 1200)
  book.issue('si-4', HOUSE, day(-27), 70, 1000)
  book.issue('si-5', VILLA, day(-12), 120, 1600)
  book.issue('si-6', HOUSE, day(-5), 50, 700)
  return purchases
}

/**
 * Stock and usage are worked out from the moves passed in, so the list must already hold what
 * `buy` brought about.
 */
export function catalogAfter(moves: readonly StockMove[], day: DayFrom): Product[] {
  // The record is keyed by the stored goods, so a new good without a price here does not compile.
  // The list returned at the end has no such check and needs its own row.
  const prices: Readonly<Record<keyof typeof STORED_GOODS, MoneyAmount>> = {
    'p-cement': d(46),
    'p-block': d(1.9),
  }
  const row = (id: keyof typeof STORED_GOODS, lowStockAt: number): Product => {
    const { name, unit, unitCost } = STORED_GOODS[id]
    // The filter keeps the order of `moves`, and the last one gives `lastUsedAt`, so the moves
    // must come oldest first. A good without moves falls back to day -80.
    const own = moves.filter(({ productId }) => productId === id)
    return {
      id,
      name,
      unit,
      costPrice: unitCost,
      salePrice: prices[id],
      supplierId: 's-cement',
      trackStock: true,
      stock: sumOf(own, ({ qty }) => qty),
      costAnchor: { qty: 0, cost: unitCost },
      lowStockAt,
      usageCount: own.length,
      lastUsedAt: own.at(-1)?.createdAt ?? at(day(-80)),
      createdAt: at(day(-81)),
      ...OFFICE,
    }
  }
  return [row('p-cement', 60), row('p-block', 1800)]
}
