/** Hands the reminders of the next days to the phone. Each pass takes back what still waits and hands it over anew. */
import { scheduleReminders } from '@/core/messaging/reminders/buildReminders'
import { firesAt, fitQueue, forget, queueAction } from '@/core/messaging/reminders/handing'
import {
  type LocalReminder,
  REMINDER_PREFIXES,
  type ReminderInputs,
  type ReminderSettings,
} from '@/core/messaging/reminders/reminder'
import type { CapabilitySet } from '@/core/team/capabilities'
import { gateFor } from '@/core/team/routeGates'
import { type IsoDay, isoDay } from '@/core/values/days'
import { now as currentTime } from '@/platform/device/clock'
import {
  cancelNotice,
  giveNotice,
  type ShownNotice,
  shownNotices,
  waitingNotices,
} from '@/platform/device/notifications'
import { keepNotices, noticesOf } from './handedNotices'
import { saveLocalSync } from './localSync'
import { CHANNEL, ensureChannel, hasPermission } from './permission'
import { remindersEnabled } from './reminderSwitch'

type SyncOptions = Omit<ReminderInputs, 'rows'> & {
  /** What the member may do. Without it, every reminder is given. */
  readonly can?: CapabilitySet
  /** The business of which it is noted through which day its reminders are handed over. */
  readonly shopUid?: string
}

/** Passes never overlap. */
let lastPass: Promise<unknown> = Promise.resolve()

function afterOthers<Result>(pass: () => Promise<Result>): Promise<Result> {
  const result = lastPass.then(pass)
  lastPass = result.catch(() => undefined)
  return result
}

/** Ends with the number of reminders that the phone has taken. Never fails. */
export function syncReminders(
  rows: ReminderInputs['rows'],
  settings: ReminderSettings,
  options: SyncOptions = {},
): Promise<number> {
  return afterOthers(async () => {
    const taken = { count: 0 }
    await handOver(rows, settings, options, taken).catch((error) => console.warn('reminders', error))
    return taken.count
  })
}

export function cancelReminders(): Promise<void> {
  return afterOthers(takeBack)
}

async function handOver(
  rows: ReminderInputs['rows'],
  settings: ReminderSettings,
  { can, shopUid, ...inputs }: SyncOptions,
  taken: { count: number },
): Promise<void> {
  if (!remindersEnabled()) {
    await takeBack()
    const today = isoDay()
    if (shopUid) saveLocalSync(shopUid, { on: false, syncedOn: today, coversThrough: today })
    return
  }
  if (!(await hasPermission())) return

  await ensureChannel()
  await takeBack()
  const now = currentTime()
  const today = isoDay(now)
  const handed = noticesOf('handed', today)
  const said = new Set([...handed.keys(), ...noticesOf('pushed', today).keys(), ...(await saidInTray(today))])
  const planned = scheduleReminders({ rows, ...inputs }, settings, { today }).filter(
    ({ route }) => !can || !gateFor(pathOf(route), can),
  )
  const inState = (state: ReturnType<typeof queueAction>) =>
    planned.filter((reminder) => queueAction(reminder, firesAt(reminder), now, today, said) === state)
  const late = inState('fire')
  const { kept, coversThrough } = fitQueue(inState('queue'), today)

  for (const reminder of [...late, ...kept]) {
    if (!(await isTaken(reminder, late.includes(reminder)))) continue
    // Noted one by one: the app may be closed in the middle of a pass.
    keepNotices('handed', handed.set(reminder.id, reminder.date))
    taken.count++
  }
  if (shopUid) saveLocalSync(shopUid, { on: true, syncedOn: today, coversThrough })
}

/** One that the phone does not take is tried again by the next pass. */
async function isTaken(reminder: LocalReminder, isLate: boolean): Promise<boolean> {
  const { id, title, body, route } = reminder
  try {
    await giveNotice({ id, title, body, data: { route } }, CHANNEL.id, isLate ? undefined : firesAt(reminder))
    return true
  } catch {
    return false
  }
}

/** One that has been shown stays noted, and does not come again on its day. */
async function takeBack(): Promise<void> {
  const waiting = await waitingNotices()
  const ours = waiting.filter((id) => REMINDER_PREFIXES.some((prefix) => id.startsWith(prefix)))
  for (const id of ours) await cancelNotice(id).catch(() => undefined)
  const handed = noticesOf('handed')
  forget(handed, ours)
  keepNotices('handed', handed)
}

async function saidInTray(today: IsoDay): Promise<string[]> {
  const shown: readonly ShownNotice[] = await shownNotices().catch(() => [])
  const ids = shown.flatMap(({ id, data }) => [id, data.id])
  return ids.filter((id) => typeof id === 'string').filter((id) => id.endsWith(`-${today}`))
}

/** Of a route that may carry a query. */
export function pathOf(route: string): string {
  return route.split('?')[0] ?? ''
}
