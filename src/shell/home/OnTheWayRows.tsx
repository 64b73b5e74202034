/*
 * Draws one pressable notice for each way of being paid that still holds money back, cards first
 * and then the delivery apps. The outer component settles permission and the list of ids, and each
 * row looks up its own money.
 */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import { hasOnTheWay, onTheWayLine } from '@/core/money/onTheWay'
import { CARD_RAIL, railById } from '@/core/money/rails'
import { useCapabilities } from '@/store/team/capabilities'
import { useSettings } from '@/store/views/settings'
import { useAppRails, useRailMoney } from '@/store/views/takings'
import { NoticeCard } from '@/ui/panels/NoticeCard'
import { Amount } from '@/ui/text/Amount'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** Money that was taken by card or by a delivery app and has not reached the business yet. */
export function OnTheWayRows() {
  const { seeReports } = useCapabilities()
  const rails = [CARD_RAIL.id, ...useAppRails()]
  // Each id gets its own component because the row calls hooks, which may not run in a loop whose
  // length can change. Without the permission this is false, which React draws as nothing.
  return seeReports && rails.map((id) => <OnTheWayRow key={id} railId={id} />)
}

function OnTheWayRow({ railId }: { railId: string }) {
  const { c } = useTheme()
  const rail = railById(railId, useSettings())
  const money = useRailMoney(railId)
  if (!money || !hasOnTheWay(money.summary)) return null
  // An app's page needs to be told which rail to settle, while cards open the same page without a
  // parameter.
  const open = () => router.push(rail.app ? { pathname: '/settle', params: { rail: railId } } : '/settle')
  return (
    <NoticeCard
      icon={rail.app ? 'delivery' : 'card'}
      accessibilityLabel={`${rail.money}، ${onTheWayLine(money.summary, rail)}`}
      onPress={open}
    >
      <View style={styles.words}>
        <Text bold numberOfLines={1}>
          {rail.money}
        </Text>
        <Text size={12.5} numberOfLines={1} tone={money.late ? c.warn : c.muted}>
          {onTheWayLine(money.summary, rail)}
        </Text>
      </View>
      <Amount value={money.summary.total} />
    </NoticeCard>
  )
}

const styles = StyleSheet.create({ words: { flex: 1 } })
