/** What all reports have in common: the books they read, how they write figures, and what a member may open. */
import type { Journal } from '@/core/accounting/journal/journalEntry'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import type { Product } from '@/core/catalogue/product'
import { inParts, withUnit } from '@/core/catalogue/unitWords'
import { CURRENCIES, HOME_CURRENCY } from '@/core/money/currencies'
import { methodLabel } from '@/core/money/paymentMethods'
import { openBillsOf } from '@/core/parties/openBills'
import { withMoneyLeft } from '@/core/parties/remaining'
import type { Alias } from '@/core/parties/resolvePerson'
import { purchasesBySupplier } from '@/core/parties/supplierLedger'
import { type HoldIndex, holdIndex } from '@/core/projects/contract/holds'
import { recordLinks } from '@/core/records/links'
import { byId, NO_ROWS, type Rows, rememberLast } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { type CostScope, costScopeOf } from '@/core/reports/costCoverage'
import { DEFAULT_DIGEST_ROWS, MAX_DIGEST_ROWS, type ReportKind } from '@/core/reports/reportKinds'
import type { ReportPeriod } from '@/core/reports/reportPeriods'
import type { ReportArgs, ReportColumn, ReportDigest, ReportRow, ReportView } from '@/core/reports/reportView'
import type { DueInvoice } from '@/core/sales/dues'
import { type BusinessSettings, mergeSettings } from '@/core/settings/settings'
import { uncostedIngredients } from '@/core/stock/uncostedRuns'
import type { CapabilitySet } from '@/core/team/capabilities'
import { hrefFor } from '@/core/team/routeGates'
import { formatDay, type IsoDay } from '@/core/values/days'
import { formatMoney, type MoneyAmount, SCALE, unitDecimals } from '@/core/values/money'
import { clamp, formatNumber, isFiniteNumber, roundHalfUp, unsignedZero } from '@/core/values/numbers'
import type { Quantity } from '@/core/values/units'
import type { StoreSnapshot } from '@/store/state/snapshot'
import { withDue, withNameNow } from '@/store/views/kept/invoices'
import { productsToValue } from '@/store/views/kept/products'

/** The books as they are, and who asks. */
export type ReportContext = {
  /**
   * One snapshot for the whole report, so all of its figures come from the same state of the
   * books.
   */
  readonly ledger: StoreSnapshot
  readonly can: CapabilitySet
  readonly today: IsoDay
  /** In milliseconds. */
  readonly now: number
  /** A journal that is kept already. Without one, it is worked out from the books. */
  readonly journal?: () => Journal | undefined
  /** The names that the user taught the assistant. */
  readonly notebook?: readonly Alias[]
}

/**
 * What a builder returns instead of a report when it can't make one. `error` has to be present, as
 * `isRefusal` recognises a refusal by it.
 */
export type Refusal = {
  readonly error: string
  readonly candidates?: readonly string[]
  /** For the assistant's model. */
  readonly reason?: string
  readonly field?: string
}

export type Report = { readonly view: ReportView; readonly digest: ReportDigest }

export type ReportBuilder = (kit: ReportKit) => Report | Refusal

export type ReportKit = ReturnType<typeof makeKit>

/**
 * `full` lifts the limit on rows when the report is finished. `asked` is what the finished view
 * carries as its arguments, and it defaults to the arguments that the report works with.
 */
type KitOptions = { readonly full?: boolean; readonly asked?: ReportArgs }

