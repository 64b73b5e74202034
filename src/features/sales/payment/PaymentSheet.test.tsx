import { fireEvent, renderAsync, screen, waitFor } from '@testing-library/react-native'

import { creditOf } from '@/books/parties/credit'
import { recordAdvance } from '@/books/projects/advances'
import { saveClaim } from '@/books/projects/claims'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { invoiceRemainingFor } from '@/core/parties/remaining'
import { aContract, aProject } from '@/core/projects/testing/fixtures'
import { aCustomer, anInvoice, anInvoiceLine, aPartyEntry } from '@/core/sales/testing/fixtures'
import { getData } from '@/store/state/snapshot'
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

describe('the rest of an advance', () => {
  async function claimOn(contractValue: number) {
    const project = aProject({ contractValue })
    await openTestBusiness({
      customers: [aCustomer()],
      projects: [project],
      contracts: [aContract({ recoveryPct: 20 })],
    })
    await recordAdvance({ project, amount: 20_000, method: 'cash' })
    const items = [anInvoiceLine({ unitPrice: 30_000 })]
    await saveClaim(anInvoiceInput({ items }), { project, recoveryPct: 20, claimId: 'sale' })
    await renderAsync(<Sheet />)
  }

  it('pays the last claim', async () => {
    await claimOn(30_000)
    await fireEvent.press(screen.getByText('اخصم 14 د.ل من الدفعة المقدمة'))
    await waitFor(() => expect(invoiceRemainingFor(getData(), 'sale')).toBe(10_000))
    expect(creditOf('customer-1')).toBe(0)
  })

  it('is kept for the claims to come', async () => {
    await claimOn(100_000)
    expect(screen.queryByText(/من الدفعة المقدمة/)).toBeNull()
  })
})
