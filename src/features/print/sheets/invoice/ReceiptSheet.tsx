/** One sale, quote or return on any paper, in the layout that the business chose. */

import type { CSSProperties, ReactNode } from 'react'
import type { SheetSetting } from '@/features/print/document'
import { ruledGeometryOf } from '@/features/print/kit/ruled'
import { fontStackFor } from '@/features/print/page/documentFaces'
import { footFill, pageFill, restFill, widthOf } from '@/features/print/page/paper'
import { InvoiceFoot } from './InvoiceFoot'
import { type InvoiceSheet, invoiceLook } from './invoiceLook'
import { OpenReckoning, OpenSheet } from './OpenSheet'
import { RuledReckoning, TraditionalSheet } from './TraditionalSheet'

/**
 * Extra room at the start side for the 4mm stripe that OpenSheet draws there: with a padding of 10
 * the text of a striped sheet begins at 16mm.
 */
const STRIPE_MM = 6

/**
 * The look is worked out once here and handed to every part, so all of them share the same
 * colours, sizes and flags.
 */
export function ReceiptSheet({ sheet, setting }: { sheet: InvoiceSheet; setting: SheetSetting }): ReactNode {
  const look = invoiceLook(sheet, setting)
  const { layout, palette, roll, pad, type, padding, paddingTop, paper, settings, widthMm, isStriped } = look
  const { pageMm } = setting
  // Set only for a layout with a framed head. Its presence picks both the upper part and the
  // reckoning below, so the ruled form and the open layout are never mixed on one sheet.
  const geometry = layout.head === 'frame' ? ruledGeometryOf(paper) : undefined
  // The relative position is what the absolutely placed stamp and stripe of OpenSheet are measured
  // from. paddingInlineStart must come after the padding shorthand to override it, and while it is
  // undefined the shorthand's value stands. pageFill is spread last, so whatever it sets wins over
  // the entries above.
  const article: CSSProperties = {
    boxSizing: 'border-box',
    position: 'relative',
    overflow: 'hidden',
    ...(roll || pad ? widthOf(widthMm) : { width: '100%' }),
    // On paper the page's own margin is enough below.
    padding: `${paddingTop}mm ${padding}mm ${pageMm ? 0 : padding}mm`,
    paddingInlineStart: isStriped ? `${padding + STRIPE_MM}mm` : undefined,
    background: '#ffffff',
    color: palette.ink,
    fontFamily: fontStackFor(settings.theme.font),
    fontSize: type.fs(0),
    lineHeight: layout.density === 'airy' ? 1.65 : 1.5,
    ...pageFill(pageMm),
  }
  return (
    <article className="print-sheet" dir="rtl" style={article}>
      <div>{geometry ? <TraditionalSheet look={look} geometry={geometry} /> : <OpenSheet {...look} />}</div>
      {/* Whoever signs sees what for: the totals move to the next sheet together with the foot. */}
      <div data-nobreak={pageMm ? true : undefined} style={restFill(pageMm)}>
        {geometry ? <RuledReckoning look={look} geometry={geometry} /> : <OpenReckoning {...look} />}
        <div data-nobreak style={footFill(pageMm)}>
          <InvoiceFoot {...look} />
        </div>
      </div>
    </article>
  )
}
