/** Between the real client's messages and the built-in database's own documents, writes and queries. */
import {
  ArrayValue,
  Document,
  MapValue,
  Value as WireValue,
} from '@firestore-emulator/proto/dist/google/firestore/v1/document'
import type { Target } from '@firestore-emulator/proto/dist/google/firestore/v1/firestore'
import {
  StructuredQueryFieldFilterOperator as Binary,
  StructuredQueryDirection,
  type StructuredQueryFilter,
  StructuredQueryUnaryFilterOperator as Unary,
} from '@firestore-emulator/proto/dist/google/firestore/v1/query'
import type {
  DocumentTransformFieldTransform,
  Write as WireWrite,
} from '@firestore-emulator/proto/dist/google/firestore/v1/write'
import { Timestamp } from '@firestore-emulator/proto/dist/google/protobuf/timestamp'

import type { WhereOperator } from '@/platform/database/types'
import { DatabaseError } from '@/platform/local/database/databaseError'
import { type Address, checkedAddress, pathOf } from '@/platform/local/database/paths'
import { type FieldFilter, onlyDocument, type QuerySpec } from '@/platform/local/database/queries/query'
import { checkDocumentSize } from '@/platform/local/database/values/size'
import { StoredTimestamp } from '@/platform/local/database/values/timestamps'
import {
  type FieldPath,
  type Fields,
  fieldAt,
  isList,
  isMap,
  type Value,
} from '@/platform/local/database/values/value'
import type { FieldEdit, Write } from '@/platform/local/database/writes/write'

/**
 * The slash at the end is optional, so the bare root, which is the parent of a top-level
 * collection, becomes an empty string, and
 * `projects/loopback/databases/(default)/documents/notes/a` becomes `notes/a`.
 */
const DOCUMENTS_ROOT = /^projects\/[^/]+\/databases\/[^/]+\/documents\/?/

const BINARY_OPERATORS = new Map<Binary, WhereOperator>([
  [Binary.LESS_THAN, '<'],
  [Binary.LESS_THAN_OR_EQUAL, '<='],
  [Binary.GREATER_THAN, '>'],
  [Binary.GREATER_THAN_OR_EQUAL, '>='],
  [Binary.EQUAL, '=='],
  [Binary.NOT_EQUAL, '!='],
  [Binary.ARRAY_CONTAINS, 'array-contains'],
  [Binary.IN, 'in'],
  [Binary.ARRAY_CONTAINS_ANY, 'array-contains-any'],
  [Binary.NOT_IN, 'not-in'],
])

/**
 * Its type `never` lets it stand after `??` and at the end of a switch without widening the type
 * of the result there.
 */
function unsupported(what: string): never {
  throw new DatabaseError('unimplemented', `The loopback server does not know ${what}.`)
}

export function wireTime({ seconds, nanoseconds }: StoredTimestamp): Timestamp {
  return new Timestamp({ seconds, nanos: nanoseconds })
}

/**
 * The inverse of `valueFrom`. Lists and maps recurse, a map through `wireFields`, and what none of
 * the tests takes goes out as null.
 */
export function wireValue(value: Value): WireValue {
  if (typeof value === 'string') return new WireValue({ string_value: value })
  if (typeof value === 'boolean') return new WireValue({ boolean_value: value })
  if (typeof value === 'number') {
    // The wire's integer has no negative zero, so -0 goes as a double, as do fractions, NaN, the
    // infinities and whole numbers of 2 ** 53 or more.
    const isInteger = Number.isSafeInteger(value) && !Object.is(value, -0)
    return isInteger ? new WireValue({ integer_value: value }) : new WireValue({ double_value: value })
  }
  if (value instanceof StoredTimestamp) return new WireValue({ timestamp_value: wireTime(value) })
  if (isList(value)) return new WireValue({ array_value: new ArrayValue({ values: value.map(wireValue) }) })
  if (isMap(value)) return new WireValue({ map_value: new MapValue({ fields: wireFields(value) }) })
  return new WireValue({ null_value: 0 })
}

/**
 * Names go out as they are, without the backticks that a field path would need, since each is a
 * key of its own here.
 */
function wireFields(fields: Fields): Map<string, WireValue> {
  return new Map(Object.entries(fields).map(([name, value]) => [name, wireValue(value)]))
}

export function wireDocument(name: string, data: Fields, version: StoredTimestamp): Document {
  return new Document({ name, fields: wireFields(data), update_time: wireTime(version) })
}

/**
 * Integers and doubles both become plain numbers, so a double 2 goes out again as an integer.
 * Kinds without a case, such as bytes or geo points, end in 'unimplemented'.
 */
function valueFrom(value: WireValue): Value {
  switch (value.value_type) {
    case 'null_value':
      return null
    case 'boolean_value':
    case 'integer_value':
    case 'double_value':
    case 'string_value':
      return value[value.value_type]
    case 'timestamp_value':
      return new StoredTimestamp(value.timestamp_value.seconds, value.timestamp_value.nanos)
    case 'array_value':
      return value.array_value.values.map(valueFrom)
    case 'map_value':
      return fieldsFrom(value.map_value.fields)
    default:
      return unsupported(value.value_type)
  }
}

