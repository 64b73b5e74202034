/*
 * Pins the journal that `journalOfLedger` derives from whole books of records. Most tests are
 * tables: each case builds small books from fixtures, and `expectPostings` compares the entries it
 * names, account by account, with signed amounts. The rest look at what single entries cannot
 * show: balances after several days, the order of entries, what closed drawers lack or have over,
 * and whether an unchanged ledger gives back the same journal. The records declared at the head of
 * a group are shared by its cases, so changing an amount there changes several expected results.
 */
import { balanceSheet } from '@/core/accounting/statements/balanceSheet'
import { balancesOf } from '@/core/accounting/testing/laws'
import {
  aCategory,
  aManualEntry,
  aManualLine,
  anExpense,
  aSettlement,
  aShift,
  aTransfer,
} from '@/core/money/testing/fixtures'
import type { PartyEntry } from '@/core/parties/partyEntry'
import {
  aBillFor,
  aClaim,
  aHold,
  aRelease,
  aSiteIssue,
  aSubClaim,
  movesFor,
} from '@/core/projects/testing/fixtures'
import { anInvoice, anInvoiceLine, aPartyEntry, aPayment, aSupplier } from '@/core/sales/testing/fixtures'
import { aPurchase, aStockMove } from '@/core/stock/testing/fixtures'
import { isoTime } from '@/core/values/days'
import { netDebit, unbalanced } from './journalEntry'
import { journalOfLedger, type Ledger } from './journalOfLedger'

/**
 * `posts` goes from the id of an entry to its accounts and their net amounts, and `what` completes
 * the title of the test.
 */
type Case = { what: string; books: Ledger; posts: Record<string, Record<string, number>> }

/** The named entries as they are posted: a debit above zero, a credit below. */
function expectPostings({ books, posts }: Case) {
  // Entries that a case does not name are passed over, so the books may hold a sale only because a
  // payment needs it. A named entry that is not posted still fails, since its key is then missing
  // from the result.
  const journal = journalOfLedger(books).filter(({ id }) => id in posts)
  const posted = journal.map(({ id, lines }) => [
    id,
    Object.fromEntries(lines.map((line) => [line.accountId, netDebit(line)])),
  ])
  // A line of 0 would show up here as an extra key. So this also checks that accounts an entry
  // leaves unchanged, such as custody in a plain advance, get no line.
  expect(Object.fromEntries(posted)).toEqual(posts)
}

const sale = anInvoice({ id: 's', total: 1_000 })
/**
 * Sells for 1,000 and costs 600.
 */
const goods = anInvoiceLine({ qty: 2, unitPrice: 500, costAtSale: 300 })
/**
 * Of its cost of 90, 20 is absorbed cost and came out of no stock. So a sale takes 70 from
 * inventory and 20 from `absorbedCosts`.
 */
const dish = anInvoiceLine({ unitPrice: 200, costAtSale: 90, recipe: { uses: [], absorbed: 20 } })
/**
 * On a supplier's account a sum above zero raises what the business owes him, so the signs run
 * opposite to a customer's.
 */
const onSupplier = (fields: Partial<PartyEntry>) => aPartyEntry({ party: 'supplier', ...fields })

