/** What all reports have in common: how they write figures, whom a name means, what a member may open, how long they are. */
import type { Journal } from '@/core/accounting/journal/journalEntry'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import type { Product } from '@/core/catalogue/product'
import { CURRENCIES, HOME_CURRENCY } from '@/core/money/currencies'
import { methodLabel } from '@/core/money/paymentMethods'
import { type Alias, type Person, resolvePerson } from '@/core/parties/resolvePerson'
import { type HoldIndex, holdIndex } from '@/core/projects/contract/holds'
import { recordLinks } from '@/core/records/links'
import { byId, NO_ROWS, type Rows, rememberLast } from '@/core/records/lists'
import { type Lookup, MOST_NEAR_NAMES } from '@/core/records/lookup'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { type CostScope, costScopeOf } from '@/core/reports/costCoverage'
import {
  DEFAULT_DIGEST_ROWS,
  MAX_DIGEST_ROWS,
  MAX_VIEW_ROWS,
  type ReportKind,
} from '@/core/reports/reportKinds'
import type { ReportPeriod } from '@/core/reports/reportPeriods'
import type {
  DigestFigures,
  DigestRow,
  ReportArgs,
  ReportColumn,
  ReportDigest,
  ReportFigure,
  ReportRow,
  ReportSection,
  ReportView,
} from '@/core/reports/reportView'
import type { DueInvoice } from '@/core/sales/dues'
import { resolveProduct } from '@/core/sales/resolveProduct'
import { type BusinessSettings, mergeSettings } from '@/core/settings/settings'
import type { CapabilitySet } from '@/core/team/capabilities'
import { gateFor } from '@/core/team/routeGates'
import { arabicIncludes, normalizeArabic } from '@/core/values/arabicText'
import { formatDay, type IsoDay } from '@/core/values/days'
import { formatMoney, type MoneyAmount, SCALE } from '@/core/values/money'
import { clamp, formatNumber, isFiniteNumber, roundHalfUp, unsignedZero } from '@/core/values/numbers'
import type { StoreSnapshot } from '@/store/state/snapshot'
import { withDue } from '@/store/views/kept/invoices'
import { productsNow } from '@/store/views/kept/products'

/** The books as they are, and who asks. */
export type ReportContext = {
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
    /** The catalogue with the stock of now. */
    products: () => productsNow(ledger) ?? NO_ROWS,
    /** The sales documents with what is paid on each, and what it still asks for. */
    rows: () => rowsOf(ledger, today),
    holds: rememberLast(() => holdIndexOf(ledger)),
    costScope: rememberLast((): CostScope => costScopeOf(settings, ledger.catalog)),
    names: rememberLast(() => namesOf(ledger)),

    within: (day: IsoDay) => (!period.from || day >= period.from) && day <= period.to,
    money: (amount: MoneyAmount) => moneyText(amount, decimals),
    /** The amount in units, for the digest. */
    num: (amount: MoneyAmount) => moneyNumber(amount, decimals),
    day: (day: IsoDay) => formatDay(day, settings.dateFormat),
    /** Nothing for a page that the member may not open. */
    href: (path: string | undefined) => hrefFor(path, can),
    method: (id: string | undefined) => methodLabel(id, settings.paymentMethods),
  }
}

export const settingsOf = ({ settings }: Pick<StoreSnapshot, 'settings'>): BusinessSettings =>
  mergeSettings(settings)

export function decimalsOf({ decimals }: Pick<BusinessSettings, 'decimals'>): number {
  return isFiniteNumber(decimals) ? clamp(Math.trunc(decimals), 0, 3) : 3
}

/** A symbol that belongs to no known currency stands for itself. */
export function currencyCodeOf({ currencySymbol }: Pick<BusinessSettings, 'currencySymbol'>): string {
  const written = currencySymbol?.trim()
  if (!written) return HOME_CURRENCY
  return CURRENCIES.find(({ symbol, code }) => symbol === written || code === written)?.code ?? written
}

function digestLimit(asked: ReportArgs['limit']): number {
  const limit = asked === null || asked === '' ? 0 : Math.trunc(Number(asked))
  return limit > 0 && Number.isFinite(limit) ? Math.min(limit, MAX_DIGEST_ROWS) : DEFAULT_DIGEST_ROWS
}

const withDues = rememberLast(
  (invoices: StoreSnapshot['invoices'], payments: StoreSnapshot['payments'], today: IsoDay): DueInvoice[] =>
    (invoices ?? NO_ROWS).map(withDue({ invoices, payments, today })),
)

export function rowsOf({ invoices, payments }: StoreSnapshot, today: IsoDay): DueInvoice[] {
  return withDues(invoices, payments, today)
}

