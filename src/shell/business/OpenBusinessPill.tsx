/*
 * Shows the name of the open business as one wide button and leaves the switching to its caller
 * through onPress. It reads the business from the store itself, so a screen can place it without
 * passing anything else.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { useOpenBusiness } from '@/store/views/shops'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { radius } from '@/ui/theme/tokens'

/** Names the open business, for a screen that offers to switch it. */
export function OpenBusinessPill({ onPress }: { onPress: () => void }) {
  const { c } = useTheme()
  const business = useOpenBusiness()
  // Until the store has an open business there is no name to show, and the pill takes no room.
  if (!business) return null
  // The whole pill is the button; the word at its end is only text. The label therefore says both
  // the name and the action.
  return (
    <Pressable
      role="button"
      aria-label={`النشاط المفتوح: ${business.name}. تبديل النشاط`}
      onPress={onPress}
      style={({ pressed }) => [
        styles.pill,
        { backgroundColor: c.accentSoft, borderColor: c.accent },
        pressed && styles.pressed,
      ]}
    >
      <FlatIcon name={business.own ? 'shop-2' : 'buildings-2'} color={c.accentFg} />
      <View style={styles.words}>
        <Muted size={11}>النشاط المفتوح</Muted>
        <Text bold numberOfLines={1}>
          {business.name}
        </Text>
      </View>
      <Text bold size={13} tone={c.accentFg}>
        تبديل
      </Text>
      <LineIcon name="down" size={16} color={c.accentFg} />
    </Pressable>
  )
}

/**
 * The words take the room that is left, so a long name is cut to one line instead of pushing the
 * switch word and the arrow out.
 */
const styles = StyleSheet.create({
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingHorizontal: 12,
    paddingVertical: 6,
    borderWidth: 1,
    borderRadius: radius,
  },
  words: { flex: 1 },
  pressed: { opacity: 0.75 },
})
