/** What the business has chosen to be told, and what its customers are sent without a tap. */

type ReminderSwitch =
  | 'collect'
  | 'overdue'
  | 'lowStock'
  | 'quoteExpiry'
  | 'railLate'
  | 'expiry'
  | 'backup'
  | 'dailySummary'
  | 'bills'
  | 'expenseDue'

type PushSwitch =
  | 'teamSale'
  | 'teamPayment'
  | 'teamExpense'
  | 'teamJoin'
  | 'quoteAccepted'
  | 'recurring'
  | 'ruzmal'
  | 'control'
  | 'deviceDown'

type WhatsappSwitch =
  | 'waAutoOn'
  | 'waInvoiceSent'
  | 'waReceiptSent'
  | 'waThankYou'
  | 'waDueReminder'
  | 'waQuoteSent'
  | 'waReturnSent'
  | 'waStatementMonthly'
  | 'waOrderOut'
  | 'waMembershipRenewal'

/** What the business's own people are told. */
export type NoticeSwitch = ReminderSwitch | PushSwitch

export type NotifySwitch = NoticeSwitch | WhatsappSwitch

export type NotifySettings = { readonly [Switch in NotifySwitch]?: boolean } & {
  /** The hour of the morning reminders. */
  readonly digestHour?: number
}

/** The choices with their defaults. A message to customers has none: it is off until it is chosen. */
export type NotifyPrefs = NotifySettings & Required<Pick<NotifySettings, NoticeSwitch | 'digestHour'>>

/** Other versions of the app read these as on while they are missing, so no other default is possible. */
const ON_UNLESS_OFF = { expenseDue: true, railLate: true, bills: true }

/** What asks for an action is on. What would ring at every sale or every evening is off. */
const NOTIFY_DEFAULTS: NotifyPrefs = {
  ...ON_UNLESS_OFF,
  digestHour: 9,
  collect: true,
  overdue: true,
  lowStock: true,
  quoteExpiry: true,
  expiry: true,
  backup: true,
  dailySummary: false,
  teamSale: false,
  teamPayment: false,
  teamExpense: false,
  teamJoin: true,
  quoteAccepted: true,
  recurring: true,
  ruzmal: true,
  control: true,
  deviceDown: true,
}

export function notifyOf({ notify }: { readonly notify?: NotifySettings }): NotifyPrefs {
  return { ...NOTIFY_DEFAULTS, ...notify }
}

/** When a customer is reminded of a sale that he has not paid. A number that is 0 means never. */
export type ReminderPolicy = {
  /** Once, this many days before it is due. */
  readonly before: number
  readonly onDue: boolean
  /** Afterwards every so many days, at most `overdueMax` times. */
  readonly overdueEvery: number
  readonly overdueMax: number
}

/** Where one customer or project departs from the business's automatic messages. */
export type WaAutoOverride = { readonly off?: boolean; readonly reminders?: Partial<ReminderPolicy> }
