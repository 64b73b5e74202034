/** The one settings document of a business. It stores only what was ever saved, and is read over the defaults. */
import type { ChartAccount } from '@/core/money/chart'
import type { WrittenOpening } from '@/core/money/openingBalances'
import {
  type BankAccountEntry,
  DEFAULT_PAYMENT_METHODS,
  methodsOrDefaults,
  type PaymentMethodEntry,
} from '@/core/money/paymentMethods'
import type { FeeRate, RailTerms } from '@/core/money/rails'
import type { PersonalSettings } from '@/core/personal/currencies'
import type { HrRules } from '@/core/staff/hrFile'
import type { BusinessType } from '@/core/trade/businessTypes'
import type { DateFormat, IsoDay, IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import type { MigrationRecord, RestaurantSettings, SaleTag, TillRules } from './areaSettings'
import { type DocumentDesign, templateOf } from './documentDesign'
import type { NotifySettings, ReminderPolicy } from './notifications'

/** The business as its documents name it. */
type Identity = {
  readonly merchantName: string
  readonly merchantPhone: string
  /** The closing line at the foot of a document. */
  readonly merchantNote: string
  readonly merchantPhone2?: string
  readonly merchantAddress?: string
  readonly merchantCity?: string
  readonly merchantEmail?: string
  readonly merchantSocial?: string
  readonly merchantTaxNumber?: string
  readonly merchantCommercialReg?: string
}

export type CounterKey =
  | 'nextNumber'
  | 'nextReceiptNumber'
  | 'nextPayoutNumber'
  | 'nextPurchaseNumber'
  | 'nextEntryNumber'
  | 'nextClosingNumber'
  | 'nextWorkOrderNumber'

/** The next serial of each kind of paper; absent until the first is given out. */
export type Counters = { readonly [Key in CounterKey]?: number }

/** The balances of all accounts on the day through which the books were closed. */
export type BookClosing = {
  readonly through: IsoDay
  readonly rows: readonly {
    readonly accountId: string
    readonly accountName: string
    readonly closing: MoneyAmount
  }[]
  readonly reopenedAt?: IsoTime
}

type Bookkeeping = {
  readonly currencySymbol: string
  /** The decimals to which money is rounded and shown; 3 at most. */
  readonly decimals: number
  /** Leads the serial in the number of a sale. */
  readonly numberPrefix: string
  readonly nextNumber: number
  /** The percentage that new documents start with. */
  readonly defaultTaxRate: number
  readonly paymentMethods: readonly PaymentMethodEntry[]
  readonly bankAccounts?: readonly BankAccountEntry[]
  readonly cardFeeRate: FeeRate
  readonly railTerms?: Readonly<Record<string, RailTerms>>
  /** The accounts that the business added to the chart. */
  readonly customAccounts?: readonly ChartAccount[]
  readonly opening?: WrittenOpening
  /** Nothing dated on or before this day may change. */
  readonly booksClosedThrough?: IsoDay
  /** The oldest first. */
  readonly bookClosings?: readonly BookClosing[]
}

export type ThemeSettings = {
  /** The name of a set of colours. */
  readonly preset: string
  /** For a phone that has not chosen its own. */
  readonly mode: 'light' | 'dark' | 'system'
  /** The face of printed documents. */
  readonly font: 'thmanyah' | 'plex' | 'cairo'
}

/** Stands in the place of the settings while a backup is written into the books: nobody else writes then. */
export type RestoreMark = {
  /** The device that holds its files, and alone can finish it. */
  readonly device: string
  /** Towards the backup, or back to the books as they were before. */
  readonly to: 'backup' | 'before'
  /** How many of its records are written. Absent while the books are still being emptied. */
  readonly written?: number
  /** How many there are, where that is known. */
  readonly records?: number
}

type AppChoices = {
  readonly theme: ThemeSettings
  readonly dateFormat?: DateFormat
  /** The owner has finished the first setup. */
  readonly onboarded: boolean
  readonly businessType?: BusinessType
  /** When the owner waved away the question of his trade. */
  readonly businessTypeDismissedAt?: IsoTime
  /** The feature modules that are on, where the owner departs from those of his trade. */
  readonly modules?: readonly string[]
  readonly saleTags?: readonly SaleTag[]
  /** Products carry a wholesale price too. */
  readonly wholesalePrices?: boolean
  /** So many days before it expires, a batch is flagged. */
  readonly expiryWarnDays?: number
  readonly whatsappReminders?: Partial<ReminderPolicy>
  readonly notify?: NotifySettings
  readonly pos?: TillRules
  readonly restaurant?: RestaurantSettings
  readonly hr?: Partial<HrRules>
  readonly personal?: PersonalSettings
  readonly migration?: MigrationRecord
  readonly lastBackupAt?: IsoTime
  readonly restoring?: RestoreMark
}

/** The counters here are the owner's; each member has a record of his own. */
export type BusinessSettings = { readonly key: 'app' } & Identity &
  Bookkeeping &
  Counters &
  DocumentDesign &
  AppChoices

/** The document as it is stored, perhaps by another version of the app. */
export type StoredSettings = Partial<Omit<BusinessSettings, 'key' | 'theme' | 'template'>> & {
  readonly key?: string
  readonly theme?: Partial<ThemeSettings>
  readonly template?: string
}

export const DEFAULT_SETTINGS: BusinessSettings = {
  key: 'app',
  merchantName: '',
  merchantPhone: '',
  merchantNote: '',
  currencySymbol: 'د.ل',
  decimals: 3,
  numberPrefix: '',
  nextNumber: 1,
  paper: 'a4',
  template: 'classic',
  logoPosition: 'start',
  logoScale: 0.8,
  showSignature: false,
  showStamp: true,
  terms: '',
  defaultTaxRate: 0,
  cardFeeRate: 0.01,
  paymentMethods: DEFAULT_PAYMENT_METHODS,
  theme: { preset: 'palm', mode: 'system', font: 'thmanyah' },
  showTafqit: true,
  onboarded: false,
}

/** A complete set of settings. Keys that this version does not know pass through. */
export function mergeSettings(stored?: StoredSettings | null): BusinessSettings {
  const { restoring, ...fields } = keysWithValues(stored)
  return {
    ...DEFAULT_SETTINGS,
    ...fields,
    // A device whose restore was taken over may still send how far it had come. No device could end that.
    ...(restoring?.device && { restoring }),
    paymentMethods: methodsOrDefaults(stored?.paymentMethods),
    theme: { ...DEFAULT_SETTINGS.theme, ...keysWithValues(stored?.theme) },
    template: templateOf(stored?.template),
    key: 'app',
  }
}

/** A stored null is no value either: laid over the defaults, it would leave money without its decimals. */
function keysWithValues<Fields extends object>(fields: Fields | null | undefined): Partial<Fields> {
  const present = Object.entries(fields ?? {}).filter(([, value]) => value !== undefined && value !== null)
  return Object.fromEntries(present) as Partial<Fields>
}
