/** The demo of a bakery: its ovens run at night, for the counter and for those who take bread by the hundred. */
import type { CustomerRecord } from '@/core/parties/parties'
import { addTo } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { sumOf } from '@/core/values/numbers'
import type { DemoKit, FoodSeed } from '@/features/demo/demoSeed'
import { d } from '@/features/demo/toolbox/amounts'
import { addDishes, type Dish } from './foodHistory'
import { type FoodKit, foodKit } from './foodKit'
import { addParties, type StaffRow, salariesOf, staffOf } from './foodPeople'
import { foodCategories, openingMoney, spendOnPlace } from './foodPlace'
import type { DishPick, PackTable, SaleSpec } from './service'
import { addIngredients, buyForWeeks, chequeTo, type Ingredient } from './weeklyBuying'

/**
 * Builds forty days of bakery books, with days counted from today as 0 and the past negative. Each
 * day first gathers its sales, bulk customers and counter alike, then bakes what those sales need,
 * and only then records them. The weekly settlements read the bills that these sales left in the
 * kit, so they run after the last day. The kit is the one shared state: each step writes into it,
 * and its finish call turns the result into the ledger. The tables at the top are tied together by
 * their ids.
 */
const FIRST_DAY = -39

/** The till came a week ago. Before, the counter wrote down once a day what it had sold. */
const TILL_CAME = -7

// biome-ignore format: one ingredient to a line
const INGREDIENTS: readonly Ingredient[] = [
  { id: 'i-flour', name: 'دقيق أبيض', unit: 'كيلو', cost: 1.6, supplierId: 's-mill', step: 50, lowAt: 100 },
  { id: 'i-barley', name: 'دقيق شعير', unit: 'كيلو', cost: 2.4, supplierId: 's-mill', step: 25, lowAt: 15 },
  { id: 'i-yeast', name: 'خميرة', unit: 'كيلو', cost: 14, supplierId: 's-mill', step: 1, lowAt: 1, runsOut: true },
  { id: 'i-salt', name: 'ملح', unit: 'كيلو', cost: 1, supplierId: 's-mill', step: 5, lowAt: 2 },
  { id: 'i-sugar', name: 'سكر', unit: 'كيلو', cost: 3.2, supplierId: 's-sweet', step: 10, lowAt: 5 },
  { id: 'i-butter', name: 'زبدة', unit: 'كيلو', cost: 26, supplierId: 's-sweet', step: 5, lowAt: 3 },
  { id: 'i-dates', name: 'عجينة تمر', unit: 'كيلو', cost: 9, supplierId: 's-sweet', step: 5, lowAt: 3 },
  { id: 'i-almond', name: 'لوز مقشر', unit: 'كيلو', cost: 48, supplierId: 's-sweet', step: 1, lowAt: 1 },
  { id: 'i-cream', name: 'كريمة خفق', unit: 'لتر', cost: 14, supplierId: 's-sweet', step: 6, lowAt: 4, runsOut: true },
  { id: 'i-cheese', name: 'جبن أبيض', unit: 'كيلو', cost: 22, supplierId: 's-sweet', step: 2, lowAt: 1 },
  { id: 'i-egg', name: 'بيض', unit: 'حبة', cost: 0.5, supplierId: 's-sweet', step: 30, lowAt: 45 },
  { id: 'i-box', name: 'علب حلويات', unit: 'حبة', cost: 0.8, supplierId: 's-sweet', step: 50, lowAt: 30 },
]