export function holdIndexOf(ledger: StoreSnapshot): HoldIndex {
  return holdIndex(ledger.invoices, ledger.projectHolds, settingsOf(ledger).decimals)
}

export function namesOf({ customers, suppliers, categories, employees, projects, catalog }: StoreSnapshot) {
  return {
    customer: nameIn(customers),
    supplier: nameIn(suppliers),
    category: nameIn(categories),
    employee: nameIn(employees),
    project: nameIn(projects),
    product: (id: RecordId | undefined): Product | undefined => (id ? byId(catalog).get(id) : undefined),
  }
}

function nameIn(rows: Rows<{ readonly id: RecordId; readonly name: string }>) {
  return (id: RecordId | undefined) => (id ? byId(rows).get(id)?.name : undefined)
}

/** Written behind a figure, as a minus sign is easily overlooked in Arabic text. */
export const NEGATIVE = 'بالسالب'

const signed = (value: number, write: (magnitude: number) => string) =>
  value < 0 ? `${write(-value)} ${NEGATIVE}` : write(unsignedZero(value))

export const moneyText = (amount: MoneyAmount, decimals: number) =>
  signed(amount, (magnitude) => formatMoney(magnitude, decimals))

export const moneyNumber = (amount: MoneyAmount, decimals: number) =>
  unsignedZero(Number((amount / SCALE).toFixed(decimals)))

export const qty = (quantity: number) => signed(quantity, formatNumber)

/** A share as a percentage with one decimal. */
export function pct(share: number): number {
  const percentage = roundHalfUp(share * 1000) / 10
  return Number.isFinite(percentage) ? unsignedZero(percentage) : 0
}

export const pctText = (share: number) => signed(pct(share), (magnitude) => `${formatNumber(magnitude, 1)}%`)

export function hrefFor(path: string | undefined, can: CapabilitySet): string | undefined {
  return path && !gateFor(path.split('?', 1)[0] ?? '', can) ? path : undefined
}

export const link = {
  ...recordLinks,
  expense: recordLinks.expenseVoucher,
  statement: (id: RecordId, isSupplier = false) =>
    `/statement?id=${encodeURIComponent(id)}${isSupplier ? '&type=supplier' : ''}`,
  ledger: ({ period: { from, to } }: Pick<ReportKit, 'period'>, accountId: string) =>
    `/ledger?account=${encodeURIComponent(accountId)}${from ? `&from=${from}&to=${to}` : ''}`,
}

export const col = (label: string, kind: NonNullable<ReportColumn['kind']> = 'text'): ReportColumn => ({
  label,
  kind,
})

export type RowLook = Pick<ReportRow, 'tone' | 'indent' | 'href' | 'bar'> & { readonly strong?: boolean }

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
  if (!versus || !isFiniteNumber(previous) || (current === 0 && previous === 0)) return undefined
  const change = current - previous
  const size =
    kind === 'money' || kind === 'profit' ? money(Math.abs(change)) : formatNumber(Math.abs(change))

  if (kind === 'profit' && (current < 0 || previous <= 0)) {
    if (change === 0) return `بدون تغيير ${versus}`
    return `${change > 0 ? 'أحسن' : 'أسوأ'} بـ ${size} ${versus}`
  }
  if (kind === 'points') {
    const points = roundHalfUp(change * 10) / 10
    if (points === 0) return `بدون تغيير ${versus}`
    return `${points > 0 ? 'زاد' : 'نقص'} ${formatNumber(Math.abs(points), 1)} نقطة ${versus}`
  }
  if (change === 0) return `بدون تغيير ${versus}`
  if (previous <= 0 || current < 0) return `${change > 0 ? 'أعلى' : 'أقل'} بـ ${size} ${versus}`

  const percentage = roundHalfUp((change / previous) * 100)
  if (percentage === 0) return `بدون تغيير يُذكر ${versus}`
  return `${percentage > 0 ? 'زاد' : 'نقص'} ${Math.abs(percentage)}% ${versus}`
}

export function isRefusal(value: unknown): value is Refusal {
  return typeof value === 'object' && value !== null && 'error' in value
}

type Targeted = Pick<ReportKit, 'target' | 'ledger' | 'ctx'>

/** Nothing when the report is about everybody. */
export function findParty(
  { target, ledger, ctx }: Targeted,
  side: Person['kind'],
): Person | Refusal | undefined {
  if (!target) return undefined
  const named = resolvePerson(ledger, side, { id: target })
  return settled(
    named.status === 'found' ? named : resolvePerson(ledger, side, { name: target }, ctx.notebook),
  )
}

export function findProduct({ target, ledger }: Targeted): Product | Refusal | undefined {
  if (!target) return undefined
  const named = resolveProduct(ledger.catalog, { id: target })
  return settled(named.status === 'found' ? named : resolveProduct(ledger.catalog, { name: target }))
}

