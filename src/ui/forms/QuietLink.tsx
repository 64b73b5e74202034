/*
 * Draws a line in a soft tone that ends in bold accent words, nested in one text so that both flow
 * and wrap together.
 */
import { Pressable, StyleSheet } from 'react-native'

import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'

type QuietLinkProps = { lead: string; label: string; onPress: () => void; disabled?: boolean }

/** A centred line whose last words lead elsewhere. The whole line is the button. */
export function QuietLink({ lead, label, onPress, disabled }: QuietLinkProps) {
  const { c } = useTheme()
  // The spoken name puts the same space between both parts as the drawn text: a lead of "New
  // here?" and a label of "Join" are read out as "New here? Join".
  return (
    <Pressable
      role="button"
      aria-label={`${lead} ${label}`}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.line, (pressed || disabled) && styles.dimmed]}
    >
      <Text size={14} align="center" tone={c.inkSoft}>
        {`${lead} `}
        <Text bold size={14} tone={c.accentFg}>
          {label}
        </Text>
      </Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  line: { minHeight: TOUCH_TARGET, justifyContent: 'center' },
  dimmed: { opacity: 0.6 },
})