describe('sales', () => {
  // The sale comes to 1,200 less 200, so 10% tax is 100 and the customer owes 1,100; its cost is
  // 600 + 90. In the return the dish is not restocked, so only 600 goes back to inventory and the
  // 90 stays a cost. The app's commission is estimated at the earlier rate, 20% of 1,000. When the
  // payout shows a fee of 210, that is posted in full and the estimate of 200 is reversed, which
  // leaves 210 as the cost.
  it.each<Case>([
    {
      what: 'a sale, net of its discount and tax, and its cost',
      books: {
        invoices: [
          anInvoice({ id: 's', items: [goods, dish], discount: { mode: 'amount', value: 200 }, taxRate: 10 }),
        ],
      },
      posts: {
        'invoice:s': {
          receivable: 1_100,
          cogs: 690,
          salesRevenue: -1_000,
          salesTax: -100,
          inventory: -670,
          absorbedCosts: -20,
        },
      },
    },
    {
      what: 'a return, of which only what is restocked stops being a cost',
      books: {
        invoices: [
          anInvoice({ id: 'r', type: 'return', items: [goods, { ...dish, restock: false }], taxRate: 10 }),
        ],
      },
      posts: {
        'return:r': { salesReturns: 1_200, salesTax: 120, inventory: 600, receivable: -1_320, cogs: -600 },
      },
    },
    {
      what: 'a claim as earned in full, and the release of its retention as no revenue',
      books: { invoices: [aClaim(1_000, 50, { id: 'c' }), aRelease(50, { id: 'r' })] },
      posts: {
        'invoice:c': { receivable: 950, retentionReceivable: 50, salesRevenue: -1_000 },
        'invoice:r': { receivable: 50, retentionReceivable: -50 },
      },
    },
    {
      what: 'a refund to a card against the money on the way, and the payout less its fee',
      books: {
        invoices: [anInvoice({ id: 'r', type: 'return' })],
        payments: [aPayment({ id: 'p', invoiceId: 'r', method: 'card', amount: 200 })],
        settlements: [aSettlement({ id: 'x', gross: 800, fee: 8, bankAccountId: 'b1' })],
      },
      posts: {
        'payment:p': { receivable: 200, cardClearing: -200 },
        'settlement:x': { 'bank:b1': 792, cardFee: 8, cardClearing: -800 },
      },
    },
    {
      what: 'an app’s commission as an estimate, until the payout tells the true one',
      books: {
        settings: { railTerms: { 'app-a': { rate: 0.3, history: [{ until: '2024-06-01', rate: 0.2 }] } } },
        invoices: [sale],
        payments: [aPayment({ id: 'p', invoiceId: 's', method: 'app-a', amount: 1_000 })],
        settlements: [
          aSettlement({ id: 'x', rail: 'app-a', method: 'cash', gross: 1_000, fee: 210, paymentIds: ['p'] }),
        ],
      },
      posts: {
        'payment:p:commission': { appCommission: 200, appCommissionDue: -200 },
        'settlement:x': { cash: 790, appCommission: 210, 'money:app-a': -1_000 },
        'settlement:x:commission': { appCommissionDue: 200, appCommission: -200 },
      },
    },
  ])('posts $what', expectPostings)

  it('posts nothing for a quote, its payment, or the payment of a deleted sale', () => {
    const payments = [aPayment({ invoiceId: 'q' }), aPayment({ id: 'orphan', invoiceId: 'gone' })]
    // Compares the whole journal, so a payment without its sale may not turn up in suspense
    // either.
    expect(journalOfLedger({ invoices: [anInvoice({ id: 'q', type: 'quote' })], payments })).toEqual([])
  })
})

describe('customers’ accounts', () => {
  // Below zero is in the customer's favour. The project matters once it has a fund: money received
  // before that stays an advance.
  const advance = aPartyEntry({ id: 'advance', amount: -300, date: '2024-05-01', projectId: 'villa' })
  // Shares its batch with `fromCredit`. That is how the entry that takes the credit and the
  // payment that uses it are found to be one movement and posted as one voucher, under the
  // payment's id.
  const spent = aPartyEntry({ id: 'spent', amount: 200, batchId: 'batch' })
  const fromCredit = aPayment({ id: 'p', invoiceId: 's', amount: 200, fromBalance: true, batchId: 'batch' })
  // Names the entry that brought the money and the project it is for. The first makes `fundMoney`
  // custody, the second lets spending on that project draw on custody first.
  const fund = [aHold({ kind: 'fund', entryId: 'fund', projectId: 'villa' })]
  const fundMoney = aPartyEntry({ id: 'fund', amount: -150, date: '2024-05-02' })

  // The old debt is listed last but dated first, so the entries must be sorted: 100 owed and 300
  // received leave 200 as an advance. With the fund, the customer stands at 300 advance and 150
  // custody; the 200 spent on the villa empties custody and takes the other 50 from the advance.
  // Where only one half of a batch is left, suspense stands in for the other: the payment alone
  // debits it by 200, the entry alone credits it by 200.
  it.each<Case>([
    {
      what: 'money on account against an old debt first, the rest as an advance',
      books: {
        entries: [advance, aPartyEntry({ id: 'old', kind: 'opening', amount: 100, date: '2024-01-01' })],
      },
      posts: {
        'entry:old': { receivable: 100, openingEquity: -100 },
        'entry:advance': { cash: 300, receivable: -100, customerCredit: -200 },
      },
    },
    {
      what: 'a debt forgiven as no credit of his',
      books: { entries: [aPartyEntry({ id: 'e', kind: 'adjustment', amount: -40 })] },
      posts: { 'entry:e': { adjustments: 40, receivable: -40 } },
    },
    {
      what: 'credit spent on a sale without moving money',
      books: { invoices: [sale], payments: [fromCredit], entries: [advance, spent] },
      posts: { 'payment:p': { customerCredit: 200, receivable: -200 } },
    },
    {
      what: 'a client’s fund apart from his advance, and spends it first on his project',
      books: {
        invoices: [{ ...sale, projectId: 'villa' }],
        payments: [fromCredit],
        entries: [advance, fundMoney, spent],
        projectHolds: fund,
      },
      posts: {
        'entry:advance': { cash: 300, customerCredit: -300 },
        'entry:fund': { cash: 150, customerCustody: -150 },
        'payment:p': { customerCredit: 50, customerCustody: 150, receivable: -200 },
      },
    },
    {
      what: 'a payment from credit whose entry was deleted to suspense',
      books: { invoices: [sale], payments: [fromCredit], entries: [advance] },
      posts: { 'payment:p': { suspense: 200, receivable: -200 } },
    },
    {
      what: 'spent credit whose payment is missing to suspense, not out of the drawer',
      books: { entries: [advance, spent] },
      posts: { 'entry:spent': { customerCredit: 200, suspense: -200 } },
    },
  ])('posts $what', expectPostings)
})

