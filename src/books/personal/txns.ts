/** The records of personal money: each is written whole, and what an editor does not pass again is gone. */
import { together } from '@/books/frame/together'
import type { PersonalAccount } from '@/core/personal/accounts'
import { billPaymentId, paymentsByBill } from '@/core/personal/bills'
import { personKey } from '@/core/personal/debts'
import { carryLoan } from '@/core/personal/loanInput'
import { isOfLoan, isWholeLoan, opensLoan } from '@/core/personal/loans'
import type { PersonalTxn, PfTxnFields } from '@/core/personal/transactions'
import { type PfTxnDraft, type PfTxnInput, pfTxnRow, txnProblem } from '@/core/personal/txnInput'
import type { Rows } from '@/core/records/lists'
import { newId, type RecordId } from '@/core/records/record'
import { isEqual } from '@/core/records/unchanged'
import { formatDay, isoTime } from '@/core/values/days'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete, batchPut } from '@/store/writes/batch'
import { homeCurrency, inPersonalSpace } from './space'

/**
 * An editor passes the bill, price, rest, tags and reference again. Only the loan is kept by itself, as long as the
 * input says nothing of it: an empty `loanId` takes the record out of its loan.
 */
export function savePfTxn(input: PfTxnInput): Promise<RecordId> {
  return inPersonalSpace(() => writeTxn(input))
}

/** For an operation that ends in one record, within its turn. */
export async function writeTxn(input: PfTxnInput): Promise<RecordId> {
  const isEdit = input.id !== undefined && storedRow('pfTxns', input.id) !== undefined
  const txn =
    !isEdit && input.billId && input.billDue
      ? plannedPayment(input, input.billId, input.billDue)
      : plannedTxn(input)
  const stored = storedRow('pfTxns', txn.id)
  if (txn === stored) return txn.id
  await together((writes) => {
    for (const row of [txn, ...renamedWith(txn, stored)]) batchPut(writes, 'pfTxns', row)
  })
  return txn.id
}

/**
 * A name that is put right where the loan was opened is right in all of it. Else its repayments would stay with
 * somebody who never borrowed, and to whom the user would seem to owe them.
 */
function renamedWith(txn: PersonalTxn, stored: PersonalTxn | undefined): PersonalTxn[] {
  if (!stored || !opensLoan(stored.kind) || !opensLoan(txn.kind)) return []
  const { id, person } = txn
  const before = personKey(stored.person)
  const loanId = stored.loanId ?? id
  if (before === personKey(person) || loanId !== (txn.loanId ?? id)) return []
  const isOwn = isOfLoan(loanId)
  return (getData().pfTxns ?? [])
    .filter((other) => other.id !== id && isOwn(other) && personKey(other.person) === before)
    .map((other) => ({ ...other, person }))
}

export function deletePfTxn(id: RecordId): Promise<void> {
  return inPersonalSpace(() => together((writes) => batchDelete(writes, 'pfTxns', id)))
}

/** Undoes a deletion or an edit. */
export function restorePfTxn(txn: PersonalTxn): Promise<void> {
  return restorePfTxns([txn])
}

export function restorePfTxns(txns: readonly PersonalTxn[]): Promise<void> {
  return inPersonalSpace(() =>
    together((writes) => {
      for (const txn of txns) batchPut(writes, 'pfTxns', txn)
    }),
  )
}

function plannedTxn(input: PfTxnInput): PersonalTxn {
  const { id = newId() } = input
  const { pfAccounts: accounts } = getData()
  const home = homeCurrency()
  const stored = storedRow('pfTxns', id)
  const isLoanKept = stored && input.loanId === undefined
  const whole = isLoanKept ? { ...input, ...keptLoan(stored, pfTxnRow(input, accounts, home)) } : input
  return checkedTxn({ ...whole, id, batch: input.batch ?? stored?.batch }, accounts, home)
}

/**
 * Who lent 700 out of the wrong account lent 700 dollars, and not dinars at one to the dollar: that would become the
 * price of every dollar he has.
 */
function keptLoan(stored: PersonalTxn, next: PfTxnFields) {
  const isWhole = isWholeLoan(stored, getData().pfTxns)
  if (isWhole && next.amount === stored.amount)
    return carryLoan({ ...stored, loanCurrency: next.currency }, next)
  // What came back may name a record that names no loan itself.
  const isNamed = !isWhole && opensLoan(stored.kind)
  return carryLoan(isNamed ? { ...stored, loanId: stored.loanId ?? stored.id } : stored, next)
}

/**
 * Its id comes from the bill and the due day, so that the rent that is paid on two phones is paid once. What one of
 * them already knows to be paid is not paid again: the same payment stands, and another one is refused.
 */
function plannedPayment(input: PfTxnInput, billId: RecordId, due: string): PersonalTxn {
  const paid = paymentsByBill(getData().pfTxns)
    .get(billId)
    ?.find(({ billDue }) => billDue === due)
  const own = billPaymentId(billId, due)
  // An edit may have made something else of the record that once paid it, and that one stays.
  const free = storedRow('pfTxns', own) ? `${own}-again` : own
  const payment = plannedTxn({ ...input, id: paid?.id ?? free })
  if (!paid) return payment
  if (isEqual({ ...paid, ...payment }, paid)) return paid
  throw new LedgerRefusal(`دُفعت هذه الفاتورة عن ${formatDay(due)}. افتح دفعتها إن أردت تعديلها.`)
}

/** Records as loans and batches plan them: all are checked before the first is written. */
export function builtRows(
  drafts: readonly PfTxnDraft[],
  accounts: Rows<PersonalAccount>,
  home: string,
): PersonalTxn[] {
  const now = isoTime()
  return drafts.map((draft) => checkedTxn(draft, accounts, home, now))
}

function checkedTxn(
  draft: PfTxnDraft,
  accounts: Rows<PersonalAccount>,
  home: string,
  now = isoTime(),
): PersonalTxn {
  const { id } = draft
  const stored = storedRow('pfTxns', id)
  const row = pfTxnRow(draft, accounts, home, stored)
  refuseIf(txnProblem({ ...draft, currency: row.currency, toAmount: row.toAmount }, accounts, home))
  return { ...row, id, createdAt: stored?.createdAt ?? now }
}
