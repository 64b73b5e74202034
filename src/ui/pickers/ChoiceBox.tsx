import type { ComponentProps } from 'react'
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'

import { FlowStop } from '@/ui/flow/FlowStop'
import { useTheme } from '@/ui/theme/ThemeProvider'

type ChoiceBoxProps = Omit<ComponentProps<typeof FlowStop>, 'style'> & {
  /** It stands on a card, and is a shade darker than that. */
  onCard?: boolean
  style?: StyleProp<ViewStyle>
}

/** The box of a field that is filled by choosing: it shows the choice, and a tap opens the choosing. */
export function ChoiceBox({ onCard, style, ...stop }: ChoiceBoxProps) {
  const { c } = useTheme()
  const [resting, held] = onCard ? [c.cardAlt, c.paperAlt] : [c.card, c.cardAlt]
  return (
    <FlowStop
      {...stop}
      style={({ pressed }) => [
        styles.box,
        { backgroundColor: pressed ? held : resting, borderColor: onCard ? c.ruleSoft : c.rule },
        style,
      ]}
    />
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
})