/** Made when somebody asks for them. */
// biome-ignore format: one dish to a line
const SWEETS: readonly Dish[] = [
  { id: 'b-cake-l', name: 'كيكة مناسبات كبيرة', price: 95, categoryId: 'g-sweet', asked: 1, extra: 3, uses: { 'i-flour': 0.8, 'i-sugar': 0.6, 'i-egg': 9, 'i-cream': 1.2, 'i-butter': 0.3, 'i-box': 1 } },
  { id: 'b-cake', name: 'كيكة مناسبات', price: 65, categoryId: 'g-sweet', asked: 1, extra: 2, uses: { 'i-flour': 0.5, 'i-sugar': 0.4, 'i-egg': 6, 'i-cream': 0.8, 'i-butter': 0.2, 'i-box': 1 } },
  { id: 'b-magroud', name: 'مقروض (كيلو)', price: 28, categoryId: 'g-sweet', asked: 4, uses: { 'i-flour': 0.5, 'i-dates': 0.4, 'i-butter': 0.15, 'i-box': 1 } },
  { id: 'b-ghriba', name: 'غريبة (كيلو)', price: 30, categoryId: 'g-sweet', asked: 3, uses: { 'i-flour': 0.55, 'i-butter': 0.3, 'i-sugar': 0.2, 'i-box': 1 } },
  { id: 'b-kaak', name: 'كعك باللوز (كيلو)', price: 45, categoryId: 'g-sweet', asked: 2, uses: { 'i-flour': 0.45, 'i-almond': 0.3, 'i-sugar': 0.2, 'i-egg': 2, 'i-box': 1 } },
  { id: 'b-cheese', name: 'فطيرة جبن', price: 3, categoryId: 'g-pastry', asked: 6, uses: { 'i-flour': 0.08, 'i-cheese': 0.04, 'i-butter': 0.01 } },
]

/**
 * The same entry serves the catalogue and the counter's sales, so a pack holds as many pieces in
 * both. A pack costs less than its pieces: ten loaves at 0.25 would be 2.5, against 2.25 here.
 * Counter quantities of these three products count packs, while a product without an entry is
 * counted by the piece.
 */
const PACKS: PackTable = {
  'b-bread': { unit: 'ربطة', per: 10, price: d(2.25) },
  'b-sbread': { unit: 'كيس', per: 5, price: d(2.75) },
  'b-croissant': { unit: 'علبة', per: 6, price: d(8.4) },
}

/** What the counter sells until it next rings up: nobody writes a ticket for ten loaves. */
const PICK_SETS: readonly (readonly DishPick[])[] = [
  [
    ['b-bread', 34],
    ['b-sbread', 10],
    ['b-croissant', 6],
    ['b-cheese', 15],
  ],
  [
    ['b-bread', 46],
    ['b-croissant', 10],
    ['b-magroud', 2],
  ],
  [
    ['b-bread', 28],
    ['b-sbread', 14],
    ['b-ghriba', 2],
    ['b-cheese', 20],
  ],
  [
    ['b-bread', 38],
    ['b-croissant', 8],
    ['b-kaak', 1],
    ['b-cake', 1],
  ],
  [
    ['b-bread', 25],
    ['b-sbread', 8],
    ['b-cheese', 12],
    ['b-magroud', 3],
  ],
]

/**
 * Matched by position with the pick sets of a day, each rung up at a quarter past the hour.
 * Another hour here means one more sale on each day since the till came.
 */
const COUNTER_HOURS = [7, 9, 13, 18]

/**
 * Shared by the customer records, the morning distribution and the settlements, so a bill finds
 * its payer by the same id.
 */
const [SCHOOL, CAFE, RESTAURANT] = ['c-school', 'c-cafe', 'c-grill'] as const

/**
 * The seven days of credit fit the weekly rhythm in settleAccounts.
 */
const CUSTOMERS: readonly CustomerRecord[] = [
  { id: SCHOOL, name: 'مقصف مدرسة المستقبل', city: 'طرابلس', group: 'توزيع', paymentTermsDays: 7 },
  { id: CAFE, name: 'مقهى الركن', city: 'طرابلس', group: 'توزيع', paymentTermsDays: 7, creditLimit: d(600) },
  {
    id: RESTAURANT,
    name: 'مشويات الواحة',
    city: 'جنزور',
    group: 'توزيع',
    paymentTermsDays: 7,
    creditLimit: d(900),
  },
]

/**
 * Both ids are used by the ingredients and again by the payment terms handed to buyForWeeks, so a
 * renamed supplier must change in each place.
 */
const SUPPLIERS = [
  { id: 's-mill', name: 'مطاحن السهل', city: 'طرابلس', paymentTermsDays: 7 },
  { id: 's-sweet', name: 'مستلزمات الحلواني', city: 'طرابلس' },
]

