/** The accounts that a business adds to the chart, kept as two lists of its settings: its banks, and its own. */
import { getSettings, saveSettings } from '@/books/frame/settings'
import { BANK_PREFIX, type ChartAccount, isOwnAccount, OWN_PREFIX } from '@/core/money/chart'
import type { BankAccountEntry } from '@/core/money/paymentMethods'
import { cleanText, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData, hasLoaded } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'
import { assertMovementsLoaded, isInManualEntry } from './accountUse'

export type BankAccountInput = Omit<BankAccountEntry, 'id'> & { readonly id?: RecordId }

export type CustomAccountInput = Omit<ChartAccount, 'id'> & { readonly id?: string }

const NAMING_A_BANK = [
  'payments',
  'expenses',
  'settlements',
  'purchases',
  'expenseSchedules',
  'entries',
  'payroll',
] as const

export async function saveBankAccount({ id = newId(), name, last4 }: BankAccountInput): Promise<RecordId> {
  requireUid()
  const { bankAccounts = [] } = await getSettings()
  const account = withoutAbsent({ id, name: name.trim(), last4: cleanText(last4) })
  await saveSettings({ bankAccounts: withAccount(bankAccounts, account) })
  return id
}

/** False, and nothing changes, while any record names the account. */
export async function deleteBankAccount(id: RecordId): Promise<boolean> {
  requireUid()
  assertMovementsLoaded([...NAMING_A_BANK, 'transfers', 'manualEntries'])
  if (isBankInUse(id)) return false

  const { bankAccounts = [] } = await getSettings()
  await saveSettings({ bankAccounts: bankAccounts.filter((account) => account.id !== id) })
  return true
}

function isBankInUse(id: RecordId): boolean {
  const books = getData()
  const accountId = BANK_PREFIX + id
  return (
    NAMING_A_BANK.some((name) => books[name]?.some(({ bankAccountId }) => bankAccountId === id)) ||
    books.transfers?.some(({ from, to }) => from === accountId || to === accountId) ||
    isInManualEntry(accountId)
  )
}

export async function saveCustomAccount(input: CustomAccountInput): Promise<string> {
  requireUid()
  const { id = OWN_PREFIX + newId(), code, name, kind } = input
  if (!isOwnAccount(id)) throw new LedgerRefusal('لا يمكن استخدام هذا المعرّف لحساب جديد.')

  const { customAccounts = [] } = await getSettings()
  const account = { id, code: code.trim(), name: name.trim(), kind }
  await saveSettings({ customAccounts: withAccount(customAccounts, account) })
  return id
}

/** False, and nothing changes, while a manual entry names the account. */
export async function deleteCustomAccount(id: string): Promise<boolean> {
  requireUid()
  if (!hasLoaded('manualEntries')) throw new LedgerRefusal('لم تكتمل قراءة القيود بعد. حاول بعد لحظة.')
  if (isInManualEntry(id)) return false

  const { customAccounts = [] } = await getSettings()
  await saveSettings({ customAccounts: customAccounts.filter((account) => account.id !== id) })
  return true
}

/** An edited account keeps its place in the list; a new one comes last. */
function withAccount<Account extends { readonly id: string }>(
  accounts: readonly Account[],
  saved: Account,
): Account[] {
  if (!accounts.some(({ id }) => id === saved.id)) return [...accounts, saved]
  return accounts.map((account) => (account.id === saved.id ? saved : account))
}
