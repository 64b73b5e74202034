import type { ComponentProps, ReactNode } from 'react'
import { Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'

import { FlowStop } from '@/ui/flow/FlowStop'
import { LineIcon } from '@/ui/icons/LineIcon'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'

type ChoiceBoxProps = Omit<ComponentProps<typeof FlowStop>, 'style' | 'children'> & {
  children: ReactNode
  /** It stands on a card, and is a shade darker than that. */
  onCard?: boolean
  /** It shows the choice and cannot change it. */
  readOnly?: boolean
  style?: StyleProp<ViewStyle>
}

/** The box of a field that is filled by choosing: it shows the choice, and a tap opens the choosing. */
export function ChoiceBox({ onCard, readOnly, style, ...stop }: ChoiceBoxProps) {
  const { c } = useTheme()
  const [resting, held] = onCard ? [c.cardAlt, c.paperAlt] : [c.card, c.cardAlt]
  const colours = (pressed: boolean) => {
    if (readOnly) return { backgroundColor: c.paperAlt, borderColor: c.paperAlt }
    return { backgroundColor: pressed ? held : resting, borderColor: onCard ? c.ruleSoft : c.rule }
  }
  return (
    <FlowStop
      {...stop}
      disabled={readOnly || stop.disabled}
      style={({ pressed }) => [styles.box, colours(pressed), style]}
    />
  )
}

type ClearableBoxProps = ChoiceBoxProps & {
  /** The sign at its end, where it can be changed and not cleared. */
  mark: ReactNode
  clearLabel: string
  /** Offers a cross that takes the choice back. */
  onClear: (() => void) | undefined
}

export function ClearableBox({ mark, clearLabel, onClear, children, ...box }: ClearableBoxProps) {
  const { c } = useTheme()
  const isClearable = onClear && !box.readOnly
  return (
    <View>
      <ChoiceBox {...box} style={isClearable && styles.besideCross}>
        {children}
        {!isClearable && !box.readOnly && mark}
      </ChoiceBox>
      {isClearable && (
        <Pressable
          role="button"
          aria-label={clearLabel}
          onPress={onClear}
          style={({ pressed }) => [styles.cross, pressed && styles.pressed]}
        >
          <LineIcon name="close" size={16} color={c.inkSoft} />
        </Pressable>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  box: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: 46,
    paddingHorizontal: 12,
    borderWidth: StyleSheet.hairlineWidth,
    borderRadius: 10,
  },
  besideCross: { paddingEnd: TOUCH_TARGET },
  cross: {
    position: 'absolute',
    top: 0,
    bottom: 0,
    end: 0,
    width: TOUCH_TARGET,
    alignItems: 'center',
    justifyContent: 'center',
  },
  pressed: { opacity: 0.6 },
})
