/** What a customer takes home for the device that he leaves: on a roll, or on half a sheet. */
import type { ReactNode } from 'react'

import type { RepairSheetView } from '@/core/repairs/repairSheet'
import { isImei } from '@/core/stock/serials'
import { formatDay } from '@/core/values/days'
import { formatMoney, lineTotal, type MoneyAmount } from '@/core/values/money'
import type { SheetSetting } from '@/features/print/document'
import { pxAt } from '@/features/print/kit/DocHead'
import { N } from '@/features/print/kit/figures'
import { SHEET_SOFT } from '@/features/print/kit/palette'
import { onHalfSheet, SheetFrame } from '@/features/print/kit/SheetFrame'
import { isRoll } from '@/features/print/page/paper'
import { RollArticle, rollOf, rollType } from '@/features/print/sheets/RollArticle'

type ReceiptProps = { sheet: RepairSheetView; setting: SheetSetting }

/**
 * All that Body and Closing need to know about the paper. OnSheet and OnRoll each fill it in, so
 * that the shared parts need not ask about stationery or the width of a roll.
 */
type Look = {
  readonly roll: boolean
  /**
   * Returns a length with its unit, so that the scale of a sheet and that of a roll fit the same
   * place.
   */
  readonly px: (base: number) => string
  readonly soft: string
  /** Between the facts. */
  readonly hair: string
}

/**
 * A row whose value is falsy is dropped before drawing, so a missing fact needs no check in Body.
 * The label doubles as the React key and must be unique within its list.
 */
type Row = readonly [label: string, value: ReactNode]

const BLACK = '#000000'

/**
 * Both ways take the same props and end in the same Body and Closing; they differ in the frame and
 * the Look around them.
 */
export function RepairReceipt(props: ReceiptProps): ReactNode {
  return isRoll(props.setting.paper) ? <OnRoll {...props} /> : <OnSheet {...props} />
}

/**
 * The frame, the scale and Body all use the halved setting, so that their measures agree.
 */
function OnSheet({ sheet, setting }: ReceiptProps): ReactNode {
  const half = onHalfSheet(setting)
  // With stationery the soft text and the hairlines turn black as well.
  const isBlack = Boolean(setting.stationery)
  const px = pxAt(half.k)
  const look = {
    roll: false,
    px,
    soft: isBlack ? BLACK : SHEET_SOFT,
    hair: isBlack ? BLACK : '#c9cfcc',
  }
  return (
    <SheetFrame
      setting={half}
      title="إيصال استلام جهاز"
      serial={sheet.number}
      date={sheet.date}
      closing={<Closing look={look} />}
    >
      {sheet.status !== 'received' && (
        <div style={{ marginTop: '3mm', fontSize: px(12.5), fontWeight: 700 }}>
          الحالة: {sheet.statusLabel}
        </div>
      )}
      <Body sheet={sheet} setting={half} look={look} />
    </SheetFrame>
  )
}

/**
 * There is no SheetFrame on a roll, so the copy label, the merchant's details, the ticket number
 * and the date are written out here. Closing follows Body directly, where the sheet hands it to
 * its frame.
 */
function OnRoll({ sheet, setting }: ReceiptProps): ReactNode {
  const { settings, copyLabel } = setting
  const paper = rollOf(setting.paper)
  const size = rollType(paper, { narrow: 0.85, smallest: 11 })
  // The scale of a roll yields a bare number; the unit is added to suit Look.
  const px = (base: number) => `${size(base)}px`
  const look = { roll: true, px, soft: BLACK, hair: BLACK }
  return (
    <RollArticle
      name="repair-receipt"
      settings={settings}
      paper={paper}
      style={{ fontSize: px(13), lineHeight: 1.4 }}
    >
      {copyLabel && (
        <div style={{ marginBottom: '1mm', fontSize: px(11), textAlign: 'center' }}>{copyLabel}</div>
      )}
      <div style={{ textAlign: 'center' }}>
        <b style={{ fontSize: px(16) }}>{settings.merchantName}</b>
        {settings.merchantPhone && (
          <div style={{ fontSize: px(12) }}>
            <N>{settings.merchantPhone}</N>
          </div>
        )}
        {settings.merchantAddress && <div style={{ fontSize: px(11.5) }}>{settings.merchantAddress}</div>}
      </div>
      <div
        style={{
          display: 'flex',
          justifyContent: 'space-between',
          gap: '2mm',
          marginTop: '2mm',
          paddingBottom: '1.5mm',
          borderBottom: `1px solid ${BLACK}`,
        }}
      >
        <b style={{ fontSize: px(15) }}>إيصال استلام جهاز للصيانة</b>
        <div style={{ flexShrink: 0, maxWidth: '60%', textAlign: 'end' }}>
          <div style={{ fontSize: px(11) }}>رقم التذكرة</div>
          <div style={{ fontSize: px(24), fontWeight: 700, lineHeight: 1.1 }}>
            <N>{sheet.number}</N>
          </div>
        </div>
      </div>
      <div style={{ marginTop: '1mm', fontSize: px(11.5) }}>
        تاريخ الاستلام: <N>{formatDay(sheet.date, settings.dateFormat)}</N>
        {sheet.status !== 'received' && ` · الحالة: ${sheet.statusLabel}`}
      </div>
      <Body sheet={sheet} setting={setting} look={look} />
      <Closing look={look} />
    </RollArticle>
  )
}

/**
 * Lists the facts in the order in which they are printed, including the empty ones, and sifts them
 * at the end.
 */
