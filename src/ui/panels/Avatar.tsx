import { Image } from 'expo-image'
import type { PropsWithChildren } from 'react'
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native'

import { initialOf } from '@/core/values/arabicText'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { type Tone, toneColors } from '@/ui/theme/tones'

type AvatarProps = {
  name: string
  tone?: Tone
  size?: number
  /** An address or a data URL. It takes the letter's place. */
  photo?: string
  /** Makes the avatar a button with a camera on its corner, for another picture. */
  edit?: { readonly label: string; readonly onPress: () => void; readonly busy?: boolean }
}

/** The picture of a person or a company, or else the first letter of the name in a tinted circle. */
export function Avatar({ name, tone, size = 40, photo, edit }: AvatarProps) {
  const { bg, fg } = toneColors(useTheme().c, tone)
  const circle = { width: size, height: size, borderRadius: size / 2 }
  const face = photo ? (
    <Image source={photo} accessibilityLabel="" aria-hidden style={circle} />
  ) : (
    <View aria-hidden style={[styles.centred, circle, { backgroundColor: bg }]}>
      <Text bold size={Math.round(size * 0.42)} align="center" tone={fg} allowFontScaling={false}>
        {initialOf(name)}
      </Text>
    </View>
  )
  return edit ? <Editable {...edit}>{face}</Editable> : face
}

function Editable({ label, onPress, busy, children }: PropsWithChildren<NonNullable<AvatarProps['edit']>>) {
  const { c } = useTheme()
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-busy={busy}
      disabled={busy}
      onPress={onPress}
      style={({ pressed }) => [styles.target, pressed && styles.pressed]}
    >
      {children}
      <View style={[styles.centred, styles.badge, { backgroundColor: c.accent, borderColor: c.paper }]}>
        {busy ? (
          <ActivityIndicator aria-hidden size={10} color={c.accentInk} />
        ) : (
          <FlatIcon name="camera" size={11} color={c.accentInk} />
        )}
      </View>
    </Pressable>
  )
}

/** Small enough to leave the letter free. */
const BADGE = 20

const styles = StyleSheet.create({
  centred: { alignItems: 'center', justifyContent: 'center' },
  target: { minWidth: TOUCH_TARGET, minHeight: TOUCH_TARGET, alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.7 },
  badge: {
    position: 'absolute',
    bottom: -5,
    end: -5,
    width: BADGE,
    height: BADGE,
    borderWidth: 2,
    borderRadius: BADGE / 2,
  },
})
