/*
 * Runs the reports on buying and selling against the fixture SHOP and compares their tables,
 * headlines, notes and digests with amounts worked out by hand. Most tests add a few records to
 * the shop's own through withSales or a spread ledger, so the expected totals contain what SHOP
 * already holds. Amounts are written in thousandths: a price of 4_000 shows as 4. Where a request
 * can't be answered, ask gives the refusal instead of a report.
 */
import { aCategory, anExpense } from '@/core/money/testing/fixtures'
import { aProject } from '@/core/projects/testing/fixtures'
import { anInvoice, anInvoiceLine, aPartyEntry } from '@/core/sales/testing/fixtures'
import { aPayrollEntry } from '@/core/staff/testing/fixtures'
import { ask, headlineOf, reportOf, SHOP } from '@/features/reports/testing/shop'

type Asked = Parameters<typeof reportOf>

/** The cells of the first table, a row each. */
const tableOf = (...asked: Asked) => reportOf(...asked).view.sections[0]?.rows.map(({ cells }) => cells)

/**
 * Adds to the shop's invoices instead of replacing them, so SHOP's own sales of 55 and return of 6
 * in May stay part of each expected total.
 */
const withSales = (...sales: Parameters<typeof anInvoice>[0][]) => ({
  ...SHOP,
  invoices: [...(SHOP.invoices ?? []), ...sales.map((fields) => anInvoice(fields))],
})

it.each(['purchases', 'sales', 'margins'] as const)(
  'calls a product in %s by its own name, where its papers have that of one merged with it',
  (kind) => {
    // Only the catalogue is renamed; the invoices and purchases still carry the old name, so the
    // new one can only come from looking the product up.
    const catalog = SHOP.catalog?.map((product) => ({ ...product, name: `${product.name} فاخر` }))
    const ledger = { ...SHOP, catalog }
    const [first] = tableOf(kind, { ledger, period: 'last_month', group_by: 'product' }) ?? []
    expect(first?.[0]).toBe('أرز فاخر')
  },
)

// One purchase of 280 seen four ways, of which 140 is still unpaid. The rice in it is 100 units
// for 200, hence the unit cost of 2.
describe('purchases', () => {
  it.each([
    ['supplier', ['شركة الواحة', '1', '280', '280', '140']],
    ['product', ['أرز', '100', '200', '2']],
    ['month', ['أبريل 2024', '1', '280', '280']],
    ['invoice', ['02/04/2024', 'شركة الواحة', '280', '·', '140']],
  ])('are broken down by %s', (group_by, first) => {
    expect(tableOf('purchases', { period: 'last_month', group_by })?.[0]).toEqual(first)
  })

  it('owe no more than later payments have left', () => {
    // The payment is an expense that names the supplier, not a change to the purchase. Its 140
    // covers what was still owed, so the last cell goes empty.
    const expenses = [anExpense({ supplierId: 'oasis', amount: 140_000 })]
    const { view } = reportOf('purchases', { ledger: { ...SHOP, expenses }, period: 'last_month' })
    expect(view.sections[0]?.rows[0]?.cells.at(-1)).toBe('·')
    expect(view.notes).toEqual([expect.stringContaining(' 140،')])
  })

  // Such an expense belongs to no supplier here, so the note would mislead in a report that is
  // narrowed to one.
  it('mention the goods that were written down as an expense, unless one supplier is meant', () => {
    const ledger = { ...SHOP, expenses: [anExpense({ amount: 9_000, stockPurchase: true })] }
    const all = reportOf('purchases', { ledger })
    expect(all.view.notes).toEqual(['وفيه بضاعة مسجّلة كمصروف بقيمة 9.'])
    expect(reportOf('purchases', { ledger, target: 'oasis' }).view.notes).toBeUndefined()
  })
})

