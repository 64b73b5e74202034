import { renderAsync, screen } from '@testing-library/react-native'

import { anInvoice, aPartyEntry } from '@/core/sales/testing/fixtures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { useInvoice } from '@/store/views/invoices'
import { PaymentSheet } from './PaymentSheet'

function Sheet() {
  const shown = useInvoice('sale')
  if (!shown) return null
  const { due, uncovered } = shown.invoice
  const terms = { invoiceId: 'sale', remaining: due, uncovered, decimals: 0, symbol: 'د.ل' }
  return <PaymentSheet {...terms} onClose={() => {}} onDone={() => {}} />
}

it.each([
  { credit: 0, proposed: '90' },
  { credit: 50_000, proposed: '40' },
  { credit: 90_000, proposed: '' },
])('proposes to take $proposed where he has $credit with the business', async ({ credit, proposed }) => {
  const entries = credit ? [aPartyEntry({ kind: 'credit', amount: -credit })] : []
  await openTestBusiness({ invoices: [anInvoice({ id: 'sale', total: 90_000 })], entries })
  await renderAsync(<Sheet />)
  expect(screen.getByDisplayValue(proposed)).toBeOnTheScreen()
})