function factsOf(sheet: RepairSheetView): Row[] {
  const { customerPhone, serial, serial2, accessories } = sheet
  // A second serial makes the first one 'IMEI 1' without testing it. A lone serial is called IMEI
  // if isImei accepts it, and otherwise a serial number. With no serial the name is still chosen,
  // but its row falls away.
  const serialName = serial2 ? 'IMEI 1' : serial && isImei(serial) ? 'IMEI' : 'الرقم التسلسلي'
  const facts: Row[] = [
    ['الزبون', sheet.customerName],
    ['الهاتف', customerPhone && <N>{customerPhone}</N>],
    ['الجهاز', sheet.device],
    [serialName, serial && <N>{serial}</N>],
    ['IMEI 2', serial2 && <N>{serial2}</N>],
    ['العطل', sheet.fault],
    ['المرفقات', accessories.join('، ')],
    ['حالة الجهاز', sheet.condition],
  ]
  // Drops missing values and empty texts. An empty list of accessories joins to an empty text and
  // so goes too.
  return facts.filter(([, value]) => value)
}

function moneyOf({ estimate, deposit, promisedOn }: RepairSheetView, { settings }: SheetSetting): Row[] {
  const written = (amount: MoneyAmount) => (
    <>
      <N>{formatMoney(amount, settings.decimals)}</N> {settings.currencySymbol}
    </>
  )
  // The amounts are tested before they are written, since a React element is truthy even around a
  // 0 and would pass the filter below. An estimate or deposit of 0 thus gets no row.
  const rows: Row[] = [
    ['التكلفة التقديرية', estimate ? written(estimate) : undefined],
    ['العربون المدفوع', deposit ? written(deposit) : undefined],
    ['موعد التسليم المتوقع', promisedOn && <N>{formatDay(promisedOn, settings.dateFormat)}</N>],
  ]
  return rows.filter(([, value]) => value)
}

/**
 * The part that sheet and roll share: facts, parts and labour, money, and the terms.
 */
function Body({ sheet, setting, look }: ReceiptProps & { look: Look }): ReactNode {
  const { roll, px, soft, hair } = look
  // The same decimals go into working out a line's total and into writing it.
  const { decimals } = setting.settings
  // Worked out ahead of the markup because its length decides whether the framed box is drawn; an
  // empty frame would be left otherwise.
  const money = moneyOf(sheet, setting)
  const cell = { padding: '1mm 0', borderBottom: `0.25mm dashed ${hair}`, verticalAlign: 'top' } as const
  // Amounts neither shrink nor wrap, so a long name beside them breaks instead.
  const amount = { flexShrink: 0, whiteSpace: 'nowrap' } as const
  const row = { display: 'flex', justifyContent: 'space-between', gap: '2mm' } as const
  // The fixed layout holds the label column to its share, 28% on a roll and 26% on a sheet, and
  // long values break within theirs. A quantity is written after the name unless it is 1: 3 gives
  // × 3.
  return (
    <>
      <table style={{ width: '100%', marginTop: '2mm', borderCollapse: 'collapse', tableLayout: 'fixed' }}>
        <tbody>
          {factsOf(sheet).map(([label, value]) => (
            <tr key={label}>
              <td
                style={{
                  ...cell,
                  paddingInlineEnd: '1mm',
                  width: roll ? '28%' : '26%',
                  color: soft,
                  fontSize: px(12),
                }}
              >
                {label}
              </td>
              <td style={{ ...cell, fontSize: px(13), fontWeight: 700, overflowWrap: 'anywhere' }}>
                {value}
              </td>
            </tr>
          ))}
        </tbody>
      </table>
      {sheet.lines.length > 0 && (
        <div style={{ marginTop: '2mm', fontSize: px(12.5) }}>
          <b>القطع والمصنعية</b>
          {sheet.lines.map(({ name, qty, unitPrice }, at) => (
            <div key={String(at)} data-nobreak style={{ ...row, padding: '0.6mm 0' }}>
              <span style={{ minWidth: 0, overflowWrap: 'anywhere' }}>
                {name}
                {qty !== 1 && (
                  <>
                    {' × '}
                    <N>{qty}</N>
                  </>
                )}
              </span>
              <span style={amount}>
                <N>{formatMoney(lineTotal(unitPrice, qty, decimals), decimals)}</N>
              </span>
            </div>
          ))}
        </div>
      )}
      {money.length > 0 && (
        <div
          data-nobreak
          style={{ marginTop: '2mm', padding: '1.5mm 2mm', border: `1px solid ${BLACK}`, fontSize: px(13) }}
        >
          {money.map(([label, value]) => (
            <div key={label} style={{ ...row, padding: '0.4mm 0' }}>
              <span>{label}</span>
              <b style={amount}>{value}</b>
            </div>
          ))}
        </div>
      )}
      <div style={{ marginTop: '2.5mm', fontSize: px(11.5), lineHeight: 1.5 }}>
        يُرجى إحضار هذا الإيصال عند استلام الجهاز. التكلفة التقديرية قابلة للتغيير بعد الفحص، ويُبلَّغ الزبون قبل
        أي إصلاح إضافي.
      </div>
    </>
  )
}

/**
 * The padding above the two lines is the room for signing, 6mm on a roll and 10mm on a sheet. Both
 * signatures sit in one block marked against breaking, so that they stay together.
 */
function Closing({ look: { roll, px } }: { look: Look }): ReactNode {
  return (
    <div
      data-nobreak
      style={{ display: 'flex', gap: '4mm', paddingTop: roll ? '6mm' : '10mm', fontSize: px(11.5) }}
    >
      {['توقيع الزبون', 'المستلم'].map((who) => (
        <div
          key={who}
          style={{ flex: '1 1 0', paddingTop: '1mm', borderTop: `0.3mm solid ${BLACK}`, textAlign: 'center' }}
        >
          {who}
        </div>
      ))}
    </div>
  )
}
