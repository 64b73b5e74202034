/*
 * Drives the product form as a user would and checks what its save leaves in the books. A case
 * seeds a business, renders EditProduct for a stored product or ProductEditor for a new one, types
 * by label, answers the questions, and then reads the store. Stored amounts are thousandths of
 * typed ones: 2_000 is typed as 2. Many cases end with the balance of inventory or the net profit,
 * because a corrected unit, size or quantity must neither create nor destroy worth. `left` is
 * shared by the cases and tells when a save has gone through.
 */
import { act, fireEvent, fireEventAsync, renderAsync, screen, waitFor } from '@testing-library/react-native'
import { router } from 'expo-router'

import { mergeProducts } from '@/books/catalogue/merge/mergeProducts'
import { saveProduct } from '@/books/catalogue/saveProduct'
import * as batches from '@/books/frame/together'
import { savePurchase } from '@/books/purchases/savePurchase'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { adjustStock } from '@/books/stock/adjustments'
import * as runs from '@/books/stock/production'
import { leftOf, purchasesSince } from '@/core/accounting/boughtByAmount'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { incomeStatement } from '@/core/accounting/statements/incomeStatement'
import { balancesOf } from '@/core/accounting/testing/laws'
import { findPackByBarcode, inPacks, lineQtyText } from '@/core/catalogue/packs'
import { aRecurringInvoice } from '@/core/expenses/testing/fixtures'
import { ACCOUNT } from '@/core/money/chart'
import { anExpense } from '@/core/money/testing/fixtures'
import { anInvoice, anInvoiceLine, aPartyEntry, aSupplier } from '@/core/sales/testing/fixtures'
import {
  aProduct,
  aPurchase,
  aPurchaseItem,
  aRecipe,
  aSerialUnit,
  aStockMove,
} from '@/core/stock/testing/fixtures'
import { aPriceList } from '@/core/trade/testing/fixtures'
import { addDays, DAY_MS, isoDay, isoTime } from '@/core/values/days'
import { LedgerRefusal } from '@/core/values/refusal'
import { openAlerts } from '@/platform/device/alerts'
import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { productNow } from '@/store/views/kept/products'
import { useProductFile } from '@/store/views/products'
import { keepThroughCrash } from '@/store/writes/drafts'
import * as leaving from '@/ui/page/useLeaveQuestion'
import { EditProduct, ProductEditor } from './ProductEditor'

// It asks the navigation, and there is none around a single screen.
jest.spyOn(leaving, 'useLeaveQuestion').mockImplementation()

/**
 * The form leaves by `replace` here, because the line below says that there is no page to go back
 * to. One recorded call is the sign that a save went through.
 */
const left = jest.spyOn(router, 'replace').mockImplementation()
jest.spyOn(router, 'canGoBack').mockReturnValue(false)

// Without this, a departure from an earlier case would satisfy the wait in `save` too early, or
// make its count two.
beforeEach(() => left.mockClear())

/**
 * Finds exactly one field by its label and fails if two have it. Cases with several pack rows
 * therefore take their fields from getAllByLabelText by position.
 */
const type = (label: string, text: string) => fireEventAsync.changeText(screen.getByLabelText(label), text)

/**
 * Suits a save that no question holds up. Where the form asks something before it leaves, this
 * wait would run out, so those cases press the button, answer the alert and wait for `left`
 * themselves.
 */
async function save() {
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  await waitFor(() => expect(left).toHaveBeenCalledTimes(1))
}

/**
 * The count is cleared before the form opens again, since the next `save` expects a single call
 * once more. Unmounting first makes the second form start from the stored product and not from
 * what was typed.
 */
async function saveAndReopen(id: string) {
  await save()
  left.mockClear()
  await screen.unmountAsync()
  await renderAsync(<EditProduct id={id} />)
}

/** Without the look at the shelf that stands beside a typed quantity. */
const moved = () => getData().stockMoves?.filter(({ qty }) => qty !== 0)

/**
 * The base of many cases, spread and not changed: ten at 2 each, worth 20. Products made by
 * `aProduct` without an id of their own are opened by `rice.id` as well, because the fixture gives
 * both the same default id.
 */
const rice = aProduct({ stock: 10, costPrice: 2_000, costAnchor: { qty: 10, cost: 2_000 }, note: 'مصري' })

// The quantity is left alone while three go out elsewhere, so the field has to follow the stock
// from 10 to 7. A save that wrote back the 10 it was opened with would undo the sale.
it('does not put back what was sold while the form was open', async () => {
  await openTestBusiness({ catalog: [rice] })
  await renderAsync(<EditProduct id={rice.id} />)
  await type('اسم الصنف', 'أرز قصير')
  await act(() => adjustStock(rice.id, -3))
  expect(screen.getByLabelText('الكمية الآن')).toHaveDisplayValue('7')
  await save()
  expect(productNow(rice.id)).toMatchObject({ name: 'أرز قصير', stock: 7, note: 'مصري' })
  // The one move is the -3 from outside. The save has added none, as no quantity was typed.
  expect(getData().stockMoves).toHaveLength(1)
})

// Whatever form a code is typed in, it is compared with barcodes, codes of the user's own and
// barcodes on packs alike.
it('names the other product that has a code already, as it is typed', async () => {
  const packs = [{ unit: 'كرتونة', per: 12, barcode: '628222' }]
  const sugar = aProduct({ id: 'sugar', name: 'سكر', barcode: '628111', code: 'S-1', packs })
  await openTestBusiness({ catalog: [{ ...rice, barcode: '628333' }, sugar] })
  await renderAsync(<EditProduct id={rice.id} />)
  // The product's own stored barcode, 628333, names nobody, and neither does 62811, which is
  // merely the beginning of another's. Arabic digits, a space in the middle, the barcode of a
  // carton and a small letter in place of a capital do find the other product.
  for (const [code, holders] of [
    ['628333', 0],
    ['62811', 0],
    ['٦٢٨١١١', 1],
    ['628 111', 1],
    ['628222', 1],
    ['s-1', 1],
  ] as const) {
    await type('الباركود', code)
    expect(screen.queryAllByText('الرقم نفسه عندك للصنف «سكر».')).toHaveLength(holders)
  }
})

// The pack has 628222 from the start. The warning stands at the pack although it is the product's
// barcode that is typed, and it comes for Arabic digits as well, since both are cleaned before
// they are compared.
it('says that a pack is not sold by the barcode of a single piece', async () => {
  const packs = [{ unit: 'كرتونة', per: 12, barcode: '628222' }]
  await openTestBusiness({ catalog: [{ ...rice, unit: 'كيس', packs }] })
  await renderAsync(<EditProduct id={rice.id} />)
  const warning = 'الرقم نفسه لباركود «كيس»، فلا تُباع به العبوة.'
  expect(screen.queryByText(warning)).toBeNull()
  await type('الباركود', '٦٢٨٢٢٢')
  expect(screen.getByText(warning)).toBeOnTheScreen()
})

// Seventeen is more than the ten in stock, so the form points to the purchase bills. Seven is
// fewer, so that advice has to go again.
it('brings the stock to what was counted, by one move, and sends whoever has bought some to the purchases', async () => {
  await openTestBusiness({ catalog: [rice] })
  await renderAsync(<EditProduct id={rice.id} />)
  await type('الكمية الآن', '17')
  expect(screen.getByText(/^ما اشتريته سجّله في «فواتير الشراء»/)).toBeTruthy()
  await type('الكمية الآن', '7')
  expect(screen.queryByText(/^ما اشتريته سجّله في «فواتير الشراء»/)).toBeNull()
  await save()
  expect(productNow(rice.id)?.stock).toBe(7)
  // From 10 to 7 is one move of -3. `moved` leaves out moves of quantity 0, which would otherwise
  // be counted here too.
  expect(moved()).toMatchObject([{ qty: -3, reason: 'adjust', note: 'تعديل يدوي' }])
})

// A product that is no longer counted must not leave a remainder behind in the books. Twenty
// bouquets made ahead leave 20 in stock, and five sold before any was made leave -5. Either way
// the form first asks what became of them, and the answer brings the stock to 0.
it.each([
  { what: 'made ahead', made: 20, sold: 0, title: 'ما زال في المخزون منه 20 حبة', said: 'لم يبق شيء' },
  {
    what: 'sold before it was made',
    made: 0,
    sold: 5,
    title: 'بيع منه 5 حبة أكثر مما في المخزون',
    said: 'الكمية خطأ',
  },
])(
  'makes nothing to order whose books still tell of some that were $what',
  async ({ made, sold, title, said }) => {
    const bouquet = { id: 'bouquet', name: 'باقة', unit: 'حبة', recipe: aRecipe({ [rice.id]: 0.1 }) }
    await openTestBusiness({ catalog: [rice] })
    await saveProduct({ ...bouquet, trackStock: true })
    if (made) await runs.saveProduction({ productId: 'bouquet', qty: made })
    // The cost is read at the moment of the sale, so the line carries what a bouquet costs by
    // then.
    const sell = async (qty: number) => {
      const costAtSale = productNow('bouquet')?.costPrice
      const items = [anInvoiceLine({ productId: 'bouquet', qty, unitPrice: 9_000, costAtSale })]
      await saveInvoice(anInvoiceInput({ items }))
    }
    if (sold) await sell(sold)
    const stop = async () => {
      await fireEventAsync.press(screen.getByRole('switch', { name: /^تتبّع الكمية/ }))
      await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
    }
    await renderAsync(<EditProduct id="bouquet" />)
    await stop()
    const alert = openAlerts().at(-1)
    expect(alert?.title).toBe(title)
    // Until the question is answered, nothing has been written.
    expect(productNow('bouquet')?.trackStock).toBe(true)
    await act(async () => alert?.answer(alert.buttons.find(({ text }) => text === said)))
    await waitFor(() => expect(left).toHaveBeenCalledTimes(1))
    expect(productNow('bouquet')).toMatchObject({ trackStock: false, stock: 0 })
    // Once it is made to order, selling one takes its rice directly: 0.1 of it.
    await act(() => sell(1))
    const { stock = 0 } = productNow(rice.id) ?? {}
    // Twenty made ahead used 2 of the 10, so 7.9 are left after the last sale. In the other row
    // none was made, which leaves 9.9. Sums of tenths aren't exact in floating point, hence
    // toBeCloseTo.
    expect(stock).toBeCloseTo(10 - made / 10 - 0.1)
    // The inventory account must hold the rice that is left at 2 each and nothing for bouquets:
    // 7.9 × 2_000 = 15_800 in the first row.
    expect(balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory)).toBe(stock * 2_000)
  },
)

// A product with a recipe gets its increase from production. The hint about purchase bills would
// be wrong for it, so its absence is checked too.
it('sends whoever has made more of a product to its runs', async () => {
  const bouquet = aProduct({ id: 'bouquet', recipe: aRecipe({ [rice.id]: 5 }) })
  await openTestBusiness({ catalog: [rice, bouquet] })
  await renderAsync(<EditProduct id="bouquet" />)
  await type('الكمية الآن', '17')
  expect(screen.getByText(/^ما صنعته سجّله بزر «إنتاج»/)).toBeOnTheScreen()
  expect(screen.queryByText(/^ما اشتريته/)).toBeNull()
})

// Of four payments two qualify: the expense of today and the supplier's bill of yesterday. One
// expense is 31 days old, and the rent isn't marked as a purchase of stock.
it('asks whether goods that are more now were bought, where money was spent on goods of late', async () => {
  const bought = { date: isoDay(), stockPurchase: true }
  const bill = { party: 'supplier', partyId: 'ali', kind: 'bill', amount: 90_000 } as const
  await openTestBusiness({
    catalog: [{ ...rice, salePrice: 150_000 }],
    suppliers: [aSupplier({ id: 'ali', name: 'سالم' })],
    expenses: [
      anExpense({ id: 'goods', amount: 500_000, ...bought }),
      anExpense({ id: 'old', amount: 700_000, ...bought, date: addDays(isoDay(), -31) }),
      anExpense({ id: 'rent', amount: 800_000, date: isoDay() }),
    ],
    entries: [aPartyEntry({ ...bill, ...bought, date: addDays(isoDay(), -1) })],
  })
  await renderAsync(<EditProduct id={rice.id} />)
  // Counts just the switches that are off, so choosing one payment lowers the number from 2 to 1.
  const offered = () => screen.queryAllByRole('switch', { name: /^(فاتورة|مصروف) /, checked: false })
  expect(offered()).toHaveLength(0)
  await type('الكمية الآن', '17')
  // With payments to choose from, the general advice to record a purchase is not shown.
  expect(screen.queryByText(/^ما اشتريته سجّله في «فواتير الشراء»/)).toBeNull()
  expect(offered()).toHaveLength(2)
  expect(screen.getByRole('switch', { name: /^فاتورة سالم أمس، .*90/ })).toBeTruthy()
  await fireEventAsync.press(screen.getByRole('switch', { name: /^مصروف اليوم، .*500/ }))
  expect(offered()).toHaveLength(1)
  // Seven more at 100 make 700, while the chosen expense was 500. The form has to name the 200
  // that are too much, yet it doesn't refuse the save.
  await type('التكلفة (د.ل)', '100')
  expect(screen.getByText(/أكثر مما بقي منه بمبلغ .*200/)).toBeTruthy()
  await save()
  // The move of 7 points to the expense by its id, which ties the goods to the money already
  // spent.
  expect(getData().stockMoves).toContainEqual(expect.objectContaining({ qty: 7, boughtBy: 'goods' }))
})

// Thirty more come from a bill of 90. If it paid for nothing else, the ten old ones at 2 and the
// bill make 110 for 40, or 2.75 each. A cost of 2.5 typed afterwards takes 30 × 2.5 = 75 from the
// bill and leaves 15 of it for other goods.
it.each([
  { says: 'that it paid for nothing else', typed: undefined, average: '2.75', rest: 0 },
  { says: 'that, and then another cost', typed: '2.5', average: '2.5', rest: 15_000 },
])(
  'shares out a bill with the cost of goods that it names, if he says $says',
  async ({ typed, average, rest }) => {
    const bill = {
      party: 'supplier',
      partyId: 'ali',
      kind: 'bill',
      amount: 90_000,
      stockPurchase: true,
    } as const
    // The tea was made today with a cost of its own, so part of the same bill may have paid for
    // it. That is what the hint about new products refers to.
    await openTestBusiness({
      catalog: [rice, aProduct({ id: 'tea', createdAt: isoTime(), costAnchor: { qty: 5, cost: 2_000 } })],
      suppliers: [aSupplier({ id: 'ali' })],
      entries: [aPartyEntry({ ...bill, date: isoDay() })],
    })
    await renderAsync(<EditProduct id={rice.id} />)
    await type('الكمية الآن', '40')
    // The hint is there before the bill is chosen and gone afterwards, when a switch takes its
    // place to say that the whole bill was for this increase.
    expect(screen.queryAllByText(/منها لأصناف جديدة/)).toHaveLength(1)
    await fireEventAsync.press(screen.getByRole('switch', { name: /^فاتورة .* اليوم/ }))
    expect(screen.queryAllByText(/منها لأصناف جديدة/)).toHaveLength(0)
    await fireEventAsync.press(screen.getByRole('switch', { name: /كلها ثمن هذه الزيادة$/, checked: false }))
    expect(screen.getByLabelText('التكلفة (د.ل)')).toHaveDisplayValue('2.75')
    if (typed) await type('التكلفة (د.ل)', typed)
    await save()
    expect(productNow(rice.id)?.costPrice).toBe(Number(average) * 1_000)
    const [purchase] = purchasesSince(isoDay(), getData())
    // What remains of the bill is read from the books, so it shows whether the save took the right
    // share.
    expect(purchase && leftOf(purchase, getData())).toBe(rest)
  },
)

// The picker shows no supplier, but that is display alone. Saving another field must not write the
// empty choice over the stored id, or restoring him would not bring him back to the product.
it('names no usual supplier once he is deleted, and knows him again if he is restored', async () => {
  await openTestBusiness({ catalog: [{ ...rice, supplierId: 'gone' }], suppliers: [aSupplier()] })
  await renderAsync(<EditProduct id={rice.id} />)
  await fireEventAsync.press(screen.getByRole('button', { name: 'تفاصيل إضافية' }))
  expect(screen.getByLabelText('المورّد المعتاد: بدون مورّد')).toBeTruthy()
  await type('اسم الصنف', 'أرز قصير')
  await save()
  expect(productNow(rice.id)).toMatchObject({ name: 'أرز قصير', supplierId: 'gone' })
})

// Nobody types a quantity here. Three numbered devices are on record, so the switch alone turns
// the stock from 0 to 3 and starts tracking it.
it('counts a product by its devices once they are numbered', async () => {
  await openTestBusiness({
    catalog: [aProduct({ id: 'phone', trackStock: false, stock: 0 })],
    serialUnits: ['1', '2', '3'].map((id) => aSerialUnit({ id, productId: 'phone' })),
    invoices: [],
    settings: { modules: ['stock', 'serials'] },
  })
  await renderAsync(<EditProduct id="phone" />)
  await fireEventAsync.press(screen.getByRole('switch', { name: /^لكل قطعة رقم تسلسلي/ }))
  expect(screen.getByLabelText('الكمية الآن')).toHaveDisplayValue('3')
  await save()
  expect(productNow('phone')).toMatchObject({ serialized: true, trackStock: true, stock: 3 })
})

// The ten came by a typed move that was tied to an expense. Counting 11 may mean that the 10 was
// mistyped, so the switch is offered; for 9 it isn't.
it.each([
  { counted: '11', isOffered: true },
  { counted: '9', isOffered: false },
])('takes $counted for a slip in the last quantity, if he says so', async ({ counted, isOffered }) => {
  const typed = { productId: rice.id, reason: 'adjust', boughtBy: 'goods', date: isoDay() } as const
  await openTestBusiness({
    catalog: [rice],
    stockMoves: [aStockMove({ ...typed, id: 'typed', qty: 10 })],
    expenses: [anExpense({ id: 'goods', amount: 500_000, date: isoDay(), stockPurchase: true })],
  })
  await renderAsync(<EditProduct id={rice.id} />)
  await type('الكمية الآن', counted)
  const slip = screen.queryByRole('switch', { name: /^الكمية السابقة كُتبت خطأ/, checked: false })
  expect(Boolean(slip)).toBe(isOffered)
  if (slip) await fireEventAsync.press(slip)
  await save()
  const lowered = getData().stockMoves?.find(({ id }) => id !== 'typed')
  // Where it was a slip, the correcting move belongs to the same expense as the first one.
  // Otherwise it is an ordinary adjustment that no purchase paid for.
  expect(lowered?.boughtBy).toBe(isOffered ? 'goods' : undefined)
})

// Whether the old quantity may have been a slip depends on its age and on the direction. Six in
// place of ten is asked about after a day but not after eight, when goods may well have gone;
// fourteen is asked about even then.
it.each([
  { typed: 'yesterday', day: 1, found: 6, isAsked: true },
  { typed: 'over a week ago', day: 8, found: 6, isAsked: false },
  { typed: 'over a week ago', day: 8, found: 14, isAsked: true },
])('asks about 10, typed $typed with a product, where there are $found: $isAsked', async (row) => {
  const { day, found, isAsked } = row
  const createdAt = isoTime(Date.now() - day * DAY_MS)
  await openTestBusiness({ catalog: [{ ...rice, createdAt }] })
  await renderAsync(<EditProduct id={rice.id} />)
  await type('الكمية الآن', String(found))
  const slip = screen.queryByRole('switch', { name: /^الكمية السابقة كُتبت خطأ/, checked: false })
  expect(Boolean(slip)).toBe(isAsked)
  if (slip) await fireEventAsync.press(slip)
  await save()
  const { netProfit } = incomeStatement(journalOfLedger(getData()), undefined, undefined)
  // As a slip the difference costs nothing. Unasked, four missing at 2 each are a loss of 8.
  expect(netProfit).toBe(isAsked ? 0 : -8_000)
})

