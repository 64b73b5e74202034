/*
 * Sells carts through sellAtTill in a test business and reads back what the sale left behind: the
 * invoice, its payments, the stock, the customer and the audit trail. Each test starts from
 * freshly opened books, and most sell the same cart of one shirt at 23,500. The id of the cart
 * becomes the id of the sale, which is how a cart that is sent again is recognised. Tests that
 * need a second sale must therefore give it another id.
 */
import { INVOICES_STILL_LOADING } from '@/books/frame/stillLoading'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { qtyForAmount } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { aCustomer, aPartyEntry } from '@/core/sales/testing/fixtures'
import { aProduct, aRecipe } from '@/core/stock/testing/fixtures'
import { EMPTY_CART, type TillCart } from '@/core/till/cart'
import { addDish, addPack, addProduct, setPrice, setQty } from '@/core/till/cartLines'
import { getData, publishData, storedRow } from '@/store/state/snapshot'
import { auditEvents, openTestBusiness, seed, writesAnswered } from '@/store/testing/testBusiness'
import { sellAtTill, type TillSaleInput } from './sellAtTill'
import { paidOn } from './testing/paidOn'

const shirt = aProduct({ id: 'shirt', name: 'قميص', salePrice: 23_500, stock: 10 })
const cap = aProduct({ id: 'cap', name: 'قبعة', salePrice: 12_000, stock: 10 })

const card = (amount: number) => ({ method: 'card', amount })
const cash = (amount: number) => ({ method: 'cash', amount })

const { lines } = addProduct([], shirt)

/**
 * The cart is spread last, so a test can replace the id or the lines. With a tax rate of 0, totals
 * are plain sums of prices.
 */
const sell = (cart: Partial<TillCart>, tenders: TillSaleInput['tenders'], fields = {}) =>
  sellAtTill({ cart: { ...EMPTY_CART, id: 'new', lines, ...cart }, tenders, taxRate: 0, ...fields })

beforeEach(() => openTestBusiness({ catalog: [shirt, cap], customers: [aCustomer()] }))

