/** The demo of a shop: things for the house and the kitchen. */
import type { DemoKit } from '@/features/demo/demoSeed'
import { d } from '@/features/demo/toolbox/amounts'
import { addGoods, basketOf, type Goods, sellDaily, stockUp } from '@/features/demo/toolbox/shopHistory'
import { shopKit } from '@/features/demo/toolbox/shopKit'
import { chequeFrom, chequeTo, offer, takeBack } from '@/features/demo/toolbox/shopPapers'
import { addCategories, addCustomers, addSuppliers, sellOnAccount } from '@/features/demo/toolbox/shopPeople'
import { shopSeed } from '@/features/demo/toolbox/shopSeed'

// biome-ignore format: one product to a line
const GOODS: readonly Goods[] = [
  { id: 'p-pot', name: 'طنجرة ستيل 24 سم', price: 85, cost: 60, categoryId: 'g-kitchen', supplierId: 's-home', weekly: 6 },
  { id: 'p-pans', name: 'طقم مقالي 3 قطع', unit: 'طقم', price: 120, cost: 84, categoryId: 'g-kitchen', supplierId: 's-home', weekly: 4 },
  { id: 'p-kettle', name: 'غلاية ماء كهربائية', price: 95, cost: 68, categoryId: 'g-appliances', supplierId: 's-electric', weekly: 5 },
  { id: 'p-blender', name: 'خلاط 1.5 لتر', price: 145, cost: 108, categoryId: 'g-appliances', supplierId: 's-electric', weekly: 4 },
  { id: 'p-iron', name: 'مكواة بخار', price: 110, cost: 79, categoryId: 'g-appliances', supplierId: 's-electric', weekly: 3 },
  { id: 'p-fan', name: 'مروحة عمودية', price: 175, cost: 132, categoryId: 'g-appliances', supplierId: 's-electric', weekly: 3 },
  { id: 'p-cups', name: 'طقم أكواب شاي 6 قطع', unit: 'طقم', price: 35, cost: 22, categoryId: 'g-kitchen', supplierId: 's-home', weekly: 10 },
  { id: 'p-plates', name: 'طقم صحون 18 قطعة', unit: 'طقم', price: 160, cost: 115, categoryId: 'g-kitchen', supplierId: 's-home', weekly: 3 },
  { id: 'p-thermos', name: 'ترمس قهوة 1 لتر', price: 65, cost: 43, categoryId: 'g-kitchen', supplierId: 's-home', weekly: 7 },
  { id: 'p-tray', name: 'صينية تقديم', price: 28, cost: 17, categoryId: 'g-kitchen', supplierId: 's-home', weekly: 9 },
  { id: 'p-knives', name: 'طقم سكاكين', unit: 'طقم', price: 48, cost: 31, categoryId: 'g-kitchen', supplierId: 's-home', weekly: 5 },
  { id: 'p-boxes', name: 'علب حفظ الطعام 5 قطع', unit: 'طقم', price: 32, cost: 20, categoryId: 'g-plastic', supplierId: 's-plastic', weekly: 12 },
  { id: 'p-basket', name: 'سلة غسيل', price: 26, cost: 16, categoryId: 'g-plastic', supplierId: 's-plastic', weekly: 8 },
  { id: 'p-bucket', name: 'سطل مع ممسحة', price: 38, cost: 25, categoryId: 'g-plastic', supplierId: 's-plastic', weekly: 9 },
  { id: 'p-hangers', name: 'شماعات ملابس 10 قطع', unit: 'حزمة', price: 15, cost: 8.5, categoryId: 'g-plastic', supplierId: 's-plastic', weekly: 14 },
  { id: 'p-rack', name: 'منشر غسيل', price: 75, cost: 52, categoryId: 'g-plastic', supplierId: 's-plastic', weekly: 4 },
  { id: 'p-towels', name: 'مناشف قطن 3 قطع', unit: 'طقم', price: 55, cost: 36, categoryId: 'g-textiles', supplierId: 's-home', weekly: 8 },
  { id: 'p-sheets', name: 'طقم مفارش سرير', unit: 'طقم', price: 130, cost: 92, categoryId: 'g-textiles', supplierId: 's-home', weekly: 4 },
  { id: 'p-bulb', name: 'لمبة LED 12 واط', price: 8, cost: 4.5, categoryId: 'g-appliances', supplierId: 's-electric', weekly: 30 },
  { id: 'p-extension', name: 'وصلة كهرباء 5 أمتار', price: 30, cost: 19, categoryId: 'g-appliances', supplierId: 's-electric', weekly: 10 },
]

/**
 * Fills one kit step by step and has shopSeed make the demo from it at the end. The order matters:
 * goods name their categories and suppliers by id, sales name customers and goods, and the returns
 * point back at an earlier purchase and an earlier sale. Days are offsets from today, with the
 * past below zero.
 */