// The bill brings ten, and then fifty are counted. With nothing typed before, 40 are unexplained,
// and the last button says that they were there from before. Taken for a gain they would show 40 ×
// 15 = 600 of profit. Where 4 had been typed in place of 40, no question is expected, and the
// profit is still 0.
it.each([
  { typed: 'nothing', stock: 0, days: 0, says: 'كانت موجودة من قبل' },
  { typed: 'nothing', stock: 0, days: 20, says: 'كانت موجودة من قبل' },
  { typed: '4 in place of 40', stock: 4, days: 0, says: undefined },
])(
  'makes no profit of goods from before the first bill, $days days after he had typed $typed',
  async (row) => {
    const { stock, days, says } = row
    const createdAt = isoTime(Date.now() - days * DAY_MS)
    const sacks = { stock, costPrice: 15_000, costAnchor: { qty: stock, cost: 15_000 }, salePrice: 20_000 }
    await openTestBusiness({ catalog: [{ ...rice, ...sacks, createdAt }] })
    const items = [aPurchaseItem({ productId: rice.id, qty: 10, unitCost: 15_000, landedUnitCost: 15_000 })]
    // The bill goes into the books before the form is rendered, so the form opens on a stock that
    // already includes its ten.
    await savePurchase(aPurchase({ date: isoDay(), createdAt, items, goodsTotal: 150_000, total: 150_000 }))
    await renderAsync(<EditProduct id={rice.id} />)
    await type('الكمية الآن', '50')
    await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
    const alert = openAlerts().at(-1)
    expect(alert?.buttons.at(-1)?.text).toBe(says)
    await act(async () => alert?.answer(alert.buttons.at(-1)))
    await waitFor(() => expect(left).toHaveBeenCalledTimes(1))
    expect(productNow(rice.id)?.stock).toBe(50)
    expect(incomeStatement(journalOfLedger(getData()), undefined, undefined).netProfit).toBe(0)
  },
)

/** Ten sheets at 180 each, entered as square metres some days ago. Three metres were sold at 65. */
async function openGlass(day: number) {
  // The cost anchor keeps the first ten, though seven are left after the sale. An expense of the
  // same day is there as well, so that more goods could also be explained by a purchase.
  const createdAt = isoTime(Date.now() - day * DAY_MS)
  const date = isoDay(Date.parse(createdAt))
  const costs = { costPrice: 180_000, costAnchor: { qty: 10, cost: 180_000 }, salePrice: 65_000 }
  const glass = { ...rice, ...costs, stock: 7, createdAt }
  const items = [anInvoiceLine({ productId: rice.id, qty: 3, unitPrice: 65_000, costAtSale: 180_000 })]
  const sold = { productId: rice.id, invoiceId: 'sale', reason: 'sale', qty: -3, date, createdAt } as const
  await openTestBusiness({
    catalog: [glass],
    invoices: [anInvoice({ id: 'sale', date, items, total: 195_000 })],
    stockMoves: [aStockMove(sold)],
    expenses: [anExpense({ id: 'goods', amount: 500_000, date, stockPurchase: true })],
  })
  await renderAsync(<EditProduct id={rice.id} />)
}

// What was entered as 10 at 180 was worth 1,800. With the three sold, 69.225 makes 72.225, and at
// 24.922 that is about 1,800 again, so it is the same goods in another unit and the switch is
// already on. Nine at the same new cost don't give that worth and count as two found.
it.each([
  { found: '69.225', is: 'the same goods in another unit', isSlip: true, profit: 3 * (65_000 - 24_922) },
  { found: '9', is: 'a surplus', isSlip: false, profit: 3 * (65_000 - 180_000) + 2 * 24_922 },
])('takes $found in place of 7 with another cost for $is', async ({ found, isSlip, profit }) => {
  await openGlass(1)
  await type('الكمية الآن', found)
  await type('التكلفة (د.ل)', '24.922')
  expect(screen.getByRole('switch', { name: /^الكمية السابقة كُتبت خطأ/, checked: isSlip })).toBeTruthy()
  await save()
  const { netProfit } = incomeStatement(journalOfLedger(getData()), undefined, undefined)
  // As a slip, the three sold take the corrected cost: 3 × (65 - 24.922). As a surplus, they keep
  // their 180 and lose 345, while two found at 24.922 bring in 49.844.
  expect(netProfit).toBe(profit)
  expect(productNow(rice.id)).toMatchObject({ stock: Number(found), costPrice: 24_922 })
})

// Both switches explain the same increase, so turning one on has to turn the other off. The loop
// goes through both directions, starting with the expense.
it('takes goods either for mistyped ones or for those of a purchase', async () => {
  await openGlass(1)
  await type('الكمية الآن', '69')
  const [slip, expense] = [/^الكمية السابقة كُتبت خطأ/, /^مصروف /]
  for (const [name, other] of [
    [expense, slip],
    [slip, expense],
  ]) {
    await fireEventAsync.press(screen.getByRole('switch', { name, checked: false }))
    expect(screen.getByRole('switch', { name, checked: true })).toBeTruthy()
    expect(screen.getByRole('switch', { name: other, checked: false })).toBeTruthy()
  }
})

// Here the cost stays at 180, so 62.225 more than the seven in the books would be a gain of
// 11,200.5. The form has to name that amount and ask before it saves.
it('names the profit that far more goods would make, once their first quantity stands', async () => {
  await openGlass(9)
  await type('الكمية الآن', '69.225')
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  expect(openAlerts().at(-1)?.title).toMatch(/^ربح 11,200\.5 .*من زيادة الكمية؟$/)
})

// Of 2,000 at 6 each, 40 were sold, and then 160 are counted in place of 1,960. The 1,800 missing
// are worth 10,800. The sale was at cost, so whatever profit or loss appears comes from the
// quantity alone.
it.each([
  { said: 'السابقة كُتبت خطأ', days: 1, loss: 0 },
  { said: 'السابقة كُتبت خطأ', days: 29, loss: 0 },
  { said: 'احفظ كما هو', days: 1, loss: 10_800_000 },
])(
  'names the loss that far fewer goods would make $days days later, and takes the answer: $said',
  async (row) => {
    const { said, days, loss } = row
    const createdAt = isoTime(Date.now() - days * DAY_MS)
    const first = { stock: 1_960, costPrice: 6_000, costAnchor: { qty: 2_000, cost: 6_000 } }
    const items = [anInvoiceLine({ productId: rice.id, qty: 40, unitPrice: 6_000, costAtSale: 6_000 })]
    const sold = { productId: rice.id, invoiceId: 'sale', reason: 'sale', qty: -40 } as const
    await openTestBusiness({
      catalog: [{ ...rice, ...first, createdAt }],
      invoices: [anInvoice({ id: 'sale', date: isoDay(), items, total: 240_000 })],
      stockMoves: [aStockMove({ ...sold, date: isoDay(), createdAt: isoTime() })],
    })
    await renderAsync(<EditProduct id={rice.id} />)
    await type('الكمية الآن', '160')
    await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
    const alert = openAlerts().at(-1)
    expect(alert?.title).toMatch(/^خسارة 10,800 .*من نقص الكمية؟$/)
    await act(async () => alert?.answer(alert.buttons.find(({ text }) => text === said)))
    await waitFor(() => expect(left).toHaveBeenCalledTimes(1))
    expect(productNow(rice.id)?.stock).toBe(160)
    // Written as a subtraction because toBe tells 0 from -0, and negating a loss of 0 would give
    // the latter.
    expect(incomeStatement(journalOfLedger(getData()), undefined, undefined).netProfit).toBe(0 - loss)
  },
)

it.each([
  { per: 2, metres: '20' },
  { per: 2.98, metres: '29.8' },
])(
  'takes as many metres as its sheets of $per hold for those that he had counted',
  async ({ per, metres }) => {
    const createdAt = isoTime(Date.now() - DAY_MS)
    const packs = [{ unit: 'لوح', per }]
    await openTestBusiness({ catalog: [{ ...rice, unit: 'متر مربع', packs, createdAt }] })
    await renderAsync(<EditProduct id={rice.id} />)
    await type('الكمية الآن', metres)
    expect(screen.getByRole('switch', { name: /^الكمية السابقة كُتبت خطأ/, checked: true })).toBeTruthy()
    await save()
    // Ten more metres taken for a surplus would show up here as profit.
    expect(incomeStatement(journalOfLedger(getData()), undefined, undefined).netProfit).toBe(0)
  },
)

/** Five more at 2 each. */
function raisedTwoDaysAgo() {
  // Computed when the function is called, so that the moves are dated from the moment at which
  // their case runs and not from when the table was built.
  const [date, createdAt] = [isoDay(Date.now() - 2 * DAY_MS), isoTime(Date.now() - 2 * DAY_MS)]
  const typed = { productId: rice.id, reason: 'adjust', date, createdAt } as const
  // The typed cost has a move of its own with quantity 0. The increase that follows carries the
  // same cost as its unit cost.
  return [
    aStockMove({ ...typed, id: 'more-cost', qty: 0, typedCost: 2_000 }),
    aStockMove({ ...typed, id: 'more', qty: 5, unitCost: 2_000 }),
  ]
}

/** Five by a bill at 1 each, and then all were said to cost 2. */
function typedAfterBill() {
  // The typed cost of 2 comes after the bill, so it is what the user said last, though the bill
  // itself says 1.
  const [date, createdAt] = [isoDay(Date.now() - 2 * DAY_MS), isoTime(Date.now() - 2 * DAY_MS)]
  const own = { productId: rice.id, date, createdAt }
  return [
    aStockMove({ ...own, id: 'bill-0', purchaseId: 'bill', reason: 'purchase', qty: 5, unitCost: 1_000 }),
    aStockMove({ ...own, id: 'typed', reason: 'adjust', qty: 0, typedCost: 2_000 }),
  ]
}

/**
 * A return brings one back at the cost it was sold at. It is neither a purchase nor a typed cost,
 * and must not hide that the first cost may have been a slip.
 */
const oneCameBack = () => [
  aStockMove({ productId: rice.id, invoiceId: 'return', reason: 'return', qty: 1, unitCost: 2_000 }),
]

// A cost of 0.2 is a tenth of 2, which looks like a misplaced point, while 1.9 looks like an
// ordinary change of price. The question is shown in each row; what differs is whether its switch
// is already on.
it.each([
  { cost: '0.2', is: 'a slip', isSlip: true, since: 'it was new', moves: () => [] },
  { cost: '1.9', is: 'a new price', isSlip: false, since: 'it was new', moves: () => [] },
  { cost: '0.2', is: 'a slip', isSlip: true, since: 'it was new, and one came back', moves: oneCameBack },
  { cost: '0.2', is: 'a slip', isSlip: true, since: 'there was more', moves: raisedTwoDaysAgo },
  { cost: '1.9', is: 'a new price', isSlip: false, since: 'there was more', moves: raisedTwoDaysAgo },
  { cost: '0.2', is: 'a slip', isSlip: true, since: 'it was typed after a bill', moves: typedAfterBill },
  {
    cost: '1.9',
    is: 'a new price',
    isSlip: false,
    since: 'it was typed after a bill',
    moves: typedAfterBill,
  },
])(
  'takes a cost of $cost in place of 2 for $is, and asks, where some were sold since $since',
  async ({ cost, isSlip, moves }) => {
    // The product is two days old and the sale is of today, so the sale was costed by the figure
    // that is now being corrected.
    const createdAt = isoTime(Date.now() - 2 * DAY_MS)
    const [items, date] = [[anInvoiceLine({ productId: rice.id, qty: 3, costAtSale: 2_000 })], isoDay()]
    const sold = { productId: rice.id, invoiceId: 'sale', reason: 'sale', qty: -3, date } as const
    await openTestBusiness({
      catalog: [{ ...rice, createdAt }],
      invoices: [anInvoice({ id: 'sale', date, items })],
      stockMoves: [...moves(), aStockMove({ ...sold, createdAt: isoTime() })],
    })
    await renderAsync(<EditProduct id={rice.id} />)
    await type('التكلفة (د.ل)', cost)
    expect(screen.getByRole('switch', { name: /^التكلفة السابقة .* كُتبت خطأ/, checked: isSlip })).toBeTruthy()
    await save()
    // A slip reaches back into the sale and changes its cost from 2_000 to 200. A new price leaves
    // it as it was.
    expect(getData().invoices).toMatchObject([{ items: [{ costAtSale: isSlip ? 200 : 2_000 }] }])
  },
)

// In truth there were 20 cartons at 24, of which three were sold. That leaves 17 × 12 = 204 pieces
// at 2 each. Each row got one of these figures wrong at first, and the change of unit and the
// correction arrive in the same save.
it.each([
  { slip: 'a quantity that was too small', stock: 2, cost: 24_000, label: 'الكمية الآن', typed: '204' },
  { slip: 'a quantity that was too large', stock: 200, cost: 24_000, label: 'الكمية الآن', typed: '204' },
  { slip: 'the cost of a piece', stock: 20, cost: 2_000, label: 'التكلفة (د.ل)', typed: '2' },
])('puts $slip right in the save that counts cartons by the piece', async ({ stock, cost, label, typed }) => {
  const createdAt = isoTime(Date.now() - DAY_MS)
  const date = isoDay(Date.parse(createdAt))
  const juice = { unit: 'كرتونة', costPrice: cost, costAnchor: { qty: stock, cost }, salePrice: 30_000 }
  const items = [anInvoiceLine({ productId: rice.id, qty: 3, unitPrice: 30_000, costAtSale: cost })]
  const sold = { productId: rice.id, invoiceId: 'sale', reason: 'sale', qty: -3, date, createdAt } as const
  await openTestBusiness({
    catalog: [{ ...rice, ...juice, stock: stock - 3, createdAt }],
    invoices: [anInvoice({ id: 'sale', date, createdAt, items, total: 90_000 })],
    stockMoves: [aStockMove(sold)],
  })
  await renderAsync(<EditProduct id={rice.id} />)
  await typeUnit('حبة')
  await type('كم حبة في الكرتونة؟', '12')
  await type(label, typed)
  // Alerts that are open already are counted first, so that the one read below is the one this
  // save has raised.
  const asked = openAlerts().length
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  const alert = openAlerts()[asked]
  // If no button calls the former figure a slip, the second one is taken. Where no alert comes at
  // all, the answer is skipped.
  const said = alert?.buttons.find(({ text }) => text === 'السابقة كُتبت خطأ') ?? alert?.buttons[1]
  await act(async () => said && alert?.answer(said))
  await waitFor(() => expect(left).toHaveBeenCalledTimes(1))
  expect(productNow(rice.id)).toMatchObject({ unit: 'حبة', stock: 204, costPrice: 2_000 })
  // Three cartons sold at 30 that cost 24 leave 18, whichever figure had been wrong.
  expect(incomeStatement(journalOfLedger(getData()), undefined, undefined).netProfit).toBe(18_000)
})

// Nothing was sold yet, so no sale waits for another cost. The question still comes for 0.2, but
// for 1.9 it isn't shown at all, unlike in the cases with sales.
it.each([
  { cost: '0.2', isAsked: true },
  { cost: '1.9', isAsked: false },
])('asks whether $cost puts 2 right while all goods are there: $isAsked', async ({ cost, isAsked }) => {
  const createdAt = isoTime(Date.now() - 3 * DAY_MS)
  await openTestBusiness({ catalog: [{ ...rice, createdAt }], stockMoves: raisedTwoDaysAgo() })
  await renderAsync(<EditProduct id={rice.id} />)
  await type('التكلفة (د.ل)', cost)
  expect(screen.queryAllByRole('switch', { name: /^التكلفة السابقة/ })).toHaveLength(isAsked ? 1 : 0)
})

/**
 * Two presses: the first opens the picker, whatever unit its label shows, and the second takes an
 * option. The option that lets one type a unit of one's own can be passed as well.
 */
async function typeUnit(unit: string) {
  await fireEventAsync.press(screen.getByRole('button', { name: /^الوحدة:/ }))
  await fireEventAsync.press(screen.getByRole('button', { name: unit }))
}

// The 105 is typed before the unit changes, and is still meant in pieces. Until the size of a
// carton is known the save must write nothing, so the product is checked to be unchanged after the
// first press.
it('waits for how many pieces a carton has, and counts them so, whatever else he types', async () => {
  const cups = aProduct({ unit: 'كرتونة', stock: 9, costPrice: 42_000, salePrice: 60_000 })
  await openTestBusiness({ catalog: [cups] })
  await renderAsync(<EditProduct id={rice.id} />)
  await type('الكمية الآن', '105')
  await typeUnit('حبة')
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  expect(productNow(rice.id)).toMatchObject({ unit: 'كرتونة', stock: 9 })
  await type('كم حبة في الكرتونة؟', '12')
  // A carton cost 42, so one of its twelve pieces costs 3.5.
  expect(screen.getByLabelText('التكلفة (د.ل)')).toHaveDisplayValue('3.5')
  await save()
  expect(productNow(rice.id)).toMatchObject({ unit: 'حبة', stock: 105, costPrice: 3_500 })
  // Two moves tell the two things apart: 99 turn 9 cartons into 108 pieces, and -3 brings them to
  // the 105 that were counted.
  expect(getData().stockMoves?.map(({ qty }) => qty)).toEqual(expect.arrayContaining([99, -3]))
})

// At two decimals, 40 / 12 becomes 3.33 and 35 / 12 becomes 2.92. A sale price typed before the
// change stays 4, while the wholesale price that nobody touched still follows.
it.each([
  { prices: 'follow', typed: {}, shown: ['3.33', '2.92'], saved: [3_330, 2_920] },
  {
    prices: 'stay as he typed them',
    typed: { 'سعر البيع (د.ل)': '4' },
    shown: ['4', '2.92'],
    saved: [4_000, 2_920],
  },
])('has the prices of a carton $prices once it is counted by the piece', async ({ typed, shown, saved }) => {
  const cups = aProduct({ unit: 'كرتونة', costPrice: 31_000, salePrice: 40_000, wholesalePrice: 35_000 })
  await openTestBusiness({ catalog: [cups], settings: { decimals: 2, wholesalePrices: true } })
  await renderAsync(<EditProduct id={rice.id} />)
  for (const [label, text] of Object.entries(typed)) await type(label, text)
  await typeUnit('حبة')
  await type('كم حبة في الكرتونة؟', '12')
  for (const [at, label] of ['سعر البيع (د.ل)', 'سعر الجملة (د.ل)'].entries())
    expect(screen.getByLabelText(label)).toHaveDisplayValue(shown[at] ?? '')
  // The prompt to look over the price must name the same figure as the field, whether it was typed
  // or worked out.
  expect(screen.getByText(`راجع سعر البيع: ${shown[0]} لكل «حبة».`, { exact: false })).toBeTruthy()
  await save()
  const { salePrice, wholesalePrice } = productNow(rice.id) ?? {}
  expect([salePrice, wholesalePrice]).toEqual(saved)
})

/**
 * Adds the first pack of a form. The label of the size contains the base unit, so `unit` has to be
 * the one shown at that moment. With a second row the labels would no longer be unique, and the
 * lookup in `type` would fail.
 */
async function addBox(price = '70', name = 'علبة', size = '40', unit = 'حبة') {
  await fireEventAsync.press(screen.getByRole('button', { name: 'أضف عبوة' }))
  const box = { 'اسم العبوة': name, [`عدد «${unit}» فيها`]: size, 'سعرها (د.ل)': price }
  for (const [label, text] of Object.entries(box)) await type(label, text)
}

