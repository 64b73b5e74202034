/** The demo of a restaurant: Libyan dishes, grills and shawarma, with three stations in its kitchen and its own driver. */
import { DEFAULT_PAYMENT_METHODS } from '@/core/money/paymentMethods'
import type { CustomerRecord } from '@/core/parties/parties'
import type { DemoKit, FoodSeed } from '@/features/demo/demoSeed'
import { d } from '@/features/demo/toolbox/amounts'
import { addDishes, collectWhatWasDue, guestsOf, oftenAsked, onAccount, sellAll } from './foodHistory'
import { type FoodKit, foodKit } from './foodKit'
import { addParties, type StaffRow, salariesOf, staffOf } from './foodPeople'
import { foodCategories, openingMoney, spendOnPlace } from './foodPlace'
import { CATEGORIES, DISHES, GROUPS, INGREDIENTS, MENU, STATIONS, ZONES } from './restaurantMenu'
import { takeOrders } from './restaurantOrders'
import type { DishPick } from './service'
import { addIngredients, buyForWeeks, chequeTo } from './weeklyBuying'

/**
 * Sales and buying both start here. Counting today, that makes 40 days.
 */
const FIRST_DAY = -39

/** The orders of the last hour have their own steps. */
const IN_KITCHEN_MIN = 75

/**
 * The id does three jobs: it is the method on the app's sales, an entry among the payment methods
 * and the key of its rate. Taking it from here each time keeps them in step.
 */
const APP = { id: 'app-albab', label: 'على الباب' }

/**
 * The two companies are named again in companyLunches, and each zoneId has to exist in ZONES.
 * Phones are given by place in this list, so a row put in the middle shifts those after it.
 */
const CUSTOMERS: readonly CustomerRecord[] = [
  {
    id: 'c-office',
    name: 'مكتب الأفق الهندسي',
    city: 'طرابلس',
    group: 'شركات',
    paymentTermsDays: 7,
    creditLimit: d(2500),
  },
  { id: 'c-clinic', name: 'عيادة السلام', city: 'طرابلس', group: 'شركات', paymentTermsDays: 7 },
  {
    id: 'c-huda',
    name: 'هدى القماطي',
    addresses: [
      { text: 'حي الأندلس، شارع البحر', landmark: 'قرب الحديقة', zoneId: 'z-near', label: 'البيت' },
    ],
  },
  {
    id: 'c-walid',
    name: 'وليد الزوي',
    addresses: [{ text: 'شارع النصر، عمارة 14، الدور الثالث', zoneId: 'z-centre', label: 'العمل' }],
  },
  {
    id: 'c-salma',
    name: 'سلمى بن عمران',
    addresses: [{ text: 'عين زارة، طريق المدرسة', landmark: 'البوابة الخضراء', zoneId: 'z-far' }],
  },
  {
    id: 'c-nader',
    name: 'نادر الفيتوري',
    addresses: [{ text: 'قرقارش، الشارع الغربي', landmark: 'فوق الصيدلية', zoneId: 'z-near' }],
  },
]

/**
 * The ids must match the supplierId of the ingredients and the keys given to buyForWeeks.
 */
const SUPPLIERS = [
  { id: 's-market', name: 'سوق الخضار، الحاج ميلود' },
  { id: 's-meat', name: 'ملحمة البركة', paymentTermsDays: 7 },
  { id: 's-dry', name: 'شركة المائدة للمواد الغذائية', city: 'مصراتة' },
  { id: 's-bread', name: 'مخبز السنبلة' },
  { id: 's-drinks', name: 'توزيع النبع للمشروبات', city: 'تاجوراء' },
]

/**
 * Order counts here: ids are numbered from it, and salariesOf gives the advance to whoever stands
 * last, now the driver, with 200 dinars taken off each of his two salaries.
 */
const STAFF: readonly StaffRow[] = [
  ['خالد المسلاتي', 'رئيس المطبخ', 2600, 30],
  ['زينب الككلي', 'كاشير', 1500, 14],
  ['حسام الجبالي', 'عامل شواية', 1700, 9],
  ['أنس الرقيعي', 'سائق توصيل', 1300, 5],
]

/** Gone for today. */
const SOLD_OUT = 'r-kefta'

/**
 * The steps build on one another. Ingredients need their costs before the dishes are costed, and
 * the dishes need theirs before anything is sold. Money is collected only once the invoices exist,
 * and finish comes last, because it reads the next number and gathers the records written so far.
 */
