/** The voucher of every layout but the ruled form: labelled lines over dots, as on a printed receipt book. */
import type { CSSProperties, ReactNode } from 'react'

import { letterheadOf, logoScaleOf, type Paper } from '@/core/settings/documentDesign'
import { roundTo } from '@/core/values/numbers'
import { CopyTag } from '@/features/print/kit/CopyTag'
import { N } from '@/features/print/kit/figures'
import { sellerLines } from '@/features/print/kit/identity'
import { MarkImages } from '@/features/print/kit/MarkImages'
import { markBaseMm } from '@/features/print/kit/marks'
import { Logo, NAMELESS, SellerDetails } from '@/features/print/kit/Seller'
import { PromoMark, SheetFoot } from '@/features/print/kit/SheetFoot'
import { isRoll } from '@/features/print/page/paper'
import type { VoucherLook } from './voucherLook'
import { voucherFacts } from './voucherWords'

type Units = (units: number) => string

/** A unit is a millimetre on A4. Rolls stay readable. */
const UNIT_MM: Readonly<Record<Paper, number>> = {
  a4: 1,
  'a4-landscape': 1.05,
  a5: 0.88,
  'a5-landscape': 1,
  '80mm': 0.78,
  '58mm': 0.72,
}

const INKS = { ink: '#12211b', soft: '#5d6b64', dots: '#b9c4be' }
const BLACK = { ink: '#000000', soft: '#000000', dots: '#000000' }

type DottedRowProps = { label: string; value: ReactNode; u: Units; mono: boolean }

export function DottedRow({ label, value, u, mono }: DottedRowProps): ReactNode {
  const { ink, soft, dots } = mono ? BLACK : INKS
  return (
    <div
      style={{
        display: 'flex',
        flexWrap: 'wrap',
        alignItems: 'baseline',
        columnGap: u(3),
        marginTop: u(2.4),
      }}
    >
      <span style={{ fontWeight: 700, fontSize: u(3.6), color: soft, whiteSpace: 'nowrap' }}>{label}</span>
      <span
        style={{
          flex: 1,
          paddingBottom: u(1),
          borderBottom: `${u(0.4)} dotted ${dots}`,
          fontWeight: 700,
          fontSize: u(4),
          color: ink,
        }}
      >
        {value}
      </span>
    </div>
  )
}

export function OpenVoucher(look: VoucherLook): ReactNode {
  const { voucher, settings, paper, pad, k, mono, copyLabel, palette, marks } = look
  const u: Units = (units) => `${roundTo(units * UNIT_MM[paper] * k, 2)}mm`
  const facts = voucherFacts(voucher, settings)
  const roll = isRoll(paper)
  const row = { u, mono }
  const place = { u, ink: palette.ink }
  // A line of their own would not fit on half a sheet.
  const between = !roll && marks.length > 0
  const stamps = (
    <MarkImages
      marks={marks}
      base={markBaseMm(paper, 'footer-center')}
      paper={paper}
      style={{ justifyContent: 'center', marginTop: between ? undefined : u(3) }}
    />
  )
  const head: CSSProperties = roll
    ? { textAlign: 'center' }
    : { display: 'flex', alignItems: 'flex-start', justifyContent: 'space-between', gap: u(6) }
  return (
    <>
      <header style={{ ...head, paddingBottom: u(3), borderBottom: `${u(0.6)} solid ${palette.accent}` }}>
        {!pad && <Shop look={look} u={u} />}
        <div style={{ textAlign: roll ? 'center' : 'end', marginTop: roll ? u(2) : undefined }}>
          <div style={{ fontWeight: 700, fontSize: u(5), color: palette.accentInk }}>{facts.title}</div>
          <div style={{ fontSize: u(3.8) }}>
            {voucher.serial && (
              <>
                <b>
                  <N>#{voucher.serial}</N>
                </b>
                {' · '}
              </>
            )}
            {facts.day}
          </div>
          <CopyTag label={copyLabel} fontSize={u(3)} mono={mono} />
        </div>
      </header>
      <div
        style={{
          marginTop: u(4),
          padding: `${u(2)} ${u(4)}`,
          border: `${u(0.5)} solid ${palette.accent}`,
          borderRadius: u(2),
          textAlign: 'center',
          fontWeight: 700,
          fontSize: u(6.5),
        }}
      >
        {facts.amount}
      </div>
      <DottedRow {...row} label={facts.party} value={facts.name} />
      <DottedRow {...row} label="المبلغ كتابةً" value={facts.inWords} />
      <DottedRow {...row} label="طريقة الدفع" value={facts.paidBy} />
      {facts.reason && <DottedRow {...row} label="وذلك عن" value={facts.reason} />}
      {facts.remaining && <DottedRow {...row} {...facts.remaining} />}
      <div
        style={{
          display: 'grid',
          gridTemplateColumns: between ? 'minmax(25%, 1fr) auto minmax(25%, 1fr)' : '1fr 1fr',
          alignItems: between ? 'end' : undefined,
          columnGap: u(between ? 6 : 12),
          marginTop: u(4),
          textAlign: 'center',
          fontSize: u(3.2),
          color: mono ? BLACK.soft : INKS.soft,
        }}
      >
        <Signer {...place} caption={facts.signers[0]} />
        {between && stamps}
        <Signer {...place} caption={facts.signers[1]} />
      </div>
      {!between && stamps}
      <VoucherFoot look={look} fontSize={u(3)} marginTop={u(4)} />
    </>
  )
}

function Signer({ caption, u, ink }: { caption: string; u: Units; ink: string }): ReactNode {
  return (
    <div style={{ marginTop: u(10), borderTop: `${u(0.3)} solid ${ink}`, paddingTop: u(1) }}>{caption}</div>
  )
}

function Shop({ look: { settings, paper, mono }, u }: { look: VoucherLook; u: Units }): ReactNode {
  const roll = isRoll(paper)
  const mode = letterheadOf(settings)
  return (
    <div style={roll ? undefined : { display: 'flex', alignItems: 'center', gap: u(4) }}>
      {settings.logo && mode !== 'name' && (
        <Logo src={settings.logo} heightMm={(roll ? 11 : 14) * logoScaleOf(settings)} centre={roll} />
      )}
      <div>
        {mode !== 'logo' && (
          <div style={{ fontWeight: 700, fontSize: u(5.6), lineHeight: 1.25 }}>
            {settings.merchantName || NAMELESS}
          </div>
        )}
        <SellerDetails
          seller={sellerLines(settings, { roll })}
          fs={(step) => u(3.4 + step * 0.25)}
          soft={mono ? BLACK.soft : INKS.soft}
        />
      </div>
    </div>
  )
}

type FootProps = { look: VoucherLook; fontSize: string; marginTop: string }

function VoucherFoot({ look, fontSize, marginTop }: FootProps): ReactNode {
  const { settings, paper, pad, k, mono } = look
  const note = settings.merchantNote
  if (pad) return <SheetFoot settings={settings} paper={paper} k={k} mono small style={{ marginTop }} />
  if (!isRoll(paper))
    return (
      <SheetFoot settings={settings} paper={paper} k={k} mono={mono} style={{ marginTop, fontSize }}>
        {note}
      </SheetFoot>
    )
  return (
    <>
      {note && <div style={{ marginTop, textAlign: 'center', fontSize }}>{note}</div>}
      <PromoMark settings={settings} paper={paper} k={k} mono />
    </>
  )
}
