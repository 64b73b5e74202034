/** The round, centred fields of signing in and joining. Each is read out by its label. */
import { type PropsWithChildren, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import { GlassBackdrop, hasGlass } from '@/ui/controls/GlassBackdrop'
import { PILL_HEIGHT } from '@/ui/controls/PillButton'
import type { FlowTextInputProps } from '@/ui/flow/FlowTextInput'
import { Input } from '@/ui/forms/Input'
import { QuietLink } from '@/ui/forms/QuietLink'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { font } from '@/ui/theme/tokens'
import { suggestEmail } from './suggestEmail'

/**
 * The label is required because PillField shows no other caption: it serves as both the
 * placeholder and the name read out.
 */
type FieldProps = FlowTextInputProps & { label: string }

/** The e-mail address as it is typed. All steps share it. */
export type Address = { value: string; onChange: (typed: string) => void }

/**
 * For addresses, passwords and codes, which a helpful keyboard would spoil by a capital letter or
 * a correction.
 */
const AS_TYPED = { autoCapitalize: 'none', autoCorrect: false, spellCheck: false } as const

/** The children lie over it. */
export function PillField({ label, style, children, ...rest }: PropsWithChildren<FieldProps>) {
  // The glass comes first so that it lies under the input, whose own ground and border turn clear
  // where there is glass. The caller's style stands last and wins.
  return (
    <View>
      <GlassBackdrop radius={PILL_HEIGHT / 2} />
      <Input
        aria-label={label}
        placeholder={label}
        {...rest}
        style={[styles.field, hasGlass && styles.clear, style]}
      />
      {children}
    </View>
  )
}

export function EmailField({ address, ...rest }: FlowTextInputProps & { address: Address }) {
  // Worked out anew from the address on each render. Accepting it goes through the same onChange
  // as typing, so the shared address stays the only copy.
  const suggestion = suggestEmail(address.value)
  return (
    <View>
      <PillField
        {...AS_TYPED}
        label="البريد الإلكتروني"
        keyboardType="email-address"
        autoComplete="email"
        value={address.value}
        onChangeText={address.onChange}
        {...rest}
      />
      {suggestion && (
        <QuietLink lead="هل تقصد" label={suggestion} onPress={() => address.onChange(suggestion)} />
      )}
    </View>
  )
}

/**
 * The order of the props matters: a caller may replace the autoComplete or the return key, but
 * secureTextEntry and style come after the spread, so the eye alone decides whether the password
 * shows.
 */
export function PasswordField(props: FlowTextInputProps) {
  const { c } = useTheme()
  // Hidden again whenever the field is mounted anew.
  const [isShown, setShown] = useState(false)
  return (
    <PillField
      {...AS_TYPED}
      label="كلمة السر"
      autoComplete="current-password"
      returnKeyType="go"
      {...props}
      secureTextEntry={!isShown}
      style={[styles.leftToRight, styles.clearOfEye]}
    >
      <Pressable
        role="button"
        aria-label={isShown ? 'إخفاء كلمة السر' : 'إظهار كلمة السر'}
        onPress={() => setShown(!isShown)}
        style={styles.eye}
      >
        <FlatIcon name={isShown ? 'eye-closed' : 'eye'} size={22} color={c.inkSoft} />
      </Pressable>
    </PillField>
  )
}

/**
 * Its label comes from the caller. The style is set after the props, so the code keeps its large,
 * spaced figures and runs from left to right on a right-to-left screen.
 */
export function CodeField(props: FieldProps) {
  return <PillField {...AS_TYPED} returnKeyType="go" {...props} style={[styles.leftToRight, styles.code]} />
}

/**
 * Both the eye's width and the text's padding. The eye starts 4 points from the edge, so its
 * 22-point icon spans 16 to 38, short of the text at 46.
 */
const EYE_ROOM = 46

const styles = StyleSheet.create({
  field: {
    minHeight: PILL_HEIGHT,
    paddingHorizontal: 20,
    borderRadius: PILL_HEIGHT / 2,
    fontSize: 16,
    textAlign: 'center',
  },
  clear: { backgroundColor: 'transparent', borderColor: 'transparent' },
  leftToRight: { writingDirection: 'ltr' },
  // On both sides, so that the text stays centred.
  clearOfEye: { paddingHorizontal: EYE_ROOM },
  eye: {
    position: 'absolute',
    top: 0,
    bottom: 0,
    end: 4,
    width: EYE_ROOM,
    alignItems: 'center',
    justifyContent: 'center',
  },
  code: { minHeight: 64, fontFamily: font.figureBold, fontSize: 26, letterSpacing: 7 },
})
