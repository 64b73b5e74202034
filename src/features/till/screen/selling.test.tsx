/*
 * Drives the till through its own actions (taps, scans, prices, payment, orders, voids) against a
 * small test business, then checks the stored cart, the till's state and the stored records.
 * Before each test the business is opened, the cart emptied and a till opened; a test then seeds
 * what it needs differently. The cart is read from its store, not from the till, so additions made
 * in a row count before anything is drawn. Components are rendered where buttons, typed figures or
 * wording matter. Amounts are whole thousandths of a dinar, so 8100 is shown as 8.1.
 */
import { act, fireEvent, render, renderHook, screen } from '@testing-library/react-native'

import { placeDeliveryOrder } from '@/books/food/deliveries'
import { ordersNow } from '@/books/food/storedOrder'
import { aPromotion, aStyle } from '@/core/catalogue/testing/fixtures'
import { aShift } from '@/core/money/testing/fixtures'
import { aCustomer, anInvoice, anInvoiceLine, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { aBatch, aMenuEntry, aProduct, aRecipe, aSerialUnit } from '@/core/stock/testing/fixtures'
import { EMPTY_CART } from '@/core/till/cart'
import { aPriceList } from '@/core/trade/testing/fixtures'
import { isoDay, isoTime } from '@/core/values/days'
import { openAlerts } from '@/platform/device/alerts'
import { getData } from '@/store/state/snapshot'
import { getActingUid } from '@/store/team/capabilities'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { changePosCart, getHeld, getPosCart, setPosCart } from '@/store/till/carts'
import { clearSale, exchangeOne, hold, meetLeftBill } from './actions'
import { useTillProducts } from './offered'
import { chooseWay, dropPlacedDeliveries, pay, sendDelivery, useOrderWays } from './orders'
import { applyDiscount, applyPrice, complete, openPay } from './paying'
import { nameCustomer, put, putDish, scan } from './putting'
import { TillBar } from './TillBar'
import { TillBill } from './TillBill'
import { TillSheets } from './TillSheets'
import { type Approvals, closeSheet, openSheet, openTill, type Till, TillContext } from './till'
import { totalWithFee } from './totals'
import { useVoidable } from './voidable'

/**
 * Worked out once as the file loads, and shared by the sold-out soup, the one-day promotion and
 * the batch that is still good on its last day.
 */
const today = isoDay()

/**
 * The box has its own barcode and its own price, which is less than twelve single pieces at 3000
 * would cost.
 */
const box = { unit: 'علبة', per: 12, price: 30_000, barcode: '444' }
const rice = aProduct({ id: 'rice', name: 'أرز', salePrice: 3_000, barcode: '111', packs: [box] })
const phone = aProduct({ id: 'phone', name: 'هاتف', salePrice: 900_000, serialized: true })
/**
 * The pizza and the large pizza are two sizes of one menu entry, so a tap on the pizza has to ask.
 * The large one goes straight onto the bill when it is put by itself, which the order tests below
 * rely on.
 */
const pizza = aProduct({ id: 'pizza', name: 'بيتزا', salePrice: 18_000, code: 'P1' })
const large = aProduct({ id: 'large', name: 'بيتزا كبيرة', salePrice: 30_000 })
/**
 * Belongs to a style, so a plain tap opens the variant sheet. Tests that want it on the bill at
 * once pass `direct`.
 */
const shirt = aProduct({ id: 'shirt', name: 'قميص', salePrice: 50_000, barcode: '222' })
const soup = aProduct({ id: 'soup', name: 'شوربة', salePrice: 5_000 })

let till: Till

/**
 * Reads the stored cart afresh at each call, one text for each line: two pieces of rice under the
 * promotion read «أرز 2 × 2700».
 */
const bill = () => getPosCart().lines.map(({ name, qty, unitPrice }) => `${name} ${qty} × ${unitPrice}`)

// The modules decide which questions `put` may ask: without 'serials', 'menu' or 'variants' the
// matching sheet is skipped. Unit 'gone' stands on invoice 77, so it counts as sold while 'here'
// is still in stock.
beforeEach(async () => {
  await openTestBusiness({
    settings: { modules: ['pos', 'stock', 'packs', 'serials', 'menu', 'variants', 'promotions'] },
    catalog: [rice, phone, pizza, large, shirt, soup],
    menu: [
      aMenuEntry({
        id: 'pizza',
        sizes: [
          { label: 'عادي', productId: 'pizza' },
          { label: 'كبير', productId: 'large' },
        ],
      }),
      aMenuEntry({ id: 'soup', soldOutOn: today }),
    ],
    styles: [aStyle({ variants: [{ productId: 'shirt' }] })],
    serialUnits: [
      aSerialUnit({ id: 'here', serial: 'SN1001', productId: 'phone' }),
      aSerialUnit({ id: 'gone', serial: 'SN1002', productId: 'phone' }),
    ],
    customers: [aCustomer()],
    invoices: [
      anInvoice({
        number: '77',
        items: [anInvoiceLine({ productId: 'phone', units: [{ id: 'gone', serial: 'SN1002' }] })],
      }),
    ],
    promotions: [aPromotion({ from: today, to: today, pct: 10, scope: { productIds: ['rice'] } })],
  })
  // The cart is not part of the till, so opening a new till does not empty it; it has to be reset
  // by itself.
  setPosCart(EMPTY_CART)
  till = openTill()
})

it('offers nothing that only goes into other goods, without a menu as well', async () => {
  const catalog = [
    aProduct({ id: 'soap', recipe: aRecipe({ bottle: 1 }) }),
    aProduct({ id: 'bottle', salePrice: 0 }),
  ]
  // Opens the business again with the 'pos' module alone. The bottle has no price and is used up
  // by the soap's recipe, so it must not be offered even where no menu narrows the choice.
  await openTestBusiness({ settings: { modules: ['pos'] }, catalog })
  expect(useTillProducts.read()?.map(({ id }) => id)).toEqual(['soap'])
})

describe('a tap on a tile', () => {
  // Each product reaches a different question in `put`: the phone is serialized, the pizza has two
  // sizes in the menu, and the shirt belongs to a style.
  it.each([
    { product: phone, sheet: 'units' },
    { product: pizza, sheet: 'dish' },
    { product: shirt, sheet: 'variant' },
  ])('asks which $product.name it is to be', ({ product, sheet }) => {
    expect(put(till, product)).toBe(true)
    // `put` returns before it reaches `add` when it opens a sheet, so the answer is true while the
    // bill is still empty.
    expect([till.get().sheet, bill()]).toEqual([sheet, []])
  })

  it('adds a single piece at the price of the promotion, and a pack at its own', () => {
    put(till, rice)
    put(till, rice)
    put(till, rice, 1, { pack: box })
    // The two single pieces share one line at 3000 less 10%, which is 2700. The pack keeps a line
    // of its own, and the promotion leaves its 30000 alone.
    expect(bill()).toEqual(['أرز 2 × 2700', 'أرز 1 × 30000'])
  })

  it('asks the same for the size of a dish, whether its buyer is named before it or after', async () => {
    // The customer's price is kept under the size, 'large', and not under 'pizza', the tile it was
    // chosen from.
    const prices = { large: 24_000 }
    await seed({ priceLists: [aPriceList({ kind: 'customer', customerId: 'customer-1', prices })] })
    const dish = { productId: 'large', baseId: 'pizza', name: large.name, unitPrice: 30_000, cost: 0 }
    nameCustomer('سالم', 'customer-1')
    putDish(till, dish)
    expect(bill()).toEqual(['بيتزا كبيرة 1 × 24000'])
    // Now the other order: the dish goes on at 30000, and naming the customer has to reprice a
    // line that is already there. Both orders must end at 24000, or the price would depend on who
    // was quicker.
    setPosCart(EMPTY_CART)
    putDish(till, dish)
    nameCustomer('سالم', 'customer-1')
    expect(bill()).toEqual(['بيتزا كبيرة 1 × 24000'])
  })

  it('says once that goods have no price, and leads to where it is written', async () => {
    const paint = aProduct({ id: 'paint', name: 'دهان', salePrice: 0 })
    await seed({ catalog: [paint] })
    put(till, paint)
    expect(till.get().notice).toMatchObject({ message: 'أُضيف «دهان» بسعر 0.' })
    // Pressing the notice's action selects the new line and asks for its price, so the key must be
    // that of the line just added.
    till.get().notice?.action?.onPress()
    expect(till.get()).toMatchObject({ selectedKey: getPosCart().lines[0]?.key, asksPrice: true })
    // The second piece joins the existing line. `add` looks for a zero price only among lines
    // beyond the old count, finds none, and the notice goes away.
    put(till, paint)
    expect(till.get().notice).toBeUndefined()
  })

  it('says that all there is has expired, unless a good batch is left or this one was chosen', async () => {
    const batch = aBatch({ id: 'old', productId: 'rice', opening: 5, expiresAt: '2024-01-31' })
    const catalog = [{ ...rice, stock: 5 }]
    // This list of modules has no 'promotions', which is why rice costs its full 3000 below. The
    // one batch covers all 5 in stock and has expired.
    await seed({ settings: { modules: ['pos', 'batches'] }, catalog, batches: [batch], stockMoves: [] })
    const said = () => till.get().notice?.message
    put(till, rice)
    expect(said()).toBe('«أرز»: كل الموجود منتهي الصلاحية.')
    // Marks the batch as chosen by hand. The next piece joins this line, and `drawsExpired` passes
    // its `batchId` on, so the warning is not repeated.
    changePosCart((cart) => ({ ...cart, lines: cart.lines.map((line) => ({ ...line, batchId: 'old' })) }))
    put(till, rice)
    expect([said(), bill()]).toEqual([undefined, ['أرز 2 × 3000']])
    setPosCart(EMPTY_CART)
    // A batch that expires today still counts as good, so there is something left to sell without
    // a warning.
    await seed({ batches: [batch, { ...batch, id: 'new', expiresAt: today }] })
    put(till, rice)
    expect(said()).toBeUndefined()
    setPosCart(EMPTY_CART)
    // With 50 in stock and a batch of 5, the other 45 belong to no batch, so it cannot be said
    // that everything has expired.
    await seed({ batches: [batch], catalog: [{ ...rice, stock: 50 }] })
    put(till, rice)
    expect(said()).toBeUndefined()
  })

  it('sells nothing that is out for today, and nothing before the shift', async () => {
    expect(put(till, soup)).toBe(false)
    expect(till.get().notice?.message).toContain('نفد اليوم')
    // From here a shift is required and none is open. `put` checks this first, opens the 'shift'
    // sheet and adds nothing.
    await seed({ settings: { pos: { requireShift: true } } })
    expect(put(till, rice)).toBe(false)
    expect([till.get().sheet, bill()]).toEqual(['shift', []])
  })
})

describe('a code', () => {
  // A code may carry a quantity and Arabic digits: «٣*١١١» is three of 111. Barcode 444 is the box
  // and 222 names the shirt itself, so no variant is asked for. «قمي» is found by name instead, so
  // the shirt's sheet opens: its name is returned, yet the bill stays empty. A name that nothing
  // has brings no offer to add a product, while an unknown barcode does.
  it.each([
    { text: '111', says: 'أرز', bill: ['أرز 1 × 2700'] },
    { text: '٣*١١١', says: 'أرز', bill: ['أرز 3 × 2700'] },
    { text: '444', says: 'أرز', bill: ['أرز 1 × 30000'] },
    { text: '222', says: 'قميص', bill: ['قميص 1 × 50000'] },
    { text: 'sn-1001', says: 'هاتف', bill: ['هاتف 1 × 900000'] },
    { text: 'SN1002', says: { miss: 'هذا الجهاز مباع في فاتورة رقم 77' }, bill: [] },
    { text: 'قمي', says: 'قميص', bill: [] },
    { text: 'لا شيء', says: { miss: 'لا يوجد صنف باسم «لا شيء»' }, bill: [] },
    { text: '999999', says: { miss: 'لا يوجد صنف بهذا الباركود: 999999', canAdd: true }, bill: [] },
    { text: ' ', says: undefined, bill: [] },
  ])('typed as "$text" leaves $bill', ({ text, says, bill: lines }) => {
    // The `true` means the text came from the search field, which lets `scan` fall back to a
    // search by name when no code fits.
    expect(scan(till, text, true)).toEqual(says)
    expect(bill()).toEqual(lines)
  })

  it('counts twice when it is read twice before the screen is drawn, but a device only once', () => {
    scan(till, '111', true)
    scan(till, '111', true)
    scan(till, 'SN1001', false)
    // `takeDevice` looks at the stored cart before it looks at the stock, so a second reading is
    // refused although the first is not yet sold. A count cannot grow here, since a serial number
    // stands for one piece.
    expect(scan(till, 'SN1001', false)).toEqual({ miss: 'هذا الجهاز في الفاتورة من قبل.' })
    expect(bill()).toEqual(['أرز 2 × 2700', 'هاتف 1 × 900000'])
  })

  it('read by the camera is never taken for a name', () => {
    // The same word typed into the search field could find the rice by its name. With `typed`
    // false that search is skipped, and the text is reported as an unknown code that may be added.
    expect(scan(till, 'أرز', false)).toMatchObject({ canAdd: true })
  })
})

it('keeps saying which codes are not on the bill, until each was read or the sale is over', () => {
  const says = () => till.get().notice?.message
  // A typed barcode that misses goes through `sayLeftOut`, so the notice outlives the successful
  // scan of 111 that follows. Whoever scans with a reader may not be looking at the screen.
  scan(till, '999999', true)
  scan(till, '111', true)
  scan(till, '888888', true)
  // Opening and closing a sheet must not wipe the notice either.
  openSheet(till, 'discount')
  closeSheet(till, 'discount')
  scan(till, '111', true)
  expect(says()).toContain('888888')
  // The newer miss is in front and the older one hangs behind it as `earlier`, so neither code is
  // lost.
  expect(till.get().notice?.earlier?.message).toContain('999999')
  // Holding the bill ends the sale, and its own message takes the place of the missed codes. That
  // message does not stand, so the next goods clear it.
  hold(till)
  expect(says()).toContain('عُلّقت')
  put(till, rice)
  expect(says()).toBeUndefined()
})

it('still offers after midnight to void what was sold earlier in the same shift', async () => {
  const createdBy = getActingUid()
  const hoursAgo = (hours: number) => isoTime(Date.now() - hours * 3_600_000)
  const sold = { date: '2024-05-10', createdBy }
  // The shift opened 30 hours ago. The sale of 31 hours ago came before it and one of 29 hours ago
  // is someone else's, which leaves 'late'. The `date` is long past for all three, so it cannot be
  // what decides.
  await seed({
    shifts: [aShift({ openedAt: hoursAgo(30), openedBy: createdBy })],
    invoices: [
      anInvoice({ ...sold, id: 'before', createdAt: hoursAgo(31) }),
      anInvoice({ ...sold, id: 'late', createdAt: hoursAgo(29) }),
      anInvoice({ ...sold, id: 'another', createdAt: hoursAgo(29), createdBy: 'another' }),
    ],
  })
  expect(renderHook(useVoidable).result.current.map(({ id }) => id)).toEqual(['late'])
})

describe('whoever comes to the till', () => {
  // Stops the clock at that many minutes from now. The new spy still passes calls on to the real
  // clock while the argument is worked out, so the sum starts from the present time.
  const laterBy = (minutes: number) => jest.spyOn(Date, 'now').mockReturnValue(Date.now() + minutes * 60_000)
  // Gives the real clock back, or the tests that follow would run at the frozen time.
  afterEach(() => void jest.restoreAllMocks())

  // Opening the till drops a customer named on an empty bill even at once. While it stays open,
  // five minutes keep him and ten hours do not.
  it.each([
    { when: 'opens it', isOpening: true, minutes: 0, finds: undefined },
    { when: 'has looked away for a moment', isOpening: false, minutes: 5, finds: 'سالم' },
    { when: 'left it open overnight', isOpening: false, minutes: 600, finds: undefined },
  ])('and $when finds the customer $finds on an empty bill', ({ isOpening, minutes, finds }) => {
    nameCustomer('سالم', 'customer-1')
    laterBy(minutes)
    meetLeftBill(till, isOpening)
    expect(getPosCart().customerName).toBe(finds)
  })

  it('is told once of goods that were left on the bill, and may set them aside', () => {
    put(till, rice, 3)
    // Goods left a moment ago raise no question, even when the till is being opened.
    meetLeftBill(till, true)
    expect(openAlerts()).toEqual([])
    laterBy(61)
    meetLeftBill(till, true)
    // The second meeting finds the same bill, and must not stack another alert on the first.
    meetLeftBill(till, false)
    const [question, another] = openAlerts()
    // Three pieces at 2700 make 8100, written as 8.1.
    expect(question?.message).toContain('3 قطع · 8.1 د.ل')
    expect(another).toBeUndefined()
    question?.answer(question.buttons[1])
    expect([bill(), getHeld().length]).toEqual([[], 1])
  })
})

describe('the payment', () => {
  const asked: string[] = []
  let answer: Awaited<ReturnType<Approvals['ask']>>
  // Stands in for the manager. A discount or price cut above 10 percent needs consent; each real
  // request is noted in `asked` and gets whatever `answer` holds, where null is a refusal. A
  // request that needs no consent returns undefined and is not noted.
  const approvals: Approvals = {
    needs: (_kind, { pct = 0 } = {}) => pct > 10,
    ask: async (kind, value) => {
      if (!approvals.needs(kind, value)) return undefined
      asked.push(kind)
      return answer
    },
    sheet: <></>,
    asking: false,
  }
  const payCash = (amount: number) => complete(till, [{ method: 'cash', amount }], false)

  // Runs after the outer `beforeEach`, so each payment test starts with ten pieces of rice at
  // 2700, 27000 in all.
  beforeEach(() => {
    asked.length = 0
    answer = { by: 'manager' }
    put(till, rice, 10)
  })

  it('waits for a manager who does not agree', async () => {
    answer = null
    expect(await applyDiscount(till, approvals, { mode: 'percent', value: 15 })).toBe(false)
    await applyPrice(till, approvals, getPosCart().lines[0]?.key ?? '', 1_000)
    expect([getPosCart().discount.value, bill()]).toEqual([0, ['أرز 10 × 2700']])

    // Writes the discount straight into the cart, past `applyDiscount`, so that `openPay` has to
    // ask for consent itself. It is refused, and the payment sheet stays shut.
    changePosCart((cart) => ({ ...cart, discount: { mode: 'percent', value: 15 } }))
    await openPay(till, approvals)
    expect([asked, till.get().sheet]).toEqual([['discount', 'price', 'discount'], undefined])
  })

  // Four ways for a sale to end. Consent given for one must not cover the next, even when the next
  // has the same 15 percent discount.
  it.each([
    { what: 'the one that is held', leave: () => hold(till) },
    { what: 'one that is cleared', leave: () => clearSale(till) },
    {
      what: 'one whose last line is removed',
      leave: () => changePosCart((cart) => ({ ...cart, lines: [] })),
    },
    { what: 'one that is sold', leave: () => payCash(100_000) },
  ])('takes no consent over from $what', async ({ leave }) => {
    await applyDiscount(till, approvals, { mode: 'percent', value: 15 })
    await openPay(till, approvals)
    // One request so far: `openPay` accepts the consent that `applyDiscount` already obtained.
    expect(asked).toEqual(['discount'])

    await leave()
    put(till, rice)
    changePosCart((cart) => ({ ...cart, discount: { mode: 'percent', value: 15 } }))
    await openPay(till, approvals)
    expect(asked).toEqual(['discount', 'discount'])
  })

  it('asks again when a discount has grown beyond what the manager saw', async () => {
    put(till, shirt, 1, { direct: true })
    const [line] = getPosCart().lines
    await applyPrice(till, approvals, line?.key ?? '', 2_300)
    // Rice at 2300 and the shirt make 73000, and 7000 of that is about 9.6 percent, below the
    // limit. Only the price cut has been asked about.
    await applyDiscount(till, approvals, { mode: 'amount', value: 7_000 })
    await openPay(till, approvals)
    expect([asked, till.get().sheet]).toEqual([['price'], 'pay'])

    closeSheet(till, 'pay')
    answer = null
    // Without the shirt the bill is 23000, so the same 7000 is now about 30 percent. Consent must
    // be sought again although nobody touched the discount.
    changePosCart((cart) => ({ ...cart, lines: cart.lines.slice(0, 1) }))
    await openPay(till, approvals)
    expect([asked, till.get().sheet]).toEqual([['price', 'discount'], undefined])
  })

  it('begins the next sale with what is scanned while this one is being stored', async () => {
    // Not awaited on purpose: the goods added next must land while the sale is still being stored.
    const paid = payCash(27_000)
    put(till, rice, 2)
    put(till, shirt, 1, { direct: true })
    await paid
    expect([bill(), getData().invoices?.length]).toEqual([['أرز 2 × 2700', 'قميص 1 × 50000'], 2])
    // The new bill needs an id of its own, different from that of each stored invoice, or the next
    // sale would carry the id of this one.
    const { id } = getPosCart()
    expect(getData().invoices?.some((invoice) => invoice.id === id)).toBe(false)
  })

  it('spends his credit, and says only what he then still owes', async () => {
    await seed({ entries: [aPartyEntry({ amount: -5_000 })] })
    nameCustomer('سالم', 'customer-1')
    await payCash(20_000)
    // The sale is 27000: 20000 is paid and 5000 comes from his credit, which leaves 2000.
    expect(till.get().last).toMatchObject({ remaining: 2_000 })
  })

  it('says for whom it is, then what he owes in all and how much of it is of this sale', async () => {
    nameCustomer('سالم', 'customer-1')
    const bar = (
      <TillContext value={{ till, approvals }}>
        <TillBar />
      </TillContext>
    )
    render(bar)
    expect(screen.getByText('سالم')).toBeOnTheScreen()
    await act(() => payCash(20_000))
    // He owed 10000 on invoice 77 before this sale, and 27000 less 20000 adds 7000, so 17 in all,
    // of which 7 is new.
    expect(screen.getByText('بقي على حسابه 17 د.ل')).toBeOnTheScreen()
    expect(screen.getByText('منها 7 د.ل من هذا البيع')).toBeOnTheScreen()
  })

  it('that fails leaves the sale as it is, and one that succeeds shows the change', async () => {
    await openPay(till, approvals)
    // Paying 5000 of 27000 leaves a debt, which needs a named customer. The refusal must leave the
    // sheet and the lines as they were, so the cashier can name one and pay again.
    await expect(payCash(5_000)).rejects.toThrow('اختر زبونًا')
    expect([till.get().sheet, bill()]).toEqual(['pay', ['أرز 10 × 2700']])

    nameCustomer('سالم', 'customer-1')
    await payCash(30_000)
    expect(till.get()).toMatchObject({ sheet: undefined, last: { total: 27_000, change: 3_000 } })
    expect(getPosCart()).toEqual(EMPTY_CART)
    // Invoice 77 and this sale: the failed attempt stored nothing.
    expect(getData().invoices).toHaveLength(2)
  })
})

describe('the figures typed for the open line', () => {
  // The async `act` lets updates that follow the press settle before the next one. Patterns are
  // accepted because several labels carry a changing amount.
  const press = (name: string | RegExp) =>
    act(async () => void fireEvent.press(screen.getByRole('button', { name })))
  const almonds = aProduct({ id: 'almonds', name: 'لوز', unit: 'كيلو', salePrice: 40_000 })

  beforeEach(async () => {
    await seed({ catalog: [almonds] })
    put(till, almonds)
    const approvals = { needs: () => false, ask: async () => undefined, sheet: <></>, asking: false }
    render(
      <TillContext value={{ till, approvals }}>
        <TillBill bottomInset={0} />
      </TillContext>,
    )
    // Opens the line for typing. The label holds the quantity, so it changes once another figure
    // is taken over.
    await press('لوز، 1')
  })

  const type = async (keys: readonly (string | RegExp)[]) => {
    for (const key of keys) await press(key)
  }
  const quarter = ['0', 'فاصلة عشرية', '2', '5']

  // Typed figures stay out of the cart until something takes them over. By the amount, 10 at a
  // price of 50 gives 0.2 of a kilo. When more of the same is put, `put` leaves the line first, so
  // 0.25 is stored and then grows to 1.25.
  it.each([
    { leave: 'the payment', keys: quarter, go: () => press(/^الدفع/), is: ['لوز 0.25 × 40000'] },
    {
      leave: 'the payment, by the amount at another price',
      keys: [/^السعر/, '5', '0', /^بالمبلغ/, '1', '0'],
      go: () => press(/^الدفع/),
      is: ['لوز 0.2 × 50000'],
    },
    {
      leave: 'more of the same goods',
      keys: quarter,
      go: () => act(() => void put(till, almonds)),
      is: ['لوز 1.25 × 40000'],
    },
    { leave: 'a tap on the line', keys: quarter, go: () => press('لوز، 0.25'), is: ['لوز 0.25 × 40000'] },
  ])('are taken over by $leave', async ({ keys, go, is }) => {
    await type(keys)
    await go()
    expect([bill(), till.get().selectedKey]).toEqual([is, undefined])
  })

  it('count in the total that the payment names, before it is asked for', async () => {
    await type(['5'])
    // Five kilos at 40 show as 200 on the button while the cart still holds 1, so the cashier sees
    // the total that will be asked for.
    expect(screen.getByRole('button', { name: /^الدفع 200/ })).toBeOnTheScreen()
    expect(bill()).toEqual(['لوز 1 × 40000'])
    await press('احذفه')
    expect(screen.getByRole('button', { name: /^الدفع 0/ })).toBeDisabled()
  })

  it('replace the price of the customer who is named meanwhile', async () => {
    await act(async () => {
      await seed({
        priceLists: [aPriceList({ kind: 'customer', customerId: 'customer-1', prices: { almonds: 32_000 } })],
      })
      nameCustomer('سالم', 'customer-1')
    })
    expect(screen.getByRole('button', { name: /^السعر .*: 32$/ })).toBeOnTheScreen()
    await type([/^السعر/, '3'])
    // Takes the customer off again. That would bring the list price back, but the 3 typed by hand
    // must stay.
    await act(async () => nameCustomer())
    expect(screen.getByRole('button', { name: /^السعر .*: 3$/ })).toBeOnTheScreen()
  })

  it('count before one more of it, and the line stays open under the thumb', async () => {
    await type(['5', 'زد واحدًا', 'زد واحدًا'])
    // The typed 5 is taken over first, then two are added, which gives 7 and not 3. The payment
    // that follows must not count the 5 again.
    expect([bill(), till.get().selectedKey]).toEqual([['لوز 7 × 40000'], getPosCart().lines[0]?.key])
    await press(/^الدفع/)
    expect(bill()).toEqual(['لوز 7 × 40000'])
  })

  it('give goods without a price theirs, which the payment asks for', async () => {
    const dates = aProduct({ id: 'dates', name: 'تمر', salePrice: 0 })
    await act(async () => {
      await seed({ catalog: [dates] })
      setPosCart(EMPTY_CART)
      put(till, dates)
    })
    await press('تمر، 1')
    await press(/^الدفع/)
    // The payment is held back as long as a line has no price, and the notice says what to write.
    // After 7 is typed, the line is stored at 7000 and the payment opens.
    expect(till.get().notice?.message).toMatch('اكتب سعر الصنف')
    await type(['تمر، 1', /^السعر/, '7'])
    await press(/^الدفع/)
    expect([bill(), till.get().sheet]).toEqual([['تمر 1 × 7000'], 'pay'])
  })

  // None of these can be read as a finished figure. An amount of 0.01 at 40 a kilo would be
  // 0.00025 of a kilo, too little to weigh.
  it.each([
    { what: 'a weight', keys: ['0', 'فاصلة عشرية'] },
    { what: 'a weight that was wiped out', keys: ['مسح رقم'] },
    { what: 'an amount too small to be weighed', keys: [/^بالمبلغ/, '0', 'فاصلة عشرية', '0', '1'] },
    { what: 'a price', keys: [/^السعر/, '0', 'فاصلة عشرية'] },
  ])('hold the payment up while $what is half typed', async ({ keys }) => {
    await type(keys)
    await press(/^الدفع/)
    expect(till.get().sheet).toBeUndefined()
    expect(screen.getByText('أكمل ما كتبته، أو اضغط «تم»')).toBeOnTheScreen()
    // Other goods may still be added. The unfinished figure is dropped, the almonds keep their 1,
    // and a notice that stays asks for the line to be checked.
    act(() => void put(till, rice))
    expect(bill()).toEqual(['لوز 1 × 40000', 'أرز 1 × 2700'])
    expect(till.get().notice).toMatchObject({ message: 'راجع «لوز»: ما كتبته فيه لم يكتمل.', stays: true })
  })
})

it('says before a void and after it what to hand back, also over a bill that was begun, until the next goods', async () => {
  await seed({ payments: [aPayment({ amount: 10_000, method: 'card' })] })
  const approvals = { needs: () => false, ask: async () => undefined, sheet: <></>, asking: false }
  // A bill is already begun, so what to hand back has to be shown over it and not only on an empty
  // till.
  put(till, rice)
  openSheet(till, 'void', { voided: 'invoice-1' })
  render(
    <TillContext value={{ till, approvals }}>
      <TillBar />
      <TillSheets />
    </TillContext>,
  )
  expect(screen.getByText(/77.* · سالم · 10 د.ل$/)).toBeOnTheScreen()
  expect(screen.getByText('يُردّ للزبون 10 د.ل · بطاقة')).toBeOnTheScreen()
  fireEvent.changeText(screen.getByLabelText('سبب الإلغاء'), 'صنف غلط')
  fireEvent.press(screen.getByRole('button', { name: 'ألغِ البيع' }))
  await screen.findByText('أُلغي البيع')
  const handedBack = screen.getByText('يُردّ للزبون 10 د.ل · بطاقة')
  // `add` clears `last` and whatever notice does not stand, so the next goods remove the words
  // about the refund.
  act(() => void put(till, rice))
  expect(handedBack).not.toBeOnTheScreen()
})

it('numbers a device on the shelf where it is asked for, and sells it', async () => {
  // One tablet in stock but no serial unit for it, so the sheet has nothing to pick from until a
  // number is recorded.
  const tablet = { ...phone, id: 'tablet', stock: 1 }
  await seed({ catalog: [tablet] })
  const approvals = { needs: () => false, ask: async () => undefined, sheet: <></>, asking: false }
  const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }))
  put(till, tablet)
  render(
    <TillContext value={{ till, approvals }}>
      <TillSheets />
    </TillContext>,
  )
  expect(screen.getByText('لا توجد أجهزة في المخزون من هذا الصنف.')).toBeOnTheScreen()
  press('سجّل أرقامها')
  fireEvent.changeText(screen.getByLabelText('IMEI 1 أو الرقم التسلسلي، جهاز 1'), 'SN2001')
  press('احفظ الأرقام')
  fireEvent.press(await screen.findByRole('checkbox', { name: 'SN2001' }))
  // The single piece in stock now has its number, so nothing may be reported as lacking one.
  expect(screen.queryByText(/دون أرقام/)).toBeNull()
  press('أضف (1)')
  expect(getPosCart().lines).toMatchObject([{ productId: 'tablet', units: [{ serial: 'SN2001' }] }])
})

