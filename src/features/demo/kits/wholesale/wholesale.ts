/** The demo of a food distributor: cartons at three prices, a rep with his routes and his van, and debts to collect. */
import { idsToRemember } from '@/core/accounting/journal/cashMoved'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import type { ManualEntry } from '@/core/accounting/manualEntry'
import { packOfLine } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import type { Expense } from '@/core/expenses/expense'
import { ACCOUNT } from '@/core/money/chart'
import type { Cheque } from '@/core/money/cheques'
import type { Shift } from '@/core/money/shift'
import type { MoneyTransfer } from '@/core/money/transfer'
import type { SupplierRecord } from '@/core/parties/parties'
import type { PartyEntry } from '@/core/parties/partyEntry'
import type { PurchaseReturn } from '@/core/purchases/purchase'
import { NO_ROWS } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { StockMove } from '@/core/stock/stockMove'
import { lineTotal } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { repCashDue } from '@/core/wholesale/repCash'
import { soldByRep, type VanLoad, vanLoadId } from '@/core/wholesale/vanLoads'
import type { DemoKit, DemoSeed } from '@/features/demo/demoSeed'
import { d } from '@/features/demo/toolbox/amounts'
import { type DayFrom, dayFrom } from '@/features/demo/toolbox/dayFrom'
import { rowIn } from '@/features/demo/toolbox/rowIn'
import { shopBase } from '@/features/demo/toolbox/shopBase'
import { ACCOUNTS, at, OFFICE } from '@/features/demo/toolbox/stamps'
import { tillShifts } from '@/features/demo/toolbox/tillShifts'
import { buyGoods } from './buying'
import { plannedSales, playPlan, WEEKS } from './selling'
import { DEMO_REP, goodsOn, priceListsOn, REP, routesOn, shopsOn, suppliersOn } from './trade'
import { type WholesaleBook, wholesaleBook } from './wholesaleBook'

/** So many days back are the van's loads and the shifts at the counter on record. */
const REP_DAYS = 13

/**
 * Purchases, sales and the return to the supplier are all written into one book, and only then is
 * the seed put together from it. The order matters: the stock figures, the next free numbers and
 * the shifts are all worked out from what has been written before them.
 */
export const wholesaleDemo: DemoKit = (base) => {
  const day = dayFrom()
  const products = goodsOn(day)
  const customers = shopsOn(day)
  const suppliers = suppliersOn(day)
  const priceLists = priceListsOn(day)
  const book = wholesaleBook({ products, customers, suppliers, priceLists })

  const plan = plannedSales()
  const { purchases, payouts } = buyGoods(book, products, plan, day)
  const nextNumber = playPlan(book, plan, day)
  const spoiled = sendBack(book, rowIn(products, 'p-oil'), rowIn(suppliers, 's-rowad'), day)
  const { invoices, payments, stockMoves } = book

  // The shop's base comes first in the spread, so whatever is named after it replaces the base's
  // value. Manual entries and expenses are joined to those of the base instead.
  const start = shopBase(base)
  const ledger: DemoSeed = {
    ...start,
    settings: {
      ...start.settings,
      businessType: 'wholesale',
      merchantName: 'شركة الميزان لتوزيع المواد الغذائية',
      merchantPhone: '0910000800',
      merchantCity: 'طرابلس',
      merchantAddress: 'طريق السواني، طرابلس',
      nextNumber,
      nextReceiptNumber: book.receiptCount() + 1,
      nextPayoutNumber: payouts.length + 1,
      nextPurchaseNumber: purchases.length + 1,
      nextClosingNumber: 1,
      nextEntryNumber: 4,
    },
    catalog: products.map((product) => {
      // Stock is not set by hand but is the sum of the signed moves, so it agrees with the
      // movements on record. The leaked carton counts as well, because sendBack has already added
      // its move.
      const moves = stockMoves.filter(({ productId }) => productId === product.id)
      return { ...product, stock: sumOf(moves, ({ qty }) => qty), usageCount: moves.length }
    }),
    categories: start.categories?.filter(({ kind }) => kind === 'expense'),
    customers,
    suppliers,
    priceLists,
    routes: routesOn(day),
    invoices,
    payments,
    purchases,
    stockMoves,
    entries: [spoiled.entry],
    manualEntries: [...(start.manualEntries ?? []), partnersMoney(day)],
    purchaseReturns: [spoiled.record],
    expenses: [...(start.expenses ?? []), ...payouts, ...fuel(day)],
    transfers: deposits(day),
    cheques: cheques(day),
    vanLoads: vanLoads(invoices, day),
    employees: start.employees?.map((employee, place) => ({
      ...employee,
      title: ['أمين المخزن', 'محاسبة المبيعات', 'سائق'][place] ?? employee.title,
    })),
  }
  // The shifts are reckoned from the finished ledger, its payments and its journal, so they can
  // only be added in a second step.
  return { ...ledger, shifts: [...counterShifts(ledger, day), ...handovers(ledger, day)] }
}

