/*
 * Small accounts are built from fixtures and run through accountLines, and the order, labels,
 * links and running balances of the rows are checked. Supplier records first pass through
 * supplierLedgerRows, whose signed rows then go in as entries, with no documents beside them. The
 * closing cases look at which movements fold into one row and what a window leaves of them. A
 * generated case holds the last balance against customerBalance, which adds up the same records
 * without ordering or folding them. An amount above zero reads as a debit, one below zero as a
 * credit.
 */
import fc from 'fast-check'

import { anExpense } from '@/core/money/testing/fixtures'
import { deriveAll } from '@/core/sales/paymentState'
import { aClosing, anInvoice, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { aPurchase } from '@/core/stock/testing/fixtures'
import { accountLines, accountOwed, paidWords } from './accountStatement'
import { balanceBefore, customerBalance } from './balances'
import { supplierLedgerRows } from './supplierLedger'

it('orders the opening entry, then a day by its writing, its payments and its closing', () => {
  // Given nearly backwards, so that the expected order has to come from sorting. 'backdated'
  // stands on 7 May but was written on the 8th, which puts it after even the closing of that day.
  const documents = [
    anInvoice({ id: 'backdated', number: '4', total: 1, createdAt: '2024-05-08T08:00:00.000Z' }),
    anInvoice({
      id: 'evening',
      number: '3',
      total: 20,
      type: 'return',
      createdAt: '2024-05-07T18:00:00.000Z',
    }),
    anInvoice({ id: 'morning', number: '2', total: 300, createdAt: '2024-05-07T08:00:00.000Z' }),
    anInvoice({ id: 'closed', number: '1', total: 4_000 }),
    anInvoice({ id: 'quote', type: 'quote' }),
  ]
  // The opening entry is dated in June and still leads, because inStatementOrder compares
  // isOpening before any date. Of the three payments only the one on 'evening' makes a row: a
  // quote takes no part in the account, and 'deleted' matches no document.
  const rows = accountLines(
    documents,
    [aPartyEntry({ kind: 'opening', amount: 50_000, date: '2024-06-01' })],
    {
      payments: ['evening', 'quote', 'deleted'].map((invoiceId) => aPayment({ invoiceId, amount: 5 })),
      closings: [aClosing({ invoiceIds: ['closed'], serial: 9 })],
    },
  )
  // 50,000 + 300 - 20 + 5 + 4,000 + 1 = 54,286. The 5 handed back on the return is a debit, as it
  // undoes part of the 20 credited. Keys end in the place after sorting, so a change of order
  // shows there too.
  expect(
    rows.map(({ key, label, ref, debit, credit, balance }) => [key, label, ref, debit, credit, balance]),
  ).toEqual([
    ['2024-06-01-0', 'رصيد سابق', undefined, 50_000, 0, 50_000],
    ['2024-05-07-1', 'فاتورة', '2', 300, 0, 50_300],
    ['2024-05-07-2', 'راجع بضاعة', '3', 0, 20, 50_280],
    ['2024-05-07-3', 'ردّ نقدي للزبون', '3', 5, 0, 50_285],
    ['2024-05-07-4', 'فاتورة نهائية', '9', 4_000, 0, 54_285],
    ['2024-05-07-5', 'فاتورة', '4', 1, 0, 54_286],
  ])
})

it('tells of no debt while his credit pays a bill, though he gets goods and money back that day', () => {
  const at = (hour: number) => `2024-05-07T${hour}:00:00.000Z`
  // The payment from his balance and the entry that uses up the credit share a batch and an hour.
  // They are two sides of one event and cancel out in the balance.
  const spent = { batchId: 'spent', createdAt: at(12) }
  const rows = accountLines(
    [
      anInvoice({ id: 'bill', total: 390, createdAt: at(12) }),
      anInvoice({ id: 'back', type: 'return', total: 40, createdAt: at(13) }),
    ],
    [
      aPartyEntry({ id: 'ahead', amount: -500, createdAt: at(11) }),
      aPartyEntry({ ...spent, id: 'credit', amount: 390 }),
      aPartyEntry({ id: 'refund', amount: 110, createdAt: at(14) }),
    ],
    { payments: [aPayment({ ...spent, invoiceId: 'bill', amount: 390, fromBalance: true })] },
  )
  // The bill, the return and the refund come first: -500 + 390 - 40 + 110 = -40. The pair follows
  // with its credit side leading, -430 and back to -40. The other way round, the balance would
  // pass through 350 and show a debt that he never had.
  expect(rows.map(({ balance }) => balance)).toEqual([-500, -110, -150, -40, -430, -40])
})

it('shows a bill that was written late before what was paid on it that day', () => {
  const late = '2024-05-08T08:00:00.000Z'
  const documents = [
    anInvoice({ id: 'late', number: '2', total: 340, createdAt: late }),
    anInvoice({ id: 'timely', number: '1', total: 100, createdAt: '2024-05-07T08:00:00.000Z' }),
  ]
  // He holds 60 from 1 May, and the second entry spends it on the late bill.
  const credit = [
    aPartyEntry({ id: 'held', amount: -60, date: '2024-05-01' }),
    aPartyEntry({ id: 'spent', amount: 60, createdAt: late }),
  ]
  // All four were written at the same moment as the late bill, so the time of writing alone cannot
  // tell which of them belong before it.
  const payments = [
    aPayment({ id: 'cash', invoiceId: 'late', amount: 50, createdAt: late }),
    aPayment({ id: 'credit', invoiceId: 'late', amount: 60, fromBalance: true, createdAt: late }),
    aPayment({ id: 'next-day', invoiceId: 'late', amount: 30, date: '2024-05-08', createdAt: late }),
    aPayment({ id: 'on-timely', invoiceId: 'timely', amount: 40, createdAt: late }),
  ]
  // Debit less credit gives back the signed movement, which keeps the expected rows short.
  const read = (rows: ReturnType<typeof accountLines>) =>
    rows.map(({ ref, debit, credit, balance }) => [ref, debit - credit, balance])
  // The payment on the timely bill stays ahead of the late bill, and those on the late bill come
  // after it. The balance climbs to 340 + 60 = 400 before 50, 60 and 30 bring it down to 260. The
  // 30 is dated a day later and so comes last.
  expect(read(accountLines(documents, credit, { payments }))).toEqual([
    [undefined, -60, -60],
    ['1', 100, 40],
    ['1', -40, 0],
    ['2', 340, 340],
    [undefined, 60, 400],
    ['2', -50, 350],
    ['2', -60, 290],
    ['2', -30, 260],
  ])

  const purchase = aPurchase({
    supplierId: 's',
    date: '2024-05-07',
    createdAt: late,
    goodsTotal: 340,
    paid: 50,
  })
  // One purchase gives two rows here, the goods and what was paid with them, both carrying the
  // purchase's late time of writing. The goods must still come first, or the account would open at
  // -50.
  const supplierRows = supplierLedgerRows('s', [], [], [purchase])
  expect(read(accountLines([], supplierRows))).toEqual([
    [undefined, 340, 340],
    [undefined, -50, 290],
  ])
})

describe('a closing', () => {
  const documents = [anInvoice({ total: 100, date: '2024-05-03' })]
  const entries = [aPartyEntry({ amount: -70, date: '2024-05-01' })]
  const options = {
    payments: [aPayment({ amount: 60, date: '2024-05-03' })],
    closings: [aClosing({ invoiceIds: ['invoice-1'], entryIds: ['entry-1'] })],
  }

  // 100 - 70 - 60 = -30, hence a credit of 30. The count is 2 although three rows are folded,
  // because it counts distinct sources and a payment goes with its invoice.
  it('folds what it covers into their net', () => {
    const children = [
      { key: 'sub-e-entry-1' },
      { key: 'sub-invoice-1' },
      { key: 'sub-p-payment-1', credit: 60 },
    ]
    expect(accountLines(documents, entries, options)).toMatchObject([
      { href: '/closing?id=closing-1', debit: 0, credit: 30, count: 2, children },
    ])
  })

  it('leaves what is paid on them afterwards as a line of its own', () => {
    // Written at noon, between the two payments of 40 below. The earlier one is folded in, 100 -
    // 40 = 60, and the later one takes the balance on to 20.
    const closings = [aClosing({ invoiceIds: ['invoice-1'], createdAt: '2024-05-07T12:00:00.000Z' })]
    const payments = ['2024-05-07T10:00:00.000Z', '2024-05-07T14:00:00.000Z'].map((createdAt, at) =>
      aPayment({ id: `p${at}`, amount: 40, date: '2024-05-07', createdAt }),
    )
    const rows = accountLines(documents, [], { payments, closings })
    expect(rows.map(({ label, balance, count }) => [label, balance, count])).toEqual([
      ['فاتورة نهائية', 60, 1],
      ['دفعة', 20, undefined],
    ])
  })

  it('lists the documents of one day as they were made', () => {
    const [morning, evening] = ['08', '18'].map((hour) => `2024-05-03T${hour}:00:00.000Z`)
    const ofOneDay = [
      anInvoice({ id: 'a', date: '2024-05-03', createdAt: evening }),
      anInvoice({ id: 'b', date: '2024-05-03', createdAt: morning }),
    ]
    // The closing names 'a' first, but the folded rows are sorted by time like the statement
    // itself, so 'b' from the morning leads.
    const [row] = accountLines(ofOneDay, [], { closings: [aClosing({ invoiceIds: ['a', 'b'] })] })
    expect(row?.children?.map(({ invoiceId }) => invoiceId)).toEqual(['b', 'a'])
  })

  it('is not shown where all that it covers lies outside the window', () => {
    // The window is applied to the movements before they are folded, so a closing that has none
    // left makes no row, whatever its own date.
    const later = { ...options, window: { from: '2024-05-04' } }
    expect(
      accountLines(documents, entries, { ...later, opening: { amount: 0, date: '2024-05-04' } }),
    ).toEqual([])
    // The opening row carries only a balance, with debit and credit at zero. An opening of 0, as
    // above, adds no row at all.
    expect(
      accountLines(documents, entries, { ...later, opening: { amount: -30, date: '2024-05-04' } }),
    ).toEqual([
      { key: 'opening', date: '2024-05-04', label: 'رصيد ما قبل الفترة', debit: 0, credit: 0, balance: -30 },
    ])
  })
})

// Where the bank account is no longer found, the label falls back to the bare word for a payment
// and paidWords names the method instead. With three decimals, 490,000 + 510,000 is shown as
// 1,000. The 'lowered' group has one payment left, so no larger sum is mentioned, although
// groupAmount is higher. Ids are encoded in links.
it.each([
  {
    paid: 'into a bank',
    fields: { id: 'a&b' },
    ...{ label: 'دفعة · تحويل · الوحدة', words: '', href: '/voucher?id=a%26b' },
  },
  {
    paid: 'with others in one sum, into a bank since removed',
    fields: { bankAccountId: 'gone', groupId: 'g', amount: 490_000 },
    ...{ label: 'دفعة', words: 'من 1,000 تحويل', href: '/voucher?group=g' },
  },
  {
    paid: 'in one sum of which nothing else stands any more',
    fields: { bankAccountId: 'gone', groupId: 'lowered', amount: 160_000, groupAmount: 180_000 },
    ...{ label: 'دفعة', words: 'تحويل', href: '/voucher?group=lowered' },
  },
  {
    paid: 'from credit',
    fields: { fromBalance: true },
    ...{ label: 'دفعة', words: 'من الرصيد', href: '/invoice?id=invoice-1' },
  },
])('names and links a payment $paid', ({ fields, label, words, href }) => {
  const paidBy = {
    paymentMethods: [{ id: 'bank', label: 'تحويل' }],
    bankAccounts: [{ id: 'b', name: 'الوحدة' }],
  }
  // Its invoice is not among the documents, so it makes no row of its own, yet it still counts
  // towards the sum of group 'g'.
  const another = aPayment({ id: 'another', invoiceId: 'another', groupId: 'g', amount: 510_000 })
  const payments = [aPayment({ method: 'bank', bankAccountId: 'b', ...fields }), another]
  // Row 0 is the invoice itself.
  const line = accountLines([anInvoice()], [], { payments, paidBy })[1]
  expect(line).toMatchObject({ label, href })
  expect(paidWords(line ?? {}, 3)).toBe(words)
})

it("ends on the customer's balance, on whatever day it begins and whatever was closed", () => {
  const date = fc.integer({ min: 1, max: 9 }).map((day) => `2024-05-0${day}`)
  // Documents get their places as ids, so these ids may also point at none, and two closings may
  // name the same invoice.
  const invoiceId = fc.nat(5).map(String)
  const books = fc.record({
    documents: fc.array(
      fc.record({ date, total: fc.nat(900), type: fc.constantFrom('sale', 'return', 'quote') }),
    ),
    payments: fc.array(fc.record({ date, invoiceId, amount: fc.nat(900) }).map(aPayment)),
    entries: fc.array(fc.record({ date, amount: fc.integer({ min: -900, max: 900 }) }).map(aPartyEntry)),
    closings: fc.array(fc.record({ date, invoiceIds: fc.array(invoiceId) }).map(aClosing), { maxLength: 2 }),
  })
  fc.assert(
    fc.property(books, date, ({ documents, payments, entries, closings }, from) => {
      const invoices = documents.map((fields, place) => anInvoice({ ...fields, id: String(place) }))
      // What came before the first day is brought in as one figure, and the window keeps the same
      // movements from being counted again.
      const opening = { date: from, amount: balanceBefore(invoices, entries, payments, from) }
      const rows = accountLines(invoices, entries, { payments, closings, opening, window: { from } })
      // toBe tells 0 from -0, so a negative zero on one side alone would fail here.
      expect(accountOwed(rows)).toBe(customerBalance(deriveAll(invoices, payments), entries))
    }),
  )
})

it("reads a supplier's entries, payments and purchases as one account", () => {
  const supplierId = 'supplier-1'
  // The second entry has the supplier's id but is a customer's, and the second expense names no
  // supplier, so both are left out. Of the purchase, 500 for goods is owed, not the total of 560.
  const rows = supplierLedgerRows(
    supplierId,
    [aPartyEntry({ party: 'supplier', kind: 'bill', amount: 100 }), aPartyEntry({ partyId: supplierId })],
    [anExpense({ supplierId, amount: 30 }), anExpense()],
    [
      aPurchase({ id: 'part', supplierId, serial: 7, goodsTotal: 500, total: 560, paid: 200 }),
      aPurchase({ id: 'open', supplierId, serial: undefined, goodsTotal: 40, paid: 0 }),
    ],
  )
  expect(rows.map(({ id, amount, note, href }) => [id, amount, note, href])).toEqual([
    ['entry-1', 100, undefined, undefined],
    ['x-expense-1', -30, undefined, '/voucher?expense=expense-1'],
    ['p-part', 500, 'فاتورة شراء 7', '/purchases?id=part'],
    ['pp-part', -200, 'مدفوع مع الوارد', '/purchases?id=part'],
    ['p-open', 40, 'فاتورة شراء', '/purchases?id=open'],
  ])
  // 100 - 30 + 500 - 200 + 40 = 410. The open purchase has no payment row, since nothing was paid
  // with it.
  expect(accountOwed(accountLines([], rows))).toBe(410)
})

it("tells by which numbers a supplier's bill is found, and what was billed and paid in his currency", () => {
  const inDollars = { supplierId: 's', currency: 'USD', rate: 5 }
  const bill = aPurchase({
    ...inDollars,
    serial: 7,
    supplierRef: 'INV-44',
    owedForeign: 100,
    goodsTotal: 500,
  })
  const atHome = aPurchase({ id: 'home', supplierId: 's', serial: undefined, date: '2024-05-08' })
  const payment = anExpense({ ...inDollars, date: '2024-05-09', amountForeign: 40, amount: 200 })
  const lines = accountLines([], supplierLedgerRows('s', [], [payment], [bill, atHome]))
  // Foreign amounts agree with the home ones at rate 5: 100 for 500 billed, 40 for 200 paid. A
  // purchase without numbers still has an empty object, while a payment has none. toEqual passes
  // over keys that are undefined.
  expect(lines.map(({ numbers, foreign }) => [numbers, foreign])).toEqual([
    [
      { ours: '7', his: 'INV-44' },
      { currency: 'USD', rate: 5, amountForeign: 100 },
    ],
    [{}, undefined],
    [undefined, { currency: 'USD', rate: 5, amountForeign: 40 }],
  ])
})