const STAFF: readonly StaffRow[] = [
  ['عبد السلام الفرجاني', 'خباز', 2100, 40],
  ['مريم التاورغي', 'بائعة', 1350, 12],
  ['إدريس الحاسي', 'حلواني', 1900, 16],
  ['صالح المقريف', 'سائق توزيع', 1300, 6],
]

/**
 * The order of the steps matters: ingredients come before the bread and sweets made of them, and
 * the days come before settleAccounts, which looks for their bills in the kit.
 */
export const bakeryDemo: DemoKit<FoodSeed> = (base) => {
  const kit = foodKit(base)
  kit.startSerial(1)
  addParties(kit, { customers: CUSTOMERS, suppliers: SUPPLIERS })
  addIngredients(kit, INGREDIENTS)
  addBread(kit)
  addDishes(kit, SWEETS)
  const staff = staffOf(kit, STAFF)

  // Runs from the oldest day to today inclusive, which makes 40 days. Today is cut off at the
  // present moment inside bakeryDay.
  for (let n = FIRST_DAY; n <= 0; n++) bakeryDay(kit, n)
  bakeForTheRest(kit)
  settleAccounts(kit)
  buyForWeeks(kit, FIRST_DAY, INGREDIENTS, { 's-mill': 'later', 's-sweet': 'bank' })
  chequeTo(kit, 's-mill', { number: '000412', bank: 'مصرف الواحة', dinars: 1500, n: -3, due: 9 })
  spendOnPlace(kit, [
    [-35, 260, 'x-powr', 'ديزل للمولد'],
    [-28, 480, 'x-fixs', 'صيانة الفرن', 'bank'],
    [-21, 260, 'x-powr', 'ديزل للمولد'],
    [-20, 9500, 'x-fixs', 'فرن دوّار مستعمل'],
    [-15, 140, 'x-supl', 'أكياس خبز'],
    [-11, 90, 'x-move', 'وقود سيارة التوزيع'],
    [-7, 260, 'x-powr', 'ديزل للمولد'],
    [-3, 90, 'x-move', 'وقود سيارة التوزيع'],
    [-1, 55, 'x-host', 'مواد تنظيف'],
  ])

  // Day -5 closes 2 short and day -2 closes 1 over. The two cake sizes are separate products from
  // the sweets, joined under one menu entry, so each keeps its own price and recipe.
  const ledger = kit.finish({
    place: 'المخبز',
    employees: staff,
    payroll: salariesOf(kit, staff),
    closed: [
      [-6, 0],
      [-5, -2],
      [-4, 0],
      [-3, 0],
      [-2, 1],
      [-1, 0],
    ],
    settings: {
      businessType: 'bakery',
      merchantName: 'مخبز وحلويات السنابل',
      merchantPhone: '0910000150',
      merchantAddress: 'طريق الشط',
      merchantCity: 'طرابلس',
      opening: openingMoney(2500, 40_000),
    },
    categories: foodCategories(kit, { 'g-bread': 'خبز', 'g-pastry': 'معجنات', 'g-sweet': 'حلويات' }),
    menu: [
      {
        id: 'b-cake',
        sizes: [
          { label: 'وسط', productId: 'b-cake' },
          { label: 'كبيرة', productId: 'b-cake-l' },
        ],
        groups: ['mg-cake'],
      },
    ],
    modifierGroups: [
      {
        id: 'mg-cake',
        name: 'على الكيكة',
        min: 0,
        max: 2,
        options: [
          { id: 'mo-name', label: 'كتابة اسم', price: 0 },
          { id: 'mo-candles', label: 'شموع', price: d(3) },
        ],
      },
    ],
  })
  return { ledger, orders: kit.orders }
}

