/** The demo of a café: coffee, juices and wraps, with sizes and extras, and a bar beside its small kitchen. */

import type { ChoiceOption } from '@/core/food/dishChoice'
import { stationFor } from '@/core/food/kitchen'
import type { CustomerRecord } from '@/core/parties/parties'
import type { RecordId } from '@/core/records/record'
import type { KitchenStation } from '@/core/settings/areaSettings'
import type { DemoKit, FoodSeed } from '@/features/demo/demoSeed'
import { d } from '@/features/demo/toolbox/amounts'
import {
  CAFE_CATEGORIES,
  CAFE_DISHES,
  CAFE_EXTRAS,
  CAFE_INGREDIENTS,
  CAFE_MENU,
  CAFE_ORDERS,
} from './cafeMenu'
import { delivery } from './deliveries'
import { collectWhatWasDue, guestsOf, onAccount, ordersToday, sellAll } from './foodHistory'
import { type FoodKit, foodKit } from './foodKit'
import { addParties, type StaffRow, salariesOf, staffOf } from './foodPeople'
import { openingMoney, spendOnPlace } from './foodPlace'
import type { DishPick, StationOf } from './service'
import { addIngredients, buyForWeeks, chequeTo, type Ingredient } from './weeklyBuying'

/**
 * Builds the books of a café with forty days behind it and a bar at work right now. The tables of
 * cafeMenu are joined with suppliers and registered in the kit, then generated guests and a few
 * company orders are sold in one go. What was due is collected next, and today's live orders are
 * numbered on from the sales already there. Purchases, expenses and the finish call close the
 * sequence, all of them working on the same kit.
 */
type Supply = Omit<Ingredient, 'id' | 'name' | 'unit' | 'cost'>

/**
 * Handed to both the guests and the purchases, so that buying starts on the day selling does.
 */
const FIRST_DAY = -40

/** The orders of the last half hour have their own steps. */
const AT_THE_BAR_MIN = 35

/**
 * Keyed by the ingredient ids of cafeMenu, which holds name, unit and cost. The supplier ids must
 * exist among the suppliers below.
 */
const SUPPLY: Readonly<Record<RecordId, Supply>> = {
  coffee: { supplierId: 's-coffee', step: 1, lowAt: 1.5 },
  tea: { supplierId: 's-coffee', step: 1, lowAt: 0.5 },
  chocolate: { supplierId: 's-coffee', step: 1, lowAt: 1, runsOut: true },
  'cup-s': { supplierId: 's-coffee', step: 100, lowAt: 150 },
  'cup-l': { supplierId: 's-coffee', step: 100, lowAt: 150 },
  sugar: { supplierId: 's-market', step: 10, lowAt: 2 },
  oil: { supplierId: 's-market', step: 2, lowAt: 0.5 },
  orange: { supplierId: 's-market', step: 10, lowAt: 8 },
  banana: { supplierId: 's-market', step: 5, lowAt: 3 },
  strawberry: { supplierId: 's-market', step: 3, lowAt: 3, runsOut: true },
  bread: { supplierId: 's-market', step: 20, lowAt: 15 },
  chicken: { supplierId: 's-market', step: 2, lowAt: 2 },
  egg: { supplierId: 's-market', step: 30, lowAt: 20 },
  ice: { supplierId: 's-market', step: 5, lowAt: 2 },
  milk: { supplierId: 's-dairy', step: 12, lowAt: 15 },
  cream: { supplierId: 's-dairy', step: 1, lowAt: 0.5 },
  cheese: { supplierId: 's-dairy', step: 50, lowAt: 40 },
  tuna: { supplierId: 's-dairy', step: 12, lowAt: 6 },
  water: { supplierId: 's-dairy', step: 24, lowAt: 24 },
  cola: { supplierId: 's-dairy', step: 24, lowAt: 24 },
}

/**
 * Joins the two tables by id: coffee comes out with its cost of 60 together with its supplier, a
 * step of 1 and a low mark of 1.5. An ingredient without a supply row is left out, so a new one
 * needs a row in both tables.
 */
const INGREDIENTS = CAFE_INGREDIENTS.flatMap(([id, name, unit, cost]) => {
  const supply = SUPPLY[id]
  return supply ? { id, name, unit, cost, ...supply } : []
})

/**
 * Each menu category belongs to exactly one station. The same list goes into the settings and into
 * takeOrders, so the live orders are split as the settings say.
 */
const STATIONS: readonly KitchenStation[] = [
  { id: 'st-bar', name: 'البار', categoryIds: ['hot', 'juice', 'cold'] },
  { id: 'st-kitchen', name: 'المطبخ', categoryIds: ['food', 'sweet'] },
]

