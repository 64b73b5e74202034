/** The goods of many documents as the lines of one final invoice: what was sold, less what came back. */
import { areWhole, isSamePack, type PackSize, packOfLine, packsIn } from '@/core/catalogue/packs'
import { byId, groupBy } from '@/core/records/lists'
import { withoutAbsent } from '@/core/records/record'
import { type InvoiceLine, type InvoiceRecord, isLedgerDoc } from '@/core/sales/invoice'
import { breakdownOf, decimalsOn, lineOn } from '@/core/sales/totals'
import { compareNames, compareText } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import { lineTotal, type MoneyAmount, SCALE } from '@/core/values/money'
import { roundHalfUp, roundTo, sumOf } from '@/core/values/numbers'
import { type Quantity, roundQty } from '@/core/values/units'
import { onAccount } from './balances'

/** Items are one line by name and price, whatever product they are. */
export type ConsolidatedLine = {
  readonly key: string
  readonly name: string
  readonly unitPrice: MoneyAmount
  readonly sold: Quantity
  readonly returned: Quantity
  /** Never zero; below it where the sale of what came back is not among the documents. */
  readonly qty: Quantity
  readonly total: MoneyAmount
  /** The same as it was sold: in packs, where all of it was sold in the same ones and no part of one came back. */
  readonly asSold: CountedGoods
}

type CountedGoods = Pick<InvoiceLine, 'qty' | 'unit' | 'unitPrice'>

export type Consolidation = {
  /** The largest total first. */
  readonly lines: readonly ConsolidatedLine[]
  readonly goods: MoneyAmount
  readonly discount: MoneyAmount
  readonly tax: MoneyAmount
  readonly billed: MoneyAmount
  readonly returns: MoneyAmount
  readonly count: number
  readonly from?: IsoDay
  readonly to?: IsoDay
}

export function consolidate(documents: readonly InvoiceRecord[], decimals = 3): Consolidation {
  const counted = documents.filter(isLedgerDoc)
  const days = counted.map(({ date }) => date).sort(compareText)
  const netOf = (figure: 'discountAmount' | 'taxAmount') =>
    sumOf(counted, (document) => onAccount(document.type, breakdownOf(document, decimals)[figure]))

  const lines = consolidatedLines(counted, decimals)
  const goods = sumOf(lines, ({ total }) => total)
  const discount = netOf('discountAmount')
  const tax = netOf('taxAmount')
  return withoutAbsent({
    lines,
    goods,
    discount,
    tax,
    billed: goods - discount + tax,
    returns: sumOf(counted, ({ type, total }) => (type === 'return' ? total : 0)),
    count: counted.length,
    from: days[0],
    to: days.at(-1),
  })
}

function consolidatedLines(documents: readonly InvoiceRecord[], decimals: number): ConsolidatedLine[] {
  const items = documents.flatMap((document) =>
    document.items.map((line) => {
      const { type } = document
      const sold = type === 'return' ? soldLineOf(line, documents, decimals) : line
      const total = onAccount(type, lineOn(document, line, decimals))
      return { name: line.name.trim(), type, total, ...countedAs(sold, line.qty) }
    }),
  )
  const lines: ConsolidatedLine[] = []
  for (const [key, alike] of groupBy(items, ({ name, unitPrice }) => `${name}@${unitPrice}`)) {
    const [first] = alike
    const sold = roundQty(sumOf(alike, ({ type, qty }) => (type === 'return' ? 0 : qty)))
    const returned = roundQty(sumOf(alike, ({ type, qty }) => (type === 'return' ? qty : 0)))
    const qty = roundTo(sold - returned, 3)
    if (!first || qty === 0) continue
    const { name, unitPrice } = first
    const total = sumOf(alike, (line) => line.total)
    const asSold = inCommonPacks(sold - returned, alike, first)
    lines.push({ key, name, unitPrice, sold, returned, qty, total, asSold })
  }
  return lines.sort((a, b) => b.total - a.total || compareNames(a.name, b.name))
}

type CountedLine = CountedGoods & { readonly pack?: PackSize }

type JoinedLine = CountedLine & Pick<InvoiceRecord, 'type'>

/** So much of what a line sold, with its price. A can that was sold out of its carton is counted and priced by the can. */
function countedAs(sold: InvoiceLine, qty: Quantity): CountedLine {
  const { unitPrice, unit } = sold
  const pack = packOfLine(sold)
  if (!pack || pack.per >= 1) return { qty, unitPrice, unit, pack }
  return { qty: packsIn(qty, pack.per), unitPrice: roundHalfUp(unitPrice * pack.per), unit: pack.unit }
}

function inCommonPacks(
  qty: Quantity,
  alike: readonly JoinedLine[],
  { pack, unit, unitPrice }: CountedLine,
): CountedGoods {
  if (pack && alike.every((line) => isSamePack(line.pack, pack))) {
    const isWhole = (count: Quantity) => areWhole(count, pack.per)
    // Half a drum was sold as such. What is left of a carton, of which some pieces came back, is told in pieces.
    if (isWhole(qty) || alike.every((line) => line.type !== 'return' || isWhole(line.qty)))
      return {
        qty: roundTo(packsIn(qty, pack.per), 3),
        unit: pack.unit,
        unitPrice: roundHalfUp(unitPrice * pack.per),
      }
  }
  const isNamed = alike.every((line) => line.unit === unit)
  return { qty: roundTo(qty, 3), unit: isNamed ? unit : undefined, unitPrice }
}

/** Of goods that came back: that of their sale, whose price differs by a little where the line could not be parted evenly. */
function soldLineOf(line: InvoiceLine, documents: readonly InvoiceRecord[], decimals: number): InvoiceLine {
  const { unitPrice, qty, hold, sourceId = '', sourceLine = 0 } = line
  const sale = hold ? undefined : byId(documents).get(sourceId)
  const sold = sale?.items[sourceLine]
  if (!sold) return line
  const decimalsThen = decimalsOn(sale, decimals)
  const apart = lineTotal(sold.unitPrice, qty, decimalsThen) - lineTotal(unitPrice, qty)
  return Math.abs(apart) <= SCALE / 10 ** decimalsThen ? sold : line
}
