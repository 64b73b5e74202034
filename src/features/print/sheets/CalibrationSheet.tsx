/** Shows on a pre-printed pad where its printing area lies, empty or with a sample invoice in it. */
import type { ReactNode } from 'react'

import type { DerivedInvoice } from '@/core/sales/paymentState'
import type { PaperPad } from '@/core/settings/documentDesign'
import { PAPER_LABEL } from '@/core/settings/papers'
import { roundTo } from '@/core/values/numbers'
import { type DocumentKind, FOR_CUSTOMER, type SheetSetting } from '@/features/print/document'
import { N } from '@/features/print/kit/figures'
import { fontStackFor } from '@/features/print/page/documentFaces'
import { contentHeightMm, contentWidthMm, isRoll } from '@/features/print/page/paper'
import { ReceiptSheet } from './invoice/ReceiptSheet'
import { Ruler } from './Ruler'

/**
 * Holds nothing but this switch. Everything else on the page comes from the setting or from the
 * fixed SAMPLE, and leaving `sample` out gives the empty frame.
 */
type CalibrationDoc = {
  /** With a sample invoice in the frame. */
  readonly sample?: boolean
}

/**
 * `triesPad` changes how resolvePrint treats this kind. For the printer, a pad is taken as soon as
 * it has `safe` margins, without padReady being asked, so margins can be tried before the pad
 * counts as ready. It also makes goesOntoPad answer false for this page.
 */
export const CALIBRATION: DocumentKind<CalibrationDoc> = {
  // A roll is swapped for A4 because padFor gives no pad to a roll. The swap happens before the
  // pad is looked up, so asking for '80mm' tries the A4 pad.
  paperFor: (asked) => (isRoll(asked) ? 'a4' : asked),
  copyLabels: () => FOR_CUSTOMER,
  // The same switch picks the title and the drawing, so the two agree on which of the two pages
  // this is.
  title: ({ sample }) => (sample ? 'صفحة اختبار' : 'صفحة معايرة'),
  triesPad: true,
  draw: ({ sample }, setting) => <CalibrationSheet hasSample={sample} setting={setting} />,
}

/**
 * The sums are written out and not worked out here, so they have to be kept in step by hand: 3 ×
 * 18,000 + 2 × 30,000 + 20,000 = 134,000, less 4,000 is 130,000, of which 80,000 is paid and
 * 50,000 remains. The longer second name gives the sample an item with more text to fit in.
 */
const SAMPLE: DerivedInvoice = {
  id: 'calibration-sample',
  number: '1042',
  type: 'sale',
  customerName: 'زبون تجريبي',
  customerPhone: '0912345678',
  date: '2026-10-04',
  items: [
    { name: 'صنف تجريبي أول', qty: 3, unitPrice: 18_000 },
    { name: 'صنف تجريبي ثانٍ بوصف أطول قليلًا', qty: 2, unitPrice: 30_000 },
    { name: 'صنف تجريبي ثالث', qty: 1, unitPrice: 20_000 },
  ],
  discount: { mode: 'amount', value: 4_000 },
  subtotal: 134_000,
  total: 130_000,
  paymentType: 'credit',
  paid: 80_000,
  remaining: 50_000,
  status: 'partial',
  overdue: false,
}

/** So that the frame lies just inside the page's content. */
const INSIDE_MM = 0.5
/**
 * Used for the border and again when the ruler is measured, so a thicker line shortens the ruler
 * by itself. The 0.9 in insideFrame is a literal and has to be changed by hand.
 */
const FRAME_MM = 0.2

/**
 * Draws one bordered box the size of the page's content, less INSIDE_MM each way. With a sample,
 * the receipt takes the height that is left over and is clipped there, while the note and the
 * ruler keep their full height at the bottom. Without one, the ruler stands at the top and the
 * words are centred over the frame.
 */
