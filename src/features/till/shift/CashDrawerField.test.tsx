/*
 * Checks, through whole screens and a test business, when a cash payment is tied to a drawer that
 * somebody else has open. The payment is made in the interface and then read back from the stored
 * data, where drawerOf names the one who opened that drawer.
 */
import {
  fireEvent,
  fireEventAsync,
  render,
  renderAsync,
  screen,
  waitFor,
} from '@testing-library/react-native'

import { aCheque, aShift } from '@/core/money/testing/fixtures'
import { aCustomer, anInvoice, aSupplier } from '@/core/sales/testing/fixtures'
import { AccountPaymentSheet } from '@/features/parties/AccountPaymentSheet'
import { SupplierScreen } from '@/features/parties/supplier/SupplierScreen'
import { InvoiceScreen } from '@/features/sales/page/InvoiceScreen'
import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'

/**
 * The shift in all the tests here: Khaled's drawer, for which the switches are named.
 */
const open = aShift({ openedBy: 'khaled', openedByName: 'خالد', float: 300 })

// Without a tap on the switch, the payment must be stored with no drawer, so an open drawer is
// never charged by default.
it.each([
  { what: 'not to have come from there', taps: 0, drawerOf: undefined },
  { what: 'to have come from there once he says so', taps: 1, drawerOf: 'khaled' },
])('while a cashier’s drawer is open, takes the owner’s cash $what', async ({ taps, drawerOf }) => {
  await openTestBusiness({ suppliers: [aSupplier({ id: 's' })], shifts: [open] })
  render(<SupplierScreen id="s" opening={{ pay: '1' }} />)
  if (taps) fireEvent.press(screen.getByRole('switch', { name: 'من درج خالد' }))
  fireEvent.changeText(screen.getByLabelText(/^المبلغ المدفوع/), '40')
  await fireEventAsync.press(screen.getByText('تأكيد الدفعة'))
  // Waits for the stored expense, since the press alone does not promise that it is there.
  await waitFor(() => expect(getData().expenses).toHaveLength(1))
  expect(getData().expenses?.[0]?.drawerOf).toBe(drawerOf)
})

it('asks the same of a cheque that was cashed', async () => {
  const cheque = aCheque()
  await openTestBusiness({ customers: [aCustomer()], cheques: [cheque], shifts: [open] })
  await renderAsync(<AccountPaymentSheet customerId={aCustomer().id} cheque={cheque} onClose={() => {}} />)
  // The cheque opens with cheque as its method, so cash is chosen before the drawer's switch is
  // looked for.
  fireEvent.press(screen.getByRole('button', { name: 'طريقة الاستلام: صك' }))
  fireEvent.press(screen.getByText('نقدًا'))
  fireEvent.press(screen.getByRole('switch', { name: 'إلى درج خالد' }))
  await fireEventAsync.press(screen.getByText('تأكيد صرف الصك'))
  await waitFor(() => expect(getData().entries).toMatchObject([{ method: 'cash', drawerOf: 'khaled' }]))
})

it.each([
  { role: 'accountant', switches: 1 },
  { role: 'cashier', switches: 0 },
] as const)('offers the drawer of another to $switches of one $role', async ({ role, switches }) => {
  await openTestBusiness({ invoices: [anInvoice()], shifts: [open] })
  await continueAs(role)
  await renderAsync(<InvoiceScreen id={anInvoice().id} opening={{ collect: '1' }} />)
  // Shows that the payment form is open, or finding no switch for the cashier would prove nothing.
  expect(screen.getByLabelText(/^المبلغ المدفوع/)).toBeTruthy()
  expect(screen.queryAllByRole('switch', { name: 'إلى درج خالد' })).toHaveLength(switches)
})
