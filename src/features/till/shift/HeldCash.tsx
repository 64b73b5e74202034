/*
 * Deals with closing a shift while drivers still have money on them, in two steps that share the
 * same props. The card lists what each driver holds and leads to the delivery page to settle it;
 * the question lists the same lines again and resolves to whether the shift closes regardless.
 * Neither checks for an empty list, so the caller has to decide whether there is anything to warn
 * about.
 */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import { type DriverHolding, holdingLine } from '@/core/food/handover'
import { showAlert } from '@/platform/device/alerts'
import { Button } from '@/ui/controls/Button'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { Card } from '@/ui/page/Card'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type HeldCashProps = { holdings: readonly DriverHolding[]; decimals: number }

/** The money that drivers still carry, which the count of the drawer would miss. */
export function HeldCash({ holdings, decimals }: HeldCashProps) {
  const { c } = useTheme()
  return (
    <Card style={[styles.card, { borderColor: c.warn }]}>
      <View style={styles.head}>
        <FlatIcon name="danger-triangle" size={22} color={c.warn} />
        <Text bold grow tone={c.warn}>
          لا يمكن إقفال الوردية والسائقون يحملون مبالغ
        </Text>
      </View>
      {holdings.map((holding) => (
        <Text key={holding.driverId}>{holdingLine(holding, decimals)}</Text>
      ))}
      <Button variant="secondary" onPress={() => router.push('/delivery')}>
        حاسب السائق
      </Button>
    </Card>
  )
}

/** Whether the shift closes all the same. */
export function askToLeaveCash({ holdings, decimals }: HeldCashProps): Promise<boolean> {
  // Resolves to true through the destructive button alone and never rejects, so a caller can
  // simply await it. That button stays second, since the screen's tests pick it by its place.
  return new Promise((answer) =>
    showAlert({
      title: 'إقفال الوردية والسائقون يحملون مبالغ؟',
      message: holdings.map((holding) => holdingLine(holding, decimals)).join('\n'),
      buttons: [
        { text: 'تراجع', style: 'cancel', onPress: () => answer(false) },
        { text: 'أقفل الوردية', style: 'destructive', onPress: () => answer(true) },
      ],
      // Without this, dismissing the alert without a button would leave the caller waiting
      // forever.
      onDismiss: () => answer(false),
    }),
  )
}

const styles = StyleSheet.create({
  card: { gap: 8, borderWidth: 1 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 8 },
})
