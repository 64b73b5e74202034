/** The catalogue of a very large shop, in Chromium: how soon its list, a search of it and one product are drawn. */
import { anInvoice } from '@/core/sales/testing/fixtures'
import { aProduct, aStockMove } from '@/core/stock/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { bundle } from '../e2e/support/databasePage'
import { seed } from '../e2e/support/seed'
import type { Finding } from './measure'
import { inBuiltApp } from './support/builtApp'
import { type LongList, measureList } from './support/longLists'
import type { Sight } from './support/stopwatch'

/**
 * Builds a shop of 10,000 products and 20,000 sales, seeds it into the built app and lets
 * `measureList` take the figures that `LIST` describes. The seeded rows and the sights looked for
 * share `nameOf`, so a change to the names reaches both. The stopwatch is added as an init script
 * before `measureList` starts, since such a script reaches only pages loaded after it.
 */
const PRODUCTS = 10_000
const SALES = 20_000

const GOODS = ['أرز بسمتي', 'زيت ذرة', 'مكرونة', 'طماطم معلبة', 'شاي أخضر']

/**
 * The number at the end keeps names apart, as only five goods take turns: 7 gives the third of
 * them, followed by 7.
 */
const nameOf = (index: number) => `${GOODS[index % GOODS.length]} ${index}`

/** The first by name is on every sale. */
function bigShop() {
  const today = isoDay()
  const catalog = Array.from({ length: PRODUCTS }, (_, index) =>
    aProduct({
      id: `product-${index}`,
      name: nameOf(index),
      barcode: String(6_220_000_000_000 + index),
      costAnchor: { qty: 10, cost: 2_000 },
    }),
  )
  // The quantity of 1 has to agree with the -1 of the stock moves below, and the cost with the
  // catalogue's `costAnchor`.
  const lineOf = (index: number) => ({
    productId: `product-${index}`,
    name: nameOf(index),
    qty: 1,
    unitPrice: 3_000,
    costAtSale: 2_000,
  })
  // The second line goes round products 1 to 9,999 and never lands on 0, so no sale has the same
  // product twice. Sale 9,998 takes product 9,999 and sale 9,999 starts again at 1. Product 0 thus
  // has 20,000 sales, the others two or three each.
  const invoices = Array.from({ length: SALES }, (_, at) =>
    anInvoice({
      id: `sale-${at}`,
      number: String(at),
      date: addDays(today, -at % 700),
      customerName: `زبون ${at % 1_000}`,
      items: [lineOf(0), lineOf(1 + (at % (PRODUCTS - 1)))],
    }),
  )
  // One move for each line, 40,000 in all. The line's place completes the id, as in `sale-3-1`,
  // which keeps the two moves of a sale apart.
  const stockMoves = invoices.flatMap(({ id: invoiceId, items, date }) =>
    items.map(({ productId }, at) =>
      aStockMove({ id: `${invoiceId}-${at}`, invoiceId, productId, qty: -1, reason: 'sale', date }),
    ),
  )
  return { catalog, invoices, stockMoves }
}

const ROW: Sight = { css: '[role=button]', text: 'تكلفة' }

/**
 * The queries depend on the seeded goods: the long number is the barcode of the last product,
 * 9,999, and would find nothing if `PRODUCTS` shrank. The record opened is product 0, the one with
 * the most sales.
 */
const LIST: LongList = {
  what: 'products, 10,000',
  address: '/products',
  opener: { css: '[role=button]', text: 'الأصناف' },
  sights: [
    { css: '[role=heading]', text: 'الأصناف' },
    { ...ROW, count: 5 },
  ],
  row: ROW,
  searchField: 'ابحث بالاسم أو الباركود أو الرمز',
  queries: ['ارز', 'طماطم', '6220000009999', 'غير موجود', ''],
  record: {
    what: 'products, 20,000 sales: its page',
    row: { css: '[role=button]', text: nameOf(0) },
    sights: [
      { css: '[role=heading]', text: nameOf(0) },
      { css: '[role=group]', text: 'المبيعات' },
    ],
  },
}

export default function benchmark(): Promise<Finding[]> {
  return inBuiltApp(async (page) => {
    await seed(page, bigShop())
    await page.addInitScript(bundle(`import './bench/support/stopwatch'`))
    return measureList(page, LIST)
  })
}
