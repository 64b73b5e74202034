/** The views that need nothing but the books, read without a component. */

import { JOURNAL_COLLECTIONS } from '@/core/accounting/journal/journalOfLedger'
import { COLLECTIONS } from '@/core/books'
import { anExpenseSchedule } from '@/core/expenses/testing/fixtures'
import { anExpense } from '@/core/money/testing/fixtures'
import {
  aClaim,
  aContract,
  aFundStatement,
  aHold,
  aProject,
  aTranche,
} from '@/core/projects/testing/fixtures'
import {
  aClosing,
  aCustomer,
  anInvoice,
  aPartyEntry,
  aPayment,
  aSupplier,
} from '@/core/sales/testing/fixtures'
import { DEFAULT_SETTINGS } from '@/core/settings/settings'
import { anEmployee, anHrFile } from '@/core/staff/testing/fixtures'
import { aProduct, aPurchase } from '@/core/stock/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { getData, publishData, replaceData } from '@/store/state/snapshot'
import { useDocumentRows } from './documents'
import { useFundSpend, useFundStatement, useFundStatements, useLowFunds } from './funds'
import { useAdvance, useHeld, useHoldIndex } from './holds'
import {
  useInvoice,
  useInvoiceSearch,
  useInvoices,
  useInvoicesBetween,
  useInvoicesById,
  useMovementDocuments,
} from './invoices'
import { useCustomerLedger, useDebtors, useSupplierBalances, useSupplierLedger } from './parties'
import { useBudgetWarning, useOverdueTranches, useProjectFigures } from './projects'
import { useDueExpenses, useSchedulePlan } from './schedules'
import { useEmployees } from './staff'
import { useJournal, useTrialBalance } from './statements'
import { useVariantSales } from './styles'
import { useCostScope, useOnTheWay, usePaidWithPurchases, useToday, useUncollected } from './takings'

/**
 * Publishes small books into the store and reads the views back with `read`, so the expected
 * figures can be worked out by hand from the fixtures. The books are emptied before each test, a
 * `describe` lays its own lists on top, and `publishData` then changes just the lists it names.
 * Undefined stands for a list that still loads, while an empty list, null or 0 means that nothing
 * was found. Where a test compares with `toBe`, the view must hand back the same object, not
 * merely an equal one.
 */
const DAY = '2024-05-07'

/**
 * Lets undefined through, so that a list which still loads cannot pass for an empty one.
 */
const idsOf = (rows: readonly { id: string }[] | undefined) => rows?.map(({ id }) => id)

// Runs before the hooks inside each `describe`, so what they publish lands in empty books.
beforeEach(() => replaceData({}))

it('tells loading from none', () => {
  // A function, because the same five questions are put again after the lists arrive.
  const asked = () => [
    useInvoices.read(),
    useInvoice.read('gone'),
    useSchedulePlan.read('gone'),
    useDebtors.read(),
    useVariantSales.read(30)?.pieces,
  ]
  expect(asked()).toEqual([undefined, undefined, undefined, undefined, undefined])
  // A missing date, a blank search and an empty id can be answered without any books, so they must
  // not look like loading.
  expect([useInvoicesBetween.read('', DAY), useInvoiceSearch.read('  '), useInvoice.read('')]).toEqual([
    [],
    [],
    null,
  ])

  publishData({ invoices: [], expenseSchedules: [], customers: [], styles: [], stockMoves: [] })
  // Without the catalogue, each size would show as sold out.
  expect(useVariantSales.read(30)).toBeUndefined()
  publishData({ catalog: [] })
  // The answers are now real ones: empty lists, null for an unknown id, and 0 pieces sold.
  expect(asked()).toEqual([[], null, null, [], 0])
})

