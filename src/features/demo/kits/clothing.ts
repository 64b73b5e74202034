/** The demo of a clothing shop: styles in their sizes and colours, and the sales of the season. */
import { type Promotion, pricerFor } from '@/core/catalogue/promotions'
import { type ProductStyle, variantName } from '@/core/catalogue/styles'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import type { DemoKit } from '@/features/demo/demoSeed'
import { d } from '@/features/demo/toolbox/amounts'
import { basketOf, type Goods, sellDaily, stockUp } from '@/features/demo/toolbox/shopHistory'
import { type ShopKit, shopKit } from '@/features/demo/toolbox/shopKit'
import { chequeTo, offer, takeBack } from '@/features/demo/toolbox/shopPapers'
import { addCategories, addCustomers, addSuppliers, sellOnAccount } from '@/features/demo/toolbox/shopPeople'
import { shopSeed } from '@/features/demo/toolbox/shopSeed'

/** Price and cost are in dinars. */
export type StyleSpec = {
  readonly id: RecordId
  readonly name: string
  readonly categoryId: RecordId
  /**
   * Promotions choose styles by this very text: `pm-1` names the same season as the linen shirt
   * and the cotton dress. Change both together.
   */
  readonly season?: string
  /**
   * Empty for a style that comes in no sizes. The order matters: it numbers the products, and the
   * middle places sell best.
   */
  readonly sizes: readonly string[]
  readonly colours: readonly string[]
  readonly price: number
  readonly cost: number
  /**
   * Counts for each single size and colour as well, since every product gets it as its own
   * `lowStockAt`.
   */
  readonly lowAt: number
  readonly supplierId: RecordId
}

const LETTERS = ['S', 'M', 'L', 'XL']
const SHOES = ['40', '41', '42', '43', '44']

// biome-ignore format: one style to a line
const STYLES: readonly StyleSpec[] = [
  { id: 'st-linen', name: 'قميص كتان', categoryId: 'g-men', season: 'صيفي', sizes: LETTERS, colours: ['أبيض', 'أزرق'], price: 85, cost: 52, lowAt: 1, supplierId: 's-coast' },
  { id: 'st-jeans', name: 'بنطلون جينز', categoryId: 'g-men', sizes: ['30', '32', '34', '36'], colours: ['كحلي', 'أسود'], price: 110, cost: 68, lowAt: 1, supplierId: 's-coast' },
  { id: 'st-jacket', name: 'جاكيت مبطن', categoryId: 'g-men', season: 'شتوي', sizes: ['M', 'L', 'XL'], colours: ['أسود', 'زيتي'], price: 220, cost: 145, lowAt: 1, supplierId: 's-coast' },
  { id: 'st-abaya', name: 'عباءة مطرزة', categoryId: 'g-women', season: 'العيد', sizes: ['54', '56', '58'], colours: ['أسود', 'عنابي'], price: 260, cost: 170, lowAt: 1, supplierId: 's-silk' },
  { id: 'st-dress', name: 'فستان قطن', categoryId: 'g-women', season: 'صيفي', sizes: LETTERS, colours: ['وردي', 'بيج'], price: 130, cost: 82, lowAt: 1, supplierId: 's-silk' },
  { id: 'st-scarf', name: 'وشاح', categoryId: 'g-women', sizes: [], colours: ['أسود', 'بيج', 'رمادي', 'وردي'], price: 30, cost: 14, lowAt: 3, supplierId: 's-silk' },
  { id: 'st-kids', name: 'طقم أطفال', categoryId: 'g-kids', season: 'المدارس', sizes: ['4', '6', '8', '10'], colours: ['أزرق', 'أحمر'], price: 75, cost: 46, lowAt: 1, supplierId: 's-silk' },
  { id: 'st-sport', name: 'حذاء رياضي', categoryId: 'g-shoes', sizes: SHOES, colours: ['أبيض', 'أسود'], price: 165, cost: 108, lowAt: 1, supplierId: 's-coast' },
  { id: 'st-leather', name: 'حذاء جلد', categoryId: 'g-shoes', sizes: SHOES, colours: ['بني'], price: 210, cost: 140, lowAt: 1, supplierId: 's-coast' },
  { id: 'st-belt', name: 'حزام جلد', categoryId: 'g-men', sizes: [], colours: [], price: 45, cost: 24, lowAt: 3, supplierId: 's-coast' },
]

