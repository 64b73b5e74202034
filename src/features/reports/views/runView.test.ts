/*
 * Runs whole views over a small made-up shop and checks the written cells, notes and digest, so
 * validation, filtering, grouping, measuring and wording are exercised together. Most tests go
 * through take, which fills in a default table and measure and throws on a refusal, and cellsOf
 * then narrows the result to the cells of the first section. The shop's net sales of 109 run
 * through many of the expectations. Ledgers, capabilities and inputs are overridden per test, and
 * fixture money is in thousandths while the expected text is in units.
 */
import { anInvoice, anInvoiceLine, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { capabilitiesOf } from '@/core/team/capabilities'
import type { ReportContext } from '@/features/reports/kit'
import { aReportContext, SHOP } from '@/features/reports/testing/shop'
import { runView, type ViewInputs } from './runView'

const sales = { id: 'sales', label: 'المبيعات', agg: 'sum', field: 'line_total' }

/**
 * The spec is spread after the defaults, so a test can replace the dataset or the measures.
 * Leaving out inputs lets runView use its own default.
 */
function take(spec: object, context: Partial<ReportContext> = {}, inputs?: ViewInputs, full?: boolean) {
  const built = runView(
    { dataset: 'sales_lines', measures: [sales], ...spec },
    aReportContext(context),
    inputs,
    { full },
  )
  // A refusal fails the test with its reason in the message. Tests that expect one must call
  // runView directly.
  if ('error' in built) throw new Error(JSON.stringify(built))
  return built
}

/**
 * Gives undefined when the view has no section, which happens when nothing is grouped.
 */
const cellsOf = (...asked: Parameters<typeof take>) =>
  take(...asked).view.sections[0]?.rows.map(({ cells }) => cells)

it('adds up sales less returns, without a table when nothing is grouped', () => {
  // The 49 is the 55 sold in May less the 6 returned. The period ends on the shop's today, 20 May,
  // not at the end of the month.
  const { view, digest } = take({ period: 'this_month' })
  expect(view).toMatchObject({
    period: 'مايو 2024',
    headline: [{ label: 'المبيعات', value: '49' }],
    sections: [],
  })
  expect(view.spec).toMatchObject({ period: 'this_month', from: '2024-05-01', to: '2024-05-20' })
  expect(digest).toEqual({ report: 'custom', period: 'مايو 2024', currency: 'LYD', figures: { sales: 49 } })
})

// Each case splits the same 109: 84 + 25 by product or customer, 115 - 6 by type, 49 + 60 by
// month, and 60 - 6 + 55 by weekday. Months run from the newest, weekdays from Saturday.
it.each([
  {
    group_by: [{ field: 'product' }],
    rows: [
      ['أرز', '84'],
      ['سكر', '25'],
    ],
  },
  {
    group_by: [{ field: 'customer' }],
    rows: [
      ['بدون اسم', '84'],
      ['سالم', '25'],
    ],
  },
  {
    group_by: [{ field: 'type' }],
    rows: [
      ['بيع', '115'],
      ['راجع', '6 بالسالب'],
    ],
  },
  {
    group_by: [{ field: 'date', bucket: 'month' }],
    rows: [
      ['مايو 2024', '49'],
      ['أبريل 2024', '60'],
    ],
  },
  {
    group_by: [{ field: 'date', bucket: 'weekday' }],
    rows: [
      ['السبت', '60'],
      ['الأربعاء', '6 بالسالب'],
      ['الجمعة', '55'],
    ],
  },
])('groups by $group_by', ({ group_by, rows }) => {
  expect(cellsOf({ group_by })).toEqual(rows)
})

// The February sale opens a gap in March, which must appear as a bar of 0 so that the time axis
// stays even. The total is 1 + 0 + 60 + 49 = 110.
it('has a bar for each month of a chart, the oldest first', () => {
  const items = [anInvoiceLine({ unitPrice: 1_000 })]
  const ledger = {
    ...SHOP,
    invoices: [...(SHOP.invoices ?? []), anInvoice({ id: 'old', date: '2024-02-01', items })],
  }
  const { view } = take({ group_by: [{ field: 'date', bucket: 'month' }], show: 'bars' }, { ledger })
  expect(view.sections[0]).toMatchObject({ chart: 'bars', total: { cells: ['الإجمالي', '110'] } })
  expect(view.sections[0]?.rows.map(({ cells, bar }) => [cells[0], bar])).toEqual([
    ['فبراير 2024', 1],
    ['مارس 2024', 0],
    ['أبريل 2024', 60],
    ['مايو 2024', 49],
  ])
})

// Tripoli is two hours ahead of UTC, so 22:30 on 1 May is already 00:30 on 2 May and matches the
// invoice's date. The third sale was entered a week after its date, so its time says nothing about
// the hour of sale.
it('knows the hour of a sale in Tripoli, unless it was written down another day', () => {
  const sale = (id: string, createdAt: string) =>
    anInvoice({ id, date: '2024-05-02', createdAt, total: 1_000 })
  const invoices = [
    sale('a', '2024-05-01T22:30:00Z'),
    sale('b', '2024-05-02T10:00:00Z'),
    sale('c', '2024-05-09T10:00:00Z'),
  ]
  const asked = {
    dataset: 'invoices',
    measures: [{ id: 'n', agg: 'count' }],
    group_by: [{ field: 'date', bucket: 'hour' }],
  }
  expect(cellsOf(asked, { ledger: { invoices } })).toEqual([
    ['00:00', '1'],
    ['12:00', '1'],
    ['ساعة غير معروفة', '1'],
  ])
})

describe('filters', () => {
  // Grouping by invoice number gives each invoice its own row, so the first cells list exactly the
  // invoices that the filter kept, in number order.
  const numbers = (filter: object, context = {}) =>
    cellsOf(
      {
        dataset: 'invoices',
        filters: [filter],
        group_by: [{ field: 'number' }],
        measures: [{ id: 'n', agg: 'count' }],
        sort: { by: 'number' },
      },
      context,
    )?.map(([number]) => number)

  // Values may come in Arabic digits, as a label or a code, in any case, with spaces around them,
  // or as part of a name. The ne cases also keep rows where the field is empty: invoices 1, 2 and
  // 4 have no customer, yet they pass as not being سالم.
  it.each([
    { filter: { field: 'total', op: 'gt', value: '٢٥' }, found: ['1', '2'] },
    { filter: { field: 'type', value: 'راجع' }, found: ['4'] },
    { filter: { field: 'type', value: ' RETURN ' }, found: ['4'] },
    { filter: { field: 'customer', value: 'salem' }, found: ['3'] },
    { filter: { field: 'customer', value: 'سال' }, found: ['3'] },
    { filter: { field: 'customer', op: 'ne', value: 'سالم' }, found: ['1', '2', '4'] },
    { filter: { field: 'customer', value: null }, found: ['1', '2', '4'] },
    { filter: { field: 'days_overdue', op: 'ne', value: 3 }, found: ['1', '2', '3', '4'] },
    { filter: { field: 'date', op: 'lt', value: '2024-05-01' }, found: ['1'] },
    { filter: { field: 'status', op: 'contains', value: 'جزئي' }, found: ['3'] },
  ])('keep $found for $filter', ({ filter, found }) => {
    expect(numbers(filter)).toEqual(found)
  })

  it('find somebody who has no record any more, and name those who are alike', () => {
    // With the customer records emptied, the name still has to be found through the invoice.
    expect(numbers({ field: 'customer', value: 'سالم' }, { ledger: { ...SHOP, customers: [] } })).toEqual([
      '3',
    ])
    const nobody = runView(
      {
        dataset: 'invoices',
        measures: [{ id: 'n', agg: 'count' }],
        filters: [{ field: 'customer', value: 'هدى العلي' }],
      },
      aReportContext(),
    )
    // An unknown name is refused with similar names to choose from, rather than answered with an
    // empty view that would look like no sales.
    expect(nobody).toEqual({ error: 'not_found', field: 'customer', candidates: ['هدى'] })
  })
})

it('reckons with what the user turns, in units of money', () => {
  const spec = {
    inputs: [{ id: 'raise', kind: 'percent', value: 10 }],
    measures: [
      sales,
      { id: 'more', agg: 'formula', formula: 'sales * (1 + raise / 100)' },
      { id: 'x', agg: 'formula', formula: 'sales / (raise - 20)' },
    ],
  }
  const headline = (inputs?: ViewInputs) => take(spec, {}, inputs).view.headline?.map(({ value }) => value)
  // With a raise of 10, 109 * 1.1 is 119.9 and 109 / (10 - 20) is -10.9.
  expect(headline()).toEqual(['109', '119.9', '10.9 بالسالب'])
  // A raise of 20 gives 130.8 and makes the last formula divide by zero, which shows as a dot. The
  // input named other is not declared in the spec and is ignored.
  expect(headline({ raise: 20, other: 1 })).toEqual(['109', '130.8', '·'])
})

it('reads a balance in the words of who owes whom', () => {
  // A negative entry leaves the customer in credit: -7000 thousandths reads as 7 in her favour,
  // without a minus sign.
  const entries = [aPartyEntry({ partyId: 'huda', amount: -7_000 })]
  const balance = { id: 'b', agg: 'sum', field: 'balance' }
  expect(
    cellsOf(
      { dataset: 'customers', measures: [balance], group_by: [{ field: 'name' }] },
      { ledger: { ...SHOP, entries } },
    ),
  ).toEqual([
    ['سالم', '15'],
    ['هدى', '7 رصيد له'],
  ])
  expect(take({ dataset: 'suppliers', measures: [balance] }).view.headline?.[0]?.value).toBe('140 علينا')
})

it('shows fifty groups, and all of them on paper', () => {
  const invoices = Array.from({ length: 60 }, (_, at) =>
    anInvoice({ id: `i${at}`, number: String(at), customerId: `c${at}` }),
  )
  const spec = { dataset: 'invoices', measures: [{ id: 'n', agg: 'count' }], group_by: [{ field: 'number' }] }
  const { view, digest } = take(spec, { ledger: { invoices } })
  expect(view.notes).toEqual(['عُرض أول 50 من 60 سطرًا، وملف PDF أو Excel فيه الكل.'])
  // The screen gets 50 of the 60 rows, but the digest carries only 8 and reports the other 52 as
  // more.
  expect([view.sections[0]?.rows.length, digest.rows?.length, digest.more]).toEqual([50, 8, 52])
  expect(take(spec, { ledger: { invoices } }, {}, true).view.sections[0]?.rows).toHaveLength(60)
})

it('says so when nothing matches', () => {
  const { view, digest } = take({
    period: 'last_year',
    measures: [sales, { id: 'a', agg: 'avg', field: 'qty' }],
  })
  expect(view.notes).toEqual(['لا توجد حركات تطابق الطلب في هذه الفترة.'])
  // The sum over no rows is 0, not missing, and the digest says in words that nothing matched.
  expect(digest).toMatchObject({ figures: { sales: 0 }, notes: ['no rows match'] })
})

describe('the money that moved', () => {
  const asked = {
    dataset: 'payments',
    measures: [{ id: 'a', agg: 'sum', field: 'amount' }],
    group_by: [{ field: 'direction' }],
  }

  it('leaves out what was paid from credit, and tells in from out', () => {
    const payments = [
      ...(SHOP.payments ?? []),
      aPayment({ id: 'credit', invoiceId: 'credit', fromBalance: true }),
    ]
    // Money that a supplier gives back counts as coming in, which lifts that side from 100 to 130.
    // The credit payment must change neither side.
    const givenBack = aPartyEntry({ party: 'supplier', amount: 30_000, date: '2024-05-10' })
    expect(cellsOf(asked, { ledger: { ...SHOP, payments, entries: [givenBack] } })).toEqual([
      ['خارج', '146'],
      ['داخل', '130'],
    ])
  })

  it('hides the payments for goods from who may not see their cost', () => {
    // Without sight of cost, the 140 paid for goods disappears from the 146 going out and leaves
    // 6.
    const can = { ...capabilitiesOf('owner'), seeCost: false }
    expect(cellsOf(asked, { can })).toEqual([
      ['داخل', '100'],
      ['خارج', '6'],
    ])
  })
})

it('puts equal quantities together, however many places they were kept with', () => {
  // 5 / 24 is 0.20833333..., equal to the first quantity only once rounded to six places.
  // Unrounded, the two lines would form two groups.
  const items = [0.208333, 5 / 24].map((qty) => anInvoiceLine({ qty }))
  const ledger = { ...SHOP, invoices: [anInvoice({ date: '2024-05-10', items })] }
  const measures = [{ id: 'n', agg: 'count' }]
  const { digest } = take({ group_by: [{ field: 'qty' }], measures }, { ledger })
  expect(digest.rows).toEqual([[0.208333, 2]])
})

it('can take every table as a whole', () => {
  const measures = [{ id: 'n', agg: 'count' }]
  // Cheques and payroll have no rows in this shop, and must still answer 0 rather than be refused.
  const counts = [
    'purchases',
    'purchase_lines',
    'products',
    'stock_moves',
    'expenses',
    'cheques',
    'payroll',
  ].map((dataset) => take({ dataset, measures }).view.headline?.[0]?.value)
  expect(counts).toEqual(['1', '2', '3', '6', '2', '0', '0'])
})
