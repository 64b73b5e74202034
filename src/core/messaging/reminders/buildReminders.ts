/**
 * The reminders of one day, and those of the next thirty. Of a later day only the most pressing is kept, so they are
 * told one after the other until one is found; what all days share is worked out once.
 */
import type { Product } from '@/core/catalogue/product'
import { inParts } from '@/core/catalogue/unitWords'
import { BACKUP_NUDGE } from '@/core/imports/unbackedChanges'
import { isLate, type OnTheWaySummary, onTheWay } from '@/core/money/onTheWay'
import { CARD_RAIL } from '@/core/money/rails'
import { NO_ROWS } from '@/core/records/lists'
import { headLength } from '@/core/records/sorted'
import { type NoticeSwitch, type NotifyPrefs, notifyOf } from '@/core/settings/notifications'
import { expiringProducts } from '@/core/stock/expiry'
import { expiryWindowOf } from '@/core/trade/expiryWindow'
import { toName } from '@/core/values/arabicText'
import { counted, NOUNS } from '@/core/values/counted'
import { addDays, daysBetween, formatDayShort, type IsoDay, isoDay, laterDay } from '@/core/values/days'
import { formatNumber } from '@/core/values/numbers'
import { dueReminder, dueReminders, type Owed, owedThrough } from './owed'
import {
  amountText,
  type LocalReminder,
  nameOf,
  REMINDER_DAYS,
  type ReminderInputs,
  type ReminderOptions,
  type ReminderSettings,
} from './reminder'

/** With this many pieces or fewer, a product is running out. Its own level is for the stock pages. */
const LOW_STOCK = 3

/** A quote is reminded of as soon as so many days are left. */
const QUOTE_DAYS = 2

/**
 * The day's summary comes at this hour, even where the caller or the settings give the other
 * reminders a different one.
 */
const SUMMARY_HOUR = 20

type Expiring = ReturnType<typeof expiringProducts>

/** What the days of a window share. */
type Window = {
  readonly inputs: ReminderInputs
  readonly settings: ReminderSettings
  readonly prefs: NotifyPrefs
  /**
   * The caller's hour if there is one, or else the digest hour of the settings.
   */
  readonly hour: number
  /**
   * The first day itself in `buildReminders`, `days` later in `scheduleReminders`. The days left
   * in `expiring` are counted from here.
   */
  readonly last: IsoDay
  /** By the end of each day, and of the one before the first. */
  readonly owed: ReadonlyMap<IsoDay, Owed>
  readonly low: readonly Product[]
  /** Those to be warned of by the last day, with the days that are left on it. */
  readonly expiring: Expiring
  /**
   * Summed up as of the first day, so for a later day the age of the oldest has to be worked out
   * anew.
   */
  readonly cards: OnTheWaySummary | undefined
}

/**
 * One kind of notice, worked out as if `today` were the current day. An empty list means there is
 * nothing to tell. A reminder may be dated after `today`, as those of bills and quotes are.
 */
type Kind = (today: IsoDay, window: Window) => readonly LocalReminder[]

/**
 * The sums owed begin one day before `first`, because `overdue` looks up the day before the one it
 * is asked about. Without that entry the first day would tell of no late invoices.
 */
function windowOf(
  inputs: ReminderInputs,
  settings: ReminderSettings,
  first: IsoDay,
  last: IsoDay,
  hour: number | undefined,
): Window {
  const prefs = notifyOf(settings)
  const { rows, products, cards } = inputs
  return {
    inputs,
    settings,
    prefs,
    hour: hour ?? prefs.digestHour,
    last,
    owed: owedThrough(rows, addDays(first, -1), last),
    low: (products ?? NO_ROWS).filter(({ trackStock, stock }) => trackStock && stock <= LOW_STOCK),
    expiring: expiringProducts(products, last, expiryWindowOf(settings)),
    cards: cards && onTheWay(cards, first),
  }
}

/**
 * The sums run on from day to day, so the entry of the day before holds all that is late. On the
 * 10th, sales due on the 2nd and the 9th are in it, one due on the 10th is not.
 */
const overdue: Kind = (today, { owed, settings, hour }) => {
  const late = owed.get(addDays(today, -1))
  if (!late) return NO_ROWS
  const body = `${amountText(late.amount, settings)} على ${late.who}، تجاوزت موعدها.`
  return [{ id: `overdue-${today}`, date: today, hour, title: 'فواتير تأخرت', body, route: '/customers' }]
}