function fieldsFrom(fields: Map<string, WireValue>): Fields {
  return Object.fromEntries(Array.from(fields, ([name, value]) => [name, valueFrom(value)]))
}

/** Names that are not plain words come between backticks, with a backslash before what would end them. */
export function fieldPathFrom(text: string): FieldPath {
  // The dots between names match neither alternative and so fall away: map.`a.\`b` gives the two
  // names map and a.`b. Comparing with undefined, not testing for truth, lets an empty quoted name
  // through as an empty name.
  return Array.from(text.matchAll(/`((?:\\.|[^`\\])*)`|[^.`]+/gs), ([plain, quoted]) =>
    quoted === undefined ? plain : quoted.replace(/\\(.)/gs, '$1'),
  )
}

function addressFrom(name: string): Address {
  return checkedAddress([name.replace(DOCUMENTS_ROOT, '')])
}

/**
 * A write without a mask replaces the document, as a 'set'; one with a mask touches only the
 * fields that its mask and transforms name.
 */
export function writeFrom(write: WireWrite): Write {
  if (write.has_delete) return { kind: 'delete', ...addressFrom(write.delete) }

  const address = addressFrom(write.update.name)
  const data = fieldsFrom(write.update.fields)
  checkDocumentSize(pathOf(address), data)
  const transforms = write.update_transforms.map(editFrom)
  if (!write.has_update_mask) return { kind: 'set', ...address, data, edits: transforms }

  // A transformed field may stand in the mask too, without a value in the data. Left in, it would
  // be deleted first, and an increment of 2 on 1 would lose the 1. The texts are compared before
  // parsing, so both must be spelled alike.
  const transformed = new Set(write.update_transforms.map(({ field_path }) => field_path))
  const masked = write.update_mask.field_paths
    .filter((text) => !transformed.has(text))
    .map((text): FieldEdit => {
      const field = fieldPathFrom(text)
      // A field in the mask but not in the data is to be removed, while a null there is a value to
      // put.
      const value = fieldAt(data, field)
      return value === undefined ? { kind: 'delete', field } : { kind: 'put', field, value }
    })
  // Only a demand that the document exists makes an 'update', which is refused when there is none;
  // a 'merge' creates it.
  return {
    kind: write.current_document?.exists ? 'update' : 'merge',
    ...address,
    edits: [...masked, ...transforms],
  }
}

function editFrom(transform: DocumentTransformFieldTransform): FieldEdit {
  const field = fieldPathFrom(transform.field_path)
  switch (transform.transform_type) {
    case 'set_to_server_value':
      return { kind: 'serverTimestamp', field }
    case 'increment':
      // `Number` narrows the wide type that `valueFrom` returns; an integer or a double comes
      // through unchanged.
      return { kind: 'increment', field, amount: Number(valueFrom(transform.increment)) }
    case 'append_missing_elements':
      return { kind: 'arrayUnion', field, items: transform.append_missing_elements.values.map(valueFrom) }
    case 'remove_all_from_array':
      return { kind: 'arrayRemove', field, items: transform.remove_all_from_array.values.map(valueFrom) }
    default:
      return unsupported(transform.transform_type)
  }
}

/**
 * A listener on a single document arrives as a list of names and becomes a query for that one
 * document. Otherwise the collection's path is put together: an empty parent with `sales` gives
 * `sales`, and the parent `shops/1` gives `shops/1/sales`.
 */
export function queryFrom(target: Target): QuerySpec {
  if (target.has_documents) return onlyDocument(addressFrom(target.documents.documents[0] ?? ''))

  const { from, where, order_by, limit } = target.query.structured_query
  const { collection_id, all_descendants } = from[0] ?? unsupported('a query without a collection')
  const parent = target.query.parent.replace(DOCUMENTS_ROOT, '')
  return {
    collection: parent === '' ? collection_id : `${parent}/${collection_id}`,
    isGroup: all_descendants,
    filters: where ? filtersFrom(where) : [],
    // The client spells out the order by id, which ends every order here anyway.
    orders: order_by
      .filter(({ field }) => field.field_path !== '__name__')
      .map(({ field, direction }) => ({
        field: fieldPathFrom(field.field_path),
        direction: direction === StructuredQueryDirection.DESCENDING ? 'desc' : 'asc',
      })),
    limit: limit?.value,
  }
}

function filtersFrom(filter: StructuredQueryFilter): FieldFilter[] {
  if (filter.has_composite_filter) return filter.composite_filter.filters.flatMap(filtersFrom)
  if (filter.has_field_filter) {
    const { field, op, value } = filter.field_filter
    const operator = BINARY_OPERATORS.get(op) ?? unsupported(`operator ${op}`)
    return [{ field: fieldPathFrom(field.field_path), operator, value: valueFrom(value) }]
  }
  // The operator answers two separate questions: equal or unequal, and NaN or null. So IS_NOT_NULL
  // becomes `!=` with null, and IS_NAN becomes `==` with NaN.
  const { field, op } = filter.unary_filter
  return [
    {
      field: fieldPathFrom(field.field_path),
      operator: op === Unary.IS_NAN || op === Unary.IS_NULL ? '==' : '!=',
      value: op === Unary.IS_NAN || op === Unary.IS_NOT_NAN ? Number.NaN : null,
    },
  ]
}