describe('sales', () => {
  // He bought `a` and `b`, for 10,000 each, and brought back `c`. Nothing is paid on `a`; `b` has
  // 5,000 left after 4,000 in cash and 1,000 of credit; `c` is still worth 1,500 after a refund of
  // 500. The entry of -300 is credit on his account. The sums in the tests below start from these
  // figures.
  beforeEach(() =>
    publishData({
      customers: [aCustomer()],
      invoices: [
        anInvoice({ id: 'a', date: '2024-05-01' }),
        anInvoice({ id: 'b' }),
        anInvoice({ id: 'c', type: 'return', total: 2_000, date: '2024-05-08' }),
      ],
      payments: [
        aPayment({ id: 'cash', invoiceId: 'b', amount: 4_000 }),
        aPayment({ id: 'credit', invoiceId: 'b', amount: 1_000, fromBalance: true, date: '2024-05-06' }),
        aPayment({ id: 'refund', invoiceId: 'c', amount: 500, method: 'card' }),
      ],
      entries: [aPartyEntry({ amount: -300 })],
    }),
  )

  it('cuts a list after sorting it, and a search before', () => {
    expect(idsOf(useInvoices.read(2))).toEqual(['c', 'b'])
    // The search takes the first two matches as they are stored, `a` and `b`, and sorts only
    // those, so `c` is left out although it is the newest.
    expect(idsOf(useInvoiceSearch.read(' سكر ', 2))).toEqual(['b', 'a'])
    // The order asked for is kept; a repeated id counts once and an unknown one is passed over.
    expect(idsOf(useInvoicesById.read(['b', 'a', 'b', 'gone']))).toEqual(['b', 'a'])
  })

  it('calls a customer by his present name in lists, and finds him by both', () => {
    publishData({ expenses: [] })
    // Read once before the rename, so that the new name has to reach rows that were already built.
    // Without the expenses published above, this view would answer undefined.
    useDocumentRows.read(true)
    publishData({ customers: [aCustomer({ name: 'شركة النخيل' })] })
    const [newest] = useInvoices.read(1) ?? []
    expect(newest?.customerName).toBe('شركة النخيل')
    // A different limit must still give the same record object, not a fresh copy under the new
    // name.
    expect(useInvoices.read(3)?.[0]).toBe(newest)
    expect(useDocumentRows.read(true)?.map(({ subtitle }) => subtitle)).toContain('شركة النخيل')
    expect(['النخيل', 'سالم'].map((text) => useInvoiceSearch.read(text)?.length)).toEqual([3, 3])
    // Read by itself, the invoice keeps the name that it was stored with.
    expect(useInvoice.read('c')?.invoice.customerName).toBe('سالم')
  })

  it('counts spent credit as paid, but not as collected', () => {
    // The credit is dated 6 May and so comes before the cash, although it was published after it.
    expect(useInvoice.read('b')).toMatchObject({
      invoice: { paid: 5_000 },
      payments: [{ id: 'credit' }, { id: 'cash' }],
    })
    // This is what `b` still lacks: 10,000 less 5,000. The date of `a` lies before the range, and
    // the return adds nothing.
    expect(useUncollected.read(DAY, '2024-05-31')).toBe(5_000)
    // `useToday` goes by the real date, so the payments and one entry are moved to it.
    const date = isoDay()
    const { payments = [] } = getData()
    publishData({
      payments: payments.map((payment) => ({ ...payment, date })),
      entries: [aPartyEntry({ amount: -300, date }), aPartyEntry({ id: 'old', amount: -300 })],
    })
    // The 4,000 in cash and the 300 paid on account today. The spent credit of 1,000 is not new
    // money, the refund is not taken off here, and the entry `old` keeps its earlier date.
    expect(useToday.read()?.collected).toBe(4_300)
  })

  it("agrees on a customer's debt in the list and on his page", () => {
    // 10,000 on `a` and 5,000 on `b`, less the 1,500 left of the return and the 300 of credit,
    // make 13,200.
    expect(useDebtors.read()).toMatchObject([{ remaining: 13_200, invoiceCount: 2 }])
    expect(useCustomerLedger.read('customer-1')).toMatchObject({ owed: 13_200, credit: 300 })
  })

  it('offers to give back on a return no more than he has left of its worth', () => {
    // Nothing can be given back yet: he owes 15,000 on the two sales, far more than the return is
    // worth.
    expect(useInvoice.read('c')?.invoice.due).toBe(0)
    // What is still open on each sale. Paying exactly this leaves him with credit alone.
    const rest = { a: 10_000, b: 5_000 }
    const paid = Object.entries(rest).map(([id, amount]) => aPayment({ id, invoiceId: id, amount }))
    publishData({ payments: [...(getData().payments ?? []), ...paid] })
    const spent = aPartyEntry({ id: 'spent', amount: 1_000 })
    // The limit is the return's own rest, 2,000 less the 500 refunded; his other 300 of credit
    // does not raise it.
    expect(useInvoice.read('c')?.invoice.due).toBe(1_500)
    publishData({ entries: [spent, aPartyEntry({ amount: -300 })] })
    // He had 1,800 of credit in all and spent 1,000 of it, so 800 is left, which is now less than
    // the return's 1,500.
    expect(useInvoice.read('c')?.invoice.due).toBe(800)
    expect(useMovementDocuments.read(1)).toMatchObject([{ id: 'c', due: 800 }])
  })

  it('spends the worth of his older returns first', () => {
    const back = { type: 'return', total: 1_000 } as const
    // These lists replace the earlier ones. The payments published before belong to `b` and `c`,
    // which are gone, so they do not count here.
    publishData({
      invoices: [anInvoice({ id: 'old', ...back, date: '2024-05-01' }), anInvoice({ id: 'new', ...back })],
      entries: [aPartyEntry({ id: 'spent', amount: 700 })],
    })
    // Of 2,000 in returns 700 is spent, which leaves 1,300: the newer return keeps its full 1,000
    // and the older one has 300.
    expect(useMovementDocuments.read(2)?.map(({ id, due }) => [id, due])).toEqual([
      ['new', 1_000],
      ['old', 300],
    ])
    expect(['new', 'old'].map((id) => useInvoice.read(id)?.invoice.due)).toEqual([1_000, 300])
  })

  it('takes a card refund off the money on the way', () => {
    const { invoices } = getData()
    // The payment itself says 500; it becomes -500 because it belongs to a return. Without the
    // invoices there can be no answer.
    publishData({ settlements: [], invoices: undefined })
    expect(useOnTheWay.read()).toBeUndefined()
    publishData({ invoices })
    expect(useOnTheWay.read()).toMatchObject({
      pending: [{ amount: -500, who: 'سالم' }],
      late: false,
      lateDays: 5,
    })
  })

  it('builds the journal once all of its lists are there, and again only for its own inputs', () => {
    const empty = Object.fromEntries(JOURNAL_COLLECTIONS.map((name) => [name, []]))
    // The order of the spreads matters: lists published earlier win over the empty ones, and
    // `manualEntries` comes last, so that this one missing list holds back the trial balance.
    publishData({ ...empty, ...getData(), manualEntries: undefined })
    expect(useTrialBalance.read()).toBeUndefined()
    publishData({ manualEntries: [] })
    const journal = useJournal.read()
    // Neither the cheques nor the next number goes into the journal, so the object built before
    // must come back.
    publishData({ cheques: [], settings: { ...DEFAULT_SETTINGS, nextNumber: 9 } })
    expect(useJournal.read()).toBe(journal)
    // Opening balances do go into it, and their entry stands first.
    publishData({
      settings: { ...DEFAULT_SETTINGS, opening: { date: '2024-01-01', cash: 5_000, bank: 0, stock: 0 } },
    })
    expect(useJournal.read()?.[0]?.id).toBe('opening:shop')
  })
})

