/** A report as a document of its own. It is never meant for pre-printed paper. */
import type { ReactNode } from 'react'

import { type ReportFigure, type ReportView, reportFileName } from '@/core/reports/reportView'
import { clockOf, formatDay, isoDay } from '@/core/values/days'
import { type DocumentKind, FOR_CUSTOMER, type SheetSetting } from '@/features/print/document'
import { pxAt } from '@/features/print/kit/DocHead'
import { N } from '@/features/print/kit/figures'
import { boxLook } from '@/features/print/kit/Particulars'
import { docPalette, SHEET_HAIR, SHEET_SOFT } from '@/features/print/kit/palette'
import { SheetFrame } from '@/features/print/kit/SheetFrame'
import { FiguresSetApart } from './FiguresSetApart'
import { toneInk } from './reportInk'
import { SectionTable } from './SectionTable'

type ReportDoc = { readonly view: ReportView }

export const REPORT: DocumentKind<ReportDoc> = {
  // The asked paper is not looked at: a report is A4 even where a roll was chosen.
  paperFor: () => 'a4',
  copyLabels: () => FOR_CUSTOMER,
  title: ({ view }) => view.title,
  fileName: ({ view }) => reportFileName(view, 'pdf'),
  isNumbered: true,
  draw: ({ view }, setting) => <ReportSheet view={view} setting={setting} />,
}

/**
 * Of a headline with six figures the first four are printed, so their order in the view decides
 * which ones are seen.
 */
const SHOWN_FIGURES = 4

/** The rows that a report shows before it is cut. */
const MAX_ROWS = 200

type SheetProps = ReportDoc & { setting: SheetSetting }

/**
 * Period, headline, sections and notes follow each other as they are read. Headline and notes
 * leave no gap when they are empty, while the period band is drawn even for a report without
 * sections.
 */
export function ReportSheet({ view, setting }: SheetProps): ReactNode {
  const { settings, k } = setting
  const px = pxAt(k)
  // The sections are drawn whole, since no row is cut on this sheet. The truncated flag tells that
  // the view arrived already cut, and MAX_ROWS only supplies the number in the note about it, so
  // that number has to agree with the limit by which the view was cut.
  const { headline = [], sections, notes = [], truncated } = view
  // Day and clock are read from the one moment in asOf. The period band reads the same value
  // through the same functions, so the foot note and the band name the same time.
  const day = formatDay(isoDay(view.asOf), settings.dateFormat)
  const clock = clockOf(view.asOf)
  return (
    <SheetFrame
      setting={setting}
      title={view.title}
      date={isoDay(view.asOf)}
      footNote={
        <>
          {view.title} · حسب الدفتر <N>{day}</N> الساعة <N>{clock}</N>
        </>
      }
    >
      <PeriodBand view={view} setting={setting} />
      {headline.length > 0 && <Headline figures={headline.slice(0, SHOWN_FIGURES)} setting={setting} />}
      {sections.map((section, at) => (
        <SectionTable key={String(at)} section={section} isFirst={at === 0} setting={setting} />
      ))}
      {(notes.length > 0 || truncated) && (
        <div style={{ marginTop: '5mm', color: SHEET_SOFT, fontSize: px(11), lineHeight: 1.7 }}>
          {notes.map((note) => (
            <div key={note} style={{ overflowWrap: 'anywhere' }}>
              • <FiguresSetApart text={note} />
            </div>
          ))}
          {truncated && (
            <div>
              • يعرض هذا التقرير أول <N>{MAX_ROWS}</N> صف، والكشف الكامل في التطبيق.
            </div>
          )}
        </div>
      )}
    </SheetFrame>
  )
}

/**
 * The period may shrink and break anywhere when the band is narrow. The side with the day, the
 * time and the currency keeps its width, so a long period cannot squeeze it.
 */
function PeriodBand({ view, setting }: SheetProps): ReactNode {
  const { settings, k } = setting
  const px = pxAt(k)
  const soft = { color: SHEET_SOFT, fontSize: px(11) }
  return (
    <div
      style={{
        display: 'flex',
        justifyContent: 'space-between',
        gap: '6mm',
        marginTop: '5mm',
        padding: '3mm 3.5mm',
        ...boxLook(settings),
      }}
    >
      <div style={{ minWidth: 0, overflowWrap: 'anywhere' }}>
        <div style={soft}>الفترة</div>
        <b style={{ fontSize: px(13.5) }}>
          <FiguresSetApart text={view.period} />
        </b>
      </div>
      <div style={{ flexShrink: 0, textAlign: 'end' }}>
        <div style={soft}>حسب الدفتر</div>
        <b style={{ fontSize: px(12.5) }}>
          <N>{formatDay(isoDay(view.asOf), settings.dateFormat)}</N> الساعة <N>{clockOf(view.asOf)}</N>
        </b>
        <div style={soft}>العملة: {settings.currencySymbol}</div>
      </div>
    </div>
  )
}

/**
 * Each box starts at 38mm, padding and border included, and grows to fill its row. Four of them
 * with three gaps of 3mm need 4 × 38 + 3 × 3 = 161mm; on a narrower sheet the last ones wrap. The
 * label is the key, so labels must differ within one headline.
 */
function Headline({
  figures,
  setting,
}: {
  figures: readonly ReportFigure[]
  setting: SheetSetting
}): ReactNode {
  const { settings, k } = setting
  const px = pxAt(k)
  // A figure without a tone, or with a neutral one, gets no colour from toneInk and so inherits
  // the ink of the sheet.
  const palette = docPalette(settings)
  return (
    <div data-nobreak style={{ display: 'flex', flexWrap: 'wrap', gap: '3mm', marginTop: '4mm' }}>
      {figures.map(({ label, value, tone, delta }) => (
        <div
          key={label}
          style={{
            flex: '1 1 38mm',
            boxSizing: 'border-box',
            minWidth: 0,
            padding: '2.5mm 3mm',
            border: `0.3mm solid ${SHEET_HAIR}`,
            borderRadius: '1.5mm',
            overflowWrap: 'anywhere',
          }}
        >
          <div style={{ color: SHEET_SOFT, fontSize: px(11) }}>{label}</div>
          <div style={{ color: toneInk(tone, palette), fontSize: px(17), fontWeight: 700, lineHeight: 1.3 }}>
            <FiguresSetApart text={value} />
          </div>
          {delta && (
            <div style={{ color: SHEET_SOFT, fontSize: px(10.5) }}>
              <FiguresSetApart text={delta} />
            </div>
          )}
        </div>
      ))}
    </div>
  )
}
