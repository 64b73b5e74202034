/*
 * Works the purchase return screen by its labels and buttons over a test business and checks the
 * return that ends up in the store. Prices are filled in from the supplier's bills and follow them
 * until one is typed; fixtures hold 20_000 where the field shows 20. After the save button,
 * writesAnswered is awaited before the store is read. The leave question is mocked, and its last
 * argument tells whether the screen counts as having unsaved work.
 */
import { act, fireEventAsync, renderAsync, screen } from '@testing-library/react-native'

import { saveProduct } from '@/books/catalogue/saveProduct'
import { aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import { addDays, DAY_MS, isoDay } from '@/core/values/days'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, seed, writesAnswered } from '@/store/testing/testBusiness'
import * as leaving from '@/ui/page/useLeaveQuestion'
import { PurchaseReturnScreen } from './PurchaseReturnScreen'

// It asks the navigation, and there is none around a single screen.
jest.spyOn(leaving, 'useLeaveQuestion').mockImplementation()

/**
 * Waits for the button to appear, so presses can follow one another while lists and sheets open in
 * between.
 */
const press = async (name: string | RegExp) =>
  fireEventAsync.press(await screen.findByRole('button', { name }))

it('fills in what was billed by the chosen day for as many as the line holds', async () => {
  const today = isoDay()
  const his = { supplierId: 'supplier' }
  // The dearer bill is in a foreign currency: 5_000 at a rate of 5 makes 25_000 a unit, against
  // 20_000 on the bill of the day before.
  const [rice, dearer] = [20_000, 5_000].map((unitCost) => aPurchaseItem({ productId: 'rice', unitCost }))
  await openTestBusiness({
    catalog: [
      aProduct({ id: 'oil', name: 'زيت', stock: 50 }),
      aProduct({ id: 'rice', name: 'أرز', stock: 50 }),
    ],
    suppliers: [aSupplier({ id: 'supplier' })],
    purchases: [
      aPurchase({ ...his, id: 'first', date: addDays(today, -1), items: rice && [{ ...rice, qty: 100 }] }),
      aPurchase({
        ...his,
        id: 'last',
        date: today,
        currency: 'USD',
        rate: 5,
        items: dearer && [{ ...dearer, qty: 2 }],
      }),
    ],
  })
  // The 12 is given for oil and stays when rice takes its place. The latest bill covers only 2 of
  // them, so the price is (2 × 25_000 + 10 × 20_000) / 12 = 20_833, shown as 20.833.
  await renderAsync(<PurchaseReturnScreen start={{ ...his, productId: 'oil', qty: '12' }} />)
  await press('زيت')
  await press('أرز')
  await press('أضف إلى الفاتورة')
  const price = screen.getByLabelText('سعر الوحدة، أرز')
  expect(price).toHaveDisplayValue('20.833')

  // With yesterday chosen, today's bill no longer counts. All 12 fall to the first bill at 20_000,
  // which gives the stored total of 240_000.
  await press(/^التاريخ/)
  await press('أمس')
  expect(price).toHaveDisplayValue('20')
  await press('حفظ الراجع')
  await act(writesAnswered)
  expect(getData().purchaseReturns).toMatchObject([
    { total: 240_000, items: [{ told: { purchaseId: 'first' } }] },
  ])
})

// An untouched price follows the corrected bill and is stored with the bill that told it. A typed
// one stays at 19 and is stored as agreed.
it.each([
  {
    typed: undefined,
    shown: '22',
    item: { unitCost: 22_000, told: { purchaseId: 'bill', unitCost: 22_000 } },
  },
  { typed: '19', shown: '19', item: { unitCost: 19_000, isAgreed: true } },
])('stores what it shows once a bill was put right meanwhile: $shown', async ({ typed, shown, item }) => {
  const billAt = (unitCost: number) =>
    aPurchase({ id: 'bill', supplierId: 'supplier', items: [aPurchaseItem({ qty: 5, unitCost })] })
  await openTestBusiness({
    catalog: [aProduct({ stock: 5 })],
    suppliers: [aSupplier({ id: 'supplier' })],
    purchases: [billAt(20_000)],
  })
  await renderAsync(<PurchaseReturnScreen start={{ supplierId: 'supplier', productId: 'product' }} />)
  const price = screen.getByLabelText('سعر الوحدة، أرز')
  expect(price).toHaveDisplayValue('20')
  if (typed) await fireEventAsync.changeText(price, typed)

  // Puts the bill in again under the same id with a new cost, while the screen is open.
  await act(() => seed({ purchases: [billAt(22_000)] }))
  expect(price).toHaveDisplayValue(shown)
  // A price that moved by itself is no work of the user's, so leaving asks nothing. Only the typed
  // price raises the question.
  expect(leaving.useLeaveQuestion).toHaveBeenLastCalledWith(Boolean(typed))
  await press('حفظ الراجع')
  await act(writesAnswered)
  expect(getData().purchaseReturns).toMatchObject([{ items: [item] }])
})

