/** The demo of a pharmacy: boxes that are also sold by the strip, generic names, and batches with their dates. */
import type { DemoKit } from '@/features/demo/demoSeed'
import { d } from '@/features/demo/toolbox/amounts'
import { addGoods, basketOf, type Goods, sellDaily, stockUp } from '@/features/demo/toolbox/shopHistory'
import { shopKit } from '@/features/demo/toolbox/shopKit'
import { chequeTo, offer, takeBack } from '@/features/demo/toolbox/shopPapers'
import { addCategories, addCustomers, addSuppliers, sellOnAccount } from '@/features/demo/toolbox/shopPeople'
import { shopSeed } from '@/features/demo/toolbox/shopSeed'

/** Sold by the strip, bought by the box. */
const strips = (scientificName: string, per: number, price: number) => ({
  scientificName,
  packs: [{ unit: 'علبة', per, price: d(price) }],
})

// biome-ignore format: one product to a line
const GOODS: readonly Goods[] = [
  { id: 'p-paracetamol', name: 'باراسيتامول 500 ملغ', unit: 'شريط', price: 2.5, cost: 1.6, categoryId: 'g-pain', supplierId: 's-med', weekly: 70, life: 420, more: strips('Paracetamol', 10, 23) },
  { id: 'p-ibuprofen', name: 'إيبوبروفين 400 ملغ', unit: 'شريط', price: 4, cost: 2.7, categoryId: 'g-pain', supplierId: 's-med', weekly: 45, life: 380, more: strips('Ibuprofen', 3, 11.5) },
  { id: 'p-amoxicillin', name: 'أموكسيسيلين 500 ملغ', unit: 'شريط', price: 6.5, cost: 4.6, categoryId: 'g-anti', supplierId: 's-med', weekly: 32, life: 300, more: strips('Amoxicillin', 2, 12.5) },
  { id: 'p-azithromycin', name: 'أزيثروميسين 500 ملغ', unit: 'علبة', price: 18, cost: 13, categoryId: 'g-anti', supplierId: 's-med', weekly: 14, life: 320, more: { scientificName: 'Azithromycin' } },
  { id: 'p-omeprazole', name: 'أوميبرازول 20 ملغ', unit: 'شريط', price: 5.5, cost: 3.8, categoryId: 'g-chronic', supplierId: 's-med', weekly: 40, life: 360, more: strips('Omeprazole', 2, 10.5) },
  { id: 'p-metformin', name: 'ميتفورمين 850 ملغ', unit: 'شريط', price: 4, cost: 2.8, categoryId: 'g-chronic', supplierId: 's-med', weekly: 55, life: 400, more: strips('Metformin', 3, 11.5) },
  { id: 'p-amlodipine', name: 'أملوديبين 5 ملغ', unit: 'شريط', price: 5, cost: 3.4, categoryId: 'g-chronic', supplierId: 's-med', weekly: 38, life: 410, more: strips('Amlodipine', 3, 14.5) },
  { id: 'p-insulin', name: 'قلم إنسولين', unit: 'قلم', price: 42, cost: 34, categoryId: 'g-chronic', supplierId: 's-med', weekly: 9, life: 95, more: { scientificName: 'Insulin' } },
  { id: 'p-cetirizine', name: 'سيتيريزين 10 ملغ', unit: 'شريط', price: 4.5, cost: 3, categoryId: 'g-cold', supplierId: 's-med', weekly: 28, life: 350, more: strips('Cetirizine', 2, 8.5) },
  { id: 'p-cough', name: 'شراب سعال 120 مل', unit: 'زجاجة', price: 9, cost: 6.3, categoryId: 'g-cold', supplierId: 's-med', weekly: 24, life: 70, more: { scientificName: 'Dextromethorphan' } },
  { id: 'p-drops', name: 'قطرة أنف', unit: 'زجاجة', price: 7, cost: 4.8, categoryId: 'g-cold', supplierId: 's-med', weekly: 20, life: 62, more: { scientificName: 'Xylometazoline' } },
  { id: 'p-vitc', name: 'فيتامين C فوّار', unit: 'أنبوب', price: 12, cost: 8.2, categoryId: 'g-vitamins', supplierId: 's-care', weekly: 26, life: 240 },
  { id: 'p-vitd', name: 'فيتامين D3 5000 وحدة', unit: 'علبة', price: 28, cost: 20, categoryId: 'g-vitamins', supplierId: 's-care', weekly: 12, life: 380 },
  { id: 'p-iron', name: 'حديد مع حمض الفوليك', unit: 'علبة', price: 15, cost: 10.5, categoryId: 'g-vitamins', supplierId: 's-care', weekly: 14, life: 260 },
  { id: 'p-gloves', name: 'قفازات طبية 100 قطعة', unit: 'علبة', price: 22, cost: 16, categoryId: 'g-supplies', supplierId: 's-care', weekly: 8 },
  { id: 'p-gauze', name: 'شاش معقم', unit: 'لفة', price: 3, cost: 1.8, categoryId: 'g-supplies', supplierId: 's-care', weekly: 22 },
  { id: 'p-thermometer', name: 'ميزان حرارة رقمي', price: 20, cost: 13, categoryId: 'g-supplies', supplierId: 's-care', weekly: 5, more: { warrantyMonths: 6 } },
  { id: 'p-meter', name: 'جهاز قياس الضغط', price: 165, cost: 128, categoryId: 'g-supplies', supplierId: 's-care', weekly: 2, more: { warrantyMonths: 12 } },
  { id: 'p-strips', name: 'شرائح قياس السكر 50', unit: 'علبة', price: 45, cost: 35, categoryId: 'g-supplies', supplierId: 's-care', weekly: 11, life: 110 },
  { id: 'p-sunscreen', name: 'واقي شمس 50 مل', unit: 'أنبوب', price: 48, cost: 35, categoryId: 'g-beauty', supplierId: 's-care', weekly: 7, life: 290 },
  { id: 'p-cream', name: 'كريم مرطب', unit: 'أنبوب', price: 24, cost: 16.5, categoryId: 'g-beauty', supplierId: 's-care', weekly: 13, life: 300 },
  { id: 'p-diapers', name: 'حفاضات أطفال', unit: 'كيس', price: 35, cost: 28, categoryId: 'g-baby', supplierId: 's-care', weekly: 18 },
  { id: 'p-formula', name: 'حليب أطفال 400 جرام', unit: 'علبة', price: 29, cost: 24, categoryId: 'g-baby', supplierId: 's-care', weekly: 20, life: 130 },
]

