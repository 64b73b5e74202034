/** A panel is a rounded card with a head line and a body of rows, figures or notes. */
import type { PropsWithChildren, ReactNode } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import { Button } from '@/ui/controls/Button'
import type { FlatIconName } from '@/ui/icons/FlatIcon'
import { IconTile } from '@/ui/icons/IconTile'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import type { Tone } from '@/ui/theme/tones'

/**
 * The button at the end of a head line. Its `kind` picks the sign: a plus before the label for
 * 'add', none for 'here', and a forward arrow after the label when it is left out.
 */
export type PanelAction = {
  readonly label: string
  readonly onPress: () => void
  /** It makes something new, or changes the panel itself, instead of leading somewhere. */
  readonly kind?: 'add' | 'here'
  /**
   * Read out in place of `label`, for when the short visible word doesn't say enough. Without it
   * the label is read.
   */
  readonly accessibilityLabel?: string
}

export type PanelHeadProps = {
  title: string
  icon?: FlatIconName
  /**
   * Colours the icon's tile only, so it changes nothing without `icon`.
   */
  tone?: Tone
  /** 0 is shown too. Leave it out for no badge. */
  count?: number
  /**
   * A second, muted line under the title, of two lines at most. An empty string draws nothing.
   */
  hint?: string
  action?: PanelAction
  /** A figure at the end of the line. */
  end?: ReactNode
}

/**
 * Shared by the whole card and by the slices, so that a panel drawn piece by piece has the same
 * corners as one drawn at once.
 */
const RADIUS = 20

/**
 * Draws the whole panel at once. Whatever isn't `children` goes to the head, so a new head prop
 * needs no change here.
 */
export function Panel({ children, ...head }: PropsWithChildren<PanelHeadProps>) {
  return (
    <Card style={styles.panel}>
      <PanelHead {...head} />
      {children}
    </Card>
  )
}

/**
 * Stands apart from `Panel` so that a long list can put the same head in a `PanelSlice`. The badge
 * is tested against undefined, not for truth, or a count of 0 would lose it.
 */
export function PanelHead({ title, icon, tone, count, hint, action, end }: PanelHeadProps) {
  const { c } = useTheme()
  // The titles take all the width that is left, which pushes `end` and the action to the far side.
  // A long title shrinks and wraps to make room for its badge.
  return (
    <View style={styles.head}>
      {icon && <IconTile name={icon} tone={tone} />}
      <View style={styles.titles}>
        <View style={styles.titleLine}>
          <Text role="heading" aria-level={2} bold size={16} numberOfLines={2} style={styles.shrinks}>
            {title}
          </Text>
          {count !== undefined && (
            <View style={[styles.badge, { backgroundColor: c.paperAlt }]}>
              <Num bold size={12} tone={c.inkSoft}>
                {count}
              </Num>
            </View>
          )}
        </View>
        {hint ? (
          <Muted size={12} numberOfLines={2}>
            {hint}
          </Muted>
        ) : null}
      </View>
      {end}
      {action && <ActionPill {...action} />}
    </View>
  )
}

/**
 * The default for the spoken name reads `label`, so `label` has to come before it in the
 * parameters.
 */
function ActionPill({ label, onPress, kind, accessibilityLabel = label }: PanelAction) {
  const { c } = useTheme()
  const glyph = { size: 13, stroke: 3, color: c.accentFg }
  // What can be pressed is taller than the pill that is seen. The target's negative margins take
  // 14 off the height it claims in the layout, so it doesn't make the head line that much taller.
  return (
    <Pressable
      role="button"
      aria-label={accessibilityLabel}
      onPress={onPress}
      style={({ pressed }) => [styles.target, pressed && styles.pressed]}
    >
      <View style={[styles.pill, { backgroundColor: c.accentSoft }]}>
        {kind === 'add' && <LineIcon name="plus" {...glyph} />}
        <Text bold size={13} tone={c.accentFg}>
          {label}
        </Text>
        {!kind && <LineIcon name="forward" {...glyph} />}
      </View>
    </Pressable>
  )
}

/** One piece of a panel that a long list draws item by item: its head, or one row. */
export function PanelSlice({
  first,
  last,
  children,
}: PropsWithChildren<{ first?: boolean; last?: boolean }>) {
  const { c } = useTheme()
  // With no card around it, each piece paints its own background. In a panel of a head and two
  // rows, the head is `first`, the second row is `last`, and the row between stays square. A piece
  // that is both has all four corners rounded.
  return (
    <View style={[{ backgroundColor: c.card }, first && styles.first, last && styles.last]}>{children}</View>
  )
}

/** A note at the foot of a panel. */
export function Quiet({ children }: PropsWithChildren) {
  const { c } = useTheme()
  // It draws the line above itself, so what stands over it needs no bottom border.
  return <Muted style={[styles.ruled, styles.quiet, { borderColor: c.ruleSoft }]}>{children}</Muted>
}

/**
 * The button appears only with both `action` and `onAction`; either one alone draws nothing.
 */
type PanelEmptyProps = { title: string; body?: string; action?: string; onAction?: () => void }

/** The body of a panel that has nothing to list. */
export function PanelEmpty({ title, body, action, onAction }: PanelEmptyProps) {
  const { c } = useTheme()
  return (
    <View style={[styles.ruled, styles.empty, { borderColor: c.ruleSoft }]}>
      <Text bold size={14} align="center">
        {title}
      </Text>
      {body ? (
        <Muted size={12.5} align="center" style={styles.emptyBody}>
          {body}
        </Muted>
      ) : null}
      {action && onAction ? (
        <Button variant="secondary" onPress={onAction} style={styles.emptyAction}>
          {action}
        </Button>
      ) : null}
    </View>
  )
}

/**
 * Colours are absent here because they come from the theme at render time.
 */
const styles = StyleSheet.create({
  panel: { padding: 0, borderRadius: RADIUS, overflow: 'hidden' },
  first: { borderTopStartRadius: RADIUS, borderTopEndRadius: RADIUS, overflow: 'hidden' },
  last: { borderBottomStartRadius: RADIUS, borderBottomEndRadius: RADIUS, overflow: 'hidden' },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10, paddingHorizontal: 14, paddingVertical: 12 },
  titles: { flex: 1 },
  titleLine: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  shrinks: { flexShrink: 1 },
  badge: {
    minWidth: 24,
    minHeight: 22,
    paddingHorizontal: 7,
    borderRadius: 11,
    alignItems: 'center',
    justifyContent: 'center',
  },
  target: { minHeight: TOUCH_TARGET, marginVertical: -7, justifyContent: 'center' },
  pressed: { opacity: 0.6 },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    minHeight: 30,
    paddingHorizontal: 12,
    borderRadius: 15,
  },
  ruled: { borderTopWidth: StyleSheet.hairlineWidth },
  quiet: { paddingHorizontal: 14, paddingVertical: 12 },
  empty: { alignItems: 'center', gap: 4, padding: 20 },
  emptyBody: { maxWidth: 300 },
  emptyAction: { marginTop: 8 },
})
