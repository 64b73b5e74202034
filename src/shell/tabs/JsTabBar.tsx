import { router, usePathname } from 'expo-router'
import { Pressable, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { isWithinRoute } from '@/shell/guards/spaceRoutes'
import { GlassBackdrop, hasGlass } from '@/ui/controls/GlassBackdrop'
import { Drawing } from '@/ui/icons/Drawing'
import { DOCK, useHasCreateButton } from '@/ui/page/dock'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { shadow } from '@/ui/theme/tokens'
import { FanButton } from './FanButton'
import { useFan } from './fan'
import { type TabPage, useTabs } from './useTabs'

const ROUND = 999

/**
 * A page that opens for the first time takes a slow phone a while. Until then its tab is lit: from the first touch, and
 * past its end, where a browser would put the light out before it hears of the tap.
 */
const LIT_UNTIL_OPEN: object = { delayPressIn: 0, delayPressOut: 300 }

/** The dock: the tabs and the create button, floating over the foot of the page. */
export function JsTabBar() {
  const { c } = useTheme()
  const { bottom } = useSafeAreaInsets()
  const { actions } = useFan()
  const path = usePathname()
  const hasCreateButton = useHasCreateButton()
  const ground = { backgroundColor: c.card, borderColor: c.ruleSoft, borderWidth: StyleSheet.hairlineWidth }

  return (
    <View style={[styles.dock, { bottom: bottom + DOCK.lift }]}>
      <View role="tablist" style={[styles.tabs, !hasGlass && ground]}>
        <GlassBackdrop radius={ROUND} />
        {useTabs().map((tab) => (
          <Tab key={tab.path} {...tab} selected={isWithinRoute(path, tab.path)} />
        ))}
      </View>
      {actions.length > 0 && (hasCreateButton ? <FanButton /> : <View style={styles.noButton} />)}
    </View>
  )
}

function Tab({ path, label, icon, selected }: TabPage & { selected: boolean }) {
  const { c } = useTheme()
  const { setFan } = useFan()
  const tone = selected ? c.accentFg : c.muted
  const open = () => {
    setFan(false)
    router.navigate(path)
  }

  return (
    <Pressable
      {...LIT_UNTIL_OPEN}
      role="tab"
      aria-label={label}
      aria-selected={selected}
      onPress={open}
      style={({ pressed }) => [styles.tab, (selected || pressed) && { backgroundColor: c.accentSoft }]}
    >
      <Drawing svg={selected ? icon.filled : icon.plain} size={20} color={tone} />
      <Text bold size={10} tone={tone} numberOfLines={1}>
        {label}
      </Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  dock: {
    position: 'absolute',
    start: DOCK.inset,
    end: DOCK.inset,
    flexDirection: 'row',
    alignItems: 'flex-end',
    gap: 10,
    pointerEvents: 'box-none',
  },
  // The tabs keep their places.
  noButton: { width: DOCK.fab },
  tabs: {
    flex: 1,
    flexDirection: 'row',
    minHeight: DOCK.fab,
    padding: 6,
    borderRadius: ROUND,
    boxShadow: shadow.bar,
  },
  tab: { flex: 1, alignItems: 'center', justifyContent: 'center', paddingTop: 3, borderRadius: ROUND },
})
