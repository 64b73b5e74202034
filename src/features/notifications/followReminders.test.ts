/*
 * Runs reminder passes over a test business and reads back the notices that wait on the phone. The
 * tests seed the books and either call `remindAnew`, which can be awaited, or start
 * `followReminders` and poll, since its passes hang on a timer. A test that starts following also
 * has to stop it, or its timer and subscriptions would reach into the next test.
 */
import { aCustomer, anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { watchForeground } from '@/platform/device/foreground'
import { waitingNotices } from '@/platform/device/notifications'
import { push } from '@/platform/device/push'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { getShopState, publishShopState } from '@/store/state/shopState'
import { continueAs, openTestBusiness, seed, writesAnswered } from '@/store/testing/testBusiness'
import { followReminders, forgetBusinessesLeft, remindAnew } from './followReminders'
import { lastLocalSync } from './localSync'
import { setRemindersEnabled } from './reminderSwitch'

// Records the listeners instead of watching the app, so that a test can itself tell them that the
// app was left.
jest.mock('@/platform/device/foreground', () => ({
  ...jest.requireActual('@/platform/device/foreground'),
  watchForeground: jest.fn(() => () => {}),
}))

const tomorrow = addDays(isoDay(), 1)

const bodyOf = (id: string) => globalThis.noticeRecorder?.notices[id]?.body

/** A pass comes a second after the last change, and ends whenever it does. */
async function until(holds: () => boolean | Promise<boolean>): Promise<void> {
  // There is no limit here: a condition that never comes true ends in the test's own timeout.
  while (!(await holds())) await new Promise((resolve) => setTimeout(resolve, 50))
}

const areWaiting = async (count: number) => (await waitingNotices()).length === count

it('follows the books: what is owed, what comes back, what is paid', async () => {
  const sale = anInvoice({ total: 50_000, dueDate: tomorrow })
  await openTestBusiness({ customers: [aCustomer()], invoices: [sale] })
  const stop = followReminders()
  // Amounts are kept in thousandths, so a total of 50_000 reads as 50 in the notice.
  await until(() => bodyOf(`due-${tomorrow}`) === '50 د.ل من سالم.')

  // The source fields tie the returned line to the sale: 50_000 less 20_000 leaves 30_000, hence
  // the 30 below.
  const items = [{ name: 'سكر', qty: 1, unitPrice: 20_000, sourceId: sale.id, sourceLine: 0 }]
  await seed({ invoices: [anInvoice({ id: 'back', type: 'return', total: 20_000, items })] })
  await until(() => bodyOf(`due-${tomorrow}`) === '30 د.ل من سالم.')

  setRemindersEnabled(false)
  // With the switch off, the pass hands over no rows, which takes back whatever was waiting.
  await remindAnew()
  expect(await waitingNotices()).toEqual([])
  setRemindersEnabled(true)
  await remindAnew()
  expect(await waitingNotices()).toHaveLength(30)

  // Pays exactly the 30_000 that the return left open, so nothing remains to remind of.
  await seed({ payments: [aPayment({ amount: 30_000 })] })
  await until(() => areWaiting(0))
  stop()
})

it('takes back the reminder of a debt that is paid just before he leaves the app', async () => {
  await openTestBusiness({ customers: [aCustomer()], invoices: [anInvoice({ dueDate: tomorrow })] })
  const stop = followReminders()
  await until(() => bodyOf(`due-${tomorrow}`) !== undefined)

  await seed({ payments: [aPayment({ amount: 10_000 })] })
  // The payment is still waiting for its second of stillness. Being told that the app is left
  // makes the follower work it out at once.
  for (const [tell] of jest.mocked(watchForeground).mock.calls) tell(false)
  // As a phone does with the timers of an app that is not in front.
  stop()
  await until(() => areWaiting(0))
})

it('is silent about a business that he was removed from', async () => {
  const { shop } = await openTestBusiness({ invoices: [anInvoice({ dueDate: tomorrow })] })
  const { uid } = await continueAs('cashier')
  const stop = followReminders()
  // `forgetBusinessesLeft` finds businesses by their stored sync records, so without one the calls
  // below would have nothing to look at.
  await until(() => lastLocalSync(shop) !== undefined)
  await forgetBusinessesLeft()
  // He is still a member, so the first call takes nothing back.
  expect(await waitingNotices()).toHaveLength(30)

  stop()
  // The app was closed meanwhile, so the phone still stands on the list for pushes.
  jest.spyOn(push, 'token').mockResolvedValue('phone')
  const device = `memberships/${shop}/devices/phone`
  await privilegedDb.transact((documents) => documents.set(device, { uid, token: 'phone' }))
  await privilegedDb.transact((documents) => documents.delete(`memberships/${shop}/members/${uid}`))
  await writesAnswered()
  // Once removed, he is back in his own business, whose id is his uid.
  expect(getShopState().activeShopUid).toBe(uid)
  await forgetBusinessesLeft()
  expect([lastLocalSync(shop), await waitingNotices()]).toEqual([undefined, []])
  // The phone is taken off the push list without being awaited, so the deletion may still be under
  // way here.
  await writesAnswered()
  expect(await privilegedDb.read((documents) => documents.get(device))).toBeUndefined()
})

it('says nothing to a member before it is known what he may see', async () => {
  // Due today, so the reminder's hour may have passed already, and it would then be shown at once.
  await openTestBusiness({ invoices: [anInvoice({ dueDate: isoDay() })] })
  await continueAs('cashier')
  const { memberships } = getShopState()
  // Without memberships his role is unknown, and the pass ends before it schedules or records
  // anything.
  publishShopState({ memberships: undefined })
  await remindAnew()
  expect(lastLocalSync(getShopState().activeShopUid)).toBeUndefined()
  publishShopState({ memberships })
  await remindAnew()
  expect(lastLocalSync(getShopState().activeShopUid)).toBeDefined()
})
