/**
 * Goods are sold, brought back and exchanged, and their money moves in every way there is. Whatever happened, the figures
 * say what customers have handed over, and what is still between them and the shop.
 */
import fc from 'fast-check'
import { clearReceivedCheque } from '@/books/expenses/clearCheque'
import { saveSettings } from '@/books/frame/settings'
import { applyCreditToInvoices, refundCustomerCredit } from '@/books/parties/credit'
import { addPayment } from '@/books/sales/collect'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { exchangeAtTill } from '@/books/till/exchangeAtTill'
import { returnClearedCheque } from '@/books/trash/returnedCheques'
import { ACCOUNT } from '@/core/money/chart'
import { paymentMethodLabel } from '@/core/money/paymentMethods'
import { aCheque } from '@/core/money/testing/fixtures'
import { accountBalanceOf, invoiceRemainingFor } from '@/core/parties/remaining'
import type { ReportKind } from '@/core/reports/reportKinds'
import type { ReportArgs } from '@/core/reports/reportView'
import { aCustomer, anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { type MoneyAmount, SCALE } from '@/core/values/money'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { useDayFigures } from '@/store/views/home'
import { useInvoice, usePaymentsTold } from '@/store/views/invoices'
import { useCustomerLedger } from '@/store/views/parties'
import { useTrialBalance } from '@/store/views/statements'
import { useToday } from '@/store/views/takings'
import { aReportContext, reportOf } from './testing/shop'
import { runView } from './views/runView'

/**
 * Credit, ledger and balance are all read under this one id, so every sale in these tests has to
 * belong to this customer.
 */
const ID = 'customer-1'
/**
 * Read once and given to both the documents and the reports, so that the period of today covers
 * what the steps write.
 */
const date = isoDay()
const now = { today: date, now: Date.now() }

async function sell(price: MoneyAmount, initialPaid = 0, skipAutoCredit = false) {
  const items = [anInvoiceLine({ unitPrice: price })]
  await saveInvoice(anInvoiceInput({ date, items, initialPaid, skipAutoCredit }))
  // The customer hands over just the initial payment. Credit that the sale uses up is not new
  // money.
  return initialPaid
}

/** The sale that is meant, counted round. */
function saleAt(pick: number): string {
  const sales = getData().invoices?.filter(({ type }) => type === 'sale') ?? []
  // With three sales, a pick of 7 gives index 1. Without any sale the remainder is NaN, nothing is
  // found, and the empty id goes to the step.
  return sales[pick % sales.length]?.id ?? ''
}

async function takeBack(pick: number, refundCash: MoneyAmount) {
  const allocations = [{ invoiceId: saleAt(pick), lineIndex: 0, qty: 1 }]
  const sale = getData().invoices?.find(({ id }) => id === saleAt(pick))
  // Nothing happens before the first sale. Whatever the cash does not cover of the returned goods
  // stays with the customer as credit.
  if (sale) await createCustomerReturn(sale, { allocations, refundCash, date })
  // Money that goes back to the customer is not taken off here, as collected money and refunds are
  // separate figures.
  return 0
}

async function exchange(price: MoneyAmount, pick: number, method?: string) {
  const { figures } = await exchangeAtTill({
    saleId: saleAt(pick),
    back: [{ lineIndex: 0, qty: 1 }],
    out: [{ productId: 'product', qty: 1, unitPrice: price }],
    method,
    keepCredit: pick % 3 > 0,
  })
  // Without a method nothing is collected at the till, so an amount that is due must not count as
  // handed over.
  return method ? figures.due : 0
}

/** Each gives what the customer handed over. */
const STEPS: { readonly [does: string]: (amount: MoneyAmount, pick: number) => Promise<MoneyAmount> } = {
  // An odd pick pays in full and a multiple of three leaves existing credit unspent. A pick of 3
  // does both, 4 does neither.
  sell: (amount, pick) => sell(amount, pick % 2 ? amount : 0, pick % 3 === 0),
  async pay(amount, pick) {
    // Never more than the sale still asks for: an amount of 9 against 4 remaining pays 4, and 4 is
    // what gets counted.
    const paid = Math.min(amount, invoiceRemainingFor(getData(), saleAt(pick)))
    await addPayment(saleAt(pick), paid, 'cash', date)
    return paid
  },
  'take back for credit': (_, pick) => takeBack(pick, 0),
  'take back for cash': (amount, pick) => takeBack(pick, amount),
  // An odd pick settles the difference in cash, an even one names no method.
  exchange: (amount, pick) => exchange(amount, pick, pick % 2 ? 'cash' : undefined),
  'spend credit': () => applyCreditToInvoices(ID).then(() => 0),
  'pay credit back': (amount) => refundCustomerCredit(ID, amount).then(() => 0),
}

/** In thousandths. */
function figureOf(
  kind: ReportKind,
  name: string,
  days: Partial<ReportArgs> = { period: 'today' },
): MoneyAmount {
  const { figures = {} } = reportOf(kind, { ledger: getData(), ...now, ...days }).digest
  // The digest holds units, so 0.2 becomes 200 again, and rounding removes what floating point
  // adds. A figure that the digest left out turns into NaN, which one test relies on.
  return Math.round(Number(figures[name]) * SCALE)
}

/** The sum of the column, as the export has it. */
function exportedRemaining(): MoneyAmount {
  const measures = [{ id: 'sum', agg: 'sum', field: 'due' }]
  const built = runView({ dataset: 'invoices', measures }, aReportContext({ ledger: getData(), ...now }))
  // An error becomes NaN, which equals no balance and so fails the comparison instead of passing
  // as zero.
  return 'error' in built ? Number.NaN : Math.round(Number(built.digest.figures?.sum) * SCALE)
}

/**
 * Three separate readings of the same money: the store's view of today and two reports. They must
 * agree after every change.
 */
const collectedNow = () => ({
  home: useToday.read()?.collected,
  sales: figureOf('sales', 'collected'),
  reps: figureOf('sales_by_rep', 'collected'),
})

/** What the home says came in today, less what it says went out. */
function leftOfToday(): MoneyAmount {
  const { takings = 0, paidOut = 0 } = useDayFigures.read() ?? {}
  return takings - paidOut
}

/**
 * An account without a row in the trial balance has had no movement and counts as zero.
 */
const cashNow = () =>
  useTrialBalance.read()?.rows.find(({ accountId }) => accountId === ACCOUNT.cash)?.closing ?? 0

const allOf = (collected: MoneyAmount) => ({ home: collected, sales: collected, reps: collected })

/**
 * Three decimals keep single thousandths visible. The random steps use amounts from 1 to 9, and
 * with two decimals a 4 would be read back as 0.
 */
const open = () =>
  openTestBusiness({
    customers: [aCustomer()],
    catalog: [aProduct({ stock: 99 })],
    settings: { decimals: 3 },
  })

// The first sale is paid with 200 and its goods come back for credit. The second sale of 400
// spends that credit by itself, which leaves 200 to ask for.
it('asks for what is owed once the worth of returned goods is spent', async () => {
  await open()
  await sell(200, 200)
  await takeBack(0, 0)
  await sell(400)
  expect(figureOf('invoices', 'remaining')).toBe(200)
})

// The returned goods are worth the 200 already paid. Goods for 150 or 200 bring in nothing more,
// while goods for 260 add 60 and make it 260.
it.each([
  { goods: 'cheaper', price: 150, collected: 200 },
  { goods: 'even', price: 200, collected: 200 },
  { goods: 'dearer', price: 260, collected: 260 },
])('collects only the difference when $goods goods are taken in exchange', async ({ price, collected }) => {
  await open()
  await sell(200, 200)
  await exchange(price, 0, 'cash')
  expect(collectedNow()).toEqual(allOf(collected))
})

// Of a sale of 200, the returned goods first cancel the unpaid part. With 80 paid, 80 is left
// over: 50 pays for the new goods and 30 goes back. With 50 paid, the new goods use up all of it.
it.each([
  { paid: 80, handedBack: 30 },
  { paid: 50, handedBack: 0 },
])('tells money of no goods that paid for others: of $paid paid, $handedBack went back', async (money) => {
  await open()
  await sell(200, money.paid)
  // A pick of 0 turns `keepCredit` off, so what is left over is handed back instead of staying on
  // the account.
  await exchange(50, 0)
  const lines = useCustomerLedger.read(ID)?.lines ?? []
  // Lines without an invoice are the movements of money alone. A payment comes out negative and a
  // refund positive.
  const moved = lines.filter(({ invoiceId }) => !invoiceId).map(({ debit, credit }) => debit - credit)
  // A refund of zero writes no line, so it is removed from the expectation too.
  expect(moved.sort()).toEqual([-money.paid, money.handedBack].filter((amount) => amount !== 0))
  expect(figureOf('returns', 'refunded')).toBe(money.handedBack)
  // NaN means that the figure is absent from the digest: the money used in the exchange was not
  // taken for a payment made twice.
  expect(figureOf('checks', 'duplicate_payment')).toBeNaN()

  const returned = getData().invoices?.find(({ type }) => type === 'return')
  const told = usePaymentsTold.read(useInvoice.read(returned?.id)?.payments ?? [])
  expect(told.map(({ method, amount }) => [paymentMethodLabel({ method }), amount])).toEqual(
    [
      ['استبدال', 50],
      ['نقدًا', money.handedBack],
    ].filter(([, amount]) => amount !== 0),
  )
})

// The order matters: the cheque is cleared in May, May is closed, and only then does the cheque
// come back. The reversal can't be written into the closed month, so it lowers what was collected
// today.
it('counts money of a closed month there, and less on the day on which the bank takes it back with its cheque', async () => {
  const cheque = aCheque({ date: '2024-05-09' })
  const may = { from: '2024-05-01', to: '2024-05-31' }
  // The rows stay those of the May sales, although the payments behind them change later.
  const waysToPay = () =>
    reportOf('sales', { ledger: getData(), ...now, ...may, group_by: 'method' }).digest.rows
  const sale = anInvoice({ id: 'sale', total: 10_000, items: [anInvoiceLine({ unitPrice: 10_000 })] })
  await openTestBusiness({ customers: [aCustomer()], invoices: [sale], cheques: [cheque] })
  await clearReceivedCheque(cheque, { partyId: ID, amount: 10_000, method: 'cheque' })
  await saveSettings({ booksClosedThrough: may.to })
  await returnClearedCheque(cheque.id)
  expect(collectedNow()).toEqual(allOf(-10_000))
  // The sale is unpaid again, so its 10,000 thousandths stand as 10 units left on the account.
  expect(waysToPay()).toEqual([['باقي على الحساب', 10]])

  // The new payment of today offsets the reversal of today, which brings the day to zero.
  await addPayment('sale', 10_000)
  expect(collectedNow()).toEqual(allOf(0))
  expect(leftOfToday()).toBe(0)
  expect(figureOf('receivables_aging', 'total')).toBe(0)
  expect(waysToPay()).toEqual([['نقدًا', 10]])
  // May alone keeps the 10,000 of the cheque. From May until today the sum is 10,000 less 10,000
  // plus 10,000, which is the same.
  for (const days of [may, { ...may, to: date }]) {
    expect(figureOf('sales', 'collected', days)).toBe(10_000)
    expect(figureOf('sales_by_rep', 'collected', days)).toBe(10_000)
    // The digest says 100, and `figureOf` multiplies every figure by the scale, percentages
    // included.
    expect(figureOf('kpis', 'collection_pct', days)).toBe(100 * SCALE)
  }
})

// Runs random sequences of up to 12 steps and checks the figures after each one, so a failure
// shows at the step that caused it. Selling is drawn in four of seven cases, as most other steps
// need a sale to work on.
it('agrees with what was handed over, and with what the customer owes', () =>
  fc.assert(
    fc.asyncProperty(
      fc.array(
        fc.record({
          does: fc.oneof(fc.constant('sell'), fc.constantFrom(...Object.keys(STEPS))),
          amount: fc.integer({ min: 1, max: 9 }),
          pick: fc.nat(11),
        }),
        { maxLength: 12, size: 'max' },
      ),
      async (steps) => {
        // Each run starts from new books. Sales left from an earlier run would break the count
        // that starts at zero.
        await open()
        let handedOver = 0
        for (const { does, amount, pick } of steps) {
          try {
            handedOver += (await STEPS[does]?.(amount, pick)) ?? 0
          } catch (error) {
            // A refusal is a proper outcome of a random step. The sum stays as it was, and the
            // checks below still run to show that the refused step left the figures in agreement.
            if (!(error instanceof LedgerRefusal)) throw error
          }
          const owed = accountBalanceOf(getData(), ID)
          expect(collectedNow()).toEqual(allOf(handedOver))
          // The books open without cash and all movements are of today, so the balance of the cash
          // account has to equal what the day left.
          expect(leftOfToday()).toBe(cashNow())
          expect([figureOf('invoices', 'remaining'), exportedRemaining()]).toEqual([owed, owed])
        }
      },
    ),
    { numRuns: 60 },
  ))
