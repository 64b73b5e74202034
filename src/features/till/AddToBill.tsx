import { StyleSheet, View } from 'react-native'

import { PayButton } from '@/features/till/bill/PayButton'
import { StepButton } from '@/ui/controls/StepButton'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'

type AddToBillProps = {
  qty: number
  onChangeQty: (qty: number) => void
  /** As it is written; absent while nothing is chosen. */
  total: string | undefined
  disabled: boolean
  onAdd: () => void
}

/** The foot of a sheet that puts goods on the bill: how many, and what they come to. */
export function AddToBill({ qty, onChangeQty, total, disabled, onAdd }: AddToBillProps) {
  return (
    <>
      <View style={styles.line}>
        <Text bold grow>
          الكمية
        </Text>
        <StepButton
          glyph="minus"
          label="أنقص واحدًا"
          disabled={qty <= 1}
          onPress={() => onChangeQty(qty - 1)}
        />
        <Num bold size={18} align="center" style={styles.qty}>
          {qty}
        </Num>
        <StepButton glyph="plus" label="زد واحدًا" onPress={() => onChangeQty(qty + 1)} />
      </View>
      <PayButton label="أضف إلى الفاتورة" total={total} disabled={disabled} onPress={onAdd} />
    </>
  )
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center' },
  qty: { minWidth: 44 },
})