export const retailDemo: DemoKit = (base) => {
  // The calls below pass this one object along and ignore what they return, so each relies on what
  // the earlier ones left in it.
  const kit = shopKit({ firstNumber: 1 })
  addCategories(kit, {
    'g-kitchen': 'أدوات المطبخ',
    'g-appliances': 'أجهزة وكهرباء',
    'g-plastic': 'بلاستيك وتنظيم',
    'g-textiles': 'مفروشات',
  })
  addSuppliers(kit, [
    { id: 's-home', name: 'شركة البيت الأنيق', city: 'طرابلس', paymentTermsDays: 30 },
    { id: 's-electric', name: 'مؤسسة الضياء للأجهزة', city: 'مصراتة', paymentTermsDays: 21 },
    { id: 's-plastic', name: 'مصنع الساحل للبلاستيك', city: 'الزاوية' },
  ])
  // Credit limits go through d, while the prices, payments and cheques of this kit are plain
  // dinars.
  addCustomers(kit, [
    { id: 'c-1', name: 'فاطمة الككلي', city: 'طرابلس', address: 'عين زارة' },
    { id: 'c-2', name: 'مطعم الزيتونة', group: 'مطاعم ومقاهٍ', paymentTermsDays: 15, creditLimit: d(3000) },
    { id: 'c-3', name: 'خالد بن عمران', city: 'تاجوراء' },
    { id: 'c-4', name: 'مقهى الميدان', group: 'مطاعم ومقاهٍ', paymentTermsDays: 15, creditLimit: d(2000) },
    { id: 'c-5', name: 'سعاد المبروك', city: 'طرابلس' },
    { id: 'c-6', name: 'مدرسة الأمل', paymentTermsDays: 30, creditLimit: d(5000) },
  ])
  addGoods(kit, GOODS)
  // Keyed by supplier id. s-plastic has no entry, just as it has no paymentTermsDays above.
  stockUp(kit, GOODS, { 's-home': 21, 's-electric': 14 })

  // Sales with a name on them, in different states of payment. At list prices the first comes to 4
  // × 160 + 3 × 85 + 6 × 28 = 1063 dinars: 300 is paid at once, 400 is collected later, and 'rest'
  // stands for the remaining 363. The school's sale is 3 × 175 + 2 × 95 = 715, and 300 through the
  // bank leaves 415 owed. The restaurant's second sale has no payment at all. In collected, each
  // entry gives days ago, amount and, where needed, the method.
  sellOnAccount(kit, [
    {
      customerId: 'c-2',
      ago: 50,
      goods: { 'p-plates': 4, 'p-pot': 3, 'p-tray': 6 },
      paid: 300,
      collected: [
        [38, 400],
        [25, 'rest'],
      ],
    },
    {
      customerId: 'c-1',
      ago: 44,
      goods: { 'p-blender': 1, 'p-towels': 2 },
      paid: 100,
      collected: [[30, 'rest']],
    },
    {
      customerId: 'c-6',
      ago: 40,
      goods: { 'p-fan': 3, 'p-kettle': 2 },
      paid: 0,
      collected: [[12, 300, 'bank']],
    },
    { customerId: 'c-3', ago: 33, goods: { 'p-sheets': 2 }, paid: 60, collected: [[20, 100]] },
    { customerId: 'c-4', ago: 22, goods: { 'p-cups': 8, 'p-thermos': 3 }, paid: 150, collected: [[9, 100]] },
    { customerId: 'c-2', ago: 10, goods: { 'p-pans': 3, 'p-knives': 2 }, paid: 0 },
    { customerId: 'c-5', ago: 4, goods: { 'p-iron': 1, 'p-rack': 1 }, paid: 85 },
  ])
  // A deposit on a fan, so it is an entry of its own and not part of the sale of four days ago.
  kit.credit('en-1', 'c-5', 50, kit.day(-2), 18, 'عربون مروحة')
  // The purchase id has to match one that the stocking step has made, so this comes after stockUp.
  // The unit cost repeats the kettle's cost in GOODS: two pieces at 68 are 136 dinars.
  kit.returnToSupplier({
    id: 'pr-1',
    date: kit.day(-25),
    supplierId: 's-electric',
    purchaseId: 'pu-s-electric-3',
    lines: [{ productId: 'p-kettle', qty: 2, unitCost: 68 }],
    reason: 'لا تعمل',
  })
  // One set broke on display, so it leaves the stock without a sale.
  kit.writeOff('wo-1', kit.day(-16), 'p-plates', 1, undefined, 'damaged', 'انكسر أثناء العرض')
  // This kit never spells out the id i-2, so it has to match one given to an earlier sale.
  takeBack(kit, {
    id: 'rt-1',
    date: kit.day(-28),
    invoiceId: 'i-2',
    line: 1,
    qty: 1,
    reason: 'اللون غير مناسب',
  })
  // At list prices this is 6 × 175 + 10 × 30 = 1350 dinars. Written 3 days ago and valid for 14,
  // it is still open for 11 days.
  offer(kit, {
    id: 'q-1',
    date: kit.day(-3),
    customerId: 'c-6',
    goods: { 'p-fan': 6, 'p-extension': 10 },
    validDays: 14,
  })
  // Due in 6 days, so it is still outstanding. Its 300 dinars fit within what the school owes from
  // its sale above.
  chequeFrom(kit, 'c-6', {
    id: 'ch-1',
    number: '002316',
    bank: 'مصرف الواحة',
    dinars: 300,
    date: kit.day(-5),
    dueDate: kit.day(6),
  })
  // The other direction: the shop's own cheque to a supplier, due in 12 days.
  chequeTo(kit, 's-home', {
    id: 'ch-2',
    number: '000147',
    bank: 'مصرف المدينة',
    dinars: 1500,
    date: kit.day(-9),
    dueDate: kit.day(12),
  })

  // The everyday tickets come last, after the named papers. The seed is a constant, so no chance
  // enters from here.
  sellDaily(kit, { ticketsADay: 12, basket: basketOf(GOODS), seed: 11 })
  return shopSeed(base, kit, {
    settings: {
      businessType: 'retail',
      merchantName: 'بيت الهناء للأدوات المنزلية',
      merchantPhone: '0910000110',
      merchantAddress: 'شارع عمر المختار',
      merchantCity: 'طرابلس',
    },
  })
}
