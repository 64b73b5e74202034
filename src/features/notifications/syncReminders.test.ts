/*
 * Runs real sync passes against a recorder that stands in for the phone, then reads the count, the
 * waiting and shown notices and the day notes. The clock stands at 11:00 on 30 March 2026 unless a
 * test moves it, past the 9:00 at which a due notice fires. Stored notes and the recorder outlive
 * a test, so both are reset before each one.
 */
import type { ReminderRow } from '@/core/messaging/reminders/reminder'
import { capabilitiesOf } from '@/core/team/capabilities'
import { addDays, isoDay } from '@/core/values/days'
import { kv } from '@/platform/device/kv'
import * as phone from '@/platform/device/notifications'
import { alreadySaid, notePushedNotice } from './handedNotices'
import { lastLocalSync } from './localSync'
import { askOnce } from './permission'
import { setRemindersEnabled } from './reminderSwitch'
import { cancelReminders, syncReminders } from './syncReminders'

/**
 * Must match the defaults of setClock, where month 2 is March.
 */
const DAY = '2026-03-30'
/**
 * With three decimals, 50_000 reads as 50 and 1_000 as 1.
 */
const settings = { decimals: 3, currencySymbol: 'د.ل' }
const today = { sold: 5_000, collected: 0, spent: 0 }

const owed = (fields: Partial<ReminderRow> = {}): ReminderRow => ({
  id: 'a',
  type: 'sale',
  total: 50_000,
  remaining: 50_000,
  dueDate: DAY,
  customerName: 'سالم',
  ...fields,
})

let recorder: phone.NoticeRecorder

/**
 * Replaces Date.now alone, so new Date with arguments still builds local times.
 */
function setClock(hour: number, minute = 0, day = 30) {
  jest.spyOn(Date, 'now').mockReturnValue(new Date(2026, 2, day, hour, minute).getTime())
}

const sync = (rows = [owed()], options = {}) => syncReminders(rows, settings, { shopUid: 'shop', ...options })
const shownIds = async () => (await phone.shownNotices()).map(({ id }) => id)

beforeEach(() => {
  // A handed note left by an earlier test would make the same id count as said.
  for (const key of kv.keys()) kv.remove(key)
  // The one global object is refilled, not replaced, and keeps its isPresented handler, which the
  // last test calls.
  recorder = Object.assign(globalThis.noticeRecorder as phone.NoticeRecorder, {
    ...phone.newRecorder(),
    isPresented: globalThis.noticeRecorder?.isPresented,
  })
  setClock(11)
})

afterEach(() => jest.restoreAllMocks())

it('shows late, and once, what was missed this morning, and hands over the next thirty days', async () => {
  // One late notice for today and thirty queued ones, 31 March to 29 April.
  expect(await sync()).toBe(31)
  expect(await shownIds()).toEqual([`due-${DAY}`])
  expect(recorder.notices[`due-${addDays(DAY, 1)}`]).toMatchObject({
    at: new Date(2026, 2, 31, 9).getTime(),
    data: { route: '/customers' },
  })
  expect(lastLocalSync('shop')).toEqual({ on: true, syncedOn: DAY, coversThrough: addDays(DAY, 30) })

  setClock(11, 5)
  // Today's id is noted as handed by now, so the thirty queued ones alone are given again.
  expect(await sync()).toBe(30)

  // The system has shown it in the morning; it is not shown again.
  setClock(10, 0, 31)
  // On the 31st the row counts as overdue: one late notice under a new id, and thirty ahead.
  expect(await sync([owed({ remaining: 1_000 })])).toBe(31)
  expect(recorder.notices[`overdue-${addDays(DAY, 1)}`]?.body).toContain('1 د.ل')
  expect(recorder.notices[`due-${addDays(DAY, 1)}`]?.body).toContain('50 د.ل')
})

