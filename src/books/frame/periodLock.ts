/** Closing the books through a day, after which nothing dated on or before it may change. */
import { openingOf } from '@/core/accounting/firstGoods'
import { tellsOfGoods } from '@/core/money/openingBalances'
import type { BookClosing } from '@/core/settings/settings'
import { type IsoDay, isoTime } from '@/core/values/days'
import { anyDayLockProblem, LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { getData } from '@/store/state/snapshot'
import { getCapabilities } from '@/store/team/capabilities'
import { noteClosing } from '@/store/writes/journal'
import { requireUid } from '@/store/writes/paths'
import { haveArrived, refuseUntilMovesArrive } from './arrival'
import { getSettings, saveSettings } from './settings'

/** An operation passes every day that it touches, the old and the new, before its first write. */
export async function assertPeriodOpen(...days: readonly (IsoDay | undefined)[]): Promise<void> {
  const { booksClosedThrough } = await getSettings()
  refuseIf(anyDayLockProblem(days, booksClosedThrough))
}

/** For what follows by itself: in a closed period it stays as it is. */
export function isInClosedPeriod(day: IsoDay): boolean {
  return anyDayLockProblem([day], getData().settings?.booksClosedThrough) !== null
}

/** `balances` are the rows of the trial balance through that day. They are kept, to show any later drift. */
export async function closeBooks(through: IsoDay, balances: BookClosing['rows']): Promise<void> {
  requireUid()
  const { bookClosings = [], booksClosedThrough = '', opening } = await getSettings()
  // An earlier day opens those behind it again.
  if (through < booksClosedThrough) refuseReopening()
  const rows = balances.map(({ accountId, accountName, closing }) => ({ accountId, accountName, closing }))
  // What the products say can change with them, so it is written down with the first closing that reaches any.
  if (!tellsOfGoods(opening)) refuseUntilMovesArrive('expenses', 'entries')
  const begun = tellsOfGoods(opening) ? undefined : openingOf({ opening, booksClosedThrough }, getData())
  noteClosing(booksClosedThrough)
  await saveSettings({
    ...(begun && begun.date <= through && { opening: begun }),
    booksClosedThrough: through,
    bookClosings: [...bookClosings, { through, rows }],
  })
}

export async function reopenBooks(): Promise<void> {
  requireUid()
  refuseReopening()
  const { bookClosings = [] } = await getSettings()
  const last = bookClosings.at(-1)
  const stamped = last
    ? [...bookClosings.slice(0, -1), { ...last, reopenedAt: last.reopenedAt ?? isoTime() }]
    : []
  await saveSettings({ booksClosedThrough: undefined, bookClosings: stamped })
  await letProductsTell()
}

/**
 * Once no day is closed, what the products say can change again, and the opening figures with it: a bill that told what goods had
 * cost may go. Goods that somebody has written down otherwise stay as he wrote them.
 */
async function letProductsTell(): Promise<void> {
  const { opening } = await getSettings()
  const isKnown = haveArrived('stockMoves', 'catalog', 'expenses', 'entries')
  if (!tellsOfGoods(opening) || !isKnown || !getCapabilities().manageSettings) return
  const told = openingOf({ opening: { ...opening, stock: undefined } }, getData())
  if (told?.stock === opening.stock) await saveSettings({ opening: { stock: undefined } })
}

function refuseReopening(): void {
  if (!getCapabilities().reopenBooks) throw new LedgerRefusal('لا تملك صلاحية إعادة فتح الدفاتر المقفلة.')
}
