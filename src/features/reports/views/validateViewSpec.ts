/**
 * The one gate of every view, whether it was just described or stored long ago. It fills what was left out, and refuses
 * what the books cannot answer or the member may not see. The reasons are for the assistant's model.
 */
import { REPORT_PERIODS } from '@/core/reports/reportPeriods'
import {
  AGGS,
  type Agg,
  BUCKETS,
  FILTER_OPS,
  type FilterOp,
  INPUT_KINDS,
  type MeasureKind,
  SHOWS,
  VIEW_LIMITS,
  type ViewFilter,
  type ViewGrouping,
  type ViewInput,
  type ViewMeasure,
  type ViewSpec,
} from '@/core/reports/viewSpec'
import type { CapabilitySet } from '@/core/team/capabilities'
import { type IsoDay, isIsoDay } from '@/core/values/days'
import { clamp } from '@/core/values/numbers'
import type { Refusal } from '@/features/reports/kit'
import { type Dataset, type DatasetField, fieldAllowed } from './dataset'
import { DATASETS, datasetsFor } from './datasets'
import { formulaKind, formulaNames, parseFormula } from './formula'
import {
  asText,
  idOf,
  isId,
  isUnset,
  type Loose,
  lineOf,
  looseList,
  looseMap,
  numberOf,
  scalarOf,
} from './readSpec'

/** Ends the reading of a spec. Only the first thing that is wrong is told. */
class Refused extends Error {
  /**
   * Keeps the whole refusal, since the message holds only the reason while the caller also needs
   * the error code and, at times, the field.
   */
  readonly refusal: Refusal

  constructor(refusal: Refusal) {
    super(refusal.reason)
    this.refusal = refusal
  }
}

/**
 * Builds the error and leaves the throw to the caller: after `throw bad(...)` TypeScript narrows
 * the checked value, which a helper that throws by itself would not give.
 */
const bad = (reason: string) => new Refused({ error: 'bad_view', reason })

type Asking = { readonly dataset: Dataset; readonly can: CapabilitySet }

/**
 * Turns a thrown Refused back into a plain return value, so the readers below can stop at any
 * depth without passing refusals up by hand. Any other error is a fault in the code and goes on to
 * the caller.
 */
export function validateViewSpec(spec: unknown, can: CapabilitySet): { readonly spec: ViewSpec } | Refusal {
  try {
    return { spec: specOf(spec, can) }
  } catch (refused) {
    if (refused instanceof Refused) return refused.refusal
    throw refused
  }
}

/**
 * The order of reading matters. The dataset comes first because window, filters, groups and
 * measures are checked against it. Inputs come before measures because formulas may name them, and
 * the sort comes last because it may name a measure or a group.
 */
function specOf(given: unknown, can: CapabilitySet): ViewSpec {
  if (typeof given !== 'object' || given === null) {
    throw bad('A view needs a dataset and at least one measure.')
  }
  const spec = looseMap(given)
  const asking = { dataset: datasetOf(spec, can), can }
  const window = windowOf(spec, asking)
  const inputs = inputsOf(spec)
  const filters = atMost(looseList(spec.filters), VIEW_LIMITS.filters, 'filters').map((filter) =>
    filterOf(filter, asking),
  )
  const groups = groupsOf(spec, asking)
  const measures = measuresOf(spec, inputs, asking)
  // An unknown way to show the view is not refused: it falls back to a table.
  const show = SHOWS.find((each) => each === spec.show) ?? 'table'
  const limit = numberOf(spec.limit)
  // A limit is cut to a whole number and then kept within 1 and the allowed rows, so 2.7 becomes 2
  // and 0 becomes 1, while a limit left out stays null. Bars need something to stand for, so a
  // view without groups is shown as figures instead.
  return {
    title: lineOf(spec.title, VIEW_LIMITS.title) || asking.dataset.label,
    dataset: asking.dataset.id,
    ...window,
    filters,
    group_by: groups,
    measures,
    sort: sortOf(looseMap(spec.sort), measures, groups),
    limit: limit === null ? null : clamp(Math.trunc(limit), 1, VIEW_LIMITS.rows),
    show: show === 'bars' && groups.length === 0 ? 'figures' : show,
    inputs,
  }
}