function settled<Row extends { readonly name: string }>(answer: Lookup<Row>): Row | Refusal {
  if (answer.status === 'found') return answer.item
  const [error, rows] =
    answer.status === 'ambiguous' ? ['ambiguous', answer.candidates] : ['not_found', answer.nearest]
  return { error, candidates: rows.map(({ name }) => name) }
}

/** The names that share a word with the text. */
export function nearestNames(names: readonly string[], text: string, most = MOST_NEAR_NAMES): string[] {
  const words = normalizeArabic(text)
    .split(/\s+/)
    .filter((word) => word.length >= 2)
  return names.filter((name) => words.some((word) => arabicIncludes(name, word))).slice(0, most)
}

/** A list, or what will write one as far as it is read: a report over thousands of records shows 200 of them. */
export type Written<Row> = {
  readonly length: number
  readonly slice: (start?: number, end?: number) => readonly Row[]
}

export function writtenFor<Item, Row>(items: readonly Item[], write: (item: Item) => Row): Written<Row> {
  return {
    length: items.length,
    slice: (start, end) => items.slice(start, end).map((item) => write(item)),
  }
}

export type BuiltSection = Omit<ReportSection, 'rows'> & {
  readonly rows: Written<ReportRow>
  /** A running statement keeps its last rows when it is cut, all others their first. */
  readonly keepTail?: boolean
}

type Blank = undefined | null | false | ''

type ViewParts = {
  readonly title: string
  readonly headline?: readonly (ReportFigure | Blank)[]
  readonly sections: readonly BuiltSection[]
  readonly notes?: readonly (string | Blank)[]
  /** Instead of the period's own name. */
  readonly period?: string
  readonly href?: string
}

type DigestParts = {
  readonly figures?: Readonly<Record<string, number | undefined>>
  readonly previous?: Readonly<Record<string, number | undefined>>
  readonly columns?: readonly string[]
  readonly rows?: Written<DigestRow>
  readonly notes?: readonly (string | Blank)[]
}

/** Every report ends here: blanks go, long tables are cut, links that the member may not follow are dropped. */
export function finish(kit: ReportKit, parts: ViewParts, digested: DigestParts = {}): Report {
  const period = parts.period || kit.period.label
  const headline = parts.headline?.filter(isThere).map(withoutAbsent) ?? []
  const { sections, isCut } = withinBudget(
    parts.sections,
    kit.full ? Number.POSITIVE_INFINITY : MAX_VIEW_ROWS,
  )
  const isBare = sections.length === 0 && headline.length === 0
  const notes = [isBare && 'لا توجد حركات في هذه الفترة', ...(parts.notes ?? [])].filter(isThere)
  const rows = digested.rows?.slice(0, kit.limit) ?? []

  return {
    view: withoutAbsent({
      kind: kit.kind,
      title: parts.title,
      period,
      asOf: kit.ctx.now,
      headline: unlessEmpty(headline),
      sections,
      notes: unlessEmpty(notes),
      href: kit.href(parts.href),
      truncated: isCut ? (true as const) : undefined,
      args: kit.asked,
    }),
    digest: withoutAbsent({
      report: kit.kind,
      period,
      currency: kit.currency,
      figures: knownFigures(digested.figures),
      previous: knownFigures(digested.previous),
      columns: rows.length > 0 ? unlessEmpty(digested.columns ?? []) : undefined,
      rows: unlessEmpty(rows),
      more: (digested.rows?.length ?? 0) - rows.length || undefined,
      notes: unlessEmpty(digested.notes?.filter(isThere) ?? []),
    }),
  }
}

const isThere = <Value>(value: Value | Blank): value is Value => !!value

const unlessEmpty = <Value>(list: readonly Value[]) => (list.length > 0 ? list : undefined)

/** The budget is for all sections together. Those that it no longer covers keep their heads and totals. */
function withinBudget(built: readonly BuiltSection[], budget: number) {
  let left = budget
  let isCut = false
  const sections: ReportSection[] = []
  for (const { keepTail, rows, ...section } of built) {
    if (rows.length === 0 && !section.total) continue
    const kept = keepTail && rows.length > left ? rows.slice(rows.length - left) : rows.slice(0, left)
    isCut ||= kept.length < rows.length
    left -= kept.length
    sections.push(withoutAbsent({ ...section, rows: kept }))
  }
  return { sections, isCut }
}

function knownFigures(figures: DigestParts['figures'] = {}): DigestFigures | undefined {
  const known = Object.entries(figures).flatMap(([name, value]) =>
    isFiniteNumber(value) ? [[name, unsignedZero(value)] as const] : [],
  )
  return known.length > 0 ? Object.fromEntries(known) : undefined
}
