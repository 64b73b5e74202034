/*
 * Lists the sales and returns of one product, each row leading to its invoice. The lines are keyed
 * by invoice and place, and each row looks up its invoice for the actions it offers. The drawing
 * stands apart from that lookup, so a row can also be drawn with a record found in another way.
 */
import { useMemo } from 'react'

import type { Product } from '@/core/catalogue/product'
import type { ProductFileData, ProductSaleLine } from '@/core/reports/productFile'
import { leftToRight } from '@/core/values/arabicText'
import { formatDayShort } from '@/core/values/days'
import { invoiceHref } from '@/features/sales/rows/invoiceCommands'
import { useInvoiceActions } from '@/features/sales/rows/useInvoiceActions'
import { useInvoice } from '@/store/views/invoices'
import { useMoneyText } from '@/store/views/moneyText'
import { IconTile } from '@/ui/icons/IconTile'
import { PanelList } from '@/ui/panels/PanelList'
import { PanelRow } from '@/ui/panels/PanelRow'
import type { RowRecord } from '@/ui/rows/rowRecord'
import { Amount } from '@/ui/text/Amount'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { asWritten } from './asWritten'
import { type KeyedLine, keyedLines, keyOf } from './keyedLines'
import { NotSold } from './NotSold'

/**
 * The rows need only the sales. The moves come along for NotSold, which is handed the same file
 * when the list is empty.
 */
type SalesProps = { product: Product; file: Pick<ProductFileData, 'sales' | 'moves'> }

/**
 * The total is taken from the line and not worked out from price and quantity, so the sum of the
 * list agrees with the amounts in its rows.
 */
const totalOf = ({ line }: KeyedLine<ProductSaleLine>) => line.total

/** Every line by which it was sold or came back, the newest first. */
export function Sales({ product, file }: SalesProps) {
  // Called once here and handed down, so that the rows share one function instead of each calling
  // the hook.
  const recordOf = useInvoiceActions()
  const rows = useMemo(() => keyedLines(file.sales, ({ invoiceId }) => invoiceId), [file.sales])
  return (
    <PanelList
      rows={rows}
      keyOf={keyOf}
      amountOf={totalOf}
      panel={{ title: 'المبيعات والرواجع', icon: 'bill-check' }}
      empty={<NotSold file={file} />}
    >
      {({ line }) => <SoldLine line={line} product={product} recordOf={recordOf} />}
    </PanelList>
  )
}

type SoldLineProps = {
  line: ProductSaleLine
  product: Product
  recordOf: ReturnType<typeof useInvoiceActions>
}

function SoldLine({ line, product, recordOf }: SoldLineProps) {
  const found = useInvoice(line.invoiceId)
  // An invoice that isn't found still leaves the row a link built from its id. It only goes
  // without the actions that need the invoice itself.
  const record = found ? recordOf(found.invoice) : { href: invoiceHref(line.invoiceId) }
  return <SaleRow line={line} product={product} record={record} />
}

type SaleRowProps = { line: ProductSaleLine; product: Product; record: RowRecord }

/**
 * Takes its record ready made and looks up no invoice, so whoever draws it decides what a tap
 * does.
 */
export function SaleRow({ line, product, record }: SaleRowProps) {
  const { c } = useTheme()
  const written = useMoneyText()
  // Sets the word, the icon and the colours together, so that a return is told from a sale in each
  // of them.
  const isReturn = line.type === 'return'
  const paper = `${isReturn ? 'راجع' : 'فاتورة'} ${leftToRight(line.number)}`
  // Goods and price must come from the same call, as both may be turned into parts. For 5 cans of
  // 1/24 carton at 36_000 a carton, the row says 5 cans at 36_000 / 24 = 1_500.
  const { goods, each } = asWritten(line, line.unitPrice, product)
  return (
    <PanelRow
      record={record}
      recordId={line.invoiceId}
      leading={
        <IconTile name={isReturn ? 'undo-left-round' : 'bill-check'} tone={isReturn ? 'warn' : 'accent'} />
      }
      title={line.customerName}
      subtitle={`${paper} · ${formatDayShort(line.date)} · ${goods} × ${written(each)}`}
      subtitleLines={4}
      trailing={<Amount value={line.total} tone={isReturn ? c.warn : undefined} />}
    />
  )
}
