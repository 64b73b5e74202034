/** The journal of a whole business, derived from nothing. That of the open one is kept up to date by `journalFor`. */
import { openingOf } from '@/core/accounting/firstGoods'
import type { Books } from '@/core/books'
import type { AccountNames } from '@/core/money/chart'
import { bankAccountLabel, methodsOrDefaults, type PaymentSettings } from '@/core/money/paymentMethods'
import { groupedBy, NO_ROWS, perList, rememberLast } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { BusinessSettings } from '@/core/settings/settings'
import type { StockMove } from '@/core/stock/stockMove'
import { countedOnce } from './cashMoved'
import type { Journal } from './journalEntry'
import type { JournalInputs } from './journalInputs'
import { POSTING_RULES, postedBy } from './journalOf'

export type JournalSources = Pick<Books, (typeof JOURNAL_COLLECTIONS)[number]> & JournalSettings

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
  'catalog',
] as const

const JOURNAL_SETTINGS = [
  'paymentMethods',
  'bankAccounts',
  'customAccounts',
  'opening',
  'booksClosedThrough',
  'decimals',
  'railTerms',
] as const

const COUNTED = 'counted'

const countedMoves = groupedBy(({ reason, costSinceClosing }: StockMove) =>
  reason === 'count' || reason === 'adjust' || costSinceClosing ? COUNTED : undefined,
)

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
  const sources = journalSourcesOf(ledger)
  const slot = slotFor(...Object.values(sources))
  slot.journal ??= postedBy(POSTING_RULES, journalInputsOf(sources))
  return slot.journal
}

/** The collections and settings that the journal is derived from, side by side. */
export function journalSourcesOf(ledger: Ledger): JournalSources {
  const settings = ledger.settings ?? {}
  const sources = Object.fromEntries([
    ...JOURNAL_COLLECTIONS.map((name) => [name, ledger[name]]),
    ...JOURNAL_SETTINGS.map((key) => [key, settings[key]]),
  ])
  return { ...sources, shifts: countedOnce(ledger.shifts) }
}

/** Each input is worked out when a rule first asks for it, so that a rule depends on nothing that it does not read. */
export function journalInputsOf(sources: JournalSources): JournalInputs {
  return lazily<JournalInputs>({
    invoices: () => sources.invoices ?? NO_ROWS,
    payments: () => sources.payments ?? NO_ROWS,
    expenses: () => sources.expenses ?? NO_ROWS,
    entries: () => sources.entries ?? NO_ROWS,
    decimals: () => sources.decimals ?? 3,
    category: () => namesById(sources.categories),
    customer: () => namesById(sources.customers),
    supplier: () => namesById(sources.suppliers),
    project: () => namesById(sources.projects),
    methods: () => accountNames(sources),
    own: () => sources.customAccounts,
    opening: () => openingOf(sources, sources),
    railTerms: () => sources.railTerms,
    manual: () => sources.manualEntries,
    purchases: () => sources.purchases,
    counts: () => countedMoves(sources.stockMoves).get(COUNTED),
    settlements: () => sources.settlements,
    transfers: () => sources.transfers,
    shifts: () => sources.shifts,
    payroll: () => sources.payroll,
    holds: () => sources.projectHolds,
    subClaims: () => sources.subClaims,
    siteIssues: () => sources.siteIssues,
  })
}

function lazily<Fields extends object>(
  makers: { readonly [Name in keyof Fields]-?: () => Fields[Name] },
): Fields {
  const fields = {}
  for (const name of Object.keys(makers) as (keyof Fields)[]) {
    const give = (value: Fields[keyof Fields]) =>
      Object.defineProperty(fields, name, { value, enumerable: true, configurable: true })
    Object.defineProperty(fields, name, {
      enumerable: true,
      configurable: true,
      get() {
        const value = makers[name]()
        give(value)
        return value
      },
    })
  }
  return fields as Fields
}
