/*
 * Runs the sales report through reportOf on the SHOP ledger and checks both halves of the result:
 * the view, whose cells are written text, and the digest, whose rows hold plain values. Without
 * other dates the period runs from 1 to 20 May 2024. Tests that need other data spread SHOP into a
 * new ledger and replace its lists, so the shared one stays as it is. Amounts in the fixtures are
 * in thousandths, so a price of 5_000 is reported as 5.
 */
import { packLine } from '@/core/catalogue/packs'
import { anInvoice, anInvoiceLine, aPayment } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { capabilitiesOf } from '@/core/team/capabilities'
import { headlineOf, reportOf, SHOP } from '@/features/reports/testing/shop'
import { SALES_GROUPS } from './salesSections'

/**
 * seeCost is set to false outright, so the last test does not depend on what a cashier may see by
 * default.
 */
const cashierWithReports = { ...capabilitiesOf('cashier'), seeReports: true, seeCost: false }

it('tells what May brought in, against April up to the same day', () => {
  const { view, digest } = reportOf('sales', { compare: true })
  expect(headlineOf(view)).toEqual({ 'صافي المبيعات': '49', 'عدد الفواتير': '2', المحصّل: '40', الربح: '13' })
  expect(view.headline?.[0]?.delta).toBe('نقص 18% عن الشهر الماضي')
  expect(view.notes).toEqual([
    'بعد خصم الرواجع 6.',
    'من مبيعات الفترة لم يُحصَّل بعد 15.',
    'الفترة السابقة: من 1 إلى 20 أبريل 2024.',
  ])
  expect(digest.figures).toEqual({
    net_sales: 49,
    sales: 55,
    returns: 6,
    invoices: 2,
    average: 27.5,
    collected: 40,
    uncollected: 15,
    gross_profit: 13,
  })
  expect(digest.previous).toEqual({ net_sales: 60, invoices: 1, gross_profit: 20 })
})

// The product rows add up to the net 49 and the profit 13 of the headline. The methods split the
// 55 sold before returns, as 30, 15 and 10. The customer table has one row of 25, because sales
// without a customer's name get no row.
it.each([
  [
    'product',
    [
      ['سكر', '5', '25', '5'],
      ['أرز', '8', '24', '8'],
    ],
  ],
  ['category', [['بدون تصنيف', '13', '49', '13']]],
  ['customer', [['سالم', '1', '25', '15']]],
  [
    'method',
    [
      ['نقدًا', '30', '54.5%'],
      ['باقي على الحساب', '15', '27.3%'],
      ['تحويل مصرفي', '10', '18.2%'],
    ],
  ],
  ['project', [['بدون مشروع', '2', '49', '13']]],
  ['seller', [['غير معروف', '2', '49', '13']]],
  ['month', [['مايو 2024', '49', '13']]],
])('breaks it down by %s', (group_by, rows) => {
  const { view } = reportOf('sales', { group_by })
  expect(view.sections[0]?.rows.map(({ cells }) => cells)).toEqual(rows)
})

// A can is 1/24 of a carton, so 5 cans are 0.208333 cartons for the model, while the view keeps
// the unit they were sold in. Five at 1_250 come to 6.25.
it('tells cans that were sold out of a carton as cans, and the model in cartons', () => {
  const can = { unit: 'حبة', per: 1 / 24 }
  const items = [anInvoiceLine({ productId: 'cola', name: 'كولا', ...packLine(can, 5, 1_250) })]
  const ledger = {
    ...SHOP,
    catalog: [aProduct({ id: 'cola', name: 'كولا', unit: 'كرتونة', packs: [can] })],
    invoices: [anInvoice({ date: '2024-05-10', items })],
  }
  const { view, digest } = reportOf('sales', { group_by: 'product', ledger })
  expect(view.sections[0]?.rows[0]?.cells.slice(0, 3)).toEqual(['كولا', '5 حبة', '6.25'])
  expect(digest.rows?.[0]?.slice(0, 3)).toEqual(['كولا', 0.208333, 6.25])
})

// A sales report has no grouping by supplier, so this also checks the fallback, which is by day
// here. Rows run from 20 May backwards, which puts the 15th at index 5. Only goods came back that
// day, hence the negative amounts and the 'debt' tone.
it('lists every day, also those without a sale, and tells the model only of the others', () => {
  const { view, digest } = reportOf('sales', { group_by: 'supplier' })
  expect(view.sections[0]?.rows).toHaveLength(20)
  expect(view.sections[0]?.rows[5]).toEqual({ cells: ['15/05/2024', '6 بالسالب', '2 بالسالب'], tone: 'debt' })
  expect(digest.rows?.map(([day]) => day)).toEqual(['2024-05-15', '2024-05-10', '2024-05-03'])
})

// Such a period holds more than 700,000 days. The table stops at 200 rows and has to say that it
// was cut.
it('makes no more days than it shows of a period that begins with the calendar', () => {
  const { view } = reportOf('sales', { from: '0001-01-01', group_by: 'day' })
  expect(view.sections[0]?.rows).toHaveLength(200)
  expect(view.truncated).toBe(true)
})