function CalibrationSheet({ hasSample, setting }: { hasSample?: boolean; setting: SheetSetting }): ReactNode {
  const { settings, box, stationery } = setting
  const width = contentWidthMm(box) - INSIDE_MM
  // The border is counted inside the width, so the room between its lines is shorter by two of
  // them: content of 190 mm gives a width of 189.5 and a ruler of 189.1. Rounding clears the
  // residue of decimal fractions, which could otherwise cost a tick, since Ruler rounds its width
  // down.
  const ruler = roundTo(width - 2 * FRAME_MM, 2)
  const paper = PAPER_LABEL[box.paper]
  // Undefined when there is no pad or it has no margins. Both pages then leave the sentence out,
  // and the sample's note also drops the full stop after it.
  const margins = stationery?.safe && <Margins pad={stationery} />
  return (
    <section
      dir="rtl"
      lang="ar"
      className="print-sheet"
      style={{
        boxSizing: 'border-box',
        position: 'relative',
        overflow: 'hidden',
        display: 'flex',
        flexDirection: 'column',
        width: `${width}mm`,
        height: `${contentHeightMm(box) - INSIDE_MM}mm`,
        margin: '0 auto',
        border: `${FRAME_MM}mm solid #000`,
        background: '#fff',
        color: '#000',
        fontFamily: fontStackFor(settings.theme.font),
      }}
    >
      {hasSample ? (
        <>
          <div style={{ flex: '1 1 0', minHeight: 0, overflow: 'hidden' }}>
            <ReceiptSheet sheet={{ invoice: SAMPLE, payments: [] }} setting={insideFrame(setting)} />
          </div>
          <p
            style={{ flexShrink: 0, margin: '0 3mm 1mm', fontSize: 9, lineHeight: 1.6, textAlign: 'center' }}
          >
            صفحة اختبار {paper}: الإطار حدود منطقة الطباعة، والفاتورة تجريبية. يجب أن يقع كل ذلك في المساحة
            الفارغة من الورقة. {margins}
            {margins && '. '}إن ظهر تاريخ أو رابط في الهامش فأطفئ الرؤوس والتذييلات.
          </p>
          <div style={{ flexShrink: 0, width: `${ruler}mm` }}>
            <Ruler widthMm={ruler} edge="bottom" />
          </div>
        </>
      ) : (
        <>
          {(['tr', 'tl', 'br', 'bl'] as const).map((at) => (
            <Corner key={at} at={at} />
          ))}
          <div style={{ width: `${ruler}mm` }}>
            <Ruler widthMm={ruler} />
          </div>
          <div
            style={{
              position: 'absolute',
              insetInline: '8mm',
              top: '50%',
              transform: 'translateY(-50%)',
              fontSize: 13,
              lineHeight: 1.7,
              textAlign: 'center',
            }}
          >
            <div style={{ fontSize: 18, fontWeight: 800 }}>صفحة معايرة الورق المطبوع</div>
            <div style={{ marginTop: '2mm' }}>
              الورق {paper}. يجب أن يقع الإطار كله داخل المساحة الفارغة من الورقة.
            </div>
            {margins && <div style={{ marginTop: '2mm' }}>{margins}</div>}
            <div style={{ marginTop: '4mm', fontWeight: 700 }}>
              إن ظهر تاريخ أو رابط في الهامش فأطفئ الرؤوس والتذييلات
            </div>
          </div>
        </>
      )}
    </section>
  )
}

/** The frame's lines take a little of the pad's width, and the sample doesn't fill its page. */
function insideFrame(setting: SheetSetting): SheetSetting {
  // Works on copies. The setting that came in keeps its own margins, and those are the figures
  // that Margins prints beneath the sample.
  const { stationery } = setting
  const safe = stationery?.safe
  // 0.9 equals INSIDE_MM and two FRAME_MM together, 0.5 + 0.2 + 0.2, so a left margin of 12 is
  // handed on as 12.9. Without `safe` the sum goes unused, as `stationery` is then undefined too.
  const left = (safe?.left ?? 0) + 0.9
  return {
    ...setting,
    stationery: safe && { ...stationery, safe: { ...safe, left } },
    pageMm: undefined,
  }
}

/**
 * Called only where `safe` is present. The printer's correction is shown whenever there is an
 * `offset` object, even one of 0 and 0.
 */
function Margins({ pad: { safe, offset } }: { pad: PaperPad }): ReactNode {
  return (
    <>
      الهوامش بالمليمتر: أعلى <N>{safe?.top}</N>، أسفل <N>{safe?.bottom}</N>، يمين <N>{safe?.right}</N>، يسار{' '}
      <N>{safe?.left}</N>
      {offset && (
        <>
          ، وتصحيح الطابعة <N>{offset.x}</N> أفقيًا و<N>{offset.y}</N> عموديًا
        </>
      )}
    </>
  )
}

/** Two short lines along the frame: top or bottom, right or left. */
function Corner({ at }: { at: 'tr' | 'tl' | 'br' | 'bl' }): ReactNode {
  // The sheet is set right to left, so the inline start is the right-hand side. For 'bl', both
  // tests are false and the lines go along the bottom and the inline end, which is the left.
  const line = '0.6mm solid #000'
  const isTop = at.startsWith('t')
  const isRight = at.endsWith('r')
  return (
    <div
      style={{
        boxSizing: 'border-box',
        position: 'absolute',
        width: '6mm',
        height: '6mm',
        ...(isTop ? { top: 0, borderTop: line } : { bottom: 0, borderBottom: line }),
        ...(isRight
          ? { insetInlineStart: 0, borderInlineStart: line }
          : { insetInlineEnd: 0, borderInlineEnd: line }),
      }}
    />
  )
}
