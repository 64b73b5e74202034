/** The figures of a view over some of its rows. */

import type { MeasureKind, ViewMeasure } from '@/core/reports/viewSpec'
import { SCALE } from '@/core/values/money'
import { isFiniteNumber, roundHalfUp, roundTo, sumOf, unsignedZero } from '@/core/values/numbers'
import type { DatasetRow } from './dataset'
import { evalFormula, type FormulaNode } from './formula'

/** Money in thousandths, a day as text. Null when there is nothing to work on. */
export type MeasureValue = number | string | null

/**
 * A measure with no entry in kinds is treated as a plain number, and a formula measure with no
 * entry in formulas comes out as null.
 */
export type Measures = {
  readonly measures: readonly ViewMeasure[]
  readonly kinds: ReadonlyMap<string, MeasureKind>
  /** Those that can be read, by measure. */
  readonly formulas: ReadonlyMap<string, FormulaNode>
  readonly inputs: ReadonlyMap<string, number>
}

export type MeasureValues = ReadonlyMap<string, MeasureValue>

/**
 * Works through the measures in the order given and puts each result in the same map that later
 * formulas read. A formula can therefore use only the measures that stand before it.
 */
export function aggregate(rows: readonly DatasetRow[], asked: Measures): MeasureValues {
  const values = new Map<string, MeasureValue>()
  for (const measure of asked.measures) {
    const kind = asked.kinds.get(measure.id) ?? 'number'
    values.set(
      measure.id,
      measure.agg === 'formula' ? calculated(measure, kind, values, asked) : measured(measure, kind, rows),
    )
  }
  return values
}

/** Formulas see money in units. */
function calculated(
  { id }: ViewMeasure,
  kind: MeasureKind,
  values: MeasureValues,
  { formulas, inputs, kinds }: Measures,
): number | null {
  const tree = formulas.get(id)
  if (!tree) return null
  const result = evalFormula(tree, (name) => {
    // A measure already worked out wins over an input of the same name.
    if (!values.has(name)) return inputs.get(name)
    const value = values.get(name)
    if (!isFiniteNumber(value)) return null
    return kinds.get(name) === 'money' ? value / SCALE : value
  })
  if (result === null) return null
  return kind === 'money' ? roundHalfUp(result * SCALE) : roundTo(result, 6)
}

function measured({ agg, field }: ViewMeasure, kind: MeasureKind, rows: readonly DatasetRow[]): MeasureValue {
  if (field === null) return agg === 'count' ? rows.length : null
  const filled = rows.filter(({ v }) => v[field] !== null && v[field] !== undefined)
  if (agg === 'count') return filled.length
  // Counts by key where there is one, so two customers who share a name still count as two.
  if (agg === 'count_distinct') return new Set(filled.map(({ v, k }) => k[field] ?? String(v[field]))).size
  if (kind === 'date') {
    // Days written year first sort correctly as text.
    const days = filled.map(({ v }) => String(v[field])).sort()
    return (agg === 'min' ? days[0] : days.at(-1)) ?? null
  }

  const numbers = filled.flatMap(({ v }) => (isFiniteNumber(v[field]) ? v[field] : []))
  // A sum over no rows is 0, but over rows that hold no number it is null, as are the other
  // figures in both cases.
  if (numbers.length === 0) return agg === 'sum' && rows.length === 0 ? 0 : null
  const rounded = (value: number) => unsignedZero(kind === 'money' ? roundHalfUp(value) : roundTo(value, 6))
  if (agg === 'sum') return rounded(sumOf(numbers, (number) => number))
  if (agg === 'avg') return rounded(sumOf(numbers, (number) => number) / numbers.length)
  return numbers.reduce((best, number) => (agg === 'min' ? Math.min(best, number) : Math.max(best, number)))
}
