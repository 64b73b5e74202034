/** The plain table of the sheets that have the common head. */
import type { CSSProperties, ReactNode } from 'react'

import type { SheetSetting } from '@/features/print/document'
import { pxAt } from './DocHead'
import { docPalette, SHEET_HAIR } from './palette'

type SheetTableProps = {
  setting: SheetSetting
  /** In millimetres. The column without a width takes what is left. */
  columns: readonly (readonly [caption: string, widthMm?: number])[]
  /** Its rows, of cells styled as `tableCell` says. */
  children: ReactNode
}

export function tableCell({ stationery }: Pick<SheetSetting, 'stationery'>): CSSProperties {
  return {
    padding: '1.3mm 1.5mm',
    borderBottom: `0.25mm solid ${stationery ? '#000000' : SHEET_HAIR}`,
    textAlign: 'start',
    verticalAlign: 'top',
  }
}

export function SheetTable({ setting, columns, children }: SheetTableProps): ReactNode {
  const { settings, k, stationery } = setting
  const { accent, accentInk } = docPalette(settings, undefined, Boolean(stationery))
  const head = { ...tableCell(setting), color: accentInk, borderBottom: `0.5mm solid ${accent}` }
  return (
    <table style={{ width: '100%', marginTop: '4mm', borderCollapse: 'collapse', fontSize: pxAt(k)(12) }}>
      <thead>
        <tr>
          {columns.map(([caption, width]) => (
            <th key={caption} style={{ ...head, width: width && `${width}mm` }}>
              {caption}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>{children}</tbody>
    </table>
  )
}
