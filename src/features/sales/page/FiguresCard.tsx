/** What the owner reads out to the customer before him: whose it is, the total, what is paid, what remains. */
import { Fragment } from 'react'
import { StyleSheet, View } from 'react-native'
import { type DueInvoice, dueStatus } from '@/core/sales/dues'
import { customerLabel, invoicesNamed } from '@/core/sales/invoice'
import { STATUS_LABEL } from '@/core/sales/paymentState'
import { type DateFormat, formatDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { STATE_WORDS, standingOf } from '@/features/sales/rows/standing'
import { usePaidAcross } from '@/store/views/invoices'
import { useMoneyText } from '@/store/views/moneyText'
import { useCreditOf } from '@/store/views/parties'
import { useSetting } from '@/store/views/settings'
import { Chip } from '@/ui/controls/Chip'
import { Card } from '@/ui/page/Card'
import { FittedMoney } from '@/ui/text/FittedMoney'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { type Tone, toneColors } from '@/ui/theme/tones'

/**
 * `InvoicePage` sets `cameBack` for a sale that has linked documents. `footnoteOf` needs it, since
 * returned goods can also leave a customer with more paid than he owes.
 */
type FiguresCardProps = {
  invoice: DueInvoice
  /** Whether any goods of it did. */
  cameBack: boolean
}

/**
 * The shape shared by the small figures and the main one, so `lesserFigures` can build a list that
 * is spread straight into `Figure`.
 */
type FigureProps = { label: string; amount: MoneyAmount }

/**
 * The order of the tests decides. A quote is judged by its acceptance alone, before any money is
 * looked at. `isReturned` comes before `due`, or a returned sale with nothing left to pay would
 * look paid. What is still due is a warning on a return, where the business owes, and a debt on a
 * sale.
 */
function toneOf({ type, due, acceptedAt, isReturned }: DueInvoice): Tone {
  if (type === 'quote') return acceptedAt ? 'paid' : 'accent'
  if (isReturned) return 'neutral'
  if (due <= 0) return 'paid'
  return type === 'return' ? 'warn' : 'debt'
}

/** Here there is room to say that something of it is paid. */
function stateWord(invoice: DueInvoice): string {
  // The partial label is added to the `unpaid` standing alone; a document with another standing
  // keeps its one word, even if something was paid on it.
  const standing = standingOf(invoice)
  const { text } = STATE_WORDS[standing]
  const isPartlyPaid = standing === 'unpaid' && dueStatus(invoice) === 'partial'
  return isPartlyPaid ? `${text} · ${STATUS_LABEL.partial}` : text
}

function footnoteOf(
  { invoice, cameBack }: FiguresCardProps,
  credit: MoneyAmount,
  pays: readonly string[],
  written: (amount: MoneyAmount) => string,
  format?: DateFormat,
): string | undefined {
  // At most one note is given, and the first that fits wins: a quote's validity, then money paid
  // beyond the total, then what is still due. A missing date or customer makes the `&&` give an
  // empty value, and the card then draws no note.
  const { type, total, paid, due, customerId, dueDate, validUntil } = invoice
  if (type === 'quote') return validUntil && `صالح حتى ${formatDay(validUntil, format)}`
  // 12,000 paid on a sale of 10,000 gives 2,000. It is below zero while the sale is not fully
  // paid, hence the tests for more than zero.
  const beyond = type === 'sale' ? paid - total : 0
  // `pays` names the documents that took money from this one. The surplus is put in figures only
  // if no goods came back, because otherwise `beyond` need not be all that the customer had over.
  if (pays.length > 0) {
    const others = invoicesNamed(pays, Infinity)
    return beyond > 0 && !cameBack
      ? `دُفع زيادةً ${written(beyond)}، حُسب منها في ${others}.`
      : `ما زاد له فيها حُسب في ${others}.`
  }
  // With 2,000 beyond and a credit of 2,000 or more, the surplus can still be called his balance.
  // With a credit of 1,500 it cannot, and the next line says only that it was counted for him.
  if (beyond > 0 && credit >= beyond) return `دُفع زيادةً ${written(beyond)}، وهي رصيد له.`
  // Other sales have taken some of it since. With goods that came back, he may have got it in his hand.
  if (beyond > 0 && !cameBack) return `دُفع زيادةً ${written(beyond)}، حُسبت له في حسابه.`
  // From here on something is still due, so neither note below can appear on a settled document.
  if (due <= 0) return undefined
  if (type === 'return') return customerId && 'محسوب له في حسابه، ويُخصم مما عليه.'
  return dueDate && `تاريخ الاستحقاق ${formatDay(dueDate, format)}`
}

export function FiguresCard(props: FiguresCardProps) {
  // The hooks below run for quotes too, though a quote shows neither payments nor remainder, so
  // their order stays the same in every render.
  const { invoice } = props
  const { c } = useTheme()
  const { type, total, due, overdue, customerPhone } = invoice
  // One tone colours both the state chip and the main figure, so the two cannot disagree. The
  // footnote takes the debt colour only if that tone is `debt` and the document is overdue.
  const tone = toneOf(invoice)
  const isReturn = type === 'return'
  const credit = useCreditOf(invoice.customerId)
  const { from, to } = usePaidAcross(invoice)
  const footnote = footnoteOf(props, credit, to, useMoneyText(), useSetting('dateFormat'))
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
        <Chip tone={tone}>{stateWord(invoice)}</Chip>
      </View>
      {type === 'quote' ? (
        <MainFigure label="الإجمالي" amount={total} tone={tone} />
      ) : (
        <>
          <View style={styles.pair}>
            {lesserFigures(invoice).map((figure, at) => (
              <Fragment key={figure.label}>
                {at > 0 && <View style={[styles.hairline, { backgroundColor: c.rule }]} />}
                <Figure {...figure} />
              </Fragment>
            ))}
          </View>
          <MainFigure label={isReturn ? 'المتبقي له' : 'المتبقي'} amount={due} tone={tone} />
        </>
      )}
      {from.length > 0 && <Muted>{`الرصيد من ${invoicesNamed(from, Infinity)}.`}</Muted>}
      {footnote && <Muted tone={tone === 'debt' && overdue ? c.debt : c.inkSoft}>{footnote}</Muted>}
    </Card>
  )
}

/** The steps from the total to what is due. */
function lesserFigures({ type, total, paid, remaining, due, adjusted, offset }: DueInvoice): FigureProps[] {
  // The three settled parts add up to `remaining - due`. With 6,000 remaining, 1,000 due, 3,000
  // adjusted and 2,000 of that offset, they are 2,000 taken off by a return, 2,000 from the
  // balance and 1,000 as a settlement.
  const isReturn = type === 'return'
  const settled = [
    { label: isReturn ? 'خُصم مما عليه' : 'خُصم براجع', amount: remaining - due - adjusted },
    { label: 'من الرصيد', amount: offset },
    { label: 'تسوية', amount: adjusted - offset },
  ]
  // Total and paid stand even at zero; a settled part is listed only above zero. The labels serve
  // as React keys in the card, so they must differ within one list.
  return [
    { label: 'الإجمالي', amount: total },
    { label: isReturn ? 'أُعيد للزبون' : 'المدفوع', amount: paid },
    ...settled.filter(({ amount }) => amount > 0),
  ]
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

/**
 * The amount sits in a growing box aligned to its end, so it gets all the width that the label
 * leaves.
 */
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
