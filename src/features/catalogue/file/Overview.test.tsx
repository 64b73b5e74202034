import { render, screen, within } from '@testing-library/react-native'

import { anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { useProductFile } from '@/store/views/products'
import { Overview } from './Overview'

it('tells all that was sold beside what came back of it', async () => {
  const product = aProduct({ id: 'chair' })
  const itemsOf = (qty: number) => [anInvoiceLine({ productId: 'chair', qty })]
  await openTestBusiness({
    catalog: [product],
    invoices: [
      anInvoice({ id: 'sale', items: itemsOf(5) }),
      anInvoice({ id: 'return', type: 'return', items: itemsOf(2) }),
    ],
  })
  const file = useProductFile.read('chair')
  if (file) render(<Overview product={product} file={file} onWrittenOff={() => {}} />)
  expect(within(screen.getByLabelText('بيع منه')).getByText(/5/)).toBeOnTheScreen()
  expect(within(screen.getByLabelText('رجع منه')).getByText(/2/)).toBeOnTheScreen()
})