it('exchanges the rest of weighed goods for one whole piece, and names the customer', async () => {
  const customer = { customerId: 'customer-1', customerName: 'سالم' }
  // Half a unit at 5000 is worth 2500, which goes against the 3000 for the rice and leaves the
  // difference of 500.
  const items = [anInvoiceLine({ productId: 'soup', qty: 0.5, unitPrice: 5_000 })]
  await seed({ invoices: [anInvoice({ id: 'weighed', ...customer, items, total: 2_500 })] })
  const approvals = { needs: () => false, ask: async () => undefined, sheet: <></>, asking: false }
  await exchangeOne(till, approvals, {
    id: 'back',
    saleId: 'weighed',
    back: [{ invoiceId: 'weighed', lineIndex: 0, qty: 0.5 }],
    out: { productId: rice.id, qty: 1, unitPrice: 3_000 },
    made: true,
    method: 'cash',
    figures: {
      back: 2_500,
      out: 3_000,
      refund: 0,
      leg: 0,
      due: 3_000,
      handBack: 0,
      credit: 0,
      difference: 500,
    },
  })
  // The total is the whole price of the new piece and not the difference. It is also 3000, as
  // agreed in the exchange, and not the 2700 of the promotion.
  expect(till.get().last).toMatchObject({ total: 3_000, customerName: 'سالم' })
  expect(getData().invoices?.find(({ id }) => id === 'back-sale')?.items).toMatchObject([{ qty: 1 }])
})

