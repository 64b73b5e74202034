import { saveProduct } from '@/books/catalogue/saveProduct'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { nextMoment } from '@/books/testing/nextMoment'
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import type { StockMove } from '@/core/stock/stockMove'
import { aProduct } from '@/core/stock/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import * as database from '@/platform/database/database'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { DatabaseError } from '@/platform/local/database/databaseError'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { saveCount } from './adjustments'
import { settleCounts } from './settleCounts'
import { expectStockToHold, productNow } from './testing/laws'

const SACKS = aProduct({ stock: 20, costAnchor: { qty: 20, cost: 2_000 } })

const sellThree = () => {
  const items = [anInvoiceLine({ productId: 'product', qty: 3, costAtSale: 2_000 })]
  return saveInvoice(anInvoiceInput({ customerId: undefined, customerName: '', date: isoDay(), items }))
}
const makeKilos = () =>
  saveProduct({ id: 'product', name: 'أرز', unit: 'كيلو' }, undefined, { unitsInOne: 10 })
const find105 = () => saveCount([{ productId: 'product', counted: 105 }])

/** What a phone without a line has in its books after these steps. */
async function booksAfter(steps: readonly (() => Promise<unknown>)[]) {
  await openTestBusiness({ catalog: [SACKS] })
  await setDatabaseLine({ state: 'unreachable' })
  for (const step of steps) {
    await step()
    await nextMoment()
  }
  await setDatabaseLine({ state: 'reachable' })
  return getData()
}

/** The server refuses the next batch, as another phone has just written the same. Gives what lets that one arrive here. */
function beOvertaken(): () => Promise<void> {
  const { writeBatch } = database
  let arrive = () => Promise.resolve()
  jest.spyOn(database, 'writeBatch').mockImplementationOnce((db) => {
    const writes = writeBatch(db)
    arrive = writes.commit.bind(writes)
    writes.commit = () => Promise.reject(new DatabaseError('not-found', 'No document to update'))
    return writes
  })
  return () => arrive()
}

it.each([
  { what: 'one had sold 3 sacks', other: [makeKilos], own: [sellThree, makeKilos], kilos: 170 },
  {
    what: 'one had sold 3 sacks, and the other finds 105 kilos',
    other: [sellThree, makeKilos],
    own: [makeKilos, find105],
    kilos: 105,
  },
])(
  'has $kilos kilos at their cost where two phones make sacks kilos, $what, and both notice at once',
  async ({ other, own, kilos }) => {
    const { invoices, stockMoves = [] } = await booksAfter(other)
    const { stockMoves: ownMoves = [] } = await booksAfter(own)
    const device = stockMoves[0]?.device ?? ''
    const unheard: StockMove[] = JSON.parse(JSON.stringify(stockMoves).replaceAll(device, 'other'))
    const stock = SACKS.stock + sumOf([...ownMoves, ...unheard], ({ qty }) => qty)
    await seed({ invoices, stockMoves: unheard, catalog: [{ ...SACKS, ...productNow(), stock }] })

    const arrive = beOvertaken()
    await settleCounts()
    await arrive()
    await settleCounts()
    expect(productNow()).toMatchObject({ stock: kilos, costPrice: 200 })
    await expectStockToHold()
  },
)
