/*
 * Shows the outcome of an action as a tinted box with its paragraphs, a cross and, if given, one
 * button for a next step. The owner keeps the `Notice` and has to clear it in `onDismiss`, since
 * nothing is remembered here. The tone sets the background as well as the colour of the texts and
 * the cross.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { LineIcon } from '@/ui/icons/LineIcon'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { type Tone, toneColors } from '@/ui/theme/tones'

/**
 * The lines of one notice have to differ, as the text of each is its React key.
 */
export type Notice = {
  readonly tone: Extract<Tone, 'debt' | 'warn' | 'paid'>
  /** Each is a paragraph. */
  readonly lines: readonly string[]
  /**
   * Pressing it leaves the notice standing, so a handler that wants it gone has to clear it.
   */
  readonly action?: { readonly label: string; readonly onPress: () => void }
}

/** What came of an action, until it is dismissed. */
export function NoticeRow({ notice, onDismiss }: { notice: Notice | undefined; onDismiss: () => void }) {
  const { c } = useTheme()
  // Covers a missing notice and one without lines alike, so no empty box is drawn. An `action`
  // without lines isn't shown either.
  if (!notice?.lines.length) return null
  const { bg, fg } = toneColors(c, notice.tone)
  return (
    <View role="status" aria-live="polite" style={[styles.notice, { backgroundColor: bg }]}>
      <View style={styles.head}>
        <View style={styles.lines}>
          {notice.lines.map((line) => (
            <Text key={line} size={12.5} tone={fg}>
              {line}
            </Text>
          ))}
        </View>
        <Pressable role="button" aria-label="إغلاق" onPress={onDismiss} style={styles.close}>
          <LineIcon name="close" size={15} color={fg} />
        </Pressable>
      </View>
      {notice.action && (
        <Pressable
          role="button"
          onPress={notice.action.onPress}
          style={({ pressed }) => [styles.action, { backgroundColor: c.card }, pressed && styles.pressed]}
        >
          <Text bold size={12.5} tone={fg}>
            {notice.action.label}
          </Text>
        </Pressable>
      )}
    </View>
  )
}

/**
 * The box pads only its start: the touch area of the cross and the padding of `lines` make the
 * other room, and `action` brings its own 12 below.
 */
const styles = StyleSheet.create({
  notice: { gap: 8, paddingStart: 12, borderRadius: 12 },
  head: { flexDirection: 'row', alignItems: 'flex-start' },
  lines: { flex: 1, paddingVertical: 10 },
  close: { width: TOUCH_TARGET, height: TOUCH_TARGET, alignItems: 'center', justifyContent: 'center' },
  action: {
    alignSelf: 'flex-start',
    justifyContent: 'center',
    minHeight: TOUCH_TARGET,
    marginBottom: 12,
    paddingHorizontal: 14,
    borderRadius: 10,
  },
  pressed: { opacity: 0.6 },
})
