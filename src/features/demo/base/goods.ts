/** What the shop of the base ledger sells, where it got it, and what it files its costs under. */
import type { Product } from '@/core/catalogue/product'
import type { Category } from '@/core/expenses/category'
import type { Purchase } from '@/core/purchases/purchase'
import { summedBy } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { IsoDay } from '@/core/values/days'
import { d } from '@/features/demo/toolbox/amounts'
import { plainPurchase } from '@/features/demo/toolbox/plainPurchase'
import { at, OFFICE } from '@/features/demo/toolbox/stamps'
import { suggestedCategories } from '@/features/demo/toolbox/suggestedCategories'
import { ago, inFirstMonth } from './calendar'

/**
 * The rows are read by position, and purchaseOf skips over places to reach the cost, so a new
 * field belongs at the end.
 */
type GoodsRow = readonly [
  id: RecordId,
  name: string,
  unit: string,
  price: number,
  cost: number,
  categoryId: RecordId,
  lowStockAt?: number,
]

/** Prices and costs are in dinars. */
const GOODS: readonly GoodsRow[] = [
  ['p-sofa', 'طقم جلوس 7 مقاعد', 'طقم', 4200, 3100, 'g-furniture', 2],
  ['p-bed', 'غرفة نوم مزدوجة', 'طقم', 6800, 5200, 'g-furniture', 1],
  ['p-dining', 'طاولة طعام مع 6 كراسي', 'طقم', 2400, 1750, 'g-furniture', 2],
  ['p-wardrobe', 'دولاب 4 أبواب', 'حبة', 2100, 1500, 'g-furniture', 2],
  ['p-desk', 'مكتب خشب', 'حبة', 780, 540, 'g-office', 3],
  ['p-chair', 'كرسي مكتب', 'حبة', 320, 210, 'g-office', 6],
  ['p-cement', 'إسمنت 50 كيلو', 'كيس', 19, 16, 'g-building', 60],
  ['p-tiles', 'سيراميك أرضيات 60×60', 'متر', 38, 27, 'g-building', 50],
  ['p-paint', 'طلاء داخلي 18 لترًا', 'سطل', 165, 120, 'g-building', 10],
  ['p-door', 'باب خشب داخلي', 'حبة', 650, 470, 'g-building', 4],
  ['p-sink', 'حوض غسيل بخلاط', 'حبة', 290, 205, 'g-building', 4],
  ['p-cable', 'سلك كهرباء 2.5 مم', 'لفة', 185, 145, 'g-building', 8],
]

export function categories(): Category[] {
  const ofGoods = [
    { id: 'g-furniture', name: 'أثاث منزلي' },
    { id: 'g-office', name: 'أثاث مكاتب' },
    { id: 'g-building', name: 'مواد بناء' },
  ].map((row) => ({ ...row, kind: 'product' as const }))
  // Spread over both the shop's own categories and the suggested ones, so all of them carry the
  // same time and author.
  const written = { createdAt: at(ago(60), 9), ...OFFICE }
  return [...ofGoods, ...suggestedCategories()].map((row) => ({ ...row, ...written }))
}

/**
 * What is bought here must cover what SALES sells, because catalogAfter takes the one from the
 * other. Of 40 chairs, four sales take 12, 2, 6 and 4, which leaves 16 on the shelf.
 */
export function purchases(): Purchase[] {
  return [
    purchaseOf(1, inFirstMonth(2), 's-1', 'مصنع النخيل للأثاث', 'ف-7714', [
      ['p-sofa', 8],
      ['p-bed', 5],
      ['p-dining', 7],
      ['p-wardrobe', 8],
      ['p-desk', 14],
      ['p-chair', 40],
    ]),
    purchaseOf(2, inFirstMonth(4), 's-2', 'شركة الميناء لمواد البناء', '2093', [
      ['p-cement', 600],
      ['p-tiles', 420],
      ['p-paint', 60],
      ['p-door', 24],
      ['p-sink', 18],
      ['p-cable', 40],
    ]),
  ]
}