it('sends the kitchen an order with each sale, and records what an app has sold as paid by it', async () => {
  const paymentMethods = [
    { id: 'cash', label: 'نقدًا' },
    { id: 'app-presto', label: 'بريستو', hidden: true },
  ]
  await seed({ settings: { modules: ['pos', 'menu', 'kitchen', 'deliveryApps'], paymentMethods } })
  const approvals = { needs: () => false, ask: async () => undefined, sheet: <></>, asking: false }
  // The ways come in a fixed order, the counter first and then the app.
  const [atCounter, app] = useOrderWays.read()

  if (atCounter) chooseWay(till, atCounter)
  put(till, large)
  await complete(till, [{ method: 'cash', amount: 30_000 }], false)
  put(till, large)
  if (app) chooseWay(till, app)
  // The spaces around the number are there to be trimmed: the note reads «بريستو 512».
  changePosCart((cart) => ({ ...cart, appRef: ' 512 ' }))
  await pay(till, approvals)

  // Leaves out invoice 77, which has no order. The results are sorted because the order in which
  // they are stored does not matter here.
  const sales = getData().invoices?.filter(({ orderId }) => orderId)
  expect(sales?.map(({ channel, notes }) => [channel, notes]).sort()).toEqual([
    ['app', 'طلب رقم 2 · بريستو 512'],
    ['takeaway', 'طلب رقم 1'],
  ])
  // The app's sale was finished by `pay` without any method being given, and is recorded under the
  // app's own method, though that one is hidden.
  expect(
    getData()
      .payments?.map(({ method }) => method)
      .sort(),
  ).toEqual(['app-presto', 'cash'])
  expect(till.get()).toMatchObject({
    last: { orderNumber: '2' },
    notice: { message: 'سُجّل طلب بريستو رقم 512.' },
  })
  // A new bill takes the till's way in `add`, so an app left there would wrongly mark the next
  // sale as paid by it.
  put(till, large)
  expect(getPosCart().app).toBeUndefined()
})

