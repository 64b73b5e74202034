/*
 * Sets a finished count beside the figure it should have come to and breaks that figure down line
 * by line. The caller passes the books' figures, the count and the difference that is left; from
 * these the component works backwards to the expected amount, and whatever separates it from the
 * books' own figure is shown as a correction from a closed shift. It keeps no state, so a new
 * count or difference simply redraws the whole breakdown.
 */
import { StyleSheet, View } from 'react-native'

import {
  DRAWER_OPENS_LABEL,
  type DrawerFigures,
  drawerOpensText,
  PAID_FROM_ELSEWHERE,
  shiftVariance,
} from '@/core/till/drawer'
import type { MoneyAmount } from '@/core/values/money'
import { useMoneyText } from '@/store/views/moneyText'
import { Caution } from '@/ui/notices/Caution'
import { Card } from '@/ui/page/Card'
import { BalanceCard, SumLine } from '@/ui/panels/figures'
import { MoneyColumn } from '@/ui/text/MoneyColumn'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { toneColors } from '@/ui/theme/tones'
import { READING_TONE } from './shownShift'

type DifferenceProps = {
  drawer: DrawerFigures
  counted: MoneyAmount
  /** What is missing or over once earlier drawers have explained their part. */
  found: MoneyAmount
  drawerOpens: number | undefined
}

/** How the count compares with the books, and how the books come to their figure. */
export function Difference({ drawer, counted, found, drawerOpens }: DifferenceProps) {
  const { c } = useTheme()
  const moneyText = useMoneyText()
  const { float, takings, paidOut } = drawer
  // The expected amount is derived from the difference, not read from the drawer, so the lines
  // agree with a result that earlier shifts have already altered.
  const { expected, variance, reading, label } = shiftVariance(counted - found, counted)
  // With 150 in the books, 30 counted and nothing found missing, 30 is expected and the correction
  // is 30 - 150 = -120. Below zero it explains a shortfall, above zero an overage, and at zero
  // both its sentence and its line are left out.
  const corrected = expected - drawer.expected
  // An empty or missing text leaves the whole line out of the breakdown.
  const opens = drawerOpensText(drawerOpens)
  return (
    <>
      <BalanceCard label={label} amount={Math.abs(variance)} tone={toneColors(c, READING_TONE[reading]).fg} />
      {corrected !== 0 && (
        <Muted align="center">
          {`${moneyText(Math.abs(corrected))} سببها تصحيح في وردية أُقفلت، فلا تُحسب ${corrected < 0 ? 'عجزًا' : 'زيادة'}.`}
        </Muted>
      )}
      {drawer.expected < 0 && <Caution>{PAID_FROM_ELSEWHERE}</Caution>}
      <Card style={styles.breakdown}>
        <MoneyColumn amounts={[float, takings, paidOut, corrected, expected, counted]}>
          <SumLine label="رصيد البداية" amount={float} />
          <SumLine label="دخل الدرج" amount={takings} />
          <SumLine label="خرج من الدرج" amount={paidOut} />
          {corrected !== 0 && <SumLine label="تصحيح في وردية أُقفلت" amount={corrected} />}
          {opens && (
            <View style={styles.line}>
              <Text grow size={14} tone={c.inkSoft}>
                {DRAWER_OPENS_LABEL}
              </Text>
              <Text size={14}>{opens}</Text>
            </View>
          )}
          <View style={[styles.result, { borderColor: c.rule }]}>
            <SumLine isResult label="المتوقَّع" amount={expected} />
            <SumLine isResult label="ما عددته" amount={counted} />
          </View>
        </MoneyColumn>
      </Card>
    </>
  )
}

const styles = StyleSheet.create({
  breakdown: { gap: 10 },
  line: { flexDirection: 'row', alignItems: 'baseline', gap: 4 },
  result: { gap: 10, borderTopWidth: StyleSheet.hairlineWidth, paddingTop: 10 },
})