it('shows no balance of half an account, and the same one in the list and on the page', () => {
  const bought = aPurchase({ supplierId: 'supplier-1', goodsTotal: 500, paid: 200 })
  const balances = () => [
    useSupplierBalances.read()?.get('supplier-1'),
    useSupplierLedger.read('supplier-1')?.owed,
  ]
  publishData({
    suppliers: [aSupplier()],
    purchases: [bought],
    expenses: [anExpense({ supplierId: 'supplier-1', amount: 50 }), anExpense({ id: 'rent' })],
  })
  // The party entries are still missing. A balance without them would be wrong, so both views hold
  // it back.
  expect(balances()).toEqual([undefined, undefined])
  publishData({ entries: [aPartyEntry({ party: 'supplier', amount: -30 })] })
  // 500 of goods less 200 paid, 50 spent through an expense and 30 on account leave 220. The
  // expense `rent` names no supplier and does not count.
  expect(balances()).toEqual([220, 220])
  publishData({ purchases: [{ ...bought, paid: 500 }] })
  // With the goods fully paid, the 50 and the 30 are paid ahead, hence the minus.
  expect(balances()).toEqual([-80, -80])
})

it("counts a purchase's extras as paid today, and of its goods what was paid", () => {
  const bought = aPurchase({ date: isoDay(), goodsTotal: 100, extrasTotal: 20, paid: 50 })
  publishData({ purchases: [bought, aPurchase({ id: 'old', paid: 9 })] })
  // 20 of extras and 50 paid on the goods. No sales are published, and `toEqual` passes over
  // undefined fields, so no other figure may have a value.
  expect(useToday.read()).toEqual({ today: isoDay(), purchasesPaid: 70 })
  // The same 70, split by where it went. The purchase `old` lies outside the day.
  expect(usePaidWithPurchases.read(isoDay(), isoDay())).toEqual({ goods: 20, suppliers: 50 })
})

