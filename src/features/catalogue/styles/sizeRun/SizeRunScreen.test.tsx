/*
 * Follows goods received by size from the screen into the books, either saved there or carried on
 * in a purchase bill. Every test starts from three colours of one size, two of which were counted
 * above their recorded stock. The tests type quantities by label, press the buttons by name and
 * then read the store once the writes are answered. Money is typed in whole units and stored a
 * thousand times larger, so 8 becomes 8_000.
 */
import { act, fireEventAsync, renderAsync, screen, waitFor } from '@testing-library/react-native'
import { router } from 'expo-router'

import { saveCount } from '@/books/stock/adjustments'
import { expectStockToHold } from '@/books/stock/testing/laws'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { aStyle } from '@/core/catalogue/testing/fixtures'
import { ACCOUNT } from '@/core/money/chart'
import { stockValue } from '@/core/reports/stockFigures'
import { aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { PURCHASE_DRAFT } from '@/features/purchases/editor/formDraft'
import { NewPurchase } from '@/features/purchases/editor/NewPurchase'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness, seed, writesAnswered } from '@/store/testing/testBusiness'
import { findDrafts } from '@/store/writes/drafts'
import * as leaving from '@/ui/page/useLeaveQuestion'
import { SizeRunScreen } from './SizeRunScreen'

// It asks the navigation, and there is none around a single screen.
jest.spyOn(leaving, 'useLeaveQuestion').mockReturnValue((leave) => leave())

const COST = 60_000
/**
 * Each colour is also the id of its product, so the same word finds the field, the stored row and
 * the bill's item.
 */
const colours = ['أسود', 'أحمر', 'أبيض']
const [black = '', red = ''] = colours

const press = (name: string | RegExp) => fireEventAsync.press(screen.getByRole('button', { name }))
const type = (label: string, text: string) => fireEventAsync.changeText(screen.getByLabelText(label), text)
/**
 * The name is typed into the search, and the row offering a new supplier is awaited, as it comes
 * after the typing.
 */
async function chooseNewSupplier(name: string) {
  await press(/^المورّد: /)
  await fireEventAsync.changeText(screen.getByPlaceholderText('ابحث بالاسم أو رقم الهاتف'), name)
  await fireEventAsync.press(await screen.findByText('مورّد جديد، يُفتح له حساب عند الحفظ'))
}

/**
 * Throws when there is no such switch, so a test that expects none has to query for it instead.
 */
const question = () => screen.getByRole('switch', { name: 'عددتها من قبل' })

/**
 * Gathers what a receipt may disturb: which items were marked as found by a count, the stock, its
 * worth and the surplus booked from counting. It reads the first purchase only, so it suits tests
 * that save one.
 */
function standing() {
  const { catalog, purchases } = getData()
  const balances = balancesOf(journalOfLedger(getData()))
  return {
    found: purchases?.[0]?.items.map(({ foundAt }) => foundAt !== undefined),
    stock: colours.map((id) => storedRow('catalog', id)?.stock),
    worth: stockValue(catalog),
    surplus: 0 - (balances.get(ACCOUNT.inventoryLoss) ?? 0),
  }
}

beforeEach(async () => {
  jest.spyOn(router, 'canGoBack').mockReturnValue(true)
  jest.spyOn(router, 'back').mockImplementation()
  const variants = colours.map((colour) => ({ productId: colour, size: 'S', colour }))
  await openTestBusiness({
    catalog: colours.map((id, at) => aProduct({ id, stock: 3 - at, costPrice: COST })),
    styles: [aStyle({ sizes: ['S'], colours, variants })],
  })
  // The stock starts as 3, 2 and 1. Counting 6 and 4 finds 3 and 2 more than recorded, a surplus
  // of 5 pieces, while the third is never counted.
  await saveCount([
    { productId: black, counted: 6 },
    { productId: red, counted: 4 },
  ])
})

it('opens the account of a new supplier, who is owed what the last bill asked for such goods', async () => {
  // The two costs differ on purpose. The supplier is owed the 55_000 billed and not the 60_000
  // landed, so two pieces come to 110_000.
  const items = [aPurchaseItem({ productId: 'أبيض', unitCost: 55_000, landedUnitCost: COST })]
  await seed({ purchases: [aPurchase({ items })] })
  await renderAsync(<SizeRunScreen styleId="style" />)
  await type('S أبيض', '2')
  await chooseNewSupplier('شركة إزمير')
  await press('على الحساب')
  await press('سجّل الوارد')
  await act(writesAnswered)
  const [supplier, ...others] = getData().suppliers ?? []
  expect([supplier, others]).toMatchObject([{ name: 'شركة إزمير' }, []])
  const saved = getData().purchases?.find(({ id }) => id !== 'purchase')
  expect(saved).toMatchObject({ supplierId: supplier?.id, total: 110_000, paid: 0 })
})

