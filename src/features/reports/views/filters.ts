/** Whether a row is one that a view asks for. */
import { resolvePerson } from '@/core/parties/resolvePerson'
import type { Lookup } from '@/core/records/lookup'
import type { ViewFilter } from '@/core/reports/viewSpec'
import { resolveProduct } from '@/core/sales/resolveProduct'
import { arabicIncludes, normalizeArabic } from '@/core/values/arabicText'
import { SCALE } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import type { Refusal, ReportContext } from '@/features/reports/kit'
import {
  byName,
  type Dataset,
  type DatasetField,
  type DatasetRow,
  optionsOf,
  type RowContext,
  type Value,
} from './dataset'
import { numberOf } from './readSpec'

type RowTest = (row: DatasetRow) => boolean

type Searched = {
  readonly dataset: Dataset
  readonly context: RowContext
  /** Those that are left before this filter. */
  readonly rows: readonly DatasetRow[]
  readonly notebook: ReportContext['notebook']
}

/**
 * A field the row does not carry reads as null, so undefined and null are one case for the tests
 * below. Zero and an empty string pass through unchanged.
 */
const valueIn = (row: DatasetRow, { id }: DatasetField): Value => row.v[id] ?? null

/**
 * Hands back a test or a refusal, so the caller has to tell the two apart before it filters. Only
 * text fields can be refused, as their targets may have to be resolved to records. A field that
 * the dataset lacks matches no row, not even under 'ne'.
 */
export function filterTest(filter: ViewFilter, searched: Searched): { readonly fn: RowTest } | Refusal {
  const field = searched.dataset.fields.find(({ id }) => id === filter.field)
  if (!field) return { fn: () => false }
  return field.type === 'text' ? textTest(filter, field, searched) : { fn: figureTest(filter, field) }
}

/**
 * The targets are converted once, outside the returned test, and then each row is only compared.
 */
function figureTest({ op, value, values }: ViewFilter, field: DatasetField): RowTest {
  // A list in `values` takes the place of `value`; equality holds when one of the list fits, while
  // the order tests read the first alone.
  const wanted = (values ?? [value]).map((target) => comparable(target, field))
  const isEqual = (row: DatasetRow) =>
    wanted.some((target) =>
      target === null ? valueIn(row, field) === null : compared(valueIn(row, field), target) === 0,
    )
  // A row without a value fails all four order tests, because `compared` gives undefined for it;
  // it is not treated as zero.
  const orderTest = (holds: (order: number) => boolean) => (row: DatasetRow) => {
    const order = compared(valueIn(row, field), wanted[0])
    return order !== undefined && holds(order)
  }
  switch (op) {
    case 'ne':
      // The plain opposite of equality: with several targets the row must equal none of them, and
      // a row without a value passes when the targets are figures.
      return (row) => !isEqual(row)
    case 'gt':
      return orderTest((order) => order > 0)
    case 'gte':
      return orderTest((order) => order >= 0)
    case 'lt':
      return orderTest((order) => order < 0)
    case 'lte':
      return orderTest((order) => order <= 0)
    default:
      return isEqual
  }
}

/** Money is asked for in units. */
function comparable(target: string | null, { type }: DatasetField): string | number | null {
  // Days stay text, since ISO days sort as text in the order of time.
  if (target === null || type === 'date') return target
  const number = numberOf(target)
  // Rounded as `dataset` rounds the money in its rows, so that an equality test compares whole
  // amounts on both sides.
  return number !== null && type === 'money' ? roundHalfUp(number * SCALE) : number
}

/**
 * Negative, zero or positive as in a sort, and undefined when either side is missing. Two numbers
 * are subtracted; any other pair is compared as text, so '2024-02-01' comes before '2024-03-01'.
 */
function compared(a: Value, b: Value): number | undefined {
  if (a === null || a === undefined || b === null || b === undefined) return undefined
  if (typeof a === 'number' && typeof b === 'number') return a - b
  const [left, right] = [String(a), String(b)]
  if (left === right) return 0
  return left < right ? -1 : 1
}

/**
 * Takes one of three ways: part of a text, the keys of records, or the whole text with its codes
 * and labels.
 */