it('keeps the cost scope through a sale, and renews it when a product begins to be stocked', () => {
  publishData({ catalog: [aProduct(), aProduct({ id: 'advice', trackStock: false })] })
  const scope = useCostScope.read()
  // A sale changes the stock count but not which products are stocked, so the scope must stay the
  // same object.
  publishData({ catalog: [aProduct({ stock: 9 }), aProduct({ id: 'advice', trackStock: false })] })
  expect(useCostScope.read()).toBe(scope)
  // Without `trackStock: false` this product counts as stocked, which the old scope did not know.
  publishData({ catalog: [aProduct({ id: 'advice' })] })
  expect(useCostScope.read().stocked?.('advice')).toBe(true)
})

describe('the list of documents', () => {
  // Receipt 4 is spread over two payments and an entry, held together by the group `g`; the group
  // `h` has an entry alone. The payment `unprinted` has no number and gets no line.
  beforeEach(() =>
    publishData({
      invoices: [anInvoice({ id: 'a/1' })],
      payments: [
        aPayment({ id: 'p1', invoiceId: 'a/1', groupId: 'g', amount: 30, receiptNumber: 4 }),
        aPayment({ id: 'p2', groupId: 'g', amount: 20, receiptNumber: 4 }),
        aPayment({ id: 'p3', amount: 7, payoutNumber: 1, date: '2024-05-08' }),
        aPayment({ id: 'unprinted' }),
      ],
      entries: [
        aPartyEntry({ groupId: 'g', amount: -10, receiptNumber: 4 }),
        aPartyEntry({ id: 'ahead', groupId: 'h', amount: -5, receiptNumber: 5 }),
      ],
      expenses: [anExpense({ id: 'x', payoutNumber: 2, amount: 9 })],
      closings: [aClosing({ id: 'his', serial: 1 }), aClosing({ id: 'ours', serial: 2, party: 'supplier' })],
    }),
  )

  it('has one line for a whole collection', () => {
    // The group `g` adds up to 30 + 20 + 10 = 60. Ids are escaped in the links, as the slash in
    // `a/1` shows.
    expect(useDocumentRows.read(true)?.map(({ kind, amount, href }) => [kind, amount, href])).toEqual([
      ['payout', 7, '/voucher?id=p3'],
      ['closing', 0, '/closing?id=his'],
      ['closing', 0, '/closing?id=ours'],
      ['sale', 10_000, '/invoice?id=a%2F1'],
      ['receipt', 60, '/voucher?group=g'],
      ['receipt', 5, '/voucher?group=h'],
      ['payout', 9, '/voucher?expense=x'],
    ])
  })

  it('hides what concerns suppliers from a cashier', () => {
    // The closing with a supplier and the voucher of the expense are gone; the payout `p3` is a
    // payment and stays.
    expect(useDocumentRows.read(false)?.map(({ key }) => key)).toEqual([
      'r-p3',
      'cl-his',
      'i-a/1',
      'r-g',
      'r-h',
    ])
  })
})

it('waits for the settings before it calls an expense due, and passes over a schedule that cannot run', () => {
  // The two schedules differ only in their id, so it is the slash that keeps `a/b` from running.
  const schedules = ['rent', 'a/b'].map((id) => anExpenseSchedule({ id, startsOn: isoDay() }))
  publishData({ expenseSchedules: schedules, expenses: [], trail: [] })
  expect(useDueExpenses.read()).toBeUndefined()
  publishData({ settings: DEFAULT_SETTINGS })
  expect(useDueExpenses.read()).toMatchObject([{ scheduleId: 'rent', state: 'due' }])
  expect(useSchedulePlan.read('a/b')).toEqual([])
})

it('lists those at work first, each with his private file', () => {
  // By name alone the one who left would come first, so this order shows that being at work counts
  // before the name.
  publishData({
    employees: [
      anEmployee({ id: 'left', name: 'أحمد', active: false }),
      anEmployee({ id: 'here', name: 'يوسف' }),
    ],
    hrFiles: [anHrFile({ employeeId: 'here', nationalId: '119900123456' })],
  })
  expect(useEmployees.read()).toMatchObject([{ id: 'here', nationalId: '119900123456' }, { id: 'left' }])
})

