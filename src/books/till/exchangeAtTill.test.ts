/*
 * Runs whole exchanges against a test business and then reads what was stored: invoices, payments,
 * stock, kitchen orders and the audit trail. Most cases first seed a sale of one shirt at 10,000
 * and then bring it back for a cap at a price of their choosing. That order matters, because an
 * exchange looks its sale up in the store. The return is stored under the given id and the new
 * sale under that id with "-sale" added, which is how the cases find both halves again. Refused
 * exchanges must leave nothing behind.
 */
import { storedOrder } from '@/books/food/storedOrder'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { packLine } from '@/core/catalogue/packs'
import { aCustomer, anInvoice, anInvoiceLine, aPayment } from '@/core/sales/testing/fixtures'
import { soldUnitOf } from '@/core/stock/serials'
import { aProduct, aRecipe, aSerialUnit } from '@/core/stock/testing/fixtures'
import { unitStatesIn, unitsInStock } from '@/core/stock/unitStates'
import { EMPTY_CART } from '@/core/till/cart'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { getData, storedRow } from '@/store/state/snapshot'
import { auditEvents, continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { requireShopUid } from '@/store/writes/paths'
import { type ExchangeInput, exchangeAtTill } from './exchangeAtTill'
import { sellAtTill } from './sellAtTill'
import { paidOn } from './testing/paidOn'

beforeEach(() =>
  openTestBusiness({
    catalog: [
      aProduct({ id: 'shirt', name: 'قميص', stock: 10 }),
      aProduct({ id: 'cap', name: 'قبعة', stock: 10 }),
    ],
    customers: [aCustomer()],
  }),
)

describe('exchangeAtTill', () => {
  // Without a customerId there is no account to charge, so a difference in price must be paid on
  // the spot and needs a method.
  const sold = anInvoice({
    id: 'sale',
    number: '7',
    customerId: undefined,
    customerName: '',
    items: [anInvoiceLine({ productId: 'shirt', name: 'قميص', qty: 1, unitPrice: 10_000 })],
    total: 10_000,
  })

  // The fixed id stands for one opened form: calling this twice repeats the same exchange. A case
  // that wants a second, separate exchange has to pass another id.
  const exchange = (price: number, fields: Partial<ExchangeInput> = {}) =>
    exchangeAtTill({
      id: 'back',
      saleId: 'sale',
      back: [{ lineIndex: 0, qty: 1 }],
      out: [{ productId: 'cap', qty: 1, unitPrice: price }],
      ...fields,
    })

  // The sale goes straight into the store and takes nothing off the shelf, so stock still stands
  // at ten when the exchange begins. With paid at 0 no payment is seeded.
  const seedSale = (fields = {}, paid = 10_000) =>
    seed({
      invoices: [{ ...sold, ...fields }],
      payments: paid > 0 ? [aPayment({ invoiceId: 'sale', amount: paid })] : [],
    })

  it('pays for dearer goods with the refund first, and once', async () => {
    await seedSale()
    // Both presses carry the id 'back'. Whichever comes second finds the return already stored and
    // works its answer out again from the two documents, instead of writing more.
    const [first, second] = await Promise.all([
      exchange(12_000, { method: 'card' }),
      exchange(12_000, { method: 'card' }),
    ])
    expect(second).toEqual(first)
    expect(first.figures).toMatchObject({ refund: 10_000, leg: 10_000, due: 2_000, handBack: 0 })
    // The refund leaves on the return and enters again on the new sale, both as cash, so those two
    // cancel out. The 2,000 by card is the one amount that the customer really pays: 12,000 less
    // 10,000.
    expect([paidOn('back'), paidOn('back-sale')]).toEqual([['cash 10000'], ['card 2000', 'cash 10000']])
    expect(storedRow('invoices', 'back')).toMatchObject({ number: 'R-1', returnReason: 'استبدال' })
    expect(storedRow('invoices', 'back-sale')).toMatchObject({
      number: '2',
      notes: 'استبدال عن الفاتورة رقم 7',
    })
    // The new sale took number 2 and the return has a series of its own, so one number is used up.
    // A second sale would have moved this to 4.
    expect(getData().settings?.nextNumber).toBe(3)
    expect(['shirt', 'cap'].map((id) => storedRow('catalog', id)?.stock)).toEqual([11, 9])
  })

  it('moves only the difference that was paid to the new day of its sale', async () => {
    await seedSale()
    await exchange(12_000, { method: 'card', date: '2024-05-08' })
    for (const id of ['back', 'back-sale']) {
      await saveInvoice({ ...(storedRow('invoices', id) ?? sold), date: '2024-05-09' })
    }
    const dayOf = (id: string) => storedRow('payments', id)?.date
    // The first two are the 10,000 that passes from the return to the new sale. They stay together
    // on the day of the exchange, though both documents were moved. The third is the 2,000 by
    // card, which follows its sale.
    expect(['back-first', 'back-sale-first', 'back-sale-paid-1'].map(dayOf)).toEqual([
      '2024-05-08',
      '2024-05-08',
      '2024-05-09',
    ])
  })

  it('hands back what cheaper goods leave, and says so in the trail', async () => {
    await seedSale()
    const approval = { by: 'manager' }
    const { figures } = await exchange(7_000, { approval })
    expect(figures).toMatchObject({ handBack: 3_000, credit: 0 })
    // The trail records the 3,000 that leaves the drawer, not the whole 10,000 that came back, and
    // names both the new sale and the old one.
    expect((await auditEvents()).filter(({ action }) => action === 'refund')).toMatchObject([
      { amount: 3_000, docId: 'back', after: { exchange: 'back-sale', from: 'sale' }, approval },
    ])
  })

  it('hands back nothing above the limit without a manager who could agree to it', async () => {
    await seedSale()
    await seed({ settings: { pos: { voidApprovalOver: 2_000 } } })
    const approver = { people: { boss: { name: 'أمل', role: 'owner' } } }
    // The approver and the limit are stored before the cashier takes over, so that the exchange
    // below meets both.
    await privilegedDb.transact((documents) => documents.set(`approvers/${requireShopUid()}`, approver))
    await continueAs('cashier')
    await expect(exchange(7_000)).rejects.toThrow('فيلزمه مدير')
    // The refusal above wrote nothing, so the same id can still be used. Once an approval is
    // passed, the question whether a manager is needed is not asked again.
    expect((await exchange(7_000, { approval: { offline: true } })).figures.handBack).toBe(3_000)
  })

  it('leaves the new goods in the project of those that they replace', async () => {
    await seedSale({ projectId: 'villa' })
    await exchange(12_000, { method: 'cash' })
    expect(storedRow('invoices', 'back-sale')).toMatchObject({ projectId: 'villa' })
  })

  it('keeps it as credit for a customer who wants that', async () => {
    await seedSale({ customerId: 'customer-1' })
    const { figures } = await exchange(7_000, { keepCredit: true })
    // The return pays out just the 7,000 that the cap costs. The other 3,000 never leaves the
    // drawer, so there is no refund to put in the trail.
    expect([figures.handBack, figures.credit, paidOn('back')]).toEqual([0, 3_000, ['cash 7000']])
    expect((await auditEvents()).filter(({ action }) => action === 'refund')).toEqual([])
  })

  it('asks no money of a customer whose account the returned goods have paid', async () => {
    await seedSale({ customerId: 'customer-1' }, 0)
    // The shirt was paid from the customer's balance and no cash was taken for it, so the exchange
    // has no cash to give back. No method is passed either: a sale with a customerId may go
    // without one.
    await seed({ payments: [aPayment({ invoiceId: 'sale', amount: 10_000, fromBalance: true })] })
    await exchange(7_000)
    expect([paidOn('back'), paidOn('back-sale')]).toEqual([[], ['credit 7000']])
  })

  it('moves a bottle of six each way, and tells both documents in bottles', async () => {
    const pack = { unit: 'زجاجة', per: 6 }
    await seedSale({ items: [anInvoiceLine({ productId: 'shirt', ...packLine(pack, 2, 5_000) })] })
    // What comes back is counted in single pieces, so 6 is one bottle of the two sold. What is
    // taken is counted in packs, so 1 with a pack of 6 takes six pieces off the shelf.
    await exchange(5_000, {
      back: [{ lineIndex: 0, qty: 6 }],
      out: [{ productId: 'cap', qty: 1, unitPrice: 5_000, pack }],
    })
    const told = { qty: 6, packUnit: 'زجاجة', packQty: 1 }
    for (const id of ['back', 'back-sale']) {
      expect(storedRow('invoices', id)).toMatchObject({ total: 5_000, items: [told] })
    }
    // The cart line carries the cost of a whole bottle, but the invoice must keep the cost of one
    // piece, or the cost of the sale would be six times too high.
    expect(storedRow('invoices', 'back-sale')?.items[0]?.costAtSale).toBe(
      storedRow('catalog', 'cap')?.costPrice,
    )
    expect(['shirt', 'cap'].map((id) => storedRow('catalog', id)?.stock)).toEqual([16, 4])
  })

  describe('in a restaurant', () => {
    const cheese = { kind: 'add', label: 'جبنة', productId: 'cheese', price: 1_500 } as const
    const recipe = aRecipe({ meat: 2 })
    const burger = {
      productId: 'burger',
      name: 'برجر، بدون بصل',
      qty: 1,
      unitPrice: 9_000,
      options: [{ kind: 'omit', label: 'بدون بصل' }, cheese] as const,
      note: 'للطفل',
      station: 'grill',
    }

    // Runs after the outer setup and adds to it, so the shirt and the cap are there too. The
    // burger has no stock of its own to count: selling it draws on meat and cheese.
    beforeEach(async () => {
      await seed({
        settings: { businessType: 'restaurant' },
        catalog: [
          aProduct({ id: 'meat', name: 'لحم', salePrice: 0, stock: 10 }),
          aProduct({ id: 'cheese', name: 'جبنة', salePrice: 0, stock: 10 }),
          aProduct({ id: 'burger', name: 'برجر', salePrice: 9_000, trackStock: false, recipe }),
        ],
      })
    })

    // A sale made as dine-in or takeaway passes its channel on. Any other, such as a delivery,
    // takes the channel that the order asks for, here takeaway.
    it.each([
      { soldAs: 'dinein', channel: 'dinein' },
      { soldAs: 'delivery', channel: 'takeaway' },
      { soldAs: undefined, channel: 'takeaway' },
    ] as const)(
      'sends the kitchen the dish that is taken for goods sold as $soldAs',
      async ({ soldAs, channel }) => {
        await seedSale({ channel: soldAs })
        const terms = { out: [burger], order: { channel: 'takeaway' }, method: 'cash' } as const
        // The 0 has no effect, since the terms replace the goods taken. The dish comes to 9,000
        // and 1,500 for the cheese, so 10,500. The repeated press must also read the order number
        // back from the stored sale.
        const [first, second] = [await exchange(0, terms), await exchange(0, terms)]
        expect(second).toEqual(first)
        expect(first).toMatchObject({ orderNumber: '1', figures: { out: 10_500 } })

        const { orderId = '', ...taken } = storedRow('invoices', 'back-sale') ?? {}
        expect(taken).toMatchObject({ channel, notes: 'استبدال عن الفاتورة رقم 7 · طلب رقم 1' })
        const { lines = {}, ...order } = (await storedOrder(orderId)) ?? {}
        expect(order).toMatchObject({ number: '1', channel, status: 'open', bills: { 'back-sale': {} } })
        expect(Object.values(lines)).toMatchObject([burger])
        expect(['meat', 'cheese'].map((id) => storedRow('catalog', id)?.stock)).toEqual([8, 9])
      },
    )

    // Where nothing is told, a sale with an orderId counts as made and one without does not. A
    // made dish has used up its meat, which stays at 10. Otherwise the two of its recipe go back
    // and make 12.
    it.each([
      { goods: 'that the kitchen has made', orderId: 'order', made: true, meat: 10 },
      { goods: 'that it never made', orderId: 'order', made: false, meat: 12 },
      { goods: 'of which nothing is told', orderId: 'order', made: undefined, meat: 10 },
      { goods: 'that was made without a kitchen', orderId: undefined, made: true, meat: 10 },
      { goods: 'without a kitchen, of which nothing is told', orderId: undefined, made: undefined, meat: 12 },
    ])('puts back what a dish is made of: $goods', async ({ orderId, made, meat }) => {
      const items = [
        { ...sold.items[0], ...burger, recipe: { uses: [{ productId: 'meat', qty: 2, cost: 1 }] } },
      ]
      await seedSale({ items, orderId })
      await exchange(9_000, { made })
      expect(storedRow('catalog', 'meat')?.stock).toBe(meat)
    })
  })

  // The second case has an order, so the default is that things were made. Goods off the shelf are
  // still not used up by that: they go back in stock and their line in the kitchen is called off.
  it.each([
    { what: 'a dish that it has not made', trackStock: false, made: false },
    { what: 'goods off the shelf, of which nothing is asked', trackStock: true, made: undefined },
  ])('stops the kitchen where $what came back', async ({ trackStock, made }) => {
    await seed({
      settings: { businessType: 'restaurant' },
      catalog: [aProduct({ id: 'shirt', name: 'قميص', trackStock, stock: 10 })],
    })
    const line = { key: 'a', productId: 'shirt', name: 'قميص', qty: 2, unitPrice: 10_000, cost: 0 }
    const dish = { ...line, options: [{ kind: 'note', label: 'حار' }] as const }
    // Sold through the till and not seeded, because the case needs a real kitchen order whose
    // lines can be called off.
    const { id: saleId } = await sellAtTill({
      cart: { ...EMPTY_CART, lines: [dish] },
      tenders: [{ method: 'cash', amount: 20_000 }],
      taxRate: 0,
      order: { channel: 'dinein' },
    })
    const orderNow = () => storedOrder(storedRow('invoices', saleId)?.orderId ?? '')
    await exchange(10_000, { saleId, made })
    // One of two came back, so the line is split: one piece stays to be made under 'a', and the
    // returned one is voided under a key of its own.
    expect(await orderNow()).toMatchObject({
      status: 'open',
      lines: { a: { qty: 1 }, 'a-back': { qty: 1, void: { made: false, reason: 'استبدال' } } },
    })
    // Needs a new id, as 'back' would merely give the first answer again. It returns the last
    // piece, so line 'a' itself is voided and nothing is left to keep the order open.
    await exchange(10_000, { id: 'again', saleId, made })
    expect(await orderNow()).toMatchObject({ status: 'cancelled', lines: { a: { void: { made: false } } } })
    expect(storedRow('catalog', 'shirt')?.stock).toBe(10)
  })

  it('puts back in stock the device that he brought, and guesses none of several', async () => {
    const serialUnits = ['a', 'b', 'c'].map((id) =>
      aSerialUnit({ id, productId: 'phone', serial: `SN-${id}` }),
    )
    await seed({
      catalog: [aProduct({ id: 'phone', name: 'هاتف', serialized: true })],
      serialUnits,
    })
    const phones = anInvoiceLine({
      productId: 'phone',
      name: 'هاتف',
      qty: 3,
      units: serialUnits.map(soldUnitOf),
    })
    await seedSale({ items: [phones] }, 30_000)
    const inStock = () => unitsInStock('phone', unitStatesIn(getData())).map(({ id }) => id)

    // Three devices are still out on this line and one comes back, so the choice would be a guess.
    // The key 'sale#0' used below is the sale's id and the index of its line.
    await expect(exchange(10_000)).rejects.toThrow('اختر رقم الجهاز')
    await exchange(10_000, { units: { 'sale#0': [{ id: 'b', serial: 'SN-b' }] } })
    expect(inStock()).toEqual(['b'])
    await exchange(10_000, { id: 'again', units: { 'sale#0': [{ id: 'c', serial: 'SN-c' }] } })
    // With b and c back, a is the one device left on the line, so it can be taken without being
    // named.
    await exchange(10_000, { id: 'last' })
    expect(inStock()).toEqual(['a', 'b', 'c'])
  })

  // Each row breaks one condition. The last changes nothing: a cap at 12,000 leaves 2,000 to pay,
  // with neither a method nor a customer to owe it.
  it.each([
    { why: 'ليست فاتورة بيع', fields: { saleId: 'another' } },
    { why: 'ربما أُرجع من قبل', fields: { back: [{ lineIndex: 3, qty: 1 }] } },
    { why: 'غير موجود في الأصناف', fields: { out: [{ productId: 'gone', qty: 1, unitPrice: 1 }] } },
    { why: 'برقمه التسلسلي', fields: { out: [{ productId: 'phone', qty: 1, unitPrice: 1 }] } },
    { why: 'اختر القطعة', fields: { out: [] } },
    { why: 'اختر طريقة الدفع', fields: {} },
  ])('refuses: $why', async ({ why, fields }) => {
    await seedSale()
    await seed({
      settings: { modules: ['stock', 'serials'] },
      catalog: [aProduct({ id: 'phone', name: 'هاتف', serialized: true })],
    })
    await expect(exchange(12_000, fields)).rejects.toThrow(why)
    // The seeded sale is still alone, so neither the return nor the new sale was written by
    // halves.
    expect(getData().invoices).toHaveLength(1)
  })
})
