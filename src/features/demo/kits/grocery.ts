/** The demo of a grocery: goods by the piece, the kilo and the carton, and dates that run out. */
import type { DemoKit } from '@/features/demo/demoSeed'
import { d } from '@/features/demo/toolbox/amounts'
import { addGoods, basketOf, type Goods, sellDaily, stockUp } from '@/features/demo/toolbox/shopHistory'
import { shopKit } from '@/features/demo/toolbox/shopKit'
import { chequeTo, takeBack } from '@/features/demo/toolbox/shopPapers'
import { addCategories, addCustomers, addSuppliers, sellOnAccount } from '@/features/demo/toolbox/shopPeople'
import { shopSeed } from '@/features/demo/toolbox/shopSeed'

/**
 * `per` is the number of pieces and `price` the dinars for the whole carton. Milk at 58 for 12 is
 * cheaper than twelve single litres at 5, which come to 60.
 */
const carton = (per: number, price: number) => ({ packs: [{ unit: 'كرتونة', per, price: d(price) }] })
/**
 * The same for goods sold by weight, so `per` is in kilos: rice at 180 for 25 kilos comes to 7.2 a
 * kilo instead of 7.5.
 */
const sack = (per: number, price: number) => ({ packs: [{ unit: 'شوال', per, price: d(price) }] })

// biome-ignore format: one product to a line
const GOODS: readonly Goods[] = [
  { id: 'p-rice', name: 'أرز حبة طويلة', unit: 'كيلو', price: 7.5, cost: 6.2, categoryId: 'g-dry', supplierId: 's-dry', weekly: 75, more: sack(25, 180) },
  { id: 'p-sugar', name: 'سكر', unit: 'كيلو', price: 4, cost: 3.3, categoryId: 'g-dry', supplierId: 's-dry', weekly: 80, more: sack(50, 190) },
  { id: 'p-flour', name: 'دقيق فاخر', unit: 'كيلو', price: 3, cost: 2.35, categoryId: 'g-dry', supplierId: 's-dry', weekly: 70, more: sack(50, 140) },
  { id: 'p-pasta', name: 'مكرونة 500 جرام', price: 2.5, cost: 1.9, categoryId: 'g-dry', supplierId: 's-dry', weekly: 110, life: 300, more: carton(20, 46) },
  { id: 'p-couscous', name: 'كسكسي 1 كيلو', price: 5, cost: 3.9, categoryId: 'g-dry', supplierId: 's-dry', weekly: 35, life: 240 },
  { id: 'p-chickpeas', name: 'حمص', unit: 'كيلو', price: 9, cost: 7, categoryId: 'g-dry', supplierId: 's-dry', weekly: 18 },
  { id: 'p-oil', name: 'زيت نباتي 1 لتر', price: 9.5, cost: 8, categoryId: 'g-dry', supplierId: 's-dry', weekly: 60, life: 330, more: carton(12, 110) },
  { id: 'p-olive', name: 'زيت زيتون 1 لتر', price: 32, cost: 26, categoryId: 'g-dry', supplierId: 's-dry', weekly: 10, life: 400 },
  { id: 'p-tomato', name: 'معجون طماطم 400 جرام', price: 4.5, cost: 3.5, categoryId: 'g-cans', supplierId: 's-cans', weekly: 85, life: 420, more: carton(24, 102) },
  { id: 'p-tuna', name: 'تن بالزيت 160 جرام', price: 6.5, cost: 5.1, categoryId: 'g-cans', supplierId: 's-cans', weekly: 90, life: 500, more: carton(48, 295) },
  { id: 'p-harissa', name: 'هريسة 380 جرام', price: 5, cost: 3.8, categoryId: 'g-cans', supplierId: 's-cans', weekly: 25, life: 360 },
  { id: 'p-olives', name: 'زيتون أخضر', unit: 'كيلو', price: 14, cost: 10.5, categoryId: 'g-cans', supplierId: 's-cans', weekly: 12, life: 90 },
  { id: 'p-tea', name: 'شاي أخضر 250 جرام', price: 11, cost: 8.6, categoryId: 'g-drinks', supplierId: 's-cans', weekly: 28, life: 450 },
  { id: 'p-coffee', name: 'بن مطحون 200 جرام', price: 13, cost: 10, categoryId: 'g-drinks', supplierId: 's-cans', weekly: 24, life: 200 },
  { id: 'p-water', name: 'ماء 1.5 لتر', price: 1.5, cost: 1, categoryId: 'g-drinks', supplierId: 's-drinks', weekly: 190, life: 270, more: carton(6, 8) },
  { id: 'p-juice', name: 'عصير برتقال 1 لتر', price: 5.5, cost: 4.2, categoryId: 'g-drinks', supplierId: 's-drinks', weekly: 45, life: 100, more: carton(12, 62) },
  { id: 'p-soda', name: 'مشروب غازي 330 مل', price: 2, cost: 1.45, categoryId: 'g-drinks', supplierId: 's-drinks', weekly: 130, life: 150, more: carton(24, 44) },
  { id: 'p-milk', name: 'حليب 1 لتر', price: 5, cost: 4.1, categoryId: 'g-cold', supplierId: 's-cold', weekly: 75, life: 35, more: carton(12, 58) },
  { id: 'p-yogurt', name: 'زبادي', price: 1.25, cost: 0.9, categoryId: 'g-cold', supplierId: 's-cold', weekly: 112, life: 18 },
  { id: 'p-cheese', name: 'جبن مثلثات', unit: 'علبة', price: 6, cost: 4.7, categoryId: 'g-cold', supplierId: 's-cold', weekly: 45, life: 75 },
  { id: 'p-butter', name: 'زبدة 200 جرام', price: 8.5, cost: 6.8, categoryId: 'g-cold', supplierId: 's-cold', weekly: 22, life: 60 },
  { id: 'p-eggs', name: 'طبق بيض 30 حبة', unit: 'طبق', price: 17, cost: 14.5, categoryId: 'g-cold', supplierId: 's-cold', weekly: 28, life: 24 },
  { id: 'p-chips', name: 'رقائق بطاطس', price: 2, cost: 1.35, categoryId: 'g-snacks', supplierId: 's-drinks', weekly: 95, life: 80, more: carton(30, 54) },
  { id: 'p-biscuits', name: 'بسكويت بالتمر', price: 1.5, cost: 1, categoryId: 'g-snacks', supplierId: 's-drinks', weekly: 100, life: 140 },
  { id: 'p-dates', name: 'تمر دقلة', unit: 'كيلو', price: 16, cost: 11.5, categoryId: 'g-snacks', supplierId: 's-cans', weekly: 20 },
  { id: 'p-soap', name: 'صابون غسيل 3 كيلو', price: 24, cost: 19, categoryId: 'g-clean', supplierId: 's-cans', weekly: 18 },
  { id: 'p-dishes', name: 'سائل صحون 1 لتر', price: 7, cost: 5.1, categoryId: 'g-clean', supplierId: 's-cans', weekly: 24 },
  { id: 'p-tissues', name: 'مناديل ورقية', unit: 'علبة', price: 3.5, cost: 2.5, categoryId: 'g-clean', supplierId: 's-cans', weekly: 60, more: carton(30, 96) },
]

