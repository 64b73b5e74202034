/** Every row of a list of records behaves alike: a tap opens it, a long press shows its menu, a drag its actions. */
import { router } from 'expo-router'
import type { PropsWithChildren } from 'react'
import {
  Platform,
  Pressable,
  type Role,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native'

import { openRowMenu } from './menu'
import { dangerLast, type MenuChoice, menuChoices, type RowRecord } from './rowRecord'
import { SwipeableRow } from './SwipeableRow'
import type { SelectionState } from './useSelection'

export type RowPressProps = PropsWithChildren<{
  record?: RowRecord
  onPress?: () => void
  selection?: SelectionState
  /** The id under which the row can be selected. */
  selectId?: string
  /** For a row that the screen itself ticks: it is then a checkbox, and says its state. */
  checked?: boolean
  style?: StyleProp<ViewStyle>
  pressedStyle?: StyleProp<ViewStyle>
  accessibilityLabel?: string
  accessibilityRole?: Role
  disabled?: boolean
}>

type RecordRowProps = RowPressProps & {
  id: string
  background?: string
  containerStyle?: StyleProp<ViewStyle>
}

const LONG_PRESS_MS = 320

const isTicking = ({ selection, selectId }: RowPressProps) => Boolean(selection?.active && selectId)

export function RecordRow({ id, background, containerStyle, ...press }: RecordRowProps) {
  const { leading, trailing } = press.record ?? {}
  const swipes = Boolean(leading?.length || trailing?.length) && !isTicking(press)
  if (!swipes) return <RowPress {...press} />
  return (
    <SwipeableRow
      id={id}
      leading={leading}
      trailing={trailing}
      background={background}
      style={containerStyle}
    >
      <RowPress {...press} />
    </SwipeableRow>
  )
}

/** The body of a row, also for rows and cards that never swipe. */
export function RowPress(props: RowPressProps) {
  const { record, selection, selectId, style, pressedStyle, accessibilityLabel, disabled, children } = props
  const choices = choicesOf(props)
  const tap = tapOf(props)
  if (!tap && choices.length === 0) return <View style={style}>{children}</View>

  const checked = selection?.active && selectId ? selection.has(selectId) : props.checked
  const role = props.accessibilityRole ?? (checked === undefined ? 'button' : 'checkbox')
  const showMenu = () => {
    swallowReleaseClick()
    openRowMenu({ items: choices, title: record?.title })
  }
  return (
    <Pressable
      role={tap && role}
      aria-label={tap && accessibilityLabel}
      aria-checked={checked}
      // Without a tap it is plain text: a browser's reader would stop at a control that has no name and does nothing.
      tabIndex={tap ? undefined : -1}
      accessibilityActions={choices.map(({ key, label }) => ({ name: key, label }))}
      onAccessibilityAction={({ nativeEvent }) =>
        choices.find(({ key }) => key === nativeEvent.actionName)?.onPress()
      }
      disabled={disabled}
      onPress={tap}
      onLongPress={choices.length > 0 && !isTicking(props) ? showMenu : undefined}
      delayLongPress={LONG_PRESS_MS}
      style={({ pressed }) => [styles.unselectable, style, pressed && pressedStyle]}
    >
      {children}
    </Pressable>
  )
}

/** A browser ends a long press with a click on whatever is under the finger by then: a choice of the new menu. */
function swallowReleaseClick(): void {
  if (Platform.OS !== 'web') return
  const listening = new AbortController()
  const options = { capture: true, signal: listening.signal }
  const swallow = (click: MouseEvent) => {
    click.stopPropagation()
    listening.abort()
  }
  window.addEventListener('click', swallow, options)
  // Not every browser sends one, and the next press is meant.
  for (const press of ['pointerdown', 'keydown'])
    window.addEventListener(press, () => listening.abort(), options)
}

function tapOf({ selection, selectId, onPress, record }: RowPressProps): (() => void) | undefined {
  const href = record?.href
  const open = onPress ?? record?.onPress ?? (href ? () => router.push(href) : undefined)
  if (!selection || !selectId) return open
  return () => selection.press(selectId, () => open?.())
}

function choicesOf({ selection, selectId, record }: RowPressProps): MenuChoice[] {
  const choices = menuChoices(record?.menu)
  if (selection && selectId) {
    choices.unshift({
      key: 'select',
      label: 'تحديد',
      icon: 'check-circle',
      onPress: () => selection.start(selectId),
    })
  }
  return dangerLast(choices)
}

// In a browser a long press would otherwise mark the row's text.
const styles = StyleSheet.create({ unselectable: { userSelect: 'none' } as ViewStyle })
