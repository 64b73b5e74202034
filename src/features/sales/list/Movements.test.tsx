import { fireEventAsync, renderAsync, screen } from '@testing-library/react-native'

import { anInvoice } from '@/core/sales/testing/fixtures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { Movements } from './Movements'
import { MOST_LISTED } from './useMovements'

it.each([
  { sales: 1, advice: /^جرّب/ },
  { sales: MOST_LISTED + 1, advice: /ما قبلها تجده في «المستندات»/ },
])('says of $sales sales where one that it does not find may be', async ({ sales, advice }) => {
  const invoices = Array.from({ length: sales }, (_, at) => anInvoice({ id: `${at}`, number: `A${at}` }))
  await openTestBusiness({ invoices })
  await renderAsync(<Movements />)
  await fireEventAsync.changeText(screen.getByLabelText('ابحث بالاسم أو رقم المستند'), 'B')
  expect(screen.getByText(advice)).toBeTruthy()
})
