/** A final invoice: the goods of all that it gathers, and what goes forward. */
import type { ReactNode } from 'react'

import {
  type AccountClosing,
  accountBeyond,
  closingTitle,
  isSettled,
  paidLabel,
  settledLabel,
} from '@/core/parties/closing'
import type { Consolidation } from '@/core/parties/consolidation'
import { numberInSeries } from '@/core/sales/documentNumbers'
import { measuresInOrder } from '@/core/values/arabicText'
import { formatDay, type IsoDay } from '@/core/values/days'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import type { DocumentKind, PrintMark, SheetSetting } from '@/features/print/document'
import { pxAt } from '@/features/print/kit/DocHead'
import { Amount, columnPlaces, N } from '@/features/print/kit/figures'
import { unitOf } from '@/features/print/kit/itemLines'
import { SHEET_HAIR, softInk } from '@/features/print/kit/palette'
import { SheetFrame } from '@/features/print/kit/SheetFrame'
import { SheetTable, tableCell } from '@/features/print/kit/SheetTable'
import { Stamps } from '@/features/print/kit/Signatures'
import { TotalLine } from '@/features/print/kit/TotalLine'

/**
 * The consolidation feeds the table of goods and the rows feed the list of documents. The two are
 * drawn independently, so the caller must build them from the same documents.
 */
export type ClosingDoc = {
  readonly closing: AccountClosing
  readonly consolidation: Consolidation
  readonly rows: readonly GatheredRow[]
  readonly projectName?: string
  readonly marks?: readonly PrintMark[]
}

/**
 * The total is printed as it comes, with no sign added for a return; the word before the number
 * tells the two kinds apart.
 */
type GatheredRow = {
  readonly id: string
  readonly kind: 'sale' | 'return'
  readonly number: string
  readonly date: IsoDay
  readonly total: MoneyAmount
}

/** So many of the gathered documents stand beside the sums. Those before them may fill any number of pages. */
const BESIDE_SUMS = 8

/**
 * Also the width left free beside the earlier documents, together with the gap of 8mm, so that
 * both parts of the list are equally wide and read as one.
 */
const SUMS_WIDTH = '80mm'

/**
 * Undefined without a serial, which the title then leaves out.
 */
const serialOf = ({ serial, series }: AccountClosing) => (serial ? numberInSeries(serial, series) : undefined)

export const CLOSING: DocumentKind<ClosingDoc> = {
  paperFor: () => 'a4',
  copyLabels: ({ closing }) => [closing.party === 'supplier' ? 'نسخة المورّد' : 'نسخة الزبون', 'نسخة المحل'],
  // Title and serial are joined after dropping what is missing, so a closing without a serial has
  // no trailing space.
  title: ({ closing }) => [closingTitle(closing), serialOf(closing)].filter(Boolean).join(' '),
  isNumbered: true,
  draw: (doc, setting) => <ClosingSheet {...doc} setting={setting} />,
}

/**
 * The list of documents is split so that its end stands beside the sums. Of 11 rows the first 3 go
 * into the body and the last 8 into the ending; with 8 or fewer the body has no list and the
 * ending shows them all. Both slices use the same limit, so no row is lost or printed twice. When
 * the list is split, the ending drops its top margin so that the rows run on without a gap.
 */
export function ClosingSheet(props: ClosingDoc & { setting: SheetSetting }): ReactNode {
  const { closing, consolidation, rows, projectName, marks, setting } = props
  const { settings, k, stationery } = setting
  const px = pxAt(k)
  // Stationery in the setting turns the total lines to mono.
  const mono = Boolean(stationery)
  const soft = softInk(setting)
  // What the total lines have in common, so that each one adds only its label, value and weight.
  const line = { k, mono, decimals: settings.decimals, symbol: settings.currencySymbol }
  // Returns and payments come as positive sums and are negated for print, while the exchange
  // difference keeps its own sign. The carried amount is taken from the closing and not added up
  // here: 92 bought less 20 paid prints 72 because the closing says so. Returns, difference and
  // held money get a line only when there is something to show.
  const { totalSales, totalReturns, totalPaid, fxDifference = 0, carried, held = 0 } = closing
  // Where the account holds more than this closing, two lines follow the carried amount: the rest
  // and the whole. With 72 carried and an account of 80 they read 8 and 80. Without such a result
  // the carried amount is the last line.
  const beyond = accountBeyond(closing)
  // The ending holds the list's last rows, the sums and the notes, and the stamps come in a slot
  // of their own. The goods are left out when the consolidation has no lines, as for a closing
  // with payments alone.
  return (
    <SheetFrame
      setting={setting}
      title={closingTitle(closing)}
      serial={serialOf(closing)}
      date={closing.date}
      ending={
        <>
          <div
            style={{
              display: 'flex',
              alignItems: 'flex-start',
              justifyContent: 'space-between',
              gap: '8mm',
              marginTop: rows.length > BESIDE_SUMS ? 0 : '5mm',
            }}
          >
            <Gathered rows={rows.slice(-BESIDE_SUMS)} setting={setting} />
            <div data-nobreak style={{ width: SUMS_WIDTH, flexShrink: 0 }}>
              <TotalLine {...line} label="المشتريات" value={totalSales} />
              {totalReturns > 0 && <TotalLine {...line} label="الرواجع" value={-totalReturns} />}
              <TotalLine {...line} label={paidLabel(closing)} value={-totalPaid} />
              {fxDifference !== 0 && <TotalLine {...line} label="فرق صرف" value={fxDifference} />}
              {held > 0 && <TotalLine {...line} label="محجوز" value={held} />}
              <TotalLine
                {...line}
                label={isSettled(closing) ? settledLabel(closing) : 'المرحَّل'}
                value={carried}
                strong
              />
              {beyond && <TotalLine {...line} label={beyond.rest.label} value={beyond.rest.amount} />}
              {beyond && (
                <TotalLine {...line} label={beyond.whole.label} value={beyond.whole.amount} strong />
              )}
            </div>
          </div>
          {closing.notes && <div style={{ marginTop: '4mm', overflowWrap: 'anywhere' }}>{closing.notes}</div>}
        </>
      }
      closing={<Stamps setting={setting} marks={marks} />}
    >
      <div style={{ marginTop: '4mm' }}>
        <div style={{ color: soft, fontSize: px(11) }}>
          {closing.party === 'supplier' ? 'المورّد' : 'الزبون'}
        </div>
        <b style={{ fontSize: px(15) }}>{[closing.partyName, projectName].filter(Boolean).join(' · ')}</b>
      </div>
      {consolidation.lines.length > 0 && <Goods consolidation={consolidation} setting={setting} />}
      {rows.length > BESIDE_SUMS && (
        <div style={{ display: 'flex', marginTop: '5mm', marginInlineEnd: `calc(${SUMS_WIDTH} + 8mm)` }}>
          <Gathered rows={rows.slice(0, -BESIDE_SUMS)} setting={setting} />
        </div>
      )}
    </SheetFrame>
  )
}

