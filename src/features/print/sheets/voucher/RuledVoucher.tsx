/** The voucher of the traditional form: ruled, with room to sign and to stamp. */
import type { CSSProperties, ReactNode } from 'react'

import { MarkImages } from '@/features/print/kit/MarkImages'
import { PairsTable, packPairs } from '@/features/print/kit/pairs'
import { RuledLetterhead, RuledTitleRow, ruledInks } from '@/features/print/kit/ruled'
import { PromoMark, SheetFoot } from '@/features/print/kit/SheetFoot'
import { sheetType } from '@/features/print/kit/sheetType'
import { isRoll } from '@/features/print/page/paper'
import type { VoucherLook } from './voucherLook'
import { type Fact, voucherFacts } from './voucherWords'

const fact = (label: string, value: ReactNode): Fact => ({ label, value })

export function RuledVoucher(look: VoucherLook): ReactNode {
  return isRoll(look.paper) ? <OnRoll {...look} /> : <OnSheet {...look} />
}

function OnRoll({ voucher, settings, paper, k, copyLabel, marks, widthMm }: VoucherLook): ReactNode {
  const { fs } = sheetType(paper, 'normal', k, widthMm)
  const inks = ruledInks(settings, true)
  const facts = voucherFacts(voucher, settings)
  const isWide = paper === '80mm'
  const rule = `0.25mm solid ${inks.rule}`
  const rows: Fact[] = [
    fact('رقم الإيصال', facts.serial),
    fact('التاريخ', facts.day),
    fact(facts.party, facts.name),
    fact('طريقة الدفع', facts.paidBy),
    ...(facts.reason ? [fact('وذلك عن', facts.reason)] : []),
    ...(facts.remaining ? [facts.remaining] : []),
  ]
  return (
    <>
      <RuledLetterhead
        settings={settings}
        inks={inks}
        fs={fs}
        nameDelta={isWide ? 4 : 2}
        nameSmallDelta={isWide ? 2 : 1}
        logoMm={isWide ? 11 : 9}
        logoMaxMm={isWide ? 14 : 12}
        logoMaxWidthMm={isWide ? 56 : 40}
        roll
      />
      <div style={{ marginTop: '2.5mm', textAlign: 'center' }}>
        <span
          style={{
            display: 'inline-block',
            padding: '0.6mm 4mm',
            border: `0.3mm solid ${inks.frame}`,
            fontWeight: 700,
            fontSize: fs(2),
          }}
        >
          {facts.title}
        </span>
        {copyLabel && <div style={{ marginTop: '1mm', fontWeight: 700 }}>{copyLabel}</div>}
      </div>
      <div style={{ marginTop: '3mm', borderTop: rule }}>
        {rows.map(({ label, value }) => (
          <div
            key={label}
            style={{
              display: 'flex',
              flexWrap: 'wrap',
              columnGap: '3mm',
              padding: '0.6mm 0',
              borderBottom: rule,
            }}
          >
            <span style={{ fontSize: fs(-1) }}>{label}</span>
            <b style={{ marginInlineStart: 'auto' }}>{value}</b>
          </div>
        ))}
      </div>
      <div
        style={{
          display: 'flex',
          flexWrap: 'wrap',
          justifyContent: 'space-between',
          marginTop: '2mm',
          padding: '1mm 2mm',
          border: '0.4mm solid #000000',
          fontWeight: 700,
          fontSize: fs(2),
        }}
      >
        <span>المبلغ</span>
        {facts.amount}
      </div>
      <div
        style={{
          marginTop: '2mm',
          padding: '1mm 2mm',
          border: `0.3mm solid ${inks.frame}`,
          fontSize: fs(-0.5),
        }}
      >
        {facts.inWords}
      </div>
      {facts.signers.map((signer) => (
        <div key={signer} style={{ display: 'flex', alignItems: 'flex-end', gap: '2mm', marginTop: '6mm' }}>
          <span style={{ fontSize: fs(-1) }}>{signer}</span>
          <span style={{ flex: 1, borderBottom: '0.3mm solid #000000' }} />
        </div>
      ))}
      <MarkImages
        marks={marks}
        base={14}
        paper={paper}
        style={{ justifyContent: 'center', marginTop: '3mm' }}
      />
      {settings.merchantNote && (
        <div
          style={{
            marginTop: '4mm',
            paddingTop: '1mm',
            borderTop: '0.25mm solid #000000',
            textAlign: 'center',
            fontSize: fs(-1.5),
          }}
        >
          {settings.merchantNote}
        </div>
      )}
      <PromoMark settings={settings} paper={paper} k={k} mono />
    </>
  )
}