function textTest(
  { op, value, values }: ViewFilter,
  field: DatasetField,
  searched: Searched,
): { readonly fn: RowTest } | Refusal {
  const labels = optionsOf(field, searched.context.settings)
  // Asks for own properties only, so that a value such as 'constructor' does not find what every
  // object inherits.
  const labelOf = (code: string) => (labels && Object.hasOwn(labels, code) ? labels[code] : undefined)
  // Searches the label where a code has one, as that is the wording shown, and otherwise the
  // stored text.
  if (op === 'contains') {
    return {
      fn(row) {
        const text = valueIn(row, field)
        return text !== null && arabicIncludes(labelOf(String(text)) ?? String(text), value ?? '')
      },
    }
  }

  const targets = values ?? [value]
  let fn: RowTest
  // A null target names no record, so one null in the list sends the whole list to the text
  // comparison, even on an entity field.
  if (field.entity && targets.every((target) => target !== null)) {
    const keys = new Set<string>()
    for (const target of targets) {
      const found = resolveEntity(field, target, searched)
      // One target that cannot be resolved refuses the whole filter; the others are not applied
      // without it.
      if ('error' in found) return found
      for (const key of found.keys) keys.add(key)
    }
    // Compares keys and not names, so a record is found under whatever name its rows were written.
    fn = (row) => keys.has(row.k[field.id] ?? '')
  } else {
    const tests = targets.map((target) => textMatch(target, labelOf))
    fn = (row) => tests.some((isMatch) => isMatch(valueIn(row, field)))
  }
  return { fn: op === 'ne' ? (row) => !fn(row) : fn }
}

/** A code is also known by its label, and one of three letters by any longer word that begins with it. */
function textMatch(
  target: string | null,
  labelOf: (code: string) => string | undefined,
): (value: Value) => boolean {
  // Asks for rows without a value; an empty string is not one of them.
  if (target === null) return (value) => value === null
  const [folded, code] = [normalizeArabic(target), target.trim().toLowerCase()]
  return (value) => {
    if (value === null || value === undefined) return false
    const text = String(value)
    if (normalizeArabic(text) === folded) return true
    const label = labelOf(text)
    // Without a label the value is plain text, and only the folded comparison above counts. The
    // shorter forms below are for codes: a labelled code 'sat' would be met by 'Saturday', as its
    // lower-case form begins with 'sat'.
    if (label === undefined) return false
    return (
      code === text ||
      (text.length === 3 && code.length > 3 && code.startsWith(text)) ||
      normalizeArabic(label) === folded
    )
  }
}

type Keys = { readonly keys: ReadonlySet<string> }

/** A record by its id or name; else the rows that carry exactly that name, which no record may have any more. */
export function resolveEntity(field: DatasetField, target: string, searched: Searched): Keys | Refusal {
  // The id is tried first, so a target that is both one record's id and another's name means the
  // former.
  const byId = lookUp(field, { id: target }, searched)
  if (byId.status === 'found') return { keys: new Set([target]) }
  const named = lookUp(field, { name: target }, searched)
  if (named.status === 'found') return { keys: new Set([named.item.id]) }
  // Several records fit the name, so their names go back as candidates and none is picked.
  if (named.status === 'ambiguous') {
    return { error: 'ambiguous', field: field.id, candidates: named.candidates.map(({ name }) => name) }
  }
  const folded = normalizeArabic(target)
  // Looks only through the rows that earlier filters left, so the order of filters can decide
  // whether a name is found here.
  const alike = searched.rows.filter((row) => {
    const value = valueIn(row, field)
    return value !== null && normalizeArabic(String(value)) === folded
  })
  // Rows with the same name may carry different keys, so each one's key is collected; a row
  // without a key contributes the key made from the name.
  if (alike.length > 0) return { keys: new Set(alike.map(({ k }) => k[field.id] ?? byName(target) ?? '')) }
  return { error: 'not_found', field: field.id, candidates: named.nearest.map(({ name }) => name) }
}

function lookUp(
  { entity }: DatasetField,
  spoken: { readonly id?: string; readonly name?: string },
  { context: { ledger }, notebook }: Searched,
): Lookup<{ readonly id: string; readonly name: string }> {
  // Every entity but the two kinds of person is looked up in the catalog, and the notebook plays
  // no part there.
  return entity === 'customer' || entity === 'supplier'
    ? resolvePerson(ledger, entity, spoken, notebook)
    : resolveProduct(ledger.catalog, spoken)
}
