/** The currencies of the personal space, and which of them it works with. */
export type PfCurrency = {
  readonly code: string
  readonly name: string
  /** The name with its article, as it stands in "سعر الدولار بالدينار". */
  readonly the: string
  readonly symbol: string
}

/** The `personal` block of the settings. */
export type PersonalSettings = {
  /** The currency in which totals are shown. */
  readonly home?: string
  readonly currencies?: readonly string[]
  /** The generation of built-in categories that was already added. */
  readonly seeds?: number
}

type Settings = { readonly personal?: PersonalSettings } | null | undefined

const CURRENCIES: readonly PfCurrency[] = [
  { code: 'LYD', name: 'دينار ليبي', the: 'الدينار', symbol: 'د.ل' },
  { code: 'USD', name: 'دولار', the: 'الدولار', symbol: '$' },
  { code: 'EUR', name: 'يورو', the: 'اليورو', symbol: '€' },
  { code: 'GBP', name: 'جنيه إسترليني', the: 'الجنيه الإسترليني', symbol: '£' },
  { code: 'TND', name: 'دينار تونسي', the: 'الدينار التونسي', symbol: 'د.ت' },
  { code: 'EGP', name: 'جنيه مصري', the: 'الجنيه المصري', symbol: 'ج.م' },
  { code: 'TRY', name: 'ليرة تركية', the: 'الليرة التركية', symbol: '₺' },
  { code: 'AED', name: 'درهم إماراتي', the: 'الدرهم الإماراتي', symbol: 'د.إ' },
  { code: 'SAR', name: 'ريال سعودي', the: 'الريال السعودي', symbol: 'ر.س' },
  { code: 'CNY', name: 'يوان صيني', the: 'اليوان', symbol: '¥' },
]

const CURRENCY_BY_CODE = new Map(CURRENCIES.map((currency) => [currency.code, currency]))

/** The home of a space that never chose one, and of the records that do not say which home they were written in. */
export const DEFAULT_HOME = 'LYD'

/** Offered in every space; the user adds the others. */
const USUAL_CURRENCIES = [DEFAULT_HOME, 'USD', 'EUR']

export function isPfCurrency(value: unknown): value is string {
  return typeof value === 'string' && CURRENCY_BY_CODE.has(value)
}

/** A code outside the table stands for itself in every field. */
export function pfCurrency(code: string | undefined): PfCurrency {
  const shown = code || '؟'
  return CURRENCY_BY_CODE.get(shown) ?? { code: shown, name: shown, the: shown, symbol: shown }
}

export function homeOf(settings?: Settings): string {
  return settings?.personal?.home || DEFAULT_HOME
}

/** The codes that the pickers offer, the home currency first. */
export function currenciesOf(settings?: Settings): string[] {
  const added = settings?.personal?.currencies ?? []
  return [...new Set([homeOf(settings), ...USUAL_CURRENCIES, ...added.filter(isPfCurrency)])]
}

/** As the pickers take them. */
export function currencyOptions(
  codes: readonly string[],
): { readonly value: string; readonly label: string; readonly detail: string }[] {
  return codes.map((code) => {
    const { name, symbol } = pfCurrency(code)
    return { value: code, label: `${name} (${symbol})`, detail: code }
  })
}

export function addableCurrencies(settings?: Settings): PfCurrency[] {
  const inUse = new Set(currenciesOf(settings))
  return CURRENCIES.filter(({ code }) => !inUse.has(code))
}