it('sells nothing by an app that was removed since the bill was opened', async () => {
  const approvals = { needs: () => false, ask: async () => undefined, sheet: <></>, asking: false }
  put(till, large)
  changePosCart((cart) => ({ ...cart, channel: 'app', app: 'app-gone' }))
  // The first attempt is refused with the line kept and no payment stored. The next one opens the
  // ordinary payment sheet, so the bill can still be sold.
  await pay(till, approvals)
  expect(till.get().notice?.message).toContain('حُذف هذا التطبيق')
  expect([bill().length, getData().payments]).toEqual([1, []])
  await pay(till, approvals)
  expect(till.get().sheet).toBe('pay')
})

it('sends a delivery to the kitchen without a sale, and keeps the bill where it is refused', async () => {
  await seed({ settings: { modules: ['pos', 'menu', 'delivery'] } })
  const approvals = { needs: () => false, ask: async () => undefined, sheet: <></>, asking: false }
  const [, delivery] = useOrderWays.read()
  if (delivery) chooseWay(till, delivery)
  put(till, large)
  // For a delivery the same button asks for the address instead of the money.
  await pay(till, approvals)
  expect(till.get().sheet).toBe('delivery')

  // An address of one space counts as empty. The refusal must keep the bill, so it need not be
  // entered again.
  const details = { name: 'سالم', address: { text: ' ' } }
  await expect(sendDelivery(till, details)).rejects.toThrow('اكتب العنوان.')
  expect(bill()).toHaveLength(1)
  await sendDelivery(till, { ...details, address: { text: 'السراج' } })
  // The one invoice is the 77 that was there from the start: a delivery sent to the kitchen is not
  // yet a sale.
  expect([bill(), getPosCart().channel, getData().invoices?.length]).toEqual([[], undefined, 1])
  expect(till.get()).toMatchObject({
    sheet: undefined,
    notice: { message: 'أُرسل طلب التوصيل رقم 1 للمطبخ' },
  })
})

