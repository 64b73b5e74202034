/** What the owner does with the accounts themselves: opens them, moves money between them, corrects them. */

import { manualEntryMemo } from '@/core/accounting/manualEntry'
import { ACCOUNT, accountById, BANK_PREFIX, WALLET_PREFIX } from '@/core/money/chart'
import type { Shift } from '@/core/money/shift'
import { byId } from '@/core/records/lists'
import { isoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { handoverToday } from './cashMoved'
import { type DrawerCount, drawerCounts, foundInTurn } from './drawerCounts'
import { type Journal, netDebit } from './journalEntry'
import type { JournalInputs } from './journalInputs'
import { withLateCash } from './lateCash'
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

/** The same for drawers that follow the books. `posted` holds all other entries, in one list or in several. */
export function postDrawers({ shifts }: JournalInputs, post: Post, ...posted: readonly Journal[]): void {
  postCounts(withLateCash(drawerCounts(shifts, ...posted), shifts), post)
}

export function postCounts(counts: readonly DrawerCount[], post: Post): void {
  for (const { shift, found } of foundInTurn(counts)) postVariance(shift, found, post)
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