/** Lives for one report. What it derives, it derives once, and only when the report asks for it. */
export function makeKit(
  kind: ReportKind,
  args: ReportArgs,
  ctx: ReportContext,
  period: ReportPeriod,
  { full = false, asked = args }: KitOptions = {},
) {
  const { ledger, can, today } = ctx
  const settings = settingsOf(ledger)
  const decimals = decimalsOf(settings)
  return {
    kind,
    args,
    ctx,
    ledger,
    can,
    today,
    settings,
    decimals,
    currency: currencyCodeOf(settings),
    limit: digestLimit(args.limit),
    period,
    full,
    asked,
    target: typeof args.target === 'string' ? args.target.trim() || undefined : undefined,

    journal: rememberLast(() => ctx.journal?.() ?? journalOfLedger(ledger)),
    /** The catalogue with the stock of now, to the last fraction. */
    products: () => productsToValue(ledger) ?? NO_ROWS,
    /** The sales documents with what is paid on each, and what it still asks for. */
    rows: () => rowsOf(ledger, today),
    holds: rememberLast(() => holdIndexOf(ledger)),
    openBills: rememberLast(() => {
      // Starts from the suppliers that have purchases and merges their open bills into one map. A
      // supplier without purchases adds nothing.
      const supplierIds = [...purchasesBySupplier(ledger.purchases).keys()]
      return new Map(supplierIds.flatMap((id) => [...openBillsOf(id, ledger)]))
    }),
    costScope: rememberLast(
      (): CostScope =>
        costScopeOf(settings, ledger.catalog, uncostedIngredients(ledger.catalog, ledger.stockMoves)),
    ),
    names: rememberLast(() => namesOf(ledger)),

    // Both ends belong to the period, and ISO days compare correctly as text. Without a first day,
    // everything up to the last one counts.
    within: (day: IsoDay) => (!period.from || day >= period.from) && day <= period.to,
    money: (amount: MoneyAmount) => moneyText(amount, decimals),
    /** The amount in units, for the digest. */
    num: (amount: MoneyAmount) => moneyNumber(amount, decimals),
    /** Both for what one unit of some goods costs. */
    unitMoney: (amount: MoneyAmount) => moneyText(amount, unitDecimals(amount, decimals)),
    // The decimals depend on the amount itself, so the cost of one unit can be written more finely
    // than other money.
    unitNum: (amount: MoneyAmount) => moneyNumber(amount, unitDecimals(amount, decimals)),
    day: (day: IsoDay) => formatDay(day, settings.dateFormat),
    /** Nothing for a page that the member may not open. */
    href: (path: string | undefined) => hrefFor(path, can),
    method: (id: string | undefined) => methodLabel(id, settings.paymentMethods),
  }
}

export const settingsOf = ({ settings }: Pick<StoreSnapshot, 'settings'>): BusinessSettings =>
  mergeSettings(settings)

export function decimalsOf({ decimals }: Pick<BusinessSettings, 'decimals'>): number {
  // Cuts off fractions and keeps to 0 through 3: 2.9 gives 2, 5 gives 3 and -1 gives 0. Anything
  // that is no finite number gives 3, the full precision of the stored thousandths.
  return isFiniteNumber(decimals) ? clamp(Math.trunc(decimals), 0, 3) : 3
}

/** A symbol that belongs to no known currency stands for itself. */
export function currencyCodeOf({ currencySymbol }: Pick<BusinessSettings, 'currencySymbol'>): string {
  const written = currencySymbol?.trim()
  if (!written) return HOME_CURRENCY
  // Matches the symbol or the code, so "$" gives USD. The text is trimmed first, as spaces around
  // it would prevent a match.
  return CURRENCIES.find(({ symbol, code }) => symbol === written || code === written)?.code ?? written
}

function digestLimit(asked: ReportArgs['limit']): number {
  // A missing limit or a word becomes NaN and fails the test below, as does 0. So "many" gives the
  // default, "5" gives 5, and 2.7 gives 2.
  const limit = asked === null || asked === '' ? 0 : Math.trunc(Number(asked))
  return limit > 0 && Number.isFinite(limit) ? Math.min(limit, MAX_DIGEST_ROWS) : DEFAULT_DIGEST_ROWS
}

/**
 * Shared by all kits, unlike what a kit remembers for itself. Reports made one after another on
 * unchanged books can use the same rows, and `today` is an argument because what is due depends on
 * the day.
 */
