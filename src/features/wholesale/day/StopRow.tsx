/*
 * Draws one stop of the round as a row that can be pressed. Everything it shows is read from the
 * stop, and the visited flag governs the badge, the colour of the name and that of the line below.
 * The words of that line are made from the day's totals, with money written by the business's own
 * formatter. What happens on a press is left to the caller.
 */
import { StyleSheet, View } from 'react-native'

import type { RepStop } from '@/core/wholesale/repActivity'
import { CreditMark } from '@/features/wholesale/CreditMark'
import { useMoneyText } from '@/store/views/moneyText'
import { LineIcon } from '@/ui/icons/LineIcon'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { stopWords } from './stopWords'

type StopRowProps = {
  stop: RepStop
  /** Counted from 1. */
  place: number
  onPress: () => void
}

/** One customer of the round: whether the rep has been there, and what he owes. */
export function StopRow({ stop, place, onPress }: StopRowProps) {
  const { c } = useTheme()
  const written = useMoneyText()
  // The third stop wears a 3 until it is visited, then a tick. The amount on the far side needs a
  // debt above zero, so a settled customer shows none.
  const { customer, visited, today, credit, owed } = stop
  return (
    <PanelRow
      accessibilityLabel={customer.name}
      onPress={onPress}
      leading={
        <View style={[styles.badge, { backgroundColor: visited ? c.paidSoft : c.paperAlt }]}>
          {visited ? (
            <LineIcon name="check" size={18} stroke={2.6} color={c.paid} />
          ) : (
            <Num bold size={14} tone={c.inkSoft}>
              {place}
            </Num>
          )}
        </View>
      }
      title={customer.name}
      titleColor={visited ? c.inkSoft : undefined}
      subtitle={stopWords(today, written)}
      // It ends in an amount, which loses its first digits where the line is cut.
      subtitleLines={2}
      subtitleColor={visited ? c.paid : undefined}
      below={
        credit && (
          <View style={styles.credit}>
            <CreditMark kind={credit} />
          </View>
        )
      }
      trailing={owed > 0 && <Amount value={owed} tone={c.debt} />}
    />
  )
}

const styles = StyleSheet.create({
  badge: { width: 34, height: 34, borderRadius: 17, alignItems: 'center', justifyContent: 'center' },
  credit: { flexDirection: 'row', marginTop: 4 },
})
