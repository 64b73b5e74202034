import { useState } from 'react'
import { Pressable, StyleSheet } from 'react-native'

import { IconButton } from '@/ui/controls/IconButton'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { CameraScan } from './CameraScan'
import { scanFeedback } from './scanFeedback'

export const SCAN_LABEL = 'امسح بالكاميرا'

type CameraButtonProps = {
  onPress: () => void
  /** It stands at the end of a search field, which has its own ground. */
  inField?: boolean
}

/** Opens the camera. It stands beside what its codes are for. */
export function CameraButton({ onPress, inField }: CameraButtonProps) {
  const { c } = useTheme()
  const icon = <FlatIcon name="camera" size={20} color={c.accentFg} />
  if (!inField) {
    return (
      <IconButton label={SCAN_LABEL} onPress={onPress}>
        {icon}
      </IconButton>
    )
  }
  return (
    <Pressable
      role="button"
      aria-label={SCAN_LABEL}
      onPress={onPress}
      style={({ pressed }) => [styles.inField, pressed && styles.pressed]}
    >
      {icon}
    </Pressable>
  )
}

type ScanButtonProps = Pick<CameraButtonProps, 'inField'> & { onCode: (code: string) => void }

/** Reads one code in place of typing it, for a field of any kind. */
export function ScanButton({ onCode, inField }: ScanButtonProps) {
  const [isOpen, setOpen] = useState(false)
  const take = (code: string) => {
    scanFeedback('ok', false)
    setOpen(false)
    onCode(code)
    return code
  }
  return (
    <>
      <CameraButton inField={inField} onPress={() => setOpen(true)} />
      {isOpen && (
        <CameraScan
          sub="وجّه الكاميرا إلى الباركود."
          doneLabel="تراجع"
          hit="الباركود"
          onCode={take}
          onClose={() => setOpen(false)}
        />
      )}
    </>
  )
}

const styles = StyleSheet.create({
  inField: { width: TOUCH_TARGET, height: TOUCH_TARGET, alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.5 },
})