it.each([
  { typed: {}, says: '5 علبة', now: [200, 1_150, 1_750, 1_500] },
  { unit: 'حبة', price: '', typed: {}, says: '5 علبة', pricedBy: 'علبة', now: [200, 1_150, 1_750, 1_500] },
  { typed: { 'سعر البيع (د.ل)': '2' }, says: '5 علبة', now: [200, 1_150, 2_000, 1_500] },
  { typed: { 'سعر البيع (د.ل)': '65' }, says: '5 حبة', now: [5, 46_000, 65_000, 60_000] },
])(
  'waits for what goods without a telling unit were counted in, as they get a pack: $says',
  async ({ unit, price, typed, says, pricedBy, now }) => {
    const began = { stock: 5, costPrice: 46_000, costAnchor: { qty: 5, cost: 46_000 } }
    const pills = aProduct({ unit, salePrice: 70_000, wholesalePrice: 60_000, ...began })
    await openTestBusiness({
      catalog: [pills],
      settings: { modules: ['stock', 'packs'], wholesalePrices: true },
    })
    await renderAsync(<EditProduct id={rice.id} />)
    await addBox(price)
    for (const [label, text] of Object.entries(typed)) await type(label, text)
    await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
    // The first press must not save. It brings up the reminder that an answer is missing.
    expect(screen.getByText(/^اختر أولًا/)).toBeVisible()
    await fireEventAsync.press(screen.getByRole('radio', { name: says }))
    if (pricedBy) await fireEventAsync.press(screen.getByRole('radio', { name: pricedBy }))
    await save()
    const { stock, costPrice, salePrice, wholesalePrice, packs } = productNow(rice.id) ?? {}
    expect([stock, costPrice, salePrice, wholesalePrice]).toEqual(now)
    expect(packs).toEqual([{ unit: 'علبة', per: 40, price: 70_000 }])
    // Nothing was found or lost.
    expect(balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory)).toBe(230_000)
  },
)

/** What the typed price was for, where he is asked. */
async function priceIsOf(unit: string) {
  // A query in place of a strict lookup, since some cases aren't asked about the price at all. It
  // still fails if two questions offer the same unit at once.
  const asked = screen.queryByRole('radio', { name: unit })
  if (asked) await fireEventAsync.press(asked)
}

// Four at 80 fit boxes: 160 pieces at 2, and the box now sells for 80. For 190 at 2.5 pieces fit
// better, so the box keeps its old 70. A stored price of 2 lies far below the cost of 46, so it
// was that of a piece, and the box gets no price of its own.
it.each([
  { typed: { 'سعر البيع (د.ل)': '80', 'الكمية الآن': '4' }, now: [160, 1_150, 2_000], box: 80_000 },
  { typed: { 'سعر البيع (د.ل)': '2.5', 'الكمية الآن': '190' }, now: [190, 1_150, 2_500], box: 70_000 },
  { salePrice: 2_000, typed: {}, now: [200, 1_150, 2_000], box: undefined },
])(
  'takes what he typed before for boxes or for pieces, as it fits: $typed',
  async ({ salePrice: before = 70_000, typed, now, box }) => {
    const boxes = { stock: 5, costPrice: 46_000, costAnchor: { qty: 5, cost: 46_000 } }
    await openTestBusiness({
      catalog: [aProduct({ unit: undefined, salePrice: before, ...boxes })],
      settings: { modules: ['stock', 'packs'] },
    })
    await renderAsync(<EditProduct id={rice.id} />)
    for (const [label, text] of Object.entries(typed)) await type(label, text)
    await fireEventAsync.press(screen.getByRole('button', { name: 'أضف عبوة' }))
    await type('اسم العبوة', 'علبة')
    await type('عدد «حبة» فيها', '40')
    await fireEventAsync.press(screen.getByRole('radio', { name: '5 علبة' }))
    // Does nothing in the rows in which the form can tell by itself what the price was for.
    await priceIsOf('علبة')
    await save()
    const { stock, costPrice, salePrice, packs } = productNow(rice.id) ?? {}
    expect([stock, costPrice, salePrice]).toEqual(now)
    expect(packs).toEqual([{ unit: 'علبة', per: 40, price: box }])
  },
)

/** Ten jerrycans of 20 litres, entered yesterday as ten litres. So many litres were sold since. */
async function openOil(sold: number, unit?: string) {
  // The books say 10 at 18, though there were 200 litres. Typing 200 less what was sold gives the
  // true rest, and the pack of 20 explains the difference.
  const began = { stock: 10, costPrice: 18_000, costAnchor: { qty: 10, cost: 18_000 } }
  const createdAt = isoTime(Date.now() - DAY_MS)
  await openTestBusiness({
    catalog: [aProduct({ ...began, unit, salePrice: 25_000, createdAt })],
    settings: { modules: ['stock', 'packs'] },
  })
  const items = [anInvoiceLine({ productId: rice.id, qty: sold, unitPrice: 25_000 })]
  await saveInvoice(anInvoiceInput({ date: isoDay(), items }))
  await renderAsync(<EditProduct id={rice.id} />)
  // With no unit stored, litres are chosen first, because the label in `addBox` has to name them
  // already.
  if (!unit) await typeUnit('لتر')
  await addBox('', 'جركن', '20', 'لتر')
  await type('الكمية الآن', String(200 - sold))
}

// Selling 13 of the ten in the books leaves -3 there, and selling 3 leaves 7. Neither figure is a
// true count of anything. In the third row the product has no unit, so the form does ask, and a
// cost of 4 is typed for the litre.
it.each([
  { sold: 13, unit: 'لتر', cost: 18 },
  { sold: 3, unit: 'لتر', cost: 18 },
  { sold: 3, says: '7 لتر', unit: undefined, cost: 4 },
])(
  'makes no profit of packs entered as pieces, and sold so, whose quantity is put right: $sold of $unit sold at $cost',
  async ({ sold, says, unit, cost }) => {
    await openOil(sold, unit)
    // The books' seven are neither jerrycans nor litres, so nobody is asked which.
    if (says) await fireEventAsync.press(screen.getByRole('radio', { name: says }))
    else expect(screen.queryAllByRole('radio', { name: /^\d+ / })).toEqual([])
    if (cost !== 18) await type('التكلفة (د.ل)', String(cost))
    if (says) await priceIsOf('لتر')
    expect(screen.getByRole('switch', { name: /^الكمية السابقة كُتبت خطأ/, checked: true })).toBeTruthy()
    await save()
    const { netProfit } = incomeStatement(journalOfLedger(getData()), undefined, undefined)
    // The profit must come from the sale alone: 13 litres at 25 that cost 18 make 91. Taking the
    // added litres for a gain would make it far larger.
    expect(netProfit).toBe(sold * (25 - cost) * 1_000)
    expect(productNow(rice.id)).toMatchObject({ stock: 200 - sold, costPrice: cost * 1_000 })
  },
)

// The switch is on by itself, and one press turns it off. From -3 in the books to 187 on the shelf
// are 190 litres, which at 18 each make 3,420.
it('names the profit that goods would make of which the books had none left', async () => {
  await openOil(13, 'لتر')
  await fireEventAsync.press(screen.getByRole('switch', { name: /^الكمية السابقة كُتبت خطأ/ }))
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  expect(openAlerts().at(-1)?.title).toMatch(/^ربح 3,420 .*من زيادة الكمية؟$/)
})

// What was typed before the pack, 80 and 4, was meant for boxes. Going back and forth between the
// answers must not convert these figures twice.
it('follows a pack that is corrected after the answer, and another answer, in all that was typed before', async () => {
  const boxes = { stock: 5, costPrice: 46_000, costAnchor: { qty: 5, cost: 46_000 } }
  await openTestBusiness({
    catalog: [aProduct({ unit: undefined, salePrice: 70_000, ...boxes })],
    settings: { modules: ['stock', 'packs'] },
  })
  await renderAsync(<EditProduct id={rice.id} />)
  await type('سعر البيع (د.ل)', '80')
  await type('الكمية الآن', '4')
  await addBox()
  for (const told of ['5 علبة', '5 حبة', '5 علبة'])
    await fireEventAsync.press(screen.getByRole('radio', { name: told }))
  // With 20 to a box in place of 40, the four boxes become 80 pieces, the cost 46 / 20 = 2.3 and
  // the price 80 / 20 = 4.
  await type('عدد «حبة» فيها', '20')
  expect(screen.getByLabelText('الكمية الآن')).toHaveDisplayValue('80')
  await save()
  expect(productNow(rice.id)).toMatchObject({ stock: 80, costPrice: 2_300, salePrice: 4_000 })
})

// One pill of a box at 24 comes to 1.714 when rounded, and seven of those would make a strip
// 11.998. Taken directly as half of the box, it is 12.
it('prices a strip as its part of the box, and not by the rounded price of one pill', async () => {
  await openTestBusiness({
    catalog: [aProduct({ unit: undefined, stock: 6, costPrice: 18_000, salePrice: 24_000 })],
    settings: { modules: ['stock', 'packs'] },
  })
  await renderAsync(<EditProduct id={rice.id} />)
  for (const [at, [unit, per]] of Object.entries([
    ['شريط', '7'],
    ['علبة', '14'],
  ])) {
    await fireEventAsync.press(screen.getByRole('button', { name: 'أضف عبوة' }))
    // Both rows have the same labels, so the fields are picked by the position of the pack.
    // Object.entries gives that position as a text, hence the Number.
    const fieldOf = (label: string) => screen.getAllByLabelText(label)[Number(at)]
    await fireEventAsync.changeText(fieldOf('اسم العبوة') as never, unit)
    await fireEventAsync.changeText(fieldOf('عدد «حبة» فيها') as never, per)
  }
  await fireEventAsync.press(screen.getByRole('radio', { name: '6 علبة' }))
  await priceIsOf('علبة')
  await save()
  expect(productNow(rice.id)?.packs).toEqual([
    { unit: 'شريط', per: 7, price: 12_000 },
    { unit: 'علبة', per: 14, price: 24_000 },
  ])
})

// A hundred pills at 0.9 are worth 90. As five boxes of 24 they are 120 at 0.75. With five pills
// taken from a box, 95 becomes 5 × 24 - 5 = 115, and the worth of 85.5 gives 0.743478 each. If the
// pills themselves were counted, number and cost stay as they are.
it.each([
  { there: 100, says: '5 علبة', now: [120, 750] },
  { there: 100, says: '100 حبة', now: [100, 900] },
  // Five were taken out of one of them.
  { there: 95, says: '5 علبة', now: [115, 743.478261] },
  { there: 100, says: 'typed', now: [120, 750] },
])(
  'asks what stands there as a pack turns out to hold more, and keeps its worth: $says',
  async ({ there, says, now }) => {
    const pills = { stock: there, costPrice: 900, salePrice: 1_200, costAnchor: { qty: there, cost: 900 } }
    const packs = [{ unit: 'علبة', per: 20, price: 24_000 }]
    const createdAt = isoTime(Date.now() - 3 * DAY_MS)
    await openTestBusiness({ catalog: [aProduct({ ...pills, createdAt, unit: 'حبة', packs })] })
    await renderAsync(<EditProduct id={rice.id} />)
    await type('عدد «حبة» فيها', '24')
    await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
    expect(screen.getByText(/^اختر أولًا/)).toBeVisible()
    // Two things are asked: whether the old size had been wrong all along, and what the goods were
    // counted in.
    await fireEventAsync.press(screen.getByRole('radio', { name: 'نعم، وكُتب 20 خطأ' }))
    // Whoever types how many there are need not choose.
    if (says === 'typed') await type('الكمية الآن', String(now[0]))
    else await fireEventAsync.press(screen.getByRole('radio', { name: says }))
    expect(screen.getByLabelText('الكمية الآن')).toHaveDisplayValue(String(now[0]))
    await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
    // One had sold for its part of the box, and nobody else can tell whether he has typed that.
    const [asked] = openAlerts()
    // The pill had sold for 24 / 20 = 1.2, which would now be 24 / 24 = 1. The last button keeps
    // the old price, as the result below shows.
    expect(asked).toMatchObject({ title: 'يبقى سعر «حبة» 1.2؟', message: expect.stringMatching(/يصير 1\.$/) })
    await act(async () => asked?.answer(asked.buttons.at(-1)))
    await waitFor(() => expect(left).toHaveBeenCalledTimes(1))
    const { stock, costPrice, salePrice, packs: resized } = productNow(rice.id) ?? {}
    expect([stock, costPrice, salePrice]).toEqual([...now, 1_200])
    expect(resized).toEqual([{ unit: 'علبة', per: 24, price: 24_000 }])
    // Nothing was found or lost.
    const balances = balancesOf(journalOfLedger(getData()))
    // Stock and opening equity must balance at the first worth. A correction booked as goods found
    // or lost would move one of them.
    expect([balances.get(ACCOUNT.inventory), balances.get(ACCOUNT.openingEquity)]).toEqual([
      there * 900,
      -there * 900,
    ])
  },
)

// The first size is wrong and already saved when the true one is typed. Thirty cartons became 720
// pieces at 24 each and must become 360 at 12, with the cost going from 0.75 to 1.5. In the third
// row 120 pieces were turned into 10 cartons of 12, which become 5 of 24.
it.each([
  {
    goods: { unit: 'كرتونة', stock: 30, costPrice: 18_000, salePrice: 24_000 },
    unit: 'حبة',
    size: '24',
    field: 'عدد «حبة» فيها',
    truly: '12',
    asks: 'يبقى سعر «حبة» 1؟',
    says: /يصير 2\. إن بقي، صار سعر «كرتونة» 12\.$/,
    now: { stock: 360, costPrice: 1_500, salePrice: 1_000 },
  },
  {
    goods: { unit: 'كرتونة', stock: 30, costPrice: 18_000, salePrice: 24_000, wholesalePrice: 21_600 },
    unit: 'حبة',
    size: '24',
    field: 'عدد «حبة» فيها',
    truly: '12',
    price: '2',
    asks: 'يبقى سعر جملة «حبة» 0.9؟',
    says: /يصير 1\.8\. إن بقي، صار سعر جملة «كرتونة» 10\.8\.$/,
    now: { stock: 360, costPrice: 1_500, salePrice: 2_000, wholesalePrice: 900 },
  },
  {
    goods: { unit: 'حبة', stock: 120, costPrice: 2_000, salePrice: 3_000 },
    unit: 'كرتونة',
    size: '12',
    field: 'عددها في «كرتونة»',
    truly: '24',
    asks: 'يبقى سعر «كرتونة» 36؟',
    says: /سعر 24 يصير 72\. إن بقي، صار سعر «حبة» 1\.5\.$/,
    now: { stock: 5, costPrice: 48_000, salePrice: 36_000 },
  },
])(
  'leaves as many «$goods.unit» as he had typed once $truly are in a carton, and asks: $asks',
  async (row) => {
    const { goods, unit, size, field, truly, price, asks, says, now } = row
    const costAnchor = { qty: goods.stock, cost: goods.costPrice }
    const createdAt = isoTime(Date.now() - 3 * DAY_MS)
    await openTestBusiness({
      catalog: [aProduct({ ...goods, costAnchor, createdAt })],
      settings: { wholesalePrices: true },
    })
    await renderAsync(<EditProduct id={rice.id} />)
    await typeUnit(unit)
    const ofEither = screen.queryByRole('radio', { name: `${goods.stock} ${goods.unit}` })
    if (ofEither) await fireEventAsync.press(ofEither)
    await type('كم حبة في الكرتونة؟', size)
    // The wrong size has to be stored first. Typed over in the same form it would be an unfinished
    // answer and not a correction.
    await saveAndReopen(rice.id)
    await type(field, truly)
    const wasWrong = screen.queryByRole('radio', { name: /^نعم، وكُتب/ })
    if (wasWrong) await fireEventAsync.press(wasWrong)
    if (price) await type('سعر البيع (د.ل)', price)
    await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
    const asked = openAlerts().at(-1)
    // The message names both ways out. If the price follows, a piece goes from 1 to 2; if it stays
    // at 1, the carton of twelve comes to 12 in place of 24.
    expect(asked).toMatchObject({ title: asks, message: expect.stringMatching(says) })
    await act(async () => asked?.answer(asked.buttons.at(-1)))
    await waitFor(() => expect(left).toHaveBeenCalledTimes(1))
    // The last button lets the typed price stand, while stock and cost follow the true size.
    expect(productNow(rice.id)).toMatchObject(now)
  },
)

// At 1.44 metres a carton, 144 metres are 100 cartons. A carton with no price of its own follows
// the metre and gets dearer with its size, and one with a price of 60 keeps it. In both rows the
// save must not write a price that nobody gave.
it.each([undefined, 60_000])(
  'sells a carton that turns out to hold more by the metre, unless it has a price of its own: %s',
  async (price) => {
    const packs = [{ unit: 'كرتونة', per: 1.44, ...(price && { price }) }]
    await openTestBusiness({
      catalog: [aProduct({ unit: 'متر مربع', stock: 144, salePrice: 45_000, packs })],
    })
    await renderAsync(<EditProduct id={rice.id} />)
    await type('عدد «متر مربع» فيها', '1.62')
    await fireEventAsync.press(screen.getByRole('radio', { name: 'نعم، وكُتب 1.44 خطأ' }))
    await fireEventAsync.press(screen.getByRole('radio', { name: '100 كرتونة' }))
    await save()
    expect(productNow(rice.id)?.packs).toEqual([{ unit: 'كرتونة', per: 1.62, price }])
  },
)

// The length has a price of its own and doesn't move with that of the metre, so it is named. The
// bundle has none and follows, so it isn't mentioned.
it('tells beside a new price what packs go on selling for', async () => {
  const packs = [
    { unit: 'عود', per: 3, price: 9_000 },
    { unit: 'ربطة', per: 30 },
  ]
  await openTestBusiness({ catalog: [aProduct({ unit: 'متر', salePrice: 3_000, packs })] })
  await renderAsync(<EditProduct id={rice.id} />)
  expect(screen.queryByText(/^يبقى سعر/)).toBeNull()
  await type('سعر البيع (د.ل)', '3.5')
  expect(screen.getByText('يبقى سعر «عود» 9.')).toBeTruthy()
})

// The metre's 8.462 was once rounded from 33 / 3.9. Multiplied back it gives 33.002, which must
// not replace the 33. Once the metre gets a new price of 10, the length is left empty and follows
// at 39, unless a price is typed for it as well.
it.each([
  { what: 'as the unit does', typed: { 'سعر البيع (د.ل)': '10' }, shown: ['', '39'], own: undefined },
  {
    what: 'what he types',
    typed: { 'سعر البيع (د.ل)': '10', 'سعرها (د.ل)': '33' },
    shown: ['33', '39'],
    own: 33_000,
  },
  {
    what: 'what it did',
    typed: { 'اسم الصنف': 'زان', 'باركود العبوة': '62' },
    shown: ['33', '33.002'],
    own: 33_000,
  },
])('sells a length from whose price that of a metre was divided for $what', async ({ typed, shown, own }) => {
  const packs = [{ unit: 'طول', per: 3.9, price: 33_000 }]
  await openTestBusiness({ catalog: [aProduct({ unit: 'متر', salePrice: 8_462, packs })] })
  await renderAsync(<EditProduct id={rice.id} />)
  for (const [label, text] of Object.entries(typed)) await type(label, text)
  const { value, placeholder } = screen.getByLabelText('سعرها (د.ل)').props
  // The value is what the pack has of its own, and the placeholder is what it would sell for if
  // left empty.
  expect([value, placeholder]).toEqual(shown)
  await save()
  expect(productNow(rice.id)?.packs?.[0]?.price).toBe(own)
})

// The size stays 50, so the new name concerns neither the stock nor the cost. `save` would run out
// of time if a question held it up.
it('asks nothing of a pack that only gets another name', async () => {
  const packs = [{ unit: 'لفة', per: 50 }]
  await openTestBusiness({ catalog: [aProduct({ unit: 'متر', stock: 100, packs })] })
  await renderAsync(<EditProduct id={rice.id} />)
  await type('اسم العبوة', 'طاقة')
  await save()
  expect(productNow(rice.id)).toMatchObject({ stock: 100, packs: [{ unit: 'طاقة', per: 50 }] })
})