function OnSheet({ voucher, settings, paper, k, copyLabel, pad, marks, widthMm }: VoucherLook): ReactNode {
  const { fs, mm, colMm, base } = sheetType(paper, 'normal', k, widthMm)
  const inks = ruledInks(settings, Boolean(pad))
  const facts = voucherFacts(voucher, settings)
  const isA5 = paper === 'a5'
  const isWide = paper.endsWith('landscape')
  const labelMm = isA5 ? 22 : isWide ? 30 : 26
  const one = ({ label, value }: Fact) => ({ label, value, span: 1 })
  const whole = (label: string, value: ReactNode) => ({ label, value, span: 2 })
  const paidBy = one(fact('طريقة الدفع', facts.paidBy))
  const amount = <span style={{ fontSize: fs(isA5 ? 5 : 7), lineHeight: 1.25 }}>{facts.amount}</span>
  const last = [
    ...(isA5 ? [paidBy] : []),
    ...(facts.reason ? [one(fact('وذلك عن', facts.reason))] : []),
    ...(facts.remaining ? [one(facts.remaining)] : []),
  ]
  const rows = [
    [
      one(fact('رقم الإيصال', <span style={{ color: inks.serial }}>{facts.serial}</span>)),
      one(fact('التاريخ', facts.day)),
    ],
    [whole(facts.party, facts.name)],
    // Half of a narrow sheet would break a long amount in two.
    isA5 ? [whole('المبلغ', amount)] : [one(fact('المبلغ', amount)), paidBy],
    [whole('المبلغ كتابةً', <span style={{ fontWeight: 500 }}>{facts.inWords}</span>)],
    ...(last.length > 0 ? [last] : []),
  ]
  const small: CSSProperties = { fontSize: fs(-1.5), color: inks.label }
  return (
    <>
      {!pad && (
        <RuledLetterhead
          settings={settings}
          inks={inks}
          fs={fs}
          nameDelta={isA5 ? 5 : 6}
          nameSmallDelta={isA5 ? 2 : 3}
          logoMm={12}
          logoMaxMm={16}
          logoMaxWidthMm={50}
        />
      )}
      <RuledTitleRow
        title={facts.title}
        copyLabel={copyLabel}
        inks={inks}
        fs={fs}
        titleSize={`${Math.round(base * 140) / 100}px`}
        padX={mm(6)}
        marginTop={pad ? '0' : mm(3)}
      />
      <PairsTable
        rows={packPairs(rows, 2)}
        pairs={2}
        labelWidth={colMm(labelMm)}
        inks={inks}
        fs={fs}
        cellPad={`${mm(1.2)} ${mm(2)}`}
        rowHeight={mm(5.5)}
        rules={pad?.tableRules !== false}
        marginTop={mm(3)}
      />
      <div
        style={{ display: 'grid', gridTemplateColumns: '1fr 1fr 1fr', columnGap: mm(8), marginTop: mm(3) }}
      >
        {[
          { caption: facts.signers[0], own: [] },
          { caption: 'الختم', own: marks.filter(({ kind }) => kind !== 'signature') },
          { caption: facts.signers[1], own: marks.filter(({ kind }) => kind === 'signature') },
        ].map(({ caption, own }) => {
          const height = isWide ? 12 : 16
          return (
            <div key={caption}>
              <div style={{ height: mm(height), overflow: 'hidden' }}>
                <MarkImages
                  marks={own}
                  base={height - 1}
                  paper={paper}
                  style={{ height: '100%', alignItems: 'flex-end', justifyContent: 'center', gap: '2mm' }}
                />
              </div>
              <div style={{ ...small, borderTop: `0.3mm solid ${inks.frame}`, textAlign: 'center' }}>
                {caption}
              </div>
            </div>
          )
        })}
      </div>
      {pad ? (
        <SheetFoot settings={settings} paper={paper} k={k} mono small style={{ marginTop: mm(3) }} />
      ) : (
        <SheetFoot
          settings={settings}
          paper={paper}
          k={k}
          style={{ ...small, marginTop: mm(3), paddingTop: mm(1), borderTop: `0.25mm solid ${inks.rule}` }}
        >
          {settings.merchantNote}
        </SheetFoot>
      )}
    </>
  )
}
