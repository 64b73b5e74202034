/** What the collector's list says of its rows. */

import { groupKey } from '@/core/catalogue/priceLists'
import { CHEQUE_KIND_LABEL, CHEQUE_STATUS_LABEL, type Cheque } from '@/core/money/cheques'
import type { ById, Rows } from '@/core/records/lists'
import { compareNames } from '@/core/values/arabicText'
import { counted, NOUNS } from '@/core/values/counted'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import type { CollectionRow } from '@/core/wholesale/collections'

/** Two spellings of one group are one, shown as it was first met. */
export function customerGroupsOf(rows: readonly Pick<CollectionRow, 'group'>[]): string[] {
  const spellings = new Map<string, string>()
  for (const { group } of rows) {
    if (group && !spellings.has(groupKey(group))) spellings.set(groupKey(group), group)
  }
  return [...spellings.values()].sort(compareNames)
}

/** The age of his debt, and the routes that pass by him. */
export function debtAgeLine(
  { since, days, routeIds }: Pick<CollectionRow, 'since' | 'days' | 'routeIds'>,
  routes: ById<{ readonly name: string }>,
): string {
  const age = days === 0 ? 'منذ اليوم' : `منذ ${counted(days, NOUNS.day)}`
  const routeNames = routeIds.flatMap((id) => routes.get(id)?.name ?? []).join('، ')
  return [since && age, routeNames].filter(Boolean).join(' · ')
}

/** Of the cheques that he has given, and the bank has yet to pay. */
export function openChequesLine(
  cheques: Rows<Pick<Cheque, 'amount'>>,
  withSymbol: (amount: MoneyAmount) => string,
): string | undefined {
  if (!cheques?.length) return undefined
  const one = `${CHEQUE_KIND_LABEL.received} ${CHEQUE_STATUS_LABEL.pending}`
  const sum = sumOf(cheques, ({ amount }) => amount)
  return `${cheques.length === 1 ? one : 'صكوك مقبوضة معلّقة'}: ${withSymbol(sum)}`
}

export function debtSentence(
  { owed, limit }: Pick<CollectionRow, 'owed' | 'limit'>,
  customerWord: string,
  withSymbol: (amount: MoneyAmount) => string,
): string {
  const debt = `عليه ${withSymbol(owed)}`
  if (limit === undefined) return debt
  return `${debt} · ${limit === 0 ? `هذا ال${customerWord} للبيع نقدًا فقط.` : `سقف الدين ${withSymbol(limit)}`}`
}
