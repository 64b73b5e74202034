/*
 * Shows three counts of the memberships and two buttons, one to the door and one to a new
 * subscription. The outer component settles whether this user gets the panel at all, and the inner
 * one reads the figures and lays them out. Nothing is drawn until there are figures.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { openDoor, openNewSubscription, openSubscriptions } from '@/features/memberships/memberPages'
import { useCapabilities } from '@/store/team/capabilities'
import { useMemberFigures } from '@/store/views/memberships'
import { useHasModule } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Panel } from '@/ui/panels/Panel'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** How the club stands today, and the way to its door. */
export function MembershipsHomePanel() {
  const hasMemberships = useHasModule('memberships')
  const { sell } = useCapabilities()
  // ClubToday is a component of its own so that its hooks, useMemberFigures among them, run only
  // with the module on and the right to sell. A hook can't be called behind a condition in this
  // one.
  return hasMemberships && sell ? <ClubToday /> : null
}

function ClubToday() {
  const { c } = useTheme()
  const figures = useMemberFigures()
  if (!figures) return null
  const { active, soon, today } = figures
  return (
    <Panel title="الاشتراكات" icon="ticket" action={{ label: 'الكل', onPress: openSubscriptions }}>
      <View style={styles.body}>
        <View style={styles.line}>
          <Tile label="نشط" value={active} tone={c.paid} />
          <Tile label="ينتهي خلال 7 أيام" value={soon} tone={soon > 0 ? c.warn : c.ink} />
          <Tile label="حضور اليوم" value={today} tone={c.ink} />
        </View>
        <View style={styles.line}>
          <Button onPress={openDoor} style={styles.equal}>
            تسجيل الحضور
          </Button>
          <Button variant="secondary" onPress={() => openNewSubscription()} style={styles.equal}>
            اشتراك جديد
          </Button>
        </View>
      </View>
    </Panel>
  )
}

/**
 * The whole tile is a button to the list of subscriptions, whichever count it shows. Label and
 * value are joined for a screen reader, which would otherwise meet two separate texts.
 */
function Tile({ label, value, tone }: { label: string; value: number; tone: string }) {
  const { c } = useTheme()
  return (
    <Pressable
      role="button"
      aria-label={`${label} ${value}`}
      onPress={openSubscriptions}
      style={({ pressed }) => [
        styles.tile,
        styles.equal,
        { backgroundColor: pressed ? c.paperAlt : c.cardAlt },
      ]}
    >
      <Muted size={12} align="center" numberOfLines={1}>
        {label}
      </Muted>
      <Num bold size={20} tone={tone}>
        {value}
      </Num>
    </Pressable>
  )
}

/**
 * `equal` gives three tiles a third of their line each and two buttons a half, gaps aside.
 */
const styles = StyleSheet.create({
  body: { gap: 10, paddingHorizontal: 14, paddingBottom: 14 },
  line: { flexDirection: 'row', gap: 8 },
  equal: { flex: 1 },
  tile: { alignItems: 'center', gap: 2, paddingHorizontal: 4, paddingVertical: 10, borderRadius: 12 },
})
