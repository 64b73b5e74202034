/*
 * Draws the main button and the way out side by side, with the main one taking the spare width.
 * While busy, the way out is disabled too, so a write under way cannot be left through it;
 * disabled affects the main button alone.
 */
import { StyleSheet, View } from 'react-native'

import { Button } from '@/ui/controls/Button'
import { sheetStyles } from '@/ui/sheets/ExpenseSheet'

type SheetButtonsProps = {
  label: string
  onPress: () => void
  busy?: boolean
  disabled?: boolean
  danger?: boolean
  no?: string
  onClose: () => void
}

/** The row that ends each of these sheets: what it does, and the way out. */
export function SheetButtons({
  label,
  onPress,
  busy,
  disabled,
  danger,
  no = 'إلغاء',
  onClose,
}: SheetButtonsProps) {
  return (
    <View style={sheetStyles.buttons}>
      <Button
        variant={danger ? 'danger' : 'primary'}
        busy={busy}
        disabled={disabled}
        onPress={onPress}
        style={styles.main}
      >
        {label}
      </Button>
      <Button variant="secondary" disabled={busy} onPress={onClose}>
        {no}
      </Button>
    </View>
  )
}

const styles = StyleSheet.create({ main: { flex: 1 } })
