/*
 * Shows the switch that turns a project's sale into a claim and, once it is on, the two
 * percentages behind it and the sums that follow from them. The block keeps no state: texts,
 * switch and computed figures come in through the props, and each edit goes straight back out
 * through a callback. Percents edits the retention and recovery texts, while Sums formats the
 * figures it is handed and passes each to Sum as one row. Tax rules the claim out, so with tax on
 * a notice stands where the switch would be.
 */
import { StyleSheet, View } from 'react-native'

import { type ClaimFigures, RECOVERY_CAP_TEXT } from '@/core/projects/contract/claims'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { PercentInput } from '@/features/projects/PercentInput'
import { Field } from '@/ui/forms/Field'
import { Hint } from '@/ui/forms/Hint'
import { Panel, Quiet } from '@/ui/panels/Panel'
import { Toggle } from '@/ui/settings/rows'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type ClaimBlockProps = {
  on: boolean
  onOn: (on: boolean) => void
  taxOn: boolean
  retentionPct: string
  onRetentionPct: (text: string) => void
  recoveryPct: string
  onRecoveryPct: (text: string) => void
  /**
   * While this is undefined neither percentages nor sums are shown, even with the switch on.
   */
  figures: ClaimFigures | undefined
  /** The part of the project's advance that has not been taken back yet. */
  advanceLeft: MoneyAmount
  decimals: number
  symbol: string
}

/** Offers to write a project's sale as a claim, and shows what that comes to. */
export function ClaimBlock(props: ClaimBlockProps) {
  const { on, onOn, taxOn, figures } = props
  // The percentages and sums need three things at once: the switch on, no tax, and figures.
  // Turning tax on hides them without calling onOn, so the owner's value of the switch is left as
  // it was and applies again when tax goes off.
  return (
    <Panel title="المستخلص" icon="bill-list" hint="المبلغ المحجوز واسترداد الدفعة المقدمة، حسب عقد المشروع">
      {taxOn ? (
        <Quiet>
          لا يمكن حساب المبلغ المحجوز واسترداد الدفعة المقدمة مع الضريبة حاليًا. أوقف الضريبة على هذه الفاتورة
          لتُكتب مستخلصًا.
        </Quiet>
      ) : (
        <Toggle
          divided
          label="اكتبها مستخلصًا"
          hint="يُخصم المبلغ المحجوز من الفاتورة، ويُسترد جزء من الدفعة المقدمة من رصيد العميل."
          value={on}
          onChange={onOn}
        />
      )}
      {on && !taxOn && figures && (
        <View style={styles.body}>
          <Percents {...props} />
          <Sums {...props} figures={figures} />
        </View>
      )}
    </Panel>
  )
}

/**
 * Both percentages travel as typed text, so a half-written number survives a render. With an
 * advance of 0 or less the recovery field stays editable and merely gains a hint that nothing is
 * left to take back.
 */
function Percents({
  retentionPct,
  onRetentionPct,
  recoveryPct,
  onRecoveryPct,
  advanceLeft,
}: ClaimBlockProps) {
  return (
    <View style={styles.percents}>
      <View style={styles.percent}>
        <Field label="النسبة المحجوزة %">
          <PercentInput value={retentionPct} onChange={onRetentionPct} />
        </Field>
      </View>
      <View style={styles.percent}>
        <Field label="الاسترداد %" hint={advanceLeft > 0 ? undefined : 'لا دفعة مقدمة متبقية'}>
          <PercentInput value={recoveryPct} onChange={onRecoveryPct} />
        </Field>
      </View>
    </View>
  )
}

function Sums({ figures, decimals, symbol }: ClaimBlockProps & { figures: ClaimFigures }) {
  const { c } = useTheme()
  // Formats without the symbol, because Sum sets the symbol beside the figure in smaller type. The
  // minus before retention and recovery is added as text, so both are expected as positive
  // amounts.
  const money = (amount: MoneyAmount) => formatMoney(amount, decimals)
  return (
    <>
      <Sum label="إجمالي الأعمال" figure={money(figures.gross)} symbol={symbol} />
      <Sum label="يخصم: مبلغ محجوز حتى التسليم" figure={`− ${money(figures.retention)}`} symbol={symbol} />
      <Sum label="يخصم: استرداد الدفعة المقدمة" figure={`− ${money(figures.recovery)}`} symbol={symbol} />
      <Sum isResult label="المستحق الآن" figure={money(figures.dueNow)} symbol={symbol} />
      {figures.cap && <Hint tone={c.warn}>{RECOVERY_CAP_TEXT[figures.cap]}</Hint>}
    </>
  )
}

type SumProps = { label: string; figure: string; symbol: string; isResult?: boolean }

function Sum({ label, figure, symbol, isResult }: SumProps) {
  const { c } = useTheme()
  // Spread into the label and the figure alike, so the two halves of a row keep the same size,
  // weight and colour.
  const look = isResult ? { size: 17, bold: true, tone: c.debt } : { size: 14 }
  return (
    <View style={[styles.sum, isResult && [styles.result, { borderColor: c.rule }]]}>
      <Text {...look} grow>
        {label}
      </Text>
      <Num {...look}>{figure}</Num>
      <Muted size={12}>{symbol}</Muted>
    </View>
  )
}

const styles = StyleSheet.create({
  body: { gap: 6, paddingHorizontal: 14, paddingBottom: 14 },
  percents: { flexDirection: 'row', gap: 10, marginBottom: 6 },
  percent: { flex: 1 },
  sum: { flexDirection: 'row', alignItems: 'baseline', gap: 4 },
  result: { paddingTop: 6, borderTopWidth: StyleSheet.hairlineWidth },
})
