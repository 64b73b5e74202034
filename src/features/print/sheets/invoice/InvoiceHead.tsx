/** The head of the invoice sheet: who sells, and which document this is. */
import type { CSSProperties, ReactNode } from 'react'

import { formatDay } from '@/core/values/days'
import { CopyTag } from '@/features/print/kit/CopyTag'
import { N } from '@/features/print/kit/figures'
import { pale } from '@/features/print/kit/ink'
import { Letterhead } from '@/features/print/kit/Letterhead'
import { bandInks } from '@/features/print/kit/palette'
import { Logo, NAMELESS, SellerDetails } from '@/features/print/kit/Seller'
import { TitleChip } from '@/features/print/kit/TitleChip'
import type { InvoiceLook } from './invoiceLook'

/**
 * Undefined means no band. The header and the parts within it each ask here with the same look, so
 * the ground and the inks that stand on it are settled by one rule. On a pad there is no band at
 * all.
 */
function bandOf({ layout, palette, roll, pad }: InvoiceLook) {
  // A printer of rolls would burn a black band.
  return pad || (roll && layout.rollInk === 'black') ? undefined : bandInks(palette)
}

/**
 * Both heads are called as plain functions, not rendered as components. A hook added to one of
 * them would run as InvoiceHead's own and depend on the branch taken.
 */
export function InvoiceHead(look: InvoiceLook): ReactNode {
  return look.isLetterhead ? LetterheadHead(look) : GeneralHead(look)
}

/**
 * Puts the seller and the document's part side by side on a sheet, or one above the other,
 * centred, on a roll or a centred head. Band, box and direction are spread in that order, so where
 * two set the same property the later one holds: a box's padding of 3 mm replaces the band's.
 */
function GeneralHead(look: InvoiceLook): ReactNode {
  const { roll, isCentred, settings, layout, palette, padding, paddingTop, dense, compact } = look
  // The negative margins cancel the sheet's own padding so that the colour reaches its edges, and
  // the band's padding then moves the text back in. With a padding of 10 and a top of 8, the
  // margin is -8 and -10 mm. Off a roll, the space above the text is at least 4 mm, so a padding
  // of 3 still gives 4.
  const band = bandOf(look)
  const isRow = !roll && !isCentred
  const belowBand = dense ? 4 : compact ? 3 : 5
  return (
    <header
      style={{
        ...(band && {
          background: band.ground,
          color: band.text,
          margin: `-${paddingTop}mm -${padding}mm 0`,
          padding: roll
            ? `${paddingTop}mm ${padding}mm 3mm`
            : `${Math.max(padding, 4)}mm ${padding}mm ${belowBand}mm`,
        }),
        ...(layout.head === 'box' && {
          border: `0.4mm solid ${palette.accent}`,
          borderRadius: '1.5mm',
          padding: '3mm',
        }),
        ...(isRow
          ? {
              display: 'flex',
              flexDirection: settings.logoPosition === 'end' ? 'row-reverse' : 'row',
              alignItems: 'flex-start',
              justifyContent: 'space-between',
              gap: '6mm',
            }
          : { textAlign: 'center' }),
      }}
    >
      <Identity {...look} />
      <DocumentPart {...look} />
    </header>
  )
}

/**
 * An empty style leaves logo and name one above the other as plain blocks, centred by the header's
 * text alignment. Otherwise they are flexed: side by side, or in a column when a head that isn't
 * centred asks for 'stack'.
 */
function identityLayout({ roll, isCentred, letterhead }: InvoiceLook): CSSProperties {
  if (roll || (isCentred && letterhead === 'stack')) return {}
  if (isCentred) return { display: 'flex', alignItems: 'center', justifyContent: 'center', gap: '4mm' }
  return letterhead === 'stack'
    ? { display: 'flex', flexDirection: 'column', alignItems: 'flex-start', gap: '2mm' }
    : { display: 'flex', alignItems: 'center', gap: '4mm' }
}

/**
 * In millimetres, before Identity multiplies it by `logoScale`: a centred head of normal density
 * gives 18, and a scale of 1.5 makes that 27. Roll and dense are asked before compact, so they win
 * with 11.
 */
