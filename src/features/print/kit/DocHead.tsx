/** The head of every sheet but the invoice's and the voucher's, in the shape that the business's layout gives it. */
import type { CSSProperties, ReactNode } from 'react'

import { letterheadOf, logoScaleOf, type PaperPad } from '@/core/settings/documentDesign'
import type { BusinessSettings } from '@/core/settings/settings'
import { formatDay, type IsoDay } from '@/core/values/days'
import { roundTo } from '@/core/values/numbers'
import { CopyTag } from './CopyTag'
import { N } from './figures'
import { sellerLines } from './identity'
import { Letterhead } from './Letterhead'
import { LAYOUTS } from './layouts'
import { bandInks, SHEET_SOFT, type SheetPalette } from './palette'
import { RuledLetterhead, RuledTitleRow, ruledInks } from './ruled'
import { Logo, SellerDetails } from './Seller'
import { TitleChip } from './TitleChip'

/**
 * What DocHead hands on unchanged to whichever head it picks.
 */
type DocHeadProps = {
  settings: BusinessSettings
  palette: SheetPalette
  title: string
  /**
   * Left out where it is empty, and also where it is the number 0.
   */
  serial?: string | number
  date?: IsoDay
  /** Placed last beside the title. */
  extra?: ReactNode
  /** The sheet's padding, over which a band runs to the edge. */
  pad?: string
  /**
   * Scales the type only. Lengths in millimetres, such as gaps and logos, stay as they are. It
   * counts as 1 where it isn't given.
   */
  k?: number
  /**
   * Only whether it is there matters to the head; its measures aren't read here.
   */
  stationery?: PaperPad
  copyLabel?: string
}

/** Gives a CSS length for a size in pixels. */
export function pxAt(k: number): (size: number) => string {
  // Takes the scale once and gives a function for the sizes, so that a head names its scale in one
  // place. At k = 1.1 a size of 13 becomes 14.3px.
  return (size) => `${roundTo(size * k, 2)}px`
}

export function DocHead(props: DocHeadProps): ReactNode {
  // Comes before the look at the design, so that printed paper gets the plain head whatever the
  // design is.
  if (props.stationery) return <PadHead {...props} />
  const { head } = LAYOUTS[props.palette.design]
  if (head === 'frame') return <FormHead {...props} />
  // The open head takes all the other shapes, among them 'box' and 'stripe', which it and HeadRule
  // tell apart themselves.
  return head === 'letterhead' ? <LetterheadHead {...props} /> : <OpenHead {...props} />
}

function Serial({ serial, size }: { serial?: string | number; size: string }): ReactNode {
  return serial ? (
    <b style={{ fontSize: size }}>
      <N>#{serial}</N>
    </b>
  ) : null
}

/**
 * Without a date this gives undefined, which draws nothing. Otherwise the day is written in the
 * business's own date format.
 */
const dayOf = ({ date, settings }: DocHeadProps) => date && <N>{formatDay(date, settings.dateFormat)}</N>

/** The paper carries the letterhead already. */
function PadHead(props: DocHeadProps): ReactNode {
  // The copy's label is checked here although CopyTag checks it too: the box around the tag would
  // otherwise leave its 2mm margin behind. The tag is drawn in black.
  const { title, serial, extra, copyLabel, k = 1 } = props
  const px = pxAt(k)
  return (
    <header>
      {copyLabel && (
        <div style={{ marginBottom: '2mm', textAlign: 'end' }}>
          <CopyTag label={copyLabel} fontSize={px(12)} mono />
        </div>
      )}
      <div style={{ display: 'flex', alignItems: 'baseline', justifyContent: 'space-between', gap: '3mm' }}>
        <b style={{ fontSize: px(17) }}>{title}</b>
        <div
          style={{ display: 'flex', flexWrap: 'wrap', alignItems: 'baseline', gap: '3mm', fontSize: px(12) }}
        >
          <Serial serial={serial} size={px(14)} />
          {dayOf(props)}
          {extra}
        </div>
      </div>
    </header>
  )
}

/**
 * Name and logo stand in one ruled block, the title in a row below it with the number and date at
 * its end. The number follows a word here, so it is written out rather than drawn by Serial, which
 * puts # before it.
 */
function FormHead(props: DocHeadProps): ReactNode {
  const { settings, title, serial, extra, copyLabel, k = 1 } = props
  const px = pxAt(k)
  const inks = ruledInks(settings, false)
  // Steps are added to 13 before scaling: fs(-1) is 12px at k = 1, and 13.2px at k = 1.1.
  const fs = (step: number) => px(13 + step)
  return (
    <>
      <RuledLetterhead
        settings={settings}
        inks={inks}
        fs={fs}
        nameDelta={7}
        nameSmallDelta={3}
        logoMm={15}
        logoMaxMm={22}
        logoMaxWidthMm={60}
      />
      <RuledTitleRow
        title={title}
        copyLabel={copyLabel}
        inks={inks}
        fs={fs}
        titleSize={px(19.5)}
        padX="6mm"
        marginTop="3mm"
        end={
          <div style={{ fontSize: px(12), lineHeight: 1.45, color: inks.label }}>
            {serial && (
              <div>
                رقم{' '}
                <b style={{ color: inks.serial }}>
                  <N>{serial}</N>
                </b>
              </div>
            )}
            <div>{dayOf(props)}</div>
            {extra}
          </div>
        }
      />
    </>
  )
}

