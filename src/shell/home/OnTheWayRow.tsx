/*
 * Shows a single card with the total of card takings that are still on their way, and a line that
 * describes them. The store supplies the summary, and CARD_RAIL supplies the wording for both the
 * title and the line. It is a plain display with nothing to press.
 */
import { StyleSheet, View } from 'react-native'

import { hasOnTheWay, onTheWayLine } from '@/core/money/onTheWay'
import { CARD_RAIL } from '@/core/money/rails'
import { useCapabilities } from '@/store/team/capabilities'
import { useOnTheWay } from '@/store/views/takings'
import { IconTile } from '@/ui/icons/IconTile'
import { Card } from '@/ui/page/Card'
import { Amount } from '@/ui/text/Amount'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** Money that was taken by card and has not reached the business's account yet. */
export function OnTheWayRow() {
  const { c } = useTheme()
  const { seeReports } = useCapabilities()
  const cards = useOnTheWay()
  // Nothing is drawn for a user who may not see reports, before the takings are there, or when the
  // summary holds nothing on its way.
  if (!seeReports || !cards || !hasOnTheWay(cards.summary)) return null
  return (
    <Card style={styles.card}>
      <IconTile name="card" size={44} />
      <View style={styles.words}>
        <Text bold numberOfLines={1}>
          {CARD_RAIL.money}
        </Text>
        <Text size={12.5} numberOfLines={1} tone={cards.late ? c.warn : c.muted}>
          {onTheWayLine(cards.summary, CARD_RAIL)}
        </Text>
      </View>
      <Amount value={cards.summary.total} />
    </Card>
  )
}

/**
 * The words take the space that is left and are cut to one line each, so the amount keeps its
 * place.
 */
const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 64,
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderRadius: 20,
  },
  words: { flex: 1 },
})
