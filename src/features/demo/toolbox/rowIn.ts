/** Finds a record that a demo's script names. The list may still be growing, so no index of it would hold. */
import type { RecordId } from '@/core/records/record'

export function rowIn<Row extends { readonly id: RecordId }>(rows: readonly Row[], id: RecordId): Row {
  const row = rows.find((each) => each.id === id)
  if (!row) throw new Error(`demo: no record ${id}`)
  return row
}
