import { noteChanges } from '@/core/records/changes'
import { byId } from '@/core/records/lists'
import { compareText } from '@/core/values/arabicText'

type Writes<Row> = { readonly put?: readonly Row[]; readonly removed?: readonly string[] }

/** The list after some writes, in the order of its ids. As from the store, it is known how it came out of `rows`. */
export function rewritten<Row extends { readonly id: string }>(
  rows: readonly Row[],
  { put = [], removed = [] }: Writes<Row>,
): readonly Row[] {
  const written = new Map(put.map((row) => [row.id, row]))
  const isGone = (id: string) => written.has(id) || removed.includes(id)
  const come = [...written.values()].filter(({ id }) => !removed.includes(id))
  const after = [...rows.filter(({ id }) => !isGone(id)), ...come].sort((a, b) => compareText(a.id, b.id))
  const gone = [...written.keys(), ...removed].flatMap((id) => byId(rows).get(id) ?? [])
  noteChanges(rows, after, { gone: [...new Set(gone)], come })
  return after
}