// The save is made of more than one batch. The first goes through and turns 5 boxes into 120
// pieces, and the second fails. Pressing again must not resize what has been resized, which would
// make it 144.
it('counts the shelf anew once where the save of a resized pack was interrupted', async () => {
  const packs = [{ unit: 'علبة', per: 20 }]
  await openTestBusiness({ catalog: [aProduct({ unit: 'حبة', stock: 100, costPrice: 900, packs })] })
  await renderAsync(<EditProduct id={rice.id} />)
  await type('الباركود', '628111')
  await type('عدد «حبة» فيها', '24')
  await fireEventAsync.press(screen.getByRole('radio', { name: 'نعم، وكُتب 20 خطأ' }))
  await fireEventAsync.press(screen.getByRole('radio', { name: '5 علبة' }))
  // Taken before the spy is set, so that the first call can still run the real function.
  const { together } = batches
  jest
    .spyOn(batches, 'together')
    .mockImplementationOnce(together)
    .mockRejectedValueOnce(new LedgerRefusal('انقطع الحفظ.'))
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  await waitFor(() => expect(openAlerts()).toMatchObject([{ message: 'انقطع الحفظ.' }]))
  expect(productNow(rice.id)?.stock).toBe(120)
  await save()
  // The worth of 90 is now spread over 120 pieces, which makes 0.75, and the barcode that was
  // typed along with the size is there too.
  expect(productNow(rice.id)).toMatchObject({ stock: 120, costPrice: 750, barcode: '628111' })
})

// Of 120 boards one bundle of 6 was sold, which leaves 19 bundles. At 8 to a bundle these are 152
// boards, and 15 becomes 11.25 each. If 15 was the true cost of a board, the sale has to be costed
// anew as well. The result must be the same whether both corrections come in one save or in two.
it.each([true, false])(
  'costs what was sold of resized packs anew once the cost of a piece was a slip, typed in one save: %s',
  async (isAtOnce) => {
    const createdAt = isoTime(Date.now() - DAY_MS)
    const date = isoDay(Date.parse(createdAt))
    const costs = { costPrice: 15_000, costAnchor: { qty: 120, cost: 15_000 }, salePrice: 20_000 }
    const pack = { unit: 'ربطة', per: 6 }
    const board = aProduct({ unit: 'لوح', stock: 114, ...costs, packs: [pack], createdAt })
    const line = { productId: board.id, qty: 6, packUnit: 'ربطة', packQty: 1, costAtSale: 15_000 }
    const sold = { productId: board.id, invoiceId: 'sale', reason: 'sale', qty: -6, pack } as const
    await openTestBusiness({
      catalog: [board],
      invoices: [anInvoice({ id: 'sale', date, createdAt, items: [anInvoiceLine(line)] })],
      stockMoves: [aStockMove({ ...sold, id: 'sale-0', date, createdAt })],
    })
    await renderAsync(<EditProduct id={board.id} />)
    await type('عدد «لوح» فيها', '8')
    await fireEventAsync.press(screen.getByRole('radio', { name: 'نعم، وكُتب 6 خطأ' }))
    await fireEventAsync.press(screen.getByRole('radio', { name: '19 ربطة' }))
    if (!isAtOnce) await saveAndReopen(board.id)
    await type('التكلفة (د.ل)', '15')
    // He has never typed another.
    expect(screen.getByRole('switch', { name: /^التكلفة السابقة .*11\.25/, checked: true })).toBeTruthy()
    await saveAndReopen(board.id)
    expect(productNow(board.id)).toMatchObject({ stock: 152, costPrice: 15_000 })
    // The line still says 6, as its period had it, but the bundle held 8. At 15 each that is 120,
    // or 20 for each of the six.
    expect(getData().invoices).toMatchObject([{ items: [{ qty: 6, costAtSale: 20_000 }] }])
    // As many times more as a bundle holds, and yet a new price.
    await type('التكلفة (د.ل)', '20')
    expect(screen.getByRole('switch', { name: /^التكلفة السابقة/, checked: false })).toBeTruthy()
    // What he has just replaced is none.
    await type('التكلفة (د.ل)', '11.25')
    await save()
    expect(productNow(board.id)?.costPrice).toBe(11_250)
    // Eight at 11.25 are 90, so the six on the line go back to 15 each.
    expect(getData().invoices).toMatchObject([{ items: [{ qty: 6, costAtSale: 15_000 }] }])
  },
)

// There were 48 cans, or four cartons of 12, and five cartons were sold, which leaves -12. At 24
// to a carton the one that is owed makes -24. Oversold goods can't be counted on a shelf, so the
// options name the units without a number.
it('keeps as many cartons that were sold before their bill is typed, once their size is put right', async () => {
  const createdAt = isoTime(Date.now() - DAY_MS)
  const pack = { unit: 'كرتونة', per: 12 }
  const costs = { costPrice: 1_000, costAnchor: { qty: 48, cost: 1_000 } }
  const juice = aProduct({ unit: 'علبة', stock: -12, ...costs, packs: [pack], createdAt })
  const sold = { productId: juice.id, invoiceId: 'sale', reason: 'sale', qty: -60, pack } as const
  const line = { productId: juice.id, qty: 60, packUnit: pack.unit, packQty: 5 }
  await openTestBusiness({
    catalog: [juice],
    invoices: [anInvoice({ id: 'sale', createdAt, items: [anInvoiceLine(line)] })],
    stockMoves: [aStockMove({ ...sold, id: 'sale-0', createdAt })],
  })
  await renderAsync(<EditProduct id={juice.id} />)
  await type('عدد «علبة» فيها', '24')
  await fireEventAsync.press(screen.getByRole('radio', { name: 'نعم، وكُتب 12 خطأ' }))
  await fireEventAsync.press(screen.getByRole('radio', { name: 'كرتونة' }))
  await save()
  // Four there were, and five are gone.
  expect(productNow(juice.id)?.stock).toBe(-24)
})

// The bill says 120 cans, and 11 cartons of 12 were sold. At 6 to a carton the sale took 66. If
// cans were billed, 54 are left. If the bill meant ten cartons, these held 60, and six cans were
// sold that no bill covers.
it.each([
  { counted: 'علبة', stock: 54, costPrice: 1_000, packQty: undefined, profit: 66_000 },
  { counted: 'كرتونة', stock: -6, costPrice: 2_000, packQty: 10, profit: 0 },
])(
  'asks what 120 billed cans had been counted in, of which 11 too large cartons were sold: $counted',
  async ({ counted, stock, costPrice, packQty, profit }) => {
    const packs = [{ unit: 'كرتونة', per: 12 }]
    await openTestBusiness({ catalog: [aProduct({ unit: 'علبة', stock: 0, costPrice: 0, packs })] })
    const billed = [aPurchaseItem({ productId: rice.id, qty: 120, unitCost: 1_000, landedUnitCost: 1_000 })]
    await savePurchase(aPurchase({ date: isoDay(), items: billed, goodsTotal: 120_000, total: 120_000 }))
    const line = { productId: rice.id, qty: 132, packUnit: 'كرتونة', packQty: 11, unitPrice: 1_000 }
    await saveInvoice(anInvoiceInput({ date: isoDay(), items: [anInvoiceLine(line)] }))
    await renderAsync(<EditProduct id={rice.id} />)
    await type('عدد «علبة» فيها', '6')
    await fireEventAsync.press(screen.getByRole('radio', { name: 'نعم، وكُتب 12 خطأ' }))
    // Each option tells what would follow from it, so that whoever can't check on the shelf may
    // still recognise the right one.
    expect(screen.getByText('إذن عندك 54 علبة.')).toBeTruthy()
    expect(screen.getByText('إذن بعت 6 علبة لم تسجّل شراءها بعد.')).toBeTruthy()
    await fireEventAsync.press(screen.getByRole('radio', { name: counted }))
    await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
    const alert = openAlerts().at(-1)
    // Answered where a question comes. Where none does, both the alert and the button are
    // undefined and nothing happens.
    await act(async () => alert?.answer(alert.buttons.find(({ text }) => text === 'احفظ كما هو')))
    await waitFor(() => expect(left).toHaveBeenCalledTimes(1))
    expect(productNow(rice.id)).toMatchObject({ stock, costPrice })
    expect(getData().purchases?.[0]?.items[0]?.packQty).toBe(packQty)
    // The sale brought 132 in both rows. Cans cost 66 × 1, which leaves 66, and cartons cost 66 ×
    // 2, which leaves nothing.
    expect(incomeStatement(journalOfLedger(getData()), undefined, undefined).netProfit).toBe(profit)
  },
)

// Ten thousand pairs are 1,000 dozens of 10 and become 12,000 at the true size. Typing 120 then
// shows a huge loss, and the answer that the former quantity was a slip has to cancel it. On the
// day on which the product was made, no such question is expected.
it.each([
  { counted: '1,000 دزينة', first: 10_000, days: 0, isAtOnce: true, isAsked: false },
  { counted: '1,000 دزينة', first: 10_000, days: 1, isAtOnce: true, isAsked: true },
  { counted: '1,000 دزينة', first: 10_000, days: 1, isAtOnce: false, isAsked: true },
  { counted: '12,000 حبة', first: 12_000, days: 1, isAtOnce: true, isAsked: true },
])(
  'loses nothing where packs and a far too large quantity are put right: $counted, $days days later, in one save: $isAtOnce',
  async ({ counted, first, days, isAtOnce, isAsked }) => {
    const createdAt = isoTime(Date.now() - days * DAY_MS)
    const costs = { costPrice: 2_500, costAnchor: { qty: first, cost: 2_500 }, salePrice: 4_000 }
    const packs = [{ unit: 'دزينة', per: 10 }]
    const socks = aProduct({ unit: 'حبة', stock: first, ...costs, packs, createdAt })
    await openTestBusiness({ catalog: [socks] })
    await renderAsync(<EditProduct id={socks.id} />)
    await type('عدد «حبة» فيها', '12')
    await fireEventAsync.press(screen.getByRole('radio', { name: 'نعم، وكُتب 10 خطأ' }))
    await fireEventAsync.press(screen.getByRole('radio', { name: counted }))
    // In one row the new size is saved and the form opened again, so the quantity is corrected
    // against books that were resized before.
    if (!isAtOnce) await saveAndReopen(socks.id)
    await type('الكمية الآن', '120')
    await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
    const alert = openAlerts().at(-1)
    expect(alert?.title.startsWith('خسارة') ?? false).toBe(isAsked)
    await act(async () => alert?.answer(alert.buttons.find(({ text }) => text === 'السابقة كُتبت خطأ')))
    await waitFor(() => expect(left).toHaveBeenCalledTimes(1))
    expect(productNow(socks.id)?.stock).toBe(120)
    expect(incomeStatement(journalOfLedger(getData()), undefined, undefined).netProfit).toBe(0)
  },
)

// A kilo that sells for 2.5 can't have cost 90, so the cost must be that of a sack. With 50 kilos
// to each of the 20 sacks there are 1,000, at 1.8 a kilo. The typed price is already that of a
// kilo and stays.
it('asks how many kilos a sack has, where it cost more than a kilo is sold for', async () => {
  await openTestBusiness({ catalog: [aProduct({ unit: undefined, stock: 20, costPrice: 90_000 })] })
  await renderAsync(<EditProduct id={rice.id} />)
  await typeUnit('كغ')
  await type('سعر البيع (د.ل)', '2.5')
  // The first press doesn't save. It is what brings up the question that is answered in the next
  // line.
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  await type('كم كغ في العبوة؟', '50')
  await save()
  expect(productNow(rice.id)).toMatchObject({ unit: 'كغ', stock: 1_000, costPrice: 1_800, salePrice: 2_500 })
})

// The bill has 10 at 220, and 500 are typed. A price of 5 or a typed cost of 4.4 shows that the
// bill counted sacks. At 50 kilos each they make exactly the 500, at 220 / 50 = 4.4, so there is
// nothing left over to book as a gain.
it.each([
  { typed: 'their quantity, beside their price', salePrice: 5_000, cost: undefined },
  { typed: 'their quantity and cost', salePrice: 0, cost: '4.4' },
])(
  'knows sacks that a bill has brought as kilos by $typed, and makes no profit of them',
  async ({ salePrice, cost }) => {
    await openTestBusiness({ catalog: [aProduct({ unit: 'كغ', stock: 0, costPrice: 0, salePrice })] })
    const items = [aPurchaseItem({ productId: rice.id, qty: 10, unitCost: 220_000, landedUnitCost: 220_000 })]
    await savePurchase(aPurchase({ date: isoDay(), items, goodsTotal: 2_200_000, total: 2_200_000 }))
    await renderAsync(<EditProduct id={rice.id} />)
    await type('الكمية الآن', '500')
    if (cost) await type('التكلفة (د.ل)', cost)
    await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
    await type('كم كغ في العبوة؟', '50')
    await save()
    expect(productNow(rice.id)).toMatchObject({ unit: 'كغ', stock: 500, costPrice: 4_400 })
    expect(incomeStatement(journalOfLedger(getData()), undefined, undefined).netProfit).toBe(0)
  },
)

// With 1.44 metres to a carton, price and cost of the two units lie close together, so the figures
// can't tell which was meant and the form has to ask. The 36 cartons left are 51.84 metres. A
// price of 75 for the carton gives 52.083 a metre.
it.each([
  { pricedBy: 'كرتونة', salePrice: 52_083, carton: 75_000 },
  { pricedBy: 'متر مربع', salePrice: 75_000, carton: undefined },
])(
  'leaves cartons what their bill says, though one holds hardly more than a metre: priced by the $pricedBy',
  async ({ pricedBy, salePrice, carton }) => {
    await openTestBusiness({
      catalog: [aProduct({ unit: undefined, stock: 0, costPrice: 0, salePrice: 75_000 })],
      settings: { modules: ['stock', 'packs'] },
    })
    const items = [aPurchaseItem({ productId: rice.id, qty: 40, unitCost: 50_000, landedUnitCost: 50_000 })]
    await savePurchase(aPurchase({ date: isoDay(), items, goodsTotal: 2_000_000, total: 2_000_000 }))
    const sold = [anInvoiceLine({ productId: rice.id, qty: 4, unitPrice: 75_000 })]
    await saveInvoice(anInvoiceInput({ date: isoDay(), items: sold }))
    await renderAsync(<EditProduct id={rice.id} />)
    await typeUnit('متر مربع')
    await addBox('', 'كرتونة', '1.44', 'متر مربع')
    await fireEventAsync.press(screen.getByRole('radio', { name: '36 كرتونة' }))
    await fireEventAsync.press(screen.getByRole('radio', { name: pricedBy }))
    await save()
    const { costPrice, ...tiles } = productNow(rice.id) ?? aProduct()
    expect(tiles).toMatchObject({ unit: 'متر مربع', stock: 51.84, salePrice })
    expect(costPrice).toBeCloseTo(50_000 / 1.44, 3)
    expect(tiles.packs).toEqual([{ unit: 'كرتونة', per: 1.44, price: carton }])
    // The worth stays 36 × 50 = 1,800, whatever the price was for.
    expect(balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory)).toBe(1_800_000)
  },
)

it.each([
  { sacks: 'of which two kilos were sold', soldQty: 2, cost: '4.4', profit: '2,156' },
  { sacks: 'beside true kilos', there: 20, cost: '4.4', profit: '2,156' },
  { sacks: 'without a price, by their quantity alone', salePrice: 0, profit: '107,800' },
  { sacks: 'that he says are none', cost: '4.4', perSack: '1', profit: '2,156' },
])(
  'names the profit that sacks billed as kilos would make, and leads to their bill: $sacks',
  async ({ soldQty = 0, there = 0, salePrice = 5_000, cost, perSack, profit }) => {
    const push = jest.spyOn(router, 'push').mockImplementation()
    const kilos = { stock: there, costPrice: there && 4_400, costAnchor: { qty: there, cost: 4_400 } }
    await openTestBusiness({ catalog: [aProduct({ unit: 'كغ', salePrice, ...kilos })] })
    // The same id is used both times, so the second save below corrects the first bill and doesn't
    // add another.
    const billed = (qty: number, unitCost: number) => {
      const items = [aPurchaseItem({ productId: rice.id, qty, unitCost, landedUnitCost: unitCost })]
      return aPurchase({ id: 'bill', date: isoDay(), items, goodsTotal: 2_200_000, total: 2_200_000 })
    }
    await savePurchase(billed(10, 220_000))
    const items = [anInvoiceLine({ productId: rice.id, qty: soldQty, unitPrice: 5_000 })]
    if (soldQty) await saveInvoice(anInvoiceInput({ date: isoDay(), items }))
    const stock = there + 500 - soldQty
    await renderAsync(<EditProduct id={rice.id} />)
    await type('الكمية الآن', String(stock))
    if (cost) await type('التكلفة (د.ل)', cost)
    const press = () => fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
    await press()
    if (perSack) await type('كم كغ في العبوة؟', perSack)
    if (perSack) await press()
    const [asked] = openAlerts()
    expect(asked?.title).toContain(`ربح ${profit} د.ل`)
    // This button changes nothing in the books. It opens the bill, where the mistake is to be put
    // right, and the form stays as it is.
    await act(async () => asked?.answer(asked.buttons.find(({ text }) => text === 'افتح الفاتورة')))
    expect(push).toHaveBeenCalledWith({ pathname: '/purchase', params: { id: 'bill' } })

    // Corrected elsewhere while the form is open: 500 at 4.4 have the same total as 10 at 220. The
    // typed stock now agrees with the books.
    await act(() => savePurchase(billed(500, 4_400)))
    await save()
    expect(productNow(rice.id)).toMatchObject({ stock, costPrice: 4_400 })
    const { netProfit } = incomeStatement(journalOfLedger(getData()), undefined, undefined)
    // What is left is the profit of the sale alone, 0.6 a kilo, and 0 where nothing was sold.
    expect(netProfit).toBe(soldQty * (5_000 - 4_400))
  },
)

// Fifty at 63.9 and 106.5 at 30 both make 3,195. The worth agrees although the quantity has little
// more than doubled, so the bill probably counted packs, and the way to it must be among the
// answers.
it('leads to the bill of packs of two metres that it called metres', async () => {
  await openTestBusiness({
    catalog: [aProduct({ unit: 'متر مربع', salePrice: 45_000, stock: 0, costPrice: 0 })],
  })
  const items = [aPurchaseItem({ productId: rice.id, qty: 50, unitCost: 63_900, landedUnitCost: 63_900 })]
  await savePurchase(
    aPurchase({ id: 'bill', date: isoDay(), items, goodsTotal: 3_195_000, total: 3_195_000 }),
  )
  await renderAsync(<EditProduct id={rice.id} />)
  await type('الكمية الآن', '106.5')
  await type('التكلفة (د.ل)', '30')
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  expect(
    openAlerts()
      .at(-1)
      ?.buttons.map(({ text }) => text),
  ).toContain('افتح الفاتورة')
})

// The question belongs to the kilos. Once the unit is a piece again, 20 at 90 are plausible as
// they stand, and an answer that is still missing must not hold up the save.
it('asks no more how many kilos a sack has once the unit is a piece again', async () => {
  await openTestBusiness({ catalog: [aProduct({ unit: undefined, stock: 20, costPrice: 90_000 })] })
  await renderAsync(<EditProduct id={rice.id} />)
  await typeUnit('كغ')
  await type('الكمية الآن', '1000')
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  expect(screen.getByLabelText('كم كغ في العبوة؟')).toBeVisible()
  await typeUnit('حبة')
  expect(screen.queryByLabelText(/^كم /)).toBeNull()
  await type('الكمية الآن', '20')
  await save()
  expect(productNow(rice.id)).toMatchObject({ unit: 'حبة', stock: 20, costPrice: 90_000 })
})

