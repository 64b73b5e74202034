/** Twenty thousand purchases, in Chromium: how soon their list and a search of it are drawn. */
import { aSupplier } from '@/core/sales/testing/fixtures'
import { aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { bundle } from '../e2e/support/databasePage'
import { seed } from '../e2e/support/seed'
import type { Finding } from './measure'
import { inBuiltApp } from './support/builtApp'
import { type LongList, measureList } from './support/longLists'
import type { Sight } from './support/stopwatch'

/**
 * Makes up a shop, puts it into a newly signed-up business and lets measureList time the page that
 * LIST describes. The generated records and the queries in LIST belong together, so a change to
 * how a purchase is built can change what a query matches. The stopwatch is an init script: it
 * runs only in documents loaded after it is added.
 */
const PURCHASES = 20_000
const SUPPLIERS = 500

const GOODS = ['أرز أبيض', 'سكر ناعم', 'زيت نباتي', 'حليب مجفف', 'شاي أخضر', 'معجون طماطم', 'دقيق فاخر']

function largeShop() {
  const today = isoDay()
  const suppliers = Array.from({ length: SUPPLIERS }, (_, index) =>
    aSupplier({ id: `supplier-${index}`, name: `شركة الواحة ${index}` }),
  )
  // Purchase 10 comes from supplier-10, has the reference INV-70, lacks the first two goods and is
  // dated ten days ago. The remainder keeps the sign of its left side: -705 % 700 is -5, so no
  // date lies ahead.
  const purchases = Array.from({ length: PURCHASES }, (_, at) =>
    aPurchase({
      id: `purchase-${at}`,
      serial: at + 1,
      supplierId: `supplier-${at % SUPPLIERS}`,
      supplierName: `شركة الواحة ${at % SUPPLIERS}`,
      supplierRef: `INV-${at * 7}`,
      items: GOODS.slice(at % 4).map((name) => aPurchaseItem({ name: `${name} ${at % 90}` })),
      date: addDays(today, -at % 700),
      paid: at % 3 === 0 ? 4_000 : 0,
    }),
  )
  return { suppliers, purchases }
}

const ROW: Sight = { css: '[role=button]', text: 'على الحساب' }

const LIST: LongList = {
  what: 'purchases, 20,000',
  address: '/purchases',
  from: '/account',
  opener: { css: '[role=button]', text: 'فواتير الشراء' },
  sights: [
    { css: '[role=heading]', text: 'فواتير الشراء' },
    { ...ROW, count: 4 },
  ],
  row: ROW,
  searchField: 'ابحث بالمورّد أو الصنف',
  queries: ['الواحة 12', 'أرز أبيض 24', 'INV-70', '19999', 'غير موجود', ''],
}

export default function benchmark(): Promise<Finding[]> {
  return inBuiltApp(async (page) => {
    await seed(page, largeShop())
    await page.addInitScript(bundle(`import './bench/support/stopwatch'`))
    return measureList(page, LIST)
  })
}