// Twelve months of 2023 and five of 2024 make 17 rows.
it('lists every month of the period, also those before the first sale', () => {
  const { view } = reportOf('sales', { from: '2023-01-01', to: '2024-05-20', group_by: 'month' })
  expect(view.sections[0]?.rows).toHaveLength(17)
})

// Two bags at 5 come back from the sale named in sourceId, with no refund paid. Returns rise from
// 6 to 16, and what is left to collect falls from 15 to 5 instead of staying a debt for goods the
// customer no longer has.
it('asks nobody for the price of goods that came back', () => {
  const items = [
    anInvoiceLine({ productId: 'sugar', name: 'سكر', qty: 2, unitPrice: 5_000, sourceId: 'credit' }),
  ]
  const back = anInvoice({ id: 'unpaid', type: 'return', date: '2024-05-19', customerId: 'salem', items })
  const ledger = { ...SHOP, invoices: [...(SHOP.invoices ?? []), back] }
  const { digest } = reportOf('sales', { ledger, group_by: 'method' })
  expect(digest.figures).toMatchObject({ returns: 16, uncollected: 5 })
  expect(digest.rows).toContainEqual(['باقي على الحساب', 5])
})

// April's sale of 80 was paid with 100, so 20 is left over for May's sale of 50, and 30 of that
// stays on account.
it('pays a sale with what was too much for another, and that one with no more than its price', () => {
  const sale = (id: string, date: string, unitPrice: number) =>
    anInvoice({ id, date, customerId: 'salem', items: [anInvoiceLine({ unitPrice })] })
  const invoices = [sale('april', '2024-04-10', 80_000), sale('may', '2024-05-10', 50_000)]
  const payments = [aPayment({ invoiceId: 'april', amount: 100_000, date: '2024-04-10' })]
  const paidIn = (from: string) =>
    reportOf('sales', { ledger: { ...SHOP, invoices, payments }, from, group_by: 'method' }).digest.rows
  const ofMay = [
    ['باقي على الحساب', 30],
    ['من رصيد الزبون', 20],
  ]
  expect(paidIn('2024-05-01')).toEqual(ofMay)
  // With April inside the period its cash row shows 80 and not the 100 received, because the other
  // 20 already appears as paid from the balance.
  expect(paidIn('2024-04-01')).toEqual([['نقدًا', 80], ...ofMay])
})

it('keeps the report to one customer', () => {
  const { view } = reportOf('sales', { target: 'سالم', group_by: 'invoice' })
  expect(view.title).toBe('المبيعات: سالم')
  expect(headlineOf(view)).toMatchObject({ 'صافي المبيعات': '25', المحصّل: '10' })
})

// The new invoice adds 51, which brings the net to 100, so the typed line of 43 is 43% of it. That
// line counts fully as profit and lifts 13 to 56, while the rice and sugar without a cost add
// nothing. Its payment comes from a balance, so the collected amount stays at 40.
it('calls a profit an estimate when goods were sold without a known cost', () => {
  const lines = [
    anInvoiceLine({ productId: 'rice', name: 'أرز', qty: 1, unitPrice: 3_000 }),
    anInvoiceLine({ productId: 'sugar', name: 'سكر', qty: 1, unitPrice: 5_000 }),
    anInvoiceLine({ name: 'توصيل', qty: 1, unitPrice: 43_000 }),
  ]
  const invoices = [...(SHOP.invoices ?? []), anInvoice({ id: 'uncosted', date: '2024-05-18', items: lines })]
  const payments = [
    ...(SHOP.payments ?? []),
    aPayment({ invoiceId: 'uncosted', amount: 51_000, fromBalance: true }),
  ]
  const { view } = reportOf('sales', { ledger: { ...SHOP, invoices, payments }, group_by: 'product' })
  expect(headlineOf(view)).toMatchObject({ 'ربح تقديري': '56', المحصّل: '40' })
  expect(view.notes).toEqual(
    expect.arrayContaining([
      expect.stringContaining('أصناف بلا تكلفة مسجّلة'),
      expect.stringMatching(/^43٪ من المبيعات \(43\) أسطر مكتوبة باليد بلا صنف/),
    ]),
  )
  // Sugar and rice keep their earlier profits of 5 and 8, marked as partial because some of their
  // sales had no cost.
  expect(view.sections[0]?.rows.map(({ cells }) => cells.at(-1))).toEqual(['43', '5 (جزئي)', '8 (جزئي)'])
})

// Searches the whole report as text, names of digest fields included, so a cost that slips into a
// note, a column or a figure under any grouping fails the test. The headline shows the average
// invoice in place of the profit.
it.each(SALES_GROUPS)('says nothing of costs by %s to a member who may not see them', (group_by) => {
  const report = reportOf('sales', { group_by, can: cashierWithReports })
  expect(headlineOf(report.view)).toHaveProperty('متوسط الفاتورة', '27.5')
  expect(JSON.stringify(report)).not.toMatch(/ربح|profit|تكلفة/)
})