/**
 * Refuses a list that is too long instead of cutting it, so that no filter or measure goes missing
 * without a word. Returns the same list, which lets callers map over it directly.
 */
function atMost<Item>(items: readonly Item[], most: number, what: string): readonly Item[] {
  if (items.length > most) throw bad(`At most ${most} ${what}.`)
  return items
}

function datasetOf({ dataset: given }: Loose, can: CapabilitySet): Dataset {
  const name = asText(given)
  const found = DATASETS.get(name)
  if (!found) {
    // The suggestion names only the datasets open to this member, not all that exist.
    throw bad(`There is no dataset "${name}". Use one of: ${Object.keys(datasetsFor(can)).join(', ')}.`)
  }
  // Checked after the name is found, so a closed dataset is answered with not_allowed and an
  // unknown one with bad_view.
  if (found.gate(can)) return found
  throw new Refused({
    error: 'not_allowed',
    reason: `This person's role cannot see ${found.id} in the app, so a view cannot show it either. Say so in one line.`,
  })
}

/**
 * Checks the window but does not work it out: period, from and to are all kept as they were given,
 * and a period may stand beside days.
 */
function windowOf(spec: Loose, { dataset }: Asking): Pick<ViewSpec, 'period' | 'from' | 'to'> {
  const period = asText(spec.period) || null
  if (period && !REPORT_PERIODS.some((name) => name === period)) {
    throw bad(`period is one of ${REPORT_PERIODS.join(', ')}, or null.`)
  }
  // A day left out becomes null, but a day in the wrong form is refused rather than dropped, since
  // dropping it would widen the window unnoticed.
  const dayOf = (day: unknown): IsoDay | null => {
    if (isUnset(day)) return null
    if (isIsoDay(day)) return day
    throw bad('from and to are YYYY-MM-DD days, or null.')
  }
  const [from, to] = [dayOf(spec.from), dayOf(spec.to)]
  // A dataset without a date column can take no window. The period "all" still passes here, as
  // does none at all; "all" together with a from day is refused.
  if (!dataset.date && (from || to || (period && period !== 'all'))) {
    const instead = dataset.windowHint ? `, or for a window use ${dataset.windowHint}` : ''
    throw bad(
      `${dataset.id} stands as of today and has no date to take a window of: set period, from and to to null${instead}.`,
    )
  }
  return { period, from, to }
}

function inputsOf(spec: Loose): ViewInput[] {
  const ids = new Set<string>()
  return atMost(looseList(spec.inputs), VIEW_LIMITS.inputs, 'inputs').map((given) => {
    const id = idOf(given.id)
    // The check runs on the id as idOf reads it, while the message quotes what was given, so the
    // model can recognise its own words.
    if (!isId(id)) throw bad(`input id "${asText(given.id)}" must be snake_case letters, like raise.`)
    if (ids.has(id)) throw bad(`"${id}" is used twice: each input needs its own id.`)
    ids.add(id)
    const value = numberOf(given.value)
    // A number is required because formulas reckon with it. An unknown kind is milder and falls
    // back to a plain number.
    if (value === null) throw bad(`input ${id} needs a number value: 10 for 10%, dinars for money.`)
    const kind = INPUT_KINDS.find((each) => each === given.kind) ?? 'number'
    return { id, label: lineOf(given.label, VIEW_LIMITS.label) || id, kind, value }
  })
}

/**
 * Finds a field for a filter, a group or a measure; `place` tells the model which part of its spec
 * is meant. As all three pass through here, none of them can reach a field that the member may not
 * see.
 */
