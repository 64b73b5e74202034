/*
 * Draws a panel about the day of the default rep, with a link to the full page, and nothing at all
 * without a rep or without the sales reps module. The title and the link do not wait for the day;
 * the hint needs it, and the figures also need at least one stop.
 */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import { useHasModule } from '@/store/views/settings'
import { useDefaultRep, useRepDay } from '@/store/views/wholesale'
import { FigureRow, Labelled, LabelledMoney } from '@/ui/panels/figures'
import { Panel } from '@/ui/panels/Panel'
import { OfCount } from '@/ui/text/OfCount'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** On the home of a sales rep: how far he is on today's round, and what he has collected. */
export function RepHomeCard() {
  const { c } = useTheme()
  const rep = useDefaultRep()
  const hasReps = useHasModule('salesReps')
  // Hooks must run before the early return below, so a module that is off is handled by passing
  // undefined for the rep.
  const day = useRepDay(hasReps ? rep : undefined)
  if (!rep || !hasReps) return null

  // Undefined without a day, but an empty string for a day without routes, and only the latter
  // brings up the text that there is none.
  const routes = day?.routes.map(({ name }) => name).join('، ')
  return (
    <Panel
      title="يوم المندوب"
      icon="delivery"
      hint={day && (routes || 'لا يوجد خط لهذا اليوم.')}
      action={{
        label: 'افتح',
        accessibilityLabel: 'افتح يوم المندوب',
        onPress: () => router.push('/rep-day'),
      }}
    >
      {day && day.stops.length > 0 && (
        <View style={styles.figures}>
          <FigureRow ruled>
            <Labelled label="الزيارات">
              <OfCount
                done={day.visited}
                of={day.stops.length}
                tone={day.visited === day.stops.length ? c.paid : undefined}
              />
            </Labelled>
            <LabelledMoney label="المحصّل" amount={day.collected} tone={c.paid} />
          </FigureRow>
        </View>
      )}
    </Panel>
  )
}

const styles = StyleSheet.create({ figures: { paddingHorizontal: 14, paddingBottom: 14 } })
