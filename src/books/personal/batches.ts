/**
 * Many records in one go: a statement or a sheet that was read, a reorganisation, and the undo of either.
 * The database takes 400 writes at once. A larger set is cut in its order, and all its parts are on the device
 * before the operation ends, so that none can be missing after a restart or without a line.
 */
import { together } from '@/books/frame/together'
import { accountProblem, type PersonalAccount } from '@/core/personal/accounts'
import type { PersonalCategory } from '@/core/personal/categories'
import type { PersonalTxn } from '@/core/personal/transactions'
import type { PfTxnDraft } from '@/core/personal/txnInput'
import { cleanName, cleanText, type RecordId, withoutAbsent } from '@/core/records/record'
import { isoTime } from '@/core/values/days'
import { roundHalfUp } from '@/core/values/numbers'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete, batchPut } from '@/store/writes/batch'
import { homeCurrency, inPersonalSpace, refuseWhileLoading } from './space'
import { builtRows } from './txns'

export type PfBatchInput = {
  /** Chosen by the caller. All that the batch writes carries it, also after an edit. */
  readonly mark: string
  readonly accounts: readonly (Omit<PersonalAccount, 'opening'> & Partial<Pick<PersonalAccount, 'opening'>>)[]
  readonly categories: readonly Pick<PersonalCategory, 'id' | 'name' | 'kind'>[]
  readonly txns: readonly PfTxnDraft[]
}

export type PfBatchCount = { readonly txns: number; readonly accounts: number; readonly categories: number }

export type PfRowChanges = {
  readonly puts: { readonly accounts: readonly PersonalAccount[]; readonly txns: readonly PersonalTxn[] }
  readonly deletes: { readonly txns: readonly RecordId[]; readonly accounts: readonly RecordId[] }
}

export function savePfBatch(input: PfBatchInput): Promise<PfBatchCount> {
  return inPersonalSpace(async () => {
    refuseWhileLoading()
    const { mark: batch } = input
    // What is stored stands: its names, currency and opening balance are the user's, and no undo could bring them back.
    const accounts = input.accounts
      .filter(({ id }) => !storedRow('pfAccounts', id))
      .map((account) => batchAccount(account, batch))
    const categories = input.categories
      .filter(({ id }) => !storedRow('pfCategories', id))
      .map((category) => batchCategory(category, batch))
    const all = [...(getData().pfAccounts ?? []), ...accounts]
    const txns = builtRows(
      input.txns.map((txn) => ({ ...txn, batch })),
      all,
      homeCurrency(),
    )

    await together((writes) => {
      for (const account of accounts) batchPut(writes, 'pfAccounts', account)
      for (const category of categories) batchPut(writes, 'pfCategories', category)
      for (const txn of txns) batchPut(writes, 'pfTxns', txn)
    })
    return {
      txns: txns.length,
      accounts: madeBy(batch, 'pfAccounts', input.accounts),
      categories: madeBy(batch, 'pfCategories', input.categories),
    }
  })
}

/** How many of these the batch has made, now or the first time it was written. */
function madeBy(
  batch: string,
  collection: 'pfAccounts' | 'pfCategories',
  named: readonly { readonly id: RecordId }[],
): number {
  return named.filter(({ id }) => storedRow(collection, id)?.batch === batch).length
}

function batchAccount(account: PfBatchInput['accounts'][number], batch: string): PersonalAccount {
  refuseIf(accountProblem(account))
  return withoutAbsent({
    ...account,
    name: cleanName(account.name),
    opening: roundHalfUp(account.opening ?? 0),
    openingOn: cleanText(account.openingOn),
    note: cleanText(account.note),
    batch,
    createdAt: isoTime(),
  })
}

function batchCategory(
  { id, name, kind }: PfBatchInput['categories'][number],
  batch: string,
): PersonalCategory {
  if (!cleanText(name)) throw new LedgerRefusal('اكتب اسم التصنيف.')
  return { id, name: cleanName(name), kind, batch, createdAt: isoTime() }
}

/** `kept` counts the accounts and categories that something else uses by now, and that therefore stay. */
export function undoPfBatch(mark: string): Promise<PfBatchCount & { readonly kept: number }> {
  return inPersonalSpace(async () => {
    refuseWhileLoading()
    const {
      pfTxns = [],
      pfAccounts = [],
      pfCategories = [],
      pfGoals = [],
      pfBills = [],
      pfBudgets = [],
    } = getData()
    const isOfBatch = ({ batch }: { readonly batch?: string }) => batch === mark
    const txns = pfTxns.filter(isOfBatch)
    const others = pfTxns.filter((txn) => !isOfBatch(txn))
    const usedAccounts = new Set([
      ...others.flatMap(({ accountId, toAccountId }) => [accountId, toAccountId]),
      ...[...pfGoals, ...pfBills].map(({ accountId }) => accountId),
    ])
    const usedCategories = new Set([...others, ...pfBudgets, ...pfBills].map(({ categoryId }) => categoryId))

    const made = [...pfAccounts.filter(isOfBatch), ...pfCategories.filter(isOfBatch)]
    const accounts = pfAccounts.filter((account) => isOfBatch(account) && !usedAccounts.has(account.id))
    const categories = pfCategories.filter((own) => isOfBatch(own) && !usedCategories.has(own.id))
    await together((writes) => {
      for (const { id } of txns) batchDelete(writes, 'pfTxns', id)
      for (const { id } of accounts) batchDelete(writes, 'pfAccounts', id)
      for (const { id } of categories) batchDelete(writes, 'pfCategories', id)
    })
    const count = { txns: txns.length, accounts: accounts.length, categories: categories.length }
    return { ...count, kept: made.length - accounts.length - categories.length }
  })
}

/** Applies a planned reorganisation, or its undo. Whoever planned it has also checked it. */
export function savePfRows({ puts, deletes }: PfRowChanges): Promise<void> {
  return inPersonalSpace(() =>
    together((writes) => {
      for (const account of puts.accounts) batchPut(writes, 'pfAccounts', dated(account))
      for (const txn of puts.txns) batchPut(writes, 'pfTxns', dated(txn))
      for (const id of deletes.txns) batchDelete(writes, 'pfTxns', id)
      for (const id of deletes.accounts) batchDelete(writes, 'pfAccounts', id)
    }),
  )
}

const dated = <Row extends PersonalAccount | PersonalTxn>(row: Row): Row =>
  withoutAbsent({ ...row, createdAt: row.createdAt ?? isoTime() })