// A question that came just for certain costs would tell the cashier something about them. Flour
// that cost 90 and sells for 2.5 would make the form ask the owner about sacks, but here it has to
// save at once, just as it does for a cost of 0.
it.each([0, 90_000])('asks whoever may not see costs the same, whatever they are: %s', async (costPrice) => {
  const goods = { unit: undefined, stock: 5, salePrice: 1_500, costPrice }
  await openTestBusiness({
    catalog: [aProduct(goods), aProduct({ ...goods, id: 'flour' })],
    settings: { modules: ['stock', 'packs'] },
  })
  // The user is changed after the products are there and before the form opens, so the form is
  // built with the cashier's rights from the start.
  await continueAs('cashier', { grants: { manageCatalogue: true, seeCost: false } })
  const { unmountAsync } = await renderAsync(<EditProduct id={rice.id} />)
  await addBox('')
  await fireEventAsync.press(screen.getByRole('radio', { name: '5 علبة' }))
  expect(screen.getByText(/^السعر 1\.5.* لأيّها؟$/)).toBeVisible()
  await unmountAsync()
  await renderAsync(<EditProduct id="flour" />)
  await typeUnit('كغ')
  await type('سعر البيع (د.ل)', '2.5')
  await save()
  // The stored cost stays what it was, though whoever saved could not see it.
  expect(productNow('flour')).toMatchObject({ unit: 'كغ', stock: 5, costPrice, salePrice: 2_500 })
})

// Twenty at 40 were sacks, and the new price of 2.2 is for a kilo. At 25 kilos each they make 500
// at 1.6. The old price of 55 goes to the sack and isn't lost.
it('asks of kilos that cost more than they sell for whether they were sacks, as he names those', async () => {
  const sacks = aProduct({ unit: 'كغ', stock: 20, costPrice: 40_000, salePrice: 55_000 })
  await openTestBusiness({ catalog: [sacks], settings: { modules: ['stock', 'packs'] } })
  await renderAsync(<EditProduct id={rice.id} />)
  await type('سعر البيع (د.ل)', '2.2')
  await fireEventAsync.press(screen.getByRole('button', { name: 'أضف عبوة' }))
  await type('اسم العبوة', 'كيس')
  await type('عدد «كغ» فيها', '25')
  await fireEventAsync.press(screen.getByRole('radio', { name: '20 كيس' }))
  await save()
  const now = { unit: 'كغ', stock: 500, costPrice: 1_600, salePrice: 2_200 }
  expect(productNow(rice.id)).toMatchObject({ ...now, packs: [{ unit: 'كيس', per: 25, price: 55_000 }] })
})

// A piece at 70 and a box of 40 at 70 can't both be right. While typing there is a warning, and on
// saving a question. Until it is answered the catalogue stays empty.
it('asks whether the figures of a new product are those of one piece, where its box costs no more', async () => {
  await openTestBusiness({ catalog: [], settings: { modules: ['stock', 'packs'] } })
  await renderAsync(<ProductEditor />)
  await type('اسم الصنف', 'أقراص')
  await type('سعر البيع (د.ل)', '70')
  await addBox()
  expect(screen.getByText(/^سعر «علبة» لا يزيد على سعر البيع/)).toBeVisible()
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  expect(openAlerts().at(-1)?.title).toBe('السعر والتكلفة لكل «حبة»؟')
  expect(getData().catalog).toEqual([])
})

// With no pack to compare with, the prices speak against each other: a cost of 120 beside a sale
// price of 8. One of them probably belongs to a larger unit.
it('asks the same where a new product has no packs, and sells for a small part of its cost', async () => {
  await openTestBusiness({ catalog: [], settings: { modules: ['stock'] } })
  await renderAsync(<ProductEditor />)
  await type('اسم الصنف', 'سيليكون')
  await type('سعر البيع (د.ل)', '8')
  await type('التكلفة (د.ل)', '120')
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  expect(openAlerts().at(-1)?.title).toBe('السعر والتكلفة لكل «حبة»؟')
  expect(getData().catalog).toEqual([])
})

it('finds no goods where boxes that were entered as pieces are put right by hand', async () => {
  const boxes = { unit: 'حبة', stock: 5, costPrice: 46_000, costAnchor: { qty: 5, cost: 46_000 } }
  const createdAt = isoTime(Date.now() - DAY_MS)
  const packs = [{ unit: 'علبة', per: 40 }]
  await openTestBusiness({ catalog: [aProduct({ ...boxes, createdAt, packs, salePrice: 70_000 })] })
  await renderAsync(<EditProduct id={rice.id} />)
  // The stored price of 70 is taken for that of a piece, so a box of 40 would sell for 2,800. The
  // placeholder shows what the wrong figure leads to.
  expect(screen.getByLabelText('سعرها (د.ل)')).toHaveProp('placeholder', '2800')
  await type('سعر البيع (د.ل)', '1.75')
  await type('التكلفة (د.ل)', '1.15')
  await type('الكمية الآن', '200')
  await save()
  expect(productNow(rice.id)).toMatchObject({ stock: 200, costPrice: 1_150, salePrice: 1_750 })
  const balances = balancesOf(journalOfLedger(getData()))
  expect([balances.get(ACCOUNT.inventory), balances.get(ACCOUNT.openingEquity)]).toEqual([230_000, -230_000])
})

// Five cartons of 24 are 120 pieces either way. If 1.5 was for a piece, so was the cost of 1.25,
// and the stock is worth 150. If it was for a carton, the two are divided by 24, giving 0.063 and
// 0.052083, and the worth stays 6.25.
it.each([
  { pricedBy: 'حبة', now: [120, 1_250, 1_500], carton: undefined, worth: 150_000 },
  { pricedBy: 'كرتونة', now: [120, 52.083333, 63], carton: 1_500, worth: 6_250 },
])(
  'asks what the price was for, where he had counted cartons: $pricedBy',
  async ({ pricedBy, now, carton, worth }) => {
    const juice = { unit: 'حبة', stock: 5, costPrice: 1_250, costAnchor: { qty: 5, cost: 1_250 } }
    await openTestBusiness({
      catalog: [aProduct({ ...juice, salePrice: 1_500 })],
      settings: { modules: ['stock', 'packs'] },
    })
    await renderAsync(<EditProduct id={rice.id} />)
    await addBox('', 'كرتونة', '24')
    await fireEventAsync.press(screen.getByRole('radio', { name: '5 كرتونة' }))
    await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
    // The quantity alone has been answered. The price is a question of its own and holds the save
    // once more.
    expect(screen.getByText(/^اختر أولًا/)).toBeVisible()
    await fireEventAsync.press(screen.getByRole('radio', { name: pricedBy }))
    await save()
    const { stock, costPrice, salePrice, packs } = productNow(rice.id) ?? {}
    expect([stock, costPrice, salePrice]).toEqual(now)
    expect(packs).toEqual([{ unit: 'كرتونة', per: 24, price: carton }])
    expect(balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory)).toBe(worth)
  },
)

// The price of the sale says what was sold. At 48 it was a dozen, so nine dozens are left, or 108
// pieces. At 4 it was one piece out of ten dozens, which leaves 119. The options have to offer 9
// and 10 accordingly, though the books have nine in both rows.
it.each([
  { sold: 'a dozen', began: 'yesterday', days: 1, price: 48_000, cost: 30_000, says: '9 دزينة', stock: 108 },
  { sold: 'one piece', began: 'today', days: 0, price: 4_000, cost: 2_500, says: '10 دزينة', stock: 119 },
])(
  'tells by its price that $sold was sold of goods from $began, which are dozens at the cost of a piece',
  async ({ days, price, cost, says, stock }) => {
    const began = { createdAt: isoTime(Date.now() - days * DAY_MS), costAnchor: { qty: 10, cost: 2_500 } }
    await openTestBusiness({
      catalog: [aProduct({ ...began, unit: 'حبة', stock: 10, costPrice: 2_500, salePrice: price })],
      settings: { modules: ['stock', 'packs'] },
    })
    const line = anInvoiceLine({ productId: rice.id, qty: 1, unitPrice: price, costAtSale: 2_500 })
    await saveInvoice(anInvoiceInput({ date: isoDay(), items: [line] }))
    await renderAsync(<EditProduct id={rice.id} />)
    await addBox('45', 'دزينة', '12')
    await fireEventAsync.press(screen.getByRole('radio', { name: says }))
    await save()
    expect(productNow(rice.id)).toMatchObject({ stock, costPrice: 2_500, salePrice: 4_000 })
    const balances = balancesOf(journalOfLedger(getData()))
    // Twelve pieces at 2.5 were sold in the first row and one in the second, so the cost of goods
    // sold is 30 or 2.5.
    expect([balances.get(ACCOUNT.inventory), balances.get(ACCOUNT.cogs)]).toEqual([stock * 2_500, cost])
  },
)

// Boxes were entered, but what was sold at the price of a piece were pieces. Of 20 × 500 = 10,000
// nails ten are gone, and 9,990 are left. The last row sells 30 where the books had 10, which is
// possible just because 240 pieces were there.
it.each([
  { unit: 'علبة', per: 500, price: 100, cost: 25_000, held: 20, sold: 10, profit: 500 },
  { unit: 'حبة', per: 24, price: 6_000, cost: 96_000, held: 10, sold: 3, profit: 6_000 },
  { unit: 'حبة', per: 24, price: 6_000, cost: 96_000, held: 10, sold: 10, profit: 20_000 },
  { unit: 'حبة', per: 24, price: 6_000, cost: 96_000, held: 10, sold: 30, profit: 60_000 },
])(
  'knows by their price that $sold pieces were sold, and no packs, where $held of $per each had been entered as «$unit»',
  async ({ unit, per, price, cost, held, sold, profit }) => {
    const began = { createdAt: isoTime(Date.now() - DAY_MS), costAnchor: { qty: held, cost } }
    await openTestBusiness({
      catalog: [aProduct({ ...began, unit, stock: held, costPrice: cost, salePrice: price })],
      settings: { modules: ['stock', 'packs'] },
    })
    const line = anInvoiceLine({ productId: rice.id, qty: sold, unitPrice: price, costAtSale: cost })
    await saveInvoice(anInvoiceInput({ date: isoDay(), items: [line] }))
    await renderAsync(<EditProduct id={rice.id} />)
    // Two ways lead to the same result: pieces that get a carton as their first pack, and boxes
    // whose unit is changed to the piece.
    if (unit === 'حبة') {
      await addBox('130', 'كرتونة', `${per}`)
      await fireEventAsync.press(screen.getByRole('radio', { name: /كرتونة$/ }))
    } else {
      await typeUnit('حبة')
      await type('كم حبة في العلبة؟', `${per}`)
      expect(screen.getByText(/^عندك 9,990 حبة\./)).toBeVisible()
    }
    const stock = held * per - sold
    expect(screen.getByLabelText('الكمية الآن')).toHaveDisplayValue(`${stock}`)
    await save()
    expect(productNow(rice.id)).toMatchObject({ unit: 'حبة', stock, costPrice: cost / per, salePrice: price })
    const [sale] = getData().invoices ?? []
    expect([sale?.total, sale?.items.map(lineQtyText)]).toEqual([sold * price, [`${sold} حبة`]])
    // Each piece is costed as its part of the pack. For 24 at 96 that is 4, so three sold at 6
    // bring 6 in all.
    expect(incomeStatement(journalOfLedger(getData()), undefined, undefined).netProfit).toBe(profit)
  },
)

// Ten nails were sold by the piece, but the books are closed through that day, so the line can't
// be changed to match the new unit. The form has to name the invoice before anything is written.
it('says which sales of single pieces stay packs, as their period is closed', async () => {
  const date = isoDay(Date.now() - 2 * DAY_MS)
  const began = { createdAt: isoTime(Date.now() - 3 * DAY_MS), costAnchor: { qty: 20, cost: 25_000 } }
  const nails = aProduct({ ...began, unit: 'علبة', stock: 20, costPrice: 25_000, salePrice: 100 })
  await openTestBusiness({ catalog: [nails], settings: { modules: ['stock', 'packs'] } })
  const line = anInvoiceLine({ productId: nails.id, qty: 10, unitPrice: 100, costAtSale: 25_000 })
  await saveInvoice(anInvoiceInput({ date, items: [line] }))
  // The period is closed after the sale is saved, since the books refuse entries in a closed one.
  await seed({ settings: { modules: ['stock', 'packs'], booksClosedThrough: date } })
  await renderAsync(<EditProduct id={nails.id} />)
  await typeUnit('حبة')
  await type('كم حبة في العلبة؟', '500')
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  const [sale] = getData().invoices ?? []
  expect(openAlerts()).toMatchObject([
    { message: expect.stringContaining(`الفاتورة ${sale?.number} من فترة مقفلة`) },
  ])
  expect(productNow(nails.id)?.unit).toBe('علبة')
})

// A customer's own price may be for another unit than the general one. A listed 33.6 is near the
// price of a carton, so it becomes 1.4 a piece and stays on record as the price of the carton. A
// listed 1.4 is already that of a piece.
it.each([
  { says: '5 كرتونة', price: 1_500, pricedBy: 'حبة', listed: 1_400, billed: 2 },
  { says: '5 كرتونة', price: 1_500, pricedBy: 'حبة', listed: 33_600, billed: 48 },
  { says: '5 حبة', price: 36_000, pricedBy: 'كرتونة', listed: 33_600, billed: 48 },
])(
  'asks of whoever has a price of his own what he paid, too: $says, $price for a $pricedBy, his $listed',
  async ({ says, price, pricedBy, listed, billed }) => {
    const line = anInvoiceLine({ productId: rice.id, qty: 2, unitPrice: listed })
    await openTestBusiness({
      catalog: [aProduct({ unit: 'حبة', stock: 5, costPrice: 0, salePrice: price })],
      priceLists: [aPriceList({ prices: { [rice.id]: listed } })],
      recurring: [aRecurringInvoice({ lines: [line] })],
      settings: { modules: ['stock', 'packs'] },
    })
    await renderAsync(<EditProduct id={rice.id} />)
    await addBox('', 'كرتونة', '24')
    await fireEventAsync.press(screen.getByRole('radio', { name: says }))
    await fireEventAsync.press(screen.getByRole('radio', { name: pricedBy }))
    await save()
    const { priceLists: [list] = [], recurring } = getData()
    expect(list?.prices).toEqual({ [rice.id]: 1_400 })
    // Whoever paid for a carton finds its price where he can change it.
    expect(list?.packPrices).toEqual(listed === 1_400 ? undefined : { [rice.id]: { كرتونة: listed } })
    // The recurring invoice follows: two at 33.6 were cartons and become 48 pieces, while two at
    // 1.4 stay two.
    expect(recurring).toMatchObject([{ lines: [{ qty: billed, unitPrice: 1_400 }] }])
  },
)

// The unit is named for the first time. If the five were boxes, nothing but the name changes. If
// they were pieces, ten to a box make half a box, and cost and price are ten times as high.
it.each([
  { says: '5 علبة', now: { unit: 'علبة', stock: 5, costPrice: 46_000, salePrice: 70_000 } },
  { says: '5 حبة', perBox: '10', now: { unit: 'علبة', stock: 0.5, costPrice: 460_000, salePrice: 700_000 } },
])(
  'asks whether goods without a unit had been boxes, as he names those: $says',
  async ({ says, perBox, now }) => {
    const goods = { stock: 5, costPrice: 46_000, salePrice: 70_000, costAnchor: { qty: 5, cost: 46_000 } }
    await openTestBusiness({ catalog: [aProduct({ unit: undefined, ...goods })] })
    await renderAsync(<EditProduct id={rice.id} />)
    await typeUnit('علبة')
    await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
    expect(screen.getByText(/^اختر أولًا/)).toBeVisible()
    await fireEventAsync.press(screen.getByRole('radio', { name: says }))
    if (perBox) await type('كم حبة في العلبة؟', perBox)
    await save()
    expect(productNow(rice.id)).toMatchObject(now)
  },
)

// Twenty less the two sold are 18. As buckets they keep their figures. As kilos, at 18 to a
// bucket, they are one bucket costing 130 × 18 = 2,340. The second row first gives one answer and
// then the other, and the last one counts.
it.each([
  {
    says: ['18 سطل'],
    now: { unit: 'سطل', stock: 18, costPrice: 130_000, salePrice: 150_000 },
    withSold: 20,
  },
  {
    says: ['18 سطل', '18 كغ'],
    perBucket: '18',
    now: { unit: 'سطل', stock: 1, costPrice: 2_340_000, salePrice: 2_700_000 },
    withSold: 20 / 18,
  },
])('asks what kilos were that he calls buckets, and takes his last word: $says', async (each) => {
  const { says, perBucket, now, withSold } = each
  const paint = aProduct({ unit: 'كغ', stock: 20, costPrice: 130_000, salePrice: 150_000 })
  await openTestBusiness({ catalog: [paint] })
  const items = [anInvoiceLine({ productId: rice.id, qty: 2, unitPrice: 150_000 })]
  const sale = await saveInvoice(anInvoiceInput({ date: isoDay(), items }))
  await renderAsync(<EditProduct id={rice.id} />)
  await typeUnit('وحدة أخرى…')
  await fireEventAsync.changeText(screen.getByPlaceholderText('اكتب الوحدة'), 'سطل')
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  expect(screen.getByText('عندك الآن 18. ما هي؟')).toBeVisible()
  // How many kilos are in a bucket matters only if kilos were counted, so it isn't asked before
  // that is said.
  expect(screen.queryByLabelText(/^كم /)).toBeNull()
  for (const name of says) await fireEventAsync.press(screen.getByRole('radio', { name }))
  if (perBucket) await type('كم كغ في السطل؟', perBucket)
  await save()
  expect(productNow(rice.id)).toMatchObject(now)
  await act(() => deleteInvoice(sale))
  // Deleting the sale shows whether it was converted along with the stock: two kilos must come
  // back as 2 / 18 of a bucket, which makes 20 / 18 in all.
  expect(productNow(rice.id)?.stock).toBeCloseTo(withSold, 3)
})

// The first answer says strips, but once boxes are named it is changed to boxes. The price of 20
// then belongs to the box of 30, and a strip of 10 is a third of it, 6.667. It must not keep the
// 20 that the first answer gave it.
it('lets the price of a strip follow the answer, whatever pack is added after the first', async () => {
  await openTestBusiness({
    catalog: [aProduct({ unit: undefined, stock: 6, costPrice: 15_000, salePrice: 20_000 })],
    settings: { modules: ['stock', 'packs'] },
  })
  await renderAsync(<EditProduct id={rice.id} />)
  await addBox('', 'شريط', '10')
  await fireEventAsync.press(screen.getByRole('radio', { name: '6 شريط' }))
  await fireEventAsync.press(screen.getByRole('button', { name: 'أضف عبوة' }))
  const last = (label: string) => screen.getAllByLabelText(label).at(-1) as never
  await fireEventAsync.changeText(last('اسم العبوة'), 'علبة')
  await fireEventAsync.changeText(last('عدد «حبة» فيها'), '30')
  await fireEventAsync.press(screen.getByRole('radio', { name: '6 علبة' }))
  await priceIsOf('علبة')
  await save()
  expect(productNow(rice.id)?.packs).toEqual([
    { unit: 'شريط', per: 10, price: 6_667 },
    { unit: 'علبة', per: 30, price: 20_000 },
  ])
})

// A row that can't be stored would otherwise disappear with the save, and the price typed in it
// too. Each row of the table lacks something else, and each gets a message of its own.
it.each([
  { lacks: 'a name', name: '', size: '12', says: /^اكتب اسم العبوة/ },
  { lacks: 'its size', name: 'كرتونة', size: '', says: /^كم «علبة» في «كرتونة»/ },
  { lacks: 'a name of its own', name: 'علبة', size: '12', says: /هي وحدة الصنف نفسها/ },
  { lacks: 'more than a part', name: 'حبة', size: '12', says: /أصغر من «علبة»/ },
])('keeps the form open where a pack lacks $lacks, which would vanish', async ({ name, size, says }) => {
  await openTestBusiness({ catalog: [{ ...rice, unit: 'علبة' }], settings: { modules: ['stock', 'packs'] } })
  await renderAsync(<EditProduct id={rice.id} />)
  await addBox('45', name, size, 'علبة')
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  expect(openAlerts().at(-1)?.message).toMatch(says)
  expect(left).not.toHaveBeenCalled()
})

