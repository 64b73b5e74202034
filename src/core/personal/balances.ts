/** What each personal account holds, in its own currency. No balance is stored. */
import { groupedByEach, NO_ROWS, type Rows } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import { type MoneyAmount, toDecimalString } from '@/core/values/money'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import type { PersonalAccount } from './accounts'
import { INFLOW, oldestTxnFirst, type PersonalTxn, type PfTxnFields, txnsThrough } from './transactions'

/** `after` is the balance once the record is counted. */
export type RegisterRow = {
  readonly txn: PersonalTxn
  readonly delta: MoneyAmount
  readonly after: MoneyAmount
}

type Opened = Pick<PersonalAccount, 'id' | 'opening' | 'openingOn'>

/** What a record adds to an account's balance, or takes from it. */
export function txnDelta(txn: PfTxnFields, accountId: RecordId): MoneyAmount {
  const { kind, amount } = txn
  const arrived = kind === 'transfer' && txn.toAccountId === accountId ? (txn.toAmount ?? amount) : 0
  if (txn.accountId !== accountId) return arrived
  return arrived + (INFLOW.has(kind) ? amount : -amount)
}

const txnsByAccount = groupedByEach(
  ({ kind, accountId, toAccountId }: PersonalTxn) =>
    [accountId, kind === 'transfer' ? toAccountId : undefined].filter((id) => id !== undefined),
  oldestTxnFirst,
)

/** The records that move money in the account, oldest first. */
export function txnsOfAccount(txns: Rows<PersonalTxn>, accountId: RecordId): readonly PersonalTxn[] {
  return txnsByAccount(txns).get(accountId) ?? NO_ROWS
}

function openingBy({ opening, openingOn }: Opened, day: IsoDay | undefined): MoneyAmount {
  return day && openingOn && openingOn > day ? 0 : opening
}

/** At the end of a day; without one, over all records. */
export function accountBalance(account: Opened, txns: Rows<PersonalTxn>, day?: IsoDay): MoneyAmount {
  const own = txnsThrough(txnsOfAccount(txns, account.id), day)
  return openingBy(account, day) + sumOf(own, (txn) => txnDelta(txn, account.id))
}

/** The balance of every listed account. */
export function accountBalances(
  accounts: Rows<Opened>,
  txns: Rows<PersonalTxn>,
  day?: IsoDay,
): Map<RecordId, MoneyAmount> {
  return new Map(accounts?.map((account) => [account.id, accountBalance(account, txns, day)]))
}

/** The records of one account with its running balance, newest first. */
export function accountRegister(account: Opened, txns: Rows<PersonalTxn>): RegisterRow[] {
  let after = account.opening
  const rows = txnsOfAccount(txns, account.id).map((txn) => {
    const delta = txnDelta(txn, account.id)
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
