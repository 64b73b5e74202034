/*
 * Sells pieces out of cartons, brings them back and checks that no crumb of rounding stays in the
 * stock, on the customer's account or in the inventory account. The tests open a test business and
 * then buy, sell, recount and return through the functions that write its books. Returns go
 * through bringBack, which reads what is still returnable, turns a typed count into a pick and
 * saves the allocations that follow from it. As a step works on what the one before has left, the
 * order of the calls within a test matters.
 */
import { deleteProducts } from '@/books/catalogue/deleteProducts'
import { saveProduct } from '@/books/catalogue/saveProduct'
import { savePurchase } from '@/books/purchases/savePurchase'
import { saveCount } from '@/books/stock/adjustments'
import { settleCounts } from '@/books/stock/settleCounts'
import { expectStockToHold } from '@/books/stock/testing/laws'
import { writeOffExpired, writeOffStock } from '@/books/stock/writeOffs'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { lineQtyText, packLine, packsIn } from '@/core/catalogue/packs'
import { ACCOUNT } from '@/core/money/chart'
import { accountBalanceOf } from '@/core/parties/remaining'
import { mostSteps, NO_PICK, pickedGoods, returnedPack, typedPick } from '@/core/sales/returnPicks'
import { anInvoice, anInvoiceLine, aSupplier } from '@/core/sales/testing/fixtures'
import { aBatch, aProduct, aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { productNow } from '@/store/views/kept/products'
import { useStockValue } from '@/store/views/products'
import { useReturnable } from '@/store/views/returns'
import { createCustomerReturn } from './customerReturn'
import { saveInvoice } from './saveInvoice'
import { anInvoiceInput } from './testing/fixtures'

const customerId = 'customer-1'

/** Of what he may bring back by now. */
async function bringBack(count: number, loose: boolean): Promise<void> {
  // Takes the first offer. With none left it throws, so a return too many shows up here and not as
  // a wrong balance further on.
  const [offer] = useReturnable.read(customerId, undefined) ?? []
  if (!offer) throw new Error('Nothing is left to return.')
  // A pack of null counts in the product's own unit, undefined in the pack that the offer
  // suggests: after the recount below, 5 with null are 5 pieces, and 1 with undefined is a carton
  // of 12.
  const pick = typedPick({ ...NO_PICK, pack: loose ? null : undefined }, count, offer)
  const { allocations } = pickedGoods([offer], new Map([[offer.group.key, pick]]))
  await createCustomerReturn({ customerId, customerName: 'سالم' }, { allocations })
}

it('takes back single pieces of cartons that were sold before pieces were counted', async () => {
  await openTestBusiness({
    catalog: [aProduct({ name: 'أرز', unit: 'كرتون', stock: 20, costPrice: 120_000 })],
  })
  const items = [anInvoiceLine({ productId: 'product', unit: 'كرتون', qty: 4, unitPrice: 200_000 })]
  await saveInvoice(anInvoiceInput({ id: 'sale', customerId, items, paymentType: 'credit' }))
  await saveProduct({ id: 'product', name: 'أرز', unit: 'قطعة' }, undefined, { unitsInOne: 12 })

  // The 4 cartons are 48 pieces once the product is counted by the piece, yet the offer still
  // suggests the carton in which they were sold.
  const [offer] = useReturnable.read(customerId, undefined) ?? []
  expect(offer?.group).toMatchObject({ unit: 'قطعة', remaining: 48 })
  expect(offer && returnedPack(offer)).toEqual({ unit: 'كرتون', per: 12 })

  // The shelf starts at 16 × 12 = 192 pieces and the debt at 800,000. Five pieces at 200,000 / 12
  // make that 197 and 716,667. The counts add up to 48 pieces, so the last 23 have to bring the
  // debt to exactly 0, although the amounts on the way are rounded.
  const steps = [
    { count: 5, loose: true, stock: 197, owed: 716_667 },
    { count: 1, loose: false, stock: 209, owed: 516_667 },
    { count: 7, loose: true, stock: 216, owed: 400_000 },
    { count: 1, loose: true, stock: 217, owed: 383_333 },
    { count: 23, loose: true, stock: 240, owed: 0 },
  ]
  for (const { count, loose, stock, owed } of steps) {
    await bringBack(count, loose)
    expect([productNow('product')?.stock, accountBalanceOf(getData(), customerId)]).toEqual([stock, owed])
    await expectStockToHold()
  }
  expect(useReturnable.read(customerId, undefined)).toEqual([])
  // A returned line keeps the unit in which it was picked: the carton reads as 1 carton, not as 12
  // pieces.
  const returned = getData().invoices?.flatMap(({ type, items }) => (type === 'return' ? items : []))
  expect(returned?.map(lineQtyText).sort()).toEqual(['1 قطعة', '1 كرتون', '23 قطعة', '5 قطعة', '7 قطعة'])
})

// Out of cartons of 5, the cans sold make exactly one carton and must still read as 5 cans. 1/24
// and 1/144 have no finite decimal form, so their quantities can't be exact.
it.each([5, 24, 144])('takes back cans that were sold out of cartons of %s', async (held) => {
  const cans = packLine({ unit: 'حبة', per: 1 / held }, 5, 1_000)
  await openTestBusiness({
    catalog: [aProduct({ name: 'كولا', unit: 'كرتونة', stock: 20, costPrice: 12_000 })],
  })
  const items = [anInvoiceLine({ productId: 'product', ...cans })]
  await saveInvoice(anInvoiceInput({ id: 'sale', customerId, items, paymentType: 'credit' }))

  // What is left as text, and the most that can be picked of it. Without a pack to suggest, the
  // count is in the group's own unit, one for one; without an offer the result is undefined.
  const left = () => {
    const [offer] = useReturnable.read(customerId, undefined) ?? []
    const { unit, per } = (offer && returnedPack(offer)) ?? { unit: offer?.group.unit, per: 1 }
    return offer && [`${packsIn(offer.group.remaining, per)} ${unit}`, mostSteps(NO_PICK, offer)]
  }
  expect(left()).toEqual(['5 حبة', 5])
  await bringBack(2, false)
  expect([...(left() ?? []), accountBalanceOf(getData(), customerId)]).toEqual(['3 حبة', 3, 3_000])
  // From here on the product is counted in cans. What is left has to read the same as before,
  // though its stored quantity is now a count and no longer a fraction.
  await saveProduct({ id: 'product', name: 'كولا', unit: 'حبة' }, undefined, { unitsInOne: held })
  expect(left()).toEqual(['3 حبة', 3])
  await bringBack(1, false)
  expect([...(left() ?? []), accountBalanceOf(getData(), customerId)]).toEqual(['2 حبة', 2, 2_000])
  await bringBack(2, false)
  // Undefined, not 0 cans: a sliver left over from the fractions would keep the offer alive.
  expect([left(), accountBalanceOf(getData(), customerId)]).toEqual([undefined, 0])
  const returned = getData().invoices?.flatMap(({ type, items }) => (type === 'return' ? items : []))
  expect(returned?.map(lineQtyText).sort()).toEqual(['1 حبة', '2 حبة', '2 حبة'])
  expect(productNow('product')?.stock).toBeCloseTo(20 * held, 2)
})

it('takes back the last can of a sale of which others came back as rounded parts of a carton', async () => {
  const can = { unit: 'حبة', per: 1 / 24 }
  const cans = (count: number) => anInvoiceLine({ productId: 'product', ...packLine(can, count, 1_000) })
  // 0.041667 is a little more than 1/24. Three such returns leave the newer sale slightly less
  // than two cans, and its last one must still be offered as a whole can.
  const roundedCan = { ...cans(1), qty: 0.041667, sourceId: 'new', sourceLine: 0 }
  const invoices = [
    anInvoice({ id: 'old', date: '2024-05-01', total: 5_000, items: [cans(5)] }),
    anInvoice({ id: 'new', total: 5_000, items: [cans(5)] }),
    ...['a', 'b', 'c'].map((id) => anInvoice({ id, type: 'return', total: 1_000, items: [roundedCan] })),
  ]
  await openTestBusiness({ catalog: [aProduct({ unit: 'كرتونة', packs: [can] })], invoices })
  // Ten cans were sold and three are back. The two single returns use up the newer sale, which is
  // why the 5 of the older one come back as one line.
  for (const count of [1, 1, 5]) await bringBack(count, false)
  expect([useReturnable.read(customerId, undefined), accountBalanceOf(getData(), customerId)]).toEqual([
    [],
    0,
  ])
  const returned = getData().invoices?.flatMap(({ type, items }) => (type === 'return' ? items : []))
  expect(returned?.map(lineQtyText).sort()).toEqual([...Array(5).fill('1 حبة'), '5 حبة'])
})

it('sells dear cartons by the can for what they had cost, to the last one', async () => {
  // A can costs 24,000,000 / 24 = 1,000,000, so a worth in millions is the number of cans left.
  // The high price brings out rounding: a quantity of 0.041667 would be worth 1,000,008.
  const [cost, can] = [24_000_000, { unit: 'حبة', per: 1 / 24 }]
  const buy = (id: string, unitCost: number) => {
    const items = [aPurchaseItem({ qty: 1, unitCost, landedUnitCost: unitCost })]
    return savePurchase(aPurchase({ id, date: isoDay(), items, goodsTotal: unitCost }))
  }
  const sell = (id: string, cans: number) => {
    const items = [
      anInvoiceLine({ productId: 'product', costAtSale: cost, ...packLine(can, cans, 1_500_000) }),
    ]
    return saveInvoice(anInvoiceInput({ id, customerId, items, paymentType: 'credit' }))
  }
  // The value of the shelf beside the balance of the inventory account, which must agree after
  // every step that is checked.
  const worth = () => {
    const inBooks = balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory) ?? 0
    return [useStockValue.read(), inBooks].map((value = 0) => value / 1_000_000)
  }
  await openTestBusiness({
    catalog: [aProduct({ unit: 'كرتونة', packs: [can], stock: 0, costPrice: 0 })],
    suppliers: [aSupplier({ id: 'supplier' })],
  })
  await buy('first', cost)
  for (const id of ['a', 'b', 'c', 'd', 'e']) await sell(id, 4)
  expect(worth()).toEqual([4, 4])
  await bringBack(1, false)
  expect([...worth(), accountBalanceOf(getData(), customerId)]).toEqual([5, 5, 19 * 1_500_000])
  await sell('last', 5)
  expect([productNow('product')?.stock, ...worth()]).toEqual([0, 0, 0])
  // The shelf was empty, so the new carton must set the cost alone. Any worth left over from the
  // first would show in the average.
  await buy('second', 2 * cost)
  expect([productNow('product')?.costPrice, ...worth()]).toEqual([2 * cost, 48, 48])
  await expectStockToHold()
})

