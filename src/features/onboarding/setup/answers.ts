/** What the first setup asks, and the one patch of the settings that its answers make. */
import { LEASE_DEPOSIT_METHOD, type PaymentMethodEntry, visibleMethods } from '@/core/money/paymentMethods'
import { cleanName } from '@/core/records/record'
import { firstSerialOf } from '@/core/sales/documentNumbers'
import type { Paper } from '@/core/settings/documentDesign'
import type { BusinessSettings } from '@/core/settings/settings'

/**
 * `credit` and `both` save the same reminders. The difference lives only as long as the setup is
 * open.
 */
export type SalesWay = 'cash' | 'credit' | 'both'

/**
 * Held as typed. Cleaning and limits are applied in `onboardingPatch`, so a value in here may
 * still be blank or out of range.
 */
export type OnboardingAnswers = {
  readonly merchantName: string
  readonly merchantPhone?: string
  readonly sales: SalesWay
  /** It sells goods from stock. */
  readonly stock: boolean
  readonly paper: Paper
  readonly currencySymbol: string
  readonly decimals: number
  readonly nextNumber: number
  readonly numberPrefix: string
  /** The ids of the payment methods that it accepts. */
  readonly methods: readonly string[]
}

export type ChoiceRow<Value> = { readonly value: Value; readonly label: string; readonly detail: string }

/**
 * The symbol serves as the key of a choice, so it must be unique here. Its decimals are saved
 * along with it.
 */
export const HOME_CURRENCIES = [
  { symbol: 'د.ل', decimals: 3, name: 'دينار ليبي' },
  { symbol: 'د.ت', decimals: 3, name: 'دينار تونسي' },
  { symbol: 'ج.م', decimals: 2, name: 'جنيه مصري' },
  { symbol: '$', decimals: 2, name: 'دولار' },
  { symbol: '€', decimals: 2, name: 'يورو' },
] as const

export const PAPER_CHOICES: readonly ChoiceRow<Paper>[] = [
  { value: 'a4', label: 'A4', detail: 'ورقة كاملة، طابعة مكتب' },
  { value: 'a5', label: 'A5', detail: 'نصف ورقة' },
  { value: '80mm', label: 'رول 80 مم', detail: 'طابعة إيصالات حرارية' },
  { value: '58mm', label: 'رول 58 مم', detail: 'طابعة إيصالات صغيرة' },
]

export const SALES_CHOICES: readonly ChoiceRow<SalesWay>[] = [
  { value: 'cash', label: 'نقدًا غالبًا', detail: 'يدفع الزبون عند الشراء' },
  { value: 'credit', label: 'على الحساب غالبًا', detail: 'يأخذ ويدفع لاحقًا' },
  { value: 'both', label: 'الاثنان', detail: 'نقدًا وعلى الحساب' },
]

/**
 * A reminder that was never set counts as on; only an explicit false turns it off. Settings
 * without `notify` thus give `both` and stock. `credit` is never read back: saved once, it returns
 * as `both`.
 */
export function answersFrom(settings: BusinessSettings): OnboardingAnswers {
  const { merchantName, merchantPhone, paper, currencySymbol, decimals, nextNumber, numberPrefix, notify } =
    settings
  return {
    merchantName,
    merchantPhone,
    sales: notify?.collect === false ? 'cash' : 'both',
    stock: notify?.lowStock !== false,
    paper,
    currencySymbol,
    decimals,
    nextNumber,
    numberPrefix,
    methods: visibleMethods(settings.paymentMethods).map(({ id }) => id),
  }
}

/** Cash is always taken, and the method of lease deposits is the app's own affair. */
export function optionalMethods({ paymentMethods }: BusinessSettings): PaymentMethodEntry[] {
  return paymentMethods.filter(({ id }) => id !== 'cash' && id !== LEASE_DEPOSIT_METHOD)
}

/**
 * `methods` must name every optional method that is to stay visible, not just a changed one. With
 * `['card']`, cash and card are shown and all the others hidden.
 */
export function salesPatch(
  sales: SalesWay,
  lowStock: boolean,
  methods: readonly string[],
  settings: BusinessSettings,
): Pick<BusinessSettings, 'notify' | 'paymentMethods'> {
  // Both debt reminders follow from this: on wherever some sales are on account, off for cash
  // alone.
  const collect = sales !== 'cash'
  // Cash is added whatever the caller passes, so it cannot end up hidden.
  const accepted = new Set([...methods, 'cash'])
  return {
    notify: { ...settings.notify, collect, overdue: collect, lowStock },
    paymentMethods: settings.paymentMethods.map((method) => ({
      ...method,
      hidden: !accepted.has(method.id),
    })),
  }
}

/**
 * The reminders and payment methods are written whole, built on `settings`. Pass the current ones,
 * or newer changes to either are overwritten. A missing phone is saved as an empty string, and the
 * first number is brought into range: 0 becomes 1, and 12.9 becomes 12.
 */
export function onboardingPatch(
  answers: OnboardingAnswers,
  settings: BusinessSettings,
): Partial<BusinessSettings> {
  const { sales, stock, methods, paper, currencySymbol, decimals } = answers
  return {
    merchantName: cleanName(answers.merchantName),
    merchantPhone: answers.merchantPhone?.trim() ?? '',
    numberPrefix: cleanName(answers.numberPrefix),
    nextNumber: firstSerialOf(answers.nextNumber),
    paper,
    currencySymbol,
    decimals,
    ...salesPatch(sales, stock, methods, settings),
    onboarded: true,
  }
}

export function needsOnboarding(
  { onboarded }: BusinessSettings,
  isHisToSetUp: boolean,
  hasLoaded: boolean,
): boolean {
  // Before the settings have loaded, a missing flag proves nothing. Without `hasLoaded`, a
  // business that was set up long ago could be sent through setup again.
  return isHisToSetUp && hasLoaded && onboarded !== true
}
