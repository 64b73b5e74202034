/**
 * A whole year of a busy café, written in one go: what the app is measured with. It is there for its size alone, so
 * nobody keeps its shelves filled: reckoned from the moves, the stock runs far below zero.
 */
import type { Expense } from '@/core/expenses/expense'
import type { CounterOrder } from '@/core/food/order'
import type { Purchase } from '@/core/purchases/purchase'
import { NO_ROWS } from '@/core/records/lists'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import { DEFAULT_SETTINGS } from '@/core/settings/settings'
import type { StockMove } from '@/core/stock/stockMove'
import { addDays, type IsoDay, isoTime } from '@/core/values/days'
import { lineTotal } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import type { DemoSeed, LoadYear } from '@/features/demo/demoSeed'
import { CAFE_CATEGORIES, CAFE_EXTRAS, CAFE_MENU } from '@/features/demo/kits/food/cafeMenu'
import { d, rng } from '@/features/demo/toolbox/amounts'
import { at } from '@/features/demo/toolbox/stamps'
import { cafeShelf } from './cafeShelf'
import { ticketWriter } from './ticket'

type YearOptions = {
  readonly days?: number
  readonly ticketsPerDay?: number
  readonly seed?: number
  /** The last day, of the calendar in UTC. */
  readonly today?: IsoDay
}

/** The orders of today and of the day before are what the kitchen's screen reads. */
const DAYS_OF_ORDERS = 2

/** The same options give the same year, record for record. */
export function cafeYear({
  days = 365,
  ticketsPerDay = 250,
  seed = 7,
  today = isoTime().slice(0, 10),
}: YearOptions = {}): LoadYear {
  const shelf = cafeShelf()
  // One generator serves the whole year, so each ticket depends on the number of draws before it.
  // An added or dropped draw changes all that follows.
  const writeTicket = ticketWriter(shelf, rng(seed))
  const invoices: InvoiceRecord[] = []
  const payments: Payment[] = []
  const stockMoves: StockMove[] = []
  const orders: CounterOrder[] = []
  // The oldest day comes first and today last, so invoice numbers rise with the date. With 365
  // days, the first is 364 days ago.
  for (let ago = days - 1; ago >= 0; ago--) {
    const date = addDays(today, -ago)
    for (let place = 0; place < ticketsPerDay; place++) {
      // Spreads the tickets evenly over the hours 7 to 21. With 250 a day, place 0 gives 7, place
      // 125 gives 7 + 7 = 14, and place 249 gives 7 + 14 = 21.
      const hour = 7 + Math.floor((place / ticketsPerDay) * 15)
      // The invoice number runs on through the whole year, while the order number starts again
      // from 1 each day.
      const { invoice, payment, moves, order } = writeTicket(invoices.length + 1, date, hour, place + 1)
      invoices.push(invoice)
      payments.push(payment)
      for (const move of moves) stockMoves.push(move)
      // The order is built only when called for, so the days before yesterday cost nothing here.
      if (ago < DAYS_OF_ORDERS) orders.push(order())
    }
  }

  // Counted back from today, so week 0 is the newest. 365 days give 53 weeks, and the last of
  // them, 364 days back, falls on the first day of the year.
  const weeks = Array.from({ length: Math.ceil(days / 7) }, (_, week) => addDays(today, -7 * week))
  const purchases = weeks.map((date, week) => weeklyPurchase(shelf.ingredients, week, date))
  for (const [week, purchase] of purchases.entries()) {
    // Arrivals are added after all the sales, so stockMoves as a whole is not in order of date.
    stockMoves.push(...purchase.items.map((item) => arrival(item, week, purchase)))
  }
  // EMPTY comes first so that the collections filled here win. It is declared further down as a
  // const, which works because this body runs only once the module has loaded.
  const ledger: DemoSeed = {
    ...EMPTY,
    settings: {
      ...DEFAULT_SETTINGS,
      onboarded: true,
      merchantName: 'مقهى الواحة',
      businessType: 'cafe',
      nextNumber: invoices.length + 1,
    },
    catalog: shelf.catalog,
    categories: CAFE_CATEGORIES,
    menu: CAFE_MENU,
    modifierGroups: [CAFE_EXTRAS],
    invoices,
    payments,
    stockMoves,
    purchases,
    expenses: monthlyExpenses(days, today),
  }
  // Taken from the finished lists, so the stock moves include the arrivals as well as the sales.
  const counts = {
    invoices: invoices.length,
    payments: payments.length,
    stockMoves: stockMoves.length,
    days,
  }
  return { ledger, orders, counts }
}

