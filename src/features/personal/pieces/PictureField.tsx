import { useState } from 'react'
import { Pressable, StyleSheet } from 'react-native'

import type { PfIconId } from '@/core/personal/icons'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { IconSheet } from './IconSheet'
import { PfTile, type TileIcon } from './PfTile'

type PictureFieldProps = {
  /** Whose picture it is. */
  label: string
  icon: TileIcon
  /** The chosen one, if any, and the one that stands without a choice. */
  value: string | undefined
  fallback: TileIcon
  onChange: (icon?: PfIconId) => void
}

/** The picture at the head of a form. A press changes it. */
export function PictureField({ label, icon, value, fallback, onChange }: PictureFieldProps) {
  const { c } = useTheme()
  const [isChoosing, setChoosing] = useState(false)
  const close = () => setChoosing(false)
  return (
    <>
      <Pressable
        role="button"
        aria-label={label}
        onPress={() => setChoosing(true)}
        style={({ pressed }) => [styles.picture, pressed && styles.pressed]}
      >
        <PfTile icon={icon} size={64} />
        <Text bold size={13} tone={c.accentFg}>
          غيّر الصورة
        </Text>
      </Pressable>
      <IconSheet
        visible={isChoosing}
        title={label}
        value={value}
        fallback={fallback}
        onPick={(picked) => {
          onChange(picked)
          close()
        }}
        onClose={close}
      />
    </>
  )
}

const styles = StyleSheet.create({
  picture: { alignItems: 'center', alignSelf: 'center', gap: 4, padding: 6 },
  pressed: { opacity: 0.6 },
})