it('sends back the cartons that were typed, also where their goods are counted in cans meanwhile', async () => {
  const cartons = aProduct({ unit: 'كرتونة', stock: 10, costPrice: 42_000 })
  await openTestBusiness({ catalog: [cartons], suppliers: [aSupplier({ id: 'supplier' })] })
  await renderAsync(
    <PurchaseReturnScreen start={{ supplierId: 'supplier', productId: cartons.id, qty: '2' }} />,
  )
  // The same stock in another unit: 10 cartons of 24 are 240 cans, and 42_000 / 24 is 1_750 for
  // each.
  const cans = { ...cartons, unit: 'علبة', stock: 240, costPrice: 1_750 }
  await act(async () => void (await saveProduct(cans, undefined, { unitsInOne: 24 })))
  // The line keeps the unit in which its 2 was typed. Read as cans, the same figure would send
  // back 2 cans instead of 48.
  expect(screen.getByText('الكمية (كرتونة)')).toBeOnTheScreen()
  await press('حفظ الراجع')
  await act(writesAnswered)
  // 2 cartons are 48 cans, at 1_750 each 84_000, and the stock falls from 240 to 192.
  expect(getData().purchaseReturns).toMatchObject([
    { total: 84_000, items: [{ qty: 48, packUnit: 'كرتونة', packQty: 2 }] },
  ])
  expect(getData().catalog).toMatchObject([{ stock: 192 }])
})

it('sends back as many cartons as are typed for goods that were bought in cartons', async () => {
  // The quantity and the cost are per single unit: 48 units in 4 cartons, so 12 to a carton.
  const bought = { qty: 48, unitCost: 2_000, packUnit: 'كرتونة', packQty: 4 }
  await openTestBusiness({
    catalog: [aProduct({ stock: 48, packs: [{ unit: 'كرتونة', per: 12 }] })],
    suppliers: [aSupplier({ id: 'supplier' })],
    purchases: [aPurchase({ supplierId: 'supplier', items: [aPurchaseItem(bought)] })],
  })
  await renderAsync(<PurchaseReturnScreen start={{ supplierId: 'supplier' }} />)
  await press('اختر الصنف')
  await press(/^أرز/)
  await press('أضف إلى الفاتورة')
  await fireEventAsync.changeText(screen.getByLabelText('الكمية، أرز'), '3')
  await press('حفظ الراجع')
  await act(writesAnswered)
  // The typed 3 counts cartons: 36 units at 2_000 make 72_000.
  expect(getData().purchaseReturns).toMatchObject([{ total: 72_000, items: [{ qty: 36, packQty: 3 }] }])
})

it('is of the new day, at its price, where it was left open past midnight', async () => {
  const [today, tomorrow] = [isoDay(), addDays(isoDay(), 1)]
  // One bill for each day, with the day as its id. Tomorrow's is in the store from the start but
  // must not set the price before its day has come.
  const bills = { [today]: 20_000, [tomorrow]: 22_000 }
  await openTestBusiness({
    catalog: [aProduct({ stock: 50 })],
    suppliers: [aSupplier({ id: 'supplier' })],
    purchases: Object.entries(bills).map(([date, unitCost]) =>
      aPurchase({ id: date, date, supplierId: 'supplier', items: [aPurchaseItem({ qty: 9, unitCost })] }),
    ),
  })
  // Makes a new element at each call, since React can skip the render when it is handed the very
  // same one again.
  const page = () => <PurchaseReturnScreen start={{ supplierId: 'supplier', productId: 'product' }} />
  const { rerenderAsync } = await renderAsync(page())
  expect(screen.getByLabelText('سعر الوحدة، أرز')).toHaveDisplayValue('20')

  // The clock moves on by a whole day while the screen stays mounted, and the next render has to
  // take up the new day.
  const clock = jest.spyOn(Date, 'now').mockReturnValue(Date.now() + DAY_MS)
  await rerenderAsync(page())
  expect(screen.getByLabelText('سعر الوحدة، أرز')).toHaveDisplayValue('22')
  // The new day and its price came without the user, so they do not count as unsaved work.
  expect(leaving.useLeaveQuestion).toHaveBeenLastCalledWith(false)
  clock.mockRestore()
})

it('takes a refusal away as soon as something is mended', async () => {
  await openTestBusiness({ catalog: [aProduct()], suppliers: [aSupplier({ id: 'supplier' })] })
  await renderAsync(<PurchaseReturnScreen start={{ supplierId: 'supplier' }} />)
  await press('حفظ الراجع')
  expect(screen.getByText('أضف صنفًا واحدًا على الأقل بكمية.')).toBeOnTheScreen()
  await press('اختر الصنف')
  await press(/^أرز/)
  await press('أضف إلى الفاتورة')
  // The refusal goes with the change itself, without a second press on save.
  expect(screen.queryByText('أضف صنفًا واحدًا على الأقل بكمية.')).toBeNull()
})
