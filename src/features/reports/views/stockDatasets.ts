/** The tables about goods: the catalogue, what was bought, and every move of the stock. */
import { DELETED_PRODUCT, type Product, roundStock } from '@/core/catalogue/product'
import type { Purchase, PurchaseItem } from '@/core/purchases/purchase'
import { NO_ROWS } from '@/core/records/lists'
import { cleanText, type RecordId } from '@/core/records/record'
import { topProducts } from '@/core/reports/topLists'
import { unitsNowIn } from '@/core/stock/recounts'
import { movesGoods, type StockMove } from '@/core/stock/stockMove'
import { listedMoves } from '@/core/stock/trueSizes'
import { addDays, type IsoDay } from '@/core/values/days'
import { roundHalfUp } from '@/core/values/numbers'
import { lastSaleDates, moveLabel } from '@/features/reports/builders/stock'
import { link } from '@/features/reports/kit'
import { dataset, idOrName, type RowContext } from './dataset'

/**
 * The supplier's present name wins, and the name written on the bill serves when the supplier is
 * not found.
 */
const supplierName = ({ supplierId, supplierName: written }: Purchase, { names }: RowContext) =>
  names.supplier(supplierId) ?? cleanText(written)

/**
 * One row per bill. Goods, extras, total and paid are shown as the bill stores them, with no
 * arithmetic here.
 */
export const purchases = dataset<Purchase>({
  id: 'purchases',
  label: 'المشتريات',
  // Both rights are required, because nearly the whole table is about cost; hiding the cost
  // columns alone would leave little of it.
  gate: ({ seeReports, seeCost }) => seeReports && seeCost,
  date: 'date',
  timed: true,
  items: ({ ledger }) => ledger.purchases ?? NO_ROWS,
  at: ({ createdAt }) => createdAt,
  columns: [
    { id: 'date', label: 'التاريخ', type: 'date', value: ({ date }) => date },
    {
      id: 'supplier',
      label: 'المورّد',
      type: 'text',
      entity: 'supplier',
      none: 'بدون مورّد',
      link: link.supplier,
      value: supplierName,
      key: (bill) => idOrName(bill.supplierId, bill.supplierName),
    },
    { id: 'currency', label: 'العملة', type: 'text', value: ({ currency }) => currency },
    { id: 'goods', label: 'البضاعة', type: 'money', cost: true, value: ({ goodsTotal }) => goodsTotal },
    { id: 'extras', label: 'المصاريف', type: 'money', cost: true, value: ({ extrasTotal }) => extrasTotal },
    { id: 'total', label: 'التكلفة الواصلة', type: 'money', cost: true, value: ({ total }) => total },
    { id: 'paid', label: 'المدفوع معها', type: 'money', cost: true, value: ({ paid }) => paid },
  ],
})

/** `units` is how many of today's one of the line's is. */
type BoughtLine = { readonly bill: Purchase; readonly item: PurchaseItem; readonly units: number }

/**
 * One row per bought item, with its bill for the date and supplier. Quantities and unit costs are
 * restated in today's units so that they can be compared across a change of unit size.
 */
export const purchaseLines = dataset<BoughtLine>({
  id: 'purchase_lines',
  label: 'سطور المشتريات',
  gate: ({ seeReports, seeCost }) => seeReports && seeCost,
  date: 'date',
  timed: true,
  // A ledger without purchases gives an empty table. The unit lookup is prepared once from the
  // stock moves and then asked for each item.
  items({ ledger: { purchases: bills = NO_ROWS, stockMoves: moves } }) {
    const unitsOn = unitsNowIn(moves)
    return bills.flatMap((bill) => bill.items.map((item) => ({ bill, item, units: unitsOn(bill, item) })))
  },
  at: ({ bill }) => bill.createdAt,
  columns: [
    { id: 'date', label: 'التاريخ', type: 'date', value: ({ bill }) => bill.date },
    {
      id: 'supplier',
      label: 'المورّد',
      type: 'text',
      entity: 'supplier',
      none: 'بدون مورّد',
      link: link.supplier,
      value: ({ bill }, context) => supplierName(bill, context),
      key: ({ bill }) => idOrName(bill.supplierId, bill.supplierName),
    },
    {
      id: 'product',
      label: 'الصنف',
      type: 'text',
      entity: 'product',
      link: link.product,
      // The name as written on the bill, which may differ from the product's name in the catalogue
      // today.
      value: ({ item }) => cleanText(item.name),
      key: ({ item }) => idOrName(item.productId, item.name),
    },
    { id: 'qty', label: 'الكمية', type: 'number', value: ({ item, units }) => item.qty * units },
    {
      id: 'unit_cost',
      label: 'تكلفة الوحدة',
      type: 'money',
      cost: true,
      // The quantity column multiplies by units and this one divides by it. Three boxes at 24 with
      // 12 units each read as 36 at 2.
      value: ({ item, units }) => item.landedUnitCost / units,
    },
    {
      id: 'line_total',
      label: 'القيمة',
      type: 'money',
      cost: true,
      // Uses the bill's own quantity and cost, so units plays no part: 24 * 3 = 72, the same as 36
      // * 2. Rounding comes last, on the whole line.
      value: ({ item }) => roundHalfUp(item.landedUnitCost * item.qty),
    },
  ],
})

/**
 * A product joined to its sales history. lastSold is missing when no sale is found, while sold is
 * then 0.
 */
