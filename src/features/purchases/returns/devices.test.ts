/*
 * Checks that numbered devices go back at the price of the bill line that brought them, and that
 * the stored return follows when that bill is corrected. It runs against a test business: a bill
 * is saved through the purchase form, a return is built by the line helpers and stored, and then
 * the bill is saved again with its prices swapped.
 */
import { savePurchaseReturn } from '@/books/purchases/purchaseReturns'
import { aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct, aSerialUnit } from '@/core/stock/testing/fixtures'
import { formOf } from '@/features/purchases/editor/purchaseForm'
import { saveForm } from '@/features/purchases/editor/saveForm'
import { aForm, aFormLine } from '@/features/purchases/editor/testing/fixtures'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { settingsNow } from '@/store/views/settings'
import { itemsOf } from './returnForm'
import { pickedLine, recosted, withDevices } from './returnLine'

it('sends each device back at the price of its own line, which it follows, and leaves none behind', async () => {
  const supplier = { id: 'supplier', name: 'مورّد' }
  const phone = aProduct({ id: 'phone', serialized: true, stock: 1 })
  await openTestBusiness({
    settings: { businessType: 'electronics' },
    catalog: [phone],
    suppliers: [aSupplier(supplier)],
    serialUnits: [aSerialUnit({ id: 'found', productId: 'phone', serial: 'FOUND' })],
  })
  // Each key becomes the id of a stored device, which is how a, b, c and d can be looked up later.
  const lineAt = (cost: string, ...keys: string[]) =>
    aFormLine({
      key: cost,
      productId: 'phone',
      qty: `${keys.length}`,
      cost,
      serials: keys.map((key) => ({ key, serial: `SN0${key}`, serial2: '', note: '' })),
    })
  // The register does not stand in the order in which the numbers were typed.
  await saveForm(aForm({ supplier, lines: [lineAt('900', 'd', 'b'), lineAt('1000', 'c', 'a')] }))

  const shelf = { ...getData(), product: phone, live: [], supplierId: supplier.id }
  // One device from each bill line, and one that no line of the bill brought. Devices c and d stay
  // in stock.
  const units = getData().serialUnits?.filter(({ id }) => ['a', 'b', 'found'].includes(id)) ?? []
  // The line begins with a count of 1, and withDevices then puts the three devices on it. recosted
  // below prices it anew, since its price depends on which devices they are.
  const picked = withDevices(pickedLine({ shelf, qty: 1, hasDevices: true }, 3), units)
  const items = itemsOf({ lines: [recosted(picked, shelf, 3)], decimals: 3 }, () => shelf)
  const id = await savePurchaseReturn({ date: '2024-05-08', supplierId: supplier.id, items })
  const pricesBack = () =>
    storedRow('purchaseReturns', id)?.items.map((item) => [item.units?.map((unit) => unit.id), item.unitCost])
  // One form line is stored as three items, because its devices do not share a source. Device a
  // came at 1,000 and b at 900. The found device has no bill line of its own and takes 1,000.
  expect(pricesBack()).toEqual([
    [['a'], 1_000_000],
    [['b'], 900_000],
    [['found'], 1_000_000],
  ])

  const bill = storedRow('purchases', 'bill')
  // The form is rebuilt from the stored bill, so that the two swapped prices are all that changes
  // on its lines.
  const form = bill && formOf(bill, settingsNow())
  // He had mixed up the two prices.
  const lines = form?.lines.map((line) => ({ ...line, cost: line.cost === '900' ? '1000' : '900' }))
  await saveForm(aForm({ ...form, lines }))
  // Nobody touches the return itself: saving the bill has changed its items. The found device
  // moves from 1,000 to 900 together with a.
  expect(pricesBack()).toEqual([
    [['a'], 900_000],
    [['b'], 1_000_000],
    [['found'], 900_000],
  ])
})
