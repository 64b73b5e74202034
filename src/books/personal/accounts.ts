/** The accounts of the personal space, and the money in them that is somebody else's. */
import { together } from '@/books/frame/together'
import { accountProblem, isHeldAccount, type PersonalAccount, type PfCustody } from '@/core/personal/accounts'
import { accountBalance, reconcileInput, txnsOfAccount } from '@/core/personal/balances'
import { seededCategoryId } from '@/core/personal/categories'
import { rateBookOf, rateOn } from '@/core/personal/rates'
import { cleanName, cleanText, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { isoDay, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete, batchPut } from '@/store/writes/batch'
import { changeRow, chosenIcon, homeCurrency, inPersonalSpace, refuseWhileLoading } from './space'
import { writeTxn } from './txns'

/** What is left out is cleared, except the opening balance, the picture and the custody: null clears the last two. */
export type PfAccountInput = Pick<PersonalAccount, 'name' | 'kind' | 'currency'> &
  Partial<Pick<PersonalAccount, 'id' | 'opening' | 'openingOn' | 'excluded' | 'note'>> & {
    readonly icon?: string | null
    readonly custody?: PfCustody | null
  }

/** Each record of the account tells whether its money was held for somebody, so they change with the account. */
export function savePfAccount(input: PfAccountInput): Promise<RecordId> {
  return inPersonalSpace(async () => {
    refuseIf(accountProblem(input))
    const { id = newId() } = input
    const stored = storedRow('pfAccounts', id)
    if (stored) refuseWhileLoading()
    const txns = txnsOfAccount(getData().pfTxns, id)
    if (stored && stored.currency !== input.currency && txns.length > 0) {
      throw new LedgerRefusal('لا تتغير عملة حساب سُجّلت عليه عمليات. افتح حسابًا جديدًا بالعملة الأخرى.')
    }

    const account = accountFrom(input, id, stored)
    const held = isHeldAccount(account) || undefined
    await together((writes) => {
      batchPut(writes, 'pfAccounts', account)
      for (const txn of txns) {
        if (txn.accountId === id && txn.held !== held)
          batchPut(writes, 'pfTxns', withoutAbsent({ ...txn, held }))
      }
    })
    return id
  })
}

function accountFrom(
  input: PfAccountInput,
  id: RecordId,
  stored: PersonalAccount | undefined,
): PersonalAccount {
  const { kind, currency, custody = stored?.custody } = input
  return withoutAbsent({
    ...stored,
    id,
    name: cleanName(input.name),
    kind,
    currency,
    opening: roundHalfUp(input.opening ?? stored?.opening ?? 0),
    openingOn: cleanText(input.openingOn),
    excluded: input.excluded || undefined,
    note: cleanText(input.note),
    icon: chosenIcon(input.icon, stored?.icon),
    custody: custody ? { person: cleanName(custody.person), side: custody.side } : undefined,
    createdAt: stored?.createdAt ?? isoTime(),
  })
}

export function archivePfAccount(id: RecordId, archived: boolean): Promise<void> {
  return changeRow('pfAccounts', id, (account) =>
    withoutAbsent({ ...account, archived: archived || undefined }),
  )
}

export function deletePfAccount(id: RecordId): Promise<void> {
  return inPersonalSpace(async () => {
    refuseWhileLoading()
    const { pfTxns, pfGoals, pfBills } = getData()
    if (txnsOfAccount(pfTxns, id).length > 0) {
      throw new LedgerRefusal('على هذا الحساب عمليات مسجلة. أرشفه بدلًا من حذفه.')
    }
    if (pfGoals?.some(({ accountId, archived }) => accountId === id && !archived)) {
      throw new LedgerRefusal('هذا الحساب حصّالة لهدف ادخار. احذف الهدف أولًا.')
    }
    if (pfBills?.some(({ accountId, active }) => accountId === id && active !== false)) {
      throw new LedgerRefusal('فاتورة متكررة تُدفع من هذا الحساب. غيّر حسابها أولًا.')
    }
    await together((writes) => batchDelete(writes, 'pfAccounts', id))
  })
}

/** Books the difference to what the account really holds. Nothing where there is none. */
export function reconcilePfAccount(id: RecordId, actual: MoneyAmount): Promise<RecordId | undefined> {
  return inPersonalSpace(async () => {
    const account = storedRow('pfAccounts', id)
    if (!account) throw new LedgerRefusal('الحساب غير موجود.')
    refuseWhileLoading()
    const books = getData()
    const balance = accountBalance(account, books.pfTxns)
    const difference = reconcileInput(account, balance, actual, isoDay(), feesCategory())
    if (!difference) return undefined
    // Nobody is asked for a rate here, but a difference in foreign money has its value too.
    const rate = rateOn(rateBookOf(books, homeCurrency()), account.currency, isoDay())?.rate
    // Two devices that find the same difference while the line is down book it under one id, and so once.
    const found = ['difference', id, isoDay(), balance, actual].join('-')
    return writeTxn({ ...difference, id: storedRow('pfTxns', found) ? newId() : found, rate })
  })
}

/** An older version of the app had an id of its own for the fees. */
const FEES = [seededCategoryId('bankFees'), 'cat-bankfees']

function feesCategory(): RecordId | undefined {
  const { pfCategories } = getData()
  const found =
    pfCategories?.find(({ id }) => FEES.includes(id)) ??
    pfCategories?.find(({ id }) => id === seededCategoryId('other'))
  return found?.id
}
