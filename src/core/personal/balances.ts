/** What each personal account holds, in its own currency. No balance is stored. */
import { addTo, type Rows } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import { type MoneyAmount, toDecimalString } from '@/core/values/money'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import type { PersonalAccount } from './accounts'
import { earlierFirst, INFLOW, type PersonalTxn, type PfTxnFields, txnsThrough } from './transactions'

export type TxnEffect = { readonly accountId: RecordId; readonly delta: MoneyAmount }

/** `after` is the balance once the record is counted. */
export type RegisterRow = {
  readonly txn: PersonalTxn
  readonly delta: MoneyAmount
  readonly after: MoneyAmount
}

type Opened = Pick<PersonalAccount, 'id' | 'opening' | 'openingOn'>

export function txnEffects(txn: PfTxnFields): TxnEffect[] {
  const effects: TxnEffect[] = []
  if (txn.accountId) {
    effects.push({ accountId: txn.accountId, delta: INFLOW.has(txn.kind) ? txn.amount : -txn.amount })
  }
  if (txn.kind === 'transfer' && txn.toAccountId) {
    effects.push({ accountId: txn.toAccountId, delta: txn.toAmount ?? txn.amount })
  }
  return effects
}

function openingBy({ opening, openingOn }: Opened, day: IsoDay | undefined): MoneyAmount {
  return day && openingOn && openingOn > day ? 0 : opening
}

/** The balance of every listed account at the end of a day; without one, over all records. */
export function accountBalances(
  accounts: Rows<Opened>,
  txns: Rows<PersonalTxn>,
  day?: IsoDay,
): Map<RecordId, MoneyAmount> {
  const balances = new Map(accounts?.map((account) => [account.id, openingBy(account, day)]))
  for (const { accountId, delta } of txnsThrough(txns, day).flatMap(txnEffects)) {
    if (balances.has(accountId)) addTo(balances, accountId, delta)
  }
  return balances
}

/** The records of one account with its running balance, newest first. */
export function accountRegister(account: Opened, txns: Rows<PersonalTxn>): RegisterRow[] {
  const effectsOf = (txn: PersonalTxn) => txnEffects(txn).filter(({ accountId }) => accountId === account.id)
  const own = (txns ?? []).filter((txn) => effectsOf(txn).length > 0).sort(earlierFirst)

  let after = account.opening
  const rows = own.map((txn) => {
    const delta = sumOf(effectsOf(txn), (effect) => effect.delta)
    after += delta
    return { txn, delta, after }
  })
  return rows.reverse()
}

/** The record that brings the books to what the account really holds; null when they agree. */
export function reconcileInput(
  account: Pick<PersonalAccount, 'id' | 'currency'>,
  bookBalance: MoneyAmount,
  actualBalance: MoneyAmount,
  day: IsoDay,
  categoryId?: RecordId,
): PfTxnFields | null {
  const difference = roundHalfUp(actualBalance - bookBalance)
  if (difference === 0) return null
  return withoutAbsent<PfTxnFields>({
    kind: difference < 0 ? 'expense' : 'income',
    on: day,
    accountId: account.id,
    amount: Math.abs(difference),
    currency: account.currency,
    categoryId,
    payee: 'فرق غير مسجّل',
    note: `تسوية: الرصيد الفعلي ${toDecimalString(actualBalance)} مقابل ${toDecimalString(bookBalance)} في التطبيق`,
  })
}
