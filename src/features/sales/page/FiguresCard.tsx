/** What the owner reads out to the customer before him: whose it is, the total, what is paid, what remains. */
import { StyleSheet, View } from 'react-native'
import { customerLabel } from '@/core/sales/invoice'
import type { DerivedInvoice } from '@/core/sales/paymentState'
import { type DateFormat, formatDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { STATE_WORDS, standingOf } from '@/features/sales/rows/standing'
import { useSetting } from '@/store/views/settings'
import { Chip } from '@/ui/controls/Chip'
import { Card } from '@/ui/page/Card'
import { FittedMoney } from '@/ui/text/FittedMoney'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { type Tone, toneColors } from '@/ui/theme/tones'

type FiguresCardProps = {
  invoice: DerivedInvoice
  /** All its goods have come back: what remains on it is not to be asked for. */
  isReturned: boolean
}

type FigureProps = { label: string; amount: MoneyAmount }

function toneOf({ type, remaining, acceptedAt }: DerivedInvoice): Tone {
  if (type === 'quote') return acceptedAt ? 'paid' : 'accent'
  if (remaining <= 0) return 'paid'
  return type === 'return' ? 'warn' : 'debt'
}

/** A return leaves its sale's figures as they were: the two meet only on the customer's account. */
function footnoteOf(invoice: DerivedInvoice, isReturned: boolean, format?: DateFormat): string | undefined {
  const { type, remaining, customerId, dueDate, validUntil } = invoice
  if (type === 'quote') return validUntil && `صالح حتى ${formatDay(validUntil, format)}`
  if (remaining <= 0) return undefined
  if (type === 'return') return customerId && 'محسوب له في حسابه، ويُخصم مما عليه.'
  if (isReturned) return 'رجعت أصنافها، وحُسب الراجع في حساب الزبون.'
  return dueDate && `تاريخ الاستحقاق ${formatDay(dueDate, format)}`
}

export function FiguresCard({ invoice, isReturned }: FiguresCardProps) {
  const { c } = useTheme()
  const { type, total, paid, remaining, overdue, customerPhone } = invoice
  const tone = isReturned ? 'neutral' : toneOf(invoice)
  const isReturn = type === 'return'
  const footnote = footnoteOf(invoice, isReturned, useSetting('dateFormat'))
  return (
    <Card style={styles.card}>
      <View style={styles.head}>
        <View style={styles.customer}>
          <Text bold size={18} numberOfLines={2}>
            {customerLabel(invoice)}
          </Text>
          {customerPhone ? (
            <Num size={13} tone={c.muted}>
              {customerPhone}
            </Num>
          ) : null}
        </View>
        <Chip tone={tone}>{isReturned ? 'رجعت كل أصنافها' : STATE_WORDS[standingOf(invoice)].text}</Chip>
      </View>
      {type === 'quote' ? (
        <MainFigure label="الإجمالي" amount={total} tone={tone} />
      ) : (
        <>
          <View style={styles.pair}>
            <Figure label="الإجمالي" amount={total} />
            <View style={[styles.hairline, { backgroundColor: c.rule }]} />
            <Figure label={isReturn ? 'أُعيد للزبون' : 'المدفوع'} amount={paid} />
          </View>
          <MainFigure label={isReturn ? 'المتبقي له' : 'المتبقي'} amount={remaining} tone={tone} />
        </>
      )}
      {footnote && <Muted tone={tone === 'debt' && overdue ? c.debt : c.inkSoft}>{footnote}</Muted>}
    </Card>
  )
}

function Figure({ label, amount }: FigureProps) {
  const { c } = useTheme()
  return (
    <View role="group" aria-label={label} style={styles.figure}>
      <Text size={14} tone={c.inkSoft}>
        {label}
      </Text>
      <FittedMoney value={amount} size={24} align="center" />
    </View>
  )
}

function MainFigure({ label, amount, tone }: FigureProps & { tone: Tone }) {
  const { bg, fg } = toneColors(useTheme().c, tone)
  return (
    <View role="group" aria-label={label} style={[styles.main, { backgroundColor: bg }]}>
      <Text bold size={16} tone={fg}>
        {label}
      </Text>
      <View style={styles.grows}>
        <FittedMoney value={amount} size={34} tone={fg} align="end" />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12, borderRadius: 20 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  customer: { flex: 1 },
  pair: { flexDirection: 'row', gap: 8 },
  hairline: { width: StyleSheet.hairlineWidth },
  figure: { flex: 1, alignItems: 'center' },
  grows: { flex: 1 },
  main: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: 64,
    paddingHorizontal: 14,
    borderRadius: 14,
  },
})