function purchaseOf(
  serial: number,
  date: IsoDay,
  supplierId: RecordId,
  supplierName: string,
  supplierRef: string,
  bought: readonly (readonly [productId: RecordId, qty: number])[],
): Purchase {
  const items = bought.map(([productId, qty]) => {
    // Reads the name and the cost by their places in the row. An id that is not in GOODS gives an
    // empty name and a cost of 0 here, whereas goodsOf throws.
    const [, name = '', , , cost = 0] = GOODS.find(([id]) => id === productId) ?? []
    return { productId, name, qty, unitCost: d(cost), landedUnitCost: d(cost) }
  })
  // The serial makes the id, and the purchase date also serves as the day of recording. With paid
  // at 0, the whole bill is still owed to the supplier.
  const written = { id: `pu-${serial}`, serial, date, supplierRef, items, paid: 0, createdAt: at(date, 9) }
  return plainPurchase({ id: supplierId, name: supplierName }, written)
}

/** These books hold no stock moves: what is on the shelf is what was bought and not sold. */
export function catalogAfter(bought: readonly Purchase[], invoices: readonly InvoiceRecord[]): Product[] {
  // Quotes and returns are left out: ten chairs on offer are still on the shelf, and the returned
  // tin of paint, marked as not restocked, does not go back to it.
  const sales = invoices.filter(({ type }) => type === 'sale')
  const boughtQty = quantities(bought.flatMap(({ items }) => items))
  const soldQty = quantities(sales.flatMap(({ items }) => items))
  const products = GOODS.map(([id, name, unit, price, cost, categoryId, lowStockAt], place): Product => {
    // A product missing from either map counts as zero, so goods that never sold keep all that was
    // bought.
    const stock = (boughtQty.get(id) ?? 0) - (soldQty.get(id) ?? 0)
    // Counts invoices, not pieces: the 24 chairs sold give a usageCount of 4. The last of them
    // supplies lastUsedAt, so the invoices must come oldest first, as invoicesFor sorts them.
    const soldOn = sales.filter(({ items }) => items.some(({ productId }) => productId === id))
    // The barcode grows with the place in GOODS: the first row ends in 101, the second in 102. A
    // row put in the middle therefore shifts the barcodes of all after it.
    return {
      id,
      name,
      unit,
      salePrice: d(price),
      costPrice: d(cost),
      categoryId,
      lowStockAt,
      barcode: String(2_000_000_000_101 + place),
      trackStock: true,
      stock,
      costAnchor: { qty: stock, cost: d(cost) },
      usageCount: soldOn.length,
      lastUsedAt: soldOn.at(-1)?.createdAt ?? at(ago(60), 9),
      createdAt: at(ago(60), 9),
      ...OFFICE,
    }
  })
  // Added apart because its stock is not tracked, so the sum of bought less sold does not apply to
  // it. As it is not in GOODS, goodsOf cannot sell it.
  return [...products, silicone()]
}

const quantities = summedBy(
  ({ productId }: { readonly productId?: RecordId; readonly qty: number }) => productId,
  ({ qty }) => qty,
)

/** What a sale of the base ledger takes from the list of goods. */
export function goodsOf(productId: RecordId) {
  // A mistyped id in the sales stops the demo from being built, instead of yielding a line without
  // name or price.
  const row = GOODS.find(([id]) => id === productId)
  if (!row) throw new Error(`demo: no product ${productId}`)
  const [, name, unit, price, cost] = row
  return { productId, name, unit, unitPrice: d(price), costAtSale: d(cost) }
}

function silicone(): Product {
  return {
    id: 'p-silicone',
    name: 'سيليكون شفاف',
    unit: 'أنبوب',
    salePrice: d(9),
    costPrice: d(6),
    stock: 0,
    trackStock: false,
    usageCount: 0,
    lastUsedAt: at(ago(60)),
    createdAt: at(ago(60), 9),
    ...OFFICE,
  }
}