/** Writes a style, and a product for each of its sizes and colours; `nextBarcode` counts over all styles. */
export function addStyle(kit: ShopKit, spec: StyleSpec, nextBarcode: () => number): ProductStyle {
  const { id, name, categoryId, season, sizes, colours, lowAt, supplierId } = spec
  const createdAt = kit.at(kit.day(-50), 9)
  // An empty list would leave no cells, and so no product at all. One `undefined` in its place
  // keeps the style: the belt, without sizes or colours, still gets its one product, `st-belt-1`.
  const orNone = (list: readonly string[]) => (list.length > 0 ? list : [undefined])
  // Colours run outside and sizes inside, and the place in this list becomes the product's id. The
  // sport shoe has five sizes, so 1 to 5 are the white ones and `st-sport-8` is the black 42. The
  // sales below name such ids, so a new size or colour in the middle of a list changes what they
  // sell.
  const cells = orNone(colours).flatMap((colour) => orNone(sizes).map((size) => ({ size, colour })))
  const variants = cells.map(({ size, colour }, place) => {
    // The count is padded to five digits, which makes twelve in all. The linen shirt takes 1 to 8,
    // so the first pair of jeans has 210000000009.
    const product = kit.addProduct({
      id: `${id}-${place + 1}`,
      name: variantName(name, size, colour),
      categoryId,
      unit: 'حبة',
      salePrice: d(spec.price),
      costPrice: d(spec.cost),
      barcode: `2100000${String(nextBarcode()).padStart(5, '0')}`,
      lowStockAt: lowAt,
      supplierId,
      createdAt,
    })
    return withoutAbsent({ productId: product.id, size, colour })
  })
  const style = { id, name, categoryId, season, sizes, colours, variants, lowAt, createdAt }
  return withoutAbsent({ ...style, ...kit.office })
}

export const clothingDemo: DemoKit = (base) => {
  // Both lists start empty because `priceOf` needs them and the kit must exist before they can be
  // written. They are filled by `push`, so that the closure sees the same arrays.
  const styles: ProductStyle[] = []
  const promotions: Promotion[] = []
  const pricers = new Map<IsoDay, ReturnType<typeof pricerFor>>()
  const kit = shopKit({
    firstNumber: 1,
    priceOf(product, day) {
      // One pricer is kept for each day. Nothing may be priced before the styles and promotions
      // are in, or that day could keep a pricer made without them.
      const pricer = pricers.get(day) ?? pricerFor(promotions, styles, day, 3)
      pricers.set(day, pricer)
      return pricer(product).price
    },
  })
  addCategories(kit, { 'g-men': 'رجالي', 'g-women': 'نسائي', 'g-kids': 'أطفال', 'g-shoes': 'أحذية' })
  addSuppliers(kit, [
    { id: 's-coast', name: 'مشغل الساحل للملابس', city: 'مصراتة', paymentTermsDays: 21 },
    { id: 's-silk', name: 'مؤسسة الحرير', city: 'طرابلس', paymentTermsDays: 30 },
  ])
  addCustomers(kit, [
    { id: 'c-1', name: 'آمنة العجيلي', creditLimit: d(500) },
    { id: 'c-2', name: 'بوتيك الوردة', group: 'محال', paymentTermsDays: 30, creditLimit: d(5000) },
    { id: 'c-3', name: 'محمود الصيد' },
    { id: 'c-4', name: 'نادي الشباب الرياضي', paymentTermsDays: 15, creditLimit: d(3000) },
    { id: 'c-5', name: 'هاجر الحداد', creditLimit: d(400) },
  ])

  let barcodes = 0
  // One counter serves all styles, so no two products share a barcode. The first is 1, as it is
  // raised before it is read.
  styles.push(...STYLES.map((spec) => addStyle(kit, spec, () => ++barcodes)))
  promotions.push(...promotionsOf(kit))
  // Relies on `styles` having the order of `STYLES`, place for place.
  const goods = STYLES.flatMap((spec, place) => goodsOf(spec, styles[place]))
  // The goods come in on day -49, before the first sale of any kind. Stock that is sold before it
  // arrives would break the rule that it never falls below zero.
  stockUp(kit, goods, { 's-coast': 20, 's-silk': 27 }, -49)

  // Here `ago` and the first number of each collection count days back from today, without a sign.
  // At list prices, `c-1` owes 260 for the abaya, pays 100 and later 80, and still owes 80; `c-3`
  // pays the whole 265 for jacket and belt.
  sellOnAccount(kit, [
    {
      customerId: 'c-2',
      ago: 45,
      goods: { 'st-scarf-1': 2, 'st-scarf-2': 2, 'st-dress-2': 1 },
      paid: 100,
      collected: [[30, 'rest']],
    },
    {
      customerId: 'c-4',
      ago: 37,
      goods: { 'st-sport-3': 1, 'st-sport-8': 1 },
      paid: 0,
      collected: [[22, 'rest', 'bank']],
    },
    { customerId: 'c-1', ago: 26, goods: { 'st-abaya-1': 1 }, paid: 100, collected: [[12, 80]] },
    { customerId: 'c-3', ago: 18, goods: { 'st-jacket-2': 1, 'st-belt-1': 1 }, paid: 265 },
    { customerId: 'c-5', ago: 9, goods: { 'st-kids-2': 1, 'st-kids-6': 1 }, paid: 50 },
    { customerId: 'c-4', ago: 4, goods: { 'st-sport-2': 1, 'st-sport-4': 1 }, paid: 100 },
  ])
  // Names an invoice by its id, so it has to follow `sellOnAccount`, which writes it. The same
  // holds for a sale put in ahead of it: check that `i-4` is still the one meant.
  takeBack(kit, {
    id: 'rt-1',
    date: kit.day(-16),
    invoiceId: 'i-4',
    line: 1,
    qty: 1,
    reason: 'المقاس غير مناسب',
  })
  // Written on day -6 and valid for 20 days, it runs until day 14 and is still open today.
  offer(kit, {
    id: 'q-1',
    date: kit.day(-6),
    customerId: 'c-4',
    goods: { 'st-sport-3': 6, 'st-sport-4': 5 },
    validDays: 20,
  })
  // The purchase it names comes from `stockUp`. The 82 repeats the cost of `st-dress` in `STYLES`;
  // change both together.
  kit.returnToSupplier({
    id: 'pr-1',
    date: kit.day(-24),
    supplierId: 's-silk',
    purchaseId: 'pu-s-silk-3',
    lines: [{ productId: 'st-dress-1', qty: 1, unitCost: 82 }],
    reason: 'عيب في الخياطة',
  })
  // Due in ten days, so it is still outstanding when the demo opens.
  chequeTo(kit, 's-coast', {
    id: 'ch-1',
    number: '000391',
    bank: 'مصرف الواحة',
    dinars: 2200,
    date: kit.day(-7),
    dueDate: kit.day(10),
  })

  // Starts on day -48, one day after the goods came in, and runs after the papers above, which
  // refer to invoices by id.
  sellDaily(kit, { ticketsADay: 9, basket: basketOf(goods, 2), seed: 51, from: -48 })
  return shopSeed(base, kit, {
    settings: {
      businessType: 'clothing',
      merchantName: 'أناقة الحي للملابس والأحذية',
      merchantPhone: '0910000150',
      merchantAddress: 'شارع الاستقلال',
      merchantCity: 'طرابلس',
    },
    books: { styles, promotions },
  })
}

