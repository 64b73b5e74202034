/*
 * Checks what deleting products does to the books that name them, and what an undo or a later
 * return brings back. Each test opens a small business of its own, acts through the same functions
 * that save sales, purchases and returns, then reads the state again. The record that
 * deleteProducts resolves to is the thread through most of it: undoDeleteProducts takes it later,
 * often after other writes have come between. So the order of the awaited calls is what is being
 * tested, and moving one changes the case.
 */
import { savePurchase } from '@/books/purchases/savePurchase'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { adjustStock } from '@/books/stock/adjustments'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { aPromotion, aStyle } from '@/core/catalogue/testing/fixtures'
import { ACCOUNT } from '@/core/money/chart'
import type { StoredRecord } from '@/core/records/record'
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import {
  aBatch,
  aMenuEntry,
  aModifierGroup,
  aModifierOption,
  aProduct,
  aPurchase,
  aPurchaseItem,
  aRecipe,
  aSerialUnit,
  aStockMove,
} from '@/core/stock/testing/fixtures'
import { aPriceList } from '@/core/trade/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { batchesLeftNow } from '@/store/views/kept/batches'
import {
  bringProductBack,
  deleteProduct,
  deleteProducts,
  mayBringBack,
  undoDeleteProducts,
} from './deleteProducts'

describe('deleteProduct', () => {
  // Either kind of history is enough by itself: the second case has a purchase that names the
  // product and seeds no stock move, and is refused with the same words.
  it.each([
    { history: 'a move', books: { stockMoves: [aStockMove()] } },
    { history: 'a purchase line', books: { purchases: [aPurchase()] } },
  ])('refuses a product with $history', async ({ books }) => {
    await openTestBusiness({ catalog: [aProduct()], ...books })
    await expect(deleteProduct('product')).rejects.toThrow('لهذا الصنف حركة مخزون في الدفتر')
  })

  it('removes any other with its batches, and leaves a trail', async () => {
    await openTestBusiness({ catalog: [aProduct()], batches: [aBatch()] })
    await deleteProduct('product')
    // The lists must match in length too, so the batch goes along with its product without a trail
    // row of its own.
    expect(getData()).toMatchObject({
      catalog: [],
      batches: [],
      trail: [{ coll: 'catalog', docId: 'product' }],
    })
  })
})

/**
 * Takes back one piece of the invoice's first line. A sale of two can therefore go through here
 * twice, and the check that a return was made keeps a refused one from passing unnoticed.
 */
async function takeBack(invoiceId: string) {
  const { customerId, customerName = '' } = storedRow('invoices', invoiceId) ?? {}
  const request = { allocations: [{ invoiceId, lineIndex: 0, qty: 1 }] }
  expect(await createCustomerReturn({ customerId, customerName }, request)).toBeDefined()
}