describe('without a typed price', () => {
  // Gives one colour another cost than the rest, so that a single cost used for all would show.
  beforeEach(() => seed({ catalog: [aProduct({ id: red, stock: 1, costPrice: 170_000 })] }))

  it('receives each size at its own last cost', async () => {
    await renderAsync(<SizeRunScreen styleId="style" />)
    await type('S أسود', '2')
    await type('S أحمر', '2')
    // Two pieces at 60_000 and two at 170_000 make 460_000. With no supplier chosen, it is paid in
    // full.
    expect(screen.getByText(/460/)).toBeTruthy()
    await press('سجّل الوارد')
    await act(writesAnswered)
    const items = [
      { productId: black, unitCost: COST },
      { productId: red, unitCost: 170_000 },
    ]
    expect(getData().purchases).toMatchObject([{ items, total: 460_000, paid: 460_000 }])
  })

  it('goes on in the bill with the same costs', async () => {
    // An empty price is passed on as it is; the default of 8 would step in only for `undefined`.
    await goOnInBill('')
    await press('حفظ')
    await act(writesAnswered)
    expect(getData().purchases).toMatchObject([{ items: [{ productId: 'أبيض', unitCost: COST }] }])
  })

  it('asks for that of a size which never had any', async () => {
    // A cost of 0 counts as none, so the save is held back and the purchases stay empty, though
    // the other size has its cost.
    await seed({ catalog: [aProduct({ id: red, stock: 0, costPrice: 0 })] })
    await renderAsync(<SizeRunScreen styleId="style" />)
    await type('S أسود', '2')
    await type('S أحمر', '2')
    await press('سجّل الوارد')
    expect(screen.getByText(/^بعض هذه المقاسات بلا تكلفة سابقة/)).toBeTruthy()
    expect(getData().purchases).toEqual([])
  })
})

/** Two pieces, without a supplier. */
async function goOnInBill(price = '8'): Promise<void> {
  // The route is not really followed. The call is caught, and its params are what the bill is
  // opened with further down.
  const replace = jest.spyOn(router, 'replace').mockImplementation()
  const run = await renderAsync(<SizeRunScreen styleId="style" />)
  await type('S أبيض', '2')
  await type('سعر القطعة', price)
  await press(/أكملها في فاتورة شراء$/)
  // The first screen is taken down before the bill is drawn, as replacing the route would do.
  await run.unmountAsync()

  await renderAsync(<NewPurchase {...Object(replace.mock.lastCall?.[0]).params} />)
}

it('goes on without a supplier in the bill, whatever is added there', async () => {
  // The added product has a supplier of its own, which must not slip into a bill begun without
  // one.
  const tea = aProduct({ id: 'tea', name: 'شاي', supplierId: 'supplier' })
  await seed({ catalog: [tea], suppliers: [aSupplier({ id: 'supplier', name: 'شركة إزمير' })] })
  await goOnInBill()
  for (const name of ['صنف آخر', /^شاي/, 'أضف إلى الفاتورة'])
    await fireEventAsync.press(await screen.findByRole('button', { name }))
  expect(screen.getByLabelText('سعر الشراء، شاي')).toBeOnTheScreen()
  expect(screen.queryByText('شركة إزمير')).toBeNull()
})

it('lets the bill owe whichever supplier is only chosen there', async () => {
  await goOnInBill()
  await chooseNewSupplier('شركة إزمير')
  await press('حفظ')
  await act(writesAnswered)
  // Two pieces at 8_000 make 16_000. Choosing the supplier in the bill is enough to leave it
  // unpaid, with no press on the account button.
  expect(getData().purchases).toMatchObject([{ supplierName: 'شركة إزمير', total: 16_000, paid: 0 }])
})

