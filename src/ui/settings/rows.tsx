/** The three kinds of row in a settings group. A field inside one is read out by the row's label. */
import type { PropsWithChildren, ReactNode } from 'react'
import { Pressable, StyleSheet, type TextStyle, View } from 'react-native'

import { SwitchMark } from '@/ui/controls/SwitchMark'
import { FieldLabel } from '@/ui/forms/fieldLabel'
import type { FlatIconName } from '@/ui/icons/FlatIcon'
import { IconTile } from '@/ui/icons/IconTile'
import { LineIcon } from '@/ui/icons/LineIcon'
import { haptic } from '@/ui/motion/haptic'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { figureEnd } from '@/ui/theme/direction'
import { useTheme } from '@/ui/theme/ThemeProvider'

type LabelledRow = {
  label: string
  hint?: string
  icon?: FlatIconName
  /** A line above it: for every row of a group but the first. */
  divided?: boolean
}

type RowProps = PropsWithChildren<
  LabelledRow & {
    value?: string
    unit?: string
    onPress?: () => void
    /** For a row that folds others out beneath it, and leads to no page. */
    expanded?: boolean
    tone?: 'danger'
    disabled?: boolean
    /** Drawn in the icon's place. */
    leading?: ReactNode
    accessibilityLabel?: string
  }
>

const ICON = 32

/** Makes an input read as its row's value. It reaches into the row's padding, to be tall enough for a thumb. */
export const inlineFieldStyle: TextStyle = {
  minWidth: 96,
  maxWidth: 150,
  marginVertical: -10,
  borderWidth: 0,
  backgroundColor: 'transparent',
  // Keeps the text off the ring that a browser draws around the focused field.
  paddingHorizontal: 8,
  marginHorizontal: -8,
  paddingVertical: 10,
  textAlign: figureEnd,
}

/** The same for a figure of two or three digits, which leaves the label its room. */
export const shortFieldStyle: TextStyle = { ...inlineFieldStyle, minWidth: 64, maxWidth: 64 }

function useRowStyle(divided: boolean | undefined) {
  const { c } = useTheme()
  return (pressed = false) => [
    styles.row,
    divided && { borderTopWidth: StyleSheet.hairlineWidth, borderColor: c.ruleSoft },
    pressed && { backgroundColor: c.cardAlt },
  ]
}

/** One line: a label, and at its end a value, a control, or the way to another page. */
export function Row(props: RowProps) {
  const { label, hint, icon, leading, children, unit, value, onPress, expanded, tone } = props
  const { c } = useTheme()
  const rowStyle = useRowStyle(props.divided)
  const danger = tone === 'danger' ? c.debt : undefined

  const content = (
    <>
      {leading ? (
        <View style={styles.leading}>{leading}</View>
      ) : (
        icon && <IconTile name={icon} size={ICON} tone={danger ? 'debt' : undefined} />
      )}
      <View style={styles.labels}>
        <Text bold tone={danger}>
          {label}
        </Text>
        <RowHint>{hint}</RowHint>
      </View>
      <FieldLabel value={label}>{children}</FieldLabel>
      {unit !== undefined && <Muted>{unit}</Muted>}
      {value !== undefined && (
        <Muted size={14} align="end" numberOfLines={1} style={styles.value}>
          {value}
        </Muted>
      )}
      {onPress && <LineIcon name={chevronOf(expanded)} color={danger ?? c.muted} />}
    </>
  )

  if (!onPress) return <View style={rowStyle()}>{content}</View>
  return (
    <Pressable
      role="button"
      aria-label={props.accessibilityLabel}
      aria-expanded={expanded}
      disabled={props.disabled}
      onPress={onPress}
      style={({ pressed }) => [rowStyle(pressed), props.disabled && styles.disabled]}
    >
      {content}
    </Pressable>
  )
}

/** The last row of a list that begins short: it shows the others. */
export function RestRow({ count, onPress }: { count: number; onPress: () => void }) {
  return count > 0 ? <Row divided label={`أظهر الباقي (${count})`} onPress={onPress} /> : null
}

function chevronOf(expanded: boolean | undefined) {
  if (expanded === undefined) return 'forward'
  return expanded ? 'up' : 'down'
}

/** A control that needs the whole width, under its label. */
export function Stacked({ label, hint, icon, divided, children }: PropsWithChildren<LabelledRow>) {
  const rowStyle = useRowStyle(divided)
  return (
    <View style={[rowStyle(), styles.stacked]}>
      <View style={styles.line}>
        {icon && <IconTile name={icon} size={ICON} />}
        <Text bold grow>
          {label}
        </Text>
      </View>
      <FieldLabel value={label}>{children}</FieldLabel>
      <RowHint>{hint}</RowHint>
    </View>
  )
}

type ToggleProps = LabelledRow & {
  value: boolean
  onChange: (value: boolean) => void
  tag?: string
  disabled?: boolean
}

/** The whole row is the switch; the one drawn at its end only shows the state. */
export function Toggle({ label, hint, icon, divided, value, onChange, tag, disabled }: ToggleProps) {
  const { c } = useTheme()
  const rowStyle = useRowStyle(divided)
  const flip = () => {
    haptic.toggle()
    onChange(!value)
  }

  return (
    <Pressable
      role="switch"
      aria-label={label}
      aria-checked={value}
      disabled={disabled}
      onPress={flip}
      style={({ pressed }) => [rowStyle(pressed), disabled && styles.disabled]}
    >
      {icon && <IconTile name={icon} size={ICON} />}
      <View style={styles.labels}>
        <View style={styles.tagged}>
          <Text bold style={styles.shrinks}>
            {label}
          </Text>
          {tag !== undefined && (
            <Text bold size={10} tone={c.accentFg} style={[styles.tag, { backgroundColor: c.accentSoft }]}>
              {tag}
            </Text>
          )}
        </View>
        <RowHint>{hint}</RowHint>
      </View>
      <SwitchMark on={value} />
    </Pressable>
  )
}

function RowHint({ children }: { children: string | undefined }) {
  return children ? <Muted size={11}>{children}</Muted> : null
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingHorizontal: 14, paddingVertical: 12 },
  stacked: { flexDirection: 'column', alignItems: 'stretch', gap: 8 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  leading: { width: ICON, height: ICON, alignItems: 'center', justifyContent: 'center' },
  labels: { flex: 1 },
  value: { maxWidth: 150, flexShrink: 0 },
  tagged: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  shrinks: { flexShrink: 1 },
  tag: { borderRadius: 6, paddingHorizontal: 6, paddingVertical: 1 },
  disabled: { opacity: 0.55 },
})