/** All that other heads say beside the name stands under the rule. */
function LetterheadHead(props: DocHeadProps): ReactNode {
  // The title goes to Letterhead as well, where it takes the place of a missing business name. The
  // tag needs no check here, as nothing wraps it.
  const { settings, palette, title, serial, extra, copyLabel, k = 1 } = props
  const px = pxAt(k)
  return (
    <>
      <Letterhead
        settings={settings}
        nameless={title}
        nameSize={px(19)}
        logoMm={13}
        fs={(step) => px(13 + step)}
        soft={SHEET_SOFT}
      />
      <HeadRule palette={palette} above="3.5mm" />
      <div
        style={{
          display: 'flex',
          flexWrap: 'wrap',
          alignItems: 'center',
          gap: '1mm 3mm',
          marginTop: '3mm',
          fontSize: px(12),
        }}
      >
        <TitleChip title={title} palette={palette} size={px(12)} textSize={px(13)} />
        <Serial serial={serial} size={px(14)} />
        <span style={{ color: SHEET_SOFT }}>{dayOf(props)}</span>
        {extra}
        <CopyTag label={copyLabel} fontSize={px(12)} />
      </div>
    </>
  )
}

function HeadRule({ palette, above }: { palette: SheetPalette; above: string }): ReactNode {
  const { head, rule } = LAYOUTS[palette.design]
  // A stripe has a thickness of its own, whatever the layout says of a rule. Other heads take the
  // rule's height, and one without a rule draws nothing.
  const height = head === 'stripe' ? '1.2mm' : rule?.height
  if (!height) return null
  // Grey only where the layout asks for a line. A stripe without a rule of its own falls to the
  // accent colour.
  const background = rule?.ink === 'line' ? '#cfd8d3' : palette.accent
  return <div style={{ height, marginTop: above, borderRadius: '1mm', background }} />
}

/**
 * Draws the name and logo in one block, and the title, number and date in another. They stand one
 * above the other where the logo is centred, and side by side otherwise, swapped where the logo
 * belongs at the end.
 */
function OpenHead(props: DocHeadProps): ReactNode {
  const { settings, palette, title, serial, extra, copyLabel, pad = '6mm', k = 1 } = props
  const px = pxAt(k)
  // 'name' leaves out the logo, 'logo' leaves out the name, and 'stack' puts the logo above the
  // name.
  const mode = letterheadOf(settings)
  const isCentred = settings.logoPosition === 'center'
  const isEnd = settings.logoPosition === 'end'
  const band = bandInks(palette)
  const soft = band ? band.soft : SHEET_SOFT
  // Later parts win over earlier ones. A band is pulled out over the sheet's padding and then
  // padded by as much: with 6mm, the margin of −6mm takes its colour to the edge, and the padding
  // of 6mm keeps the text in line with the sheet below. So pad must match the sheet's real
  // padding, or the band stops short of the edge or runs past it.
  const box: CSSProperties = {
    ...(isCentred
      ? { textAlign: 'center' }
      : {
          display: 'flex',
          flexDirection: isEnd ? 'row-reverse' : 'row',
          alignItems: 'flex-start',
          justifyContent: 'space-between',
          gap: '6mm',
        }),
    ...(band && {
      margin: `-${pad} -${pad} 0`,
      padding: `${pad} ${pad} 5mm`,
      background: band.ground,
      color: band.text,
    }),
    ...(LAYOUTS[palette.design].head === 'box' && {
      border: `0.4mm solid ${palette.accent}`,
      borderRadius: '1.5mm',
      padding: '3mm',
    }),
  }
  // In the reversed row this block stands at the start, so its text is aligned to the start too.
  // Either way it keeps to its outer edge and doesn't shrink beside a long name.
  const about: CSSProperties = isCentred
    ? {
        display: 'flex',
        flexWrap: 'wrap',
        alignItems: 'center',
        justifyContent: 'center',
        gap: '1mm 3mm',
        marginTop: '2mm',
      }
    : { flexShrink: 0, textAlign: isEnd ? 'start' : 'end' }
  // The logo is 12mm high beside a name, and 15mm where it is centred or stands alone, each times
  // the business's logo scale. On a solid band it gets a white plate. The parts of the second
  // block drop their top margins when centred, since the gap of that row spaces them.
  return (
    <>
      <header style={box}>
        <div
          style={{
            display: 'flex',
            flexDirection: mode === 'stack' ? 'column' : 'row',
            alignItems: mode === 'stack' && !isCentred ? 'flex-start' : 'center',
            justifyContent: isCentred ? 'center' : undefined,
            gap: '4mm',
          }}
        >
          {settings.logo && mode !== 'name' && (
            <Logo
              src={settings.logo}
              heightMm={(isCentred || mode === 'logo' ? 15 : 12) * logoScaleOf(settings)}
              plate={band?.isSolid}
            />
          )}
          <div>
            {mode !== 'logo' && (
              <div
                style={{
                  color: band && !band.isSolid ? palette.accentInk : undefined,
                  fontWeight: 700,
                  fontSize: px(19),
                  lineHeight: 1.2,
                }}
              >
                {settings.merchantName || title}
              </div>
            )}
            <SellerDetails seller={sellerLines(settings)} fs={(step) => px(13 + step)} soft={soft} />
          </div>
        </div>
        <div style={{ ...about, fontSize: px(12), color: soft }}>
          <div>
            <TitleChip title={title} palette={palette} band={band} size={px(12)} textSize={px(13)} />
          </div>
          {serial && (
            <div style={{ marginTop: isCentred ? 0 : '1.5mm', color: band ? band.text : palette.ink }}>
              <Serial serial={serial} size={px(14)} />
            </div>
          )}
          <div style={{ marginTop: isCentred ? 0 : '0.5mm' }}>{dayOf(props)}</div>
          {extra}
          <CopyTag label={copyLabel} fontSize={px(12)} />
        </div>
      </header>
      <HeadRule palette={palette} above={isCentred ? '3.5mm' : '5mm'} />
    </>
  )
}