it('hands a delivery from abroad over to the bill, where its currency and freight are typed', async () => {
  const replace = jest.spyOn(router, 'replace').mockImplementation()
  const run = await renderAsync(<SizeRunScreen styleId="style" />)
  await type('S أبيض', '2')
  await type('S أسود', '3')
  await type('سعر القطعة', '8')
  await chooseNewSupplier('شركة إزمير')
  await press('على الحساب')
  await press(/أكملها في فاتورة شراء$/)
  // The route carries a key to what was begun and not the goods themselves, so any string will do.
  const bill = { pathname: '/purchase', params: { begun: expect.any(String) } }
  expect(replace).toHaveBeenCalledWith(bill)
  await run.unmountAsync()

  await renderAsync(<NewPurchase {...Object(replace.mock.lastCall?.[0]).params} />)
  // It would outlive the app.
  await waitFor(async () => expect(await findDrafts(PURCHASE_DRAFT.kind)).toHaveLength(1), { timeout: 5_000 })
  await press(/^عملة الفاتورة/)
  await press(/^دولار/)
  await fireEventAsync.changeText(screen.getByPlaceholderText('سعر الصرف'), '5')
  await press('شحن')
  await type('مبلغ شحن', '10')
  await press('حفظ')
  await act(writesAnswered)
  // Five pieces at 8_000 are 40_000 in the foreign currency. At a rate of 5 that is 200_000, and
  // the freight of 10_000 makes 210_000.
  const billed = { currency: 'USD', supplierName: 'شركة إزمير', owedForeign: 40_000, total: 210_000, paid: 0 }
  // The freight is spread over the goods: 210_000 over five pieces is 42_000 each, while the unit
  // cost stays in the bill's currency. The items follow the order of the colours, not that of the
  // typing.
  const goods = [black, 'أبيض'].map((productId) => ({ productId, unitCost: 8_000, landedUnitCost: 42_000 }))
  expect(getData().purchases).toMatchObject([{ ...billed, items: goods }])
})

// If the goods were there when counted, receiving 3 and 2 explains the surplus of 5 away and the
// counts of 6 and 4 stand. If not, they come on top, making 9 and 6, and the surplus stays. The
// third was not counted, so its 4 are added to 1 either way.
it.each([
  { isFound: true, found: [true, true, false], stock: [6, 4, 5], surplus: 0 },
  { isFound: false, found: [false, false, false], stock: [9, 6, 5], surplus: 5 },
])('leaves the sizes as they were counted if their goods were there: $isFound', async (given) => {
  const { isFound, found, stock, surplus } = given
  await renderAsync(<SizeRunScreen styleId="style" />)
  await type('S أبيض', '4')
  // Only the uncounted colour has a quantity so far, so there is nothing to ask.
  expect(screen.queryByRole('switch')).toBeNull()
  await type('S أسود', '3')
  await type('S أحمر', '2')
  await press(/^التاريخ/)
  await press('أمس')
  // With the date before the count, the goods are taken to have been on the shelf, so the other
  // case has to switch it off.
  expect(question()).toBeChecked()
  expect(screen.getByText(/^كانت على الرف حين عددته \(اليوم\).*أسود.*أحمر/)).toBeTruthy()
  if (!isFound) await fireEventAsync.press(question())

  await press('سجّل الوارد')
  await act(writesAnswered)
  // Stock is worth its pieces at one cost, 15 × 60_000 = 900_000 in the first case and 20 × 60_000
  // = 1_200_000 in the second.
  const worth = sumOf(stock, (pieces) => pieces * COST)
  expect(standing()).toEqual({ found, stock, worth, surplus: surplus * COST })
  await expectStockToHold()
})

it('waits until he says whether sizes were counted that came in about the same number', async () => {
  // Here neither answer is presumed: the choice comes as radio buttons, and saving writes nothing
  // until one is pressed.
  await saveCount([{ productId: black, counted: 12 }], addDays(isoDay(), -1))
  await renderAsync(<SizeRunScreen styleId="style" />)
  await type('S أسود', '5')
  await press('سجّل الوارد')
  await act(writesAnswered)
  expect(getData().purchases).toEqual([])
  expect(screen.getByText(/^اختر أولًا/)).toBeOnTheScreen()
  await fireEventAsync.press(screen.getByRole('radio', { name: /^لا/ }))
  await press('سجّل الوارد')
  await act(writesAnswered)
  // The answer was no, so the 5 come on top of the 12 counted and make 17. The other two keep
  // their 4 and 1.
  expect(standing()).toMatchObject({ found: [false], stock: [17, 4, 1] })
})
