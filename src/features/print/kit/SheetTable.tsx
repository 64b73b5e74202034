/** The plain table of the sheets that have the common head. */
import type { CSSProperties, ReactNode } from 'react'

import { templateOf } from '@/core/settings/documentDesign'
import { roundTo } from '@/core/values/numbers'
import type { SheetSetting } from '@/features/print/document'
import { contentWidthMm } from '@/features/print/page/paper'
import { pxAt } from './DocHead'
import { FORM_FRAME, FORM_RULE, LAYOUTS } from './layouts'
import { docPalette, SHEET_HAIR } from './palette'
import { COLS_MAX_SHARE } from './sheetType'

type TableSetting = Pick<SheetSetting, 'settings' | 'stationery'>

type SheetTableProps = {
  setting: SheetSetting
  /** In millimetres. The column without a width takes what is left. Captions of figures stand at the end. */
  columns: readonly (readonly [caption: string, widthMm?: number, side?: 'end'])[]
  /** Its rows, of cells styled as `tableCell` says. */
  children: ReactNode
}

const BLACK = '#000000'

/** A pad may bring its own lines. The traditional form rules every cell. */
function rulesOf({ settings, stationery }: TableSetting): 'none' | 'rows' | 'grid' {
  if (stationery?.tableRules === false) return 'none'
  return LAYOUTS[templateOf(settings.template)].ink === 'strong' ? 'grid' : 'rows'
}

export function tableCell(setting: TableSetting): CSSProperties {
  const { stationery } = setting
  const rules = rulesOf(setting)
  return {
    padding: '1.3mm 1.5mm',
    ...(rules === 'rows' && { borderBottom: `0.25mm solid ${stationery ? BLACK : SHEET_HAIR}` }),
    ...(rules === 'grid' && { border: `0.25mm solid ${stationery ? BLACK : FORM_RULE}` }),
    textAlign: 'start',
    verticalAlign: 'top',
    overflowWrap: 'anywhere',
  }
}

/** A cell of figures: at the end of its column, and on one line. */
export function figureCell(setting: TableSetting): CSSProperties {
  return { ...tableCell(setting), textAlign: 'end', whiteSpace: 'nowrap' }
}

export function SheetTable({ setting, columns, children }: SheetTableProps): ReactNode {
  const { settings, k, stationery, box } = setting
  const { accent, accentInk, ink } = docPalette(settings, undefined, Boolean(stationery))
  const rules = rulesOf(setting)
  const widths = columns.reduce((sum, [, width = 0]) => sum + width, 0)
  const most = (COLS_MAX_SHARE * contentWidthMm(box)) / widths
  const factor = k <= 1 ? k : Math.min(k, Math.max(1, most))
  const head: CSSProperties = {
    ...tableCell(setting),
    overflowWrap: 'normal',
    color: rules === 'grid' ? ink : accentInk,
    ...(rules !== 'none' && { borderBottom: `0.5mm solid ${accent}` }),
    ...(rules === 'grid' && !stationery && { background: `${accent}14` }),
  }
  return (
    <table
      style={{
        width: '100%',
        marginTop: '4mm',
        borderCollapse: 'collapse',
        fontSize: pxAt(k)(12),
        ...(rules === 'grid' && { border: `0.3mm solid ${stationery ? BLACK : FORM_FRAME}` }),
      }}
    >
      <thead>
        <tr>
          {columns.map(([caption, width, side]) => (
            <th
              key={caption}
              style={{
                ...head,
                width: width && `${roundTo(width * factor, 1)}mm`,
                ...(side && { textAlign: side }),
              }}
            >
              {caption}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>{children}</tbody>
    </table>
  )
}
