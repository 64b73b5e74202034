/**
 * When the phone's reminders are worked out: once the books have been still for a moment or the app is left, and on each
 * return to it.
 */
import { NO_ROWS } from '@/core/records/lists'
import { notifyOf } from '@/core/settings/notifications'
import { DEFAULT_SETTINGS } from '@/core/settings/settings'
import { watchForeground } from '@/platform/device/foreground'
import { nextTask } from '@/platform/device/nextTask'
import { GIVES_NOTICES } from '@/platform/device/notifications'
import { keysUnder } from '@/store/base/deviceKeys'
import { getShopState, membershipIn } from '@/store/state/shopState'
import { subscribeData } from '@/store/state/snapshot'
import { getActingRole, getCapabilities } from '@/store/team/capabilities'
import { REMINDER_STEPS, useReminderBooks } from '@/store/views/reminders'
import { settingsNow } from '@/store/views/settings'
import { currentUid } from '@/store/writes/paths'
import { viewingAs } from '@/store/writes/viewAs'
import { clearLocalSync, SYNC_KEYS } from './localSync'
import { hasPermission } from './permission'
import { leavePushList, publishLocalSync } from './pushRegistration'
import { remindersEnabled } from './reminderSwitch'
import { cancelReminders, syncReminders } from './syncReminders'

const STILL_MS = 1_000

const digestHourNow = () => notifyOf(settingsNow()).digestHour

/** Step by step, so that a tap never waits for them all. */
async function reminderBooks() {
  for (const step of REMINDER_STEPS) {
    step()
    await nextTask()
  }
  return useReminderBooks.read()
}

/** One pass over the open business. Where this phone's switch is off, it takes back what waits, loaded or not. */
export async function remindAnew(): Promise<void> {
  const shop = getShopState().activeShopUid
  if (!remindersEnabled()) {
    await syncReminders(NO_ROWS, DEFAULT_SETTINGS, { shopUid: shop })
    publishLocalSync(shop, digestHourNow())
    return
  }
  const books = await reminderBooks()
  // Through the eyes of a member, the owner would lose his own reminders.
  if (!books || viewingAs() || shop !== getShopState().activeShopUid) return
  // A reminder whose hour has passed is shown at once: nobody could take the day's takings back from a cashier.
  if (!getActingRole().roleKnown) return

  const { rows, ...inputs } = books.inputs
  await syncReminders(rows, books.settings, { ...inputs, can: getCapabilities(), shopUid: shop })
  publishLocalSync(shop, digestHourNow())
}

export function followReminders(): () => void {
  if (!GIVES_NOTICES) return () => {}
  let waiting: ReturnType<typeof setTimeout> | undefined
  let remindedOf: unknown

  const remind = () => remindersEnabled() && void remindAnew()
  function endWait() {
    clearTimeout(waiting)
    waiting = undefined
  }
  async function remindOfChanges() {
    endWait()
    if (!remindersEnabled() || !(await hasPermission().catch(() => false))) return
    const books = await reminderBooks()
    if (books !== remindedOf) remind()
    remindedOf = books
  }
  function waitForStillness() {
    endWait()
    waiting = setTimeout(() => void remindOfChanges(), STILL_MS)
  }

  const stopBooks = subscribeData(waitForStillness)
  const stopForeground = watchForeground((isInFront) => {
    if (isInFront) remind()
    // He may not come back for days, and timers stand still meanwhile.
    else if (waiting) void remindOfChanges()
  })
  waitForStillness()
  return () => {
    endWait()
    stopBooks()
    stopForeground()
  }
}

/** Whoever is no longer in a business hears no more of it, however he left. */
export async function forgetBusinessesLeft(): Promise<void> {
  const shops = keysUnder(SYNC_KEYS).map((key) => key.slice(SYNC_KEYS.length))
  const left = shops.filter((shop) => shop !== currentUid() && !membershipIn(shop))
  if (left.length === 0 || !getShopState().memberships) return
  for (const shop of left) void leavePushList(shop)
  await cancelReminders()
  // Last, so that a pass that was under way leaves nothing, and what fails is tried again.
  for (const shop of left) clearLocalSync(shop)
  if (remindersEnabled()) await remindAnew()
}
