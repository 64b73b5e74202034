/** A lease on paper: who rents what, for how long and how much, and when each payment falls due. */
import type { ReactNode } from 'react'

import {
  LEASE_SHEET_TITLE,
  type LeaseSheet as LeaseSheetView,
  unitDescription,
} from '@/core/rentals/leaseSheet'
import { counted, NOUNS } from '@/core/values/counted'
import { formatDay, type IsoDay } from '@/core/values/days'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import type { DocumentKind, PrintMark, SheetSetting } from '@/features/print/document'
import { pxAt } from '@/features/print/kit/DocHead'
import { N } from '@/features/print/kit/figures'
import { Joined } from '@/features/print/kit/identity'
import { Particulars } from '@/features/print/kit/Particulars'
import { SheetFrame } from '@/features/print/kit/SheetFrame'
import { figureCell, SheetTable, tableCell } from '@/features/print/kit/SheetTable'
import { Signatures } from '@/features/print/kit/Signatures'

/**
 * The view's type is imported under another name because the component below is itself called
 * LeaseSheet.
 */
type LeaseDoc = { readonly sheet: LeaseSheetView; readonly marks?: readonly PrintMark[] }

export const LEASE: DocumentKind<LeaseDoc> = {
  paperFor: () => 'a4',
  copyLabels: () => ['نسخة المستأجر', 'نسخة المالك'],
  // Empty names are filtered out before the joining, so a lease without a unit name gets no double
  // space in its title.
  title: ({ sheet }) => [LEASE_SHEET_TITLE, sheet.unitName, sheet.tenantName].filter(Boolean).join(' '),
  isNumbered: true,
  draw: (doc, setting) => <LeaseSheet {...doc} setting={setting} />,
}

/**
 * Lays out the parties and the unit, then the terms, the payments, the renewals and the note.
 * Length, rent and amount per payment are taken from the view as they are; none is worked out
 * again from the dates.
 */
function LeaseSheet({ sheet, marks, setting }: LeaseDoc & { setting: SheetSetting }): ReactNode {
  const { settings, k } = setting
  const px = pxAt(k)
  const day = (text: IsoDay) => <N>{formatDay(text, settings.dateFormat)}</N>
  // Puts the currency after the amount. The table of payments does without this and prints bare
  // numbers under its caption.
  const money = (amount: MoneyAmount) => (
    <>
      <N>{formatMoney(amount, settings.decimals)}</N> {settings.currencySymbol}
    </>
  )
  // The end of the term is endedOn where it is set and endOn otherwise: a lease agreed to 31
  // December but ended on 30 June shows 30 June. A yearly increase or an agreed deposit of 0 is
  // put into words as none, while the deposit held is printed even at 0. Renewals are keyed by
  // their day, so two on one day would clash.
  return (
    <SheetFrame
      setting={setting}
      title={LEASE_SHEET_TITLE}
      closing={
        <Signatures
          setting={setting}
          marks={marks}
          blocks={[['المؤجر'], ['المستأجر']]}
          lines={['التوقيع: .....................']}
        />
      }
    >
      <Particulars
        setting={setting}
        items={[
          ['المستأجر', sheet.tenantName],
          ['الهاتف', sheet.tenantPhone && <N>{sheet.tenantPhone}</N>],
          ['الوحدة', <Joined key="unit" parts={[sheet.unitName, sheet.propertyName]} by="، " />],
          ['وصفها', unitDescription(sheet)],
          ['العنوان', sheet.address],
        ]}
      />
      <Particulars
        setting={setting}
        columns={4}
        items={[
          ['من', day(sheet.startOn)],
          ['إلى', day(sheet.endedOn ?? sheet.endOn)],
          ['مدة العقد', counted(sheet.months, NOUNS.month)],
          ['الإيجار الشهري', money(sheet.monthly)],
          ['موعد الدفع', sheet.everyLabel],
          ['الإيجار كل مرة', money(sheet.perPayment)],
          ['مهلة السداد', counted(sheet.graceDays, NOUNS.day)],
          ['الزيادة السنوية', sheet.increasePct ? `${sheet.increasePct}%` : 'لا توجد'],
          ['التأمين المتفق عليه', sheet.deposit ? money(sheet.deposit) : 'لا يوجد'],
          ['التأمين المحفوظ', money(sheet.depositHeld)],
        ]}
      />
      <Periods sheet={sheet} setting={setting} />
      {sheet.renewals.map(({ on, toEnd, rent }) => (
        <div key={on} data-nobreak style={{ marginTop: '2mm', fontSize: px(12) }}>
          تجديد {day(on)} إلى {day(toEnd)}: <b>{money(rent)}</b> شهريًا
        </div>
      ))}
      {sheet.note && (
        <div style={{ marginTop: '3mm', fontSize: px(12), overflowWrap: 'anywhere' }}>{sheet.note}</div>
      )}
    </SheetFrame>
  )
}

/**
 * One row for each payment period, in the order of the view. The index counts from 0 and serves as
 * the key; the paper shows it from 1, so index 0 is printed as 1.
 */
function Periods({
  sheet: { periods },
  setting,
}: {
  sheet: LeaseSheetView
  setting: SheetSetting
}): ReactNode {
  const { settings } = setting
  const cell = tableCell(setting)
  const day = (text: IsoDay) => <N>{formatDay(text, settings.dateFormat)}</N>
  // Without periods there is no table at all, as otherwise its captions would stand over nothing.
  if (periods.length === 0) return null
  return (
    <SheetTable setting={setting} columns={[['#', 12], ['من'], ['إلى'], ['الإيجار', 40, 'end']]}>
      {periods.map(({ index, start, end, amount }) => (
        <tr key={index}>
          <td style={cell}>
            <N>{index + 1}</N>
          </td>
          <td style={cell}>{day(start)}</td>
          <td style={cell}>{day(end)}</td>
          <td style={{ ...figureCell(setting), fontWeight: 700 }}>
            <N>{formatMoney(amount, settings.decimals)}</N>
          </td>
        </tr>
      ))}
    </SheetTable>
  )
}
