/*
 * Runs the undo of a deletion against a test business, to see that a sale can come back while a
 * payment of it does not, and that the user is told so.
 */
import { act, renderHook } from '@testing-library/react-native'

import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { aCustomer, aPartyEntry } from '@/core/sales/testing/fixtures'
import { openAlerts } from '@/platform/device/alerts'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { useHeldDeletion } from './useHeldDeletion'

it('says which money did not come back with a sale', async () => {
  // The entry of -10,000 is the customer's credit, which the sales below draw on.
  await openTestBusiness({ customers: [aCustomer()], entries: [aPartyEntry({ amount: -10_000 })] })
  // The order matters: the deletion frees the credit, and the second sale takes it before the
  // undo.
  const deleted = await deleteInvoice(await saveInvoice(anInvoiceInput()))
  await saveInvoice(anInvoiceInput())

  const { result } = renderHook(() => useHeldDeletion(false))
  act(() => result.current.hold(deleted))
  await act(() => result.current.undo())
  expect(openAlerts().at(-1)?.message).toMatch(/^لم تعد دفعة من رصيد الزبون/)
  // The bar lets go of the deletion even though a payment was left out.
  expect(result.current.held).toBeUndefined()
})
