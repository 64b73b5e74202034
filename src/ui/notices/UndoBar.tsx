/*
 * Shows a floating message with its buttons and calls `onDismiss` when the time is up. The bar
 * doesn't hide itself: it goes when its owner stops rendering it, which `onDismiss` therefore has
 * to bring about. The cross dismisses at once and `action` dismisses after it has run, while an
 * undo leaves the closing to `onUndo`.
 */
import { type PropsWithChildren, useEffect, useEffectEvent, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import { LineIcon } from '@/ui/icons/LineIcon'
import { alertRefusal } from '@/ui/notices/refusals'
import { FloatingBar } from '@/ui/page/FloatingBar'
import { AboveSheets } from '@/ui/sheets/AboveSheets'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'

type UndoBarProps = {
  message: string
  /** The bar stays, and tells of a failure: its owner closes it once the undoing has worked. */
  onUndo?: () => unknown
  onDismiss: () => void
  action?: { readonly label: string; readonly onPress: () => void }
  seconds?: number
}

/** Says what just happened, offers to take it back, and goes by itself. A new message gets its own full time. */
export function UndoBar({ message, onUndo, onDismiss, action, seconds = 10 }: UndoBarProps) {
  const { c } = useTheme()
  const [isUndoing, setUndoing] = useState(false)

  // Lets the timer reach the `onDismiss` of the latest render without depending on it. As a
  // dependency, a function written inline by the owner would start the time again on every render.
  const dismiss = useEffectEvent(onDismiss)
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new message starts the time again
  useEffect(() => {
    // `setTimeout` can't wait for Infinity and would fire almost at once, so a bar that is meant
    // to stay gets no timer.
    if (seconds === Infinity) return
    const timer = setTimeout(dismiss, seconds * 1000)
    // Drops the timer of the message before, and that of a bar that is taken away. Setting an
    // identical text doesn't rerun the effect, so the bar goes on with the time it has left.
    return () => clearTimeout(timer)
  }, [seconds, message])

  const undo = async () => {
    // Blocks a second undo until this one has ended, well or badly; the cross stays usable
    // meanwhile.
    setUndoing(true)
    try {
      // `onUndo` may return a plain value or a promise: a throw and a rejection both end in the
      // `catch`.
      await onUndo?.()
    } catch (error) {
      alertRefusal(error, 'تعذّر التراجع')
    } finally {
      setUndoing(false)
    }
  }

  const act = () => {
    // The action isn't waited for, and if it throws, the bar is not dismissed.
    action?.onPress()
    onDismiss()
  }

  return (
    <AboveSheets>
      <FloatingBar aboveTabs>
        <View role="status" aria-live="polite" style={[styles.bar, { backgroundColor: c.ink }]}>
          <Text size={13} tone={c.paper} numberOfLines={2} grow style={styles.message}>
            {message}
          </Text>
          {action && <BarButton label={action.label} onPress={act} />}
          {onUndo && (
            <BarButton label="تراجع" onPress={undo} disabled={isUndoing}>
              <LineIcon name="undo" size={15} stroke={2.6} color={c.paper} />
            </BarButton>
          )}
          <Pressable role="button" aria-label="إغلاق" onPress={onDismiss} style={styles.button}>
            <LineIcon name="close" size={16} color={c.paper} />
          </Pressable>
        </View>
      </FloatingBar>
    </AboveSheets>
  )
}

type BarButtonProps = PropsWithChildren<{ label: string; onPress: () => void; disabled?: boolean }>

/**
 * The label is both shown and read out; children, such as an icon, stand before it.
 */
function BarButton({ label, onPress, disabled, children }: BarButtonProps) {
  const { c } = useTheme()
  return (
    <Pressable
      role="button"
      aria-label={label}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.button, (pressed || disabled) && styles.dimmed]}
    >
      {children}
      <Text bold size={13.5} tone={c.paper}>
        {label}
      </Text>
    </Pressable>
  )
}

/**
 * `button` also serves the cross, so even an icon alone fills a full `TOUCH_TARGET`.
 */
const styles = StyleSheet.create({
  bar: { flexDirection: 'row', alignItems: 'center', borderRadius: 16, paddingStart: 14 },
  message: { marginVertical: 12 },
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 4,
    minWidth: TOUCH_TARGET,
    minHeight: TOUCH_TARGET,
    paddingHorizontal: 6,
  },
  dimmed: { opacity: 0.6 },
})
