/** The pieces of a traditional ruled form: its inks, its letterhead and its framed boxes. */
import type { CSSProperties, ReactNode } from 'react'

import { letterheadOf, logoScaleOf, type SheetPaper } from '@/core/settings/documentDesign'
import type { BusinessSettings } from '@/core/settings/settings'
import { NumbersLine, PhonesLine, sellerLines } from './identity'
import { chosenColour, readableFill, readableOnPaper } from './ink'
import { FORM_FRAME, FORM_RULE } from './layouts'
import { ACCENT, SHEET_INK } from './palette'
import { NAMELESS } from './Seller'
import type { SheetScale } from './sheetType'

/**
 * Filled by ruledInks and handed to each piece of the form, so that none of them has to know
 * whether the sheet is mono.
 */
export type RuledInks = {
  readonly ink: string
  readonly label: string
  /** Of outer frames, and of the rules inside them. */
  readonly frame: string
  readonly rule: string
  /** Behind captions. */
  readonly tint: string
  /**
   * The accent where it can be read on paper, else the ink.
   */
  readonly serial: string
  readonly red: string
  readonly green: string
}

export type RuledGeometry = {
  /** The most pairs of label and value in one row, and the width of a label. */
  readonly pairs: number
  /**
   * Before scaling: pairsThatFit passes it through colMm.
   */
  readonly labelMm: number
  /** The widths of the item columns. The name takes the rest. */
  readonly cols: {
    readonly no: number
    /**
     * Absent on a5, which has no column for the unit.
     */
    readonly unit?: number
    readonly qty: number
    readonly price: number
    readonly total: number
  }
  /** The width of the block of totals. */
  readonly figuresMm: number
  /** Steps of the type scale for the name; the second where the logo leads. */
  readonly name: number
  /**
   * On a4 in normal density at scale 1, the base of 12.5 makes the name 20px, and 16px where the
   * logo leads.
   */
  readonly nameSmall: number
  /** The title, as a multiple of the base size. */
  readonly title: number
  /**
   * The height at a logo scale of 1. The two limits below hold whatever scale the business sets.
   */
  readonly logoMm: number
  readonly logoMaxMm: number
  readonly logoMaxWidthMm: number
  readonly signMm: number
}

const BLACK = '#000000'

// biome-ignore format: one paper to a line or two
const GEOMETRY: Readonly<Record<SheetPaper, RuledGeometry>> = {
  a4: { pairs: 4, labelMm: 20, cols: { no: 9, unit: 16, qty: 18, price: 28, total: 32 }, figuresMm: 78,
    name: 7.5, nameSmall: 3.5, title: 1.5, logoMm: 16, logoMaxMm: 22, logoMaxWidthMm: 60, signMm: 16 },
  'a4-landscape': { pairs: 4, labelMm: 26, cols: { no: 10, unit: 18, qty: 22, price: 32, total: 36 }, figuresMm: 88,
    name: 7.5, nameSmall: 3.5, title: 1.5, logoMm: 15, logoMaxMm: 20, logoMaxWidthMm: 70, signMm: 13 },
  a5: { pairs: 2, labelMm: 20, cols: { no: 7, qty: 14, price: 20, total: 24 }, figuresMm: 62,
    name: 5, nameSmall: 2, title: 1.35, logoMm: 12, logoMaxMm: 16, logoMaxWidthMm: 45, signMm: 12 },
  'a5-landscape': { pairs: 3, labelMm: 22, cols: { no: 8, unit: 16, qty: 18, price: 26, total: 30 }, figuresMm: 76,
    name: 5.5, nameSmall: 2.5, title: 1.4, logoMm: 12, logoMaxMm: 15, logoMaxWidthMm: 55, signMm: 10 },
}

/**
 * Rolls and unknown names give undefined, so callers must handle a paper without a ruled form.
 * Object.hasOwn also keeps inherited names such as "toString" from passing as papers.
 */
export function ruledGeometryOf(paper: string): RuledGeometry | undefined {
  return Object.hasOwn(GEOMETRY, paper) ? GEOMETRY[paper as SheetPaper] : undefined
}

