/** Every move of a staff custody with the balance after it, and what was spent on each project. */
import type { ReactNode } from 'react'

import { custodyBalanceLine } from '@/core/projects/site/custody'
import type { CustodyStatementRow, CustodyStatementView } from '@/core/projects/site/custodySheets'
import { formatDay, type IsoDay } from '@/core/values/days'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import type { DocumentKind, SheetSetting } from '@/features/print/document'
import { pxAt } from '@/features/print/kit/DocHead'
import { N } from '@/features/print/kit/figures'
import { LAYOUTS } from '@/features/print/kit/layouts'
import { Particulars } from '@/features/print/kit/Particulars'
import { docPalette, softInk } from '@/features/print/kit/palette'
import { SheetFrame } from '@/features/print/kit/SheetFrame'
import { figureCell, SheetTable, tableCell } from '@/features/print/kit/SheetTable'
import { Signatures } from '@/features/print/kit/Signatures'
import { TotalLine } from '@/features/print/kit/TotalLine'

type CustodyStatementDoc = { readonly sheet: CustodyStatementView }

export const CUSTODY_STATEMENT: DocumentKind<CustodyStatementDoc> = {
  // The paper asked for is ignored: the table has six columns, and five of them take fixed widths.
  paperFor: () => 'a4',
  copyLabels: () => ['نسخة صاحب العهدة', 'نسخة المحل'],
  title: ({ sheet }) => `كشف عهدة ${sheet.holderName}`.trim(),
  isNumbered: true,
  draw: ({ sheet }, setting) => <CustodyStatementSheet sheet={sheet} setting={setting} />,
}

type SheetProps = CustodyStatementDoc & { setting: SheetSetting }

/**
 * Puts the particulars and the moves in the frame's body, the summary in its ending and the
 * signatures in its closing. All figures come ready in the sheet; nothing is added up here.
 */
function CustodyStatementSheet({ sheet, setting }: SheetProps): ReactNode {
  const { settings, k } = setting
  const px = pxAt(k)
  const soft = softInk(setting)
  const day = (text: IsoDay) => <N>{formatDay(text, settings.dateFormat)}</N>
  // The date in the head is the closing day if one was chosen, else that of the last move, else
  // the day the custody was opened. The middle case relies on the lines being in order of date,
  // with the newest last. Without a closing day the title also says that the statement runs up to
  // its date.
  return (
    <SheetFrame
      setting={setting}
      title={sheet.to ? 'كشف عهدة الموظف' : 'كشف عهدة الموظف حتى تاريخه'}
      date={sheet.to ?? sheet.lines.at(-1)?.date ?? sheet.openedAt}
      ending={<Summary sheet={sheet} setting={setting} />}
      closing={
        <Signatures
          setting={setting}
          blocks={[['صاحب العهدة'], ['المحاسب'], ['المعتمد']]}
          lines={['التوقيع: .....................']}
        />
      }
    >
      <Particulars
        setting={setting}
        columns={4}
        items={[
          ['صاحب العهدة', sheet.holderName],
          ['الصفة', sheet.title],
          ['فُتحت في', day(sheet.openedAt)],
          ['حتى تاريخ', sheet.to && day(sheet.to)],
        ]}
      />
      <Moves rows={sheet.lines} setting={setting} />
      <div style={{ marginTop: '1.5mm', color: soft, fontSize: px(10.5) }}>
        الرصيد بين قوسين: صرف أكثر مما أُعطي، والفرق له على الشركة.
      </div>
    </SheetFrame>
  )
}

/**
 * Draws one row for each move, in the order received. With no moves it draws a single row with a
 * message, whose colSpan of 6 must follow the number of columns.
 */
