/*
 * Lays out three tiles that differ, beyond their looks, only in the `kind` they hand to
 * openRecord. The component keeps no state and saves nothing itself; what follows a tap is up to
 * that function.
 */
import { StyleSheet, View } from 'react-native'

import { openRecord } from '@/features/personal/rowActions/openRecord'
import { ActionTile } from '@/ui/controls/ActionTile'

/** The three records of every day, one tap away. */
export function QuickRecords() {
  return (
    <View style={styles.row}>
      <ActionTile strong icon="cash-out" label="مصروف" onPress={() => openRecord({ kind: 'expense' })} />
      <ActionTile icon="banknote-2" label="دخل" onPress={() => openRecord({ kind: 'income' })} />
      <ActionTile
        icon="round-transfer-horizontal"
        label="تحويل"
        onPress={() => openRecord({ kind: 'transfer' })}
      />
    </View>
  )
}

const styles = StyleSheet.create({ row: { flexDirection: 'row', gap: 8 } })
