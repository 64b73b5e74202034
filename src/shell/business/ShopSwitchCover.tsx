/*
 * Draws a full cover with the name of the business being opened for as long as the store reports a
 * switch. It has no timer or state of its own: it goes when switchingTo is empty.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native'

import { useShops } from '@/store/views/shops'
import { IconTile } from '@/ui/icons/IconTile'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** Hides the pages while the books of one business give way to another's. */
export function ShopSwitchCover() {
  const { c } = useTheme()
  const { switchingTo } = useShops()
  if (!switchingTo) return null
  // Read out as one element whose label already tells what is happening, so the spinner is hidden
  // from screen readers.
  return (
    <View
      accessible
      role="progressbar"
      aria-label={`جارٍ فتح ${switchingTo.name}`}
      aria-live="polite"
      style={[StyleSheet.absoluteFill, styles.cover, { backgroundColor: c.paper }]}
    >
      <IconTile name="shop-2" size={64} style={styles.badge} />
      <Muted>جارٍ فتح</Muted>
      <Text bold size={20} align="center" numberOfLines={2}>
        {switchingTo.name}
      </Text>
      <ActivityIndicator aria-hidden color={c.accentFg} style={styles.spinner} />
    </View>
  )
}

const styles = StyleSheet.create({
  cover: { alignItems: 'center', justifyContent: 'center', padding: 32 },
  badge: { marginBottom: 14 },
  spinner: { marginTop: 16 },
})