/**
 * Keeps the order of the rows it is given. With no rows the box still takes the free width, which
 * holds the sums at the far side of the sheet.
 */
function Gathered({ rows, setting }: Pick<ClosingDoc, 'rows'> & { setting: SheetSetting }): ReactNode {
  const { settings, k } = setting
  const soft = softInk(setting)
  return (
    <div style={{ flex: 1, fontSize: pxAt(k)(11.5) }}>
      {rows.map(({ id, kind, number, date, total }) => (
        <div
          key={id}
          data-nobreak
          style={{
            display: 'flex',
            gap: '3mm',
            padding: '0.6mm 0',
            borderBottom: `0.25mm solid ${SHEET_HAIR}`,
          }}
        >
          <span>
            {kind === 'return' ? 'راجع' : 'فاتورة'} <N>#{number}</N>
          </span>
          <span style={{ color: soft }}>
            <N>{formatDay(date, settings.dateFormat)}</N>
          </span>
          <span style={{ marginInlineStart: 'auto' }}>
            <N>{formatMoney(total, settings.decimals)}</N>
          </span>
        </div>
      ))}
    </div>
  )
}

/** What was sold in all, less what came back, and how its sum becomes that of the documents. */
function Goods({
  consolidation,
  setting,
}: Pick<ClosingDoc, 'consolidation'> & { setting: SheetSetting }): ReactNode {
  // The sums here explain the goods alone; payments and what is carried belong to the sums in the
  // ending.
  const { settings, k, stationery } = setting
  const { decimals } = settings
  // Goods less discount plus tax lead to the billed sum, as in 100 - 8 = 92. Without discount and
  // tax that block is left out. It tests for unequal to zero and not for more, so a negative
  // discount, left when returns outweigh it, is still shown.
  const { lines, goods, discount, tax, billed, returns } = consolidation
  const line = { k, mono: Boolean(stationery), decimals, symbol: settings.currencySymbol }
  // Worked out over a whole column, so that its amounts line up, and separately for price and
  // total: fractions in the prices do not add places to the totals.
  const places = {
    price: columnPlaces(
      lines.map(({ asSold }) => asSold.unitPrice),
      decimals,
    ),
    total: columnPlaces(
      lines.map(({ total }) => total),
      decimals,
    ),
  }
  const cell = tableCell(setting)
  // The quantities already have the returns taken off, which the note beneath the table says when
  // there were any.
  return (
    <>
      <SheetTable setting={setting} columns={[['الصنف'], ['الكمية', 26], ['السعر', 28], ['الإجمالي', 32]]}>
        {lines.map(({ key, name, asSold, total }) => (
          <tr key={key}>
            <td style={cell}>{measuresInOrder(name)}</td>
            <td style={cell}>
              <N>{asSold.qty}</N>
              {unitOf(asSold) && ` ${unitOf(asSold)}`}
            </td>
            <td style={cell}>
              <Amount minor={asSold.unitPrice} decimals={decimals} places={places.price} />
            </td>
            <td style={{ ...cell, fontWeight: 700 }}>
              <Amount minor={total} decimals={decimals} places={places.total} />
            </td>
          </tr>
        ))}
      </SheetTable>
      {returns > 0 && (
        <div style={{ marginTop: '1mm', color: softInk(setting), fontSize: pxAt(setting.k)(11) }}>
          الكميات بعد خصم الرواجع.
        </div>
      )}
      {(discount !== 0 || tax !== 0) && (
        <div data-nobreak style={{ width: '80mm', marginTop: '2mm', marginInlineStart: 'auto' }}>
          <TotalLine {...line} label="المجموع" value={goods} />
          {discount !== 0 && <TotalLine {...line} label="الخصم" value={-discount} />}
          {tax !== 0 && <TotalLine {...line} label="الضريبة" value={tax} />}
          <TotalLine {...line} label="الصافي" value={billed} strong />
        </div>
      )}
    </>
  )
}
