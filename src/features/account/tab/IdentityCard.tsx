/*
 * Shows the open business, the user's place in it and the sync state on one card that can be
 * pressed. The texts are worked out first from the settings, the session and the list of
 * businesses, then used for both the visible lines and the spoken label. The press itself does
 * nothing here but call the caller's handler.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { SyncDot } from '@/features/sync/SyncDot'
import { DEMO_ACTOR, useDemo } from '@/store/demo/demoMode'
import { useSession } from '@/store/session/session'
import { useInPersonalSpace } from '@/store/views/personal'
import { useSetting } from '@/store/views/settings'
import { useShops } from '@/store/views/shops'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { IdentityAvatar } from './IdentityAvatar'
import { openBusinessName, personLine } from './identity'

/** The open business, who the user is in it, and whether all is saved. */
export function IdentityCard({ onPress }: { onPress: () => void }) {
  const { c } = useTheme()
  const { user } = useSession()
  const shops = useShops()
  const business = openBusinessName(useSetting('merchantName'), shops)
  // The demo has an actor of its own, whose name takes the place of the signed-in user's.
  const name = useDemo() ? DEMO_ACTOR.name : user?.displayName
  // A user without a name gives an empty text, for which the avatar draws an icon instead of a
  // letter.
  const person = name?.trim() ?? ''
  const secondLine = personLine(person, shops)
  return (
    <Card style={styles.card}>
      {/* The card's button lies under its content, because the sync dot is a button of its own. */}
      <Pressable
        role="button"
        aria-label={`${business}، ${secondLine}. النشاط والحساب`}
        onPress={onPress}
        style={({ pressed }) => [StyleSheet.absoluteFill, pressed && { backgroundColor: c.cardAlt }]}
      />
      <View style={styles.untouched}>
        <IdentityAvatar
          logo={useSetting('logo')}
          business={business}
          person={person}
          photo={user?.photoURL ?? undefined}
          size={58}
          ring={c.card}
          wallet={useInPersonalSpace()}
        />
      </View>
      <View style={styles.words}>
        <View aria-hidden style={styles.untouched}>
          <Text bold size={18} numberOfLines={1}>
            {business}
          </Text>
          <Muted numberOfLines={1}>{secondLine}</Muted>
        </View>
        <SyncDot />
      </View>
      <View style={styles.untouched}>
        <LineIcon name="forward" color={c.muted} />
      </View>
    </Card>
  )
}

/**
 * `untouched` lets presses fall through to the button underneath. `words` uses box-none instead,
 * which ignores presses on the column itself but lets the sync dot inside it receive them; with
 * none, the dot would be dead. The hidden overflow keeps the pressed background within the rounded
 * corners.
 */
const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    padding: 14,
    borderRadius: 20,
    overflow: 'hidden',
  },
  words: { flex: 1, marginStart: 6, pointerEvents: 'box-none' },
  untouched: { pointerEvents: 'none' },
})
