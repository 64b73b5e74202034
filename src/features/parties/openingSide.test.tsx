import { fireEventAsync, render, screen, waitFor } from '@testing-library/react-native'

import { aCustomer, aPartyEntry, aSupplier } from '@/core/sales/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { CorrectionSheet } from './CorrectionSheet'
import { AddCustomer } from './customers/AddCustomer'
import { AddSupplier } from './suppliers/AddSupplier'

const never = () => {}

const correction = (party: 'customer' | 'supplier', opening = aPartyEntry({ party, kind: 'opening' })) => (
  <CorrectionSheet
    kind="opening"
    account={{ party, partyId: opening.partyId }}
    opening={opening}
    onSaved={never}
    onClose={never}
  />
)

const newcomer = async (name: RegExp) => {
  await fireEventAsync.changeText(screen.getByLabelText(name), 'مريم')
  await fireEventAsync.press(screen.getByText('تفاصيل إضافية'))
}

it.each([
  { form: 'a customer’s account', page: correction('customer'), field: /^ما كان/, side: 'له' },
  { form: 'a supplier’s account', page: correction('supplier'), field: /^ما كان/, side: 'لك عنده' },
  { form: 'a new customer', page: <AddCustomer onClose={never} />, name: /^اسم ال/, side: 'له' },
  { form: 'a new supplier', page: <AddSupplier onClose={never} />, name: /^الاسم$/, side: 'لك عنده' },
])('takes what stood the other way round on the form of $form', async (row) => {
  const { page, name, field = /^الرصيد السابق/, side } = row
  for (const way of ['chosen', 'typed with a minus']) {
    await openTestBusiness({ customers: [aCustomer()], suppliers: [aSupplier()] })
    const { unmount } = render(page)
    if (name) await newcomer(name)
    if (way === 'chosen') await fireEventAsync.press(screen.getByText(side))
    await fireEventAsync.changeText(screen.getByLabelText(field), way === 'chosen' ? '80' : '-80')
    expect(screen.getByLabelText(field).props.value).toBe('80')
    await fireEventAsync.press(screen.getByText('حفظ'))
    await waitFor(() => expect(getData().entries).toMatchObject([{ kind: 'opening', amount: -80_000 }]))
    unmount()
  }
})