type Stocked = { readonly product: Product; readonly lastSold?: IsoDay; readonly sold: number }

/**
 * The column sold_30d has this number in its id and its label, so the three have to change
 * together.
 */
const RECENT_DAYS = 30

/**
 * The table has no date field because it describes the catalogue as it stands today. A period
 * asked of it is refused, and windowHint names the tables that can answer instead.
 */
export const products = dataset<Stocked>({
  id: 'products',
  label: 'الأصناف',
  gate: ({ manageCatalogue, seeReports }) => manageCatalogue || seeReports,
  windowHint: 'sales_lines (what was sold) or stock_moves (what came and went)',
  // Both lookups are built once, before the products are walked. They reach back differently: the
  // last sale is sought in the ledger's invoices, the sold quantity in recent documents alone.
  items(context) {
    const last = lastSaleDates(context.ledger.invoices)
    const sold = soldLately(context)
    return context.products().map((product) => ({
      product,
      lastSold: last.get(product.id),
      sold: sold.get(product.id) ?? 0,
    }))
  },
  columns: [
    {
      id: 'name',
      label: 'الصنف',
      type: 'text',
      entity: 'product',
      link: link.product,
      value: ({ product }) => cleanText(product.name),
      key: ({ product }) => product.id,
    },
    {
      id: 'category',
      label: 'التصنيف',
      type: 'text',
      none: 'بدون تصنيف',
      value: ({ product }, { names }) => names.category(product.categoryId),
      key: ({ product }) => product.categoryId,
    },
    { id: 'unit', label: 'الوحدة', type: 'text', value: ({ product }) => cleanText(product.unit) },
    {
      id: 'stock',
      label: 'المخزون',
      type: 'number',
      // Null, not 0, for a product whose stock is not tracked, so it does not look sold out.
      value: ({ product }) => (product.trackStock ? roundStock(product.stock) : null),
    },
    { id: 'sale_price', label: 'سعر البيع', type: 'money', value: ({ product }) => product.salePrice },
    { id: 'cost', label: 'التكلفة', type: 'money', cost: true, value: ({ product }) => product.costPrice },
    {
      id: 'stock_value',
      label: 'قيمة المخزون',
      type: 'money',
      cost: true,
      // Multiplies the stock as stored, not the rounded figure of the stock column, and rounds the
      // product of the two once.
      value: ({ product }) => (product.trackStock ? roundHalfUp(product.costPrice * product.stock) : null),
    },
    { id: 'reorder_at', label: 'حد الطلب', type: 'number', value: ({ product }) => product.lowStockAt },
    { id: 'last_sold', label: 'آخر بيع', type: 'date', value: ({ lastSold }) => lastSold },
    { id: 'sold_30d', label: 'المباع في 30 يومًا', type: 'number', value: ({ sold }) => sold },
  ],
})

function soldLately({ ledger, rows, today, decimals }: RowContext): ReadonlyMap<RecordId, number> {
  // Today is one of the 30 days, hence 1 - 30 = -29: for 30 June the window starts on 1 June.
  const since = addDays(today, 1 - RECENT_DAYS)
  // Days are ISO strings, so comparing them as text follows the calendar. Documents dated after
  // today are left out, and returns stay in the list.
  const recent = rows().filter(({ type, date }) => type !== 'quote' && date >= since && date <= today)
  const sold = topProducts(recent, { decimals, moves: ledger.stockMoves })
  // The caller looks up by product id, so an entry under any other key matches no product.
  return new Map(sold.map(({ key, qty }) => [key, qty]))
}

/**
 * One row per stock move. The quantity is signed, and the in and out columns split it: -3 gives 0
 * in and 3 out, so each side can be summed by itself.
 */
export const stockMoves = dataset<StockMove>({
  id: 'stock_moves',
  label: 'حركة المخزون',
  gate: ({ manageCatalogue, seeReports }) => manageCatalogue || seeReports,
  date: 'date',
  timed: true,
  // The filter runs after listedMoves, which therefore works from the full list, including moves
  // that are filtered out afterwards.
  items: ({ ledger: { stockMoves: moves = NO_ROWS } }) => listedMoves(moves, moves).filter(movesGoods),
  at: ({ createdAt }) => createdAt,
  columns: [
    { id: 'date', label: 'التاريخ', type: 'date', value: ({ date }) => date },
    {
      id: 'product',
      label: 'الصنف',
      type: 'text',
      entity: 'product',
      none: DELETED_PRODUCT,
      link: link.product,
      // The name comes from the product as it is now. When the product is gone, the column's label
      // for deleted products stands in, while the key still holds the id.
      value: ({ productId }, { names }) => cleanText(names.product(productId)?.name),
      key: ({ productId }) => productId,
    },
    { id: 'move', label: 'الحركة', type: 'text', value: moveLabel },
    { id: 'qty', label: 'الكمية', type: 'number', value: ({ qty }) => qty },
    { id: 'in', label: 'وارد', type: 'number', value: ({ qty }) => Math.max(0, qty) },
    { id: 'out', label: 'صادر', type: 'number', value: ({ qty }) => Math.max(0, -qty) },
    {
      id: 'unit_cost',
      label: 'تكلفة الوحدة',
      type: 'money',
      cost: true,
      value: ({ unitCost }) => unitCost,
    },
    { id: 'note', label: 'ملاحظة', type: 'text', value: ({ note }) => cleanText(note) },
  ],
})