describe('deleteProducts', () => {
  const both = [
    { label: 'كبير', productId: 'product' },
    { label: 'صغير', productId: 'kept' },
  ]
  // One mention of the product in each kind of record that can name it, mostly beside one of
  // 'kept', so that a deletion which strips too much shows as clearly as one that strips too
  // little. The stock of -3 makes the zeroing move a positive one.
  const books = {
    catalog: [
      aProduct({ id: 'dish', recipe: aRecipe({ product: 1, kept: 2 }, { yields: 4 }) }),
      aProduct({ id: 'kept' }),
      aProduct({ stock: -3 }),
    ],
    menu: [aMenuEntry({ id: 'dish', sizes: both })],
    modifierGroups: [aModifierGroup({ options: [aModifierOption({ productId: 'product', qty: 2 })] })],
    styles: [aStyle({ variants: [{ productId: 'product', size: 'M' }, { productId: 'kept' }] })],
    promotions: [aPromotion({ scope: { productIds: ['product', 'kept'] } })],
    batches: [aBatch(), aBatch({ id: 'kept one', productId: 'dish' })],
    priceLists: [aPriceList({ prices: { kept: 1 }, packPrices: { product: { كرتونة: 1 } } })],
  }
  const names = Object.keys(books) as (keyof typeof books)[]
  // Reads the state anew at each call, in the order of the books above, so that two results can be
  // compared row by row.
  const stored = () => names.flatMap((name): readonly StoredRecord[] => getData()[name] ?? [])

  // The undo gives the recipe its ingredient again but not the whole row as it was: 10 cakes less
  // the 2 taken in between stay 8, where restoring the old row would give 10 again.
  it('leaves alone what was sold of the others until the undo', async () => {
    await openTestBusiness({
      catalog: [aProduct(), aProduct({ id: 'cake', stock: 10, recipe: aRecipe({ product: 1 }) })],
    })
    const deleted = await deleteProducts(['product'])
    await adjustStock('cake', -2)
    await undoDeleteProducts(deleted)
    expect(productNow('cake')).toMatchObject({ stock: 8, recipe: aRecipe({ product: 1 }) })
  })

  // The meal is made of the dish, so a new cost has to travel two steps. Rice at 2,000 and salt at
  // 1,000 make 3,000; without the salt both fall to 2,000.
  it('costs the dishes by what is left in them, and by all of it after the undo', async () => {
    const madeOf = (id: string, quantities: Record<string, number>) =>
      aProduct({ id, trackStock: false, costPrice: 3_000, recipe: aRecipe(quantities) })
    await openTestBusiness({
      catalog: [
        aProduct(),
        aProduct({ id: 'salt', costPrice: 1_000 }),
        madeOf('dish', { product: 1, salt: 1 }),
        madeOf('meal', { dish: 1 }),
      ],
    })
    const costs = () => ['dish', 'meal'].map((id) => productNow(id)?.costPrice)
    const deleted = await deleteProducts(['salt'])
    expect(costs()).toEqual([2_000, 2_000])
    await undoDeleteProducts(deleted)
    expect(costs()).toEqual([3_000, 3_000])
  })

  it('counts once what two phones delete, and what one of them sold before it knew', async () => {
    const catalog = [aProduct({ costAnchor: { qty: 10, cost: 2_000 } })]
    // Opening the same books again stands for a second phone that deletes without knowing of the
    // first.
    const deleteAnew = async () => {
      await openTestBusiness({ catalog })
      return deleteProducts(['product'])
    }
    const { moveIds } = await deleteAnew()
    const deleted = await deleteAnew()
    // The id of a zeroing move has to follow from what is deleted. With a different id on each
    // phone, both moves would count and the stock would be taken away twice.
    expect(deleted.moveIds).toEqual(moveIds)

    // A sale of two from the other phone arrives after the deletion. The moves already there are
    // passed along, so that the one which zeroed the stock stays for the undo to find.
    await seed({ stockMoves: [...(getData().stockMoves ?? []), aStockMove({ qty: -2 })] })
    await undoDeleteProducts(deleted)
    // The undo takes its own move away rather than writing the old stock back: 10 less the 2 sold
    // is 8.
    expect(productNow()?.stock).toBe(8)
    await expectStockToHold()
  })

  it('shows the day of the batches that there are when it is undone', async () => {
    const [sooner, later] = ['2030-01-01', '2031-01-01']
    await openTestBusiness({
      catalog: [aProduct({ expiresAt: sooner })],
      batches: [
        aBatch({ id: 'sooner', opening: 4, expiresAt: sooner }),
        aBatch({ id: 'later', opening: 6, expiresAt: later }),
      ],
    })
    // Four empty the batch that expires sooner, so the product is deleted while it shows the later
    // day.
    const items = [anInvoiceLine({ productId: 'product', qty: 4 })]
    const saleId = await saveInvoice(anInvoiceInput({ date: isoDay(), items }))
    expect(productNow()?.expiresAt).toBe(later)
    const deleted = await deleteProducts(['product'])
    // This refills the sooner batch while the product is away. The day kept at the deletion is
    // then out of date, and the undo has to work it out from the batches.
    await deleteInvoice(saleId)
    await undoDeleteProducts(deleted)
    expect(productNow()).toMatchObject({ stock: 10, expiresAt: sooner })
  })

  it('zeroes the stock and strips every mention, and the undo brings all of it back', async () => {
    await openTestBusiness(books)
    // Both the deletion and its undo have to work for a cashier.
    await continueAs('cashier')
    const before = stored()

    // An id that no product has is passed over: it neither fails the call nor leaves a trail row.
    const deleted = await deleteProducts(['product', 'unknown'])
    // From -3 to zero takes a move of +3, valued at the product's cost.
    expect(getData().stockMoves).toMatchObject([{ qty: 3, unitCost: 2_000, note: 'حذف الصنف «أرز»' }])
    expect(productNow('dish')?.recipe).toEqual(aRecipe({ kept: 2 }, { yields: 4 }))
    // The option itself stays on offer; it loses the product and the quantity that went with it.
    expect(getData().modifierGroups?.[0]?.options).toEqual([aModifierOption()])
    expect(JSON.stringify(stored())).not.toContain('"product"')
    // Six are the recipe, the product itself, the menu size, the style's variant, the promotion
    // and the list price. The batch 'kept one' doesn't match, because the closing quote is part of
    // the pattern.
    expect(JSON.stringify(stored()).match(/"kept"/g)).toHaveLength(6)

    await undoDeleteProducts(deleted)
    expect(stored()).toMatchObject(before)
    // The zeroing move is gone after the undo, while the trail still tells that there was a
    // deletion.
    expect(getData()).toMatchObject({ stockMoves: [], trail: [{ docId: 'product' }] })
  })

  it('frees the numbers of the devices on the shelf, until the undo', async () => {
    await openTestBusiness({
      catalog: ['old', 'new'].map((id) => aProduct({ id, stock: 0, serialized: true })),
    })
    // The ids begin with the product, so the lists below show who holds a number. The purchase
    // takes the product's id as well, so a later call for 'new' saves that same purchase again and
    // has to name BACK1 once more beside SOLD1.
    const receive = (productId: string, ...serials: string[]) => {
      const entries = serials.map((serial) => ({ id: `${productId} ${serial}`, serial }))
      const items = [aPurchaseItem({ productId, qty: serials.length })]
      return savePurchase({ ...aPurchase({ id: productId, items }), received: [{ productId, entries }] })
    }
    const sell = (serial: string) => {
      const items = [anInvoiceLine({ productId: 'old', qty: 1, units: [{ id: `old ${serial}`, serial }] })]
      return saveInvoice(anInvoiceInput({ id: serial, date: isoDay(), items }))
    }
    const numbers = () => getData().serialUnits?.map(({ id }) => id)
    await receive('old', 'BACK1', 'LEFT1', 'SOLD1')
    await sell('SOLD1')
    await sell('BACK1')
    await takeBack('BACK1')

    const deleted = await deleteProducts(['old'])
    // What a customer holds keeps its number. BACK1 was sold too, but it came back to the shelf
    // and goes with the rest.
    expect(numbers()).toEqual(['old SOLD1'])
    await undoDeleteProducts(deleted)
    expect(numbers()?.sort()).toEqual(['old BACK1', 'old LEFT1', 'old SOLD1'])

    const again = await deleteProducts(['old'])
    await expect(receive('new', 'SOLD1')).rejects.toThrow('مسجّل من قبل')
    await receive('new', 'BACK1')
    await undoDeleteProducts(again)
    // BACK1 now belongs to the other product, so the undo leaves it there and brings back LEFT1
    // alone; SOLD1 had never gone.
    expect(numbers()?.sort()).toEqual(['new BACK1', 'old LEFT1', 'old SOLD1'])

    await deleteProducts(['old'])
    // Once the customer returns it, the number of a deleted product's device is free for another
    // product.
    await takeBack('SOLD1')
    await receive('new', 'BACK1', 'SOLD1')
    expect(numbers()?.sort()).toEqual(['new BACK1', 'new SOLD1'])
  })

  it('leaves a sale open to changes whose device came back before its product was deleted', async () => {
    const unit = { id: 'device', serial: 'SN1001' }
    const line = anInvoiceLine({ productId: 'product', qty: 2, units: [unit] })
    await openTestBusiness({
      catalog: [aProduct({ serialized: true })],
      serialUnits: [aSerialUnit({ ...unit, productId: 'product' })],
    })
    await saveInvoice(anInvoiceInput({ id: 'sale', date: isoDay(), items: [line] }))
    await takeBack('sale')
    await deleteProducts(['product'])
    // Only the note changes, yet the whole invoice is saved again with a device that is no longer
    // among the serial units. That must not be taken for a sale of an unknown device.
    await saveInvoice(anInvoiceInput({ ...storedRow('invoices', 'sale'), notes: 'سلّمها علي' }))
    expect(storedRow('invoices', 'sale')).toMatchObject({ notes: 'سلّمها علي', items: [{ units: [unit] }] })
  })

  it('puts back only what it took from lists that others have changed since', async () => {
    await openTestBusiness(books)
    const deleted = await deleteProducts(['product'])
    const variants = [{ productId: 'kept' }, { productId: 'new', size: 'L' }]
    // Stands for what others saved after the deletion: each record is still there, but its list
    // holds other things.
    await seed({
      catalog: [
        aProduct({ id: 'dish', recipe: aRecipe({ new: 3 }) }),
        aProduct({ id: 'kept' }),
        aProduct({ id: 'new' }),
      ],
      menu: [aMenuEntry({ id: 'dish' })],
      modifierGroups: [aModifierGroup({ options: [aModifierOption({ price: 7 })] })],
      styles: [aStyle({ variants })],
      promotions: [aPromotion({ scope: { all: true } })],
      priceLists: [aPriceList({ prices: { kept: 2 }, packPrices: { kept: { كرتونة: 2 } } })],
    })

    await undoDeleteProducts(deleted)
    // The product's own 1 joins the 3 of the new ingredient. The 2 of 'kept' stay out, since
    // somebody else removed them and not the deletion.
    expect(productNow('dish')?.recipe).toEqual(aRecipe({ product: 1, new: 3 }))
    expect(getData()).toMatchObject({
      menu: [{ sizes: [{ productId: 'product' }] }],
      modifierGroups: [{ options: [{ price: 7, productId: 'product', qty: 2 }] }],
      styles: [{ variants: [{ productId: 'product', size: 'M' }, ...variants] }],
      promotions: [{ scope: { all: true } }],
      priceLists: [{ prices: { kept: 2 }, packPrices: { kept: { كرتونة: 2 }, product: { كرتونة: 1 } } }],
    })
  })

  it('needs an open day only where there is stock to zero', async () => {
    await openTestBusiness({
      settings: { booksClosedThrough: isoDay() },
      catalog: [aProduct(), aProduct({ id: 'empty', stock: 0 })],
    })
    // One product with stock refuses the whole call, so the empty one is still there to be deleted
    // alone on the next line.
    await expect(deleteProducts(['product', 'empty'])).rejects.toThrow('الدفاتر مقفلة')
    expect(await deleteProducts(['empty'])).toMatchObject({ products: [{ id: 'empty' }] })
  })
})

