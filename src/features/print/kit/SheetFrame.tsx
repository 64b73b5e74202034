/** The outer box of the sheets that have the common head: letter size, colours, and the foot at the page's end. */
import type { ReactNode } from 'react'

import type { IsoDay } from '@/core/values/days'
import type { SheetSetting } from '@/features/print/document'
import { fontStackFor } from '@/features/print/page/documentFaces'
import { footFill, pageFill, restFill } from '@/features/print/page/paper'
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
  /** The sums and the like: on one page with the closing and the foot, so that whoever signs sees what for. */
  ending?: ReactNode
  /** Signatures and the like: above the foot, at the end of the last page. */
  closing?: ReactNode
  /** The foot's line, in place of the business's own. */
  footNote?: ReactNode
  children: ReactNode
}

const PADDING = '3mm'
const LINE_HEIGHT = 1.6

/** Half a sheet takes smaller type. */
export function onHalfSheet(setting: SheetSetting): SheetSetting {
  return { ...setting, k: Math.round(setting.k * 900) / 1000 }
}

export function SheetFrame(props: SheetFrameProps): ReactNode {
  const { setting, title, serial, date, extra, ending, closing, children } = props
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
        lineHeight: LINE_HEIGHT,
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
      {/* Without an ending, the last row goes to the next page together with the foot. */}
      <div data-nobreak style={{ ...restFill(pageMm), breakBefore: ending ? undefined : 'avoid' }}>
        {ending}
        <div data-nobreak style={{ ...footFill(pageMm), lineHeight: 0 }}>
          {/* A browser that can't keep the last row here would rather cut the foot. It never cuts an inline block. */}
          <div
            style={{ display: 'inline-block', width: '100%', verticalAlign: 'top', lineHeight: LINE_HEIGHT }}
          >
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
        </div>
      </div>
    </article>
  )
}