/**
 * Each step writes into the one kit and refers to earlier ones by id, so the order matters:
 * categories and suppliers, then customers and goods, then stock, then the sales and papers that
 * use them. The seed is built from the kit at the end.
 */
export const pharmacyDemo: DemoKit = (base) => {
  const kit = shopKit({ firstNumber: 1 })
  // The keys are the ids that the goods name as their categoryId. Renaming one here means renaming
  // it in the list of goods too.
  addCategories(kit, {
    'g-pain': 'مسكنات',
    'g-anti': 'مضادات حيوية',
    'g-chronic': 'أمراض مزمنة',
    'g-cold': 'برد وحساسية',
    'g-vitamins': 'فيتامينات',
    'g-supplies': 'مستلزمات طبية',
    'g-beauty': 'عناية بالبشرة',
    'g-baby': 'مستلزمات الأطفال',
  })
  // Goods and the days given to stockUp refer to these ids. s-med supplies the first eleven goods
  // and s-care the other twelve.
  addSuppliers(kit, [
    { id: 's-med', name: 'شركة الشفاء لتوزيع الأدوية', city: 'طرابلس', paymentTermsDays: 21 },
    { id: 's-care', name: 'مؤسسة العافية الطبية', city: 'بنغازي', paymentTermsDays: 14 },
  ])
  // Limits go through d like other amounts. Only c-2 and c-4 have payment terms of their own. The
  // sales on account and the offer below name these ids.
  addCustomers(kit, [
    { id: 'c-1', name: 'الحاجة زهرة', note: 'دواء الضغط كل شهر', creditLimit: d(300) },
    { id: 'c-2', name: 'عيادة النور', group: 'عيادات', paymentTermsDays: 30, creditLimit: d(4000) },
    { id: 'c-3', name: 'جمال الفيتوري', note: 'إنسولين', creditLimit: d(400) },
    { id: 'c-4', name: 'مركز الحياة الرياضي', paymentTermsDays: 15, creditLimit: d(1000) },
    { id: 'c-5', name: 'هدى القماطي', creditLimit: d(300) },
  ])
  // Goods sold by the strip carry their box as a pack with its own price: ten strips of
  // paracetamol cost 25 singly and 23 as a box. Further down, packs may name only goods that have
  // such a box.
  addGoods(kit, GOODS)
  // Must follow addGoods and come before everything that sells, returns or writes off.
  stockUp(kit, GOODS, { 's-med': 20, 's-care': 13 })

  // Runs from the oldest sale to the newest. packs counts boxes and goods counts single units. At
  // list prices c-3's first sale is 2 * 42 + 45 = 129; with 60 paid and 40 collected, 29 stay
  // open. An entry with 'rest' names no sum but settles what remains: c-1's first sale is 14.5 +
  // 11 = 25.5, less 5 paid, so 20.5. The last four sales have nothing collected and stay owed in
  // part or in full.
  sellOnAccount(kit, [
    {
      customerId: 'c-2',
      ago: 48,
      packs: { 'p-paracetamol': 3 },
      goods: { 'p-gloves': 6, 'p-gauze': 20 },
      paid: 0,
      collected: [[28, 'rest', 'bank']],
    },
    {
      customerId: 'c-1',
      ago: 43,
      packs: { 'p-amlodipine': 1 },
      goods: { 'p-omeprazole': 2 },
      paid: 5,
      collected: [[33, 'rest']],
    },
    { customerId: 'c-3', ago: 36, goods: { 'p-insulin': 2, 'p-strips': 1 }, paid: 60, collected: [[22, 40]] },
    {
      customerId: 'c-4',
      ago: 29,
      goods: { 'p-vitc': 6, 'p-gauze': 10 },
      paid: 50,
      collected: [[15, 'rest']],
    },
    {
      customerId: 'c-2',
      ago: 16,
      packs: { 'p-ibuprofen': 4 },
      goods: { 'p-gloves': 5, 'p-thermometer': 2 },
      paid: 0,
    },
    { customerId: 'c-1', ago: 13, packs: { 'p-amlodipine': 1 }, paid: 0 },
    { customerId: 'c-5', ago: 7, goods: { 'p-formula': 3, 'p-diapers': 2 }, paid: 80 },
    { customerId: 'c-3', ago: 3, goods: { 'p-insulin': 2 }, paid: 30 },
  ])
  // Purchase and batch are named by literal ids. The batch ends in b10, and the syrup is the tenth
  // of the goods from s-med, so check these ids after reordering the list. The unit cost repeats
  // the product's cost of 6.3, which makes 25.2 for four bottles.
  kit.returnToSupplier({
    id: 'pr-1',
    date: kit.day(-11),
    supplierId: 's-med',
    purchaseId: 'pu-s-med-4',
    lines: [{ productId: 'p-cough', qty: 4, batchId: 'pu-s-med-4-b10', unitCost: 6.3 }],
    reason: 'زجاجات مكسورة',
  })
  // Here too the batch matches the product's place: azithromycin is the fourth of the goods from
  // s-med and its batch ends in b4. One unit is written off, from an earlier purchase than the
  // return above.
  kit.writeOff('wo-1', kit.day(-18), 'p-azithromycin', 1, 'pu-s-med-3-b4', 'damaged', 'علبة مبللة')
  // The id i-7 matches the seventh sale on account, c-5's of day -7, and the return is dated one
  // day later. Adding or moving an entry in that list calls for a look at this id, at the line and
  // at the date.
  takeBack(kit, {
    id: 'rt-1',
    date: kit.day(-6),
    invoiceId: 'i-7',
    line: 1,
    qty: 1,
    reason: 'المقاس غير مناسب',
  })
  // Made five days ago and valid for fifteen, so it still has ten days to run today. At list
  // prices it comes to 440 + 150 + 165 = 755, well within the limit of c-2.
  offer(kit, {
    id: 'q-1',
    date: kit.day(-5),
    customerId: 'c-2',
    goods: { 'p-gloves': 20, 'p-gauze': 50, 'p-meter': 1 },
    validDays: 15,
  })
  // The sum is given in plain dinars, not through d as the credit limits are. The cheque was
  // written six days ago and falls due in four, so it is still outstanding today.
  chequeTo(kit, 's-med', {
    id: 'ch-1',
    number: '000733',
    bank: 'مصرف الواحة',
    dinars: 1800,
    date: kit.day(-6),
    dueDate: kit.day(4),
  })

  // The daily sales draw on the same goods as the sales on account. The seed is a fixed number, so
  // a change of it changes which baskets are drawn.
  sellDaily(kit, { ticketsADay: 24, basket: basketOf(GOODS), seed: 31 })
  // Staff come from the base demo and only their titles change, by place: the first three get a
  // pharmacy title and a fourth would keep its own. If the base has no employees, the field is
  // undefined and nothing fails.
  return shopSeed(base, kit, {
    settings: {
      businessType: 'pharmacy',
      merchantName: 'صيدلية البلسم',
      merchantPhone: '0910000130',
      merchantAddress: 'شارع الجمهورية',
      merchantCity: 'طرابلس',
      expiryWarnDays: 60,
    },
    books: {
      employees: base.employees?.map((employee, place) => ({
        ...employee,
        title: ['صيدلي', 'صيدلانية', 'أمين المخزن'][place] ?? employee.title,
      })),
    },
  })
}