/**
 * The order of the steps matters. Goods refer to categories and suppliers by id, sales need goods
 * and customers, and the later papers name purchases, batches and an invoice by literal ids.
 * Changing the tables or the sales can therefore break a reference further down.
 */
export const groceryDemo: DemoKit = (base) => {
  const kit = shopKit({ firstNumber: 1 })
  addCategories(kit, {
    'g-dry': 'بقوليات وزيوت',
    'g-cans': 'معلبات',
    'g-cold': 'ألبان وبيض',
    'g-drinks': 'مشروبات',
    'g-snacks': 'حلويات وتسالٍ',
    'g-clean': 'منظفات',
  })
  // These ids are repeated in GOODS, in the stocking call and inside the purchase ids used further
  // down, so a rename has to reach all of them.
  addSuppliers(kit, [
    { id: 's-dry', name: 'مخازن السهل للحبوب', city: 'طرابلس', paymentTermsDays: 14 },
    { id: 's-cans', name: 'شركة المائدة للمواد الغذائية', city: 'مصراتة', paymentTermsDays: 14 },
    { id: 's-cold', name: 'ألبان المرج الأخضر', city: 'طرابلس' },
    { id: 's-drinks', name: 'توزيع النبع للمشروبات', city: 'تاجوراء' },
  ])
  // The terms decide when a debt is late. The café c-3 has 7 days, so what it left unpaid 17 days
  // ago is already past its term.
  addCustomers(kit, [
    { id: 'c-1', name: 'الحاج مصباح', address: 'العمارة المقابلة', creditLimit: d(600) },
    { id: 'c-2', name: 'أم يوسف', address: 'الشارع الخلفي', creditLimit: d(400) },
    { id: 'c-3', name: 'مقهى الركن', group: 'مطاعم ومقاهٍ', paymentTermsDays: 7, creditLimit: d(1500) },
    { id: 'c-4', name: 'نجيب الطبيب', creditLimit: d(500) },
    { id: 'c-5', name: 'روضة الفراشات', group: 'مدارس', paymentTermsDays: 15, creditLimit: d(1200) },
    { id: 'c-6', name: 'عائلة السويح', creditLimit: d(500) },
  ])
  // Comes after the categories and suppliers, whose ids each product carries, and before the
  // purchases and sales that refer to the products.
  addGoods(kit, GOODS)
  // The order of GOODS counts here. The batch ids used below end in b4 for p-chips and b5 for
  // p-eggs, which are the fourth product of s-drinks and the fifth of s-cold in that table. Moving
  // a product within its supplier's goods would upset that match.
  stockUp(kit, GOODS, { 's-dry': 13, 's-cans': 13 })

  // Listed from the oldest sale to the newest. `packs` counts cartons or sacks and `goods` single
  // units; paid and collected amounts are dinars, and each collection starts with its own days
  // ago. For c-1, 45 days ago, the goods come to 75 + 28.5 + 27 = 130.5, so after the 80
  // collected, 'rest' stands for 50.5. For c-2, 31 days ago, they come to 94; with 20 paid and 40
  // collected, 34 stays owed.
  sellOnAccount(kit, [
    {
      customerId: 'c-3',
      ago: 49,
      packs: { 'p-water': 10, 'p-sugar': 1 },
      goods: { 'p-milk': 12 },
      paid: 100,
      collected: [[42, 'rest']],
    },
    {
      customerId: 'c-1',
      ago: 45,
      goods: { 'p-rice': 10, 'p-oil': 3, 'p-tomato': 6 },
      paid: 0,
      collected: [
        [30, 80],
        [24, 'rest'],
      ],
    },
    {
      customerId: 'c-5',
      ago: 38,
      packs: { 'p-juice': 3, 'p-chips': 2 },
      paid: 0,
      collected: [[20, 'rest', 'bank']],
    },
    {
      customerId: 'c-2',
      ago: 31,
      goods: { 'p-flour': 15, 'p-eggs': 2, 'p-couscous': 3 },
      paid: 20,
      collected: [[18, 40]],
    },
    {
      customerId: 'c-4',
      ago: 26,
      goods: { 'p-coffee': 3, 'p-cheese': 2, 'p-tuna': 5 },
      paid: 0,
      collected: [[10, 'rest']],
    },
    { customerId: 'c-3', ago: 17, packs: { 'p-water': 12, 'p-soda': 3 }, goods: { 'p-tea': 4 }, paid: 100 },
    { customerId: 'c-6', ago: 12, goods: { 'p-rice': 5, 'p-soap': 1, 'p-tissues': 4 }, paid: 25 },
    { customerId: 'c-1', ago: 6, goods: { 'p-pasta': 10, 'p-tomato': 8, 'p-oil': 2 }, paid: 0 },
    { customerId: 'c-2', ago: 2, goods: { 'p-milk': 6, 'p-sugar': 5, 'p-yogurt': 8 }, paid: 10 },
  ])
  // One carton of 30 goes back, while `unitCost` is the cost of a single bag, the same 1.35 as in
  // GOODS. Purchase, batch and product have to belong together: p-chips is bought from s-drinks.
  kit.returnToSupplier({
    id: 'pr-1',
    date: kit.day(-26),
    supplierId: 's-drinks',
    purchaseId: 'pu-s-drinks-3',
    lines: [{ productId: 'p-chips', qty: 1, pack: 'كرتونة', batchId: 'pu-s-drinks-3-b4', unitCost: 1.35 }],
    reason: 'أكياس مفتوحة',
  })
  // Run from the earliest day to the latest, so that each clearing finds the shelves as the one
  // before left them.
  for (const day of [-37, -23, -11]) kit.clearExpired(kit.day(day))
  // A broken tray is written off from a named batch of s-cold, the supplier of p-eggs. The reason
  // is damage, so this is separate from the expired goods above.
  kit.writeOff('wo-1', kit.day(-13), 'p-eggs', 1, 'pu-s-cold-4-b5', 'damaged', 'طبق مكسور')
  // The fifth sale on account above, to c-4, was made 26 days ago, so this date is the day after
  // it. Keep the return later than its sale if either one moves.
  takeBack(kit, { id: 'rt-1', date: kit.day(-25), invoiceId: 'i-5', line: 2, qty: 1, reason: 'غير مطابق' })
  // Written four days ago and due in nine, so the cheque is still ahead of its day when the demo
  // opens.
  chequeTo(kit, 's-cans', {
    id: 'ch-1',
    number: '000512',
    bank: 'مصرف المدينة',
    dinars: 2400,
    date: kit.day(-4),
    dueDate: kit.day(9),
  })

  // Runs after the papers that name a batch or an invoice, so those references are settled before
  // the everyday tickets are added. The seed is a constant and is not drawn from the clock.
  sellDaily(kit, { ticketsADay: 34, basket: basketOf(GOODS, 6), seed: 21 })
  // The warning span of 14 days is shorter than the shortest life in GOODS, 18 for p-yogurt, so
  // newly delivered goods do not raise a warning at once.
  return shopSeed(base, kit, {
    settings: {
      businessType: 'grocery',
      merchantName: 'أسواق الخير للمواد الغذائية',
      merchantPhone: '0910000120',
      merchantAddress: 'حي الزهور',
      merchantCity: 'طرابلس',
      expiryWarnDays: 14,
    },
  })
}
