/** One list of records as both readers see it: cells of text for a person, plain values for the assistant's model. */
import type { Product } from '@/core/catalogue/product'
import type { DigestRow, ReportColumn, ReportRow } from '@/core/reports/reportView'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import type { Quantity } from '@/core/values/units'
import { type Written, writtenFor } from './finish'
import { col, goodsQty, pct, pctText, qty, type ReportKit, type RowLook, row } from './kit'

/** Without a label it is not in the view, and without a name not in the digest. */
export type Column<Item> = {
  readonly label?: string
  readonly kind?: ReportColumn['kind']
  readonly text?: (item: Item) => string
  readonly name?: string
  readonly value?: (item: Item) => string | number
}

export const NOTHING = '·'

type Name = string | undefined

/** In the product's own unit. */
type Goods = { readonly qty: Quantity; readonly product?: Product }

/** How each kind of value is written. What a column says otherwise is spread over it. */
export function columnsFor<Item>(kit: Pick<ReportKit, 'money' | 'num' | 'unitMoney' | 'unitNum' | 'day'>) {
  return {
    text: (label: string, name: Name, textOf: (item: Item) => string): Column<Item> => ({
      label,
      name,
      text: textOf,
      value: textOf,
    }),
    number: (label: string, name: Name, numberOf: (item: Item) => number): Column<Item> => ({
      label,
      name,
      kind: 'number',
      text: (item) => qty(numberOf(item)),
      value: numberOf,
    }),
    goods: (label: string, name: Name, goodsOf: (item: Item) => Goods): Column<Item> => ({
      label,
      name,
      kind: 'number',
      text(item) {
        const { qty: quantity, product } = goodsOf(item)
        return goodsQty(quantity, product)
      },
      value: (item) => goodsOf(item).qty,
    }),
    money: (label: string, name: Name, amountOf: (item: Item) => MoneyAmount): Column<Item> => ({
      label,
      name,
      kind: 'money',
      text: (item) => kit.money(amountOf(item)),
      value: (item) => kit.num(amountOf(item)),
    }),
    /** What one unit costs. */
    unitCost: (label: string, name: Name, costOf: (item: Item) => MoneyAmount): Column<Item> => ({
      label,
      name,
      kind: 'money',
      text: (item) => kit.unitMoney(costOf(item)),
      value: (item) => kit.unitNum(costOf(item)),
    }),
    /** Nothing is written for what is not above zero. */
    owed: (label: string, name: Name, amountOf: (item: Item) => MoneyAmount): Column<Item> => ({
      label,
      name,
      kind: 'money',
      text: (item) => (amountOf(item) > 0 ? kit.money(amountOf(item)) : NOTHING),
      value: (item) => kit.num(amountOf(item)),
    }),
    share: (label: string, name: Name, shareOf: (item: Item) => number): Column<Item> => ({
      label,
      name,
      kind: 'percent',
      text: (item) => pctText(shareOf(item)),
      value: (item) => pct(shareOf(item)),
    }),
    day: (label: string, name: Name, dayOf: (item: Item) => IsoDay | undefined): Column<Item> => ({
      label,
      name,
      kind: 'date',
      text(item) {
        const day = dayOf(item)
        return day ? kit.day(day) : NOTHING
      },
      value: (item) => dayOf(item) ?? '',
    }),
  }
}

export type Table = {
  readonly view: { readonly columns: readonly ReportColumn[]; readonly rows: Written<ReportRow> }
  readonly digest: { readonly columns: readonly string[]; readonly rows: Written<DigestRow> }
}

/** A column that the member may not see is `false`. */
export function tableOf<Item>(
  items: readonly Item[],
  columns: readonly (Column<Item> | false)[],
  lookOf: (item: Item) => RowLook = () => ({}),
): Table {
  const known = columns.filter((column) => column !== false)
  const shown = known.filter(({ label }) => label !== undefined)
  const told = known.filter(({ name }) => name !== undefined)
  return {
    view: {
      columns: shown.map(({ label = '', kind }) => col(label, kind)),
      rows: writtenFor(items, (item) =>
        row(
          shown.map(({ text }) => text?.(item) ?? ''),
          lookOf(item),
        ),
      ),
    },
    digest: {
      columns: told.map(({ name = '' }) => name),
      rows: writtenFor(items, (item) => told.map(({ value }) => value?.(item) ?? '')),
    },
  }
}
