/** Lists in the order of their names. */
import { compareNames } from '@/core/values/arabicText'
import { kept, type Rows } from './lists'
import { mendSorted } from './sorted'

type Named = { readonly name: string }

export function inOrderOfNames(a: Named, b: Named): number {
  return compareNames(a.name, b.name)
}

/** Sorting thousands of names takes longer than drawing the list, and hardly any change touches one. */
const sorted = kept<Named, readonly Named[]>(
  (rows) => [...rows].sort(inOrderOfNames),
  (before, changes) => mendSorted(before, changes, inOrderOfNames),
)

export function byName<Row extends Named>(rows: Rows<Row>): readonly Row[] {
  return sorted(rows) as readonly Row[]
}