/** By the batch: so many pieces out of one kneading. */
function addBread(kit: FoodKit): void {
  // Gives a list of one pack, or an empty list for a product that has none.
  const packsOf = (id: RecordId) => (PACKS[id] ? [PACKS[id]] : [])
  // Amounts for a whole batch, not for one loaf. With 250 loaves to a batch, a loaf takes 25 / 250
  // = 0.1 kilo of flour. The batch costs 40 + 3.5 + 0.4 = 43.9, about 0.18 a loaf against a price
  // of 0.25.
  const bread = [
    ['i-flour', 25],
    ['i-yeast', 0.25],
    ['i-salt', 0.4],
  ] as const
  // Two flours make 15 kilos for 125 loaves, so 0.12 kilo in each.
  const barley = [
    ['i-barley', 10],
    ['i-flour', 5],
    ['i-yeast', 0.15],
    ['i-salt', 0.25],
  ] as const
  // Butter carries most of the cost: 2.4 kilos at 26 are 62.4 of the 81.6 that a batch of 100
  // costs. That is about 0.82 a piece, still below the 1.4 that a piece brings in a box of six.
  const croissant = [
    ['i-flour', 6],
    ['i-butter', 2.4],
    ['i-sugar', 0.6],
    ['i-egg', 12],
    ['i-yeast', 0.12],
  ] as const
  kit.baked('b-bread', 'خبز', 'رغيف', 0.25, 'g-bread', bread, {
    yields: 250,
    packs: packsOf('b-bread'),
    usage: 900,
  })
  kit.baked('b-sbread', 'خبز شعير', 'رغيف', 0.6, 'g-bread', barley, {
    yields: 125,
    packs: packsOf('b-sbread'),
    usage: 260,
  })
  kit.baked('b-croissant', 'كرواسون', 'حبة', 1.5, 'g-pastry', croissant, {
    yields: 100,
    packs: packsOf('b-croissant'),
    usage: 420,
  })
}

/** All that is sold on a day comes out of the ovens before its first customer does. */
function bakeryDay(kit: FoodKit, n: number): void {
  // Sales whose time has not come yet are dropped before the need is summed, so today's ovens bake
  // nothing for them. At ten in the morning the 6:15 distribution and the 7:15 and 9:15 sales
  // remain, while 13:15 and 18:15 fall away. Past days keep everything.
  const sales = [...distribution(kit, n), ...counterSales(kit, n)].filter(({ when }) => when < kit.ago(0))
  const needOf = (productId: RecordId) =>
    sumOf(sales, ({ picks, pack }) => {
      // Adds up the quantity of one product within a sale, and gives 0 when the sale does not have
      // it.
      const picked = sumOf(picks, ([id, qty]) => (id === productId ? qty : 0))
      // Turns packs into pieces, since the ovens count pieces. On day -7 the counter sells 34 + 46
      // + 28 + 38 = 146 packs of bread, so 1460 loaves, and the school's 150 carry no pack table
      // and count as they are: 1610 in total.
      return picked * (pack?.[productId]?.per ?? 1)
    })
  // The hours 3 and 4 lie before the 6:15 distribution, the earliest sale of a day. The day number
  // in the id keeps the batches of different days apart.
  kit.produce(`pr-bread${n}`, n, 'b-bread', needOf('b-bread'), 3)
  kit.produce(`pr-croissant${n}`, n, 'b-croissant', needOf('b-croissant'), 4)
  kit.produce(`pr-sbread${n}`, n, 'b-sbread', needOf('b-sbread'), 3)
  for (const sale of sales) kit.sale({ ...sale, channel: 'takeaway' })
}

/** Out of the oven within the hour, and not sold yet. */
function bakeForTheRest(kit: FoodKit): void {
  // The local hour with its minutes cut off, so 14:40 gives 14 and the batch never lies in the
  // future.
  const hour = new Date(kit.ago(0)).getHours()
  // These three come on top of what bakeryDay baked for today, under ids of their own. The
  // quantities fill whole packs: 24 of bread, 8 of croissants and 12 of barley bread.
  kit.produce('pr-bread-now', 0, 'b-bread', 240, hour)
  kit.produce('pr-croissant-now', 0, 'b-croissant', 48, hour)
  kit.produce('pr-sbread-now', 0, 'b-sbread', 60, hour)
}

/** Bread and croissants that are taken away before dawn, and paid for later. */
function distribution(kit: FoodKit, n: number): SaleSpec[] {
  // Quantities are single pieces, as these sales carry no pack table. The restaurant takes bread
  // on even days; the test also holds for negative days, because -6 % 2 is -0 and -0 === 0.
  const taken: readonly (readonly [customerId: RecordId, DishPick])[] = [
    [SCHOOL, ['b-bread', 150]],
    [CAFE, ['b-croissant', 24]],
    ...(n % 2 === 0 ? [[RESTAURANT, ['b-bread', 200]] as const] : []),
  ]
  const [when, notes] = [kit.at(n, 6, 15), 'توزيع الصباح']
  // One bill for each customer. The null method leaves it unpaid until settle collects it.
  return taken.map(([customerId, pick]) => ({ n, when, customerId, picks: [pick], method: null, notes }))
}

