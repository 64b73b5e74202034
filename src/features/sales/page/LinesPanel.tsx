/** What was sold, and how it adds up to the total. */
import { StyleSheet, View } from 'react-native'
import { lineQtyText, priceAsSold } from '@/core/catalogue/packs'
import { roundStock } from '@/core/catalogue/product'
import { claimView } from '@/core/projects/contract/claims'
import type { InvoiceLine, InvoiceRecord } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import { decimalsOnPaper, lineOn } from '@/core/sales/totals'
import { type DateFormat, formatDay } from '@/core/values/days'
import { formatMoney, moneyColumn } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { Panel } from '@/ui/panels/Panel'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { totalsLines } from './totalsLines'

/**
 * All amounts are worked out before any row is drawn, because how one is written depends on the
 * whole column.
 */
export function LinesPanel({ invoice, payments }: { invoice: InvoiceRecord; payments: readonly Payment[] }) {
  const { c } = useTheme()
  // The setting alone doesn't decide: the document has its say too, so a sale with finer amounts
  // stays readable after the shop changes its decimals.
  const decimals = decimalsOnPaper(invoice, useSetting('decimals'))
  const dateFormat = useSetting('dateFormat')
  const claim = claimView(invoice, payments)
  // Where the document is a claim, the claim's own items are listed in place of the stored ones.
  const lines = claim?.items ?? invoice.items
  // The last entry is drawn bold as the result, and an empty list leaves the block out. Labels
  // serve as keys, so no two may be the same.
  const totals = totalsLines(invoice, claim, decimals)
  const lineTotals = lines.map((line) => lineOn(invoice, line, decimals))
  // One writer serves lines and totals alike, so that three lines of 1.4 stand above 4.2 and not
  // above a rounded figure.
  const write = moneyColumn([...lineTotals, ...totals.map(({ amount }) => amount)], decimals)
  return (
    <Panel title="الأصناف" icon="bill-list" count={lines.length}>
      {lines.map((line, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a stored line is known by its place alone
        <Line key={at} line={line} total={write(lineTotals[at] ?? 0)} dateFormat={dateFormat} />
      ))}
      {totals.length > 0 && (
        <View style={[styles.ruled, { borderColor: c.ruleSoft, backgroundColor: c.cardAlt }]}>
          {totals.map(({ label, amount }, at) => (
            <View key={label} style={styles.row}>
              <Text grow size={14} bold={at === totals.length - 1} tone={c.inkSoft}>
                {label}
              </Text>
              <Num bold={at === totals.length - 1}>{write(amount)}</Num>
            </View>
          ))}
        </View>
      )}
    </Panel>
  )
}

/**
 * `total` arrives as finished text, since a line can't know how the rest of its column is written.
 */
type LineProps = { line: InvoiceLine; total: string; dateFormat: DateFormat | undefined }

function Line({ line, total, dateFormat }: LineProps) {
  const { c } = useTheme()
  const { name, units, warrantyUntil, restock } = line
  // Absent remarks are filtered out, as is the empty text of a line without serials. `restock` has
  // to be exactly false: undefined says nothing about the stock.
  const remarks = [
    units?.map(({ serial }) => serial).join('، '),
    warrantyUntil && `الضمان حتى ${formatDay(warrantyUntil, dateFormat)}`,
    restock === false && 'لم يرجع إلى المخزون',
  ].filter(Boolean)
  // As on its paper: what an amount bought is finer than any scales show.
  const told = { ...line, qty: roundStock(line.qty) }
  // Only the quantity is rounded for display. The price is taken from the untouched line.
  return (
    <View style={[styles.ruled, { borderColor: c.ruleSoft }]}>
      <View style={styles.row}>
        <Text bold grow>
          {name}
        </Text>
        <Num bold>{total}</Num>
      </View>
      <Muted>{`${lineQtyText(told)} × ${formatMoney(priceAsSold(line))}`}</Muted>
      {remarks.length > 0 && <Muted size={12}>{remarks.join(' · ')}</Muted>}
    </View>
  )
}

const styles = StyleSheet.create({
  ruled: { paddingHorizontal: 14, paddingVertical: 8, borderTopWidth: StyleSheet.hairlineWidth },
  row: { flexDirection: 'row', alignItems: 'baseline', gap: 12 },
})