describe('bringProductBack', () => {
  /** Deletes the product once two were sold, and takes one of them back. */
  async function takeBackDeleted(stock: number) {
    await openTestBusiness({ catalog: [aProduct({ stock })], batches: [aBatch({ opening: stock })] })
    const items = [anInvoiceLine({ productId: 'product', qty: 2, costAtSale: 2_000 })]
    await saveInvoice(anInvoiceInput({ id: 'sale', date: isoDay(), items }))
    await deleteProducts(['product'])
    await takeBack('sale')
  }
  const lost = () => balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventoryLoss) ?? 0

  it('gives what customers return a shelf and its day again, before that or after, and leaves no loss', async () => {
    await takeBackDeleted(2)
    // Two were there and two were sold, so the deletion itself had nothing to zero. The piece that
    // came back had no product to go to, and its cost of 2,000 became a loss.
    expect(lost()).toBe(2_000)
    await bringProductBack('product')
    await takeBack('sale')
    // The first return is on the shelf again and the second follows it there, both in their old
    // batch, and the loss is back to nothing.
    expect([productNow()?.stock, batchesLeftNow().get('batch'), lost()]).toEqual([2, 2, 0])
    await expectStockToHold()
  })

  // With 3 in stock and 2 sold, one was left and was zeroed by the deletion, which was somebody's
  // decision. In the other case none was left, but undoing the loss would change a closed period.
  it.each([
    { after: 'some were left, which somebody gave up', stock: 3 },
    { after: 'what came back was written off in a period that is closed', stock: 2, isClosed: true },
  ])('leaves the product away where $after', async ({ stock, isClosed }) => {
    await takeBackDeleted(stock)
    if (isClosed) await seed({ settings: { booksClosedThrough: isoDay() } })
    expect(mayBringBack('product')).toBe(false)
    // Where it may not come back, the call does nothing and doesn't throw.
    await bringProductBack('product')
    expect(getData().catalog).toEqual([])
  })
})
