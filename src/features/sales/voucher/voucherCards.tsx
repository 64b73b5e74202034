/** The two cards of a voucher's page. */
import { StyleSheet, View } from 'react-native'
import { paidByLabel } from '@/core/money/paymentMethods'
import type { VoucherFields } from '@/core/parties/vouchers'
import type { BusinessSettings } from '@/core/settings/settings'
import { formatDay } from '@/core/values/days'
import { formatMoneyWithSymbol, type MoneyAmount } from '@/core/values/money'
import { useSettings } from '@/store/views/settings'
import { Card } from '@/ui/page/Card'
import { Amount } from '@/ui/text/Amount'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/**
 * Keyed by the voucher's variant. The tone is a key of the theme's colours, not a colour itself,
 * so it is looked up in c when drawn.
 */
const WORDS = {
  receipt: { label: 'المبلغ المستلَم', towards: 'من', tone: 'paid' },
  payout: { label: 'المبلغ المدفوع', towards: 'إلى', tone: 'warn' },
} as const

/**
 * The word before the name follows the direction of the money, "from" for a receipt and "to" for a
 * payout. Without a name the card says so instead of leaving that word alone.
 */
export function VoucherAmount({ voucher: { variant, amount, partyName } }: { voucher: VoucherFields }) {
  const { c } = useTheme()
  const { label, towards, tone } = WORDS[variant]
  return (
    <Card style={styles.amount}>
      <Muted>{label}</Muted>
      <Amount value={amount} tone={c[tone]} size={34} />
      <Text bold align="center">
        {partyName ? `${towards} ${partyName}` : 'بدون اسم'}
      </Text>
    </Card>
  )
}

export function VoucherDetails({ voucher }: { voucher: VoucherFields }) {
  const { c } = useTheme()
  // Lines without a value are dropped before drawing. The index used for the rule therefore counts
  // only visible lines, and the first of them has no rule above it.
  const lines = detailsOf(voucher, useSettings()).filter(([, value]) => value)
  return (
    <Card style={styles.details}>
      {lines.map(([label, value], at) => (
        <View key={label} style={[styles.line, at > 0 && styles.ruled, { borderColor: c.ruleSoft }]}>
          <Muted size={14}>{label}</Muted>
          <Text bold grow align="end">
            {value}
          </Text>
        </View>
      ))}
    </Card>
  )
}

/**
 * Lists every possible line in display order, and leaves it to the caller to drop the empty ones.
 */
function detailsOf(voucher: VoucherFields, settings: BusinessSettings): [label: string, value?: string][] {
  // Only undefined counts as absent, so an amount of zero is still written out and keeps its line.
  const written = (amount: MoneyAmount | undefined) =>
    amount === undefined
      ? undefined
      : formatMoneyWithSymbol(amount, settings.decimals, settings.currencySymbol)
  // Several invoices share one line: the numbers 12 and 15 become "#12  #15" under the plural
  // label, while a list of one takes the singular.
  return [
    ['التاريخ', formatDay(voucher.date, settings.dateFormat)],
    ['الطريقة', paidByLabel(voucher, settings)],
    ['عن الفاتورة', voucher.forNumber && `#${voucher.forNumber}`],
    [
      voucher.forNumbers?.length === 1 ? 'عن الفاتورة' : 'عن الفواتير',
      voucher.forNumbers?.map((number) => `#${number}`).join('  '),
    ],
    [voucher.paysDebt ? 'على الحساب' : 'رصيد للزبون', written(voucher.advance)],
    [voucher.remainingIsAccount ? 'المتبقي على الحساب' : 'المتبقي على الفاتورة', written(voucher.remaining)],
    ['ملاحظة', voucher.note],
  ]
}

const styles = StyleSheet.create({
  amount: { alignItems: 'center', gap: 4, paddingVertical: 24 },
  details: { paddingVertical: 4 },
  line: { flexDirection: 'row', alignItems: 'baseline', gap: 16, paddingVertical: 11 },
  ruled: { borderTopWidth: StyleSheet.hairlineWidth },
})
