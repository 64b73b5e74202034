/** The customers of a very large shop, in Chromium: how soon their list, a search of it and one account are drawn. */
import { aCustomer, anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { bundle } from '../e2e/support/databasePage'
import { seed } from '../e2e/support/seed'
import type { Finding } from './measure'
import { inBuiltApp } from './support/builtApp'
import { type LongList, measureList } from './support/longLists'
import type { Sight } from './support/stopwatch'

const CUSTOMERS = 10_000
const DEBTORS = 2_000
const DOCUMENTS = 3_000

const PEOPLE = ['أحمد الورفلي', 'فاطمة المصراتي', 'إبراهيم الزنتاني', 'خديجة الترهوني', 'مصطفى الفيتوري']

/**
 * The number makes each name unique, while the five names repeat: 7 gives the third name followed
 * by 7. A search for one family name therefore finds a fifth of the customers.
 */
const nameOf = (index: number) => `${PEOPLE[index % PEOPLE.length]} ${index}`

/** The first customer has thousands of documents, and owes the most. */
function bigShop() {
  const today = isoDay()
  // The phones run from 0912000000 to 0912009999, so the number among the queries of `LIST`
  // belongs to the last customer alone.
  const customers = Array.from({ length: CUSTOMERS }, (_, index) =>
    aCustomer({ id: `customer-${index}`, name: nameOf(index), phone: `091${2_000_000 + index}` }),
  )
  const saleTo = (index: number, id: string, date = today) =>
    anInvoice({ id, number: id, customerId: `customer-${index}`, customerName: nameOf(index), date })
  // The minus binds before `%`, and the remainder keeps its sign, so no date lies in the future: 0
  // gives today, 699 gives 699 days ago, and 701 gives yesterday.
  const his = Array.from({ length: DOCUMENTS }, (_, at) => saleTo(0, `his-${at}`, addDays(today, -at % 700)))
  // Begins at customer 1, as customer 0 has his own documents. Customers 1 to 2,000 get one sale
  // each, and those after them none.
  const others = Array.from({ length: DEBTORS }, (_, index) => saleTo(index + 1, `sale-${index}`))
  // The first 1,500 of his documents get a payment each, on the day of the sale, so his account
  // has to match payments with documents.
  const payments = his
    .slice(0, DOCUMENTS / 2)
    .map(({ id: invoiceId, date }) => aPayment({ id: `of-${invoiceId}`, invoiceId, date }))
  return { customers, invoices: [...his, ...others], payments }
}

const ROW: Sight = { css: '[role=button]', text: 'د.ل' }

/**
 * The rows are buttons that show the currency. The first query is spelled without the hamza that
 * the name in `PEOPLE` has, and the fourth matches no name.
 */
const LIST: LongList = {
  what: 'customers, 10,000',
  address: '/customers',
  opener: { css: '[role=tab]', text: 'الزبائن' },
  sights: [
    { css: '[role=heading]', text: 'كل الزبائن' },
    { ...ROW, count: 5 },
  ],
  row: ROW,
  searchField: 'ابحث بالاسم أو الرقم',
  queries: ['احمد', 'الترهوني', '0912009999', 'غير موجود', ''],
  record: {
    what: 'customers, 3,000 documents: his account',
    row: { css: '[role=button]', text: nameOf(0) },
    sights: [
      { css: '[role=heading]', text: nameOf(0) },
      { css: '[role=button]', text: '#his-' },
    ],
  },
}

export default function benchmark(): Promise<Finding[]> {
  return inBuiltApp(async (page) => {
    await seed(page, bigShop())
    // Takes effect with the next page load, so it has to be added before `measureList` opens the
    // list.
    await page.addInitScript(bundle(`import './bench/support/stopwatch'`))
    return measureList(page, LIST)
  })
}
