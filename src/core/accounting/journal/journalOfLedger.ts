/** The journal of a whole business, derived from nothing. That of the open one is kept up to date by `journalFor`. */
import type { Books } from '@/core/books'
import type { AccountNames } from '@/core/money/chart'
import { bankAccountLabel, methodsOrDefaults, type PaymentSettings } from '@/core/money/paymentMethods'
import { NO_ROWS, perList, rememberLast } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { BusinessSettings } from '@/core/settings/settings'
import type { Journal } from './journalEntry'
import type { JournalInputs } from './journalInputs'
import { POSTING_RULES, postedBy } from './journalOf'

type JournalSettings = Partial<Pick<BusinessSettings, (typeof JOURNAL_SETTINGS)[number]>>

export type Ledger = Books & { readonly settings?: JournalSettings | null }

/** A change in any other collection leaves the journal as it is. */
export const JOURNAL_COLLECTIONS = [
  'invoices',
  'payments',
  'expenses',
  'entries',
  'categories',
  'customers',
  'suppliers',
  'manualEntries',
  'purchases',
  'stockMoves',
  'settlements',
  'transfers',
  'shifts',
  'payroll',
  'projectHolds',
  'subClaims',
  'siteIssues',
  'projects',
] as const

const JOURNAL_SETTINGS = [
  'paymentMethods',
  'bankAccounts',
  'customAccounts',
  'opening',
  'decimals',
  'railTerms',
] as const

const slotFor = rememberLast((..._inputs: unknown[]): { journal?: Journal } => ({}))

const namesById = perList(
  (rows: readonly { readonly id: RecordId; readonly name: string }[]) =>
    new Map(rows.map(({ id, name }) => [id, name])),
)

/** The names of the money accounts, by the id of their payment method or bank account. */
export function accountNames({ paymentMethods, bankAccounts = [] }: PaymentSettings): AccountNames {
  return new Map([
    ...methodsOrDefaults(paymentMethods).map(({ id, label }) => [id, label] as const),
    ...bankAccounts.map((account) => [account.id, bankAccountLabel(account)] as const),
  ])
}

/** The same list for as long as nothing that it is derived from has changed. */
export function journalOfLedger(ledger: Ledger): Journal {
  const settings = ledger.settings ?? {}
  const slot = slotFor(
    ...JOURNAL_COLLECTIONS.map((name) => ledger[name]),
    ...JOURNAL_SETTINGS.map((key) => settings[key]),
  )
  slot.journal ??= postedBy(POSTING_RULES, journalInputsOf(ledger))
  return slot.journal
}

export function journalInputsOf(books: Ledger): JournalInputs {
  const settings = books.settings ?? {}
  return {
    invoices: books.invoices ?? NO_ROWS,
    payments: books.payments ?? NO_ROWS,
    expenses: books.expenses ?? NO_ROWS,
    entries: books.entries ?? NO_ROWS,
    decimals: settings.decimals ?? 3,
    category: namesById(books.categories),
    customer: namesById(books.customers),
    supplier: namesById(books.suppliers),
    project: namesById(books.projects),
    methods: accountNames(settings),
    own: settings.customAccounts,
    opening: settings.opening,
    railTerms: settings.railTerms,
    manual: books.manualEntries,
    purchases: books.purchases,
    counts: books.stockMoves?.filter(({ reason }) => reason === 'count' || reason === 'adjust'),
    settlements: books.settlements,
    transfers: books.transfers,
    shifts: books.shifts,
    payroll: books.payroll,
    holds: books.projectHolds,
    subClaims: books.subClaims,
    siteIssues: books.siteIssues,
  }
}
