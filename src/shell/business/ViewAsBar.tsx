/*
 * Shows whose eyes the owner is looking through and offers the way back to his own account. The
 * bar lies over the top edge, outside the flow of the layout, and reports its height through
 * onBand so that the shell can move the pages down by as much. It is drawn only while the store
 * holds a viewed person.
 */
import { router } from 'expo-router'
import { Pressable, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { ROLE_LABEL } from '@/core/team/membership'
import { stopViewAs, useViewAs } from '@/store/writes/viewAs'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'

/** The band's height until it has measured itself. */
export const VIEW_AS_BAND = 52

const BACK_TO_MY_ACCOUNT = 'رجوع إلى حسابي'

/**
 * The view is ended before the navigation, so that the account page is reached as the owner and
 * not as the member. dismissTo goes back to that page if it lies in the stack, and otherwise
 * replaces the current one.
 */
function leaveView(): void {
  stopViewAs()
  router.dismissTo('/account')
}

/** Stays on top while the owner looks through the eyes of a member. `onBand` hears its height below the safe area. */
export function ViewAsBar({ onBand }: { onBand: (height: number) => void }) {
  const { c } = useTheme()
  const { top } = useSafeAreaInsets()
  const person = useViewAs()
  if (!person) return null

  // The measured height contains the padding for the safe area, which is taken off again: a band
  // of 107 with an inset of 47 reports 60. Rounding avoids new margins for fractions of a point,
  // and the lower bound keeps the margin from turning negative.
  return (
    <View
      role="banner"
      onLayout={({ nativeEvent }) => onBand(Math.max(0, Math.round(nativeEvent.layout.height - top)))}
      style={[styles.band, { paddingTop: top, backgroundColor: c.paper }]}
    >
      <View style={[styles.bar, { backgroundColor: c.warnSoft, borderColor: c.warn }]}>
        <FlatIcon name="eye" size={20} color={c.warn} />
        <Text bold grow size={12} tone={c.warn} numberOfLines={2}>
          {`تعرض التطبيق كما يراه ${person.name ?? person.email ?? ''} (${ROLE_LABEL[person.role]}) · لا يُحفظ شيء`}
        </Text>
        <Pressable role="button" aria-label={BACK_TO_MY_ACCOUNT} onPress={leaveView} style={styles.target}>
          {({ pressed }) => (
            <View style={[styles.button, { backgroundColor: c.warn }, pressed && styles.pressed]}>
              <Text bold size={12} tone={c.warnInk}>
                {BACK_TO_MY_ACCOUNT}
              </Text>
            </View>
          )}
        </Pressable>
      </View>
    </View>
  )
}

/**
 * The bar is at least as high as the constant that the shell starts with, so the pages begin near
 * their final place. Larger text may make it higher, and onLayout then reports that.
 */
const styles = StyleSheet.create({
  band: { position: 'absolute', top: 0, start: 0, end: 0 },
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: VIEW_AS_BAND,
    paddingHorizontal: 14,
    paddingVertical: 3,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  target: { justifyContent: 'center', minHeight: TOUCH_TARGET },
  button: { paddingHorizontal: 12, paddingVertical: 6, borderRadius: 999 },
  pressed: { opacity: 0.75 },
})
