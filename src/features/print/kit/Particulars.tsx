/** The box under a sheet's head: who and what it is about, each with its label above. */
import type { CSSProperties, ReactNode } from 'react'

import type { BusinessSettings } from '@/core/settings/settings'
import type { SheetSetting } from '@/features/print/document'
import { pxAt } from './DocHead'
import { FORM_FRAME, LAYOUTS } from './layouts'
import { docPalette, softInk } from './palette'

type ParticularsProps = {
  setting: SheetSetting
  /** Those without a value are left out. */
  items: readonly (readonly [label: string, value: ReactNode])[]
  /** In two columns an odd one out comes first, over the whole width. */
  columns?: 2 | 4
}

/** Framed on the traditional form, tinted on all others. */
export function boxLook(settings: BusinessSettings): CSSProperties {
  return LAYOUTS[docPalette(settings).design].head === 'frame'
    ? { border: `0.3mm solid ${FORM_FRAME}` }
    : { background: '#f6f8f7', borderRadius: '1.5mm' }
}

export function Particulars({ setting, items, columns = 2 }: ParticularsProps): ReactNode {
  const { settings, k, stationery } = setting
  const px = pxAt(k)
  const shown = items.filter(([, value]) => value)
  return (
    <div
      data-nobreak
      style={{
        display: 'grid',
        gridTemplateColumns: `repeat(${Math.min(columns, shown.length)}, minmax(0, 1fr))`,
        gap: '2mm 5mm',
        marginTop: '4mm',
        ...(!stationery && { padding: '2.5mm 3mm', ...boxLook(settings) }),
      }}
    >
      {shown.map(([label, value], at) => (
        <div
          key={label}
          style={{
            overflowWrap: 'anywhere',
            gridColumn: at === 0 && columns === 2 && shown.length % 2 === 1 ? '1 / -1' : undefined,
          }}
        >
          <div style={{ color: softInk(setting), fontSize: px(11) }}>{label}</div>
          <b style={{ fontSize: px(13.5) }}>{value}</b>
        </div>
      ))}
    </div>
  )
}
