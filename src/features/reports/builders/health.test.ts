/*
 * Runs the key figures, book checks, alms and activity reports over a sample shop and compares
 * their views and digests with fixed results. Most cases lay a few records of their own over the
 * shop's ledger, so whatever they don't replace still counts towards the result. The checks start
 * from a ledger known to give no findings, which ties each finding to the records its case adds or
 * removes. Two helpers, the twin finder and the gold price reader, are also called directly.
 */
import { aCheque, aManualEntry, aManualLine, anExpense, aTransfer } from '@/core/money/testing/fixtures'
import { aCustomer, anInvoice, anInvoiceLine, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { capabilitiesOf } from '@/core/team/capabilities'
import { headlineOf, reportOf, SHOP } from '@/features/reports/testing/shop'
import { twins } from './twins'
import { goldPrice } from './zakat'

describe('the key figures', () => {
  it('stand beside those of the month before', () => {
    const { view, digest } = reportOf('kpis')
    expect(digest.figures).toEqual({
      gross_margin_pct: 26.5,
      net_margin_pct: 10.2,
      expense_pct: 16.3,
      collection_pct: 81.6,
      dso_days: 6,
      stock_days: 113,
      current_ratio: 1.16,
      avg_sale: 27.5,
    })
    // The last cell compares the two before it in points, not percent: 26.5 against 33.3 is a fall
    // of 6.8.
    expect(view.sections[0]?.rows[0]?.cells).toEqual([
      'هامش الربح الإجمالي',
      '26.5%',
      '33.3%',
      'نقص 6.8 نقطة',
    ])
    // The first headline figure is not the table's first row, which is why its fall is 23.1 points
    // and not 6.8.
    expect(view.headline?.[0]?.delta).toBe('نقص 23.1 نقطة عن الشهر الماضي')
  })

  it('leave out whatever would be divided by nothing', () => {
    const { view } = reportOf('kpis', { ledger: {}, period: 'all' })
    expect(view.headline).toBeUndefined()
    // The first cell of each row is its label, so it is cut off. The set then shows that every
    // other cell holds the same placeholder, however many rows there are.
    expect(new Set(view.sections[0]?.rows.flatMap(({ cells }) => cells.slice(1)))).toEqual(new Set(['·']))
  })
})

// Days two apart are twins and days three apart are not. Closeness chains: 1, 3 and 5 form one
// group though 1 and 5 are four apart, and the order given doesn't matter. A wide gap starts a new
// group, as between 2 and 9.
it.each([
  { days: [1, 3], groups: [2] },
  { days: [1, 4], groups: [] },
  { days: [5, 1, 3], groups: [3] },
  { days: [1, 2, 9, 10], groups: [2, 2] },
])('sees twins among the days $days', ({ days, groups }) => {
  // All days share one key, so only the dates can part them. The date text is built from one
  // digit, and day 10 first gives "2024-05-00", which the replacement turns into "2024-05-10".
  const found = twins(
    days,
    () => 'same',
    (day) => `2024-05-0${day % 10}`.replace('00', '10'),
    String,
  )
  expect(found.map(({ length }) => length)).toEqual(groups)
})

describe('the checks of the books', () => {
  // The transfer into the till keeps its cash from going below zero. The case with no transfers
  // takes it away and gets the negative till finding.
  const sound = { ...SHOP, transfers: [aTransfer({ from: 'bank', to: 'cash', amount: 900_000 })] }
  // A case's lists replace those of the sound ledger entirely. Without findings there are no rows,
  // so the result is undefined rather than an empty list.
  const kindsIn = (ledger: object, question = {}) =>
    reportOf('checks', { ledger: { ...sound, ...ledger }, ...question }).digest.rows?.map(([kind]) => kind)

  it('find nothing in sound books', () => {
    const { view, digest } = reportOf('checks', { ledger: sound })
    expect(headlineOf(view)).toEqual({ الدفتر: 'سليم' })
    expect(digest.figures).toEqual({ findings: 0 })
  })

  // Two payments of the same amount on one invoice, differing only by id. The given fields come
  // last, so a case can blank out the customer.
  const twice = (fields: object) => ({
    invoices: [anInvoice({ id: 'i', customerId: 'salem', ...fields })],
    payments: [
      aPayment({ id: 'a', invoiceId: 'i', amount: 5_000 }),
      aPayment({ id: 'b', invoiceId: 'i', amount: 5_000 }),
    ],
  })

  // Several cases sit right at a limit. The spike of 2,001 is one above twice a third of March's
  // 3,000. A credit limit of 0 is a real limit, so a debt of 1 breaks it. Of the two quotes, the
  // one valid until the 20th is not yet expired. Two customers beyond their limits give the same
  // kind twice.
  it.each([
    { why: 'one customer paying the same twice', books: twice({}), kinds: ['duplicate_payment'] },
    {
      why: 'two strangers paying the same',
      books: twice({ customerId: undefined, customerName: ' ' }),
      kinds: undefined,
    },
    {
      why: 'the rent of a day paid twice',
      books: { expenses: [anExpense({ id: 'a' }), anExpense({ id: 'b' })] },
      kinds: ['duplicate_expense'],
    },
    {
      why: 'a month that cost more than twice the usual',
      books: {
        expenses: [
          anExpense({ id: 'a', date: '2024-03-01', amount: 3_000 }),
          anExpense({ id: 'b', amount: 2_001 }),
        ],
      },
      kinds: ['expense_spike'],
    },
    {
      why: 'more cash paid out than there was',
      books: { transfers: [] },
      kinds: ['negative_till'],
    },
    { why: 'stock below zero', books: { catalog: [aProduct({ stock: -1 })] }, kinds: ['negative_stock'] },
    {
      why: 'goods sold at a loss, and some of unknown cost',
      books: {
        invoices: [
          anInvoice({
            date: '2024-05-02',
            items: [
              anInvoiceLine({ productId: 'rice', unitPrice: 1_000, costAtSale: 2_000 }),
              anInvoiceLine({ productId: 'sugar', unitPrice: 1_000 }),
            ],
          }),
        ],
      },
      kinds: ['below_cost', 'no_cost'],
    },
    {
      why: 'debts beyond their limit',
      books: {
        customers: [
          aCustomer({ id: 'salem', creditLimit: 14_000 }),
          aCustomer({ id: 'huda', creditLimit: 0 }),
        ],
        entries: [aPartyEntry({ partyId: 'huda', kind: 'opening', amount: 1 })],
      },
      kinds: ['over_credit_limit', 'over_credit_limit'],
    },
    {
      why: 'an entry with one side',
      books: { manualEntries: [aManualEntry({ lines: [aManualLine({ debit: 1_000 })] })] },
      kinds: ['unbalanced_entry'],
    },
    {
      why: 'a cheque that nobody cashed',
      books: { cheques: [aCheque({ dueDate: '2024-05-19' })] },
      kinds: ['overdue_cheque'],
    },
    {
      why: 'a quote that ran out, though not today',
      books: {
        invoices: ['2024-05-19', '2024-05-20'].map((validUntil) =>
          anInvoice({ id: validUntil, type: 'quote', validUntil }),
        ),
      },
      kinds: ['expired_quote'],
    },
  ])('find $why', ({ books, kinds }) => {
    // Compares order and repeats too, so an extra finding from the sample shop would fail the
    // case.
    expect(kindsIn(books)).toEqual(kinds)
  })

  it('tell a shortage of cans in cans', () => {
    // A can is 1/24 of a carton, and 0.208333333333 × 24 is 4.999999999992. The message must still
    // say 5, so the test also covers rounding after the change of unit.
    const packs = [{ unit: 'حبة', per: 1 / 24 }]
    const cola = aProduct({ name: 'كولا', unit: 'كرتونة', packs, stock: -0.208333333333 })
    const { view } = reportOf('checks', { ledger: { ...SHOP, catalog: [cola] } })
    expect(view.sections[0]?.rows[0]?.cells).toEqual(['كولا بالسالب في المخزون (5 حبة).'])
  })

  it('keep the costs from who may not see them', () => {
    const items = [anInvoiceLine({ productId: 'rice', unitPrice: 1_000, costAtSale: 2_000 })]
    // An owner in everything but the right to see costs. The same loss-making line gives a finding
    // in the cases above, so its absence here comes from that one right.
    const can = { ...capabilitiesOf('owner'), seeCost: false }
    expect(kindsIn({ invoices: [anInvoice({ date: '2024-05-02', items })] }, { can })).toBeUndefined()
  })
})

describe('alms', () => {
  // Debit and credit are equal, so the capital adds wealth without unbalancing the books.
  const capital = aManualEntry({
    date: '2024-01-01',
    lines: [
      aManualLine({ debit: 9_938_000 }),
      aManualLine({ accountId: 'openingEquity', credit: 9_938_000 }),
    ],
  })
  const ledger = { ...SHOP, manualEntries: [capital] }

  // The threshold is 85 grams at the given price: 100 gives 8,500, which the wealth reaches, and
  // 450 gives 38,250, which it doesn't, so nothing is due. Without a price the alms are still
  // worked out, and the note asks for one.
  it.each([
    { target: undefined, zakat: 249, note: 'للتأكد من النصاب (85 غرام ذهب) يلزم سعر غرام الذهب اليوم.' },
    { target: '١٠٠', zakat: 249, note: 'المال بالغ النصاب (8,500).' },
    { target: '450 دينار', zakat: 0, note: 'المال أقل من النصاب (38,250)، فما عليهش زكاة.' },
  ])('at a gram for $target are $zakat', ({ target, zakat, note }) => {
    const { view, digest } = reportOf('zakat', { target, ledger })
    expect(digest.figures?.zakat).toBe(zakat)
    expect(view.notes?.[1]).toBe(note)
  })

  // Prices come back in thousandths: "12,5" is 12,500. A decimal comma, Arabic digits and the
  // Arabic decimal mark are all read, while zero or a text without a number gives undefined.
  it.each([
    ['12,5', 12_500],
    ['٤٥٠٫٥', 450_500],
    ['0', undefined],
    ['ذهب', undefined],
  ])('read the price "%s" as %s', (text, price) => {
    expect(goldPrice(text)).toBe(price)
  })
})

it('tells who changed the books, whatever name he had then', () => {
  const stamp = (at: string, by: string | undefined, byName: string) => ({
    createdAt: `2024-05-${at}T08:05:00.000Z`,
    createdBy: by,
    createdByName: byName,
  })
  // The same user appears under two names, and one record carries only the old name with no user
  // id. All three must end up as one person.
  const customers = [
    aCustomer({ id: 'a', ...stamp('02', 'u1', 'أحمد') }),
    aCustomer({ id: 'b', ...stamp('03', undefined, 'أحمد') }),
    aCustomer({ id: 'c', ...stamp('04', 'u1', 'أحمد علي') }),
  ]
  const { view, digest } = reportOf('activity', { ledger: { customers }, target: 'احمد' })
  // The three additions are counted together under the newer name. The name asked for lacks the
  // hamza of the stored one and must still match.
  expect(digest.rows).toEqual([['أحمد علي', 3, 0, 0]])
  expect(view.sections[1]?.rows[0]?.cells.slice(1, 3)).toEqual(['أحمد علي', 'أضاف'])
})
