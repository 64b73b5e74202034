/** A query that has been checked, and which documents answer it in which order. */
import type { OrderDirection, WhereOperator } from '@/platform/database/types'
import {
  byPath,
  type Doc,
  type DocumentTable,
  isWithin,
  type Scope,
} from '@/platform/local/database/documents'
import type { Address } from '@/platform/local/database/paths'
import { type Comparator, SortedList } from '@/platform/local/database/sortedList'
import { compareLists, compareValues, isSameValue, typeRank } from '@/platform/local/database/values/order'
import { type FieldPath, fieldAt, isList, type Value } from '@/platform/local/database/values/value'

export type FieldFilter = {
  readonly field: FieldPath
  readonly operator: WhereOperator
  readonly value: Value
}

export type FieldOrder = { readonly field: FieldPath; readonly direction: OrderDirection }

export type QuerySpec = Scope & {
  /** Narrows it to one document, so that reading and watching a document need no ways of their own. */
  readonly id?: string
  readonly filters: readonly FieldFilter[]
  readonly orders: readonly FieldOrder[]
  /**
   * `matches` does not look at it, so whoever runs the query has to cut the result, as `LiveQuery`
   * does.
   */
  readonly limit?: number
}

/**
 * Fields under these operators also take part in the sorting, through `fullOrderOf`.
 */
const INEQUALITIES: ReadonlySet<WhereOperator> = new Set(['<', '<=', '>', '>=', '!=', 'not-in'])

export function everythingIn(scope: Scope): QuerySpec {
  return { ...scope, filters: [], orders: [] }
}

export function onlyDocument({ collection, id }: Address): QuerySpec {
  return { collection, isGroup: false, id, filters: [], orders: [] }
}

/** Nothing for a query of many documents. */
export function onlyAddressOf({ collection, id }: QuerySpec): Address | undefined {
  return id === undefined ? undefined : { collection, id }
}

export function matches(query: QuerySpec, doc: Doc): boolean {
  if (query.id !== undefined && query.id !== doc.id) return false
  return isWithin(query, doc.collection) && hasWantedFields(query, doc)
}

/**
 * Ordering by a field also filters: a document without it drops out of the result. One that holds
 * null there stays, as only undefined counts as missing.
 */
function hasWantedFields({ filters, orders }: QuerySpec, { data }: Doc): boolean {
  for (const filter of filters) if (!passes(filter, fieldAt(data, filter.field))) return false
  for (const { field } of orders) if (fieldAt(data, field) === undefined) return false
  return true
}

/**
 * A missing field passes no operator, not even "!=" or "not-in".
 */
function passes({ operator, value: operand }: FieldFilter, value: Value | undefined): boolean {
  if (value === undefined) return false
  switch (operator) {
    case '==':
      return typeof operand === 'string' ? value === operand : compareValues(value, operand) === 0
    case '!=':
      return value !== null && compareValues(value, operand) !== 0
    case 'in':
      return holds(operand, value)
    case 'not-in':
      // A null in the operand list makes the filter match nothing at all, and a field that is null
      // never passes.
      return value !== null && !holds(operand, null) && !holds(operand, value)
    case 'array-contains':
      return holds(value, operand)
    case 'array-contains-any':
      return isList(value) && value.some((item) => holds(operand, item))
    default:
      // Ranges stay within one type: a text is never above or below a number, so it fails both "<"
      // and ">=".
      return typeRank(value) === typeRank(operand) && isInRange(operator, compareValues(value, operand))
  }
}

/**
 * False for a value that is no list, so "array-contains" on a text field finds nothing.
 */
function holds(list: Value, wanted: Value): boolean {
  return isList(list) && list.some((item) => isSameValue(item, wanted))
}

/**
 * `order` is the sign of value against operand: 3 against 5 is negative, which passes "<" and "<="
 * and fails the other two.
 */
function isInRange(operator: '<' | '<=' | '>' | '>=', order: number): boolean {
  if (order === 0) return operator === '<=' || operator === '>='
  return order < 0 === (operator === '<' || operator === '<=')
}

