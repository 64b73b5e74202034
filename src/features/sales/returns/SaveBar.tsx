/*
 * Draws a bar with the return's total, a sentence on the money, any refusal, and the save button.
 * The draft supplies the figures and the saving, while the theme and the settings supply the
 * colours and the way amounts are written. The sentence is made from the total and the refund
 * alone.
 */
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { SumLine } from '@/ui/panels/figures'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { ReturnDraft } from './useReturnDraft'

/** Always in view: what the return is worth, and what saving it will do with that money. */
export function SaveBar({ draft }: { draft: ReturnDraft }) {
  const { c } = useTheme()
  const { bottom } = useSafeAreaInsets()
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  const { total } = draft.totals
  const outcome = outcomeOf(total, draft.refund, (amount) => `${formatMoney(amount, decimals)} ${symbol}`)
  // The safe area's inset is added to the bar's own 12, so an inset of 34 gives 46 and the button
  // stays clear of the screen's edge.
  return (
    <View
      style={[styles.bar, { backgroundColor: c.card, borderColor: c.ruleSoft, paddingBottom: bottom + 12 }]}
    >
      <SumLine label="قيمة الراجع" amount={total} />
      <Muted aria-live="polite">{draft.hasGoods ? outcome : 'اختر ما يرجع من الأصناف.'}</Muted>
      <RefusalNote text={draft.error} />
      <Button busy={draft.isBusy} disabled={!draft.hasGoods} onPress={draft.save}>
        حفظ الراجع
      </Button>
    </View>
  )
}

function outcomeOf(
  total: MoneyAmount,
  refund: MoneyAmount,
  written: (amount: MoneyAmount) => string,
): string {
  // Tested before the full refund, so a total and refund of 0 end here. The last case is reached
  // only with a refund between the two: 30 out of 100 leaves 70 for his account.
  if (refund <= 0) return `يُخصم ${written(total)} من حسابه، ولا يُعاد له مال الآن.`
  if (refund >= total) return `يُعاد له ${written(refund)} الآن.`
  return `يُعاد له ${written(refund)} الآن، ويُخصم ${written(total - refund)} من حسابه.`
}

const styles = StyleSheet.create({
  bar: { gap: 6, paddingHorizontal: 16, paddingTop: 12, borderTopWidth: StyleSheet.hairlineWidth },
})