describe('a customer in credit', () => {
  // Sets both the day and the time of writing, so that records fall on the day meant. It takes
  // days of one digit.
  const on = (day: number) => ({ date: `2024-05-0${day}`, createdAt: `2024-05-0${day}T09:00:00.000Z` })
  const [repair, back] = [
    anInvoice({ id: 'repair', customerId: 'ali', total: 120, ...on(1) }),
    anInvoice({ id: 'back', type: 'return', customerId: 'ali', total: 120, ...on(2) }),
  ]
  // Settles the repair in full on the day it was sold, so the return on the next day leaves the
  // customer 120 in credit.
  const paid = aPayment({ invoiceId: 'repair', amount: 120, ...on(1) })

  // The balances must be split by customer. Netted on one account, 235 owed by one and 120 owed to
  // the other would show as a receivable of 115 and hide the debt to the customer.
  it('is owed what he had paid for goods that came back, while others go on owing', () => {
    const other = anInvoice({ id: 'other', customerId: 'huda', total: 235, ...on(1) })
    const journal = journalOfLedger({ invoices: [repair, back, other], payments: [paid] })
    const { assets, liabilities } = balanceSheet(journal)
    const balances = [...assets, ...liabilities].map(({ accountId, balance }) => [accountId, balance])
    // Matches a part only, since the sheet has other accounts as well, such as the cash that was
    // paid.
    expect(Object.fromEntries(balances)).toMatchObject({ receivable: 235, customerCredit: 120 })
    // On the first day the goods had not come back, so nothing was owed to anybody. The credit
    // entry belongs to the day that caused it.
    expect(balanceSheet(journal, '2024-05-01').liabilities).toEqual([])
  })

  // After the return the customer stands at -120 on receivable, which is moved to credit. The next
  // sale of 200 brings the running figure to 80 owed, so the whole 120 is moved back and 80 stays
  // to be paid.
  it('has it taken off what he buys next', () => {
    const next = anInvoice({ id: 'next', customerId: 'ali', total: 200, ...on(3) })
    expectPostings({
      what: '',
      books: { invoices: [repair, back, next], payments: [paid] },
      posts: {
        'customer:ali:2024-05-02': { receivable: 120, customerCredit: -120 },
        'customer:ali:2024-05-03': { customerCredit: 120, receivable: -120 },
      },
    })
  })
})