/** `mono` on rolls and on pre-printed paper. */
export function ruledInks(
  settings: Pick<BusinessSettings, 'docAccent' | 'docInk'>,
  mono: boolean,
): RuledInks {
  // The chosen colours are ignored here, and the tint is transparent so that no ground is printed
  // behind captions.
  if (mono)
    return {
      ink: BLACK,
      label: BLACK,
      frame: BLACK,
      rule: BLACK,
      tint: 'transparent',
      serial: BLACK,
      red: BLACK,
      green: BLACK,
    }
  // Falls back to the default accent, then makes the colour fit for a fill. The tint below appends
  // 14 to it, which CSS reads as an alpha of 20/255, about 8%, only behind a six-digit hex colour.
  const accent = readableFill(chosenColour(settings.docAccent) ?? ACCENT)
  const ink = chosenColour(settings.docInk) ?? SHEET_INK
  return {
    ink,
    label: '#4f5a55',
    frame: FORM_FRAME,
    rule: FORM_RULE,
    tint: `${accent}14`,
    serial: readableOnPaper(accent) ? accent : ink,
    red: '#c0392b',
    green: '#1a7f4b',
  }
}

type LetterheadProps = {
  settings: BusinessSettings
  inks: RuledInks
  fs: SheetScale['fs']
  /**
   * Steps for `fs`, not sizes: they are added to the base size of the sheet.
   */
  nameDelta: number
  nameSmallDelta: number
  logoMm: number
  logoMaxMm: number
  logoMaxWidthMm: number
  roll?: boolean
}

/**
 * Sets the seller's name, address, phones and numbers beside the logo or under it, and closes with
 * a double line. Empty parts are left out, and a missing name is replaced by NAMELESS.
 */
export function RuledLetterhead(props: LetterheadProps): ReactNode {
  const { settings, inks, fs, nameDelta, nameSmallDelta, roll } = props
  const mode = letterheadOf(settings)
  // A roll is centred whatever position the logo was given.
  const isCentred = roll || settings.logoPosition === 'center'
  // Centring implies stacking, since a logo at the far end would push the text off centre. The
  // "stack" mode alone puts the logo above the name but keeps both at the start.
  const isStacked = mode === 'stack' || isCentred
  const { phones, address, numbers } = sellerLines(settings, { roll })
  // Built once and placed in one of two spots below. In "name" mode, or without a logo, the value
  // is falsy and nothing is drawn. The height follows the scale up to its limit: on a4, 16 mm
  // scaled by 1.5 would be 24 and becomes 22.
  const logo = settings.logo && mode !== 'name' && (
    <img
      src={settings.logo}
      alt=""
      style={{
        display: 'block',
        height: `${Math.min(props.logoMaxMm, props.logoMm * logoScaleOf(settings))}mm`,
        maxWidth: `${props.logoMaxWidthMm}mm`,
        objectFit: 'contain',
        ...(isCentred && { marginInline: 'auto' }),
        ...(isStacked && { marginBottom: '1.5mm' }),
      }}
    />
  )
  // The logo goes either above the name or at the other end of the row, as isStacked decides. The
  // empty div at the end draws a thick and a thin line with its two borders, and is hidden from
  // screen readers.
  return (
    <header>
      <div
        style={{
          display: 'flex',
          alignItems: 'center',
          justifyContent: isCentred ? 'center' : 'space-between',
          gap: '6mm',
        }}
      >
        <div style={{ textAlign: isCentred ? 'center' : undefined }}>
          {isStacked && logo}
          <div
            style={{
              fontWeight: 700,
              lineHeight: 1.25,
              color: inks.ink,
              fontSize: fs(mode === 'logo' ? nameSmallDelta : nameDelta),
            }}
          >
            {settings.merchantName || NAMELESS}
          </div>
          <div style={{ color: inks.label, fontSize: fs(-1) }}>
            {address && <div style={{ marginTop: '0.3mm' }}>{address}</div>}
            {phones.length > 0 && (
              <div>
                هاتف <PhonesLine phones={phones} />
              </div>
            )}
            {numbers.length > 0 && (
              <div>
                <NumbersLine numbers={numbers} />
              </div>
            )}
          </div>
        </div>
        {!isStacked && logo}
      </div>
      <div
        aria-hidden
        style={{
          marginTop: roll ? '2mm' : '2.5mm',
          height: '0.6mm',
          borderTop: `0.6mm solid ${inks.frame}`,
          borderBottom: `0.2mm solid ${inks.frame}`,
        }}
      />
    </header>
  )
}