describe('projects', () => {
  const PROJECT = 'project-1'
  const contracting = { ...DEFAULT_SETTINGS, businessType: 'contracting' } as const

  // Every list is there but empty, so that a view which answers undefined below does so because of
  // the list the test takes away.
  const noRows = Object.fromEntries(COLLECTIONS.map((name) => [name, []]))

  beforeEach(() => publishData({ ...noRows, projects: [aProject({ funding: 'client' })] }))

  it('finds retention on a line and in a row', () => {
    publishData({
      invoices: [
        aClaim(10_000, 500, { id: 'lined' }),
        anInvoice({ id: 'plain' }),
        anInvoice({ id: 'rowed' }),
      ],
      projectHolds: [aHold({ invoiceId: 'rowed', amount: 70 }), aHold({ id: 'orphan', invoiceId: 'gone' })],
    })
    // One amount is a line of the claim, the other a row of its own. `plain` has neither, and the
    // row whose invoice is gone is passed over.
    expect(Object.fromEntries(useHoldIndex.read().retention)).toEqual({ lined: 500, rowed: 70 })
    expect(useHeld.read({ customerId: 'customer-1' })?.held).toBe(570)
    expect(useHeld.read({})).toBeUndefined()
  })

  it('warns before a budget is overrun', () => {
    publishData({
      contracts: [aContract({ budget: { other: 10_000 } })],
      expenses: [anExpense({ projectId: PROJECT, amount: 8_000 })],
    })
    // 8,000 and 2,000 reach the budget of 10,000 exactly, which is still allowed; 5,000 would
    // overrun it by 3,000, hence the 3 in the text.
    expect(useBudgetWarning.read(PROJECT, 'other', 2_000)).toBeNull()
    expect(useBudgetWarning.read(PROJECT, 'other', 5_000)).toContain('3')
  })

  it('gives no figure of a project while a list that it is made of loads', () => {
    const project = aProject({ id: PROJECT })
    const asked = () => [useProjectFigures.read(project), useAdvance.read(project)]
    // `expect.anything()` refuses null and undefined, so both views must have answered before the
    // list is taken away.
    expect(asked()).toEqual([expect.anything(), expect.anything()])
    publishData({ projectHolds: undefined })
    expect(asked()).toEqual([undefined, undefined])
  })

  it('watches tranches and funds only where payment plans are on', () => {
    publishData({
      tranches: [aTranche({ dueOn: addDays(isoDay(), -1) })],
      expenses: [anExpense({ projectId: PROJECT })],
    })
    // The tranche was due yesterday and the project has spent money it never received, yet neither
    // is reported under the default settings.
    expect([useOverdueTranches.read(), useLowFunds.read()]).toEqual([[], []])
    publishData({ settings: contracting })
    expect(useOverdueTranches.read()).toHaveLength(1)
    expect(useLowFunds.read()).toMatchObject([{ overspent: true }])
  })

  it('speaks of what is left in a fund once it has received money', () => {
    // No money has come into the fund, so even a large amount brings neither a rest nor a warning.
    expect(useFundSpend.read(PROJECT, 99_000)).toEqual({ warning: null })
    publishData({
      entries: [aPartyEntry({ id: 'batch', projectId: PROJECT, amount: -50_000 })],
      projectHolds: [aHold({ kind: 'fund', entryId: 'batch', amount: 50_000 })],
    })
    // The hold marks the entry's 50,000 as fund money through `entryId`. Spending 99,000 would go
    // beyond it.
    expect(useFundSpend.read(PROJECT, 99_000)).toEqual({ left: 50_000, warning: expect.any(String) })
    // The costs that still load may have used it up.
    publishData({ expenses: undefined })
    expect(useFundSpend.read(PROJECT, 99_000)).toEqual({ warning: null })
  })

  it('still lists a fund statement whose invoice was deleted', () => {
    const statements = [
      aFundStatement({ number: 1, invoiceId: undefined }),
      aFundStatement({ id: 'later', number: 2, invoiceId: 'gone' }),
    ]
    publishData({ fundStatements: statements })
    // The later number comes first. A statement that never had an invoice is no orphan; one that
    // names a missing invoice is.
    expect(useFundStatements.read(PROJECT)?.map(({ orphan }) => orphan)).toEqual([true, false])
  })

  it('makes the statement to date of a project on client money, and of no other', () => {
    publishData({ projects: [aProject({ funding: 'client' }), aProject({ id: 'fixed' })] })
    expect(useFundStatement.read(`running:${PROJECT}`)).toMatchObject({ number: 0, projectId: PROJECT })
    // Null covers a project that is not on client money, an unknown project and an unknown
    // statement. While the projects load, the answer is undefined instead.
    expect(['running:fixed', 'running:gone', 'gone'].map((id) => useFundStatement.read(id))).toEqual([
      null,
      null,
      null,
    ])
    publishData({ projects: undefined })
    expect(useFundStatement.read('running:fixed')).toBeUndefined()
  })
})
