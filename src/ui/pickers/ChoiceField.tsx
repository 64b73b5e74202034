import { Pressable, StyleSheet, View } from 'react-native'
import { Field } from '@/ui/forms/Field'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { ChoiceBox } from './ChoiceBox'

type ChoiceFieldProps = {
  label: string
  hint?: string
  /** Empty or absent shows the placeholder. */
  value: string | undefined
  placeholder?: string
  onOpen: () => void
  /** Offers a cross that takes the choice back. */
  onClear?: () => void
}

/** The field of a choice that is made in a page sheet of its own. The "next" key passes it by. */
export function ChoiceField({ label, hint, value, placeholder = 'اختر', onOpen, onClear }: ChoiceFieldProps) {
  const { c } = useTheme()
  const shown = value || placeholder
  const isClearable = Boolean(value && onClear)
  return (
    <Field label={label} hint={hint}>
      <View>
        <ChoiceBox
          aria-label={`${label}: ${shown}`}
          reachable={false}
          onReach={onOpen}
          onPress={onOpen}
          style={isClearable && styles.besideClear}
        >
          <Text tone={value ? c.ink : c.muted} numberOfLines={1} grow>
            {shown}
          </Text>
          {!isClearable && <LineIcon name="down" color={c.muted} />}
        </ChoiceBox>
        {isClearable && (
          <Pressable
            role="button"
            aria-label={`امسح ${label}`}
            onPress={onClear}
            style={({ pressed }) => [styles.clear, pressed && styles.pressed]}
          >
            <LineIcon name="close" size={16} color={c.inkSoft} />
          </Pressable>
        )}
      </View>
    </Field>
  )
}

const styles = StyleSheet.create({
  besideClear: { paddingEnd: TOUCH_TARGET },
  clear: {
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
