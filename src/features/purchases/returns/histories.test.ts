/**
 * Goods are bought by the carton and by the piece, go back at the price that the form fills in, and prices are put right on their
 * bills. The supplier is owed what is left of each bill, at what that says by now.
 */
import fc from 'fast-check'

import { savePurchaseReturn } from '@/books/purchases/purchaseReturns'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { fields } from '@/books/testing/steps'
import { supplierBalancesOf } from '@/core/parties/balances'
import { aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { sumOf } from '@/core/values/numbers'
import { saveForm } from '@/features/purchases/editor/saveForm'
import { aForm, aFormLine } from '@/features/purchases/editor/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { itemsOf } from './returnForm'
import { countedIn, pickedLine, type Shelf } from './returnLine'

const CARTON = { unit: 'كرتونة', per: 12 }
const HIS = { id: 'supplier', name: 'مورّد' }

const price = fc.constantFrom(250, 20, 7)
const per = fc.constantFrom(1, CARTON.per)

const aStep = fields({
  does: fc.constantFrom('buy', 'send back', 'send back', 'correct'),
  lines: fc.array(fields({ count: fc.integer({ min: 1, max: 5 }), price, per }), {
    minLength: 1,
    maxLength: 2,
  }),
  pick: fc.nat(9),
  count: fc.integer({ min: 1, max: 40 }),
  per,
})

type Line = { readonly count: number; readonly per: number; price: number; left: number }

type Bill = { readonly id: string; readonly date: string; readonly lines: readonly Line[] }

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

async function sendBack(date: string, count: number, unit: string): Promise<void> {
  const product = productNow()
  if (!product) throw new Error('The product is gone')
  const shelf: Shelf = { ...getData(), product, live: [], supplierId: HIS.id }
  const line = countedIn(pickedLine({ shelf, qty: count, hasDevices: false }, 3), unit, shelf, 3)
  const items = itemsOf({ lines: [line], decimals: 3 }, () => shelf)
  await savePurchaseReturn({ date, supplierId: HIS.id, items })
}

/** Out of the latest bill first, and on one bill the dearest. */
function takeOut(bills: readonly Bill[], pieces: number): void {
  let open = pieces
  for (const { lines } of bills.toReversed()) {
    for (const line of lines.toSorted((a, b) => b.price / b.per - a.price / a.per)) {
      const taken = Math.min(open, line.left)
      line.left -= taken
      open -= taken
    }
  }
}

it('leaves a supplier with what is left of each bill', () =>
  fc.assert(
    fc.asyncProperty(fc.array(aStep, { maxLength: 9 }), async (steps) => {
      await openTestBusiness({
        catalog: [aProduct({ stock: 0, costPrice: 0, packs: [CARTON] })],
        suppliers: [aSupplier(HIS)],
      })
      const bills: Bill[] = []
      const left = () => sumOf(bills, ({ lines }) => sumOf(lines, (line) => line.left))
      for (const [at, { does, lines, pick, count, per }] of steps.entries()) {
        const date = `2024-05-0${at + 1}`
        const bill = bills[pick % bills.length]
        if (does === 'buy') {
          const bought = {
            id: `${at}`,
            date,
            lines: lines.map((line) => ({ ...line, left: line.count * line.per })),
          }
          bills.push(bought)
          await saveBill(bought)
        } else if (does === 'correct' && bill) {
          const line = bill.lines[pick % bill.lines.length]
          if (line && lines[0]) line.price = lines[0].price
          await saveBill(bill)
        } else if (does === 'send back' && count * per <= left()) {
          await sendBack(date, count, per === 1 ? '' : CARTON.unit)
          takeOut(bills, count * per)
        }
        const { entries, expenses, purchases } = getData()
        const owed = supplierBalancesOf(entries, expenses, purchases).get(HIS.id) ?? 0
        const value = sumOf(bills, ({ lines }) =>
          sumOf(lines, (line) => (line.left * line.price * 1000) / line.per),
        )
        expect(Math.abs(owed - value)).toBeLessThan(2 * steps.length)
        await expectStockToHold()
      }
    }),
    { numRuns: 40 },
  ))
