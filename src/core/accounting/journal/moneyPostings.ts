/** What the owner does with the accounts themselves: opens them, moves money between them, corrects them. */

import { manualEntryMemo } from '@/core/accounting/manualEntry'
import { ACCOUNT, accountById, BANK_PREFIX, WALLET_PREFIX } from '@/core/money/chart'
import type { Shift } from '@/core/money/shift'
import { byId, groupedBy, NO_ROWS } from '@/core/records/lists'
import { compareText } from '@/core/values/arabicText'
import { addDays, daysBetween, type IsoDay, isoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import {
  cashHandedOver,
  cashMoved,
  entriesOfDrawer,
  foundToday,
  handoverToday,
  inOrderOfClose,
  movesCash,
} from './cashMoved'
import { type Journal, type JournalEntry, netDebit } from './journalEntry'
import type { JournalInputs } from './journalInputs'
import { credit, debit, memoOf, type Post } from './posting'

export function postOpening({ opening }: JournalInputs, post: Post): void {
  if (!opening) return
  const held = [
    debit(ACCOUNT.cash, opening.cash),
    debit(ACCOUNT.bank, opening.bank),
    ...Object.entries(opening.banks ?? {}).map(([id, amount]) => debit(BANK_PREFIX + id, amount)),
    ...Object.entries(opening.wallets ?? {}).map(([id, amount]) => debit(WALLET_PREFIX + id, amount)),
    debit(ACCOUNT.inventory, opening.stock),
  ]
  // Settings written before a figure existed lack it.
  const worth = sumOf(held, ({ amount }) => amount || 0)
  post({
    source: 'opening',
    record: { id: 'shop', date: opening.date },
    memo: 'الأرصدة الافتتاحية',
    postings: [...held, credit(ACCOUNT.openingEquity, worth)],
  })
}

export function postTransfers({ transfers = [], methods, own }: JournalInputs, post: Post): void {
  const nameOf = (accountId: string) => accountById(accountId, methods, own)?.name ?? accountId
  for (const transfer of transfers) {
    const { from, to, amount, note } = transfer
    post({
      source: 'transfer',
      record: transfer,
      memo: memoOf(`تحويل من ${nameOf(from)} إلى ${nameOf(to)}`, note),
      postings: [debit(to, amount), credit(from, amount)],
    })
  }
}

/** The float only changes hands. What the count at the close finds over or short changes the cash. */
export function postShifts({ shifts = [] }: JournalInputs, post: Post): void {
  for (const shift of shifts) if (!shift.followsBooks) postVariance(shift, shift.variance, post)
}

/**
 * The same for drawers that follow the books. A sale that is corrected after the close, or comes in late, may explain
 * what seemed to be missing. `posted` holds all other entries, in one list or in several.
 */
export function postDrawers({ shifts = [] }: JournalInputs, post: Post, ...posted: readonly Journal[]): void {
  // Two phones without a line may each have opened a drawer for one cashier. His money is in one of them only.
  const counted = new Set<JournalEntry>()
  const parts = [...posted, cashHandedOver(shifts, ...posted)]
  const drawers = shifts.filter(({ followsBooks, repCash, closedAt }) => followsBooks && !repCash && closedAt)
  for (const shift of drawers.sort(inOrderOfClose)) {
    const ofItsDays = drawerDays(shift).flatMap((day) =>
      parts.flatMap((part) => cashByDay(part).get(day) ?? NO_ROWS),
    )
    const entries = entriesOfDrawer(ofItsDays, shift.openedAt, shift.closedAt, shift.openedBy).filter(
      (entry) => !counted.has(entry),
    )
    for (const entry of entries) counted.add(entry)
    const { takings, paidOut } = cashMoved(entries)
    postVariance(shift, foundToday(shift, shift.float + takings - paidOut), post)
  }
}

/** The same for what reps have handed over. It comes last, as a rep owes what was over or missing in his own drawer. */
export function postHandovers(
  { shifts = [] }: JournalInputs,
  post: Post,
  ...posted: readonly Journal[]
): void {
  for (const shift of shifts)
    if (shift.followsBooks && shift.repCash) postVariance(shift, handoverToday(shift, posted).variance, post)
}

/**
 * The days on which a closed drawer that follows the books was open, as the times of entries begin. Of a rep's handover, the
 * one on which its cash went into such a drawer.
 */
export function drawerDays({ followsBooks, repCash, openedAt, closedAt }: Shift): IsoDay[] {
  if (!closedAt || !(followsBooks || repCash)) return []
  const first = (repCash ? closedAt : openedAt).slice(0, 10)
  const days = 1 + daysBetween(first, closedAt.slice(0, 10))
  return Array.from({ length: days }, (_, at) => addDays(first, at))
}

/** What a count found is no money that moves. */
const cashByDay = groupedBy(
  (entry: JournalEntry) => (movesCash(entry) && entry.source !== 'shift' ? entry.at.slice(0, 10) : undefined),
  (a, b) => compareText(a.id, b.id),
)

function postVariance(
  { id, closedAt, openedBy, openedByName, repCash }: Shift,
  variance: MoneyAmount | undefined,
  post: Post,
): void {
  if (!closedAt || !variance) return
  const what = `${variance < 0 ? 'عجز' : 'زيادة'} في ${repCash ? 'تسليم المندوب' : 'الوردية'}`
  post({
    source: 'shift',
    // Stamped with the close and its cashier, so that it counts in no later shift and nobody else's drawer.
    record: { id, date: isoDay(Date.parse(closedAt)), createdAt: closedAt, createdBy: openedBy },
    memo: memoOf(what, openedByName),
    postings: [debit(ACCOUNT.cash, variance), credit(ACCOUNT.cashVariance, variance)],
  })
}

/** Posted as written, even where it does not balance: the reports point such an entry out. */
export function postManualEntries({ manual = [], own }: JournalInputs, post: Post): void {
  for (const entry of manual) {
    post({
      source: 'manual',
      record: entry,
      memo: manualEntryMemo(entry),
      href: '/adjust',
      postings: entry.lines.map((line) =>
        debit(line.accountId, netDebit(line), byId(own).get(line.accountId)?.name ?? line.accountName),
      ),
    })
  }
}