describe('sellAtTill', () => {
  it('takes several tenders as one sale, and gives change out of the cash', async () => {
    const { total, settlement } = await sell({}, [card(20_000), cash(10_000)], { bankAccountId: 'bank' })
    expect([total, settlement.change]).toEqual([23_500, 6_500])
    expect(paidOn('new')).toEqual(['card 20000', 'cash 3500'])
    expect(storedRow('invoices', 'new')).toMatchObject({ total: 23_500, paymentType: 'cash' })
    expect(storedRow('catalog', 'shirt')?.stock).toBe(9)
    // The card leaves 3,500 of the 23,500 open and the cash leaves nothing, so each payment keeps
    // what was still owed once it was taken. They are sorted because their order in the store is
    // not what is tested.
    expect(
      getData()
        .payments?.map(({ remainingAtIssue }) => remainingAtIssue)
        .sort(),
    ).toEqual([0, 3_500])
  })

  // Amounts that do not divide evenly by the price. 10,000 at 65,000 is a quantity of 0.1538…;
  // rounded to 0.154 it would cost 10,010, so a quantity cut to three places would fail here.
  it.each([
    { price: 65_000, amount: 10_000 },
    { price: 4_500, amount: 10_000 },
    { price: 7_777.77, amount: 3_330, decimals: 2 },
    { price: 8_350_000, amount: 7_001 },
  ])(
    'takes and gives back $amount for as much as that buys at $price',
    async ({ price, amount, decimals = 3 }) => {
      await seed({ settings: { decimals } })
      const one = addProduct([], shirt, 1, price)
      const bought = setQty(one.lines, one.key, qtyForAmount(amount, price) ?? 0)
      expect((await sell({ lines: bought }, [cash(amount)])).total).toBe(amount)

      // Returns the very quantity that was sold, so the refund has to come to the same amount as
      // the sale and not drift by a rounding.
      const allocations = [{ invoiceId: 'new', lineIndex: 0, qty: bought[0]?.qty ?? 0 }]
      const id = await createCustomerReturn({ customerName: '' }, { allocations })
      expect(storedRow('invoices', id ?? '')?.total).toBe(amount)
    },
  )

  it("spends a customer's credit only on what he does not hand over", async () => {
    // A negative entry is money the shop owes the customer, here 5,000.
    await seed({ entries: [aPartyEntry({ amount: -5_000 })] })
    await sell({ customerId: 'customer-1' }, [card(20_000), cash(3_500)])
    // 21,000 is handed over for 23,500, so 2,500 comes out of the credit. The first sale was
    // covered in full and took nothing from it, though the credit was there.
    await sell({ id: 'next', customerId: 'customer-1' }, [card(20_000), cash(1_000)])
    expect([paidOn('new'), paidOn('next')]).toEqual([
      ['card 20000', 'cash 3500'],
      ['card 20000', 'cash 1000', 'credit 2500'],
    ])
  })

  it('sells a cart once, however often it is sent, and leaves the sale alone afterwards', async () => {
    // The second cart has the same id but a cap more, which would make 35,500 and a change of
    // 14,500. Both calls must answer with the first sale instead.
    const changed = { lines: addProduct(lines, cap).lines }
    const results = await Promise.all([sell({}, [cash(50_000)]), sell(changed, [cash(50_000)])])
    expect(results.map(({ total, settlement }) => [total, settlement.change])).toEqual([
      [23_500, 26_500],
      [23_500, 26_500],
    ])
    expect([getData().invoices?.length, paidOn('new')]).toEqual([1, ['cash 23500']])
  })

  it('sells nothing twice while the books are still loading', async () => {
    await sell({}, [cash(23_500)])
    // The first sale has to be in the database before its rows are taken out of the snapshot,
    // since that is where the second attempt must find it.
    await writesAnswered()
    // Undefined stands for rows that have not loaded, unlike an empty list, which would say that
    // there are no sales.
    publishData({ invoices: undefined, stockMoves: undefined, payments: undefined })
    expect(await sell({}, [cash(50_000)])).toMatchObject({ total: 23_500, settlement: { change: 26_500 } })
    await expect(saveInvoice(anInvoiceInput({ id: 'new' }))).rejects.toThrow(INVOICES_STILL_LOADING)
    // One shirt has left the stock of 10 and one number was used, so the repeated sale and the
    // refused saveInvoice changed neither.
    expect([storedRow('catalog', 'shirt')?.stock, getData().settings?.nextNumber]).toEqual([9, 2])
  })

  it('makes a customer anew who was deleted after he was chosen', async () => {
    // Nothing is paid, so the sale needs somebody to owe it. The id leads to no customer, but the
    // name is enough to make one.
    await sell({ customerId: 'gone', customerName: 'علي' }, [])
    const { customerId = '' } = storedRow('invoices', 'new') ?? {}
    expect(storedRow('customers', customerId)?.name).toBe('علي')
    // Without a name there is nothing to make him from, and the sale is refused.
    await expect(sell({ id: 'next', customerId: 'gone' }, [])).rejects.toThrow('pos_needs_customer')
  })

  it('leaves what is not paid on the account of whoever is named', async () => {
    // The spaces around the name must not reach the sale or the new customer.
    const { settlement } = await sell({ customerName: ' علي ' }, [cash(10_000)])
    const sale = storedRow('invoices', 'new')
    expect([settlement.remaining, sale?.paymentType, sale?.customerName]).toEqual([13_500, 'credit', 'علي'])
    expect(storedRow('customers', sale?.customerId ?? '')?.name).toBe('علي')
  })

  // Change is given out of cash only, so 30,000 by card for 23,500 is refused rather than paid
  // back. A name of blanks counts as none, and the open 13,500 would have no debtor.
  it.each([
    { why: 'pos_empty', cart: { lines: [] }, tenders: [cash(5_000)] },
    { why: 'pos_overpaid', cart: {}, tenders: [card(30_000)] },
    { why: 'pos_needs_customer', cart: { customerName: ' ' }, tenders: [cash(10_000)] },
  ])('refuses with $why and writes nothing', async ({ why, cart, tenders }) => {
    await expect(sell(cart, tenders)).rejects.toThrow(why)
    expect([getData().invoices, getData().settings?.nextNumber]).toEqual([[], 1])
  })

  // The customer's term of 7 days turns 1 January into 8 January, but only while something is
  // owed. The cart gives just his name, so the term is found through that.
  it.each([
    { left: 'on account', tenders: [cash(10_000)], dueDate: '2025-01-08' },
    { left: 'nothing', tenders: [cash(23_500)], dueDate: undefined },
  ])('gives a sale that leaves $left the due day of its customer', async ({ tenders, dueDate }) => {
    await seed({ customers: [aCustomer({ name: 'علي', paymentTermsDays: 7 })] })
    await sell({ customerName: 'علي' }, tenders, { date: '2025-01-01' })
    expect(storedRow('invoices', 'new')?.dueDate).toBe(dueDate)
  })

  it('charges what the goods cost when they were scanned, and takes them out at what they cost now', async () => {
    const toast = aProduct({ id: 'toast', trackStock: false, recipe: aRecipe({ cheese: 2 }) })
    const scanned = addPack(lines, cap, { unit: 'كرتونة', per: 12, price: 100_000 }).lines
    const options = [{ kind: 'add', label: 'جبن', productId: 'cheese', price: 500 }] as const
    const dish = {
      productId: 'toast',
      name: 'توست',
      unitPrice: 5_000,
      cost: 10,
      options,
      addCosts: { cheese: 10 },
    }
    // Changes cost and sale price after the goods were scanned. The new 90,000 must not reach the
    // total, while the new cost must reach the sale.
    const costing = (product: Product, costPrice: number) => ({ ...product, costPrice, salePrice: 90_000 })
    const cheese = aProduct({ id: 'cheese' })
    await seed({ catalog: [costing(shirt, 7_000), costing(cap, 3_000), costing(cheese, 400), toast] })
    await sell({ lines: addDish(scanned, dish).lines }, [cash(200_000)])
    const sold = storedRow('invoices', 'new')
    expect(sold?.total).toBe(23_500 + 100_000 + 5_000 + 500)
    // The cap is costed by the piece at 3,000, though sold as a carton of 12. The toast costs 2 ×
    // 400 by its recipe, and the added cheese is an item of its own at 400. The costs of 10 that
    // came with the dish are not used.
    expect(sold?.items.map(({ costAtSale }) => costAtSale)).toEqual([7_000, 3_000, 800, 400])
  })

  it('leaves a trail of prices set by hand and of discounts, with who approved them', async () => {
    const [line] = lines
    const priced = (price: number) => setPrice(lines, line?.key ?? '', price)
    const approval = { by: 'manager', byName: 'هدى' }
    await sell({ id: 'cheaper', lines: priced(20_000) }, [cash(20_000)], { approval })
    await sell({ id: 'same', lines: priced(23_500) }, [cash(23_500)])
    // 10 percent of 23,500 is 2,350, which leaves 21,150 to pay.
    await sell({ id: 'less', discount: { mode: 'percent', value: 10 } }, [cash(21_150)])
    const overrides = (await auditEvents()).filter(({ action }) => action === 'override')
    // The sale 'same' is missing here: a price set by hand that equals the listed one is no
    // override.
    expect(overrides.map(({ docId, after }) => [docId, after])).toEqual([
      ['cheaper', { prices: [{ name: 'قميص', qty: 1, from: 23_500, to: 20_000 }] }],
      ['less', { discount: { mode: 'percent', value: 10 } }],
    ])
    expect(overrides[0]).toMatchObject({ approval, amount: 20_000 })
  })

  it('compares the price of a can with that of a can', async () => {
    // A can is 1/24 of a carton, so its listed price is 24,000 / 24 = 1,000. Compared with the
    // price of the carton, even a can at 1,000 would look like a cut.
    const can = { unit: 'حبة', per: 1 / 24 }
    const cola = aProduct({ id: 'cola', name: 'كولا', unit: 'كرتونة', salePrice: 24_000, packs: [can] })
    await seed({ catalog: [cola] })
    const cans = addPack([], cola, can, 5)
    const approval = { by: 'manager', byName: 'هدى' }
    await sell({ id: 'listed', lines: setPrice(cans.lines, cans.key, 1_000) }, [cash(5_000)], { approval })
    await sell({ id: 'cheaper', lines: setPrice(cans.lines, cans.key, 900) }, [cash(4_500)], { approval })
    expect((await auditEvents()).filter(({ action }) => action === 'override')).toMatchObject([
      { docId: 'cheaper', after: { prices: [{ qty: 5, from: 1_000, to: 900 }] } },
    ])
  })

  it('never hides that nobody could approve a price that has risen since', async () => {
    // The cart was filled at 23,500 and the price rises before it is sold. The customer still pays
    // the old price, and the trail records the gap from 30,000 together with the approval that was
    // given offline.
    await seed({ catalog: [{ ...shirt, salePrice: 30_000 }] })
    await sell({}, [cash(23_500)], { approval: { offline: true } })
    expect((await auditEvents()).filter(({ action }) => action === 'override')).toMatchObject([
      { approval: { offline: true }, after: { prices: [{ from: 30_000, to: 23_500 }] } },
    ])
  })
})