/**
 * The first address is the one a delivery takes, and its zone must be among the zones in the
 * settings below.
 */
const CUSTOMERS: readonly CustomerRecord[] = [
  { id: 'c-office', name: 'شركة خطوة للبرمجيات', city: 'طرابلس', group: 'شركات', paymentTermsDays: 7 },
  { id: 'c-school', name: 'مركز النخبة للتدريب', city: 'طرابلس', group: 'شركات', creditLimit: d(800) },
  {
    id: 'c-rania',
    name: 'رانيا الشيباني',
    addresses: [{ text: 'بن عاشور، شارع الزيتون', zoneId: 'z-near' }],
  },
]

const SUPPLIERS = [
  { id: 's-market', name: 'سوق الكريمية للخضار والمواد' },
  { id: 's-coffee', name: 'محمصة الياسمين', paymentTermsDays: 7 },
  { id: 's-dairy', name: 'ألبان المرج الأخضر', city: 'طرابلس' },
]

const STAFF: readonly StaffRow[] = [
  ['معاذ الطرهوني', 'باريستا', 1900, 18],
  ['سارة الغزال', 'كاشير', 1500, 11],
  ['يوسف الدرسي', 'عامل صالة', 1200, 4],
]

/**
 * Sales come before collectWhatWasDue and takeOrders, since the one settles bills and the other
 * continues the day's numbering.
 */
export const cafeDemo: DemoKit<FoodSeed> = (base) => {
  const kit = foodKit(base)
  kit.startSerial(1)
  addParties(kit, { customers: CUSTOMERS, suppliers: SUPPLIERS })
  addIngredients(kit, INGREDIENTS)
  addMenu(kit)
  const staff = staffOf(kit, STAFF)

  // Generated guests stop 35 minutes before now. The oldest order written out in takeOrders is 31
  // minutes old, so the two do not overlap.
  sellAll(kit, [
    ...guestsOf(kit, {
      from: FIRST_DAY,
      seed: 17,
      ticketsADay: 42,
      opens: 7,
      closes: 23,
      asked: CAFE_ORDERS,
      channels: ['dinein', 'takeaway', 'takeaway'],
      until: AT_THE_BAR_MIN,
    }),
    ...officeOrders(kit),
  ])
  collectWhatWasDue(kit)
  takeOrders(kit)
  buyForWeeks(kit, FIRST_DAY, INGREDIENTS, { 's-market': 'bank', 's-coffee': 'later', 's-dairy': 'bank' })
  chequeTo(kit, 's-coffee', { number: '000265', bank: 'مصرف المدينة', dinars: 600, n: -5, due: 4 })
  spendOnPlace(kit, [
    [-37, 220, 'x-fixs', 'صيانة آلة القهوة', 'bank'],
    [-30, 70, 'x-host', 'مواد تنظيف'],
    [-24, 250, 'x-adsv', 'تصوير المنيو الجديد', 'bank'],
    [-17, 90, 'x-supl', 'مناديل وأكياس'],
    [-10, 70, 'x-host', 'مواد تنظيف'],
    [-6, 130, 'x-fixs', 'تصليح ثلاجة العرض'],
    [-2, 45, 'x-supl', 'أعواد وملاعق خشبية'],
  ])

  // The zone's fee of 4 is the one that the delivery in takeOrders charges, so they change
  // together. The cake is marked sold out for today alone, beside the fixed menu entries.
  const ledger = kit.finish({
    place: 'المقهى',
    employees: staff,
    payroll: salariesOf(kit, staff),
    closed: [
      [-6, 0],
      [-5, 0],
      [-4, -3],
      [-3, 0],
      [-2, 0.5],
      [-1, 0],
    ],
    settings: {
      businessType: 'cafe',
      merchantName: 'مقهى الفنار',
      merchantPhone: '0910000140',
      merchantAddress: 'بن عاشور',
      merchantCity: 'طرابلس',
      merchantNote: 'نوّرتونا',
      restaurant: {
        stations: STATIONS,
        zones: [{ id: 'z-near', name: 'بن عاشور وما حولها', fee: d(4) }],
      },
      opening: openingMoney(3000, 30_000),
    },
    categories: CAFE_CATEGORIES,
    menu: [...CAFE_MENU, { id: 'cake', soldOutOn: kit.today }],
    modifierGroups: [CAFE_EXTRAS],
  })
  return { ledger, orders: kit.orders }
}

/**
 * Registers the dishes on top of the ingredients, which therefore have to be in the kit already.
 */