/** The middle sizes sell best. */
function goodsOf({ price, cost, categoryId, supplierId, sizes }: StyleSpec, style?: ProductStyle): Goods[] {
  // Without a style there are no goods, rather than an error.
  return (style?.variants ?? []).map(({ productId, size }) => {
    const place = size === undefined ? 0 : sizes.indexOf(size)
    // Neither the first nor the last size is a middle one. Of S, M, L and XL, the M and the L sell
    // 1.6 a week and the others 0.8; of three sizes only the second sells 1.6. A style without
    // sizes sells 4 of each colour.
    const isMiddle = place > 0 && place < sizes.length - 1
    const weekly = sizes.length === 0 ? 4 : isMiddle ? 1.6 : 0.8
    // Price and cost stay in dinars here, while `addStyle` passes them through `d` for the
    // product.
    return { id: productId, name: productId, price, cost, categoryId, supplierId, weekly }
  })
}

function promotionsOf(kit: ShopKit): Promotion[] {
  // Takes the day as an offset from today. Each promotion is written before it begins: `pm-1` on
  // day -10 for a start on day -9.
  const written = (day: number) => ({ createdAt: kit.at(kit.day(day), 9), ...kit.office })
  // One promotion is running, one is over and one is still to come, so each state can be seen on
  // any day. The sale to `c-4` 37 days ago falls into the week of shoes, from -38 to -31; his sale
  // 4 days ago does not.
  return [
    {
      id: 'pm-1',
      name: 'تصفية الصيف',
      pct: 25,
      from: kit.day(-9),
      to: kit.day(12),
      scope: { season: 'صيفي' },
      ...written(-10),
    },
    {
      id: 'pm-2',
      name: 'أسبوع الأحذية',
      pct: 15,
      from: kit.day(-38),
      to: kit.day(-31),
      scope: { categoryIds: ['g-shoes'] },
      ...written(-39),
    },
    {
      id: 'pm-3',
      name: 'العودة إلى المدارس',
      pct: 10,
      from: kit.day(15),
      to: kit.day(30),
      scope: { styleIds: ['st-kids'] },
      ...written(-2),
    },
  ]
}
