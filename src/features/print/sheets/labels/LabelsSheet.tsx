/** Price labels for goods: a sheet of them to be cut, or a strip from a roll. */
import type { CSSProperties, ReactNode } from 'react'

import type { Paper } from '@/core/settings/documentDesign'
import type { BusinessSettings } from '@/core/settings/settings'
import { measuresInOrder } from '@/core/values/arabicText'
import type { DocumentKind, SheetSetting } from '@/features/print/document'
import { fontStackFor } from '@/features/print/page/documentFaces'
import { isRoll, ROLL_BOX_MM, widthOf } from '@/features/print/page/paper'
import { Barcode } from './Barcode'

/**
 * One label as it will be printed. The prices arrive as finished text and are not formatted here,
 * so the caller settles decimals and digits. The labels carry no id, and the same one may stand in
 * the list many times.
 */
export type StyleLabel = {
  readonly name: string
  /** The size and the colour. */
  readonly variant?: string
  readonly price: string
  /** The usual price while a promotion runs. */
  readonly was?: string
  /**
   * Printed both as bars and as text below them. A code with letters outside printable ASCII gets
   * no bars, because Barcode returns null for it, but its text is still printed. Without a code
   * the whole block is left out.
   */
  readonly code?: string
}

export type LabelsSheetView = { readonly title: string; readonly labels: readonly StyleLabel[] }

type LabelsDoc = { readonly sheet: LabelsSheetView }

const COPY = 'نسخة المحل'

export const LABELS: DocumentKind<LabelsDoc> = {
  // A roll keeps its own width. Any other paper becomes A4, because the grid below has fixed
  // measures in millimetres that a smaller sheet could not hold.
  paperFor: (asked) => (isRoll(asked) ? asked : 'a4'),
  copyLabels: () => [COPY, COPY],
  title: ({ sheet }) => `ملصقات ${sheet.title}`.trim(),
  draw: ({ sheet }, setting) => <LabelsSheet sheet={sheet} {...setting} />,
}

/**
 * Together these make 24 labels a page. Eight rows of 33 mm take 264 mm of the 297 mm height of
 * A4, and a width of 186 mm gives columns of 62 mm. A change to one measure has to be checked
 * against the paper, or the last row runs over to another page.
 */
const COLUMNS = 3
const ROWS = 8
const ROW_MM = 33
const SHEET_MM = 186

type LabelsSheetProps = LabelsDoc & Pick<SheetSetting, 'settings' | 'paper'>

function LabelsSheet({ sheet: { labels }, settings, paper }: LabelsSheetProps): ReactNode {
  const page: CSSProperties = {
    ...widthOf(isRoll(paper) ? ROLL_BOX_MM[paper].box : SHEET_MM),
    background: '#ffffff',
    color: '#000000',
    fontFamily: fontStackFor(settings.theme.font),
  }
  // The place serves as the key because equal labels are normal here: five pieces of one article
  // may mean five identical entries.
  const drawn = labels.map((label, place) => (
    <Label key={String(place)} label={label} settings={settings} paper={paper} />
  ))
  return (
    <article dir="rtl" lang="ar" className="print-sheet" data-paper={paper} style={page}>
      {isRoll(paper) ? drawn : pagesOf(drawn)}
    </article>
  )
}

/**
 * Cuts the drawn labels into grids of 24. With 50 labels there are three pages, holding 24, 24 and
 * 2, and an empty list gives no page. Only pages after the first ask for a break, so no blank
 * sheet comes out ahead of them.
 */
function pagesOf(labels: readonly ReactNode[]): ReactNode[] {
  const onPage = COLUMNS * ROWS
  return Array.from({ length: Math.ceil(labels.length / onPage) }, (_, page) => (
    <div
      key={String(page)}
      style={{
        display: 'grid',
        gridTemplateColumns: `repeat(${COLUMNS}, 1fr)`,
        gridAutoRows: `${ROW_MM}mm`,
        breakBefore: page > 0 ? 'page' : undefined,
      }}
    >
      {labels.slice(page * onPage, (page + 1) * onPage)}
    </div>
  ))
}

/** A strip is torn off between two labels; on a sheet the frames show where to cut. */
const ON_ROLL: CSSProperties = { padding: '2mm 1mm 3mm', borderBottom: '0.3mm dashed #000000' }
/**
 * The height equals the grid's row. Label sets border-box, so padding and frame are counted inside
 * the 33 mm and the cutting lines of neighbours stay in step.
 */
const ON_SHEET: CSSProperties = {
  height: `${ROW_MM}mm`,
  padding: '2mm 3mm',
  border: '0.3mm dashed #888888',
  overflow: 'hidden',
}

const LINE: CSSProperties = {
  display: 'flex',
  justifyContent: 'space-between',
  alignItems: 'baseline',
  gap: '2mm',
}
/** Its start is its left side, on paper as in this text's own direction. */
const FIGURE: CSSProperties = { direction: 'ltr', unicodeBidi: 'isolate' }
/**
 * Keeps an amount in one piece: the line around it may wrap, but never between the digits and
 * their sign.
 */
const PRICE: CSSProperties = { ...FIGURE, display: 'inline-block', whiteSpace: 'nowrap' }
const STRONG: CSSProperties = { ...FIGURE, fontSize: 14, lineHeight: 1.2, fontWeight: 800 }

type LabelProps = { label: StyleLabel; settings: BusinessSettings; paper: Paper }

/**
 * Stacks the name, the price line and the barcode. The last two have flexShrink 0 while the first
 * has minHeight 0, so a lack of height is taken from the name alone. On a roll the height is free
 * and a fixed gap parts the blocks instead.
 */
function Label({ label, settings, paper }: LabelProps): ReactNode {
  const { name, variant, price, was, code } = label
  const { merchantName, currencySymbol } = settings
  const onRoll = isRoll(paper)
  const small = onRoll ? 12 : 9
  return (
    <div
      data-nobreak
      style={{
        boxSizing: 'border-box',
        display: 'flex',
        flexDirection: 'column',
        justifyContent: 'space-between',
        gap: onRoll ? '1mm' : undefined,
        ...(onRoll ? ON_ROLL : ON_SHEET),
      }}
    >
      {/* A label on a sheet is of one height. Where that is too little, the name gives way, never the price or the barcode. */}
      <div style={{ ...LINE, minHeight: 0, overflow: 'hidden' }}>
        <b style={{ fontSize: onRoll ? 12 : 11, lineHeight: 1.3, maxHeight: '2.6em', overflow: 'hidden' }}>
          {measuresInOrder(name)}
        </b>
        {!onRoll && merchantName && (
          <span style={{ fontSize: 8, whiteSpace: 'nowrap', overflow: 'hidden' }}>{merchantName}</span>
        )}
      </div>
      <div style={{ ...LINE, flexWrap: 'wrap', flexShrink: 0 }}>
        <span style={STRONG}>{variant}</span>
        <span>
          {was && <s style={{ ...PRICE, marginInlineStart: '1.5mm', fontSize: small }}>{was}</s>}
          <span style={{ ...STRONG, ...PRICE }}>{price}</span>
          {currencySymbol && (
            <span style={{ marginInlineStart: '1mm', fontSize: small }}>{currencySymbol}</span>
          )}
        </span>
      </div>
      {code && (
        <div style={{ flexShrink: 0 }}>
          <Barcode text={code} heightMm={onRoll ? 10 : 9} />
          <div style={{ ...FIGURE, fontSize: small, letterSpacing: 0.5, textAlign: 'center' }}>{code}</div>
        </div>
      )}
    </div>
  )
}
