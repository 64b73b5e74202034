/** What a move writes of the day on which the books begin, and of what the business held on it. */
import type { OpeningBalances } from '@/core/money/openingBalances'
import { type IsoDay, isIsoDay, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { LedgerRefusal } from '@/core/values/refusal'
import { saveMove } from './moveRecord'

export async function setMigrationStart(date: IsoDay): Promise<void> {
  if (!isIsoDay(date)) throw new LedgerRefusal('اختر يوم البداية.')
  await saveMove({ done: { start: isoTime() } }, { date })
}

type OpeningMoney = Pick<OpeningBalances, 'cash' | 'bank'> &
  Partial<Pick<OpeningBalances, 'wallets' | 'banks'>>

export function saveMigrationMoney({ cash, bank, wallets, banks }: OpeningMoney): Promise<void> {
  const money = { cash, bank, ...(wallets && { wallets }), ...(banks && { banks }) }
  return saveMove({ done: { money: isoTime() } }, money)
}

/** The goods on the shelves, at cost. */
export function setMigrationStock(value: MoneyAmount): Promise<void> {
  const stock = Math.max(0, Math.round(value))
  return saveMove({ stockSet: stock, done: { products: isoTime() } }, { stock })
}
