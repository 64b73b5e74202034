/** What the demo distributor sells, to whom, and at whose prices. Everybody is invented. */
import type { PriceList } from '@/core/catalogue/priceLists'
import type { Product } from '@/core/catalogue/product'
import type { CustomerRecord, SupplierRecord } from '@/core/parties/parties'
import type { RecordId } from '@/core/records/record'
import { weekdayOf } from '@/core/values/days'
import type { SalesRoute } from '@/core/wholesale/reps'
import { d } from '@/features/demo/toolbox/amounts'
import type { DayFrom } from '@/features/demo/toolbox/dayFrom'
import { at, OFFICE } from '@/features/demo/toolbox/stamps'

/** The sales rep has a uid of his own, so that his screens find what he has written. */
export const DEMO_REP = 'demo-rep'

/**
 * Spread into records as the stamp of who wrote them. It keeps the rep's cash apart from the
 * counter's: counterShifts looks for the OFFICE stamp, handovers for DEMO_REP.
 */
export const REP = { createdBy: DEMO_REP, createdByName: 'طارق' } as const

/** Prices in dinars. A pack is its unit, how many it holds, and its price. */
type Goods = {
  readonly id: RecordId
  readonly name: string
  readonly unit: string
  readonly cost: number
  readonly price: number
  /**
   * A pack has a price of its own, not a multiple of the unit price: 24 tins of p-paste at 2 would
   * be 48, the carton costs 46.
   */
  readonly pack?: readonly [unit: string, per: number, price: number]
  /**
   * In base units, not packs. The first round of buyGoods also sizes its reserve by it.
   */
  readonly lowStockAt: number
  readonly supplierId: RecordId
}

// biome-ignore format: one product to a line
const GOODS: readonly Goods[] = [
  { id: 'p-paste', name: 'معجون طماطم 400 غ', unit: 'علبة', cost: 1.6, price: 2, pack: ['كرتونة', 24, 46], lowStockAt: 480, supplierId: 's-rowad' },
  { id: 'p-oil', name: 'زيت ذرة 1.8 لتر', unit: 'قارورة', cost: 9.5, price: 11.5, pack: ['كرتونة', 6, 66], lowStockAt: 120, supplierId: 's-rowad' },
  { id: 'p-tuna', name: 'تونة 160 غ', unit: 'علبة', cost: 2.4, price: 3, pack: ['كرتونة', 48, 138], lowStockAt: 240, supplierId: 's-rowad' },
  { id: 'p-milk', name: 'حليب بودرة 900 غ', unit: 'علبة', cost: 19, price: 23, pack: ['كرتونة', 12, 270], lowStockAt: 120, supplierId: 's-rowad' },
  { id: 'p-pasta', name: 'مكرونة 500 غ', unit: 'كيس', cost: 1.1, price: 1.4, pack: ['كرتونة', 20, 26], lowStockAt: 400, supplierId: 's-mills' },
  { id: 'p-sugar', name: 'سكر 50 كغ', unit: 'كيس', cost: 150, price: 165, lowStockAt: 25, supplierId: 's-mills' },
  { id: 'p-juice', name: 'عصير برتقال 1 لتر', unit: 'علبة', cost: 2.8, price: 3.5, pack: ['كرتونة', 12, 40], lowStockAt: 144, supplierId: 's-shifa' },
  { id: 'p-water', name: 'مياه معدنية 1.5 لتر', unit: 'قارورة', cost: 0.5, price: 0.7, pack: ['شدة', 6, 4], lowStockAt: 300, supplierId: 's-shifa' },
]

export function goodsOn(day: DayFrom): Product[] {
  // Stock and usage start at zero and are filled in by wholesaleDemo, once the stock moves are
  // known. A product without a pack gets no packs key at all, and the code that reads it then
  // counts one unit to the pack.
  return GOODS.map(({ cost, price, pack, ...goods }) => ({
    ...goods,
    costPrice: d(cost),
    salePrice: d(price),
    ...(pack && { packs: [{ unit: pack[0], per: pack[1], price: d(pack[2]) }] }),
    trackStock: true,
    stock: 0,
    costAnchor: { qty: 0, cost: d(cost) },
    usageCount: 0,
    lastUsedAt: at(day(-1)),
    createdAt: at(day(-90)),
    ...OFFICE,
  }))
}

export function suppliersOn(day: DayFrom): SupplierRecord[] {
  // The age is given as a positive number of days and negated here, so 120 means 120 days ago.
  const row = (id: RecordId, name: string, phone: string, city: string, ago: number): SupplierRecord => {
    return { id, name, phone, city, billKind: 'goods', createdAt: at(day(-ago)), ...OFFICE }
  }
  return [
    row('s-rowad', 'شركة الرواد لاستيراد المواد الغذائية', '0910000811', 'طرابلس', 120),
    row('s-mills', 'مطاحن الوادي', '0910000812', 'مصراتة', 120),
    row('s-shifa', 'مصنع الشفاء للمياه والعصائر', '0910000813', 'ترهونة', 100),
  ]
}

/**
 * The terms are what was agreed, not what happens: c-siddiq has 15 days here but pays after 42 in
 * the sales plan.
 */
type Shop = readonly [
  id: RecordId,
  name: string,
  group: string,
  terms: number | undefined,
  creditLimit: number | undefined,
  ago: number,
]

