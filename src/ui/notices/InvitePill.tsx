/*
 * Draws an invitation as a pill with two press areas side by side: a wide one that accepts and a
 * small one that dismisses. It holds no state, so the owner has to stop rendering it after
 * `onDismiss`. The coloured `action` at the end of the wide area looks like a button but is a
 * plain view, so a press on it is simply a press on the whole.
 */
import type { ReactNode } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import { LineIcon } from '@/ui/icons/LineIcon'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'

/**
 * For a screen reader `label` stands in for the texts inside the wide button, so whatever matters
 * in `title`, `line` and `action` has to be said in it too.
 */
type InvitePillProps = {
  /** What is read out of the whole: why somebody would want it. */
  label: string
  /** Round, at the start. */
  mark: ReactNode
  /**
   * Kept to one line, as `line` is; longer text is cut off.
   */
  title: string
  line: string
  action: string
  onPress: () => void
  /**
   * Called by the cross alone: accepting the invitation doesn't dismiss it.
   */
  onDismiss: () => void
}

/** Invites to something new, until it is waved away. */
export function InvitePill({ label, mark, title, line, action, onPress, onDismiss }: InvitePillProps) {
  const { c } = useTheme()
  return (
    <Card style={styles.pill}>
      <Pressable
        role="button"
        aria-label={label}
        onPress={onPress}
        style={({ pressed }) => [styles.main, pressed && styles.pressed]}
      >
        {mark}
        <View style={styles.words}>
          <View style={styles.title}>
            <Text bold size={14} numberOfLines={1}>
              {title}
            </Text>
            <Text bold size={10} tone={c.accentFg} style={[styles.chip, { backgroundColor: c.accentSoft }]}>
              جديد
            </Text>
          </View>
          <Muted size={12} numberOfLines={1}>
            {line}
          </Muted>
        </View>
        <View style={[styles.action, { backgroundColor: c.accent }]}>
          <Text bold size={12.5} tone={c.accentInk}>
            {action}
          </Text>
        </View>
      </Pressable>
      <Pressable
        role="button"
        aria-label="إخفاء"
        onPress={onDismiss}
        style={({ pressed }) => [styles.close, pressed && styles.pressed]}
      >
        <View style={[styles.cross, { backgroundColor: c.paperAlt }]}>
          <LineIcon name="close" size={11} stroke={3} color={c.muted} />
        </View>
      </Pressable>
    </Card>
  )
}

/**
 * The cross is drawn 22 wide, but `close` around it gives the finger a full `TOUCH_TARGET`. That
 * area already makes room at the end of the pill, which is why `paddingEnd` takes back the 8 of
 * `padding` on that side.
 */
const styles = StyleSheet.create({
  pill: { flexDirection: 'row', alignItems: 'center', padding: 8, paddingEnd: 0, borderRadius: 30 },
  main: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: TOUCH_TARGET },
  pressed: { opacity: 0.7 },
  words: { flex: 1 },
  title: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  chip: { paddingHorizontal: 6, borderRadius: 8 },
  action: { justifyContent: 'center', height: 30, paddingHorizontal: 14, borderRadius: 15 },
  close: { width: TOUCH_TARGET, height: TOUCH_TARGET, alignItems: 'center', justifyContent: 'center' },
  cross: { width: 22, height: 22, alignItems: 'center', justifyContent: 'center', borderRadius: 11 },
})