/** A carton that had leaked goes back to its importer. */
function sendBack(
  { stockMoves }: WholesaleBook,
  { id: productId, name, costPrice: unitCost, packs: [pack] = [] }: Product,
  { id: supplierId, name: supplierName }: SupplierRecord,
  day: DayFrom,
): { readonly record: PurchaseReturn; readonly entry: PartyEntry } {
  // Three days after the second last buying round, which brought oil from this supplier.
  const date = day(-26)
  const written = { date, createdAt: at(date, 11), ...OFFICE }
  const [id, entryId] = ['pr-leak', 'e-pr-leak']
  // One whole carton, or a single unit if the product has no pack. For p-oil that is 6 bottles at
  // 9.5, 57 dinars in all.
  const qty = pack?.per ?? 1
  const total = lineTotal(unitCost, qty)
  const move: StockMove = { id: `sm-${id}-0`, productId, qty: -qty, date, reason: 'purchase', unitCost }
  const item = { productId, name, qty, unitCost, ...(pack && { packUnit: pack.unit, packQty: 1 }) }
  const returned = { purchaseReturnId: id, pack: packOfLine(item), createdAt: written.createdAt }
  // Goes straight into the book's own list of moves, with a negative quantity as the goods leave
  // the warehouse.
  stockMoves.push(withoutAbsent({ ...move, ...returned }))
  // The record and the entry point at each other through entryId and returnId, and the stock move
  // carries the return's id too. The entry is a bill with a negative amount, so it lowers what is
  // owed to the supplier.
  return {
    record: {
      id,
      supplierId,
      supplierName,
      items: [item],
      total,
      entryId,
      reason: 'كرتونة تسرّب زيتها',
      ...written,
    },
    entry: {
      id: entryId,
      party: 'supplier',
      partyId: supplierId,
      kind: 'bill',
      stockPurchase: true,
      amount: -total,
      note: `راجع للمورّد: ${name}`,
      returnId: id,
      ...written,
    },
  }
}

/** The rep pays for his fuel out of what he has collected. */
function fuel(day: DayFrom): Expense[] {
  // Each of these days is one on which c-baraka pays the rep in cash at 8, so there is money in
  // his hands by 14. The handover at 18 then counts the fuel as already spent.
  return [-49, -42, -35, -28, -21, -14, -7].map((offset, place) => {
    const date = day(offset)
    const spent = { id: `x-van-${place + 1}`, date, amount: d(45), method: 'cash', categoryId: 'x-move' }
    return { ...spent, note: 'وقود سيارة التوزيع', createdAt: at(date, 14), ...REP }
  })
}

/** Who sells on account needs more to begin with than a shop. */
function partnersMoney(day: DayFrom): ManualEntry {
  // The day before the first buying round, whose bills are partly paid from the bank. Debit and
  // credit carry the same amount, so the entry balances. Its number is 3, which is why
  // nextEntryNumber in the settings is 4.
  const date = day(-58)
  const amount = d(45_000)
  return {
    id: 'me-3',
    number: 'ق-3',
    date,
    memo: 'زيادة رأس المال من الشريك',
    lines: [
      { accountId: ACCOUNT.bank, accountName: 'المصرف والبطاقات', debit: amount, credit: 0 },
      { accountId: ACCOUNT.openingEquity, accountName: 'الأرصدة الافتتاحية', debit: 0, credit: amount },
    ],
    createdAt: at(date, 10),
    ...ACCOUNTS,
  }
}

/**
 * Made at 20, after the till has closed at 17 and the rep has handed over at 18.
 */
function deposits(day: DayFrom): MoneyTransfer[] {
  return [-30, -23, -16, -9, -3].map((offset, place) => {
    const date = day(offset)
    const moved = { id: `tf-${place + 1}`, date, from: ACCOUNT.cash, to: ACCOUNT.bank, amount: d(2000) }
    return { ...moved, note: 'إيداع في المصرف', createdAt: at(date, 20), ...ACCOUNTS }
  })
}

function cheques(day: DayFrom): Cheque[] {
  // The status is left out of the parameter's type because each row starts as pending. Both due
  // dates lie ahead of today, at 4 and 10 days, which fits that.
  const row = (cheque: Omit<Cheque, 'status'>): Cheque => {
    return { ...cheque, status: 'pending', createdAt: at(cheque.date, 12), ...OFFICE }
  }
  // The party names are written out a second time, not looked up: a new name in SHOPS or
  // suppliersOn has to be copied here.
  return [
    row({
      id: 'ch-1',
      kind: 'received',
      number: '0044120',
      bank: 'مصرف المدينة',
      amount: d(2500),
      date: day(-10),
      dueDate: day(4),
      partyType: 'customer',
      partyId: 'c-andalus',
      partyName: 'سوبرماركت الأندلس',
    }),
    row({
      id: 'ch-2',
      kind: 'issued',
      number: '0000915',
      bank: 'مصرف الواحة',
      amount: d(6000),
      date: day(-15),
      dueDate: day(10),
      partyType: 'supplier',
      partyId: 's-mills',
      partyName: 'مطاحن الوادي',
    }),
  ]
}