function fieldOf(given: unknown, place: string, { dataset, can }: Asking): DatasetField {
  // The search runs over all fields of the dataset, hidden ones included, so that a hidden field
  // gets its own refusal below instead of being called unknown.
  const field = dataset.fields.find(({ id }) => id === idOf(given))
  if (!field) {
    const known = datasetsFor(can)[dataset.id]?.join(', ') ?? ''
    throw bad(`${place}: ${dataset.id} has no field "${asText(given)}". Its fields: ${known}.`)
  }
  if (fieldAllowed(field, can)) return field
  throw new Refused({
    error: 'not_allowed',
    field: field.id,
    reason: `${field.id} shows what goods cost, which this person's role does not see in the app. Leave it out, or say in one line that their role does not show it.`,
  })
}

function filterOf(given: Loose, asking: Asking): ViewFilter {
  const field = fieldOf(given.field, 'filter', asking)
  // An op that is left out or null counts as eq; an unknown one is refused.
  const op: FilterOp | undefined = FILTER_OPS.find((each) => each === (given.op ?? 'eq'))
  if (!op) throw bad(`filter op is one of ${FILTER_OPS.join(', ')}.`)

  const value = scalarOf(given.value)
  // Entries that scalarOf reads as null vanish here, because flatMap flattens the empty array put
  // in their place.
  const listed = Array.isArray(given.values) ? given.values.flatMap((each) => scalarOf(each) ?? []) : []
  // Words accept any value. A date field needs an ISO day, and the remaining types need something
  // that reads as a number: "abc" on a money field is refused.
  const mustFit = (wanted: string) => {
    const isFit = field.type === 'date' ? isIsoDay(wanted) : numberOf(wanted) !== null
    if (field.type === 'text' || isFit) return
    const form = field.type === 'date' ? 'a YYYY-MM-DD day' : 'a number'
    throw bad(`filter ${field.id}: "${wanted}" is not ${form}.`)
  }

  // The list wins over a single value, and a lone value counts as a list of one. The result keeps
  // `value` null and fills `values`; every other op does the reverse.
  if (op === 'in') {
    const values = listed.length > 0 ? listed.slice(0, MOST_VALUES) : value === null ? [] : [value]
    if (values.length === 0) throw bad(`filter ${field.id} in needs values.`)
    values.forEach(mustFit)
    return { field: field.id, op, value: null, values }
  }
  if (op === 'contains' && field.type !== 'text') {
    throw bad(`contains is for words; ${field.id} is a ${field.type}: use eq, gt or lt.`)
  }
  if (isComparison(op) && field.type === 'text') {
    throw bad(`${op} compares numbers and dates; ${field.id} is words: use eq, contains or in.`)
  }
  // Only eq and ne may go without a value, and the null is then kept in the filter. The other ops
  // have nothing to compare with.
  if (value === null && op !== 'eq' && op !== 'ne') throw bad(`filter ${field.id} ${op} needs a value.`)
  if (value !== null) mustFit(value)
  return { field: field.id, op, value, values: null }
}

/**
 * A longer list is cut to this many, not refused as the lists under atMost are. The constant
 * stands below filterOf but is read only when a filter is checked, after the module has loaded.
 */
const MOST_VALUES = 30

const isComparison = (op: FilterOp) => op === 'gt' || op === 'gte' || op === 'lt' || op === 'lte'

function groupsOf(spec: Loose, asking: Asking): ViewGrouping[] {
  const groups: ViewGrouping[] = []
  for (const given of atMost(looseList(spec.group_by), VIEW_LIMITS.groups, 'groups')) {
    const group = groupOf(given, asking)
    // The same grouping given twice is kept once. Field and bucket count together, so one date may
    // be grouped by month and by weekday at the same time. The limit above counts the list before
    // repeats are dropped.
    if (!groups.some(({ field, bucket }) => field === group.field && bucket === group.bucket)) {
      groups.push(group)
    }
  }
  return groups
}

