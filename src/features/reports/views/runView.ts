/** Takes a view over the books of today. */
import { withoutAbsent } from '@/core/records/record'
import { shopChargesTax } from '@/core/reports/offered'
import { resolvePeriod, untilLabel } from '@/core/reports/reportPeriods'
import type { ReportDigest } from '@/core/reports/reportView'
import { VIEW_LIMITS, type ViewSpec } from '@/core/reports/viewSpec'
import { hrefFor } from '@/core/team/routeGates'
import { counted, NOUNS } from '@/core/values/counted'
import { formatDay } from '@/core/values/days'
import { isFiniteNumber } from '@/core/values/numbers'
import {
  currencyCodeOf,
  decimalsOf,
  moneyNumber,
  moneyText,
  namesOf,
  qty,
  type Refusal,
  type ReportContext,
  rowsOf,
  settingsOf,
} from '@/features/reports/kit'
import { productsToValue } from '@/store/views/kept/products'
import type { CustomView } from './customView'
import type { Dataset, DatasetRow, RowContext } from './dataset'
import { DATASETS } from './datasets'
import { filterTest } from './filters'
import { parseFormula } from './formula'
import { fillGaps, groupRows, inViewOrder, type ValuedGroup, type Writers } from './groups'
import { aggregate, type Measures } from './measures'
import { kindsOf, validateViewSpec } from './validateViewSpec'
import { digestOf, fieldOf, headlineOf, sectionOf, type Taken } from './writeView'

/**
 * The view is for the screen and for paper, the digest a short form of the same result. Both are
 * built from one Taken, so their figures agree.
 */
export type BuiltView = { readonly view: CustomView; readonly digest: ReportDigest }

export type ViewInputs = Readonly<Record<string, unknown>>

type ViewOptions = {
  /** Every group, however many there are. */
  readonly full?: boolean
}

/**
 * Validates the spec, fixes its window, reads the rows, filters them, then groups and measures
 * what is left. It returns a refusal as soon as the spec or a filter cannot be used, and an empty
 * result is still a view.
 */
export function runView(
  given: unknown,
  context: ReportContext,
  inputs: ViewInputs = {},
  { full = false }: ViewOptions = {},
): BuiltView | Refusal {
  const valid = validateViewSpec(given, context.can)
  if ('error' in valid) return valid
  const dataset = DATASETS.get(valid.spec.dataset)
  if (!dataset) return { error: 'bad_view' }

  const rowContext = rowContextOf(context)
  const writers = writersOf(rowContext)
  const window = windowOf(valid.spec, dataset, context)
  // The resolved dates replace those asked for, so the later steps and the returned spec carry
  // actual days instead of a period's name alone.
  const spec: ViewSpec = { ...valid.spec, ...window.resolved }
  const usedInputs = spec.inputs.map((input) => {
    // Only the caller's own properties count, so an input id that matches something inherited by
    // all objects is not picked up. Anything but a finite number leaves the spec's value in place.
    const turned = Object.hasOwn(inputs, input.id) ? inputs[input.id] : undefined
    return isFiniteNumber(turned) ? { ...input, value: turned } : input
  })

  let rows: readonly DatasetRow[] = dataset.rows(rowContext, fieldsOf(spec, dataset)).filter(window.holds)
  for (const filter of spec.filters) {
    // Each test is built from the rows that the earlier filters left, so the order of the filters
    // can matter when names are matched.
    const test = filterTest(filter, { dataset, context: rowContext, rows, notebook: context.notebook })
    if ('error' in test) return test
    rows = rows.filter(test.fn)
  }

  const asked = measuresOf(spec, dataset, usedInputs)
  const groups = groupsOf({ spec, dataset, asked, writers }, rows, rowContext)
  // Overall figures are worked out from the rows, not from the groups. An average over 1 row and 9
  // rows thus weighs all 10 alike, and the total stays right when groups are cut.
  const taken: Taken = { spec, dataset, asked, writers, groups, overall: aggregate(rows, asked) }
  // A full view passes over the spec's own limit too, not just the general one.
  const shown = full ? groups : groups.slice(0, spec.limit ?? VIEW_LIMITS.rows)
  const isCut = shown.length < groups.length
  const isEmpty = rows.length === 0
  const isGrouped = spec.group_by.length > 0
  const notes = [
    isEmpty && (dataset.date ? 'لا توجد حركات تطابق الطلب في هذه الفترة.' : 'لا توجد بيانات تطابق الطلب.'),
    isCut &&
      `عُرض أول ${qty(shown.length)} من ${counted(groups.length, NOUNS.line)}، وملف PDF أو Excel فيه الكل.`,
    isBeforeTax(spec, context) && 'قيمة السطور بعد الخصم وقبل الضريبة.',
  ].filter((note) => note !== false)

  return {
    view: withoutAbsent({
      kind: 'custom' as const,
      title: spec.title,
      period: window.label,
      asOf: context.now,
      headline: spec.show === 'figures' || !isGrouped ? headlineOf(taken) : undefined,
      sections: isGrouped ? [sectionOf(taken, shown)] : [],
      notes: notes.length > 0 ? notes : undefined,
      truncated: isCut ? (true as const) : undefined,
      spec,
      inputs: usedInputs.length > 0 ? usedInputs : undefined,
    }),
    digest: digestOf(taken, {
      period: window.label,
      currency: currencyCodeOf(rowContext.settings),
      notes: isEmpty ? ['no rows match'] : undefined,
    }),
  }
}

