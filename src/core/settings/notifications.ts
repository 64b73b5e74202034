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

export type NotifySwitch = ReminderSwitch | PushSwitch | WhatsappSwitch

export type NotifySettings = { readonly [Switch in NotifySwitch]?: boolean } & {
  /** The hour of the morning reminders. */
  readonly digestHour?: number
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
