/*
 * Checks that payment forms and sheets tell of a closed day as soon as they are drawn, before a
 * field is touched. Each case runs twice against a fresh test business: first with the books
 * closed through today, where the message must stand, then closed through yesterday, where it must
 * be gone. The first table holds hooks and reads their `error`; the second holds elements and
 * looks for the text on the screen.
 */
import { render, renderHook, screen } from '@testing-library/react-native'

import { aCheque } from '@/core/money/testing/fixtures'
import { aSupplier } from '@/core/sales/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { usePaymentForm } from '@/features/sales/payment/usePaymentForm'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { useSupplierLedger } from '@/store/views/parties'
import { RefundCreditSheet } from './customer/RefundCreditSheet'
import { IssuedChequeSheet } from './IssuedChequeSheet'
import { ExchangeDifferenceSheet } from './supplier/ExchangeDifferenceSheet'
import { useSupplierPayment } from './supplier/useSupplierPayment'
import { useAccountPayment } from './useAccountPayment'

const today = isoDay()
/**
 * Nine days back, so its own day is closed in both halves of each test. Only a form that goes by
 * today's date can pass the second half.
 */
const cheque = aCheque({ date: addDays(today, -9) })
const account = { customerId: 'c', owed: 0, onDone: jest.fn() }
const sale = { invoiceId: 'i', remaining: 5_000, decimals: 3, onDone: jest.fn() }

/**
 * Each entry is a function because hooks can run only during a render; `errorOf` hands it to
 * `renderHook`.
 */
const FORMS = {
  'on a sale': () => usePaymentForm(sale),
  'on an account': () => useAccountPayment(account),
  'by a cheque of an earlier day': () => useAccountPayment({ ...account, cheque }),
  // biome-ignore lint/style/noNonNullAssertion: he is there
  'to a supplier': () => useSupplierPayment(useSupplierLedger('s')!),
}

/**
 * Takes the error of the first render and unmounts at once, so that no form is still mounted when
 * the next business is opened.
 */
function errorOf(usePayment: () => { readonly error: string | undefined }): string | undefined {
  const { result, unmount } = renderHook(usePayment)
  const { error } = result.current
  unmount()
  return error
}

it.each(Object.entries(FORMS))(
  'says before it is typed that a payment %s is of a closed day',
  async (_, form) => {
    const suppliers = [aSupplier({ id: 's' })]
    await openTestBusiness({ suppliers, settings: { booksClosedThrough: today } })
    expect(errorOf(form)).toMatch(/^الدفاتر مقفلة حتى/)
    // The cheque's own day is still closed, and its money counts today.
    await openTestBusiness({ suppliers, settings: { booksClosedThrough: addDays(today, -1) } })
    expect(errorOf(form)).toBeUndefined()
  },
)

/**
 * A component of its own, since the sheet needs a ledger that only a hook can supply. It draws
 * nothing while there is none.
 */
function Difference() {
  const ledger = useSupplierLedger('s')
  return ledger && <ExchangeDifferenceSheet ledger={ledger} onClose={jest.fn()} />
}

const SHEETS = {
  'credit that is given back': (
    <RefundCreditSheet customerId="c" credit={9_000} owed={-9_000} onClose={jest.fn()} />
  ),
  'an exchange difference': <Difference />,
  'our own cheque of an earlier day': (
    <IssuedChequeSheet cheque={{ ...cheque, kind: 'issued' }} supplierId="s" onClose={jest.fn()} />
  ),
}

it.each(Object.entries(SHEETS))('says the same of %s', async (_, sheet) => {
  const suppliers = [aSupplier({ id: 's' })]
  await openTestBusiness({ suppliers, settings: { booksClosedThrough: today } })
  const { unmount } = render(sheet)
  expect(screen.getByText(/^الدفاتر مقفلة حتى/)).toBeOnTheScreen()
  // The first tree goes before the business changes, so that the second render starts afresh.
  unmount()
  await openTestBusiness({ suppliers, settings: { booksClosedThrough: addDays(today, -1) } })
  render(sheet)
  // `queryByText` gives null where nothing matches; `getByText` would throw.
  expect(screen.queryByText(/^الدفاتر مقفلة حتى/)).toBeNull()
})