function Moves({
  rows,
  setting,
}: {
  /**
   * Each row brings its own balance, which is printed as it stands. Sorting or filtering the rows
   * here would leave a balance column that no longer follows from the moves above it.
   */
  rows: readonly CustodyStatementRow[]
  setting: SheetSetting
}): ReactNode {
  const { settings } = setting
  const soft = softInk(setting)
  const cell = tableCell(setting)
  const figure = figureCell(setting)
  // Expects the sign to be dealt with by the caller. A balance of -250 is negated first and set in
  // brackets, as (250) with the decimals of the settings, and the note under the table tells the
  // reader what the brackets mean. A zero received or paid is left as an empty cell, so each move
  // shows only the side it touched.
  const written = (amount: MoneyAmount) => formatMoney(amount, settings.decimals)
  return (
    <SheetTable
      setting={setting}
      columns={[
        ['التاريخ', 22],
        ['البيان'],
        ['المشروع', 34],
        ['وارد للعهدة', 24, 'end'],
        ['صادر منها', 24, 'end'],
        ['الرصيد', 26, 'end'],
      ]}
    >
      {rows.length === 0 && (
        <tr>
          <td colSpan={6} style={{ ...cell, color: soft }}>
            لا حركات في هذه العهدة بعد.
          </td>
        </tr>
      )}
      {rows.map(({ id, date, kind, label, number, project, received, paid, balance }) => (
        <tr key={id}>
          <td style={{ ...cell, whiteSpace: 'nowrap' }}>
            <N>{formatDay(date, settings.dateFormat)}</N>
          </td>
          <td style={{ ...cell, fontWeight: kind === 'spend' ? 400 : 600 }}>
            {label}
            {number && (
              <span style={{ color: soft }}>
                {' · سند '}
                <N>{number}</N>
              </span>
            )}
          </td>
          <td style={cell}>{project}</td>
          <td style={figure}>{received !== 0 && <N>{written(received)}</N>}</td>
          <td style={figure}>{paid !== 0 && <N>{written(paid)}</N>}</td>
          <td style={{ ...figure, fontWeight: 700 }}>
            <N>{balance < 0 ? `(${written(-balance)})` : written(balance)}</N>
          </td>
        </tr>
      ))}
    </SheetTable>
  )
}

/**
 * Sets the spending by project beside a box with the totals. The box reads fed, spent, returned
 * and balance from the sheet separately, so whoever builds the view must make them agree. The
 * whole block is marked against page breaks, to keep the balance with the figures that explain it.
 */
function Summary({ sheet, setting }: SheetProps): ReactNode {
  const { settings, k, stationery } = setting
  const { decimals, currencySymbol: symbol } = settings
  const px = pxAt(k)
  // On pre-printed stationery the palette and the total lines are both told to do without colour.
  // The two must get the same value, or the box and its figures would differ.
  const mono = Boolean(stationery)
  const palette = docPalette(settings, undefined, mono)
  // A design with a framed head gets square corners here too, except on stationery, where the
  // design's own head does not count.
  const isForm = LAYOUTS[palette.design].head === 'frame' && !mono
  // Shared by all the total lines, so that project sums and box totals have the same decimals,
  // symbol and scale.
  const line = { decimals, symbol, k, mono }
  // The box grows with the type scale, but only up to 1.2, so that the projects beside it keep
  // their room: a k of 1 gives 70 mm, and a k of 1.5 gives 84 mm. Rounding is to a tenth of a
  // millimetre. The projects are keyed by place, since two of them may share a name.
  return (
    <div data-nobreak style={{ display: 'flex', alignItems: 'flex-start', gap: '6mm', marginTop: '4mm' }}>
      <div style={{ flex: '1 1 0', minWidth: 0 }}>
        <b style={{ fontSize: px(12.5) }}>الصرف حسب المشروع</b>
        {sheet.byProject.length === 0 && (
          <div style={{ color: softInk(setting), fontSize: px(12) }}>لا صرف بعد.</div>
        )}
        {sheet.byProject.map(({ name, amount }, at) => (
          <TotalLine key={String(at)} {...line} label={name} value={amount} />
        ))}
      </div>
      <div
        style={{
          flex: '0 0 auto',
          width: `${Math.round(Math.min(k, 1.2) * 700) / 10}mm`,
          boxSizing: 'border-box',
          padding: '2mm 3mm',
          border: `0.4mm solid ${palette.accent}`,
          borderRadius: isForm ? 0 : '1.5mm',
        }}
      >
        <TotalLine {...line} label="أُعطي من الشركة" value={sheet.fed} />
        <TotalLine {...line} label="صُرف" value={sheet.spent} />
        <TotalLine {...line} label="أُرجع للشركة" value={sheet.returned} />
        <div style={{ paddingTop: '1mm', fontSize: px(13.5), fontWeight: 800 }}>
          {custodyBalanceLine(sheet.balance, decimals)}
          {sheet.balance !== 0 && ` ${symbol}`}
        </div>
      </div>
    </div>
  )
}
