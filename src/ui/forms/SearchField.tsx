import { Pressable, StyleSheet, View } from 'react-native'

import type { FlowTextInputProps } from '@/ui/flow/FlowTextInput'
import { LineIcon } from '@/ui/icons/LineIcon'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { Input } from './Input'

type SearchFieldProps = FlowTextInputProps & {
  /** Also what is read out, unless it has an `aria-label`. */
  placeholder: string
  value: string
  onChangeText: (text: string) => void
}

/** The field over a list that narrows it: a magnifier, and a cross that empties it. */
export function SearchField({ style, ...input }: SearchFieldProps) {
  const { c } = useTheme()
  return (
    <View style={styles.field}>
      <Input
        flow={false}
        aria-label={input.placeholder}
        autoComplete="off"
        returnKeyType="search"
        {...input}
        style={[styles.input, style]}
      />
      <View style={styles.magnifier}>
        <LineIcon name="search" color={c.muted} />
      </View>
      {input.value !== '' && (
        <Pressable
          role="button"
          aria-label="مسح البحث"
          onPress={() => input.onChangeText('')}
          style={styles.cross}
        >
          <LineIcon name="close" size={16} color={c.muted} />
        </Pressable>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  field: { justifyContent: 'center' },
  input: { paddingHorizontal: 40 },
  magnifier: { position: 'absolute', start: 12, pointerEvents: 'none' },
  cross: {
    position: 'absolute',
    end: 0,
    width: TOUCH_TARGET,
    height: TOUCH_TARGET,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