function groupOf(given: Loose, asking: Asking): ViewGrouping {
  const { dataset, can } = asking
  const { id: field, type } = fieldOf(given.field, 'group_by', asking)
  const bucket = BUCKETS.find((each) => each === (asText(given.bucket) || 'none'))
  if (!bucket) throw bad(`bucket is one of ${BUCKETS.join(', ')}.`)
  if (bucket !== 'none' && type !== 'date') {
    throw bad(`bucket ${bucket} is for a date field; group ${field} with bucket none.`)
  }
  // Hours exist only for the dataset's own date field, and only where the dataset is timed. A
  // second date field of a timed dataset is refused too.
  if (bucket === 'hour' && !(dataset.timed && field === dataset.date)) {
    const timed = Object.keys(datasetsFor(can)).filter((id) => DATASETS.get(id)?.timed)
    throw bad(
      `${dataset.id}.${field} carries no time of day. The hour is known for the date of: ${timed.join(', ')}.`,
    )
  }
  // A date without a bucket is grouped by day. Writing "day" out also lets groupsOf see that
  // {date, none} and {date, day} are the same grouping.
  return { field, bucket: type === 'date' && bucket === 'none' ? 'day' : bucket }
}

/**
 * What a formula may name at the point where it is read.
 */
type Known = { readonly measures: readonly ViewMeasure[]; readonly inputs: readonly ViewInput[] }

function measuresOf(spec: Loose, inputs: readonly ViewInput[], asking: Asking): ViewMeasure[] {
  const given = looseList(spec.measures)
  if (given.length === 0) {
    throw bad(
      'A view needs at least one measure, e.g. { "id": "sales", "agg": "sum", "field": "line_total" }.',
    )
  }
  const measures: ViewMeasure[] = []
  for (const each of atMost(given, VIEW_LIMITS.measures, 'measures')) {
    // `measures` is the list still being filled, so each measure sees only those before it. A
    // formula therefore cannot name itself or a later measure, and no circle can arise.
    measures.push(measureOf(each, { measures, inputs }, asking))
  }
  return measures
}

function measureOf(given: Loose, known: Known, asking: Asking): ViewMeasure {
  const id = idOf(given.id)
  if (!isId(id)) throw bad(`measure id "${asText(given.id)}" must be snake_case letters, like total_sales.`)
  // Measures and inputs share one set of ids, because a name in a formula may mean either.
  if ([...known.measures, ...known.inputs].some((other) => other.id === id)) {
    throw bad(`"${id}" is used twice: each measure and input needs its own id.`)
  }
  const agg = AGGS.find((each) => each === given.agg)
  if (!agg) throw bad(`measure ${id}: agg is one of ${AGGS.join(', ')}.`)
  const label = lineOf(given.label, VIEW_LIMITS.label)
  if (agg === 'formula') {
    const formula = readableFormula(id, lineOf(given.formula, VIEW_LIMITS.formula), known, asking.dataset)
    return { id, label: label || id, agg, field: null, formula }
  }
  // A field left out stays undefined and mustMeasure decides whether that will do; a field that is
  // given must exist and be open to the member.
  const field = isUnset(given.field) ? undefined : fieldOf(given.field, `measure ${id}`, asking)
  mustMeasure(id, agg, field)
  return { id, label: label || defaultLabel(agg, field), agg, field: field?.id ?? null, formula: null }
}

/**
 * Which field an aggregate needs: count none, count_distinct one of any type, the rest one that is
 * not words. Dates have an earliest and a latest but no sum or average.
 */
function mustMeasure(id: string, agg: Agg, field: DatasetField | undefined): void {
  if (agg === 'count') return
  if (agg === 'count_distinct') {
    if (field) return
    throw bad(`measure ${id}: count_distinct needs the field whose different values it counts.`)
  }
  if (!field) throw bad(`measure ${id}: ${agg} needs a field.`)
  if (field.type === 'text') {
    throw bad(
      `measure ${id}: ${agg} needs a number, money or date field; ${field.id} is words (count or count_distinct it).`,
    )
  }
  if (field.type === 'date' && agg !== 'min' && agg !== 'max') {
    throw bad(`measure ${id}: a date can be min or max, not ${agg}.`)
  }
}

/**
 * Parses the formula only to check it and returns the text, which is what the spec stores; kindsOf
 * parses it again.
 */
