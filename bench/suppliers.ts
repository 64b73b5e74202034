/** The suppliers of a large shop, in Chromium: how soon their list, a search of it and one account are drawn. */
import { aSupplier } from '@/core/sales/testing/fixtures'
import { aPurchase } from '@/core/stock/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { bundle } from '../e2e/support/databasePage'
import { seed } from '../e2e/support/seed'
import type { Finding } from './measure'
import { inBuiltApp } from './support/builtApp'
import { type LongList, measureList } from './support/longLists'
import type { Sight } from './support/stopwatch'

/**
 * Seeds a new business with suppliers and purchases shared out very unevenly, then has measureList
 * time the list, its searches and the opening of one record. That record is supplier 0, whose
 * account is by far the longest. LIST finds him by the name that nameOf also gives the seeded
 * record, so the two cannot drift apart.
 */
const SUPPLIERS = 2_000
const PURCHASES = 20_000
const HIS = 2_000

const NAMES = ['شركة الواحة', 'مؤسسة النور', 'مخازن طرابلس', 'مكتب الشحن السريع', 'مصنع المتوسط']

const nameOf = (index: number) => `${NAMES[index % NAMES.length]} ${index}`

/** The first supplier has a tenth of all purchases, and is owed the most. */
function largeShop() {
  const today = isoDay()
  // Phone numbers count up from 0912000000, so the query 0912001999 is the number of the last
  // supplier. Names repeat every five, which gives 400 suppliers for each name in NAMES.
  const suppliers = Array.from({ length: SUPPLIERS }, (_, index) =>
    aSupplier({ id: `supplier-${index}`, name: nameOf(index), phone: `091${2_000_000 + index}` }),
  )
  // The first 2,000 purchases go to supplier 0. The other 18,000 go round all suppliers, nine to
  // each, so he ends with 2,009. One purchase in three has 4,000 paid, beginning with the first.
  const purchases = Array.from({ length: PURCHASES }, (_, at) =>
    aPurchase({
      id: `purchase-${at}`,
      serial: at + 1,
      supplierId: `supplier-${at < HIS ? 0 : at % SUPPLIERS}`,
      date: addDays(today, -at % 700),
      paid: at % 3 === 0 ? 4_000 : 0,
    }),
  )
  return { suppliers, purchases }
}

const ROW: Sight = { css: '[role=button]', text: 'علينا' }

const LIST: LongList = {
  what: 'suppliers, 2,000 with 20,000 purchases',
  address: '/suppliers',
  from: '/customers',
  opener: { css: '[role=button]', text: 'الموردون' },
  sights: [
    { css: '[role=heading]', text: 'المورّدون' },
    { ...ROW, count: 5 },
  ],
  row: ROW,
  searchField: 'ابحث بالاسم أو الرقم',
  queries: ['النور', 'طرابلس', '0912001999', 'غير موجود', ''],
  record: {
    what: 'suppliers, 2,000 purchases: his account',
    row: { css: '[role=button]', text: nameOf(0) },
    sights: [
      { css: '[role=heading]', text: nameOf(0) },
      { css: '[role=heading]', text: 'الحركات' },
    ],
  },
}

export default function benchmark(): Promise<Finding[]> {
  return inBuiltApp(async (page) => {
    await seed(page, largeShop())
    await page.addInitScript(bundle(`import './bench/support/stopwatch'`))
    return measureList(page, LIST)
  })
}
