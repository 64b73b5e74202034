/*
 * Presses the reminder action of a row and checks the link it opens: the customer's present name,
 * and his present number before the one kept on the sale.
 */
import { renderHook } from '@testing-library/react-native'
import { Linking } from 'react-native'

import { withDues } from '@/core/sales/dues'
import { deriveAll } from '@/core/sales/paymentState'
import { aCustomer, anInvoice } from '@/core/sales/testing/fixtures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { useInvoiceActions } from './useInvoiceActions'

// The expected numbers are in international form: the leading 0 gives way to 218, so 0912222222
// becomes 218912222222.
it.each([
  { why: 'a number added after the sale', his: '0912222222', onSale: undefined, to: '218912222222' },
  { why: 'a number that has changed since', his: '0912222222', onSale: '0911111111', to: '218912222222' },
  { why: 'the number that only the sale holds', his: undefined, onSale: '0911111111', to: '218911111111' },
])('reminds a customer by his present name, on $why', async ({ his, onSale, to }) => {
  await openTestBusiness({ customers: [aCustomer({ id: 'salem', name: 'شركة النخيل', phone: his })] })
  const sale = anInvoice({ customerId: 'salem', customerPhone: onSale })
  const [due] = withDues(deriveAll([sale], []))
  const openURL = jest.spyOn(Linking, 'openURL').mockResolvedValue(true)

  // No handlers are passed, which does not matter here, as the reminder needs none.
  const { menu } = renderHook(useInvoiceActions).result.current(due as NonNullable<typeof due>)
  menu?.find(({ key }) => key === 'remind')?.onPress()
  // The question mark ends the number, so extra digits after it would not match.
  expect(openURL).toHaveBeenCalledWith(expect.stringContaining(`wa.me/${to}?`))
  expect(openURL).toHaveBeenCalledWith(expect.stringContaining(encodeURIComponent('شركة النخيل، ')))
})
