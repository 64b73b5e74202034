/**
 * Goods are bought by the carton and by the piece, go back at the price that the form fills in, and prices are put right on their
 * bills. The supplier is owed what is left of each bill, at what that says by now.
 */
import fc from 'fast-check'

import { laterMoment, saveProduct } from '@/books/catalogue/saveProduct'
import { repriceReturnsLate, savePurchaseReturn } from '@/books/purchases/purchaseReturns'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { fields } from '@/books/testing/steps'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { supplierBalancesOf } from '@/core/parties/balances'
import { aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { lineOf } from '@/features/purchases/editor/addingLines'
import { saveForm } from '@/features/purchases/editor/saveForm'
import { aForm, aFormLine } from '@/features/purchases/editor/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { itemsOf, refilled } from './returnForm'
import { countedIn, pickedLine, type Shelf } from './returnLine'

const CARTON = { unit: 'كرتونة', per: 12 }
const HIS = { id: 'supplier', name: 'مورّد' }

/**
 * A piece out of a carton at 250 costs 20.8333, one at 20 costs 1.6667 and one at 7 costs 0.5833,
 * so cartons bring in rounding. None of these, nor the prices of single pieces, equals the agreed
 * price below, which therefore cannot be mistaken for a billed one.
 */
const price = fc.constantFrom(250, 20, 7)
const per = fc.constantFrom(1, CARTON.per)

/** What he agrees to give for a piece, which no bill has ever said. */
const AGREED = 4

/**
 * What is asked for may be more than there is, up to nine cartons or 108 pieces in one line. Such
 * a step is skipped when it runs.
 */
const aBack = fields({ count: fc.integer({ min: 1, max: 9 }), per, isAgreed: fc.boolean() })
type Back = typeof aBack extends fc.Arbitrary<infer Drawn> ? Drawn : never

/**
 * Sending back stands twice in the list, which makes it twice as likely as each other step. Every
 * step draws all fields, and what it does decides which of them are used.
 */
const aStep = fields({
  does: fc.constantFrom('buy', 'send back', 'send back', 'correct', 'type again', 'take out'),
  lines: fc.array(fields({ count: fc.integer({ min: 1, max: 5 }), price, per }), {
    minLength: 1,
    maxLength: 3,
  }),
  pick: fc.nat(9),
  back: fc.array(aBack, { minLength: 1, maxLength: 2 }),
})

/**
 * The price can be changed in place on purpose. What went back points at the same object, so a
 * corrected bill also changes what the model expects of earlier returns.
 */
type Line = { readonly count: number; readonly per: number; price: number }

type Bill = { readonly id: string; readonly date: string; lines: readonly Line[] }

/** Of which line they were, unless their price was agreed. */
type Gone = { readonly pieces: number; readonly per: number; readonly date: string; readonly line?: Line }

const piecesOf = ({ count, per }: Pick<Line, 'count' | 'per'>) => count * per
const priceOf = ({ price, per }: Line) => price / per

/**
 * Saves under the bill's own id, so a second call corrects the bill instead of adding another.
 * Keys are positions: a line that moves within the bill also gets another key.
 */
const saveBill = ({ id, date, lines }: Bill) =>
  saveForm(
    aForm({
      id,
      date,
      supplier: HIS,
      lines: lines.map((line, at) => {
        const pack = line.per === 1 ? undefined : CARTON
        return aFormLine({ key: `${at}`, qty: `${line.count}`, cost: `${line.price}`, pack })
      }),
    }),
  )

/**
 * Builds a return in the way the form does: pick the product, choose the unit, perhaps type a
 * price, refill against the other lines, then turn the lines into items.
 */
async function sendBack(date: string, back: readonly Back[]): Promise<void> {
  const product = productNow()
  if (!product) throw new Error('The product is gone')
  const shelf: Shelf = { ...getData(), product, live: [], supplierId: HIS.id }
  const lines = back.map(({ count, per, isAgreed }) => {
    const picked = pickedLine({ shelf, qty: count, hasDevices: false }, 3)
    const line = countedIn(picked, per === 1 ? undefined : product.packs?.[0], shelf, 3)
    // Only cost is replaced, not auto, which marks the price as typed: 4 for a piece or 48 for a
    // carton. Refilling then has to leave it alone.
    return isAgreed ? { ...line, cost: `${AGREED * per}` } : line
  })
  // Each line was picked as if it were the only one. Refilling prices them together, so that two
  // lines do not both claim the last pieces of the same bill.
  const form = { lines: refilled({ lines, decimals: 3 }, () => shelf), decimals: 3 }
  await savePurchaseReturn({ date, supplierId: HIS.id, items: itemsOf(form, () => shelf) })
}

/**
 * Out of the latest bill first, and on one bill the dearest, but cartons first out of cartons. So were those whose price was
 * agreed.
 */
function takenOut(bills: readonly Bill[], gone: readonly Gone[], asked: Gone): Gone[] {
  // Bills are added in the order of their dates, so reversing them puts the latest first. Each
  // line begins with all the pieces it brought.
  const lines = bills.toReversed().flatMap((bill) => {
    const dearestFirst = bill.lines.toSorted((a, b) => priceOf(b) - priceOf(a))
    return dearestFirst.map((line) => ({ line, from: bill.date, left: piecesOf(line) }))
  })
  // Takes pieces for one return, line by line, until nothing is open. Say a later bill brought
  // five pieces at 7 and an earlier one two cartons at 20. Eight single pieces take the five and
  // then three out of a carton, while a whole carton goes straight to the earlier bill.
  function take({ pieces: open, per, date }: Gone): Gone[] {
    // Gives 1 only when a carton is asked for and the line was bought in cartons. Because the sort
    // is stable, latest and dearest first still holds among equals.
    const isCarton = ({ line }: (typeof lines)[number]) => Number(per > 1 && line.per === per)
    return lines
      .toSorted((a, b) => isCarton(b) - isCarton(a))
      .flatMap((each) => {
        // A bill dated after the return cannot have brought its goods. This matters for the agreed
        // returns, which are worked through again after later bills came in.
        const taken = each.from <= date ? Math.min(open, each.left) : 0
        open -= taken
        each.left -= taken
        return taken > 0 ? { line: each.line, date, per, pieces: taken } : []
      })
  }
  // The order of these steps counts. Returns tied to a line are taken off first. Those at an
  // agreed price have no line, so they are placed again on what remains, and only their effect on
  // left is used. The new request comes last and gets the rest.
  for (const each of lines) each.left -= sumOf(gone, ({ line, pieces }) => (line === each.line ? pieces : 0))
  for (const each of gone) if (!each.line) take(each)
  return take(asked)
}

it('leaves a supplier with what is left of each bill', () =>
  fc.assert(
    fc.asyncProperty(fc.array(aStep, { maxLength: 9, size: 'max' }), async (drawn) => {
      // The first two steps are made purchases, so that later ones have bills to send back from,
      // correct or shorten.
      const steps = drawn.map((step, at) => (at < 2 ? { ...step, does: 'buy' } : step))
      await openTestBusiness({
        catalog: [aProduct({ stock: 0, costPrice: 0, packs: [CARTON] })],
        suppliers: [aSupplier(HIS)],
      })
      const bills: Bill[] = []
      const gone: Gone[] = []
      // Pieces on all bills less those gone, whether their price was billed or agreed.
      const left = () =>
        sumOf(bills, ({ lines }) => sumOf(lines, piecesOf)) - sumOf(gone, ({ pieces }) => pieces)
      // At most nine steps are drawn, so the day stays a single digit and each step comes a day
      // after the one before.
      for (const [at, { does, lines, pick, back }] of steps.entries()) {
        const date = `2024-05-0${at + 1}`
        // The drawn number wraps around the bills there are. Before the first purchase the
        // remainder is NaN and bill is undefined, which the checks below allow for.
        const bill = bills[pick % bills.length]
        const line = bill?.lines[at % bill.lines.length]
        const others = bill?.lines.filter((each) => each !== line) ?? []
        if (does === 'buy') {
          // The lines are copied, as later steps change their prices and the drawn values must
          // stay as they were.
          const bought = { id: `${at}`, date, lines: lines.map((each) => ({ ...each })) }
          bills.push(bought)
          await saveBill(bought)
        } else if (does === 'send back' && sumOf(back, piecesOf) <= left()) {
          await sendBack(date, back)
          // Added one at a time, so that the second request sees what the first has already taken.
          for (const each of back) {
            const asked = { pieces: piecesOf(each), per: each.per, date }
            gone.push(...(each.isAgreed ? [asked] : takenOut(bills, gone, asked)))
          }
        } else if (bill && line && does === 'correct') {
          // Changes the object that gone may point at, so returns out of this line are expected at
          // the new price from here on.
          line.price = lines[0]?.price ?? 0
          await saveBill(bill)
        } else if (bill && line && does === 'type again') {
          // Which of two that say the same was typed again, nobody can tell.
          const isSame = (each: Line) => piecesOf(each) === piecesOf(line) && priceOf(each) === priceOf(line)
          // Typing a line again moves it to the end of the bill, where it also gets another key.
          // If another line has equal pieces and an equal price, the bill is saved unchanged.
          if (!others.some(isSame)) bill.lines = [...others, line]
          await saveBill(bill)
        } else if (bill && line && does === 'take out' && others.length > 0) {
          // A line can go only while at least as many pieces are left as it brought. Otherwise the
          // bill is saved as it stands.
          if (piecesOf(line) <= left()) bill.lines = others
          await saveBill(bill)
        }
        const { entries, expenses, purchases } = getData()
        const owed = supplierBalancesOf(entries, expenses, purchases).get(HIS.id) ?? 0
        // What the bills come to, less what went back: at the present price of its line, or at the
        // agreed one. Because lines are shared objects, corrections are already in it.
        const value =
          sumOf(bills, (each) => sumOf(each.lines, ({ count, price }) => count * price)) -
          sumOf(gone, (each) => each.pieces * (each.line ? priceOf(each.line) : AGREED))
        // The books count in thousandths, hence the factor. Prices of pieces out of cartons are
        // rounded, so the allowance grows with the steps: after nine of them the difference must
        // stay below 27 thousandths.
        expect(Math.abs(owed - value * 1000)).toBeLessThan(3 * steps.length)
        await expectStockToHold()
        // What went back of a line that is taken out stays at its price. Of which it is from now on, nobody can tell.
        if (gone.some(({ line }) => line && !bills.some(({ lines }) => lines.includes(line)))) return
      }
    }),
    { numRuns: 100 },
  ))

it('takes a carton back at what it was billed for, though it turns out to hold more', async () => {
  await openTestBusiness({
    catalog: [aProduct({ stock: 0, costPrice: 0, packs: [CARTON] })],
    suppliers: [aSupplier(HIS)],
  })
  const carton = { count: 1, per: CARTON.per, isAgreed: false }
  const owed = () => {
    const { entries, expenses, purchases } = getData()
    return supplierBalancesOf(entries, expenses, purchases).get(HIS.id)
  }
  const bill = { id: 'bill', date: '2024-05-01', lines: [{ count: 5, per: CARTON.per, price: 24 }] }
  await saveBill(bill)
  await sendBack('2024-05-02', [carton, { ...carton, per: 1 }])
  // Five cartons at 24 make 120. A carton for 24 and a piece for 2 went back, which leaves 94.
  expect(owed()).toBe(94_000)

  await laterMoment()
  const packs = [{ ...CARTON, per: 16 }]
  // The carton now holds 16 pieces instead of 12. Stock was 60 less 13, or 47, and growth adds 4
  // times 4, which makes 63.
  await saveProduct({ id: 'product', name: 'أرز', packs }, undefined, {
    growth: 4 * (16 - CARTON.per),
  })
  await laterMoment()
  const product = productNow()
  if (!product) throw new Error('The product is gone')
  // The purchase form still proposes 24 for a carton, not 32 for sixteen pieces at the old price
  // of 2.
  expect(lineOf({ product, qty: 1, pack: packs[0] }, aForm({ supplier: HIS })).cost).toBe('24')
  await sendBack(isoDay(), [carton])
  // The larger carton goes back for the 24 that was billed, so 94 becomes 70.
  expect(owed()).toBe(70_000)
  // Neither those that went back before nor these wait for another price.
  await repriceReturnsLate()
  // Saving the same bill again goes through the repricing of its returns, and must change nothing
  // either.
  await saveBill(bill)
  expect(owed()).toBe(70_000)
  // The single piece had gone back for a 12th of its carton, and was a 16th.
  expect(balancesOf(journalOfLedger(getData())).get('inventory')).toBe(70_500)
  await expectStockToHold()
})