function readableFormula(id: string, formula: string, known: Known, dataset: Dataset): string {
  if (!formula) throw bad(`measure ${id}: agg formula needs its formula.`)
  const tree = parseFormula(formula)
  if ('error' in tree) throw bad(`measure ${id}: ${tree.error}.`)
  const names = formulaNames(tree)
  // A formula such as 2 * 3 parses, but gives the same figure whatever the books hold.
  if (names.length === 0) {
    throw bad(`measure ${id}: the formula names no measure or input, so it has nothing to work on.`)
  }
  // Holds the earlier measures only. Inputs are not in this map, which is why they are looked up
  // separately below.
  const kinds = kindsOf(known, dataset)
  for (const name of names) {
    if (kinds.get(name) === 'date') {
      throw bad(`measure ${id}: ${name} is a date and cannot go into a formula.`)
    }
    if (!kinds.has(name) && !known.inputs.some((input) => input.id === name)) {
      const earlier = idsOf(known.measures) || 'none yet'
      const inputs = idsOf(known.inputs) || 'none'
      throw bad(
        `measure ${id}: the formula names "${name}", which is neither an earlier measure (${earlier}) nor an input (${inputs}).`,
      )
    }
  }
  return formula
}

/**
 * An empty list gives an empty string, which callers replace with a word such as "none".
 */
const idsOf = (items: readonly { readonly id: string }[]) => items.map(({ id }) => id).join(', ')

function sortOf(
  { by: given, dir }: Loose,
  measures: readonly ViewMeasure[],
  groups: readonly ViewGrouping[],
): ViewSpec['sort'] {
  const by = isUnset(given) ? null : idOf(asText(given))
  // A group is matched by its field alone, without its bucket.
  const isKnown = measures.some(({ id }) => id === by) || groups.some(({ field }) => field === by)
  if (by !== null && !isKnown) {
    const fields = groups.map(({ field }) => field).join(', ') || 'none'
    throw bad(
      `sort.by "${asText(given)}" is neither a measure (${idsOf(measures)}) nor a group field (${fields}).`,
    )
  }
  // An unknown direction is dropped to null, unlike an unknown `by`, which is refused above.
  return { by, dir: dir === 'asc' || dir === 'desc' ? dir : null }
}

/**
 * The label of a measure that was given none. Both counts read the same whatever their field, min
 * and max have their own words for dates, and a sum carries the bare label of its field.
 */
export function defaultLabel(agg: Agg, field: Pick<DatasetField, 'label' | 'type'> | undefined): string {
  if (!field || agg === 'count' || agg === 'count_distinct') return 'العدد'
  const isDate = field.type === 'date'
  if (agg === 'avg') return `متوسط ${field.label}`
  if (agg === 'min') return `${isDate ? 'أول' : 'أقل'} ${field.label}`
  return agg === 'max' ? `${isDate ? 'آخر' : 'أعلى'} ${field.label}` : field.label
}

/** What each measure gives, which decides how its values are rounded and written. */
export function kindsOf(
  { measures, inputs }: Pick<ViewSpec, 'measures' | 'inputs'>,
  { fields }: Pick<Dataset, 'fields'>,
): ReadonlyMap<string, MeasureKind> {
  // Filled in the order of the measures, and isMoney reads it while it fills: a formula finds the
  // kind of an earlier measure only if that measure was handled first.
  const kinds = new Map<string, MeasureKind>()
  const isMoney = (name: string) =>
    kinds.get(name) === 'money' || inputs.some(({ id, kind }) => id === name && kind === 'money')
  for (const { id, agg, field, formula } of measures) {
    const tree = formula === null ? undefined : parseFormula(formula)
    // A formula that cannot be parsed counts as a number here instead of throwing; refusing it is
    // the work of readableFormula.
    if (tree) kinds.set(id, 'error' in tree ? 'number' : formulaKind(tree, isMoney))
    else if (agg === 'count' || agg === 'count_distinct') kinds.set(id, 'number')
    else {
      // A field that is missing or holds words gives a plain number; otherwise the measure takes
      // the type of its field.
      const type = fields.find((each) => each.id === field)?.type
      kinds.set(id, type === undefined || type === 'text' ? 'number' : type)
    }
  }
  return kinds
}