type TitleRowProps = {
  title: string
  copyLabel?: string
  /** At the other end: number and date. */
  end?: ReactNode
  inks: RuledInks
  fs: SheetScale['fs']
  /**
   * A finished CSS length, unlike the name's steps in the letterhead.
   */
  titleSize: string
  padX: string
  marginTop: string
}

/**
 * The equal columns on both sides keep the title in the middle, however long the copy label or the
 * end is. The first cell is therefore rendered even without a label; otherwise the title would
 * slip into its column.
 */
export function RuledTitleRow(props: TitleRowProps): ReactNode {
  const { title, copyLabel, end, inks, fs, titleSize, padX, marginTop } = props
  // Shared by the title's box and the copy label, so that both match the outer frames.
  const frame = `0.3mm solid ${inks.frame}`
  return (
    <div
      style={{
        display: 'grid',
        gridTemplateColumns: '1fr auto 1fr',
        alignItems: 'center',
        columnGap: '3mm',
        marginTop,
      }}
    >
      <div>
        {copyLabel && (
          <span
            style={{
              border: frame,
              borderRadius: '1mm',
              padding: '0.2mm 2mm',
              fontSize: fs(-1.5),
              fontWeight: 700,
            }}
          >
            {copyLabel}
          </span>
        )}
      </div>
      <div
        style={{
          border: frame,
          padding: `0.6mm ${padX}`,
          fontWeight: 700,
          fontSize: titleSize,
          lineHeight: 1.3,
          color: inks.ink,
        }}
      >
        {title}
      </div>
      <div style={{ justifySelf: 'end', textAlign: 'end' }}>{end}</div>
    </div>
  )
}

type CaptionedProps = {
  caption: string
  children: ReactNode
  inks: RuledInks
  type: SheetScale
  ruled?: boolean
}

/**
 * A caption over its content, in a frame or, with `ruled` off, as plain text. Paddings go through
 * `mm` and grow with the type scale, while the thickness of the lines stays fixed.
 */
export function Captioned({
  caption,
  children,
  inks,
  type: { fs, mm },
  ruled = true,
}: CaptionedProps): ReactNode {
  // Common to both forms; the framed one adds its padding, ground and rule to it.
  const head: CSSProperties = { fontWeight: 700, fontSize: fs(-1.5), color: inks.ink }
  if (!ruled)
    return (
      <div data-nobreak>
        <div style={head}>{caption}</div>
        <div style={{ marginTop: mm(0.5) }}>{children}</div>
      </div>
    )
  return (
    <div data-nobreak style={{ border: `0.3mm solid ${inks.frame}` }}>
      <div
        style={{
          ...head,
          padding: `${mm(0.7)} ${mm(2.5)}`,
          background: inks.tint,
          borderBottom: `0.25mm solid ${inks.rule}`,
        }}
      >
        {caption}
      </div>
      <div style={{ padding: `${mm(1.2)} ${mm(2.5)}` }}>{children}</div>
    </div>
  )
}

/**
 * One ink colours both border and text, so the caller picks the state's colour, such as red or
 * green of RuledInks, and gets black on mono sheets.
 */
export function StateTag({
  label,
  ink,
  fs,
}: {
  label: string
  ink: string
  fs: SheetScale['fs']
}): ReactNode {
  // The text is half a step under the base size, but `fs` never goes below the smallest size of
  // the paper.
  const tag: CSSProperties = {
    display: 'inline-block',
    border: `0.4mm solid ${ink}`,
    borderRadius: '1mm',
    padding: '0.2mm 2.5mm',
    color: ink,
    fontSize: fs(-0.5),
    fontWeight: 700,
  }
  return <span style={tag}>{label}</span>
}
