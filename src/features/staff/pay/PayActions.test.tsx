/*
 * Drives the pay panel through its buttons and fields against a test business. The first two tests
 * share one story: an advance of 50 is paid from a bank account, a second of 70 is typed and
 * interrupted, and the panel is opened again to go on with it. One finds the account still there,
 * the other finds it gone. The last test is about a second salary in the same month.
 */
import { act, fireEventAsync, renderAsync, screen, waitFor } from '@testing-library/react-native'

import { aProject } from '@/core/projects/testing/fixtures'
import { anEmployee } from '@/core/staff/testing/fixtures'
import { openAlerts } from '@/platform/device/alerts'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { keepThroughCrash } from '@/store/writes/drafts'
import * as leaving from '@/ui/page/useLeaveQuestion'
import { PayActions } from './PayActions'

// It asks the navigation, and there is none around a single panel.
jest.spyOn(leaving, 'useLeaveQuestion').mockImplementation()

/**
 * Stored amounts are a thousand times the shown ones: 900_000 reads as 900, and a typed 50 is
 * recorded as 50_000.
 */
const payee = { employeeId: 'omar', salary: 900_000, outstanding: 0 }
const bankAccounts = [
  { id: 'jumhouria', name: 'الجمهورية' },
  { id: 'wahda', name: 'الوحدة' },
]

const press = (name: string | RegExp) => fireEventAsync.press(screen.getByRole('button', { name }))

/**
 * A picker's field and its options are both pressed as buttons, and the options can be found only
 * once the field has been opened. The field is matched by a pattern, so the rest of its name may
 * vary.
 */
async function pick(field: RegExp, option: string): Promise<void> {
  await press(field)
  await press(option)
}

/**
 * Keeps the fields that tell where the money came from, so ids and days do not enter the
 * comparison.
 */
const payments = () =>
  getData().payroll?.map(({ amount, methodId, bankAccountId, projectId }) => ({
    amount,
    methodId,
    bankAccountId,
    projectId,
  }))

// The employee's id has to match the payee's employeeId. Two bank accounts are needed so that one
// can be chosen and later removed.
beforeEach(() =>
  openTestBusiness({
    settings: { modules: ['projects'], bankAccounts },
    employees: [anEmployee({ id: 'omar' })],
    projects: [aProject({ id: 'villa', name: 'فيلا' })],
  }),
)

/** The second payment is typed with the drawer that the first one proposes, and the app dies under it. */
async function dieDuringSecondPayment(): Promise<void> {
  const { unmountAsync } = await renderAsync(<PayActions payee={payee} active />)
  await press('سلفة')
  await fireEventAsync.changeText(screen.getByLabelText(/قيمة السلفة/), '50')
  await pick(/^طريقة الدفع/, 'تحويل مصرفي')
  await pick(/^من أي حساب/, 'الوحدة')
  await press('تسجيل السلفة')
  // The first payment must be recorded before the second is begun, because the second takes its
  // proposed account from it.
  await waitFor(() => expect(payments()).toHaveLength(1))

  await press('سلفة')
  await fireEventAsync.changeText(screen.getByLabelText(/قيمة السلفة/), '70')
  // Begun before the unmount and ended after it, so that the typed text outlives the panel as it
  // would a crash.
  const end = keepThroughCrash()
  await unmountAsync()
  end()
}

/**
 * Opening the advance again raises one question about the kept text, and its first button takes
 * that text up.
 */
async function continueWriting(): Promise<void> {
  await renderAsync(<PayActions payee={payee} active />)
  await press('سلفة')
  await waitFor(() => expect(openAlerts()).toHaveLength(1))
  const [question] = openAlerts()
  await act(async () => question?.answer(question.buttons[0]))
}

it('pays an interrupted advance out of the account that was chosen for it', async () => {
  await dieDuringSecondPayment()
  await continueWriting()
  // Nothing is typed again: the 70 and the account both come from the kept text.
  await press('تسجيل السلفة')
  await waitFor(() => expect(payments()).toHaveLength(2))
  const fromBank = { methodId: 'bank', bankAccountId: 'wahda' }
  expect(payments()).toEqual(
    expect.arrayContaining([
      expect.objectContaining({ amount: 50_000, ...fromBank }),
      expect.objectContaining({ amount: 70_000, ...fromBank }),
    ]),
  )
})

it('says so when that account is gone by then', async () => {
  await dieDuringSecondPayment()
  // Only 'jumhouria' is left, so the 'wahda' of the kept text is gone, and the notice is expected
  // to name the bank transfer with the remaining account.
  await seed({ settings: { bankAccounts: bankAccounts.slice(0, 1) } })
  await continueWriting()
  expect(screen.getByText(/لم يعد متاحًا.*تحويل مصرفي · الجمهورية/)).toBeTruthy()
})

it('warns before a salary is paid a second time in a month', async () => {
  await renderAsync(<PayActions payee={payee} active startWith="salary" />)
  // No notice may stand before the first salary, so the one found at the end comes from that
  // payment.
  expect(screen.queryByText(/^سبق أن صُرف له/)).toBeNull()
  await press('صرف الراتب')
  await press('صرف راتب')
  expect(await screen.findByText(/^سبق أن صُرف له راتب 900 /)).toBeTruthy()
})
