/** A supplier who bills in dollars, at another rate each time, and gets goods back: he is owed to the cent what he has billed. */
import fc from 'fast-check'

import { deleteExpense } from '@/books/expenses/deleteExpense'
import { saveExpense } from '@/books/expenses/saveExpense'
import { aHistoryOf, fields } from '@/books/testing/steps'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { anExpense } from '@/core/money/testing/fixtures'
import { supplierBalancesOf } from '@/core/parties/balances'
import { foreignPayables } from '@/core/parties/foreignPayables'
import { aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { deletePurchase } from './deletePurchase'
import { deletePurchaseReturn, savePurchaseReturn } from './purchaseReturns'
import { savePurchase } from './savePurchase'

/**
 * Plays buying, returning, paying, correcting and deleting on one supplier's account, and reads
 * the balance in three ways: in dollars, in dinars and from the journal. A map keeps what each
 * record put on the account in dollars and how to remove it, so its sum can be held against the
 * books after a step. At the end a large bill and a payment of all that is owed must bring the
 * account to nothing, with the remaining difference booked as exchange loss. Bills from saveBill
 * share this price per piece and differ in quantity and rate.
 */
const PRICE = 9_990

const aStep = fields({
  does: fc.constantFrom('buy', 'buy', 'send back', 'send back', 'pay', 'correct', 'delete'),
  qty: fc.integer({ min: 1, max: 40 }),
  rate: fc.constantFrom(4.85, 5.37, 6.123, 7),
  pick: fc.nat(9),
})
/**
 * Taken from what the generator draws, so a field added to a step reaches play without a second
 * declaration.
 */
type Step = typeof aStep extends fc.Arbitrary<infer Drawn> ? Drawn : never

/** What a record has put on his account, or taken off it. */
type Posted = { readonly dollars: MoneyAmount; readonly remove: () => Promise<unknown> }

/**
 * Place 0 is the first of June. The closing bill and payment use places 20 and 21, so a history
 * has to stay below 20 to come before them.
 */
const dayOf = (at: number) => `2024-06-${String(at + 1).padStart(2, '0')}` as IsoDay

/**
 * The total and the cost of a piece are rounded apart. Two pieces at 5.37 make 107,293, while one
 * lands at 53,646, and twice that is 107,292.
 */
const saveBill = (id: string, date: IsoDay, qty: number, rate: number) => {
  const goodsTotal = Math.round(qty * PRICE * rate)
  const item = { productId: 'product', name: 'أرز', qty, unitCost: PRICE }
  const items = [{ ...item, landedUnitCost: Math.round(PRICE * rate) }]
  const amounts = { goodsTotal, total: goodsTotal, owedForeign: qty * PRICE }
  return savePurchase(aPurchase({ id, date, currency: 'USD', rate, items, ...amounts }))
}

/**
 * The dinars follow the rate of the payment, not that of a bill, and this is where an exchange
 * difference can come from.
 */
const pay = (id: string, date: IsoDay, amountForeign: MoneyAmount, rate: number) => {
  const amount = Math.round(amountForeign * rate)
  return saveExpense(
    anExpense({ id, date, supplierId: 'supplier', currency: 'USD', rate, amountForeign, amount }),
  )
}

/**
 * The line gives its cost in dinars and names neither currency nor dollars, so the books have to
 * find from the bills what it is worth in dollars.
 */
const sendBack = (id: string, date: IsoDay, qty: number, rate: number) => {
  const items = [{ productId: 'product', name: 'أرز', qty, unitCost: Math.round(PRICE * rate) }]
  return savePurchaseReturn({ id, date, supplierId: 'supplier', items })
}

const payDinars = (id: string, date: IsoDay, amount: MoneyAmount) =>
  saveExpense(anExpense({ id, date, supplierId: 'supplier', amount }))

/**
 * The journal carries the debt with the opposite sign, so payable is expected to be minus dinars.
 */
function stands() {
  const { purchases, entries, expenses } = getData()
  const journal = balancesOf(journalOfLedger(getData()))
  return {
    inDollars: foreignPayables(purchases, entries, expenses).get('supplier') ?? [],
    dinars: supplierBalancesOf(entries, expenses, purchases).get('supplier') ?? 0,
    payable: journal.get(ACCOUNT.payable) ?? 0,
    lost: journal.get(ACCOUNT.fxDifference) ?? 0,
  }
}

const open = () =>
  openTestBusiness({
    catalog: [aProduct({ stock: 1_000, costPrice: 50_000 })],
    suppliers: [aSupplier({ id: 'supplier' })],
  })

// Of the dear bill 90 pieces stay at 7 and of the cheap one 100 at 5, so 190 are owed in dollars.
// A credit at the average rate of 6 would leave other dinars booked.
it('is credited what his bill had said, in dollars and in dinars, without an exchange difference', async () => {
  await open()
  await saveBill('dear', dayOf(0), 100, 7)
  await saveBill('cheap', dayOf(1), 100, 5)
  await sendBack('back', dayOf(2), 10, 7)
  const dinars = PRICE * (90 * 7 + 100 * 5)
  const inDollars = [{ currency: 'USD', owed: 190 * PRICE, booked: dinars }]
  expect(stands()).toEqual({ inDollars, dinars, payable: -dinars, lost: 0 })
})

// The goods of both bills go back whole, so he owes what he was paid. With 50,000 dinars and
// 90,000 in dollars at 5, that is 90,000 in his currency and 500,000 dinars in all.
it.each([
  { dinars: 50_000, dollars: 90_000 },
  { dinars: 20_000, dollars: 100_000 },
  { dinars: 0, dollars: 100_000 },
])('owes %j that were paid for goods of two currencies, once they go back together', async (paid) => {
  await open()
  const ofRice = (unitCost: MoneyAmount) => [aPurchaseItem({ qty: 1, unitCost })]
  const bill = { supplierId: 'supplier', date: dayOf(0) }
  const atHome = { items: ofRice(50_000), goodsTotal: 50_000, paid: paid.dinars }
  const abroad = { items: ofRice(100_000), goodsTotal: 500_000, currency: 'USD', rate: 5 }
  const inDollars = { owedForeign: 100_000, paid: paid.dollars * 5, paidForeign: paid.dollars }
  await savePurchase(aPurchase({ ...bill, ...atHome, id: 'dinars' }))
  await savePurchase(aPurchase({ ...bill, ...abroad, ...inDollars, id: 'dollars' }))
  const goods = { productId: 'product', name: 'أرز', qty: 1 }
  const items = [500_000, 50_000].map((unitCost) => ({ ...goods, unitCost }))
  await savePurchaseReturn({ id: 'back', date: dayOf(1), supplierId: 'supplier', items })
  expect(stands().inDollars).toMatchObject([{ owed: -paid.dollars, booked: -paid.dollars * 5 }])
  expect(stands().dinars).toBe(-paid.dinars - paid.dollars * 5)
})

it('is owed what he billed, less what he was paid and got back', () =>
  fc.assert(
    fc.asyncProperty(fc.boolean(), aHistoryOf(aStep, 12), async (paysInDinars, steps) => {
      await open()
      const posted = new Map<string, Posted>()
      for (const [at, step] of steps.entries()) {
        // Payments in dinars are not put into posted, so a later 'delete' cannot pick them, and
        // the exact sum in dollars is checked just for histories without them.
        const isInDinars = paysInDinars && step.does === 'pay' && step.pick % 2 === 0
        if (isInDinars) await payDinars(`${at}`, dayOf(at), step.qty * 20_000)
        else await play(step, `${at}`, dayOf(at), posted)
        const [{ owed, booked } = { owed: 0, booked: 0 }] = stands().inDollars
        if (!paysInDinars) expect(owed).toBe(sumOf([...posted.values()], ({ dollars }) => dollars))
        // Dollars and their booked dinars must change sides together, or he would be owed in one
        // and owe in the other.
        expect(Math.sign(owed)).toBe(Math.sign(booked))
      }

      // More than he can have been paid ahead.
      await saveBill('last', dayOf(20), 1_000, 7)
      // The bill before it is for 9,990,000 in dollars, while even twelve returns of 40 pieces
      // come to 4,795,200. So something is owed here, and this pays it to the end at a rate that
      // no bill has.
      await pay('all', dayOf(21), stands().inDollars[0]?.owed ?? 0, 8)
      const { purchases, purchaseReturns, expenses } = getData()
      const cost = sumOf(expenses, ({ amount }) => amount) + sumOf(purchaseReturns, ({ total }) => total)
      // Once nothing is owed, what payments and returns cost beyond the billed goods is the loss.
      // For the last bill alone, paid at 8 instead of 7, that is 9,990,000 dinars.
      const lost = cost - sumOf(purchases, ({ goodsTotal }) => goodsTotal)
      expect(stands()).toEqual({ inDollars: [], dinars: 0, payable: 0, lost })
    }),
  ))

async function play({ does, qty, rate, pick }: Step, id: string, date: IsoDay, posted: Map<string, Posted>) {
  const { purchases = [] } = getData()
  // Without purchases the remainder is NaN and bill is undefined, so returning and correcting do
  // nothing.
  const bill = purchases[pick % purchases.length]
  if (does === 'buy') {
    await saveBill(id, date, qty, rate)
    posted.set(id, { dollars: qty * PRICE, remove: () => deletePurchase(id) })
  }
  if (does === 'send back' && bill) {
    // The bill's own rate is used and not the drawn one, so that the cost matches what a bill had
    // said.
    await sendBack(id, date, qty, bill.rate)
    posted.set(id, { dollars: -qty * PRICE, remove: () => deletePurchaseReturn(id) })
  }
  if (does === 'pay') {
    await pay(id, date, qty * 5_000, rate)
    posted.set(id, { dollars: -qty * 5_000, remove: () => deleteExpense(id) })
  }
  // The quantity is won back from the debt in dollars and just the rate changes, so what posted
  // holds for this bill stays right.
  if (does === 'correct' && bill) await saveBill(bill.id, bill.date, bill.owedForeign / PRICE, rate)
  if (does === 'delete') {
    // Slicing at the drawn place and taking the first picks one id. With nothing posted there is
    // none, and the lines below do nothing.
    const [gone] = [...posted.keys()].slice(pick % Math.max(1, posted.size))
    await posted.get(gone ?? '')?.remove()
    posted.delete(gone ?? '')
  }
}
