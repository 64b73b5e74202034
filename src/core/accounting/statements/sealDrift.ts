/** Closed books keep a sealed copy of their trial balance, which shows whether anything has moved since. */
import type { Journal } from '@/core/accounting/journal/journalEntry'
import type { BookClosing } from '@/core/settings/settings'
import type { MoneyAmount } from '@/core/values/money'
import { trialBalance } from './trialBalance'

export type DriftRow = {
  readonly accountId: string
  readonly accountName: string
  readonly sealed: MoneyAmount
  readonly now: MoneyAmount
}

/** The accounts that no longer close at their sealed figure, the largest difference first. */
export function sealDrift(seal: BookClosing, journal: Journal): DriftRow[] {
  const accounts = new Map<string, DriftRow>()
  for (const { accountId, accountName, closing } of seal.rows) {
    accounts.set(accountId, { accountId, accountName, sealed: closing, now: 0 })
  }
  for (const { accountId, accountName, closing } of trialBalance(journal, undefined, seal.through).rows) {
    accounts.set(accountId, { accountId, accountName, sealed: 0, ...accounts.get(accountId), now: closing })
  }

  const distance = ({ now, sealed }: DriftRow) => Math.abs(now - sealed)
  return [...accounts.values()].filter((row) => distance(row) > 0).sort((a, b) => distance(b) - distance(a))
}