describe('buying and spending', () => {
  // Its `entryId` is the id of the bill that `aBillFor` makes, which is why the case below looks
  // for "entry:bill".
  const claim = aSubClaim({ gross: 1_000, retention: 100, entryId: 'bill' })
  const issue = aSiteIssue({ id: 'i' })

  // Extras are paid apart from the goods: of 80, the 50 paid later stand on the supplier's account
  // until then, so only 30 leaves the drawer at once. Later payments of 150 and 100 are cut off at
  // the 200 that the purchase says was paid, so the second counts for 50. The subcontractor's
  // claim costs 1,000 at once, 900 payable and 100 retained; the release only moves that 100 to
  // payable. An expense with a supplier goes against his account even where it has a category.
  it.each<Case>([
    {
      what: 'a purchase at its landed cost, of which the supplier is owed the goods',
      books: {
        purchases: [aPurchase({ id: 'u', goodsTotal: 1_000, extrasTotal: 80, paid: 300, method: 'card' })],
      },
      posts: {
        'purchase:u': { inventory: 1_080, payable: -1_000, bank: -80 },
        'purchase:u:paid': { payable: 300, bank: -300 },
      },
    },
    {
      what: 'what an edit has paid of a purchase by itself, with a part of the extras',
      books: {
        purchases: [
          aPurchase({
            id: 'u',
            goodsTotal: 1_000,
            extrasTotal: 80,
            paid: 300,
            paidLater: [{ at: '2024-05-09T10:00:00.000Z', by: 'huda', amount: 300 }],
            extrasLater: [{ at: '2024-05-09T10:00:00.000Z', by: 'huda', amount: 50 }],
          }),
        ],
      },
      posts: {
        'purchase:u': { inventory: 1_080, payable: -1_050, cash: -30 },
        'purchase:u:2024-05-09T10:00:00.000Z': { payable: 300, cash: -300 },
        'purchase:u:extras-2024-05-09T10:00:00.000Z': { payable: 50, cash: -50 },
      },
    },
    {
      what: 'no more of it than the purchase says was paid',
      books: {
        purchases: [
          aPurchase({
            id: 'u',
            goodsTotal: 1_000,
            paid: 200,
            paidLater: [150, 100].map((amount, at) => ({ at: `${at}`, by: 'huda', amount })),
          }),
        ],
      },
      posts: {
        'purchase:u': { inventory: 1_000, payable: -1_000 },
        'purchase:u:0': { payable: 150, cash: -150 },
        'purchase:u:1': { payable: 50, cash: -50 },
      },
    },
    {
      what: 'what is unpaid of a purchase without a supplier to suspense',
      books: { purchases: [aPurchase({ id: 'u', supplierId: undefined, goodsTotal: 1_000, paid: 900 })] },
      posts: { 'purchase:u': { inventory: 1_000, cash: -900, suspense: -100 } },
    },
    {
      what: 'each entry on a supplier’s account against its cause',
      books: {
        entries: [
          onSupplier({ id: 'old', kind: 'opening', amount: 500 }),
          onSupplier({ id: 'sent-back', kind: 'bill', stockPurchase: true, amount: -70 }),
          onSupplier({ id: 'dearer', kind: 'fx', amount: 20 }),
          onSupplier({ id: 'rebate', kind: 'adjustment', amount: -5 }),
          onSupplier({ id: 'paid', kind: 'credit', amount: -100, method: 'card' }),
        ],
      },
      posts: {
        'entry:old': { openingEquity: 500, payable: -500 },
        'entry:sent-back': { payable: 70, inventory: -70 },
        'entry:dearer': { fxDifference: 20, payable: -20 },
        'entry:rebate': { payable: 5, adjustments: -5 },
        'entry:paid': { payable: 100, bank: -100 },
      },
    },
    {
      what: 'a subcontractor’s claim as a cost in full, and its release as none',
      books: {
        subClaims: [claim],
        entries: [aBillFor(claim), onSupplier({ id: 'release', kind: 'bill', hold: 'release', amount: 100 })],
      },
      posts: {
        'entry:bill': { 'expense:x-subc': 1_000, payable: -900, retentionPayable: -100 },
        'entry:release': { retentionPayable: 100, payable: -100 },
      },
    },
    {
      what: 'an expense by its nature',
      books: {
        expenses: [
          anExpense({ id: 'plain', amount: 1 }),
          anExpense({ id: 'goods', amount: 2, stockPurchase: true, method: 'custom-1' }),
          anExpense({ id: 'on-account', amount: 3, supplierId: 'supplier-1', categoryId: 'x-rent' }),
        ],
      },
      posts: {
        'expense:plain': { otherExpense: 1, cash: -1 },
        'expense:goods': { inventory: 2, 'money:custom-1': -2 },
        'expense:on-account': { payable: 3, cash: -3 },
      },
    },
    {
      what: 'stock that is missing as a loss, and stock sent to a site as the project’s',
      books: {
        siteIssues: [issue],
        stockMoves: [...movesFor(issue), aStockMove({ id: 'm', reason: 'count', qty: -2, unitCost: 40 })],
      },
      posts: {
        'siteIssue:i': { projectMaterials: 15_000, inventory: -15_000 },
        'count:m': { inventoryLoss: 80, inventory: -80 },
      },
    },
  ])('posts $what', expectPostings)

  // The cases run in order of precedence: note, lines, supplier, category. The note is trimmed, so
  // one that is blank gives way to the lines. A category that no longer exists counts as none.
  it.each([
    { expense: 'its note', fields: { note: ' وقود ', lines: [{ name: 'زيت', amount: 1 }] }, memo: 'وقود' },
    { expense: 'its lines', fields: { note: ' ', lines: [{ name: 'زيت', amount: 1 }] }, memo: 'زيت' },
    {
      expense: 'its supplier',
      fields: { stockPurchase: true, paidToSupplierId: 'supplier-1' },
      memo: 'شراء بضاعة · شركة الواحة',
    },
    { expense: 'its category', fields: { categoryId: 'category-1' }, memo: 'مصروف · إيجار' },
    { expense: 'nothing', fields: { categoryId: 'deleted' }, memo: 'مصروف · غير مصنّف' },
  ])('words an expense by $expense', ({ fields, memo }) => {
    const books = { expenses: [anExpense(fields)], categories: [aCategory()], suppliers: [aSupplier()] }
    expect(journalOfLedger(books)[0]?.memo).toBe(memo)
  })
})