// The carton was begun as a pack of itself, which says how many are in it. When the unit becomes
// the piece, that 24 answers the question, and four cartons become 96. The price of 1.5 lies above
// the 30 / 24 = 1.25 that a can costs, so it is taken for that of a can.
it('takes the size of a carton from the pack that he has typed, and its price for that of a can, but asks of one far below the cost', async () => {
  const cans = { unit: 'كرتونة', stock: 4, costPrice: 30_000, salePrice: 1_500 }
  await openTestBusiness({ catalog: [aProduct(cans)], settings: { modules: ['stock', 'packs'] } })
  await renderAsync(<EditProduct id={rice.id} />)
  await addBox('', 'كرتونة', '24', 'كرتونة')
  await typeUnit('حبة')
  expect(screen.getByLabelText('كم حبة في الكرتونة؟')).toHaveDisplayValue('24')
  expect(screen.getByLabelText('الكمية الآن')).toHaveDisplayValue('96')
  expect(screen.getByLabelText(/^سعر البيع/)).toHaveDisplayValue('1.5')
  // At 0.4 the price is less than a third of that cost, and then the form asks.
  await fireEventAsync.changeText(screen.getByLabelText(/^سعر البيع/), '0.4')
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  expect(openAlerts().at(-1)?.title).toBe('السعر والتكلفة لكل «حبة»؟')
})

// The piece was entered as a pack that holds 24 cartons, which is the wrong way round. The refusal
// tells what to do, and following it must not cost what was typed: its size, price and barcode
// move to the product.
it('makes the unit of a piece that he had begun as a pack of its carton, with all that he typed of it', async () => {
  const cans = { unit: 'كرتونة', stock: 4, costPrice: 24_000, salePrice: 34_000, barcode: '628222' }
  await openTestBusiness({ catalog: [aProduct(cans)], settings: { modules: ['stock', 'packs'] } })
  await renderAsync(<EditProduct id={rice.id} />)
  await addBox('1.5', 'حبة', '24', 'كرتونة')
  await type('باركود العبوة', '628111')
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  expect(openAlerts().at(-1)?.message).toMatch(/اجعل الوحدة «حبة»/)
  await typeUnit('حبة')
  expect(screen.getByLabelText('كم حبة في الكرتونة؟')).toHaveDisplayValue('24')
  expect(screen.getByLabelText('سعر البيع (د.ل)')).toHaveDisplayValue('1.5')
  await save()
  // The carton changes places with the piece. It becomes the pack and takes along its old price of
  // 34 and its own barcode, while 24 / 24 gives the cost of 1 for a piece.
  expect(productNow(rice.id)).toMatchObject({
    ...{ unit: 'حبة', stock: 96, costPrice: 1_000, salePrice: 1_500, barcode: '628111' },
    packs: [{ unit: 'كرتونة', per: 24, price: 34_000, barcode: '628222' }],
  })
})

/**
 * What the first three rows below have to end in, whichever figure was wrong at first: five
 * cartons of 12 at 18, which cost 14.4 each.
 */
const dozens = {
  ...{ stock: 60, salePrice: 1_500, costPrice: 1_200 },
  packs: [{ unit: 'كرتونة', per: 12, price: 18_000 }],
}

// A stored 180 is corrected to 18 in the same save, and what is typed is what counts for the
// carton. The last row has two packs: three cartons of 100 are 300 pieces, but the price of 6 was
// for a box of 10, so a piece sells for 0.6 and a carton for 60.
it.each([
  {
    what: 'a price that he corrects beside it',
    was: { stock: 5, salePrice: 180_000, costPrice: 14_400 },
    typed: { 'سعر البيع (د.ل)': '18' },
    says: ['5 كرتونة', 'كرتونة'],
  },
  {
    what: 'a cost that he corrects beside it',
    was: { stock: 5, salePrice: 18_000, costPrice: 144_000 },
    typed: { 'التكلفة (د.ل)': '14.4' },
    says: ['5 كرتونة', 'كرتونة'],
  },
  {
    what: 'the price and cost of a carton, where he had counted pieces',
    was: { stock: 60, salePrice: 18_000, costPrice: 14_400 },
    typed: {},
    says: ['60 حبة', 'كرتونة'],
  },
  {
    what: 'the price of a box, where he had counted cartons of ten',
    was: { stock: 3, salePrice: 6_000, wholesalePrice: 5_800, costPrice: 0 },
    typed: {},
    packs: { علبة: '10', كرتونة: '100' },
    says: ['3 كرتونة', 'علبة'],
    now: {
      ...{ stock: 300, salePrice: 600, wholesalePrice: 580, costPrice: 0 },
      packs: [
        { unit: 'علبة', per: 10, price: 6_000 },
        { unit: 'كرتونة', per: 100, price: 60_000 },
      ],
    },
  },
])('asks what a price was for, and takes it so: $what', async (each) => {
  const { was, typed, packs = { كرتونة: '12' }, says, now = dozens } = each
  await openTestBusiness({
    catalog: [aProduct({ unit: undefined, ...was })],
    settings: { modules: ['stock', 'packs'] },
  })
  await renderAsync(<EditProduct id={rice.id} />)
  for (const [label, text] of Object.entries(typed)) await type(label, text)
  // The position of each pack picks its fields, since both rows have the same labels.
  for (const [at, [unit, size]] of Object.entries(packs).entries()) {
    await fireEventAsync.press(screen.getByRole('button', { name: 'أضف عبوة' }))
    const field = (label: string) => screen.getAllByLabelText(label)[at] as never
    await fireEventAsync.changeText(field('اسم العبوة'), unit)
    await fireEventAsync.changeText(field('عدد «حبة» فيها'), size)
  }
  for (const name of says) await fireEventAsync.press(screen.getByRole('radio', { name }))
  await save()
  expect(productNow(rice.id)).toMatchObject(now)
})

// A third of 2 is shown as 0.667 and a third of 1.9 as 0.633, and the same figures are stored. The
// box keeps the 2 that was typed and isn't worked out again from the rounded piece.
it.each([
  { typed: ['2', '1.9'], size: '3', now: [667, 633], decimals: 3 },
  // One of them costs less than the smallest coin, and is not given away for that.
  { typed: ['2', '1.9'], size: '500', now: [10, 10], decimals: 2 },
])(
  'shows the price of one of $size as it is saved',
  async ({ typed: [sale = '', wholesale = ''], size, now, decimals }) => {
    // The number of decimals sets the smallest coin: with 2 it is 0.01, stored as 10.
    await openTestBusiness({
      catalog: [],
      settings: { modules: ['stock', 'packs'], wholesalePrices: true, decimals },
    })
    await renderAsync(<ProductEditor />)
    await type('اسم الصنف', 'براغي')
    await type('سعر البيع (د.ل)', sale)
    await type('سعر الجملة (د.ل)', wholesale)
    await type('الكمية الآن', '5')
    await addBox('', 'علبة', size)
    await fireEventAsync.press(screen.getByRole('radio', { name: '5 علبة' }))
    await priceIsOf('علبة')
    for (const [at, label] of ['سعر البيع (د.ل)', 'سعر الجملة (د.ل)'].entries())
      expect(screen.getByLabelText(label)).toHaveDisplayValue(String((now[at] ?? 0) / 1_000))
    await save()
    const [{ salePrice, wholesalePrice, packs } = aProduct()] = getData().catalog ?? []
    expect([salePrice, wholesalePrice]).toEqual(now)
    expect(packs).toEqual([{ unit: 'علبة', per: Number(size), price: 2_000 }])
  },
)

// The answer turns 5 cartons into 120 pieces at 36 / 24 = 1.5. The cost is not rounded to the two
// decimals of the prices: 30.012 / 24 stays 1.2505, or else the worth of the whole stock would
// shift.
it.each([
  { cost: '30', decimals: 3, costPrice: 1_250 },
  { cost: '30.012', decimals: 2, costPrice: 1_250.5 },
])('counts a new product in pieces that was typed in cartons at $cost, once he has said so', async (each) => {
  const { cost, decimals, costPrice } = each
  await openTestBusiness({ catalog: [], settings: { modules: ['stock', 'packs'], decimals } })
  await renderAsync(<ProductEditor />)
  await type('اسم الصنف', 'عصير')
  await type('سعر البيع (د.ل)', '36')
  await type('التكلفة (د.ل)', cost)
  await type('الكمية الآن', '5')
  await addBox('', 'كرتونة', '24')
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  expect(screen.getByText(/^اختر أولًا/)).toBeVisible()
  await fireEventAsync.press(screen.getByRole('radio', { name: '5 كرتونة' }))
  await priceIsOf('كرتونة')
  await save()
  const pieces = { unit: 'حبة', stock: 120, costPrice, salePrice: 1_500 }
  expect(getData().catalog).toMatchObject([
    { ...pieces, packs: [{ unit: 'كرتونة', per: 24, price: 36_000 }] },
  ])
  // Five cartons at 30.012 are worth 150.06, and so are the 120 pieces.
  expect(balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory)).toBe(120 * costPrice)
})

// Ten cartons of 1.44 are 14.4 metres. If 28.8 was the cost of a carton, a metre cost 20. The
// price is that of a metre in each row, so the cost can't simply take over the answer given for
// the price.
it.each([
  { goods: 'new', cost: 28_800, of: 'كرتونة', ofMetre: 20_000 },
  { goods: 'stored', cost: 28_800, of: 'كرتونة', ofMetre: 20_000 },
  { goods: 'new', cost: 32_000, of: 'متر مربع', ofMetre: 32_000 },
])('asks once whether $cost is the cost of a carton of $goods tiles or of a metre: $of', async (each) => {
  const { goods, cost, of, ofMetre } = each
  await openTestBusiness({ catalog: [], settings: { modules: ['stock', 'packs'] } })
  const tiles = { name: 'بلاط', unit: 'متر مربع', trackStock: true, stock: 10, salePrice: 30_000 }
  if (goods === 'stored') await saveProduct({ ...tiles, id: rice.id, costPrice: cost }, '')
  await renderAsync(goods === 'stored' ? <EditProduct id={rice.id} /> : <ProductEditor />)
  if (goods === 'new') {
    await type('اسم الصنف', 'بلاط')
    await typeUnit('متر مربع')
    await type('سعر البيع (د.ل)', '30')
    await type('التكلفة (د.ل)', String(cost / 1_000))
    await type('الكمية الآن', '10')
  }
  await addBox('', 'كرتونة', '1.44', 'متر مربع')
  await fireEventAsync.press(screen.getByRole('radio', { name: '10 كرتونة' }))
  // Found by a strict lookup, so the unit is offered once at this point. The question about the
  // cost comes after this answer.
  await fireEventAsync.press(screen.getByRole('radio', { name: 'متر مربع' }))
  expect(screen.getByText(/^التكلفة .* لأيّها؟$/)).toBeVisible()
  // Both questions offer the same units, and the second radio of that name belongs to the cost.
  // Where there is none, the cost has been understood already.
  const [, ofCost] = screen.getAllByRole('radio', { name: of })
  if (ofCost) await fireEventAsync.press(ofCost)
  await save()
  expect(getData().catalog).toMatchObject([{ stock: 14.4, costPrice: ofMetre, salePrice: 30_000 }])
  expect(balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory)).toBe(14.4 * ofMetre)
})

// With no quantity there is nothing to ask about the goods, but the price still has to belong to
// something. The answer stays in sight after it is given, so that it can be changed.
it('asks what the price of a new product was for before any of it is there, and keeps to that', async () => {
  await openTestBusiness({ catalog: [], settings: { modules: ['stock', 'packs'] } })
  await renderAsync(<ProductEditor />)
  await type('اسم الصنف', 'عصير')
  await type('سعر البيع (د.ل)', '30')
  await type('التكلفة (د.ل)', '26')
  await addBox('', 'كرتونة', '24')
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  expect(screen.getByText(/^السعر 30.* لأيّها؟$/)).toBeVisible()
  await fireEventAsync.press(screen.getByRole('radio', { name: 'كرتونة' }))
  expect(screen.getByText(/^السعر 30.* لأيّها؟$/)).toBeVisible()
  // A new price for the carton doesn't change what the 30 was for: a piece stays at 30 / 24 = 1.25
  // while the carton sells for 29.
  await type('سعرها (د.ل)', '29')
  await type('الكمية الآن', '48')
  await fireEventAsync.press(screen.getByRole('radio', { name: '48 حبة' }))
  // The 48 pieces are two full cartons.
  expect(screen.getByText('2 كرتونة')).toBeVisible()
  await save()
  const pieces = { stock: 48, costPrice: 1_083, salePrice: 1_250 }
  expect(getData().catalog).toMatchObject([
    { ...pieces, packs: [{ unit: 'كرتونة', per: 24, price: 29_000 }] },
  ])
})

// Stored figures and typed ones may be of different units. In the first row five cartons were
// stored, and the typed 60 is what is left in pieces. In the last row the cost of 30 is a
// carton's, while the price of 1.5 and the alert at 24 are of pieces and must not be converted.
it.each([
  {
    what: 'the pieces of opened cartons',
    product: { unit: 'حبة', stock: 5, costPrice: 30_000, salePrice: 36_000 },
    typed: { 'الكمية الآن': '60' },
    says: ['5 كرتونة', 'كرتونة'],
    now: { stock: 60, costPrice: 1_250, salePrice: 1_500 },
  },
  {
    what: 'the prices of one piece, of goods that are sold out',
    product: { stock: 0, costPrice: 30_000, salePrice: 36_000 },
    typed: { 'سعر البيع (د.ل)': '1.5', 'التكلفة (د.ل)': '1.25' },
    says: ['كرتونة', 'حبة'],
    now: { stock: 0, costPrice: 1_250, salePrice: 1_500 },
  },
  {
    what: 'a cost, where there is no price',
    typed: { 'التكلفة (د.ل)': '30', 'الكمية الآن': '120' },
    says: ['120 حبة', 'كرتونة'],
    now: { stock: 120, costPrice: 1_250, salePrice: 0 },
  },
  {
    what: "a carton's cost beside the price of a piece, and an alert in pieces",
    typed: { 'سعر البيع (د.ل)': '1.5', 'التكلفة (د.ل)': '30', 'الكمية الآن': '5', 'نبّهني عند': '24' },
    says: ['5 كرتونة', 'حبة'],
    now: { stock: 120, costPrice: 1_250, salePrice: 1_500, lowStockAt: 24 },
  },
])('takes $what for what it is, as cartons are named', async ({ product, typed, says, now }) => {
  await openTestBusiness({
    catalog: product ? [aProduct(product)] : [],
    settings: { modules: ['stock', 'packs'] },
  })
  await renderAsync(product ? <EditProduct id={rice.id} /> : <ProductEditor />)
  if (!product) await type('اسم الصنف', 'عصير')
  for (const [label, text] of Object.entries(typed)) await type(label, text)
  await addBox('', 'كرتونة', '24')
  for (const name of says) {
    // Of a price that is asked about after the goods, the same units are offered once more.
    const option = screen.queryAllByRole('radio', { name, checked: false }).at(-1)
    // Skipped where the form didn't have to ask, so the same steps serve all rows.
    if (option) await fireEventAsync.press(option)
  }
  await save()
  expect(getData().catalog).toMatchObject([now])
})

/**
 * The words with which a step below may begin, and the field each stands for. A step that is
 * neither here nor «pack» is the name of an answer.
 */
const FIGURES: Record<string, string> = {
  quantity: 'الكمية الآن',
  cost: 'التكلفة (د.ل)',
  price: 'سعر البيع (د.ل)',
}

// The steps run in the order in which they are written, because the order is what matters here. A
// sack holds 25 kilos: six are 150, and 60 for one gives 2.4 a kilo. A price of 60 that is
// answered with kilos stays 60.
it.each<{ what: string; product?: Parameters<typeof aProduct>[0]; steps: string[]; now: object }>([
  {
    what: 'a cost that he types last',
    steps: ['quantity 6', 'pack', '6 شوال', 'cost 60', 'شوال'],
    now: { stock: 150, costPrice: 2_400 },
  },
  {
    what: 'a cost that he corrects while he is asked of it',
    steps: ['cost 8', 'quantity 10', 'pack', '10 شوال', 'cost 80', 'شوال'],
    now: { stock: 250, costPrice: 3_200 },
  },
  {
    what: 'a quantity that he corrects after the answers',
    steps: ['cost 60', 'quantity 4', 'pack', '4 شوال', 'شوال', 'quantity 6', '6 شوال'],
    now: { stock: 150, costPrice: 2_400 },
  },
  {
    what: 'a price that he corrects after its answer',
    steps: ['price 180', 'pack', 'شوال', 'price 60', 'كغ'],
    now: { salePrice: 60_000 },
  },
  {
    what: 'the figures of goods that had only a name',
    product: { stock: 0, costPrice: 0, salePrice: 0 },
    steps: ['pack', 'quantity 6', '6 شوال', 'cost 60', 'شوال'],
    now: { stock: 150, costPrice: 2_400 },
  },
  {
    what: 'fewer sacks than there were',
    product: { stock: 6, costPrice: 60_000, salePrice: 0 },
    steps: ['pack', '6 شوال', 'شوال', 'quantity 4', '4 شوال'],
    now: { stock: 100, costPrice: 2_400 },
  },
])('asks whether it is of kilos or of sacks, and waits: $what', async ({ product, steps, now }) => {
  const stored = product && aProduct({ unit: 'كغ', ...product })
  await openTestBusiness({ catalog: stored ? [stored] : [], settings: { modules: ['stock', 'packs'] } })
  await renderAsync(stored ? <EditProduct id={stored.id} /> : <ProductEditor />)
  if (!stored) {
    await type('اسم الصنف', 'سميد')
    await typeUnit('كغ')
  }
  for (const [at, step] of steps.entries()) {
    const [word = '', text = ''] = step.split(' ')
    const label = FIGURES[word]
    if (step === 'pack') await addBox('', 'شوال', '25', 'كغ')
    else if (label) {
      await type(label, text)
      // A figure typed after the pack must be asked about by its new number. Before the pack there
      // is no second unit, and so nothing to ask.
      const isAsked = steps.indexOf('pack') < at
      expect(screen.queryAllByLabelText(new RegExp(` ${text}[. ].*؟$`))).toHaveLength(isAsked ? 1 : 0)
    } else {
      // Before each answer the save is tried, to see that the open question holds it. The answer
      // is looked for unchecked, so a corrected figure must also have cleared the former answer.
      await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
      expect(left).not.toHaveBeenCalled()
      await fireEventAsync.press(screen.getByRole('radio', { name: step, checked: false }))
    }
  }
  await save()
  expect(getData().catalog).toMatchObject([now])
})

// A carton of 24 at 30 gives 1.25 for a piece. It is shown as a placeholder and is stored although
// nobody typed it, so the product doesn't end up with a price of 0.
it('proposes its part of the carton as the price of one piece, where only that has one', async () => {
  await openTestBusiness({ catalog: [], settings: { modules: ['stock', 'packs'] } })
  await renderAsync(<ProductEditor />)
  await type('اسم الصنف', 'عصير')
  await addBox('30', 'كرتونة', '24')
  expect(screen.getByLabelText('سعر البيع (د.ل)')).toHaveProp('placeholder', '1.25')
  await save()
  expect(getData().catalog).toMatchObject([{ salePrice: 1_250, packs: [{ price: 30_000 }] }])
})

// Four strips at 2.5 make 10. A box at 12 is dearer than that but still likely. The warning begins
// at twice as much, and 110 is far beyond it.
it('doubts the price of a carton that costs far more than what is in it', async () => {
  const strip = aProduct({ unit: 'شريط', salePrice: 2_500, packs: [{ unit: 'علبة', per: 4 }] })
  await openTestBusiness({ catalog: [strip], settings: { modules: ['stock', 'packs'] } })
  await renderAsync(<EditProduct id={rice.id} />)
  const doubt = /^سعرها أكبر بكثير من سعر 4 شريط: 10/
  await type('سعرها (د.ل)', '12')
  expect(screen.queryByText(doubt)).toBeNull()
  await type('سعرها (د.ل)', '110')
  expect(screen.getByText(doubt)).toBeVisible()
})