/**
 * The quantity of each ingredient in each purchase, whatever the sales used up.
 */
const BOUGHT_A_WEEK = 50

function weeklyPurchase(
  ingredients: ReturnType<typeof cafeShelf>['ingredients'],
  week: number,
  date: IsoDay,
): Purchase {
  // With no extras on the purchase, the landed cost is the unit cost itself.
  const items = ingredients.map(({ id, name, costPrice }) => ({
    productId: id,
    name,
    qty: BOUGHT_A_WEEK,
    unitCost: costPrice,
    landedUnitCost: costPrice,
  }))
  // Total and paid both repeat this sum, so the purchase leaves nothing owed and needs no other
  // payment record.
  const goodsTotal = sumOf(items, ({ unitCost, qty }) => lineTotal(unitCost, qty))
  return {
    id: `pur${week}`,
    serial: week + 1,
    date,
    currency: 'LYD',
    rate: 1,
    items,
    goodsTotal,
    extrasTotal: 0,
    total: goodsTotal,
    paid: goodsTotal,
    owedForeign: 0,
    createdAt: at(date, 8),
  }
}

/**
 * The quantity stays positive, where a sale's is negative. Week and product together make the id
 * unique, as a purchase has one item for each ingredient.
 */
function arrival(
  { productId = '', qty, unitCost }: Purchase['items'][number],
  week: number,
  { id: purchaseId, date, createdAt }: Purchase,
): StockMove {
  const id = `mp${week}-${productId}`
  return { id, productId, qty, date, reason: 'purchase', purchaseId, unitCost, createdAt }
}

function monthlyExpenses(days: number, today: IsoDay): Expense[] {
  // Months here are steps of 30 days back from today. 365 days give 13 of them, the last 360 days
  // back, and so 26 expenses.
  return Array.from({ length: Math.ceil(days / 30) }, (_, month) => {
    const date = addDays(today, -30 * month)
    const paid = { date, method: 'cash', createdAt: at(date, 9) }
    return [
      { id: `rent${month}`, amount: d(3000), categoryId: 'x-rent', note: 'إيجار', ...paid },
      { id: `power${month}`, amount: d(450), categoryId: 'x-power', note: 'كهرباء', ...paid },
    ]
  }).flat()
}

/** What the year leaves out beyond these stays absent, as if it were still loading. */
const EMPTY = {
  customers: NO_ROWS,
  entries: NO_ROWS,
  suppliers: NO_ROWS,
  stamps: NO_ROWS,
  closings: NO_ROWS,
  projects: NO_ROWS,
  shifts: NO_ROWS,
  manualEntries: NO_ROWS,
  settlements: NO_ROWS,
  transfers: NO_ROWS,
  voids: NO_ROWS,
  employees: NO_ROWS,
  payroll: NO_ROWS,
  cheques: NO_ROWS,
  recurring: NO_ROWS,
  trail: NO_ROWS,
  expenseSchedules: NO_ROWS,
  documents: NO_ROWS,
  tranches: NO_ROWS,
  workers: NO_ROWS,
  labourDays: NO_ROWS,
  contracts: NO_ROWS,
  projectHolds: NO_ROWS,
  subcontracts: NO_ROWS,
  subClaims: NO_ROWS,
  equipment: NO_ROWS,
  equipmentDays: NO_ROWS,
  fundStatements: NO_ROWS,
  siteIssues: NO_ROWS,
  memberPlans: NO_ROWS,
  memberSubs: NO_ROWS,
  checkIns: NO_ROWS,
  serialUnits: NO_ROWS,
  workOrders: NO_ROWS,
}
