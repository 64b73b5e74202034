/*
 * Draws the buttons that a sliding row uncovers on one side. The row's shared `lead` sets the
 * panel's width and the shared `isArmed` decides how the buttons divide it, both inside animated
 * styles, so a drag needs no new render. `isOpen` is ordinary React state and governs only what
 * keyboard and screen reader can reach.
 */
import { Pressable, StyleSheet } from 'react-native'
import Animated, { type SharedValue, useAnimatedStyle, withTiming } from 'react-native-reanimated'

import { FlatIcon } from '@/ui/icons/FlatIcon'
import { Text } from '@/ui/text/Text'
import { type Theme, useTheme } from '@/ui/theme/ThemeProvider'
import type { RowAction } from './rowRecord'
import { ACTION_W } from './swipeRules'

type SwipeState = { isArmed: SharedValue<boolean>; isOpen: boolean; onClose: () => void }

type SwipePanelProps = SwipeState & {
  side: 'leading' | 'trailing'
  actions: readonly RowAction[]
  /**
   * Signed: above zero the leading side is uncovered, below zero the trailing one.
   */
  lead: SharedValue<number>
}

const FOLD = { duration: 140 }

/** The actions of one side, as wide as the row has uncovered them. The first stands at the outer edge. */
export function SwipePanel({ side, actions, lead, ...state }: SwipePanelProps) {
  // Turns the signed lead into a width for this side. At a lead of -60 the trailing panel is 60
  // wide, and the leading one is held at 0 instead of going negative.
  const towards = side === 'leading' ? 1 : -1
  const uncovered = useAnimatedStyle(() => ({ width: Math.max(0, lead.get() * towards) }))
  return (
    <Animated.View aria-hidden={!state.isOpen} style={[styles.panel, styles[side], uncovered]}>
      {actions.map((action, at) => (
        <SwipeButton key={action.key} action={action} isFirst={at === 0} {...state} />
      ))}
    </Animated.View>
  )
}

type SwipeButtonProps = SwipeState & { action: RowAction; isFirst: boolean }

/** While a full swipe is armed, the first button grows and the others fold away. */
export function SwipeButton({ action, isFirst, isArmed, isOpen, onClose }: SwipeButtonProps) {
  const { ground, ink } = coloursOf(action, useTheme())
  // With a flex basis of 0, the grow factors alone divide the width: two buttons in a panel of 156
  // get 78 each. Once armed, the second shrinks to 0 and the first takes all 156.
  const share = useAnimatedStyle(() => {
    const shown = isFirst || !isArmed.get() ? 1 : 0
    return { flexGrow: withTiming(shown, FOLD), opacity: withTiming(shown, FOLD) }
  })
  const grown = useAnimatedStyle(() => ({
    transform: [{ scale: withTiming(isFirst && isArmed.get() ? 1.08 : 1, FOLD) }],
  }))
  // Closes first, so that the row is already on its way back when the action opens something else
  // or throws.
  const run = () => {
    onClose()
    action.onPress()
  }

  return (
    <Animated.View style={[styles.share, { backgroundColor: ground }, share]}>
      <Pressable
        role="button"
        aria-label={action.label}
        tabIndex={isOpen ? 0 : -1}
        onPress={run}
        style={({ pressed }) => [styles.button, pressed && styles.pressed]}
      >
        <Animated.View style={[styles.content, grown]}>
          <FlatIcon name={action.icon} color={ink} />
          <Text bold size={12} align="center" numberOfLines={1} tone={ink}>
            {action.short ?? action.label}
          </Text>
        </Animated.View>
      </Pressable>
    </Animated.View>
  )
}

/**
 * `destructive` outranks any tone, and an action with neither gets the accent colours.
 */
function coloursOf({ destructive, tone }: RowAction, { c, isDark }: Theme) {
  switch (destructive ? 'debt' : tone) {
    case 'debt':
      return { ground: c.debt, ink: c.debtInk }
    case 'paid':
      return { ground: c.paid, ink: isDark ? '#06200f' : '#ffffff' }
    case 'warn':
      return { ground: c.warn, ink: c.warnInk }
    case 'neutral':
      return { ground: c.muted, ink: '#ffffff' }
    default:
      return { ground: c.accent, ink: c.accentInk }
  }
}

/**
 * The trailing row is reversed so that its first action, too, lies at the outer edge. The content
 * has a fixed width, so a narrow panel clips the label instead of squeezing it.
 */
const styles = StyleSheet.create({
  panel: { position: 'absolute', top: 0, bottom: 0, overflow: 'hidden' },
  leading: { start: 0, flexDirection: 'row' },
  trailing: { end: 0, flexDirection: 'row-reverse' },
  share: { flexBasis: 0, overflow: 'hidden' },
  button: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.75 },
  content: { width: ACTION_W, alignItems: 'center' },
})