describe('expenses', () => {
  // The two look alike but differ in the field that names the supplier: supplierId marks a payment
  // of what is owed to him and isn't an expense, paidToSupplierId a running cost that he was paid
  // for.
  const expenses = [
    ...(SHOP.expenses ?? []),
    anExpense({ id: 'bill', supplierId: 'oasis', amount: 50_000 }),
    anExpense({ id: 'carrier', paidToSupplierId: 'oasis', amount: 2_000, categoryId: 'fuel' }),
  ]
  const categories = [
    ...(SHOP.categories ?? []),
    aCategory({ id: 'fuel', name: 'وقود' }),
    aCategory({ id: 'car', name: 'وقود السيارات' }),
  ]
  const payroll = [aPayrollEntry(), aPayrollEntry({ id: 'advance', kind: 'advance' })]
  const ledger = { ...SHOP, expenses, categories, payroll }

  it('count only what the business cost to run', () => {
    const { view } = reportOf('expenses', { ledger })
    // The shop's rent of 8 and the carrier's 2 make 10, hence shares of 80% and 20%. The 50 paid
    // to the supplier and the wages appear only in the notes.
    expect(headlineOf(view)).toEqual({
      'إجمالي المصروفات': '10',
      'عدد المصروفات': '2',
      'أكبر بند: إيجار': '8',
    })
    expect(view.sections[0]?.rows.map(({ cells }) => cells)).toEqual([
      ['إيجار', '8', '80%'],
      ['وقود', '2', '20%'],
    ])
    expect(view.notes).toEqual([
      'دفعات الموردين (50) وشراء البضاعة (0) ليست مصروفات، ولم تدخل في المجموع.',
      'الرواتب (1,000) في تقرير «الرواتب والسلف»، ولم تدخل في المجموع.',
    ])
  })

  // The first name is also part of the second category, so an exact match has to win over a
  // partial one. The last is found among the suppliers.
  it.each([
    ['وقود', 'المصروفات: وقود'],
    ['السيارات', 'المصروفات: وقود السيارات'],
    ['الواحة', 'المصروفات: شركة الواحة'],
  ])('can be asked for "%s"', (target, title) => {
    expect(reportOf('expenses', { ledger, target }).view.title).toBe(title)
  })

  // A piece that fits two categories offers just those two. A name that fits none offers the
  // categories of the ledger, here the plain SHOP, which has no fuel.
  it('name the categories when they know no such one', () => {
    expect(ask('expenses', { ledger, target: 'وقو' })).toEqual({
      error: 'ambiguous',
      candidates: ['وقود', 'وقود السيارات'],
    })
    expect(ask('expenses', { target: 'ضيافة' })).toEqual({
      error: 'not_found',
      candidates: ['إيجار', 'كهرباء'],
    })
  })
})

it('tells what came back, and for what reason', () => {
  const items = [anInvoiceLine({ unitPrice: 4_000 })]
  // The spaces around the reason are there to be trimmed in the table.
  const ledger = withSales({ id: 'b2', type: 'return', date: '2024-05-18', returnReason: ' تالف ', items })
  const { view } = reportOf('returns', { ledger })
  // The new return of 4 joins the shop's 6, and 10 out of sales of 55 is 18.2%.
  expect(headlineOf(view)).toEqual({ 'قيمة الرواجع': '10', 'عدد الرواجع': '2', 'من المبيعات': '18.2%' })
  expect(view.sections[0]?.rows.map(({ cells }) => cells.slice(3))).toEqual([
    ['تالف', '4', '·'],
    ['·', '6', '6'],
  ])
  expect(view.sections[1]?.rows[0]?.cells).toEqual(['بدون سبب', '1', '6'])
  expect(view.notes).toEqual(['4 منها رجعت رصيدًا على حسابات الزبائن.'])

  // The adjustment names the return and takes 1 off the credit it left, so 3 of the 4 remain.
  const ended = aPartyEntry({ id: 'b2-waived', kind: 'adjustment', amount: 1_000, returnId: 'b2' })
  const { notes } = reportOf('returns', { ledger: { ...ledger, entries: [ended] } }).view
  expect(notes).toEqual(['3 منها رجعت رصيدًا على حسابات الزبائن.'])
})

