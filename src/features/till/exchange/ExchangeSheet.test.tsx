/*
 * Drives the sheet as a cashier would: a piece is brought back, another is chosen, the exchange is
 * confirmed, and the cases check the text on screen and what reached `onConfirm`. Amounts are
 * whole thousandths, since the sheet is rendered with three decimals: 12_000 reads 12 and 8_500
 * reads 8.5. `openSheet` renders one sale with one payment, and `exchange` goes on to swap a shirt
 * for a coat. Customers, price lists and numbered devices are read from the store and not from
 * props, so the cases that need them fill the test business before they render.
 */
import { fireEventAsync, renderAsync, screen } from '@testing-library/react-native'
import { packLine } from '@/core/catalogue/packs'
import type { InvoiceLine } from '@/core/sales/invoice'
import { aCustomer, anInvoice, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { soldUnitOf } from '@/core/stock/serials'
import type { StockMove } from '@/core/stock/stockMove'
import { aMenuEntry, aModifierGroup, aProduct, aSerialUnit, aStockMove } from '@/core/stock/testing/fixtures'
import { aPriceList } from '@/core/trade/testing/fixtures'
import { isoDay, isoTime } from '@/core/values/days'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { ExchangeSheet, type TillExchange } from './ExchangeSheet'

/**
 * A button's label joins its name and its price, so patterns are anchored at the start, and name
 * the price where a bottle and a single piece must be told apart.
 */
const press = (name: RegExp) => fireEventAsync.press(screen.getByRole('button', { name }))
const flip = (name: string) => fireEventAsync.press(screen.getByRole('switch', { name }))

/**
 * One option costs 1.5 and the other nothing, so that a case can tell an addition that changes the
 * price from one that is merely named.
 */
const extras = aModifierGroup({
  id: 'extras',
  options: [
    { id: 'cheese', label: 'جبنة', price: 1_500 },
    { id: 'hot', label: 'حار', price: 0 },
  ],
})

/**
 * The sizes of a dish are products of their own: both ids are in the catalogue below, at 10 and at
 * 15.
 */
const PIZZA_SIZES = [
  { label: 'عادية', productId: 'pizza' },
  { label: 'كبيرة', productId: 'large' },
]

/**
 * The line that is sold unless a case brings its own.
 */
const shirt = { productId: 'shirt', name: 'قميص', qty: 1, unitPrice: 10_000 }

/**
 * Whatever is not taken out by name in `openSheet` goes onto the invoice as it stands.
 */
type SaleFields = {
  number?: string
  customerId?: string
  total?: number
  orderId?: string
  /**
   * Becomes the amount of the one payment, also where it is 0.
   */
  paid: number
  items?: InvoiceLine[]
  stockMoves?: StockMove[]
  /** The shirt. */
  isCounted?: boolean
}

/**
 * `price` is that of the coat, the piece most cases take. The other products have fixed prices, so
 * a case sets the difference through the coat alone.
 */
async function openSheet(price: number, fields: SaleFields) {
  const { paid, items = [shirt], stockMoves = [], isCounted = true, ...others } = fields
  // It resolves, so that a confirmation runs on to `onClose`. A case that needs a failure
  // overrides a single call.
  const onConfirm = jest.fn((_exchange: TillExchange) => Promise.resolve())
  const onClose = jest.fn()
  // `others` is spread last: a case that gives a `customerId` replaces the undefined one, and the
  // rest stay sales to nobody in particular.
  const sale = anInvoice({
    date: isoDay(),
    createdAt: isoTime(),
    items,
    customerId: undefined,
    customerName: '',
    ...others,
  })
  // `visible` and `round` never change here, so the sheet stays up with its choices after a
  // confirmation. That is what lets a case change something and confirm a second time.
  await renderAsync(
    <ExchangeSheet
      visible
      round={1}
      invoices={[sale]}
      payments={[aPayment({ amount: paid })]}
      catalog={[
        aProduct({ id: 'shirt', name: 'قميص', salePrice: 10_000, trackStock: isCounted }),
        aProduct({ id: 'coat', name: 'معطف', salePrice: price, barcode: '6291041000015' }),
        aProduct({ id: 'burger', name: 'برجر', salePrice: 9_000 }),
        aProduct({ id: 'pizza', name: 'بيتزا', salePrice: 10_000 }),
        aProduct({ id: 'large', name: 'بيتزا كبيرة', salePrice: 15_000 }),
        aProduct({ id: 'soup', name: 'شوربة' }),
        aProduct({
          id: 'amber',
          name: 'عنبر',
          packs: [{ unit: 'زجاجة', per: 6, price: 20_000, barcode: '6291041000022' }],
        }),
      ]}
      stockMoves={stockMoves}
      styles={[]}
      pricer={({ salePrice }) => ({ price: salePrice, listPrice: salePrice })}
      methods={[{ id: 'card', label: 'بطاقة' }]}
      menu={[
        aMenuEntry({ id: 'burger', groups: ['extras'] }),
        aMenuEntry({ id: 'pizza', sizes: PIZZA_SIZES }),
        aMenuEntry({ id: 'soup', hidden: true }),
      ]}
      groups={[extras]}
      stations={[]}
      soldOut={new Set()}
      decimals={3}
      symbol="د.ل"
      taxRate={0}
      onClose={onClose}
      onConfirm={onConfirm}
    />,
  )
  return { onConfirm, onClose }
}

/** Brings a shirt of 10 back, and takes something else. */
async function exchange(price: number, fields: SaleFields) {
  const calls = await openSheet(price, fields)
  await press(/^قميص/)
  // Checks that the first step has given way to the second, and that the shirt is not offered in
  // exchange for itself.
  expect(screen.queryByRole('button', { name: /^قميص/ })).toBeNull()
  await press(/^معطف/)
  return calls
}

it('takes a dearer piece for the difference, by the method that is chosen', async () => {
  // The shirt comes back at 10 and the coat costs 12, which leaves 2 to pay.
  const { onConfirm, onClose } = await exchange(12_000, { paid: 10_000 })
  expect(screen.getByText('يدفع الزبون الفرق 2')).toBeTruthy()
  // Both switches, for the account and for the credit, need a customer, and this sale has none.
  expect(screen.queryByRole('switch')).toBeNull()
  await press(/^أكّد/)
  expect(onConfirm.mock.lastCall).toMatchObject([
    { saleId: 'invoice-1', back: [{ lineIndex: 0, qty: 1 }], out: { unitPrice: 12_000 }, method: 'card' },
  ])
  expect(onClose).toHaveBeenCalled()
})

it('says to the end whose piece comes back, as another has bought the same', async () => {
  // The invoice is given an empty `customerName`, so the name on screen can only come from the
  // customer list, by the id.
  await openTestBusiness({ customers: [aCustomer({ id: 'huda', name: 'هدى' })] })
  await exchange(12_000, { number: '17', customerId: 'huda', paid: 10_000 })
  expect(screen.getByText(/^فاتورة 17 .* هدى$/)).toBeOnTheScreen()
})

it.each([{ paid: 0 }, { paid: 4_000 }])(
  'leaves a debtor who paid $paid what is due on his account, unless he pays it now',
  async ({ paid }) => {
    const { onConfirm } = await exchange(12_000, { customerId: 'customer-1', paid })
    expect(screen.getByText('يُقيَّد الفرق 2 على حساب الزبون')).toBeTruthy()
    await press(/^أكّد/)
    // What was paid is refunded against the new piece, and the rest is due. With 4 paid, 4 is
    // refunded and 8 of the 12 is due, though the debt as a whole grows by just 2.
    expect(onConfirm.mock.lastCall?.[0]).toMatchObject({ figures: { due: 12_000 - paid, refund: paid } })
    expect(onConfirm.mock.lastCall?.[0]).not.toHaveProperty('method')

    // The switch starts on, because the sale is not paid up. Turned off, it brings in the method
    // of payment.
    await flip('على حساب الزبون')
    expect(screen.getByText(/^يدفع الزبون الآن/)).toBeTruthy()
    await press(/^أكّد/)
    expect(onConfirm.mock.lastCall?.[0]).toMatchObject({ method: 'card' })
  },
)

it('warns where the difference would take him over his credit limit, and not where he pays it', async () => {
  // The customer owes 8 and may owe 9, so the difference of 2 would bring him to 10.
  await openTestBusiness({
    customers: [aCustomer({ creditLimit: 9_000 })],
    entries: [aPartyEntry({ kind: 'opening', amount: 8_000 })],
  })
  // The sale is fully paid, so the difference is taken at once by default and adds no debt. The
  // warning appears after the switch is turned on.
  await exchange(12_000, { customerId: 'customer-1', paid: 10_000 })
  expect(screen.queryByText(/سقف الدين/)).toBeNull()
  await flip('على حساب الزبون')
  expect(screen.getByText(/سقف الدين: الرصيد بعدها 10 /)).toBeOnTheScreen()
})

it('asks of a customer with a price list what the till does', async () => {
  await openTestBusiness({
    catalog: [aProduct({ id: 'burger' })],
    customers: [aCustomer({ group: 'جملة' })],
    priceLists: [
      aPriceList({ prices: { coat: 11_000, burger: 8_500 }, packPrices: { amber: { زجاجة: 19_000 } } }),
    ],
  })
  // One bottle of six at 18. The customer's list asks 19 for a bottle of the other scent, where
  // the catalogue says 20, so a difference of 1 proves which price was used.
  const bottle = { productId: 'musk', name: 'مسك', ...packLine({ unit: 'زجاجة', per: 6 }, 1, 18_000) }
  await openSheet(12_000, { customerId: 'customer-1', paid: 18_000, items: [bottle] })
  await press(/^مسك \(زجاجة\)/)
  expect(screen.getByRole('button', { name: 'معطف، 11' })).toBeTruthy()
  await press(/^عنبر \(زجاجة\)، 19$/)
  expect(screen.getByText('يدفع الزبون الفرق 1')).toBeTruthy()
  // The burger has options, so this opens the dish sheet and takes nothing yet. The next press
  // takes it, at 8.5 against the 18 that comes back.
  await press(/^برجر، 8\.5$/)
  await press(/^يأخذه الزبون/)
  expect(screen.getByText('يُرد للزبون 9.5')).toBeTruthy()
})

it('asks a customer for no money who takes no more than he brings back, whatever had paid for it', async () => {
  // Nothing was paid for a shirt of 10, and the coat costs 8. The 2 between them stays with him as
  // credit, and nothing is due that would need a method.
  const { onConfirm } = await exchange(8_000, { customerId: 'customer-1', paid: 0 })
  expect(screen.getByText('يبقى للزبون رصيد 2')).toBeTruthy()
  await press(/^أكّد/)
  expect(onConfirm.mock.lastCall?.[0]).not.toHaveProperty('method')
})

it('hands no money to a customer who still owes for the sale, unless he is to have it', async () => {
  // Two shirts make 20, of which 15 is paid, so he still owes 5 when one of them comes back.
  const items = [{ ...shirt, qty: 2 }]
  const { onConfirm } = await exchange(8_000, {
    customerId: 'customer-1',
    paid: 15_000,
    items,
    total: 20_000,
  })
  await press(/^أكّد/)
  // The debt makes keeping the credit the default, without a touch of the switch.
  expect(onConfirm.mock.lastCall?.[0]).toMatchObject({ keepCredit: true, figures: { handBack: 0 } })
  await flip('اترك الفرق رصيدًا للزبون')
  await press(/^أكّد/)
  expect(onConfirm.mock.lastCall?.[0]).toMatchObject({ figures: { handBack: 2_000 } })
})

it('says why it failed, and lets him keep the money as credit instead', async () => {
  const { onConfirm, onClose } = await exchange(8_000, { customerId: 'customer-1', paid: 10_000 })
  // Just the next call fails. The second confirmation below succeeds again.
  onConfirm.mockRejectedValueOnce(new Error('لم يُعتمد ردّ الفرق.'))
  await press(/^أكّد/)
  expect(screen.getByText('لم يُعتمد ردّ الفرق.')).toBeTruthy()
  // The sheet closes after `onConfirm` has resolved, so a refusal leaves it open with its choices.
  expect(onClose).not.toHaveBeenCalled()

  // The sale is fully paid, so the switch started off. It must stay on screen once turned on, or
  // the choice could not be undone.
  await flip('اترك الفرق رصيدًا للزبون')
  expect(screen.getByText('يبقى للزبون رصيد 2')).toBeTruthy()
  expect(screen.getByRole('switch')).toBeTruthy()
  await press(/^أكّد/)
  expect(onConfirm.mock.lastCall).toMatchObject([
    { keepCredit: true, figures: { handBack: 0, credit: 2_000 } },
  ])
})

it('takes back the bottle that was sold, or a part of it, and offers a bottle of another scent for it', async () => {
  const bottle = { unit: 'زجاجة', per: 6 }
  const musk = { productId: 'musk', name: 'مسك', ...packLine(bottle, 1, 18_000) }
  const { onConfirm } = await openSheet(12_000, { paid: 18_000, items: [musk] })
  // The bottle of 18 holds six, so one piece of it is offered at 3, beside the whole bottle.
  expect(screen.getByRole('button', { name: 'مسك، 3' })).toBeTruthy()
  await press(/^مسك \(زجاجة\)، 18$/)
  expect(screen.getByText('يُرجع: مسك (زجاجة)')).toBeTruthy()
  await press(/^عنبر \(زجاجة\)، 20$/)
  expect(screen.getByText('يأخذ: عنبر (زجاجة)')).toBeTruthy()
  expect(screen.getByText('يدفع الزبون الفرق 2')).toBeTruthy()
  await press(/^أكّد/)
  // Goods that come back are counted in single pieces, hence 6, while what he takes is one bottle
  // with its pack beside it.
  expect(onConfirm.mock.lastCall).toMatchObject([
    { back: [{ qty: 6 }], out: { name: 'عنبر', qty: 1, unitPrice: 20_000, pack: bottle } },
  ])
  // A single piece can replace the bottle already chosen. The exchange must then carry no `pack`,
  // or one piece would pass for a bottle.
  await press(/^عنبر، 3$/)
  expect(screen.getByRole('button', { name: /^عنبر \(زجاجة\)/ })).not.toBeSelected()
  await press(/^أكّد/)
  expect(onConfirm.mock.lastCall?.[0].out).toMatchObject({ unitPrice: 3_000 })
  expect(onConfirm.mock.lastCall?.[0].out).not.toHaveProperty('pack')
})

it('takes back one piece of a carton that turned out to hold more, at its part of the price', async () => {
  const carton = { unit: 'كرتونة', per: 10 }
  // The correction says that the carton held 12 and not 10. It is dated far ahead, so that it
  // comes after the sale, which is stamped with the present time.
  const corrected = { qty: 0, packsNow: [{ ...carton, per: 12, was: 10 }], createdAt: '2100-01-01T08:00:00Z' }
  const { onConfirm } = await openSheet(50_000, {
    paid: 460_000,
    items: [{ ...shirt, ...packLine(carton, 1, 460_000) }],
    stockMoves: [aStockMove({ productId: 'shirt', reason: 'adjust', ...corrected })],
  })
  expect(screen.getByRole('button', { name: 'قميص (كرتونة)، 460' })).toBeTruthy()
  // A twelfth of 460 is 38.333.
  await press(/^قميص، 38\.333$/)
  await press(/^معطف/)
  await press(/^أكّد/)
  // The line still counts the carton as 10, so one real piece is 10 / 12 = 0.833333 of its units.
  expect(onConfirm.mock.lastCall).toMatchObject([{ back: [{ qty: 0.833333 }], figures: { back: 38_333 } }])
})

it('says that of measured goods one unit comes back', async () => {
  // Of the 2.5 metres sold, one comes back, and the second step says so with its unit.
  await openSheet(12_000, { paid: 25_000, items: [{ ...shirt, qty: 2.5, unit: 'متر' }] })
  await press(/^قميص/)
  expect(screen.getByText('1 متر')).toBeOnTheScreen()
})

it('says of a search for the piece that comes back that nothing else is found', async () => {
  await openSheet(12_000, { paid: 10_000 })
  // From here on the shirt is left out of what is offered, so a search for its own name comes up
  // empty.
  await press(/^قميص/)
  await fireEventAsync.changeText(screen.getByPlaceholderText(/^ابحث عن الصنف/), 'قميص')
  expect(screen.getByRole('status')).toHaveTextContent('لا يوجد صنف آخر للبيع يطابق البحث.')
})

it('takes the piece whose code a reader types, and no single one for the code of a bottle', async () => {
  await openSheet(12_000, { paid: 10_000 })
  await press(/^قميص/)
  const search = screen.getByPlaceholderText(/^ابحث عن الصنف/)
  const read = async (code: string) => {
    await fireEventAsync.changeText(search, code)
    await fireEventAsync(search, 'submitEditing')
  }
  // A bottle is offered against a bottle alone. Here a single shirt comes back, so the code of one
  // finds nothing to take, and the single piece must not stand in for it.
  await read('6291041000022')
  expect(screen.getByRole('button', { name: /^عنبر/ })).not.toBeSelected()
  await read('6291041000015')
  expect(screen.getByText('يأخذ: معطف')).toBeTruthy()
})

it.each([
  { which: 'of another kind', id: 'coat', name: /^معطف/ },
  { which: 'of the same kind', id: 'shirt', name: /^قميص/ },
])('says of a numbered device $which at once that it is sold on an invoice', async ({ id, name }) => {
  // The sheet learns from the store's catalogue, not from its `catalog` prop, that the goods are
  // sold by number, so they are marked there.
  await openTestBusiness({
    settings: { businessType: 'electronics' },
    catalog: [aProduct({ id, serialized: true })],
  })
  await openSheet(12_000, { paid: 10_000 })
  await press(/^قميص/)
  // The shirt is in the list too in the second case, though a shirt comes back: numbered goods of
  // the same kind count as another piece.
  expect(screen.getByRole('button', { name })).toHaveTextContent(/يُباع برقمه في فاتورة/)
  await press(name)
  expect(screen.getByText(/يُباع برقمه التسلسلي/)).toBeTruthy()
  expect(screen.getByRole('button', { name: /^أكّد/ })).toBeDisabled()
})

it('asks which of several numbered devices comes back', async () => {
  const units = ['SN-A', 'SN-B'].map((serial) => aSerialUnit({ id: serial, productId: 'phone', serial }))
  // Three were sold and two have numbers, so the first step offers SN-A, SN-B and one without a
  // number.
  const phones = { productId: 'phone', name: 'هاتف', qty: 3, unitPrice: 10_000, units: units.map(soldUnitOf) }
  await openTestBusiness({ serialUnits: units, invoices: [anInvoice({ items: [phones] })] })
  const { onConfirm } = await openSheet(10_000, { paid: 30_000, items: [phones] })
  // Goes through all the steps, then back to the first by the link, so that the next device can be
  // tried in the same sheet.
  const takeBack = async (name: RegExp) => {
    await press(name)
    await press(/^معطف/)
    await press(/^أكّد/)
    await fireEventAsync.press(screen.getByText('تغيير'))
    return onConfirm.mock.lastCall?.[0].units
  }
  // The key is the sale's id and the index of the line.
  expect(await takeBack(/^هاتف، SN-B، 10/)).toEqual({ 'invoice-1#0': [{ id: 'SN-B', serial: 'SN-B' }] })
  // The third was sold without a number.
  expect(await takeBack(/^هاتف، 10/)).toEqual({ 'invoice-1#0': [] })
})

it.each([
  { what: 'went to the kitchen, also without a recipe', fields: { orderId: 'order', isCounted: false } },
  { what: 'is built to a recipe', fields: { items: [{ ...shirt, recipe: { uses: [], absorbed: 0 } }] } },
])('asks of whatever $what whether it was made', async ({ fields }) => {
  // Two ways to be made to order: an uncounted product on an order, and a line that carries a
  // recipe.
  const { onConfirm } = await exchange(10_000, { ...fields, paid: 10_000 })
  await fireEventAsync.press(screen.getByText('لا، لم يُحضّر'))
  await press(/^أكّد/)
  expect(onConfirm.mock.lastCall).toMatchObject([{ made: false }])
})

it('does not ask whether goods were made that a kitchen’s order took off the shelf', async () => {
  // The shirt is counted here, as it is by default, so it came from stock although the sale has an
  // order.
  await exchange(10_000, { orderId: 'order', paid: 10_000 })
  expect(screen.queryByText('هل حُضّر الطلب؟')).toBeNull()
})

it('asks how he wants a dish, and takes back what was added to the other one', async () => {
  // Four additions on two shirts make two for each. One shirt therefore comes back with two of
  // them, at 10 + 2 = 12, half of the 24 paid.
  const cheese = { name: '+ جبنة', qty: 4, unitPrice: 1_000, addOn: true }
  const { onConfirm } = await exchange(12_000, { paid: 24_000, items: [{ ...shirt, qty: 2 }, cheese] })
  await press(/^برجر/)
  await fireEventAsync.press(screen.getByRole('checkbox', { name: /^جبنة/ }))
  await fireEventAsync.press(screen.getByRole('checkbox', { name: /^حار/ }))
  await press(/^يأخذه الزبون 10\.5/)
  // The option without a price shows in the name, and the priced one does not. The burger comes to
  // 9 + 1.5 = 10.5, so 1.5 of the 12 goes back.
  expect(screen.getByText('يأخذ: برجر، حار')).toBeTruthy()
  expect(screen.getByText('يُرد للزبون 1.5')).toBeTruthy()
  await press(/^أكّد/)
  expect(onConfirm.mock.lastCall).toMatchObject([
    {
      back: [
        { lineIndex: 0, qty: 1 },
        { lineIndex: 1, qty: 2 },
      ],
      out: { productId: 'burger', qty: 1, unitPrice: 9_000, options: [{ label: 'جبنة' }, { label: 'حار' }] },
    },
  ])
})

it('offers what the till sells, and a dish also for itself in another size', async () => {
  const pizza = { productId: 'pizza', name: 'بيتزا', qty: 1, unitPrice: 10_000 }
  const { onConfirm } = await openSheet(12_000, { paid: 10_000, items: [pizza] })
  // The first press brings the pizza back. The second, below, chooses it as the dish to take.
  await press(/^بيتزا/)
  // The large one is reached through the sizes of its dish, and the soup is hidden on the menu, so
  // neither has a row of its own.
  expect(screen.queryByRole('button', { name: /^(بيتزا كبيرة|شوربة)/ })).toBeNull()
  await press(/^بيتزا/)
  await fireEventAsync.press(screen.getByText(/^كبيرة/))
  await press(/^يأخذه الزبون 15/)
  await press(/^أكّد/)
  // The exchange names the size as the product and the dish it was chosen from as `baseId`.
  expect(onConfirm.mock.lastCall).toMatchObject([{ out: { productId: 'large', baseId: 'pizza' } }])
})