function logoHeight({ roll, dense, compact, isCentred, letterhead }: InvoiceLook): number {
  if (roll || dense) return 11
  if (compact) return 14
  return isCentred || letterhead === 'logo' ? 18 : 15
}

/**
 * A base size that still has to go through `type.px`.
 */
function nameSize({ roll, dense, compact }: InvoiceLook): number {
  if (roll) return 15
  return dense || compact ? 18 : 22
}

/**
 * Logo, name and details of the seller, each only if present. DocumentPart follows it in the
 * header either way.
 */
function Identity(look: InvoiceLook): ReactNode {
  const { roll, isCentred, letterhead, logo, logoScale, hasName, seller, settings, type, palette, soft } =
    look
  // Decides the inks. On a solid band the name takes the header's text colour and the logo gets a
  // plate. On one that isn't solid the name is set in the accent's ink. Without a band, the
  // details fall back to the sheet's soft colour.
  const band = bandOf(look)
  // With nothing to show, no empty box is left to take part in the row.
  if (!logo && !hasName && !seller) return null
  return (
    <div style={identityLayout(look)}>
      {logo && (
        <Logo
          src={logo}
          heightMm={logoHeight(look) * logoScale}
          centre={roll || (isCentred && letterhead === 'stack')}
          plate={band?.isSolid}
        />
      )}
      <div>
        {hasName && (
          <h1
            style={{
              margin: 0,
              fontWeight: 700,
              fontSize: type.px(nameSize(look)),
              lineHeight: 1.2,
              color: band && !band.isSolid ? palette.accentInk : undefined,
            }}
          >
            {settings.merchantName || NAMELESS}
          </h1>
        )}
        <SellerDetails seller={seller} fs={type.fs} soft={band?.soft ?? soft} />
      </div>
    </div>
  )
}

/**
 * Shared by DocumentPart and LetterheadFacts, so the title looks the same in both. On a pad its
 * text is two steps larger, 3 in place of 1.
 */
function Title(look: InvoiceLook): ReactNode {
  const { title, palette, type, pad } = look
  return (
    <TitleChip
      title={title}
      palette={palette}
      band={bandOf(look)}
      size={type.fs(-1)}
      textSize={type.fs(pad ? 3 : 1)}
    />
  )
}

/** Which document it is, beside the name of the business. */
function DocumentPart(look: InvoiceLook): ReactNode {
  const { roll, isCentred, settings, layout, invoice, type, soft, pad, copyLabel, fact, stamp } = look
  const band = bandOf(look)
  // On a centred head the title, number, date and fact run along one line that may wrap. Their top
  // margins are dropped there, since they would push them out of line with the title.
  const inRow = isCentred && !roll
  const aside: CSSProperties = {
    fontSize: type.fs(-1),
    color: band?.soft ?? soft,
    marginTop: inRow ? 0 : '0.3mm',
  }
  // Aligns the text to the outer edge, away from the logo. When the logo is at the end, the
  // header's row is reversed and this part stands at the start, so both have to follow the same
  // setting.
  const atEdge = settings.logoPosition === 'end' ? 'start' : 'end'
  // Rolls and pads get no copy tag here.
  const tag = !roll && !pad && (
    <CopyTag label={copyLabel} fontSize={type.fs(-1.5)} style={{ marginInlineStart: '2mm' }} />
  )
  // On a centred head it stands in the corner, for which a roll is too narrow.
  const state = stamp && (roll || !isCentred) && <StateStamp look={look} />
  // Where the layout has `particulars`, the number, date and fact are left out here, and only the
  // title, the tag and the stamp remain.
  return (
    <div
      style={{
        flexShrink: 0,
        textAlign: roll || isCentred ? 'center' : atEdge,
        ...((roll || isCentred) && { marginTop: '2mm' }),
        ...(inRow && {
          display: 'flex',
          flexWrap: 'wrap',
          alignItems: 'center',
          justifyContent: 'center',
          columnGap: '3mm',
        }),
      }}
    >
      <div>
        <Title {...look} />
        {tag}
      </div>
      {layout.particulars ? (
        state && <div style={{ marginTop: '1.5mm' }}>{state}</div>
      ) : (
        <>
          <div style={{ marginTop: inRow ? 0 : '1.2mm', fontWeight: 700, fontSize: type.fs(1) }}>
            <N>#{invoice.number}</N>
          </div>
          <div style={aside}>
            <N>{formatDay(invoice.date, settings.dateFormat)}</N>
          </div>
          {fact && (
            <div style={aside}>
              {fact.label}:{' '}
              <b style={{ color: band?.text ?? look.palette.ink }}>
                {fact.isText ? fact.value : <N>{fact.value}</N>}
              </b>
            </div>
          )}
          {state && <div style={{ marginTop: '1.5mm' }}>{state}</div>}
        </>
      )}
    </div>
  )
}