const withDues = rememberLast(
  (
    invoices: StoreSnapshot['invoices'],
    payments: StoreSnapshot['payments'],
    entries: StoreSnapshot['entries'],
    customers: StoreSnapshot['customers'],
    today: IsoDay,
  ): DueInvoice[] => {
    const documents = (invoices ?? NO_ROWS).map(withDue({ invoices, payments, entries, today }))
    // The steps build on each other: the due amounts come first, then the money left, and the
    // customers' present names go on last.
    return withMoneyLeft(documents, { invoices, payments, entries }).map(withNameNow({ customers }))
  },
)

export function rowsOf(
  { invoices, payments, entries, customers }: StoreSnapshot,
  today: IsoDay,
): DueInvoice[] {
  // Passes the parts one by one, so that a change elsewhere in the snapshot doesn't make the rows
  // stale.
  return withDues(invoices, payments, entries, customers, today)
}

export function holdIndexOf(ledger: StoreSnapshot): HoldIndex {
  return holdIndex(ledger.invoices, ledger.projectHolds)
}

export function namesOf({ customers, suppliers, categories, employees, projects, catalog }: StoreSnapshot) {
  return {
    customer: nameIn(customers),
    supplier: nameIn(suppliers),
    category: nameIn(categories),
    employee: nameIn(employees),
    project: nameIn(projects),
    // Gives the whole product where the others give a name, because writing a quantity needs its
    // units and packs.
    product: (id: RecordId | undefined): Product | undefined => (id ? byId(catalog).get(id) : undefined),
  }
}

function nameIn(rows: Rows<{ readonly id: RecordId; readonly name: string }>) {
  // No id and an id that is no longer in the list both give undefined, so the caller has to choose
  // what to write instead.
  return (id: RecordId | undefined) => (id ? byId(rows).get(id)?.name : undefined)
}

/** Written behind a figure, as a minus sign is easily overlooked in Arabic text. */
const NEGATIVE = 'بالسالب'

/**
 * The writer gets a magnitude and so never has to deal with a sign: -2.5 is written as 2.5 with
 * the word behind it. Negative zero is not below zero and loses its sign in the other branch.
 */
export const signed = (value: number, write: (magnitude: number) => string) =>
  value < 0 ? `${write(-value)} ${NEGATIVE}` : write(unsignedZero(value))

export const moneyText = (amount: MoneyAmount, decimals: number) =>
  signed(amount, (magnitude) => formatMoney(magnitude, decimals))

/**
 * Rounds to the decimals that a person sees: 1,234,567 at two decimals gives 1234.57. An amount of
 * -1 rounds to negative zero, hence `unsignedZero`.
 */
export const moneyNumber = (amount: MoneyAmount, decimals: number) =>
  unsignedZero(Number((amount / SCALE).toFixed(decimals)))

export const qty = (quantity: number) => signed(quantity, formatNumber)

/** The same for goods. A part of a carton is told in cans. */
export const goodsQty = (quantity: Quantity, product: Product | undefined) =>
  signed(quantity, (size) => inParts(size, product) ?? formatNumber(size))

/** The same with its unit, whatever the goods are sold by. */
export const unitQty = (quantity: Quantity, product: Product | undefined) =>
  signed(quantity, (size) => (product ? withUnit(size, product) : formatNumber(size)))

/** A share as a percentage with one decimal. */
export function pct(share: number): number {
  // Multiplying by 1000 before rounding keeps one decimal: 0.1234 becomes 123 and then 12.3.
  const percentage = roundHalfUp(share * 1000) / 10
  // A share of nothing is a division by zero, and its NaN or infinity is told as 0.
  return Number.isFinite(percentage) ? unsignedZero(percentage) : 0
}

/**
 * Rounds before the sign is looked at, so a share of -0.0001 becomes 0 and gets no word for
 * negative.
 */
export const pctText = (share: number) => signed(pct(share), (magnitude) => `${formatNumber(magnitude, 1)}%`)