const lowStock: Kind = (today, { low, hour }) => {
  const [first, ...others] = low
  if (!first) return NO_ROWS
  // Among equals the earlier in the list stays: with stocks of 3, 1 and 1, the text counts three
  // products and names the second.
  const least = others.reduce((found, product) => (product.stock < found.stock ? product : found), first)
  const words =
    others.length === 0
      ? {
          title: 'صنف قارب على النفاد',
          body: `${first.name}: ${inParts(first.stock, first) ?? formatNumber(first.stock)} فقط.`,
        }
      : {
          title: 'أصناف قاربت على النفاد',
          body: `${counted(low.length, NOUNS.product)}، أقلّها ${least.name}.`,
        }
  return [{ id: `stock-${today}`, date: today, hour, ...words, route: '/products' }]
}

function expiryWords(name: string, daysLeft: number): string {
  if (daysLeft < 0) return `انتهت صلاحية ${name}.`
  return daysLeft === 0 ? `ينتهي ${name} اليوم.` : `ينتهي ${name} بعد ${counted(daysLeft, NOUNS.day)}.`
}

/**
 * `daysLeft` is counted from the window's last day, so the days from `today` to that day are added
 * back. If the last day is 30 days ahead, a product at -25 has 5 days left today, and ten days
 * later it stands at -5, expired.
 */
const expiry: Kind = (today, { expiring, last, settings, hour }) => {
  const daysToLast = daysBetween(today, last)
  const warned = expiryWindowOf(settings)
  // The list has to run from the soonest to the latest, as its first product is the one named.
  // With a window of 7 and products at 5, 7 and 9 days, two count: one is named, one is told as
  // another.
  const count = headLength(expiring, ({ daysLeft }) => daysLeft + daysToLast <= warned)
  const [soonest] = expiring
  if (!soonest || count === 0) return NO_ROWS
  const phrase = expiryWords(soonest.product.name, soonest.daysLeft + daysToLast)
  const words =
    count === 1
      ? { title: 'صنف تنتهي صلاحيته', body: phrase }
      : {
          title: 'أصناف تنتهي صلاحيتها',
          body: `${phrase} و${counted(count - 1, NOUNS.product)} غيره.`,
        }
  return [{ id: `expiry-${today}`, date: today, hour, ...words, route: '/products' }]
}

/**
 * One figure above zero is enough for a summary. Without figures there is none, which is how the
 * later days of `scheduleReminders` go without it.
 */
const summary: Kind = (today, { inputs, settings }) => {
  const { sold = 0, collected = 0, spent = 0 } = inputs.today ?? {}
  if (sold <= 0 && collected <= 0 && spent <= 0) return NO_ROWS
  const [soldText, collectedText, spentText] = [sold, collected, spent].map((amount) =>
    amountText(amount, settings),
  )
  return [
    {
      id: `summary-${today}`,
      date: today,
      hour: SUMMARY_HOUR,
      title: 'ملخص اليوم',
      body: `بعت ${soldText}، حصّلت ${collectedText}، وصرفت ${spentText}.`,
      route: '/reports',
    },
  ]
}

const backup: Kind = (today, { inputs: { unbacked = 0 }, hour }) => {
  if (unbacked < BACKUP_NUDGE) return NO_ROWS
  const body = `${counted(unbacked, NOUNS.change)} منذ آخر نسخة.`
  return [
    { id: `backup-${today}`, date: today, hour, title: 'خذ نسخة احتياطية', body, route: '/settings/backup' },
  ]
}

const lateCards: Kind = (today, { cards, settings, hour }) => {
  if (!cards?.oldest) return NO_ROWS
  // Counted anew for the day asked about, since waiting payments grow older through the window:
  // with the oldest from the 1st, it is 9 days on the 10th and 14 on the 15th. A date still ahead
  // counts as 0.
  const oldestDays = Math.max(0, daysBetween(cards.oldest, today))
  if (!isLate({ ...cards, oldestDays }, CARD_RAIL, settings)) return NO_ROWS
  const [total, count] = [amountText(cards.total, settings), counted(cards.count, NOUNS.cardOp)]
  return [
    {
      id: `rail-${today}`,
      date: today,
      hour,
      title: 'تأخّر استلام مستحقات البطاقات',
      body: `${total} من ${count}، أقدمها منذ ${counted(oldestDays, NOUNS.day)}. إذا استُلمت فسجّل استلامها.`,
      route: '/settle',
    },
  ]
}

