/** The figures of a view as both of its readers see them. */
import { balanceReading, supplierBalanceReading } from '@/core/money/balanceReadings'
import { withoutAbsent } from '@/core/records/record'
import { DEFAULT_DIGEST_ROWS } from '@/core/reports/reportKinds'
import type {
  DigestRow,
  ReportColumn,
  ReportDigest,
  ReportFigure,
  ReportSection,
} from '@/core/reports/reportView'
import type { ViewMeasure, ViewSpec } from '@/core/reports/viewSpec'
import type { MoneyAmount } from '@/core/values/money'
import { isFiniteNumber, roundTo, unsignedZero } from '@/core/values/numbers'
import { col, pctText, qty, row } from '@/features/reports/kit'
import { NOTHING } from '@/features/reports/table'
import type { Dataset, DatasetField } from './dataset'
import type { ValuedGroup, Writers } from './groups'
import type { Measures, MeasureValues } from './measures'

/** A view whose figures are worked out. */
export type Taken = {
  readonly spec: ViewSpec
  readonly dataset: Dataset
  /**
   * Holds the kind of each measure by its id, which decides below how a value is written.
   */
  readonly asked: Measures
  readonly writers: Writers
  /**
   * All groups, not only those on show: the total and the count of those left out depend on the
   * full list.
   */
  readonly groups: readonly ValuedGroup[]
  /** Over all rows. */
  readonly overall: MeasureValues
}

/**
 * A null id matches no field and gives undefined, as for a count or a formula.
 */
export const fieldOf = ({ fields }: Dataset, id: string | null): DatasetField | undefined =>
  fields.find((field) => field.id === id)

function cellOf({ id, agg, field }: ViewMeasure, values: MeasureValues, taken: Taken): string {
  const { asked, dataset, writers } = taken
  const value = values.get(id) ?? null
  if (value === null) return NOTHING
  // A value that is not a finite number is taken for a day, such as the min or max of a date
  // field.
  if (!isFiniteNumber(value)) return writers.day(String(value))
  switch (asked.kinds.get(id)) {
    case 'money':
      // A formula has no field of its own, so its money is written plainly even when it reckons
      // with a balance.
      return moneyCell(value, agg === 'formula' ? undefined : fieldOf(dataset, field)?.reading, writers)
    case 'percent':
      // Percents are held as whole figures, 25 for 25%, and pctText is handed the fraction 0.25.
      return pctText(value / 100)
    default:
      return qty(value)
  }
}

/** A balance is written in the words of who owes whom. */
function moneyCell(value: MoneyAmount, reading: DatasetField['reading'], { money }: Writers): string {
  if (!reading) return money(value)
  const readingOf = reading === 'customer' ? balanceReading : supplierBalanceReading
  const { word, amount, settled } = readingOf(value)
  // A settled balance is the word alone, with no amount beside it.
  if (settled) return word
  return word ? `${money(amount)} ${word}` : money(amount)
}

const cellsOf = (values: MeasureValues, taken: Taken) =>
  taken.spec.measures.map((measure) => cellOf(measure, values, taken))

/**
 * The bare counterpart of cellOf for the digest: no unit or balance wording, an empty string for a
 * missing value and a day as it stands. Percents keep one decimal and plain numbers three, so
 * 12.3456 becomes 12.3 or 12.346.
 */
function digestValue({ id }: ViewMeasure, values: MeasureValues, { asked, writers }: Taken): string | number {
  const value = values.get(id) ?? null
  if (value === null) return ''
  if (!isFiniteNumber(value)) return value
  const kind = asked.kinds.get(id)
  if (kind === 'money') return writers.num(value)
  return unsignedZero(roundTo(value, kind === 'percent' ? 1 : 3))
}

export function headlineOf(taken: Taken): ReportFigure[] {
  return taken.spec.measures.map((measure) => ({
    label: measure.label,
    value: cellOf(measure, taken.overall, taken),
  }))
}

/**
 * Only buckets that change what the column holds have a label here. "none" and "day" are absent,
 * and their columns take the label of the field.
 */