/**
 * The entries after the spread win over record links of the same name.
 */
export const link = {
  ...recordLinks,
  expense: recordLinks.expenseVoucher,
  statement: (id: RecordId, isSupplier = false) =>
    `/statement?id=${encodeURIComponent(id)}${isSupplier ? '&type=supplier' : ''}`,
  // Without a first day both dates stay out of the link, including the last one.
  ledger: ({ period: { from, to } }: Pick<ReportKit, 'period'>, accountId: string) =>
    `/ledger?account=${encodeURIComponent(accountId)}${from ? `&from=${from}&to=${to}` : ''}`,
}

export const col = (label: string, kind: NonNullable<ReportColumn['kind']> = 'text'): ReportColumn => ({
  label,
  kind,
})

export type RowLook = Pick<ReportRow, 'tone' | 'indent' | 'href' | 'bar'> & { readonly strong?: boolean }

/**
 * Looks that change nothing, such as a neutral tone, an indent of 0 or `strong` as false, are left
 * out entirely, so a plain row consists of its cells.
 */
export function row(cells: readonly string[], { tone, strong, indent, href, bar }: RowLook = {}): ReportRow {
  return withoutAbsent({
    cells,
    tone: tone === 'neutral' ? undefined : tone,
    strong: strong ? (true as const) : undefined,
    indent: indent || undefined,
    href,
    bar,
  })
}

type Comparison = 'money' | 'profit' | 'points' | 'count'

/** The sentence under a figure that says how it compares with the period before. */
export function delta(
  { period: { versus }, money }: Pick<ReportKit, 'period' | 'money'>,
  current: number,
  previous: number | undefined,
  kind: Comparison = 'money',
): string | undefined {
  // Nothing is said without a period to compare with, without a known figure for it, or when both
  // figures are zero.
  if (!versus || !isFiniteNumber(previous) || (current === 0 && previous === 0)) return undefined
  const change = current - previous
  // The size carries no sign, as the word in front of it tells the direction.
  const size =
    kind === 'money' || kind === 'profit' ? money(Math.abs(change)) : formatNumber(Math.abs(change))

  // A percentage misleads once a loss is involved. From -100,000 to 300,000 it would be -400%,
  // though things improved, so the sentence says better by 400.
  if (kind === 'profit' && (current < 0 || previous <= 0)) {
    if (change === 0) return `بدون تغيير ${versus}`
    return `${change > 0 ? 'أحسن' : 'أسوأ'} بـ ${size} ${versus}`
  }
  if (kind === 'points') {
    // Rounding comes before the test for zero: a change of 0.04 points counts as none, while 29.9
    // to 31.4 is told as 1.5.
    const points = roundHalfUp(change * 10) / 10
    if (points === 0) return `بدون تغيير ${versus}`
    return `${points > 0 ? 'زاد' : 'نقص'} ${formatNumber(Math.abs(points), 1)} نقطة ${versus}`
  }
  if (change === 0) return `بدون تغيير ${versus}`
  // Guards the division below against zero and negative figures. From 0 to 250,000 is told as
  // higher by 250.
  if (previous <= 0 || current < 0) return `${change > 0 ? 'أعلى' : 'أقل'} بـ ${size} ${versus}`

  // By now the earlier figure is positive and the current one is not negative. From 1,000,000 to
  // 1,120,000 gives 12, while 1,002,000 gives 0.2, which rounds to 0 and is told as no change
  // worth mentioning.
  const percentage = roundHalfUp((change / previous) * 100)
  if (percentage === 0) return `بدون تغيير يُذكر ${versus}`
  return `${percentage > 0 ? 'زاد' : 'نقص'} ${Math.abs(percentage)}% ${versus}`
}

export function isRefusal(value: unknown): value is Refusal {
  // Null has to be ruled out first, as its type is "object" too and `in` throws on it. A report
  // has only `view` and `digest`, so `error` tells the two apart.
  return typeof value === 'object' && value !== null && 'error' in value
}