function addMenu(kit: FoodKit): void {
  // Derives usage from how often a dish stands in the order list, times 30: the small cappuccino
  // stands there six times and gets 180, the water once and gets 30.
  const usage = (dish: RecordId) => CAFE_ORDERS.filter((id) => id === dish).length * 30
  for (const [id, name, price, categoryId, uses] of CAFE_DISHES) {
    kit.dish(id, name, price, categoryId, uses, { usage: usage(id) })
  }
  // Bottled drinks are sold under an id of their own that uses up one piece of the stocked item,
  // so buying and selling stay two products.
  kit.dish('water-sale', 'مياه صغيرة', 1, 'cold', [['water', 1]], { usage: usage('water-sale') })
  kit.dish('cola-sale', 'كولا', 2.5, 'cold', [['cola', 1]], { usage: usage('cola-sale') })
  // Comes after the last dish, so that none is left out of the costing.
  kit.costDishes()
}

/**
 * Two companies order on account at different dates. The office has seven days to pay, so its
 * order of day -18 was due on day -11, while that of day -4 falls due on day 3, after today.
 */
function officeOrders(kit: FoodKit) {
  // At menu prices this is 40 + 9 + 40 + 12 = 101 dinars.
  const meeting: readonly DishPick[] = [
    ['cap-s', 8],
    ['tea-cup', 6],
    ['croissant', 10],
    ['water-sale', 12],
  ]
  // At menu prices this is 30 + 60 + 72 = 162 dinars, well within the 800 that this customer may
  // owe.
  const course: readonly DishPick[] = [
    ['esp', 10],
    ['egg-wrap', 12],
    ['oj', 12],
  ]
  return onAccount(kit, [
    { n: -34, hour: 10, customerId: 'c-office', picks: meeting, notes: 'اجتماع الشركة' },
    { n: -25, hour: 11, customerId: 'c-school', picks: course, notes: 'استراحة الدورة' },
    { n: -18, hour: 10, customerId: 'c-office', picks: meeting, notes: 'اجتماع الشركة' },
    { n: -9, hour: 11, customerId: 'c-school', picks: course, notes: 'استراحة الدورة' },
    { n: -4, hour: 10, customerId: 'c-office', picks: meeting, notes: 'اجتماع الشركة' },
  ])
}

/**
 * Repeats the extra shot of CAFE_EXTRAS as a choice already made. Its group, option, label and
 * price have to match the entry there.
 */
const SHOT: ChoiceOption = {
  kind: 'add',
  label: 'شوت إضافي',
  price: d(1.5),
  groupId: 'g-extra',
  optionId: 'o-shot',
}

// biome-ignore format: one order to a line
function takeOrders(kit: FoodKit): void {
  // Finds the station through the product, so a pick needs no station of its own.
  const station: StationOf = (productId) => stationFor(kit.product(productId), undefined, STATIONS)
  // Today's sales must be in the kit by now, or the numbers would start too low.
  let number = ordersToday(kit)
  // Raises the number before using it: after 57 orders the first one here is 58 and the seventh
  // 64. The calls below therefore have to stay in order of age, oldest first.
  const next = () => ({ number: ++number, station })
  kit.counter({ ...next(), minutes: 31, channel: 'dinein', readyLines: 2, picks: [['cap-l', 2], ['cake', 1]] })
  kit.counter({ ...next(), minutes: 22, channel: 'takeaway', readyLines: 1, picks: [['latte', 1, [SHOT]]] })
  // Two of its three lines are ready, so the order is caught halfway.
  kit.counter({ ...next(), minutes: 11, channel: 'dinein', open: true, readyLines: 2, picks: [['esp', 2], ['tea-cup', 1], ['chick-wrap', 2]] })
  // Has no driver and is not marked as out, so it is still waiting to leave. It adds an open order
  // and no sale.
  delivery(kit, undefined, { ...next(), minutes: 8, customer: kit.customer('c-rania'), zone: 'z-near', fee: 4, picks: [['iced-latte', 2], ['croissant', 2]] })
  // Already has a payment method though its drinks are still to be made.
  kit.counter({ ...next(), minutes: 6, channel: 'takeaway', open: true, method: 'card', picks: [['iced-latte', 2], ['straw', 1]] })
  kit.counter({ ...next(), minutes: 3, channel: 'dinein', open: true, picks: [['cap-s', 3, [SHOT]], ['croissant', 2]] })
  kit.counter({ ...next(), minutes: 1, channel: 'takeaway', open: true, picks: [['cap-l', 1], ['water-sale', 1]] })
}