const BUCKET_LABELS: ReadonlyMap<string, string> = new Map([
  ['week', 'الأسبوع'],
  ['month', 'الشهر'],
  ['weekday', 'يوم الأسبوع'],
  ['hour', 'الساعة'],
])

function columnsOf({ spec, dataset, asked }: Taken): ReportColumn[] {
  // Groups first, then measures, each in the order of the spec. The rows and the total in
  // sectionOf are built in the same order and would slip under the wrong headings if one of them
  // changed alone.
  return [
    ...spec.group_by.map(({ field, bucket }) =>
      col(
        BUCKET_LABELS.get(bucket) ?? fieldOf(dataset, field)?.label ?? field,
        bucket === 'day' ? 'date' : 'text',
      ),
    ),
    ...spec.measures.map(({ id, label }) => col(label, asked.kinds.get(id) ?? 'number')),
  ]
}

/** The total is that of all rows, also of those in groups that are not shown. */
export function sectionOf(taken: Taken, shown: readonly ValuedGroup[]): ReportSection {
  const { spec, groups, overall } = taken
  const [first] = spec.measures
  const isChart = spec.show === 'bars'
  // Bars follow the first measure only. A missing value or a day is no finite number, so its row
  // gets no bar.
  const barOf = (values: MeasureValues) => {
    const length = isChart && first ? digestValue(first, values, taken) : undefined
    return isFiniteNumber(length) ? length : undefined
  }
  // The word for the total takes the first group column and blanks fill the rest: two groups and
  // three measures give the word, one blank and three figures. The row is used only when there is
  // more than one group, as a single one would just be repeated.
  const total = ['الإجمالي', ...spec.group_by.slice(1).map(() => ''), ...cellsOf(overall, taken)]
  return withoutAbsent({
    columns: columnsOf(taken),
    rows: shown.map(({ parts, values }) =>
      row([...parts.map(({ label }) => label), ...cellsOf(values, taken)], {
        href: parts.find(({ href }) => href)?.href,
        bar: barOf(values),
      }),
    ),
    total: groups.length > 1 ? row(total, { strong: true }) : undefined,
    chart: isChart ? ('bars' as const) : undefined,
  })
}

const MOST_DIGEST_ROWS = 10

export function digestOf(
  taken: Taken,
  heading: Pick<ReportDigest, 'period' | 'currency' | 'notes'>,
): ReportDigest {
  const { spec, groups, overall } = taken
  const valuesOf = (values: MeasureValues) =>
    spec.measures.map((measure) => digestValue(measure, values, taken))
  // Only numbers go into the figures; missing values and days are left out.
  const figures = spec.measures.flatMap((measure) => {
    const value = digestValue(measure, overall, taken)
    return isFiniteNumber(value) ? [[measure.id, value] as const] : []
  })
  // The smaller of the view's own limit and the cap: a limit of 3 tells 3 rows, a limit of 25
  // tells 10.
  const told = groups.slice(0, Math.min(spec.limit ?? DEFAULT_DIGEST_ROWS, MOST_DIGEST_ROWS))
  // The bucket is added to the name, as in date_month, so that one date grouped by month and by
  // weekday gives two different columns. "none" and "day" keep the plain field name.
  const columns = [
    ...spec.group_by.map(({ field, bucket }) =>
      bucket === 'none' || bucket === 'day' ? field : `${field}_${bucket}`,
    ),
    ...spec.measures.map(({ id }) => id),
  ]
  const rows = told.map(
    ({ parts, values }): DigestRow => [...parts.map(({ digest }) => digest), ...valuesOf(values)],
  )
  // `more` counts the groups that were not told: 14 groups with 10 told give 4. Zero turns into
  // undefined, so nothing is claimed when all were told. Columns are given only together with
  // rows.
  return withoutAbsent({
    report: 'custom',
    ...heading,
    figures: figures.length > 0 ? Object.fromEntries(figures) : undefined,
    ...(rows.length > 0 && { columns, rows }),
    more: groups.length - told.length || undefined,
  })
}