describe('19 cans that are left of a carton', () => {
  const productId = 'product'
  // 19 / 24 rounded to three decimals. At 18,000 a carton that would be worth 14,256, while the
  // cans are worth 14,250.
  const shown = 0.792
  const worth = () => [
    useStockValue.read(),
    balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory) ?? 0,
  ]

  // Five ways to empty the shelf. Throwing away passes the rounded 0.792 and must still take the
  // exact worth; the expired case sets today a day past the batches' last day.
  it.each([
    { are: 'counted as gone', empty: () => saveCount([{ productId, counted: 0 }]) },
    { are: 'typed as gone', empty: () => saveProduct({ id: productId, name: 'حليب', stock: 0 }) },
    { are: 'thrown away', empty: () => writeOffStock({ productId, qty: shown, kind: 'damaged' }) },
    { are: 'deleted with their product', empty: () => deleteProducts([productId]) },
    { are: 'expired', empty: () => writeOffExpired({ today: addDays(isoDay(), 2) }) },
  ])('leave nothing in the books once they $are', async ({ empty }) => {
    const can = { unit: 'حبة', per: 1 / 24 }
    const costAnchor = { qty: 1, cost: 18_000 }
    // Three batches of 8 cans make up the one carton in stock. The sale of 5 then leaves the 19.
    await openTestBusiness({
      catalog: [aProduct({ unit: 'كرتونة', packs: [can], stock: 1, costPrice: 18_000, costAnchor })],
      batches: [8, 8, 8].map((cans, at) =>
        aBatch({ id: `${at}`, opening: cans / 24, expiresAt: addDays(isoDay(), 1) }),
      ),
    })
    const items = [anInvoiceLine({ productId, costAtSale: 18_000, ...packLine(can, 5, 1_500) })]
    await saveInvoice(anInvoiceInput({ customerId, items }))
    expect([productNow(productId)?.stock, ...worth()]).toEqual([shown, 14_250, 14_250])
    await empty()
    // Runs after each of the five ways, before the books are compared with the shelf.
    await settleCounts()
    expect(worth()).toEqual([0, 0])
    await expectStockToHold()
  })
})
