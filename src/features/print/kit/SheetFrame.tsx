/** The outer box of the sheets that have the common head: letter size, colours, and the foot at the page's end. */
import type { ReactNode } from 'react'

import type { IsoDay } from '@/core/values/days'
import type { SheetSetting } from '@/features/print/document'
import { fontStackFor } from '@/features/print/page/documentFaces'
import { footFill, pageFill } from '@/features/print/page/paper'
import { DocHead, pxAt } from './DocHead'
import { LAYOUTS } from './layouts'
import { docPalette } from './palette'
import { SheetFoot } from './SheetFoot'

type SheetFrameProps = {
  setting: SheetSetting
  title: string
  serial?: string | number
  date?: IsoDay
  /** Last beside the title. */
  extra?: ReactNode
  /** Signatures and the like: above the foot, at the end of the last page. */
  closing?: ReactNode
  /** The foot's line, in place of the business's own. */
  footNote?: ReactNode
  children: ReactNode
}

const PADDING = '3mm'

/** Half a sheet takes smaller type. */
export function onHalfSheet(setting: SheetSetting): SheetSetting {
  return { ...setting, k: Math.round(setting.k * 900) / 1000 }
}

export function SheetFrame(props: SheetFrameProps): ReactNode {
  const { setting, title, serial, date, extra, closing, children } = props
  const { footNote = setting.settings.merchantNote } = props
  const { settings, paper, k, stationery, copyLabel, pageMm } = setting
  const isOnPad = Boolean(stationery)
  const palette = docPalette(settings, undefined, isOnPad)
  const px = pxAt(k)
  return (
    <article
      className="print-sheet"
      dir="rtl"
      style={{
        boxSizing: 'border-box',
        position: 'relative',
        padding: isOnPad ? 0 : PADDING,
        background: '#ffffff',
        color: palette.ink,
        fontFamily: fontStackFor(settings.theme.font),
        fontSize: px(13),
        lineHeight: 1.6,
        ...pageFill(pageMm),
      }}
    >
      <div>
        <DocHead
          settings={settings}
          palette={palette}
          title={title}
          serial={serial}
          date={date}
          extra={extra}
          pad={PADDING}
          k={k}
          stationery={stationery}
          copyLabel={copyLabel}
        />
        {children}
      </div>
      <div data-nobreak style={footFill(pageMm)}>
        {closing}
        <SheetFoot
          settings={settings}
          paper={paper}
          k={k}
          mono={isOnPad || LAYOUTS[palette.design].mono}
          small={isOnPad}
          style={{ paddingTop: '4mm', fontSize: px(11) }}
        >
          {isOnPad ? undefined : footNote}
        </SheetFoot>
      </div>
    </article>
  )
}
