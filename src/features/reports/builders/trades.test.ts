/*
 * Feeds small ledgers to reportOf and compares the finished cells as text, in places with the
 * tone, the notes or the digest beside them. The reports cover recipe costs, menus, consumption,
 * foreign debts, landed costs, order channels and reps. Amounts go in as thousandths, so 4_000
 * comes out as '4'. Two readers of typed words, targetShare and ratesIn, are tested directly.
 */
import { feeItem } from '@/core/food/delivery'
import { DEFAULT_PAYMENT_METHODS } from '@/core/money/paymentMethods'
import { aSettlement } from '@/core/money/testing/fixtures'
import { aCustomer, anInvoice, anInvoiceLine, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { mergeSettings } from '@/core/settings/settings'
import { aProduct, aPurchase, aPurchaseItem, aRecipe, aStockMove } from '@/core/stock/testing/fixtures'
import { aRoute } from '@/core/trade/testing/fixtures'
import { headlineOf, reportOf, SHOP } from '@/features/reports/testing/shop'
import { ratesIn } from './fxPosition'
import { targetShare } from './recipeCosts'

/**
 * The first section's rows alone. Where a report has no section this is undefined, so the
 * comparison fails instead of this helper throwing.
 */
const tableOf = (...asked: Parameters<typeof reportOf>) =>
  reportOf(...asked).view.sections[0]?.rows.map(({ cells }) => cells)

const flour = aProduct({ id: 'flour', name: 'دقيق', costPrice: 1_000, unit: 'كغ' })
const salt = aProduct({ id: 'salt', name: 'ملح', costPrice: 0 })
const bread = aProduct({ id: 'bread', name: 'خبز', salePrice: 4_000, recipe: aRecipe({ flour: 2 }) })
const cake = aProduct({ id: 'cake', name: 'كعك', salePrice: 5_000, recipe: aRecipe({ flour: 1, salt: 1 }) })
const catalog = [flour, salt, bread, cake]

describe('what a bakery makes', () => {
  it('is dear where its cost is a large part of the price', () => {
    // Bread takes 2 flour at 1, so it costs 2 of its price of 4, or 50%. At the typed 32.5% it
    // would have to sell for 2 / 0.325 = 6.154. Cake costs 1 of 5, or 20%, which is below the
    // target and gets no tone.
    const { view, digest } = reportOf('recipe_costs', { ledger: { catalog }, target: '٣٢٫٥٪' })
    expect(view.sections[0]?.rows.map(({ cells, tone }) => [...cells, tone])).toEqual([
      ['خبز', '2', '4', '2', '50%', '6.154', 'warn'],
      ['كعك (بدون تكلفة)', '1', '5', '4', '20%', '3.077', undefined],
    ])
    expect(view.sections[1]?.rows[0]?.cells).toEqual(['ملح', '1'])
    expect(digest.notes).toEqual(['no cost yet: ملح'])
  })

  // The share must lie between 0% and 100%, both ends left out. Arabic digits and the Arabic
  // decimal sign count like Latin ones, so '٣٫٥' is 3.5%, or 0.035.
  it.each([
    ['35', 0.35],
    ['٣٫٥', 0.035],
    ['0', undefined],
    ['100', undefined],
    ['كثير', undefined],
  ])('may cost "%s" of its price: %s', (text, share) => {
    expect(targetShare(text)).toBe(share)
  })

  const sale = (id: string, name: string, qty: number, unitPrice: number, costAtSale: number) =>
    anInvoice({
      id,
      date: '2024-05-10',
      items: [anInvoiceLine({ productId: id, name, qty, unitPrice, costAtSale })],
    })

  it('is sorted by how much it sells and earns', () => {
    // The dishes sell 10, 10, 2 and 2, and a piece earns 4,000, 100, 8,000 and 100, so each lands
    // in a quarter of its own. The 50 delivery fees would outsell them all if they were counted.
    const invoices = [
      sale('a', 'بيتزا', 10, 5_000, 1_000),
      sale('b', 'شاي', 10, 1_000, 900),
      sale('c', 'شواء', 2, 9_000, 1_000),
      sale('d', 'سلطة', 2, 1_000, 900),
      // A delivery's fee is no dish.
      anInvoice({ id: 'e', date: '2024-05-10', items: [{ ...feeItem(9_000), qty: 50 }] }),
    ]
    const { view } = reportOf('menu_engineering', { ledger: { invoices } })
    expect(view.sections.map(({ title, rows }) => [title, rows[0]?.cells[0]])).toEqual([
      ['مطلوبة ومربحة', 'بيتزا'],
      ['مطلوبة وقليلة الربح', 'شاي'],
      ['مربحة وقليلة الطلب', 'شواء'],
      ['قليلة الطلب والربح', 'سلطة'],
    ])
  })

  it('used up more than its sales explain', () => {
    // Only flour is in the catalog, so the second id gets no row.
    const uses = ['flour', 'uncounted salt'].map((productId) => ({ productId, qty: 2, cost: 1_000 }))
    const recipe = { uses, absorbed: 0 }
    const line = anInvoiceLine({ productId: 'bread', name: 'خبز', qty: 10, recipe })
    const invoices = [
      // Nobody counted flour then.
      anInvoice({ id: 'earlier', date: '2024-05-09', items: [{ ...line, recipe: { uses, absorbed: 100 } }] }),
      anInvoice({ id: 's', date: '2024-05-10', items: [line] }),
      anInvoice({
        id: 'r',
        type: 'return',
        date: '2024-05-11',
        items: [{ ...line, qty: 1, restock: false }],
      }),
    ]
    // It had agreed with the books until a sale that was typed twice was deleted.
    const shelfCount = { at: '', seen: {}, shelf: 'flour', place: 0, due: 0, found: 0 }
    // The shelf's own due and found are both 0, so the expected shortage of 3 has to come from the
    // move's qty.
    const count = { productId: 'flour', reason: 'count', date: '2024-05-12', shelfCount } as const
    // Ten loaves at 2 flour each explain these 20. The returned loaf was not restocked, so its
    // flour stays used.
    const sold = aStockMove({ productId: 'flour', invoiceId: 's', qty: -20, date: '2024-05-10' })
    const stockMoves = [sold, aStockMove({ ...count, qty: -3 })]
    const { view } = reportOf('consumption', { ledger: { catalog, invoices, stockMoves } })
    expect(view.sections[0]?.rows.map(({ cells }) => cells)).toEqual([['دقيق', '20 كغ', '20', 'نقص 3', '3']])
    expect(headlineOf(view)).toMatchObject({ 'نقص ما تفسّره المبيعات': '3' })
  })

  it('explains a shortage by sales that took nothing off the stock', () => {
    // With no uses the sale took no flour. It absorbed 2 × 2,000 = 4,000 instead, which is what
    // the 4 kg missing at the count cost. So the 4 appears as used, and the shortage is 0.
    const line = anInvoiceLine({ productId: 'bread', qty: 2, recipe: { uses: [], absorbed: 2_000 } })
    const stockMoves = [aStockMove({ productId: 'flour', reason: 'count', qty: -4, date: '2024-05-12' })]
    const ledger = { catalog, invoices: [anInvoice({ date: '2024-05-10', items: [line] })], stockMoves }
    expect(tableOf('consumption', { ledger })).toEqual([['دقيق', '4 كغ', '4', '0', '0']])
  })
})

describe('debts abroad', () => {
  const usd = aPurchase({
    supplierId: 'oasis',
    currency: 'USD',
    rate: 7,
    owedForeign: 1_000_000,
    goodsTotal: 7_000_000,
  })

  // The debt of $1,000 was booked at 7, as 7,000 dinars. At 7.2 it takes 7,200, a loss of 200, and
  // at 6.9 it takes 6,900, a saving of 100.
  it.each([
    { target: '7.2', difference: 'خسارة 200' },
    { target: 'الدولار اليوم 6.9', difference: 'توفير 100' },
    { target: '7', difference: 'بدون فرق' },
  ])('paid at "$target" today would be a $difference', ({ target, difference }) => {
    const [row] = tableOf('fx_position', { ledger: { ...SHOP, purchases: [usd] }, target }) ?? []
    expect(row).toEqual(['شركة الواحة', '$1,000', '7,000', '7', expect.any(String), difference])
  })

  // A number beside a currency's name belongs to that currency. A bare one counts when a single
  // currency is owed, since with two it could be either's. 12000 is refused as a rate even with
  // the name.
  it.each([
    ['دولار 7.25 ويورو ٨٫١', [], { USD: 7.25, EUR: 8.1 }],
    ['7.1', ['USD'], { USD: 7.1 }],
    ['7.1', ['EUR', 'USD'], {}],
    ['usd 12000', ['USD'], {}],
  ])('reads the rates in "%s"', (text, owed, rates) => {
    expect(Object.fromEntries(ratesIn(text, owed))).toEqual(rates)
  })
})

describe('what came on top of the price of goods', () => {
  const item = (productId: string, qty: number, unitCost: number, landedUnitCost: number) =>
    aPurchaseItem({ productId, name: productId, qty, unitCost, landedUnitCost })
  // The goods are $400 × 7 = 2,800 dinars, and the freight is 400. Rice is a quarter of the worth
  // and bears 100 of it: 700 + 100 = 800. Sugar bears 300: 2,100 + 300 = 2,400.
  const bill = aPurchase({
    date: '2024-05-01',
    supplierId: 'oasis',
    currency: 'USD',
    rate: 7,
    items: [item('rice', 1, 100_000, 800_000), item('sugar', 1, 300_000, 2_400_000)],
    extras: [{ label: 'شحن', amount: 400_000, rate: 1 }],
  })
  const ledger = { ...SHOP, purchases: [bill] }

  it('is spread over its lines by their worth', () => {
    const { view, digest } = reportOf('landed_costs', { ledger })
    expect(headlineOf(view)).toMatchObject({ 'البضاعة بالدينار': '2,800', 'المصاريف من البضاعة': '14.3%' })
    expect(view.sections[0]?.rows.map(({ cells }) => cells)).toEqual([
      ['البضاعة', '$400 × 7', '2,800'],
      ['شحن', '400', '400'],
    ])
    expect(view.sections[1]?.rows.map(({ cells }) => cells.slice(3))).toEqual([
      ['100', '800'],
      ['300', '2,400'],
    ])
    expect(view.notes).toBeUndefined()
    expect(digest.rows).toEqual([['2024-05-01', 'شركة الواحة', 'USD', 400, 7, 2_800, 400, 3_200]])
  })

  it.each([
    {
      bill: 'whose lines were charged in whole dinars',
      costs: [11_000, 11_000, 11_000, 9_000],
      isOff: false,
    },
    { bill: 'on which a line has cost too much', costs: [10_500, 10_500, 10_500, 20_500], isOff: true },
  ])('asks to look at a bill $bill: $isOff', ({ costs, isOff }) => {
    const items = costs.map((landedUnitCost) => item('rice', 1, 10_000, landedUnitCost))
    const extras = [{ label: 'شحن', amount: 2_000, rate: 1 }]
    const bill = aPurchase({ date: '2024-05-01', items, goodsTotal: 40_000, extras, extrasTotal: 2_000 })
    const settings = mergeSettings({ decimals: 0 })
    const { view } = reportOf('landed_costs', { ledger: { ...SHOP, settings, purchases: [bill] } })
    expect(view.notes !== undefined).toBe(isOff)
  })

  it('is told for one product', () => {
    expect(tableOf('landed_costs', { ledger, target: 'سكر' })).toEqual([
      ['01/05/2024', 'شركة الواحة', '1', '$300', '7', '300', '2,400'],
    ])
  })
})

it('splits a restaurant by the way its orders came in', () => {
  const app = 'app-wasel'
  const settings = mergeSettings({
    businessType: 'restaurant',
    paymentMethods: [...DEFAULT_PAYMENT_METHODS, { id: app, label: 'واصل' }],
    railTerms: { [app]: { rate: 0.2 } },
  })
  const order = (id: string, fields: object) =>
    anInvoice({ id, date: '2024-05-20', items: [anInvoiceLine({ unitPrice: 10_000 })], ...fields })
  // The first two share an orderId and count as one order of 20. The third is the app's by its
  // channel, the fourth by how it was paid. The fifth has neither and stays unspecified.
  const invoices = [
    order('1', { channel: 'dinein', orderId: 'table' }),
    order('2', { channel: 'dinein', orderId: 'table' }),
    order('3', { channel: 'app' }),
    order('4', {}),
    order('5', {}),
  ]
  const payments = [
    aPayment({ id: 'p3', invoiceId: '3', method: app, amount: 6_000 }),
    aPayment({ id: 'p4', invoiceId: '4', method: app, amount: 10_000 }),
  ]
  // The settled payment cost the 900 recorded here, not 20% of 6,000. The other is reckoned at the
  // agreed rate, 20% of 10,000 = 2,000. Together they are the 2.9 in the table, and 20 less 2.9
  // leaves 17.1.
  const settlements = [aSettlement({ rail: app, gross: 6_000, fee: 900, paymentIds: ['p3'] })]
  const { view } = reportOf('channels', { ledger: { settings, invoices, payments, settlements } })
  expect(view.sections[0]?.rows.map(({ cells }) => cells)).toEqual([
    ['في المطعم', '1', '20', '20', '40%', '', '20'],
    ['واصل', '2', '20', '10', '40%', '2.9', '17.1'],
    ['غير محدد', '1', '10', '10', '20%', '', '10'],
  ])
  expect(view.notes).toHaveLength(2)
})

it('tells what each rep sold, and what his customers owe', () => {
  const routes = [aRoute({ id: 'r', repUid: 'ali', repName: 'علي', customerIds: ['salem'] })]
  const invoices = [
    anInvoice({ id: 'a', date: '2024-05-02', customerId: 'salem', createdBy: 'ali', total: 30_000 }),
    anInvoice({ id: 'b', date: '2024-05-02', customerId: 'huda', createdBy: 'owner', total: 5_000 }),
  ]
  const payments = [aPayment({ invoiceId: 'a', amount: 10_000, createdBy: 'ali', date: '2024-05-03' })]
  const customers = [aCustomer({ id: 'salem' }), aCustomer({ id: 'huda' })]
  // A negative entry is money received. This customer owed 5 and gave 9, and the 4 in her favour
  // shows as a debt of 0.
  const entries = [aPartyEntry({ partyId: 'huda', amount: -9_000, method: 'cash', createdBy: 'owner' })]
  const ledger = { routes, invoices, payments, customers, entries }
  expect(tableOf('sales_by_rep', { ledger })).toEqual([
    ['علي', '30', '1', '10', '20'],
    ['بدون مندوب', '5', '1', '9', '0'],
  ])
  expect(reportOf('sales_by_route', { ledger }).digest.notes).toEqual(['«بدون خط» is what has no route.'])
})
