/** Lending, borrowing, and what comes back of it. A loan is nothing but its records. */
import { together } from '@/books/frame/together'
import { isOfLoan, opensLoan, recordsOfLoan } from '@/core/personal/loans'
import type { PersonalTxn } from '@/core/personal/transactions'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { type IsoDay, isIsoDay, isoDay } from '@/core/values/days'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData } from '@/store/state/snapshot'
import { batchDelete, batchPut } from '@/store/writes/batch'
import { type PfLoanInput, type PfRepayInput, pfLoanRows, pfRepayRows } from './loanRows'
import { homeCurrency, inPersonalSpace, refuseWhileLoading } from './space'
import { builtRows } from './txns'

/**
 * The drafts are built and checked before the first write, so a refused loan leaves nothing
 * behind. A new loan depends on the accounts and the home currency, not on earlier records, so
 * this does not wait for the lists to be complete.
 */
export function openPfLoan(input: PfLoanInput): Promise<{ loanId: RecordId; txnIds: RecordId[] }> {
  return inPersonalSpace(async () => {
    const { pfAccounts } = getData()
    const home = homeCurrency()
    const drafts = pfLoanRows(input, pfAccounts, home)
    const txnIds = await writeAll(builtRows(drafts, pfAccounts, home))
    return { loanId: drafts[0]?.loanId ?? '', txnIds }
  })
}

/**
 * The records are read inside the turn, so a second press sees what the first wrote. pfRepayRows
 * sets those rows aside by their id, and the same plan is written over them.
 */
export function repayPfLoans(input: PfRepayInput): Promise<RecordId[]> {
  return inPersonalSpace(async () => {
    // With a loan or an earlier repayment still to arrive, the money would be spread over the
    // wrong loans.
    refuseWhileLoading()
    const { pfAccounts: accounts, pfTxns: txns } = getData()
    const home = homeCurrency()
    const drafts = pfRepayRows(input, { accounts, txns }, home, isoDay())
    return writeAll(builtRows(drafts, accounts, home))
  })
}

async function writeAll(txns: readonly PersonalTxn[]): Promise<RecordId[]> {
  await together((writes) => {
    for (const txn of txns) batchPut(writes, 'pfTxns', txn)
  })
  return txns.map(({ id }) => id)
}

/** Without a day the loan is due at no time. */
export function setPfLoanDue(loanId: RecordId, due?: IsoDay): Promise<void> {
  return inPersonalSpace(async () => {
    refuseWhileLoading()
    if (due && !isIsoDay(due)) throw new LedgerRefusal('اختر موعد السداد.')
    const legs = (getData().pfTxns ?? []).filter((txn) => opensLoan(txn.kind) && isOfLoan(loanId)(txn))
    if (legs.length === 0) throw new LedgerRefusal('لم تعد هذه السلفة موجودة.')
    // The loanId is written along with the day, since a sum lent without a loan has none yet.
    // Repayments are left untouched.
    await writeAll(legs.map((leg) => withoutAbsent({ ...leg, loanId, loanDue: due || undefined })))
  })
}

/** Gives the records that went with it, for an undo. */
export function deletePfLoan(loanId: RecordId): Promise<PersonalTxn[]> {
  return inPersonalSpace(async () => {
    refuseWhileLoading()
    // Searches the full list, because a repayment that names no loan may belong to this one too.
    // Read before the delete, so that the caller gets whole records.
    const own = recordsOfLoan(loanId, getData().pfTxns)
    await together((writes) => {
      for (const { id } of own) batchDelete(writes, 'pfTxns', id)
    })
    return own
  })
}
