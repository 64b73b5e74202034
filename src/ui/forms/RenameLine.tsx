/*
 * Edits one name in place, with a tick to save and a cross to give up. It holds no state: the text
 * on screen is the name its owner passes in, so what is typed goes out through onChange and must
 * come back as the new name to stay.
 */
import { StyleSheet, View } from 'react-native'

import { IconButton } from '@/ui/controls/IconButton'
import { LineIcon } from '@/ui/icons/LineIcon'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { Input } from './Input'

type RenameLineProps = {
  /** Spoken: what the name is of. */
  label: string
  name: string
  onChange: (name: string) => void
  /**
   * The return key and the tick both end here, without the text and without a check that it is
   * filled or changed.
   */
  onSave: () => void
  onCancel: () => void
}

/** Stands in a list in the place of a row whose name is being changed. */
export function RenameLine({ label, name, onChange, onSave, onCancel }: RenameLineProps) {
  const { c } = useTheme()
  return (
    <View style={styles.line}>
      <Input
        autoFocus
        aria-label={label}
        returnKeyType="done"
        maxLength={60}
        value={name}
        onChangeText={onChange}
        onSubmitEditing={onSave}
        style={styles.rest}
      />
      <IconButton label="حفظ الاسم" onPress={onSave}>
        <LineIcon name="check" color={c.paid} stroke={2.6} />
      </IconButton>
      <IconButton label="إلغاء" onPress={onCancel}>
        <LineIcon name="close" color={c.inkSoft} />
      </IconButton>
    </View>
  )
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  rest: { flex: 1 },
})