// Eleven cartons of 24 are 264, which leaves 16 of the 280. With less than one carton the text
// names pieces alone.
it('says in words how much is typed of goods that come in packs', async () => {
  const juice = { unit: 'حبة', stock: 280, packs: [{ unit: 'كرتونة', per: 24 }] }
  await openTestBusiness({ catalog: [aProduct(juice)] })
  await renderAsync(<EditProduct id={rice.id} />)
  expect(screen.getByText('11 كرتونة و16 حبة')).toBeVisible()
  await type('الكمية الآن', '12')
  expect(screen.getByText('12 حبة')).toBeVisible()
})

// A can is stored as a twentieth of a carton, so 4.95 means that one can of the fifth carton is
// gone. With 24 to a carton there must still be one missing, which leaves 23 and not 22.8.
it('leaves as many cans missing from an opened carton that turns out to hold more', async () => {
  const cans = { stock: 4.95, costPrice: 30_000, costAnchor: { qty: 4.95, cost: 30_000 } }
  const packs = [{ unit: 'حبة', per: 1 / 20 }]
  const createdAt = isoTime(Date.now() - 3 * DAY_MS)
  await openTestBusiness({ catalog: [aProduct({ ...cans, unit: 'كرتونة', createdAt, packs })] })
  await renderAsync(<EditProduct id={rice.id} />)
  await type('عددها في «كرتونة»', '24')
  expect(screen.getByText('4 كرتونة و23 حبة')).toBeVisible()
  await save()
  const { stock = 0, packs: resized } = productNow(rice.id) ?? {}
  expect(inPacks(stock, { unit: 'كرتونة', packs: resized })).toBe('4 كرتونة و23 حبة')
  // The worth stays 4.95 × 30 = 148.5, though the stock as a number has changed.
  expect(balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory)).toBe(148_500)
})

// Two things change at once, the unit and the first pack. The answer says that the 500 were kilos,
// so the new unit just renames them, and the sack must not divide them.
it.each([undefined, 'حبة'])(
  'keeps the unit that he chooses beside a first pack, in place of %s',
  async (unit) => {
    await openTestBusiness({
      catalog: [aProduct({ unit, stock: 500, costPrice: 1_600, salePrice: 2_000 })],
      settings: { modules: ['stock', 'packs'] },
    })
    await renderAsync(<EditProduct id={rice.id} />)
    await typeUnit('كغ')
    await addBox('', 'كيس', '25', 'كغ')
    await fireEventAsync.press(screen.getByRole('radio', { name: '500 كغ' }))
    await save()
    expect(productNow(rice.id)).toMatchObject({ unit: 'كغ', stock: 500, costPrice: 1_600, salePrice: 2_000 })
  },
)

// A sack of 25 sold for 50, so a kilo sells for 2 and the sack follows it with nothing of its own.
// Once a kilo gets 2.2, the sack would come to 55, so its old 50 is written in the field and kept.
// Emptying that field lets it follow after all.
it.each([
  { typed: {}, shown: ['', '50'], own: undefined },
  { typed: { 'سعر البيع (د.ل)': '2.2' }, shown: ['50', '55'], own: 50_000 },
  { typed: { 'سعر البيع (د.ل)': '2.2', 'سعرها (د.ل)': '' }, shown: ['', '55'], own: undefined },
])('sells a sack for what it did until he types otherwise, and as the form shows: $typed', async (each) => {
  const { typed, shown, own } = each
  await openTestBusiness({
    catalog: [aProduct({ unit: 'كيس', stock: 20, costPrice: 40_000, salePrice: 50_000 })],
    settings: { modules: ['stock', 'packs'] },
  })
  await renderAsync(<EditProduct id={rice.id} />)
  await typeUnit('كغ')
  await type('كم كغ في الكيس؟', '25')
  for (const [label, text] of Object.entries(typed)) await type(label, text)
  const { value, placeholder } = screen.getByLabelText('سعرها (د.ل)').props
  expect([value, placeholder]).toEqual(shown)
  await save()
  expect(productNow(rice.id)?.packs).toEqual([{ unit: 'كيس', per: 25, price: own }])
})

// A piece gets 100 / 12, rounded to 8.333. Multiplied back, that would be 99.996 for the carton.
// The carton therefore keeps the 100 as a price of its own.
it('sells a carton for what it did that he had begun as a pack of itself', async () => {
  await openTestBusiness({
    catalog: [aProduct({ unit: 'كرتونة', stock: 5, costPrice: 80_000, salePrice: 100_000 })],
    settings: { modules: ['stock', 'packs'] },
  })
  await renderAsync(<EditProduct id={rice.id} />)
  await addBox('', 'كرتونة', '12', 'كرتونة')
  await typeUnit('حبة')
  expect(screen.getByLabelText('سعرها (د.ل)')).toHaveProp('placeholder', '100')
  await save()
  const packs = [{ unit: 'كرتونة', per: 12, price: 100_000 }]
  expect(productNow(rice.id)).toMatchObject({ salePrice: 8_333, packs })
})

// The price of 120 belonged to a carton of four. When a piece then gets 35, the carton goes on at
// 120 and doesn't rise to 140, and the hint that it follows the unit has to go, since it no longer
// does.
it('sells a carton for what it did where he had counted pieces, and prices one of them now', async () => {
  await openTestBusiness({
    catalog: [aProduct({ unit: 'حبة', stock: 20, costPrice: 0, salePrice: 120_000 })],
    settings: { modules: ['stock', 'packs'] },
  })
  await renderAsync(<EditProduct id={rice.id} />)
  await addBox('', 'كرتونة', '4')
  const followsUnit = 'إن تُرك فارغًا: سعر الوحدة × العدد.'
  expect(screen.getByText(followsUnit)).toBeVisible()
  await fireEventAsync.press(screen.getByRole('radio', { name: '20 حبة' }))
  await priceIsOf('كرتونة')
  await type('سعر البيع (د.ل)', '35')
  expect(screen.queryByText(followsUnit)).toBeNull()
  expect(screen.getByLabelText('سعرها (د.ل)')).toHaveProp('placeholder', '120')
  await save()
  const packs = [{ unit: 'كرتونة', per: 4, price: 120_000 }]
  expect(productNow(rice.id)).toMatchObject({ salePrice: 35_000, packs })
})

// A piece at 1.15 makes 23 for a box of 20. Typing 23 for one piece is therefore probably the new
// price of the box, and the question has to name the price in doubt, be it the sale price or the
// wholesale one.
it.each([
  { label: 'سعر البيع (د.ل)', says: 'السعر 23' },
  { label: 'سعر الجملة (د.ل)', says: 'وسعر الجملة 23' },
])('asks whether $label of a box that is typed for one piece is meant so', async ({ label, says }) => {
  const packs = [{ unit: 'علبة', per: 20, price: 22_000 }]
  await openTestBusiness({
    catalog: [aProduct({ unit: 'حبة', costPrice: 800, salePrice: 1_150, packs })],
    settings: { wholesalePrices: true },
  })
  await renderAsync(<EditProduct id={rice.id} />)
  await type(label, '23')
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  const asked = openAlerts().at(-1)
  expect(asked?.title).toBe('السعر والتكلفة لكل «حبة»؟')
  expect(asked?.message).toContain(says)
})

// A new price is doubted when it is near what the whole pack sold for: 8.5 × 3.9 is about 33, so
// 35 for a metre is asked about, and 10 isn't. The carton sold for 96, so 100 and 120 are in
// doubt, but 50 in place of 40 is an ordinary rise.
it.each([
  { typed: '35', of: 'طول', per: 3.9, salePrice: 8_500, asks: true },
  { typed: '10', of: 'طول', per: 3.9, salePrice: 8_500, asks: false },
  { typed: '134', of: 'لوح', per: 2.98, salePrice: 45_000, asks: true },
  { typed: '100', of: 'كرتونة', per: 2.4, salePrice: 40_000, price: 96_000, asks: true },
  { typed: '120', of: 'كرتونة', per: 2.4, salePrice: 40_000, price: 96_000, asks: true },
  { typed: '50', of: 'كرتونة', per: 2.4, salePrice: 40_000, price: 96_000, asks: false },
])(
  'asks whether a new price that a whole $of has mostly sold for is that of a metre: $typed',
  async (each) => {
    const { typed, of: unit, per, salePrice, price, asks } = each
    const packs = [{ unit, per, ...(price && { price }) }]
    await openTestBusiness({ catalog: [aProduct({ unit: 'متر', costPrice: 5_000, salePrice, packs })] })
    await renderAsync(<EditProduct id={rice.id} />)
    await type('سعر البيع (د.ل)', typed)
    await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
    // Comparing the whole list also shows that no other question comes up.
    expect(openAlerts().map(({ title }) => title)).toEqual(asks ? ['السعر والتكلفة لكل «متر»؟'] : [])
  },
)

// The cost of 220 beside a price of 5 was stored before, and nobody has touched it. It matters
// now, because the goods that are found would be valued at that cost.
it('asks of what its cost is where more is found of goods that seem to cost far more than they sell for', async () => {
  await openTestBusiness({ catalog: [aProduct({ unit: 'كغ', costPrice: 220_000, salePrice: 5_000 })] })
  await seed({ stockMoves: [aStockMove({ productId: rice.id, invoiceId: 'sale', qty: -2 })] })
  await renderAsync(<EditProduct id={rice.id} />)
  await type('الكمية الآن', '500')
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  expect(openAlerts().at(-1)?.title).toBe('السعر والتكلفة لكل «كغ»؟')
})

// A box of 40 pieces that cost 1 each costs 40, so 60 is a likely price for the box but not for a
// piece. The quantity is clearly in pieces, which says nothing about the stored price.
it('asks whether a price that pays for a whole box is that of the pieces typed beside it', async () => {
  await openTestBusiness({
    catalog: [aProduct({ unit: undefined, stock: 0, salePrice: 60_000 })],
    settings: { modules: ['stock', 'packs'] },
  })
  await renderAsync(<EditProduct id={rice.id} />)
  await addBox('')
  await type('الكمية الآن', '200')
  await type('التكلفة (د.ل)', '1')
  await fireEventAsync.press(screen.getByRole('radio', { name: '200 حبة' }))
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  expect(openAlerts().at(-1)?.title).toBe('السعر والتكلفة لكل «حبة»؟')
})

// The label with 628222 is on the carton. When the unit becomes the piece, that barcode moves to
// the new pack, and the one typed afterwards belongs to the piece. Adding a second pack must not
// disturb either.
it('leaves the barcode of a carton on the carton, whatever he types once it is counted by the piece', async () => {
  const cups = aProduct({ unit: 'كرتونة', costPrice: 31_000, salePrice: 40_000, barcode: '628222' })
  await openTestBusiness({ catalog: [cups] })
  await renderAsync(<EditProduct id={rice.id} />)
  await typeUnit('حبة')
  await type('كم حبة في الكرتونة؟', '12')
  expect(screen.getByLabelText('باركود العبوة')).toHaveDisplayValue('628222')
  await type('الباركود', '628111')
  await fireEventAsync.press(screen.getByRole('button', { name: 'أضف عبوة' }))
  // The carton already takes the first row, so the fields of the new pack are the second ones.
  const [, name] = screen.getAllByLabelText('اسم العبوة')
  const [, size] = screen.getAllByLabelText('عدد «حبة» فيها')
  if (name) await fireEventAsync.changeText(name, 'علبة')
  if (size) await fireEventAsync.changeText(size, '6')
  await save()
  expect(productNow(rice.id)).toMatchObject({
    barcode: '628111',
    packs: [
      { unit: 'كرتونة', per: 12, price: 40_000, barcode: '628222' },
      { unit: 'علبة', per: 6 },
    ],
  })
})

// Scanning has to sell what the price was for. If 24 was the price of the box, the barcode goes to
// the box and the product has none of its own. If it was that of a piece, it stays on the product
// and no pack is found by it.
it.each([
  { goods: 'stored', priced: 'حبة', sells: undefined },
  { goods: 'stored', priced: 'علبة', sells: 'علبة' },
  { goods: 'new', priced: 'حبة', sells: undefined },
  { goods: 'new', priced: 'علبة', sells: 'علبة' },
])('sells by the barcode of $goods goods what he had priced: a $priced', async ({ goods, priced, sells }) => {
  const stored = { unit: 'حبة', stock: 10, costPrice: 0, salePrice: 24_000, barcode: '622' }
  await openTestBusiness({
    catalog: goods === 'stored' ? [aProduct(stored)] : [],
    settings: { modules: ['stock', 'packs'] },
  })
  await renderAsync(
    goods === 'stored' ? <EditProduct id={rice.id} /> : <ProductEditor key="new" barcode="622" />,
  )
  if (goods === 'new') {
    const typed = { 'اسم الصنف': 'بنادول', 'سعر البيع (د.ل)': '24', 'الكمية الآن': '10' }
    for (const [label, text] of Object.entries(typed)) await type(label, text)
  }
  await addBox('', 'علبة', '3')
  await fireEventAsync.press(screen.getByRole('radio', { name: '10 علبة' }))
  await fireEventAsync.press(screen.getByRole('radio', { name: priced }))
  await save()
  const { catalog } = getData()
  expect(findPackByBarcode(catalog, '622')?.pack.unit).toBe(sells)
  expect(catalog?.[0]?.barcode).toBe(sells ? undefined : '622')
})

// The barcode moves from the product to the carton as the unit changes. Emptying the field there
// must remove it for good, and not bring it back from the stored product.
it('removes the barcode of a carton that he has emptied while it came to be counted by the piece', async () => {
  await openTestBusiness({ catalog: [aProduct({ unit: 'كرتونة', barcode: '628222' })] })
  await renderAsync(<EditProduct id={rice.id} />)
  await typeUnit('حبة')
  await type('كم حبة في الكرتونة؟', '12')
  await type('باركود العبوة', '')
  await save()
  expect(productNow(rice.id)?.packs).toMatchObject([{ unit: 'كرتونة', per: 12 }])
  expect(findPackByBarcode(getData().catalog, '628222')).toBeNull()
})

// Unit and pack change places, and each barcode goes along with what it is printed on. In the
// first row the size is known from the pack, so 60 pieces are 5 cartons at 6. In the second it has
// to be asked, since there is neither a pack nor a cost to tell it.
it.each([
  {
    goods: 'pieces that had no unit become the carton that was a pack',
    product: {
      ...{ stock: 60, costPrice: 500, salePrice: 1_000, barcode: '111' },
      packs: [{ unit: 'كرتونة', per: 12, price: 10_000, barcode: '444' }],
    },
    unit: 'كرتونة',
    size: '12',
    saved: { stock: 5, costPrice: 6_000, salePrice: 10_000, barcode: '444' },
    scanned: { unit: 'حبة', per: 1 / 12, price: 1_000, barcode: '111' },
  },
  {
    goods: 'cartons without a cost become pieces',
    product: { unit: 'كرتونة', stock: 5, costPrice: 0, salePrice: 50_000, barcode: '200' },
    unit: 'حبة',
    size: '',
    saved: { stock: 60, costPrice: 0, salePrice: 4_167 },
    scanned: { unit: 'كرتونة', per: 12, price: 50_000, barcode: '200' },
  },
])('sells by each barcode what it did where $goods', async ({ product, unit, size, saved, scanned }) => {
  await openTestBusiness({ catalog: [aProduct(product)] })
  await renderAsync(<EditProduct id={rice.id} />)
  await typeUnit(unit)
  expect(screen.getByLabelText('كم حبة في الكرتونة؟')).toHaveDisplayValue(size)
  if (!size) {
    await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
    expect(productNow(rice.id)?.unit).toBe(product.unit)
    await type('كم حبة في الكرتونة؟', '12')
  }
  await save()
  expect(productNow(rice.id)).toMatchObject({ unit, ...saved })
  const pack = findPackByBarcode(getData().catalog, scanned.barcode)?.pack
  // A twelfth has no exact value in floating point, so the size is compared to five decimals.
  expect(pack).toEqual({ ...scanned, per: expect.closeTo(scanned.per, 5) })
})

// Nine cartons are 108 pieces. Eight could be cartons that are left, typed before the unit was
// changed, and so could a cost of 45 in place of 3.5. The form names both figures beside those
// that it expects.
it.each([
  { typed: { 'الكمية الآن': '8' }, question: '8 حبة بدل 108؟' },
  {
    typed: { 'الكمية الآن': '8', 'التكلفة (د.ل)': '45' },
    question: '8 حبة بدل 108، والتكلفة 45 بدل 3.5؟',
  },
])('asks whether figures that may be those of cartons are meant of pieces', async ({ typed, question }) => {
  await openTestBusiness({
    catalog: [aProduct({ unit: 'كرتونة', stock: 9, costPrice: 42_000, salePrice: 60_000 })],
  })
  await renderAsync(<EditProduct id={rice.id} />)
  for (const [label, text] of Object.entries(typed)) await type(label, text)
  await typeUnit('حبة')
  await type('كم حبة في الكرتونة؟', '12')
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  const [asked] = openAlerts()
  expect(asked?.title).toBe(question)
  // The first button goes back to the form with nothing saved, so the figures can be corrected.
  await act(async () => asked?.answer(asked.buttons[0]))
  expect(productNow(rice.id)).toMatchObject({ unit: 'كرتونة', stock: 9 })
  await type('الكمية الآن', '105')
  await type('التكلفة (د.ل)', '3.5')
  await save()
  expect(productNow(rice.id)).toMatchObject({ unit: 'حبة', stock: 105, costPrice: 3_500 })
})

// Cost and price are the same for both units, so what was called a carton had been a can from the
// beginning. The stock must stay 47 and not become 564. In the first row the typed figures say so,
// and in the second the user is asked.
it.each([
  { typed: { 'سعر البيع (د.ل)': '16', 'التكلفة (د.ل)': '12', 'الكمية الآن': '47' } },
  { typed: { 'سعر البيع (د.ل)': '16' }, says: '47 حبة' },
])('takes a carton for a can all along that costs and sells for as much: $typed', async ({ typed, says }) => {
  await openTestBusiness({ catalog: [] })
  const figures = { salePrice: 16_000, costPrice: 12_000, stock: 50, trackStock: true }
  await saveProduct({ id: rice.id, name: 'لاكيه', unit: 'كرتونة', ...figures })
  const items = [anInvoiceLine({ productId: rice.id, qty: 3, unitPrice: 16_000, costAtSale: 12_000 })]
  await saveInvoice(anInvoiceInput({ items }))
  await renderAsync(<EditProduct id={rice.id} />)
  await typeUnit('حبة')
  await type('كم حبة في الكرتونة؟', '12')
  for (const [label, text] of Object.entries(typed)) await type(label, text)
  if (says) {
    await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
    expect(productNow(rice.id)?.unit).toBe('كرتونة')
    await fireEventAsync.press(screen.getByRole('radio', { name: says }))
  }
  await save()
  expect(openAlerts()).toEqual([])
  expect(productNow(rice.id)).toMatchObject({ ...figures, unit: 'حبة', stock: 47 })
  // Three sold at 16 that cost 12 bring 12, as before the change of the name.
  expect(incomeStatement(journalOfLedger(getData()), undefined, undefined).netProfit).toBe(12_000)
})

// Going back to the stored unit drops the question, and the quantity returns to 10. Then 50 in
// place of 10 and 0.4 in place of 2 both say five to a carton, so the size is filled in and the
// save has nothing to wait for.
it('asks nothing more where the figures say how many there are, nor where the unit is his own again', async () => {
  await openTestBusiness({ catalog: [{ ...rice, unit: 'كرتونة' }] })
  await renderAsync(<EditProduct id={rice.id} />)
  await typeUnit('حبة')
  await type('كم حبة في الكرتونة؟', '4')
  await typeUnit('كرتونة')
  expect(screen.queryByLabelText(/^كم /)).toBeNull()
  expect(screen.getByLabelText('الكمية الآن')).toHaveDisplayValue('10')
  await type('الكمية الآن', '50')
  await type('التكلفة (د.ل)', '0.4')
  await typeUnit('علبة')
  expect(screen.getByLabelText('كم علبة في الكرتونة؟')).toHaveDisplayValue('5')
  await save()
  expect(productNow(rice.id)).toMatchObject({ unit: 'علبة', stock: 50, costPrice: 400 })
})