/** All that the view asks about, and the day by which its window is cut. */
function fieldsOf({ filters, group_by, measures }: ViewSpec, { date = '' }: Dataset): ReadonlySet<string> {
  // Filter fields are needed even when they are not shown. Without the date, the window's check
  // would find no day on the rows and drop them all.
  return new Set([date, ...[...filters, ...group_by, ...measures].map(({ field }) => field ?? '')])
}

export function rowContextOf({ ledger, today, can }: ReportContext): RowContext {
  const settings = settingsOf(ledger)
  return {
    ledger,
    today,
    can,
    settings,
    decimals: decimalsOf(settings),
    names: namesOf(ledger),
    // Products and rows are functions so that tables which need neither, such as expenses, do not
    // pay for building them.
    products: () => productsToValue(ledger) ?? [],
    rows: () => rowsOf(ledger, today),
  }
}

function writersOf({ settings, decimals, can }: RowContext): Writers {
  return {
    money: (amount) => moneyText(amount, decimals),
    num: (amount) => moneyNumber(amount, decimals),
    day: (day) => formatDay(day, settings.dateFormat),
    href: (path) => hrefFor(path, can),
  }
}

/** What lies ahead is left out, except where a table is about the future. */
function windowOf(spec: ViewSpec, { date, future }: Dataset, { today }: ReportContext) {
  // Asking for the period all counts as not asking.
  const isAsked = spec.from || spec.to || (spec.period && spec.period !== 'all')
  if (!date || (future && !isAsked)) {
    return { resolved: {}, label: date ? 'كل التواريخ' : untilLabel(today), holds: () => true }
  }
  // Even without a period, the window ends at a last day, which is what keeps later rows out of
  // ordinary tables.
  const period = resolvePeriod(spec, today, 'all')
  // A period that cannot be resolved matches no row, so the view comes out empty rather than
  // covering every date.
  if ('error' in period) return { resolved: {}, label: '', holds: () => false }
  const { from, to, label } = period
  return {
    resolved: { period: period.period === 'custom' ? null : period.period, from: from ?? null, to },
    label,
    // Compares days as text and includes both ends. A row without a day is dropped here, though it
    // is kept when no window applies.
    holds({ v }: DatasetRow) {
      const day = v[date]
      return typeof day === 'string' && (!from || day >= from) && day <= to
    },
  }
}

function measuresOf(spec: ViewSpec, dataset: Dataset, inputs: ViewSpec['inputs']): Measures {
  return {
    measures: spec.measures,
    kinds: kindsOf(spec, dataset),
    formulas: new Map(
      spec.measures.flatMap(({ id, formula }) => {
        const tree = formula === null ? undefined : parseFormula(formula)
        // A formula that cannot be parsed is left out of the map, and its measure then comes out
        // as null.
        return tree && !('error' in tree) ? [[id, tree] as const] : []
      }),
    ),
    inputs: new Map(inputs.map(({ id, value }) => [id, value])),
  }
}

function groupsOf(
  { spec, dataset, asked, writers }: Pick<Taken, 'spec' | 'dataset' | 'asked' | 'writers'>,
  rows: readonly DatasetRow[],
  context: RowContext,
): ValuedGroup[] {
  if (spec.group_by.length === 0) return []
  const groupings = spec.group_by.flatMap((grouping) => {
    const of = fieldOf(dataset, grouping.field)
    return of ? { ...grouping, of } : []
  })
  // The order matters. Gaps are filled first so that the added groups are measured too, a month
  // without sales giving 0, and sorting comes last because it may go by those values.
  return fillGaps(spec, groupRows(rows, groupings, context, writers), writers)
    .map((group) => ({ ...group, values: aggregate(group.rows, asked) }))
    .sort(inViewOrder(spec))
}

/**
 * Only line totals and profit in the sales lines call for the note, and only in a shop that
 * charges tax.
 */
function isBeforeTax({ dataset, measures }: ViewSpec, { ledger }: ReportContext): boolean {
  const isRevenue = measures.some(({ field }) => field === 'line_total' || field === 'profit')
  return dataset === 'sales_lines' && isRevenue && shopChargesTax(ledger)
}
