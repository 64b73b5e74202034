import { act, renderHookAsync } from '@testing-library/react-native'
import type { ReactNode } from 'react'
import { saveProduct } from '@/books/catalogue/saveProduct'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { productNow } from '@/books/stock/testing/laws'
import { anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { settingsNow } from '@/store/views/settings'
import { createHeldForm, HeldFormContext } from './heldForm'
import { formOf } from './invoiceForm'
import { saveForm } from './saveForm'
import { useLineEditing } from './useLineEditing'

it('sells a scanned can beside the cartons of a sale from before cans were counted', async () => {
  const carton = { unit: 'كرتون', salePrice: 20_000, costPrice: 12_000 }
  const rice = aProduct({ ...carton, stock: 10, barcode: '111' })
  await openTestBusiness({ catalog: [rice] })
  const items = [anInvoiceLine({ productId: rice.id, qty: 2, unitPrice: 20_000, costAtSale: 12_000 })]
  const id = await saveInvoice(anInvoiceInput({ customerId: undefined, customerName: '', items }))
  const can = { name: rice.name, barcode: '111', unit: 'علبة', salePrice: 2_000 }
  await saveProduct({ id: rice.id, ...can }, undefined, { unitsInOne: 12 })

  const held = createHeldForm(formOf(storedRow('invoices', id) ?? anInvoice(), 0, settingsNow()))
  const wrapper = ({ children }: { children: ReactNode }) => (
    <HeldFormContext.Provider value={held}>{children}</HeldFormContext.Provider>
  )
  const { result } = await renderHookAsync(useLineEditing, { wrapper })
  await act(async () => void result.current.takeCode('111'))
  await act(async () => void result.current.takeCode('111'))
  await act(async () => void (await saveForm(held.get())))
  expect(storedRow('invoices', id)).toMatchObject({
    total: 44_000,
    items: [
      { qty: 2, unit: 'كرتون', costAtSale: 12_000 },
      { qty: 2, unit: 'علبة', costAtSale: 1_000 },
    ],
  })
  expect(productNow()?.stock).toBe(94)
})
