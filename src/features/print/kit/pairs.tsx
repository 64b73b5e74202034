/** The boxes of a ruled form that hold a label and its value, in pairs side by side. */
import type { CSSProperties, ReactNode } from 'react'

import type { RuledGeometry, RuledInks } from './ruled'
import type { SheetScale } from './sheetType'

/**
 * The label is also the React key within a row, so no two cells of one row may share it.
 */
export type PairCell = {
  readonly label: string
  readonly value: ReactNode
  /** How many pairs of the row it covers. */
  readonly span: number
}

/** As many pairs to a row as the width holds, and never fewer than two. */
export function pairsThatFit(
  { pairs, labelMm }: RuledGeometry,
  { colMm, k }: SheetScale,
  widthMm: number,
  paddingMm: number,
): number {
  // colMm gives a CSS length such as "20mm", and parseFloat drops the unit. The value's 24.5 mm
  // grows with the type scale, so larger type can mean fewer pairs.
  const pairMm = Number.parseFloat(colMm(labelMm)) + 24.5 * k
  const room = Math.floor((widthMm - 2 * paddingMm) / pairMm)
  return Math.min(pairs, Math.max(2, room))
}

/** Breaks the rows where they are too long, and widens the last cell of each to its end. */
export function packPairs(rows: readonly (readonly PairCell[])[], pairs: number): PairCell[][] {
  // Each given row is packed by itself, which keeps cells of different rows apart. An empty row
  // yields nothing and disappears.
  return rows.flatMap((row) => {
    const packed: PairCell[][] = []
    let free = 0
    for (const cell of row) {
      // A cell wider than the whole row is cut down to it; otherwise free would fall below zero.
      const span = Math.min(cell.span, pairs)
      const current = packed.at(-1)
      if (current && span <= free) current.push({ ...cell, span })
      else {
        // The row being closed must take up its free pairs before free is reset for the next one.
        // For the first cell there is no row yet, and this does nothing.
        widenLast(current, free)
        packed.push([{ ...cell, span }])
        free = pairs
      }
      free -= span
    }
    widenLast(packed.at(-1), free)
    return packed
  })
}

/**
 * Puts a widened copy in place of the last cell, so the caller's cells stay unchanged. A missing
 * or empty row is left alone.
 */
function widenLast(row: PairCell[] | undefined, free: number): void {
  const last = row?.pop()
  if (last) row?.push({ ...last, span: last.span + free })
}

type PairsTableProps = {
  rows: readonly (readonly PairCell[])[]
  pairs: number
  labelWidth: string
  inks: RuledInks
  fs: SheetScale['fs']
  cellPad: string
  rowHeight: string
  rules?: boolean
  marginTop: string
}

/**
 * Expects rows already packed to the same `pairs`. The table has two columns to a pair, and a
 * value covers span * 2 - 1 of them: with a span of 2, the label takes one column and the value
 * three.
 */
export function PairsTable(props: PairsTableProps): ReactNode {
  const { rows, pairs, labelWidth, inks, fs, cellPad, rowHeight, rules = true, marginTop } = props
  if (rows.length === 0) return null
  // Without rules the pairs flow and wrap as text, so spans, label width and row height play no
  // part.
  if (!rules)
    return (
      <div style={{ marginTop }}>
        {rows.map((row, at) => (
          <div key={String(at)} style={{ display: 'flex', flexWrap: 'wrap', columnGap: '6mm' }}>
            {row.map(({ label, value }) => (
              <div key={label}>
                <span style={{ fontSize: fs(-1) }}>{label}: </span>
                <b>{value}</b>
              </div>
            ))}
          </div>
        ))}
      </div>
    )

  const cell: CSSProperties = { padding: cellPad, border: `0.25mm solid ${inks.rule}`, textAlign: 'start' }
  return (
    <table
      style={{
        width: '100%',
        marginTop,
        borderCollapse: 'collapse',
        tableLayout: 'fixed',
        border: `0.3mm solid ${inks.frame}`,
      }}
    >
      <colgroup>
        {Array.from({ length: pairs * 2 }, (_, at) => (
          <col key={String(at)} style={{ width: at % 2 === 0 ? labelWidth : undefined }} />
        ))}
      </colgroup>
      <tbody>
        {rows.map((row, at) => (
          <tr key={String(at)} style={{ height: rowHeight }}>
            {row.flatMap(({ label, value, span }) => [
              <td
                key={label}
                style={{ ...cell, background: inks.tint, color: inks.label, fontSize: fs(-1.5) }}
              >
                {label}
              </td>,
              <td key={`${label} value`} colSpan={span * 2 - 1} style={{ ...cell, fontWeight: 700 }}>
                {value}
              </td>,
            ])}
          </tr>
        ))}
      </tbody>
    </table>
  )
}
