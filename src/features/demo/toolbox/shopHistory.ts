/** How the weeks of a demo shop go by: it fills its shelves every fortnight, and sells from them every day. */
import type { Product } from '@/core/catalogue/product'
import { groupBy } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { addDays, type IsoDay, isoTime, weekdayOf } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { d, rng } from './amounts'
import type { ShopKit } from './shopKit'
import type { SaleLineSpec } from './shopRecords'

/** Prices and costs are in dinars. */
export type Goods = {
  readonly id: RecordId
  readonly name: string
  readonly unit?: string
  readonly price: number
  readonly cost: number
  readonly categoryId: RecordId
  readonly supplierId: RecordId
  /** About how many are sold in a week. */
  readonly weekly: number
  /** So many days after it was bought it expires. */
  readonly life?: number
  readonly more?: Partial<Product>
}

/** When the shop buys, in days from today, and for how many weeks. */
const ROUNDS = [
  { day: -56, weeks: 3 },
  { day: -42, weeks: 2 },
  { day: -28, weeks: 2 },
  { day: -14, weeks: 1.5 },
  { day: -5, weeks: 1.5 },
]

const FRIDAY = 5
const THURSDAY = 4

/** The bar codes that begin with 2 are for the shops' own use, so they belong to nobody's goods. */
const FIRST_BARCODE = 2_000_000_010_000

export function addGoods(kit: ShopKit, goods: readonly Goods[]): void {
  const before = kit.catalog.length
  goods.forEach(({ id, name, unit = 'حبة', price, cost, categoryId, supplierId, weekly, more }, place) => {
    kit.addProduct({
      id,
      name,
      unit,
      salePrice: d(price),
      costPrice: d(cost),
      categoryId,
      supplierId,
      barcode: String(FIRST_BARCODE + before + place),
      lowStockAt: Math.max(1, Math.round(weekly / 4)),
      ...more,
    })
  })
}

/** After so many days a supplier gets the most of what he is owed. Who has no such days is paid at once. */
export function stockUp(
  kit: ShopKit,
  goods: readonly Goods[],
  owedDays: Readonly<Record<RecordId, number>> = {},
  firstDay = -56,
): void {
  let bill = 1180
  for (const [supplierId, supplied] of groupBy(goods, (each) => each.supplierId)) {
    const wait = owedDays[supplierId]
    ROUNDS.forEach(({ day, weeks }, round) => {
      const name = `${supplierId}-${round + 1}`
      const date = kit.day(Math.max(day, firstDay))
      bill += 37
      kit.purchase({
        id: `pu-${name}`,
        date,
        supplierId,
        lines: supplied.map((each) => purchaseLine(each, weeks, date)),
        paid: wait ? 0 : 'all',
        // The first load is more than the drawer holds.
        method: round === 0 ? 'bank' : 'cash',
        supplierRef: String(bill),
      })

      const worth = sumOf(supplied, ({ cost, weekly }) => cost * weekly * weeks)
      const amount = Math.floor((worth * 0.8) / 50) * 50
      if (!wait || day + wait >= 0 || amount === 0) return
      kit.paySupplier(`xp-${name}`, kit.day(day + wait), supplierId, amount, 'bank', 'دفعة على الحساب')
    })
  }
}

function purchaseLine({ id, cost, weekly, life, more }: Goods, weeks: number, date: IsoDay) {
  const [pack] = more?.packs ?? []
  return {
    productId: id,
    qty: Math.ceil((weekly * weeks) / (pack?.per ?? 1)),
    pack: pack?.unit,
    unitCost: cost,
    ...(life && { expiresAt: addDays(date, life), code: date.slice(2).replaceAll('-', '') }),
  }
}

/** What somebody takes to the till: a few things, those that sell best the most often. */
export function basketOf(goods: readonly Goods[], most = 3): (draw: () => number) => SaleLineSpec[] {
  const weight = sumOf(goods, ({ weekly }) => weekly)

  function pick(draw: () => number): Goods | undefined {
    let left = draw() * weight
    return goods.find(({ weekly }) => {
      left -= weekly
      return left < 0
    })
  }

  return (draw) => {
    const picked = new Map<RecordId, SaleLineSpec>()
    const wanted = 1 + Math.floor(draw() * most)
    for (let place = 0; place < wanted; place++) {
      const wish = pick(draw)
      const size = draw()
      if (wish) picked.set(wish.id, { productId: wish.id, qty: qtyFor(wish, size) })
    }
    return [...picked.values()]
  }
}

function qtyFor({ unit, weekly }: Goods, size: number): number {
  if (unit === 'كيلو') return 0.5 * (1 + Math.floor(size * 8))
  return weekly >= 20 ? 1 + Math.floor(size * 3) : 1
}

type Visits = {
  /** On a usual day. */
  readonly ticketsADay: number
  /** What each of them takes. */
  readonly basket: (draw: () => number) => readonly SaleLineSpec[]
  readonly seed: number
  /** In days from today. */
  readonly from?: number
}

/** Whoever walks in, every day until now. */
export function sellDaily(kit: ShopKit, { ticketsADay, basket, seed, from = -55 }: Visits): void {
  kit.walkIns(from, -1, (day) => ticketsOn(day, ticketsADay), basket, seed)
  sellToday(kit, ticketsADay, basket, seed + 1)
}

/** Thursday evening is the busiest time of the week, and on Friday the shop opens late. */
function ticketsOn(day: IsoDay, usual: number): number {
  const weekday = weekdayOf(day)
  if (weekday === FRIDAY) return Math.ceil(usual / 2)
  return weekday === THURSDAY ? Math.ceil(usual * 1.3) : usual
}

/** From the hour at which the shop opens. */
const OPEN_HOURS = 13
const OPENS_AT = 7

/** As many an hour as on a usual day. */
function sellToday(kit: ShopKit, usual: number, basket: Visits['basket'], seed: number): void {
  const draw = rng(seed)
  const now = isoTime()
  const date = kit.today
  for (let ticket = 0; ticket < usual; ticket++) {
    const minutes = Math.floor((ticket * OPEN_HOURS * 60) / usual) + 9
    const [hour, minute] = [OPENS_AT + Math.floor(minutes / 60), minutes % 60]
    if (kit.at(date, hour, minute) >= now) return
    const id = `t-${date}-${ticket + 1}`
    kit.walkIn({ id, date, hour, minute, lines: basket(draw) }, ticket % 6 === 4 ? 'card' : 'cash')
  }
}
