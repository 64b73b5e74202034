/** For tests: the everyday events of a business. Each leaves the records that its write operation leaves. */
import fc from 'fast-check'

import type { Books, CollectionName, RecordOf } from '@/core/books'
import { ACCOUNT } from '@/core/money/chart'
import { pendingOn } from '@/core/money/onTheWay'
import { type MoneyDirection, reachesBank } from '@/core/money/paymentMethods'
import {
  aCheque,
  aManualEntry,
  aManualLine,
  anExpense,
  aSettlement,
  aShift,
  aTransfer,
} from '@/core/money/testing/fixtures'
import { onAccount, spendableCredit } from '@/core/parties/balances'
import { foreignPayables, settleForeign } from '@/core/parties/foreignPayables'
import { purchaseIssueLines } from '@/core/projects/site/siteIssueLines'
import type { SiteIssue } from '@/core/projects/site/siteMaterials'
import {
  aBillFor,
  aClaim,
  aHold,
  aRelease,
  aSiteIssue,
  aSubClaim,
  movesFor,
} from '@/core/projects/testing/fixtures'
import { landedCost } from '@/core/purchases/landedCost'
import { creditedAt, totalSentBack } from '@/core/purchases/purchase'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { InvoiceLine, InvoiceRecord } from '@/core/sales/invoice'
import { anInvoice, anInvoiceLine, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { computeTotals } from '@/core/sales/totals'
import { payrollFigures } from '@/core/staff/payroll'
import {
  aProduct,
  aPurchase,
  aPurchaseItem,
  aPurchaseReturn,
  aStockMove,
} from '@/core/stock/testing/fixtures'
import { type IsoDay, type IsoTime, isoTime } from '@/core/values/days'
import { type MoneyAmount, roundShare } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'

/**
 * A payment method with a rail of its own: what it takes in stays pending until a payout on that
 * rail covers it, as card takings do on theirs.
 */
export const APP = 'app-wasel'
const METHODS = ['cash', 'bank', 'card', 'cheque', 'custom-wallet', 'custody-1', APP] as const
const MONEY_ACCOUNTS = ['cash', 'bank', 'bank:bank-1', 'money:custody-1', ACCOUNT.leaseDeposits] as const
const [FIXED_PROJECT, FUNDED_PROJECT] = ['project-1', 'project-2']

/** Everything that is left to chance in one event. Each kind of event reads what it needs. */
export const chances = fc.record({
  day: fc.nat(20),
  amount: fc.integer({ min: 1_000, max: 900_000 }),
  part: fc.constantFrom(0, 0.1, 0.37, 1),
  method: fc.constantFrom(...METHODS),
  /** Chooses among records, parties and variants. */
  pick: fc.nat(59),
  flag: fc.boolean(),
  lines: fc.array(
    fc.record({
      kind: fc.constantFrom('rice', 'oil', 'service', 'dish'),
      qty: fc.constantFrom(1, 3, 0.25, 12),
      // A twelfth, as goods sold by the pack have.
      cost: fc.nat(600_000).map((twelfths) => twelfths / 12),
    }),
    { minLength: 1, maxLength: 3 },
  ),
})

export type Chances = typeof chances extends fc.Arbitrary<infer Values> ? Values : never

/** One event on its way into the books. */
type Happening = Chances & {
  /**
   * As they stood before this event. Records that the event itself puts are not in here.
   */
  readonly books: Books
  readonly decimals: number
  readonly customerId: RecordId
  readonly supplierId: RecordId
  readonly share: (whole: MoneyAmount) => MoneyAmount
  /** A new id, and the day and time of the event. */
  readonly stamp: () => { id: RecordId; date: IsoDay; createdAt: IsoTime }
  readonly put: <Name extends CollectionName>(name: Name, record: RecordOf<Name>) => RecordOf<Name>
}

/**
 * Gives undefined where there are no rows, since a remainder by 0 is NaN and no row stands there.
 * Callers take that to mean there is nothing to act on. Pick 7 among three rows gives the one at
 * index 1.
 */
const picked = <Row>({ pick }: Happening, rows: readonly Row[] = []) => rows[pick % rows.length]

const salesOf = ({ books }: Happening) => books.invoices?.filter(({ type }) => type === 'sale')

/**
 * A bank account is named only where the method reaches a bank in that direction, and even then
 * only by the flag, so money that names no account occurs too.
 */
function paidBy({ method, flag }: Happening, direction: MoneyDirection) {
  return { method, bankAccountId: flag && reachesBank(method, direction) ? 'bank-1' : undefined }
}

/**
 * The price stays above the cost, even for goods that cost nothing: 12,000 sells at 16,600.
 */
function soldLine({ kind, qty, cost }: Chances['lines'][number]): InvoiceLine {
  const line = anInvoiceLine({ productId: kind, qty, unitPrice: cost * 1.3 + 1_000, costAtSale: cost })
  if (kind !== 'dish') return line
  // A dish uses half a unit of rice, and its cost holds more than its recipe explains. At a cost
  // of 1,000 it is 900: 500 for rice, 250 absorbed and 150 that no counted stock accounts for.
  const recipe = { uses: [{ productId: 'rice', qty: 0.5, cost }], absorbed: 250 }
  return { ...line, recipe, costAtSale: Math.round(cost / 2) + 400 }
}

/**
 * The stamp and the totals are spread after the fields, so a document built from another one gets
 * its own id, date and figures. Stock moves follow the document because they carry its id.
 */
function writeDocument(event: Happening, fields: Partial<InvoiceRecord> & Pick<InvoiceRecord, 'items'>) {
  const { put, stamp, decimals } = event
  const { subtotal, total } = computeTotals(fields.items, fields.discount, decimals, fields.taxRate)
  const document = put('invoices', anInvoice({ ...fields, ...stamp(), subtotal, total }))

  for (const line of document.items) {
    if (document.type === 'quote' || line.restock === false || line.productId === 'service') continue
    // Goods with a recipe move their ingredients and not themselves: 12 dishes at half a unit each
    // move 6 of rice. A plain line counts as one use of its own product.
    for (const { productId, qty } of line.recipe?.uses ?? [{ productId: line.productId, qty: 1 }]) {
      const moved = { qty: -onAccount(document.type, qty * line.qty), reason: document.type }
      if (productId)
        put('stockMoves', aStockMove({ ...stamp(), ...moved, productId, invoiceId: document.id }))
    }
  }
  return document
}

/**
 * An amount of 0 leaves no payment and takes no stamp. Callers can tell by the undefined that
 * comes back.
 */
function pay(event: Happening, { id: invoiceId }: InvoiceRecord, amount: MoneyAmount) {
  if (amount <= 0) return undefined
  return event.put('payments', aPayment({ ...event.stamp(), ...paidBy(event, 'in'), invoiceId, amount }))
}

/**
 * Credit is spent by a pair of records with one batch id: a payment from the balance and an entry
 * that uses the balance up. No money account is touched, so neither names a method. With 5,000 of
 * credit against a total of 8,000, both say 5,000.
 */
function spendCredit({ books, put, stamp }: Happening, { id, customerId = '', total }: InvoiceRecord) {
  const amount = Math.min(total, spendableCredit(books.entries, 'customer', customerId))
  if (amount <= 0) return
  const batchId = `batch-${id}`
  put('payments', aPayment({ ...stamp(), invoiceId: id, amount, fromBalance: true, batchId }))
  put('entries', aPartyEntry({ ...stamp(), partyId: customerId, amount, batchId }))
}

/**
 * Money from a customer is a negative entry, as it lowers what he owes. The entry is returned
 * because a fund batch has to name its id.
 */
function takeAdvance(event: Happening) {
  const { put, stamp, customerId: partyId, amount, pick } = event
  const wasPayment = pick % 3 === 0 || undefined
  return put(
    'entries',
    aPartyEntry({ ...stamp(), ...paidBy(event, 'in'), partyId, amount: -amount, wasPayment }),
  )
}

function writeIssue({ put, stamp }: Happening, fields: Partial<SiteIssue>) {
  const issue = put('siteIssues', aSiteIssue({ ...stamp(), ...fields }))
  // The stamp is spread last, so it replaces the id and date that the derived move came with, and
  // the move keeps its other fields.
  for (const move of movesFor(issue)) put('stockMoves', { ...move, ...stamp() })
}

const SELLING = {
  sale(event: Happening) {
    // One pick settles several choices at once. Pick 12 gives a taxed sale for the funded project
    // to a known customer; pick 15 gives a taxed one to nobody in particular.
    const { lines, flag, pick, part, customerId } = event
    const sale = writeDocument(event, {
      items: lines.map(soldLine),
      customerId: pick % 5 === 0 ? undefined : customerId,
      projectId: pick % 4 === 0 ? FUNDED_PROJECT : undefined,
      discount: flag ? { mode: 'percent', value: 7.5 } : { mode: 'amount', value: pick },
      taxRate: pick % 3 === 0 ? 14 : undefined,
    })
    // A part of 0 would pay nothing, so that case tries the customer's waiting credit instead.
    if (part === 0) spendCredit(event, sale)
    else pay(event, sale, event.share(sale.total))
  },
  quote: (event: Happening) => writeDocument(event, { type: 'quote', items: event.lines.map(soldLine) }),
  return(event: Happening) {
    const sale = picked(event, salesOf(event))
    if (!sale) return
    // Each line names the sale and the place it came from. With the flag, the first line is not
    // restocked, so writeDocument puts no move for it.
    const items = sale.items.map((line, sourceLine) => ({
      ...line,
      sourceId: sale.id,
      sourceLine,
      ...(event.flag && sourceLine === 0 && { restock: false }),
    }))
    // The sale's customer, discount and tax rate carry over, so the return is totalled on the same
    // terms. Its own type and items come after the spread and win.
    const document = writeDocument(event, { ...sale, type: 'return', items })
    pay(event, document, event.share(document.total))
  },
  cheque(event: Happening) {
    const { put, stamp, amount, flag } = event
    const sale = picked(event, salesOf(event))
    // The method is forced to cheque whatever was drawn, so that the payment matches the record
    // beside it. Without a sale or the flag there is no payment, and the cheque stays pending.
    const payment = sale && flag ? pay({ ...event, method: 'cheque' }, sale, amount) : undefined
    put(
      'cheques',
      aCheque({ ...stamp(), amount, status: payment ? 'cleared' : 'pending', paymentId: payment?.id }),
    )
  },
  advance: takeAdvance,
  refund(event: Happening) {
    const { books, put, stamp, customerId: partyId, pick } = event
    // No more than the credit still free can be given back, and a share of 0 leaves no entry. The
    // amount is positive, opposite to an advance, because money goes out.
    const amount = event.share(spendableCredit(books.entries, 'customer', partyId))
    const projectId = pick < 30 ? FUNDED_PROJECT : undefined
    if (amount > 0)
      put('entries', aPartyEntry({ ...stamp(), ...paidBy(event, 'out'), partyId, amount, projectId }))
  },
  // Changes what a party owes or is owed without moving money, in either direction by the flag.
  // Picks below 40 go to a customer, the others to a supplier.
  correction({ put, stamp, pick, flag, amount, customerId, supplierId }: Happening) {
    const account = pick < 40 ? { partyId: customerId } : { party: 'supplier' as const, partyId: supplierId }
    const kind = pick % 3 === 0 ? 'adjustment' : 'opening'
    put('entries', aPartyEntry({ ...stamp(), ...account, kind, amount: flag ? -amount : amount }))
  },
  payout(event: Happening) {
    const { books, put, stamp, flag, pick } = event
    const items = pendingOn({ method: flag ? APP : 'card' }, books)
    // Covers the first one to three payments that still wait, so some may be left for a later
    // payout.
    const covered = items.slice(0, 1 + (pick % 3))
    const gross = sumOf(covered, (item) => item.amount)
    const paymentIds = covered.map((item) => item.paymentId)
    // The fee is at most a quarter of the gross. Of 10,000 with a part of 0.37 it is 925, and
    // 9,075 arrives. Card takings name no rail.
    const payout = { gross, fee: event.share(gross / 4), paymentIds, rail: flag ? APP : undefined }
    if (gross > 0) put('settlements', aSettlement({ ...stamp(), ...payout }))
  },
}

const BUYING = {
  purchase(event: Happening) {
    const { put, stamp, lines, flag, pick, amount, decimals } = event
    const rate = flag ? 4.85 : 1
    const billed = lines.map(({ kind, qty, cost }) => ({
      productId: kind,
      qty,
      unitCost: Math.round(cost) + 1_000,
    }))
    // An odd pick adds extras to the bill, which the landed unit costs then have to carry.
    const landed = landedCost(
      { lines: billed, rate, extras: pick % 2 ? [{ amount, rate: 1 }] : [] },
      decimals,
    )
    // Without a supplier there is no account to owe on, so such a purchase is paid in full.
    const supplierId = pick % 5 === 0 ? undefined : event.supplierId
    const purchase = put(
      'purchases',
      aPurchase({
        ...stamp(),
        ...paidBy(event, 'out'),
        supplierId,
        currency: flag ? 'USD' : 'LYD',
        rate,
        items: billed.map((line, at) =>
          aPurchaseItem({ ...line, landedUnitCost: landed.lines[at]?.unitCost }),
        ),
        goodsTotal: landed.goods,
        extrasTotal: landed.extras,
        owedForeign: sumOf(landed.lines, (line) => line.value),
        paid: supplierId ? event.share(landed.goods) : landed.goods,
      }),
    )

    // Only rice and oil are kept in stock here. Services and dishes on a bill get no move, though
    // their cost is part of the purchase.
    const isStocked = (productId?: RecordId) => productId === 'rice' || productId === 'oil'
    for (const { productId, qty, landedUnitCost: unitCost } of purchase.items) {
      const move = { productId, qty, unitCost, purchaseId: purchase.id, reason: 'purchase' as const }
      if (isStocked(productId)) put('stockMoves', aStockMove({ ...stamp(), ...move }))
    }
    // Every third pick sends the goods on to a site at once. The issue names the purchase, and its
    // lines are worked out from the stored items.
    if (pick % 3 > 0) return
    const onSite = purchaseIssueLines(
      purchase,
      (id) => (isStocked(id) ? {} : null),
      () => amount,
    )
    writeIssue(event, { purchaseId: purchase.id, lines: onSite })
  },
  purchaseReturn({ put, stamp, supplierId, amount, decimals }: Happening) {
    const goods = creditedAt(amount, { productId: 'rice', name: 'أرز', qty: 0.25 }, decimals)
    // Stamped ahead of its entry because the two records name each other: the return needs the
    // entry's id, and the entry the return's.
    const entry = stamp()
    const total = totalSentBack([goods])
    const { id } = put(
      'purchaseReturns',
      aPurchaseReturn({ ...stamp(), items: [goods], total, entryId: entry.id }),
    )
    // A negative bill lowers what is owed to the supplier. The return id marks it as belonging to
    // a return, so the stock law does not count it as goods bought by amount alone.
    const bill = { kind: 'bill', stockPurchase: true, amount: -total, returnId: id } as const
    put('entries', aPartyEntry({ ...entry, party: 'supplier', partyId: supplierId, ...bill }))
    const move = {
      productId: 'rice',
      qty: -goods.qty,
      unitCost: goods.unitCost,
      reason: 'purchase',
      purchaseReturnId: id,
    } as const
    put('stockMoves', aStockMove({ ...stamp(), ...move }))
  },
  bill({ put, stamp, supplierId: partyId, amount, flag }: Happening) {
    put(
      'entries',
      aPartyEntry({ ...stamp(), party: 'supplier', partyId, kind: 'bill', amount, stockPurchase: flag }),
    )
  },
  expense(event: Happening) {
    const { put, stamp, amount, supplierId } = event
    const nature = picked(event, [{}, { categoryId: 'x-rent' }, { stockPurchase: true }, { supplierId }])
    put('expenses', anExpense({ ...stamp(), ...paidBy(event, 'out'), ...nature, amount }))
  },
  paymentInDollars({ books, put, stamp, supplierId, amount: amountForeign, flag, decimals }: Happening) {
    const rate = flag ? 4.6 : 5.1
    // Only the supplier's first open foreign debt is taken, and there may be none.
    const debt = foreignPayables(books.purchases, books.entries, books.expenses).get(supplierId)?.[0]
    const paid = {
      supplierId,
      currency: 'USD',
      rate,
      amountForeign,
      amount: roundShare(amountForeign * rate, decimals),
    }
    const { id: batchId } = put('expenses', anExpense({ ...stamp(), ...paid }))
    // Dollar purchases are booked at 4.85, so paying at 4.6 or 5.1 differs by 0.25 a dollar either
    // way. The difference goes into an entry of its own, tied to the expense by batch id and left
    // out when it is 0.
    const { fx } = settleForeign(debt, amountForeign, rate, decimals)
    const difference = {
      party: 'supplier',
      partyId: supplierId,
      kind: 'fx',
      currency: 'USD',
      batchId,
    } as const
    if (fx !== 0) put('entries', aPartyEntry({ ...stamp(), ...difference, amount: fx }))
  },
}

const CONTRACTING = {
  claim(event: Happening) {
    const { put, stamp, amount, flag, customerId } = event
    // At most a tenth is held back: of 500,000 with a part of 0.37, 18,500. The hold record is
    // written only with the flag.
    const retention = event.share(amount / 10)
    const claim = writeDocument(event, aClaim(amount, retention, { customerId }))
    if (flag) put('projectHolds', aHold({ ...stamp(), invoiceId: claim.id, amount: retention }))
    spendCredit(event, claim)
  },
  release(event: Happening) {
    const { id: invoiceId, total: amount } = writeDocument(event, aRelease(event.amount))
    // The hold takes its amount from the document's total, not from the event, so that the two
    // agree.
    if (event.flag) event.put('projectHolds', aHold({ ...event.stamp(), kind: 'release', invoiceId, amount }))
  },
  fundBatch(event: Happening) {
    // The advance is written first, since the batch must name its entry.
    const batch = { kind: 'fund', projectId: FUNDED_PROJECT, entryId: takeAdvance(event).id } as const
    event.put('projectHolds', aHold({ ...event.stamp(), ...batch, amount: event.amount }))
  },
  subClaim({ put, stamp, share, amount: gross, supplierId }: Happening) {
    const claim = put('subClaims', aSubClaim({ ...stamp(), supplierId, gross, retention: share(gross / 10) }))
    put('entries', aBillFor(claim))
  },
  subRelease({ put, stamp, amount, supplierId: partyId }: Happening) {
    // Spread into both the bill and the hold, so that party and amount cannot differ between them.
    const owed = { party: 'supplier', partyId, amount } as const
    const bill = put('entries', aPartyEntry({ ...stamp(), ...owed, kind: 'bill', hold: 'release' }))
    put('projectHolds', aHold({ ...stamp(), ...owed, kind: 'release', entryId: bill.id }))
  },
  siteIssue(event: Happening) {
    const lines = event.lines.map(({ kind, qty, cost }) => ({
      productId: kind,
      name: kind,
      qty,
      unitCost: cost,
    }))
    writeIssue(event, { projectId: FIXED_PROJECT, direction: event.flag ? 'back' : 'out', lines })
  },
}

const HOUSEKEEPING = {
  payroll(event: Happening) {
    const { put, stamp, amount, pick } = event
    const kind = pick % 2 ? 'advance' : 'salary'
    const { method: methodId, bankAccountId } = paidBy(event, 'out')
    // The deduction may be nothing or the whole amount, so a salary with nothing left to pay out
    // occurs as well.
    const figures = payrollFigures({ kind, amount, deducted: event.share(amount) })
    put('payroll', {
      ...stamp(),
      ...figures,
      employeeId: 'ali',
      employeeName: 'علي',
      kind,
      methodId,
      bankAccountId,
    })
  },
  count({ put, stamp, amount, flag, pick }: Happening) {
    // Quantities run from -7.5 to 7.25 in steps of a quarter, and pick 30 gives a move of none.
    const move = { qty: (pick - 30) / 4, unitCost: amount, reason: flag ? 'count' : 'adjust' } as const
    put('stockMoves', aStockMove({ ...stamp(), ...move }))
  },
  boughtGoods(event: Happening) {
    const { books, put, stamp, amount: unitCost, flag, pick } = event
    const goods = [...(books.expenses ?? []), ...(books.entries ?? [])].filter((row) => row.stockPurchase)
    // Undefined while nothing was bought by its amount. Several moves may pick the same purchase,
    // and they then share the money paid for it.
    const boughtBy = picked(event, goods)?.id
    // Typed in, or put right since.
    const raised = { qty: (flag ? pick + 1 : -pick) / 40, unitCost }
    // What came with a product is its owner's beyond that.
    const cameAlong = { qty: 0, broughtIn: 0, putRightBy: unitCost }
    // With the flag, pick 9 adds 0.25 of a unit; without it, pick 10 takes 0.25 away. An odd pick
    // without the flag moves no quantity and only puts a value right.
    put('stockMoves', aStockMove({ ...stamp(), ...(flag || pick % 2 === 0 ? raised : cameAlong), boughtBy }))
  },
  firstGoods({ put, stamp, amount, flag, pick }: Happening) {
    // The worth is what was brought in, whatever the quantity, so value without any quantity
    // occurs too.
    const move = { qty: flag ? 0 : pick, broughtIn: amount, reason: 'adjust' } as const
    put('stockMoves', aStockMove({ ...stamp(), ...move }))
  },
  product({ books, put, stamp, amount: cost, flag, pick: qty }: Happening) {
    const id = flag ? 'rice' : 'product'
    // These ids are fixed and do not come from the stamp, so a second product under the same id
    // would break the rule that ids are unique.
    if (byId(books.catalog).has(id)) return
    const lastUsedAt = isoTime(Date.parse(stamp().date))
    const costAnchor = qty % 2 ? { qty, cost } : undefined
    put(
      'catalog',
      aProduct({ id, costPrice: cost, stock: qty, costAnchor, createdAt: lastUsedAt, lastUsedAt }),
    )
  },
  transfer(event: Happening) {
    // One side follows the pick and the other the day, so they can meet: pick 7 and day 12 both
    // give index 2, and nothing is written.
    const [from, to] = [picked(event, MONEY_ACCOUNTS), MONEY_ACCOUNTS[event.day % MONEY_ACCOUNTS.length]]
    if (from !== to) event.put('transfers', aTransfer({ ...event.stamp(), from, to, amount: event.amount }))
  },
  shift({ put, stamp, amount, flag, pick }: Happening) {
    const { id, createdAt } = stamp()
    // Picks up to 9 leave the shift open, with no closing time and no variance. A negative
    // variance is cash that was short.
    put('shifts', aShift({ id, ...(pick > 9 && { closedAt: createdAt, variance: flag ? -amount : amount }) }))
  },
  manual(event: Happening) {
    const { put, stamp, amount } = event
    // The settings define own:capital but not own:deleted, so entries also post to an account that
    // is no longer listed.
    const accountId = picked(event, ['own:capital', 'own:deleted', ACCOUNT.payable, 'expense:x-rent'])
    // Both lines carry the same amount, which keeps the entry balanced whichever account is
    // credited.
    const lines = [aManualLine({ debit: amount }), aManualLine({ accountId, credit: amount })]
    put('manualEntries', aManualEntry({ ...stamp(), lines }))
  },
}

/**
 * The keys are the names that histories are drawn from, so an event added to a group is drawn
 * without further change. A name used in two groups would keep only the later one.
 */
export const EVENTS = { ...SELLING, ...BUYING, ...CONTRACTING, ...HOUSEKEEPING }
