/*
 * Drives the payment sheet against a test business and checks both what it offers and what then
 * stands in the books. Amounts are held in thousandths, so 90_000 in the data reads as 90 on the
 * screen. The second half follows the part of a project's advance that its claims have not taken
 * back.
 */
import { fireEvent, renderAsync, screen, waitFor } from '@testing-library/react-native'

import { creditOf, refundCustomerCredit } from '@/books/parties/credit'
import { recordAdvance } from '@/books/projects/advances'
import { saveClaim } from '@/books/projects/claims'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { aCheque } from '@/core/money/testing/fixtures'
import { invoiceRemainingFor } from '@/core/parties/remaining'
import { aContract, aProject } from '@/core/projects/testing/fixtures'
import { aCustomer, anInvoice, anInvoiceLine, aPartyEntry } from '@/core/sales/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { useInvoice } from '@/store/views/invoices'
import { PaymentSheet } from './PaymentSheet'

/**
 * Takes due and uncovered from the stored invoice through useInvoice, so the credit that a case
 * seeds reaches the sheet without being passed by hand.
 */
function Sheet() {
  const shown = useInvoice('sale')
  if (!shown) return null
  const { due, uncovered } = shown.invoice
  const terms = { invoiceId: 'sale', remaining: due, uncovered, decimals: 0, symbol: 'د.ل' }
  return <PaymentSheet {...terms} onClose={() => {}} onDone={() => {}} />
}

// Credit of 50_000 against 90_000 due leaves 40_000 uncovered, so the field starts at 40. Where
// credit covers it all the field starts empty, not at 0.
it.each([
  { credit: 0, proposed: '90' },
  { credit: 50_000, proposed: '40' },
  { credit: 90_000, proposed: '' },
])('proposes to take $proposed where he has $credit with the business', async ({ credit, proposed }) => {
  // What the customer has with the business is a negative entry on his account, hence the minus.
  const entries = credit ? [aPartyEntry({ kind: 'credit', amount: -credit })] : []
  await openTestBusiness({ invoices: [anInvoice({ id: 'sale', total: 90_000 })], entries })
  await renderAsync(<Sheet />)
  expect(screen.getByDisplayValue(proposed)).toBeOnTheScreen()
})

it('settles a sale from a deposit that its customer left later, and takes no cash for it', async () => {
  await openTestBusiness({
    customers: [aCustomer()],
    invoices: [anInvoice({ id: 'sale', total: 90_000 })],
    entries: [aPartyEntry({ kind: 'credit', amount: -100_000 })],
  })
  await renderAsync(<Sheet />)
  await fireEvent.press(screen.getByText('اخصم 90 د.ل من رصيده'))
  await waitFor(() => expect(invoiceRemainingFor(getData(), 'sale')).toBe(0))
  // The sale is closed by a payment marked fromBalance, and 100_000 less 90_000 leaves him 10_000
  // of credit.
  expect(getData().payments).toMatchObject([{ amount: 90_000, fromBalance: true }])
  expect(creditOf('customer-1')).toBe(10_000)
})

it('warns of money that may be a cheque of his which is still open', async () => {
  await openTestBusiness({
    invoices: [anInvoice({ id: 'sale', total: 90_000 })],
    cheques: [aCheque({ partyId: 'customer-1', amount: 90_000 })],
    settings: { paymentMethods: [{ id: 'cheque', label: 'صك' }] },
  })
  await renderAsync(<Sheet />)
  expect(screen.getByText(/^في سجلّك صك مقبوض معلّق بـ 90/)).toBeOnTheScreen()
})

describe('the rest of an advance', () => {
  const advance = { amount: 20_000, method: 'cash' }

  // The advance has to be recorded before the claim, which takes its 20 percent back from it. What
  // `meanwhile` does comes after the claim but before the sheet is drawn.
  async function claimOn(contractValue: number | undefined, meanwhile?: () => Promise<unknown>) {
    const project = aProject({ contractValue })
    await openTestBusiness({
      customers: [aCustomer()],
      projects: [project],
      contracts: [aContract({ recoveryPct: 20 })],
    })
    await recordAdvance({ ...advance, project })
    const items = [anInvoiceLine({ unitPrice: 30_000 })]
    await saveClaim(anInvoiceInput({ items }), { project, recoveryPct: 20, claimId: 'sale' })
    await meanwhile?.()
    await renderAsync(<Sheet />)
  }

  it('pays the last claim', async () => {
    await claimOn(30_000)
    // The claim of 30_000 took back 6_000 of the 20_000, so 14_000 is idle and 24_000 is due.
    // Paying the one from the other leaves 10_000.
    await fireEvent.press(screen.getByText('اخصم 14 د.ل من الدفعة المقدمة'))
    await waitFor(() => expect(invoiceRemainingFor(getData(), 'sale')).toBe(10_000))
    expect(creditOf('customer-1')).toBe(0)
  })

  // Twenty percent of 99_000 takes back 19_800 in all, 200 short of the advance, yet claims are
  // still to come after this one of 30_000. With no contract value, nothing shows that a claim is
  // the last.
  it.each([
    { contract: 'of which their percent leaves a little over', value: 99_000 },
    { contract: 'of unknown value', value: undefined },
  ])('is kept for the claims to come on a contract $contract', async ({ value }) => {
    await claimOn(value)
    expect(screen.queryByText(/من الدفعة المقدمة/)).toBeNull()
  })

  it("is not taken from another project's advance once it was given back", async () => {
    await claimOn(30_000, async () => {
      // Exactly what the claim left of the first advance, so that the credit he has afterwards
      // comes from the other project alone.
      await refundCustomerCredit('customer-1', 14_000)
      const project = aProject({ id: 'other' })
      await seed({ projects: [project] })
      await recordAdvance({ ...advance, project })
    })
    expect(screen.queryByText(/من الدفعة المقدمة/)).toBeNull()
  })
})
