/*
 * Checks how sales are told on the product's page when its unit has changed, and what stands there
 * when it has no sales of its own. The tests save through the books and read through the store's
 * views, so the lines are those that the app itself would build.
 */
import { act, renderAsync, screen } from '@testing-library/react-native'

import { saveProduct } from '@/books/catalogue/saveProduct'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { packLine } from '@/core/catalogue/packs'
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct, aRecipe } from '@/core/stock/testing/fixtures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { useProduct } from '@/store/views/lists'
import { useProductFile } from '@/store/views/products'
import { Sales } from './Sales'

/**
 * Reads the product and its file through hooks, so the list follows what is saved after it was
 * drawn. The second test depends on this.
 */
function SalesNow() {
  const [product, file] = [useProduct('product'), useProductFile('product')]
  return product && file ? <Sales product={product} file={file} /> : null
}

it('tells cans as cans, also those from before cartons were counted', async () => {
  const line = { productId: 'product', name: 'كولا' }
  const sell = (id: string, fields: object) =>
    saveInvoice(anInvoiceInput({ id, items: [anInvoiceLine({ ...line, ...fields })] }))
  await openTestBusiness({ catalog: [aProduct({ name: 'كولا', unit: 'حبة', stock: 240 })] })
  // Sold while the product was still counted in cans, so this line knows nothing of cartons.
  await sell('before', { qty: 7, unitPrice: 1_250 })
  // From here on the product is counted in cartons, and one can is 1/24 of a carton. The sale
  // above must still read as 7 cans at 1.25.
  await saveProduct({ id: 'product', name: 'كولا', unit: 'كرتونة' }, undefined, { unitsInOne: 1 / 24 })
  // Sold as cans after the change, at 1_500 for each can and not for a carton.
  await sell('cans', packLine({ unit: 'حبة', per: 1 / 24 }, 5, 1_500))
  // A plain line in the product's own unit, which is now the carton.
  await sell('cartons', { qty: 2.5, unitPrice: 24_000 })

  await renderAsync(<SalesNow />)
  // The separator in front and the space behind hold the whole count and price in place, so a
  // longer number can't match by its end or its beginning.
  for (const goods of ['7 حبة × 1.25', '5 حبة × 1.5', '2.5 كرتونة × 24'])
    expect(screen.getByText(new RegExp(` · ${goods} `))).toBeOnTheScreen()
})

it('does not pass off goods for unsold that went out in a set', async () => {
  // The set keeps no stock of its own. Selling it takes two of the product, which leaves the
  // product moved but without a sale line.
  const set = aProduct({ id: 'set', trackStock: false, recipe: aRecipe({ product: 2 }) })
  await openTestBusiness({ catalog: [aProduct(), set] })
  await renderAsync(<SalesNow />)
  expect(screen.getByText('لم يُبع بعد')).toBeOnTheScreen()
  // The screen is already drawn, so the sale is saved inside `act`, which lets the list redraw
  // before the next check.
  await act(
    async () => void (await saveInvoice(anInvoiceInput({ items: [anInvoiceLine({ productId: 'set' })] }))),
  )
  expect(screen.getByText('لم يُبع وحده بعد')).toBeOnTheScreen()
})
