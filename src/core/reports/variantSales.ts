/** Which sizes, colours and styles sold in a period, and how much of each is left. */
import type { Books } from '@/core/books'
import { styleCells } from '@/core/catalogue/styleStock'
import { type StyleSlot, styleIndex } from '@/core/catalogue/styles'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { discountFor, lineOn } from '@/core/sales/totals'
import { unitsNowIn } from '@/core/stock/recounts'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import { roundQty } from '@/core/values/units'

export type VariantSalesRow = {
  /** A size, a colour or the id of a style. */
  readonly key: string
  /** Less returns. */
  readonly qty: number
  /** Less returns and discounts, before tax. */
  readonly amount: MoneyAmount
  readonly left: number
  /** The part that sold of all there was, from 0 to 1. */
  readonly sellThrough: number
}

/** Each list has its best seller first. */
export type VariantSales = {
  readonly bySize: readonly VariantSalesRow[]
  readonly byColour: readonly VariantSalesRow[]
  readonly byStyle: readonly (VariantSalesRow & { readonly styleId: RecordId; readonly name: string })[]
  readonly pieces: number
  readonly amount: MoneyAmount
}

type Question = Pick<Books, 'invoices' | 'styles' | 'catalog' | 'stockMoves'> & {
  readonly from: IsoDay
  readonly to: IsoDay
  /** Narrows the answer to one style. */
  readonly styleId?: RecordId
}

type Sums = { qty: number; amount: MoneyAmount; left: number }

/** A sold line or a cell on the shelf, with what it adds to its size, its colour and its style. */
type Fact = StyleSlot & Readonly<Sums>

export function variantSales(question: Question): VariantSales {
  const { catalog, styleId } = question
  const styles = (question.styles ?? []).filter(({ id }) => !styleId || id === styleId)
  const onShelf = styles.flatMap((style) =>
    styleCells(style, catalog).map(({ size, colour, stock }) => ({
      style,
      size,
      colour,
      qty: 0,
      amount: 0,
      left: Math.max(0, stock),
    })),
  )
  const facts = [...soldVariants(question), ...onShelf]

  const sizes = styles.flatMap((style) => style.sizes)
  const colours = styles.flatMap((style) => style.colours)
  const styleIds = styles.map((style) => style.id)
  return {
    bySize: rowsBy(sizes, facts, (fact) => fact.size),
    byColour: rowsBy(colours, facts, (fact) => fact.colour),
    byStyle: rowsBy(styleIds, facts, (fact) => fact.style.id).map((row) => ({
      ...row,
      styleId: row.key,
      name: byId(styles).get(row.key)?.name ?? '',
    })),
    pieces: roundQty(sumOf(facts, (fact) => fact.qty)),
    amount: sumOf(facts, (fact) => fact.amount),
  }
}

function soldVariants(question: Question): Fact[] {
  const { invoices, styles, stockMoves, from, to, styleId } = question
  const unitsOn = unitsNowIn(stockMoves)
  const slots = styleIndex(styles)
  return (invoices ?? []).flatMap((invoice) => {
    if (invoice.type === 'quote' || invoice.date < from || invoice.date > to) return []
    const sign = invoice.type === 'return' ? -1 : 1
    const share = shareAfterDiscount(invoice)

    return invoice.items.flatMap((line) => {
      const { productId = '', qty } = line
      const slot = slots.get(productId)
      if (!slot || (styleId && slot.style.id !== styleId)) return []
      const amount = roundHalfUp(lineOn(invoice, line) * share)
      return { ...slot, qty: sign * qty * unitsOn(invoice, line), amount: sign * amount, left: 0 }
    })
  })
}

function shareAfterDiscount(invoice: InvoiceRecord): number {
  const { items, discount } = invoice
  const gross = sumOf(items, (line) => lineOn(invoice, line))
  return gross > 0 ? (gross - discountFor(gross, discount)) / gross : 1
}

/** One row for each listed key, and for any other that sold. */
function rowsBy(
  listed: readonly string[],
  facts: readonly Fact[],
  keyOf: (fact: Fact) => string | undefined,
): VariantSalesRow[] {
  const sums = new Map<string, Sums>(listed.map((key) => [key, { qty: 0, amount: 0, left: 0 }]))
  for (const fact of facts) {
    const key = keyOf(fact)
    if (!key) continue
    const sum = sums.get(key)
    const { qty, amount, left } = sum ?? { qty: 0, amount: 0, left: 0 }
    if (sum || fact.qty !== 0)
      sums.set(key, { qty: qty + fact.qty, amount: amount + fact.amount, left: left + fact.left })
  }
  const rows = Array.from(sums, ([key, sum]) => ({
    key,
    ...sum,
    qty: roundQty(sum.qty),
    left: roundQty(sum.left),
    sellThrough: sum.qty > 0 ? sum.qty / (sum.qty + sum.left) : 0,
  }))
  return rows.sort((a, b) => b.qty - a.qty || b.amount - a.amount)
}
