/** The accounts that a business adds to the chart, kept as two lists of its settings: its banks, and its own. */
import { refuseUntilArrived } from '@/books/frame/arrival'
import { getSettings, recordSettingsAudit, saveSettings } from '@/books/frame/settings'
import { BANK_PREFIX, type ChartAccount, isOwnAccount, OWN_PREFIX } from '@/core/money/chart'
import type { BankAccountEntry } from '@/core/money/paymentMethods'
import { NO_ROWS } from '@/core/records/lists'
import { cleanText, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData } from '@/store/state/snapshot'
import { addToList } from '@/store/writes/fieldValues'
import { requireUid, settingsDoc } from '@/store/writes/paths'
import { mergeDoc } from '@/store/writes/primitives'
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
  await putAccount('bankAccounts', withoutAbsent({ id, name: name.trim(), last4: cleanText(last4) }))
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
    books.purchases?.some(({ paidLater = NO_ROWS, extrasLater = NO_ROWS }) =>
      [...paidLater, ...extrasLater].some(({ bankAccountId }) => bankAccountId === id),
    ) ||
    books.transfers?.some(({ from, to }) => from === accountId || to === accountId) ||
    isInManualEntry(accountId)
  )
}

export async function saveCustomAccount(input: CustomAccountInput): Promise<string> {
  requireUid()
  const { id = OWN_PREFIX + newId(), code, name, kind } = input
  if (!isOwnAccount(id)) throw new LedgerRefusal('لا يمكن استخدام هذا المعرّف لحساب جديد.')

  await putAccount('customAccounts', { id, code: code.trim(), name: name.trim(), kind })
  return id
}

/** False, and nothing changes, while a manual entry names the account. */
export async function deleteCustomAccount(id: string): Promise<boolean> {
  requireUid()
  refuseUntilArrived(['manualEntries'], 'لم تكتمل قراءة القيود بعد. حاول بعد لحظة.')
  if (isInManualEntry(id)) return false

  const { customAccounts = [] } = await getSettings()
  await saveSettings({ customAccounts: customAccounts.filter((account) => account.id !== id) })
  return true
}

type Added = { readonly bankAccounts: BankAccountEntry; readonly customAccounts: ChartAccount }

/** An edited account keeps its place in the list. A new one comes last, and leaves those that other phones add. */
async function putAccount<List extends keyof Added>(list: List, account: Added[List]): Promise<void> {
  const accounts: readonly { readonly id: string }[] = (await getSettings())[list] ?? NO_ROWS
  if (accounts.some(({ id }) => id === account.id)) {
    return saveSettings({ [list]: accounts.map((other) => (other.id === account.id ? account : other)) })
  }
  const before = getData().settings
  await mergeDoc(settingsDoc(), { [list]: addToList(account), key: 'app' })
  recordSettingsAudit(before, { [list]: [...accounts, account] })
}
