/*
 * Draws a warning panel with one block for each product in the rows it is given: what is missing
 * from the register, and what the register has too many of. The figures come ready in the rows,
 * and registering is handed back to the caller with the product's id.
 */
import { StyleSheet, View } from 'react-native'

import type { RecordId } from '@/core/records/record'
import { DEVICE } from '@/core/repairs/words'
import type { SerialDriftRow } from '@/core/stock/unitStates'
import { counted } from '@/core/values/counted'
import { Panel } from '@/ui/panels/Panel'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { MissingNumbers } from './WithoutNumbers'

type DriftPanelProps = {
  /**
   * The productId is the key of a block, so a product may appear only once. The panel does not
   * hide itself for an empty list; the page leaves it out then.
   */
  rows: readonly SerialDriftRow[]
  /** Absent for whoever may not register devices. */
  onRegister: ((productId: RecordId) => void) | undefined
}

/** Where the register and the stock count do not agree, and what puts that right. */
export function DriftPanel({ rows, onRegister }: DriftPanelProps) {
  const { c } = useTheme()
  // The two parts do not depend on each other: a row with 2 missing and 0 extra draws only the
  // first. An absent onRegister is passed on as undefined and not wrapped in a function, so
  // MissingNumbers can tell that there is nothing to call.
  return (
    <Panel title="فروق بين الأجهزة والمخزون" icon="danger-triangle" tone="warn" count={rows.length}>
      {rows.map(({ productId, name, missing, extra }) => (
        <View key={productId} style={[styles.row, { borderColor: c.ruleSoft }]}>
          <Text bold numberOfLines={1}>
            {name}
          </Text>
          {missing > 0 && (
            <MissingNumbers missing={missing} onRegister={onRegister && (() => onRegister(productId))} />
          )}
          {extra > 0 && (
            <Text size={13} tone={c.debt}>
              {`أرقام أكثر من الكمية، بفارق ${counted(extra, DEVICE)}. ما بِيع فاختر رقمه على فاتورة بيعه، وما فُقد فاحذف رقمه من «في المخزون» أدناه، وما وجدته فأعد جرده.`}
            </Text>
          )}
        </View>
      ))}
    </Panel>
  )
}

const styles = StyleSheet.create({
  row: { gap: 6, paddingHorizontal: 14, paddingVertical: 12, borderTopWidth: StyleSheet.hairlineWidth },
})