/** The orders that were asked for, then the fields of the inequalities by name. */
function fullOrderOf({ filters, orders }: QuerySpec): FieldOrder[] {
  // The implied fields and the final tie-break by path follow the direction of the last order
  // asked for, so one descending order turns them round too.
  const direction = orders.at(-1)?.direction ?? 'asc'
  const implied = filters
    .filter(({ operator }) => INEQUALITIES.has(operator))
    .map(({ field }) => ({ field, direction }))
    .sort((a, b) => compareLists(a.field, b.field))
  // A field can stand here twice, asked for and implied. The second comparison is reached only
  // when the first found its values equal, so it changes nothing.
  return [...orders, ...implied]
}

/** A matching document with the values that it is ordered by. */
type Ranked = { readonly doc: Doc; readonly keys: readonly Value[] }

function rankingOf(query: QuerySpec): { rank: (doc: Doc) => Ranked; compare: Comparator<Ranked> } {
  const orders = fullOrderOf(query)
  const signs = orders.map(({ direction }) => (direction === 'asc' ? 1 : -1))
  const lastSign = signs.at(-1) ?? 1
  return {
    rank: (doc) => ({ doc, keys: orders.map(({ field }) => fieldAt(doc.data, field) ?? null) }),
    compare(a, b) {
      for (let index = 0; index < signs.length; index++) {
        const order = compareValues(a.keys[index] ?? null, b.keys[index] ?? null)
        if (order !== 0) return order * (signs[index] ?? 1)
      }
      // Paths settle what the keys leave equal, so different documents have a fixed order.
      return lastSign * byPath(a.doc, b.doc)
    },
  }
}

export function comparatorOf(query: QuerySpec): Comparator<Doc> {
  const { rank, compare } = rankingOf(query)
  // Without orders the keys would be empty and the path alone would decide, so ranking is skipped.
  return fullOrderOf(query).length === 0 ? byPath : (a, b) => compare(rank(a), rank(b))
}

/** Each document's keys are looked up once, and one that cannot be among the first `count` is compared once. */
export function inOrder(query: QuerySpec, docs: readonly Doc[], count = docs.length): Doc[] {
  const { rank, compare } = rankingOf(query)
  let leading: Ranked[] = []
  let lastOfCount: Ranked | undefined
  for (const doc of docs) {
    const ranked = rank(doc)
    if (lastOfCount && compare(ranked, lastOfCount) > 0) continue
    // The buffer grows to twice `count` before it is sorted and cut. With a count of 2, the fourth
    // entry triggers a sort that keeps two, and the second of these becomes the bar that later
    // documents must not exceed. When all are wanted, the buffer never gets that far and is sorted
    // once at the end.
    if (leading.push(ranked) < 2 * count) continue
    leading = leading.sort(compare).slice(0, count)
    lastOfCount = leading.at(-1)
  }
  return leading
    .sort(compare)
    .slice(0, count)
    .map(({ doc }) => doc)
}

/** The documents that match, in order: the first `count`, or all, whatever the query's own limit. */
export function matchesIn(query: QuerySpec, table: DocumentTable, count?: number): SortedList<Doc> {
  const compare = comparatorOf(query)
  const address = onlyAddressOf(query)
  // Filters and orders are not consulted for a single address; `onlyDocument` leaves both empty.
  if (address) {
    const doc = table.get(address)
    return SortedList.ofSorted(doc ? [doc] : [], compare)
  }

  const isWholeCollection = !query.isGroup && query.filters.length === 0 && query.orders.length === 0
  if (isWholeCollection) return table.sortedById(query.collection).first(count ?? Infinity)
  // `within` has chosen by scope and an id was dealt with above, so only the fields are left to
  // test.
  const found = table.within(query).filter((doc) => hasWantedFields(query, doc))
  // `ofSorted` is given a list already in order, so `inOrder` and `compare` must agree; both take
  // their order from `rankingOf` or, without orders, from the path.
  return SortedList.ofSorted(inOrder(query, found, count), compare)
}
