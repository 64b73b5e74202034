/*
 * Draws one section of a report as a table: an optional title, a head, the rows, and a total where
 * there is one. The look of the table is settled once from the chosen layout and the number of
 * columns, then handed to the cells, so that head, rows and total share padding, rules and
 * alignment. The kind of a column decides how its cells align and wrap, and whether the tone of a
 * row colours them. Texts of title and cells have their figures set apart.
 */
import type { CSSProperties, ReactNode } from 'react'

import type { ReportColumn, ReportRow, ReportSection } from '@/core/reports/reportView'
import type { SheetSetting } from '@/features/print/document'
import { pxAt } from '@/features/print/kit/DocHead'
import { FORM_FRAME, FORM_RULE, LAYOUTS } from '@/features/print/kit/layouts'
import { docPalette, SHEET_HAIR, SHEET_SOFT, type SheetPalette } from '@/features/print/kit/palette'
import { FiguresSetApart } from './FiguresSetApart'
import { toneInk } from './reportInk'

type SectionProps = { section: ReportSection; isFirst: boolean; setting: SheetSetting }

type Look = {
  readonly palette: SheetPalette
  readonly isRuled: boolean
  /**
   * In millimetres.
   */
  readonly padding: readonly [vertical: number, horizontal: number]
}

/** More columns than this take smaller type. */
const ROOMY_COLUMNS = 5

/**
 * A column without a kind counts as text. Whatever is neither text nor date counts as a figure, so
 * a new kind would be aligned to the end and toned unless it is excluded here.
 */
const isFigure = ({ kind = 'text' }: ReportColumn) => kind !== 'text' && kind !== 'date'

/**
 * Dates and figures stay on one line, and only figures go to the end; text may break anywhere so
 * that a long word cannot widen the table. Callers spread this first and put their own borders and
 * padding after it, because the later property wins.
 */
function cellStyle(column: ReportColumn, { isRuled, padding }: Look): CSSProperties {
  return {
    padding: `${padding[0]}mm ${padding[1]}mm`,
    verticalAlign: 'top',
    ...(isRuled && { border: `0.25mm solid ${FORM_RULE}` }),
    ...(isFigure(column) || column.kind === 'date'
      ? { whiteSpace: 'nowrap', textAlign: isFigure(column) ? 'end' : 'start' }
      : { overflowWrap: 'anywhere', textAlign: 'start' }),
  }
}

export function SectionTable({ section, isFirst, setting }: SectionProps): ReactNode {
  const { settings, k } = setting
  const { title, columns, rows, total } = section
  const px = pxAt(k)
  // The head appends two hex digits to the accent for a faint tint, about 8% opaque, so the accent
  // has to be a six-digit hex colour.
  const palette = docPalette(settings)
  // A strong layout rules each cell and frames the table; the others get hairlines and a tint on
  // every second row instead.
  const isRuled = LAYOUTS[palette.design].ink === 'strong'
  // Five columns are still roomy. The sixth brings the type from 12.5 down to 11 and narrows the
  // padding.
  const isDense = columns.length > ROOMY_COLUMNS
  const look: Look = { palette, isRuled, padding: isDense ? [1.2, 1.3] : [1.5, 1.6] }
  // A section without rows says so in one cell across the table, which spans at least one column
  // even when there are none. Its total, if given, still follows.
  return (
    <div style={{ marginTop: isFirst ? '5mm' : '7mm' }}>
      {title && (
        <div style={{ marginBottom: '2mm', fontSize: px(14), fontWeight: 700, breakAfter: 'avoid' }}>
          <FiguresSetApart text={title} />
        </div>
      )}
      <table
        style={{
          width: '100%',
          borderCollapse: 'collapse',
          fontSize: px(isDense ? 11 : 12.5),
          ...(isRuled && { border: `0.3mm solid ${FORM_FRAME}` }),
        }}
      >
        <thead>
          <tr style={{ background: `${palette.accent}14`, color: isRuled ? palette.ink : palette.accentInk }}>
            {columns.map((column, at) => (
              <th
                key={String(at)}
                style={{ ...cellStyle(column, look), borderBottom: `1px solid ${palette.accent}` }}
              >
                {column.label}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.length === 0 && (
            <tr>
              <td
                colSpan={Math.max(1, columns.length)}
                style={{ padding: '2mm', color: SHEET_SOFT, textAlign: 'center' }}
              >
                لا توجد حركات في هذه الفترة
              </td>
            </tr>
          )}
          {rows.map((row, at) => (
            <tr
              key={String(at)}
              style={{
                fontWeight: row.strong && 700,
                ...(!isRuled && { borderBottom: `0.25mm solid ${SHEET_HAIR}` }),
                ...(!isRuled && at % 2 === 1 && { background: '#f6f8f7' }),
              }}
            >
              <Cells row={row} columns={columns} look={look} />
            </tr>
          ))}
          {/* Not in a table foot, which a browser repeats on every page. */}
          {total && (
            <tr style={{ fontWeight: 700 }}>
              <Cells row={total} columns={columns} look={look} isTotal />
            </tr>
          )}
        </tbody>
      </table>
    </div>
  )
}

type CellsProps = { row: ReportRow; columns: readonly ReportColumn[]; look: Look; isTotal?: boolean }

/**
 * Goes by the columns and not by the cells: a row with too few cells is filled up with empty ones,
 * and surplus cells are not drawn.
 */
function Cells({ row, columns, look, isTotal }: CellsProps): ReactNode {
  const { cells, indent, tone } = row
  // The indent moves the first column only: level 1 starts at 1.6 + 4 = 5.6mm, while level 0 keeps
  // the usual padding. The total's top line comes after the cell style, or a ruled layout would
  // cover it with its own border.
  return columns.map((column, at) => (
    <td
      key={String(at)}
      style={{
        ...cellStyle(column, look),
        ...(isTotal && { borderTop: '2px solid #333333' }),
        ...(at === 0 && indent && { paddingInlineStart: `${1.6 + 4 * indent}mm` }),
        ...(isFigure(column) && { color: toneInk(tone, look.palette) }),
      }}
    >
      <FiguresSetApart text={cells[at] ?? ''} />
    </td>
  ))
}
