/** One line of goods on paper, as it was sold: packs as packs, numbered pieces with their numbers. */
import type { CSSProperties, ReactNode } from 'react'

import { behindFigure, priceAsSold } from '@/core/catalogue/packs'
import { roundStock } from '@/core/catalogue/product'
import type { InvoiceLine, InvoiceRecord } from '@/core/sales/invoice'
import { lineOn } from '@/core/sales/totals'
import { isImei } from '@/core/stock/serials'
import { measuresInOrder } from '@/core/values/arabicText'
import { type DateFormat, formatDay } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { columnPlaces, N } from './figures'
import type { SheetScale } from './sheetType'

/**
 * Keeps serial numbers and dates in reading order within the Arabic text around them.
 */
const LEFT_TO_RIGHT: CSSProperties = { direction: 'ltr', unicodeBidi: 'isolate', display: 'inline-block' }

/** In the packs that it was sold in. */
function printedLine(sold: InvoiceLine): InvoiceLine {
  // Works on a copy, so the sold line itself stays as it was. The name is put in order for every
  // line, packed or not.
  const line = { ...sold, name: measuresInOrder(sold.name) }
  const { packUnit, packQty = 0 } = line
  // Goods sold loose, or with a pack quantity of zero or less, keep their own quantity, unit and
  // price.
  if (!packUnit || packQty <= 0) return line
  const { packUnit: unit, packQty: _, ...rest } = line
  // Two packs of 12 print as quantity 2 in the pack's unit, not as 24 pieces. The price is taken
  // from the line while it still has its pack fields, then rounded. The result has none, so it
  // reads like any other line.
  return { ...rest, qty: packQty, unit, unitPrice: roundHalfUp(priceAsSold(line)) }
}

/** The rows of a table of goods that stand on a document, and how many places after the point its columns of money show. */
export function pricedLines(items: readonly InvoiceLine[], document: InvoiceRecord, decimals: number) {
  const lines = items.map(printedLine)
  const prices = lines.map(({ unitPrice }) => unitPrice)
  // Totals come from the lines as sold, not from the printed ones, so the rounding of a pack's
  // price can't creep into them. They match the printed lines by position.
  const totals = items.map((line) => lineOn(document, line, decimals))
  return {
    lines,
    totals,
    pricePlaces: columnPlaces(prices, decimals),
    totalPlaces: columnPlaces(totals, decimals),
  }
}

/** The unit as it stands behind the quantity. */
export function unitOf({ unit = '' }: Pick<InvoiceLine, 'unit'>): string | undefined {
  // A blank unit becomes undefined, so callers can test the result before they add a space for it.
  return behindFigure(unit.trim()) || undefined
}

/** Came back, and not into stock. */
export function damaged({ restock }: Pick<InvoiceLine, 'restock'>, type: InvoiceRecord['type']): boolean {
  // Restock must be exactly false. A returned line that doesn't say counts as undamaged.
  return type === 'return' && restock === false
}

export function discountLabel({ discount }: Pick<InvoiceRecord, 'discount'>): string {
  // Only a percentage above zero is spelled out, as (10%) for 10. A fixed discount, a zero one or
  // none gets the bare word.
  const isShare = discount?.mode === 'percent' && discount.value > 0
  return isShare ? `الخصم (${discount.value}%)` : 'الخصم'
}

type LineMarksProps = { item: InvoiceLine; dateFormat?: DateFormat; color: string; fontSize: string }

/** The numbers of the sold pieces, and how long they are under warranty. */
export function LineMarks({ item, dateFormat, color, fontSize }: LineMarksProps): ReactNode {
  const { units = [], warrantyUntil } = item
  // Without numbers or a warranty nothing is rendered, so no empty block opens under the name.
  if (units.length === 0 && !warrantyUntil) return null
  // Spans shown as blocks may stand within inline text such as a table cell's name, and the normal
  // weight undoes the bold of that name. The first serial alone decides between the IMEI label and
  // the general one, and a second serial follows it after a slash.
  return (
    <span data-line-marks style={{ display: 'block', color, fontSize, fontWeight: 400, lineHeight: 1.45 }}>
      {units.map(({ id, serial, serial2 }) => (
        <span key={id} style={{ display: 'block' }}>
          {isImei(serial) ? 'IMEI ' : 'الرقم التسلسلي '}
          <span style={LEFT_TO_RIGHT}>{serial2 ? `${serial} / ${serial2}` : serial}</span>
        </span>
      ))}
      {warrantyUntil && (
        <span style={{ display: 'block' }}>
          الضمان حتى <span style={LEFT_TO_RIGHT}>{formatDay(warrantyUntil, dateFormat)}</span>
        </span>
      )}
    </span>
  )
}

type RollItemsProps = {
  items: readonly InvoiceLine[]
  invoice: InvoiceRecord
  decimals: number
  dateFormat?: DateFormat
  fs: SheetScale['fs']
  ink: string
  soft: string
  hair: string
  head: string
}

/**
 * A roll is too narrow for columns, so each item takes two rows: the name with its marks, then
 * quantity times price with the total at the end.
 */
export function RollItems({
  items,
  invoice,
  decimals,
  dateFormat,
  fs,
  ink,
  soft,
  hair,
  head,
}: RollItemsProps): ReactNode {
  // The column places are not needed here, since these amounts print without padding to a common
  // point.
  const { lines, totals } = pricedLines(items, invoice, decimals)
  const captions: CSSProperties = {
    display: 'flex',
    justifyContent: 'space-between',
    gap: '2mm',
    paddingBottom: '0.8mm',
    borderBottom: `0.4mm solid ${head}`,
    fontWeight: 700,
    fontSize: fs(-1),
  }
  // Rows are keyed by position, so the same goods may appear twice. When quantity and total don't
  // fit side by side, the total wraps to a line of its own, and its automatic margin still holds
  // it at the end.
  return (
    <div style={{ color: ink }}>
      <div style={captions}>
        <span>الصنف</span>
        <span>الإجمالي</span>
      </div>
      {lines.map((line, at) => (
        <div
          key={String(at)}
          data-nobreak
          style={{ padding: '1.2mm 0', borderBottom: `0.25mm solid ${hair}` }}
        >
          <div style={{ fontWeight: 700 }}>
            {line.name}
            {damaged(line, invoice.type) && <span style={{ fontWeight: 400, color: soft }}> (تالف)</span>}
            <LineMarks item={line} dateFormat={dateFormat} color={soft} fontSize={fs(-1)} />
          </div>
          <div style={{ display: 'flex', flexWrap: 'wrap', alignItems: 'baseline', columnGap: '2mm' }}>
            <span style={{ color: soft, fontSize: fs(-1) }}>
              <N>{roundStock(line.qty)}</N>
              {unitOf(line) && ` ${unitOf(line)}`} × <N>{formatMoney(line.unitPrice, decimals)}</N>
            </span>
            <span style={{ marginInlineStart: 'auto', fontWeight: 700, whiteSpace: 'nowrap' }}>
              <N>{formatMoney(totals[at] ?? 0, decimals)}</N>
            </span>
          </div>
        </div>
      ))}
    </div>
  )
}
