import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import { hasOnTheWay, onTheWayLine } from '@/core/money/onTheWay'
import { CARD_RAIL, railById } from '@/core/money/rails'
import { useCapabilities } from '@/store/team/capabilities'
import { useSettings } from '@/store/views/settings'
import { useAppRails, useRailMoney } from '@/store/views/takings'
import { IconTile } from '@/ui/icons/IconTile'
import { Card } from '@/ui/page/Card'
import { RowPress } from '@/ui/rows/RecordRow'
import { Amount } from '@/ui/text/Amount'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** Money that was taken by card or by a delivery app and has not reached the business yet. */
export function OnTheWayRows() {
  const { seeReports } = useCapabilities()
  const rails = [CARD_RAIL.id, ...useAppRails()]
  return seeReports && rails.map((id) => <OnTheWayRow key={id} railId={id} />)
}

function OnTheWayRow({ railId }: { railId: string }) {
  const { c } = useTheme()
  const rail = railById(railId, useSettings())
  const money = useRailMoney(railId)
  if (!money || !hasOnTheWay(money.summary)) return null
  const open = () => router.push(rail.app ? { pathname: '/settle', params: { rail: railId } } : '/settle')
  return (
    <Card style={styles.card}>
      <RowPress
        accessibilityLabel={`${rail.money}، ${onTheWayLine(money.summary, rail)}`}
        onPress={open}
        style={styles.row}
        pressedStyle={{ backgroundColor: c.cardAlt }}
      >
        <IconTile name={rail.app ? 'delivery' : 'card'} size={44} />
        <View style={styles.words}>
          <Text bold numberOfLines={1}>
            {rail.money}
          </Text>
          <Text size={12.5} numberOfLines={1} tone={money.late ? c.warn : c.muted}>
            {onTheWayLine(money.summary, rail)}
          </Text>
        </View>
        <Amount value={money.summary.total} />
      </RowPress>
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { padding: 0, borderRadius: 20, overflow: 'hidden' },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 64,
    paddingHorizontal: 14,
    paddingVertical: 10,
  },
  words: { flex: 1 },
})