describe('margins', () => {
  it('leave out what has no known cost, and count what was sold below it', () => {
    // Sold for 1 at a cost of 20, this line alone loses 19 and turns the month's profit into a
    // loss.
    const dear = { productId: 'rice', name: 'أرز', qty: 1, unitPrice: 1_000, costAtSale: 20_000 }
    const unknown = { productId: 'sugar', name: 'سكر', qty: 1, unitPrice: 100_000 }
    const ledger = withSales({
      id: 's',
      date: '2024-05-18',
      items: [anInvoiceLine(dear), anInvoiceLine(unknown)],
    })
    const { view, digest } = reportOf('margins', { ledger })
    // Revenue is 49 from the shop, 1 and 100, so 150. The 100 has no known cost and is kept out of
    // the profit: 50 less a cost of 56 is a loss of 6, or -12% of the 50. That gap in the costs is
    // also why the loss is called an estimate.
    expect(headlineOf(view)).toEqual({
      'الإيراد بدون ضريبة': '150',
      'تكلفة ما له تكلفة': '56',
      'خسارة تقديرية': '6',
      الهامش: '12% بالسالب',
    })
    expect(view.notes?.[0]).toBe('صنف واحد انباعت بأقل من تكلفتها.')
    expect(digest.figures).toMatchObject({ revenue: 150, uncosted_sales: 100, below_cost: 1 })
  })

  // A return has a negative profit by nature, here 4 of cost less 6 of price, so it must bring
  // neither the warning tone nor the note on goods sold below cost.
  it('take no return for a sale at a loss', () => {
    const { view } = reportOf('margins', { group_by: 'invoice' })
    expect(view.sections[0]?.rows[0]).toMatchObject({ cells: expect.arrayContaining(['2 بالسالب']) })
    expect(view.sections[0]?.rows[0]).not.toHaveProperty('tone')
    expect(view).not.toHaveProperty('notes')
  })

  // The return gives a positive margin, since both sides are negative: -2 of -6 is 33.3%.
  it.each([
    ['customer', ['سالم', '25', '20', '5', '20%']],
    ['invoice', ['راجع #4، بدون اسم', '6 بالسالب', '4 بالسالب', '2 بالسالب', '33.3%']],
  ])('are worked out by %s', (group_by, first) => {
    expect(tableOf('margins', { group_by })?.[0]).toEqual(first)
  })
})

it('lists the quotes that wait, the first to expire first', () => {
  // With today at 2024-05-20, a has exactly 7 days left and counts as expiring, while b ended
  // yesterday. The accepted c is past its day too, yet reads as accepted rather than expired.
  const quote = { type: 'quote', customerName: 'هدى', date: '2024-05-01' } as const
  const ledger = withSales(
    { ...quote, id: 'a', validUntil: '2024-05-27' },
    { ...quote, id: 'b', validUntil: '2024-05-19' },
    { ...quote, id: 'c', validUntil: '2024-05-01', quoteStatus: 'accepted' },
    { ...quote, id: 'd', quoteStatus: 'declined' },
  )
  const { view, digest } = reportOf('quotes', { ledger })
  expect(view.sections[0]?.rows.map(({ cells }) => cells.at(-1))).toEqual([
    'مقبول',
    'منتهي',
    'ينتهي قريبًا',
    'مفتوح',
  ])
  expect(digest.figures).toEqual({
    open: 3,
    open_total: 170,
    expiring_7_days: 1,
    expired: 1,
    accepted_not_invoiced: 1,
  })
})

it('shows an open project without sales, and forgets a closed one', () => {
  const projects = [
    aProject({ id: 'closed', closedAt: '2024-01-01' }),
    aProject({ id: 'new', name: 'الاستراحة' }),
    aProject({ id: 'villa', name: 'الفيلا' }),
  ]
  const items = [anInvoiceLine({ unitPrice: 9_000, costAtSale: 4_000 })]
  const ledger = { ...withSales({ id: 'p', projectId: 'villa', date: '2024-05-18', items }), projects }
  // The second column is skipped. A project without sales has no percentage or balance to show,
  // only zeros and an empty last cell, and comes after the one that sold.
  expect(tableOf('projects', { ledger })?.map(([name, , ...figures]) => [name, ...figures])).toEqual([
    ['الفيلا', '9', '4', '5', '9'],
    ['الاستراحة', '0', '0', '0', '·'],
  ])
})

it('adds up the tax of each month, and what the books still owe of it', () => {
  // At 10% a sale of 10 carries 1 of tax, and the sales column includes it, so each adds 11. The
  // one from 1990 shows that 'all' has no early limit.
  const items = [anInvoiceLine({ unitPrice: 10_000 })]
  const ledger = withSales(
    { id: 't1', date: '1990-02-02', taxRate: 10, items },
    { id: 't2', date: '2024-05-02', taxRate: 10, items },
  )
  const { view } = reportOf('tax', { ledger, period: 'all' })
  // Sales of 60, 60 and 11 make 131. The taxed invoices are all that was added to SHOP, so they
  // are what brings up the figure owed in the books; the plain shop below gets the note instead.
  expect(headlineOf(view)).toEqual({ 'الضريبة المحصّلة': '2', المبيعات: '131', 'المستحقة في الدفاتر': '2' })
  expect(view.sections[0]?.rows.map(({ cells }) => cells)).toEqual([
    ['مايو 2024', '60', '1'],
    ['أبريل 2024', '60', '0'],
    ['فبراير 1990', '11', '1'],
  ])
  expect(reportOf('tax').view.notes).toEqual(['لا تُحسب ضريبة على المبيعات.'])
})