/** As if stamped by hand: "paid", "late". */
export function StateStamp({ look, style }: { look: InvoiceLook; style?: CSSProperties }): ReactNode {
  // Used in the head and in LetterheadFacts. `style` is spread last, so a caller can place the
  // stamp or override its look.
  const { stamp, palette, compact, type, roll, pad } = look
  // Callers may render it without asking first, as LetterheadFacts does.
  if (!stamp) return null
  // On a roll or a pad the stamp takes the palette's ink in place of its own colour. Either one is
  // made paler.
  const colour = pale(roll || pad ? palette.ink : stamp.colour, 0.5)
  // `inline-block` is needed for the tilt, as a transform has no effect on a plain inline element.
  const print: CSSProperties = {
    display: 'inline-block',
    transform: 'rotate(-8deg)',
    border: `0.6mm solid ${colour}`,
    borderRadius: '1.5mm',
    padding: '0.3mm 2.5mm',
    color: colour,
    fontWeight: 700,
    fontSize: type.px(compact ? 13 : 15),
    lineHeight: 1.3,
    whiteSpace: 'nowrap',
  }
  return <span style={{ ...print, ...style }}>{stamp.label}</span>
}

/**
 * Shows only who sells. Title, number, date and state are left to LetterheadFacts, so a letterhead
 * sheet needs both.
 */
function LetterheadHead({ compact, settings, type, soft }: InvoiceLook): ReactNode {
  return (
    <Letterhead
      settings={settings}
      nameless={NAMELESS}
      nameSize={type.px(compact ? 18 : 22)}
      logoMm={16}
      fs={type.fs}
      soft={soft}
    />
  )
}

/** Under a letterhead's rule, all that other heads say beside the name. */
export function LetterheadFacts(look: InvoiceLook): ReactNode {
  // Reads the same `fact` and `copyLabel` as DocumentPart, but `layout.particulars` isn't asked
  // here, so number and date are printed whichever layout is set.
  const { invoice, settings, type, soft, copyLabel, fact } = look
  // The row may wrap, so a long fact moves to the next line and the others keep their size.
  const row: CSSProperties = {
    display: 'flex',
    flexWrap: 'wrap',
    alignItems: 'center',
    columnGap: '3mm',
    marginTop: '3mm',
  }
  // The stamp's automatic margin takes up the free space before it and pushes it to the far end of
  // the row. Without a stamp the rest simply stays at the start.
  return (
    <div style={row}>
      <Title {...look} />
      <b style={{ fontSize: type.fs(1) }}>
        <N>#{invoice.number}</N>
      </b>
      <span style={{ color: soft, fontSize: type.fs(-1) }}>
        <N>{formatDay(invoice.date, settings.dateFormat)}</N>
      </span>
      {fact && (
        <span style={{ fontSize: type.fs(-1) }}>
          <span style={{ color: soft }}>{fact.label}: </span>
          <b>{fact.isText ? fact.value : <N>{fact.value}</N>}</b>
        </span>
      )}
      <CopyTag label={copyLabel} fontSize={type.fs(-1.5)} />
      <StateStamp look={look} style={{ marginInlineStart: 'auto' }} />
    </div>
  )
}