export const restaurantDemo: DemoKit<FoodSeed> = (base) => {
  const kit = foodKit(base)
  kit.startSerial(1)
  addParties(kit, { customers: CUSTOMERS, suppliers: SUPPLIERS })
  addIngredients(kit, INGREDIENTS)
  addDishes(kit, DISHES)
  const staff = staffOf(kit, STAFF)

  // Guests and company lunches go in together so that one sort numbers them all by time; two calls
  // would give the later group higher numbers whatever its dates. The repeated channels are
  // weights: of seven draws three are takeaway, and early app orders become takeaway too. On a
  // Friday 30 tickets grow to 45.
  sellAll(kit, [
    ...guestsOf(kit, {
      from: FIRST_DAY,
      seed: 31,
      ticketsADay: 30,
      opens: 11,
      closes: 23,
      asked: oftenAsked(DISHES),
      channels: ['dinein', 'dinein', 'takeaway', 'takeaway', 'takeaway', 'delivery', 'app'],
      appMethod: APP.id,
      until: IN_KITCHEN_MIN,
    }),
    ...companyLunches(kit),
  ])
  // Takes only what fell due before today. A lunch of day -12 on terms of seven days was due on
  // day -5 and is paid, while those of days -5 and -3 stay open.
  collectWhatWasDue(kit)
  // Has to follow the sales: ordersToday counts the invoices dated today, so a count taken earlier
  // would be too low.
  takeOrders(kit, staff)
  // Every supplier in INGREDIENTS has an entry here, so one added there needs a line here as well.
  buyForWeeks(kit, FIRST_DAY, INGREDIENTS, {
    's-market': 'bank',
    's-meat': 'later',
    's-dry': 'bank',
    's-bread': 'bank',
    's-drinks': 'bank',
  })
  spendOnPlace(kit, [
    [-36, 180, 'x-powr', 'غاز للمطبخ'],
    [-31, 350, 'x-fixs', 'صيانة شفاط المطبخ', 'bank'],
    [-27, 95, 'x-host', 'مواد تنظيف'],
    [-22, 180, 'x-powr', 'غاز للمطبخ'],
    [-18, 400, 'x-adsv', 'إعلان على صفحات المدينة', 'bank'],
    [-13, 120, 'x-move', 'وقود دراجة التوصيل'],
    [-8, 180, 'x-powr', 'غاز للمطبخ'],
    [-5, 60, 'x-wage', 'عامل إضافي ليوم مزدحم'],
    [-2, 85, 'x-host', 'مواد تنظيف'],
    [-1, 40, 'x-move', 'وقود دراجة التوصيل'],
  ])
  chequeTo(kit, 's-meat', { number: '000731', bank: 'مصرف المدينة', dinars: 1800, n: -4, due: 6 })

  // Each closed day is paired with the difference found in its till, in dinars: day -5 was five
  // short and day -3 one over. Today is not among them.
  const ledger = kit.finish({
    place: 'المطعم',
    employees: staff,
    payroll: salariesOf(kit, staff),
    closed: [
      [-7, 0],
      [-6, 0],
      [-5, -5],
      [-4, 0],
      [-3, 1],
      [-2, 0],
      [-1, 0],
    ],
    settings: {
      businessType: 'restaurant',
      merchantName: 'مطعم الدار الليبية',
      merchantPhone: '0910000130',
      merchantAddress: 'حي الأندلس',
      merchantCity: 'طرابلس',
      merchantNote: 'صحتين وعافية',
      paymentMethods: [...DEFAULT_PAYMENT_METHODS, APP],
      railTerms: { [APP.id]: { rate: 0.15 } },
      restaurant: { stations: STATIONS, zones: ZONES },
      opening: openingMoney(4000, 42_000),
    },
    categories: foodCategories(kit, CATEGORIES),
    menu: [...MENU, { id: SOLD_OUT, groups: ['mg-heat'], soldOutOn: kit.today }],
    modifierGroups: GROUPS,
  })
  // The kitchen's orders are handed over beside the ledger, since finish does not pass them on.
  return { ledger, orders: kit.orders }
}

/**
 * Lunches that companies take on account. The first kind comes to 6 × 26 + 3 × 5 + 6 × 1 = 177
 * dinars and the second to 8 × 15 + 8 × 1 = 128. Since onAccount sets the method to null, none is
 * paid when sold. The days are spread so that some are settled by now and one for each company is
 * still owed.
 */
function companyLunches(kit: FoodKit) {
  const lunch: readonly DishPick[] = [
    ['r-couscous', 6],
    ['r-salad', 3],
    ['r-water', 6],
  ]
  const meals: readonly DishPick[] = [
    ['r-meal', 8],
    ['r-water', 8],
  ]
  const notes = 'غداء الموظفين'
  return onAccount(kit, [
    { n: -33, hour: 13, customerId: 'c-office', picks: lunch, notes },
    { n: -26, hour: 13, customerId: 'c-office', picks: meals, notes },
    { n: -21, hour: 14, customerId: 'c-clinic', picks: meals, notes },
    { n: -12, hour: 13, customerId: 'c-office', picks: lunch, notes },
    { n: -5, hour: 13, customerId: 'c-office', picks: meals, notes },
    { n: -3, hour: 14, customerId: 'c-clinic', picks: lunch, notes },
  ])
}
