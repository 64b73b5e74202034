/*
 * Runs the line editing hook over a held form in a test business and checks the lines, or the
 * saved sale, that come out. Each test opens the business first, because the form is built from
 * the settings and the prices from the catalogue. The hook's methods are then called inside `act`,
 * and the result is read from the held form or the store and not from anything drawn.
 */
import { act, renderHookAsync } from '@testing-library/react-native'
import type { ReactNode } from 'react'
import { saveProduct } from '@/books/catalogue/saveProduct'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { productNow } from '@/books/stock/testing/laws'
import { aPromotion } from '@/core/catalogue/testing/fixtures'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { aCustomer, anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { aPriceList } from '@/core/trade/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { settingsNow } from '@/store/views/settings'
import { createHeldForm, HeldFormContext } from './heldForm'
import { formOf } from './invoiceForm'
import { saveForm } from './saveForm'
import { useLineEditing } from './useLineEditing'

/**
 * Gives back the held form beside the hook's result, since the lines live in the form. The 0 says
 * that nothing was paid on the sale.
 */
async function editing(sale: InvoiceRecord = anInvoice()) {
  const held = createHeldForm(formOf(sale, 0, settingsNow()))
  const wrapper = ({ children }: { children: ReactNode }) => (
    <HeldFormContext.Provider value={held}>{children}</HeldFormContext.Provider>
  )
  const { result } = await renderHookAsync(useLineEditing, { wrapper })
  return { held, result }
}

// The sale is saved in cartons before the product is recounted in cans, 12 to a carton, so its
// line keeps the older unit. Two scans must then make one new line of 2 cans and leave the 2
// cartons alone.
it('sells a scanned can beside the cartons of a sale from before cans were counted', async () => {
  const carton = { unit: 'كرتون', salePrice: 20_000, costPrice: 12_000 }
  const rice = aProduct({ ...carton, stock: 10, barcode: '111' })
  await openTestBusiness({ catalog: [rice] })
  const items = [anInvoiceLine({ productId: rice.id, qty: 2, unitPrice: 20_000, costAtSale: 12_000 })]
  const id = await saveInvoice(anInvoiceInput({ customerId: undefined, customerName: '', items }))
  const can = { name: rice.name, barcode: '111', unit: 'علبة', salePrice: 2_000 }
  await saveProduct({ id: rice.id, ...can }, undefined, { unitsInOne: 12 })

  const { held, result } = await editing(storedRow('invoices', id))
  await act(async () => void result.current.takeCode('111'))
  await act(async () => void result.current.takeCode('111'))
  await act(async () => void (await saveForm(held.get())))
  // 2 × 20,000 for the cartons and 2 × 2,000 for the cans make 44,000. A can costs 12,000 / 12 =
  // 1,000.
  expect(storedRow('invoices', id)).toMatchObject({
    total: 44_000,
    items: [
      { qty: 2, unit: 'كرتون', costAtSale: 12_000 },
      { qty: 2, unit: 'علبة', costAtSale: 1_000 },
    ],
  })
  // Of 10 cartons 8 are left, which is 96 cans, and the two cans sold leave 94.
  expect(productNow()?.stock).toBe(94)
})

// A price that was proposed gives way to that of the new goods, and an agreed one stays. 10,000 is
// the list price, 8,000 the customer's own, and 7,000 the list price less the 30% promotion. The
// last row has 8,000 without the customer, which matches no proposal, so the rice is asked at 8.
it.each([
  { sold: 'at its price', unitPrice: 10_000, price: '15' },
  { sold: 'to a customer at his own', customerId: 'customer-1', unitPrice: 8_000, price: '12' },
  { sold: 'at the till while it is reduced', unitPrice: 7_000, price: '15' },
  { sold: 'at what was agreed', unitPrice: 8_000, price: '8' },
])('asks $price for the right goods in place of some that were sold $sold', async (row) => {
  const { customerId, unitPrice, price } = row
  const sugar = aProduct({ id: 'sugar', name: 'سكر', salePrice: 10_000 })
  const rice = aProduct({ id: 'rice', name: 'أرز', salePrice: 15_000 })
  await openTestBusiness({
    settings: { modules: ['promotions'] },
    catalog: [sugar, rice],
    customers: [aCustomer({ group: 'مقاولون' })],
    priceLists: [aPriceList({ name: 'مقاولون', prices: { sugar: 8_000, rice: 12_000 } })],
    promotions: [aPromotion({ pct: 30, from: isoDay(), to: isoDay() })],
  })
  const items = [anInvoiceLine({ productId: 'sugar', name: 'سكر', qty: 3, unitPrice })]
  const { held, result } = await editing(anInvoice({ customerId, items }))
  const [line] = held.get().lines
  // The pick says 1, yet the line must keep the 3 that were sold: only the goods were wrong.
  await act(async () => result.current.land(line?.key ?? '', [{ name: 'أرز', product: rice, qty: 1 }]))
  expect(held.get().lines).toMatchObject([{ productId: 'rice', qty: '3', price }])
})

// Opening the devices sheet only notes the line's key, and closing it only clears that note, so
// the lines must equal what they were.
it('leaves a line as it was sold where its devices are looked at, and none is chosen', async () => {
  await openTestBusiness({ catalog: [aProduct({ serialized: true })] })
  const { held, result } = await editing(anInvoice({ items: [anInvoiceLine({ qty: 2 })] }))
  const { lines } = held.get()
  await act(async () => result.current.actions.pickDevices(lines[0]?.key ?? ''))
  expect(result.current.sheet?.kind).toBe('devices')
  await act(async () => result.current.closeSheet())
  expect(held.get().lines).toEqual(lines)
})
