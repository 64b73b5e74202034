import { StyleSheet, View } from 'react-native'

import { TextLink } from '@/ui/forms/TextLink'
import { Text } from '@/ui/text/Text'

type OrphanRowProps = {
  label: string
  /** What its link says. */
  action: string
  disabled?: boolean
  /** Absent for whoever only looks. */
  onRemove: (() => void) | undefined
}

/** A record that counts for nothing, and can be cleared away. */
export function OrphanRow({ label, action, disabled, onRemove }: OrphanRowProps) {
  return (
    <View style={styles.row}>
      <Text size={13} grow>
        {label}
      </Text>
      {onRemove && <TextLink label={action} tone="debt" disabled={disabled} onPress={onRemove} />}
    </View>
  )
}

const styles = StyleSheet.create({ row: { flexDirection: 'row', alignItems: 'center', gap: 12 } })
