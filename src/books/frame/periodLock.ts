/** Closing the books through a day, after which nothing dated on or before it may change. */
import type { BookClosing } from '@/core/settings/settings'
import { type IsoDay, isoTime } from '@/core/values/days'
import { anyDayLockProblem, refuseIf } from '@/core/values/refusal'
import { requireUid } from '@/store/writes/paths'
import { getSettings, saveSettings } from './settings'

/** An operation passes every day that it touches, the old and the new, before its first write. */
export async function assertPeriodOpen(...days: readonly (IsoDay | undefined)[]): Promise<void> {
  const { booksClosedThrough } = await getSettings()
  refuseIf(anyDayLockProblem(days, booksClosedThrough))
}

/** `balances` are the rows of the trial balance through that day. They are kept, to show any later drift. */
export async function closeBooks(through: IsoDay, balances: BookClosing['rows']): Promise<void> {
  requireUid()
  const { bookClosings = [] } = await getSettings()
  const rows = balances.map(({ accountId, accountName, closing }) => ({ accountId, accountName, closing }))
  await saveSettings({ booksClosedThrough: through, bookClosings: [...bookClosings, { through, rows }] })
}

export async function reopenBooks(): Promise<void> {
  requireUid()
  const { bookClosings = [] } = await getSettings()
  const last = bookClosings.at(-1)
  const stamped = last && [
    ...bookClosings.slice(0, -1),
    { ...last, reopenedAt: last.reopenedAt ?? isoTime() },
  ]
  await saveSettings({ booksClosedThrough: undefined, bookClosings: stamped ?? [] })
}
