/*
 * Drives the cheque form and the whole register against a test business and reads what the screen
 * says. The cases cover a number the register has already, a form begun with values from another
 * page, and a cheque whose money is already on the customer's account. Stored amounts are in
 * thousandths, so 150_000 is typed and shown as 150.
 */
import { fireEvent, render, screen } from '@testing-library/react-native'
import { router } from 'expo-router'

import { aCheque } from '@/core/money/testing/fixtures'
import { aCustomer, anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import * as leaving from '@/ui/page/useLeaveQuestion'
import { ChequeForm } from './ChequeForm'
import { Cheques } from './Cheques'

// It asks the navigation, and there is none around a single screen.
jest.spyOn(leaving, 'useLeaveQuestion').mockReturnValue(() => {})

const open = () => render(<ChequeForm ref={null} onSaved={() => {}} onClose={() => {}} />)

it('says of a cheque that is typed that the register has it already', async () => {
  await openTestBusiness({ cheques: [aCheque({ number: '100200', amount: 150_000 })] })
  open()
  // A function, so that each expectation searches the screen as it is then. Five of the six digits
  // bring no warning; the full number does, although the form has no amount yet.
  const warning = () => screen.queryByText(/^قد يكون هذا الصك مسجّلًا من قبل: .* بـ 150 د\.ل، معلّق/)
  fireEvent.changeText(screen.getByLabelText('رقم الصك'), '10020')
  expect(warning()).toBeNull()
  fireEvent.changeText(screen.getByLabelText('رقم الصك'), '100200')
  expect(warning()).toBeOnTheScreen()
})

it('is begun with what another page knows of it', async () => {
  await openTestBusiness({ customers: [aCustomer()], cheques: [aCheque()] })
  // `setParams` is replaced because no route stands behind the rendered register.
  const address = jest.spyOn(router, 'setParams').mockImplementation()
  render(<Cheques begun={{ kind: 'received', partyId: 'customer-1', amount: '90' }} />)
  expect(screen.getByLabelText(/^قيمة الصك/)).toHaveProp('value', '90')
  expect(screen.getByLabelText('الزبون: سالم')).toBeOnTheScreen()
  fireEvent.press(screen.getByRole('button', { name: 'إلغاء' }))
  fireEvent.press(screen.getByRole('button', { name: 'تسجيل صك' }))
  // The values that were begun serve once: the second opening starts blank, and the address has
  // been told to drop them.
  expect(screen.getByLabelText(/^قيمة الصك/)).toHaveProp('value', '')
  expect(address).toHaveBeenCalledWith({ kind: undefined, partyId: undefined, amount: undefined })
})

describe('a cheque whose money was taken on a sale already', () => {
  const told = /^على حسابه دفعة بصك قدرها 150 د\.ل/
  const his = { partyType: 'customer', partyId: 'customer-1' } as const
  // The sale of 150 is matched by a cheque payment of the same sum, which is what the hint looks
  // for.
  beforeEach(() =>
    openTestBusiness({
      customers: [aCustomer()],
      invoices: [anInvoice({ total: 150_000 })],
      payments: [aPayment({ amount: 150_000, method: 'cheque', date: isoDay() })],
    }),
  )

  it('is told while it is typed, once its customer is known', () => {
    open()
    fireEvent.changeText(screen.getByLabelText(/^قيمة الصك/), '150')
    // The amount alone is not enough. The payment lies on a customer's account, so the hint has to
    // wait for the customer.
    expect(screen.queryByText(told)).toBeNull()
    fireEvent.press(screen.getByLabelText(/^الزبون/))
    fireEvent.press(screen.getByText('سالم'))
    expect(screen.getByText(told)).toBeOnTheScreen()
  })

  it('is told in the register, and where it is cleared', async () => {
    await seed({ cheques: [aCheque({ ...his, amount: 150_000 })] })
    render(<Cheques />)
    expect(screen.getAllByText(told)).toHaveLength(1)
    fireEvent.press(screen.getByRole('button', { name: 'صُرف' }))
    // One hint stands in the row and the second comes with clearing. The cheque names its
    // customer, so clearing goes past the question of whose account it is.
    expect(screen.getAllByText(told)).toHaveLength(2)
  })
})
