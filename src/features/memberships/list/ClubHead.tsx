/*
 * Draws the head of the member list: a card with four counts in two rows, then a button to the
 * check-in page and, for those who may manage the catalogue, one to the plans page. The counts
 * come from a store view and the colours from the theme, so the head takes no props and keeps no
 * state. Each part sits in a tour anchor whose id marks its place.
 */
import { StyleSheet } from 'react-native'

import { openDoor, openPlans } from '@/features/memberships/memberPages'
import { useCapabilities } from '@/store/team/capabilities'
import { useMemberFigures } from '@/store/views/memberships'
import { Button } from '@/ui/controls/Button'
import { Card } from '@/ui/page/Card'
import { TourAnchor } from '@/ui/page/tourSlots'
import { FigureRow, Labelled } from '@/ui/panels/figures'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** The club in four figures, and the two pages that belong to it. */
export function ClubHead() {
  const { manageCatalogue } = useCapabilities()
  return (
    <>
      <TourAnchor id="subs.tiles">
        <Card style={styles.card}>
          <ClubFigures />
        </Card>
      </TourAnchor>
      <TourAnchor id="subs.door" style={styles.buttons}>
        <Button onPress={openDoor} style={styles.equal}>
          تسجيل الحضور
        </Button>
        {manageCatalogue && (
          <Button variant="secondary" onPress={openPlans} style={styles.equal}>
            خطط الاشتراك
          </Button>
        )}
      </TourAnchor>
    </>
  )
}

function ClubFigures() {
  const { c } = useTheme()
  // While the view has no figures yet, the empty object lets the destructuring pass and each count
  // reads 0. Soon and expired take their alarm colour only above 0: 2 expired is drawn in c.debt,
  // 0 in c.muted.
  const { active = 0, soon = 0, expired = 0, today = 0 } = useMemberFigures() ?? {}
  const lines = [
    [
      { label: 'نشط', value: active, tone: c.paid },
      { label: 'ينتهي خلال 7 أيام', value: soon, tone: soon > 0 ? c.warn : c.muted },
    ],
    [
      { label: 'انتهى', value: expired, tone: expired > 0 ? c.debt : c.muted },
      { label: 'حضور اليوم', value: today, tone: c.ink },
    ],
  ]
  // The labels are fixed and differ, so the first of each row serves as its key. Only the second
  // row is ruled.
  return lines.map((figures, place) => (
    <FigureRow key={figures[0]?.label} ruled={place > 0}>
      {figures.map(({ label, value, tone }) => (
        <Labelled key={label} label={label}>
          <Num bold size={22} tone={tone}>
            {value}
          </Num>
        </Labelled>
      ))}
    </FigureRow>
  ))
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  buttons: { flexDirection: 'row', gap: 10 },
  equal: { flex: 1 },
})