/** What he sold, and a little more, went out with him; in the evening the rest came back. Today he is still out. */
function vanLoads(invoices: readonly InvoiceRecord[], day: DayFrom): VanLoad[] {
  // In base units and whole packs: 48 tins of p-paste are two cartons, 60 bottles of p-water ten
  // packs.
  const spare: Readonly<Record<RecordId, number>> = {
    'p-paste': 48,
    'p-juice': 24,
    'p-water': 60,
    'p-pasta': 40,
  }
  // Newest first, from today back to 13 days ago. The first offset is -0, which still passes as 0
  // in the comparisons below.
  return Array.from({ length: REP_DAYS + 1 }, (_, past) => -past).flatMap((offset) => {
    const date = day(offset)
    const sold = soldByRep(invoices, DEMO_REP, date)
    // No load on a day without sales by the rep, such as his day of rest. Today is kept even when
    // nothing is sold yet, since the van is already out with the spare goods.
    if (sold.size === 0 && offset < 0) return []
    const loaded = new Map(
      [...new Set([...sold.keys(), ...Object.keys(spare)])].map((productId) => {
        // With 72 tins of p-paste sold, 120 go out and 48 come back. A product without a spare
        // goes out in just the quantity sold and is not listed among what came back.
        return [productId, (sold.get(productId) ?? 0) + (spare[productId] ?? 0)]
      }),
    )
    // One evening, two tins were missing.
    const missing = offset === -3 ? 2 : 0
    const van = {
      id: vanLoadId(DEMO_REP, date),
      repUid: DEMO_REP,
      repName: REP.createdByName,
      date,
      load: Object.fromEntries(loaded),
      createdAt: at(date, 6),
      ...REP,
    }
    // Without the back field the load counts as still open.
    if (offset === 0) return [van]
    // Only the returned quantity is lowered, to 46, and not the load, so load less sales less
    // returns leaves the 2 missing tins.
    const back = { ...spare, 'p-paste': (spare['p-paste'] ?? 0) - missing }
    return [{ ...van, back }]
  })
}

/** Each evening since his first sale the rep hands his cash over. That of today is still with him. */
function handovers(ledger: DemoSeed, day: DayFrom): Shift[] {
  // Must go from the oldest evening to the newest: the handovers made so far are passed to
  // repCashDue each time, so that cash already handed over is not due again.
  const journal = journalOfLedger(ledger)
  const shifts: Shift[] = []
  for (let offset = -7 * WEEKS; offset < 0; offset++) {
    const date = day(offset)
    const closedAt = at(date, 18)
    // What is written after 18 is left for the next evening's handover.
    const written = journal.filter((entry) => entry.at <= closedAt)
    const due = repCashDue(written, shifts, DEMO_REP, at(date, 0))
    // An evening on which nothing is due leaves no shift, so days of rest and days with only
    // credit sales are passed over.
    if (due.expected === 0) continue
    // Eight days ago 5 dinars were short. The expected sum stays as reckoned and only the counted
    // one drops; on other days the variance is 0 and no note is added.
    const variance = offset === -8 ? d(-5) : 0
    shifts.push({
      id: due.handoverId,
      openedAt: due.from,
      openedBy: DEMO_REP,
      openedByName: REP.createdByName,
      float: 0,
      closedAt,
      expected: due.expected,
      counted: due.expected + variance,
      variance,
      repCash: true,
      countedEntries: idsToRemember(due.entries),
      ...(variance && { note: 'نقص في الفكة' }),
      createdAt: closedAt,
    })
  }
  return shifts
}

/** The till in the warehouse is open on the days on which somebody buys there. */
function counterShifts(ledger: DemoSeed, day: DayFrom): Shift[] {
  const from = day(-REP_DAYS)
  // Cash payments stamped by the office mark a day on which the counter was open; the set keeps
  // each date once. In the plan, counter sales within these days fall on -2, -6, -9 and -13.
  const soldOn = new Set(
    (ledger.payments ?? NO_ROWS)
      .filter(
        ({ createdBy, method, date }) => createdBy === OFFICE.createdBy && method === 'cash' && date >= from,
      )
      .map(({ date }) => date),
  )
  // Today is left out because its till has not been closed yet.
  const closed = [...soldOn].filter((date) => date < day(0))
  // The hours from 8 to 17 enclose the counter sales of the plan, which are made at 15 and 16.
  return tillShifts(
    ledger,
    closed.map((date) => ({ id: `sh-${date}`, open: at(date, 8), close: at(date, 17), float: 100 })),
  )
}
