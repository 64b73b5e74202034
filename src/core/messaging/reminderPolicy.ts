/**
 * When a customer is reminded of what he owes: the business's choice, over it his own, over that his project's.
 * The web service reminds by it; here are its rules, and the words in which the choices are offered.
 */
import type { CustomerRecord } from '@/core/parties/parties'
import type { Project } from '@/core/projects/project'
import type { ReminderPolicy, WaAutoOverride } from '@/core/settings/notifications'
import { counted, NOUNS } from '@/core/values/counted'
import { daysBetween, type IsoDay } from '@/core/values/days'
import { clamp } from '@/core/values/numbers'

export const DEFAULT_REMINDER_POLICY: ReminderPolicy = {
  before: 3,
  onDue: true,
  overdueEvery: 7,
  overdueMax: 4,
}

const HIGHEST = { before: 30, overdueEvery: 90, overdueMax: 12 }

/** As it is stored: any field may be missing, and another version may have written something else into it. */
export type PolicyLayer = { readonly [Field in keyof ReminderPolicy]?: unknown } | null | undefined

/** The lowest layer comes first. What is no number gives the default, and not a lower layer's value. */
export function reminderPolicy(...layers: readonly PolicyLayer[]): ReminderPolicy {
  const chosen = (field: keyof ReminderPolicy) => layers.findLast((layer) => layer?.[field] != null)?.[field]
  const wholeOf = (field: keyof typeof HIGHEST) => {
    const whole = Math.floor(Number(chosen(field) ?? Number.NaN))
    return Number.isFinite(whole) ? clamp(whole, 0, HIGHEST[field]) : DEFAULT_REMINDER_POLICY[field]
  }
  const onDue = chosen('onDue')
  return {
    before: wholeOf('before'),
    onDue: typeof onDue === 'boolean' ? onDue : DEFAULT_REMINDER_POLICY.onDue,
    overdueEvery: wholeOf('overdueEvery'),
    overdueMax: wholeOf('overdueMax'),
  }
}

export type AutoMessages = {
  readonly off: boolean
  /** Nothing at all reaches him, not even what is sent by hand. */
  readonly optedOut: boolean
  readonly reminders: ReminderPolicy
}

/** What goes out by itself about one document. */
export function waAutoFor(
  business: PolicyLayer,
  customer?: Pick<CustomerRecord, 'waAuto' | 'whatsappOptOut'> | null,
  project?: Pick<Project, 'waAuto'> | null,
): AutoMessages {
  const overrides: readonly (WaAutoOverride | undefined)[] = [customer?.waAuto, project?.waAuto]
  return {
    off: overrides.some((override) => override?.off === true),
    optedOut: customer?.whatsappOptOut === true,
    reminders: reminderPolicy(business, ...overrides.map((override) => override?.reminders)),
  }
}

/** An override as it is merged into its record: what has no value is deleted there. */
export function waAutoPatch({ off, reminders }: WaAutoOverride = {}): object | undefined {
  if (!off && !reminders) return undefined
  const fields = Object.keys(DEFAULT_REMINDER_POLICY) as (keyof ReminderPolicy)[]
  const timing =
    reminders && Object.fromEntries(fields.map((field) => [field, reminders[field] ?? undefined]))
  return { off: off || undefined, reminders: timing }
}

/** Which reminder a document that is not yet paid gets today. Either day may carry a time after it. */
export function reminderToday(
  { before, onDue, overdueEvery, overdueMax }: ReminderPolicy,
  dueDay: IsoDay | undefined,
  today: IsoDay | undefined,
): 'before' | 'today' | 'overdue' | undefined {
  if (!dueDay || !today) return undefined
  const late = daysBetween(dueDay.slice(0, 10), today.slice(0, 10))
  if (late === 0) return onDue ? 'today' : undefined
  if (late < 0) return before > 0 && -late === before ? 'before' : undefined
  const isItsTurn = overdueEvery > 0 && late % overdueEvery === 0 && late / overdueEvery <= overdueMax
  return isItsTurn ? 'overdue' : undefined
}

export type NumberChoice = { readonly value: number; readonly label: string }

/** A stored value that is not among those offered stands in its place among them. */
function choices(
  offered: readonly number[],
  current: number | undefined,
  wordsOf: (value: number) => string,
) {
  const values = current === undefined || offered.includes(current) ? offered : [...offered, current]
  return values.toSorted((a, b) => a - b).map((value): NumberChoice => ({ value, label: wordsOf(value) }))
}

export function beforeChoices(current?: number): NumberChoice[] {
  return choices([0, 1, 2, 3, 5, 7, 14], current, beforeWords)
}

export function overdueEveryChoices(current?: number): NumberChoice[] {
  return choices([0, 1, 3, 7, 14, 30], current, everyWords)
}

export function overdueMaxChoices(current?: number): NumberChoice[] {
  return choices([1, 2, 3, 4, 6, 8, 12], current, (times) => `حتى ${timesWords(times)}`)
}

function beforeWords(days: number): string {
  if (days === 0) return 'لا تذكير قبل الموعد'
  if (days === 1) return 'قبل الموعد بيوم'
  if (days === 2) return 'قبل الموعد بيومين'
  return `قبل الموعد بـ${counted(days, NOUNS.day)}`
}

const NAMED_PERIODS = new Map([
  [0, 'لا تذكير بعد الموعد'],
  [1, 'كل يوم'],
  [2, 'كل يومين'],
  [7, 'كل أسبوع'],
  [14, 'كل أسبوعين'],
])

function everyWords(days: number): string {
  return NAMED_PERIODS.get(days) ?? `كل ${counted(days, NOUNS.day)}`
}

function timesWords(times: number): string {
  if (times === 1) return 'مرة واحدة'
  if (times === 2) return 'مرتين'
  return `${times} ${times > 10 ? 'مرة' : 'مرات'}`
}

/** The whole policy in one line. */
export function reminderSummary({ before, onDue, overdueEvery, overdueMax }: ReminderPolicy): string {
  const until = [before > 0 && beforeWords(before), onDue && 'يوم الموعد'].filter(Boolean).join('، و')
  const after =
    overdueEvery > 0 && overdueMax > 0 && `${everyWords(overdueEvery)} بعده حتى ${timesWords(overdueMax)}`
  return [until, after].filter(Boolean).join('، ثم ') || 'لا تذكيرات'
}