it('takes back what the books no longer call for, one pass after the other', async () => {
  // Started without waiting in between. The second has one notice to give, on day thirty itself,
  // the last that a pass covers.
  const passes = [sync(), sync([owed({ dueDate: addDays(DAY, 30) })]), sync([])]
  expect(await Promise.all(passes)).toEqual([31, 1, 0])
  expect(await phone.waitingNotices()).toEqual([])
})

it('says no second time what the web service has said, or what still stands in the tray', async () => {
  notePushedNotice(`due-${DAY}`, DAY)
  notePushedNotice('due-x', 'today')
  // The reminder's id stands in the data here, not in the notice's own id, so both have to be
  // looked at.
  recorder.notices.push = { id: 'push', title: '', body: '', data: { id: `overdue-${DAY}` }, at: 0 }
  const rows = [owed({ dueDate: addDays(DAY, -1) })]
  await sync(rows)
  expect(await shownIds()).toEqual(['push'])
  expect(kv.get('notify.pushed')).toBe(`${DAY}@due-${DAY}`)
})

it('gives the evening summary at its hour, and nothing that leads to a page closed to the member', async () => {
  const evening = { ...settings, notify: { dailySummary: true } }
  const can = capabilitiesOf('cashier')
  expect(await syncReminders([], evening, { today, can })).toBe(0)
  expect(await syncReminders([], evening, { today })).toBe(1)
  expect(await phone.waitingNotices()).toEqual([`summary-${DAY}`])
  setClock(21)
  expect(await syncReminders([], evening, { today })).toBe(0)
})

it('leaves all as it is without permission, and asks for it once', async () => {
  await sync()
  recorder.permission = { granted: false, canAskAgain: true }
  recorder.grantsWhenAsked = false
  // The pass ends before takeBack, so the queue outlives even an empty list of rows.
  expect(await sync([])).toBe(0)
  expect(await phone.waitingNotices()).toHaveLength(30)

  const ask = jest.spyOn(phone, 'askNoticePermission')
  expect(await askOnce()).toBe(false)
  // The system would allow the question again, so what holds it back is askOnce itself.
  recorder.permission = { granted: false, canAskAgain: true }
  expect(await askOnce()).toBe(false)
  expect(ask).toHaveBeenCalledTimes(1)
})

it('takes everything back when the switch is off, and when it is told to', async () => {
  // Its id has no reminder prefix and its time never comes, so it must outlast each take-back.
  recorder.notices.other = { id: 'other', title: '', body: '', data: {}, at: Number.MAX_SAFE_INTEGER }
  await sync()
  setRemindersEnabled(false)
  expect(await sync()).toBe(0)
  expect(await phone.waitingNotices()).toEqual(['other'])
  expect(lastLocalSync('shop')).toEqual({ on: false, syncedOn: DAY, coversThrough: DAY })

  setRemindersEnabled(true)
  await sync()
  await cancelReminders()
  expect(await phone.waitingNotices()).toEqual(['other'])
})

it('tries again what the phone did not take', async () => {
  // Late notices go first, so the one refusal hits today's; unnoted, it is late again in the next
  // pass.
  jest.spyOn(phone, 'giveNotice').mockRejectedValueOnce(new Error('full'))
  expect(await sync()).toBe(30)
  expect(alreadySaid(`due-${DAY}`, DAY)).toBe(false)
  expect(await sync()).toBe(31)
})

it('lets a push pass in silence that repeats what the phone said itself', async () => {
  await sync()
  const push = { data: { id: `due-${DAY}`, day: DAY }, isPush: true }
  const isShown = (notice: phone.ArrivingNotice) => recorder.isPresented?.(notice)
  // Silence needs a push whose id and day both match the handed note.
  expect([
    isShown(push),
    isShown({ ...push, isPush: false }),
    isShown({ ...push, data: { ...push.data, day: addDays(DAY, 1) } }),
  ]).toEqual([false, true, true])
  expect(isoDay()).toBe(DAY)
})