it('brings a known customer his goods at his own prices, though only his phone number named him', async () => {
  const prices = { large: 24_000 }
  await seed({ priceLists: [aPriceList({ kind: 'customer', customerId: 'customer-1', prices })] })
  put(till, large)
  changePosCart((cart) => ({ ...cart, channel: 'delivery' }))
  // The same bill with a fee of 5000: 30000 and the fee for a stranger, 24000 and the fee for the
  // customer whose price list applies.
  expect([totalWithFee(5_000), totalWithFee(5_000, 'customer-1')]).toEqual([35_000, 29_000])
  // The cart itself names no customer; he comes in with the details. The order must still be
  // stored at his 24000, matching the total quoted above.
  await sendDelivery(till, { customerId: 'customer-1', name: 'سالم', address: { text: 'السراج' } })
  const [order] = await ordersNow()
  expect(Object.values(order?.lines ?? {})).toMatchObject([{ productId: 'large', unitPrice: 24_000 }])
  expect(bill()).toEqual([])
})

it('clears away the bill of a delivery that was stored before the app could, but nothing added since', async () => {
  put(till, large)
  changePosCart((cart) => ({ ...cart, channel: 'delivery' }))
  // Nothing has been placed yet, so a bill on the delivery channel is left alone.
  await dropPlacedDeliveries()
  expect(bill()).toHaveLength(1)

  const sent = getPosCart()
  // Stores the order without going through the till, which leaves the bill standing as if the app
  // had stopped before it could clear it.
  await placeDeliveryOrder({ cart: sent, name: 'سالم', address: { text: 'السراج' } })
  // Started but not awaited, so that the rice is added while the check is still running.
  const cleared = dropPlacedDeliveries()
  put(till, rice)
  await cleared
  expect(bill()).toEqual(['أرز 1 × 2700'])
  // What remains is a new bill. Under the old id it would look like the order already placed, and
  // could be cleared with it.
  expect(getPosCart().id).not.toBe(sent.id)
})
