/** The head of every sheet but the invoice's and the voucher's, in the shape that the business's layout gives it. */
import type { CSSProperties, ReactNode } from 'react'

import { letterheadOf, logoScaleOf, type PaperPad } from '@/core/settings/documentDesign'
import type { BusinessSettings } from '@/core/settings/settings'
import { formatDay, type IsoDay } from '@/core/values/days'
import { roundTo } from '@/core/values/numbers'
import { CopyTag } from './CopyTag'
import { N } from './figures'
import { sellerLines } from './identity'
import { LAYOUTS } from './layouts'
import { bandInks, SHEET_SOFT, type SheetPalette } from './palette'
import { RuledLetterhead, RuledTitleRow, ruledInks } from './ruled'
import { Logo, SellerDetails } from './Seller'

type DocHeadProps = {
  settings: BusinessSettings
  palette: SheetPalette
  title: string
  serial?: string | number
  date?: IsoDay
  /** Placed last beside the title. */
  extra?: ReactNode
  /** The sheet's padding, over which a band runs to the edge. */
  pad?: string
  k?: number
  stationery?: PaperPad
  copyLabel?: string
}

/** Gives a CSS length for a size in pixels. */
export function pxAt(k: number): (size: number) => string {
  return (size) => `${roundTo(size * k, 2)}px`
}

export function DocHead(props: DocHeadProps): ReactNode {
  if (props.stationery) return <PadHead {...props} />
  return LAYOUTS[props.palette.design].head === 'frame' ? <FormHead {...props} /> : <OpenHead {...props} />
}

function Serial({ serial, size }: { serial?: string | number; size: string }): ReactNode {
  return serial ? (
    <b style={{ fontSize: size }}>
      <N>#{serial}</N>
    </b>
  ) : null
}

const dayOf = ({ date, settings }: DocHeadProps) => date && <N>{formatDay(date, settings.dateFormat)}</N>

/** The paper carries the letterhead already. */
function PadHead(props: DocHeadProps): ReactNode {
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

function FormHead(props: DocHeadProps): ReactNode {
  const { settings, title, serial, extra, copyLabel, k = 1 } = props
  const px = pxAt(k)
  const inks = ruledInks(settings, false)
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

function OpenHead(props: DocHeadProps): ReactNode {
  const { settings, palette, title, serial, extra, copyLabel, pad = '6mm', k = 1 } = props
  const px = pxAt(k)
  const layout = LAYOUTS[palette.design]
  const mode = letterheadOf(settings)
  const isCentred = settings.logoPosition === 'center'
  const isEnd = settings.logoPosition === 'end'
  const band = bandInks(palette)
  const soft = band ? band.soft : SHEET_SOFT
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
    ...(layout.head === 'box' && {
      border: `0.4mm solid ${palette.accent}`,
      borderRadius: '1.5mm',
      padding: '3mm',
    }),
  }
  const chip: CSSProperties = {
    display: 'inline-block',
    padding: '1mm 2.5mm',
    borderRadius: '1.5mm',
    background: band?.isSolid ? 'rgba(255,255,255,.18)' : palette.accent,
    color: palette.onAccent,
    fontWeight: 700,
    fontSize: px(12),
  }
  const rule = layout.head === 'stripe' ? { height: '1.2mm', ink: 'accent' } : layout.rule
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
              <div style={{ fontWeight: 700, fontSize: px(19), lineHeight: 1.2 }}>
                {settings.merchantName || title}
              </div>
            )}
            <SellerDetails seller={sellerLines(settings)} fs={(step) => px(13 + step)} soft={soft} />
          </div>
        </div>
        <div
          style={{
            flexShrink: 0,
            marginTop: isCentred ? '2mm' : undefined,
            textAlign: isCentred ? 'center' : isEnd ? 'start' : 'end',
            fontSize: px(12),
            color: soft,
          }}
        >
          <div>
            <span style={chip}>{title}</span>
          </div>
          <div style={{ marginTop: '1.5mm', color: band ? band.text : palette.ink }}>
            <Serial serial={serial} size={px(14)} />
          </div>
          <div>{dayOf(props)}</div>
          {extra}
          <CopyTag label={copyLabel} fontSize={px(12)} />
        </div>
      </header>
      {rule && (
        <div
          style={{
            height: rule.height,
            marginTop: isCentred ? '3.5mm' : '5mm',
            borderRadius: '1mm',
            background: rule.ink === 'line' ? '#cfd8d3' : palette.accent,
          }}
        />
      )}
    </>
  )
}
