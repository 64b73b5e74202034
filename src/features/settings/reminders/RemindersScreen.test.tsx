/*
 * Checks the reminders screen by pressing its switches: a change to one notice keeps the others, a
 * cashier can turn his own phone's switch, and a refused permission is shown. The switches are
 * found by their Arabic labels, so rewording a label breaks these tests.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native'

import { remindersEnabled, setRemindersEnabled } from '@/features/notifications/reminderSwitch'
import { newRecorder } from '@/platform/device/notifications'
import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { RemindersScreen } from './RemindersScreen'

function open() {
  render(<RemindersScreen />)
}

const row = (name: string) => screen.getByRole('switch', { name })

async function flip(name: string) {
  fireEvent.press(row(name))
  await act(writesAnswered)
}

// The first test relies on these two values: after control is switched, both must still be there
// as they were.
beforeEach(() => openTestBusiness({ settings: { notify: { collect: false, waAutoOn: true } } }))

it('changes one notice and keeps all others', async () => {
  open()
  await flip('تنبيهات الرقابة')
  expect(getData().settings?.notify).toEqual({ collect: false, waAutoOn: true, control: false })
})

it("lets a cashier silence his own phone, and nothing of the business's", async () => {
  await continueAs('cashier')
  open()
  expect(row('تنبيهات الرقابة')).toBeDisabled()
  await flip('التذكيرات على هذا الجهاز')
  expect(remindersEnabled()).toBe(false)
})

it('asks the phone for its leave when reminders are switched on, and tells when it is refused', async () => {
  // Object.assign changes the recorder in place and returns it, so phone shows what the screen did
  // to it afterwards.
  const phone = Object.assign(globalThis.noticeRecorder ?? newRecorder(), {
    permission: { granted: false, canAskAgain: true },
    grantsWhenAsked: false,
  })
  // Starts from off, so that the press switches reminders on, the direction in which permission is
  // asked for. canAskAgain going from true to false then shows that the question was put.
  setRemindersEnabled(false)
  open()
  await flip('التذكيرات على هذا الجهاز')
  expect(phone.permission.canAskAgain).toBe(false)
  expect(await screen.findByText('الهاتف لا يسمح بالإشعارات')).toBeTruthy()
})
