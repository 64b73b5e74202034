/** What the phone's reminders are worked out from: the figures that the screens show, kept as they are. */
import { unbackedChanges } from '@/core/imports/unbackedChanges'
import { dueReminders } from '@/core/messaging/reminders/owed'
import type {
  ReminderInputs,
  ReminderRow,
  ReminderSettings,
  TodayFigures,
} from '@/core/messaging/reminders/reminder'
import { CARD_RAIL } from '@/core/money/rails'
import { billReminderInputs } from '@/core/personal/bills'
import { NO_ROWS } from '@/core/records/lists'
import { notifyOf } from '@/core/settings/notifications'
import { isPersonal } from '@/core/trade/businessTypes'
import { sumOf } from '@/core/values/numbers'
import { quotesWaiting } from './invoices'
import { unsettledDocuments } from './kept/invoices'
import { productsNow } from './kept/products'
import { railMoney, todayOf } from './takings'
import { sharedView, type ViewBooks, viewHook } from './view'

const openQuotes = sharedView((books): readonly ReminderRow[] =>
  (quotesWaiting(books, books.today) ?? NO_ROWS).map(({ quote }) => quote),
)

const todayFigures = sharedView((books): TodayFigures => {
  const { rows, expenses, collected = 0 } = todayOf(books)
  return {
    sold: sumOf(rows ?? NO_ROWS, ({ type, total }) => (type === 'sale' ? total : 0)),
    collected,
    spent: sumOf(expenses ?? NO_ROWS, ({ amount }) => amount),
  }
})

const unbacked = sharedView((books) => unbackedChanges(books, books.settings.lastBackupAt))

/** Of the personal space alone. */
const bills = sharedView(({ pfBills, pfTxns, settings, today }) =>
  pfBills && pfTxns && isPersonal(settings) ? billReminderInputs(pfBills, pfTxns, today) : undefined,
)

const hasLoaded = ({ invoices, payments, catalog, expenses, hasSettings, isComplete }: ViewBooks) =>
  Boolean(invoices && payments && catalog && expenses && hasSettings && isComplete)

/** Nothing while the books load. What has no switch on is not counted. */
export const useReminderBooks = viewHook(
  (books): { inputs: ReminderInputs; settings: ReminderSettings } | undefined => {
    if (!hasLoaded(books)) return undefined
    const { decimals, currencySymbol, railTerms, notify } = books.settings
    const { businessType, modules, expiryWarnDays } = books.settings
    const wants = notifyOf({ notify })
    return {
      settings: { decimals, currencySymbol, railTerms, notify, businessType, modules, expiryWarnDays },
      inputs: {
        rows: unsettledDocuments(books),
        quotes: wants.quoteExpiry ? openQuotes(books) : undefined,
        products: productsNow(books),
        today: wants.dailySummary ? todayFigures(books) : undefined,
        unbacked: wants.backup ? unbacked(books) : undefined,
        cards: wants.railLate ? railMoney(books, CARD_RAIL.id)?.pending : undefined,
        bills: bills(books),
      },
    }
  },
)

/** What the first reminder of a debt would say, for whoever is to decide whether he wants any. */
export const useFirstDueReminder = viewHook((books) => {
  if (!books.invoices || !books.payments) return undefined
  return dueReminders(unsettledDocuments(books), books.settings, { today: books.today })[0]
})

/** The longest steps towards the reminders. Taken one by one before it, they let taps in between. */
export const REMINDER_STEPS: readonly (() => unknown)[] = [
  viewHook((books) => hasLoaded(books) && unsettledDocuments(books)),
  useFirstDueReminder,
  viewHook((books) => hasLoaded(books) && notifyOf(books.settings).quoteExpiry && openQuotes(books)),
  viewHook((books) => hasLoaded(books) && productsNow(books)),
  viewHook((books) => hasLoaded(books) && notifyOf(books.settings).backup && unbacked(books)),
  viewHook(
    (books) => hasLoaded(books) && notifyOf(books.settings).railLate && railMoney(books, CARD_RAIL.id),
  ),
].map(({ read }) => read)
