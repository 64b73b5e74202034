/** `where`, `orderBy` and `limit`: each narrows a query, or refuses what the real client or server would. */
import type { OrderDirection, QueryConstraint, WhereOperator } from '@/platform/database/types'
import type { Filter } from '@/platform/local/database/accessRules'
import { invalidArgument } from '@/platform/local/database/databaseError'
import { parseFieldPath } from '@/platform/local/database/paths'
import type { Value } from '@/platform/local/database/values/value'
import { takeValue } from '@/platform/local/database/writes/input'
import type { QuerySpec } from './query'

export type Constraint = QueryConstraint & { readonly narrow: (query: QuerySpec) => QuerySpec }

/** The operators that take a list, with the longest that the server accepts. */
const LONGEST_LIST: Partial<Record<WhereOperator, number>> = {
  in: 30,
  'array-contains-any': 30,
  'not-in': 10,
}

/** The operators beside which each cannot stand in one query. */
const CLASHES: Partial<Record<WhereOperator, readonly WhereOperator[]>> = {
  '!=': ['!=', 'not-in'],
  in: ['not-in'],
  'not-in': ['!=', 'in', 'not-in', 'array-contains-any'],
  'array-contains': ['array-contains', 'array-contains-any'],
  'array-contains-any': ['array-contains', 'array-contains-any', 'not-in'],
}

export function where(field: string, operator: WhereOperator, value: unknown): Constraint {
  parseFieldPath(field)
  return { type: 'where', narrow: (query) => withFilter(query, { field, operator, value }) }
}

export function withFilter(query: QuerySpec, { field, operator, value }: Filter): QuerySpec {
  const clash = query.filters.find((other) => CLASHES[operator]?.includes(other.operator))
  if (clash) throw invalidArgument(`One query cannot have both "${clash.operator}" and "${operator}".`)
  const filter = { field: parseFieldPath(field), operator, value: operandOf(operator, value) }
  return { ...query, filters: [...query.filters, filter] }
}

function operandOf(operator: WhereOperator, input: unknown): Value {
  if (input === undefined) throw invalidArgument('A filter needs a value.')
  const longest = LONGEST_LIST[operator]
  if (longest === undefined) return takeValue(input)
  if (!Array.isArray(input) || input.length === 0 || input.length > longest) {
    throw invalidArgument(`"${operator}" takes a list of 1 to ${longest} values.`)
  }
  // A field can be a list, so "in" may offer lists to compare it with; an item of a list cannot be one.
  return operator === 'array-contains-any' ? takeValue(input) : input.map(takeValue)
}

export function orderBy(fieldPath: string, direction: OrderDirection = 'asc'): Constraint {
  const order = { field: parseFieldPath(fieldPath), direction }
  return { type: 'orderBy', narrow: (query) => ({ ...query, orders: [...query.orders, order] }) }
}

export function limit(count: number): Constraint {
  if (!Number.isInteger(count) || count <= 0) throw invalidArgument('limit() takes a whole number above 0.')
  return { type: 'limit', narrow: (query) => ({ ...query, limit: count }) }
}
