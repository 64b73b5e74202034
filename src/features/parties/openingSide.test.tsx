/*
 * Checks that an opening balance can be entered on either side of an account, corrected later, and
 * kept from those without the right. The tests render whole forms and pages over a test business
 * and then read either the stored entries or the screen. Each one opens its business before
 * rendering, and a change of role comes between the two.
 */
import { fireEventAsync, render, screen, waitFor } from '@testing-library/react-native'

import { aCustomer, aPartyEntry, aSupplier } from '@/core/sales/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { CorrectionSheet } from './CorrectionSheet'
import { CustomerScreen } from './customer/CustomerScreen'
import { AddCustomer } from './customers/AddCustomer'
import { SupplierScreen } from './supplier/SupplierScreen'
import { AddSupplier } from './suppliers/AddSupplier'

/**
 * Stands in for callbacks whose calls these tests do not look at.
 */
const never = () => {}

/**
 * The account takes its partyId from the entry, so the two agree. The entry is only a prop and is
 * not in the opened business.
 */
const correction = (party: 'customer' | 'supplier', opening = aPartyEntry({ party, kind: 'opening' })) => (
  <CorrectionSheet
    kind="opening"
    account={{ party, partyId: opening.partyId }}
    opening={opening}
    onSaved={never}
    onClose={never}
  />
)

/**
 * The further details have to be unfolded before the field for the earlier balance can be looked
 * for.
 */
const newcomer = async (name: RegExp) => {
  await fireEventAsync.changeText(screen.getByLabelText(name), 'مريم')
  await fireEventAsync.press(screen.getByText('تفاصيل إضافية'))
}

// Only the forms for newcomers have a name to fill in; the other two rows name their own balance
// field instead.
it.each([
  { form: 'a customer’s account', page: correction('customer'), field: /^ما كان/, side: 'له' },
  { form: 'a supplier’s account', page: correction('supplier'), field: /^ما كان/, side: 'لك عنده' },
  { form: 'a new customer', page: <AddCustomer onClose={never} />, name: /^اسم ال/, side: 'له' },
  { form: 'a new supplier', page: <AddSupplier onClose={never} />, name: /^الاسم$/, side: 'لك عنده' },
])('takes what stood the other way round on the form of $form', async (row) => {
  const { page, name, field = /^الرصيد السابق/, side } = row
  for (const way of ['chosen', 'typed with a minus']) {
    // A fresh business for each way, so that the entry saved by the first is not counted with the
    // second.
    await openTestBusiness({ customers: [aCustomer()], suppliers: [aSupplier()] })
    const { unmount } = render(page)
    if (name) await newcomer(name)
    if (way === 'chosen') await fireEventAsync.press(screen.getByText(side))
    await fireEventAsync.changeText(screen.getByLabelText(field), way === 'chosen' ? '80' : '-80')
    // The typed minus moves into the choice of side, so the field shows 80 both times.
    expect(screen.getByLabelText(field).props.value).toBe('80')
    await fireEventAsync.press(screen.getByText('حفظ'))
    // Typing 80 is stored as 80,000 of the smaller unit, negative because it stands on the other
    // side. The match also fixes the number of entries at one.
    await waitFor(() => expect(getData().entries).toMatchObject([{ kind: 'opening', amount: -80_000 }]))
    // Otherwise the second round would find two forms on the screen.
    unmount()
  }
})

describe.each([
  { whose: 'a customer’s', page: <CustomerScreen id="customer-1" opening={{}} /> },
  { whose: 'a supplier’s', page: <SupplierScreen id="supplier-1" opening={{}} /> },
])('on $whose page', ({ page }) => {
  it('is written from the menu, and put right from its line', async () => {
    await openTestBusiness({ customers: [aCustomer()], suppliers: [aSupplier()] })
    render(page)
    await fireEventAsync.press(screen.getByLabelText('المزيد'))
    await fireEventAsync.press(screen.getByText('الرصيد السابق'))
    await fireEventAsync.changeText(screen.getByLabelText(/^ما كان/), '80')
    await fireEventAsync.press(screen.getByText('حفظ'))
    // The line appears only after the save is through, so this query waits for it.
    await fireEventAsync.press(await screen.findByText('رصيد سابق'))
    // Shows that the tap opened the form with the saved figure, not an empty one.
    expect(screen.getByLabelText(/^ما كان/)).toHaveDisplayValue('80')
  })
})

it('is only read by whoever may not correct a customer’s account', async () => {
  await openTestBusiness({ customers: [aCustomer()], entries: [aPartyEntry({ kind: 'opening' })] })
  // Only this one right is withdrawn, so the line can still be read but its tap must not open the
  // form.
  await continueAs('accountant', { grants: { adjustAccounts: false } })
  render(<CustomerScreen id="customer-1" opening={{}} />)
  await fireEventAsync.press(screen.getByText('رصيد سابق'))
  expect(screen.queryByLabelText(/^ما كان/)).toBeNull()
})

it('is not asked of a cashier who adds the supplier of a bill', async () => {
  await openTestBusiness()
  await continueAs('cashier')
  render(<AddSupplier phone="0917778899" onSaved={never} onClose={never} />)
  await newcomer(/^الاسم$/)
  // Proves that the details are unfolded, so the missing balance field below is not merely hidden.
  expect(screen.getByLabelText(/^اسم المسؤول/)).toBeTruthy()
  expect(screen.queryByLabelText(/^الرصيد السابق/)).toBeNull()
})