/**
 * The group is the same text as the name of a price list of kind group, and no other field here
 * links the two, so change them together. The place in the list also sets the phone number.
 */
const SHOPS: readonly Shop[] = [
  ['c-huda', 'سوبرماركت الهدى', 'جملة', 30, 15_000, 150],
  ['c-siddiq', 'بقالة الصديق', 'نصف جملة', 15, 1500, 140],
  ['c-rahma', 'بقالة الرحمة', 'نصف جملة', undefined, 2000, 110],
  ['c-andalus', 'سوبرماركت الأندلس', 'جملة', 30, 10_000, 100],
  ['c-baraka', 'البركة للمواد الغذائية', 'تجزئة', undefined, 0, 60],
  ['c-nakheel', 'أسواق النخيل', 'جملة', 15, 20_000, 130],
  ['c-fajr', 'مخبز الفجر', 'جملة', 30, 8000, 90],
  ['c-zawia', 'كافتيريا الزاوية', 'تجزئة', undefined, undefined, 45],
]

export function shopsOn(day: DayFrom): CustomerRecord[] {
  // Both optional fields are tested against undefined, not for truth, because a limit of 0 has a
  // meaning of its own: c-baraka keeps a limit of 0, while c-zawia has no limit key.
  return SHOPS.map(([id, name, group, paymentTermsDays, limit, ago], place) => ({
    id,
    name,
    phone: `0910000${821 + place}`,
    city: 'طرابلس',
    group,
    ...(paymentTermsDays !== undefined && { paymentTermsDays }),
    ...(limit !== undefined && { creditLimit: d(limit) }),
    createdAt: at(day(-ago)),
    ...OFFICE,
  }))
}

export function priceListsOn(day: DayFrom): PriceList[] {
  const written = { createdAt: at(day(-88), 9), ...OFFICE }
  // The key must be the pack's unit exactly as GOODS spells it. p-water is sold in another kind of
  // pack and so writes its key out.
  const carton = (dinars: number) => ({ كرتونة: d(dinars) })
  // Unit and pack prices are set apart: in the first list 24 single tins of p-paste come to 44.4,
  // a carton to 43. p-sugar has no pack, so it appears under prices only. c-nakheel belongs to the
  // first group and also has a list of his own, which names just three products.
  return [
    {
      id: 'pl-wholesale',
      name: 'جملة',
      kind: 'group',
      prices: {
        'p-sugar': d(158),
        'p-paste': d(1.85),
        'p-oil': d(10.5),
        'p-tuna': d(2.75),
        'p-milk': d(21.5),
        'p-pasta': d(1.28),
        'p-juice': d(3.2),
        'p-water': d(0.64),
      },
      packPrices: {
        'p-paste': carton(43),
        'p-oil': carton(62),
        'p-tuna': carton(129),
        'p-milk': carton(252),
        'p-pasta': carton(24.5),
        'p-juice': carton(37.5),
        'p-water': { شدة: d(3.7) },
      },
      ...written,
    },
    {
      id: 'pl-half',
      name: 'نصف جملة',
      kind: 'group',
      pctOff: 3,
      prices: { 'p-sugar': d(161), 'p-paste': d(1.9), 'p-milk': d(22.2) },
      packPrices: { 'p-paste': carton(44.5), 'p-milk': carton(260) },
      ...written,
    },
    { id: 'pl-retail', name: 'تجزئة', kind: 'group', prices: { 'p-sugar': d(165) }, ...written },
    {
      id: 'pl-nakheel',
      name: 'أسواق النخيل',
      kind: 'customer',
      customerId: 'c-nakheel',
      prices: { 'p-sugar': d(156), 'p-paste': d(1.8), 'p-tuna': d(2.7) },
      packPrices: { 'p-paste': carton(42), 'p-tuna': carton(126) },
      ...written,
    },
  ]
}

/** Days are counted back from today: whatever weekday it is, the rep is on the road. Each seventh day he rests. */
export function routesOn(day: DayFrom): SalesRoute[] {
  // Turns offsets into weekdays, so the routes move along with today. If today is a Wednesday, 0,
  // -2 and -4 give Wednesday, Monday and Saturday. The plain sort compares as text, which is right
  // for weekday numbers of one digit.
  const row = (
    id: RecordId,
    name: string,
    drivenOn: readonly number[],
    customerIds: readonly RecordId[],
  ) => ({
    id,
    name,
    days: drivenOn.map((offset) => weekdayOf(day(offset))).sort(),
    customerIds,
    repUid: DEMO_REP,
    repName: REP.createdByName,
    createdAt: at(day(-87), 9),
    ...OFFICE,
  })
  // These offsets must agree with the days in BUYERS: c-nakheel buys at -2 and is on the first
  // route, c-andalus at -3 and on the second. Offset -6 is on neither; the one buyer of that day
  // comes to the counter.
  return [
    row('rt-centre', 'خط وسط المدينة', [0, -2, -4], ['c-huda', 'c-rahma', 'c-baraka', 'c-nakheel']),
    row('rt-west', 'خط جنزور والزاوية', [-1, -3, -5], ['c-siddiq', 'c-andalus', 'c-fajr', 'c-zawia']),
  ]
}