const bills: Kind = (today, { inputs, hour }) =>
  (inputs.bills ?? NO_ROWS).map(({ billId, name, due, remindDays, amount }) => {
    // With a bill due on the 10th and 3 days' notice, the date is the 7th when asked on the 5th,
    // the 8th when asked on the 8th, and the 12th when asked on the 12th, by then as late.
    // Negative notice counts as none.
    const date = laterDay(today, addDays(due, -Math.max(0, remindDays)))
    const isLateBill = due < today
    const title = isLateBill ? 'فاتورة متأخرة' : date < due ? 'فاتورة تستحق قريبًا' : 'فاتورة تستحق اليوم'
    const when = `${isLateBill ? 'كان موعدها' : 'موعدها'} ${formatDayShort(due)}`
    // The id holds the due day and not the day of the reminder, so one bill keeps one id on
    // whichever day it is worked out.
    const id = `bill-${billId}-${due}`
    return { id, date, hour, title, body: `${name}: ${amount}، ${when}.`, route: '/personal/bills' }
  })

/**
 * Asked on the 10th, it gives the quotes that end on the 10th, 11th or 12th. Each is dated on its
 * own last day, which is why the title can say that it ends today.
 */
const endingQuotes: Kind = (today, { inputs, settings, hour }) => {
  const last = addDays(today, QUOTE_DAYS)
  return (inputs.quotes ?? inputs.rows).flatMap((quote) => {
    const { id, type, validUntil, total } = quote
    if (type !== 'quote' || !validUntil || validUntil < today || validUntil > last) return []
    const body = `عرضك ${toName(nameOf(quote), 'لـ ')} بـ ${amountText(total, settings)}.`
    const route = `/invoice?id=${id}`
    return { id: `quote-${id}`, date: validUntil, hour, title: 'عرض سعر ينتهي اليوم', body, route }
  })
}

/** The most pressing first. What is due comes before them all. */
const KINDS: readonly (readonly [NoticeSwitch, Kind])[] = [
  ['overdue', overdue],
  ['lowStock', lowStock],
  ['expiry', expiry],
  ['dailySummary', summary],
  ['backup', backup],
  ['railLate', lateCards],
  ['bills', bills],
  ['quoteExpiry', endingQuotes],
]

/**
 * A kind that is switched off is not worked out at all. The order of `KINDS` decides which
 * reminder `firstDated` meets first.
 */
function* othersOn(today: IsoDay, window: Window): Generator<LocalReminder> {
  for (const [name, kind] of KINDS) if (window.prefs[name]) yield* kind(today, window)
}

/** All that is due by that day in one reminder, then the others. */
function* remindersOn(today: IsoDay, window: Window): Generator<LocalReminder> {
  const { prefs, owed, settings, hour } = window
  const due = prefs.collect && owed.get(today)
  if (due) yield dueReminder(today, due, settings, { today, hour })
  yield* othersOn(today, window)
}

/** As they stand on one day. What falls due within `days` after it has a reminder for each of its days. */
export function buildReminders(
  inputs: ReminderInputs,
  settings: ReminderSettings,
  { today = isoDay(), days = REMINDER_DAYS, hour }: ReminderOptions = {},
): LocalReminder[] {
  // The window is a single day, so the days left in `expiring` need no shift here. What falls due
  // later comes from `dueReminders`, not from the window.
  const window = windowOf(inputs, settings, today, today, hour)
  const due = window.prefs.collect
    ? dueReminders(inputs.rows, settings, { today, days, hour: window.hour })
    : NO_ROWS
  return [...due, ...othersOn(today, window)]
}

/** Today's, and at most one for each later day. */
export function scheduleReminders(
  inputs: ReminderInputs,
  settings: ReminderSettings,
  { today = isoDay(), days = REMINDER_DAYS, hour }: ReminderOptions = {},
): LocalReminder[] {
  // The figures of today are taken out of the shared inputs, or each later day could repeat
  // today's summary as its own. Only the pass for today gets the full inputs back.
  const { today: figures, ...lasting } = inputs
  const window = windowOf(lasting, settings, today, addDays(today, days), hour)
  const scheduled = new Map<string, LocalReminder>()
  for (const reminder of remindersOn(today, { ...window, inputs })) {
    // Today's pass may already hold bills and quotes dated on later days. The first reminder with
    // an id stays, and a later day does not replace it.
    if (!scheduled.has(reminder.id)) scheduled.set(reminder.id, reminder)
  }
  for (let ahead = 1; ahead <= days; ahead++) {
    const first = firstDated(addDays(today, ahead), window)
    if (first && !scheduled.has(first.id)) scheduled.set(first.id, first)
  }
  return [...scheduled.values()]
}

/**
 * Reminders dated on another day are passed over, such as a quote that ends two days later. The
 * generator is left at the first match, so the less pressing kinds are not worked out.
 */
function firstDated(day: IsoDay, window: Window): LocalReminder | undefined {
  for (const reminder of remindersOn(day, window)) if (reminder.date === day) return reminder
  return undefined
}