/**
 * Gives one sale for the whole day before the till came, and one for each counter hour from then
 * on. Both draw on the same rotation of pick sets.
 */
function counterSales(kit: FoodKit, n: number): SaleSpec[] {
  const first = n - TILL_CAME
  // Each day starts one set further than the day before. Before the till came the remainder is
  // zero or negative, and at() then counts from the end, so the rotation runs on unbroken: day -39
  // starts at -32 % 5 = -2, the fourth set, and goes on with the fifth, the first and the second.
  const sets = COUNTER_HOURS.map((_, i) => PICK_SETS.at((first + i) % PICK_SETS.length) ?? [])
  const sold = { n, pack: PACKS, method: 'cash' }
  if (n < TILL_CAME) return [{ ...sold, when: kit.at(n, 20), picks: inOne(sets), notes: 'مبيعات اليوم' }]
  return sets.map((picks, i) => ({ ...sold, when: kit.at(n, COUNTER_HOURS[i] ?? 0, 15), picks }))
}

/**
 * Adds equal products together, so a day's sale has one line for each. On day -39 bread comes to
 * 38 + 25 + 34 + 46 = 143 packs. Only product and quantity are carried over; a pick with chosen
 * options would lose them here.
 */
function inOne(sets: readonly (readonly DishPick[])[]): DishPick[] {
  const quantities = new Map<RecordId, number>()
  for (const [productId, qty] of sets.flat()) addTo(quantities, productId, qty)
  return [...quantities]
}

/**
 * One payment round of one customer, in day numbers counted from today. Without a first day it
 * starts on the day the till came.
 */
type Settlement = {
  readonly customerId: RecordId
  /** The first and the last day that it pays for. */
  readonly since?: number
  readonly until: number
  readonly on: number
  readonly method: string
  /**
   * The start of each payment's id; settle appends the bill's id, so several bills paid in one
   * round stay distinct.
   */
  readonly id: RecordId
}

/** Once a week. The café has not paid for its last one yet, and the restaurant only for the first days of its. */
function settleAccounts(kit: FoodKit): void {
  // Covers the time before the till in weeks: -39 to -33, then on to -18 to -12, and a short last
  // one from -11 to -8.
  for (let since = FIRST_DAY; since < TILL_CAME; since += 7) {
    // The cap keeps the last week from reaching into the till's days, which are settled separately
    // below. Without it, bills of days -7 to -5 would be collected twice for the school and the
    // restaurant.
    const until = Math.min(since + 6, TILL_CAME - 1)
    for (const customerId of [SCHOOL, CAFE, RESTAURANT]) {
      // Paid on the day after the week ends, so the first round is collected on day -32.
      settle(kit, { customerId, since, until, on: until + 1, method: 'bank', id: `st-${customerId}${since}` })
    }
  }
  // Pays for days -7 to -2, which leaves yesterday's and today's bread owed.
  settle(kit, { customerId: SCHOOL, until: -2, on: -1, method: 'cash', id: 'st-school' })
  // Days -7 to -5 hold a single restaurant bill, that of day -6, as it buys on even days.
  settle(kit, { customerId: RESTAURANT, until: -5, on: -3, method: 'bank', id: 'st-grill' })
}

/** Pays each bill of those days in full. */
function settle(kit: FoodKit, { customerId, since = TILL_CAME, until, on, method, id }: Settlement): void {
  // Both ends are inclusive, and bills are compared by their date rather than by their time.
  const [first, last] = [kit.day(since), kit.day(until)]
  // Counter sales name no customer and so are never matched. The filter makes a new list, so the
  // loop does not walk the kit's own list while it collects.
  const bills = kit.invoices.filter((bill) => bill.customerId === customerId)
  for (const { id: billId, date, total } of bills) {
    if (date >= first && date <= last) kit.collect(`${id}-${billId}`, billId, on, total, method, 10)
  }
}