// The typed 12 and 5, beside 120 at 0.5, suggest ten to a carton. While the field is being
// corrected it holds a 1 for a moment, which alone would mean that the unit was merely renamed.
// The field must not vanish at that.
it('keeps the field in which he corrects 10 to 12 by way of a 1, which alone would be another answer', async () => {
  await openTestBusiness({ catalog: [aProduct({ unit: undefined, stock: 120, costPrice: 500 })] })
  await renderAsync(<EditProduct id={rice.id} />)
  await type('الكمية الآن', '12')
  await type('التكلفة (د.ل)', '5')
  await typeUnit('كرتونة')
  expect(screen.getByLabelText('كم حبة في الكرتونة؟')).toHaveDisplayValue('10')
  for (const text of ['1', '12']) await type('كم حبة في الكرتونة؟', text)
  expect(screen.getByLabelText('كم حبة في الكرتونة؟')).toHaveDisplayValue('12')
})

// After a save that had to wait, the question takes the focus. If the user then goes on to type
// another unit, a question that appears anew must not take the focus away in the middle of the
// word.
it('leaves the focus to a unit that is typed after a save has waited for the answer', async () => {
  await openTestBusiness({ catalog: [{ ...rice, unit: 'كرتونة' }] })
  await renderAsync(<EditProduct id={rice.id} />)
  await typeUnit('حبة')
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  expect(screen.getByLabelText('كم حبة في الكرتونة؟').props.autoFocus).toBe(true)
  await typeUnit('وحدة أخرى…')
  // The sheet may still be closing, and has the same label.
  await fireEventAsync.changeText(screen.getByPlaceholderText('اكتب الوحدة'), 'ت')
  await fireEventAsync.press(screen.getByRole('radio', { name: '10 كرتونة' }))
  expect(screen.getByLabelText(/^كم /).props.autoFocus).toBe(false)
})

// Searching for a word that is itself a unit offers no way to add it. «لوح» is offered, is taken
// without the space after it, and lands in the field for a unit of one's own.
it('takes the word that he searched for, where no unit is called that', async () => {
  await openTestBusiness()
  await renderAsync(<ProductEditor barcode="" />)
  await type('اسم الصنف', 'خشب')
  await fireEventAsync.press(screen.getByRole('button', { name: /^الوحدة:/ }))
  const search = async (text: string) => fireEventAsync.changeText(screen.getByPlaceholderText('ابحث'), text)
  await search('متر')
  expect(screen.getByRole('button', { name: 'متر مكعب' })).toBeVisible()
  expect(screen.queryByRole('button', { name: /^أضف «/ })).toBeNull()
  await search('لوح ')
  await fireEventAsync.press(screen.getByRole('button', { name: 'أضف «لوح»' }))
  expect(screen.getByPlaceholderText('اكتب الوحدة')).toHaveDisplayValue('لوح')
  await save()
  expect(getData().catalog).toMatchObject([{ name: 'خشب', unit: 'لوح' }])
})

// The same unit with a space at its end is one option and not two. The second search looks for a
// unit typed with another spelling, which has to be offered once as well.
it('offers a unit that was typed for another product, once', async () => {
  const units = ['شكارة', 'شكارة ', 'كرتون']
  await openTestBusiness({ catalog: units.map((unit, at) => aProduct({ id: `${at}`, unit })) })
  await renderAsync(<ProductEditor barcode="" />)
  await fireEventAsync.press(screen.getByRole('button', { name: /^الوحدة:/ }))
  await fireEventAsync.changeText(screen.getByPlaceholderText('ابحث'), 'كار')
  expect(screen.getAllByRole('button', { name: /^شكارة/ })).toHaveLength(1)
  await fireEventAsync.changeText(screen.getByPlaceholderText('ابحث'), 'كرتون')
  expect(screen.getAllByRole('button', { name: /^كرتون/ })).toHaveLength(1)
})

// The books are closed through today, so the adjustment is refused. The form must stay open with
// the 4 in it, or the user would have to type it again.
it('keeps what was typed when the books refuse', async () => {
  await openTestBusiness({ catalog: [rice], settings: { booksClosedThrough: isoDay() } })
  await renderAsync(<EditProduct id={rice.id} />)
  await type('الكمية الآن', '4')
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  await waitFor(() => expect(openAlerts()).toMatchObject([{ title: 'لا يمكن ذلك' }]))
  expect(screen.getByLabelText('الكمية الآن')).toHaveDisplayValue('4')
  expect(left).not.toHaveBeenCalled()
})

// Both presses happen in one act, before the form can render again, so a button that is disabled
// by state alone would come too late. The price is typed in Arabic digits with the Arabic decimal
// sign.
it('makes a scanned product once for a double tap, for whoever may not see its cost too', async () => {
  await openTestBusiness()
  await continueAs('cashier', { grants: { manageCatalogue: true, seeCost: false } })
  await renderAsync(<ProductEditor barcode="622" />)
  expect(screen.queryByLabelText(/^التكلفة/)).toBeNull()
  await type('اسم الصنف', 'شاي')
  await type('سعر البيع (د.ل)', '٢٫٥')
  await type('الكمية الآن', '5')
  const button = screen.getByRole('button', { name: 'حفظ' })
  await act(async () => {
    fireEvent.press(button)
    fireEvent.press(button)
  })
  await waitFor(() => expect(left).toHaveBeenCalled())
  // The cost is stored as 0 for a cashier who has no field for it. The first stock is part of the
  // product itself, so no move is expected.
  expect(getData().catalog).toMatchObject([
    { name: 'شاي', barcode: '622', salePrice: 2_500, costPrice: 0, stock: 5, trackStock: true },
  ])
  expect(getData().stockMoves).toEqual([])
})

// Both sides changed the recipe, and the two are joined line by line. Flour was typed here and
// stays 0.7. Oil, sugar, the yield and the removal of salt come from the other phone, because
// nobody touched them here. The extra cost is typed after that and is kept too.
it('keeps what another phone changed in the recipe while it was typed here', async () => {
  const goods = ['flour', 'oil', 'salt', 'sugar'].map((id) => aProduct({ id, name: id, unit: 'كغ' }))
  const recipe = aRecipe({ flour: 0.5, oil: 0.1, salt: 0.01 })
  await openTestBusiness({ catalog: [...goods, aProduct({ id: 'bread', trackStock: false, recipe })] })
  await renderAsync(<EditProduct id="bread" />)
  await type('كمية flour', '0.7')
  const elsewhere = aRecipe({ sugar: 0.2, flour: 0.5, oil: 0.3 }, { yields: 4 })
  await act(() => saveProduct({ id: 'bread', name: 'خبز', recipe: elsewhere }))
  await type('مصاريف أخرى للوحدة (د.ل)', '0.25')
  expect(screen.getByLabelText('كمية sugar')).toHaveDisplayValue('0.2')
  await save()
  expect(productNow('bread')?.recipe).toEqual(
    aRecipe({ flour: 0.7, oil: 0.3, sugar: 0.2 }, { yields: 4, extra: 250 }),
  )
})

// The line typed here names a product that no longer exists after the merge. Its 0.7 has to pass
// to the flour, or it would be lost along with the product.
it('gives what was typed for an ingredient to the one into which another phone has merged it', async () => {
  const goods = ['flour', 'double', 'oil'].map((id) => aProduct({ id, name: id, unit: 'كغ' }))
  const recipe = aRecipe({ double: 0.5, oil: 0.1 })
  await openTestBusiness({ catalog: [...goods, aProduct({ id: 'bread', trackStock: false, recipe })] })
  await renderAsync(<EditProduct id="bread" />)
  await type('كمية double', '0.7')
  await act(() => mergeProducts('flour', 'double'))
  expect(screen.getByLabelText('كمية flour')).toHaveDisplayValue('0.7')
  await save()
  expect(productNow('bread')?.recipe).toEqual(aRecipe({ flour: 0.7, oil: 0.1 }))
})

// Here two barcodes are typed, while elsewhere the order, two prices and one name change, the tray
// is removed and a new pack is added. The renamed can is still known, and each side's changes
// survive. After a crash the same must hold for the draft that is restored.
it.each([false, true])(
  'keeps what another phone changed on the packs while one was typed here, after a crash: %s',
  async (hasCrashed) => {
    const [can, box, tray] = [
      { unit: 'علبة', per: 6, price: 5_000 },
      { unit: 'كرتونة', per: 24, price: 20_000 },
      { unit: 'صينية', per: 12 },
    ] as const
    await openTestBusiness({ catalog: [{ ...rice, packs: [can, box, tray] }] })
    const { unmountAsync } = await renderAsync(<EditProduct id={rice.id} />)
    for (const at of [0, 1]) {
      const code = screen.getAllByLabelText('باركود العبوة')[at]
      if (code) await fireEventAsync.changeText(code, `62${at}`)
    }
    // The crash is begun before the form goes away and ended after it, so that unmounting doesn't
    // clear the draft as an ordinary departure might.
    const endCrash = hasCrashed ? keepThroughCrash() : undefined
    if (hasCrashed) await unmountAsync()
    endCrash?.()
    const elsewhere = [
      { ...box, price: 25_000 },
      { ...can, unit: 'عبوة', price: 6_000 },
      { unit: 'شدة', per: 3 },
    ]
    await act(() => saveProduct({ id: rice.id, name: 'أرز', packs: elsewhere }))
    if (hasCrashed) {
      await renderAsync(<EditProduct id={rice.id} />)
      await waitFor(() => expect(openAlerts()).toHaveLength(1))
      const [question] = openAlerts()
      // The first button brings back what was typed before the crash.
      await act(async () => question?.answer(question.buttons[0]))
    }
    await save()
    // The packs stand in the order that this form had, with the new one at the end. The tray is
    // gone, as the other phone had removed it and nothing was typed for it here.
    expect(productNow(rice.id)?.packs).toEqual([
      { ...can, unit: 'عبوة', price: 6_000, barcode: '620' },
      { ...box, price: 25_000, barcode: '621' },
      { unit: 'شدة', per: 3 },
    ])
  },
)

// With 0.018 of a kilo at 93 the dish costs 1.674 and sells for 7. Typing 18, as if in grams,
// makes it 1,674, and the warning has to appear before anything is saved.
it('says beside the button that saves it that a dish costs more than its price', async () => {
  const coffee = aProduct({ id: 'coffee', name: 'بن', unit: 'كغ', costPrice: 93_000 })
  const latte = { id: 'latte', name: 'لاتيه', trackStock: false, salePrice: 7_000 }
  const dish = aProduct({ ...latte, recipe: aRecipe({ coffee: 0.018 }) })
  await openTestBusiness({ catalog: [coffee, dish] })
  await renderAsync(<EditProduct id="latte" />)
  expect(screen.queryByText(/أعلى من سعر بيعه/)).toBeNull()
  await type('كمية بن', '18')
  expect(screen.getByText(/^تكلفته 1,674 .*، أعلى من سعر بيعه/)).toBeTruthy()
})

// An ingredient without a quantity would not be stored. Each press of save therefore leads to the
// next one that lacks it, gives it the focus, and says what to do.
it('waits for the quantities of picked ingredients, which would vanish without them', async () => {
  const goods = ['دقيق', 'زيت'].map((name) => aProduct({ id: name, name, unit: 'كغ' }))
  await openTestBusiness({ catalog: [...goods, aProduct({ id: 'bread', name: 'خبز', trackStock: false })] })
  await renderAsync(<EditProduct id="bread" />)
  // Ingredients to pick are checkboxes and are found by a pattern, while the rest are buttons with
  // an exact name. It waits for them, since the sheet may not be there at once.
  const press = async (name: string | RegExp) =>
    fireEventAsync.press(await screen.findByRole(name instanceof RegExp ? 'checkbox' : 'button', { name }))
  await press('إضافة مكوّن')
  await press(/^دقيق/)
  await press(/^زيت/)
  await press('أضف إلى المكونات')

  for (const name of ['دقيق', 'زيت']) {
    await press('حفظ')
    expect(screen.getByLabelText(`كمية ${name}`).props.autoFocus).toBe(true)
    expect(screen.getByText('اكتب الكمية، أو احذف المكوّن.')).toBeVisible()
    await type(`كمية ${name}`, '2')
    expect(screen.queryByText(/^اكتب الكمية/)).toBeNull()
  }
  await save()
  expect(productNow('bread')?.recipe).toEqual(aRecipe({ دقيق: 2, زيت: 2 }))
})

// Unlike an ordinary departure, the crash leaves a draft behind. The next time the form opens it
// asks about it, and the first answer restores the 0.7.
it('has the recipe again that was typed before a crash', async () => {
  const flour = aProduct({ id: 'flour', name: 'دقيق', unit: 'كغ' })
  const bread = aProduct({ id: 'bread', name: 'خبز', trackStock: false, recipe: aRecipe({ flour: 0.5 }) })
  await openTestBusiness({ catalog: [flour, bread] })
  const { unmountAsync } = await renderAsync(<EditProduct id="bread" />)
  await type('كمية دقيق', '0.7')
  const endCrash = keepThroughCrash()
  await unmountAsync()
  endCrash()

  await renderAsync(<EditProduct id="bread" />)
  await waitFor(() => expect(openAlerts()).toMatchObject([{ title: 'بقي دون حفظ' }]))
  const [question] = openAlerts()
  await act(async () => question?.answer(question.buttons[0]))
  expect(screen.getByLabelText('كمية دقيق')).toHaveDisplayValue('0.7')
  await save()
  expect(productNow('bread')?.recipe?.lines).toMatchObject([{ productId: 'flour', qty: 0.7 }])
})

// One press saves three things in order: the recipe, the counted 7, and then the run. The 200
// loaves take 0.6 of flour each, which is 120 of the 200, and come on top of the 7. With the old
// recipe 100 would be left.
it('records a production run that was typed along with the recipe that it follows, and asks before it is lost', async () => {
  const bread = aProduct({ id: 'bread', name: 'خبز', stock: 0, recipe: aRecipe({ flour: 0.5 }) })
  await openTestBusiness({ catalog: [aProduct({ id: 'flour', name: 'دقيق', stock: 200 }), bread] })
  await renderAsync(<EditProduct id="bread" />)
  await fireEventAsync.press(screen.getByRole('button', { name: 'تسجيل إنتاج' }))
  // Opening the run is not yet something to lose. The question before leaving is called for once a
  // quantity is typed.
  expect(leaving.useLeaveQuestion).toHaveBeenLastCalledWith(false)
  await type('الكمية المصنوعة', '200')
  expect(leaving.useLeaveQuestion).toHaveBeenLastCalledWith(true)
  await type('كمية دقيق', '0.6')
  await type('الكمية الآن', '7')
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ وتسجيل الإنتاج' }))
  await waitFor(() => expect(left).toHaveBeenCalledTimes(1))
  expect([productNow('bread')?.stock, productNow('flour')?.stock]).toEqual([207, 80])
})

// Three loaves were sold while none were counted, and the two made now might be among them. The
// answer says that they are others, so both stay in stock, and the flour pays for all five: 200 -
// 3 - 2 = 195.
it('waits with a run until he says whether it had been sold before', async () => {
  const bread = { id: 'bread', name: 'خبز', salePrice: 1_000, trackStock: false, stock: 0 }
  await openTestBusiness({
    catalog: [aProduct({ id: 'flour', stock: 200 }), aProduct({ ...bread, recipe: aRecipe({ flour: 1 }) })],
  })
  const items = [anInvoiceLine({ productId: 'bread', qty: 3 })]
  await saveInvoice(anInvoiceInput({ date: isoDay(), items }))
  await renderAsync(<EditProduct id="bread" />)
  await fireEventAsync.press(screen.getByRole('button', { name: 'تسجيل إنتاج' }))
  await type('الكمية المصنوعة', '2')
  const press = () => fireEventAsync.press(screen.getByRole('button', { name: 'حفظ وتسجيل الإنتاج' }))
  await press()
  expect(screen.getByText(/^اختر أولًا/)).toBeOnTheScreen()
  await fireEventAsync.press(screen.getByRole('radio', { name: 'لا، هذه غيرها' }))
  await press()
  await waitFor(() => expect(left).toHaveBeenCalledTimes(1))
  expect([productNow('bread')?.stock, productNow('flour')?.stock]).toEqual([2, 195])
})

// The product is saved when the run fails, and a second press must not save it again. One loaf
// goes in between. The result is 72 - 1 + 24, as the two typed cartons of 12 now count as pieces;
// writing 72 once more would bring that loaf back.
it('leaves only the run to save where that alone is refused, in the unit that is counted by then', async () => {
  const bread = { id: 'bread', name: 'خبز', unit: 'كرتونة', stock: 5, recipe: aRecipe({ flour: 0.5 }) }
  await openTestBusiness({ catalog: [aProduct({ id: 'flour', name: 'دقيق', stock: 200 }), aProduct(bread)] })
  // Fails once and then works again, so the second press reaches the real function.
  jest.spyOn(runs, 'saveProduction').mockRejectedValueOnce(new LedgerRefusal('الفترة مقفلة.'))
  await renderAsync(<EditProduct id="bread" />)
  await fireEventAsync.press(screen.getByRole('button', { name: 'تسجيل إنتاج' }))
  await fireEventAsync.changeText(screen.getByLabelText(/^الكمية المصنوعة/), '2')
  await type('الكمية الآن', '6')
  await typeUnit('حبة')
  await type('كم حبة في الكرتونة؟', '12')
  await type('الكمية الآن', '72')
  const press = () => fireEventAsync.press(screen.getByRole('button', { name: 'حفظ وتسجيل الإنتاج' }))
  await press()
  await waitFor(() => expect(openAlerts()).toMatchObject([{ message: 'الفترة مقفلة.' }]))
  await act(() => adjustStock('bread', -1))
  await press()
  await waitFor(() => expect(left).toHaveBeenCalledTimes(1))
  expect(productNow('bread')).toMatchObject({ unit: 'حبة', stock: 72 - 1 + 24 })
})

// Ten were sold at 4 before any cost was known, so they show 40 of profit. If the cost of 2 held
// for them too, 20 of that goes. Nobody is asked where the cost is left empty, and a cashier isn't
// asked even if he may see costs.
it.each([
  { who: 'the owner', grants: undefined, cost: '2', said: /^نعم/, profit: 20_000 },
  { who: 'an owner for whose goods it is new', grants: undefined, cost: '2', said: 'لا', profit: 40_000 },
  { who: 'nobody who leaves it open', grants: undefined, cost: '', said: undefined, profit: 40_000 },
  { who: 'no cashier', grants: { seeCost: true }, cost: '2', said: undefined, profit: 40_000 },
])('asks $who whether earlier sales had cost the same', async ({ grants, cost, said, profit }) => {
  await openTestBusiness()
  const id = await saveProduct({ name: 'فرشاة', salePrice: 4_000, stock: 60, trackStock: true })
  const items = [anInvoiceLine({ productId: id, qty: 10, unitPrice: 4_000, costAtSale: undefined })]
  await saveInvoice(anInvoiceInput({ items }))
  if (grants) await continueAs('cashier', { grants })
  await renderAsync(<EditProduct id={id} />)
  await type('سعر البيع (د.ل)', '5')
  await type('التكلفة (د.ل)', cost)
  // The save is finished before the question comes, so this answer concerns the earlier sales and
  // not the product.
  await save()
  const [question] = openAlerts()
  // Where nobody is to be asked, `said` is undefined and so is the list of buttons.
  expect(question?.buttons.map(({ text }) => text)).toEqual(said && ['لا', 'نعم، طبّق التكلفة'])
  const answer = question?.buttons.find(({ text }) => text.match(said ?? ''))
  await act(async () => question?.answer(answer))
  await waitFor(() => expect(useProductFile.read(id)?.profit).toBe(profit))
  // With the cost applied to the ten sold, the 50 that are left stand at 2 each, which is 100.
  if (profit === 20_000) expect(balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory)).toBe(100_000)
})