describe('the journal', () => {
  it('runs in order of time, with a sale before the payment of the same instant', () => {
    const createdAt = '2024-05-07T09:00:00.000Z'
    // The records are handed over out of order, the payment ahead of its sale and the later sale
    // ahead of the earlier one, so the result must come from sorting. The transfer was written
    // last but is dated a day earlier, and the date comes first.
    const journal = journalOfLedger({
      settings: { opening: { date: '2024-05-07', cash: 10, bank: 0, stock: 0 } },
      transfers: [aTransfer({ id: 'backdated', date: '2024-05-06', createdAt: '2024-05-09T09:00:00.000Z' })],
      payments: [aPayment({ id: 'p', invoiceId: 's', createdAt })],
      invoices: [anInvoice({ id: 'later', createdAt: '2024-05-07T10:00:00.000Z' }), { ...sale, createdAt }],
    })
    expect(journal.map(({ id }) => id)).toEqual([
      'transfer:backdated',
      'opening:shop',
      'invoice:s',
      'payment:p',
      'invoice:later',
    ])
  })

  // The cashier who opened the drawer answers for it, not the user who wrote the record. The
  // second shift is still open and has no count, so the one entry expected is the whole journal.
  it('charges a shortfall to the drawer that had it, at the moment of the count', () => {
    const closedAt = '2024-05-07T12:00:00.000Z'
    const shifts = [
      aShift({ closedAt, variance: -50, openedBy: 'rep', createdBy: 'owner' }),
      aShift({ id: 'open' }),
    ]
    expect(journalOfLedger({ shifts })).toMatchObject([
      {
        at: closedAt,
        by: 'rep',
        lines: [
          { accountId: 'cashVariance', debit: 50 },
          { accountId: 'cash', credit: 50 },
        ],
      },
    ])
  })

  // `missing` is the balance of the variance account, below zero for money over. The drawer holds
  // 150 - 100 = 50 beyond its float: a late sale of 50 explains it all, and one of 51 leaves 1
  // lacking. A sale of 150 turns the difference to -100, and nothing is posted. The sale at 13:00
  // falls after the close, and the one by another cashier is not for this drawer, so the 50 stays
  // over in both.
  it.each([
    { what: 'nothing', missing: -50 },
    { what: 'a sale that came in late', createdAt: '2024-05-07T11:00:00.000Z', missing: undefined },
    { what: 'one of which 1 was lost', createdAt: '2024-05-07T11:00:00.000Z', amount: 51, missing: 1 },
    {
      what: 'far more than the 50, which may be written anew',
      createdAt: '2024-05-07T11:00:00.000Z',
      amount: 150,
      missing: undefined,
    },
    { what: 'a sale of the next shift', createdAt: '2024-05-07T13:00:00.000Z', missing: -50 },
    {
      what: 'a sale of another cashier',
      createdAt: '2024-05-07T11:00:00.000Z',
      createdBy: 'huda',
      missing: -50,
    },
  ])(
    'finds 50 over in a drawer unless the books explain them, with $what',
    ({ createdAt, createdBy, amount = 50, missing }) => {
      const closedAt = '2024-05-07T12:00:00.000Z'
      const journal = journalOfLedger({
        shifts: [
          aShift({ closedAt, float: 100, counted: 150, variance: 50, followsBooks: true }),
          aShift({ id: 'next', openedAt: '2024-05-07T12:30:00.000Z' }),
        ],
        invoices: [sale],
        payments: createdAt ? [aPayment({ invoiceId: 's', amount, createdAt, createdBy })] : [],
      })
      // Undefined means that the account has no balance at all, not one of 0.
      expect(balancesOf(journal).get('cashVariance')).toBe(missing)
    },
  )

  // The 40 sold on the 8th lies in the owner's drawer, which names the cashier as sharing it: 60 -
  // 20 - 40 = 0. So it must not also count as late cash of his own drawer. What explains the 20
  // over there is the payment of 20 written the next morning and assigned to him by `drawerOf`.
  it('takes nothing for forgotten that a stand-in has moved through another drawer', () => {
    const at = (day: number, hour: string) => `2024-05-0${day}T${hour}:00:00.000Z`
    // Defaults that a shift may override: the last one starts with a float of 40.
    const drawer = { followsBooks: true, float: 20 }
    const journal = journalOfLedger({
      shifts: [
        {
          id: 'his',
          openedBy: 'anas',
          openedAt: at(7, '08'),
          closedAt: at(7, '12'),
          counted: 40,
          variance: 20,
        },
        {
          id: 'owners',
          openedBy: 'amal',
          openedAt: at(8, '08'),
          closedAt: at(8, '18'),
          counted: 60,
          variance: 0,
        },
        { id: 'next', openedBy: 'anas', openedAt: at(9, '08'), float: 40 },
      ].map((shift) =>
        aShift({ ...drawer, ...shift, ...(shift.id === 'owners' && { sharedWith: ['anas'] }) }),
      ),
      invoices: [sale],
      payments: [
        aPayment({ id: 'late', amount: 20, createdAt: at(8, '07'), createdBy: 'amal', drawerOf: 'anas' }),
        aPayment({ id: 'sold', amount: 40, createdAt: at(8, '10'), createdBy: 'anas' }),
      ].map((payment) => ({ ...payment, invoiceId: 's' })),
    })
    expect(balancesOf(journal).get('cashVariance')).toBeUndefined()
  })

  it('leaves what a stand-in sold to the drawer that was counted first, where two phones name him', () => {
    const drawer = { followsBooks: true, float: 100, sharedWith: ['amal'] }
    const shifts = [
      { id: 'first', openedBy: 'anas', closedAt: '2024-05-07T18:00:00.000Z', counted: 140, variance: 0 },
      { id: 'second', openedBy: 'ali', closedAt: '2024-05-07T18:05:00.000Z', counted: 100, variance: -40 },
    ].map((shift) => aShift({ ...drawer, ...shift, booked: 140, openedAt: '2024-05-07T08:00:00.000Z' }))
    const sold = { invoiceId: 's', amount: 40, createdAt: '2024-05-07T10:00:00.000Z', createdBy: 'amal' }
    // The shifts may arrive in either order. The time of closing has to decide which drawer gets
    // the sale, not the place in the list.
    for (const arrived of [shifts, shifts.toReversed()]) {
      const journal = journalOfLedger({ shifts: arrived, invoices: [sale], payments: [aPayment(sold)] })
      expect(balancesOf(journal).get('cashVariance')).toBeUndefined()
    }
  })

  // With the sale gone the books explain only the float, 50 less than was counted. But the close
  // itself found no difference, so a later deletion must not turn into a surplus of the cashier.
  it('finds nothing new in a drawer that closed without a difference, when a sale there is deleted', () => {
    const closedAt = '2024-05-07T12:00:00.000Z'
    const shifts = [aShift({ closedAt, float: 100, counted: 150, variance: 0, followsBooks: true })]
    expect(journalOfLedger({ shifts })).toEqual([])
  })

  // The inner drawer closes first and takes the sale of 11:00, which makes its 100 come out even.
  // The outer one was open at that hour too but is left with those of 9:00 and 13:00, just its
  // 200. Its variance of -100 came from counting all three.
  it('counts a sale in one drawer only where two phones opened one each for the same cashier', () => {
    const drawer = { float: 0, followsBooks: true }
    const journal = journalOfLedger({
      shifts: [
        aShift({
          ...drawer,
          id: 'around',
          closedAt: '2024-05-07T20:00:00.000Z',
          counted: 200,
          variance: -100,
        }),
        aShift({
          ...{ ...drawer, id: 'inside', counted: 100 },
          ...{ openedAt: '2024-05-07T10:00:00.000Z', closedAt: '2024-05-07T12:00:00.000Z' },
        }),
      ],
      invoices: [sale],
      payments: [9, 11, 13].map((hour) =>
        aPayment({
          id: `${hour}`,
          invoiceId: 's',
          amount: 100,
          createdAt: isoTime(Date.UTC(2024, 4, 7, hour)),
        }),
      ),
    })
    const balances = balancesOf(journal)
    // Cash of 300 shows that each sale was received once and that no shortfall was taken off it.
    expect([balances.get('cash'), balances.get('cashVariance')]).toEqual([300, undefined])
  })

  it('posts a manual entry as written, own accounts by today’s names and lost ones to suspense', () => {
    const lines = [
      aManualLine({ accountId: 'own:1', accountName: 'اسم قديم', credit: 100 }),
      aManualLine({ accountId: 'own:deleted', accountName: 'قرض', debit: 90 }),
    ]
    // The chart has only the first of the two accounts, under a new name. The other is not in it,
    // which makes its line a lost one.
    const customAccounts = [{ id: 'own:1', code: '3000', name: 'رأس المال', kind: 'equity' } as const]
    const journal = journalOfLedger({
      settings: { customAccounts },
      manualEntries: [aManualEntry({ lines })],
    })

    // The lost line keeps the name it was written with, so a reader can tell what it was, while
    // its account becomes suspense. The debit stands first although the credit was written first.
    expect(journal[0]?.lines).toEqual([
      { accountId: 'suspense', accountName: 'قرض', kind: 'asset', debit: 90, credit: 0 },
      { accountId: 'own:1', accountName: 'رأس المال', kind: 'equity', debit: 0, credit: 100 },
    ])
    // 90 against 100 does not balance. The entry is posted as it is and reported by `unbalanced`;
    // no line is added to make up the 10. Its memo uses the account's present name too.
    expect(unbalanced(journal).map(({ memo }) => memo)).toEqual(['قيد ق-1: رأس المال'])
  })

  // Decimals are a matter of display. Here 7% off 1,200 leaves 1,116, and 5% tax on that is 55.8,
  // so rounding to the decimals shown would change the entries at 0 and not at 2.
  it.each([0, 2])('says the same where %d decimals are shown', (decimals) => {
    const counted = aStockMove({ reason: 'count', qty: -1, unitCost: 400 })
    const invoices = [
      anInvoice({ items: [goods, dish], discount: { mode: 'percent', value: 7 }, taxRate: 5 }),
    ]
    const books = { invoices: [...invoices, aClaim(1_000, 55)], stockMoves: [counted] }
    expect(journalOfLedger({ ...books, settings: { decimals } })).toEqual(journalOfLedger(books))
  })

  it('is derived again only when something that it reads has changed', () => {
    const books = {
      expenses: [anExpense({ method: 'bank', bankAccountId: 'b1' })],
      settings: { decimals: 3 },
    }
    const journal = journalOfLedger(books)
    // The settings are a new object with equal content, and `cheques` is a list that the journal
    // does not read. `toBe` asks for the very same array, on which readers that cache by identity
    // depend.
    expect(journalOfLedger({ ...books, cheques: [], settings: { decimals: 3 } })).toBe(journal)

    const bankAccounts = [{ id: 'b1', name: 'الساحل', last4: '4410' }]
    // No amount changes, but the account's label does, and it is part of the lines. So the names
    // of bank accounts count among what the journal reads, and a rename must give a new one.
    const renamed = journalOfLedger({ ...books, settings: { decimals: 3, bankAccounts } })
    expect(renamed[0]?.lines[1]?.accountName).toBe('الساحل ··4410')
  })
})
